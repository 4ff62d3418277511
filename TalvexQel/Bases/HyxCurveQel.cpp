// Positions, limits and boxes.
#include "HyxCurveQel.h"
#include "HyxBehindViews.h"
#include "HyxCompareContext.h"
#include "HyxCurveMatch.h"
#include "HyxInputChecks.h"
#include "HyxLimitsFirst.h"
#include "HyxOrientedBoxes.h"
#include "HyxQelContainer.h"
#include "HyxStoredValues.h"

namespace {

// How the limits stand in a stream.
enum StoredLimits : unsigned char { MaximalLimits, GlobalLimits, LimitsWithEnds };

// The start may lie after the end in what a caller gives, so the two are put in order here.
HyxEnds EndsOf(const HyxCrvLimits& limits) {
  return HyxEnds{limits.GetStartParam().GetParamData(), limits.GetEndParam().GetParamData()}.Ordered();
}

}

const HyxCurveQel* HyxCurveQel::Behind(const HyxCurve& curve) {
  const auto* const object = dynamic_cast<const HyxCurveQel*>(curve.GetImpl());
  // An implementation may be reached through a curve that isn't its own interface. Such a curve
  // answers null here, because the object's shape needn't be that of the curve.
  return object && object->GetEmbeddedInterface() == &curve ? object : nullptr;
}

HyxCrvParam HyxCurveQel::CreateParam(double global) const {
  const HyxArcs arcs = GetShape().GetArcs();
  return {arcs.ToLocal(global), ReferenceFor(arcs.knots)};
}

HyxCrvParam HyxCurveQel::CreateParam(double local, int arc) const {
  const HyxArcs arcs = GetShape().GetArcs();
  // The arc number is checked before a parameter is made from it.
  arcs.CheckInAnyTurn(arc);
  return {{local, arc}, ReferenceFor(arcs.knots)};
}

const HyxCrvParamReference* HyxCurveQel::MakeKnotsReference() const {
  // The reference is stored in the object's part for knots, so the pointer is good no longer than
  // that and isn't the caller's to free. A new call puts a new reference in its place.
  return &RequireOfKnots().reference.emplace(static_cast<const HyxCurve*>(GetEmbeddedInterface()));
}

double HyxCurveQel::GetNaturalParamFromParam(const HyxCrvParam& position) const {
  // The natural parameter is the global one divided by the scale of the shape: with a scale of 10,
  // global 25 gives 2.5. GetParamFromNaturalParam multiplies by the same scale and so undoes this.
  return GetShape().GetArcs().ToGlobal(position.GetParamData()) / GetShape().GetParamScale();
}

void HyxCurveQel::GetParamFromNaturalParam(double natural, HyxCrvParam& position) const {
  position = CreateParam(natural * GetShape().GetParamScale());
}

HyxCurve::HyxSolutionDiagnostic HyxCurveQel::GetParam(const HyxMathPoint& point, HyxCrvParam& position) const {
  const HyxArcs arcs = GetShape().GetArcs();
  // Without given limits the search covers the whole maximal range, not just the current limits.
  return FindParam(point, arcs, arcs.range, arcs.ToLocal(arcs.range), position);
}

HyxCurve::HyxSolutionDiagnostic HyxCurveQel::GetParam(const HyxMathPoint& point, HyxCrvParam& position,
                                                      const HyxCrvLimits& limits) const {
  const HyxArcs maximal = GetShape().GetArcs();
  const HyxRange given = RangeOf(limits, maximal);
  // The limits are first brought together with a turn of the curve, and then cut to what the curve
  // has there. If no part remains, there is no solution.
  const HyxArcs arcs = HyxTurnToSearch(maximal, given, GetToleranceObject());
  const std::optional<HyxRange> range = arcs.PartOf(given, GetResolution());
  if (!range) return HyxCurve::HyxNoSolution;
  // The given ends go along because a global value at a knot doesn't tell which of the two arcs
  // was meant.
  const HyxEnds ends = arcs.EndsOf(*range, EndsOf(limits));
  if (FindParam(point, arcs, *range, ends, position) == HyxCurve::HyxNoSolution) return HyxCurve::HyxNoSolution;

  const double found = arcs.ToGlobal(position.GetParamData());
  const auto pointAt = [&](double t) { return GetShape().PointAt(t); };
  // A point found at a rounded start is answered as the low maximal end, and not as the place the
  // search came to.
  if (HyxIsRoundedStart(maximal, given, _limits, found, GetToleranceObject(), pointAt))
    position = {GetMaxEnds().low, ReferenceFor(maximal.knots)};
  return HyxCurve::HyxOneSolution;
}

