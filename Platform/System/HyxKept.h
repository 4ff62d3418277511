#pragma once
#include "HyxBaseUnknown.h"
#include <memory>

struct HyxReleaser {
  void operator()(HyxBaseUnknown* object) const { object->Release(); }
};

// Holds one reference on a counted object, and releases it at the end of the scope. Made from a pointer, it takes over
// a reference that the caller has already.
template <class T> using HyxKept = std::unique_ptr<T, HyxReleaser>;

// Adds a reference to the object and holds it. A null object gives an empty holder.
template <class T> HyxKept<T> HyxKeep(T* object) {
  if (object) object->AddRef();
  return HyxKept<T>(object);
}

// Holds a reference like HyxKept, and can be copied: each copy holds a reference of its own.
template <class T> class HyxShared {
public:
  HyxShared() = default;
  explicit HyxShared(T* object) : _kept(HyxKeep(object)) {}   // adds a reference; null is allowed
  HyxShared(const HyxShared& other) : HyxShared(other.Get()) {}
  HyxShared& operator=(const HyxShared& other) {
    _kept = HyxKeep(other.Get());
    return *this;
  }
  HyxShared(HyxShared&&) noexcept = default;
  HyxShared& operator=(HyxShared&&) noexcept = default;

  T* Get() const { return _kept.get(); }

private:
  HyxKept<T> _kept;
};
