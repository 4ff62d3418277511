#pragma once
#include "HyxKept.h"
#include "HyxQelTempoULONGPTR.h"

class HyxQelContainer;

// The temporary values of a factory, kept in the objects themselves and cleared at its end. The factory may be closed
// before that. Fatal are: a factory that is closed or has one already; an interface that is null, without kernel
// object, or of a removed one.
class HyxVdTempoULONGPTR : public HyxQelTempoULONGPTR {
public:
  explicit HyxVdTempoULONGPTR(HyxGeoFactory*);
  ~HyxVdTempoULONGPTR() override;

  HyxGeoFactory* Factory() const override;
  unsigned char Get(HyxIQelUnknown*, unsigned long long& value) override;
  void Set(HyxIQelUnknown*, unsigned long long value) override;
  void Unset(HyxIQelUnknown*) override;

private:
  HyxKept<HyxQelContainer> _container;   // the implicit one
};
