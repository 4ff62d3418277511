/*
 * Carries a curve from the (u, v) of a plane into space by mapping the flat curve's points and
 * derivatives in place, while arcs, parameter scale and nearest-point search stay with the flat
 * curve, because the map leaves its parameter unchanged.
 */
#pragma once
#include "HyxCurveShape.h"
#include "HyxMathAxis.h"
#include "HyxShapeMove.h"

// The shape in space of a curve in the (u, v) of a plane. It refers to both, and is made anew for each question.
class HyxCurveOnPlane final : public HyxCurveShape {
public:
  HyxCurveOnPlane(const HyxCurveShape& uv, const HyxMathPlane& plane) : _uv(uv), _plane(plane) {}

  HyxArcs GetArcs() const override { return _uv.GetArcs(); }
  void EvalJet(const HyxParamData& position, int order, HyxMathVector* jet) const override {
    _uv.EvalJet(position, order, jet);
    ToSpace(order, jet);
  }
  void EvalJets(std::span<const HyxParamData> positions, int order, HyxCurveJet* jets) const override {
    _uv.EvalJets(positions, order, jets);
    for (size_t i = 0; i < positions.size(); ++i) ToSpace(order, jets[i]);
  }
  HyxMathBox HullOf(const HyxParamRange<int>& arcs) const override {
    const HyxMathBox uv = _uv.HullOf(arcs);
    // An empty box tells the box search that no hull is known, so that it goes on to the arcs.
    if (uv.IsEmpty()) return uv;
    return HyxBoxAroundImage({HyxMath3x3Matrix::FromColumns(_plane.U, _plane.V, {}), _plane.Origin - HyxMathO}, uv);
  }
  // With U and V as perpendicular unit vectors, height adds the same amount to every squared
  // distance, so the nearest parameter is that for the foot. The reach still bounds: at height 3,
  // a point 5 away is 4 from the foot.
  double FindNearest(const HyxMathPoint& point, const HyxRange& range, double reach) const override {
    const HyxMathPoint2D foot = _plane.Projection(point);
    return _uv.FindNearest({foot.x, foot.y, 0}, range, reach);
  }
  double GetParamScale() const override { return _uv.GetParamScale(); }

private:
  void ToSpace(int order, HyxMathVector* jet) const {
    jet[0] = _plane.EvalPoint(jet[0].x, jet[0].y) - HyxMathO;
    // Derivatives are directions, so the plane's origin must not enter them.
    for (int i = 1; i <= order; ++i) jet[i] = jet[i].x * _plane.U + jet[i].y * _plane.V;
  }

  const HyxCurveShape& _uv;
  const HyxMathPlane& _plane;
};
