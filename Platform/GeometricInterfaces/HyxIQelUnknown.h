#pragma once
#include "HyxBaseUnknown.h"
#include "HyxGeometricType.h"
#include <cstddef>

class HyxQelObject;
class HyxTolerance;
inline constexpr GUID IID_HyxIQelUnknown = HyxNameToGuid("HyxIQelUnknown");

// Root of all interfaces of kernel objects. None of them holds data of its own, so sizeof(HyxIQelUnknown) bytes are
// room for any: kernel objects carry their interface inside. An interface lies in the memory pool of persistent
// objects; where one has ended, its first 32-bit word is 0xFACADE17. An object that ends the interface inside it early
// stores that word itself, after the destructor and volatile.
class HyxIQelUnknown : public HyxBaseUnknown {
  HyxDeclareInterface(HyxIQelUnknown, HyxBaseUnknown)

  unsigned GetOwnCount() const { return _RefCount; }   // the interface's own count, 1 while it is built

  virtual int IsATypeOf(unsigned type) const = 0;   // a HyxGeometricType; 0 or 1
  // the kernel object behind; null for extension, temporary and client geometry
  virtual HyxQelObject* IsQelKb() const = 0;
  virtual int IsSameTypeAs(HyxIQelUnknown*) const = 0;          // 0 for null or an interface without kernel object
  virtual const HyxTolerance& GetToleranceObject() const = 0;   // the factory's; the default tolerance without one

  static void* operator new(size_t size);
  static void* operator new(size_t, void* room) { return room; }
  static void operator delete(void* interface, size_t size);
};
