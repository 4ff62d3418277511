#pragma once
#include "HyxBaseUnknown.h"
#include <memory>

struct HyxReleaser {
  void operator()(HyxBaseUnknown* object) const { object->Release(); }
};

// One reference on a counted object, released at its end. Made from a pointer, it takes over a reference that is there
// already.
template <class T> using HyxKept = std::unique_ptr<T, HyxReleaser>;

// The same with a reference of its own; null allowed.
template <class T> HyxKept<T> HyxKeep(T* object) {
  if (object) object->AddRef();
  return HyxKept<T>(object);
}
