#pragma once
#include "HyxIsoParameter.h"
#include "HyxPCurve.h"

// Its (u, v) box is spanned by its two ends.
class HyxPLine : public HyxPCurve {
  HyxDeclareInterface(HyxPLine, HyxPCurve)

  virtual void GetStart(HyxSurParam&) const = 0;
  virtual void GetEnd(HyxSurParam&) const = 0;
  virtual HyxIsoParameter GetIsoParameter() const = 0;   // HyxIsoNone when oblique
};
