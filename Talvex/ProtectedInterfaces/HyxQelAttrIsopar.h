#pragma once
#include "HyxKept.h"
#include "HyxQelAttribute.h"
#include "HyxQelClassPool.h"
#include "HyxRing.h"
#include "HyxSurLimits.h"
#include <array>

class HyxCurve;
class HyxGeoFactory;
class HyxSurface;

// A cache for up to four iso-parametric curves of a surface, computed for certain limits. The caches of one surface
// form a ring, and one of them is put on the surface:
//
//   auto* const cache = new HyxQelAttrIsopar;
//   cache->Initialize(factory, surface);
//   cache->Set(limits, curves);
//   surface->PutAttribute(cache);
//
// A cache that ends removes its curves from their factory, and ends all others of its ring. Only those that have a
// holder of their own live on, each alone.
class HyxQelAttrIsopar : public HyxQelAttribute, HyxRingMember<HyxQelAttrIsopar> {
  HyxDeclareAttribute(HyxQelAttrIsopar)
  HyxDeclareClassPool(HyxQelAttrIsopar, 10, hyxqelPoolTEMP)

  static constexpr int CurveCount = 4;

  // Makes an empty cache, and inserts it before `ringMember` in the ring of that one, unless that is null.
  explicit HyxQelAttrIsopar(HyxQelAttrIsopar* ringMember = nullptr);
  ~HyxQelAttrIsopar() override;

  // The first argument is ignored: each curve knows its factory.
  void Initialize(HyxGeoFactory*, HyxSurface*);

  // Caches the curves, any of which may be null, and locks them. The curves that were cached before are unlocked, and
  // stay in their factory. The number of locks on the surface doesn't change.
  void Set(const HyxSurLimits&, HyxCurve* const curves[CurveCount]);

  // Answers 1 and gives the curves, if they are cached for exactly this surface and these limits, and 0 otherwise. It
  // is fatal when somebody else has removed one of them.
  unsigned char Get(const HyxSurface*, const HyxSurLimits&, HyxCurve* curves[CurveCount]) const;

  // Answers the cache of this ring for exactly this surface and these limits, or null if there is none.
  HyxQelAttrIsopar* Locate(const HyxSurface*, const HyxSurLimits&);

private:
  friend HyxRingMember;

  // Holds a use and a lock on a curve.
  struct Unlocker {
    void operator()(HyxCurve*) const;
  };
  using LockedCurve = std::unique_ptr<HyxCurve, Unlocker>;
  static LockedCurve Lock(HyxCurve*);

  bool IsFor(const HyxSurface* surface, const HyxSurLimits& limits) const;
  void RemoveCurves();

  HyxKept<HyxSurface> _surface;
  HyxSurLimits _limits;
  std::array<LockedCurve, CurveCount> _curves;
};
