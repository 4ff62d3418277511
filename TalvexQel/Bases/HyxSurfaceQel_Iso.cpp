// The iso-parametric curves of a surface. The jet at one place tells which line or circle such a curve would be, and
// samples tell whether it is.
#include "HyxAngles.h"
#include "HyxCircle.h"
#include "HyxCubicFit.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxLine.h"
#include "HyxNurbsCurve.h"
#include "HyxRemoveOnError.h"
#include "HyxShapeAcrossSurface.h"
#include "HyxSurfaceQel.h"

namespace {

class IsoShape final : public HyxShapeAcrossSurface {
public:
  IsoShape(const HyxSurfaceShape& surface, HyxIsoParameter iso, const HyxSurParam& position)
      : HyxShapeAcrossSurface(surface, iso == HyxIsoV),
        _fixed(_runsInU ? position.GetParamDataV() : position.GetParamDataU()) {}

  void EvalJet(const HyxParamData& running, int order, HyxMathVector* jet) const override {
    HyxSurfaceJet all;
    _surface.EvalJet(_runsInU ? running : _fixed, _runsInU ? _fixed : running, order, all);
    for (int i = 0; i <= order; ++i) jet[i] = _runsInU ? all(i, 0) : all(0, i);
  }

private:
  const HyxParamData _fixed;
};

// Makes curves of a piece of a shape. Each operation answers null when the piece is not of its kind.
class Extractor {
public:
  Extractor(const HyxCurveShape& shape, const HyxRange& range, HyxGeoFactoryProtected& creator)
      : _shape(shape), _range(range), _creator(creator), _tolerance(creator.GetToleranceObject()),
        _at(std::clamp(0.0, range.low, range.high)) {
    shape.EvalJet(shape.GetArcs().ToLocalWithin(_at, range), 2, _jet);
  }

  bool IsPoint() const {
    return Follows([&](double) { return HyxMathPoint(_jet[0]); }, _tolerance.Resolution() / 2);
  }

  // The line has its origin at the parameter 0, unless that point lies outside the model.
  HyxCurve* CreateLine() const {
    const auto pointAt = [&](double t) { return HyxMathPoint(_jet[0] + (t - _at) * _jet[1]); };
    if (!Follows(pointAt, _tolerance.NullVectorLength())) return nullptr;

    const double origin = IsInModel(pointAt(0)) ? 0 : _at;
    const double speed = _jet[1].Norm();
    HyxLine* const line = _creator.CreateLineBasic(pointAt(origin), HyxMathDirection(_jet[1]));
    const double extent = line->GetEndLimit().GetParam();
    const auto paramAt = [&](double t) { return std::clamp(speed * (t - origin), -extent, extent); };
    return HyxWithLimits(_creator, line, paramAt(_range.low), paramAt(_range.high));
  }

  // The circle has its angle 0 at the parameter 0. Where the shape doesn't run evenly, a part of its second derivative
  // lies along the first one, and turns nothing.
  HyxCurve* CreateCircle() const {
    const double speed = _jet[1].Norm();
    const HyxMathDirection forward = _jet[1];
    const HyxMathVector bend = _jet[2] - (_jet[2] * forward) * forward;
    const double radius = speed * speed / bend.Norm();
    const double rate = speed / radius;   // of the angle by the parameter
    const double sweep = rate * (_range.high - _range.low);
    const bool hasValidRadius = radius >= _tolerance.Resolution() && radius <= _creator.GetInfinite();
    if (!(hasValidRadius && sweep <= Hyx2PI + HyxTolerance::UnitEpsilon())) return nullptr;

    HyxMathPlane turned;   // by the angle at the jet
    if (turned.Set(HyxMathO, -bend, forward) != 0) return nullptr;
    const HyxMathPoint centre(_jet[0] - radius * turned.U);
    const auto radialAt = [&](double angle) {
      return std::cos(angle - rate * _at) * turned.U + std::sin(angle - rate * _at) * turned.V;
    };
    const HyxMathPlane frame(centre, radialAt(0), radialAt(HyxPIBY2));
    const auto pointAt = [&](double t) {
      return frame.EvalPoint(radius * std::cos(rate * t), radius * std::sin(rate * t));
    };
    if (!IsInModel(centre) || !Follows(pointAt, _tolerance.NullVectorLength())) return nullptr;

    const double start = HyxInFirstTurn(rate * _range.low);
    const double end = start + std::min(sweep, Hyx2PI);
    return _creator.CreateCircle(radius, frame, start, end);
  }

  HyxCurve* CreateCubic() const {
    const std::optional<HyxCubicFit> fit = HyxFitCubic(_shape, _range, _tolerance);
    return fit ? _creator.CreateNurbsCurve(fit->knots, 0, fit->points, nullptr, HyxParameterizationKept) : nullptr;
  }

private:
  bool IsInModel(const HyxMathPoint& point) const { return point.DistanceTo(HyxMathO) <= _creator.GetInfinite(); }

  template <class PointAt> bool Follows(PointAt pointAt, double distance) const {
    const HyxArcs arcs = _shape.GetArcs();
    return arcs.HoldsOnSamples(_range, [&](double t) {
      return pointAt(t).DistanceTo(_shape.PointAt(arcs.ToLocalWithin(t, _range))) <= distance;
    });
  }

  const HyxCurveShape& _shape;
  const HyxRange _range;
  HyxGeoFactoryProtected& _creator;
  const HyxTolerance& _tolerance;
  const double _at;   // the parameter of the jet
  HyxCurveJet _jet;
};

}

HyxCurve* HyxSurfaceQel::ExtractIsoParametricCurve(HyxIsoParameter iso, const HyxSurParam& position,
                                                   HyxGeoFactory* factory) const {
  CheckFamily(iso);
  const IsoShape shape(*this, iso, position);
  const Extractor extractor(shape, iso == HyxIsoV ? GetRanges().u : GetRanges().v, CreatorOf(factory));
  if (extractor.IsPoint()) return nullptr;
  if (HyxCurve* const line = extractor.CreateLine()) return line;
  if (HyxCurve* const circle = extractor.CreateCircle()) return circle;
  return extractor.CreateCubic();
}
