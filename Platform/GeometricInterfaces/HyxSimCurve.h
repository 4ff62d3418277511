#pragma once
#include "HyxEdgeCurve.h"

// An edge curve of several curves, each of which describes the whole edge. The factory of this library creates none:
// its creators raise an error.
class HyxSimCurve : public HyxEdgeCurve {
  HyxDeclareInterface(HyxSimCurve, HyxEdgeCurve)

  // The distance within which its curves are taken to be the same.
  virtual double GetTolerance() const = 0;
};
