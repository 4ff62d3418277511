/*
 * Carries a curve that is defined by a shape in the (u, v) of a surface and is seen in space
 * through an image. MakeImage derives that image from the surface and keeps it in _image;
 * TakeSurface and Follow drop it when the surface is replaced or changes. A new surface or wider
 * limits are checked by CheckInSpace before anything is changed. Where another curve has to be
 * made, lines and circles on a plane are carried over exactly if possible, and a cubic is fitted
 * otherwise.
 */
#include "HyxPCurveQel.h"
#include "HyxCircle.h"
#include "HyxCompareContext.h"
#include "HyxCrossings.h"
#include "HyxCrvEvalCommand.h"
#include "HyxCubicFit.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxGuards.h"
#include "HyxInputChecks.h"
#include "HyxKnotVectorInternal.h"
#include "HyxLine.h"
#include "HyxMathFunctionX.h"
#include "HyxMathTransformation.h"
#include "HyxMovement.h"
#include "HyxNurbsCurve.h"
#include "HyxPNurbs.h"
#include "HyxPlane.h"
#include "HyxSurLimits.h"
#include "HyxTransfoManager.h"
#include <numeric>

namespace {

constexpr HyxRange anywhere{-HyxMathInfinite, HyxMathInfinite};

// A box in (u, v) holds u in x and v in y; its z plays no part.
bool LiesIn(const HyxUV<HyxRange>& room, const HyxMathBox& uv) {
  return room.u.Contains({uv.Low.x, uv.High.x}) && room.v.Contains({uv.Low.y, uv.High.y});
}

// The borders of the room cut a piece of an arc into stretches. This answers the middle of each, as a local parameter.
std::vector<double> MiddlesBetweenBorders(const HyxCurveShape& uv, int arc, const HyxRange& local,
                                          const HyxUV<HyxRange>& room) {
  std::vector<double> cuts{local.low, local.high};
  const auto cutAt = [&](int coordinate, const HyxRange& borders) {
    const auto levels = [&](const HyxRange&) { return std::vector<double>{borders.low, borders.high}; };
    HyxFindCrossings(uv, arc, local, coordinate, levels, cuts);
  };
  cutAt(0, room.u);
  cutAt(1, room.v);
  // The crossings were added behind the two ends, in no useful order. A piece from 0 to 10 that
  // crosses a border at 4 has the cuts 0, 10, 4, and once sorted gives the middles 2 and 7.
  std::ranges::sort(cuts);

  std::vector<double> middles;
  for (size_t i = 1; i < cuts.size(); ++i) middles.push_back(std::midpoint(cuts[i - 1], cuts[i]));
  return middles;
}

// Whether a curve in the (u, v) of a surface keeps to its maximal limits. Beyond them, it is the distance in space that
// counts.
bool StaysOn(const HyxSurface& surface, const HyxCurveShape& uv, const HyxRange& range, double tolerance) {
  // There are three tests. Samples can only refuse, a box inside the limits settles the matter,
  // and otherwise each stretch between two borders is judged by its middle.
  HyxUV<HyxRange> room = HyxSurfaceAsShape(surface).GetMaxRanges();
  if (surface.IsClosedU()) room.u = anywhere;
  if (surface.IsClosedV()) room.v = anywhere;

  const auto pointAt = [&](double u, double v) { return surface.EvalPoint(surface.CreateParam(u, v)); };
  const auto isOnSurface = [&](const HyxMathPoint& point) {
    if (room.u.Contains(point.x) && room.v.Contains(point.y)) return true;
    // The point is compared with the one at the nearest (u, v) within the limits. With u limited
    // to 10, a point at 10.2 passes if the surface moves by no more than the tolerance between the
    // two.
    const HyxMathPoint nearest =
        pointAt(std::clamp(point.x, room.u.low, room.u.high), std::clamp(point.y, room.v.low, room.v.high));
    return pointAt(point.x, point.y).DistanceTo(nearest) <= tolerance;
  };

  // The samples also find what is no number, which a box passes over.
  const HyxArcs arcs = uv.GetArcs();
  if (!arcs.HoldsOnSamples(range, [&](double t) { return isOnSurface(uv.PointAt(t)); })) return false;
  if (LiesIn(room, uv.BoxOf(range))) return true;

  // Once this is false, the short circuit below spares further evaluations of the surface, though
  // the loop itself runs on.
  bool staysInside = true;
  arcs.ForEachPiece(range, [&](int arc, const HyxRange& local) {
    for (const double t : MiddlesBetweenBorders(uv, arc, local, room))
      staysInside = staysInside && isOnSurface(uv.PointAt({t, arc}));
  });
  return staysInside;
}

// On a closed direction the room is one full turn from where the covered part begins: 12 to 15
// with limits of 0 to 10 gives 12 to 22. On an open one the limits are only widened: 8 to 12 gives
// 0 to 12.
HyxRange RoomAlong(const HyxRange& covered, const HyxRange& maximal, bool isClosed) {
  return covered.Union(isClosed ? HyxRange{covered.low, covered.low + (maximal.high - maximal.low)} : maximal);
}

}

