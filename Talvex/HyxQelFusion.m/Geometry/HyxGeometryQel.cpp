#include "HyxGeometryQel.h"
#include "HyxAssociation.h"
#include "HyxCompareContext.h"
#include "HyxCurve.h"
#include "HyxGuards.h"
#include "HyxNeverDestroyed.h"
#include "HyxQelName.h"
#include "HyxQelValidObject.h"
#include "HyxQelnull.h"
#include "HyxRootContainerQel.h"
#include "HyxSetOfPoints.h"
#include "HyxSubdivMesh.h"
#include "HyxSubdivMeshGeo.h"
#include "HyxSurface.h"
#include "HyxTalvexError.h"
#include "HyxTransfoManager.h"
#include <array>
#include <cstdint>
#include <deque>

namespace {

// A subscriber passes a notice on to its own subscribers. Beyond this depth notices wait in a list, so that the stack
// lasts.
constexpr int deepestNotice = 500;

enum class Change { Modified, Trimmed };

// A subscriber that has yet to hear of a change. It is kept, since whoever listens to an earlier notice may remove it.
struct Notice {
  HyxKept<HyxGeometryQel> subscriber;
  Change change;
  const HyxGeometryQel* origin;   // where the change began; it may be gone, and is only compared
};

// The notices that this thread is giving, one inside the other. Those beyond the deepest level wait for the outermost
// one.
thread_local int noticeDepth = 0;
thread_local const Notice* innermostNotice = nullptr;
thread_local std::deque<Notice>* postponedNotices = nullptr;

HyxGeometryQel* firstRetaining = nullptr;

// Guards the ring of subscribers of a support. Each lock serves some of the supports of the process, chosen by their
// addresses, so threads that work in models of their own seldom meet.
//
// No other lock is taken while one of these is held. A geometry that moves to another support leaves the one ring
// before it joins the other, and subscribers are told once the ring has been read, since they may take the lock of
// their factory. A support that ends has no subscribers left, as each of them holds a reference on it.
HyxQelMutex& RingMutexOf(const HyxGeometryQel& support) {
  constexpr size_t bytesOfCacheLine = 64;
  struct alignas(bytesOfCacheLine) Lock {
    HyxQelMutex mutex;
  };
  constexpr int bitsOfRank = 8;
  static HyxNeverDestroyed<std::array<Lock, 1 << bitsOfRank>> locks;
  // Memory comes in large blocks, so the addresses of different models may have the same low bits.
  const std::uint64_t mixed = reinterpret_cast<std::uintptr_t>(&support) * 0x9E3779B97F4A7C15;
  return (*locks)[mixed >> (64 - bitsOfRank)].mutex;
}

// A geometry has one support, so a change can only come back to its origin. It ends there.
template <class Notices> void AppendSubscribers(Notices& notices, const HyxGeometryQel& support, Change change) {
  const bool passesOn = innermostNotice && innermostNotice->subscriber.get() == &support;
  const HyxGeometryQel* const origin = passesOn ? innermostNotice->origin : &support;
  const HyxThreadLock lock(RingMutexOf(support));
  HyxGeometryQel* const first = support.GetFirstSubscriber();
  for (HyxGeometryQel* subscriber = first; subscriber;) {
    if (subscriber != origin) notices.push_back({HyxKeep(subscriber), change, origin});
    subscriber = subscriber->NextSubscriber();
    if (subscriber == first) break;
  }
}

void Deliver(const Notice& notice) {
  if (!notice.subscriber->NextSubscriber()) return;   // it has left the ring meanwhile
  const HyxScopedValue innermost(innermostNotice, &notice);
  if (notice.change == Change::Modified) return notice.subscriber->IsModified();
  notice.subscriber->SetModifiedLinkeObjects();
  notice.subscriber->IsTrimmed(/*mustBeSaved*/ 0);
}

void TellDirectSubscribers(const HyxGeometryQel& support, Change change) {
  const HyxScopedValue depth(noticeDepth, noticeDepth + 1);
  std::vector<Notice> notices;
  AppendSubscribers(notices, support, change);
  HyxForEachDespiteErrors(notices, Deliver);
}

void TellSubscribers(const HyxGeometryQel& support, Change change) {
  if (!support.GetFirstSubscriber()) return;
  if (noticeDepth >= deepestNotice) return AppendSubscribers(*postponedNotices, support, change);
  if (postponedNotices) return TellDirectSubscribers(support, change);

  std::deque<Notice> postponed;
  const HyxScopedValue outermost(postponedNotices, &postponed);
  const auto deliverNext = [&] {
    const Notice next = std::move(postponed.front());
    postponed.pop_front();
    Deliver(next);
  };
  HyxDoThenAlways([&] { TellDirectSubscribers(support, change); },
                  [&] { HyxRepeatDespiteErrors([&] { return !postponed.empty(); }, deliverNext); });
}

const HyxRootContainerQel& ContainerOf(const HyxGeometryQel& geometry) {
  return static_cast<const HyxRootContainerQel&>(HyxRequired(geometry.GetContainerImpl()));
}

// Answers null for null, and raises for what is no live geometry of a factory.
HyxGeometryQel* ValidSupport(const HyxGeometry* support) {
  if (!support) return nullptr;
  HyxQelObject* const object = support->IsQelKb();
  HyxQelValidObjectKbQel(object, HyxGeometryType);
  return static_cast<HyxGeometryQel*>(object);
}

bool IsMadeOfBoundingBox(HyxMathAdvancedBoxTypeEnum type) {
  return type == HyxMathAdvancedBoxAABB || type == HyxMathAdvancedBoxOBB;
}

// Moves one geometry, in place or not at all.
class MoveInPlace final : public HyxTransfoManager {
public:
  MoveInPlace(const HyxMathTransformation& transformation, HyxGeoFactory* factory,
              HyxSoftwareConfiguration* configuration, HyxIQelObject* geometry)
      : HyxTransfoManager(transformation, factory, Replace, configuration), _geometry(geometry) {
    Add(geometry);
  }

private:
  void BeforeMoves() override {
    // ReadImage would make a copy explicit, which then stays.
    if (_map->Locate(_geometry)->GetOut() == _geometry) return;
    HyxUnicodeString name;
    HyxQelName(_geometry, name);
    HyxTalvexInternalError::Raise({HyxTalvexInternalError::InvalidMethodCall, "GeoObIntMoveInPlace"},
                                  "ApplyTransformation", name);
  }

