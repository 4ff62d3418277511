#pragma once
#include "HyxSurfaceShape.h"

class HyxSurface;

// Any HyxSurface as a shape. A surface of this library is asked directly, any other through its interface. It holds no
// reference and keeps nothing that a change of the surface would spoil, so it may be kept as long as the surface lives.
class HyxSurfaceAsShape final : public HyxSurfaceShape {
public:
  explicit HyxSurfaceAsShape(const HyxSurface&);

  const HyxSurface& GetSurface() const { return *_surface; }
  // The shape of a surface of this library, which answers the same without a detour, or else this one.
  const HyxSurfaceShape& GetShape() const { return _direct ? *_direct : *this; }

  HyxUV<HyxArcs> GetPatches() const override;
  void EvalJet(const HyxParamData& u, const HyxParamData& v, int order, HyxSurfaceJet& jet) const override {
    if (_direct) _direct->EvalJet(u, v, order, jet);
    else EvalThroughInterface(u, v, order, jet);
  }
  void AddOffsetToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local, double offset,
                      const HyxMathTransformation&, HyxMathBox&) const override;
  bool KnowsBoxOfOffset() const override { return _direct && _direct->KnowsBoxOfOffset(); }
  void AddTransformedToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local, const HyxMathTransformation&,
                           HyxMathBox&) const override;
  HyxMathBox HullOf(const HyxPatchBlock& patches) const override {
    return _direct ? _direct->HullOf(patches) : HyxMathBox();
  }
  HyxUV<double> FindNearest(const HyxMathPoint&, const HyxUV<HyxRange>&, double reach) const override;
  HyxMathDirection NormalAt(const HyxParamData& u, const HyxParamData& v, const HyxTolerance&) const override;
  void EvalWithNormals(const HyxParamData& u, const HyxParamData& v, int order, const HyxTolerance&,
                       HyxSurfaceJet& points, HyxSurfaceJet& normals) const override;
  std::vector<double> CornersInU(int patch, const HyxRange& local) const override {
    return _direct ? _direct->CornersInU(patch, local) : std::vector<double>();
  }

private:
  void EvalThroughInterface(const HyxParamData& u, const HyxParamData& v, int order, HyxSurfaceJet&) const;

  const HyxSurface* _surface;
  const HyxSurfaceShape* _direct;   // null for a surface of another library
};
