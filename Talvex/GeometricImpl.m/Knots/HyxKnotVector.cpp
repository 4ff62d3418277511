// Making, copying and changing a knot vector.
#include "HyxKnotVector.h"
#include "HyxBezierArc.h"
#include "HyxKnotBases.h"
#include "HyxKnotDraft.h"
#include "HyxKnotVectorInternal.h"
#include "HyxQelOutput.h"
#include "HyxSettings.h"
#include <bit>
#include <climits>
#include <cstdint>
#include <cstdlib>
#include <cstring>

namespace {

using Error = HyxTalvexInputError;

constexpr int bytesOfKnot = sizeof(double) + sizeof(short);
constexpr int unscaledDomainExitCode = 78;

// The values of the debug setting QelKnotDomainCheck. Tracing writes a line for every vector that is destroyed. A fault
// ends the process, through the fatal trap or with unscaledDomainExitCode.
enum DomainCheck { NoCheck, Trace, Trap, TraceAndTrap, Exit, TraceAndExit };

// The negated comparison refuses NaN too, along with zero and negative coefficients, which would
// collapse the knots or reverse their order.
void CheckCoefficient(double coefficient, const char* what) {
  if (!(coefficient >= HyxTolerance::RelativeEpsilon()))
    Error::Raise(Error::InvalidInputValueLargerThanR, what, HyxTolerance::RelativeEpsilon());
}

// Compares addresses, not values: the default tolerance object stands for "none given", while an
// equal tolerance at another address counts as given.
const HyxTolerance& UnlessDefault(const HyxTolerance& given, const HyxTolerance& other) {
  return &given == &HyxGetDefaultTolerance() ? other : given;
}

}

HyxKnotVector::HyxKnotVector(int degree) : HyxKnotVector(HyxGetDefaultTolerance(), degree) {}

// Makes one arc from 0 to the scale of the tolerance, so [0, 1000] for a scale of 1000. The vector
// keeps the address of the tolerance, which must therefore outlive it.
HyxKnotVector::HyxKnotVector(const HyxTolerance& tolerance, int degree) : _IsUnitBezier(true), _Tolerance(&tolerance) {
  Fill(HyxKnotDraft::Uniform(degree, false, 1, 0, tolerance.Scale(), 0));
}

HyxKnotVector::HyxKnotVector(int degree, int isPeriodic, int arcCount, double start, double step, int indexOffset) {
  Fill(HyxKnotDraft::Uniform(degree, isPeriodic, arcCount, start, step, indexOffset));
}

HyxKnotVector::HyxKnotVector(int isPeriodic, int knotCount, const double* knots, int continuity, int indexOffset,
                             const HyxTolerance& tolerance)
    : _Tolerance(&tolerance) {
  // A continuity of 2 gives degree 3. The limit is applied before the sum because INT_MAX + 1
  // would overflow.
  Fill(HyxKnotDraft::Simple(std::min(continuity, SHRT_MAX) + 1, isPeriodic, knotCount, knots, indexOffset));
}

HyxKnotVector::HyxKnotVector(int degree, int isPeriodic, int knotCount, const double* knots, const int* multiplicities,
                             int indexOffset) {
  Fill(HyxKnotDraft::Given(degree, isPeriodic, knotCount, knots, multiplicities, indexOffset));
}

HyxKnotVector::HyxKnotVector(const HyxTolerance& tolerance, HyxError*& error, int degree, int isPeriodic, int arcCount,
                             double start, double step, int indexOffset)
    : _Tolerance(&tolerance) {
  error = TryToFill([&] { return HyxKnotDraft::Uniform(degree, isPeriodic, arcCount, start, step, indexOffset); });
}

HyxKnotVector::HyxKnotVector(const HyxTolerance& tolerance, HyxError*& error, int degree, int isPeriodic, int knotCount,
                             const double* knots, const int* multiplicities, int indexOffset)
    : _Tolerance(&tolerance) {
  error =
      TryToFill([&] { return HyxKnotDraft::Given(degree, isPeriodic, knotCount, knots, multiplicities, indexOffset); });
}

