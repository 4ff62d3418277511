#pragma once
#include "HyxBaseUnknown.h"
#include <cstddef>

class HyxechAttribute;
class HyxechSet;

// The memory of persistent objects and their interfaces. It is there to tell a pointer to a deleted object from one to
// a live object: it stays readable to the end of the process, and a block given back is filled with ReleasedWord.
//
// Sanitizers see neither a leak nor a use after deletion in it: count the live objects (HyxQelClassPool.h) and ask
// IsReleased.
class HyxWobMEM {
public:
  static constexpr unsigned ReleasedWord = 0xFACADE17;

  // On any thread. Blocks above 4096 bytes come from the heap and count as outside of the pool.
  static void* Allocate(size_t size);   // null when there is no memory
  static void Free(void* block);        // null allowed

  // The address is not read when it lies outside.
  static int IsInsideMemoryPool(const void* address);   // 1 = into a block, in use or given back
  static int IsReleased(const void* address);           // 1 = into a block that is not in use
};

// Base of persistent objects.
class HyxGMAdapter : public HyxBaseUnknown {
  HyxDeclareClass(HyxGMAdapter, HyxBaseUnknown)

  // Attributes of a record/playback framework: null and E_FAIL here.
  virtual HyxechAttribute* GetRecording(HyxechSet** = nullptr) const;
  virtual HRESULT SetRecording(HyxechAttribute*, HyxechSet*);
  virtual HyxechAttribute* GetReplaying(HyxechSet** = nullptr) const;
  virtual HRESULT SetReplaying(HyxechAttribute*, HyxechSet*);

  static void* operator new(size_t size);
  static void operator delete(void* object, size_t) { HyxWobMEM::Free(object); }
};
