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
  // Refers to the coordinates. (u0, v0) is a regular place, such as the middle.
  HyxMathNormal(const HyxMathFunctionXY* x, const HyxMathFunctionXY* y, const HyxMathFunctionXY* z, double u0,
                double v0);
  void SetTolerance(const HyxTolerance&) {}   // no effect, as the next one
  void SetSoftwareConfiguration(HyxSoftwareConfiguration*) {}

  // At a pole or an apex the answers are those a millionth of the way towards (u0, v0). 10 and zeros when there is no
  // normal either. Masks as for functions: 1 the normal, 2 its first derivatives, 4 its second ones; null outputs are
  // skipped.
  HyxMathDiagnostic Eval(double u, double v, int mask, HyxMathVector* n, HyxMathVector* nu = nullptr,
                         HyxMathVector* nv = nullptr, HyxMathVector* nuu = nullptr, HyxMathVector* nuv = nullptr,
                         HyxMathVector* nvv = nullptr) const;

  // The normal and its derivatives up to `order`, 2 at most, from those of a surface up to one more; both as
  // HyxMathFunctionXY::EvalJet orders them. False, and nothing is written, where the surface has no normal.
  static bool EvalJet(const HyxMathVector (&surface)[10], int order, HyxMathVector* normal);

private:
  const HyxMathFunctionXY* _coordinates[3];
  double _u0, _v0;
};
