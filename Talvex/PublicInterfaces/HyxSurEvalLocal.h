/*
 * Carries the values of one surface evaluation, with the command that says which of them count.
 * Each accessor hands the base an Evaluations index and a name for the value, and keeps no data
 * itself. The order of use is to give the command first, by the constructor or SetCommand, then to
 * set values, then to read them.
 */
#pragma once
#include "HyxEvalLocal.h"
#include "HyxSurEvalCommand.h"

// The point, the derivatives and the normal of a surface at one position. The getter and the setter of a value that the
// command doesn't order raise a HyxTalvexInputError (see HyxRaiseNotOrdered). GetPoint and SetCommand stand in
// HyxEvalLocal.
class HyxSurEvalLocal : public HyxEvalLocal<HyxSurEvalLocal, HyxSurEvalCommand> {
public:
  // Passes 0 because a default HyxSurEvalCommand would order the point.
  HyxSurEvalLocal() : HyxEvalLocal(0) {}   // nothing is ordered
  // A number given here becomes a command by the curve mask: 4 orders the second derivatives (bit
  // 8), not the normal.
  HyxSurEvalLocal(const HyxSurEvalCommand& command) : HyxEvalLocal(command) {}

  // Both first derivatives share bit 2, so a command orders the two or neither.
  HyxMathVector GetFirstDerivU() const { return Get(HyxSurEvalCommand::FirstDerivU, "GetFirstDerivU"); }
  HyxMathVector GetFirstDerivV() const { return Get(HyxSurEvalCommand::FirstDerivV, "GetFirstDerivV"); }
  // The normal has its own bit, 4, so ordering the first derivatives doesn't make it readable.
  HyxMathVector GetNormal() const { return Get(HyxSurEvalCommand::Normal, "GetNormal"); }
  HyxMathVector GetSecondDerivU2() const { return Get(HyxSurEvalCommand::SecondDerivU2, "GetSecondDerivU2"); }
  HyxMathVector GetSecondDerivUV() const { return Get(HyxSurEvalCommand::SecondDerivUV, "GetSecondDerivUV"); }
  HyxMathVector GetSecondDerivV2() const { return Get(HyxSurEvalCommand::SecondDerivV2, "GetSecondDerivV2"); }
  // Third derivatives can be ordered without the lower ones, so a GetOrder of 3 doesn't promise
  // that GetFirstDerivU works.
  HyxMathVector GetThirdDerivU3() const { return Get(HyxSurEvalCommand::ThirdDerivU3, "GetThirdDerivU3"); }
  HyxMathVector GetThirdDerivU2V() const { return Get(HyxSurEvalCommand::ThirdDerivU2V, "GetThirdDerivU2V"); }
  HyxMathVector GetThirdDerivUV2() const { return Get(HyxSurEvalCommand::ThirdDerivUV2, "GetThirdDerivUV2"); }
  HyxMathVector GetThirdDerivV3() const { return Get(HyxSurEvalCommand::ThirdDerivV3, "GetThirdDerivV3"); }

  void SetFirstDerivU(const HyxMathVector& v) { Set(HyxSurEvalCommand::FirstDerivU, "EvalFirstDerivU", v); }
  void SetFirstDerivV(const HyxMathVector& v) { Set(HyxSurEvalCommand::FirstDerivV, "SetFirstDerivV", v); }
  void SetNormal(const HyxMathVector& v) { Set(HyxSurEvalCommand::Normal, "EvalNormal", v); }
  void SetSecondDerivU2(const HyxMathVector& v) { Set(HyxSurEvalCommand::SecondDerivU2, "SetSecondDerivU2", v); }
  void SetSecondDerivUV(const HyxMathVector& v) { Set(HyxSurEvalCommand::SecondDerivUV, "SetSecondDerivUV", v); }
  void SetSecondDerivV2(const HyxMathVector& v) { Set(HyxSurEvalCommand::SecondDerivV2, "SetSecondDerivV2", v); }
  void SetThirdDerivU3(const HyxMathVector& v) { Set(HyxSurEvalCommand::ThirdDerivU3, "SetThirdDerivU3", v); }
  void SetThirdDerivU2V(const HyxMathVector& v) { Set(HyxSurEvalCommand::ThirdDerivU2V, "SetThirdDerivU2V", v); }
  void SetThirdDerivUV2(const HyxMathVector& v) { Set(HyxSurEvalCommand::ThirdDerivUV2, "SetThirdDerivUV2", v); }
  void SetThirdDerivV3(const HyxMathVector& v) { Set(HyxSurEvalCommand::ThirdDerivV3, "SetThirdDerivV3", v); }

private:
  // Names the base class itself, which could not reach the private className otherwise.
  friend HyxEvalLocal;
  static constexpr const char* className = "HyxSurEvalLocal";
};