// Like most questions about the shape in space, this one is passed on through AskImage, whose
// image may be of several types. Hence the generic lambda.
void HyxPCurveQel::InSpace::EvalJets(std::span<const HyxParamData> positions, int order, HyxCurveJet* jets) const {
  _curve.AskImage([&](const auto& image) { image.EvalJets(positions, order, jets); });
}

void HyxPCurveQel::InSpace::AddTransformedToBox(int arc, const HyxRange& local,
                                                const HyxMathTransformation& transformation, HyxMathBox& box) const {
  _curve.AskImage([&](const auto& image) { image.AddTransformedToBox(arc, local, transformation, box); });
}

HyxMathBox HyxPCurveQel::InSpace::TransformedBoxOf(const HyxRange& range,
                                                   const HyxMathTransformation& transformation) const {
  return _curve.AskImage([&](const auto& image) { return image.TransformedBoxOf(range, transformation); });
}

double HyxPCurveQel::InSpace::FindNearest(const HyxMathPoint& point, const HyxRange& range, double reach) const {
  return _curve.AskImage([&](const auto& image) { return image.FindNearest(point, range, reach); });
}

bool HyxPCurveQel::InSpace::MayPassAgain() const {
  return _curve.AskImage([](const auto& image) { return image.MayPassAgain(); });
}

// Is answered without the image: a shape that is unbounded in (u, v) counts as unbounded in space
// only on a plane.
bool HyxPCurveQel::InSpace::IsUnbounded() const {
  return _curve.GetShapeUV().IsUnbounded() && _curve.GetSurface()->IsATypeOf(HyxPlaneType);
}

void HyxPCurveQel::InSpace::ForEachSmoothStretch(int arc, const HyxRange& local, const StretchAction& action) const {
  _curve.AskImage([&](const auto& image) { image.ForEachSmoothStretch(arc, local, action); });
}

// Only the surface itself is checked, and it isn't linked yet. HoldSurface does that, and needs
// the shape in (u, v) and the range to be there.
HyxPCurveQel::HyxPCurveQel(HyxQelContainer* container, HyxSurface* surface) : HyxFormulaCurveQel(container) {
  CheckSurface(surface);
}

void HyxPCurveQel::SetSurface(HyxSurface* surface) {
  const Edit edit(*this, "SetSurface");
  CheckSurface(surface);
  // Has to come before EndOn: if it raises, the curve still has its former surface and image.
  CheckInSpace(GetShapeUV(), GetRange(), *surface);
  EndOn(surface, edit);
}

