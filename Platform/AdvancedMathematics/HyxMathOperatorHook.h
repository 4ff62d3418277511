#pragma once

class HyxQelOperator;
class HyxQelOutput;
class HyxQelStream;
class HyxString;

// This library knows no modelling operators. Through a hook, which the library of operators makes, it can wrap a
// solver into one, whose runs are then measured and recorded like all others.

// What a hook wraps into an operator. The operations are those of HyxQelOperator.
class HyxMathOperatorCallback {
public:
  virtual ~HyxMathOperatorCallback() = default;
  virtual int Run() = 0;
  virtual void WriteInput(HyxQelStream&) = 0;
  virtual void Dump(HyxQelOutput&) = 0;
  virtual void DumpOutput(HyxQelOutput&) = 0;
  virtual int IsRecordable() = 0;   // 0 for an object whose runs are never recorded
  virtual const HyxString* GetOperatorId() = 0;
  virtual void WriteOutput(HyxQelStream&) = 0;
  virtual bool ValidateOutput(HyxQelStream& recorded, HyxQelOutput&, int version) = 0;
};

class HyxMathOperatorHook {
public:
  virtual ~HyxMathOperatorHook() = default;
  // The caller gives the operator to DeleteOperator in the end. That also deletes the wrapped object if `owns` is set.
  virtual HyxQelOperator* CreateOperator(HyxMathOperatorCallback*, int owns) = 0;
  virtual void DeleteOperator(HyxQelOperator*) = 0;   // null does nothing
  virtual int RunOperator(HyxQelOperator*) = 0;       // 0 for null
  // The name that operators must contain to be recorded; null when any will do.
  virtual const char* GetKeepName() = 0;
};

// Says what makes the hook and deletes it. The library of operators does so when it is loaded.
void SetCreateOrRemoveDebugAutomaticHyxQelOperatorsCallBacks(void (*toggle)(HyxMathOperatorHook** hook));
// Has the hook made, or deleted when it is there. Answers the new hook, and null once it is deleted or when no library
// offers one.
HyxMathOperatorHook* HyxMathToggleOperatorHook();

// Each makes the operator of its name again from a record. They answer null, as no solver is recorded yet.
// clang-format off
#define HYX_SOLVER_OPERATORS(name)                              \
  name(FunctionXSolve) name(FunctionXSolveDebug)                \
  name(FunctionXSolveNewton) name(FunctionXSolveNewtonDebug)    \
  name(FunctionXMinimize) name(FunctionXMinimizeDebug)          \
  name(FunctionXOperator) name(FunctionXOperatorDebug)
// clang-format on
#define HYX_DECLARE_LOADER(name) HyxQelOperator* HyxMathLoad##name(HyxQelStream&, short version, short subVersion);
HYX_SOLVER_OPERATORS(HYX_DECLARE_LOADER)
#undef HYX_DECLARE_LOADER
