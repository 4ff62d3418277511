#pragma once
#include "HyxEvalCommand.h"

// What an evaluation of a surface shall compute. Bits of the mask: 1 point, 2 first derivatives, 4 normal, 8 second, 16
// third derivatives.
class HyxSurEvalCommand : public HyxEvalCommand<HyxSurEvalCommand> {
public:
  enum Evaluations {
    Point,
    FirstDerivU,
    FirstDerivV,
    Normal,
    SecondDerivU2,
    SecondDerivUV,
    SecondDerivV2,
    ThirdDerivU3,
    ThirdDerivU2V,
    ThirdDerivUV2,
    ThirdDerivV3
  };
  static constexpr int sFlagsForEval[] = {1, 2, 2, 4, 8, 8, 8, 16, 16, 16, 16};

  constexpr HyxSurEvalCommand() : HyxEvalCommand(1) {}   // the point
  // From the mask of a *curve* command: 1 point, 2 first, 4 second, 8 third derivatives. Only OrderEvalNormal orders
  // the normal.
  constexpr HyxSurEvalCommand(int curveMask) : HyxEvalCommand((curveMask & 3) | (curveMask & 12) << 1) {}

  constexpr int IsSetToEvalPoint() const { return IsSetToEval(Point); }
  constexpr int IsSetToEvalFirstDeriv() const { return IsSetToEval(FirstDerivU); }
  constexpr int IsSetToEvalNormal() const { return IsSetToEval(Normal); }
  constexpr int IsSetToEvalSecondDeriv() const { return IsSetToEval(SecondDerivU2); }
  constexpr int IsSetToEvalThirdDeriv() const { return IsSetToEval(ThirdDerivU3); }

  constexpr void OrderEvalPoint() { OrderEval(Point); }
  constexpr void OrderEvalFirstDeriv() { OrderEval(FirstDerivU); }
  constexpr void OrderEvalNormal() { OrderEval(Normal); }
  constexpr void OrderEvalSecondDeriv() { OrderEval(SecondDerivU2); }
  constexpr void OrderEvalThirdDeriv() { OrderEval(ThirdDerivU3); }
};
