/*
 * Gathers the data of a knot vector before it is accepted, and holds the rules that it must meet.
 * The builders check the count, the pointers and the index offset, because they allocate and copy
 * by them. Degree, gaps and multiplicities wait for Check; a multiplicity that does not fit a
 * short is stored as 0 until then, which Check refuses. CheckAndCount joins these rules with the
 * count of control points.
 */
#include "HyxKnotDraft.h"
#include "HyxSettings.h"
#include <climits>
#include <limits>
#include <numeric>
#include <utility>

namespace {

using Error = HyxTalvexInputError;

constexpr int usualMaxKnotCount = 10000;
constexpr int maxDegree = SHRT_MAX - 1;                                // a multiplicity may be one more
constexpr double anyGap = std::numeric_limits<double>::denorm_min();   // knots then only have to increase

// Without the check of the maximum, the range of a short is still the limit.
int MostKnots(bool checksMaxCount) { return checksMaxCount ? HyxMAXKnotsCount() : SHRT_MAX; }

[[noreturn, gnu::cold]] void RefuseKnotCount(bool checksMaxCount) {
  // The range is told in arcs, one fewer than knots: a limit of 10000 knots reads as 1 to 9999.
  Error::Raise({Error::InvalidInputValueLargerThanI, "GeoObInArcCount"}, "KnotsCount(or ArcCount) in HyxKnotVector ", 1,
               MostKnots(checksMaxCount) - 1);
}

void CheckPointer(const void* array) {
  if (!array) Error::Raise(Error::InvalidPointer, "Knots or Multiplicities in HyxKnotVector ");
}

template <class T> HyxKnotDraft::Array<T> Copy(std::span<const T> values) {
  HyxKnotDraft::Array<T> copy;
  copy.Append(values.data(), static_cast<int>(values.size()));
  return copy;
}

HyxKnotDraft::Array<short> SimpleMultiplicities(int degree, bool isPeriodic, int knotCount) {
  HyxKnotDraft::Array<short> multiplicities;
  multiplicities.Resize(knotCount);
  std::ranges::fill(multiplicities, 1);
  if (!isPeriodic) {
    // Widened before adding, because the degree is still unchecked here and the largest int would
    // overflow.
    multiplicities[0] = HyxKnotDraft::Multiplicity(degree + 1LL);
    multiplicities[knotCount - 1] = multiplicities[0];
  }
  return multiplicities;
}

// With degree 3, each multiplicity must lie from 1 to 4. A non-periodic vector needs 4 at both
// ends, while a periodic one only needs equal ends. The span must not be empty, since its ends are
// read first.
void CheckMultiplicities(std::span<const short> multiplicities, int degree, bool isPeriodic) {
  const int full = degree + 1;
  const int first = multiplicities.front(), last = multiplicities.back();
  for (const int multiplicity : multiplicities) {
    if (multiplicity < 1 || multiplicity > full)
      Error::Raise(Error::InvalidInputValueBeetweenI, "Multiplicity range in HyxKnotVector ", 1, full);
  }
  if (isPeriodic && first != last) Error::Raise(Error::InvalidInputPeriodicMultiplicities);
  if (!isPeriodic && (first != full || last != full)) Error::Raise(Error::InvalidInputNonPeriodicMultiplicities, full);
}

}

int HyxMAXKnotsCount() {
  const int wanted = HyxSettings::Get().HyxMAXKnotsCount;
  // The setting can only raise the limit: 20000 is taken, while 5000 and 40000 both give 10000.
  return wanted > usualMaxKnotCount && wanted <= SHRT_MAX ? wanted : usualMaxKnotCount;
}

HyxKnotDraft HyxKnotDraft::Uniform(int degree, bool isPeriodic, int arcCount, double start, double step,
                                   int indexOffset, bool checksMaxCount) {
  // Comes before the allocation, and adds in long long so that the largest int cannot overflow.
  CheckKnotCount(arcCount + 1LL, checksMaxCount);
  Array<double> knots;
  knots.Resize(arcCount + 1);
  // Each knot is computed from the start, so rounding errors do not add up along the vector. A
  // step that is not positive is left for Check to refuse.
  for (int i = 0; i <= arcCount; ++i) knots[i] = start + i * step;
  return {.degree = degree,
          .isPeriodic = isPeriodic,
          .isUniform = true,
          .indexOffset = CheckedOffset(indexOffset),
          .knots = std::move(knots),
          .multiplicities = SimpleMultiplicities(degree, isPeriodic, arcCount + 1)};
}

HyxKnotDraft HyxKnotDraft::Simple(int degree, bool isPeriodic, int knotCount, const double* knots, int indexOffset) {
  // The count must be known to be valid before it sets the length of the copy.
  CheckKnotCount(knotCount);
  CheckPointer(knots);
  return {.degree = degree,
          .isPeriodic = isPeriodic,
          .indexOffset = CheckedOffset(indexOffset),
          .knots = Copy(std::span(knots, knotCount)),
          .multiplicities = SimpleMultiplicities(degree, isPeriodic, knotCount)};
}

