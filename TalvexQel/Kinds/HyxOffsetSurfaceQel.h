#pragma once
#include "HyxFormulaSurfaceQel.h"
#include "HyxSurfaceCell.h"
#include "HyxSurfaceOnSurfaceQel.h"

// base(u, v) + offset * unit normal, over the maximal limits of the base. An offset beyond a centre of curvature is not
// refused: the surface turns over there, and its normal with it.
class HyxOffsetQel : public HyxSurfaceOnSurfaceQel {
  HyxDeclareClass(HyxOffsetQel, HyxSurfaceOnSurfaceQel)

  double GetOffset() const { return _offset; }
  HyxEvaluations GetEvaluationsWithNormals() const override { return GetEvaluations(); }

  void EvalJet(const HyxParamData& u, const HyxParamData& v, int order, HyxSurfaceJet&) const override;
  HyxMathDirection NormalAt(const HyxParamData& u, const HyxParamData& v, const HyxTolerance&) const override;
  void EvalWithNormals(const HyxParamData& u, const HyxParamData& v, int order, const HyxTolerance&,
                       HyxSurfaceJet& points, HyxSurfaceJet& normals) const override;
  void AddTransformedToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local, const HyxMathTransformation&,
                           HyxMathBox&) const override;
  HyxUV<double> FindNearest(const HyxMathPoint&, const HyxUV<HyxRange>&, double reach) const override;
  double LeastDistanceFrom(const HyxMathVector& target, const HyxUV<int>& patch,
                           const HyxUV<HyxRange>& local) const override;
  HyxMathBox HullOf(const HyxPatchBlock& patches) const override;
  HyxIsoParameter IsLinear() const override;
  HyxIsoParameter IsCircular() const override;

protected:
  using HyxSurfaceOnSurfaceQel::HyxSurfaceOnSurfaceQel;

  void Define(double offset, HyxSurface* base, const HyxSurLimits&);

private:
  class Sides;
  // The offsets that are turned over at one position: those between two numbers, or all but these.
  struct Turned {
    bool Contains(double offset) const { return (offset > low && offset < high) == isBetween; }

    double low = 0, high = 0;
    bool isBetween = true;
  };
  // From the ground to this surface, over all offsets between them. The sums at which the next offset starts lie on one
  // side or the other of the ends of what is turned over. As long as none changes sides, the way stays the same.
  struct Way {
    bool IsSameFor(const Turned& turned) const {
      const auto isWithin = [](double end, const HyxRange& range) { return end > range.low && end < range.high; };
      return turned.isBetween == isBetween && isWithin(turned.low, aroundLow) && isWithin(turned.high, aroundHigh);
    }

    bool isBetween;
    HyxRange aroundLow, aroundHigh;   // the sums that are next to each end
    double sum = 0;
  };

  bool HasDefinitionOf(const HyxConcreteQel& other, const HyxCompareContext&) const override;
  void TakeSupports() override;
  void TakeValuesOf(const HyxConcreteQel& source) override;
  void EndDefinition() override;
  HyxMathTransformation2D MoveDefinition(const HyxMovement&) override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput& output) const override { HyxDumpValue(output, "Offset", _offset); }
  bool IsGroundSimpleOr(HyxGeometricType) const;
  // An offset of an offset calls the ground in its place.
  HyxEvaluations GetEvaluationsOver(const HyxConcreteQel& base) const override {
    const bool isOffset = dynamic_cast<const HyxOffsetQel*>(&base) != nullptr;
    return isOffset ? base.GetEvaluations() : base.GetEvaluationsWithNormals().OneAbove();
  }

  // An offset of offsets is computed as one offset of the ground, which is the first surface below that is no offset.
  // So any number of them may stand over each other.
  const HyxSurfaceShape& Ground() const;
  const HyxSurface& GroundSurface() const;
  void FindGround(const HyxSurface& base);
  // Calls visit(offset) for the offsets over each other, from the one over the ground to this one.
  template <class Visit> void ForEachOffset(Visit) const;
  double OffsetFromGround(const Sides&) const;   // at one position
  Way FindWay(const Turned&) const;
  // Answers a range of its offsets from the ground in a cell where the first offset that may be turned over is
  // `turning`.
  HyxRange OffsetsWithin(double turning) const;
  void AddCellToBox(const HyxSurfaceCell& ofGround, int halvingsLeft, const HyxMathTransformation&, HyxMathBox&) const;

  double _offset = 0;
  double _sum = 0;                        // its offset from the ground where none below it is turned over
  double _largestSum = 0;                 // of its own and of those below it, without signs
  double _farthest = 0;                   // the largest distance that it can have from the ground
  const HyxOffsetQel* _below = nullptr;   // its base, when that is an offset
  const HyxOffsetQel* _lowest = this;     // the offset whose base is the ground
  mutable std::optional<Way> _way;        // the last one, when it is no plain sum
};

// HyxOffsetSurfaceQel and HyxProcOffsetSurfaceQel differ in their type only.
class HyxOffsetSurfaceQel final : public HyxFormulaSurfaceQel<HyxOffsetSurfaceQel, HyxOffsetQel> {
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
