/*
 * Builds the arithmetic on positions from two conversions, local to global and global to local,
 * which the concrete references supply. Sums, differences and barycenters are worked out on global
 * parameters, since local ones of different arcs or patches cannot be compared, and the result is
 * converted back where a position is wanted. The array conversions do the same element by element.
 * The references with a single arc or patch skip the conversions, because there the local
 * parameter is the global one and the index is 1.
 */
#include "HyxCrvParamReference.h"
#include "HyxMathPoint.h"
#include "HyxSurParamReference.h"

// Curves

void HyxCrvParamReference::AddGlobalToLocal(const HyxParamData& position, double increment, HyxParamData& sum) const {
  // The sum may lie on another arc than the position. The position is read before the sum is
  // written, so both may be the same object.
  ComputeLocalPosition(ComputeGlobalParam(position) + increment, sum);
}

// Positive when a lies further along the curve than b, also when they are on different arcs.
double HyxCrvParamReference::SubstractLocalParam(const HyxParamData& a, const HyxParamData& b) const {
  return ComputeGlobalParam(a) - ComputeGlobalParam(b);
}

// With globals 2 and 6, t = 0.25 gives 0.75 * 2 + 0.25 * 6 = 3. t is not clamped, so values
// outside 0 to 1 extrapolate.
void HyxCrvParamReference::ComputeBarycenter(const HyxParamData& a, const HyxParamData& b, double t,
                                             HyxParamData& barycenter) const {
  // The order of the conversions matters, because the arc found for a knot depends on the arc found last.
  const double globalA = ComputeGlobalParam(a);
  const double globalB = ComputeGlobalParam(b);
  ComputeLocalPosition((1 - t) * globalA + t * globalB, barycenter);
}

// The elements are converted in array order, which can decide the arc found for a knot. A count of
// 0 leaves the arrays untouched.
void HyxCrvParamReference::ConvertGlobalToLocal(const double* globals, int count, HyxParamData* locals) const {
  for (int i = 0; i < count; ++i) ComputeLocalPosition(globals[i], locals[i]);
}

void HyxCrvParamReference::ConvertLocalToGlobal(const HyxParamData* locals, int count, double* globals) const {
  for (int i = 0; i < count; ++i) globals[i] = ComputeGlobalParam(locals[i]);
}

// The global 2.5 becomes local 2.5 on arc 1, whatever the range of the curve.
void HyxCrvParamRefMonoArc::ConvertGlobalToLocal(const double* globals, int count, HyxParamData* locals) const {
  for (int i = 0; i < count; ++i) locals[i] = {globals[i], 1};
}

// The index is ignored, since there is only one arc.
void HyxCrvParamRefMonoArc::ConvertLocalToGlobal(const HyxParamData* locals, int count, double* globals) const {
  for (int i = 0; i < count; ++i) globals[i] = locals[i].local;
}

// Surfaces

void HyxSurParamReference::ComputeGlobalParams(const HyxParamData& u, double& globalU, const HyxParamData& v,
                                               double& globalV) const {
  globalU = ComputeGlobalParamU(u);
  globalV = ComputeGlobalParamV(v);
}

// The low end is converted first, and the stream is ignored: nothing is adjusted to a tolerance
// here. HyxSurParamRefToSurface has its own form that does take the stream into account.
void HyxSurParamReference::ComputeLocalPositionU(double globalLow, HyxParamData& low, double globalHigh,
                                                 HyxParamData& high, HyxQelStreamQelImpl*) const {
  ComputeLocalPositionU(globalLow, low);
  ComputeLocalPositionU(globalHigh, high);
}

void HyxSurParamReference::ComputeLocalPositionV(double globalLow, HyxParamData& low, double globalHigh,
                                                 HyxParamData& high, HyxQelStreamQelImpl*) const {
  ComputeLocalPositionV(globalLow, low);
  ComputeLocalPositionV(globalHigh, high);
}

// Goes through the global parameter, so a step may cross into another patch.
void HyxSurParamReference::AddGlobalToLocalU(const HyxParamData& u, double increment, HyxParamData& sum) const {
  ComputeLocalPositionU(ComputeGlobalParamU(u) + increment, sum);
}

void HyxSurParamReference::AddGlobalToLocalV(const HyxParamData& v, double increment, HyxParamData& sum) const {
  ComputeLocalPositionV(ComputeGlobalParamV(v) + increment, sum);
}

double HyxSurParamReference::SubstractLocalParamU(const HyxParamData& a, const HyxParamData& b) const {
  return ComputeGlobalParamU(a) - ComputeGlobalParamU(b);
}
double HyxSurParamReference::SubstractLocalParamV(const HyxParamData& a, const HyxParamData& b) const {
  return ComputeGlobalParamV(a) - ComputeGlobalParamV(b);
}

// x goes to u and y to v. The two output arrays are separate and need room for count elements
// each.
void HyxSurParamReference::ConvertGlobalToLocal(const HyxMathPoint2D* globals, int count, HyxParamData* u,
                                                HyxParamData* v) const {
  for (int i = 0; i < count; ++i) {
    ComputeLocalPositionU(globals[i].x, u[i]);
    ComputeLocalPositionV(globals[i].y, v[i]);
  }
}

void HyxSurParamReference::ConvertLocalToGlobal(const HyxParamData* u, const HyxParamData* v, int count,
                                                HyxMathPoint2D* globals) const {
  for (int i = 0; i < count; ++i) globals[i] = {ComputeGlobalParamU(u[i]), ComputeGlobalParamV(v[i])};
}

// Patch numbers start at 1, so each position gets index 1 in both directions.
void HyxSurParamRefMonoPatch::ConvertGlobalToLocal(const HyxMathPoint2D* globals, int count, HyxParamData* u,
                                                   HyxParamData* v) const {
  for (int i = 0; i < count; ++i) {
    u[i] = {globals[i].x, 1};
    v[i] = {globals[i].y, 1};
  }
}

void HyxSurParamRefMonoPatch::ConvertLocalToGlobal(const HyxParamData* u, const HyxParamData* v, int count,
                                                   HyxMathPoint2D* globals) const {
  for (int i = 0; i < count; ++i) globals[i] = {u[i].local, v[i].local};
}
