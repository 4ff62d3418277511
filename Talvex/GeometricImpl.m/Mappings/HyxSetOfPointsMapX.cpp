// The table of couples, and what follows from it alone.
#include "HyxSetOfPointsMapX.h"
#include "HyxCurve.h"
#include "HyxDebuggerHooks.h"
#include "HyxMathPoint.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxMathTransformation.h"
#include "HyxQelOutput.h"
#include "HyxQelnull.h"
#include "HyxSettings.h"
#include "HyxSoftwareConfiguration.h"
#include "HyxTolerance.h"
#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstring>
#include <tuple>

namespace {

// Shared by all mappings, and atomic so that tables checked in different threads can be counted
// without a race. One table may add more than one report.
std::atomic<int> reportCount = 0;

// Leaves a block for good, once, so that a check for leaks tells the run in which a table was wrong.
void LeakOnce() {
  static HyxQelNewMetaBloc* pool = nullptr;
  // A local static is initialised once, even when several threads arrive together, so the
  // allocation isn't repeated for later tables.
  [[maybe_unused]] static const bool hasLeaked =
      hyxqelnew(pool, /*size*/ 8, /*blockCount*/ 1, "HyxQelDummyObject", hyxqelPoolTEMP) != nullptr;
}

// The test of the level comes first: what it turns away is neither printed nor counted, and leaks
// nothing.
void ReportNotMonotone(const HyxSetOfPointsMapX& mapping) {
  if (HyxMathDirtyQelLevel(1) < GetNuvQelLevel()) return;
  HyxQelOutput::GetOut() << "HyxSetOfPointsMapX::ComputeSenses   Non monotonous arrays\n";
  hyxqelerrordebugoneshotormore(&mapping);
  ++reportCount;
  if (HyxSettings::Get().QelLeakWhenInvalidMapX) LeakOnce();
}

// 1 when a column rises to this couple from the one before, -1 when it falls, and 0 when both are equal.
int StepTo(const double* column, int couple) {
  // A parameter that is no number gives 0, as both comparisons fail.
  return (column[couple] > column[couple - 1]) - (column[couple] < column[couple - 1]);
}

// Answers how many of the first parameters lie before a place, when those that do stand in front. The halving has no
// branch that depends on the parameters: at random places, a wrong prediction would take longer than a step.
template <class IsBefore> size_t CountBefore(const double* params, size_t size, IsBefore isBefore) {
  // The first `count` parameters are known to lie before the place, and the next `size` are still
  // open. Rounding half up makes it at least 1, so the loop ends. With 5 parameters of which 3 lie
  // before, params[2] raises count to 3, then params[3] is tested twice and fails, and the answer
  // is 3.
  size_t count = 0;
  while (size > 0) {
    const size_t half = (size + 1) / 2;
    count = isBefore(params[count + half - 1]) ? count + half : count;
    size -= half;
  }
  return count;
}

// Whether parameters that lie a step apart count as one. Most steps are too long for that in any model, so that the
// curve needn't be asked for its tolerance.
bool IsNoStep(double step, const HyxCurve& curve) {
  constexpr double inLargestModel = 1e-3;
  return std::abs(step) < inLargestModel && std::abs(step) < curve.GetToleranceObject().ParametricEpsilon();
}

}

int HyxSetOfPointsMapXNonMonotonousCount() { return reportCount; }

HyxSetOfPointsMapX::HyxSetOfPointsMapX(const HyxCurve* refCurve, const HyxCrvLimits& refLimits, const HyxCurve* curve,
                                       const HyxCrvLimits& curveLimits, double maxGap, int n, const double* refParams,
                                       const double* curveParams, short copy)
    : HyxIdentityMapX(refCurve, refLimits, curve, curveLimits, maxGap) {
  Set(n, refParams, curveParams, copy);
}

