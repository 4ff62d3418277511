// Multi-forms cut where they are not smooth enough, into others or into curves of a model.
#include "../Forms/HyxRefuseInput.h"
#include "HyxBreaks.h"
#include "HyxCrvEvalCommand.h"
#include "HyxFrFNurbsBipar.h"
#include "HyxFrFNurbsMultiForm.h"
#include "HyxMadeObjects.h"
#include "HyxPNurbs.h"
#include "HyxQelOutput.h"

namespace {

constexpr int C2 = 2;

// Whether the limits leave so little of a piece that it makes no curve of its own.
bool IsShort(const HyxMathNurbsMultiForm& piece, double minLength, HyxSurface* surface, const HyxTolerance& tolerance) {
  // A piece that isn't limited counts as long whatever its length, and its limits aren't asked
  // for. So minLength matters just for pieces that the limits cut.
  if (!piece.IsLimited()) return false;
  double low, high;
  piece.GetLimits(low, high);
  // The interval is tested first, so a piece without any noticeable interval is short even when
  // minLength is 0; the polygon test alone would let it pass then.
  return high - low <= tolerance.KnotEpsilon(high) || piece.Get3DPolygonLength(low, high, surface) < minLength;
}

// The point at the upper limit. Eval takes an arc and a parameter local to it, so the global limit
// is converted first.
HyxMathPoint EndOf(const HyxMathNurbsMultiForm& piece) {
  double low, high, local;
  int arc;
  HyxMathPoint end;
  piece.GetLimits(low, high);
  piece.GetKnotVector()->ConvertGlobalToLocalParameter(high, local, arc);
  piece.Eval(local, arc, HyxCrvEvalCommand::EvalPoint, &end, nullptr, nullptr);
  return end;
}

// The knot, from 0, that lies within the epsilon of t; -1 if none does.
int KnotNear(const HyxKnotVector& vector, double t, double epsilon) {
  // If several knots lie within the epsilon, the lowest index wins.
  const auto knots = vector.Knots();
  const auto near = std::ranges::find_if(knots, [&](double knot) { return std::abs(knot - t) <= epsilon; });
  return near == knots.end() ? -1 : static_cast<int>(near - knots.begin());
}

void RequireSingle(const HyxMathNurbsMultiForm& forms) {
  if (forms.GetNumberOfForms() != 1)
    HyxRefuseInput("HyxFrFNurbsMultiForm", "GeoObIntSeveralForms", forms.GetNumberOfForms());
}

// Converts the pieces one by one. The holder owns the curves until HandOut empties it, so a
// conversion that fails halfway has the earlier curves removed from the factory. Without pieces
// the result is null and the count 0, not an empty array.
template <class Curve>
Curve** MakeCurves(HyxGeoFactory* factory, const std::vector<HyxMathNurbsMultiForm>& pieces, int& count, auto convert) {
  count = 0;
  HyxMadeObjects<Curve> made(HyxRequired(factory));
  for (const HyxMathNurbsMultiForm& piece : pieces) made.Add(convert(piece));
  if (made.Count() == 0) return nullptr;
  count = made.Count();
  return made.HandOut(count);
}

// Says which knots look smoother than their multiplicity promises.
void TraceSmoothKnots(const HyxKnotVector& knots, int continuity, const HyxBreaks& breaks) {
  // Just the inner knots are looked at: with 4 arcs these are knots 1 to 3.
  for (int knot = 1; knot < knots.GetNumberOfArcs(); ++knot) {
    if (HyxContinuityAt(knots, knot) != continuity || std::ranges::count(breaks.indices, knot) > 0) continue;
    HyxQelOutput::GetOut() << " ================ noeud U " << knot << " presque C2 detecte sur Crv ========"
                           << "\n";
  }
}

}

// Those of the inner knots, which are given by increasing indices, that lie between low and high.
HyxBreaks HyxFrFNurbsMultiForm::BreaksWithin(const HyxKnotVector& knots, std::span<const int> indices, double low,
                                             double high) {
  HyxBreaks breaks;
  int previous = 0;
  for (const int index : indices) {
    // Since previous starts at 0, this refuses the first knot, the last knot, duplicates and
    // decreasing indices alike. With 4 arcs {1, 3} passes, while {0, 2}, {2, 2} and {3, 4} are
    // refused.
    if (index <= previous || index >= knots.GetNumberOfArcs()) Refuse();
    // Both comparisons are strict, so a knot exactly on low or high makes no break, though its
    // index still has to be in order.
    if (knots.Knots()[index] > low && knots.Knots()[index] < high) breaks.Add(knots, index);
    previous = index;
  }
  return breaks;
}

// Cuts at n breaks into exactly n + 1 pieces, in the order of the breaks; without breaks the one
// piece is a copy of the form.
std::vector<HyxMathNurbsMultiForm> HyxFrFNurbsMultiForm::PiecesAt(const HyxBreaks& breaks) {
  if (breaks.Count() == 0) return {*this};
  std::vector<HyxMathNurbsMultiForm> pieces = CutAt(breaks.values.data(), breaks.Count());
  if (std::ssize(pieces) != breaks.Count() + 1) Refuse();   // the knots are too close for their size
  return pieces;
}

