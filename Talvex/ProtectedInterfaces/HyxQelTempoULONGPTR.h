#pragma once
#include "HyxQelVirtual.h"

class HyxGeoFactory;
class HyxIQelUnknown;

// While it lives, each object of one factory can be given a number, or an address. A factory has one at a time.
class HyxQelTempoULONGPTR : public HyxQelVirtual {
public:
  // the caller deletes it; null without the implementation library
  static HyxQelTempoULONGPTR* Create(HyxGeoFactory*);

  virtual HyxGeoFactory* Factory() const = 0;                                  // the implicit one
  virtual unsigned char Get(HyxIQelUnknown*, unsigned long long& value) = 0;   // 0 when the object has none
  virtual void Set(HyxIQelUnknown*, unsigned long long value) = 0;
  virtual void Unset(HyxIQelUnknown*) = 0;

protected:
  explicit HyxQelTempoULONGPTR(HyxGeoFactory*) {}
};