HyxSetOfPointsMapX::HyxSetOfPointsMapX(const HyxCurve* refCurve, double refLow, double refHigh, const HyxCurve* curve,
                                       double curveLow, double curveHigh, double maxGap, int n, const double* refParams,
                                       const double* curveParams, short copy)
    : HyxIdentityMapX(refCurve, refLow, refHigh, curve, curveLow, curveHigh, maxGap) {
  Set(n, refParams, curveParams, copy);
}

HyxSetOfPointsMapX::HyxSetOfPointsMapX(const HyxCurve* refCurve, const HyxCrvLimits& refLimits, const HyxCurve* curve,
                                       const HyxCrvLimits& curveLimits, double maxGap,
                                       const HyxMathSetOfPointsND& couples, short refFirst)
    : HyxIdentityMapX(refCurve, refLimits, curve, curveLimits, maxGap) {
  Set(couples, refFirst);
}

HyxSetOfPointsMapX::HyxSetOfPointsMapX(const HyxCurve* refCurve, double refLow, double refHigh, const HyxCurve* curve,
                                       double curveLow, double curveHigh, double maxGap,
                                       const HyxMathSetOfPointsND& couples, short refFirst)
    : HyxIdentityMapX(refCurve, refLow, refHigh, curve, curveLow, curveHigh, maxGap) {
  Set(couples, refFirst);
}

HyxSetOfPointsMapX::HyxSetOfPointsMapX(const HyxSetOfPointsMapX* other) : HyxSetOfPointsMapX(HyxRequired(other)) {}

// The copy gets arrays of its own, even when the other mapping took over those of a caller.
HyxSetOfPointsMapX::HyxSetOfPointsMapX(const HyxSetOfPointsMapX& other) : HyxIdentityMapX(other) { CopyTable(other); }

HyxSetOfPointsMapX& HyxSetOfPointsMapX::operator=(const HyxSetOfPointsMapX& other) {
  // The copy is complete before anything here changes, so a failed allocation leaves this mapping
  // as it was.
  return *this = HyxSetOfPointsMapX(other);
}

HyxSetOfPointsMapX& HyxSetOfPointsMapX::operator=(HyxSetOfPointsMapX&& other) {
  // Without this test, the last step below would empty the mapping that was moved to itself.
  if (&other == this) return *this;
  HyxIdentityMapX::operator=(other);
  // The origin goes along with the arrays, because Init needs it to tell whether to release them
  // without freeing.
  SetTable(other._count, std::move(other._refParams), std::move(other._curveParams), other._origin, Silent);
  // Resets the count too, which would otherwise stand beside columns that are gone.
  other.SetTable(0, nullptr, nullptr, NoArrays, Silent);
  return *this;
}

void HyxSetOfPointsMapX::GetCouple(int index, double& refParam, double& curveParam) const {
  // An index out of range leaves both results untouched, so a caller that can't rule it out must
  // set them beforehand.
  if (index < 0 || index >= _count) return;
  refParam = _refParams[index];
  curveParam = _curveParams[index];
}

// The caller owns the result. Until release, the unique_ptr frees it if adding a couple throws.
HyxMathSetOfPointsND* HyxSetOfPointsMapX::CreateMathSetOfPointsND() const {
  auto couples = std::make_unique<HyxMathSetOfPointsND>(/*dimension*/ 2, _count);
  for (int i = 0; i < _count; ++i) AddCouple(*couples, _refParams[i], _curveParams[i]);
  return couples.release();
}

void HyxSetOfPointsMapX::ClearParams() {
  NoteChange();
  _refParams.reset();
  _curveParams.reset();
  _count = 0;
  _origin = NoArrays;
  _refSense = 0;
  _curveSense = 0;
}

void HyxSetOfPointsMapX::Init() {
  // Arrays taken over are let go without being freed, so they outlive the mapping's use of them.
  // This must come before ClearParams, whose reset would act on them.
  if (_origin == ArraysTakenOver) {
    static_cast<void>(_refParams.release());
    static_cast<void>(_curveParams.release());
  }
  ClearParams();
}

