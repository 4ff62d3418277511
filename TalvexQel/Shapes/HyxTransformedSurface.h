#pragma once
#include "HyxMathFunctionXY.h"
#include "HyxMathTransformation.h"
#include "HyxSurfaceShape.h"

// A surface after a transformation. It must not outlive either.
class HyxTransformedSurface final : public HyxSurfaceShape {
public:
  HyxTransformedSurface(const HyxSurfaceShape& surface, const HyxMathTransformation& transformation)
      : _surface(surface), _transformation(transformation) {}

  HyxUV<HyxArcs> GetPatches() const override { return _surface.GetPatches(); }
  void EvalJet(const HyxParamData& u, const HyxParamData& v, int order, HyxSurfaceJet& jet) const override {
    _surface.EvalJet(u, v, order, jet);
    for (int i = 0; i < HyxMathJetSize(order); ++i) jet.values[i] = _transformation * jet.values[i];
    jet(0, 0) += _transformation.Vector;
  }
  std::vector<double> CornersInU(int patch, const HyxRange& local) const override {
    return _surface.CornersInU(patch, local);
  }

private:
  const HyxSurfaceShape& _surface;
  const HyxMathTransformation& _transformation;
};
