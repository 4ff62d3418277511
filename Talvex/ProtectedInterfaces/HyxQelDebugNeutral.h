#pragma once
#include "HyxQelDebug.h"

// Services that do nothing and answer as the facade does without them. An implementation derives from it and overrides
// what it really does.
class HyxQelDebugNeutral : public HyxQelDebug {
protected:
  HYX_QEL_SERVICES(HYX_BRIDGE_NEUTRAL, HYX_BRIDGE_NEUTRAL)
};
