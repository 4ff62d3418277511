#pragma once
#include "HyxQelSession.h"

// Statistics on the persistent objects of models: one line for each thing that happens to one, with the number of those
// objects and how they have changed since it was opened or saved. The lines go to two files, each decided on once in a
// process:
//
//   <log folder of the harness>/HyxQelSession/<framework>/GMPersistencySets.csv       when GMPersistencySets and
//   MonSite are both defined <folder of the measure>/HyxQelSession/GMPersistencySets_<framework>_<case>_<time>.csv
//   while something is measured
//
// A file that can't be written is left out in silence.
class HyxQelPersistencySets {
public:
  // on opening, also keeps which objects were loaded
  static void Note(HyxQelSession::ChangeSetState, HyxRootSharedDataQel&);
};
