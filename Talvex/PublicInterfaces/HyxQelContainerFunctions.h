#pragma once
#include "HyxTolerance.h"
#include <iosfwd>

class HyxBaseUnknown;
class HyxGeoFactory;
class HyxQelVersionDefinition;

// The functions with which a program creates and closes its factories. A factory makes geometry, and is also the
// container that holds it.
//
// The work is done by the library HyxTalvexQel, which is loaded at the first call and must lie beside this one. If it
// is missing, all these functions do nothing and answer null.

// Creates an empty factory, which lives until it is given to HyxCloseQelContainer. `unit` is its unit of length in
// metres, so the default is the millimetre; a unit that is not a finite number above 0 is ignored. The factory has the
// scale of the session (HyxTolerance.h).
HyxGeoFactory* HyxCreateQelContainer(double unit = 0.001);

// Creates an empty factory of the given scale, with the millimetre as its unit. HyxQelScaleNone stands for the scale of
// the session. A scale that the session doesn't allow (HyxTolerance.h) raises HyxGeoObInError.
HyxGeoFactory* HyxCreateQelContainer(HyxQelScaleCategory);

// Writes the explicit objects of the factory, with all that they depend on. Before that, it removes the implicit
// objects that nothing uses. An object that no load could make again, such as a bent surface
// (HyxNonLinearTransfoSurface.h), raises HyxGeoObInError, and nothing is written.
void HyxSaveQelContainer(const HyxGeoFactory*, std::ostream&);

// Loads what this version of the library or an older one has saved into a new factory, which the caller closes. Objects
// keep their tags, and can't be changed any more. The input then stands behind the model, where another may follow. The
// answer is null when the data is damaged or unknown, and HyxQelExplicitErrorLoad::GetLoadError (HyxQelErrorLog.h) then
// tells the reason.
HyxGeoFactory* HyxLoadQelContainer(std::istream&);

// Removes all objects of the factory, and releases the reference that the caller got with it. Afterwards a pointer to
// the factory or to one of its objects is invalid, unless the caller holds a reference of its own (AddRef), which keeps
// the memory only. Null is allowed and does nothing.
//
// It raises HyxGeoObInError for the implicit interface of a factory, for a factory that is closed already but still
// kept by such a reference, and while the factory is being created, saved or loaded, as whoever listens to that might
// try.
void HyxCloseQelContainer(HyxGeoFactory*);

// These two create a factory as HyxCreateQelContainer does, and answer its interface of the given name. If the factory
// has no such interface, it is closed again and HyxTalvexInternalError::InterfaceBindingFailed is raised. An interface
// other than HyxGeoFactory and its bases comes with a reference of its own, which the caller releases in addition to
// closing the factory.
HyxBaseUnknown* QelCreateRootContainer(void* unused, const char* interfaceName, double unit);
HyxBaseUnknown* QelCreateRootContainer(void* unused, const char* interfaceName, HyxQelScaleCategory);

// Loads a factory as HyxLoadQelContainer does, and answers its interface of the given name as the two above do. Unless
// `versionRead` is null, it gets the version that the data was written in, or null when the load has failed.
HyxBaseUnknown* QelLoadRootContainer(std::istream&, const char* interfaceName,
                                     const HyxQelVersionDefinition** versionRead = nullptr);