// Works on a copy, because the form is const while moving the seam and removing the periodicity
// change what they are applied to. A form outside its limits gives no pieces.
std::vector<HyxMathNurbsMultiForm> HyxFrFNurbsMultiForm::C2Pieces(HyxSurface* surface, double minLength) const {
  if (!_KnotVector) HyxQelnull();
  RequireSingle(*this);
  if (_IsLimited == OutsideLimits) return {};
  HyxFrFNurbsMultiForm whole(*this);
  whole.MoveSeamToLimits();
  // This has to follow the move of the seam, since it judges knot 0 of the moved knots.
  if (HyxContinuityAt(*whole._KnotVector, 0) < C2) whole.RemovePeriodicity();

  const HyxBreaks breaks = HyxBreaksBelow(C2, *whole._KnotVector);
  // An unbroken form is returned as it is, even if it is shorter than minLength.
  if (breaks.Count() == 0) return {whole};
  double low, high;
  whole.GetLimits(low, high);
  std::vector<HyxMathNurbsMultiForm> pieces;
  for (HyxMathNurbsMultiForm& piece : whole.PiecesAt(breaks)) {
    if (piece.IsLimited() == OutsideLimits || HyxIsBesideLimits(*piece.GetKnotVector(), low, high)) continue;
    // A short piece is dropped, and the last control point of the piece kept before it moves to
    // the end of the dropped one, so that no gap opens there. Several short pieces in a row move
    // the same control point again and again, up to the end of the last of them.
    if (!IsShort(piece, minLength, surface, *_Tolerance)) pieces.push_back(std::move(piece));
    else if (!pieces.empty()) pieces.back().SetOneControlPoint(pieces.back().GetNumberOfCPsByForm(), 1, EndOf(piece));
  }
  return pieces;
}

HyxNurbsCurve** HyxFrFNurbsMultiForm::ConvertToC2NurbsCurves(HyxGeoFactory* factory, int& count,
                                                             double minLength) const {
  const auto convert = [&](const HyxMathNurbsMultiForm& piece) { return piece.ConvertToNurbsCurve(factory); };
  // The pieces are complete before the first curve is made, so a form that C2Pieces refuses leaves
  // nothing in the factory.
  return MakeCurves<HyxNurbsCurve>(factory, C2Pieces(nullptr, minLength), count, convert);
}

HyxPNurbs** HyxFrFNurbsMultiForm::ConvertToC2PNurbs(HyxGeoFactory* factory, HyxSurface* surface, int& count,
                                                    double minLength) const {
  const auto convert = [&](const HyxMathNurbsMultiForm& piece) { return piece.ConvertToPNurbs(factory, surface); };
  return MakeCurves<HyxPNurbs>(factory, C2Pieces(surface, minLength), count, convert);
}

int HyxFrFNurbsMultiForm::ConvertToContinuousNurbsMultiFormes(int continuity, int& count,
                                                              HyxFrFNurbsMultiForm**& result, HyxFrFNurbsBipar* bipar,
                                                              int mode) {
  // The tens of the mode ask for the forced cut, the units choose the analysis: 12 means forced
  // with analysis 2, 3 means analysis 3 alone, and 10 means forced without analysis.
  const bool isForced = mode / 10 != 0;
  const int analysisMode = mode % 10;
  // Set first, so that each early return with a status leaves no pieces and a count of 0.
  count = 0;
  result = nullptr;
  if (isForced) {
    if (const int status = HyxCheckForcedCut(RequiredKnotVector(), *_Tolerance)) return status;
    // This changes the form itself, not a copy. It comes before the analysis is built and the
    // breaks are sought, so both work on the form with the inserted knot.
    if (const auto cut = HyxForcedCut(*_KnotVector, continuity)) KnotInsertion(*cut, _KnotVector->GetDegree(), 0);
  }

  std::optional<HyxNurbsInternalContinuity> analysis;
  if (analysisMode != 0) {
    if (bipar) analysis.emplace(this, bipar);
    else analysis.emplace(this);
    HyxSetAnalysisMode(*analysis, analysisMode, continuity, 1, nullptr, nullptr);
  }
  HyxBreaks breaks;
  const int status =
      HyxFindBreaks(RequiredKnotVector(), continuity, analysis ? &*analysis : nullptr, 0, isForced, breaks);
  if (status != 0) return status;
  if (analysis) TraceSmoothKnots(*_KnotVector, continuity, breaks);

  std::vector<HyxMathNurbsMultiForm> pieces = PiecesAt(breaks);
  // Read before the pieces are moved away in the call below.
  const size_t pieceCount = pieces.size();
  if (HyxContinuityAt(*_KnotVector, 0) < continuity) pieces.front().RemovePeriodicity();
  result = HyxHandOutAs<HyxFrFNurbsMultiForm>(std::move(pieces), pieceCount, WithEverything());
  count = static_cast<int>(pieceCount);
  return 0;
}

