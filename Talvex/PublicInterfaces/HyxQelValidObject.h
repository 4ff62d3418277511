#pragma once

class HyxGeoFactory;
class HyxIQelObject;
class HyxIQelUnknown;
class HyxQelObject;

// Checks of a pointer that comes from a caller: that it leads to a live kernel object, and that this object is in a
// factory. The parameters mean the same throughout this header:
//
//   type       the HyxGeometricType that the object must have, or 0 for any
//   other      if not null, a second object, which must be valid too and belong to the same factory
//   checkPool  if set, an address outside the memory of persistent objects is refused without being read
//
// The factory that a check answers is the object's implicit one, and comes without a reference. It is null for what
// belongs to no factory, such as the session.

enum HyxQelObject_Invalidity {
  HyxQelObject_Valid,
  HyxQelObject_Null,
  HyxQelObject_OutsidePool,
  HyxQelObject_Destroyed,           // recognised only until its memory goes to a new object
  HyxQelObject_NotKbModelisation,   // no kernel object stands behind the interface
  HyxQelObject_UnexpectedType,
  HyxQelObject_Removed,
  HyxQelObject_IncompatibleContainer,   // the two objects belong to different factories
  HyxQelObject_NoFactory                // one of the two objects belongs to no factory
};

// Answers the factory of a valid object, and raises HyxGeoObInError for an invalid one. A null object raises
// HyxFatalError, and so does comparing with `other` when one of the two belongs to no factory.
HyxGeoFactory* HyxQelValidObjectKb(HyxIQelUnknown* object, unsigned type = 0, HyxIQelUnknown* other = nullptr,
                                   unsigned char checkPool = 0);
inline HyxGeoFactory* HyxQelValidObject(HyxIQelUnknown* object, unsigned type = 0, HyxIQelUnknown* other = nullptr,
                                        unsigned char checkPool = 0) {
  return HyxQelValidObjectKb(object, type, other, checkPool);
}

// Sets `verdict` and raises nothing. The object's factory is put in `*factory`, and the verdict on `other` in
// `*otherVerdict`; both pointers may be null. Without `otherVerdict`, an object that is valid itself gets the verdict
// on `other`.
void HyxQelValidObjectKbDiag(HyxIQelUnknown* object, HyxQelObject_Invalidity& verdict,
                             HyxGeoFactory** factory = nullptr, unsigned type = 0, HyxIQelUnknown* other = nullptr,
                             HyxQelObject_Invalidity* otherVerdict = nullptr, unsigned char checkPool = 0);
inline void HyxQelValidObject(HyxIQelUnknown* object, HyxQelObject_Invalidity& verdict,
                              HyxGeoFactory** factory = nullptr, unsigned type = 0, HyxIQelUnknown* other = nullptr,
                              unsigned char checkPool = 0) {
  HyxQelValidObjectKbDiag(object, verdict, factory, type, other, nullptr, checkPool);
}

// Checks a kernel object in place of an interface, and raises HyxGeoObInError if it is destroyed, of another type, or
// removed. Null raises HyxFatalError.
void HyxQelValidObjectKbQel(HyxQelObject* object, unsigned type = 0);
// Sets the verdict on a kernel object and raises nothing. `interface` is that of the object, or null when the object is
// null or destroyed.
void HyxQelValidObjectKbQelDiag(HyxQelObject* object, HyxIQelUnknown*& interface, HyxQelObject_Invalidity& verdict,
                                unsigned type = 0);

// Raises the error that belongs to the first of the two verdicts that is not HyxQelObject_Valid, and answers `factory`
// if both are valid. HyxQelObject_Null and HyxQelObject_NoFactory raise HyxFatalError.
HyxGeoFactory* HyxQelValidObjectThrow(HyxIQelUnknown* object, HyxQelObject_Invalidity verdict, unsigned type,
                                      HyxIQelUnknown* other, HyxQelObject_Invalidity otherVerdict,
                                      HyxGeoFactory* factory);

// Each of these five functions raises HyxGeoObInError, with the message of the catalog that begins with
// "GeoObIntValidObject_" and describes its case.
[[noreturn]] void HyxQelValidObject_InvalidAddress(HyxIQelUnknown*);
[[noreturn]] void HyxQelValidObject_NotKbModelisation(HyxIQelUnknown*);
[[noreturn]] void HyxQelValidObject_UnexpectedType(HyxIQelUnknown*, unsigned type);
// If `followTag` is set, the debugging aids (HyxGeoDebug.h) follow the tag of the removed object from now on.
[[noreturn]] void HyxQelValidObject_RemovedObject(HyxIQelObject*, int followTag = 0);
[[noreturn]] void HyxQelValidObject_IncompatibleContainer(HyxIQelUnknown*, HyxIQelUnknown* other);
