#pragma once
#include "HyxKept.h"
#include "HyxQelTempoULONGPTR.h"

class HyxQelContainer;

// A table of one temporary value for each object of a factory. The values are kept in the objects themselves, and are
// cleared when the table ends. The factory may be closed before that.
//
// It is fatal to make a table for a factory that is closed or has one already. It is also fatal to pass an interface
// that is null, has no kernel object behind it, or is that of a removed object.
class HyxVdTempoULONGPTR : public HyxQelTempoULONGPTR {
public:
  explicit HyxVdTempoULONGPTR(HyxGeoFactory*);
  ~HyxVdTempoULONGPTR() override;

  HyxGeoFactory* Factory() const override;
  unsigned char Get(HyxIQelUnknown*, unsigned long long& value) override;
  void Set(HyxIQelUnknown*, unsigned long long value) override;
  void Unset(HyxIQelUnknown*) override;

private:
  HyxKept<HyxQelContainer> _container;   // the factory's implicit container
};
