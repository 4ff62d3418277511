#pragma once
#include <new>

// A block of memory that is kept for work which must not stop halfway, such as the last steps of a change to a model.
class HyxMemoryReserve {
public:
  // Is called before the first step that can't be undone. It raises std::bad_alloc when the block has been given back
  // and can't be had again.
  static void Fill();

  // Runs such work. When memory runs out, the block is given back and the work begins anew, which must do no harm.
  // Another thread may have given it back just before, so the second try comes in any case.
  template <class Work> static void Finish(Work work) {
    try {
      work();
    } catch (const std::bad_alloc&) {
      GiveBack();
      work();
    }
  }

private:
  static void GiveBack();
};