HyxCurve::HyxSolutionDiagnostic HyxCurveQel::FindParam(const HyxMathPoint& point, const HyxArcs& arcs,
                                                       const HyxRange& range, const HyxEnds& ends,
                                                       HyxCrvParam& position) const {
  const HyxCurveShape& shape = GetShape();
  const double resolution = GetResolution();   // raises when the curve was removed
  const HyxTolerance& tolerance = GetToleranceObject();
  // This turns away coordinates that are infinite or not a number, and also those whose square
  // overflows: 1e200 squared is beyond a double.
  if (!std::isfinite((point - HyxMathO).SquareNorm())) return HyxCurve::HyxNoSolution;

  // A knot belongs to the arc that starts there, unless the curve jumps away from the point.
  const auto distanceAt = [&](const HyxParamData& at) { return point.DistanceTo(shape.PointAt(at)); };
  // A position that falls outside the ends is brought back to the nearer one, so the answer keeps
  // to the arcs that were asked for.
  const auto within = [&](const HyxParamData& at) { return std::min(std::max(at, ends.low), ends.high); };
  const auto positionAt = [&](double t) {
    // At a knot the two sides differ: the end of one arc and the start of the next. Elsewhere they
    // are the same position, and there is nothing to choose.
    const HyxEnds sides = arcs.SidesOf(t);
    const HyxParamData after = within(sides.high);
    if (sides.low == sides.high) return after;
    const HyxParamData before = within(sides.low);
    // The arc before has to be nearer by more than the epsilon. Where the curve is continuous both
    // distances agree but for rounding, and the arc that starts at the knot is taken.
    return distanceAt(before) < distanceAt(after) - tolerance.ParametricEpsilon() ? before : after;
  };

  const bool mayPassAgain = shape.MayPassAgain();
  // A curve that may pass the point again can have several answers, so the current limits are
  // searched first.
  const double found =
      mayPassAgain ? FindNearestLimitsFirst(point, arcs, range) : shape.FindNearest(point, range, resolution);
  HyxParamData nearest = positionAt(found);
  // The test is negated so that a distance that is not a number also means no solution.
  if (!(distanceAt(nearest) <= resolution)) return HyxCurve::HyxNoSolution;
  // On a full turn the start and the end are one place, and a curve that passes again may offer
  // another parameter. HyxChooseAtSeam picks among them with regard to the current limits, and the
  // position is made anew if its choice differs.
  if (mayPassAgain || arcs.isFullTurn) {
    const double meant = HyxChooseAtSeam(
        arcs, range, _limits, found, tolerance, [&](double t) { return distanceAt(positionAt(t)); },
        [&](const HyxRange& part) { return shape.PointAt(part.low).DistanceTo(shape.PointAt(part.high)); });
    if (meant != found) nearest = positionAt(meant);
  }
  position = {nearest, ReferenceFor(arcs.knots)};
  return HyxCurve::HyxOneSolution;
}

double HyxCurveQel::FindNearestLimitsFirst(const HyxMathPoint& point, const HyxArcs& arcs,
                                           const HyxRange& range) const {
  const HyxCurveShape& shape = GetShape();
  const double resolution = GetResolution();
  const HyxRange limits = arcs.LimitsFrom(_limits);
  // If the limits cover the range, or have nothing in common with it, searching them first would
  // gain nothing.
  if (limits.Contains(range) || !limits.Meets(range)) return shape.FindNearest(point, range, resolution);

  const HyxRange inside = range.Intersection(limits);
  const double within = shape.FindNearest(point, inside, resolution);
  const double distance = point.DistanceTo(shape.PointAt(within));
  // Nothing within the limits is near enough, so the whole range is searched after all.
  if (!(distance <= resolution)) return shape.FindNearest(point, range, resolution);

  const double epsilon = GetToleranceObject().ParametricEpsilon();
  // A hit on the point, or one clearly inside the limits, is taken. One at the very end of them
  // may just be where the search had to stop.
  if (distance <= epsilon || inside.Widened(-epsilon).Contains(within)) return within;

  // Where the limits end, the curve may go on towards the point.
  HyxCurveJet jet;
  // The first derivative tells how fast the curve runs at that end. With it the second search is
  // kept to the surroundings of the end, so it doesn't run off to another pass of the curve.
  shape.EvalJet(arcs.ToLocalWithin(within, inside), 1, jet);
  return shape.FindNearest(point, range.Intersection(HyxAroundEnd(within, jet[1].Norm(), resolution)), resolution);
}

