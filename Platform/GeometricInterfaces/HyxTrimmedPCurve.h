#pragma once
#include "HyxPCurve.h"

class HyxTrimmedPCurve : public HyxPCurve {
  HyxDeclareInterface(HyxTrimmedPCurve, HyxPCurve)

  virtual HyxPCurve* GetPCurve() const = 0;   // the underlying p-curve, same parameter
};
