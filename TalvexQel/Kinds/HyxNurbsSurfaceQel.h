#pragma once
#include "HyxFormulaSurfaceQel.h"
#include "HyxNurbsGrid.h"
#include "HyxNurbsSurface.h"
#include "HyxPeriodicityMarks.h"

// Control points and weights are given row after row; a row has one rank in u.
class HyxNurbsSurfaceQel final : public HyxFormulaSurfaceQel<HyxNurbsSurfaceQel>, public HyxSurfacePeriodicity {
  HyxDeclareKind(HyxNurbsSurfaceQel, HyxSurfaceQel, HyxNurbsSurfaceType, HyxStreamedType::NurbsSurface)

  explicit HyxNurbsSurfaceQel(HyxQelContainer*);
  HyxNurbsSurfaceQel(HyxQelContainer*, const HyxKnotVector& u, const HyxKnotVector& v, int isRational,
                     const HyxMathGridOfPoints&, const double* weights);

  HyxUV<HyxArcs> GetPatches() const override { return {HyxArcs::Of(_grid.u), HyxArcs::Of(_grid.v)}; }
  void EvalJet(const HyxParamData& u, const HyxParamData& v, int order, HyxSurfaceJet& jet) const override {
    HyxWithOrder(order, [&](auto order) { _grid.EvalJet(u, v, order, jet); });
  }
  void AddTransformedToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local, const HyxMathTransformation&,
                           HyxMathBox&) const override;
  void AddOffsetToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local, double offset,
                      const HyxMathTransformation&, HyxMathBox&) const override;
  bool KnowsBoxOfOffset() const override { return true; }
  HyxMathBox HullOf(const HyxPatchBlock& patches) const override { return _grid.HullOf(patches); }
  HyxLikeness LikenessTo(const HyxSurfaceShape&, double tolerance) const override;
  void GetBoundingBox(HyxMathBox&) const override;
  const HyxKnotVector* GetKnotVectorU() const override { return &_grid.u; }
  const HyxKnotVector* GetKnotVectorV() const override { return &_grid.v; }

  int IsRational() const { return _grid.net.IsRational(); }
  void GetOneControlPoint(int rankU, int rankV, HyxMathPoint& point) const {
    point = _grid.net.points[IndexOf(rankU, rankV)];
  }
  double GetOneWeight(int rankU, int rankV) const { return _grid.net.WeightAt(IndexOf(rankU, rankV)); }

  // SetDefinition sets the limits to the maximal ones. Extrapol keeps them, as global parameters, and raises unless the
  // new knots cover them.
  void SetDefinition(const HyxKnotVector& u, const HyxKnotVector& v, int isRational, const HyxMathGridOfPoints&,
                     const double* weights, HyxParameterizationOption);
  void Extrapol(const HyxKnotVector& u, const HyxKnotVector& v, int isRational, const HyxMathGridOfPoints&,
                const double* weights);

  // The curve is a NURBS curve with the parameter of the surface, or null where it shrinks to a point.
  HyxCurve* ExtractIsoParametricCurve(HyxIsoParameter, const HyxSurParam&, HyxGeoFactory*) const override;

  size_t GetDynamicMemoryBytes() const override;

private:
  int IndexOf(int rankU, int rankV) const;
  void Follow(Change) override { _box.reset(); }
  void TakeValuesOf(const HyxConcreteQel& source) override;
  bool CanFollow(const HyxMovement&) const override;
  HyxMathTransformation2D MoveDefinition(const HyxMovement&) override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;

  HyxNurbsGrid _grid;
  mutable std::optional<HyxMathBox> _box;   // within its limits; made at the first request after a change
};
