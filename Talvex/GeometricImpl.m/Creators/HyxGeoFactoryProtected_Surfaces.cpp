// The creators of surfaces that have more to do than hand on their arguments, and the virtual ones.
#include "HyxCreatorSteps.h"
#include "HyxCrvLimits.h"
#include "HyxMathTransformation.h"
#include "HyxPCurve.h"
#include "HyxSetOfCrvParams.h"
#include "HyxSurLimits.h"

namespace {

using FactoryOfImage = HyxGeoFactory* (HyxGeoFactoryProtected::*)() const;

// Calls sweep(curve, limits) and gives its answer. The curve is the profile, or the image of the profile in space if it
// lies on a surface and has one. `factoryOfImage` chooses whether that image is explicit or implicit.
auto SweepInSpace(HyxGeoFactoryProtected& factory, FactoryOfImage factoryOfImage, HyxCurve* profile,
                  const HyxCrvLimits& limits, bool& reversed, auto sweep) {
  // Stays null for a profile that does not lie on a surface, and for one whose Create3DCurve gives
  // no curve. In both cases the profile itself is swept, with the limits as they came.
  HyxCurve* image = nullptr;
  HyxSetOfCrvParams imageEnds;
  if (HyxRequired(profile).IsATypeOf(HyxPCurveType)) {
    const HyxSetOfCrvParams ends(2, limits);
    HyxGeoFactory* const target = (factory.*factoryOfImage)();
    // Without a target factory there is nowhere to put the image, so the call ends before anything
    // has been made.
    if (!target) HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputType, "Original");
    image = static_cast<HyxPCurve*>(profile)->Create3DCurve(target, &ends, &imageEnds);
  }
  reversed = false;
  if (!image) return sweep(profile, limits);

  // The image is a new object that the caller does not know of, so the sweep runs under
  // HyxRemoveOnError, which is given the image and its factory for the case that the sweep fails.
  return HyxRemoveOnError(factory, image, [&] {
    HyxCrvParam start, end;
    imageEnds.GetPoint(0, start);
    imageEnds.GetPoint(1, end);
    // Points 0 and 1 of imageEnds answer to the start and end of the profile's limits, so a
    // falling pair means that the image runs against the profile. If they land on 5 and 2,
    // reversed becomes true, for 2 < 5.
    reversed = end.GetParam() < start.GetParam();
    return sweep(image, HyxCrvLimits(start, end, HyxVerificationOn));
  });
}

}

// A point at minor angle v lies majorRadius + minorRadius * cos(v) from the axis. With majorRadius
// >= minorRadius this does not fall below 0, so the whole minor circle is used and innerPart has
// no effect. Otherwise the circle crosses the axis and is cut there into an outer and an inner
// part.
HyxTorus* HyxGeoFactoryProtected::CreateTorus(const HyxMathAxis& axis, double majorRadius, double majorStart,
                                              double majorEnd, double minorRadius, bool innerPart) {
  if (majorRadius >= minorRadius)
    return CreateTorusBasic(axis, majorRadius, majorStart, majorEnd, minorRadius, -HyxPI, HyxPI);
  // The distance is 0 where cos(v) = -majorRadius / minorRadius. For radii 1 and 2 this is
  // acos(-0.5), or 2 pi / 3.
  const double onAxis = std::acos(-majorRadius / minorRadius);   // the minor angle at which it meets its axis
  // With 2 pi / 3 the outer part runs from -2 pi / 3 to 2 pi / 3, through 0, and the inner one
  // from 2 pi / 3 to 4 pi / 3, through pi. Ending at Hyx2PI - onAxis instead of -onAxis keeps the
  // end above the start.
  const double minorStart = innerPart ? onAxis : -onAxis;
  const double minorEnd = innerPart ? Hyx2PI - onAxis : onAxis;
  return CreateTorusBasic(axis, majorRadius, majorStart, majorEnd, minorRadius, minorStart, minorEnd);
}

HyxTabulatedCylinder* HyxGeoFactoryProtected::CreateTabulatedCylinder(HyxCurve* profile,
                                                                      const HyxMathDirection& direction, double start,
                                                                      double end) {
  // Sweeps the profile as it is, even if it lies on a surface: this overload makes no image in
  // space.
  return CreateTabulatedCylinderBasic(profile, HyxRequired(profile).GetLimits(), direction, start, end);
}

