/*
 * Keeps points of any dimension as equally long rows in one flat array of doubles, where a row may
 * carry a vector behind its point. Reordering and thinning out first choose row numbers and then
 * rebuild the array in one go, so a vector moves with its point. For curves through the points,
 * one step derives increasing parameters from the distances, and another turns such parameters
 * into spline slopes by solving a small linear system per coordinate.
 */
#include "HyxMathSetOfPointsND.h"
#include "HyxHashedArray.h"
#include "HyxMathAxis.h"
#include "HyxQelnull.h"
#include <algorithm>
#include <cmath>
#include <cstring>
#include <numeric>
#include <set>

HyxMathSetOfPointsND::HyxMathSetOfPointsND(int dimension, int capacity)
    : HyxMathSetOfPointsND(dimension, capacity, false) {}

HyxMathSetOfPointsND::HyxMathSetOfPointsND(int dimension, int capacity, bool hasVectors)
    : _dimension(dimension), _rowSize(hasVectors ? 2 * dimension : dimension) {
  // This must come before the next line, which divides by the row size.
  if (dimension < 1) HyxQelnull();
  // The capacity is only a hint: a negative one counts as 0, and a huge one is cut, as the array
  // grows anyway.
  _values.reserve(std::clamp(capacity, 0, HyxMaxReservedAhead / _rowSize) * _rowSize);
}

int HyxMathSetOfPointsND::IsAKindOf(const char* className) const {
  return className && !std::strcmp(className, "HyxMathSetOfPointsND");
}

void HyxMathSetOfPointsND::AddPoint(const double* point) { AddRow(point, nullptr); }
void HyxMathSetOfPointsND::GetPoint(int i, double* out) const {
  if (!out) HyxQelnull();
  std::copy_n(GetRow(i), _dimension, out);
}
void HyxMathSetOfPointsND::SetPoint(int i, const double* point) {
  if (!point) HyxQelnull();
  std::copy_n(point, _dimension, GetRow(i));
}

void HyxMathSetOfPointsND::AddRow(const double* point, const double* vector) {
  if (!point || (vector && _rowSize == _dimension)) HyxQelnull();
  _values.insert(_values.end(), point, point + _dimension);
  // A point without a vector is filled up with zeros, because GetRow finds a row by multiplying
  // with _rowSize.
  if (vector) _values.insert(_values.end(), vector, vector + _dimension);
  else _values.resize(_values.size() + _rowSize - _dimension);
}

const double* HyxMathSetOfPointsND::GetRow(int i) const {
  if (i < 0 || i >= GetNumberOfPoints()) [[unlikely]]
    HyxQelnull();
  return _values.data() + static_cast<size_t>(i) * _rowSize;
}

const double* HyxMathSetOfPointsND::GetVectorOf(int i) const {
  if (_rowSize == _dimension) HyxQelnull();   // a set without vectors was assigned to this one
  return GetRow(i) + _dimension;
}

// The rows may come in any order. They are copied to a new array first, so that no row is
// overwritten before it is read.
void HyxMathSetOfPointsND::KeepRows(const std::vector<int>& rows) {
  std::vector<double> kept;
  kept.reserve(rows.size() * _rowSize);
  for (const int i : rows) kept.insert(kept.end(), GetRow(i), GetRow(i) + _rowSize);
  _values.swap(kept);
}

void HyxMathSetOfPointsND::AutoInvert() {
  std::vector<int> rows(GetNumberOfPoints());
  // Filling from the back gives 2, 1, 0 for three points.
  std::iota(rows.rbegin(), rows.rend(), 0);
  KeepRows(rows);
  _firstTangent.swap(_lastTangent);
}

void HyxMathSetOfPointsND::Sort(int column) {
  if (column < 0 || column >= _dimension) HyxQelnull();
  std::vector<int> rows(GetNumberOfPoints());
  std::iota(rows.begin(), rows.end(), 0);
  std::stable_sort(rows.begin(), rows.end(), [&](int a, int b) { return GetRow(a)[column] < GetRow(b)[column]; });
  KeepRows(rows);
}

