#pragma once
#include "HyxFormulaSurfaceQel.h"
#include "HyxSweptQel.h"
#include "HyxTurning.h"

// A profile that is moved rigidly. u is the profile's parameter, and the patches in u are its arcs. The getters follow
// the limits.
class HyxProfileSurfaceQel : public HyxSweptQel {
  HyxDeclareClass(HyxProfileSurfaceQel, HyxSweptQel)

  HyxCurve* GetProfile() const { return &SupportOf<HyxCurve>(_profile); }
  void GetProfileLimits(HyxCrvLimits&) const;
  void GetProfileMapping(HyxMathTransformation1D& mapping) const { mapping = {}; }

  HyxUV<HyxArcs> GetPatches() const final;
  HyxCurveJet AtU(const HyxParamData& u, int order) const {   // of the profile
    HyxCurveJet profile;
    GetProfileShape().EvalJet(u, order, profile);
    return profile;
  }
  std::vector<double> CornersInU(int patch, const HyxRange& local) const final {
    return GetProfileShape().CornersOf(patch, local);
  }
  void GetMappingU(HyxMathTransformation1D& mapping) const final {
    mapping = {1 / GetProfileShape().GetParamScale(), 0};
  }
  HyxCurve* ExtractIsoParametricCurve(HyxIsoParameter, const HyxSurParam&, HyxGeoFactory*) const final;

protected:
  using HyxSweptQel::HyxSweptQel;

  const HyxCurveAsShape& GetProfileShape() const {
    const HyxCurve& profile = *GetProfile();
    return _profileShape ? *_profileShape : _profileShape.emplace(profile);
  }
  bool IsProfileA(unsigned type) const { return GetProfile()->IsATypeOf(type); }

  // A constructor calls CheckedProfile first, then checks its own values and CheckSize, and ends with Define.
  HyxRange CheckedProfile(const HyxCurve*, const HyxCrvLimits&) const;
  void Define(HyxCurve& profile, const HyxUV<HyxRange>& limits, const HyxArcs& maximalV);
  void SetMaximalV(const HyxRange& range) { _maximalV.range = range; }
  const HyxRange& GetMaximalV() const { return _maximalV.range; }
  // Raises when that range of the profile, enlarged by the factor, makes too small a surface.
  virtual void CheckSize(const HyxCurve& profile, const HyxRange& u, double factor) const = 0;

  // TakeValuesOf, MoveDefinition and StoreValues deal with what the profile is swept over.
  void TakeValuesOf(const HyxConcreteQel& source) override;
  HyxMathTransformation2D MoveDefinition(const HyxMovement&) override;
  void StoreValues(HyxStoredValues&) override;

  // Answers the maximal limits in u. Unless a kind overrides it, they go as far as the profile can be swept.
  virtual HyxRange ExtendedAsFarAsRegular(const HyxCurve& /*profile*/, const Part& part) const { return part.maximal; }
  virtual HyxMathTransformation MoveAt(double v) const = 0;

private:
  std::span<Link> Links() final { return {&_profile, 1}; }
  void TakeSupports() final { _profileShape.reset(); }
  HyxRange FollowCurves(const HyxRange& limitsInU, bool isRedefined) final;

  Link _profile{HyxCurveType, HyxSubscribe};
  mutable std::optional<HyxCurveAsShape> _profileShape;
  CurveWatch _watch;
  HyxRange _maximalU;
  HyxArcs _maximalV;
};

// profile(u) + v D.
class HyxTabulatedCylinderQel final : public HyxSeparableSurfaceQel<HyxTabulatedCylinderQel, HyxProfileSurfaceQel> {
  HyxDeclareKind(HyxTabulatedCylinderQel, HyxProfileSurfaceQel, HyxTabulatedCylinderType,
                 HyxStreamedType::TabulatedCylinder)

  explicit HyxTabulatedCylinderQel(HyxQelContainer*);
  HyxTabulatedCylinderQel(HyxQelContainer*, HyxCurve* profile, const HyxCrvLimits&, const HyxMathDirection&,
                          const HyxRange& lengths);

  void GetDirection(HyxMathDirection& direction) const { direction = _direction; }
  double GetStart() const { return GetRanges().v.low; }
  double GetEnd() const { return GetRanges().v.high; }

