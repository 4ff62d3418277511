#pragma once
#include "HyxPoint.h"

class HyxSurParam;

class HyxPointOnSurface : public HyxPoint {
  HyxDeclareInterface(HyxPointOnSurface, HyxPoint)

  virtual HyxSurface* GetSurface() const = 0;
  virtual void GetParam(HyxSurParam&) const = 0;
};