void HyxPCurveQel::SetLimits(const HyxCrvLimits& limits) {
  CheckModifiable("SetLimits");
  const HyxRange range = Clamped(RangeOf(limits), GetShapeUV().GetArcs().range, "Limits");
  // Limits within the present range need no new check in space. From a range of 0 to 10, a change
  // to 2 to 8 skips it and one to 5 to 12 doesn't.
  if (!GetRange().Contains(range)) CheckInSpace(GetShapeUV(), range, *GetSurface());
  HyxCurveQel::SetLimits(limits);
}

void HyxPCurveQel::Eval(const HyxCrvParam& position, const HyxCrvEvalCommand& command, HyxSurParam* point,
                        HyxMathVector2D* first, HyxMathVector2D* second, HyxMathVector2D* third) const {
  HyxMathVector2D* const derivatives[] = {nullptr, first, second, third};
  const auto isWanted = [&](int order) { return derivatives[order] && command.IsSetToEval(order); };
  // Finds the highest derivative that is both asked for and has a place to go, so that one
  // evaluation serves all of them. If only the first and the third are wanted, the order is 3 and
  // the second is passed over below.
  int order = 3;
  while (order > 0 && !isWanted(order)) --order;

  HyxCurveJet jet;
  GetShapeUV().EvalJet(position.GetParamData(), order, jet);
  if (point && command.IsSetToEvalPoint()) *point = On(GetImage()).PositionOf(HyxMathPoint(jet[0]));
  for (; order > 0; --order)
    if (isWanted(order)) *derivatives[order] = {jet[order].x, jet[order].y};
}

void HyxPCurveQel::GetEquation(int arc, const HyxMathFunctionX*& u, const HyxMathFunctionX*& v) const {
  GetShapeUV().GetArcs().Check(arc);
  // The field u holds the number of the arc here, and isInUV keeps these equations apart from
  // those of the curve in space.
  const EquationKey key{.isGlobal = false, .u = arc, .isInUV = true};
  HandOut(KeepEquations(key, [&] { return MakeEquationsOf(ShapeInUV, arc); }), u, v);
}

void HyxPCurveQel::GetGlobalEquation(const HyxMathFunctionX*& u, const HyxMathFunctionX*& v) const {
  HandOut(KeepEquations({.isGlobal = true, .isInUV = true}, [&] { return MakeEquationsOf(ShapeInUV, {}); }), u, v);
}

void HyxPCurveQel::GetBoundingBoxUV(const HyxCrvLimits& limits, HyxSurLimits& covered) const {
  const HyxSurParamReference* const reference = GetSurface()->GetParamReference();
  // Empty limits have no range to take a box of, but the answer still gets the reference of the
  // surface.
  if (limits.IsEmpty()) {
    covered.SetToEmpty();
    covered.SetReference(reference);
    return;
  }
  const HyxMathBox box = GetShapeUV().BoxOf(RangeOf(limits));
  covered.SetExtremities(box.Low.x, box.Low.y, box.High.x, box.High.y, reference);
}

unsigned char HyxPCurveQel::IsInvariant(const HyxMathTransformation2D& move, HyxMathTransformation1D* map) const {
  return Matches(ShapeInUV, HyxInPlaneOfZ0(move), this, {GetResolution()}, map);
}

bool HyxPCurveQel::StaysInPlace(HyxTransfoManager& manager) const {
  // A null map means that (u, v) stay as they are, so the identity is tested instead.
  const HyxMathTransformation2D* const onSurface = manager.GetTransfoUV(GetSurface());
  return HyxCurveQel::StaysInPlace(ShapeInUV, HyxInPlaneOfZ0(onSurface ? *onSurface : HyxMathTransformation2D()),
                                   manager);
}

