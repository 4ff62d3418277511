#pragma once
#include "HyxIdentityMapX.h"
#include <memory>

// A mapping that two functions give: one leads from the parameter of the reference curve to that of the curve, the
// other leads back. Each function has a domain, and a parameter outside goes to its nearer end. It serves where the
// relation is known as a formula that is not linear.
class HyxMathFunctionMapX : public HyxIdentityMapX {
public:
  HyxDeclareMapping(HyxMathFunctionMapX, MathFunction)

  // With `duplicate` the functions are copied, and stay the caller's. Without it the mapping takes them over, and
  // deletes them.
  HyxMathFunctionMapX(const HyxCurve* refCurve, const HyxCrvLimits& refLimits, const HyxCurve* curve,
                      const HyxCrvLimits& curveLimits, double maxGap, HyxMathFunctionX* toCurve, double toCurveLow,
                      double toCurveHigh, HyxMathFunctionX* toRefCurve, double toRefCurveLow, double toRefCurveHigh,
                      short duplicate);
  HyxMathFunctionMapX(const HyxCurve* refCurve, double refLow, double refHigh, const HyxCurve* curve, double curveLow,
                      double curveHigh, double maxGap, HyxMathFunctionX* toCurve, double toCurveLow, double toCurveHigh,
                      HyxMathFunctionX* toRefCurve, double toRefCurveLow, double toRefCurveHigh, short duplicate);
  explicit HyxMathFunctionMapX(const HyxMathFunctionMapX* other);
  HyxMathFunctionMapX(const HyxMathFunctionMapX&);
  HyxMathFunctionMapX& operator=(const HyxMathFunctionMapX&);
  ~HyxMathFunctionMapX() override;

  // The function that takes a parameter of this curve. It stays the mapping's.
  HyxMathFunctionX* GetFunction(const HyxCurve*) const;

  size_t GetDynamicMemoryBytes() const override;
  // The domain of the function that takes a parameter of this curve, from its smaller end to its larger one.
  void GetMappingLimits(const HyxCurve*, double& low, double& high) const override;
  // A copy of one of the functions; the last two arguments are not used.
  HyxMathFunctionX* CreateFunctionX(short direction, unsigned char useLimits, const double* values) const override;
  short GetOrientation() const override;
  unsigned char IsStreamable(int version, unsigned char& mustStream) const override;
  HyxMapX* SetCurve(const HyxCurve* old, const HyxCurve* replacement, const HyxMathTransformation1D*) override;
  void Invert() override;
  HyxMapX* Simplify() const override { return const_cast<HyxMathFunctionMapX*>(this); }
  // Does nothing, and answers -1.
  int Unextrapolate(const HyxCrvLimits&, double /*tolerance*/, int /*mode*/) override { return -1; }
  void Dump(HyxQelOutput&) const override;
  void AdjustLimits() override {}   // does nothing

protected:
  void Compose(const HyxMapX* other, const HyxCurve* common) override;
  double GetEquivalentParamOnRefCurve(double onCurve, short refine) const override;
  double GetEquivalentParamOnCurve(double onRefCurve, short refine) const override;
  double GetApproximateEquivalentParamOnRefCurve(double onCurve, const double& tolerance) const override;
  double GetApproximateEquivalentParamOnCurve(double onRefCurve, const double& tolerance) const override;

private:
  struct Conversion {
    std::unique_ptr<HyxMathFunctionX> function;
    double low, high;   // its domain, with the ends in either order
  };

  Conversion _toCurve, _toRefCurve;
};
