/*
 * Makes the frame of a turning orthonormal without changing its hand.
 */
#include "HyxTurning.h"

HyxTurning::HyxTurning(const HyxMathAxis& frame) : _frame(frame) {
  const HyxMathPlane plane(frame.Origin, frame.Third, frame.First);
  // The sign turns the product to the side of the given second direction, so a left-handed frame
  // stays left-handed.
  const HyxMathVector second = std::copysign(1.0, (plane.U ^ plane.V) * frame.Second) * (plane.U ^ plane.V);
  _frame.Third = plane.U;
  _frame.First = plane.V;
  if ((second - frame.Second).Norm() > HyxTolerance::RelativeEpsilon()) _frame.Second = second;
  _hand = HandOf(_frame);
}