  HyxIQelObject* const _geometry;
};

[[noreturn]] void RaiseNoSubscriberLinks() {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::InvalidMethodCall, "NextSubscriber or PreviousSubscriber");
}

}

// Whoever listens may remove the geometry, or raise an error. All subscribers hear of the change even then, and the
// next save gets it.

void HyxGeometryQel::IsModified() {
  const HyxKept<HyxGeometryQel> alive = HyxKeep(this);
  CountChange();
  HyxDoThenAlways([&] { TellSubscribers(*this, Change::Modified); }, [&] { HyxQelObject::IsModified(); });
}

void HyxGeometryQel::IsTrimmed(unsigned char mustBeSaved) {
  const HyxKept<HyxGeometryQel> alive = HyxKeep(this);
  CountChange();
  HyxDoThenAlways([&] { TellSubscribers(*this, Change::Trimmed); },
                  [&] {
                    if (mustBeSaved) HyxQelObject::IsModified();
                    else HyxQelObject::IsModifiedWithoutIncrementalStreamFlagSet();
                  });
}

HyxGeoFactory* HyxGeometryQel::GetFactory() const {
  const HyxRootContainerQel& container = ContainerOf(*this);
  const HyxRootContainerQel& ofItsMode = IsExplicit() ? HyxRequired(container.GetExplicitContainer()) : container;
  return static_cast<HyxGeoFactory*>(ofItsMode.GetInterface());
}

double HyxGeometryQel::GetResolution(HyxResolutionType type) const { return ContainerOf(*this).GetResolution(type); }
double HyxGeometryQel::GetInfinite() const { return ContainerOf(*this).GetInfinite(); }
double HyxGeometryQel::GetModelSize() const { return ContainerOf(*this).GetModelSize(); }

