#pragma once
#include "HyxTrivialMapX.h"

class HyxTolerance;

// A mapping between two curves that share one parameter, each within a range of its own. The equivalent of a parameter
// is that same number, brought back into the range of the other curve.
//
// It is the base of all mappings between two curves whose parameters differ. These override
// GetEquivalentParamOnRefCurve and GetEquivalentParamOnCurve, and most else here follows from that.
class HyxIdentityMapX : public HyxTrivialMapX {
public:
  HyxDeclareMapping(HyxIdentityMapX, Identity)

  // The ends of each range may come in either order.
  HyxIdentityMapX(const HyxCurve* refCurve, const HyxCrvLimits& refLimits, const HyxCurve* curve,
                  const HyxCrvLimits& curveLimits, double maxGap);
  HyxIdentityMapX(const HyxCurve* refCurve, double refLow, double refHigh, const HyxCurve* curve, double curveLow,
                  double curveHigh, double maxGap);
  explicit HyxIdentityMapX(const HyxIdentityMapX* other);
  HyxIdentityMapX(const HyxIdentityMapX&) = default;
  HyxIdentityMapX& operator=(const HyxIdentityMapX&) = default;

  double GetCurveLow() const { return _curveRange.low; }
  double GetCurveHigh() const { return _curveRange.high; }

  void SetLimits(const HyxCurve*, const HyxCrvLimits&) override;
  // With `useLimits` the function is the straight line through two pairs of parameters. They are those of `values`,
  // which holds x1, x0, y1 and y0, or else the ends of the two ranges. Pairs with one x give null. Without `useLimits`
  // it is the function t to t.
  HyxMathFunctionX* CreateFunctionX(short direction, unsigned char useLimits, const double* values) const override;

  void Stream(HyxQelStream&) override;
  void UnStream(HyxQelStream&) override;
  int GetStreamSortingKey(HyxQelStream&) const override;
  int HasCommonStreamData(const HyxMapX* other, HyxQelStream&) const override;
  void CopyCommonStreamData(const HyxMapX* other, int count, HyxQelStream&) override;

  HyxMapX* SetCurve(const HyxCurve* old, const HyxCurve* replacement, const HyxMathTransformation1D*) override;
  void Invert() override;
  HyxMapX* Simplify() const override;
  int Unextrapolate(const HyxCrvLimits&, double tolerance, int mode) override;
  void Dump(HyxQelOutput&) const override;
  void AdjustLimits() override;

protected:
  // Raises what SetCurve raises for these arguments. A kind that changes data of its own there calls this first.
  void CheckReplacement(const HyxCurve* old, const HyxCurve* replacement, const HyxMathTransformation1D*) const;

  // Whether both ranges have the same ends, within the tolerance.
  bool HasEqualRanges(const HyxTolerance&) const;

  const Range& RangeOn(const HyxCurve*) const override;
  void Compose(const HyxMapX* other, const HyxCurve* common) override;
  double GetEquivalentDouble(const HyxCurve* from, double param, short refine) const override;
  double GetApproximateEquivalentDouble(const HyxCurve* from, double param, const double& tolerance) const override;

  // The one-way conversions. They don't look at the ranges of the mapping. The approximate ones are exact unless a kind
  // overrides them.
  virtual double GetEquivalentParamOnRefCurve(double onCurve, short refine) const;
  virtual double GetEquivalentParamOnCurve(double onRefCurve, short refine) const;
  virtual double GetApproximateEquivalentParamOnRefCurve(double onCurve, const double& tolerance) const;
  virtual double GetApproximateEquivalentParamOnCurve(double onRefCurve, const double& tolerance) const;

  Range _curveRange;
};
