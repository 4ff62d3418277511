/*
 * Declares a surface that keeps its arcs in u and v itself and passes questions about its shape on
 * to the data of an application. Where the data has no answer to some of them, the general method
 * of HyxSurfaceQel is tried. The arcs are filled by ReadArcs, and are copied and stored with the
 * object.
 */
#pragma once
#include "HyxForeignQel.h"
#include "HyxForeignSurfaceData.h"
#include "HyxSurfaceQel.h"

// A surface whose points an application computes.
class HyxForeignSurfaceQel final : public HyxForeignQel<HyxSurfaceQel, HyxForeignSurfaceData, HyxSurLimits> {
  HyxDeclareKind(HyxForeignSurfaceQel, HyxSurfaceQel, HyxIForeignSurfaceType, HyxStreamedType::ForeignSurface)

  explicit HyxForeignSurfaceQel(HyxQelContainer*);
  HyxForeignSurfaceQel(HyxQelContainer*, HyxForeignSurfaceData*);

  // This reads the kept arcs and not the data, so it also works while the data is absent.
  HyxUV<HyxArcs> GetPatches() const override { return {_u.Get(), _v.Get()}; }
  void EvalJet(const HyxParamData& u, const HyxParamData& v, int order, HyxSurfaceJet&) const override;

  HyxIsoParameter IsLinear() const override { return GetData().IsLinear(); }
  HyxIsoParameter IsCircular() const override { return GetData().IsCircular(); }
  unsigned char IsInvariant(const HyxMathTransformation& move, HyxMathTransformation2D* map) const {
    // The data is asked first, and the general test runs only when it says no.
    return GetData().IsInvariant(move, map) || HyxSurfaceQel::IsInvariant(move, map);
  }
  unsigned char IsConfused(const HyxMathTransformation&, const HyxSurface* other, HyxMathTransformation2D* map) const;
  HyxSurface* CreateOffset(HyxGeoFactory*, double offset, const HyxSurLimits&,
                           HyxMathTransformation2D*& map) const override;
  size_t GetDynamicMemoryBytes() const override {
    return HyxSurfaceQel::GetDynamicMemoryBytes() + _u.GetDynamicMemoryBytes() + _v.GetDynamicMemoryBytes();
  }

private:
  void ReadArcs() override;
  Equations MakeEquations(int i, int j) const override;
  void TakeValuesOf(const HyxConcreteQel& source) override;
  HyxMathTransformation2D MoveDefinition(const HyxMovement&) override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;

  // What ReadArcs has noted last. They must be renewed whenever the data changes its knots, range
  // or period.
  HyxForeignArcs _u, _v;
};
