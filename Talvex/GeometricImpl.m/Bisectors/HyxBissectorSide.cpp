#include "HyxBissectorSide.h"
#include "HyxCrvEvalCommand.h"
#include "HyxCrvParam.h"
#include "HyxKnotVector.h"
#include "HyxMathNormal.h"
#include "HyxPCurve.h"
#include "HyxSurEvalLocal.h"
#include "HyxSurLimits.h"
#include "HyxSurface.h"
#include "HyxTolerance.h"

namespace {

// The share of the way to the middle of the patch that is gone from a place without a normal. Nearer to a side that has
// all but collapsed, the normal still swings round.
constexpr double awayFromPole = 1e-3;
// In a patch that is a smaller share of the whole surface, rounding spoils the derivatives of the normal. They are then
// taken in the next patch, that share of the way to the middle of the surface.
constexpr double smallestPatch = 1e-5, awayFromSmallPatch = 1e-4;

bool IsSmallPatch(const HyxKnotVector* vector, int number) {
  if (!vector) return false;
  const std::span<const double> knots = vector->Knots();
  const int end = std::clamp(number + vector->GetIndexOffset(), 1, static_cast<int>(knots.size()) - 1);
  return knots[end] - knots[end - 1] < smallestPatch * (knots.back() - knots.front());
}

// The point of the surface and all its derivatives up to the order, as HyxMathFunctionXY::EvalJet orders them.
void EvalSurface(const HyxSurface& surface, const HyxSurParam& position, int order, HyxMathVector (&jet)[10]) {
  HyxSurEvalLocal local;
  surface.EvalLocal(position, HyxSurEvalCommand((2 << order) - 1), local);
  const auto valueAt = [&](int index) {
    const double* const value = local.GetValue(index);
    return HyxMathVector(value[0], value[1], value[2]);
  };
  // A result holds the normal among these, behind the first derivatives.
  for (int i = 0; i < HyxSurEvalCommand::Normal; ++i) jet[i] = valueAt(i);
  for (int i = HyxSurEvalCommand::SecondDerivU2; i <= HyxSurEvalCommand::ThirdDerivV3; ++i) jet[i - 1] = valueAt(i);
}

// The chain rule: what f(u, v) and its derivatives become along a curve in (u, v).
void FollowCurve(const HyxMathVector* f, const HyxMathVector2D& first, const HyxMathVector2D& second, int order,
                 HyxMathVector (&result)[3]) {
  result[0] = f[0];
  if (order >= 1) result[1] = first.x * f[1] + first.y * f[2];
  if (order >= 2)
    result[2] = first.x * first.x * f[3] + 2 * first.x * first.y * f[4] + first.y * first.y * f[5] + second.x * f[1] +
                second.y * f[2];
}

// The normals at `back` from the place where they have these derivatives.
void MoveBack(const HyxMathVector2D& back, HyxMathVector (&normal)[6]) {
  const auto& [x, y] = back;
  auto& [n, nu, nv, nuu, nuv, nvv] = normal;
  n += x * nu + y * nv + x * x / 2 * nuu + x * y * nuv + y * y / 2 * nvv;
  nu += x * nuu + y * nuv;
  nv += x * nuv + y * nvv;
}

}

HyxBissectorSide::HyxBissectorSide(const HyxPCurve& curve) : _curve(curve), _surface(*curve.GetSurface()) {
  const HyxSurLimits limits = _surface.GetLimits();
  limits.GetMiddle(_middle.x, _middle.y);
  HyxMathPoint2D low, high;
  limits.GetExtremities(low.x, low.y, high.x, high.y);
  const double resolution = _surface.GetToleranceObject().Resolution();
  _leastSpeed = {resolution / (high.x - low.x), resolution / (high.y - low.y)};
}

HyxBissectorSide::Jet HyxBissectorSide::Eval(double param, int order) const {
  HyxSurParam position;
  HyxMathVector2D first, second;
  _curve.Eval(_curve.CreateParam(param), HyxCrvEvalCommand((2 << order) - 1), &position, &first, &second);

  Jet jet;
  HyxMathVector surface[10], normal[6];
  EvalSurface(_surface, position, order + 1, surface);
  FollowCurve(surface, first, second, order, jet.point);
  const bool hasNormal = !IsCollapsed(surface) && HyxMathNormal::EvalJet(surface, order, normal);
  if (!hasNormal || (order > 0 && IsInSmallPatch(position))) {
    const HyxMathVector own = normal[0];
    const HyxMathVector2D back = -GetWayAside(position);
    const HyxMathPoint2D beside = position.GetParams() - back;
    EvalSurface(_surface, _surface.CreateParam(beside.x, beside.y), 3, surface);
    HyxMathNormal::EvalJet(surface, 2, normal);
    MoveBack(back, normal);
    if (hasNormal) normal[0] = own;
  }
  FollowCurve(normal, first, second, order, jet.normal);
  return jet;
}

// At a pole, and where a side has all but collapsed, the surface is shorter than the resolution in one direction.
bool HyxBissectorSide::IsCollapsed(const HyxMathVector (&surface)[10]) const {
  return surface[1].Norm() < _leastSpeed.x || surface[2].Norm() < _leastSpeed.y;
}

bool HyxBissectorSide::IsInSmallPatch(const HyxSurParam& position) const {
  return IsSmallPatch(_surface.GetKnotVectorU(), position.GetPatchNumberU()) ||
         IsSmallPatch(_surface.GetKnotVectorV(), position.GetPatchNumberV());
}

// A long surface may end in a narrow tip, which has patches of its own.
HyxMathVector2D HyxBissectorSide::GetWayAside(const HyxSurParam& position) const {
  const HyxMathPoint2D here = position.GetParams();
  if (IsInSmallPatch(position)) return awayFromSmallPatch * (_middle - here);
  HyxMathPoint2D middle = _middle;
  const HyxSurLimits patch = _surface.GetInternalLimits(position.GetPatchNumberU(), position.GetPatchNumberV());
  if (!patch.IsEmpty()) patch.GetMiddle(middle.x, middle.y);
  return awayFromPole * (middle - here);
}

// With the speed v and the acceleration a, the way is v t + a t^2 / 2. At a cusp there is no speed.
double HyxBissectorSide::GetParamOfResolution(const HyxCurve& curve, double param) {
  const HyxTolerance& tolerance = curve.GetToleranceObject();
  HyxMathVector first, second;
  curve.Eval(curve.CreateParam(param), HyxCrvEvalCommand::EvalUpToSecondDerivative, nullptr, &first, &second);
  const double speed = first.Norm();
  const double atEnd = std::sqrt(speed * speed + 2 * second.Norm() * tolerance.Resolution());
  return speed + atEnd > tolerance.NullVectorLength() ? 2 * tolerance.Resolution() / (speed + atEnd)
                                                      : tolerance.Resolution();
}

double HyxBissectorSide::GetParamOfResolution(double param) const { return GetParamOfResolution(_curve, param); }
