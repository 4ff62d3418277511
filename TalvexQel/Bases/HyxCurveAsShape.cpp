/*
 * Lets a curve be used as a shape. The constructor looks once for a HyxCurveQel behind the curve,
 * and the methods then pass their work to its shape. Where there is none, they go through the
 * curve's interface, use the general way of HyxCurveShape, or give a plain answer such as a scale
 * of 1.
 */
#include "HyxCurveAsShape.h"
#include "HyxCurveQel.h"

namespace {

const HyxCurveShape* ShapeBehind(const HyxCurve& curve) {
  const HyxCurveQel* const object = HyxCurveQel::Behind(curve);
  return object ? &object->GetShape() : nullptr;
}

}

HyxCurveAsShape::HyxCurveAsShape(const HyxCurve& curve) : _curve(&curve), _direct(ShapeBehind(curve)) {}

HyxArcs HyxCurveAsShape::GetArcsThroughInterface() const {
  HyxCrvLimits limits;
  _curve->GetMaxLimits(limits);
  return HyxArcs::Of({limits.GetLowParam(), limits.GetHighParam()}, _curve->GetKnotVector());
}

void HyxCurveAsShape::EvalThroughInterface(const HyxParamData& position, int order, HyxMathVector* jet) const {
  HyxCrvParam param;
  // With knots a position is local to its arc and needs the arc number. Without them CreateParam
  // takes no number, so the index is checked separately.
  if (_curve->GetKnotVector()) _curve->CreateParam(position.local, position.index, param);
  else {
    HyxArcs{}.Check(position.index);
    _curve->CreateParam(position.local, param);
  }
  HyxMathPoint point;
  // Derivatives above the order get null, so the jet needs just order + 1 entries. For order 1,
  // jet[1] is filled and the other two outputs are null.
  const auto output = [&](int i) { return i <= order ? jet + i : nullptr; };
  _curve->Eval(param, HyxCommandUpTo(order), &point, output(1), output(2), output(3));
  jet[0] = point - HyxMathO;
}

void HyxCurveAsShape::AddTransformedToBox(int arc, const HyxRange& local, const HyxMathTransformation& transformation,
                                          HyxMathBox& box) const {
  if (_direct) _direct->AddTransformedToBox(arc, local, transformation, box);
  else HyxCurveShape::AddTransformedToBox(arc, local, transformation, box);
}

double HyxCurveAsShape::FindNearest(const HyxMathPoint& point, const HyxRange& range, double reach) const {
  return _direct ? _direct->FindNearest(point, range, reach) : HyxCurveShape::FindNearest(point, range, reach);
}

double HyxCurveAsShape::GetParamScale() const { return _direct ? _direct->GetParamScale() : 1; }
bool HyxCurveAsShape::IsUnbounded() const { return _direct && _direct->IsUnbounded(); }

void HyxCurveAsShape::ForEachSmoothStretch(int arc, const HyxRange& local, const StretchAction& action) const {
  if (_direct) _direct->ForEachSmoothStretch(arc, local, action);
  else action(*this, local);
}

HyxRange HyxCurveAsShape::RangeToSweep(const HyxRange& limits) const {
  return _direct ? _direct->RangeToSweep(limits) : GetArcs().range;
}

std::vector<double> HyxCurveAsShape::CornersOf(int arc, const HyxRange& local) const {
  std::vector<double> corners;
  ForEachSmoothStretch(arc, local, [&](const HyxCurveShape&, const HyxRange& stretch) {
    // The start of the piece is no corner. Stretches from 0, 4 and 7 in a piece from 0 give 4 and
    // 7.
    if (stretch.low > local.low) corners.push_back(stretch.low);
  });
  return corners;
}
