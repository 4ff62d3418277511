#pragma once
#include "HyxCurveAsShape.h"
#include "HyxSurfaceQel.h"

// What lies to `to` as the range does to `from`. Ends stay ends, and equal ranges change nothing, to the last bit.
inline HyxRange HyxInProportion(const HyxRange& range, const HyxRange& from, const HyxRange& to) {
  const auto image = [&](double x) { return x == from.high ? to.high : to.At(from.RatioOf(x)); };
  return from == to ? range : HyxRange{image(range.low), image(range.high)};
}

// Base of the surfaces that are made of curves in u, and of a line or a circle in v through each of their points. There
// is one patch in v.
//
// They follow their curves. When a curve is defined anew and its limits change with that, as those of a circle do with
// its radius, what the surface uses of it changes in proportion. Trimming a curve changes nothing.
class HyxSweptQel : public HyxSurfaceQel {
  HyxDeclareClass(HyxSweptQel, HyxSurfaceQel)

  // along u, with the nearest v of each
  HyxUV<double> FindNearest(const HyxMathPoint&, const HyxUV<HyxRange>&, double reach) const override;

protected:
  // What was last seen of the limits of a curve.
  class CurveWatch {
  public:
    CurveWatch() = default;
    explicit CurveWatch(const HyxCurve& curve) : _seen(LimitsOf(curve)) {}

    static HyxRange LimitsOf(const HyxCurve&);
    // what has become of a range on the curve
    HyxRange Follow(const HyxCurve&, const HyxRange& used, bool isRedefined);

  private:
    HyxRange _seen;
  };

  using HyxSurfaceQel::HyxSurfaceQel;

  virtual double NearestV(const HyxParamData& u, const HyxMathPoint&, const HyxRange& v) const = 0;
  virtual HyxRange FollowCurves(const HyxRange& limitsInU, bool isRedefined) = 0;   // answers the new limits

  // raises unless its diagonal is the resolution at least
  void CheckExtent(const char* what, const HyxMathBox&) const;

  // A new curve in the factory: that range of the curve, moved rigidly. Null unless it is an ellipse or a NURBS curve:
  // any other serves no better than the iso-parametric curve of the base.
  static HyxCurve* CreateMovedCopy(const HyxCurve&, const HyxRange&, const HyxMathTransformation&, HyxGeoFactory*);

private:
  class Feet;

  void Follow(Change) override;
};
