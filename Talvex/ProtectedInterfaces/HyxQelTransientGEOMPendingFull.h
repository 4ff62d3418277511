#pragma once
#include "HyxQelVirtual.h"
#include <array>
#include <memory>

// Owns three objects, which are deleted with it. Any of them may be null.
struct HyxQelTransientGEOMPendingFull {
  std::array<std::unique_ptr<HyxQelVirtual>, 3> _Objects;
};
