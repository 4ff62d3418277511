// The attribute that caches iso-parametric curves on their surface.
#include "HyxCurveImpl.h"
#include "HyxQelAttrIsopar.h"
#include "HyxQelObject.h"
#include "Talvex/Capture.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Nurbs.h"
#include <algorithm>

namespace {

using Curves = std::array<HyxCurve*, HyxQelAttrIsopar::CurveCount>;

// Puts caches of iso-curves on a surface and checks what they lock, how they are found and when
// they end. A cache is an attribute of the surface while its curves are defined on that surface or
// taken from it, so much of the testing is about lock counts and the order in which things go.
// Caches for different limits of one surface are linked in a ring. Tests hold tags rather than
// pointers wherever an object may already have been removed.
int LocksOn(const HyxGeometry* geometry) {
  int locks;
  geometry->IsQelKb()->IsLocked(&locks);
  return locks;
}

// Two iso-curves, which stand by themselves, and a curve that is defined on the surface.
Curves MakeCurves(HyxSurface* surface, HyxGeoFactory* factory) {
  const HyxSurParam low = surface->GetStartLimit(), high = surface->GetEndLimit();
  // Slot 1 stays empty, so the cache has to accept gaps. The tests rely on slots 0, 2 and 3 being
  // filled.
  return {surface->ExtractIsoParametricCurve(HyxIsoU, low, factory), nullptr,
          surface->ExtractIsoParametricCurve(HyxIsoV, high, factory), factory->CreatePLine(low, high, surface)};
}

// A client's curve that locks its surface along with itself.
struct LockingCurve : HyxCurveImpl {
  // Locking this curve changes the count on the surface, which lets a test see whether the cache
  // evens that out.
  explicit LockingCurve(HyxSurface* surface) : surface(surface) {}
  void Lock() override { surface->Lock(); }
  void Unlock() override { surface->Unlock(); }
  HyxSurface* const surface;
};

struct IsoCurveCache : WithFactory {
  // The attribute is tied to its factory and surface before it is attached. The returned pointer
  // is good for as long as the surface keeps the attribute.
  HyxQelAttrIsopar* CacheOn(HyxSurface* surface) {
    auto* const cache = new HyxQelAttrIsopar;
    cache->Initialize(factory, surface);
    surface->PutAttribute(cache);
    return cache;
  }

  HyxSurface* const surface = Hills.MakeSurface(*HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory));
  const HyxSurLimits limits = surface->GetLimits();
};

TEST_F(IsoCurveCache, LocksItsCurvesAndLeavesTheLocksOfTheSurfaceAlone) {
  const HyxKept<HyxCurve> locking(HyxQuery<HyxCurve>(HyxKept<HyxCurveImpl>(new LockingCurve(surface)).get()));
  // The surface starts both rounds without locks, since the first adds none. The second shows that
  // three locks of a client survive.
  for (const int locks : {0, 3}) {
    for (int i = 0; i < locks; ++i) surface->Lock();
    HyxQelAttrIsopar* const cache = CacheOn(surface);
    const Curves first = MakeCurves(surface, factory);
    cache->Set(limits, first.data());
    EXPECT_EQ(std::pair(LocksOn(surface), LocksOn(first[3])), std::pair(locks, 1));

    // One curve stays, the one in slot 3 is dropped, and the locking curve fills two slots.
    const Curves second{first[0], locking.get(), locking.get(), nullptr};
    cache->Set(limits, second.data());
    EXPECT_EQ(LocksOn(surface), locks);
    // The curve that stays must be at one lock and not two: setting it again may not add to its
    // count.
    EXPECT_EQ(std::pair(LocksOn(first[0]), LocksOn(first[3])), std::pair(1, 0));

    // The tags are read now because releasing the cache may end the curves.
    const unsigned cached = first[0]->GetPersistentTag(), replaced = first[3]->GetPersistentTag();
    surface->ReleaseAttribute(cache);
    EXPECT_EQ(LocksOn(surface), locks);
    EXPECT_FALSE(factory->FindObjectFromTag(cached));
    // A replaced curve no longer belongs to the cache, so it outlives it, while the one still
    // cached goes.
    EXPECT_TRUE(factory->FindObjectFromTag(replaced));
  }
}

TEST_F(IsoCurveCache, IsFoundInItsRingByExactlyItsSurfaceAndLimits) {
  HyxQelAttrIsopar* const first = CacheOn(surface);
  const HyxSurLimits smaller(surface->GetStartLimit(), HyxSurParam(0.5, 0.5, limits), HyxVerificationOn);
  const Curves curves = MakeCurves(surface, factory);
  Curves found{};
  HyxQelAttrIsopar* last = first;
  for (const HyxSurLimits& own : {limits, smaller}) {
    // Constructing from another cache joins its ring. With the first, which gets no limits, the
    // ring has three members.
    last = new HyxQelAttrIsopar(first);
    last->Initialize(factory, surface);
    last->Set(own, curves.data());
  }
  EXPECT_EQ(first->Locate(surface, smaller), last);
  // Any member can start the search, and empty limits find the member that was never set.
  EXPECT_EQ(last->Locate(surface, HyxSurLimits()), first);
  EXPECT_EQ(first->Locate(nullptr, smaller), nullptr);
  // Get looks at the limits of its own cache alone, though a neighbour in the ring has these.
  EXPECT_FALSE(last->Get(surface, limits, found.data()));
  EXPECT_TRUE(last->Get(surface, smaller, found.data()));
  EXPECT_EQ(found, curves);

  // The curve goes while the cache still refers to it, so the next Get has to report it instead of
  // handing it out.
  factory->Remove(curves[2]);
  Capture trace(HyxQelOutput::GetOut());
  EXPECT_EQ(MessageOf([&] { last->Get(surface, smaller, found.data()); }), "ExpressionCheck:0");
  EXPECT_EQ(trace.Take(), "### HyxQelAttrIsopar::Get --> Invalid removed curve linked to Surface_1\n");
}

