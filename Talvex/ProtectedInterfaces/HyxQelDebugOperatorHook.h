#pragma once
#include "HyxMathOperatorHook.h"

// Lets the library of advanced mathematics run its solvers as operators, which are measured and recorded like others.
class HyxQelDebugOperatorHook : public HyxMathOperatorHook {
public:
  HyxQelOperator* CreateOperator(HyxMathOperatorCallback*, int owns) override;
  void DeleteOperator(HyxQelOperator*) override;
  int RunOperator(HyxQelOperator*) override;
  const char* GetKeepName() override;

  // Deletes the hook, or makes it when it is null. The start of the library hands this function in.
  static void Toggle(HyxMathOperatorHook** hook);
};
