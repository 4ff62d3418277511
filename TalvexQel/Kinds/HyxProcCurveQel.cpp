#include "HyxProcCurveQel.h"
#include "HyxAdapter.h"
#include "HyxCrvEvalCommand.h"
#include "HyxInputChecks.h"
#include "HyxMathFunctionX.h"

namespace {

using Adapter = HyxProcCurveAdapter<HyxProcCurve, HyxProcCurveQel>;

}

HyxProcCurveQel::HyxProcCurveQel(HyxQelContainer* container) : HyxDefinedQel(container) { EmbedInterface<Adapter>(this); }

HyxProcCurveQel::HyxProcCurveQel(HyxQelContainer* container, HyxProcCurveDef* definition) : HyxDefinedQel(container, definition) {
  CheckSupport("Curve", HyxCheckPointer("Definition", definition).GetCurve());
  HyxCurve& base = *definition->GetCurve();
  HyxRange range;
  base.GetLimits().GetExtremities(range.low, range.high);
  HyxMathPoint middle;   // its ends may be those of the model
  HyxMathVector unused[3];
  definition->Eval(base.CreateParam(range.At(0.5)), HyxCrvEvalCommand::EvalPoint, &middle, unused, unused + 1, unused + 2);
  CheckPoint(middle, 1);

  InitLimits(range);
  EmbedInterface<Adapter>(this);
  SetLink(_base, &base);
}

void HyxProcCurveQel::EvalJet(const HyxParamData& position, int order, HyxMathVector* jet) const {
  HyxMathPoint point;
  HyxCurveJet values;
  Defined().Eval({position, GetCurve()->GetParamReference()}, (2 << order) - 1, &point, values + 1, values + 2, values + 3);
  values[0] = point - HyxMathO;
  std::copy_n(values, order + 1, jet);
}

HyxProcCurveQel::Equations HyxProcCurveQel::MakeEquations(int arc) const {
  HyxMathFunctionX *x = nullptr, *y = nullptr, *z = nullptr;
  Defined().CreateLocalEquation(arc, x, y, z);
  return TakeEquations(x, y, z);
}

void HyxProcCurveQel::DumpValues(HyxQelOutput& output) const {
  HyxDumpValue(output, "Definition", int(Defined().GetType()));
  if (const auto* const linear = dynamic_cast<const HyxProcLinearTransfoDef*>(&Defined())) {
    HyxMathTransformation transformation;
    linear->GetTransfo(transformation);
    double coefficients[12];
    transformation.GetCoef(coefficients);
    HyxDumpValues(output, "Transformation", coefficients);
  }
}

const HyxCurveAsShape& HyxProcCurveQel::BaseShape() const {
  const HyxCurve& base = *GetCurve();
  return _baseShape ? *_baseShape : _baseShape.emplace(base);
}