HyxCurve* HyxPCurveQel::Create3DCurve(HyxGeoFactory* factory, const HyxSetOfCrvParams* in,
                                      HyxSetOfCrvParams* out) const {
  HyxGeoFactoryProtected& creator =
      HyxRequired(HyxGeoFactoryProtected::GetFactoryProtectedInterface(&HyxCheckPointer("Factory", factory)));
  const std::vector<double> positions = GlobalsOf(in);
  // Grows to take in given positions beyond the limits, so that each has its place on the image.
  // Limits of 0 to 10 with a position at 12 give 0 to 12.
  HyxRange range = GetRange();
  for (const double t : positions) range = range.Union(Clamped({t, t}, GetShapeUV().GetArcs().range, "Parameter"));
  // Written as a negation so that a length that is no number also answers null.
  if (!(range.high - range.low > GetToleranceObject().ParametricEpsilon())) return nullptr;

  HyxCurve* image = CreateImageOnPlane(creator, range);
  if (!image) {
    const std::optional<HyxCubicFit> fit = HyxFitCubic(GetShape(), range, factory->GetToleranceObject());
    if (!fit) return nullptr;
    image = creator.CreateNurbsCurveBasic(fit->knots, /*isRational=*/0, fit->points, nullptr, HyxParameterizationKept,
                                          /*caller=*/1);
  }
  // The map has a slope of 1 and only shifts. If the range starts at 2 and the image at 0, the
  // shift is -2 and position 5 becomes 3.
  if (in) MapPositions(positions, {1, image->GetStartLimit().GetParam() - range.low}, *image, out);
  return image;
}

HyxCurve* HyxPCurveQel::CreateImageOnPlane(HyxGeoFactoryProtected& creator, const HyxRange& range) const {
  if (!GetPlane()) return nullptr;
  if (const auto* const line = GetImage().As<HyxLineShape>())
    return creator.CreateLineBasic(line->PointAt(range.low), line->PointAt(range.high));
  // Other ellipses answer null here, and Create3DCurve then fits a cubic. The dereference below
  // relies on a circle on a plane having an ellipse as its image.
  if (!IsATypeOf(HyxPCircleType)) return nullptr;
  const auto& circle = *GetImage().As<HyxEllipseShape>();
  const HyxRange angles = circle.AnglesOf(range);
  return creator.CreateCircleBasic(circle.major, circle.frame, angles.low, angles.high);
}

HyxPCurve* HyxPCurveQel::ProjectExactly(HyxPlane& onto, HyxMathTransformation1D& map) const {
  if (!GetPlane()) return nullptr;
  if (const auto* const line = GetImage().As<HyxLineShape>()) return ProjectLine(*line, onto, map);
  if (const auto* const ellipse = GetImage().As<HyxEllipseShape>()) return ProjectEllipse(*ellipse, onto, map);
  return nullptr;
}

void HyxPCurveQel::Follow(Change change) {
  if (change != Change::Redefined && change != Change::SupportReframed) return;
  FollowSurface(*GetSurface());
  // The kept image was derived from the surface as it was before the change.
  _image.reset();
}

// Only a plane gives an image here; on other surfaces MakeImage passes on an empty one.
HyxPCurveQel::Image HyxPCurveQel::FindImage(const HyxCurveOnSurface&) const {
  const std::optional<HyxMathPlane> plane = GetPlane();
  return plane ? Image(*plane) : Image();
}

void HyxPCurveQel::MakeImage(const HyxSurface& itsSurface) const {
  const HyxSurfaceUnderCurve surface(itsSurface);
  _image = HyxImageInSpace::Make(surface, FindImage(On(surface)));
}

HyxMathPoint HyxPCurveQel::CheckPointUV(const HyxMathPoint2D& uv, const HyxSurface& surface) const {
  const HyxMathPoint point(uv.x, uv.y, 0);
  HyxCheckDefiningPoint(*this, point, &surface);
  return point;
}

