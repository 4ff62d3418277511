/*
 * Turns a tolerance in space into one in the parameters (u, v) of a surface at a position, and
 * tells whether the surface degenerates or stretches too unevenly there. Compute picks the rule by
 * the version level and the kind of surface: a scale for planes and cylinders, the first
 * derivatives for others. The class holds the input and the results, and its results change when
 * Run is called, not when SetParameters is. IsUVIntersectingAt3DTol uses the same rules to widen a
 * test between two boxes.
 */
#include "HyxComputeUVTolerance.h"
#include "HyxCylinder.h"
#include "HyxMathTransformation.h"
#include "HyxSurLimits.h"

namespace {

// The largest ratio between the squared stretches of (u, v) in two directions that still counts as even.
constexpr double largestDistorsion = 50;

// Planes and cylinders give just the value, so both flags stay false for them.
struct UVTolerance {
  double value;
  bool isAPole = false, isDistorsionTooLarge = false;
};

// The surface that carries the geometry.
const HyxSurface& RepresentationOf(const HyxSurface& surface) {
  const HyxSurface* const representation = surface.GetGeometricRep();
  return representation ? *representation : surface;
}

// Just the mapping of u is read; the tolerance derived from it serves for v as well.
double ScaleU(const HyxSurface& surface) {
  HyxMathTransformation1D map;
  surface.GetMappingU(map);
  return map.a;
}

double OnPlane(const HyxSurface& plane, double tolerance) { return tolerance / ScaleU(plane); }

double OnCylinder(const HyxSurface& cylinder, double tolerance, int level, bool isCapped) {
  double scale = ScaleU(cylinder);
  if (level >= HyxQelVersionLevel_ComputeUVTolerance_Cylinder)
    scale *= static_cast<const HyxCylinder&>(cylinder).GetRadius();
  return tolerance / (isCapped ? std::min(scale, 1.0) : scale);
}

// The squared length of the point's step is a quadratic form of the step in (u, v). Its eigenvalues are the least and
// the largest squared stretch.
UVTolerance FromStretches(const HyxSurface& surface, const HyxSurParam& position, double tolerance,
                          double degenerateSquare) {
  HyxMathVector du, dv;
  surface.EvalFirstDeriv(position, du, dv);
  // With e = 4, f = 0 and g = 1 the difference is 3, so the squared stretches are 1 and 4.
  const double e = du.SquareNorm(), f = du * dv, g = dv.SquareNorm();
  const double difference = std::sqrt(4 * f * f + (e - g) * (e - g));
  const double least = (e + g - difference) / 2;
  // The least stretch is tested as well, because two long derivatives can still be parallel: e = f
  // = g = 1 gives a difference of 2 and a least stretch of 0.
  if (e < degenerateSquare || g < degenerateSquare || least < degenerateSquare) return {tolerance, true, true};
  const double largest = (e + g + difference) / 2;
  // Dividing by the least stretch gives the widest step in (u, v) that the tolerance allows in
  // some direction. The ratio is one of squares, so 50 stands for lengths that differ about
  // sevenfold.
  return {tolerance / std::sqrt(least), false, largest > largestDistorsion * least};
}

// The rule of the earlier levels: the larger of the tolerances along u and along v.
UVTolerance FromParameterDirections(const HyxSurface& surface, const HyxSurParam& position, double tolerance,
                                    double degenerateSquare) {
  HyxMathVector derivatives[2];
  surface.EvalFirstDeriv(position, derivatives[0], derivatives[1]);
  UVTolerance result{0};
  for (const HyxMathVector& derivative : derivatives) {
    // A degenerate direction contributes the tolerance itself instead of a division by almost
    // zero. With 0.01 and derivatives of length 2 and 0.5, the candidates are 0.005 and 0.02, and
    // 0.02 is taken.
    const bool isDegenerate = derivative.SquareNorm() <= degenerateSquare;
    result.isAPole |= isDegenerate;
    result.value = std::max(result.value, isDegenerate ? tolerance : tolerance / derivative.Norm());
  }
  return result;
}

UVTolerance Compute(int level, const HyxSurface& surface, const HyxSurParam& position, double tolerance) {
  const auto degenerateSquare = [&] { return surface.GetToleranceObject().CoincidenceSquare(); };
  // The earlier levels look at the surface itself, not at its representation, and treat a cylinder
  // like any other curved surface.
  if (level < HyxQelVersionLevel_ComputeUVTolerance_NewRun) {
    if (surface.IsATypeOf(HyxPlaneType)) return {OnPlane(surface, tolerance)};
    return FromParameterDirections(surface, position, tolerance, degenerateSquare());
  }
  const HyxSurface& representation = RepresentationOf(surface);
  if (representation.IsATypeOf(HyxPlaneType)) return {OnPlane(representation, tolerance)};
  if (representation.IsATypeOf(HyxCylinderType)) {
    const bool isCapped = level >= HyxQelVersionLevel_ComputeUVTolerance_Cylinder_MaxTol;
    return {OnCylinder(representation, tolerance, level, isCapped)};
  }
  return FromStretches(representation, position, tolerance, degenerateSquare());
}

// Where the gap between two boxes is looked at, in u or in v. Both values are the middle of the gap, if there is one.
struct Probes {
  double atA, atB;
};

// For A from 0 to 1 and B from 3 to 5 both probes are 2. Where they overlap, as 0 to 4 and 2 to 6,
// the probes are the ends of the overlap, 4 and 2. That happens when the boxes are apart in the
// other direction alone.
Probes ProbesBetween(double lowA, double highA, double lowB, double highB) {
  const auto middle = [](double a, double b) { return Probes{(a + b) / 2, (a + b) / 2}; };
  if (lowB >= highA) return middle(highA, lowB);
  if (lowA >= highB) return middle(lowA, highB);
  if (lowB > lowA) return {highA, lowB};
  return {lowA, highB};
}

}

