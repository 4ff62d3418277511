// The references that convert through the knot vectors of a curve or surface. They ask for those each time: geometry may be defined anew.
#include "HyxCrvParamReference.h"
#include "HyxCurve.h"
#include "HyxKnotVector.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxSurParamReference.h"
#include "HyxSurface.h"

namespace {

// Without knots there is a single arc, where the local parameter is already the global one.
double Global(const HyxKnotVector* knots, const HyxParamData& position) {
  double global = position.local;
  if (knots) knots->ConvertLocalToGlobalParameter(position.local, position.index, global);
  return global;
}

// The starting value, arc 1 with the global parameter as local one, is the answer for geometry
// without knots.
HyxParamData Local(const HyxKnotVector* knots, double global) {
  HyxParamData position{global, 1};
  if (knots) knots->ConvertGlobalToLocalParameter(global, position.local, position.index);
  return position;
}

// So that a range neither begins at the very end of an arc nor ends at the very start of one.
void ConvertEnds(const HyxIQelUnknown& geometry, const HyxKnotVector* knots, double globalLow, HyxParamData& low, double globalHigh, HyxParamData& high,
                 const HyxQelStreamQelImpl* stream = nullptr) {
  low = Local(knots, globalLow);
  high = Local(knots, globalHigh);
  // Ends on one arc need no adjusting, and a stream can forbid it. Without knots both ends are on
  // arc 1, so the code below always has a knot vector.
  if (low.index >= high.index || (stream && !stream->IsCleanAuthorized())) return;

  const double epsilon = geometry.GetToleranceObject().AbsoluteEpsilon();
  const auto startOf = [&](int arc) { return Global(knots, {0, arc}); };   // an arc number is no index of a knot: there are offsets and periods
  // With arcs starting at 0, 10 and 20, a low end just under 10 is found on arc 1 and moves to the
  // start of arc 2.
  if (std::abs(globalLow - startOf(low.index + 1)) < epsilon) low = {0, low.index + 1};
  // The arcs are compared again because the low end may just have moved. If low was just under 10
  // and high is 10, both are now on arc 2, and moving high back would put it before low. Otherwise
  // a high end of 20, found at the start of arc 3, becomes local 20 - 10 = 10 on arc 2.
  if (low.index < high.index && std::abs(high.local) < epsilon) high = {startOf(high.index) - startOf(high.index - 1), high.index - 1};
}

}

// The position must belong to the current knots of the curve, as its arc number is looked up in
// them.
double HyxCrvParamRefToCurve::ComputeGlobalParam(const HyxParamData& position) const { return Global(_curve->GetKnotVector(), position); }
void HyxCrvParamRefToCurve::ComputeLocalPosition(double global, HyxParamData& position) const { position = Local(_curve->GetKnotVector(), global); }

// No stream is given, so ends near a knot are adjusted whatever is being streamed.
void HyxCrvParamRefToCurve::ComputeLocalPositions(double globalLow, HyxParamData& low, double globalHigh, HyxParamData& high) const {
  ConvertEnds(*_curve, _curve->GetKnotVector(), globalLow, low, globalHigh, high);
}

double HyxSurParamRefToSurface::ComputeGlobalParamU(const HyxParamData& u) const { return Global(_surface->GetKnotVectorU(), u); }
double HyxSurParamRefToSurface::ComputeGlobalParamV(const HyxParamData& v) const { return Global(_surface->GetKnotVectorV(), v); }
void HyxSurParamRefToSurface::ComputeLocalPositionU(double global, HyxParamData& u) const { u = Local(_surface->GetKnotVectorU(), global); }
void HyxSurParamRefToSurface::ComputeLocalPositionV(double global, HyxParamData& v) const { v = Local(_surface->GetKnotVectorV(), global); }

// Without a stream the ends are adjusted; with one, its clean authorization decides.
void HyxSurParamRefToSurface::ComputeLocalPositionU(double globalLow, HyxParamData& low, double globalHigh, HyxParamData& high, HyxQelStreamQelImpl* stream) const {
  ConvertEnds(*_surface, _surface->GetKnotVectorU(), globalLow, low, globalHigh, high, stream);
}

void HyxSurParamRefToSurface::ComputeLocalPositionV(double globalLow, HyxParamData& low, double globalHigh, HyxParamData& high, HyxQelStreamQelImpl* stream) const {
  ConvertEnds(*_surface, _surface->GetKnotVectorV(), globalLow, low, globalHigh, high, stream);
}

// Single positions have no range to fit, so a value on a knot stays on the arc that the knot
// vector finds.
void HyxSurParamRefToSurface::ComputeLocalPositions(double globalU, HyxParamData& u, double globalV, HyxParamData& v) const {
  ComputeLocalPositionU(globalU, u);
  ComputeLocalPositionV(globalV, v);
}
