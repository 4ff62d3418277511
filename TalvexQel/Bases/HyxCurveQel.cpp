// Positions, limits and boxes.
#include "HyxCurveQel.h"
#include "HyxCurveMatch.h"
#include "HyxInputChecks.h"

const HyxCurveQel* HyxCurveQel::Behind(const HyxCurve& curve) {
  const auto* const object = dynamic_cast<const HyxCurveQel*>(curve.GetImpl());
  return object && object->GetEmbeddedInterface() == &curve ? object : nullptr;
}

HyxCrvParam HyxCurveQel::CreateParam(double global) const {
  const HyxArcs arcs = GetShape().GetArcs();
  return {arcs.ToLocal(global), ReferenceFor(arcs.knots)};
}

HyxCrvParam HyxCurveQel::CreateParam(double local, int arc) const {
  const HyxArcs arcs = GetShape().GetArcs();
  if (!(arcs.knots && arcs.isFullTurn)) arcs.Check(arc);   // periodic arcs are numbered on
  return {{local, arc}, ReferenceFor(arcs.knots)};
}

double HyxCurveQel::GetNaturalParamFromParam(const HyxCrvParam& position) const {
  return GetShape().GetArcs().ToGlobal(position.GetParamData()) / GetShape().GetParamScale();
}

void HyxCurveQel::GetParamFromNaturalParam(double natural, HyxCrvParam& position) const { position = CreateParam(natural * GetShape().GetParamScale()); }

HyxCurve::HyxSolutionDiagnostic HyxCurveQel::GetParam(const HyxMathPoint& point, HyxCrvParam& position) const {
  return FindParam(point, GetShape().GetArcs().range, position);
}

HyxCurve::HyxSolutionDiagnostic HyxCurveQel::GetParam(const HyxMathPoint& point, HyxCrvParam& position, const HyxCrvLimits& limits) const {
  const std::optional<HyxRange> range = GetShape().GetArcs().PartOf(RangeOf(limits), GetResolution());
  return range ? FindParam(point, *range, position) : HyxCurve::HyxNoSolution;
}

HyxCurve::HyxSolutionDiagnostic HyxCurveQel::FindParam(const HyxMathPoint& point, const HyxRange& range, HyxCrvParam& position) const {
  const HyxCurveShape& shape = GetShape();
  const HyxArcs arcs = shape.GetArcs();
  const double resolution = GetResolution(), epsilon = GetToleranceObject().ParametricEpsilon();
  const auto distanceAt = [&](double t) { return point.DistanceTo(shape.PointAt(arcs.ToLocalWithin(t, range))); };
  if (!std::isfinite((point - HyxMathO).SquareNorm())) return HyxCurve::HyxNoSolution;

  double t = shape.FindNearest(point, range, resolution);
  const double distance = distanceAt(t);
  if (!(distance <= resolution)) return HyxCurve::HyxNoSolution;

  // Where the end is the start again, rounding must not choose between them.
  const bool isEndOfAll = t >= arcs.range.high - epsilon && range.low <= arcs.range.low + epsilon;
  if (isEndOfAll && (arcs.isFullTurn || distanceAt(range.low) <= distance + epsilon)) t = range.low;
  position = {arcs.ToLocalWithin(t, range), ReferenceFor(arcs.knots)};
  return HyxCurve::HyxOneSolution;
}

HyxRange HyxCurveQel::RangeOf(const HyxCrvLimits& limits, const HyxArcs& arcs) {
  CheckLimits(limits);
  const auto global = [&](const HyxCrvParam& end) {
    if (!arcs.knots) arcs.Check(end.GetArcNumber());
    return arcs.ToGlobal(end.GetParamData());
  };
  return HyxRange{global(limits.GetStartParam()), global(limits.GetEndParam())}.Ordered();
}

HyxCrvLimits HyxCurveQel::LimitsOf(const HyxRange& range) const {
  const HyxArcs arcs = GetShape().GetArcs();
  const auto [low, high] = arcs.ToLocal(range);
  return {low, high, ReferenceFor(arcs.knots), HyxVerificationOff};
}

HyxRange HyxCurveQel::GetRange() const { return GetShape().GetArcs().LimitsFrom(_limits); }