  double AtV(const HyxParamData& v, int) const { return LocalOfOnly(v); }
  void Join(const HyxCurveJet& profile, double v, int order, HyxSurfaceJet&) const;
  void AddTransformedToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local, const HyxMathTransformation&,
                           HyxMathBox&) const override;
  HyxIsoParameter IsLinear() const override { return HyxIsoU; }
  HyxIsoParameter IsCircular() const override { return IsProfileA(HyxCircleType) ? HyxIsoV : HyxIsoNone; }

private:
  double NearestV(const HyxParamData& u, const HyxMathPoint&, const HyxRange& v) const override;
  HyxMathTransformation MoveAt(double v) const override { return {HyxMath3x3Matrix(), v * _direction}; }
  void CheckSize(const HyxCurve& profile, const HyxRange& u, double factor) const override;
  bool ReachesThroughModel() const override { return true; }
  void FitToModel() override { SetMaximalV(GetUnboundedRange()); }
  void TakeValuesOf(const HyxConcreteQel& source) override;
  HyxMathTransformation2D MoveDefinition(const HyxMovement&) override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;

  HyxMathDirection _direction;
};

// profile(u), turned about the third direction of the axis system by the angle v / scale. The profile need not lie in a
// plane with the axis. Its maximal limits in u end where the profile, beyond the limits that were given, first meets
// the axis.
class HyxRevolutionSurfaceQel final : public HyxSeparableSurfaceQel<HyxRevolutionSurfaceQel, HyxProfileSurfaceQel> {
  HyxDeclareKind(HyxRevolutionSurfaceQel, HyxProfileSurfaceQel, HyxRevolutionSurfaceType,
                 HyxStreamedType::RevolutionSurface)

  explicit HyxRevolutionSurfaceQel(HyxQelContainer*);
  HyxRevolutionSurfaceQel(HyxQelContainer*, HyxCurve* profile, const HyxCrvLimits&, const HyxMathAxis&,
                          const HyxRange& angles);

  void GetAxis(HyxMathAxis& axis) const { axis = _turning.GetFrame(); }
  double GetStartAngle() const { return HyxInFirstTurn(AnglesOf(GetRanges().v)).low; }
  double GetEndAngle() const { return HyxInFirstTurn(AnglesOf(GetRanges().v)).high; }

  HyxCurveJet AtU(const HyxParamData& u, int order) const;   // in the coordinates of the frame
  HyxMathVector2D AtV(const HyxParamData& v, int) const {
    return HyxTurning::CosSinAt(LocalOfOnly(v) * _scale.GetInverse());
  }
  void Join(const HyxCurveJet& profile, const HyxMathVector2D& turn, int order, HyxSurfaceJet& jet) const {
    _turning.EvalJet<false>(profile, turn, _scale.GetInverse(), order, jet);
  }
  void AddTransformedToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local, const HyxMathTransformation&,
                           HyxMathBox&) const override;
  void GetMappingV(HyxMathTransformation1D& mapping) const override { mapping = {1 / _scale, 0}; }
  HyxIsoParameter IsLinear() const override { return IsProfileA(HyxLineType) ? HyxIsoV : HyxIsoNone; }
  HyxIsoParameter IsCircular() const override { return HyxIsoU; }

private:
  HyxRange AnglesOf(const HyxRange& v) const { return {v.low / _scale, v.high / _scale}; }
  double FindAxis(const HyxCurve& profile, double from, double to) const;

  double NearestV(const HyxParamData& u, const HyxMathPoint&, const HyxRange& v) const override;
  HyxRange ExtendedAsFarAsRegular(const HyxCurve& profile, const Part&) const override;
  HyxMathTransformation MoveAt(double v) const override { return {_turning.GetFrame(), _turning.Turned(v / _scale)}; }
  void CheckSize(const HyxCurve& profile, const HyxRange& u, double factor) const override;
  void TakeValuesOf(const HyxConcreteQel& source) override;
  HyxMathTransformation2D MoveDefinition(const HyxMovement&) override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;

  HyxTurning _turning;
  HyxScale _scale = 1;
};
