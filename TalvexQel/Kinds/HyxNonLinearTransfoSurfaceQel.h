#pragma once
#include "HyxBend.h"
#include "HyxSurfaceOnSurfaceQel.h"

// The base surface under a user's own map of space. It begins with the limits of the base, unless others are given.
//
// A map can neither be compared nor stored, and so neither can the surface.
class HyxNonLinearTransfoSurfaceQel final : public HyxSurfaceOnSurfaceQel {
  HyxDeclareKind(HyxNonLinearTransfoSurfaceQel, HyxSurfaceOnSurfaceQel, HyxNonLinearTransfoSurfaceType,
                 HyxStreamedType::NonLinearTransfoSurface)

  explicit HyxNonLinearTransfoSurfaceQel(HyxQelContainer*);
  HyxNonLinearTransfoSurfaceQel(HyxQelContainer*, const HyxMathNonLinearTransformation&, HyxSurface* base,
                                const HyxSurLimits* = nullptr);

  void EvalJet(const HyxParamData& u, const HyxParamData& v, int order, HyxSurfaceJet&) const override;
  // The third derivatives of the normals are differences of their second ones, which take none below.
  HyxEvaluations GetEvaluationsWithNormals() const override {
    const auto ofSecondOnes = GetEvaluations().inTwoDifferences;
    return GetEvaluationsWithNormalsOfBase().WithDifferences(ofSecondOnes, ofSecondOnes);
  }
  void EvalWithNormals(const HyxParamData& u, const HyxParamData& v, int order, const HyxTolerance&,
                       HyxSurfaceJet& points, HyxSurfaceJet& normals) const override;
  unsigned char _IsStreamable(int version, unsigned char& mustStream) const override;

private:
  bool IsComparable() const override { return false; }
  void TakeValuesOf(const HyxConcreteQel& source) override;
  bool CanFollow(const HyxMovement&) const override { return true; }
  bool KeepsSupports(const HyxMovement&) const override;
  HyxMathTransformation2D MoveDefinition(const HyxMovement&) override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override {}

  HyxBend _bend;
};
