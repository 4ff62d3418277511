#pragma once
#include "HyxTalvex.h"
#include <functional>

// Calls apply(change) with each change that is made to a geometry of that kind.
void ForEachChangeOf(HyxGeometry&, const std::function<void(const std::function<void()>&)>& apply);

// Calls apply(change) with each change of its definition or of its mappings. These don't ask the geometry, so they are
// possible on a frozen one too.
void ForEachChangeOfParts(HyxGeometry&, const std::function<void(const std::function<void()>&)>& apply);
