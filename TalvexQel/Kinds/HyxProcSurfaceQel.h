#pragma once
#include "HyxDefinedQel.h"
#include "HyxProcSurfaceDef.h"
#include "HyxSurfaceOnSurfaceQel.h"

// The surface that a definition computes. It takes its limits, its patches and its equations from the definition, and
// its values are those of the equations.
class HyxProcSurfaceQel final : public HyxDefinedQel<HyxSurfaceOnSurfaceQel, HyxProcSurfaceDef> {
  HyxDeclareKind(HyxProcSurfaceQel, HyxSurfaceOnSurfaceQel, HyxProcSurfaceType, HyxStreamedType::ProcSurface)

  explicit HyxProcSurfaceQel(HyxQelContainer*);
  HyxProcSurfaceQel(HyxQelContainer*, HyxProcSurfaceDef*);

  HyxUV<HyxArcs> GetPatches() const override;
  void EvalJet(const HyxParamData& u, const HyxParamData& v, int order, HyxSurfaceJet&) const override;
  HyxEvaluations GetEvaluationsWithNormals() const override {
    const bool isLinear = GetDefinition() && AsLinear2D();
    return isLinear ? GetEvaluationsWithNormalsOfBase() : HyxDefinedQel::GetEvaluationsWithNormals();
  }
  void EvalWithNormals(const HyxParamData& u, const HyxParamData& v, int order, const HyxTolerance&,
                       HyxSurfaceJet& points, HyxSurfaceJet& normals) const override;
  void AddTransformedToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local, const HyxMathTransformation&,
                           HyxMathBox&) const override;
  HyxUV<double> FindNearest(const HyxMathPoint&, const HyxUV<HyxRange>&, double reach) const override;
  void GetMappingU(HyxMathTransformation1D& mapping) const override { mapping = {}; }
  void GetMappingV(HyxMathTransformation1D& mapping) const override { mapping = {}; }
  std::vector<double> CornersInU(int, const HyxRange&) const override { return {}; }

  size_t GetDynamicMemoryBytes() const override;

private:
  using Borders = HyxUV<std::optional<HyxKnotVector>>;   // of the patches; none in a direction with one

  bool HasParametersOfBase() const override { return false; }
  void Follow(Change) override;
  Equations MakeEquations(int i, int j) const override;
  bool IsComparable() const override { return AsLinear2D() != nullptr; }
  void MoveToMaximalEnds(unsigned ends) override;
  void TakeValuesOf(const HyxConcreteQel& source) override;
  bool CanFollow(const HyxMovement&) const override;
  HyxMathTransformation2D MoveDefinition(const HyxMovement&) override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;
  HyxUV<HyxParamData> PositionOnBase(const HyxMathTransformation2D&, const HyxParamData& u,
                                     const HyxParamData& v) const;
  Borders ReadBorders() const;
  const HyxProcSurfaceLinear2D* AsLinear2D() const;
  std::optional<HyxMathTransformation2D> GetMapOntoPatches() const;

  // The maximal limits are kept: a definition asks its base for them several times, and that base may ask its own.
  mutable std::optional<HyxUV<HyxRange>> _maximal;
  // After a change the borders are read anew into the same place, since callers hold their addresses.
  mutable Borders _borders;
  mutable bool _areBordersRead = false;
};