// Both breakCount and breakKnots are input and output. The range can add its start and its end to
// the breaks, so for n breaks the caller needs room for n + 2 knots and n + 3 results.
void HyxFrFNurbsMultiForm::Break(int& breakCount, int* breakKnots, double start, double end,
                                 HyxFrFNurbsMultiForm** result, const HyxTolerance& tolerance) {
  if (!result) HyxQelnull();
  if (breakCount == 0) {
    // Here the result is this very form, not a new object, unlike the pieces released at the end.
    result[0] = this;
    return;
  }
  const HyxKnotVector& knots = RequiredKnotVector();
  const double epsilon = tolerance.AbsoluteEpsilon();
  const double first = knots.Knots().front(), last = knots.Knots().back();
  const bool isRange = start >= first - epsilon && end <= last + epsilon && end - start > epsilon;
  // Also keeps a negative count from being cast to a huge size below.
  if (!isRange || breakCount < 0) Refuse();
  // Narrowing the range by the epsilon keeps knots at start and end out of the cuts. They are
  // added to the bounds separately, so none is listed twice.
  const HyxBreaks cuts =
      BreaksWithin(knots, {&HyxRequired(breakKnots), static_cast<size_t>(breakCount)}, start + epsilon, end - epsilon);

  std::vector<int> bounds = cuts.indices;
  const bool startsInside = start - first > epsilon;
  const bool endsInside = last - end > epsilon;
  // If start isn't at a knot, -1 goes into the list.
  if (startsInside) bounds.insert(bounds.begin(), KnotNear(knots, start, epsilon));
  if (endsInside) bounds.push_back(KnotNear(knots, end, epsilon));

  // One entry more than there are bounds; entries that get no piece stay null. If no break lies
  // within the range, all of them do.
  std::vector<std::unique_ptr<HyxFrFNurbsMultiForm>> pieces(bounds.size() + 1);
  if (cuts.Count() > 0) {
    HyxFrFNurbsMultiForm whole(*this);
    whole._IsLimited = Unlimited;
    whole.SetTolerance(tolerance);
    // A start inside the knots leaves entry 0 null, so the pieces begin at entry 1.
    size_t entry = startsInside;
    for (HyxMathNurbsMultiForm& piece : whole.PiecesAt(cuts))
      pieces[entry++] = std::make_unique<HyxFrFNurbsMultiForm>(WithEverything(), std::move(piece));
    if (endsInside) std::swap(pieces[entry - 1], pieces.back());
    // Changes this form itself, after the pieces were cut from the copy.
    KnotInsertion(cuts.values[0], knots.GetDegree(), 0);
  }
  // The outputs are written last, so a refusal above leaves the caller's count and knots as they
  // were.
  breakCount = static_cast<int>(bounds.size());
  std::ranges::copy(bounds, breakKnots);
  std::ranges::transform(pieces, result, [](auto& piece) { return piece.release(); });
}

void HyxFrFNurbsMultiForm::HyxTransfertCnCurve(HyxGeoFactory* factory, int continuity, double start, double end,
                                               int& count, HyxNurbsCurve**& curves,
                                               const HyxTolerance& tolerance) const {
  if (!_KnotVector) HyxQelnull();
  RequireSingle(*this);
  HyxFrFNurbsMultiForm range(*this);
  range.SetTolerance(tolerance);
  range._IsLimited = Unlimited;
  const double ends[] = {start, end};
  range.ActiveSplit(ends, 0);
  range._IndexOffset = 0;
  const auto convert = [&](const HyxMathNurbsMultiForm& piece) { return piece.ConvertToNurbsCurve(factory); };
  // The breaks are sought after ActiveSplit, in the knots that it leaves. Unlike in C2Pieces,
  // short pieces are kept.
  curves = MakeCurves<HyxNurbsCurve>(factory, range.PiecesAt(HyxBreaksBelow(continuity, *range._KnotVector)), count,
                                     convert);
}

// One curve of the whole form, without regard to its limits or to breaks. The changes go to a
// copy, so this form keeps its limits.
void HyxFrFNurbsMultiForm::CreateCurve(HyxGeoFactory* factory, HyxNurbsCurve*& curve) const {
  if (!factory || !_KnotVector) HyxQelnull();
  RequireSingle(*this);
  HyxFrFNurbsMultiForm unlimited(*this);
  unlimited._IsLimited = Unlimited;
  unlimited._IndexOffset = 0;
  curve = unlimited.ConvertToNurbsCurve(factory);
}

HyxFrFNurbsMultiForm** HyxFrFNurbsMultiForm::Explode(const double* parameters, int count) {
  // The size is added up as size_t, so that count + 1 can't overflow an int. Three parameters ask
  // for an array of 4 entries.
  return HyxHandOutAs<HyxFrFNurbsMultiForm>(CutAt(parameters, count), count + size_t{1}, WithEverything());
}
