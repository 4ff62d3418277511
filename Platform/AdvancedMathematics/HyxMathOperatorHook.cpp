/*
 * Holds the function that makes or deletes the operator hook and toggles the hook through it,
 * while the loaders all answer null.
 */
#include "HyxMathOperatorHook.h"

namespace {

void (*toggleHook)(HyxMathOperatorHook**) = nullptr;

}

void SetCreateOrRemoveDebugAutomaticHyxQelOperatorsCallBacks(void (*toggle)(HyxMathOperatorHook**)) {
  toggleHook = toggle;
}

HyxMathOperatorHook* HyxMathToggleOperatorHook() {
  // Kept between calls, so that the next toggle finds it.
  static HyxMathOperatorHook* hook = nullptr;
  if (toggleHook) toggleHook(&hook);
  return hook;
}

#define HYX_DEFINE_LOADER(name)                                                                                        \
  HyxQelOperator* HyxMathLoad##name(HyxQelStream&, short, short) { return nullptr; }
HYX_SOLVER_OPERATORS(HYX_DEFINE_LOADER)
