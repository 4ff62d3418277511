#pragma once
#include "HyxQelSession.h"

// Statistics on the persistent objects of models. Each thing that happens to a model gives one line, with the number of
// those objects and how they have changed since the model was opened or saved. The lines go to two files. Whether each
// is written is decided once in a process, and one that can't be written is left out in silence.
//
// When the environment variables GMPersistencySets and MonSite are both defined:
//
//   <log folder of the harness>/HyxQelSession/<framework>/GMPersistencySets.csv
//
// While something is measured:
//
//   <folder of the measure>/HyxQelSession/GMPersistencySets_<framework>_<case>_<time>.csv
class HyxQelPersistencySets {
public:
  // Writes the line of one event. For a model that has just been opened, it also keeps which objects were loaded.
  static void Note(HyxQelSession::ChangeSetState, HyxRootSharedDataQel&);
};