HyxKnotVector::HyxKnotVector(const HyxKnotVector& other, double coefficient, double offset,
                             const HyxTolerance& tolerance) {
  CheckCoefficient(coefficient, "iCoefficient in HyxKnotVector::HyxKnotVector ");
  Set(other, coefficient, offset, tolerance);
}

HyxKnotVector::HyxKnotVector(Emptiness) {}
HyxKnotVector::HyxKnotVector(HyxKnotVector&&) noexcept = default;

HyxKnotVector& HyxKnotVector::operator=(const HyxKnotVector& other) {
  if (&other == this) return *this;
  // The arrays are copied before ReplaceArrays starts, so a failed allocation leaves this vector
  // as it was. CopyNumbersOf has to wait, because ReplaceArrays compares the new degree with the
  // old _Degree. _IsNotScaled isn't copied here, unlike in the move.
  ReplaceArrays(other._Degree, {other.Knots(), other.Multiplicities()});
  CopyNumbersOf(other);
  return *this;
}

HyxKnotVector& HyxKnotVector::operator=(HyxKnotVector&& other) noexcept {
  if (&other == this) return *this;
  // Flat knots and bases stay along with the arrays, so degree and periodicity have to match too,
  // not just the knots and multiplicities.
  const bool hasSameKnots = _Degree == other._Degree && _IsPeriodic == other._IsPeriodic &&
                            std::ranges::equal(Knots(), other.Knots()) &&
                            std::ranges::equal(Multiplicities(), other.Multiplicities());
  if (!hasSameKnots) {   // equal ones stay where they are, since callers may point to them
    _Arrays = std::move(other._Arrays);
    _FlatKnots = std::move(other._FlatKnots);
    _Bases = std::move(other._Bases);
  }
  _IsNotScaled = other._IsNotScaled;
  CopyNumbersOf(other);
  return *this;
}

HyxKnotVector::~HyxKnotVector() {
  const int level = HyxSettings::Get().QelKnotDomainCheck;
  if (level != NoCheck && !Knots().empty()) CheckDomain(level);
}

void HyxKnotVector::Set(const HyxKnotVector& other, double coefficient, double offset, const HyxTolerance& tolerance) {
  CheckCoefficient(coefficient, "iCoefficient in HyxKnotVector::Set ");
  const HyxTolerance& kept = UnlessDefault(tolerance, *other._Tolerance);
  // Nothing is to be computed here, but other is still checked, since the tolerance kept may be
  // stricter than its own.
  if (coefficient == 1 && offset == 0) {
    HyxKnotDraft::Check(other, kept.AbsoluteEpsilon(), true);
    *this = other;
  } else {
    // The draft is a copy, so other may be this very vector, and a failed check changes neither.
    // With coefficient 2 and offset 1, knots 0, 1, 3 become 1, 3, 7. The multiplicities stay, and
    // with them the number of control points.
    HyxKnotDraft draft = HyxKnotDraft::Of(other);
    for (double& knot : draft.knots) knot = coefficient * knot + offset;
    draft.Check(kept.AbsoluteEpsilon(), true);
    Take(draft, other._NbControlPoints);
    CopyStateOf(other);
  }
  // Has to come last, because both branches have just copied the tolerance of other.
  _Tolerance = &kept;
}

void HyxKnotVector::SetUniformKnotVector(int degree, int isPeriodic, int arcCount, double start, double step,
                                         int indexOffset) {
  HyxKnotVectorInternal().SetUniformKnotVector(*this, degree, isPeriodic, arcCount, start, step, indexOffset);
}

void HyxKnotVector::SetNonUniformKnotVector(int degree, int isPeriodic, int knotCount, const double* knots,
                                            const int* multiplicities, int indexOffset) {
  HyxKnotVectorInternal().SetNonUniformKnotVector(*this, degree, isPeriodic, knotCount, knots, multiplicities,
                                                  indexOffset);
}