void HyxCurveQel::GetLimits(HyxCrvLimits& limits) const { limits = LimitsOf(GetRange()); }
void HyxCurveQel::GetMaxLimits(HyxCrvLimits& limits) const { limits = LimitsOf(GetShape().GetArcs().range); }
void HyxCurveQel::GetStartLimit(HyxCrvParam& position) const { LimitsOf(GetRange()).GetLow(position); }
void HyxCurveQel::GetEndLimit(HyxCrvParam& position) const { LimitsOf(GetRange()).GetHigh(position); }
void HyxCurveQel::GetInternalMaxLimits(int arc, HyxCrvLimits& limits) const { limits = PartOfArc(arc, GetShape().GetArcs().range); }

void HyxCurveQel::GetInternalLimits(int arc, HyxCrvLimits& limits) const {
  GetShape().GetArcs().Check(arc);
  limits = PartOfArc(arc, GetRange());
}

// Empty where the range doesn't meet the arc.
HyxCrvLimits HyxCurveQel::PartOfArc(int arc, const HyxRange& range) const {
  const HyxArcs arcs{range, GetKnotVector()};
  HyxCrvLimits part;
  part.SetReference(ReferenceFor(arcs.knots));
  if (!arcs.Has(arc)) return part;
  const HyxRange local = arcs.LocalRangeOf(arc);
  return {{local.low, arc}, {local.high, arc}, part.GetReference(), HyxVerificationOff};
}

void HyxCurveQel::SetLimits(const HyxCrvLimits& limits) {
  CheckModifiable("SetLimits");
  _limits = Clamped(RangeOf(limits), GetShape().GetArcs().range, "Limits");
  IsTrimmed(1);
}

unsigned char HyxCurveQel::IsClosed() const {
  const HyxCurveShape& shape = GetShape();
  const HyxArcs arcs = shape.GetArcs();
  const auto [low, high] = arcs.ToLocal(arcs.range);
  return shape.PointAt(low).DistanceTo(shape.PointAt(high)) <= GetResolution();
}

void HyxCurveQel::GetBoundingBox(HyxMathBox& box) const { box = GetShape().BoxOf(GetRange()); }
void HyxCurveQel::GetBox(const HyxCrvLimits& limits, HyxMathBox& box) const { box = limits.IsEmpty() ? HyxMathBox() : GetShape().BoxOf(RangeOf(limits)); }
void HyxCurveQel::GetInternalBoundingBox(int arc, HyxMathBox& box) const { GetBoxOfArc(arc, GetRange(), box); }
void HyxCurveQel::GetInternalMaxBoundingBox(int arc, HyxMathBox& box) const { GetBoxOfArc(arc, GetShape().GetArcs().range, box); }

void HyxCurveQel::GetBoxOfArc(int arc, const HyxRange& range, HyxMathBox& box) const {
  GetShape().GetArcs().Check(arc);
  const HyxCrvLimits part = PartOfArc(arc, range);
  box.SetEmpty();
  if (!part.IsEmpty()) GetShape().AddToBox(arc, {part.GetLowLocalParam(), part.GetHighLocalParam()}, box);
}

int HyxCurveQel::GetAdvancedBox(const HyxCrvLimits& limits, HyxMathAdvancedBox& advanced) const {
  HyxMathBox box;
  GetBox(limits, box);
  return FillAdvancedBox(box, advanced);
}

unsigned char HyxCurveQel::IsInvariant(const HyxMathTransformation& move, HyxMathTransformation1D* map) const { return Matches(ShapeInSpace, move, this, map); }

unsigned char HyxCurveQel::IsConfused(const HyxMathTransformation& move, const HyxCurve* other, HyxMathTransformation1D* map) const {
  return Matches(ShapeInSpace, move, Behind(HyxCheckPointer("Curve", other)), map);
}

bool HyxCurveQel::Matches(ShapeOf shapeOf, const HyxMathTransformation& move, const HyxCurveQel* other, HyxMathTransformation1D* map) const {
  return other && other->GetType() == GetType() && HyxMatchCurves(shapeOf(*this), move, shapeOf(*other), GetRange().At(0.5), GetResolution(), map);
}

const HyxCurve* HyxCurveQel::GetGeometricRep(HyxCrvLimits& limits, short& orientation) const {
  GetLimits(limits);
  orientation = 1;
  return static_cast<const HyxCurve*>(GetEmbeddedInterface());
}

void HyxCurveQel::DumpLimits(HyxQelOutput& output) const {
  const HyxRange range = GetRange();
  HyxDumpValue(output, "Start", range.low);
  HyxDumpValue(output, "End", range.high);
}
