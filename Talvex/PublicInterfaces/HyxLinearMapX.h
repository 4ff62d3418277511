#pragma once
#include "HyxIdentityMapX.h"

// A mapping between two curves whose parameters differ by a scale and a shift: c on the curve corresponds to
// scale * c + shift on the reference curve.
//
// A scale of 0 takes the whole curve to one parameter, so there is no way back: every conversion to the curve then
// answers the low end of its range, and what needs the inverse raises HyxTalvexInputError::
// InvalidInputCurveDoesNotBelongToEdgeCurve.
class HyxLinearMapX : public HyxIdentityMapX {
public:
  HyxDeclareMapping(HyxLinearMapX, Linear)

  // Leads from the limits of one curve to those of the other, turned round when the orientation is negative. Limits of
  // the curve without length are refused as by Set.
  HyxLinearMapX(const HyxCurve* refCurve, const HyxCrvLimits& refLimits, const HyxCurve* curve,
                const HyxCrvLimits& curveLimits, double maxGap, short orientation);
  HyxLinearMapX(const HyxCurve* refCurve, const HyxCrvLimits& refLimits, const HyxCurve* curve,
                const HyxCrvLimits& curveLimits, double maxGap, double scale, double shift);
  HyxLinearMapX(const HyxCurve* refCurve, double refLow, double refHigh, const HyxCurve* curve, double curveLow,
                double curveHigh, double maxGap, double scale, double shift);
  // Leads through the pairs (r1, c1) and (r2, c2) of parameters on the reference curve and on the curve, as Set does.
  HyxLinearMapX(const HyxCurve* refCurve, const HyxCrvLimits& refLimits, const HyxCurve* curve,
                const HyxCrvLimits& curveLimits, double maxGap, double r1, double c1, double r2, double c2);
  explicit HyxLinearMapX(const HyxLinearMapX* other);
  HyxLinearMapX(const HyxLinearMapX&) = default;
  HyxLinearMapX& operator=(const HyxLinearMapX&) = default;

  // With `inverse`, the scale and the shift that lead from the reference curve to the curve. They are not finite when
  // the scale is 0.
  double GetScale(short inverse = 0) const { return inverse ? 1 / _scale : _scale; }
  double GetShift(short inverse = 0) const { return inverse ? -_shift / _scale : _shift; }

  // The function is the mapping itself; the last two arguments are not used. It is null for the way back from a scale
  // of 0.
  HyxMathFunctionX* CreateFunctionX(short direction, unsigned char useLimits, const double* values) const override;
  short GetOrientation() const override { return _scale >= 0 ? 1 : -1; }

  void Stream(HyxQelStream&) override;
  void UnStream(HyxQelStream&) override;
  HyxMapX* SetCurve(const HyxCurve* old, const HyxCurve* replacement, const HyxMathTransformation1D*) override;
  void Invert() override;
  HyxMapX* Simplify() const override;
  void Dump(HyxQelOutput&) const override;

  virtual void Set(double scale, double shift);
  // Leads through the pairs (r1, c1) and (r2, c2) of parameters on the reference curve and on the curve. Equal
  // parameters on the curve raise HyxTalvexInputError::InvalidInputCurveDoesNotBelongToEdgeCurve.
  virtual void Set(double r1, double c1, double r2, double c2);

protected:
  void Compose(const HyxMapX* other, const HyxCurve* common) override;
  double GetEquivalentParamOnRefCurve(double onCurve, short refine) const override;
  double GetEquivalentParamOnCurve(double onRefCurve, short refine) const override;

private:
  double _scale = 1, _shift = 0;
};
