#include "ScarceMemory.h"
#include "HyxGMAdapter.h"
#include <dlfcn.h>
#include <malloc.h>
#include <new>

namespace {

constinit thread_local int left = 0;   // how many allocations succeed, while memory is scarce
constinit thread_local ScarceMemory::Shortage shortage = ScarceMemory::Passing;
constinit thread_local bool isScarce = false, hasFailed = false;
constinit thread_local size_t givenBack = 0;   // bytes, since an allocation has failed

bool MustFail(size_t size) {
  if (!isScarce || left-- > 0) return false;
  left = 0;
  if (hasFailed && size <= givenBack) {
    givenBack -= size;
    return false;
  }
  hasFailed = true;
  isScarce = shortage == ScarceMemory::Lasting;
  return true;
}

void NoteGivenBack(void* memory) {
  if (isScarce && hasFailed && memory) givenBack += malloc_usable_size(memory);
}

// The function of that name which this program stands before: that of a library or of a sanitizer, which goes on seeing
// memory that is freed the wrong way.
template <class Function> Function* Next(const char* name) {
  return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name));
}

}

ScarceMemory::ScarceMemory(int allocations, Shortage wanted) {
  left = allocations;
  shortage = wanted;
  hasFailed = false;
  givenBack = 0;
  isScarce = true;
}

ScarceMemory::~ScarceMemory() { isScarce = false; }

bool ScarceMemory::HasFailed() { return hasFailed; }

void* operator new(size_t size) {
  static const auto next = Next<void*(size_t)>("_Znwm");
  if (MustFail(size)) throw std::bad_alloc();
  return next(size);
}

void* operator new[](size_t size) {
  static const auto next = Next<void*(size_t)>("_Znam");
  if (MustFail(size)) throw std::bad_alloc();
  return next(size);
}

void* operator new(size_t size, const std::nothrow_t& nothrow) noexcept {
  static const auto next = Next<void*(size_t, const std::nothrow_t&)>("_ZnwmRKSt9nothrow_t");
  return MustFail(size) ? nullptr : next(size, nothrow);
}

void* operator new(size_t size, std::align_val_t alignment) {
  static const auto next = Next<void*(size_t, std::align_val_t)>("_ZnwmSt11align_val_t");
  if (MustFail(size)) throw std::bad_alloc();
  return next(size, alignment);
}

void operator delete(void* memory) noexcept {
  static const auto next = Next<void(void*)>("_ZdlPv");
  NoteGivenBack(memory);
  next(memory);
}

void operator delete(void* memory, size_t size) noexcept {
  static const auto next = Next<void(void*, size_t)>("_ZdlPvm");
  NoteGivenBack(memory);
  next(memory, size);
}

void operator delete(void* memory, std::align_val_t alignment) noexcept {
  static const auto next = Next<void(void*, std::align_val_t)>("_ZdlPvSt11align_val_t");
  NoteGivenBack(memory);
  next(memory, alignment);
}

void operator delete(void* memory, size_t size, std::align_val_t alignment) noexcept {
  static const auto next = Next<void(void*, size_t, std::align_val_t)>("_ZdlPvmSt11align_val_t");
  NoteGivenBack(memory);
  next(memory, size, alignment);
}

void* HyxWobMEM::Allocate(size_t size) {
  static const auto next = Next<void*(size_t)>("_ZN9HyxWobMEM8AllocateEm");
  return MustFail(size) ? nullptr : next(size);
}
