#include "HyxBissectorSide.h"
#include "HyxCrvEvalCommand.h"
#include "HyxCrvParam.h"
#include "HyxMathNormal.h"
#include "HyxPCurve.h"
#include "HyxSurEvalLocal.h"
#include "HyxSurLimits.h"
#include "HyxSurface.h"

namespace {

// The share of the way to the middle of the surface that is gone from a place that has no normal.
constexpr double aside = 1e-6;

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

}

HyxBissectorSide::HyxBissectorSide(const HyxPCurve& curve) : _curve(curve), _surface(*curve.GetSurface()) {
  _surface.GetLimits().GetMiddle(_middle.x, _middle.y);
}

HyxBissectorSide::Jet HyxBissectorSide::Eval(double param, int order) const {
  HyxSurParam position;
  HyxMathVector2D first, second;
  _curve.Eval(_curve.CreateParam(param), HyxCrvEvalCommand((2 << order) - 1), &position, &first, &second);

  Jet jet;
  HyxMathVector surface[10], normal[6];
  EvalSurface(_surface, position, order + 1, surface);
  FollowCurve(surface, first, second, order, jet.point);
  if (!HyxMathNormal::EvalJet(surface, order, normal)) {
    const HyxMathPoint2D here = position.GetParams();
    const HyxMathPoint2D beside = here + aside * (_middle - here);
    EvalSurface(_surface, _surface.CreateParam(beside.x, beside.y), order + 1, surface);
    HyxMathNormal::EvalJet(surface, order, normal);
  }
  FollowCurve(normal, first, second, order, jet.normal);
  return jet;
}
