#pragma once
#include "HyxEvalCommand.h"
#include <algorithm>
#include <bit>

// Says which values an evaluation of a curve shall compute; those are said to be ordered. In its mask, 1 stands for the
// point, and 2, 4 and 8 for the first, second and third derivative.
class HyxCrvEvalCommand : public HyxEvalCommand<HyxCrvEvalCommand> {
public:
  enum Evaluations { Point, FirstDeriv, SecondDeriv, ThirdDeriv };
  static constexpr int sFlagsForEval[] = {1, 2, 4, 8};   // the bit of each of the Evaluations

  // Commands that order one value alone. Those for a derivative don't order the point.
  static const HyxCrvEvalCommand EvalPoint, EvalFirstDerivative, EvalSecondDerivative, EvalThirdDerivative;
  // Commands that order the point and all derivatives up to the one named.
  static const HyxCrvEvalCommand EvalUpToFirstDerivative, EvalUpToSecondDerivative, EvalUpToThirdDerivative;

  // Orders the point alone.
  constexpr HyxCrvEvalCommand() : HyxEvalCommand(sFlagsForEval[Point]) {}
  // Bits of the mask that stand for no value are dropped.
  constexpr HyxCrvEvalCommand(int mask) : HyxEvalCommand(mask & allBits) {}

  constexpr int IsSetToEvalPoint() const { return IsSetToEval(Point); }
  constexpr int IsSetToEvalFirstDeriv() const { return IsSetToEval(FirstDeriv); }
  constexpr int IsSetToEvalSecondDeriv() const { return IsSetToEval(SecondDeriv); }
  constexpr int IsSetToEvalThirdDeriv() const { return IsSetToEval(ThirdDeriv); }

  // The highest order of derivative that is ordered; 0 for the point alone.
  constexpr int GetOrder() const { return std::max(int(std::bit_width(unsigned(GetMask()))) - 1, 0); }

  constexpr void OrderEvalPoint() { OrderEval(Point); }
  constexpr void OrderEvalFirstDeriv() { OrderEval(FirstDeriv); }
  constexpr void OrderEvalSecondDeriv() { OrderEval(SecondDeriv); }
  constexpr void OrderEvalThirdDeriv() { OrderEval(ThirdDeriv); }

private:
  static constexpr int allBits = 1 | 2 | 4 | 8;
};

inline constexpr HyxCrvEvalCommand HyxCrvEvalCommand::EvalPoint(1);
inline constexpr HyxCrvEvalCommand HyxCrvEvalCommand::EvalFirstDerivative(2);
inline constexpr HyxCrvEvalCommand HyxCrvEvalCommand::EvalSecondDerivative(4);
inline constexpr HyxCrvEvalCommand HyxCrvEvalCommand::EvalThirdDerivative(8);
inline constexpr HyxCrvEvalCommand HyxCrvEvalCommand::EvalUpToFirstDerivative(3);
inline constexpr HyxCrvEvalCommand HyxCrvEvalCommand::EvalUpToSecondDerivative(7);
inline constexpr HyxCrvEvalCommand HyxCrvEvalCommand::EvalUpToThirdDerivative(15);
