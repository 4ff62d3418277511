/*
 * Works out how a geometry, and the geometries it is defined on, get to their images. The
 * constructor asks the manager once for the kind of transformation, and the stretch factors and
 * moves derive from that. The image of a support is looked up at the first question and then kept,
 * so LeaveSupports has to come before any GetSupport. The map noted by SetOwnMap is what
 * TellManager passes on and what MapEnds turns ends with.
 */
#include "HyxMovement.h"
#include "HyxConcreteQel.h"
#include "HyxCurve.h"
#include "HyxQelnull.h"
#include "HyxSurface.h"
#include "HyxTransfoManager.h"

namespace {

constexpr unsigned EndsOfU = HyxConcreteQel::LowU | HyxConcreteQel::HighU;
constexpr unsigned EndsOfV = HyxConcreteQel::LowV | HyxConcreteQel::HighV;
constexpr unsigned LowEnds = HyxConcreteQel::LowU | HyxConcreteQel::LowV;
constexpr unsigned HighEnds = HyxConcreteQel::HighU | HyxConcreteQel::HighV;

// The root of the sum of all squared entries is never below the largest growth of a length, but
// may be above it. Scales of 2, 1 and 1 along the axes give about 2.45, where 2 is the true
// maximum.
double StretchOf(const HyxMath3x3Matrix& matrix) {
  return std::hypot(matrix.Column(0).Norm(), matrix.Column(1).Norm(), matrix.Column(2).Norm());
}

}

// _ratio is declared before _isSimilitude, so it has its default of 1 before IsSimilitude writes
// to it. In the other order the default would wipe out the answer.
HyxMovement::HyxMovement(HyxTransfoManager& manager, const HyxGeometryQel* source)
    : _manager(manager), _source(source), _isSimilitude(manager.IsSimilitude(&_ratio)) {
  manager.GetMathTransformation(_affine);
  if (!_affine) manager.GetMathNonLinearTransformation(_other);
  int orientation;
  manager.GetOrientationChange(orientation);
  _isMirror = orientation < 0;
}

double HyxMovement::GetStretch() const { return _isSimilitude || !_affine ? _ratio : StretchOf(_affine->Matrix); }

double HyxMovement::GetLeastStretch() const {
  if (_isSimilitude) return _ratio;
  HyxMathTransformation inverse;
  if (!_affine || _affine->Inverse(inverse) != HyxMathSuccess) return 0;
  // If the inverse stretches by s at most, the movement leaves at least 1 / s of a length. Scales
  // of 2, 1 and 1 have the inverse 0.5, 1 and 1, so s is 1.5 and the answer about 0.67.
  return 1 / StretchOf(inverse.Matrix);
}

const HyxMathTransformation& HyxMovement::GetAffine() const {
  if (!_affine) HyxQelnull();
  return *_affine;
}

const HyxMathNonLinearTransformation& HyxMovement::GetNonLinear() const {
  if (!_other) HyxQelnull();
  return *_other;
}

HyxMathTransformation HyxMovement::GetInverse() const {
  HyxMathTransformation inverse;
  if (GetAffine().Inverse(inverse)) HyxQelnull();
  return inverse;
}

HyxMathPoint HyxMovement::operator*(const HyxMathPoint& point) const {
  return _affine ? *_affine * point : _other->Apply(point);
}

HyxShapeMove HyxMovement::InUV(HyxSurface& surface) const {
  HyxSurface* image;
  const HyxMathTransformation2D* map = nullptr;
  _manager.ComputeUV(&surface, image, map);
  return InUV(map ? *map : HyxMathTransformation2D());
}

HyxShapeMove HyxMovement::InUV(const HyxMathTransformation2D& map) {
  HyxShapeMove move{HyxInPlaneOfZ0(map)};
  double signedRatio = 1;
  move.isSimilitude = map.IsSimilitude(&signedRatio);
  if (move.isSimilitude) move.ratio = std::abs(signedRatio);
  return move;
}

// The reference points into _supports, so a later AddSupport may leave it dangling.
const HyxMovement::Support& HyxMovement::GetSupport(size_t link) const {
  Support& support = _supports[link];
  if (!support.image) FindImage(support);
  return support;
}

void HyxMovement::FindImage(Support& support) const {
  if (!_movesSupports) {
    support.image = _manager.GetUnmoved(support.source);
  } else if (support.source->IsATypeOf(HyxSurfaceType)) {
    HyxSurface* image = nullptr;
    const HyxMathTransformation2D* map = nullptr;
    _manager.ComputeUV(static_cast<HyxSurface*>(support.source), image, map);
    support.image = image;
    if (map) support.onSurface = *map;
  } else if (support.source->IsATypeOf(HyxCurveType)) {
    HyxCurve* image = nullptr;
    const HyxMathTransformation1D* map = nullptr;
    _manager.ComputeW(static_cast<HyxCurve*>(support.source), image, map);
    support.image = image;
    if (map) support.onCurve = *map;
  } else {
    _manager.Compute(support.source, support.image);
  }
  if (!support.image) HyxQelnull();
}

std::optional<HyxMathTransformation1D> HyxMovement::GetOtherParameters(size_t link) const {
  const HyxMathTransformation1D& map = GetSupport(link).onCurve;
  if (!GetSupport(link).source->IsATypeOf(HyxCurveType) || (map.a == _ratio && map.b == 0)) return {};
  // Takes out the growth that the ratio accounts for. With a ratio of 2 and a map of -2 t + 10 the
  // answer is -t + 10, to be applied to the grown parameter 2 t.
  return HyxMathTransformation1D{map.a / _ratio, map.b};
}

void HyxMovement::TellManager(HyxGeometry* source) const {
  if (const auto* const onCurve = std::get_if<HyxMathTransformation1D>(&_ownMap))
    _manager.SetTransfoW(static_cast<HyxCurve*>(source), *onCurve);
  else if (const auto* const onSurface = std::get_if<HyxMathTransformation2D>(&_ownMap))
    _manager.SetTransfoUV(static_cast<HyxSurface*>(source), *onSurface);
}

void HyxMovement::RefuseGivenImage(const char* message) const {
  _manager.RefuseImageUnder(static_cast<const HyxGeometry*>(GetSource().GetInterface()), message);
}

unsigned HyxMovement::MapEnds(unsigned ends) const {
  // A direction of the image gets its ends from the one that runs along it the most.
  const auto mapTo = [&](unsigned direction, double slopeOfU, double slopeOfV) {
    // Equal slopes go to u. Where the map swaps u and v, the u of the image takes the ends given
    // for v.
    const bool isFromV = std::abs(slopeOfV) > std::abs(slopeOfU);
    const bool isReversed = (isFromV ? slopeOfV : slopeOfU) < 0;
    const unsigned given = ends & (isFromV ? EndsOfV : EndsOfU);
    // With a slope of -1, a given LowU isn't among the HighEnds, so it counts as high and comes
    // out as HighU.
    const unsigned low = given & (isReversed ? HighEnds : LowEnds), high = given & ~low;
    return direction & ((low ? LowEnds : 0) | (high ? HighEnds : 0));
  };
  if (const auto* const onCurve = std::get_if<HyxMathTransformation1D>(&_ownMap)) return mapTo(EndsOfU, onCurve->a, 0);
  if (const auto* const onSurface = std::get_if<HyxMathTransformation2D>(&_ownMap))
    return mapTo(EndsOfU, onSurface->c[0], onSurface->c[2]) | mapTo(EndsOfV, onSurface->c[1], onSurface->c[3]);
  return ends;
}
