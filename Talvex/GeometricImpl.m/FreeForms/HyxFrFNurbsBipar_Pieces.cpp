// A bipar cut where it is not smooth enough, into surfaces of a model or into other bipars.
#include "../Forms/HyxNurbsArrays.h"
#include "HyxBreaks.h"
#include "HyxFrFNurbsBipar.h"
#include "HyxMadeObjects.h"
#include "HyxMathNurbsMultiForm.h"
#include "HyxMathSetOfPoints.h"

namespace {

// The continuity that the C2 functions ask for; knots below it become breaks.
constexpr int C2 = 2;

// The ends of a direction become knots of full multiplicity, which a period doesn't have.
void Open(HyxMathNurbsBipar& bipar, const HyxKnotVector& knots, int direction) {
  // Degree 3 gives the first knot multiplicity 4. Knots without a period are left alone, so
  // callers needn't ask first.
  if (knots.IsPeriodic()) bipar.KnotInsertion(knots.Knots().front(), knots.GetDegree() + 1, direction);
}

// Expects rising knots. With fewer than two of them there is no gap and the result is HUGE_VAL.
double SmallestGap(std::span<const double> knots) {
  double smallest = HUGE_VAL;
  for (size_t i = 1; i < knots.size(); ++i) smallest = std::min(smallest, knots[i] - knots[i - 1]);
  return smallest;
}

// Writes the indices into a caller's array, unless it is null. Its further entries, up to one for each knot, become 0.
void WriteIndices(const HyxBreaks& breaks, const HyxKnotVector& knots, int* indices) {
  // With 5 knots and a single break at index 2 the array becomes 2, 0, 0, 0, 0, so it needs room
  // for as many entries as there are knots.
  if (!indices) return;
  int* const end = std::ranges::copy(breaks.indices, indices).out;
  std::fill(end, indices + knots.GetNumberOfKnots(), 0);
}

// A grid with a single piece.
HyxFrFNurbsBipar*** GridOf(HyxFrFNurbsBipar* piece) {
  HyxFrFNurbsBipar*** const grid = HyxNewArray<HyxFrFNurbsBipar**>(1);
  grid[0] = HyxNewArray<HyxFrFNurbsBipar*>(1);
  grid[0][0] = piece;
  return grid;
}

}

// A null array asks for the count alone, which tells a caller how much room the values need.
int HyxFrFNurbsBipar::GetC2BreakKnots(const HyxKnotVector* knots, double* values) {
  const HyxBreaks breaks = HyxBreaksBelow(C2, HyxRequired(knots));
  if (values) std::ranges::copy(breaks.values, values);
  return breaks.Count();
}

// Two breaks in U and one in V give 3 * 2 = 6. This counts the cells of the grid; the conversion
// can still skip pieces beside the limits.
int HyxFrFNurbsBipar::GetNumberOfC2NurbsSurfaces() const {
  const int breakCountU = GetC2BreakKnots(GetKnotVectorU(), nullptr);
  const int breakCountV = GetC2BreakKnots(GetKnotVectorV(), nullptr);
  return IsOutsideLimits() ? 0 : (breakCountU + 1) * (breakCountV + 1);
}

HyxFrFNurbsBipar HyxFrFNurbsBipar::ReadyForC2() const {
  HyxFrFNurbsBipar ready(WithEverything(), WithSeamsAtLimits());
  for (const int direction : {AlongU, AlongV}) {
    const HyxKnotVector& knots = ready.Along(direction).RequiredKnotVector();
    // Index 0 is the seam of a period. A seam that is smooth enough stays closed; one below C2
    // must be opened, or a piece would run across it.
    if (HyxContinuityAt(knots, 0) < C2) Open(ready, knots, direction);
  }
  return ready;
}

