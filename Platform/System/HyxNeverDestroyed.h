#pragma once
#include <cstddef>
#include <new>

// A static object that is never destroyed, so that other static objects and threads can use it to the very end:
//   static HyxNeverDestroyed<Table> table;
//   return *table;
// It takes no memory from the heap for itself. So a destructor may be the first to ask for it, even when memory has run
// out.
template <class T> class HyxNeverDestroyed {
public:
  HyxNeverDestroyed() { new (_memory) T; }
  HyxNeverDestroyed(const HyxNeverDestroyed&) = delete;

  T& operator*() { return *std::launder(reinterpret_cast<T*>(_memory)); }

private:
  alignas(T) std::byte _memory[sizeof(T)];
};
