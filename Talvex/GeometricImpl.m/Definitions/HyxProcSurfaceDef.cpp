/*
 * Defines surfaces computed from a base surface, and the one whose parameters pass through a
 * linear 2D map before they reach the base. _originalLimits is the box from which validity and the
 * greatest limits are worked out, and _limits holds the limits in use. Locks on the base are
 * counted, and have to be given back to the same surface before it is replaced.
 */
#include "HyxProcSurfaceDef.h"
#include "HyxError.h"
#include "HyxProcSurfaceLinear2DEquation.h"
#include "HyxQelStreamImpl.h"
#include "HyxSurface.h"
#include "HyxTolerance.h"

namespace {

struct Bounds {
  explicit Bounds(const HyxSurLimits& limits) { limits.GetExtremities(low.x, low.y, high.x, high.y); }

  HyxMathPoint2D low, high;
};

// How far a box may grow on all sides before the image of one of its corners meets a side of the domain.
double MarginInside(const Bounds& domain, const Bounds& box, const HyxMathTransformation2D& map, double nullLength) {
  double margin = std::max(domain.high.x - domain.low.x, domain.high.y - domain.low.y);
  for (const int outX : {-1, 1}) {
    for (const int outY : {-1, 1}) {
      const HyxMathPoint2D ofBox(outX < 0 ? box.low.x : box.high.x, outY < 0 ? box.low.y : box.high.y);
      const HyxMathPoint2D corner = map * ofBox;
      for (int direction = 0; direction < 2; ++direction) {
        // The corner moves outwards by 1 in both parameters at once, and this is how fast its
        // image moves in one direction. Near 0 the image runs along the sides without meeting
        // them, and the division below would be useless.
        const double speed = outX * map.c[direction] + outY * map.c[2 + direction];
        if (std::abs(speed) < HyxTolerance::UnitEpsilon()) continue;
        for (const double side : {domain.low[direction], domain.high[direction]}) {
          // Take a domain of 0 to 10 and a box of 2 to 8 under the identity: the corner at 8 meets
          // 10 after (10 - 8) / 1 = 2, while 0 lies behind it at -8 and does not count. The margin
          // is 2.
          const double way = (side - corner[direction]) / speed;
          if (way > nullLength) margin = std::min(margin, way);
        }
      }
    }
  }
  return margin;
}

}

HyxProcSurfaceDef& HyxProcSurfaceDef::operator=(const HyxProcSurfaceDef& other) {
  HyxProcSurfaceDef::SetSurface(other._surface);
  HyxQelDefSurface::operator=(other);
  return *this;
}

HyxProcSurfaceLinear2D& HyxProcSurfaceLinear2D::operator=(const HyxProcSurfaceLinear2D& other) {
  // Without this test UnlockBase would bring the count to 0, and the loop at the end, comparing it
  // with itself, would not restore the locks.
  if (this == &other) return *this;
  if (other.GetSurface() != GetSurface()) RefuseIfOwned();
  // Has to come before the base changes, since the locks are held on the old one.
  UnlockBase();
  HyxProcSurfaceDef::operator=(other);
  _transformation = other._transformation;
  _originalLimits = other._originalLimits;
  _limits = other._limits;
  for (; _lockCount < other._lockCount; ++_lockCount) HyxRequired(GetSurface()).Lock();
  return *this;
}

HyxProcSurfaceLinear2D::~HyxProcSurfaceLinear2D() {
  // An error that left a destructor would end the program.
  HyxIgnoringErrors([this] { UnlockBase(); });
}

// Answers 0 for good limits: the original ones, once mapped, must lie within the domain of the
// base.
int HyxProcSurfaceLinear2D::CheckInputLimits() const {
  const HyxSurface& base = HyxRequired(GetSurface());
  HyxSurLimits domain;
  base.GetMaxLimits(domain);
  HyxSurLimits original = _originalLimits;
  // The limits were made before their surface existed, so they may have no reference of their own.
  original.SetReference(domain.GetReference());
  HyxMathTransformation2D map = _transformation;
  return !domain.IsContaining(original, map, 0, 0, base.GetToleranceObject().AbsoluteEpsilon());
}

