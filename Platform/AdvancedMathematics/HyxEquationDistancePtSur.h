#pragma once
#include "HyxMathCompound.h"
#include "HyxMathPoint.h"

// Squared distance from a point to a surface: |S(u, v) - P|^2. Set the point, then use MinimizeNewton and Eval.
class HyxEquationDistancePtSur : public HyxMathCompoundXY {
public:
  HyxMathDeclareFunction(HyxEquationDistancePtSur, HyxMathFunctionXY, HyxMathNotStreamed);

  // Refers to the coordinates.
  HyxEquationDistancePtSur(HyxSoftwareConfiguration*, const HyxMathFunctionXY* x, const HyxMathFunctionXY* y,
                           const HyxMathFunctionXY* z, const HyxTolerance&);
  void SetPoint(const HyxMathPoint& P) { _point = P; }   // the origin at first

  void EvalJet(double u, double v, int order, double* jet) const override;
  void EvalJet(const HyxMathInterval& u, const HyxMathInterval& v, int order, HyxMathInterval* jet) const override;

private:
  template <class T> void Formula(const T& u, const T& v, int order, T* jet) const;

  HyxMathPoint _point;
};