HyxComputeUVTolerance::HyxComputeUVTolerance(HyxGeoFactory*, HyxSoftwareConfiguration* configuration,
                                             const HyxSurface* surface, const HyxSurParam& position, double tolerance)
    : _configuration(configuration), _surface(surface), _position(position), _tolerance(tolerance) {}

void HyxComputeUVTolerance::SetParameters(const HyxSurface* surface, const HyxSurParam& position) {
  _surface = surface;
  _position = position;
}

void HyxComputeUVTolerance::Run() {
  HyxGetUVTolerance(_configuration.Get(), _surface, _position, _tolerance, _uvTolerance, _isAPole,
                    _isDistorsionTooLarge);
}

void HyxComputeUVTolerance::HyxGetUVTolerance(const HyxSoftwareConfiguration* configuration, const HyxSurface* surface,
                                              const HyxSurParam& position, const double& tolerance, double& uvTolerance,
                                              bool& isAPole, bool& isDistorsionTooLarge) {
  const int level = GetQelLevel(configuration, "HyxComputeUVTolerance::Run");
  // Computed in full before the outputs are written, so they keep their values if the surface is
  // refused.
  const UVTolerance result = Compute(level, HyxRequired(surface), position, tolerance);
  uvTolerance = result.value;
  isAPole = result.isAPole;
  isDistorsionTooLarge = result.isDistorsionTooLarge;
}

HyxComputeUVTolerance* HyxCreateComputeUVTolerance(HyxGeoFactory* factory, HyxSoftwareConfiguration* configuration,
                                                   const HyxSurface* surface, const HyxSurParam& position,
                                                   double tolerance) {
  if (!factory || !surface) HyxQelnull();
  return new HyxComputeUVTolerance(factory, configuration, surface, position, tolerance);
}

bool IsUVIntersectingAt3DTol(const HyxSoftwareConfiguration* configuration, const HyxSurface* surface,
                             const HyxSurLimits& a, const HyxSurLimits& b, double tolerance) {
  // Boxes that meet without any tolerance need neither the surface nor the version level.
  if (a.IsIntersecting(b)) return true;
  if (a.IsEmpty() || b.IsEmpty()) return false;
  const int level = GetQelLevel(configuration, "IsUVIntersectingAt3DTol");
  // The earlier levels know just the exact test above.
  if (level < HyxQelVersionLevel_ComputeUVTolerance_NewRun) return false;

  const HyxSurface& representation = RepresentationOf(HyxRequired(surface));
  if (representation.IsATypeOf(HyxPlaneType)) return a.IsIntersecting(b, OnPlane(representation, tolerance));
  if (representation.IsATypeOf(HyxCylinderType)) {
    const bool isCapped = level >= HyxQelVersionLevel_HomgenizeCuttings_BoundingBoxPerf;
    return a.IsIntersecting(b, OnCylinder(representation, tolerance, level, isCapped));
  }

  double lowUA, lowVA, highUA, highVA, lowUB, lowVB, highUB, highVB;
  a.GetExtremities(lowUA, lowVA, highUA, highVA);
  b.GetExtremities(lowUB, lowVB, highUB, highVB);
  const Probes u = ProbesBetween(lowUA, highUA, lowUB, highUB);
  const Probes v = ProbesBetween(lowVA, highVA, lowVB, highVB);
  double widest = tolerance;
  for (const HyxSurParam& position : {surface->CreateParam(u.atA, v.atA), surface->CreateParam(u.atB, v.atB)}) {
    const UVTolerance here = Compute(level, *surface, position, tolerance);
    // Where the parameters degenerate or stretch too unevenly, one tolerance can't stand for both
    // directions, so the boxes count as intersecting.
    if (here.isAPole || here.isDistorsionTooLarge) return true;
    widest = std::max(widest, here.value);
  }
  // The wider of the two local tolerances decides, and it is at least the tolerance in space, from
  // which widest starts.
  return a.IsIntersecting(b, widest);
}
