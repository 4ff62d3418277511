#pragma once
#include <bit>
#include <cmath>
#include <cstdint>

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
    // This sum has no room for a fraction, so it rounds to whole quarters, and its last bits are their number.
    constexpr double rounding = 0x1.8p52;
    const double rounded = angle * (1 / quarter[0]) + rounding;
    const auto place = std::bit_cast<std::uint64_t>(rounded) & 3;
    const double count = rounded - rounding;
    const double x = angle - count * quarter[0] - count * quarter[1] - count * quarter[2];

    // Polynomials that differ from the sine and the cosine by less than a rounding error, within an eighth of a turn.
    // Each pair has a coefficient of the one and of the other, and both are added up at once.
    using Pair [[gnu::vector_size(2 * sizeof(double))]] = double;
    constexpr Pair c[] = {
        {-0.16666666666666666, 0.041666666666666664},     {0.008333333333330948, -0.0013888888888887398},
        {-0.00019841269836756774, 2.480158729876456e-05}, {2.7557316101617874e-06, -2.7557317271145144e-07},
        {-2.505113165023518e-08, 2.087614614655861e-09},  {1.5918115263265974e-10, -1.1382623647474604e-11}};
    const double x2 = x * x, x4 = x2 * x2, x8 = x4 * x4;
    const Pair sums = c[0] + c[1] * x2 + (c[2] + c[3] * x2) * x4 + (c[4] + c[5] * x2) * x8;
    const double sinOfX = x + x * (x2 * sums[0]);
    const double cosOfX = 1 - (x2 / 2 - x4 * sums[1]);
    const double byQuarter[] = {sinOfX, cosOfX, -sinOfX, -cosOfX, sinOfX};
    sin = byQuarter[place];
    cos = byQuarter[place + 1];
  }
};

// The hyperbolic sine and cosine of one number, from one exponential. Near 0 the sine is as exact as the cosine, by
// which it is off, and not to its own last digit.
struct HyxSinhCosh {
  double sinh, cosh;

  explicit HyxSinhCosh(double x) {
    const double power = std::exp(x);
    const double inverse = 1 / power;
    sinh = (power - inverse) / 2;
    cosh = (power + inverse) / 2;
  }
};
