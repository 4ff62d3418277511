// What a copied or moved surface takes over from its source.
#include "HyxGeoFactoryProtected.h"
#include "HyxLinearTransfoSurface.h"
#include "HyxMovement.h"
#include "HyxNonLinearTransfoSurface.h"
#include "HyxSurfaceQel.h"
#include "HyxTransfoManager.h"

namespace {

// The smallest ranges that hold the image of all positions in the given ones.
HyxUV<HyxRange> RangesAround(const HyxMathTransformation2D& map, const HyxUV<HyxRange>& ranges) {
  const HyxMathPoint2D first = map * HyxMathPoint2D(ranges.u.low, ranges.v.low);
  HyxUV<HyxRange> image{{first.x, first.x}, {first.y, first.y}};
  // The map is affine, so a rectangle becomes a parallelogram and its extreme coordinates lie at
  // corners. With c = {0, 1, -1, 0, 0, 0}, u in 0..2 and v in 0..1 give x in -1..0 and y in 0..2.
  for (const double u : {ranges.u.low, ranges.u.high}) {
    for (const double v : {ranges.v.low, ranges.v.high}) {
      const HyxMathPoint2D corner = map * HyxMathPoint2D(u, v);
      image.u = image.u.Union({corner.x, corner.x});
      image.v = image.v.Union({corner.y, corner.y});
    }
  }
  return image;
}

// How far the map moves the corners of a rectangle aside from those of a rectangle that stands upright.
double SlantOf(const HyxMathTransformation2D& map, const HyxUV<HyxRange>& ranges) {
  // An image coordinate stays constant along one pair of sides if one of the two steps is zero, so
  // the smaller step measures the slant. For c = {1, 0.001, -0.001, 1, 0, 0} over 10 by 20, x
  // gives min(10, 0.02) and y gives min(0.01, 20), so the slant is 0.02. A quarter turn gives 0.
  const auto leastStep = [&](double byU, double byV) {
    return std::min(std::abs(byU) * (ranges.u.high - ranges.u.low), std::abs(byV) * (ranges.v.high - ranges.v.low));
  };
  return std::max(leastStep(map.c[0], map.c[2]), leastStep(map.c[1], map.c[3]));
}

}

void HyxSurfaceQel::TakeValuesOf(const HyxConcreteQel& source) {
  const auto& surface = static_cast<const HyxSurfaceQel&>(source);
  // These are the limits as they were set, not cut back as GetRanges would answer them.
  _ranges = surface._ranges;
  _orientation = surface._orientation;
}

void HyxSurfaceQel::MoveValues(HyxMovement& movement) {
  const HyxMathTransformation2D map = MoveDefinition(movement);
  // The slant has to be measured before InitLimits, which replaces the ranges that it is measured
  // on.
  if (movement.IsSimilitude() && HasSlantedLimits(map, movement)) movement.RefuseGivenImage("GeoObIntSlantedImage");
  InitLimits(RangesAround(map, _ranges));
  // GetLostEnds and BringLimitsIntoTurn read this map back from the movement, so it has to be set
  // before they run.
  movement.SetOwnMap(map);
}

// A plane that was given as an image may be turned in itself. Limits over it would then have to lie aslant, unless only
// the model ends them.
bool HyxSurfaceQel::HasSlantedLimits(const HyxMathTransformation2D& map, const HyxMovement& movement) const {
  if (SlantOf(map, _ranges) <= std::max(LimitToleranceOf(_ranges.u), LimitToleranceOf(_ranges.v))) return false;
  const auto& source = static_cast<const HyxSurfaceQel&>(movement.GetSource());
  // If the model ends the source on all four sides, its limits may grow to the upright rectangle
  // around the image.
  return source.GetEndsOfModel(GetInfinite()) != (LowU | HighU | LowV | HighV);
}

unsigned HyxSurfaceQel::GetLostEnds(const HyxConcreteQel& source, const HyxMovement* movement) const {
  HyxUV<HyxRange> whole = static_cast<const HyxSurfaceQel&>(source).GetRanges();
  // The source's limits are first brought into the parameters of the image, so that both sides
  // compare like with like. Without a movement the parameters are the same already.
  if (movement) whole = RangesAround(std::get<HyxMathTransformation2D>(movement->GetOwnMap()), whole);
  const HyxUV<HyxRange> ranges = GetRanges();
  const HyxUV<HyxArcs> patches = GetPatches();
  return LostEndsOf(ranges.u, patches.u, whole.u, LowU, HighU) | LostEndsOf(ranges.v, patches.v, whole.v, LowV, HighV);
}

void HyxSurfaceQel::BringLimitsIntoTurn(HyxMovement& movement) {
  const HyxUV<HyxArcs> patches = GetPatches();
  auto map = std::get<HyxMathTransformation2D>(movement.GetOwnMap());
  // The limits and the constant terms of the map have to shift together, c[4] for u and c[5] for
  // v. Otherwise the map would lead to positions a turn away from the limits.
  map.c[4] += patches.u.BringIntoTurn(_ranges.u, LimitToleranceOf(_ranges.u));
  map.c[5] += patches.v.BringIntoTurn(_ranges.v, LimitToleranceOf(_ranges.v));
  movement.SetOwnMap(map);
}

bool HyxSurfaceQel::CanFollow(const HyxMovement& movement) const { return movement.IsSimilitude(); }

HyxGeometry* HyxSurfaceQel::CreateImageOver(HyxTransfoManager& manager) {
  return CreateSurfaceOver(*static_cast<HyxSurface*>(GetEmbeddedInterface()), manager);
}

// The parameters stay, which is what the manager takes for granted.
HyxSurface* HyxSurfaceQel::CreateSurfaceOver(HyxSurface& unmoved, HyxTransfoManager& manager) {
  auto* const source = static_cast<HyxSurface*>(manager.GetUnmoved(&unmoved));
  HyxGeoFactoryProtected& creator = CreatorOf(manager.GetFactory());
  const HyxMathTransformation* affine;
  const HyxMathNonLinearTransformation* other;
  manager.GetMathTransformation(affine);
  manager.GetMathNonLinearTransformation(other);
  // A null affine map means that the other one is used, so the manager has to provide one of the
  // two.
  HyxSurface* const image =
      affine ? static_cast<HyxSurface*>(
                   creator.CreateLinearTransfoSurface(const_cast<HyxMathTransformation&>(*affine), source))
             : creator.CreateNonLinearTransfoSurface(const_cast<HyxMathNonLinearTransformation&>(*other), source);
  // The orientation comes from the surface that was passed in, not from the source that the
  // manager answered for it.
  const short orientation = unmoved.GetOrientation();
  if (orientation != image->GetOrientation()) image->SetOrientation(orientation);
  return image;
}

HyxMathTransformation2D HyxSurfaceQel::ScalingOf(const HyxMovement& movement) {
  return {{movement.GetRatio(), 0, 0, movement.GetRatio(), 0, 0}};
}

void HyxSurfaceQel::CheckMovedLengths(const HyxRange& limits, const HyxRange& maximal,
                                      const HyxMovement& movement) const {
  const double ratio = movement.GetRatio();
  const HyxRange model = GetUnboundedRange();
  // A maximal end is replaced before scaling, since its product could leave the model. With ratio
  // 3 and a model of -1000..1000, a maximal high end of 1000 stays 1000, while a limit of 400
  // becomes 1200 and raises.
  const HyxRange moved{limits.low == maximal.low ? model.low : ratio * limits.low,
                       limits.high == maximal.high ? model.high : ratio * limits.high};
  Clamped(moved, model, "Length");
}
