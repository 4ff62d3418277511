/*
 * Solves a banded least-squares problem one equation at a time: Add rotates each equation into the
 * triangular system in _triangle, and Solve substitutes back through it. A point given to Fix
 * moves to the value side of each equation that uses it, so it must be known before the first Add.
 * _equation is the scratch row of Add and has the layout of a triangle row: band, border, value.
 */
#include "HyxSplineLeastSquares.h"
#include <algorithm>
#include <cmath>

namespace {

// Turns two rows so that the second loses a coefficient.
class Rotation {
public:
  // A pivot of 3 and a lost 4 have the length 5, so the cosine is 0.6 and the sine 0.8: the pivot
  // becomes 5 and the other 0. Two zeros would divide by 0, so Add skips a coefficient that is 0
  // already.
  Rotation(HyxWideReal pivot, HyxWideReal lost) {
    const HyxWideReal length = HyxLengthOf(pivot, lost);
    _cosine = pivot / length;
    _sine = lost / length;
  }

  void Apply(HyxWideReal* first, HyxWideReal* second, size_t count) const {
    for (size_t i = 0; i < count; ++i) {
      const HyxWideReal a = first[i], b = second[i];
      first[i] = _cosine * a + _sine * b;
      second[i] = _cosine * b - _sine * a;
    }
  }

private:
  HyxWideReal _cosine, _sine;
};

}

HyxSplineLeastSquares::HyxSplineLeastSquares(int count, int bandWidth, int overhang, int width)
    : _count(count), _bandWidth(bandWidth), _border(std::min(count, overhang)), _width(width),
      _equation(_bandWidth + _border + _width), _triangle(_count * _equation.size()), _points(_count * _width),
      _isFixed(_count) {}

void HyxSplineLeastSquares::Fix(int vertex, std::span<const HyxWideReal> point) {
  std::ranges::copy(point, &_points[vertex * _width]);
  _isFixed[vertex] = true;
}

void HyxSplineLeastSquares::Add(int first, std::span<const HyxWideReal> factors, std::span<const HyxWideReal> value,
                                HyxWideReal weight) {
  using std::sqrt;   // HyxTwoDoubles has its own
  // The weight belongs to the squared error, so the equation itself is scaled by its root.
  const HyxWideReal scale = sqrt(weight);
  HyxWideReal* const band = _equation.data();
  HyxWideReal* const tail = band + _bandWidth;
  HyxWideReal* const rest = tail + _border;
  std::fill(band, rest, 0);
  for (size_t c = 0; c < _width; ++c) rest[c] = scale * value[c];
  for (int i = 0; i < std::ssize(factors); ++i) {
    // With 10 points, first = 8 and i = 3 lead to point 1, which is in the border if the overhang
    // is at least 2.
    const int vertex = (first + i) % _count;
    const HyxWideReal factor = scale * factors[i];
    if (_isFixed[vertex]) {
      for (size_t c = 0; c < _width; ++c) rest[c] -= factor * _points[vertex * _width + c];
    } else if (vertex < _border) {
      // Adds up, because with few points one equation can come round to the same point twice.
      tail[vertex] += factor;
    } else {
      band[i] += factor;
    }
  }

  // Factors past the last point went to the tail, so their band entries are 0 and the skip also
  // keeps Band inside the triangle.
  for (int i = 0; i < _bandWidth; ++i) {
    if (band[i] == 0) continue;
    const Rotation rotation(*Band(first + i), band[i]);
    rotation.Apply(Band(first + i), band + i, _bandWidth - i);   // no earlier equation reached further
    rotation.Apply(Tail(first + i), tail, _border + _width);
  }
  for (int i = 0; i < _border; ++i)
    if (tail[i] != 0) Rotation(Tail(i)[i], tail[i]).Apply(Tail(i) + i, tail + i, _border - i + _width);
}

std::vector<HyxWideReal> HyxSplineLeastSquares::Solve() && {
  // The border comes first, since the other rows need its points and its own rows use no others.
  for (int vertex = _border - 1; vertex >= 0; --vertex) SolveFor(vertex);
  for (int vertex = _count - 1; vertex >= _border; --vertex) SolveFor(vertex);
  // A pivot of 0 gives an infinity or a NaN, and this turns it into the empty answer.
  if (!std::ranges::all_of(_points, [](HyxWideReal value) { return std::isfinite(static_cast<double>(value)); }))
    return {};
  return std::move(_points);
}

void HyxSplineLeastSquares::SolveFor(int vertex) {
  if (_isFixed[vertex]) return;
  const bool isInBorder = vertex < _border;
  const HyxWideReal* const band = Band(vertex);
  const HyxWideReal* const tail = Tail(vertex);
  // Near the end the band is cut: with 10 points and a width of 4, row 8 keeps 2 entries.
  const int bandLength = isInBorder ? 0 : std::min(_bandWidth, _count - vertex);
  for (size_t c = 0; c < _width; ++c) {
    HyxWideReal rest = tail[_border + c];
    for (int i = 1; i < bandLength; ++i) rest -= band[i] * _points[(vertex + i) * _width + c];
    for (int i = isInBorder ? vertex + 1 : 0; i < _border; ++i) rest -= tail[i] * _points[i * _width + c];
    _points[vertex * _width + c] = rest / (isInBorder ? tail[vertex] : band[0]);
  }
}
