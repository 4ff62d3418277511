#pragma once
#include "HyxCurveAsShape.h"
#include "HyxMovement.h"
#include "HyxStoredValues.h"
#include "HyxSurfaceQel.h"

// Maps a range by the linear map that takes `from` to `to`. Ends stay ends, and where `from` equals `to` the range
// stays as it is, to the last bit.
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

  // Searches along u only, and takes for each u the v that is nearest.
  HyxUV<double> FindNearest(const HyxMathPoint&, const HyxUV<HyxRange>&, double reach) const override;

protected:
  // What a surface takes of a curve, and how far it may be extended along that.
  struct Part {
    HyxRange limits, maximal;
  };
  // What there is of such a part. On a closed curve, the former maximal range tells which turn the surface stands on.
  static Part PartOf(const HyxCurve&, const Part& former);
  static Part PartOf(const HyxCurve& curve, const HyxRange& limits) { return PartOf(curve, {limits, limits}); }

  // What was last seen of a curve.
  class CurveWatch {
  public:
    CurveWatch() = default;
    explicit CurveWatch(const HyxCurve& curve)
        : _limits(LimitsOf(curve)), _maximal(HyxCurveAsShape(curve).GetArcs().range) {}
    bool operator==(const CurveWatch&) const = default;

    static HyxRange LimitsOf(const HyxCurve&);
    // Answers what has become of a part that is used of the curve.
    Part Follow(const HyxCurve&, const Part& used, bool isRedefined) const;
    // Whether there is less left of a range that is used, since the curve now ends at its former limits. So it does
    // when it is thinned while it is trimmed, and its parameters stay the same then.
    bool IsCutToLimits(const HyxCurve&, const HyxRange& used, const HyxRange& left) const;

    void Store(HyxStoredValues& values, const HyxCurve& curve) {
      values.Range(_limits);
      if (values.AreRead()) _maximal = HyxCurveAsShape(curve).GetArcs().range;
    }
    void Move(const HyxMathTransformation1D& map) {
      _limits = HyxImageOf(_limits, map);
      _maximal = HyxImageOf(_maximal, map);
    }

  private:
    HyxRange _limits, _maximal;
  };

  using HyxSurfaceQel::HyxSurfaceQel;

  virtual double NearestV(const HyxParamData& u, const HyxMathPoint&, const HyxRange& v) const = 0;
  virtual HyxRange FollowCurves(const HyxRange& limitsInU, bool isRedefined) = 0;   // answers the new limits

  // Raises HyxTalvexInputError::InvalidInputValueLargerThanR when the range shrinks to a point: when the diagonal of
  // its box, enlarged by the factor, is below the resolution. The box holds `with` as well.
  void CheckExtent(const char* what, const HyxCurveShape&, const HyxRange&, double factor = 1,
                   const HyxMathBox& with = {}) const;
  static constexpr HyxMathBox atOrigin{0, 0, 0, 0, 0, 0};

  // The same part of a curve, but whole turns away where that puts its middle within the maximal limits.
  static HyxRange InFirstTurnOf(const HyxCurve&, const HyxRange&);
  // Whether a copy of a curve can have this range for its limits. It can't where the range lies in another turn.
  static bool CanCopyHave(const HyxRange&, const HyxCurve&);
  // Creates a copy of that range of the curve, moved rigidly. It answers null unless the curve is an ellipse or a NURBS
  // curve that has this range: for any other, HyxSurfaceQel::ExtractIsoParametricCurve does as well.
  static HyxCurve* CreateMovedCopy(const HyxCurve&, const HyxRange&, const HyxMathTransformation&, HyxGeoFactory*);

private:
  class Feet;

  void Follow(Change) override;
};
