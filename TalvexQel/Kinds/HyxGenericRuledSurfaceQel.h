#pragma once
#include "HyxFilletSurface.h"
#include "HyxSplineDefinition.h"
#include "HyxSurfaceQel.h"

// Straight rulings between two quintic splines in u, from the first at v = 0 to the second at v = 1.
// The offsets say where the x, y and z of each of the two begin in the points of the sets.
class HyxGenericRuledSurfaceQel final : public HyxSurfaceQel {
  HyxDeclareKind(HyxGenericRuledSurfaceQel, HyxSurfaceQel, HyxGenericRuledSurfaceType,
                 HyxStreamedType::GenericRuledSurface)

  explicit HyxGenericRuledSurfaceQel(HyxQelContainer*);
  HyxGenericRuledSurfaceQel(HyxQelContainer*, const HyxNodeSets&, int startOffset, int endOffset);

  HyxUV<HyxArcs> GetPatches() const override { return {_borders[0].GetShape().GetArcs(), {{0, 1}}}; }
  void EvalJet(const HyxParamData& u, const HyxParamData& v, int order, HyxSurfaceJet&) const override;
  void AddTransformedToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local, const HyxMathTransformation&,
                           HyxMathBox&) const override;
  HyxMathBox HullOf(const HyxPatchBlock&) const override;
  HyxLikeness LikenessTo(const HyxSurfaceShape&, double tolerance) const override;

  // The patches that it has keep their shapes and numbers (HyxSplineDefinition::JoinedWith). On that side its limits go
  // to the new end.
  void Extend(const HyxMathSetOfPointsND* params, const HyxMathSetOfPointsND* values, const HyxMathSetOfPointsND* first,
              const HyxMathSetOfPointsND* second, int startOffset, int endOffset);

  HyxIsoParameter IsLinear() const override { return HyxIsoU; }
  // The curve along u is a spline with the parameter of the surface.
  HyxCurve* ExtractIsoParametricCurve(HyxIsoParameter, const HyxSurParam&, HyxGeoFactory*) const override;

  size_t GetDynamicMemoryBytes() const override;

private:
  using Borders = std::array<HyxSplineDefinition, 2>;

  Borders CheckedBorders(const HyxNodeSets&, int startOffset, int endOffset) const;
  void TakeValuesOf(const HyxConcreteQel& source) override;
  bool CanFollow(const HyxMovement&) const override;
  HyxMathTransformation2D MoveDefinition(const HyxMovement&) override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;

  Borders _borders;   // on equal knots
};
