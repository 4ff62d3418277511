// The references that convert through the knot vectors of a curve or surface. They ask for those each time: geometry
// may be defined anew.
#include "HyxCrvParamReference.h"
#include "HyxCurve.h"
#include "HyxKnotPositions.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxSurParamReference.h"
#include "HyxSurface.h"

namespace {

// Both ends go through HyxLocalEnds as one range, whereas ComputeLocalPosition converts one value
// without regard to any other. The answers are written only after both ends are known.
void ConvertEnds(const HyxIQelUnknown& geometry, const HyxKnotVector* knots, double globalLow, HyxParamData& low,
                 double globalHigh, HyxParamData& high, const HyxQelStreamQelImpl* stream = nullptr) {
  // A missing stream is no ban. Only missing knots, or a stream that does not authorize cleaning,
  // bring the tolerance down to 0.
  const bool staysAsFound = !knots || (stream && !stream->IsCleanAuthorized());
  // The tolerance is taken from the geometry at each call, and only when it will be used.
  const double epsilon = staysAsFound ? 0 : geometry.GetToleranceObject().AbsoluteEpsilon();
  const auto ends = HyxLocalEnds(knots, {globalLow, globalHigh}, epsilon);
  low = ends.low;
  high = ends.high;
}

}

// The knot vector is handed on unchecked, even if it is null, so HyxGlobalParam has to cope with a
// curve without one. The same holds for the surface methods below.
double HyxCrvParamRefToCurve::ComputeGlobalParam(const HyxParamData& position) const {
  return HyxGlobalParam(_curve->GetKnotVector(), position);
}
void HyxCrvParamRefToCurve::ComputeLocalPosition(double global, HyxParamData& position) const {
  position = HyxLocalPosition(_curve->GetKnotVector(), global);
}

void HyxCrvParamRefToCurve::ComputeLocalPositions(double globalLow, HyxParamData& low, double globalHigh,
                                                  HyxParamData& high) const {
  // No stream is passed for a curve, so the tolerance applies whenever the curve has knots.
  ConvertEnds(*_curve, _curve->GetKnotVector(), globalLow, low, globalHigh, high);
}

double HyxSurParamRefToSurface::ComputeGlobalParamU(const HyxParamData& u) const {
  return HyxGlobalParam(_surface->GetKnotVectorU(), u);
}
double HyxSurParamRefToSurface::ComputeGlobalParamV(const HyxParamData& v) const {
  return HyxGlobalParam(_surface->GetKnotVectorV(), v);
}
void HyxSurParamRefToSurface::ComputeLocalPositionU(double global, HyxParamData& u) const {
  u = HyxLocalPosition(_surface->GetKnotVectorU(), global);
}
void HyxSurParamRefToSurface::ComputeLocalPositionV(double global, HyxParamData& v) const {
  v = HyxLocalPosition(_surface->GetKnotVectorV(), global);
}

// The stream matters only for its clean authorization: without that, the ends are converted with
// tolerance 0.
void HyxSurParamRefToSurface::ComputeLocalPositionU(double globalLow, HyxParamData& low, double globalHigh,
                                                    HyxParamData& high, HyxQelStreamQelImpl* stream) const {
  ConvertEnds(*_surface, _surface->GetKnotVectorU(), globalLow, low, globalHigh, high, stream);
}

void HyxSurParamRefToSurface::ComputeLocalPositionV(double globalLow, HyxParamData& low, double globalHigh,
                                                    HyxParamData& high, HyxQelStreamQelImpl* stream) const {
  ConvertEnds(*_surface, _surface->GetKnotVectorV(), globalLow, low, globalHigh, high, stream);
}

void HyxSurParamRefToSurface::ComputeLocalPositions(double globalU, HyxParamData& u, double globalV,
                                                    HyxParamData& v) const {
  // Each direction has its own knot vector, so u and v do not influence each other. These calls
  // take the form for a single position, which is given no tolerance.
  ComputeLocalPositionU(globalU, u);
  ComputeLocalPositionV(globalV, v);
}
