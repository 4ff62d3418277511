#pragma once
#include "HyxQelVirtual.h"
#include <array>
#include <memory>

// Three objects that end with the record; any of them may be missing.
struct HyxQelTransientGEOMPendingFull {
  std::array<std::unique_ptr<HyxQelVirtual>, 3> _Objects;
};
