#pragma once
#include "HyxEdgeCurve.h"

// An edge curve of several curves, each of which describes the whole edge.
class HyxSimCurve : public HyxEdgeCurve {
  HyxDeclareInterface(HyxSimCurve, HyxEdgeCurve)

  // The distance within which its curves are taken to be the same: the one that was given when it was made. It is also
  // the recorded gap.
  virtual double GetTolerance() const = 0;
};