void HyxGeometryQel::ApplyTransformation(const HyxMathTransformation& transformation) {
  const HyxKept<HyxSoftwareConfiguration> configuration(HyxCreateSoftwareConfiguration(HyxNewestRules));
  MoveInPlace(transformation, GetFactory(), configuration.get(), GetEmbeddedInterface()).Run();
}

int HyxGeometryQel::GetAdvancedBoundingBox(HyxMathAdvancedBox& advanced) const {
  if (const HyxGeometryQel* const other = GetGeometryStoodFor()) return other->GetAdvancedBoundingBox(advanced);
  if (!IsMadeOfBoundingBox(advanced.GetType())) return -1;

  HyxMathBox box;
  GetBoundingBox(box);
  if (advanced.GetType() == HyxMathAdvancedBoxAABB) static_cast<HyxMathAABB&>(advanced) = box;
  else static_cast<HyxMathOBB&>(advanced) = box;
  return 0;
}

unsigned char HyxGeometryQel::IsAdvancedBoundingBoxTypeAvailable(HyxMathAdvancedBoxTypeEnum type) const {
  const HyxGeometryQel* const other = GetGeometryStoodFor();
  return other ? other->IsAdvancedBoundingBoxTypeAvailable(type) : IsMadeOfBoundingBox(type);
}

bool HyxGeometryQel::CompareGeometry(const HyxGeometry* other, HyxCompareContext& context,
                                     HyxCompareResult& result) const {
  const auto* const self = static_cast<const HyxGeometry*>(GetEmbeddedInterface());
  HyxCompareResult known(HyxCompareUnavailable);
  context.GetComparison(self, other, known);
  return result.UpdateForCachedResult(known.GetOutcome());
}

void HyxGeometryQel::NextSubscriber(HyxGeometryQel*) { RaiseNoSubscriberLinks(); }
HyxGeometryQel* HyxGeometryQel::NextSubscriber() const { RaiseNoSubscriberLinks(); }
void HyxGeometryQel::PreviousSubscriber(HyxGeometryQel*) { RaiseNoSubscriberLinks(); }
HyxGeometryQel* HyxGeometryQel::PreviousSubscriber() const { RaiseNoSubscriberLinks(); }

void HyxGeometryQel::AddRetainingEquationObject() {
  HyxGeometryQel* const next = NextRetainingEquationObject();
  if (!next || next == firstRetaining) return;
  if (!firstRetaining || firstRetaining == this) {   // the ring turns by one
    firstRetaining = next;
    return;
  }
  if (next != this) RemoveRetainingEquationObject();

  HyxGeometryQel& last = HyxRequired(firstRetaining->PreviousRetainingEquationObject());
  firstRetaining->PreviousRetainingEquationObject(this);
  NextRetainingEquationObject(firstRetaining);
  last.NextRetainingEquationObject(this);
  PreviousRetainingEquationObject(&last);
}

void HyxGeometryQel::RemoveRetainingEquationObject() {
  HyxGeometryQel* const next = NextRetainingEquationObject();
  if (!next) return;
  if (next == this) {   // it is alone in the ring, or not in it
    if (firstRetaining == this) firstRetaining = nullptr;
    return;
  }
  HyxGeometryQel* const previous = PreviousRetainingEquationObject();
  if (!firstRetaining || firstRetaining == this) firstRetaining = next;
  if (previous) previous->NextRetainingEquationObject(next);
  next->PreviousRetainingEquationObject(previous);
  NextRetainingEquationObject(nullptr);
  PreviousRetainingEquationObject(nullptr);
}

HyxGeometryQel* HyxGeometryQel::GetFirstRetainingEquationObject(HyxGeometryQel* candidate) {
  if (!firstRetaining) firstRetaining = candidate;
  return firstRetaining;
}

