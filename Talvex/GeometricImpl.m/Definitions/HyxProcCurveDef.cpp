/*
 * Defines curves that are computed from a base curve, with the linear transformation of a curve as
 * the concrete case. Evaluation runs on the base curve and its results are then transformed;
 * second and third derivatives can also be had as a difference quotient over Eval. The base curve
 * has to be set before either is used, and the streaming methods here handle the transformation
 * alone.
 */
#include "HyxProcCurveDef.h"
#include "HyxCrvEvalCommand.h"
#include "HyxCrvLimits.h"
#include "HyxCurve.h"
#include "HyxGuards.h"
#include "HyxMathCombinationX.h"
#include "HyxQelStreamImpl.h"
#include "HyxQelVersionLevel.h"
#include "HyxSoftwareConfiguration.h"
#include "HyxTolerance.h"

namespace {

// The step of a one-sided difference, in the parameter of a curve. At newer software levels it grows with the scale.
constexpr double differenceStep = 1e-4;

}

HyxProcCurveDef& HyxProcCurveDef::operator=(const HyxProcCurveDef& other) {
  // The qualified name bypasses any override of SetCurve, so assignment does the plain work of
  // this class alone.
  HyxProcCurveDef::SetCurve(other._curve);
  HyxQelDefCurve::operator=(other);
  return *this;
}

// Order 2 is the quotient of first derivatives and order 3 that of second ones; lower must hold
// the derivative one order down at position. Other orders leave result untouched.
void HyxProcCurveDef::EvalHighOrderDeriv(int order, const HyxCrvParam& position, HyxMathVector* lower,
                                         HyxMathVector* result) const {
  const HyxCurve& base = HyxRequired(_curve);
  if (order != 2 && order != 3) return;
  HyxCrvLimits maxLimits;
  base.GetMaxLimits(maxLimits);

  double step = differenceStep;
  if (HyxMathDirtyQelLevel() >= HyxQelVersionLevel_Sweep_Security_Era58) step *= base.GetToleranceObject().Scale();
  const double t = position.GetParam();
  HyxCrvParam beside(t + step, position);
  if (!maxLimits.IsContaining(beside)) {
    // Past the end of the curve the step is taken backwards. The negative step also divides the
    // difference, which keeps the sign right: for a step of 0.0001 at t = 1 it is (f(0.9999) -
    // f(1)) / -0.0001.
    step = -step;
    beside.SetParam(t + step);
  }

  HyxMathVector there;
  if (order == 2) Eval(beside, HyxCrvEvalCommand::EvalFirstDerivative, nullptr, &there, nullptr, nullptr);
  else Eval(beside, HyxCrvEvalCommand::EvalSecondDerivative, nullptr, nullptr, &there, nullptr);
  HyxRequired(result) = (there - HyxRequired(lower)) / step;
}

void HyxProcLinearTransfoDef::Stream(HyxQelStream& stream) {
  const HyxDumpComment comment(stream, "HyxProcLinearTransfoDef");
  stream.WriteTransformation(_transformation);
}

void HyxProcLinearTransfoDef::UnStream(HyxQelStream& stream) {
  const HyxDumpComment comment(stream, "HyxProcLinearTransfoDef");
  stream.ReadTransformation(_transformation);
}

void HyxProcLinearTransfoDef::ForEachValue(const ValueAction& action) const {
  double coefficients[12];
  _transformation.GetCoef(coefficients);
  action("Transformation", coefficients);
}

void HyxProcLinearTransfoDef::CreateLocalEquation(int arc, HyxMathFunctionX*& x, HyxMathFunctionX*& y,
                                                  HyxMathFunctionX*& z) const {
  x = nullptr;
  y = nullptr;
  z = nullptr;
  const HyxCurve& base = HyxRequired(GetCurve());
  std::unique_ptr<HyxMathFunctionX> moved[3];
  HyxWhileLocked(base, [&] {
    const HyxMathFunctionX* coordinates[3] = {};
    base.GetEquation(arc, coordinates[0], coordinates[1], coordinates[2]);
    for (int i = 0; i < 3; ++i)
      moved[i].reset(CreateCombination(3, coordinates, _transformation.Matrix.a[i], _transformation.Vector[i]));
  });
  // Ownership passes to the caller once all three functions exist. After a failure the results are
  // still null, and the unique_ptrs free what was made.
  x = moved[0].release();
  y = moved[1].release();
  z = moved[2].release();
}

void HyxProcLinearTransfoDef::Eval(const HyxCrvParam& position, const HyxCrvEvalCommand& command, HyxMathPoint* point,
                                   HyxMathVector* first, HyxMathVector* second, HyxMathVector* third) const {
  HyxMathPoint onBase;
  HyxMathVector derivatives[3];
  HyxRequired(GetCurve()).Eval(position, command, &onBase, &derivatives[0], &derivatives[1], &derivatives[2]);
  if (point && command.IsSetToEvalPoint()) *point = _transformation * onBase;
  // A derivative takes no part in the translation, so it has to go through the product for vectors
  // and not the one for points.
  if (first && command.IsSetToEvalFirstDeriv()) *first = _transformation * derivatives[0];
  if (second && command.IsSetToEvalSecondDeriv()) *second = _transformation * derivatives[1];
  if (third && command.IsSetToEvalThirdDeriv()) *third = _transformation * derivatives[2];
}

void HyxProcLinearTransfoDef::ApplyTransformation(const HyxMathTransformation& move) {
  HyxMathTransformation back;
  move.Inverse(back);
  // Fits a base curve that undergoes the same move: move * T * back applied to move * base gives
  // move * T * base. A shift by (1, 0, 0) under a quarter turn about z becomes a shift by (0, 1,
  // 0).
  _transformation = move * _transformation * back;
  NoteChange();
}
