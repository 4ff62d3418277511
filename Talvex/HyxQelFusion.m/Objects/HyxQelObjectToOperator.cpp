/*
 * Creates an operator through a function looked up by name and installs it in the tracker, but
 * only if the environment variable is set and the function is found; the destructor withdraws it.
 */
#include "HyxQelObjectToOperator.h"
#include "HyxGetEnv.h"

constinit HyxBridge<HyxQelObjectToOperator> HyxQelObjectToOperator::_Tracker([] { return &Create; });

HyxQelObjectToOperator::~HyxQelObjectToOperator() { _Tracker.Withdraw(this); }

void HyxQelObjectToOperator::Create() {
  typedef HyxQelObjectToOperator* (*Creator)(const char* setting);
  const char* const setting = HyxGetEnv("HyxQelObjectToOperator");
  if (!setting) return;
  const auto address = HyxGetFunctionAddress("HyxQelKbSpecsQuery", "HyxQelObjectToOperator_CREATOR");
  if (const auto create = reinterpret_cast<Creator>(address)) _Tracker.Install(create(setting));
}
