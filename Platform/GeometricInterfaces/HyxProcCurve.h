#pragma once
#include "HyxCurve.h"

class HyxProcCurveDef;

// Evaluates through its definition, on a base curve.
class HyxProcCurve : public HyxCurve {
  HyxDeclareInterface(HyxProcCurve, HyxCurve)

  virtual HyxCurve* GetCurve() const = 0;
  // may be null; its kind 3 keeps the continuity of the base, others lose one order
  virtual HyxProcCurveDef* GetDefinition() const = 0;
};