// The new support is held before the old one is let go, which may be all that keeps it alive.
void HyxGeometryQel::SubscribeTo(const HyxGeometry* newSupport, const HyxGeometry* oldSupport,
                                 HyxSubscription subscription) {
  if (newSupport == oldSupport) return;
  HyxGeometryQel* const from = ValidSupport(oldSupport);
  HyxGeometryQel* const to = ValidSupport(newSupport);
  HyxIQelObject* const holder = GetEmbeddedInterface();
  if (subscription == HyxSubscribe) {
    // A subscriber stands in the ring of its old support, and in no other.
    const bool isInRing = NextSubscriber() != nullptr;
    if (isInRing != (from != nullptr)) HyxQelnull();
  }

  if (to) to->AddReference(holder);
  if (subscription == HyxSubscribe) {
    if (from) from->RemoveSubscriber(*this);
    if (to) to->AddSubscriber(*this);
  }
  if (from) from->ReleaseReference(holder, /*removeIfUnused*/ 1, nullptr);
}

template <class T> void HyxGeometryQel::RestoreSupport(HyxIQelObject* link, T*& member, HyxSubscription subscription) {
  SubscribeTo(static_cast<T*>(link), nullptr, subscription);
  member = static_cast<T*>(link);
}

void HyxGeometryQel::UnStreamData(HyxQelStream&, HyxIQelObject* link, HyxCurve*& member, HyxSubscription subscription,
                                  const char*) {
  if (link) HyxQelValidObject(link, HyxCurveType);
  RestoreSupport(link, member, subscription);
}

void HyxGeometryQel::UnStreamData(HyxQelStream&, HyxIQelObject* link, HyxSurface*& member, HyxSubscription subscription,
                                  const char*) {
  if (link) HyxQelValidObject(link, HyxSurfaceType);
  RestoreSupport(link, member, subscription);
}

void HyxGeometryQel::UnStreamData(HyxQelStream&, HyxIQelObject* link, HyxSetOfPoints*& member,
                                  HyxSubscription subscription, const char*) {
  if (link && !link->IsATypeOf(HyxSetOfPointsType)) HyxQelnull();
  RestoreSupport(link, member, subscription);
}

void HyxGeometryQel::UnStreamData(HyxQelStream&, HyxIQelObject* link, HyxSubdivMesh*& member,
                                  HyxSubscription subscription, const char*) {
  if (link && !link->IsATypeOf(HyxSubdivMeshType)) HyxQelnull();
  RestoreSupport(link, member, subscription);
}

void HyxGeometryQel::UnStreamData(HyxQelStream&, HyxIQelObject* link, HyxSubdivMeshGeo*& member,
                                  HyxSubscription subscription, const char*) {
  if (link && !link->IsATypeOf(HyxSubdivMeshGeoType)) HyxQelnull();
  RestoreSupport(link, member, subscription);
}

void HyxGeometryQel::AddSubscriber(HyxGeometryQel& subscriber) {
  const HyxThreadLock lock(RingMutexOf(*this));
  if (!GetFirstSubscriber()) {
    subscriber.PreviousSubscriber(&subscriber);
    SetFirstSubscriber(&subscriber);
  }
  HyxGeometryQel& first = *GetFirstSubscriber();
  HyxGeometryQel& last = HyxRequired(first.PreviousSubscriber());
  first.PreviousSubscriber(&subscriber);
  subscriber.NextSubscriber(&first);
  last.NextSubscriber(&subscriber);
  subscriber.PreviousSubscriber(&last);
}

void HyxGeometryQel::RemoveSubscriber(HyxGeometryQel& subscriber) {
  const HyxThreadLock lock(RingMutexOf(*this));
  HyxGeometryQel& next = HyxRequired(subscriber.NextSubscriber());
  HyxGeometryQel& previous = HyxRequired(subscriber.PreviousSubscriber());
  previous.NextSubscriber(&next);
  next.PreviousSubscriber(&previous);
  if (GetFirstSubscriber() == &subscriber) SetFirstSubscriber(&next == &subscriber ? nullptr : &next);
  subscriber.NextSubscriber(nullptr);
  subscriber.PreviousSubscriber(nullptr);
}

const HyxGeometryQel* HyxGeometryQel::GetGeometryStoodFor() const {
  const HyxIQelObject* const interface = GetEmbeddedInterface();
  if (!interface) return nullptr;
  const auto* const object = static_cast<const HyxQelObject*>(interface->GetImplementQel(HyxGeometryType));
  return object == this ? nullptr : static_cast<const HyxGeometryQel*>(object);
}
