#pragma once
#include "HyxCurveAsShape.h"
#include "HyxCurveQel.h"
#include "HyxListOfHyxCrvLimits.h"
#include "HyxListOfHyxCurves.h"
#include "HyxMapX.h"

class HyxMathSetOfPointsND;

// Base of all kinds of edge curves: one edge, described by several curves. HyxEdgeCurve.h explains the operations.
//
// The first of the curves is the reference curve. The edge curve has its points, its parameter and its arcs, over the
// stretch that the mappings to all other curves cover. It subscribes to each of its curves. When one of them is
// redefined, its mapping stays, and is cut down to what is left of the curve.
class HyxEdgeCurveQel : public HyxCurveQel, private HyxCurveShape, private HyxOwnedPart::Owner {
  HyxDeclareClass(HyxEdgeCurveQel, HyxCurveQel)

  const HyxCurveShape& GetShape() const override { return *this; }
  HyxMathPoint EvalPoint(const HyxCrvParam&) const;

  HyxCurve* Next(const HyxCurve* previous) const;
  short GetRelativeOrientation(const HyxCurve*) const;
  HyxCurve* GetRefCurve() const { return _mappings.empty() ? nullptr : CurveAt(0); }
  HyxMapX* GetMapping(const HyxCurve*) const;
  double GetMaxGap() const { return _maxGap; }
  void GetEquivalentParam(const HyxCrvParam& from, const HyxCurve* source, const HyxCurve* target, HyxCrvParam& to,
                          short refine) const;
  HyxMathFunctionX* CreateParamMap(const HyxPCurve* from, const HyxPCurve* to, double fromStart, double fromEnd,
                                   double toStart, double toEnd, int flag) const;

  unsigned char IsContaining(const HyxCurve* curve) const { return OwnCurveWith(curve) != nullptr; }
  const HyxCurve* GetGeometricRep(HyxCrvLimits&, short& orientation) const;

  unsigned char _IsStreamable(int version, unsigned char& mustStream) const override;   // asks its mappings
  size_t GetDynamicMemoryBytes() const override;
  void Clear() override;

protected:
  using HyxCurveQel::HyxCurveQel;

  // The ways to define an edge curve. The constructor of a kind builds its interface, and then calls one of them. Each
  // checks what it is given, and takes the curves as supports last.

  // By mappings, which are copied. All lead from the same reference curve. One without a second curve stands for that.
  void Define(int count, const HyxMapX* const* mappings, double tolerance);
  // By curves of which each describes the whole edge, between its limits.
  void Define(const HyxListPtrHyxCurve&, const HyxListPtrHyxCrvLimits&, const HyxRawCollint& orientations,
              double tolerance);
  // By two curves. How they correspond is found out. The second one may be null.
  void Define(const HyxCurve* first, const HyxCrvLimits& firstLimits, const HyxCurve* second,
              const HyxCrvLimits& secondLimits);
  void Define(const HyxPCurve* first, const HyxPCurve* second);
  // By two curves, and parameters of them that correspond: the first two coordinates of each point.
  void Define(const HyxCurve* first, const HyxCrvLimits& firstLimits, const HyxCurve* second,
              const HyxCrvLimits& secondLimits, const HyxMathSetOfPointsND& couples, double tolerance);
  // By one edge curve. The surface is a further support.
  void Define(const HyxEdgeCurve*, const HyxSurface*);

private:
  using Mapping = std::unique_ptr<HyxMapX>;
  using Mappings = std::vector<Mapping>;   // one for each curve; the first one is that of the reference curve

  void OwnMappings();
  void TakeMappings(Mappings);   // of a draft
  void PartHasChanged() override { NoteUntoldChange(); }

  // A curve that has been checked, and the part of it that describes the edge.
  struct Piece {
    const HyxCurve* curve;
    HyxRange range;

    HyxCrvLimits GetLimits() const { return {range.low, range.high, curve->GetParamReference()}; }
  };

