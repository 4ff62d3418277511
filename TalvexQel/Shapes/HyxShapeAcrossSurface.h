#pragma once
#include "HyxCurveShape.h"
#include "HyxSurfaceShape.h"

// A curve that runs across a surface by its u or its v. It has the arcs and the corners of that direction, and must
// give its jet.
class HyxShapeAcrossSurface : public HyxCurveShape {
public:
  HyxArcs GetArcs() const final { return _runsInU ? _surface.GetPatches().u : _surface.GetPatches().v; }
  void ForEachSmoothStretch(int arc, const HyxRange& local, const StretchAction&) const final;

protected:
  HyxShapeAcrossSurface(const HyxSurfaceShape& surface, bool runsInU) : _surface(surface), _runsInU(runsInU) {}
  ~HyxShapeAcrossSurface() = default;

  const HyxSurfaceShape& _surface;
  const bool _runsInU;
};
