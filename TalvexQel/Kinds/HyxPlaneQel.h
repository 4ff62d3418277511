#pragma once
#include "HyxFormulaSurfaceQel.h"
#include "HyxPlane.h"

// The plane O + u X + v Y. Its maximal limits cross the whole model, wherever in it the origin lies; a new one has
// those.
class HyxPlaneQel final : public HyxFormulaSurfaceQel<HyxPlaneQel> {
  HyxDeclareKind(HyxPlaneQel, HyxSurfaceQel, HyxPlaneType, HyxStreamedType::Plane)

  explicit HyxPlaneQel(HyxQelContainer*, const HyxMathPlane& = HyxMathOIJ);

  void GetAxis(HyxMathPlane& frame) const { frame = _frame; }
  void GetAxis(HyxMathPoint& origin, HyxMathDirection& first, HyxMathDirection& second) const {
    origin = _frame.Origin;
    first = _frame.U;
    second = _frame.V;
  }
  void GetNormal(HyxMathPoint& origin, HyxMathVector& normal) const {
    origin = _frame.Origin;
    normal = _frame.U ^ _frame.V;
  }
  void SetAxis(const HyxMathPlane&);   // the limits stay

  HyxUV<HyxArcs> GetPatches() const override { return {{{-_extent, _extent}}, {{-_extent, _extent}}}; }
  void EvalJet(const HyxParamData& u, const HyxParamData& v, int order, HyxSurfaceJet&) const override;
  void AddTransformedToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local, const HyxMathTransformation&,
                           HyxMathBox&) const override;
  void AddOffsetToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local, double offset,
                      const HyxMathTransformation&, HyxMathBox&) const override;
  bool KnowsBoxOfOffset() const override { return true; }
  HyxUV<double> FindNearest(const HyxMathPoint&, const HyxUV<HyxRange>&, double reach) const override;

  HyxIsoParameter IsLinear() const override { return HyxIsoU; }   // the curves of HyxIsoV are lines too
  // The offset is a plane with the same parameters.
  HyxSurface* CreateOffset(HyxGeoFactory*, double offset, const HyxSurLimits&,
                           HyxMathTransformation2D*& map) const override;

private:
  bool ReachesThroughModel() const override { return true; }
  void FitToModel() override { _extent = GetUnboundedRange().high; }
  void TakeValuesOf(const HyxConcreteQel& source) override;
  bool CanFollow(const HyxMovement&) const override;
  HyxMathTransformation2D MoveDefinition(const HyxMovement&) override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;
  const HyxMathPlane& Checked(const HyxMathPlane&) const;
  HyxMathPlane FrameOfOffset(double offset) const;

  HyxMathPlane _frame;
  double _extent;
};
