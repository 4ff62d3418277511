#pragma once
#include "HyxEvalCommand.h"

// What an evaluation of a curve shall compute. Bits of the mask: 1 point, 2 first, 4 second, 8 third derivative.
class HyxCrvEvalCommand : public HyxEvalCommand<HyxCrvEvalCommand> {
public:
  enum Evaluations { Point, FirstDeriv, SecondDeriv, ThirdDeriv };
  static constexpr int sFlagsForEval[] = {1, 2, 4, 8};

  // that value alone
  static const HyxCrvEvalCommand EvalPoint, EvalFirstDerivative, EvalSecondDerivative, EvalThirdDerivative;
  // from the point on
  static const HyxCrvEvalCommand EvalUpToFirstDerivative, EvalUpToSecondDerivative, EvalUpToThirdDerivative;

  constexpr HyxCrvEvalCommand() : HyxEvalCommand(1) {}                   // the point
  constexpr HyxCrvEvalCommand(int mask) : HyxEvalCommand(mask & 15) {}   // other bits are dropped

  constexpr int IsSetToEvalPoint() const { return IsSetToEval(Point); }
  constexpr int IsSetToEvalFirstDeriv() const { return IsSetToEval(FirstDeriv); }
  constexpr int IsSetToEvalSecondDeriv() const { return IsSetToEval(SecondDeriv); }
  constexpr int IsSetToEvalThirdDeriv() const { return IsSetToEval(ThirdDeriv); }

  constexpr void OrderEvalPoint() { OrderEval(Point); }
  constexpr void OrderEvalFirstDeriv() { OrderEval(FirstDeriv); }
  constexpr void OrderEvalSecondDeriv() { OrderEval(SecondDeriv); }
  constexpr void OrderEvalThirdDeriv() { OrderEval(ThirdDeriv); }
};

inline constexpr HyxCrvEvalCommand HyxCrvEvalCommand::EvalPoint(1);
inline constexpr HyxCrvEvalCommand HyxCrvEvalCommand::EvalFirstDerivative(2);
inline constexpr HyxCrvEvalCommand HyxCrvEvalCommand::EvalSecondDerivative(4);
inline constexpr HyxCrvEvalCommand HyxCrvEvalCommand::EvalThirdDerivative(8);
inline constexpr HyxCrvEvalCommand HyxCrvEvalCommand::EvalUpToFirstDerivative(3);
inline constexpr HyxCrvEvalCommand HyxCrvEvalCommand::EvalUpToSecondDerivative(7);
inline constexpr HyxCrvEvalCommand HyxCrvEvalCommand::EvalUpToThirdDerivative(15);
