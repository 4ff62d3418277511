#pragma once
#include "HyxBaseUnknown.h"
#include "HyxGeometricType.h"
#include <cstddef>

class HyxQelObject;
class HyxTolerance;
inline constexpr GUID IID_HyxIQelUnknown = HyxNameToGuid("HyxIQelUnknown");

// The root of all interfaces of kernel objects: of geometry, of factories and of the session. A client holds only
// interfaces. The object behind one does the work, and shares its count with it.
//
// For those who implement an interface: none may have data of its own, because a kernel object carries its interface
// inside itself, in sizeof(HyxIQelUnknown) bytes. Interfaces lie in the memory pool of persistent objects, where the
// first 32-bit word of one that has ended is 0xFACADE17. An object that ends the interface inside it before its own end
// must write that word itself, after the destructor and through a volatile pointer.
class HyxIQelUnknown : public HyxBaseUnknown {
  HyxDeclareInterface(HyxIQelUnknown, HyxBaseUnknown)

  // Answers 1 when the object is of that HyxGeometricType or of a kind of it, and 0 otherwise. A circle answers 1 to
  // HyxCircleType, HyxConicType and HyxCurveType, and may be cast to each of these interfaces.
  virtual int IsATypeOf(unsigned type) const = 0;
  // Answers the kernel object behind the interface, without adding a reference. It answers null for geometry that is no
  // object of a factory, such as a curve that a client implements itself.
  virtual HyxQelObject* IsQelKb() const = 0;
  // Answers 1 when both objects are of exactly the same kind. It answers 0 when `other` is null or has no kernel object
  // behind it.
  virtual int IsSameTypeAs(HyxIQelUnknown* other) const = 0;
  // Answers the tolerances of the object's factory, which last until that is closed. An object without a factory
  // answers HyxGetDefaultTolerance().
  virtual const HyxTolerance& GetToleranceObject() const = 0;

  static void* operator new(size_t size);
  static void* operator new(size_t, void* room) { return room; }
  static void operator delete(void* interface, size_t size);
};
