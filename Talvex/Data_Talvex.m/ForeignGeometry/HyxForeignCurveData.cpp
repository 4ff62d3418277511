/*
 * Evaluates a foreign curve through the equations of the curve object it is attached to. A single
 * position is computed here from the x, y and z functions of its arc, while a range of positions
 * goes to the curve itself. Finding a parameter from a point has no general answer here and raises
 * an error.
 */
#include "HyxForeignCurveData.h"
#include "HyxCrvEvalLocal.h"
#include "HyxCrvParam.h"
#include "HyxCurve.h"
#include "HyxGuards.h"
#include "HyxMathFunctionX.h"
#include "HyxTalvexError.h"

HyxDefineAttribute(HyxForeignCurveData, HyxForeignGeometryData, "InternalQelAttr", 1)

namespace {

// All but GetParam need an attached curve, and this is where its absence is noticed.
const HyxCurve& CurveOf(const HyxForeignCurveData& data) {
  return static_cast<const HyxCurve&>(HyxRequired(data.GetInterface()));
}

[[noreturn]] void RefuseGetParam() {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::InvalidMethodCall, "HyxForeignCurveData::GetParam");
}

}

void HyxForeignCurveData::Eval(const HyxCrvParam& position, const HyxCrvEvalCommand& command,
                               HyxCrvEvalLocal& result) const {
  const int order = command.GetOrder();
  // One row for each coordinate, with room for the value and three derivatives, so the order must
  // not exceed 3.
  double jets[3][4];
  const HyxCurve& curve = CurveOf(*this);
  // The curve stays locked from fetching its functions until the last use of them; just the
  // numbers in the jets leave the lock.
  HyxWhileLocked(curve, [&] {
    const HyxMathFunctionX* coordinates[3];
    curve.GetEquation(position.GetArcNumber(), coordinates[0], coordinates[1], coordinates[2]);
    // The functions belong to one arc, so they take the local parameter and not the global one.
    for (int i = 0; i < 3; ++i) coordinates[i]->EvalJet(position.GetLocalParam(), order, jets[i]);
  });
  result.SetCommand(command);
  // A jet holds all orders up to the highest, but just those ordered are handed on. With the
  // second derivative alone, order is 2 and entries 0 and 1 are skipped.
  for (int i = 0; i <= order; ++i)
    if (command.IsSetToEval(i)) result.SetValue(i, jets[0][i], jets[1][i], jets[2][i]);
}

void HyxForeignCurveData::Eval(const HyxCrvLimits& limits, int count, const HyxCrvEvalCommand& command,
                               HyxCrvEvalResult& result) const {
  CurveOf(*this).Eval(limits, count, command, result);
}

unsigned char HyxForeignCurveData::IsInvariant(const HyxMathTransformation& move, HyxMathTransformation1D* map) const {
  return IsConfused(move, &CurveOf(*this), map);
}

int HyxForeignCurveData::GetParam(const HyxMathPoint&, HyxCrvParam&, const HyxCrvLimits&) const { RefuseGetParam(); }
int HyxForeignCurveData::GetParam(const HyxMathPoint&, HyxCrvParam&) const { RefuseGetParam(); }
