#pragma once
#include "HyxLaw.h"

class HyxSTypeLaw : public HyxLaw {
  HyxDeclareInterface(HyxSTypeLaw, HyxLaw)

  virtual HyxSTypeLaw* Copy(HyxGeoFactory*) const = 0;   // into that factory
};
