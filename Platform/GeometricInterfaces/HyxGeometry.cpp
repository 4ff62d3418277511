#include "HyxGeometry.h"
#include <cstdint>

unsigned HyxGeometry::GetHashKey() const { return static_cast<unsigned>(reinterpret_cast<std::uintptr_t>(GetImpl()) >> 4); }   // objects lie on multiples of 16
