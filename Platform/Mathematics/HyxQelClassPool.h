#pragma once
#include <atomic>
#include <cstddef>
#include <new>

class HyxString;
template <class T> class HyxRawColl;
typedef HyxRawColl<HyxString> HyxListValHyxString;

// Classes whose objects are counted, so that a leak is told by its class.

enum HyxQelPoolKind {
  hyxqelPoolTEMP,   // from the heap
  hyxqelPoolGEOM,   // from the memory of persistent objects (HyxGMAdapter.h)
  hyxqelPoolPERM    // from the heap
};

// One for each pooled class, made at its first allocation and kept.
struct HyxQelNewMetaBloc {
  const char* name;
  int blockCount;
  HyxQelPoolKind kind;
  std::atomic<long> live = 0;

  // "HyxQelGraph 3" for each class that has objects left, the largest number first
  static HyxListValHyxString Leaks();
};

// The memory for an object: null when there is none.
void* hyxqelnew(HyxQelNewMetaBloc*& pool, size_t size, int blockCount, const char* className, HyxQelPoolKind,
                void* = nullptr);
void hyxqeldel(HyxQelNewMetaBloc*& pool, const char* className, void* object);   // null allowed

// In a class body: its operator new and operator delete. Leaves the access public.
#define HyxDeclareClassPool(Class, blockCount, kind)                                                                   \
private:                                                                                                               \
  inline static HyxQelNewMetaBloc* _classPool = nullptr;                                                               \
                                                                                                                       \
public:                                                                                                                \
  static void* operator new(size_t size) {                                                                             \
    if (void* const memory = hyxqelnew(_classPool, size, blockCount, #Class, kind)) return memory;                     \
    throw std::bad_alloc();                                                                                            \
  }                                                                                                                    \
  static void operator delete(void* object) { hyxqeldel(_classPool, #Class, object); }
