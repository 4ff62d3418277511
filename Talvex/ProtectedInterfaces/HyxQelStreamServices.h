#pragma once
#include "HyxQelDebug.h"

// Whether saves of the process write only what has changed (HyxQelDebug::IsIncrementalStreamActivated). It can't be
// switched off again.
class HyxQelStreamServices {
public:
  static bool GetActivateQelIncrementalStream() { return HyxQelDebug::IsIncrementalStreamActivated() == 1; }
  static void SetActivateQelIncrementalStream() { HyxQelDebug::SetIncrementalStreamActivated(); }
};
