/*
 * Caches curves of a surface together with the limits they belong to, one set for each attribute,
 * and joins the attributes in a ring. Set stores and locks the curves, Locate goes round the ring
 * for the entry that fits, and Get hands its curves out. An attribute that is destroyed takes
 * along the ring members without a holder, and curves are removed from their factory with it.
 */
#include "HyxQelAttrIsopar.h"
#include "HyxCurve.h"
#include "HyxGeoFactory.h"
#include "HyxQelObject.h"
#include "HyxQelOutput.h"
#include "HyxSurface.h"
#include <algorithm>

HyxDefineAttribute(HyxQelAttrIsopar, HyxQelAttribute, "HyxQelDefAttrIsopar", 1)

namespace {

// A curve on a surface may lock that surface whenever it is locked itself. At the end of the scope the surface has as
// many locks as before, and it is never without any in between, so that it keeps its equations.
class SameLocksOn {
public:
  explicit SameLocksOn(const HyxSurface* surface) {
    if (!surface || !surface->IsQelKb() || surface->IsNull()) return;
    _surface = surface;
    _locks = CountLocks();
    // One extra lock for each curve that may give one back. If CurveCount were 2 and the surface
    // had 3 locks, it would go to 5, and the release of two old curves would still leave 3.
    for (int i = 0; i < HyxQelAttrIsopar::CurveCount; ++i) _surface->Lock();
  }
  SameLocksOn(const SameLocksOn&) = delete;
  ~SameLocksOn() {
    if (!_surface) return;
    // An error must not leave a destructor.
    HyxIgnoringErrors([&] {
      for (int excess = CountLocks() - _locks; excess > 0; --excess) _surface->Unlock();
    });
  }

private:
  int CountLocks() const {
    int locks = 0;
    _surface->IsQelKb()->IsLocked(&locks);
    return locks;
  }

  const HyxSurface* _surface = nullptr;   // null when it has no locks to count
  int _locks = 0;
};

}

HyxQelAttrIsopar::HyxQelAttrIsopar(HyxQelAttrIsopar* ringMember) { InsertInChain(ringMember); }

HyxQelAttrIsopar::~HyxQelAttrIsopar() {
  // The others are taken out first: the surface may go with its last curve, and whatever it carries with it.
  std::vector<std::unique_ptr<HyxQelAttrIsopar>> others;
  while (!IsAlone()) {
    HyxQelAttrIsopar* const other = Next();
    // Once out of the ring, the other finds itself alone in its own destructor and doesn't walk
    // this ring again. One that still has holders lives on by itself.
    other->RemoveFromChain();
    if (!other->GetNbAttrRef()) others.emplace_back(other);
  }
  RemoveCurves();
}

// Must come before Set, which counts the locks of this surface.
void HyxQelAttrIsopar::Initialize(HyxGeoFactory*, HyxSurface* surface) { _surface = HyxKeep(surface); }

void HyxQelAttrIsopar::Set(const HyxSurLimits& limits, HyxCurve* const curves[CurveCount]) {
  const SameLocksOn same(_surface.get());
  std::array<LockedCurve, CurveCount> locked;
  // The new curves are locked before the old ones are let go, so a curve in both sets stays locked
  // throughout. If a lock throws, the old set is still in place. Null entries are allowed.
  std::transform(curves, curves + CurveCount, locked.begin(), Lock);
  _curves = std::move(locked);
  _limits = limits;
}

unsigned char HyxQelAttrIsopar::Get(const HyxSurface* surface, const HyxSurLimits& limits,
                                    HyxCurve* curves[CurveCount]) const {
  if (!IsFor(surface, limits)) return 0;
  // A curve may have been removed from its container while it was cached. That is fatal here, and
  // no curve is handed out.
  if (std::ranges::any_of(_curves, [](const LockedCurve& curve) { return curve && curve->IsNull(); })) {
    HyxQelOutput& out = HyxQelOutput::GetOut();
    out << "### HyxQelAttrIsopar::Get --> Invalid removed curve";
    if (surface) out << " linked to Surface_" << surface->GetPersistentTag();
    out << "\n";
    HyxFatalError::Stop("ExpressionCheck:0");
  }
  // The caller gets plain pointers, without a reference or lock of its own.
  std::ranges::transform(_curves, curves, &LockedCurve::get);
  return 1;
}

HyxQelAttrIsopar* HyxQelAttrIsopar::Locate(const HyxSurface* surface, const HyxSurLimits& limits) {
  HyxQelAttrIsopar* cache = this;
  do {
    if (cache->IsFor(surface, limits)) return cache;
    cache = cache->Next();
  } while (cache != this);
  return nullptr;
}

void HyxQelAttrIsopar::Unlocker::operator()(HyxCurve* curve) const {
  // Takes over the reference that Lock gave up, and drops it after the unlocking.
  const HyxKept<HyxCurve> held(curve);
  HyxIgnoringErrors([&] {
    if (!curve->IsNull()) curve->Unlock();
  });
}

HyxQelAttrIsopar::LockedCurve HyxQelAttrIsopar::Lock(HyxCurve* curve) {
  if (curve) curve->Lock();
  return LockedCurve(HyxKeep(curve).release());
}

bool HyxQelAttrIsopar::IsFor(const HyxSurface* surface, const HyxSurLimits& limits) const {
  return _surface.get() == surface && _limits == limits;
}

void HyxQelAttrIsopar::RemoveCurves() {
  std::array<HyxKept<HyxCurve>, CurveCount> curves;
  // Plain references keep the curves alive while their locks are given up, so that the factory can
  // remove them unlocked afterwards.
  std::ranges::transform(_curves, curves.begin(), [](const LockedCurve& curve) { return HyxKeep(curve.get()); });
  HyxIgnoringErrors([&] {
    const SameLocksOn same(_surface.get());
    _curves = {};
  });
  for (const HyxKept<HyxCurve>& curve : curves) {
    // Each curve has its own guard, so a failure with one doesn't keep the next from being
    // removed.
    HyxIgnoringErrors([&] {
      HyxGeoFactory* const factory = curve ? curve->GetContainer(0, HyxQelExplicit) : nullptr;
      if (factory) factory->Remove(curve.get(), HyxGeoFactory::HyxRemoveDependancies);
    });
  }
}
