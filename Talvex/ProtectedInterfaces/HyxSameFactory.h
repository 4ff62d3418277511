#pragma once
#include "HyxRootSharedDataQel.h"

// Answers whether both are the same open factory. Each may be given by its explicit or its implicit interface. Null is
// the same as nothing.
inline bool HyxIsSameFactory(const HyxGeoFactory* one, const HyxGeoFactory* other) {
  const HyxRootSharedDataQel* const contents = HyxRootSharedDataQel::GetSharedData(one);
  return contents && contents == HyxRootSharedDataQel::GetSharedData(other);
}
