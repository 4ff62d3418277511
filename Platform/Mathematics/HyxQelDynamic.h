#pragma once
#include "HyxGetFunctionAddress.h"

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
