#pragma once
#include "HyxGetFunctionAddress.h"

class HyxListPtrHyxIQelObject;
class HyxListPtrHyxIQelUnknown;

// Services bound at run time.
class HyxQelDynamic {
public:
  enum Service {
    // The type of these four is HyxQelFromFileToObjects* (const char* path).
    LoadNQel,
    LoadPart,
    LoadReplay,
    LoadProduct,
    IncOpenNQel,    // HyxQelStreamIncrementalOpen* (const char* path)
    DiffSaveNQel,   // HyxQelStreamDifferentialSave* (HyxGeoFactory*, const char* path)

    // The type of all that follow is void (). The function registers the service.
    DebugUINQel,
    ExtHyxPart,
    FeatureMonitor,
    DebugGeo,
    qeldev,
    DebugEvt,
    DebugFmiLeaks,
    QelTopo,
    JorDebugPart,
    SpecsQuery,
    HyxGeoClean,
    HyxGeoControl
  };

  // The function that was declared for the service, to be cast to its type; null when there is none.
  static LibraryFunction Load(Service);
  // The last declaration counts. A null function takes it back.
  static void Declare(Service, LibraryFunction);
};

// Services for objects of factories that the library HyxTalvex gives to libraries below it.
class HyxQelTalvexBridge {
public:
  // It is null until the entry INIT_HyxQelTalvexBridge of HyxTalvex, a void (), has been called.
  static HyxQelTalvexBridge* _pTalvexBridge;

  virtual ~HyxQelTalvexBridge() = default;
  // Closes the factories of these objects, except those in `keep`, and empties the list of objects. Answers 0.
  virtual int CloseFactories(HyxListPtrHyxIQelObject& objects, const HyxListPtrHyxIQelUnknown& keep) = 0;
};
