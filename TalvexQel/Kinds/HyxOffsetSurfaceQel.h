#pragma once
#include "HyxSurfaceCell.h"
#include "HyxSurfaceOnSurfaceQel.h"

// base(u, v) + offset * unit normal, over the maximal limits of the base. An offset beyond a centre of curvature is not
// refused: the surface turns over there, and its normal with it.
class HyxOffsetQel : public HyxSurfaceOnSurfaceQel {
  HyxDeclareClass(HyxOffsetQel, HyxSurfaceOnSurfaceQel)

  double GetOffset() const { return _offset; }

  HyxUV<HyxArcs> GetPatches() const override { return Ground().GetPatches(); }
  void EvalJet(const HyxParamData& u, const HyxParamData& v, int order, HyxSurfaceJet&) const override;
  HyxMathDirection NormalAt(const HyxParamData& u, const HyxParamData& v, const HyxTolerance&) const override;
  void AddToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local, HyxMathBox&) const override;
  void AddTransformedToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local, const HyxMathTransformation&,
                           HyxMathBox&) const override;
  HyxUV<double> FindNearest(const HyxMathPoint&, const HyxUV<HyxRange>&, double reach) const override;
  double LeastDistanceFrom(const HyxMathVector& target, const HyxUV<int>& patch,
                           const HyxUV<HyxRange>& local) const override;
  HyxMathBox HullOf(const HyxPatchBlock& patches) const override;
  std::vector<double> CornersInU(int patch, const HyxRange& local) const override {
    return Ground().CornersInU(patch, local);
  }
  HyxIsoParameter IsLinear() const override;
  HyxIsoParameter IsCircular() const override;

protected:
  using HyxSurfaceOnSurfaceQel::HyxSurfaceOnSurfaceQel;

  void Define(double offset, HyxSurface* base, const HyxSurLimits&);

private:
  class Sides;

  bool HasDefinitionOf(const HyxConcreteQel& other, const HyxCompareContext&) const override;
  void TakeSupports() override;
  void TakeValuesOf(const HyxConcreteQel& source) override;
  HyxMathTransformation2D MoveDefinition(const HyxMovement&) override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput& output) const override { HyxDumpValue(output, "Offset", _offset); }
  bool IsBaseSimpleOr(HyxGeometricType) const;

  // An offset of offsets is computed as one offset of the ground, which is the first surface below that is no offset.
  // Level by level, each would need a higher derivative of the one below, at five times the cost.
  const HyxSurfaceShape& Ground() const;
  void FindGround(const HyxSurface& base);
  double FindFarthest() const { return std::abs(_offset) + (_below ? _below->_farthest : 0); }
  double OffsetFromGround(const Sides&) const;
  // Answers the offsets from the ground that this surface may have within a cell of that.
  std::vector<double> OffsetsWithin(const HyxSurfaceCell& ofGround) const;
  void AddCellToBox(const HyxSurfaceCell& ofGround, int halvingsLeft, HyxMathBox&) const;

  double _offset = 0;
  double _farthest = 0;                   // the largest distance that it can have from the ground
  const HyxOffsetQel* _below = nullptr;   // its base, when that is an offset
  const HyxOffsetQel* _lowest = this;     // the offset whose base is the ground
};

// HyxOffsetSurfaceQel and HyxProcOffsetSurfaceQel differ in their type only.
class HyxOffsetSurfaceQel final : public HyxOffsetQel {
  HyxDeclareKind(HyxOffsetSurfaceQel, HyxOffsetQel, HyxOffsetSurfaceType, HyxStreamedType::OffsetSurface)

  explicit HyxOffsetSurfaceQel(HyxQelContainer*);
  HyxOffsetSurfaceQel(HyxQelContainer* container, double offset, HyxSurface* base, const HyxSurLimits& limits)
      : HyxOffsetSurfaceQel(container) {
    Define(offset, base, limits);
  }
};

class HyxProcOffsetSurfaceQel final : public HyxOffsetQel {
  HyxDeclareKind(HyxProcOffsetSurfaceQel, HyxOffsetQel, HyxProcOffsetSurfaceType, HyxStreamedType::ProcOffsetSurface)

  explicit HyxProcOffsetSurfaceQel(HyxQelContainer*);
  HyxProcOffsetSurfaceQel(HyxQelContainer* container, double offset, HyxSurface* base, const HyxSurLimits& limits)
      : HyxProcOffsetSurfaceQel(container) {
    Define(offset, base, limits);
  }
};