HyxRange HyxCurveQel::RangeOf(const HyxCrvLimits& limits, const HyxArcs& arcs) {
  CheckLimits(limits);
  const auto global = [&](const HyxCrvParam& end) {
    // Without knots the arc number has no part in the global value, so a wrong one would go
    // unnoticed if it weren't checked here.
    if (!arcs.knots) arcs.Check(end.GetArcNumber());
    return arcs.ToGlobal(end.GetParamData());
  };
  return OrderedLimits({global(limits.GetStartParam()), global(limits.GetEndParam())});
}

HyxCrvLimits HyxCurveQel::LimitsOf(const HyxEnds& ends) const {
  return {ends.low, ends.high, GetParamReference(), HyxVerificationOff};
}

double HyxCurveQel::RadiusOfEmpty(const HyxQelContainer* container) {
  // The radius is at least 1, and larger where the resolution is: a resolution of 0.001 gives 1,
  // and one of 5 gives 5.
  return std::max(1.0, HyxRequired(container).GetToleranceObject().Resolution());
}

HyxRange HyxCurveQel::GetRange() const { return GetShape().GetArcs().LimitsFrom(_limits); }

HyxEnds HyxCurveQel::GetEnds() const {
  const HyxArcs arcs = GetShape().GetArcs();
  const HyxRange range = arcs.LimitsFrom(_limits);
  const HyxEnds* const given = GetGivenEnds();
  // Ends that were given keep their side of a knot. Without them the ends follow from the global
  // range alone.
  return given ? arcs.EndsOf(range, *given) : arcs.ToLocal(range);
}

HyxEnds HyxCurveQel::GetMaxEnds() const {
  const HyxArcs arcs = GetShape().GetArcs();
  return arcs.ToLocal(arcs.range);
}

void HyxCurveQel::GetLimits(HyxCrvLimits& limits) const { limits = LimitsOf(GetEnds()); }
void HyxCurveQel::GetMaxLimits(HyxCrvLimits& limits) const { limits = LimitsOf(GetMaxEnds()); }
void HyxCurveQel::GetStartLimit(HyxCrvParam& position) const { position = {GetEnds().low, GetParamReference()}; }
void HyxCurveQel::GetEndLimit(HyxCrvParam& position) const { position = {GetEnds().high, GetParamReference()}; }
void HyxCurveQel::GetInternalMaxLimits(int arc, HyxCrvLimits& limits) const { limits = PartOfArc(arc, GetMaxEnds()); }

void HyxCurveQel::GetInternalLimits(int arc, HyxCrvLimits& limits) const {
  // PartOfArc answers empty limits for an arc outside the ends, so a number that the curve doesn't
  // have must be caught before.
  GetShape().GetArcs().Check(arc);
  limits = PartOfArc(arc, GetEnds());
}

// The part is empty where the arc doesn't lie between the ends.
HyxCrvLimits HyxCurveQel::PartOfArc(int arc, const HyxEnds& ends) const {
  // With ends in arcs 1 and 3, arc 2 gives a piece and arc 4 gives empty limits.
  if (ends.low.index <= arc && arc <= ends.high.index) {
    const HyxRange local = GetShape().GetArcs().PieceOf(arc, ends);
    return LimitsOf({{local.low, arc}, {local.high, arc}});
  }
  HyxCrvLimits empty;
  // Even empty limits carry the reference of this curve.
  empty.SetReference(GetParamReference());
  return empty;
}

void HyxCurveQel::SetLimits(const HyxCrvLimits& limits) {
  const Edit edit(*this, "SetLimits");
  InitLimits(limits, GetShape().GetArcs());
  // This is reached when InitLimits has accepted the limits. If it raises, the edit ends without a
  // change being announced here.
  edit.End(Change::Trimmed);
}

void HyxCurveQel::InitLimits(const HyxCrvLimits& limits, const HyxArcs& ownArcs) {
  // The range is worked out and clamped before anything is stored, so limits that are refused
  // leave the former ones in place.
  const HyxRange range = Clamped(RangeOf(limits, ownArcs), ownArcs.range, "Limits");
  // With knots the ends are kept beside the range, for GetEnds to tell the sides of a knot.
  // Without knots, older ends must go, as they no longer belong to the new limits.
  if (ownArcs.knots) RequireOfKnots().givenEnds = EndsOf(limits);
  else ForgetGivenEnds();
  _limits = range;
}

