#pragma once
#include "HyxQelStreamQelImpl.h"

class HyxIQelUnknown;
class HyxQelLoadAttempt;
class HyxRootSharedDataQel;
struct HyxQelContents;

// The ways to load the contents of a record into a factory. The subscriber, which may be null, hears of the life of
// factories. After an error the factory keeps what was read, unless a HyxQelLoadAttempt takes it back.
namespace HyxQelLoads {

// Raises HyxTalvexInternalError::UnknownObjectType unless the factory is fit for that way: a new one for a whole model
// or its light objects, and one that lacks the rest for that. The load error (HyxQelErrorLog.h) tells the reason.
void CheckFits(HyxQelUnserialize, const HyxRootSharedDataQel&);

// Reads a whole model into a new factory. With `keepsSizes`, a model of another unit or size is refused.
void LoadAll(HyxQelContents&, HyxRootSharedDataQel&, HyxIQelUnknown* subscriber, bool keepsSizes = false);
// Converts a whole model that has been read into another factory, and reads what else the record says of it.
void LoadConverted(HyxQelContents&, HyxRootSharedDataQel&, const HyxRootSharedDataQel& exact,
                   HyxIQelUnknown* subscriber);
// Reads the light objects into a new factory, with all that they depend on.
void LoadLight(HyxQelContents&, HyxRootSharedDataQel&, HyxIQelUnknown* subscriber, HyxQelLoadAttempt&);
// Reads all others into that factory, which must come from the same record.
void LoadRest(HyxQelContents&, HyxRootSharedDataQel&, HyxIQelUnknown* subscriber, HyxQelLoadAttempt&);
// Adds the objects to a factory that may hold others.
void Inject(HyxQelContents&, HyxRootSharedDataQel&, HyxIQelUnknown* subscriber);

}
