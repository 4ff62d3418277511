#pragma once
#include "HyxQelVirtual.h"
#include <vector>

// A scope that code deep below can find, on the thread that opened it. It is open from construction to Clean or
// destruction. The kind is one bit:
//   1 many look-ups by tag                       0x1000 light look-ups
//   16 injection load                            0x4000 operator run
//   64 delayed equations                         0x8000 tag and type
//   128 factory work                             0x10000 selection for a save
//   256 several copy-pastes                      0x40000 checkup or replay check
//   512 load of a container or a playback        0x80000 replayed run
//   1024 redo                                    0x100000 only objects that came from a stream count
//   2048 closing or cleaning                     0x400000 edge-curve supports
class HyxQelTransaction : public HyxQelVirtual {
public:
  explicit HyxQelTransaction(unsigned kind, int = 0, unsigned tag = 0, unsigned geometricType = 0);
  HyxQelTransaction(const HyxQelTransaction&);   // over from the start: never found, its Clean does nothing
  HyxQelTransaction& operator=(const HyxQelTransaction&);
  ~HyxQelTransaction() override;

  // Ends it and runs the functions given to AtEndOfTransaction; the destructor does so when Clean didn't. An override
  // returns at once when _State is not 0, and its class calls it in its own destructor, as that of the base no longer
  // reaches it.
  virtual void Clean();
  void AtEndOfTransaction(void (*function)());   // one given twice runs once

  // does it hold for its tag and geometric type?
  virtual unsigned char IsTransactionFilteredByTagAndType() { return 1; }

  static HyxQelTransaction* Create(unsigned kind, int = 0);       // a plain one, which its creator deletes
  static HyxQelTransaction* TrueSearch(unsigned kind, int = 0);   // the innermost open one of that kind; null when none

  // Cheap tests before a search.
  static constinit thread_local int _UsedTransactions;             // number open
  static constinit thread_local unsigned _AllKindOfTransactions;   // their kinds, ored

protected:
  short _State = 0;   // 0 open, 1 over
  unsigned _Tag, _GeometricType;

private:
  static void CollectKinds();

  static constinit thread_local HyxQelTransaction* _innermost;

  unsigned _kind;
  HyxQelTransaction* _outer = nullptr;
  std::vector<void (*)()> _atEnd;
};
