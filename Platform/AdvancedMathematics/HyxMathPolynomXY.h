#pragma once
#include "HyxMathCompound.h"

// Two-variable polynomial: the sum of c[a * (dv + 1) + b] (u - originU)^a (v - originV)^b.
class HyxMathPolynomXY : public HyxMathExactFunctionXY {
public:
  HyxMathDeclareFunction(HyxMathPolynomXY, HyxMathFunctionXY,
                         std::max(_du, _dv) > HyxMathMaxStreamedDegree ? HyxMathNotStreamed : HyxMathStreamedPolynomXY);

  // du and dv are the degrees. A null array makes all coefficients 0.
  HyxMathPolynomXY(int du, int dv, const double* c, double originU = 0.0, double originV = 0.0);
  void SetCoefficients(int du, int dv, const double* c);   // origins unchanged

  void EvalJet(double u, double v, int order, double* jet) const override;
  void EvalJet(const HyxMathInterval& u, const HyxMathInterval& v, int order, HyxMathInterval* jet) const override;
  void EvalRow(double u, int n, const double* v, int order, double* jets) const override;
  // The ranges of this - factor * other, in which what both have in common cancels out. IsAlike(*other) must hold.
  void EvalDifference(const HyxMathInterval& u, const HyxMathInterval& v, int order, HyxMathInterval* jet,
                      double factor, const HyxMathPolynomXY* other) const;
  bool IsAlike(const HyxMathPolynomXY& other) const {
    return _du == other._du && _dv == other._dv && _originU == other._originU && _originV == other._originV;
  }
  size_t GetDynamicMemoryBytes() const override { return _c.capacity() * sizeof(double); }

protected:
  void StreamData(HyxMathStream&) const override;

private:
  int _du, _dv;
  std::vector<double> _c;
  double _originU, _originV;
};

// The functions from here on are made of others. They copy the arrays that they are given. Except for the piecewise
// ones, their ranges hold only when the functions inside are continuous.

// A function of nu by nv patches between nu + 1 and nv + 1 increasing breaks. patches[i * nv + j] is evaluated at (u -
// uBreaks[i] + uStarts[i], v - vBreaks[j] + vStarts[j]), where null starts count as 0. An inner break belongs to the
// patch before it, and the outer patches go on beyond the ends. It refers to the patches, which may be of any class,
// and doesn't own them.
class HyxMathPiecewiseXY : public HyxMathCompoundXY {
public:
  HyxMathDeclareFunction(HyxMathPiecewiseXY, HyxMathFunctionXY, HyxMathStreamedPiecewiseXY);

  template <class F>
  HyxMathPiecewiseXY(int nu, const double* uBreaks, int nv, const double* vBreaks, F* const* patches,
                     const double* uStarts, const double* vStarts)
      : HyxMathPiecewiseXY({nu, uBreaks, uStarts}, {nv, vBreaks, vStarts},
                           HyxMathList<HyxMathFunctionXY>(1L * nu * nv, patches), false) {}

  void EvalJet(double u, double v, int order, double* jet) const override;
  void EvalJet(const HyxMathInterval& u, const HyxMathInterval& v, int order, HyxMathInterval* jet) const override;
  void EvalRow(double u, int n, const double* v, int order, double* jets) const override;
  size_t GetDynamicMemoryBytes() const override;

protected:
  HyxMathPiecewiseXY(HyxMathBreaks u, HyxMathBreaks v, const std::vector<const HyxMathFunctionXY*>& patches,
                     bool isOwner);
  void StreamData(HyxMathStream&) const override;

private:
  HyxMathBreaks _u, _v;
};

// A HyxMathPiecewiseXY that owns its patches.
class HyxMathPiecewiseXYDel : public HyxMathPiecewiseXY {
public:
  HyxMathDeclareFunction(HyxMathPiecewiseXYDel, HyxMathFunctionXY, HyxMathStreamedPiecewiseXY);

  template <class F>
  HyxMathPiecewiseXYDel(int nu, const double* uBreaks, int nv, const double* vBreaks, F* const* patches,
                        const double* uStarts, const double* vStarts)
      : HyxMathPiecewiseXY({nu, uBreaks, uStarts}, {nv, vBreaks, vStarts},
                           HyxMathList<HyxMathFunctionXY>(1L * nu * nv, patches), true) {}
};

// Numerator over denominator. Where the denominator is 0 it counts as the constant 1.
class HyxMathFractionXYDel : public HyxMathCompoundXY {
public:
  HyxMathDeclareFunction(HyxMathFractionXYDel, HyxMathFunctionXY, HyxMathStreamedFractionXY);

  // Owns the numerator. Of fractions that share a denominator the first one made owns it, the others don't; they may be
  // deleted in any order.
  HyxMathFractionXYDel(HyxMathFunctionXY* numerator, HyxMathFunctionXY* denominator, const HyxTolerance&,
                       HyxSoftwareConfiguration*, int ownsDenominator);

  void EvalJet(double u, double v, int order, double* jet) const override;
  void EvalJet(const HyxMathInterval& u, const HyxMathInterval& v, int order, HyxMathInterval* jet) const override;
  void EvalRow(double u, int n, const double* v, int order, double* jets) const override;
};

// valueFactor * f(uFactor u, vFactor v). Owns f.
class HyxMathScaleFunctionXY : public HyxMathCompoundXY {
public:
  HyxMathDeclareFunction(HyxMathScaleFunctionXY, HyxMathFunctionXY, HyxMathStreamedScaleXY);

  HyxMathScaleFunctionXY(HyxMathFunctionXY* f, double valueFactor, double uFactor, double vFactor);

  void EvalJet(double u, double v, int order, double* jet) const override;
  void EvalJet(const HyxMathInterval& u, const HyxMathInterval& v, int order, HyxMathInterval* jet) const override;

protected:
  void StreamData(HyxMathStream&) const override;

private:
  template <class T> void Formula(const T& u, const T& v, int order, T* jet) const;

  double _valueFactor, _uFactor, _vFactor;
};

// A new function, which the caller deletes: the sum of coef[i] f[i], plus a constant. It refers to the f[i] and doesn't
// own them. It is null when n is below 1 or an f[i] is null.
HyxMathFunctionXY* CreateCombination(int n, const HyxMathFunctionXY* const* f, const double* coef, double constant);
