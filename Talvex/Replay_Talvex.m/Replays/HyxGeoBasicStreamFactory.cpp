/*
 * Tells which shared library holds the operators of this factory and what they are called, and
 * exports functions with C linkage for other libraries. The creators hand back the object they are
 * given, and the loaders pass their stream and versions on to the matching HyxMathLoad function.
 */
#include "HyxGeoBasicStreamFactory.h"
#include "HyxMathOperatorHook.h"
#include "HyxQelStreamFactory.h"
#include <algorithm>

HyxDefineStreamFactory(HyxGeoBasicStreamFactory)

void HyxGeoBasicStreamFactory::Register() { HyxGeoBasicStreamFactoryCreate::Register(); }

// The name of the operator isn't looked at. The caller receives an array made with new[] and has
// to release it with delete[]. sizeof counts the closing null, so 10 characters are copied for the
// 9 letters.
int HyxGeoBasicStreamFactory::GetSharedlibOfOperator(const char*, char*& library) {
  constexpr char name[] = "HyxTalvex";
  library = new char[sizeof name];
  std::copy_n(name, sizeof name, library);
  return 0;
}

// Appends to the list and keeps what the caller already has in it.
int HyxGeoBasicStreamFactory::GetAvailableOperators(HyxListValHyxString& names) {
  for (const char* const name :
       {"HyxCloneManager", "HyxTransfoManager", "FunctionXSolve", "FunctionXSolveNewton", "FunctionXMinimize",
        "FunctionXSolveDebug", "FunctionXSolveNewtonDebug", "FunctionXMinimizeDebug", "FunctionXOperator",
        "FunctionXOperatorDebug", "HyxOptimiseContinuity", "HyxOptimiseContinuityImpl", "HyxOptimiseContinuityVd11",
        "HyxOptimiseContinuityForceImpl", "HyxOptimiseContinuityLevel1", "HyxOptimiseContinuityLevel2"})
    names.Append(HyxString(name));
  return 0;
}

// A replay object is its own interface. Other libraries find these creators by their names.
#define HYX_EXPORT_CREATOR(Interface, Class)                                                                           \
  extern "C" HyxBaseUnknown* CreateTIE##Interface##Class(HyxBaseUnknown* replay) { return replay; }
// The exported name is pasted together from both arguments, here
// CreateTIEHyxIQelStreamFactoryHyxExtQelReplay. Renaming a class in these lines changes the name
// that others look up.
HYX_EXPORT_CREATOR(HyxIQelStreamFactory, HyxExtQelReplay)
HYX_EXPORT_CREATOR(HyxIQelStreamable, HyxExtQelReplay)
HYX_EXPORT_CREATOR(HyxIQelStreamFactory, HyxGeoBasicStreamFactory)

// The loaders of the solvers stand in the library that has these.
#define HYX_EXPORT_LOADER(name)                                                                                        \
  extern "C" HyxQelOperator* HyxLoad##name(HyxQelStream& stream, short version, short subVersion) {                    \
    return HyxMathLoad##name(stream, version, subVersion);                                                             \
  }
HYX_SOLVER_OPERATORS(HYX_EXPORT_LOADER)
