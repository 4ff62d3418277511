/*
 * Each HyxQelDebugUI installs itself in the bridge and withdraws when destroyed; loading depends
 * on HyxQelDebugAvailable.
 */
#include "HyxQelDebugUI.h"
#include "HyxMathDebug.h"

constinit HyxBridge<HyxQelDebugUI> HyxQelDebugUI::_FirstInstance([] {
  return HyxQelDebugAvailable() ? HyxQelDynamic::Load(HyxQelDynamic::DebugUINQel) : nullptr;
});

HyxQelDebugUI::HyxQelDebugUI() { _FirstInstance.Install(this); }
HyxQelDebugUI::~HyxQelDebugUI() { _FirstInstance.Withdraw(this); }
