#pragma once
#include "HyxBaseUnknown.h"
#include <cstddef>

class HyxechAttribute;
class HyxechSet;

// The memory of persistent objects and their interfaces. It is there to tell a pointer to a deleted object from one to
// a live object: it stays readable to the end of the process, and a block given back is filled with ReleasedWord. All
// operations may be called on any thread.
//
// Under the address sanitizer, a block that was given back may be read through HoldsReleasedWord only. Any other access
// to it is reported, and so is every block that is still taken when the program ends, even one that can be reached.
class HyxWobMEM {
public:
  static constexpr unsigned ReleasedWord = 0xFACADE17;
  static constexpr size_t LargestBlock = 4096;   // in bytes

  // Answers null when there is no memory. More than LargestBlock comes from the heap, and counts as outside the pool.
  static void* Allocate(size_t size);
  // Takes back what Allocate or the global operator new gave. Null is allowed.
  static void Free(void* block);

  // Answers 1 for an address within a block, whether that is in use or given back. Any address may be asked about.
  static int IsInsideMemoryPool(const void* address);
  // Answers 1 for an address within a block that is not in use. Any address may be asked about.
  static int IsReleased(const void* address);

  // Reads the 32-bit word at the address, which may be that of a deleted object or of the interface inside one.
  [[gnu::no_sanitize_address]] static bool HoldsReleasedWord(const void* address) {
    typedef unsigned __attribute__((may_alias)) Word;
    return *static_cast<const Word*>(address) == ReleasedWord;
  }
};

// The base of persistent objects. They lie in the memory of HyxWobMEM.
class HyxGMAdapter : public HyxBaseUnknown {
  HyxDeclareClass(HyxGMAdapter, HyxBaseUnknown)

  // The attributes of a framework that records and replays. In this class the two getters always answer null, and the
  // two setters E_FAIL.
  virtual HyxechAttribute* GetRecording(HyxechSet** = nullptr) const;
  virtual HRESULT SetRecording(HyxechAttribute*, HyxechSet*);
  virtual HyxechAttribute* GetReplaying(HyxechSet** = nullptr) const;
  virtual HRESULT SetReplaying(HyxechAttribute*, HyxechSet*);

  static void* operator new(size_t size);
  static void operator delete(void* object, size_t) { HyxWobMEM::Free(object); }
};
