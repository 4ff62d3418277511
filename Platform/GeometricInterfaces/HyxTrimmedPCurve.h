#pragma once
#include "HyxPCurve.h"

// The (u, v) of another p-curve, with limits and a surface of its own. It has the parameter, the arcs and the maximal
// limits of that other curve. It keeps the other curve in the model, and follows its changes.
class HyxTrimmedPCurve : public HyxPCurve {
  HyxDeclareInterface(HyxTrimmedPCurve, HyxPCurve)

  // The p-curve that it takes its (u, v) from.
  virtual HyxPCurve* GetPCurve() const = 0;
};
