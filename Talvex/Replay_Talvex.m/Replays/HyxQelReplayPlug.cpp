/*
 * Passes the steps of a replay on to its operator, and finds the plug that may take them over. The
 * forwarding methods accept a null operator: the checks answer CheckError, the run 0 and the
 * validation false. GetInstalled gets the plug from a library named in the environment; when it is
 * null, the runner of a replay calls the operator directly.
 */
#include "HyxQelReplayPlug.h"
#include "HyxGetEnv.h"
#include "HyxGetFunctionAddress.h"
#include "HyxMathDebug.h"

HyxQelOperator::HyxCheckDiagnostic HyxQelReplayPlug::CheckInputOperator(HyxQelOperator* op, HyxQelOutput& output) {
  return op ? op->CheckInput(output) : HyxQelOperator::CheckError;
}

int HyxQelReplayPlug::RunOperator(HyxQelOperator* op, HyxQelOutput&) { return op ? op->Run() : 0; }

HyxQelOperator::HyxCheckDiagnostic HyxQelReplayPlug::CheckOutputOperator(HyxQelOperator* op, HyxQelOutput& output) {
  return op ? op->CheckOutput(output) : HyxQelOperator::CheckError;
}

bool HyxQelReplayPlug::ValidateOutputOperator(HyxQelOperator* op, HyxQelStream& recorded, HyxQelOutput& output,
                                              int version) {
  return op && op->ValidateOutput(recorded, output, version);
}

const char* HyxQelReplayPlug::GetCurrentScenario(unsigned long long*) { return HyxMathYbo::GetScenarioOr(nullptr); }

HyxQelReplayPlug* HyxQelReplayPlug::GetInstalled() {
  // Looked up once and kept for the rest of the process. A null is kept too, so settings made
  // after the first call have no effect.
  static HyxQelReplayPlug* const plug = GetHyxQelReplayPlug();
  return plug;
}

HyxQelReplayPlug* GetHyxQelReplayPlug() {
  const char* const entry = HyxGetEnv("QelTest_HyxQelReplayPlug");
  const char* const library = HyxGetEnv("QelTest_HyxQelReplayPlugSharedLib");
  if (!entry || !library) return nullptr;
  // The cast can't be checked: the entry must be a function without parameters that returns a
  // HyxQelReplayPlug*.
  const auto make = reinterpret_cast<HyxQelReplayPlug* (*)()>(HyxGetFunctionAddress(library, entry));
  return make ? make() : nullptr;
}

// The caller owns the new object.
HyxQelReplayPlug* GetHyxQelReplayPlugDefault() { return new HyxQelReplayPlug; }