// Shifts each multiplicity by the change of degree, which keeps the continuity, degree minus
// multiplicity: from degree 3 to 5, multiplicity 1 becomes 3 and the continuity stays 2. On the
// way down it stops at 1, so from 5 to 3 a simple knot falls from continuity 4 to 2.
void HyxKnotVector::SetDegree(int degree) {
  HyxKnotDraft draft = HyxKnotDraft::Of(*this);
  draft.degree = degree;
  for (short& multiplicity : draft.multiplicities)
    multiplicity = HyxKnotDraft::Multiplicity(std::max(1LL, 0LL + multiplicity + degree - _Degree));
  // The ends of a vector that isn't periodic get degree + 1, whatever they had. GetNumberOfArcs is
  // the index of the last knot.
  if (!_IsPeriodic && !Knots().empty()) {
    draft.multiplicities[0] = HyxKnotDraft::Multiplicity(degree + 1LL);
    draft.multiplicities[GetNumberOfArcs()] = draft.multiplicities[0];
  }
  Take(draft, draft.CheckAndCount(*_Tolerance));
  _OriginalDegree = _Degree;
}

// The rank isn't folded into the period, unlike in SetKnotMultiplicity. Only the gaps to the
// direct neighbours change, so only they are checked; a NaN or infinite value fails AreApart.
void HyxKnotVector::SetKnotValue(int rank, double value, const HyxTolerance& tolerance) {
  const int count = GetNumberOfKnots();
  if (rank < 1 || rank > count)
    Error::Raise(Error::InvalidInputValueBeetweenI, "KnotRank in  HyxKnotVector::SetKnotValue", 1, count);
  const int knot = rank - 1;
  const double leastGap = UnlessDefault(tolerance, *_Tolerance).AbsoluteEpsilon();
  const bool fitsBelow = rank == 1 || HyxKnotDraft::AreApart(Knots()[knot - 1], value, leastGap);
  const bool fitsAbove = rank == count || HyxKnotDraft::AreApart(value, Knots()[knot + 1], leastGap);
  if (!fitsBelow || !fitsAbove) HyxKnotDraft::RefuseGap("KnotValues in HyxKnotVector::SetKnotValue", leastGap);

  _Arrays.Knots()[knot] = value;
  // Two knots bound a single arc, which is uniform wherever they lie.
  if (count > 2) _IsUniform = false;
  ForgetAroundKnot(knot);
}

void HyxKnotVector::SetKnotMultiplicity(int rank, int multiplicity) {
  const int knot = KnotIndex(rank, "KnotRank in  HyxKnotVector::SetKnotMultiplicity");
  if (multiplicity < 1 || multiplicity > _Degree + 1) {
    Error::Raise(Error::InvalidInputValueBeetweenI, "Multiplicity range in HyxKnotVector::SetKnotMultiplicity", 1,
                 _Degree + 1);
  }
  if (multiplicity == Multiplicities()[knot]) return;

  // The first knot of a vector that isn't periodic doesn't affect the count. With degree 3,
  // multiplicities 4, 1, 4 give 5 control points, and 4, 3, 4 give 7. The count is checked before
  // any write, so a raised error leaves the vector unchanged.
  if (knot > 0 || _IsPeriodic)
    _NbControlPoints = HyxKnotDraft::CheckedControlPointCount(_NbControlPoints + multiplicity - Multiplicities()[knot]);
  const std::span<short> multiplicities = _Arrays.Multiplicities();
  multiplicities[knot] = static_cast<short>(multiplicity);
  // The last knot is the first one a period later. KnotIndex never returns its index here, so its
  // multiplicity has to follow.
  if (_IsPeriodic) multiplicities.back() = multiplicities.front();
  FindBezierArcs();
  _IsUniform = false;
  ForgetAroundKnot(knot);
}

