/*
 * Counts the uses of an object and ends it when the last one goes. AddRef and Release reach
 * AddUses and ReleaseUses, by way of the leak tracker if it is on, and a release is checked
 * against the references and the chain before it takes effect. The last release calls BeforeDelete
 * and then the base class. Tolerance and persistent neighbours are looked up through the
 * container.
 */
#include "HyxQelFusion.h"
#include "HyxGeoDebug.h"
#include "HyxQelContainer.h"
#include "HyxQelName.h"
#include "HyxQelStreamVersionTools.h"
#include "HyxQel_OMX_MLK_TRACKER.h"
#include "HyxQelnull.h"
#include "HyxRootSharedDataQel.h"
#include "HyxTalvexError.h"

namespace {

bool IsTagFollowed() { return HyxGeoDebug::HyxQelFollowTag_Tag != HyxGeoDebug::HyxQelFollowTag_Inactive; }

}

// Starts at -1, so the first MLKTracker_Init asks the tracker; 0 stops further asking, and a
// positive value sends AddRef and Release through the tracker.
constinit std::atomic<int> HyxQelFusion::_LeakTracking = -1;

HRESULT HyxQelFusion::QueryInterface(const GUID& iid, void** out) {
  HyxIQelUnknown* const interface = GetInterface();
  if (!interface || !interface->IsAKindOf(iid)) return HyxGMAdapter::QueryInterface(iid, out);
  // A caller that passes null learns that the interface is supported, and no reference is taken.
  if (out) {
    interface->AddRef();
    *out = interface;
  }
  return S_OK;
}

unsigned long HyxQelFusion::AddRef() { return _LeakTracking > 0 ? AddTrackedRef() : AddUses(1, /*isInternal*/ 0); }
unsigned long HyxQelFusion::Release() {
  return _LeakTracking > 0 ? ReleaseTracked() : ReleaseUses(1, /*isInternal*/ 0);
}

int HyxQelFusion::GetShortName(HyxUnicodeString& name) const {
  HyxQelName(GetInterface(), name, HyxQelNameTag | HyxQelNameAbbreviate);
  return 0;
}

void HyxQelFusion::GetSessionType(HyxUnicodeString& name) const {
  name = HyxQelStreamVersionTools::ShowType(GetType());
}

int HyxQelFusion::GetHighestDimension() const {
  const HyxIQelUnknown* const interface = GetInterface();
  if (!interface) return -1;
  // The highest dimension is tested first. Non-geometry counts as 1, and -1 means no interface or
  // a type not listed here.
  if (interface->IsATypeOf(HyxSurfaceType)) return 2;
  if (interface->IsATypeOf(HyxCurveType)) return 1;
  if (interface->IsATypeOf(HyxPointType)) return 0;
  return interface->IsATypeOf(HyxNonGeometryType) ? 1 : -1;
}

int HyxQelFusion::IsSameTypeAs(HyxIQelUnknown* other) const {
  const HyxQelObject* const object = GetImpl(other);
  return object && object->GetType() == GetType();
}

unsigned HyxQelFusion::GetUseCount(HyxQelUseCountType type) const {
  return type == HyxQelInternalReferences ? GetTrueUseCount() : SpecificGetUseCount(type);
}

// The interface of an ordinary object must lie in _interfaceRoom; another address is an error.
void HyxQelFusion::SetInterface(HyxIQelUnknown* interface) {
  if (IsContainer()) SetContainerInterface(interface);
  else if (static_cast<void*>(interface) != _interfaceRoom) qelier(ForeignInterface, this);
}

HyxIQelUnknown* HyxQelFusion::GetContainerInterface() const { qelier(Misuse, this); }
HyxIQelUnknown* HyxQelFusion::SetContainerInterface(HyxIQelUnknown*) { qelier(Misuse, this); }

HyxRootSharedDataQel* HyxQelFusion::GetSharedData() const {
  const HyxQelContainer* const container = IsContainer() ? static_cast<const HyxQelContainer*>(this) : _Container;
  return container ? container->_shared : nullptr;
}

