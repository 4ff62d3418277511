#pragma once
#include <array>
#include <cmath>

// The sine and the cosine of one angle. Round curves and surfaces take most of their time for them, so these two are
// computed together and without a branch on the quadrant, which is as good as random. They are as exact as those of the
// standard library but for the last digit.
struct HyxSinCos {
  double sin, cos;

  explicit HyxSinCos(double angle) {
    // A quarter of a turn in three parts. The first two have 33 bits, so that their products with the number of
    // quarters are exact up to the farthest angle.
    constexpr double quarter[] = {0x1.921fb544p+0, 0x1.0b4611a6p-34, 0x1.3198a2e037073p-69};
    constexpr double farthest = 1e6;
    if (!(std::abs(angle) < farthest)) [[unlikely]] {
      sin = std::sin(angle);
      cos = std::cos(angle);
      return;
    }
    const double quarters = angle * (1 / quarter[0]);
    const int count = static_cast<int>(quarters + std::copysign(0.5, quarters));
    const double x = angle - count * quarter[0] - count * quarter[1] - count * quarter[2];

    // The power series. Within an eighth of a turn these terms are enough.
    const double minusSquare = -x * x;
    double sums[] = {0, 0};
    for (int n = lastTerm; n > 1; n -= 2) {
      sums[0] = (sums[0] + inverseFactorials[n]) * minusSquare;
      sums[1] = (sums[1] + inverseFactorials[n - 1]) * minusSquare;
    }
    const double sinOfX = x + x * sums[0];
    const double cosOfX = 1 + sums[1];

    const double byQuarter[] = {sinOfX, cosOfX, -sinOfX, -cosOfX, sinOfX};
    const int place = count & 3;
    sin = byQuarter[place];
    cos = byQuarter[place + 1];
  }

private:
  static constexpr int lastTerm = 17;
  static constexpr std::array<double, lastTerm + 1> inverseFactorials = [] {
    std::array<double, lastTerm + 1> values{1};
    for (int n = 1; n <= lastTerm; ++n) values[n] = values[n - 1] / n;
    return values;
  }();
};