// Adds arcs after the last knot if the first parameter lies above it, else before the first knot,
// which the last parameter must then lie below. Count and pointer are tested before the parameters
// are read; CheckAndCount tests the gaps between them.
void HyxKnotVector::Extrapol(int count, const double* parameters, const int* continuities) {
  if (_IsPeriodic || Knots().empty()) Error::Raise({Error::InvalidInputValueLargerThanI, "GeoObInNoEnds"});
  if (count < 1) Error::Raise(Error::InvalidInputValueLargerThanI, "NbOfParameters in HyxKnotVector Extrapol ", 0);
  HyxKnotDraft::CheckKnotCount(std::ssize(Knots()) + count);
  if (!parameters) Error::Raise(Error::InvalidPointer, "Parameters in HyxKnotVector Extrapol ");
  const bool appends = parameters[0] > Knots().back();
  if (!appends && !(parameters[count - 1] < Knots().front()))
    Error::Raise({Error::InvalidInputValueLargerThanI, "GeoObInKnotsInside"});

  HyxKnotDraft draft = HyxKnotDraft::Of(*this);
  draft.knots.Append(parameters, count);
  for (int i = 0; i < count; ++i)
    draft.multiplicities.Append(appends ? Multiplicities().front() : Multiplicities().back());
  if (!appends) {
    std::ranges::rotate(draft.knots, draft.knots.end() - count);
    std::ranges::rotate(draft.multiplicities, draft.multiplicities.end() - count);
  }
  // The former end and all new knots but the outermost are now inner knots. Appending 3 to knots
  // 0, 1, 2 with multiplicities 4, 1, 4 first gives 4, 1, 4, 4; the joint at index 2 then gets 1,
  // which leaves 4, 1, 1, 4. With a continuity of 1 and degree 3 it would get 2.
  const int firstJoint = appends ? GetNumberOfArcs() : 1;
  for (int i = 0; i < count; ++i)
    draft.multiplicities[firstJoint + i] =
        continuities ? HyxKnotDraft::Multiplicity(0LL + _Degree - continuities[i]) : 1;
  // Arcs are numbered from 1 - _IndexOffset, so raising it by the number of arcs put in front
  // keeps the numbers of the former ones.
  short& offset = appends ? draft.rightIndexOffset : draft.indexOffset;
  offset = HyxKnotDraft::CheckedOffset(offset + count);
  Take(draft, draft.CheckAndCount(*_Tolerance));
}

short HyxKnotVector::GetKnotMultiplicity(int rank) const {
  return Multiplicities()[KnotIndex(rank, "KnotRank in  HyxKnotVector::GetKnotMultiplicity")];
}

size_t HyxKnotVector::GetDynamicMemoryBytes() const {
  if (!_FlatKnots) return GetSize();
  const auto& [values, firstVertex, shares] = *_FlatKnots;
  return GetSize() + sizeof *_FlatKnots + std::span(values).size_bytes() + std::span(firstVertex).size_bytes() +
         std::span(shares).size_bytes();
}

unsigned HyxKnotVector::GetSize() const {
  return static_cast<unsigned>(Knots().size() * bytesOfKnot + (_Bases ? _Bases->GetMemoryBytes() : 0));
}

int HyxKnotVector::GetStreamSortingKey(HyxQelStream&) const {
  if (Knots().empty()) return 0;
  // Vectors that HasCommonStreamData accepts have the same key, but others may share it. Knots 0,
  // 1, 2 add up to 3.0, whose highest byte is 64 and lowest 0, so the key is 64 + 3 = 67.
  const auto bits = std::bit_cast<std::uint64_t>(Knots()[Knots().size() / 2] + Knots().front() + Knots().back());
  return static_cast<int>(((bits >> 56) + (bits & 0xFF)) % 256) + GetNumberOfKnots();
}

int HyxKnotVector::HasCommonStreamData(const HyxKnotVector* other, HyxQelStream&) const {
  if (!other) HyxQelnull();
  // Equal multiplicities imply equal numbers of knots, so they must be compared before memcmp
  // reads both arrays. It compares bits: 0 and -0 differ.
  return !Knots().empty() && _Degree == other->_Degree && _IsPeriodic == other->_IsPeriodic &&
         _IsUniform == other->_IsUniform && _IndexOffset == other->_IndexOffset &&
         std::ranges::equal(Multiplicities(), other->Multiplicities()) &&
         std::memcmp(GetKnots(), other->GetKnots(), Knots().size() * sizeof(double)) == 0;
}