void HyxPCurveQel::CheckInSpace(const HyxCurveShape& uv, const HyxRange& range, const HyxSurface& itsSurface) const {
  const HyxSurfaceUnderCurve surface(itsSurface);
  const auto [u, v] = surface.GetShape().GetMaxRanges();
  const double rounding = GetToleranceObject().ParametricEpsilon();
  HyxUV<HyxRange> room{u.Widened(rounding), v.Widened(rounding)};
  const HyxArcs arcs = uv.GetArcs();
  // The hull spans all the arcs and not just the range. Where it is empty, the box of the range
  // takes its place.
  const HyxMathBox hull = uv.HullOf({arcs.First(), arcs.Last()});
  if (LiesIn(room, hull.IsEmpty() ? uv.BoxOf(range) : hull)) return;

  // Where the surface is closed, the curve goes round.
  if (surface.IsClosed(0)) room.u = anywhere;
  if (surface.IsClosed(1)) room.v = anywhere;
  const HyxCurveOnSurface onSurface(uv, surface, range.high);
  // Only pieces that leave the room are looked at in space, and there the corners of their box
  // must lie inside the model. So a curve may pass the maximal limits; it is ReportAnomalies that
  // reports it, if it strays too far.
  arcs.ForEachPiece(range, [&](int arc, const HyxRange& local) {
    HyxMathBox inUV, inSpace;
    uv.AddToBox(arc, local, inUV);
    if (LiesIn(room, inUV)) return;
    onSurface.AddToBox(arc, local, inSpace);
    CheckPoint(inSpace.Low, HyxRaiseIfInvalid);
    CheckPoint(inSpace.High, HyxRaiseIfInvalid);
  });
}

void HyxPCurveQel::ReportAnomalies(HyxVd_CHECKUP& checkup) const {
  if (!StaysOn(*GetSurface(), GetShapeUV(), GetRange(), GetResolution()))
    ReportDefect(checkup, "MaxLimits", "OutsideSupport");
}

// The shape lies in (u, v), so it follows the map of the surface and not the transformation of
// space.
HyxShapeMove HyxPCurveQel::GetShapeMove(const HyxMovement& movement) const { return movement.InUV(SurfaceLink); }

HyxError* HyxPCurveQel::CheckShapePoint(const HyxMathPoint& uv, short throwIt) const {
  return HyxCheckDefiningPoint(*this, uv, GetSurface(), throwIt);
}

// The image of the surface may not have moved yet. So it is the former point that is moved.
HyxError* HyxPCurveQel::CheckMovedPoint(const HyxMathPoint& uv, const HyxMovement& movement, short throwIt) const {
  // A first try that doesn't raise. Its error is held here and not handed on, since the point in
  // space may still turn out valid.
  const HyxKept<HyxError> error(CheckPoint(uv, HyxAnswerIfInvalid));
  if (!error) return nullptr;
  HyxMathTransformation back;
  if (GetShapeMove(movement).map.Inverse(back) != HyxMathSuccess) return CheckPoint(uv, throwIt);
  // The position goes back to the (u, v) of the former surface, from there to a point in space,
  // and that point is then moved.
  const HyxSurfaceUnderCurve former(*static_cast<const HyxPCurveQel&>(movement.GetSource()).GetSurface());
  return CheckPoint(movement * former.PointAt(back * uv), throwIt);
}

double HyxPCurveQel::FindStretch() const {
  double stretch = 0;
  // Serves as a loop over the samples: the action returns true so that it goes on, and the answer
  // is ignored. The result is the largest value found at a sample, not a proven bound.
  GetShapeUV().GetArcs().HoldsOnSamples(GetRange(), [&](double t) {
    const HyxMathPoint uv = GetShapeUV().PointAt(t);
    HyxMathVector alongU, alongV;
    GetSurface()->EvalFirstDeriv(GetSurface()->CreateParam(uv.x, uv.y), alongU, alongV);
    stretch = std::max(stretch, std::hypot(alongU.Norm(), alongV.Norm()));
    return true;
  });
  return stretch;
}

