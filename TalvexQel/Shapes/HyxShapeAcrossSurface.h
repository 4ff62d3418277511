#pragma once
#include "HyxCurveShape.h"
#include "HyxSurfaceShape.h"

// A curve that runs across a surface by its u or its v. It has the arcs and the corners of that direction, and must
// give its jet.
class HyxShapeAcrossSurface : public HyxCurveShape {
public:
  HyxArcs GetArcs() const final { return _runsInU ? _surface.GetPatches().u : _surface.GetPatches().v; }
  void ForEachSmoothStretch(int arc, const HyxRange& local, const StretchAction& action) const final {
    const std::vector<double> corners = _runsInU ? _surface.CornersInU(arc, local) : std::vector<double>();
    ForEachStretchBetween(corners, local, action);
  }

protected:
  HyxShapeAcrossSurface(const HyxSurfaceShape& surface, bool runsInU) : _surface(surface), _runsInU(runsInU) {}
  ~HyxShapeAcrossSurface() = default;

  const HyxSurfaceShape& _surface;
  const bool _runsInU;
};