HyxKnotDraft HyxKnotDraft::Given(int degree, bool isPeriodic, int knotCount, const double* knots,
                                 const int* multiplicities, int indexOffset, bool checksMaxCount) {
  CheckKnotCount(knotCount, checksMaxCount);
  CheckPointer(knots);
  CheckPointer(multiplicities);
  Array<short> narrow;
  narrow.Resize(knotCount);
  // A plain cast could turn a wrong value into a plausible one: 65540 would become 4. Multiplicity
  // makes it 0 instead.
  std::transform(multiplicities, multiplicities + knotCount, narrow.begin(),
                 [](int value) { return Multiplicity(value); });
  return {.degree = degree,
          .isPeriodic = isPeriodic,
          .indexOffset = CheckedOffset(indexOffset),
          .knots = Copy(std::span(knots, knotCount)),
          .multiplicities = std::move(narrow)};
}

HyxKnotDraft HyxKnotDraft::Of(const HyxKnotVector& vector) {
  return {.degree = vector.GetDegree(),
          .isPeriodic = vector.IsPeriodic() != 0,
          .isUniform = vector.IsUniform() != 0,
          .indexOffset = vector.GetIndexOffset(),
          .rightIndexOffset = vector.GetRightIndexOffset(),
          .knots = Copy(vector.Knots()),
          .multiplicities = Copy(vector.Multiplicities())};
}

void HyxKnotDraft::RefuseGap(const char* what, double leastGap) {
  // LeastGap hands out this very constant, so the exact comparison holds, and the message then
  // names no distance.
  if (leastGap == anyGap) Error::Raise(Error::NonIncreasingValues, what);
  Error::Raise(Error::NonIncreasingValues, HyxUnicodeString::Format("%s (at least %g apart)", what, leastGap));
}

void HyxKnotDraft::CheckKnotCount(long long count, bool checksMaxCount) {
  if (count < 2 || count > MostKnots(checksMaxCount)) RefuseKnotCount(checksMaxCount);
}

short HyxKnotDraft::CheckedControlPointCount(int count) {
  if (count > SHRT_MAX) {
    Error::Raise(Error::InvalidInputValueBeetweenI, "NumberOfControlPoints in ComputeNumberOfControlPoints too high", 1,
                 SHRT_MAX);
  }
  return static_cast<short>(count);
}

short HyxKnotDraft::CheckedOffset(int offset) {
  // The range is symmetric, so the negative of an accepted offset also fits a short.
  if (offset < -SHRT_MAX || offset > SHRT_MAX) HyxQelnull();
  return static_cast<short>(offset);
}

short HyxKnotDraft::Multiplicity(long long value) {
  return std::in_range<short>(value) ? static_cast<short>(value) : 0;
}

double HyxKnotDraft::LeastGap(const HyxTolerance& tolerance, bool checksGaps, bool useSmallEpsilon) {
  // The smallest positive double stands for no real minimum, so callers need no second rule.
  if (!checksGaps) return anyGap;
  return useSmallEpsilon ? tolerance.RelativeEpsilon() : tolerance.AbsoluteEpsilon();
}

short HyxKnotDraft::CountControlPoints() const {
  if (multiplicities.Size() == 0) return 0;
  // Leaves out the first multiplicity: 4, 1, 1, 4 gives 6 control points for degree 3, and 1, 1,
  // 1, 1 gives 3 for a periodic vector.
  return CheckedControlPointCount(std::accumulate(multiplicities.begin() + 1, multiplicities.end(), 0));
}

void HyxKnotDraft::Check(int degree, bool isPeriodic, std::span<const double> knots,
                         std::span<const short> multiplicities, double leastGap, bool checksMaxCount) {
  // The degree is checked before the multiplicities, whose upper bound is derived from it.
  if (knots.empty()) RefuseKnotCount(checksMaxCount);
  if (degree < 1) Error::Raise(Error::InvalidInputValueLargerThanI, "Degree in HyxKnotVector ", 0);
  if (degree > maxDegree) Error::Raise(Error::InvalidInputValueBeetweenI, "Degree in HyxKnotVector ", 1, maxDegree);
  CheckKnotCount(std::ssize(knots), checksMaxCount);
  for (size_t i = 1; i < knots.size(); ++i) {
    if (!AreApart(knots[i - 1], knots[i], leastGap)) RefuseGap("Knots in HyxKnotVector", leastGap);
  }
  CheckMultiplicities(multiplicities, degree, isPeriodic);
}

short HyxKnotDraft::CheckAndCount(const HyxTolerance& tolerance, bool checksGaps, bool checksMaxCount) const {
  // Counted first, so a sum too large for a short is raised before any other error. The count is
  // returned only if Check passes too.
  const short count = CountControlPoints();
  Check(LeastGap(tolerance, checksGaps), checksMaxCount);
  return count;
}

HyxKnotVector HyxLenientCopy(const HyxKnotVector& vector) {
  // Asks only for increasing knots and a count within a short, whatever the tolerance and the
  // setting say. The source is checked before the assignment fills a vector made without knots.
  HyxKnotDraft::Check(vector, HyxKnotDraft::LeastGap(vector.GetTolerance(), false), false);
  HyxKnotVector copy(HyxKnotVector::WithoutKnots);
  copy = vector;
  return copy;
}
