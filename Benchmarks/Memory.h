#pragma once
#include <limits>
#include <malloc.h>

// The bytes that are allocated on the heap.
inline double HeapBytes() {
  const auto heap = mallinfo2();
  return heap.uordblks + heap.hblkhd;
}

// While it lives, freed memory stays with the process. Otherwise each turn of a benchmark that needs much of it would
// get fresh pages from the system, and these can cost more than all the rest.
struct KeptMemory {
  KeptMemory() { Set(0, std::numeric_limits<int>::max()); }
  KeptMemory(const KeptMemory&) = delete;
  ~KeptMemory() { Set(65536, 128 * 1024); }   // the defaults

  static void Set(int largeBlocks, int keptBytes) {
    mallopt(M_MMAP_MAX, largeBlocks);
    mallopt(M_TRIM_THRESHOLD, keptBytes);
  }
};
