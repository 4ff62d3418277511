#pragma once
#include "HyxCrvEvalCommand.h"
#include "HyxEvalLocal.h"

// The point and the derivatives of a curve at one position. The getter and the setter of a value that the command
// doesn't order raise a HyxTalvexInputError (see HyxRaiseNotOrdered). GetPoint and SetCommand stand in HyxEvalLocal.
class HyxCrvEvalLocal : public HyxEvalLocal<HyxCrvEvalLocal, HyxCrvEvalCommand> {
public:
  HyxCrvEvalLocal() : HyxEvalLocal(0) {}   // nothing is ordered
  HyxCrvEvalLocal(const HyxCrvEvalCommand& command) : HyxEvalLocal(command) {}

  HyxMathVector GetFirstDeriv() const { return Get(HyxCrvEvalCommand::FirstDeriv, "GetFirstDeriv"); }
  HyxMathVector GetSecondDeriv() const { return Get(HyxCrvEvalCommand::SecondDeriv, "GetSecondDeriv"); }
  HyxMathVector GetThirdDeriv() const { return Get(HyxCrvEvalCommand::ThirdDeriv, "GetThirdDeriv"); }

  void SetFirstDeriv(const HyxMathVector& v) { Set(HyxCrvEvalCommand::FirstDeriv, "EvalFirstDeriv", v); }
  void SetSecondDeriv(const HyxMathVector& v) { Set(HyxCrvEvalCommand::SecondDeriv, "EvalSecondDeriv", v); }
  void SetThirdDeriv(const HyxMathVector& v) { Set(HyxCrvEvalCommand::ThirdDeriv, "EvalThirdDeriv", v); }

  using HyxEvalLocal::SetValue;
  // Sets a value whether it is ordered or not. The index is one of HyxCrvEvalCommand::Evaluations, and is not checked.
  void SetValue(int index, double x, double y, double z) { Store(index, {x, y, z}); }

private:
  friend HyxEvalLocal;
  static constexpr const char* className = "HyxCrvEvalLocal";
};
