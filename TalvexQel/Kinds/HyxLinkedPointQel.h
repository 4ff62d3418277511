#pragma once
#include "HyxLastingPosition.h"
#include "HyxPointQel.h"
#include <vector>

// Points that take their coordinates from other geometry whenever they are asked, and so follow it. Two that meet where
// their support touches itself are not the same.
//
// Each keeps its global parameters when its support gets other arcs: since that is defined anew, or since a copy of the
// point stands on another geometry. A support that doesn't reach there is refused.

class HyxPointOnCurveQel final : public HyxPointQel {
  HyxDeclareKind(HyxPointOnCurveQel, HyxPointQel, HyxPointOnCurveType, HyxStreamedType::PointOnCurve)

  explicit HyxPointOnCurveQel(HyxQelContainer*);
  HyxPointOnCurveQel(HyxQelContainer*, const HyxCrvParam&, HyxCurve*);

  using HyxPointQel::GetMathPoint;
  void GetMathPoint(HyxMathPoint&) const override;
  HyxCurve* GetCurve() const;
  void GetParam(HyxCrvParam&) const;

private:
  std::span<Link> Links() override { return {&_curve, 1}; }
  bool HasDefinitionOf(const HyxConcreteQel& other, const HyxCompareContext&) const override;
  void StoreValues(HyxStoredValues&) override;
  bool HasItsArcs() const override;
  void DumpValues(HyxQelOutput&) const override;
  void TakeValuesOf(const HyxConcreteQel& source) override;
  void MoveValues(HyxMovement&) override;
  void Follow(Change) override;
  std::optional<HyxRange> GetMissedRange(size_t link, const HyxGeometry& support, double tolerance) const override;

  Link _curve{HyxCurveType, HyxSubscribe};
  HyxLastingPosition _position;
};

// A position on an edge curve, with those on some of its curves. HyxPointOnEdgeCurve.h explains the operations.
class HyxPointOnEdgeCurveQel final : public HyxPointQel {
  HyxDeclareKind(HyxPointOnEdgeCurveQel, HyxPointQel, HyxPointOnEdgeCurveType, HyxStreamedType::PointOnEdgeCurve)

  explicit HyxPointOnEdgeCurveQel(HyxQelContainer*);
  // The first position tells where the point lies. Without any, it lies at the start of the edge curve.
  HyxPointOnEdgeCurveQel(HyxQelContainer*, int count, const HyxCurve* const* curves, const HyxCrvParam* positions,
                         const HyxEdgeCurve*);

  using HyxPointQel::GetMathPoint;
  void GetMathPoint(HyxMathPoint&) const override;
  HyxCurve* GetCurve() const;
  HyxEdgeCurve* GetEdgeCurve() const;
  void GetParam(HyxCrvParam&) const;
  int GetNumberOfCurves() const { return static_cast<int>(_onCurves.size()); }
  void GetCurveAndParam(int index, HyxCurve*&, HyxCrvParam&) const;
  void GetParam(const HyxCurve*, HyxCrvParam&) const;
  void Add(HyxCurve*, const HyxCrvParam&);

  size_t GetDynamicMemoryBytes() const override {
    return HyxPointQel::GetDynamicMemoryBytes() + _links.capacity() * sizeof(Link) +
           _onCurves.capacity() * sizeof(HyxLastingPosition);
  }

private:
  std::span<Link> Links() override { return _links; }
  bool PrepareLinks(size_t count) override;
  bool HasDefinitionOf(const HyxConcreteQel& other, const HyxCompareContext&) const override;
  void StoreValues(HyxStoredValues&) override;
  bool HasItsArcs() const override;
  void DumpValues(HyxQelOutput&) const override;
  void TakeValuesOf(const HyxConcreteQel& source) override;
  void MoveValues(HyxMovement&) override;
  void Follow(Change) override;
  std::optional<HyxRange> GetMissedRange(size_t link, const HyxGeometry& support, double tolerance) const override;
  void LeaveStraySupports() override;
  void ReportAnomalies(HyxVd_CHECKUP&) const override;
  void CheckPosition(const HyxCurve*, const HyxCrvParam&, const HyxEdgeCurve&) const;
  HyxCurve& CurveAt(size_t index) const { return SupportOf<HyxCurve>(_links[index + 1]); }

  std::vector<Link> _links{{HyxEdgeCurveType, HyxSubscribe}};   // the edge curve, and the curves of _onCurves
  HyxLastingPosition _position;                                 // on the edge curve
  std::vector<HyxLastingPosition> _onCurves;
};

class HyxPointOnSurfaceQel final : public HyxPointQel {
  HyxDeclareKind(HyxPointOnSurfaceQel, HyxPointQel, HyxPointOnSurfaceType, HyxStreamedType::PointOnSurface)

  explicit HyxPointOnSurfaceQel(HyxQelContainer*);
  HyxPointOnSurfaceQel(HyxQelContainer*, const HyxSurParam&, HyxSurface*);

  using HyxPointQel::GetMathPoint;
  void GetMathPoint(HyxMathPoint&) const override;
  HyxSurface* GetSurface() const;
  void GetParam(HyxSurParam&) const;

private:
  std::span<Link> Links() override { return {&_surface, 1}; }
  bool HasDefinitionOf(const HyxConcreteQel& other, const HyxCompareContext&) const override;
  void StoreValues(HyxStoredValues&) override;
  bool HasItsArcs() const override;
  void DumpValues(HyxQelOutput&) const override;
  void TakeValuesOf(const HyxConcreteQel& source) override;
  void MoveValues(HyxMovement&) override;
  void Follow(Change) override;
  std::optional<HyxRange> GetMissedRange(size_t link, const HyxGeometry& support, double tolerance) const override;

  Link _surface{HyxSurfaceType, HyxSubscribe};
  HyxLastingPosition _u, _v;
};

// A list of other points, with the coordinates of the first. HyxMacroPoint.h explains the operations.
class HyxMacroPointQel final : public HyxPointQel {
  HyxDeclareKind(HyxMacroPointQel, HyxPointQel, HyxMacroPointType, HyxStreamedType::MacroPoint)

  explicit HyxMacroPointQel(HyxQelContainer*);

  using HyxPointQel::GetMathPoint;
  void GetMathPoint(HyxMathPoint&) const override;
  int GetNumberOfPoints() const { return _points.size(); }
  HyxPoint* GetPoint(int rank) const;   // from 1
  unsigned char IsContaining(const HyxPoint*) const;
  void Append(HyxPoint*);

  size_t GetDynamicMemoryBytes() const override {
    return HyxPointQel::GetDynamicMemoryBytes() + _points.capacity() * sizeof(Link);
  }

private:
  std::span<Link> Links() override { return _points; }
  HyxEvaluations GetEvaluationsOver(const HyxConcreteQel&) const override { return {}; }   // it only leads to the first
  bool PrepareLinks(size_t count) override;
  void StoreValues(HyxStoredValues&) override {}
  void DumpValues(HyxQelOutput&) const override {}
  void TakeValuesOf(const HyxConcreteQel&) override {}
  void MoveValues(HyxMovement&) override {}
  void ReportAnomalies(HyxVd_CHECKUP&) const override;

  std::vector<Link> _points;   // it subscribes to the first only: the others don't move it
};
