#include "HyxMovement.h"
#include "HyxCurve.h"
#include "HyxQelnull.h"
#include "HyxSurface.h"
#include "HyxTransfoManager.h"

HyxMovement::HyxMovement(HyxTransfoManager& manager) : _manager(manager), _isSimilitude(manager.IsSimilitude(&_ratio)) {
  manager.GetMathTransformation(_affine);
  if (!_affine) manager.GetMathNonLinearTransformation(_other);
  int orientation;
  manager.GetOrientationChange(orientation);
  _isMirror = orientation < 0;
}

const HyxMathTransformation& HyxMovement::GetAffine() const {
  if (!_affine) HyxQelnull();
  return *_affine;
}

HyxMathPoint HyxMovement::operator*(const HyxMathPoint& point) const {
  return _affine ? *_affine * point : _other->Apply(point);
}

HyxGeometry* HyxMovement::Follow(HyxGeometry* source) {
  Support support{.source = source, .image = nullptr, .onCurve = {}, .onSurface = {}};
  if (source->IsATypeOf(HyxSurfaceType)) {
    HyxSurface* image = nullptr;
    const HyxMathTransformation2D* map = nullptr;
    _manager.ComputeUV(static_cast<HyxSurface*>(source), image, map);
    support.image = image;
    if (map) support.onSurface = *map;
  } else if (source->IsATypeOf(HyxCurveType)) {
    HyxCurve* image = nullptr;
    const HyxMathTransformation1D* map = nullptr;
    _manager.ComputeW(static_cast<HyxCurve*>(source), image, map);
    support.image = image;
    if (map) support.onCurve = *map;
  } else {
    _manager.Compute(source, support.image);
  }
  if (!support.image) HyxQelnull();
  _supports.push_back(support);
  return support.image;
}

void HyxMovement::TellManager(HyxGeometry* source) const {
  if (const auto* const onCurve = std::get_if<HyxMathTransformation1D>(&_ownMap))
    _manager.SetTransfoW(static_cast<HyxCurve*>(source), *onCurve);
  else if (const auto* const onSurface = std::get_if<HyxMathTransformation2D>(&_ownMap))
    _manager.SetTransfoUV(static_cast<HyxSurface*>(source), *onSurface);
}
