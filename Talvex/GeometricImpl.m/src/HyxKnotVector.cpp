/*
 * Checks and keeps a knot vector as distinct knots with their multiplicities, and derives other
 * forms from them. The constructor tests the count and the pointers before it reads the arrays,
 * then the degree, the knots and the multiplicities. The flat list of repeated knots is made on
 * the first request and kept. For streams there are a cheap key and an exact comparison, and
 * vectors that compare as equal have equal keys.
 */
#include "HyxKnotVector.h"
#include "HyxQelnull.h"
#include "HyxSettings.h"
#include "HyxTalvexError.h"
#include <algorithm>
#include <bit>
#include <climits>
#include <cstdint>
#include <cstring>
#include <numeric>
#include <span>

namespace {

using Error = HyxTalvexInputError;

constexpr int usualMaxKnotCount = 10000;
constexpr int maxDegree = SHRT_MAX - 1;   // a multiplicity may be one more

void CheckKnotCount(int count) {
  if (count < 2 || count > HyxMAXKnotsCount()) Error::Raise(Error::InvalidInputValueLargerThanI, "KnotsCount(or ArcCount) in HyxKnotVector ", HyxMAXKnotsCount());
}

short CountControlPoints(std::span<const int> multiplicities) {
  // The first multiplicity is left out: 3, 1, 3 gives 4 control points. The sum is taken in 64
  // bits because the multiplicities are not yet checked at this point.
  const long long count = std::accumulate(multiplicities.begin() + 1, multiplicities.end(), 0LL);
  if (count > SHRT_MAX) Error::Raise(Error::InvalidInputValueBeetweenI, "NumberOfControlPoints in ComputeNumberOfControlPoints too high", 1, count);
  return static_cast<short>(count);
}

void CheckDegree(int degree) {
  if (degree < 1) Error::Raise(Error::InvalidInputValueLargerThanI, "Degree in HyxKnotVector ", 0);
  if (degree > maxDegree) Error::Raise(Error::InvalidInputValueBeetweenI, "Degree in HyxKnotVector ", 1, maxDegree);
}

void CheckKnots(std::span<const double> knots, double leastGap) {
  // With at least two knots each one takes part in a gap, so this also refuses knots that are
  // infinite or not a number.
  for (size_t i = 1; i < knots.size(); ++i)
    if (const double gap = knots[i] - knots[i - 1]; !std::isfinite(gap) || gap < leastGap) Error::Raise(Error::NonIncreasingValues, "Knots in HyxKnotVector ");
}

void CheckMultiplicities(std::span<const int> multiplicities, int degree, bool isPeriodic) {
  const int full = degree + 1, first = multiplicities.front(), last = multiplicities.back();
  for (const int multiplicity : multiplicities)
    if (multiplicity < 1 || multiplicity > full) Error::Raise(Error::InvalidInputValueBeetweenI, "Multiplicity range in HyxKnotVector ", 1, full);
  if (isPeriodic && first != last) Error::Raise(Error::InvalidInputPeriodicMultiplicities);
  if (!isPeriodic && (first != full || last != full)) Error::Raise(Error::InvalidInputNonPeriodicMultiplicities, full);
}

}

int HyxMAXKnotsCount() {
  const int wanted = HyxSettings::Get().HyxMAXKnotsCount;
  // The setting can only raise the limit, and only as far as a short reaches: 20000 is taken,
  // while 5000 and 40000 both give 10000.
  return wanted > usualMaxKnotCount && wanted <= SHRT_MAX ? wanted : usualMaxKnotCount;
}

HyxKnotVector::HyxKnotVector(int degree, unsigned char isPeriodic, int knotCount, const double* knots, const int* multiplicities, int indexOffset) {
  CheckKnotCount(knotCount);
  if (!knots || !multiplicities) Error::Raise(Error::InvalidPointer, "Knots or Multiplicities in HyxKnotVector ");
  if (indexOffset < -SHRT_MAX || indexOffset > SHRT_MAX) HyxQelnull();
  const std::span givenMultiplicities(multiplicities, knotCount);
  _Knots.assign(knots, knots + knotCount);
  _NbControlPoints = CountControlPoints(givenMultiplicities);
  CheckDegree(degree);
  CheckKnots(_Knots, _Tolerance->AbsoluteEpsilon());
  CheckMultiplicities(givenMultiplicities, degree, isPeriodic);

  _Degree = _OriginalDegree = static_cast<short>(degree);
  _IsPeriodic = isPeriodic;
  _IndexOffset = static_cast<short>(indexOffset);
  _Multiplicities.assign(givenMultiplicities.begin(), givenMultiplicities.end());
}

const HyxFlatKnots& HyxKnotVector::GetFlatKnots() const {
  if (!_FlatKnots.values.empty()) return _FlatKnots;
  HyxFlatKnots flat;
  std::vector<double> period;   // from the second knot to the last one
  for (int i = 1; i < GetNumberOfKnots(); ++i) {
    flat.firstVertex.push_back(static_cast<int>(period.size()));
    period.insert(period.end(), _Multiplicities[i], _Knots[i]);
  }
  const int count = _NbControlPoints;
  const double length = _Knots.back() - _Knots.front();
  // Index 0 is the first copy of the second knot. Indices outside the period are folded back into
  // it and shifted by whole lengths, with turns rounded down: degree 2 with the periodic single
  // knots 0, 1, 3 gives -3, -2, 0, 1, 3, 4, 6.
  for (int i = -_Degree - 1; i <= flat.firstVertex.back() + _Degree; ++i) {
    const int turns = i < 0 ? -((count - 1 - i) / count) : i / count;
    // Copies of the first knot are taken as they are, since the last knot minus the length could
    // differ by rounding.
    flat.values.push_back(i < 0 && i >= -_Multiplicities[0] ? _Knots[0] : period[i - turns * count] + turns * length);
  }
  return _FlatKnots = std::move(flat);
}

int HyxKnotVector::GetStreamSortingKey(HyxQelStream&) const {
  const auto bits = std::bit_cast<std::uint64_t>(_Knots[_Knots.size() / 2] + _Knots.front() + _Knots.back());
  return static_cast<int>(((bits >> 56) + (bits & 0xFF)) % 256) + GetNumberOfKnots();
}

int HyxKnotVector::HasCommonStreamData(const HyxKnotVector* other, HyxQelStream&) const {
  if (!other) HyxQelnull();
  // The multiplicities are compared before the knots, so both lists are known to be equally long
  // when memcmp reads them. It compares bits, and so tells 0.0 from -0.0.
  return _Degree == other->_Degree && _IsPeriodic == other->_IsPeriodic && _IsUniform == other->_IsUniform && _IndexOffset == other->_IndexOffset &&
         _Multiplicities == other->_Multiplicities && std::memcmp(GetKnots(), other->GetKnots(), _Knots.size() * sizeof(double)) == 0;
}