HyxNurbsSurface** HyxFrFNurbsBipar::ConvertToC2NurbsSurfaces(HyxGeoFactory* factory, int& count) const {
  count = 0;
  if (IsOutsideLimits()) return nullptr;
  std::optional<HyxFrFNurbsBipar> changed;
  // The copy is made for periodic knots alone; otherwise the cuts start from this object, which
  // stays unchanged in both cases.
  if (_U.RequiredKnotVector().IsPeriodic() || _V.RequiredKnotVector().IsPeriodic()) changed.emplace(ReadyForC2());
  const HyxFrFNurbsBipar& ready = changed ? *changed : *this;
  const HyxBreaks u = HyxBreaksBelow(C2, *ready._U._KnotVector), v = HyxBreaksBelow(C2, *ready._V._KnotVector);
  int countU, countV;
  // Not strict: a piece that gives no surface doesn't stop the conversion. The counts for each
  // direction are dropped, and the caller gets the number created.
  return ready.ConvertToC2NurbsSurfacesCommon(factory, false, u.Count(), u.values.data(), v.Count(), v.values.data(),
                                              countU, countV, count);
}

HyxNurbsSurface** HyxFrFNurbsBipar::ConvertToC2NurbsSurfaces(HyxGeoFactory* factory, int& countU, int& countV,
                                                             HyxParameterizationOption option, int* indicesU,
                                                             int* indicesV) {
  countU = 0;
  countV = 0;
  if (!_Tolerance || !_U._KnotVector || !_V._KnotVector) HyxQelnull();
  if (IsOutsideLimits()) return nullptr;
  // All work happens on a copy, so an error on the way leaves this bipar as it was.
  HyxFrFNurbsBipar ready = ReadyForC2();
  HyxBreaks u = HyxBreaksBelow(C2, *ready._U._KnotVector), v = HyxBreaksBelow(C2, *ready._V._KnotVector);
  const bool hasInnerKnots = _U._KnotVector->GetNumberOfArcs() > 1 || _V._KnotVector->GetNumberOfArcs() > 1;
  // The pieces are stretched for this option alone, and a bipar with a single arc in both
  // directions has no joints to adjust.
  const bool reparametrises = option == HyxParameterizationKept && hasInnerKnots;
  if (reparametrises) {
    // Must come before the conversion, because it also moves the break values that the cuts use.
    ready.ReparametriseC2Pieces(AlongU, u);
    ready.ReparametriseC2Pieces(AlongV, v);
  }

  int created;
  HyxNurbsSurface** const surfaces = ready.ConvertToC2NurbsSurfacesCommon(
      factory, true, u.Count(), u.values.data(), v.Count(), v.values.data(), countU, countV, created);
  if (indicesU) std::ranges::copy(u.indices, indicesU);
  if (indicesV) std::ranges::copy(v.indices, indicesV);
  // The new knots are taken over after the surfaces exist; with the other options this bipar
  // doesn't change.
  if (reparametrises) *this = ready;
  return surfaces;
}

HyxNurbsSurface** HyxFrFNurbsBipar::ConvertToC2NurbsSurfacesCommon(HyxGeoFactory* factory, int isStrict,
                                                                   int breakCountU, const double* breaksU,
                                                                   int breakCountV, const double* breaksV, int& countU,
                                                                   int& countV, int& created) const {
  HyxMadeObjects<HyxNurbsSurface> made(HyxRequired(factory));
  // The limits come from the whole bipar, since the pieces are compared with them after the cut.
  double lowU, highU, lowV, highV;
  _U.GetLimits(lowU, highU);
  _V.GetLimits(lowV, highV);
  // Cuts into strips along U and then each strip along V, so the surfaces follow each other with V
  // running fastest.
  for (const HyxFrFNurbsBipar& strip : PiecesBetween(breaksU, breakCountU, AlongU)) {
    if (strip.IsOutsideLimits() || HyxIsBesideLimits(*strip._U._KnotVector, lowU, highU)) continue;
    for (const HyxFrFNurbsBipar& piece : strip.PiecesBetween(breaksV, breakCountV, AlongV)) {
      if (piece.IsOutsideLimits() || HyxIsBesideLimits(*piece._V._KnotVector, lowV, highV)) continue;
      HyxNurbsSurface* const surface = piece.ConvertToNurbsSurface(factory, HyxParameterizationNew);
      if (!surface && isStrict) Refuse();
      made.Add(surface);
    }
  }
  // The counts describe the full grid, including skipped pieces. One break in U and two in V give
  // 2 x 3 and an array of 6; if one strip lies beside the limits, at most 3 surfaces are made.
  countU = breakCountU + 1;
  countV = breakCountV + 1;
  created = made.Count();
  return made.HandOut(static_cast<size_t>(countU) * countV);
}