int HyxKnotVector::EstimateCommonStreamDataSize(int count, HyxQelStream&) const {
  if (count < 1) HyxQelnull();
  return GetNumberOfKnots() * bytesOfKnot;
}

void HyxKnotVector::CopyCommonStreamData(const HyxKnotVector*, int count, HyxQelStream&) {
  if (count < 1) HyxQelnull();
}

// Starts anew from the draft, if that is valid.
void HyxKnotVector::Fill(const HyxKnotDraft& draft, bool checksGaps, bool checksMaxCount) {
  // The checks run as an argument, before Take changes anything. SetCurrentArc needs the new
  // periodicity and number of arcs, so it follows.
  Take(draft, draft.CheckAndCount(*_Tolerance, checksGaps, checksMaxCount));
  _OriginalDegree = _Degree;
  SetCurrentArc(1);
}

// Fill counts the control points too, but where its errors are caught. Counting between the two
// catches lets that error escape, and puts it ahead of the other checks. After a failed check
// nothing has been taken.
template <class MakeDraft> HyxError* HyxKnotVector::TryToFill(MakeDraft makeDraft) {
  HyxKnotDraft draft;
  if (HyxError* const error = HyxErrorRaisedBy([&] { draft = makeDraft(); })) return error;
  draft.CountControlPoints();   // Too many control points are the one error that is raised, not handed out.
  return HyxErrorRaisedBy([&] { Fill(draft); });
}

// Both spans must have the same length: the block is sized by the knots alone, so longer
// multiplicities would run past its end.
HyxKnotVector::Arrays::Arrays(std::span<const double> knots, std::span<const short> multiplicities)
    : _block(std::make_unique_for_overwrite<std::byte[]>(knots.size() * bytesOfKnot)), _size(knots.size()) {
  std::ranges::copy(knots, Knots().begin());
  std::ranges::copy(multiplicities, Multiplicities().begin());
}

// Checks nothing, so the draft must be checked or empty and the count must match it. Current arc,
// original degree and tolerance are left to the caller.
void HyxKnotVector::Take(const HyxKnotDraft& draft, short controlPointCount) {
  ReplaceArrays(draft.degree, {draft.knots, draft.multiplicities});
  _IsPeriodic = draft.isPeriodic;
  _IsUniform = draft.isUniform;
  _NbControlPoints = controlPointCount;
  _IndexOffset = draft.indexOffset;
  _RightIndexOffset = draft.rightIndexOffset;
  FindBezierArcs();
}

// Lets go of what was made of the former arrays.
void HyxKnotVector::ReplaceArrays(int degree, Arrays&& arrays) noexcept {
  // With the same degree and number of knots, the bases keep their memory and are only
  // invalidated. This needs the former _Degree and _Arrays, so it comes before they are
  // overwritten.
  if (degree != _Degree || arrays.Size() != _Arrays.Size()) _Bases.reset();
  if (_Bases) _Bases->InvalidateAll();
  _FlatKnots.reset();
  _Degree = static_cast<short>(degree);
  _Arrays = std::move(arrays);
}

void HyxKnotVector::FindBezierArcs() noexcept {
  // Up to the degree 3, B-splines are the faster way for arcs that share tangents.
  const int leastMultiplicity = _Degree > 3 ? _Degree - 1 : _Degree;
  // Degree 3 asks for multiplicity 3 at every knot, degree 5 for 4. An empty vector needs its own
  // test, as all_of is true of no elements.
  _HasBezierArcs = !Knots().empty() && _Degree <= HyxBezier::highestDegree &&
                   std::ranges::all_of(Multiplicities(), [&](short m) { return m >= leastMultiplicity; });
}