TEST_F(IsoCurveCache, IsPurgedWithALockedSurfaceThatOnlyItsCurvesUse) {
  CacheOn(surface)->Set(limits, MakeCurves(surface, factory).data());
  surface->Lock();
  HyxGeoFactory* const all = factory->GetImplicitGeoFactory();
  Capture report(HyxQelOutput::GetErr());
  all->IsQelKb()->CleanNewerUnused(HyxQelObject::CleanAll);
  // No object is left in the factory: neither the lock nor the curves that use the surface keep it
  // alive.
  EXPECT_EQ(all->Next(nullptr), nullptr) << report.Take();
}

TEST_F(IsoCurveCache, EndsWhenAPurgeRemovesItsCurvesButNotTheSurface) {
  // Being persistent is what lets the surface outlast the purge of created objects.
  surface->IsQelKb()->SetPersistent(1);
  for (const bool isLocked : {false, true}) {
    const Capture report(HyxQelOutput::GetErr());
    CacheOn(surface)->Set(limits, MakeCurves(surface, factory).data());
    if (isLocked) surface->Lock();
    HyxGeoFactory* const all = factory->GetImplicitGeoFactory();
    all->IsQelKb()->CleanNewerUnused(HyxQelObject::CleanCreated);
    EXPECT_EQ(all->Next(nullptr), surface);
    // The surface is the first and the last object, so all the cached curves have gone.
    EXPECT_EQ(all->Next(surface), nullptr);
    // The cache has ended with its curves, which lets the next round attach a new one.
    EXPECT_FALSE(surface->GetAttribute(HyxQelAttrIsopar::GetId()));
  }
}

TEST(IsoCurveCaches, EndInAnyOrderWithTheirCurvesTheSurfaceAndTheFactory) {
  enum End { OfCache, OfCurves, OfSurface, OfFactory };
  // The array must start in ascending order for next_permutation to go through all 24 orders.
  std::array order{OfCache, OfCurves, OfSurface, OfFactory};
  do {
    SCOPED_TRACE(testing::PrintToString(order));
    HyxGeoFactory* factory = HyxCreateQelContainer();
    HyxSurface* const surface = Hills.MakeSurface(*HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory));
    const Curves curves = MakeCurves(surface, factory);
    const unsigned surfaceTag = surface->GetPersistentTag();
    const unsigned curveTags[] = {curves[0]->GetPersistentTag(), curves[2]->GetPersistentTag(),
                                  curves[3]->GetPersistentTag()};

    auto* const cache = new HyxQelAttrIsopar;
    // The test's own reference keeps the pointer usable even after the surface has gone with its
    // attributes.
    cache->AddAttrRef();
    surface->PutAttribute(cache);
    surface->PutAttribute(new HyxQelAttrIsopar(cache));   // each of the two is held by the surface
    // The third cache is in the ring but not attached to the surface. It gets the same curves as
    // the first.
    for (HyxQelAttrIsopar* one : {cache, new HyxQelAttrIsopar(cache)}) {
      one->Initialize(factory, surface);
      one->Set(surface->GetLimits(), curves.data());
    }

    // Once the factory is closed nothing can be found, so the ends that follow it have nothing to
    // remove.
    const auto find = [&](unsigned tag) { return factory ? factory->FindObjectFromTag(tag) : nullptr; };
    const auto remove = [&](unsigned tag) {
      if (HyxIQelObject* const object = find(tag)) factory->Remove(object);
    };
    bool curvesHaveEnded = false;
    for (const End end : order) {
      if (end == OfCache) {
        // The surface lets go first, because the test's reference below may be the last one.
        if (HyxIQelObject* const carrier = find(surfaceTag)) carrier->ReleaseAttribute(cache);
        cache->ReleaseAttrRef();
      }
      if (end == OfCurves) std::ranges::for_each(curveTags, remove);
      if (end == OfSurface) remove(surfaceTag);
      // The pointer is cleared in the same step, so later lookups don't touch a closed factory.
      if (end == OfFactory) HyxCloseQelContainer(std::exchange(factory, nullptr));
      // The flag stays set, so the curves are checked to be gone after all the later ends too.
      curvesHaveEnded |= end == OfCache || end == OfCurves;
      EXPECT_TRUE(!curvesHaveEnded || std::ranges::none_of(curveTags, find));
    }
  } while (std::ranges::next_permutation(order).found);
}

}
