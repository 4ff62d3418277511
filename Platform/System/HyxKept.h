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
