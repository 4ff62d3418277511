#include "HyxGeometry.h"
#include <cstdint>

// Objects lie on multiples of 16, so the four lowest bits of an address tell none apart.
unsigned HyxGeometry::GetHashKey() const {
  return static_cast<unsigned>(reinterpret_cast<std::uintptr_t>(GetImpl()) >> 4);
}
