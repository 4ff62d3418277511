#pragma once
#include "HyxTolerance.h"
#include <iosfwd>

class HyxBaseUnknown;
class HyxGeoFactory;
class HyxQelVersionDefinition;

// Where a program gets its factories and gives them up. Without the library HyxTalvexQel beside this one, all of these
// do nothing and answer null.

// A new, empty factory, which lives until it is closed. A unit that is no finite number above 0 is ignored; a scale
// that the session doesn't allow (HyxTolerance.h) raises HyxGeoObInError.
HyxGeoFactory* HyxCreateQelContainer(double unit = 0.001);   // the unit of length in metres; the scale is the session's
HyxGeoFactory* HyxCreateQelContainer(HyxQelScaleCategory);   // in millimetres

HyxGeoFactory* HyxLoadQelContainer(std::istream&);   // null when it can't be read
void HyxSaveQelContainer(const HyxGeoFactory*, std::ostream&);

// Removes all its objects and releases the reference that came with the factory. Null allowed. A factory that is closed
// already, or the implicit interface of one, raises HyxGeoObInError.
void HyxCloseQelContainer(HyxGeoFactory*);

// The same factories under the interface of that name. One that the factory doesn't have: it is closed again, and
// HyxTalvexInternalError is raised. An interface other than HyxGeoFactory and its bases comes with a reference of its
// own, beside the one that closing releases.
HyxBaseUnknown* QelCreateRootContainer(void* unused, const char* interfaceName, double unit);
HyxBaseUnknown* QelCreateRootContainer(void* unused, const char* interfaceName, HyxQelScaleCategory);
HyxBaseUnknown* QelLoadRootContainer(std::istream&, const char* interfaceName,
                                     const HyxQelVersionDefinition** versionRead = nullptr);
