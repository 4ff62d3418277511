#pragma once
#include "HyxMapX.h"

// A mapping between two curves that share one parameter: the same number stands for corresponding points. One range
// serves both curves, and a parameter outside goes to its nearer end.
class HyxTrivialMapX : public HyxMapX {
public:
  HyxDeclareMapping(HyxTrivialMapX, Trivial)

  // The ends of the range may come in either order.
  HyxTrivialMapX(const HyxCurve* refCurve, const HyxCrvLimits&, const HyxCurve* curve, double maxGap);
  HyxTrivialMapX(const HyxCurve* refCurve, double low, double high, const HyxCurve* curve, double maxGap);
  explicit HyxTrivialMapX(const HyxTrivialMapX* other);
  HyxTrivialMapX(const HyxTrivialMapX&) = default;
  HyxTrivialMapX& operator=(const HyxTrivialMapX&) = default;

  double GetRefCurveLow() const { return _refRange.low; }
  double GetRefCurveHigh() const { return _refRange.high; }

  // Takes the two ends as they come. Give them in order.
  void SetLimits(const HyxCurve*, const HyxCrvLimits&) override;
  void GetLimits(const HyxCurve*, HyxCrvParam& low, HyxCrvParam& high) const override;
  void GetLimits(const HyxCurve*, HyxCrvLimits&) const override;
  double GetMaxGap() const override { return _maxGap; }
  // Measures the gap as HyxEdgeCurveGapUtil does. The answer is at most a thousandth of the model size.
  double ComputeMaxGap() override;
  void ForceMaxGap(double maxGap) override {
    _maxGap = maxGap;
    NoteChange();
  }

  void Stream(HyxQelStream&) override;
  void UnStream(HyxQelStream&) override;
  int GetStreamSortingKey(HyxQelStream&) const override;
  int HasCommonStreamData(const HyxMapX* other, HyxQelStream&) const override;
  void CopyCommonStreamData(const HyxMapX* other, int count, HyxQelStream&) override;
  unsigned char IsStreamable(int version, unsigned char& mustStream) const override;

  const HyxCurve* GetCurve() const override { return _curve; }
  HyxMapX* SetCurve(const HyxCurve* old, const HyxCurve* replacement, const HyxMathTransformation1D*) override;
  void SetCurves(const HyxCurve* refCurve, const HyxCurve* curve) override;
  void Invert() override;
  short IsContaining(const HyxCurve*) const override;
  int Unextrapolate(const HyxCrvLimits&, double tolerance, int mode) override;
  void Dump(HyxQelOutput&) const override;

protected:
  using Range = HyxParamRange<double>;

  static constexpr double LargestGap = 1e-3;   // that ComputeMaxGap records, as a part of the model size

  // The ends of the limits, as they come. The second form raises for SetLimits when one is no number.
  static Range RangeOf(const HyxCrvLimits&);
  static Range CheckedRangeOf(const HyxCrvLimits&);
  // The range on one of the two curves.
  virtual const Range& RangeOn(const HyxCurve*) const;
  // SetCurve of a mapping of equal parameters, which becomes a linear one. `curveRange` is its range on the curve.
  HyxMapX* SetCurveAsLinear(const Range& curveRange, const HyxCurve* old, const HyxCurve* replacement,
                            const HyxMathTransformation1D&) const;
  // The sorting key of common stream data with this range, from 1 to 256.
  static int SortingKey(const Range&);

  void Compose(const HyxMapX* other, const HyxCurve* common) override;
  double GetEquivalentDouble(const HyxCurve* from, double param, short refine) const override;
  void UpdateLimits() override;

  const HyxCurve* _curve;
  double _maxGap;
  Range _refRange;   // on the reference curve
};