  // Steps of a definition.
  void CheckCurves(std::span<const HyxCurve* const>) const;
  Piece CheckedPiece(const HyxCurve*, const HyxCrvLimits&) const;
  void CheckLengths(const Piece&, const Piece&) const;
  Mapping CreateLinearMapping(const Piece& reference, const Piece&, short orientation) const;
  Mapping FindMapping(const Piece& reference, const Piece&) const;
  // Measures the gap of a new mapping and answers it. The mapping records at least the resolution.
  double MeasureGap(HyxMapX&) const;
  void DefineBySingle(const HyxCurve*, const HyxCrvLimits&, std::optional<double> tolerance,
                      const HyxSurface* = nullptr);
  // Takes the curves, which have been checked. The mapping of the reference curve may be null. When there is no other,
  // the edge curve begins with the range of the piece, otherwise with its maximal limits.
  void Take(const Piece& reference, Mappings, double maxGap, const HyxSurface* = nullptr);
  // Cuts a mapping down to what there is of one of its curves. Where that is nothing, the answer is false, and the
  // mapping covers the whole curve instead.
  static bool CutMapping(HyxMapX&, const HyxCurve&);
  HyxArcs FindArcs() const;   // without a range when the mappings cover nothing in common

  HyxCurve* CurveAt(int rank) const { return static_cast<HyxCurve*>(_links[rank].support); }
  int RankOf(const HyxCurve*) const;   // -1 for a curve that is none of its own
  // The one of its curves that is the given one or, as an edge curve, contains it. Null when there is none.
  const HyxCurve* OwnCurveWith(const HyxCurve*) const;
  HyxCrvParam Convert(const HyxCrvParam&, const HyxCurve* source, const HyxCurve* target, short refine) const;

  // The shape is that of the reference curve, over the stretch that is covered.
  HyxArcs GetArcs() const override {
    CheckAlive();
    return _arcs;
  }
  void EvalJet(const HyxParamData& position, int order, HyxMathVector* jet) const override {
    ReferenceShape().EvalJet(position, order, jet);
  }
  void EvalJets(std::span<const HyxParamData> positions, int order, HyxCurveJet* jets) const override {
    ReferenceShape().EvalJets(positions, order, jets);
  }
  void AddTransformedToBox(int arc, const HyxRange& local, const HyxMathTransformation& transformation,
                           HyxMathBox& box) const override {
    ReferenceShape().AddTransformedToBox(arc, local, transformation, box);
  }
  double FindNearest(const HyxMathPoint& point, const HyxRange& range, double reach) const override {
    return ReferenceShape().FindNearest(point, range, reach);
  }
  double GetParamScale() const override { return ReferenceShape().GetParamScale(); }
  bool IsUnbounded() const override;
  HyxRange RangeToSweep(const HyxRange& limits) const override {
    return ReferenceShape().RangeToSweep(limits).Intersection(_arcs.range);
  }
  void ForEachSmoothStretch(int arc, const HyxRange& local, const StretchAction& action) const override {
    ReferenceShape().ForEachSmoothStretch(arc, local, action);
  }
  const HyxCurveAsShape& ReferenceShape() const {
    CheckAlive();
    return *_referenceShape;
  }
  void CheckAlive() const {   // raises once it has let go of its curves
    if (_mappings.empty()) RaiseRemoved();
  }

  std::span<Link> Links() override { return _links; }
  bool MustFollow(const Link& link) const override { return link.type == HyxCurveType; }
  bool PrepareLinks(size_t count) override;
  void TakeSupports() override { _referenceShape.emplace(*CurveAt(0)); }
  // Copies and moves: HyxEdgeCurveQel_Copy.cpp
  void TakeValuesOf(const HyxConcreteQel& source) override;
  HyxMathTransformation1D MoveDefinition(const HyxMovement&) override;
  void StoreValues(HyxStoredValues&) override;
  Mapping ReadMapping(HyxStoredValues&, int rank) const;
  void Follow(Change) override;
  // Of two edge curves whose curves are the same: whether these correspond alike.
  bool HasDefinitionOf(const HyxConcreteQel& other, const HyxCompareContext&) const override;
  HyxMathPoint PointOnCurve(int rank, double onReference) const;
  void DumpValues(HyxQelOutput&) const override;

  // HyxEdgeCurveQel_CheckUp.cpp
  void ReportAnomalies(HyxVd_CHECKUP&) const override;
  double FindGap() const;

  std::vector<Link> _links;   // the curves, the reference curve first, and then any further support
  Mappings _mappings;
  std::optional<HyxCurveAsShape> _referenceShape;
  HyxArcs _arcs;   // those of the reference curve, over the stretch that is covered
  double _maxGap = 0;
};