HRESULT HyxSetOfPointsMapX::GetOrientationValidated(int& refSense, int& curveSense) const {
  refSense = _refSense;
  curveSense = _curveSense;
  // An empty table or a single couple has no step, hence no sense, and answers E_FAIL.
  return _refSense ? S_OK : E_FAIL;
}

void HyxSetOfPointsMapX::GetOrientationWithLocalUpdate(const HyxCurve*, const HyxCurve*, HyxMathVector& vector,
                                                       const HyxMathVector& other, short& sign) const {
  const short orientation = GetOrientation();
  // The sign must be settled before the vector is turned. With orientation -1 and a product of -2,
  // sign becomes -1 and the turned vector has a product of 2 with the other.
  sign = orientation < 0 && vector * other < 0 ? -1 : 1;
  vector = orientation * vector;
}

size_t HyxSetOfPointsMapX::GetDynamicMemoryBytes() const {
  return HyxIdentityMapX::GetDynamicMemoryBytes() + 2 * sizeof(double) * _count;
}

void HyxSetOfPointsMapX::GetMappingLimits(const HyxCurve* curve, double& low, double& high) const {
  if (!IsContaining(curve)) RaiseForeignCurve();
  const double* const column = GetColumns(curve).from;
  if (!column) HyxQelnull();
  // The ends are the extremes as long as the column is monotone. The curve column may fall, so
  // they are put in order: 8 to 3 gives low 3 and high 8.
  std::tie(low, high) = std::minmax(column[0], column[_count - 1]);
}

short HyxSetOfPointsMapX::GetOrientation() const {
  if (_count == 0) HyxQelnull();
  const int last = _count - 1;
  // Only the ends count, so there is an answer even for a table whose senses are 0. Reference
  // parameters from 0 to 10 with curve parameters from 8 to 3 give -1; a single couple gives 1.
  return (_refParams[last] >= _refParams[0]) == (_curveParams[last] >= _curveParams[0]) ? 1 : -1;
}

int HyxSetOfPointsMapX::GetStreamSortingKey(HyxQelStream&) const {
  // A derived mapping with a type of its own gets no key from the table.
  if (GetType() != SetOfPoints) return -1;
  const double sum = _count == 0 ? 0 : _curveParams[0] + _refParams[0];
  return SortingKey({sum, 0}) + _count;
}

int HyxSetOfPointsMapX::HasCommonStreamData(const HyxMapX* other, HyxQelStream& stream) const {
  if (!HyxIdentityMapX::HasCommonStreamData(other, stream)) return 0;
  // The cast relies on the base class having accepted the other mapping first.
  const auto& table = static_cast<const HyxSetOfPointsMapX&>(*other);
  const auto isSame = [&](const Column& a, const Column& b) {
    // Compares bits, not numbers: 0.0 and -0.0 differ. The counts must be equal before this runs,
    // since the length is taken from this table for both.
    return std::memcmp(a.get(), b.get(), _count * sizeof(double)) == 0;
  };
  if (_count != table._count) return 0;
  return _count == 0 || (isSame(_refParams, table._refParams) && isSame(_curveParams, table._curveParams));
}

void HyxSetOfPointsMapX::CopyCommonStreamData(const HyxMapX* other, int count, HyxQelStream& stream) {
  HyxIdentityMapX::CopyCommonStreamData(other, count, stream);
  CopyTable(static_cast<const HyxSetOfPointsMapX&>(*other));
}

