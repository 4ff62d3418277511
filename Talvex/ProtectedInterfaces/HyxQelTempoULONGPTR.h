#pragma once
#include "HyxQelVirtual.h"

class HyxGeoFactory;
class HyxIQelUnknown;

// The temporary values of a factory. While this store lives, each object of the factory can be given one number or
// address. A factory has at most one store at a time.
class HyxQelTempoULONGPTR : public HyxQelVirtual {
public:
  // Makes the store, which the caller deletes. It answers null if the implementation library is missing.
  static HyxQelTempoULONGPTR* Create(HyxGeoFactory*);

  // Answers the implicit interface of the factory.
  virtual HyxGeoFactory* Factory() const = 0;

  // Answers 0 if the object has no value.
  virtual unsigned char Get(HyxIQelUnknown*, unsigned long long& value) = 0;
  virtual void Set(HyxIQelUnknown*, unsigned long long value) = 0;
  virtual void Unset(HyxIQelUnknown*) = 0;

protected:
  explicit HyxQelTempoULONGPTR(HyxGeoFactory*) {}
};
