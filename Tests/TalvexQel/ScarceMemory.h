#pragma once
#include "KeptOnPurpose.h"

// While one of these lives, memory runs out in this program: a given number of allocations succeed, from the heap or
// from the pool of persistent objects, and then one fails. In a lasting shortage there is no more from then on than
// what the program gives back.
//
// Work that ends for want of memory may leave a small piece of it behind, such as a definition that its creation had
// not taken over yet. The sanitizers don't report that.
class ScarceMemory {
public:
  enum Shortage { Passing, Lasting };

  ScarceMemory(int allocations, Shortage);
  ScarceMemory(const ScarceMemory&) = delete;
  ~ScarceMemory();

  static bool HasFailed();   // whether an allocation has failed since the latest of these was made

private:
  const KeptOnPurpose _leftovers;
};
