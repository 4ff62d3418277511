#pragma once
#include "HyxSurface.h"

// Fillets of every kind.
class HyxFilletSurface : public HyxSurface {
  HyxDeclareInterface(HyxFilletSurface, HyxSurface)

  virtual unsigned char IsRadiusConstant() const = 0;
  virtual double GetRadius(const HyxSurParam&) const = 0;
  virtual HyxSurface* GetReferenceSurface() const = 0;   // the support whose parameters it shares, or null
};
