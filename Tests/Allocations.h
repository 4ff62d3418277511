#pragma once
#include <cstddef>
#include <optional>

extern "C" [[gnu::weak]] int __sanitizer_install_malloc_and_free_hooks(void (*)(const volatile void*, size_t),
                                                                       void (*)(const volatile void*));

inline thread_local int allocationsOfThread = 0;

// The address sanitizer does the counting: a test's own operator new would keep it from seeing memory that is freed the
// wrong way.
inline bool CanCountAllocations() {
  static const bool hooked =
      __sanitizer_install_malloc_and_free_hooks &&
      __sanitizer_install_malloc_and_free_hooks([](const volatile void*, size_t) { ++allocationsOfThread; },
                                                [](const volatile void*) {});
  return hooked;
}

// Answers how often the action takes memory from the heap or from the pool of persistent objects, where one block
// counts twice. In a build that can't tell, there is no answer.
template <class Action> std::optional<int> AllocationsOf(Action action) {
  if (!CanCountAllocations()) return std::nullopt;
  const int before = allocationsOfThread;
  action();
  return allocationsOfThread - before;
}
