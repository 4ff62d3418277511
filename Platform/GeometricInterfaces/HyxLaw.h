#pragma once
#include "HyxGeometry.h"

class HyxMathFunctionX;

// Function of one variable that shapes sweeps and fillets.
class HyxLaw : public HyxGeometry {
  HyxDeclareInterface(HyxLaw, HyxGeometry)

  virtual short GetContinuity() const = 0;                      // order of continuity
  virtual const HyxMathFunctionX* GetFunction() const = 0;      // the law's own, valid while the law lives
  virtual void GetRange(double& low, double& high) const = 0;   // of the variable
};
