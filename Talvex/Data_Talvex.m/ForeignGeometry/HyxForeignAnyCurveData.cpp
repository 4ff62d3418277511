/*
 * Answers the parameter reference of the attached curve, or one shared single-arc reference as
 * long as no curve is attached.
 */
#include "HyxForeignAnyCurveData.h"
#include "HyxCrvParamReference.h"
#include "HyxCurve.h"

const HyxCrvParamReference* HyxForeignAnyCurveData::GetParamReference() const {
  static const HyxCrvParamRefMonoArc ofNoCurve;
  const auto* const curve = static_cast<const HyxCurve*>(GetInterface());
  return curve ? curve->GetParamReference() : &ofNoCurve;
}
