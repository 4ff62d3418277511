#pragma once
#include "HyxSweptQel.h"
#include <vector>

// (1 - w) c1(u) + w c2(u'), with w = (v - v1) / (v2 - v1). u is the parameter of the first curve, and u' runs in
// proportion through the limits that the second one had when the surface was made. A patch ends wherever an arc of
// either curve does.
class HyxRuledSurfaceQel final : public HyxSweptQel {
  HyxDeclareKind(HyxRuledSurfaceQel, HyxSweptQel, HyxRuledSurfaceType, HyxStreamedType::RuledSurface)

  explicit HyxRuledSurfaceQel(HyxQelContainer*);
  HyxRuledSurfaceQel(HyxQelContainer*, const HyxCurve* first, double firstV, const HyxCurve* second, double secondV,
                     const HyxRange& limitsInV);

  // The two curves reach over the limits in u. When one of them can't be made, this raises and leaves neither.
  void ExtractProfiles(HyxGeoFactory*, HyxCurve*& first, double& firstV, HyxCurve*& second, double& secondV) const;

  HyxUV<HyxArcs> GetPatches() const override { return {_layout.GetPatches(), {_maximalV}}; }
  void EvalJet(const HyxParamData& u, const HyxParamData& v, int order, HyxSurfaceJet&) const override;
  void AddTransformedToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local, const HyxMathTransformation&,
                           HyxMathBox&) const override;
  HyxUV<double> FindNearest(const HyxMathPoint&, const HyxUV<HyxRange>&, double reach) const override;
  std::vector<double> CornersInU(int patch, const HyxRange& local) const override;
  HyxIsoParameter IsLinear() const override { return HyxIsoU; }
  HyxCurve* ExtractIsoParametricCurve(HyxIsoParameter, const HyxSurParam&, HyxGeoFactory*) const override;
  size_t GetDynamicMemoryBytes() const override;
  void Clear() override;

private:
  template <class T> using Pair = std::array<T, 2>;   // for the two curves

  // How the curves lie along u.
  struct Layout {
    Layout() = default;
    Layout(const Pair<const HyxCurve*>&, const Pair<HyxRange>& joined, const HyxTolerance&);

    HyxArcs GetPatches() const { return {maximal, knots ? &*knots : nullptr, isFullTurn}; }
    HyxRange OnCurve(int i, const HyxRange& u) const { return HyxInProportion(u, joined[0], joined[i]); }
    double SlopeOf(int i) const { return (joined[i].high - joined[i].low) / (joined[0].high - joined[0].low); }
    HyxParamData PositionOn(int i, const HyxParamData& u) const;

    // The ranges of the curves that correspond. That of the second one goes from high to low where the two run against
    // each other. A new surface joins the starts of its curves, but an image may stand on a curve that was turned
    // round.
    Pair<HyxRange> joined;
    HyxRange maximal;
    bool isFullTurn = false;
    std::optional<HyxKnotVector> knots;       // none when neither curve has any
    std::vector<Pair<HyxParamData>> starts;   // where on the curves each patch has its local 0
  };

  Pair<const HyxCurve*> GetCurves() const {
    return {&SupportOf<HyxCurve>(_curves[0]), &SupportOf<HyxCurve>(_curves[1])};
  }
  // The jets of the first curve, and of the way from there to the second one.
  void EvalRuling(const Pair<const HyxCurve*>&, const HyxParamData& u, int order, HyxMathVector* start,
                  HyxMathVector* ruling) const;

  // Raises when the curves, enlarged by the factor, would nowhere be apart.
  void CheckDistance(const Pair<const HyxCurve*>&, double factor) const;

  std::span<Link> Links() override { return _curves; }
  bool EvaluatesAllSupports() const override { return true; }
  double NearestV(const HyxParamData& u, const HyxMathPoint&, const HyxRange& v) const override;
  HyxRange FollowCurves(const HyxRange& limitsInU, bool isRedefined) override;
  // Where something has been cut off one of the curves, this cuts what was joined to it off the other one.
  void KeepRulings(Pair<HyxRange>& joined) const;
  bool ReachesThroughModel() const override { return true; }
  void FitToModel() override { _maximalV = GetUnboundedRange(); }
  void TakeValuesOf(const HyxConcreteQel& source) override;
  bool CanFollow(const HyxMovement&) const override;
  HyxMathTransformation2D MoveDefinition(const HyxMovement&) override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;

  Pair<Link> _curves{{{HyxCurveType, HyxSubscribe}, {HyxCurveType, HyxSubscribe}}};
  Pair<CurveWatch> _watches;
  Pair<double> _v{0, 1};   // at which the curves lie
  HyxRange _maximalV;
  Layout _layout;
};
