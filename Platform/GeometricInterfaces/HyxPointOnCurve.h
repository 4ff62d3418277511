#pragma once
#include "HyxPoint.h"

class HyxCrvParam;

class HyxPointOnCurve : public HyxPoint {
  HyxDeclareInterface(HyxPointOnCurve, HyxPoint)

  virtual HyxCurve* GetCurve() const = 0;
  virtual void GetParam(HyxCrvParam&) const = 0;
};
