/*
 * Presents a NURBS surface as the result of a sweep, under limits of its own. Evaluation, boxes
 * and hulls are passed to the base shape with patches and local parameters unchanged, so both
 * surfaces have the same parametrization. The class adds no data members.
 */
#pragma once
#include "HyxNurbsSurface.h"
#include "HyxSurfaceOnSurfaceQel.h"

// The NURBS surface that carries the result of a sweep, with limits of its own. It begins with those of the NURBS
// surface.
class HyxSweepSurfaceQel final : public HyxSurfaceOnSurfaceQel {
  HyxDeclareKind(HyxSweepSurfaceQel, HyxSurfaceOnSurfaceQel, HyxSweepSurfaceType, HyxStreamedType::SweepSurface)

  explicit HyxSweepSurfaceQel(HyxQelContainer*);
  HyxSweepSurfaceQel(HyxQelContainer*, HyxNurbsSurface*);

  // The cast relies on the constructors, which name the NURBS type to the base class as the kind
  // of surface to be held.
  HyxNurbsSurface* GetNurbsSurface() const { return static_cast<HyxNurbsSurface*>(GetSurface()); }

  void EvalJet(const HyxParamData& u, const HyxParamData& v, int order, HyxSurfaceJet& jet) const override {
    BaseShape().EvalJet(u, v, order, jet);
  }
  void AddTransformedToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local,
                           const HyxMathTransformation& transformation, HyxMathBox& box) const override {
    BaseShape().AddTransformedToBox(patch, local, transformation, box);
  }
  void AddOffsetToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local, double offset,
                      const HyxMathTransformation& transformation, HyxMathBox& box) const override {
    BaseShape().AddOffsetToBox(patch, local, offset, transformation, box);
  }
  bool KnowsBoxOfOffset() const override { return BaseShape().KnowsBoxOfOffset(); }
  HyxMathBox HullOf(const HyxPatchBlock& patches) const override { return BaseShape().HullOf(patches); }

private:
  bool CanFollow(const HyxMovement& movement) const override { return movement.IsAffine(); }   // as the NURBS surface
  // There is nothing to store or dump here, because this class has no values beyond those of its
  // bases.
  void StoreValues(HyxStoredValues&) override {}
  void DumpValues(HyxQelOutput&) const override {}
};
