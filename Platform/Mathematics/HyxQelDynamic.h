#pragma once
#include "HyxGetFunctionAddress.h"

// Services bound at run time.
class HyxQelDynamic {
public:
  enum Service {
    // HyxQelFromFileToObjects* (const char* path)
    LoadNQel,
    LoadPart,
    LoadReplay,
    LoadProduct,
    IncOpenNQel,    // HyxQelStreamIncrementalOpen* (const char* path)
    DiffSaveNQel,   // HyxQelStreamDifferentialSave* (HyxGeoFactory*, const char* path)

    // void (), which registers the service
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

  static LibraryFunction Load(Service);   // what was declared, to be cast to the type above; null when nothing was
  static void Declare(Service, LibraryFunction);   // the last one counts, null ends it
};