HyxMapX* HyxSetOfPointsMapX::SetCurve(const HyxCurve* old, const HyxCurve* replacement,
                                      const HyxMathTransformation1D* transformation) {
  // The table is converted while _refCurve still names the old curve, which tells the column to
  // change; the base class replaces the curve afterwards. A transformation may turn the column
  // round: 0, 5, 10 under t -> -t becomes 0, -5, -10, and both columns are then reversed so that
  // the reference parameters rise again.
  if (transformation) {
    CheckReplacement(old, replacement, transformation);
    double* const column = old == _refCurve ? _refParams.get() : _curveParams.get();
    for (int i = 0; i < _count; ++i) column[i] = transformation->Apply(column[i]);
    UpdateIncreasingRefParams();
    ComputeSenses(Reported);
  }
  return HyxIdentityMapX::SetCurve(old, replacement, transformation);
}

// The swap may put a falling column in the place of the reference, so the order and the senses are
// worked out anew.
void HyxSetOfPointsMapX::Invert() {
  HyxIdentityMapX::Invert();
  std::swap(_refParams, _curveParams);
  UpdateIncreasingRefParams();
  ComputeSenses(Silent);
  // Inverting twice brings the origin back. ArraysTakenOver is left alone, because Init must still
  // recognise it.
  if (_origin != ArraysTakenOver) _origin = static_cast<Origin>(-_origin);
}

void HyxSetOfPointsMapX::Dump(HyxQelOutput& output) const {
  if (GetType() == SetOfPoints) output << " === HyxSetOfPointsMapX ===\n";
  HyxIdentityMapX::Dump(output);
  output << " MpXpoint : Sens  [Ref | Curve] : (" << _refSense << " || " << _curveSense << " )\n";
  output << " MpXpoint : NbPoints       : " << _count << "\n";
  for (int i = 0; i < _count; ++i)
    output << " MpXpoint :   Ref : " << _refParams[i] << " <---->  to " << _curveParams[i] << "\n";
}

void HyxSetOfPointsMapX::Set(int n, const double* refParams, const double* curveParams, short copy) {
  // Without couples the pointers aren't looked at and may be null.
  if (n < 1) return ClearParams();
  HyxRequired(refParams);
  HyxRequired(curveParams);
  NoteChange();
  if (copy) {
    SetTable(n, CopyOf(refParams, n), CopyOf(curveParams, n), OwnArrays, Reported);
  } else {
    // The arrays themselves become the columns, despite the const in the signature: they may be
    // reversed or transformed in place. They must also suit the same release as the columns from
    // NewColumn, which uses malloc.
    SetTable(n, Column(const_cast<double*>(refParams)), Column(const_cast<double*>(curveParams)), ArraysTakenOver,
             Reported);
  }
}

void HyxSetOfPointsMapX::Set(const HyxMathSetOfPointsND& couples, short refFirst) {
  NoteChange();
  SetTable(couples, refFirst, OwnArrays, Reported);
}

double HyxSetOfPointsMapX::GetEquivalentParamOnRefCurve(double onCurve, short refine) const {
  return GetEquivalentParamGen(_curve, onCurve, _refCurve, _refRange, refine, 0);
}

double HyxSetOfPointsMapX::GetEquivalentParamOnCurve(double onRefCurve, short refine) const {
  return GetEquivalentParamGen(_refCurve, onRefCurve, _curve, _curveRange, refine, 0);
}

double HyxSetOfPointsMapX::GetApproximateEquivalentParamOnRefCurve(double onCurve, const double& tolerance) const {
  // The approximate conversions always refine and pass their tolerance on, where the plain ones
  // pass 0 and leave refining to the caller.
  return GetEquivalentParamGen(_curve, onCurve, _refCurve, _refRange, 1, tolerance);
}

double HyxSetOfPointsMapX::GetApproximateEquivalentParamOnCurve(double onRefCurve, const double& tolerance) const {
  return GetEquivalentParamGen(_refCurve, onRefCurve, _curve, _curveRange, 1, tolerance);
}

