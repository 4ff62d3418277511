#include "HyxGeometry.h"
#include <cstdint>

// objects lie on multiples of 16
unsigned HyxGeometry::GetHashKey() const {
  return static_cast<unsigned>(reinterpret_cast<std::uintptr_t>(GetImpl()) >> 4);
}
