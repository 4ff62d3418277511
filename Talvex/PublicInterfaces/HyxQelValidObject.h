#pragma once

class HyxGeoFactory;
class HyxIQelObject;
class HyxIQelUnknown;
class HyxQelObject;

// Checks that a pointer from a caller is a live kernel object, of the type expected (a HyxGeometricType, 0 for any) and
// of the same factory as `other` when that is given. The factory answered is the implicit one, without a reference;
// null for what belongs to none, as the session. With checkPool an address outside the memory of persistent objects is
// refused unread.

enum HyxQelObject_Invalidity {
  HyxQelObject_Valid,
  HyxQelObject_Null,
  HyxQelObject_OutsidePool,
  HyxQelObject_Destroyed,   // told as long as its memory hasn't gone to a new object
  HyxQelObject_NotKbModelisation,
  HyxQelObject_UnexpectedType,
  HyxQelObject_Removed,
  HyxQelObject_IncompatibleContainer,
  HyxQelObject_NoFactory   // one of the two belongs to none, so they can't be compared
};

// Raises the error of the verdict.
HyxGeoFactory* HyxQelValidObject(HyxIQelUnknown* object, unsigned type = 0, HyxIQelUnknown* other = nullptr,
                                 unsigned char checkPool = 0);
void HyxQelValidObjectKbQel(HyxQelObject* object, unsigned type = 0);

// Raises nothing. The verdict is on `other` when the object itself is valid. The factory pointer may be null.
void HyxQelValidObject(HyxIQelUnknown* object, HyxQelObject_Invalidity& verdict, HyxGeoFactory** factory = nullptr,
                       unsigned type = 0, HyxIQelUnknown* other = nullptr, unsigned char checkPool = 0);

// Raises the error of the first verdict that isn't Valid, and answers `factory` when both are. Null and NoFactory are
// fatal.
HyxGeoFactory* HyxQelValidObjectThrow(HyxIQelUnknown* object, HyxQelObject_Invalidity verdict, unsigned type,
                                      HyxIQelUnknown* other, HyxQelObject_Invalidity otherVerdict,
                                      HyxGeoFactory* factory);

// The errors: HyxGeoObInError with the messages 1920 to 1924 of the catalog.
[[noreturn]] void HyxQelValidObject_InvalidAddress(HyxIQelUnknown*);
[[noreturn]] void HyxQelValidObject_NotKbModelisation(HyxIQelUnknown*);
[[noreturn]] void HyxQelValidObject_UnexpectedType(HyxIQelUnknown*, unsigned type);
// followTag: the debugging aids watch its tag from now on
[[noreturn]] void HyxQelValidObject_RemovedObject(HyxIQelObject*, int followTag = 0);
[[noreturn]] void HyxQelValidObject_IncompatibleContainer(HyxIQelUnknown*, HyxIQelUnknown* other);
