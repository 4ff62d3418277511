// The arcs of a knot vector: which one holds a parameter, and where.
#include "HyxKnotDraft.h"
#include <climits>
#include <utility>

namespace {

using Error = HyxTalvexInputError;

// The first arc (from 0) that doesn't end before t, else the last one. No jump depends on t: half of them would be
// mispredicted.
int FirstArcReaching(std::span<const double> knots, double t) {
  const double* const ends = knots.data() + 1;
  size_t first = 0, count = knots.size() - 1;
  // Halving waits for each comparison in turn, so the last few arcs are counted.
  constexpr size_t few = 12;
  while (count > few) {
    const size_t half = count / 2;
    // The arc sought stays among the count arcs from first on. If it isn't in the upper part, it
    // is among the first half ones, and count - half is at least half, so the same subtraction
    // serves both cases.
    first = ends[first + half - 1] < t ? first + half : first;
    count -= half;
  }
  size_t passed = 0;
  // The last arc is left out, so a t beyond all knots still gives it. For ends 1, 2, 3, t = 2
  // gives arc 1, which ends there, and t = 9 gives arc 2.
  for (size_t i = 0; i + 1 < count; ++i) passed += ends[first + i] < t;
  return static_cast<int>(first + passed);
}

// An arc of a periodic vector, in any period.
struct PeriodicArc {
  // With 4 arcs, number 6 is index 1 after one turn, and number 0 is index 3 after -1 turns.
  // Number reverses this.
  static PeriodicArc Numbered(std::span<const double> knots, long long number) {
    const HyxFoldedIndex folded(number - 1, static_cast<int>(knots.size()) - 1);
    return {knots, folded.index, folded.turns};
  }

  long long Number() const { return turns * (std::ssize(knots) - 1) + index + 1; }
  double Period() const { return knots.back() - knots.front(); }
  double Shift() const { return static_cast<double>(turns) * Period(); }
  double Start() const { return Shift() + knots[index]; }
  double End() const { return Shift() + knots[index + 1]; }
  PeriodicArc Next() const { return Numbered(knots, Number() + 1); }
  PeriodicArc Previous() const { return Numbered(knots, Number() - 1); }

  // Whether t lies so far inside that no rounding of the ends of arcs could give it to a neighbour.
  bool HoldsClearly(double t) const {
    // The margin grows with the summands, as their rounding errors do.
    return std::min(t - Start(), End() - t) >
           HyxTolerance::RelativeEpsilon() * (std::abs(t) + std::abs(Shift()) + Period());
  }

  std::span<const double> knots;
  int index;   // in its period, from 0
  long long turns;
};

// The arc at which a walk from the current arc reaches t, given one that is near.
[[gnu::noinline]] PeriodicArc FirstReached(const PeriodicArc& current, PeriodicArc near, double t) {
  // A walk upwards stops at the first arc whose end reaches t, a walk downwards at the first whose
  // start does, so at a knot the side of the current arc wins. Since near may be off either way,
  // it is first moved back towards the current arc. The last loop settles a t that rounding puts
  // between the end of one period and the start of the next.
  if (t > current.End()) {
    while (t <= near.Previous().End()) near = near.Previous();
    while (t > near.End()) near = near.Next();
  } else if (t < current.Start()) {
    while (t >= near.Next().Start()) near = near.Next();
  } else {
    return current;
  }
  while (t < near.Start()) near = near.Previous();
  return near;
}

[[noreturn, gnu::cold]] void RefuseFarParameter(std::span<const double> knots, int indexOffset) {
  // Both the number and the number minus indexOffset must fit 16 bits. An offset of 5 thus raises
  // the lowest number by 5, and one of -5 lowers the highest by 5.
  Error::Raise(Error::InvalidInputValueBeetweenR, "Parameter in HyxKnotVector::SearchArcFromParameter",
               PeriodicArc::Numbered(knots, SHRT_MIN + std::max(indexOffset, 0)).Start(),
               PeriodicArc::Numbered(knots, SHRT_MAX + std::min(indexOffset, 0)).End());
}

}

void HyxKnotVector::ConvertGlobalToLocalParameter(double t, double& local, int& arc) const {
  arc = SearchArcFromParameter(t);
  // Relies on the search having set _CurrentArc and _CurrentPeriod. With periodic knots 0, 1, 2,
  // 3, 4, t = 5.5 is in arc 6 of period 1: index 1, so 5.5 - 1 - 4 = 0.5.
  local = t - Knots()[_CurrentArc - 1 - _CurrentPeriod * GetNumberOfArcs()];
  if (_CurrentPeriod != 0) local -= _CurrentPeriod * (Knots().back() - Knots().front());
}

void HyxKnotVector::ConvertLocalToGlobalParameter(double local, int arc, double& t) const {
  const long long number = 0LL + arc + _IndexOffset;
  if (_IsPeriodic) {
    const PeriodicArc found = PeriodicArc::Numbered(Knots(), number);
    // A number beyond 16 bits still gives its t, but can't be kept as the current arc.
    if (std::in_range<short>(number)) SetCurrentArc(static_cast<short>(number));
    t = Knots()[found.index] + local + found.Shift();
    return;
  }
  if (number < 1 || number > GetNumberOfArcs()) {
    Error::Raise({Error::InvalidInputValueLargerThanI, "GeoObInNoSuchArc"}, "iArcNum in HyxKnotVector ", -_IndexOffset,
                 arc, 1 - _IndexOffset, GetNumberOfArcs() - _IndexOffset);
  }
  t = Knots()[number - 1] + local;
}

