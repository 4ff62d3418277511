#pragma once
#include "HyxQelVirtual.h"
#include <vector>

// A scope that code deep below can find, on the thread that opened it. It is open from its construction until Clean or
// its destruction.
class HyxQelTransaction : public HyxQelVirtual {
public:
  // What a transaction is opened for. Each kind is one bit.
  enum Kind : unsigned {
    ManyLookUpsByTag = 0x1,
    InjectionLoad = 0x10,
    DelayedEquations = 0x40,
    FactoryWork = 0x80,
    SeveralCopyPastes = 0x100,
    ContainerLoad = 0x200,   // or the load of a playback
    Redo = 0x400,
    ClosingOrCleaning = 0x800,
    LightLookUps = 0x1000,
    OperatorRun = 0x4000,
    TagAndType = 0x8000,
    SelectionForSave = 0x10000,
    CheckUp = 0x40000,   // or the check of a replay
    ReplayedRun = 0x80000,
    StreamedObjectsOnly = 0x100000,   // only objects that came from a stream count
    EdgeCurveSupports = 0x400000
  };

  explicit HyxQelTransaction(unsigned kind, int = 0, unsigned tag = 0, unsigned geometricType = 0);
  // A copy is over from the start: it is never found, and its Clean does nothing.
  HyxQelTransaction(const HyxQelTransaction&);
  HyxQelTransaction& operator=(const HyxQelTransaction&);
  ~HyxQelTransaction() override;

  // Ends it and runs the functions given to AtEndOfTransaction; the destructor does so when Clean didn't. An override
  // returns at once when _State is not 0, and its class calls it in its own destructor, as that of the base no longer
  // reaches it.
  virtual void Clean();
  void AtEndOfTransaction(void (*function)());   // a function given twice runs once

  // For a transaction of the kind OperatorRun: the function that its operators ask whether they must stop. It is given
  // the work done and the work in all, and answers true to stop. It is null at first.
  typedef bool (*InterruptFunction)(int done, int total);
  void SetInterruptFunction(InterruptFunction function) { _interruptFunction = function; }
  InterruptFunction GetInterruptFunction() const { return _interruptFunction; }

  // Tells whether the transaction holds for its tag and geometric type. It always does, unless this is overridden.
  virtual unsigned char IsTransactionFilteredByTagAndType() { return 1; }

  // A plain transaction, which the caller deletes.
  static HyxQelTransaction* Create(unsigned kind, int = 0);
  // The innermost open transaction of that kind; null when there is none.
  static HyxQelTransaction* TrueSearch(unsigned kind, int = 0);

  // Tags and types that are to be left out, for classes that override IsTransactionFilteredByTagAndType. The table is
  // empty unless a developer fills it. All threads share it.
  static constexpr int MaxFilters = 32;
  static constinit int _FilterUsed;   // how many entries count
  static constinit unsigned _FilterTag[MaxFilters], _FilterGeometricType[MaxFilters];

  static constinit thread_local int _UsedTransactions;             // how many are open
  static constinit thread_local unsigned _AllKindOfTransactions;   // the sum of their kinds, each counted once

protected:
  short _State = 0;   // 0 while it is open, 1 when it is over
  unsigned _Tag, _GeometricType;

private:
  static void CollectKinds();

  static constinit thread_local HyxQelTransaction* _innermost;

  unsigned _kind;
  InterruptFunction _interruptFunction = nullptr;
  HyxQelTransaction* _outer = nullptr;
  std::vector<void (*)()> _atEnd;
};