unsigned char HyxCurveQel::IsClosed() const {
  // The maximal ends count here, so trimming a closed curve doesn't make it open.
  const auto [low, high] = GetMaxEnds();
  return GetShape().PointAt(low).DistanceTo(GetShape().PointAt(high)) <= GetResolution();
}

size_t HyxCurveQel::GetDynamicMemoryBytes() const {
  return HyxParametricQel::GetDynamicMemoryBytes() + (_ofKnots ? sizeof *_ofKnots : 0);
}

void HyxCurveQel::GetBoundingBox(HyxMathBox& box) const { box = GetShape().BoxOf(GetRange()); }
void HyxCurveQel::GetBox(const HyxCrvLimits& limits, HyxMathBox& box) const {
  // Empty limits must not reach RangeOf, which needs two ends, and give a default box instead.
  box = limits.IsEmpty() ? HyxMathBox() : GetShape().BoxOf(RangeOf(limits));
}
void HyxCurveQel::GetInternalBoundingBox(int arc, HyxMathBox& box) const { GetBoxOfArc(arc, GetEnds(), box); }
void HyxCurveQel::GetInternalMaxBoundingBox(int arc, HyxMathBox& box) const { GetBoxOfArc(arc, GetMaxEnds(), box); }

void HyxCurveQel::GetBoxOfArc(int arc, const HyxEnds& ends, HyxMathBox& box) const {
  GetShape().GetArcs().Check(arc);
  const HyxCrvLimits part = PartOfArc(arc, ends);
  // The box is emptied first, since AddToBox extends what it gets. For an arc that doesn't lie
  // between the ends it stays empty.
  box.SetEmpty();
  if (!part.IsEmpty()) GetShape().AddToBox(arc, {part.GetLowLocalParam(), part.GetHighLocalParam()}, box);
}

int HyxCurveQel::GetAdvancedBox(const HyxCrvLimits& limits, HyxMathAdvancedBox& advanced) const {
  // Empty limits are passed on as no range at all.
  const std::optional<HyxRange> range = limits.IsEmpty() ? std::nullopt : std::optional(RangeOf(limits));
  return HyxFillAdvancedBox(GetShape(), range, advanced);
}

void HyxCurveQel::MakeAdvancedBox(HyxMathAdvancedBox& advanced) const {
  HyxFillAdvancedBox(GetShape(), std::optional(GetRange()), advanced);
}

unsigned char HyxCurveQel::IsInvariant(const HyxMathTransformation& move, HyxMathTransformation1D* map) const {
  // The curve is compared with itself: moved, it has to match its own shape and limits within the
  // resolution.
  return Matches(ShapeInSpace, move, this, GapOfResolution(), map);
}

unsigned char HyxCurveQel::IsConfused(const HyxMathTransformation& move, const HyxCurve* other,
                                      HyxMathTransformation1D* map) const {
  const auto matches = [&](const HyxMathTransformation& move, const HyxCurve& curve, double gap) {
    // The gap is the one handed in for the curve at hand, while the rounding stays that of this
    // object. A curve without a HyxCurveQel behind it gives null, for which Matches answers false.
    return Matches(ShapeInSpace, move, Behind(curve), {gap, GapOfResolution().rounding}, map);
  };
  return HyxMatchesBehindViews(move, HyxCheckPointer("Curve", other), GetResolution(), matches);
}

bool HyxCurveQel::Matches(ShapeOf shapeOf, const HyxMathTransformation& move, const HyxCurveQel* other,
                          const HyxGap& gap, HyxMathTransformation1D* map) const {
  // The tests for null and for the type come first, because the other's shape and range are read
  // after them.
  return other && other->GetType() == GetType() &&
         HyxMatchCurves({shapeOf(*this), GetRange()}, move, {shapeOf(*other), other->GetRange()}, gap,
                        GetToleranceObject(), map);
}

bool HyxCurveQel::Coincides(ShapeOf shapeOf, const HyxCurveQel& other, const HyxCompareContext& context,
                            double tolerance) const {
  const HyxCurveShape& shape = shapeOf(*this);
  const HyxCurveShape& otherShape = shapeOf(other);
  // The comparison covers what either curve uses: limits of 0 to 4 and 2 to 6 are compared over 0
  // to 6. Unless the current limits are to be checked, each shape may add more through
  // RangeToCompare.
  const HyxRange limits = GetRange().Union(other.GetRange());
  const HyxRange range =
      context.GetCheckCurrentLimits() ? limits : shape.RangeToCompare(limits).Union(otherShape.RangeToCompare(limits));
  return shape.CoincidesWith(otherShape, range, tolerance);
}