// The table gives a first answer by interpolation. With `refine`, Reconverge improves it on the
// curves, by the search that the projection mappings define for themselves.
double HyxSetOfPointsMapX::GetEquivalentParamGen(const HyxCurve* from, double param, const HyxCurve* to,
                                                 const Range& limits, short refine, double tolerance) const {
  const Columns columns = GetColumns(from);
  double equivalent = GetEquivalent(columns.from, param, columns.to);
  if (!refine || std::isnan(equivalent)) return equivalent;
  // What lies beyond the mapping stays at its end: a closed curve would come round again, and others may turn back.
  const auto covered = [&](const double* column, const Range& range) {
    // The column may fall, so its ends are ordered before they are joined with the range: 8 to 3
    // with a range of 2 to 7 gives 2 to 8.
    return Range{column[0], column[_count - 1]}.Ordered().Union(range);
  };
  const Range source = covered(columns.from, from == _refCurve ? _refRange : _curveRange);
  const Range target = covered(columns.to, limits);
  // A parameter outside is searched for at the nearest end: with a source of 0 to 10, 12 is
  // treated as 10.
  Reconverge(from, Clamp(param, source.low, source.high), to, equivalent, target.low, target.high, tolerance);
  return equivalent;
}

double HyxSetOfPointsMapX::GetEquivalent(const double* from, double param, const double* to) const {
  if (_count == 0) HyxQelnull();
  const int last = _count - 1;
  // Judged by the ends rather than the senses, so that a table that isn't monotone can still be
  // interpolated.
  const bool rises = from[last] >= from[0];
  const bool isBehindStart = rises ? param > from[0] : param < from[0];
  const bool isBeforeEnd = rises ? param < from[last] : param > from[last];
  // Must precede the two tests below: a value that is no number fails each comparison and would
  // pass for one at the start.
  if (std::isnan(param)) return param;
  // Nothing is extrapolated: at an end or beyond it, the parameter of that end is the answer. A
  // single couple is dealt with here as well.
  if (!isBehindStart) return to[0];
  if (!isBeforeEnd) return to[last];

  const int next = FindStep(from, param);
  const double fromStep = from[next] - from[next - 1];
  const double toStep = to[next] - to[next - 1];
  // Dividing by so short a step would magnify rounding, so the middle of the other step is taken.
  if (IsNoStep(fromStep, HyxRequired(_refCurve))) return to[next - 1] + toStep / 2;
  // For a step from 2 to 6 that maps to 10 to 30, the parameter 3 gives 10 + 20 * 1 / 4 = 15.
  return to[next - 1] + toStep * (param - from[next - 1]) / fromStep;
}

// Answers the index of the couple that ends the step around the parameter, never less than 1, so
// that the couple before it exists. For 0, 4, 9 and the parameter 5 that is 2. A parameter beyond
// the last couple would give _count, which GetEquivalent rules out beforehand.
int HyxSetOfPointsMapX::FindStep(const double* column, double param) const {
  if (_count == 0) HyxQelnull();
  // The column is recognised by its address, so it must be one of this table's own two.
  const int sense = column == GetRefParams() ? _refSense : _curveSense;
  const auto rises = [&](double couple) { return couple < param; };
  const auto falls = [&](double couple) { return couple > param; };
  if (sense > 0) return 1 + CountBefore(column + 1, _count - 1, rises);
  if (sense < 0) return 1 + CountBefore(column + 1, _count - 1, falls);

  // Without a sense the column may turn, and halving could miss the step. So the couples are tried
  // in turn, in the direction the ends suggest.
  const double* const end = column + _count;
  const bool runsUp = column[_count - 1] >= column[0];
  const double* const found =
      runsUp ? std::find_if_not(column + 1, end, rises) : std::find_if_not(column + 1, end, falls);
  return static_cast<int>(found - column);
}

HyxSetOfPointsMapX::Column HyxSetOfPointsMapX::NewColumn(int size) {
  Column column(static_cast<double*>(std::malloc(size * sizeof(double))));
  if (!column) throw std::bad_alloc();
  return column;
}

HyxSetOfPointsMapX::Column HyxSetOfPointsMapX::CopyOf(const double* params, int size) {
  Column copy = NewColumn(size);
  std::copy_n(params, size, copy.get());
  return copy;
}