void HyxFrFNurbsBipar::ReparametriseC2Pieces(int direction, HyxBreaks& breaks) {
  HyxNurbsDirection& along = Along(direction);
  const int degree = along._KnotVector->GetDegree();
  if (breaks.Count() > 0) {
    // The pieces are stretched unequally, which their joints must allow, and the seam of a period too.
    const std::vector<int> multiplicities(breaks.Count(), degree);
    MultipleKnotInsertion(breaks.values.data(), multiplicities.data(), breaks.Count(), direction, nullptr);
    Open(*this, *along._KnotVector, direction);
  }

  // Gives each piece a knot span as long as its control polygons. Knots 0, 1, 2 with a break at 1
  // and lengths 10 and 30 become 0, 10, 40: the first scale is 10, the second 30, and each piece
  // starts where the last one ended.
  std::vector<double> knots = {along._KnotVector->Knots().front()};
  for (const HyxFrFNurbsBipar& piece : PiecesBetween(breaks.values.data(), breaks.Count(), direction)) {
    const auto old = piece.Along(direction)._KnotVector->Knots();
    const double length = piece.FormsAlong(direction).Get3DPolygonLength(old.front(), old.back(), nullptr);
    const double start = knots.back();
    const double leastGap = 2 * _Tolerance->KnotEpsilon(start);   // a piece without length can still be cut off
    // The larger factor wins. For a piece of length 0 with a smallest gap of 0.5 and a leastGap of
    // 0.002, the scale is 0.004, which widens that gap to 0.002 again.
    const double scale = std::max(leastGap / SmallestGap(old), length / (old.back() - old.front()));
    // The first knot of a piece is the last of the piece before, so it is left out; the number of
    // knots stays what MoveKnots replaces.
    for (const double knot : old.subspan(1)) knots.push_back(start + (knot - old.front()) * scale);
  }
  along.MoveKnots(knots);
  // The breaks keep their indices, but later cuts need the new values. In the example above, index
  // 1 changes from 1 to 10.
  for (int i = 0; i < breaks.Count(); ++i) breaks.values[i] = knots[breaks.indices[i]];
}

int HyxFrFNurbsBipar::ConvertToContinuousNurbsBipares(int continuityU, int continuityV, int& countU, int& countV,
                                                      HyxFrFNurbsBipar***& grid, int*& indicesU, int*& indicesV,
                                                      int analysisMode, int forceU, int forceV,
                                                      const double* thresholds1, const double* thresholds2,
                                                      int option) {
  const HyxTolerance& tolerance = HyxRequired(_Tolerance);
  countU = 0;
  countV = 0;
  grid = nullptr;
  // Both directions are checked before either is cut, so a refusal for V doesn't leave a cut in U.
  // A direction that isn't forced passes.
  for (const auto& [direction, isForced] : {std::pair(AlongU, forceU), std::pair(AlongV, forceV)}) {
    const HyxKnotVector& knots = Along(direction).RequiredKnotVector();
    const HyxCutStatus status = isForced ? HyxCheckForcedCut(knots, tolerance) : HyxCutDone;
    if (status != HyxCutDone) return status;
  }
  // Forced cuts change this bipar itself and may replace the caller's index array, so they come
  // before the analysis, the search for breaks and the writing of indices.
  if (forceU) ForceCut(AlongU, continuityU, indicesU);
  if (forceV) ForceCut(AlongV, continuityV, indicesV);

  std::optional<HyxNurbsInternalContinuity> analysis;
  if (analysisMode != 0) {
    analysis.emplace(this);
    HyxSetAnalysisMode(*analysis, analysisMode, std::max(continuityU, continuityV), option, thresholds1, thresholds2);
  }
  HyxNurbsInternalContinuity* const test = analysis ? &*analysis : nullptr;
  HyxBreaks u, v;
  // On failure the counts stay 0 and the grid null, but forced cuts already made remain.
  if (const int failure = HyxFindBreaks(*_U._KnotVector, continuityU, test, AlongU, forceU, u)) return failure;
  if (const int failure = HyxFindBreaks(*_V._KnotVector, continuityV, test, AlongV, forceV, v)) return failure;
  WriteIndices(u, *_U._KnotVector, indicesU);
  WriteIndices(v, *_V._KnotVector, indicesV);

  // Without breaks the grid holds this very object, not a copy, which matters to whoever frees the
  // grid. With breaks its entries are new pieces, addressed as grid[iU][iV].
  grid = u.Count() == 0 && v.Count() == 0 ? GridOf(this) : CutIntoGrid(u, v);
  countU = u.Count() + 1;
  countV = v.Count() + 1;
  return HyxCutDone;
}