void HyxKnotVector::GetInternalExtremities(int arc, double& start, double& end) const {
  const int first = 1 - _IndexOffset;
  const int last = GetNumberOfArcs() - _IndexOffset;
  if (arc < first || arc > last)
    Error::Raise(Error::InvalidInputValueBeetweenI, "KnotRank in  HyxKnotVector::GetInternalExtremities", first, last);
  start = 0;
  end = Knots()[arc - first + 1] - Knots()[arc - first];
}

void HyxKnotVector::GetMaxExtremities(int& firstArc, double& firstLocal, int& lastArc, double& lastLocal) const {
  firstArc = 1 - _IndexOffset;
  lastArc = GetNumberOfArcs() - _IndexOffset;
  // Local parameters start at 0 in every arc, so the start found for the last arc also serves for
  // the first.
  GetInternalExtremities(GetNumberOfArcs() - _IndexOffset, firstLocal, lastLocal);
}

bool HyxKnotVector::IsContinuousOnDomain(int order, int startArc, int endArc) const {
  if (order < 0) Error::Raise(Error::InvalidInput, "ContinuityOrder in HyxKnotVector::IsContinuousOnDomain");
  if (startArc > endArc) {
    Error::Raise(Error::InvalidInputValueSmallerThanC, "StartArcNum in HyxKnotVector::IsContinuousOnDomain",
                 "EndArcNum");
  }
  const int arcCount = GetNumberOfArcs();
  const long long start = 0LL + startArc + _IndexOffset;
  const long long end = 0LL + endArc + _IndexOffset;
  if (!_IsPeriodic && (start < 1 || end > arcCount)) {
    Error::Raise(Error::InvalidInputValueBeetweenI, "ArcNum in  HyxKnotVector::IsContinuousOnDomain", 1 - _IndexOffset,
                 arcCount - _IndexOffset);
  }
  // Knot index k, from 0, is the end of arc number k, from 1, so these are the knots strictly
  // inside the range; a single arc has none. After arcCount knots a periodic vector only repeats
  // itself. With degree 3 a double knot has continuity 1 and fails order 2.
  for (long long knot = start; knot < std::min(end, start + arcCount); ++knot)
    if (_Degree - Multiplicities()[HyxFoldedIndex(knot, arcCount).index] < order) return false;
  return true;
}

int HyxKnotVector::FindArc(double t) const {
  if (Knots().empty()) HyxQelnull();
  if (_IsPeriodic) return FindPeriodicArc(t);
  // Counted from 1, the arc has its end at Knots()[arc]. A t outside the knots gives the first or
  // the last arc.
  int arc = FirstArcReaching(Knots(), t) + 1;
  if (t == Knots()[arc]) [[unlikely]] {
    // A knot belongs to the arc on the side of the one found last.
    if (_CurrentArc > arc && arc < GetNumberOfArcs()) ++arc;
  }
  _CurrentArc = static_cast<short>(arc);
  return _CurrentArc;
}

int HyxKnotVector::FindPeriodicArc(double t) const {
  const PeriodicArc current{Knots(), _CurrentArc - 1 - _CurrentPeriod * GetNumberOfArcs(), _CurrentPeriod};
  if (current.HoldsClearly(t)) return _CurrentArc;

  PeriodicArc arc{Knots(), 0, 0};
  // Negated so that NaN comes in here too and is refused below.
  if (!(t >= Knots().front() && t <= Knots().back())) {
    const double turns = std::floor((t - Knots().front()) / arc.Period());
    // Tested before the cast, which is undefined for a double that long long can't hold. With at
    // least one arc in a period, more turns than this can't have a 16-bit number.
    if (!(std::abs(turns) <= USHRT_MAX)) RefuseFarParameter(Knots(), _IndexOffset);
    arc.turns = static_cast<long long>(turns);
  }
  arc.index = FirstArcReaching(Knots(), t - arc.Shift());
  if (!arc.HoldsClearly(t)) arc = FirstReached(current, arc, t);

  // Comes before the current arc is written, so a refused t leaves it unchanged.
  if (!std::in_range<short>(arc.Number()) || !std::in_range<short>(arc.Number() - _IndexOffset))
    RefuseFarParameter(Knots(), _IndexOffset);
  _CurrentPeriod = static_cast<int>(arc.turns);
  _CurrentArc = static_cast<short>(arc.Number());
  return _CurrentArc;
}

void HyxKnotVector::SetCurrentArc(short arc) const {
  // The period must always match the arc, because the index is computed as _CurrentArc - 1 -
  // _CurrentPeriod * arcs. With 4 arcs, arc 6 lies in period 1, at index 1.
  _CurrentPeriod = _IsPeriodic ? static_cast<int>(HyxFoldedIndex(arc - 1, GetNumberOfArcs()).turns) : 0;
  _CurrentArc = arc;
}
