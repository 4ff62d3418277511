#pragma once
#include <cstdint>

// Flags for types of objects, in three words.
struct HyxQelTypeFlags {
  std::uint64_t _Words[3] = {};
};
