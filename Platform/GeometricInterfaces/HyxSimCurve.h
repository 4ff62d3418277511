#pragma once
#include "HyxEdgeCurve.h"

// A chain of curves, in the order of Next.
class HyxSimCurve : public HyxEdgeCurve {
  HyxDeclareInterface(HyxSimCurve, HyxEdgeCurve)

  virtual double GetTolerance() const = 0;
};