void HyxKnotVector::CopyNumbersOf(const HyxKnotVector& other) noexcept {
  _Degree = other._Degree;
  _IsPeriodic = other._IsPeriodic;
  _IsUniform = other._IsUniform;
  _HasBezierArcs = other._HasBezierArcs;
  _NbControlPoints = other._NbControlPoints;
  _IndexOffset = other._IndexOffset;
  _RightIndexOffset = other._RightIndexOffset;
  CopyStateOf(other);
}

// Copies what a draft doesn't carry.
void HyxKnotVector::CopyStateOf(const HyxKnotVector& other) noexcept {
  _OriginalDegree = other._OriginalDegree;
  _IsUnitBezier = other._IsUnitBezier;
  _CurrentArc = other._CurrentArc;
  _CurrentPeriod = other._CurrentPeriod;
  _Tolerance = other._Tolerance;
}

// Forgets the flat knots, and the bases of the arcs that the knot shapes: those from which fewer than `degree` repeated
// knots lead to it.
void HyxKnotVector::ForgetAroundKnot(int knot) noexcept {
  _FlatKnots.reset();
  if (!_Bases) return;
  const int arcCount = GetNumberOfArcs();
  const auto exists = [&](int arc) { return _IsPeriodic || (arc >= 0 && arc < arcCount); };
  for (const bool forward : {true, false}) {
    int between = 0;
    // With degree 3 and simple knots, knot 4 invalidates arcs 4, 5, 6 forward and 3, 2, 1
    // backward, counted from 0. A periodic vector has no end to stop at, but every step adds a
    // multiplicity of at least 1, so there are at most _Degree steps.
    for (int arc = forward ? knot : knot - 1; between < _Degree && exists(arc); arc += forward ? 1 : -1) {
      const int real = VirtualToReal(arc);
      _Bases->Invalidate(real);
      between += Multiplicities()[forward ? real + 1 : real];
    }
  }
}

// Looks for a Bezier arc that was left on [0, 1] in a scaled model. The level is a DomainCheck.
void HyxKnotVector::CheckDomain(int level) const noexcept {
  double scale = 1;
  // This runs in a destructor, which no error may leave. If the scale can't be had, it stays 1 and
  // the vector doesn't count as unscaled.
  HyxIgnoringErrors([&] { scale = _Tolerance->Scale(); });
  const bool isUnit = Knots().front() == 0 && Knots().back() == 1;
  const bool isUnscaled = isUnit && scale != 1;
  if (level == Trace || level == TraceAndTrap || level == TraceAndExit) {
    HyxQelOutput::GetOut() << " HyxKnotVector::~HyxKnotVector() (re-scaled) [" << Knots().front() / scale << ", "
                           << Knots().back() / scale << "]" << (isUnit ? "<------" : "")
                           << (isUnscaled && _IsNotScaled ? "  OK. set as NotScaled" : "") << std::endl;
  }
  // Tracing covers every vector, but only one with _IsUnitBezier and without _IsNotScaled can end
  // the process.
  if (!isUnscaled || _IsNotScaled || !_IsUnitBezier) return;
  if (level == Trap || level == TraceAndTrap) HyxQelnull();
  if (level != Exit && level != TraceAndExit) return;
  HyxQelOutput::GetErr() << "HyxKnotVector: a Bezier arc was left on [0, 1] in a model of scale " << scale << std::endl;
  std::exit(unscaledDomainExitCode);
}

int HyxKnotVector::KnotIndex(int rank, const char* what) const {
  // A periodic rank may lie in any period: with 4 arcs, rank 5 gives index 0 and rank 0 gives
  // index 3.
  if (_IsPeriodic) return HyxFoldedIndex(rank - 1LL, GetNumberOfArcs()).index;
  if (rank < 1 || rank > GetNumberOfKnots())
    Error::Raise(Error::InvalidInputValueBeetweenI, what, 1, GetNumberOfKnots());
  return rank - 1;
}

void SetNotScaledKnotVector(HyxKnotVector& vector) { HyxKnotVectorInternal::SetNotScaledKnotVector(vector); }
