// A surface and other geometry: what it is confused with, what it is the same as, and its offset.
#include "HyxBehindViews.h"
#include "HyxCompareContext.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxInputChecks.h"
#include "HyxOffsetSurface.h"
#include "HyxSurfaceAsShape.h"
#include "HyxSurfaceMatch.h"
#include "HyxSurfaceQel.h"
#include "HyxTransfoManager.h"

// Compares the surface, once moved, with itself over its current limits, within the resolution.
// `map` may be null.
unsigned char HyxSurfaceQel::IsInvariant(const HyxMathTransformation& move, HyxMathTransformation2D* map) const {
  return Matches(move, {*this, GetRanges()}, GapOfResolution(), map);
}

// Works like IsInvariant, but allows only the gap of rounding. The manager gets the parameter map
// on success and nothing on failure.
bool HyxSurfaceQel::StaysInPlace(HyxTransfoManager& manager) const {
  const HyxMathTransformation* move;
  manager.GetMathTransformation(move);
  HyxMathTransformation2D map;
  // `move` has to be tested first, because Matches takes a reference. Whenever the code goes on
  // from here, Matches has filled `map`.
  if (!move || !Matches(*move, {*this, GetRanges()}, HyxGap::OfRounding(GetToleranceObject()), &map)) return false;
  manager.SetTransfoUV(static_cast<HyxSurface*>(GetEmbeddedInterface()), map);
  return true;
}

unsigned char HyxSurfaceQel::IsConfused(const HyxMathTransformation& move, const HyxSurface* other,
                                        HyxMathTransformation2D* map) const {
  if (!HyxCheckPointer("Surface", other).IsATypeOf(GetVolatileType())) return 0;
  // HyxMatchesBehindViews supplies the move, the surface and the gap, so the lambda must use its
  // own `move`, which hides the outer one. Only the rounding part of the gap is fixed here.
  const auto matches = [&](const HyxMathTransformation& move, const HyxSurface& surface, double gap) {
    return Matches(move, {HyxSurfaceAsShape(surface), RangesOf(surface.GetLimits())}, {gap, GapOfResolution().rounding},
                   map);
  };
  return HyxMatchesBehindViews(move, *other, GetResolution(), matches);
}

bool HyxSurfaceQel::Matches(const HyxMathTransformation& move, const HyxLimitedSurface& other, const HyxGap& gap,
                            HyxMathTransformation2D* map) const {
  const std::optional<HyxMathTransformation2D> found =
      HyxMatchSurfaces({*this, GetRanges()}, move, other, gap, GetToleranceObject());
  // Without a match `*map` keeps its former value, so a caller must look at the answer before
  // using it.
  if (found && map) *map = *found;
  return found.has_value();
}

// Where the current limits count, only the parts inside them must coincide.
bool HyxSurfaceQel::HasDefinitionOf(const HyxConcreteQel& geometry, const HyxCompareContext& context) const {
  // The cast is unchecked: the caller must have made sure that the geometry is a HyxSurfaceQel.
  const auto& other = static_cast<const HyxSurfaceQel&>(geometry);
  const auto rangesOf = [&](const HyxSurfaceQel& surface) {
    return context.GetCheckCurrentLimits() ? surface.GetRanges() : surface.GetMaxRanges();
  };
  const HyxUV<HyxRange> ranges = rangesOf(*this), others = rangesOf(other);
  // The comparison covers the ranges of both surfaces: with u from 0 to 2 here and from 1 to 3
  // there, it runs from 0 to 3.
  return CoincidesWith(other, {ranges.u.Union(others.u), ranges.v.Union(others.v)}, context.GetTolerance());
}

void HyxSurfaceQel::CompareLimits(const HyxConcreteQel& geometry, const HyxCompareContext& context,
                                  HyxCompareResult& result) const {
  const auto& other = static_cast<const HyxSurfaceQel&>(geometry);
  // Turns strips of parameters into lengths on this surface, measured at both ends and in the
  // middle of `across`. The largest counts: lengths of 0, 3 and 5 give 5, so a strip that shrinks
  // to a point on one side still has its width.
  const auto compareAlong = [&](HyxIsoParameter iso, const HyxRange& range, const HyxRange& otherRange,
                                const HyxRange& across) {
    // A strip may be narrow on one side, as at a pole.
    const auto widthOf = [&](const HyxRange& strip) {
      return std::max({LengthOnIso(iso, across.low, strip), LengthOnIso(iso, across.At(0.5), strip),
                       LengthOnIso(iso, across.high, strip)});
    };
    CompareRanges(range, otherRange, widthOf, context.GetTolerance(), result);
  };
  const auto compare = [&](const HyxUV<HyxRange>& ranges, const HyxUV<HyxRange>& others) {
    // A strip in u is measured along lines of constant v, so the iso kind is the opposite of the
    // range compared.
    compareAlong(HyxIsoV, ranges.u, others.u, ranges.v);
    compareAlong(HyxIsoU, ranges.v, others.v, ranges.u);
  };
  // Both flags may be set, and then both comparisons go into the same result.
  if (context.GetCheckCurrentLimits()) compare(GetRanges(), other.GetRanges());
  if (context.GetCheckMaximumLimits()) compare(GetMaxRanges(), other.GetMaxRanges());
}

HyxSurface* HyxSurfaceQel::CreateOffset(HyxGeoFactory* factory, double offset, const HyxSurLimits& limits,
                                        HyxMathTransformation2D*& map) const {
  // No parameter map is handed out here, so the caller finds null whatever the pointer held
  // before.
  map = nullptr;
  return CreatorOf(factory).CreateOffsetSurface(offset, static_cast<HyxSurface*>(GetInterface()), limits);
}

const HyxSurface* HyxSurfaceQel::GetGeometricRep() const { return static_cast<const HyxSurface*>(GetInterface()); }

HyxGeoFactoryProtected& HyxSurfaceQel::CreatorOf(HyxGeoFactory* factory) {
  return *HyxGeoFactoryProtected::GetFactoryProtectedInterface(&HyxCheckPointer("Factory", factory));
}