// The columns and the count must be in place before the order is checked, and the senses come
// last, because a reversal changes their signs.
void HyxSetOfPointsMapX::SetTable(int n, Column refParams, Column curveParams, Origin origin, Reporting reporting) {
  _refParams = std::move(refParams);
  _curveParams = std::move(curveParams);
  _count = n;
  _origin = origin;
  UpdateIncreasingRefParams();
  ComputeSenses(reporting);
}

void HyxSetOfPointsMapX::SetTable(const HyxMathSetOfPointsND& couples, bool refFirst, Origin origin,
                                  Reporting reporting) {
  if (couples.GetDimension() != 2) HyxQelnull();
  const int n = couples.GetNumberOfPoints();
  if (n == 0) return ClearParams();
  // Both columns are filled before the table is touched, so a failed allocation leaves the old one
  // whole.
  Column columns[] = {NewColumn(n), NewColumn(n)};
  for (int i = 0; i < n; ++i) {
    double couple[2];
    couples.GetPoint(i, couple);
    columns[0][i] = couple[0];
    columns[1][i] = couple[1];
  }
  SetTable(n, std::move(columns[refFirst ? 0 : 1]), std::move(columns[refFirst ? 1 : 0]), origin, reporting);
}

void HyxSetOfPointsMapX::CopyTable(const HyxSetOfPointsMapX& other) {
  if (other._count == 0) return ClearParams();
  // Silent, since copying a table is no new finding about it.
  SetTable(other._count, CopyOf(other.GetRefParams(), other._count), CopyOf(other.GetCurveParams(), other._count),
           OwnArrays, Silent);
}

void HyxSetOfPointsMapX::AddCouple(HyxMathSetOfPointsND& couples, double refParam, double curveParam) {
  const double couple[] = {refParam, curveParam};
  couples.AddPoint(couple);
}

// Keeps the first reference parameter from exceeding the last. Both columns are reversed together,
// so the couples stay paired: 5, 3, 1 with 7, 8, 9 becomes 1, 3, 5 with 9, 8, 7.
void HyxSetOfPointsMapX::UpdateIncreasingRefParams() {
  if (_count == 0 || !(_refParams[0] > _refParams[_count - 1])) return;
  std::reverse(_refParams.get(), _refParams.get() + _count);
  std::reverse(_curveParams.get(), _curveParams.get() + _count);
}

// The first step that changes anything gives the senses, and each later one must agree with them. So a first couple
// that stands twice does no harm.
void HyxSetOfPointsMapX::ComputeSenses(Reporting reporting) {
  const double* const ref = GetRefParams();
  const double* const curve = GetCurveParams();
  const auto report = [&] {
    if (reporting == Reported) ReportNotMonotone(*this);
  };

  _refSense = 0;
  _curveSense = 0;
  // Ends at the first step in which either column moves. If the other one stands still there, its
  // sense remains 0 and the table is reported.
  for (int i = 1; i < _count && !_refSense && !_curveSense; ++i) {
    _refSense = StepTo(ref, i);
    _curveSense = StepTo(curve, i);
  }
  if (_count > 0 && (!_refSense || !_curveSense)) report();

  for (int i = 2; i < _count && (_refSense || _curveSense); ++i) {
    // Standing still counts as a turn too: 0, 1, 1, 2 loses its sense at the second 1. A nonzero
    // sense thus promises strict steps after the first, which the halving in FindStep builds on.
    const bool refTurns = _refSense && StepTo(ref, i) != _refSense;
    const bool curveTurns = _curveSense && StepTo(curve, i) != _curveSense;
    // A sense once lost isn't set again, so a column that turns many times is reported for its
    // first turn only.
    if (refTurns) _refSense = 0;
    if (curveTurns) _curveSense = 0;
    if (refTurns || curveTurns) report();
  }
}