// A point goes when its value lies less than the tolerance from one kept earlier; removed points
// don't count. With tolerance 1, the values 0, 0.6, 1.2 leave 0 and 1.2. With tolerance 0 even
// equal values stay.
void HyxMathSetOfPointsND::RemoveMultiplePoints(double tolerance, int column) {
  if (column < 0 || column >= _dimension) HyxQelnull();
  std::vector<int> rows;
  std::set<double> kept;
  for (int i = 0; i < GetNumberOfPoints(); ++i) {
    const double x = GetRow(i)[column];
    // The kept values are sorted, so only the nearest one on each side of x needs a look.
    const auto next = kept.lower_bound(x);
    if (next != kept.end() && *next - x < tolerance) continue;
    if (next != kept.begin() && x - *std::prev(next) < tolerance) continue;
    kept.insert(next, x);
    rows.push_back(i);
  }
  KeepRows(rows);
}

void HyxMathSetOfPointsND::InitializeParameters(double* t) const {
  const int n = GetNumberOfPoints();
  if (n == 0) return;
  if (!t) HyxQelnull();
  t[0] = 0;
  double total = 0;
  // Until the last loop sums them up, t[i] holds the distance from the point before.
  for (int i = 1; i < n; ++i) {
    double square = 0;
    for (int c = 0; c < _dimension; ++c) {
      const double difference = GetRow(i)[c] - GetRow(i - 1)[c];
      square += difference * difference;
    }
    t[i] = std::sqrt(square);
    total += t[i];
  }
  constexpr double shortestChordShare = 1e-6;   // of the total; it keeps the parameters of equal points apart
  // The values 0, 3, 3, 7 have distances 3, 0, 4 and get the parameters 0, 3, 3.000007, 7.000007.
  // If all points are equal, the parameters are 0, 1, 2 and so on. Either way they increase, as
  // ComputeTangents demands.
  for (int i = 1; i < n; ++i) t[i] = t[i - 1] + (total > 0 ? std::max(t[i], shortestChordShare * total) : 1);
}

namespace {
// Slopes m of a C2 cubic spline. The second derivative is continuous at an inner point i when
//   w[i] m[i - 1] + 2 m[i] + (1 - w[i]) m[i + 1] = right side,  w[i] = gap after i / (gap before i + gap after i).
// On entry m holds the right sides, and the given slopes at both ends.
void SolveInnerSlopes(const std::vector<double>& w, double* m) {
  const int last = static_cast<int>(w.size()) - 1;
  std::vector<double> upper(w.size());
  // Going forward, each equation loses its m[i - 1], and upper[i] is the factor left at m[i + 1].
  // upper[0] stays 0 because m[0] is already known. As w lies between 0 and 1, the pivot stays
  // above 1.
  for (int i = 1; i < last; ++i) {
    const double pivot = 2 - w[i] * upper[i - 1];
    upper[i] = (1 - w[i]) / pivot;
    m[i] = (m[i] - w[i] * m[i - 1]) / pivot;
  }
  for (int i = last - 1; i > 0; --i) m[i] -= upper[i] * m[i + 1];
}

// The slopes m of a closed C2 cubic spline, whose last point is the first. On entry m holds the right sides of the
// equations of SolveInnerSlopes, and m[0] that of the first point.
void SolveClosedSlopes(const std::vector<double>& w, double* m) {
  const int last = static_cast<int>(w.size()) - 1;
  const double right = m[0];
  // The slope at the joint is still unknown. The inner slopes depend on it linearly, so they are
  // solved once for a joint slope of 0, and their response to a slope of 1 is added in proportion.
  m[0] = 0;
  m[last] = 0;
  SolveInnerSlopes(w, m);
  std::vector<double> response(w.size());   // of the inner slopes to a slope of 1 at both ends
  response[0] = 1;
  response[last] = 1;
  SolveInnerSlopes(w, response.data());
  // This is the equation of the first point, solved for its slope. Its neighbour before the joint
  // is point last - 1, since point last is the first one again.
  const double slope =
      (right - w[0] * m[last - 1] - (1 - w[0]) * m[1]) / (2 + w[0] * response[last - 1] + (1 - w[0]) * response[1]);
  for (int i = 0; i <= last; ++i) m[i] += slope * response[i];
}
}

