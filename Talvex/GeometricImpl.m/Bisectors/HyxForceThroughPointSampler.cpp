/*
 * Evaluates a ruling as a curve point and a second point at a fixed length from it, on the line
 * through `_point`.
 */
#include "HyxForceThroughPointSampler.h"
#include "HyxCrvEvalCommand.h"
#include "HyxCrvParam.h"
#include "HyxDerivNormedVector.h"
#include "HyxPCurve.h"

HyxBissectorSection::Ruling HyxForceThroughPointSampler::EvalRuling(double t, int order) {
  HyxMathPoint point;
  HyxMathVector first, second;
  _curve.Eval(_curve.CreateParam(t), HyxCrvEvalCommand::EvalUpToSecondDerivative, &point, &first, &second);

  // `_point` is fixed, so the derivatives of this vector are those of the curve.
  const HyxMathVector fromPoint = point - _point;
  HyxMathVector direction[] = {HyxMathDirection(fromPoint), {}, {}};
  HyxDerivNormedVector(fromPoint, first, direction[1]);
  HyxSecondDerivNormedVector(fromPoint, first, second, direction[2]);
  Ruling ruling{{point - HyxMathO, first, second}, {}};
  // At a distance of 3 from `_point`, a length of 2 puts the end at 5 and a length of -2 at 1.
  for (int i = 0; i <= order; ++i) ruling.end[i] = ruling.start[i] + _length * direction[i];
  return ruling;
}