bool HyxCurveQel::HasDefinitionOf(const HyxConcreteQel& other, const HyxCompareContext& context) const {
  // CompareGeometry has found both objects to be of the same class before it comes here, which
  // makes the cast valid.
  return Coincides(ShapeInSpace, static_cast<const HyxCurveQel&>(other), context, context.GetTolerance());
}

void HyxCurveQel::CompareLimits(const HyxConcreteQel& geometry, const HyxCompareContext& context,
                                HyxCompareResult& result) const {
  const auto& other = static_cast<const HyxCurveQel&>(geometry);
  const auto compare = [&](const HyxRange& range, const HyxRange& otherRange) {
    const auto lengthOf = [&](const HyxRange& piece) { return GetShape().LengthOf(piece); };
    CompareRanges(range, otherRange, lengthOf, context.GetTolerance(), result);
  };
  // The current and the maximal limits are separate choices of the context. Both comparisons may
  // run, and they work on the same result.
  if (context.GetCheckCurrentLimits()) compare(GetRange(), other.GetRange());
  const bool isCircle = IsATypeOf(HyxCircleType);
  // Circles have a switch of their own for the maximal limits, so the general one doesn't count
  // for them.
  if (isCircle ? context.GetCheckCircleMaxLimits() : context.GetCheckMaximumLimits()) {
    const HyxRange limits = GetRange().Union(other.GetRange());
    compare(GetShape().RangeToCompare(limits), other.GetShape().RangeToCompare(limits));
  }
}

const HyxCurve* HyxCurveQel::GetGeometricRep(HyxCrvLimits& limits, short& orientation) const {
  GetLimits(limits);
  // The curve represents itself, so its orientation is the same and the limits are its own.
  orientation = 1;
  return static_cast<const HyxCurve*>(GetEmbeddedInterface());
}

// The ends that were given tell something only where there are knots.
void HyxCurveQel::StoreLimits(HyxStoredValues& values) {
  const HyxArcs arcs = GetShape().GetArcs();
  // The form is worked out from the present state for writing. In reading, the byte from the
  // stream takes its place.
  unsigned char form = GetGivenEnds() && arcs.knots             ? LimitsWithEnds
                       : HyxIsSameToTheBit(_limits, arcs.range) ? MaximalLimits
                                                                : GlobalLimits;
  values.Byte(form);
  // A byte above the last known form is refused before it is used to choose what to read.
  values.Require(form <= LimitsWithEnds);
  if (form != MaximalLimits) values.Range(_limits);
  else if (values.AreRead()) _limits = arcs.range;

  if (values.AreRead()) ForgetGivenEnds();
  if (form != LimitsWithEnds) return;
  // The ends have to exist before the two lines below read into them. In writing they do, since
  // this form is chosen just when there are given ends.
  if (values.AreRead()) RequireOfKnots().givenEnds.emplace();
  values.Finite(GetGivenEnds()->low);
  values.Finite(GetGivenEnds()->high);
}

unsigned HyxCurveQel::GetEndsOfModel(double infinite) const {
  const HyxArcs arcs = GetShape().GetArcs();
  const HyxRange range = GetRange();
  const HyxEnds ends = arcs.ToLocal(arcs.range);
  const auto isOfModel = [&](const HyxParamData& end) { return IsEndOfModel(GetShape().PointAt(end), infinite); };
  // An end counts if the curve isn't trimmed there and its point lies on the edge of the model.
  // The exact comparison works because untrimmed limits are equal to the range of the arcs.
  return (range.low == arcs.range.low && isOfModel(ends.low) ? unsigned(LowU) : 0) |
         (range.high == arcs.range.high && isOfModel(ends.high) ? unsigned(HighU) : 0);
}

void HyxCurveQel::MoveToMaximalEnds(unsigned ends) {
  const HyxRange range = GetRange();
  // With a range of -20 to 50 in arcs from -100 to 100, HighU alone gives -20 to 100. Where
  // nothing moves, the limits aren't set again and given ends are kept.
  const HyxRange moved = WithMaximalEnds(range, GetShape().GetArcs().range, ends & LowU, ends & HighU);
  if (moved != range) InitLimits(moved);
}

void HyxCurveQel::DumpLimits(HyxQelOutput& output) const {
  // The limits are written as global parameters, without the arcs or the given ends.
  const HyxRange range = GetRange();
  HyxDumpValue(output, "Start", range.low);
  HyxDumpValue(output, "End", range.high);
}
