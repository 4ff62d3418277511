/*
 * Checks that a pointer leads to a usable modelling object, and raises an error or reports a
 * verdict if not. DiagnoseAlone examines one object, and Diagnose adds a second one that must
 * share its factory. HyxQelValidObjectKb turns the result into an error through
 * HyxQelValidObjectThrow, while HyxQelValidObjectKbDiag hands it back. The two functions for
 * HyxQelObject follow the same pattern: one diagnoses and the other raises. The HyxQelValidObject_
 * functions compose the messages.
 */
#include "HyxQelValidObject.h"
#include "HyxDebuggerHooks.h"
#include "HyxGMAdapter.h"
#include "HyxGeoDebug.h"
#include "HyxGeoFactory.h"
#include "HyxQelName.h"
#include "HyxQelObject.h"
#include "HyxQelnull.h"
#include "HyxTalvexError.h"

namespace {

// Holds what was found out about one or two objects. The factory belongs to the first, and
// otherVerdict to the second.
struct Diagnosis {
  HyxQelObject_Invalidity verdict = HyxQelObject_Valid;
  HyxGeoFactory* factory = nullptr;
  HyxQelObject_Invalidity otherVerdict = HyxQelObject_Valid;
};

// The order matters. The address is tested before the object is called, and the type before the
// cast to HyxIQelObject. A type of 0 accepts any type, and the pool is looked at only on request.
Diagnosis DiagnoseAlone(HyxIQelUnknown* object, unsigned type = 0, bool checkPool = false) {
  if (!object) return {HyxQelObject_Null};
  if (checkPool && !HyxWobMEM::IsInsideMemoryPool(object)) return {HyxQelObject_OutsidePool};
  if (HyxQelNameBadAddressKb(object)) return {HyxQelObject_Destroyed};
  if (!object->IsQelKb()) return {HyxQelObject_NotKbModelisation};
  if (type && !object->IsATypeOf(type)) return {HyxQelObject_UnexpectedType};

  if (object->IsATypeOf(HyxGeometryType) || object->IsATypeOf(HyxNonGeometryType)) {
    HyxGeoFactory* const factory = static_cast<HyxIQelObject*>(object)->GetContainer(0, HyxQelImplicit);
    return {factory ? HyxQelObject_Valid : HyxQelObject_Removed, factory};
  }
  // A factory stands for itself, by its implicit form, as objects are asked for their implicit
  // container above.
  if (object->IsATypeOf(HyxGeoFactoryType))
    return {HyxQelObject_Valid, static_cast<HyxGeoFactory*>(object)->GetImplicitGeoFactory()};
  // Valid but without a factory, which Diagnose faults only if there is another object to compare
  // with.
  return {};
}

Diagnosis Diagnose(HyxIQelUnknown* object, unsigned type, HyxIQelUnknown* other, bool checkPool) {
  Diagnosis own = DiagnoseAlone(object, type, checkPool);
  if (own.verdict != HyxQelObject_Valid || !other) return own;

  // A fault of the second object goes to otherVerdict and leaves the first verdict valid. With
  // factories A and B that differ, otherVerdict stays valid and the first verdict becomes
  // HyxQelObject_IncompatibleContainer.
  const Diagnosis others = DiagnoseAlone(other);
  if (others.verdict != HyxQelObject_Valid) own.otherVerdict = others.verdict;
  else if (!others.factory) own.otherVerdict = HyxQelObject_NoFactory;
  else if (!own.factory) own.verdict = HyxQelObject_NoFactory;
  else if (own.factory != others.factory) own.verdict = HyxQelObject_IncompatibleContainer;
  return own;
}

void RaiseUnlessValid(HyxIQelUnknown* object, HyxQelObject_Invalidity verdict, unsigned type, HyxIQelUnknown* other) {
  // There is no break between the cases, because each HyxQelValidObject_ function ends by raising
  // an error. A null object or a missing factory goes to the default.
  switch (verdict) {
    case HyxQelObject_Valid: return;
    case HyxQelObject_OutsidePool:
    case HyxQelObject_Destroyed: HyxQelValidObject_InvalidAddress(object);
    case HyxQelObject_NotKbModelisation: HyxQelValidObject_NotKbModelisation(object);
    case HyxQelObject_UnexpectedType: HyxQelValidObject_UnexpectedType(object, type);
    case HyxQelObject_Removed: HyxQelValidObject_RemovedObject(static_cast<HyxIQelObject*>(object));
    case HyxQelObject_IncompatibleContainer: HyxQelValidObject_IncompatibleContainer(object, other);
    default: HyxQelnull();
  }
}

HyxUnicodeString NameOf(const HyxIQelUnknown* object) {
  HyxUnicodeString name;
  HyxQelName(object, name);
  return name;
}

}

