/*
 * Implements curves whose geometry comes from a data object of the application, one in space and
 * one in the (u, v) of a surface. A position is first brought into the first period, as the data
 * knows only the arcs of its own knots. The space curve then asks the data for values directly,
 * while the one on a surface evaluates the equations the data creates. Moves are passed on to the
 * data.
 */
#include "HyxForeignCurvesQel.h"
#include "HyxAdapter.h"
#include "HyxCrvEvalLocal.h"
#include "HyxCurveAsShape.h"
#include "HyxIForeignCurve.h"
#include "HyxIForeignPCurve.h"
#include "HyxMathFunctionX.h"
#include "HyxMovement.h"

HyxForeignCurveQel::HyxForeignCurveQel(HyxQelContainer* container) : HyxForeignAnyCurveQel(container) {
  EmbedInterface<HyxCurveAdapter<HyxIForeignCurve, HyxForeignCurveQel>>(this);
}

HyxForeignCurveQel::HyxForeignCurveQel(HyxQelContainer* container, HyxForeignCurveData* data)
    : HyxForeignCurveQel(container) {
  Define(data);
  // One trial evaluation in the middle of the range, at 5 for limits 0 to 10, makes construction
  // fail if the data gives an invalid point. It needs the data and limits that Define has set.
  CheckPoint(PointAt(GetRange().At(0.5)), HyxRaiseIfInvalid);
}

unsigned char HyxForeignCurveQel::IsConfused(const HyxMathTransformation& move, const HyxCurve* other,
                                             HyxMathTransformation1D* map) const {
  const bool isForeignToo = HyxCheckPointer("Curve", other).IsATypeOf(HyxIForeignCurveType);
  // The data answers first and the general comparison runs only if it says no. For a curve of
  // another kind neither runs, and the map stays untouched.
  return isForeignToo && (GetData().IsConfused(move, other, map) || HyxCurveQel::IsConfused(move, other, map));
}

// The jet must have room for order + 1 vectors: entry 0 is the point and entry i the i-th
// derivative. The command built from the order goes both to the buffer and to Eval, so the two
// agree on what is computed.
void HyxForeignCurveQel::EvalJet(const HyxParamData& position, int order, HyxMathVector* jet) const {
  const HyxCrvEvalCommand ordered = HyxCommandUpTo(order);
  HyxCrvEvalLocal values(ordered);
  GetData().Eval({_arcs.InFirstPeriod(position), GetParamReference()}, ordered, values);
  for (int i = 0; i <= order; ++i) {
    const double* const value = values.GetValue(i);
    jet[i] = {value[0], value[1], value[2]};
  }
}

HyxForeignCurveQel::Equations HyxForeignCurveQel::MakeEquations(int arc) const {
  // They start as null so that TakeEquations gets defined pointers even if the data leaves one
  // unset.
  HyxMathFunctionX *x = nullptr, *y = nullptr, *z = nullptr;
  GetData().CreateLocalEquation(arc, x, y, z);
  return TakeEquations(x, y, z);
}

HyxMathTransformation1D HyxForeignCurveQel::MoveDefinition(const HyxMovement& movement) {
  MoveData([&](HyxForeignCurveData& data) { data.Move3D(movement.GetManager()); });
  return {};
}

HyxForeignPCurveQel::HyxForeignPCurveQel(HyxQelContainer* container) : HyxForeignAnyCurveQel(container) {
  EmbedInterface<HyxPCurveAdapter<HyxIForeignPCurve, HyxForeignPCurveQel>>(this);
}

HyxForeignPCurveQel::HyxForeignPCurveQel(HyxQelContainer* container, HyxForeignPCurveData* data, HyxSurface* surface)
    : HyxForeignPCurveQel(container) {
  // The surface is checked before the data is taken, and held only once Define has accepted the
  // data, so a failure in either leaves no link to the surface.
  CheckSurface(surface);
  Define(data);
  HoldSurface(surface);
}

void HyxForeignPCurveQel::GetEquation(int arc, const HyxMathFunctionX*& u, const HyxMathFunctionX*& v) const {
  // The arc is checked before it becomes part of the key under which the equations are kept.
  _arcs.Get().Check(arc);
  const auto make = [&] {
    HyxMathFunctionX *ofU = nullptr, *ofV = nullptr;
    GetData().CreateLocalEquation(arc, ofU, ofV);
    return TakeEquations(ofU, ofV);
  };
  HandOut(KeepEquations({.isGlobal = false, .u = arc, .isInUV = true}, make), u, v);
}

void HyxForeignPCurveQel::EvalJet(const HyxParamData& position, int order, HyxMathVector* jet) const {
  const HyxParamData inFirstPeriod = _arcs.InFirstPeriod(position);
  const HyxMathFunctionX* functions[2];
  GetEquation(inFirstPeriod.index, functions[0], functions[1]);
  // Four places hold the value and three derivatives, so the order must not exceed 3.
  double u[4], v[4];
  functions[0]->EvalJet(inFirstPeriod.local, order, u);
  functions[1]->EvalJet(inFirstPeriod.local, order, v);
  for (int i = 0; i <= order; ++i) jet[i] = {u[i], v[i], 0};
}

HyxMathTransformation1D HyxForeignPCurveQel::MoveDefinition(const HyxMovement& movement) {
  // The data lives in the parameters of the surface, so it gets the change of (u, v) that the move
  // causes there, not the move in space.
  MoveData([&](HyxForeignPCurveData& data) { data.ApplyTransformation(movement.GetSupport(SurfaceLink).onSurface); });
  return {};
}