HyxTabulatedCylinder* HyxGeoFactoryProtected::CreateTabulatedCylinder(HyxCurve* profile,
                                                                      const HyxMathDirection& direction, double start,
                                                                      double end, bool& reversed) {
  return CreateTabulatedCylinder(profile, HyxRequired(profile).GetLimits(), direction, start, end, reversed);
}

HyxTabulatedCylinder* HyxGeoFactoryProtected::CreateTabulatedCylinder(HyxCurve* profile, const HyxCrvLimits& limits,
                                                                      const HyxMathDirection& direction, double start,
                                                                      double end, bool& reversed) {
  const auto extrude = [&](HyxCurve* curve, const HyxCrvLimits& part) {
    return CreateTabulatedCylinderBasic(curve, part, direction, start, end);
  };
  // The image goes to the factory from GetGeoFactory, whereas the revolution surface uses
  // GetImplicitGeoFactory.
  return SweepInSpace(*this, &HyxGeoFactoryProtected::GetGeoFactory, profile, limits, reversed, extrude);
}

HyxRevolutionSurface* HyxGeoFactoryProtected::CreateRevolutionSurface(HyxCurve* profile, const HyxMathAxis& axis,
                                                                      double startAngle, double endAngle) {
  return CreateRevolutionSurfaceBasic(profile, HyxRequired(profile).GetLimits(), axis, startAngle, endAngle);
}

HyxRevolutionSurface* HyxGeoFactoryProtected::CreateRevolutionSurface(HyxCurve* profile, const HyxMathAxis& axis,
                                                                      double startAngle, double endAngle,
                                                                      bool& reversed) {
  return CreateRevolutionSurface(profile, HyxRequired(profile).GetLimits(), axis, startAngle, endAngle, reversed);
}

HyxRevolutionSurface* HyxGeoFactoryProtected::CreateRevolutionSurface(HyxCurve* profile, const HyxCrvLimits& limits,
                                                                      const HyxMathAxis& axis, double startAngle,
                                                                      double endAngle, bool& reversed) {
  const auto turn = [&](HyxCurve* curve, const HyxCrvLimits& part) {
    return CreateRevolutionSurfaceBasic(curve, part, axis, startAngle, endAngle);
  };
  return SweepInSpace(*this, &HyxGeoFactoryProtected::GetImplicitGeoFactory, profile, limits, reversed, turn);
}

HyxOffsetSurface* HyxGeoFactoryProtected::CreateOffsetSurface(double offset, HyxSurface* base) {
  return CreateOffsetSurfaceBasic(offset, base, HyxRequired(base).GetLimits());
}

HyxGeometry* HyxGeoFactoryProtected::CreateOffset(double offset, HyxSurface* base) {
  const HyxSurLimits limits = HyxRequired(base).GetLimits();
  HyxMathTransformation2D* map = nullptr;
  // The base surface decides what its offset is, so the result need not be the HyxOffsetSurface
  // that CreateOffsetSurface makes.
  HyxSurface* const surface = base->CreateOffset(GetGeoFactory(), offset, limits, map);
  // The map comes back through the reference and is not needed here. If none was made the pointer
  // is still null, and deleting null does nothing.
  delete map;
  return surface;
}

HyxFilletSurface* HyxGeoFactoryProtected::CreateTriTangentFilletSurface(HYX_TRITANGENT_PARAMETERS) {
  return CreateTriTangentFilletSurfaceBasic(HYX_FILLET_ARGUMENTS, form, support1, support2, support3, side1, side2,
                                            side3, guide1, guide2, guide3, status);
}

HyxFilletSurface* HyxGeoFactoryProtected::CreateBiTangentCircleFilletSurface(HYX_BITANGENT_PARAMETERS) {
  return CreateBiTangentCircleFilletSurfaceBasic(HYX_FILLET_ARGUMENTS, form, curve1, curve2, law1, law2,
                                                 HYX_SIDES_ARGUMENTS, status);
}
