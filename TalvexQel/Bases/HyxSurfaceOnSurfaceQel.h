#pragma once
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

private:
  std::span<Link> Links() override { return {&_base, 1}; }

  Link _base{HyxSurfaceType, HyxSubscribe};
  mutable std::optional<HyxSurfaceAsShape> _baseShape;
};
