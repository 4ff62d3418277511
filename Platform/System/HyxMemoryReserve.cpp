#include "HyxMemoryReserve.h"
#include <atomic>
#include <cstddef>

namespace {

constexpr size_t blockSize = 1024 * 1024;   // far more than a few objects need to follow a change
constinit std::atomic<void*> block = nullptr;

}

void HyxMemoryReserve::Fill() {
  if (block.load(std::memory_order_relaxed)) return;
  void* const taken = ::operator new(blockSize);
  void* none = nullptr;
  if (!block.compare_exchange_strong(none, taken)) ::operator delete(taken);   // another thread was faster
}

void HyxMemoryReserve::GiveBack() { ::operator delete(block.exchange(nullptr)); }
