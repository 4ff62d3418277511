/*
 * Keeps a pointer to the latest HyxQelDebugUI, which its own destruction clears.
 */
#include "HyxQelDebugUI.h"

HyxQelDebugUI* HyxQelDebugUI::_FirstInstance = nullptr;

HyxQelDebugUI::HyxQelDebugUI() { _FirstInstance = this; }

HyxQelDebugUI::~HyxQelDebugUI() {
  if (_FirstInstance == this) _FirstInstance = nullptr;
}