HyxPCurve* HyxPCurveQel::CreateFittedImage(HyxMovement& movement) const {
  HyxGeoFactory* const factory = movement.GetManager().GetFactory();
  HyxGeoFactoryProtected& creator = HyxRequired(HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory));
  // An error in (u, v) may grow by the stretch of the surface and then by that of the movement: 3
  // and 2 make 6. The factor handed to the fit is never below 1.
  const double stretch = std::max(movement.GetStretch() * FindStretch(), 1.0);
  std::optional<HyxCubicFit> fit = HyxFitCubic(GetShapeUV(), GetRange(), factory->GetToleranceObject(), stretch);
  if (!fit) HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "CloneAndMove3D", IsA());

  // A cubic is moved exactly.
  const HyxShapeMove move = GetShapeMove(movement);
  // Knots are parameters and grow by the ratio, while the control points go through the map
  // itself. Both are needed for the new curve to match the map noted below.
  HyxKnotVectorInternal::Scale(fit->knots, move.ratio);
  std::vector<double> uvPairs;
  for (int i = 0; i < fit->points.GetNumberOfPoints(); ++i) {
    const HyxMathPoint uv = move.map * fit->points.GetPoint(i);
    uvPairs.insert(uvPairs.end(), {uv.x, uv.y});
  }
  movement.SetOwnMap(HyxMathTransformation1D{move.ratio, 0});
  auto* const surface = static_cast<HyxSurface*>(movement.GetSupport(SurfaceLink).image);
  return creator.CreatePNurbsBasic(fit->knots, /*isRational=*/0, uvPairs.data(), nullptr, surface,
                                   HyxParameterizationKept, /*caller=*/1);
}

void HyxPCurveQel::HoldSurface(HyxSurface* surface) {
  // As in SetSurface, the check comes first, so a surface that fails it is never linked.
  CheckInSpace(GetShapeUV(), GetRange(), *surface);
  TakeSurface(surface);
}

void HyxPCurveQel::TakeSurface(HyxSurface* surface) {
  // The image goes before the link changes, so that none derived from the former surface can
  // remain.
  _image.reset();
  SetLink(_links[SurfaceLink], surface);
}

void HyxPCurveQel::EndOn(HyxSurface* surface, const Edit& edit) {
  // The former surface may go, and whoever hears of that may raise, or remove this curve.
  const HyxKept<HyxPCurveQel> alive = HyxKeep(this);
  // The edit is ended even if taking the surface raises.
  HyxDoThenAlways([&] { TakeSurface(surface); }, [&] { edit.End(); });
}

HyxUV<HyxRange> HyxPCurveQel::RoomAround(const HyxMathBox& box, const HyxSurface& surface) {
  const auto [u, v] = HyxSurfaceAsShape(surface).GetPatches();
  const HyxRange coveredU{box.Low.x, box.High.x}, coveredV{box.Low.y, box.High.y};
  const double rounding = surface.GetToleranceObject().ParametricEpsilon();
  // A direction counts as going round only if the box leaves the range by more than the rounding
  // and the surface is closed there. Otherwise the room is the whole range, widened to hold the
  // box.
  return {RoomAlong(coveredU, u.range, !u.range.Widened(rounding).Contains(coveredU) && surface.IsClosedU()),
          RoomAlong(coveredV, v.range, !v.range.Widened(rounding).Contains(coveredV) && surface.IsClosedV())};
}

std::optional<HyxMathPlane> HyxPCurveQel::GetPlane() const {
  if (!GetSurface()->IsATypeOf(HyxPlaneType)) return {};
  return static_cast<const HyxPlane*>(GetSurface())->GetAxis();
}

// On surfaces that are the same, equal (u, v) need no look at the points.
bool HyxPCurveQel::HasDefinitionOf(const HyxConcreteQel& geometry, const HyxCompareContext& context) const {
  // The cast isn't tested, so the caller must have made sure that the other geometry is a curve of
  // this kind.
  const auto& other = static_cast<const HyxPCurveQel&>(geometry);
  // The first comparison allows no difference in (u, v). The second allows the tolerance, but a
  // small step in (u, v) may be a long one in space, so the comparison of the base class has to
  // agree too.
  return Coincides(ShapeInUV, other, context, 0) ||
         (Coincides(ShapeInUV, other, context, context.GetTolerance()) && HyxCurveQel::HasDefinitionOf(other, context));
}