// The slopes are stored coordinate by coordinate, not point by point: that of point i in
// coordinate c goes to out[c * n + i], with n points. For 3 points in 2 dimensions, the second
// coordinate begins at out[3].
void HyxMathSetOfPointsND::ComputeTangents(const double* t, double* out) const {
  const int last = GetNumberOfPoints() - 1;
  if (last < 0) return;
  if (!t || !out) HyxQelnull();
  // Equal parameters would make a gap of 0, by which the chords are divided. Written with a
  // negation, the test also refuses values that are not numbers.
  for (int i = 1; i <= last; ++i)
    if (!(t[i] > t[i - 1])) HyxMathRaiseInputError("The parameters of the points do not increase");

  // A given end tangent takes precedence over closing the curve smoothly.
  const bool isClosed = _isPeriodic && last >= 3 && _firstTangent.empty() && _lastTangent.empty();
  std::vector<double> w(last + 1), chords(last + 1);   // chord i leads from point i to the next
  // Gaps of 1 before and 3 after give w = 0.75, so the chord over the shorter gap weighs more.
  // Chords of 2 and 6 then make a right side of 3 * (1.5 + 1.5) = 9.
  for (int i = 1; i < last; ++i) w[i] = (t[i + 1] - t[i]) / (t[i + 1] - t[i - 1]);
  if (isClosed) w[0] = (t[1] - t[0]) / (t[1] - t[0] + t[last] - t[last - 1]);

  for (int c = 0; c < _dimension; ++c) {
    double* slopes = out + c * (last + 1);
    for (int i = 0; i < last; ++i) chords[i] = (GetRow(i + 1)[c] - GetRow(i)[c]) / (t[i + 1] - t[i]);
    for (int i = 1; i < last; ++i) slopes[i] = 3 * (w[i] * chords[i - 1] + (1 - w[i]) * chords[i]);
    if (isClosed) {
      slopes[0] = 3 * (w[0] * chords[last - 1] + (1 - w[0]) * chords[0]);
      SolveClosedSlopes(w, slopes);
      continue;
    }
    slopes[0] = chords[0];   // 0 for a single point
    slopes[last] = chords[0];
    // Without a given tangent, an end takes the slope of the parabola through its three nearest
    // points. Values 0, 1, 4 at parameters 0, 1, 2 have chords 1 and 3, which gives the slopes 0
    // and 4.
    if (last >= 2) {
      slopes[0] += (1 - w[1]) * (chords[0] - chords[1]);
      slopes[last] = chords[last - 1] + w[last - 1] * (chords[last - 1] - chords[last - 2]);
    }
    // Given tangents must be in place before the solver runs, as it reads both ends and leaves
    // them as they are. They count as derivatives by t, so their length matters.
    if (!_firstTangent.empty()) slopes[0] = _firstTangent[c];
    if (!_lastTangent.empty()) slopes[last] = _lastTangent[c];
    SolveInnerSlopes(w, slopes);
  }
}

int HyxMathSetOfPointsNDWithVectors::IsAKindOf(const char* className) const {
  return (className && !std::strcmp(className, "HyxMathSetOfPointsNDWithVectors")) ||
         HyxMathSetOfPointsND::IsAKindOf(className);
}

void HyxMathSetOfPointsNDWithVectors::AddPointWithVector(const double* point, const double* vector) {
  // AddRow would take a null vector for a missing one and store zeros.
  if (!vector) HyxQelnull();
  AddRow(point, vector);
}
void HyxMathSetOfPointsNDWithVectors::GetVector(int i, double* out) const {
  if (!out) HyxQelnull();
  std::copy_n(GetVectorOf(i), GetDimension(), out);
}

int HyxMathSetOfPointsNDTwoTangents::IsAKindOf(const char* className) const {
  return (className && !std::strcmp(className, "HyxMathSetOfPointsNDTwoTangents")) ||
         HyxMathSetOfPointsND::IsAKindOf(className);
}

// Copies as many values as the set has dimensions.
void HyxMathSetOfPointsNDTwoTangents::SetFirstTangent(const double* tangent) {
  if (!tangent) HyxQelnull();
  _firstTangent.assign(tangent, tangent + GetDimension());
}
void HyxMathSetOfPointsNDTwoTangents::SetLastTangent(const double* tangent) {
  if (!tangent) HyxQelnull();
  _lastTangent.assign(tangent, tangent + GetDimension());
}
