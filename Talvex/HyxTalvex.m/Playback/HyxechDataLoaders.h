#pragma once
#include "HyxechSet.h"

// The loaders of recorded data, which HyxechData finds by these names. The caller deletes them. Each argument may be
// null; a loader of replays or models without a data item fails in nearly all that it is asked.
extern "C" {

// A run of an operator (HyxExtQelReplay). Reload makes the operator again with its inputs, and Redo runs it.
HyxechDataLoader* HyxechDataLoading_QelReplay(HyxechData*, HyxechSet*, HyxechAttribute*);
// A model. Reload gives the number of its objects. GetLoadedObject answers the factory for the index 0, and the objects
// from 1 on.
HyxechDataLoader* HyxechDataLoading_NQel(HyxechData*, HyxechSet*, HyxechAttribute*);
// A behaviour of the application that made the recording. No such application is known here, so it loads nothing.
HyxechDataLoader* HyxechDataLoading_HyxKestrin(HyxechData*, HyxechSet*, HyxechAttribute*);
}
