#pragma once
#include "HyxTalvex.h"
#include <functional>

// Calls apply(change) with each change that is made to a geometry of that kind.
void ForEachChangeOf(HyxGeometry&, const std::function<void(const std::function<void()>&)>& apply);
