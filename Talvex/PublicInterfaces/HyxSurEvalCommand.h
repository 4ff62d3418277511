#pragma once
#include "HyxEvalCommand.h"

// Says which values an evaluation of a surface shall compute; those are said to be ordered. In the mask that GetMask
// answers, 1 stands for the point, 2 for the first derivatives, 4 for the normal, 8 for the second derivatives and 16
// for the third. So the derivatives of one order always come together.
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
  static constexpr int sFlagsForEval[] = {1, 2, 2, 4, 8, 8, 8, 16, 16, 16, 16};   // the bit of each of the Evaluations

  // Orders the point alone.
  constexpr HyxSurEvalCommand() : HyxEvalCommand(sFlagsForEval[Point]) {}
  // Takes the mask of a *curve* command, not the one that GetMask answers here: 1 stands for the point, and 2, 4 and 8
  // for the first, second and third derivatives. No bit stands for the normal; order it with OrderEvalNormal.
  constexpr HyxSurEvalCommand(int curveMask)
      : HyxEvalCommand((curveMask & curveBitsUpToFirst) | (curveMask & curveBitsOfSecondAndThird) << 1) {}

  constexpr int IsSetToEvalPoint() const { return IsSetToEval(Point); }
  constexpr int IsSetToEvalFirstDeriv() const { return IsSetToEval(FirstDerivU); }
  constexpr int IsSetToEvalNormal() const { return IsSetToEval(Normal); }
  constexpr int IsSetToEvalSecondDeriv() const { return IsSetToEval(SecondDerivU2); }
  constexpr int IsSetToEvalThirdDeriv() const { return IsSetToEval(ThirdDerivU3); }

  // The highest order of derivative that is ordered; 0 for the point and the normal alone.
  constexpr int GetOrder() const {
    if (IsSetToEvalThirdDeriv()) return 3;
    if (IsSetToEvalSecondDeriv()) return 2;
    return IsSetToEvalFirstDeriv() ? 1 : 0;
  }

  constexpr void OrderEvalPoint() { OrderEval(Point); }
  constexpr void OrderEvalFirstDeriv() { OrderEval(FirstDerivU); }
  constexpr void OrderEvalNormal() { OrderEval(Normal); }
  constexpr void OrderEvalSecondDeriv() { OrderEval(SecondDerivU2); }
  constexpr void OrderEvalThirdDeriv() { OrderEval(ThirdDerivU3); }

private:
  static constexpr int curveBitsUpToFirst = 1 | 2;
  static constexpr int curveBitsOfSecondAndThird = 4 | 8;   // they move up by one, to make room for the normal
};
