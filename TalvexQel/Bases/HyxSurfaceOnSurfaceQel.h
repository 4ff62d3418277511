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

  // Unless a kind overrides these three, its parameters are those of the base surface.
  HyxUV<HyxArcs> GetPatches() const override { return BaseShape().GetPatches(); }
  void GetMappingU(HyxMathTransformation1D& mapping) const override { GetSurface()->GetMappingU(mapping); }
  void GetMappingV(HyxMathTransformation1D& mapping) const override { GetSurface()->GetMappingV(mapping); }

protected:
  using HyxSurfaceQel::HyxSurfaceQel;

  void TakeBase(HyxSurface& base) { SetLink(_base, &base); }   // only once, by the constructor
  const HyxSurfaceAsShape& BaseShape() const {
    const HyxSurface& base = *GetSurface();
    return _baseShape ? *_baseShape : _baseShape.emplace(base);
  }
  void TakeSupports() override { _baseShape.reset(); }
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
  std::span<Link> Links() override { return {&_base, 1}; }

  Link _base{HyxSurfaceType, HyxSubscribe};
  mutable std::optional<HyxSurfaceAsShape> _baseShape;
};