const HyxTolerance& HyxQelFusion::GetToleranceObject() const {
  const HyxRootSharedDataQel* const shared = GetSharedData();
  return shared ? shared->GetTolerance() : HyxGetDefaultTolerance();
}

HyxQelObject* HyxQelFusion::NextPersistent() const {
  return _Container ? _Container->GetPersistentLinks(*this).next : nullptr;
}

HyxQelObject* HyxQelFusion::PreviousPersistent() const {
  return _Container ? _Container->GetPersistentLinks(*this).previous : nullptr;
}

int HyxQelFusion::MLKTracker_Init(HyxMetaClass* meta) {
  if (_LeakTracking) _LeakTracking = HyxQel_OMX_MLK_TRACKER::Create(this, meta, "Talvex");
  return _LeakTracking;
}

unsigned long HyxQelFusion::AddTrackedRef() {
  HyxQel_OMX_MLK_TRACKER::AddRef(this, _RefCount);
  return AddUses(1, /*isInternal*/ 0);
}

unsigned long HyxQelFusion::ReleaseTracked() {
  // The tracker is told first, because the object may be gone after ReleaseUses.
  HyxQel_OMX_MLK_TRACKER::Release(this, _RefCount);
  return ReleaseUses(1, /*isInternal*/ 0);
}

void HyxQelFusion::TellTrackerOfEnd() { HyxQel_OMX_MLK_TRACKER::Destroy(this); }

void HyxQelFusion::SetDynObject(HyxQelDynObject* data) {
  // Data can be set where there is none or cleared where there is some, but not replaced directly.
  if (!data == !_DynObject) HyxQelnull();
  _DynObject = data;
}

unsigned long HyxQelFusion::AddUses(unsigned n, short isInternal) {
  _RefCount += n;
  return IsTagFollowed() ? TellFollowerOfUses(n, isInternal) : _RefCount;
}

unsigned long HyxQelFusion::TellFollowerOfUses(unsigned n, short isInternal) {
  HyxGeoDebug::HyxQelFollowTag_AddRef(this, _RefCount, n, isInternal);
  return _RefCount;
}

unsigned long HyxQelFusion::ReleaseUses(unsigned n, short isInternal) {
  if (n > _RefCount) qelier(Misuse, this, "***Too Much Release(System) on still Alive Implementation***");
  const unsigned left = _RefCount - n;
  // The checks run before the count is changed, so a refused release leaves it as it was.
  CheckUsesLeft(left, _Flags & ReferenceBits);
  if (IsTagFollowed()) [[unlikely]]
    HyxGeoDebug::HyxQelFollowTag_Release(this, _RefCount, n, isInternal);
  if (left > 0) {
    _RefCount = left;
    return left;
  }

  // The last use may not go while references remain, nor while the object is chained without being
  // removed.
  if (HasFlag(ReferenceBits) || (IsChained() && !IsRemoved())) {
    const char* const text = isInternal ? "***Last Release(System) on still Alive HyxQelObject***"
                                        : "***Last Release(System) on still Alive HyxQelFusion***";
    qelier(Misuse, this, text);
  }
  // BeforeDelete runs with one use left, so a balanced AddRef and Release inside it doesn't end
  // the object a second time. The base class takes that last use.
  _RefCount = 1;
  BeforeDelete();
  return HyxGMAdapter::Release();
}

void HyxQelFusion::CheckUsesLeft(unsigned uses, unsigned references) const {
  constexpr unsigned usesOfContainer = 2;   // the one that the object was made with, and that of the chain
  // With 3 references, a chained object needs at least 5 uses; 4 is an error. Containers and
  // removed objects are exempt.
  if (uses < references + usesOfContainer && IsChained() && !HasFlag(ContainerFlag | RemovedFlag))
    qelier(Misuse, this, "***Too Much Release (UseCount)***");
}

void HyxQelFusion::StepLoad(bool isAllowed, LoadState state) {
  if (!isAllowed) HyxQelnull();
  // Replaces the load state alone and leaves the other flags as they are.
  _Flags = (_Flags & ~LoadStateBits) | state * unsigned(LoadStateUnit);
}
