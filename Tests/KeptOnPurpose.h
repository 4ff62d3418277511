#pragma once

extern "C" [[gnu::weak]] void __lsan_disable();
extern "C" [[gnu::weak]] void __lsan_enable();

// Under the sanitizers, a program fails that ends with a persistent object alive or a container open. What this thread
// makes during the life of this guard may stay to the end. In other builds the guard does nothing.
class KeptOnPurpose {
public:
  KeptOnPurpose() {
    if (__lsan_disable) __lsan_disable();
  }
  KeptOnPurpose(const KeptOnPurpose&) = delete;
  KeptOnPurpose& operator=(const KeptOnPurpose&) = delete;
  ~KeptOnPurpose() {
    if (__lsan_enable) __lsan_enable();
  }
};
