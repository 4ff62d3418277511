#pragma once
#include "HyxInputChecks.h"
#include "HyxMovement.h"
#include "HyxOffsetSurface.h"
#include "HyxSurfaceAsShape.h"
#include "HyxSurfaceQel.h"

// Base of the kinds that are computed from another surface, whose changes they follow.
class HyxSurfaceOnSurfaceQel : public HyxSurfaceQel {
  HyxDeclareClass(HyxSurfaceOnSurfaceQel, HyxSurfaceQel)

  HyxSurface* GetSurface() const { return &SupportOf<HyxSurface>(_base); }

  // Unless a kind overrides these, and HasParametersOfBase, its parameters are those of the base surface.
  HyxUV<HyxArcs> GetPatches() const override { return GetSourceOfParameters().BaseShape().GetPatches(); }
  void GetMappingU(HyxMathTransformation1D& mapping) const override {
    GetSourceOfParameters().GetSurface()->GetMappingU(mapping);
  }
  void GetMappingV(HyxMathTransformation1D& mapping) const override {
    GetSourceOfParameters().GetSurface()->GetMappingV(mapping);
  }
  std::vector<double> CornersInU(int patch, const HyxRange& local) const override {
    return GetSourceOfParameters().BaseShape().CornersInU(patch, local);
  }

protected:
  explicit HyxSurfaceOnSurfaceQel(HyxQelContainer* container, HyxGeometricType typeOfBase = HyxSurfaceType)
      : HyxSurfaceQel(container), _base{typeOfBase, HyxSubscribe} {}

  void TakeBase(HyxSurface& base) {   // only once, by the constructor
    SetLink(_base, &base);
    FindSourceOfParameters();
  }
  const HyxSurfaceAsShape& BaseShape() const {
    const HyxSurface& base = *GetSurface();
    return _baseShape ? *_baseShape : _baseShape.emplace(base);
  }
  void TakeSupports() override {
    _baseShape.reset();
    FindSourceOfParameters();
  }
  virtual bool HasParametersOfBase() const { return true; }
  // For a kind that takes its normals from those of its base.
  HyxEvaluations GetEvaluationsWithNormalsOfBase() const {
    const auto* const base = _base.support ? dynamic_cast<const HyxConcreteQel*>(_base.support->IsQelKb()) : nullptr;
    return base ? base->GetEvaluationsWithNormals().OneAbove() : GetEvaluations();
  }
  void Follow(Change) override { _middle.reset(); }

  // A constructor that checks the middle of its base ends with KeepMiddle. The point and the normal there are then
  // kept, with the first derivatives that an offset needs: the next surface over this one asks for them, and would
  // otherwise go down the whole chain. EvalKept gives them, and answers false for all that isn't kept.
  void KeepMiddle() {
    if (GetEvaluations().nested < 2) return;
    HyxIgnoringErrors([this] {
      const HyxUV<HyxRange>& ranges = GetRangesAsSet();
      const HyxUV<HyxParamData> position = PositionAt({ranges.u.At(0.5), ranges.v.At(0.5)});
      auto middle = std::make_unique<Middle>(position);
      EvalWithNormals(position.u, position.v, 1, GetToleranceObject(), middle->points, middle->normals);
      _middle = std::move(middle);
    });
  }
  bool EvalKept(const HyxParamData& u, const HyxParamData& v, int order, HyxSurfaceJet& points,
                HyxSurfaceJet* normals = nullptr) const {
    const int highestOrder = normals ? 1 : 0;
    if (!_middle || order > highestOrder || u != _middle->position.u || v != _middle->position.v) return false;
    points = _middle->points;
    if (normals) *normals = _middle->normals;
    return true;
  }
  // Raises when the middle of the moved surface lies outside the model. imageOf(point) answers where that point of the
  // base lies on this surface, before the movement. The source of the base hasn't moved yet.
  void CheckMovedMiddle(const HyxMovement& movement, auto imageOf) const {
    const HyxSurfaceAsShape base(static_cast<const HyxSurface&>(*movement.GetSupport().source));
    const HyxMathPoint middle = base.PointAt({GetRangesAsSet().u.At(0.5), GetRangesAsSet().v.At(0.5)});
    CheckPoint(movement * imageOf(middle), HyxRaiseIfInvalid);
  }
  // A kind that overrides this moves its own values, and ends with this one.
  HyxMathTransformation2D MoveDefinition(const HyxMovement& movement) override {
    return movement.GetSupport().onSurface;
  }

private:
  struct Middle {
    HyxUV<HyxParamData> position;
    HyxSurfaceJet points, normals;
  };

  std::span<Link> Links() override { return {&_base, 1}; }
  const HyxSurfaceOnSurfaceQel& GetSourceOfParameters() const {
    GetSurface();   // raises once it has let go
    return *_sourceOfParameters;
  }
  void FindSourceOfParameters() {
    const auto* const below = dynamic_cast<const HyxSurfaceOnSurfaceQel*>(GetSurface()->IsQelKb());
    _sourceOfParameters = below && below->HasParametersOfBase() ? below->_sourceOfParameters : this;
  }

  Link _base;
  mutable std::optional<HyxSurfaceAsShape> _baseShape;
  std::unique_ptr<const Middle> _middle;
  // The lowest one in a chain of surfaces that have the parameters of their bases: those of its base are those of all.
  const HyxSurfaceOnSurfaceQel* _sourceOfParameters = this;
};
