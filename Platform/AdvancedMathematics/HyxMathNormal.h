#pragma once
#include "HyxMathConstants.h"
#include "HyxMathPoint.h"
#include "HyxQelVirtual.h"

class HyxMathFunctionXY;
class HyxSoftwareConfiguration;
class HyxTolerance;

// Unit normal of a surface, along Su ^ Sv, with its exact derivatives.
class HyxMathNormal : public HyxQelVirtual {
public:
  // It refers to the three coordinates and doesn't own them. (u0, v0) is a place that has a normal, such as the middle.
  HyxMathNormal(const HyxMathFunctionXY* x, const HyxMathFunctionXY* y, const HyxMathFunctionXY* z, double u0,
                double v0);
  // These two have no effect.
  void SetTolerance(const HyxTolerance&) {}
  void SetSoftwareConfiguration(HyxSoftwareConfiguration*) {}

  // Gives the normal and its first and second derivatives, as far as the mask asks for them (HyxMathConstants.h); a
  // null output is skipped. At a pole or an apex it gives those a millionth of the way towards (u0, v0). When there is
  // no normal there either, it gives null vectors and answers HyxMathSingular.
  HyxMathDiagnostic Eval(double u, double v, int mask, HyxMathVector* n, HyxMathVector* nu = nullptr,
                         HyxMathVector* nv = nullptr, HyxMathVector* nuu = nullptr, HyxMathVector* nuv = nullptr,
                         HyxMathVector* nvv = nullptr) const;

  // Gives the normal and its derivatives up to `order`, which is 2 at most, from the derivatives of a surface up to one
  // order more. Both arrays have the order of HyxMathFunctionXY::EvalJet. Where the surface has no normal it answers
  // false and writes nothing.
  static bool EvalJet(const HyxMathVector (&surface)[10], int order, HyxMathVector* normal);

private:
  const HyxMathFunctionXY* _coordinates[3];
  double _u0, _v0;
};