HyxGeoFactory* HyxQelValidObjectKb(HyxIQelUnknown* object, unsigned type, HyxIQelUnknown* other,
                                   unsigned char checkPool) {
  const auto [verdict, factory, otherVerdict] = Diagnose(object, type, other, checkPool);
  return HyxQelValidObjectThrow(object, verdict, type, other, otherVerdict, factory);
}

void HyxQelValidObjectKbDiag(HyxIQelUnknown* object, HyxQelObject_Invalidity& verdict, HyxGeoFactory** factory,
                             unsigned type, HyxIQelUnknown* other, HyxQelObject_Invalidity* otherVerdict,
                             unsigned char checkPool) {
  const Diagnosis diagnosis = Diagnose(object, type, other, checkPool);
  verdict = diagnosis.verdict;
  // A caller that doesn't ask for the second verdict still hears of its fault, in place of a valid
  // first one.
  if (otherVerdict) *otherVerdict = diagnosis.otherVerdict;
  else if (verdict == HyxQelObject_Valid) verdict = diagnosis.otherVerdict;
  if (factory) *factory = diagnosis.factory;
}

void HyxQelValidObjectKbQel(HyxQelObject* object, unsigned type) {
  HyxIQelUnknown* interface;
  HyxQelObject_Invalidity verdict;
  HyxQelValidObjectKbQelDiag(object, interface, verdict, type);
  // A destroyed object has no interface left, so the error names its own address.
  if (verdict == HyxQelObject_Destroyed) interface = reinterpret_cast<HyxIQelUnknown*>(object);
  RaiseUnlessValid(interface, verdict, type, nullptr);
}

void HyxQelValidObjectKbQelDiag(HyxQelObject* object, HyxIQelUnknown*& interface, HyxQelObject_Invalidity& verdict,
                                unsigned type) {
  interface = nullptr;
  verdict = HyxQelObject_Null;
  if (!object) return;
  // The memory of a destroyed object bears the same mark as that of a destroyed interface.
  verdict = HyxQelObject_Destroyed;
  if (HyxQelNameBadAddressKb(reinterpret_cast<HyxIQelUnknown*>(object))) return;
  interface = object->GetInterface();
  // A container has no container of its own to show, so it doesn't count as removed.
  const bool isRemoved = !object->IsContainer() && !object->GetContainerImpl();
  if (type && !object->IsATypeOf(type)) verdict = HyxQelObject_UnexpectedType;
  else verdict = isRemoved ? HyxQelObject_Removed : HyxQelObject_Valid;
}

HyxGeoFactory* HyxQelValidObjectThrow(HyxIQelUnknown* object, HyxQelObject_Invalidity verdict, unsigned type,
                                      HyxIQelUnknown* other, HyxQelObject_Invalidity otherVerdict,
                                      HyxGeoFactory* factory) {
  // The faults of the first object come first. For the second one the two change places, so that
  // the message names the faulty one.
  RaiseUnlessValid(object, verdict, type, other);
  RaiseUnlessValid(other, otherVerdict, type, object);
  return factory;
}

// Names the address and not the object, since asking for a name would mean calling the object.
void HyxQelValidObject_InvalidAddress(HyxIQelUnknown* object) {
  HyxGeoObInError::Raise("GeoObIntValidObject_InvalidAddress_ERR_1920",
                         HyxUnicodeString::Format("%p", static_cast<void*>(object)));
}

void HyxQelValidObject_NotKbModelisation(HyxIQelUnknown* object) {
  HyxGeoObInError::Raise("GeoObIntValidObject_NotModelisation_ERR_1921", NameOf(object));
}

void HyxQelValidObject_UnexpectedType(HyxIQelUnknown* object, unsigned type) {
  // For example, 26 is shown as 0000001A.
  HyxGeoObInError::Raise("GeoObIntValidObject_UnexpectedType_ERR_1922", NameOf(object),
                         HyxUnicodeString::Format("%08X", type));
}

void HyxQelValidObject_RemovedObject(HyxIQelObject* object, int followTag) {
  if (followTag && object) {
    HyxGeoDebug::HyxQelFollowTag_Tag = object->GetPersistentTag();
    hyxvdusetag(&HyxGeoDebug::HyxQelFollowTag_Tag, HyxGeoDebug::HyxQelFollowTag_Tag);
  }
  HyxGeoObInError::Raise("GeoObIntValidObject_RemovedObject_ERR_1923", NameOf(object));
}

void HyxQelValidObject_IncompatibleContainer(HyxIQelUnknown* object, HyxIQelUnknown* other) {
  HyxGeoObInError::Raise("GeoObIntValidObject_IncompatibleContainer_ERR_1924", NameOf(object), NameOf(other));
}