void HyxProcSurfaceLinear2D::Stream(HyxQelStream& stream) {
  const Bounds limits(_limits);
  const HyxDumpComment comment(stream, "HyxProcSurfaceLinear2D");
  // UnStream does not read this number, so whoever calls it must have taken it from the stream
  // already.
  stream.WriteLong(Linear2D);
  for (const double bound : {limits.low.x, limits.high.x, limits.low.y, limits.high.y}) stream.WriteDouble(bound);
  stream.WriteDouble(_transformation.c, 6);
}

void HyxProcSurfaceLinear2D::UnStream(HyxQelStream& stream) {
  const HyxDumpComment comment(stream, "HyxProcSurfaceLinear2D");
  double bounds[4];
  stream.ReadDouble(bounds, 4);
  const HyxSurParamReference* const reference = HyxRequired(GetSurface()).GetParamReference();
  stream.ReadDouble(_transformation.c, 6);
  // The stream holds low x, high x, low y, high y, so 0, 1, 5, 6 gives the corners (0, 5) and (1,
  // 6).
  _limits.SetExtremities(bounds[0], bounds[2], bounds[1], bounds[3], reference);
}

void HyxProcSurfaceLinear2D::CreateLocalEquation(int, int, HyxMathFunctionXY*& x, HyxMathFunctionXY*& y,
                                                 HyxMathFunctionXY*& z) const {
  const HyxMathFunctionXY* coordinates[3] = {};
  HyxRequired(GetSurface()).GetGlobalEquation(coordinates[0], coordinates[1], coordinates[2]);
  std::unique_ptr<HyxMathFunctionXY> composed[3];
  for (int i = 0; i < 3; ++i)
    composed[i] = std::make_unique<HyxProcSurfaceLinear2DEquation>(coordinates[i], _transformation);
  x = composed[0].release();
  y = composed[1].release();
  z = composed[2].release();
}

void HyxProcSurfaceLinear2D::SetLimits(const HyxSurLimits& limits, const HyxSurParamReference* reference) {
  _limits = limits;
  // Must follow the copy, which would otherwise overwrite the reference.
  _limits.SetReference(reference);
  NoteChange();
}

void HyxProcSurfaceLinear2D::GetMaxLimits(HyxSurLimits& limits) const {
  const HyxSurface& base = HyxRequired(GetSurface());
  HyxSurLimits domain;
  base.GetMaxLimits(domain);
  const Bounds original(_originalLimits);
  const double margin =
      MarginInside(Bounds(domain), original, _transformation, base.GetToleranceObject().AbsoluteEpsilon());
  // One margin serves all four sides: in a domain of 0 to 10 both ways, under the identity, an
  // original of 2 to 8 by 2 to 9 grows by 1 to 1 to 9 by 1 to 10.
  limits.SetExtremities(original.low.x - margin, original.low.y - margin, original.high.x + margin,
                        original.high.y + margin, base.GetParamReference());
}

HyxProcSurfaceDef* HyxProcSurfaceLinear2D::Duplicate() const {
  auto* const copy = new HyxProcSurfaceLinear2D(GetSurface(), _transformation, _originalLimits);
  copy->_limits = _limits;
  return copy;
}

void HyxProcSurfaceLinear2D::SetSurface(HyxSurface* base) {
  HyxProcSurfaceDef::SetSurface(base);
  const HyxSurParamReference* const reference = base ? base->GetParamReference() : nullptr;
  for (HyxSurLimits* const limits : {&_originalLimits, &_limits}) limits->SetReference(reference);
}

void HyxProcSurfaceLinear2D::UnlockBase() {
  // The count falls after Unlock has returned, so it tells how many locks are still held if one of
  // the calls raises.
  for (; _lockCount > 0; --_lockCount) HyxRequired(GetSurface()).Unlock();
}
