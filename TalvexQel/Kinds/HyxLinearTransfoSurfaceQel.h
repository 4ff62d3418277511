/*
 * Declares a surface that adds a transformation to a base surface held through the inherited link.
 * Questions about its form go to the base where the transformation keeps the property asked for.
 * Under a movement, CanFollow and KeepsSupports tell whether it is possible and whether the base
 * stays, and MoveDefinition adapts the transformation to that.
 */
#pragma once
#include "HyxSurfaceOnSurfaceQel.h"

// The base surface under a regular affine transformation. It begins with the limits of the base.
class HyxLinearTransfoSurfaceQel final : public HyxSurfaceOnSurfaceQel {
  HyxDeclareKind(HyxLinearTransfoSurfaceQel, HyxSurfaceOnSurfaceQel, HyxLinearTransfoSurfaceType,
                 HyxStreamedType::LinearTransfoSurface)

  explicit HyxLinearTransfoSurfaceQel(HyxQelContainer*);
  HyxLinearTransfoSurfaceQel(HyxQelContainer*, const HyxMathTransformation&, HyxSurface* base);

  void EvalJet(const HyxParamData& u, const HyxParamData& v, int order, HyxSurfaceJet&) const override;
  HyxEvaluations GetEvaluationsWithNormals() const override { return GetEvaluationsWithNormalsOfBase(); }
  void EvalWithNormals(const HyxParamData& u, const HyxParamData& v, int order, const HyxTolerance&,
                       HyxSurfaceJet& points, HyxSurfaceJet& normals) const override;
  void AddTransformedToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local, const HyxMathTransformation&,
                           HyxMathBox&) const override;
  HyxMathBox HullOf(const HyxPatchBlock& patches) const override;
  HyxUV<double> FindNearest(const HyxMathPoint&, const HyxUV<HyxRange>&, double reach) const override;
  // An affine map takes straight lines to straight lines, so the answer of the base holds here
  // too.
  HyxIsoParameter IsLinear() const override { return GetSurface()->IsLinear(); }
  // Doubling x alone makes an ellipse of a circle in the xy plane, so the base is asked only under
  // a similitude.
  HyxIsoParameter IsCircular() const override {
    return _transformation.IsSimilitude() ? GetSurface()->IsCircular() : HyxIsoNone;
  }

private:
  static void CheckRegular(const HyxMathTransformation&);
  void TakeValuesOf(const HyxConcreteQel& source) override;
  bool CanFollow(const HyxMovement&) const override;
  bool KeepsSupports(const HyxMovement&) const override;
  HyxMathTransformation2D MoveDefinition(const HyxMovement&) override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;

  HyxMathTransformation _transformation;
};
