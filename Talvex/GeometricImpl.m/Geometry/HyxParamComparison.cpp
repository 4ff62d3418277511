/*
 * Decides whether two positions on curves or surfaces count as the same. The point comparisons
 * turn plain numbers into parameters where needed and all end in GiveOnePoint, which measures the
 * distance in space. The other tests evaluate no point here: they compare parameters directly, or
 * hand limits over to HyxSurLimits with an epsilon or a tolerance. Nothing is kept between calls.
 */
#include "HyxParamComparison.h"
#include "HyxCrvParam.h"
#include "HyxCurve.h"
#include "HyxGeoFactory.h"
#include "HyxQelOutput.h"
#include "HyxSurLimits.h"
#include "HyxSurface.h"
#include "HyxTolerance.h"

namespace {

template <class Geometry, class Position>
unsigned char GiveOnePoint(const Geometry* first, const Geometry* second, const Position& onFirst,
                           const Position& onSecond, const double* tolerance, HyxQelOutput* trace) {
  const HyxGeoFactory* const factory = HyxRequired(first).GetContainer(1, HyxQelExplicit);
  // The same parameter on the same geometry needs no evaluation, so this answer uses neither the
  // tolerance nor the trace.
  if (first == second && onFirst == onSecond) return 1;
  const HyxMathPoint point = first->EvalPoint(onFirst);
  const double squareDistance = point.SquareDistanceTo(HyxRequired(second).EvalPoint(onSecond));
  HyxRequired(trace) << "3D Distance between 2 Params : " << std::sqrt(squareDistance) << std::endl;
  const double reach = tolerance ? *tolerance : factory->GetResolution(HyxResolutionC0);
  // Compares squares, and strictly: with a reach of 0.5, a distance of 0.25 gives 0.0625 < 0.25
  // and so 1, but a distance of exactly 0.5 gives 0. With a reach of 0, only the shortcut above
  // can answer 1.
  return squareDistance < reach * reach;
}

}

unsigned char CompareCrvParams(const HyxCurve* first, const HyxCurve* second, const HyxCrvParam& onFirst,
                               const HyxCrvParam& onSecond, const double* tolerance, HyxQelOutput* trace) {
  return GiveOnePoint(first, second, onFirst, onSecond, tolerance, trace);
}

unsigned char CompareCrvParams(const HyxCurve* first, const HyxCurve* second, double onFirst, double onSecond,
                               const double* tolerance, HyxQelOutput* trace) {
  return GiveOnePoint(first, second, HyxRequired(first).CreateParam(onFirst), HyxRequired(second).CreateParam(onSecond),
                      tolerance, trace);
}

unsigned char CompareSurParams(const HyxSurface* first, const HyxSurface* second, const HyxSurParam& onFirst,
                               const HyxSurParam& onSecond, const double* tolerance, HyxQelOutput* trace) {
  return GiveOnePoint(first, second, onFirst, onSecond, tolerance, trace);
}

unsigned char CompareSurParams(const HyxSurface* first, const HyxSurface* second, double u1, double v1, double u2,
                               double v2, const double* tolerance, HyxQelOutput* trace) {
  return GiveOnePoint(first, second, HyxRequired(first).CreateParam(u1, v1), HyxRequired(second).CreateParam(u2, v2),
                      tolerance, trace);
}

int IsEqualForCrvParam(const HyxCrvParam* a, const HyxCrvParam* b, const HyxCurve* curve,
                       const HyxTolerance* tolerance) {
  // Parameters on different arcs are never equal here, even where both name the knot that the arcs
  // share.
  if (HyxRequired(a).GetArcNumber() != HyxRequired(b).GetArcNumber()) return 0;
  if (a->GetLocalParam() == b->GetLocalParam()) return 1;
  // The curve is needed only here, when the local parameters differ and the caller gave no
  // tolerance.
  const double epsilon = (tolerance ? *tolerance : HyxRequired(curve).GetToleranceObject()).AbsoluteEpsilon();
  return std::abs(a->GetParam() - b->GetParam()) < epsilon;
}

int IsEqualUOrVForSurLimits(int direction, const HyxSurLimits& a, const HyxSurLimits& b, const HyxSurface* surface) {
  const double epsilon = HyxRequired(surface).GetToleranceObject().ParametricEpsilon();
  // Each value other than HyxSurLimitsInU is taken as V.
  return direction == HyxSurLimitsInU ? a.IsEqualU(b, epsilon) : a.IsEqualV(b, epsilon);
}

int IsEqualUForSurLimits(const HyxSurLimits& a, const HyxSurLimits& b, const HyxSurface* surface) {
  return IsEqualUOrVForSurLimits(HyxSurLimitsInU, a, b, surface);
}

int IsEqualVForSurLimits(const HyxSurLimits& a, const HyxSurLimits& b, const HyxSurface* surface) {
  return IsEqualUOrVForSurLimits(HyxSurLimitsInV, a, b, surface);
}

int IsContainingForSurLimits(const HyxSurLimits& container, const HyxSurLimits& contained, const HyxSurface* surface,
                             HyxMathTransformation2D& map, double periodU, double periodV, double tolerance) {
  // The surface is only checked for null. Tolerance and periods come from the caller, and map is
  // passed on by reference, so the call below can change it.
  if (!surface) HyxQelnull();
  return container.IsContaining(contained, map, periodU, periodV, tolerance);
}
