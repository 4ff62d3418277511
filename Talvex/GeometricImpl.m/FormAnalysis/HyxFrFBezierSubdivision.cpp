/*
 * Halves a Bezier arc again and again, so that its control polygon draws nearer to the curve, and
 * measures that polygon. Run copies the input points, Halve refines them within one array, and the
 * getters serve what the last Run left.
 */
#include "HyxFrFBezierSubdivision.h"
#include <algorithm>
#include <memory>

namespace {

// Halves the curve whose control points stand at `first` and behind it, by de Casteljau's algorithm. The first half
// takes their place, the second half goes to `second`.
void HalveOnce(HyxMathPoint* first, HyxMathPoint* second, int degree) {
  second[degree] = first[degree];
  for (int level = 1; level <= degree; ++level) {
    // Going down keeps first[i - 1] at the former level until it is used.
    for (int i = degree; i >= level; --i) first[i] = 0.5 * (first[i - 1] + first[i]);
    // Points 0, 2, 4 become 0, 1, 2 and 2, 3, 4. When the halves adjoin, second[0] is
    // first[degree] itself, so it must be written last.
    second[degree - level] = first[degree];
  }
}

}

HyxFrFBezierSubdivision::HyxFrFBezierSubdivision(const HyxMathSetOfPoints* points)
    : _InputPoints(&HyxRequired(points)) {}

int HyxFrFBezierSubdivision::Run() {
  const std::unique_ptr<HyxMathPoint[]> points(_InputPoints->GetPoints());
  std::vector<HyxMathPoint> halved;
  const int status = Halve({points.get(), static_cast<size_t>(_InputPoints->GetNumberOfPoints())}, _NbSubd, halved);
  // A failed run drops the former result too.
  _Result.reset();
  _Length.reset();
  if (status != Success) return status;
  _Length = _Support.MeasureLength(halved);
  _PointCount = static_cast<int>(halved.size());
  _Result.emplace(_PointCount, halved.data());
  return Success;
}

// The caller owns the returned set. The result is moved out, so a second call gives null until the
// next successful Run.
HyxMathSetOfPoints* HyxFrFBezierSubdivision::GetCrltPtAfterSudb() {
  if (!_Result) return nullptr;
  HyxMathSetOfPoints* const result = new HyxMathSetOfPoints(std::move(*_Result));
  _Result.reset();
  return result;
}

double HyxFrFBezierSubdivision::GetNewPolygonLength() const {
  if (!_Length) HyxQelnull();
  return *_Length;
}

double HyxFrFBezierSubdivision::GetNewPolygonLengthBetween2pts(int i, int j) const {
  const double length = GetNewPolygonLength();
  return std::max(i, j) > _PointCount ? -1 : length;
}

int HyxFrFBezierSubdivision::Halve(std::span<const HyxMathPoint> points, int levels,
                                   std::vector<HyxMathPoint>& halved) {
  if (levels < 1) return NoLevel;
  const int degree = static_cast<int>(points.size()) - 1;
  if (degree < 0 || degree > MaxDegree || levels > MaxLevelCount) return OutOfRange;

  // Neighbouring pieces share a point: degree 3 and 2 levels give 4 * 3 + 1 = 13 points.
  const size_t size = (size_t{1} << levels) * degree;
  halved.resize(size + 1);
  std::ranges::copy(points, halved.begin());
  for (size_t piece = size; piece > static_cast<size_t>(degree); piece /= 2)
    for (size_t start = 0; start < size; start += piece) HalveOnce(&halved[start], &halved[start + piece / 2], degree);
  return Success;
}