HyxFrFNurbsBipar*** HyxFrFNurbsBipar::CutIntoGrid(const HyxBreaks& u, const HyxBreaks& v) const {
  std::vector<std::vector<HyxFrFNurbsBipar>> rows;
  for (const HyxFrFNurbsBipar& strip : PiecesBetween(u.values.data(), u.Count(), AlongU))
    rows.push_back(strip.PiecesBetween(v.values.data(), v.Count(), AlongV));
  HyxFrFNurbsBipar*** const grid = HyxNewArray<HyxFrFNurbsBipar**>(u.Count() + size_t{1});
  for (size_t i = 0; i < rows.size(); ++i)
    grid[i] = HyxHandOutAs<HyxFrFNurbsBipar>(std::move(rows[i]), v.Count() + size_t{1});
  return grid;
}

void HyxFrFNurbsBipar::ForceCut(int direction, int continuity, int*& indices) {
  const HyxKnotVector& knots = *Along(direction)._KnotVector;
  const std::optional<double> cut = HyxForcedCut(knots, continuity);
  if (!cut) return;
  // A single arc has two knots, and the cut adds a third, while WriteIndices fills one entry for
  // each knot. The caller's array must therefore come from an allocation that std::free accepts.
  if (indices && knots.GetNumberOfArcs() == 1) {
    std::free(indices);
    indices = HyxNewArray<int>(3);   // one for each knot
  }
  // Multiplicity equal to the degree leaves the joint merely continuous, so the surface can be
  // parted there without changing its shape.
  KnotInsertion(*cut, knots.GetDegree(), direction);
}

HyxFrFNurbsBipar** HyxFrFNurbsBipar::Explode(const double* parameters, int count, int direction) const {
  // Cutting at count parameters gives up to count + 1 pieces, and the array has room for them all.
  return HyxHandOutAs<HyxFrFNurbsBipar>(CutAt(parameters, count, direction), count + size_t{1}, WithEverything());
}

void HyxFrFNurbsBipar::ExtrapolANurbsSurface(HyxNurbsSurface* surface) const {
  const HyxMathGridOfPoints points(_U.PointCount(), _V.PointCount(), GetControlPoints());
  HyxRequired(surface).Extrapol(_U.KnotsWithOffset(), _V.KnotsWithOffset(), IsRational(), points, GetWeights());
}

// One direction outside its limits is enough to leave nothing of the surface.
bool HyxFrFNurbsBipar::IsOutsideLimits() const {
  return _U._IsLimited == HyxNurbsDirection::OutsideLimits || _V._IsLimited == HyxNurbsDirection::OutsideLimits;
}

std::vector<HyxFrFNurbsBipar> HyxFrFNurbsBipar::PiecesBetween(const double* breaks, int count, int direction) const {
  // Without breaks the result is one copy of this bipar, so callers can loop over pieces in the
  // same way, and breaks may be null.
  if (count < 1) return {*this};
  std::vector<HyxFrFNurbsBipar> pieces;
  for (HyxMathNurbsBipar& piece : CutAt(breaks, count, direction))
    pieces.emplace_back(WithEverything(), std::move(piece));
  if (std::ssize(pieces) != count + 1) Refuse();   // the breaks are too close for their size
  return pieces;
}
