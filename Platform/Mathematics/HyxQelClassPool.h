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

// Counts the objects of one pooled class. It is made at the first allocation, and kept to the end of the process.
struct HyxQelNewMetaBloc {
  const char* name;
  int blockCount;
  HyxQelPoolKind kind;
  std::atomic<long> live = 0;

  // Answers a text such as "HyxQelGraph 3" for each class that has objects left, the largest number first.
  static HyxListValHyxString Leaks();
};

// Answers the memory for an object and counts it, or null when there is no memory. `pool` is null at first, and then
// remembers the counter of the class. `blockCount` is only noted there, and the last argument is ignored.
void* hyxqelnew(HyxQelNewMetaBloc*& pool, size_t size, int blockCount, const char* className, HyxQelPoolKind,
                void* = nullptr);
// Gives back what hyxqelnew answered. Null is allowed.
void hyxqeldel(HyxQelNewMetaBloc*& pool, const char* className, void* object);

// Stands in the body of a class, and gives it its operator new and operator delete. What follows it is public.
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
