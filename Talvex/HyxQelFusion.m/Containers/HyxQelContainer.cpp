/*
 * Runs the life of a factory's containers: an implicit one creates the shared data, containers are
 * counted on it, and those not standalone stand in the open ring until LeaveRing moves them to the
 * closed one. LeaveSharedData takes a container off the count, and the last to leave releases the
 * data; BeforeDelete checks that this came first. One mutex guards both rings and the count, so
 * that Scan and ChkCtrClosure can read them from any thread. Attribute calls go to the true
 * container if there is one.
 */
#include "HyxQelContainer.h"
#include "HyxExtQelGeom.h"
#include "HyxGuards.h"
#include "HyxMathDebug.h"
#include "HyxNeverDestroyed.h"
#include "HyxQelObjectToOperator.h"
#include "HyxQelOutput.h"
#include "HyxQelSession.h"
#include "HyxQelStreamDebug.h"
#include "HyxQelnull.h"
#include "HyxRootSharedDataQel.h"
#include "HyxSettings.h"
#include "HyxStackTrace.h"
#include <iostream>

namespace {

using SharedData = HyxRootSharedDataQel;

// Guards the two rings of containers, and what Scan reads of those in them.
HyxQelMutex& RingMutex() {
  // The mutex must let one thread lock it again: ChkCtrClosure holds it while Scan locks it in
  // FindOpen.
  static HyxNeverDestroyed<HyxQelMutex> mutex;
  return *mutex;
}

// Answers the id of the interface that is asked for when the factory's part document answers for it, and null
// otherwise.
template <class F> const GUID* FindDocumentInterface(const SharedData* shared, F isAskedFor) {
  if (!shared || !shared->_ExtQelGeom) return nullptr;
  const std::pair<const char*, const GUID*> interfaces[] = {
      {SharedData::_ClassNameHyxIContainer, &SharedData::_IIDHyxIContainer},
      {SharedData::_ClassNameLifeCycleObject, &SharedData::_IIDLifeCycleObject},
  };
  // A null name takes its interface out of the search, also when the caller compares only ids. It
  // is tested first because the search by name makes a string of it.
  for (const auto& [name, iid] : interfaces)
    if (name && isAskedFor(name, *iid)) return iid;
  return nullptr;
}

void EndWorkOfLastFactory() {
  if (auto* const tracker = HyxQelObjectToOperator::IsActive()) tracker->SignalEvent("NoMoreGeoFactory");
  if (auto* const session = HyxQelSession::GetExisting())
    session->ReportAndFlushGarbage(HyxQelSession::LastFactoryHasGone);
}

}

// Constant initialization makes the rings ready before constructors of static objects run, so a
// factory made that early can join one.
constinit decltype(HyxQelContainer::_open) HyxQelContainer::_open, HyxQelContainer::_closed;

HyxQelContainer::HyxQelContainer(HyxQelMode mode, short standalone, HyxQelScaleCategory scale) {
  Trace("HyxQelContainer::HyxQelContainer Start this = ", this);
  SetFlag(ContainerFlag, true);
  SetFlag(ExplicitFlag, mode == HyxQelExplicit);
  if (!standalone) {
    if (!IsExplicit()) {
      JoinSharedData(new SharedData(this, scale));
      Trace("HyxQelContainer::HyxQelContainer Start _SHARED = ", _shared);
    }
    // The container enters the ring last, so a scan in another thread can't meet an implicit one
    // before its shared data is set.
    const HyxThreadLock lock(RingMutex());
    _open.Append(this);
  }
  Trace("HyxQelContainer::HyxQelContainer End this = ", this);
}

HyxQelContainer::~HyxQelContainer() {
  Trace("HyxQelContainer::~HyxQelContainer Start this = ", this);
  Trace("HyxQelContainer::~HyxQelContainer _SHARED = ", _shared);
  HyxQelStreamDebug::Clean(this);
  const HyxThreadLock lock(RingMutex());
  // LeaveRing may have moved the container, so the flag tells which ring holds it. Without links
  // it is in neither, as when it is standalone.
  if (_ringLinks.next) (_hasLeftOpenRing ? _closed : _open).Remove(this);
  Trace("HyxQelContainer::~HyxQelContainer End this = ", this);
}

// LeaveSharedData must have set _shared to null by now. A container deleted before that would
// still be counted in _ContainerCount, which could then not reach zero, and the data would not be
// released.
void HyxQelContainer::BeforeDelete() {
  if (_shared) HyxQelnull();
}

// The document's answer is final for its two interfaces: a failure is handed back, not tried again
// on the object.
HRESULT HyxQelContainer::QueryInterface(const GUID& iid, void** out) {
  const bool isOfDocument = FindDocumentInterface(_shared, [&](const char*, const GUID& id) { return id == iid; });
  return isOfDocument ? _shared->_ExtQelGeom->QueryInterface(iid, out) : HyxQelObject::QueryInterface(iid, out);
}

HyxBaseUnknown* HyxQelContainer::QueryInterface(const char* interfaceName) {
  const GUID* const iid =
      FindDocumentInterface(_shared, [&](const char* name, const GUID&) { return HyxString(name) == interfaceName; });
  if (!iid) return HyxQelObject::QueryInterface(interfaceName);
  void* found = nullptr;
  _shared->_ExtQelGeom->QueryInterface(*iid, &found);
  return static_cast<HyxBaseUnknown*>(found);
}

HyxQelContainer* HyxQelContainer::GetImplicitOfCQelContainer() const { return _shared ? _shared->_Container : nullptr; }

HyxQelContainer* HyxQelContainer::GetContainer(const HyxGeoFactory* factory, HyxQelMode mode) {
  const HyxQelObject* const object = GetImpl(factory);
  if (!object || !object->IsContainer()) return nullptr;
  const auto* const container = static_cast<const HyxQelContainer*>(object);
  if (mode == HyxQelImplicit) return container->GetTrueContainer();
  return mode == HyxQelExplicit ? container->GetExplicitContainer() : nullptr;
}

// The base class is named in this and the next methods because a plain call on the holder would
// come back to the override here and never end.
int HyxQelContainer::PutAttribute(HyxQelAttribute* attribute) {
  return GetAttributeHolder()->HyxQelObject::PutAttribute(attribute);
}
HyxQelAttribute* HyxQelContainer::GetAttribute(const HyxQelAttrId* id) {
  return GetAttributeHolder()->HyxQelObject::GetAttribute(id);
}
int HyxQelContainer::ReleaseAttribute(HyxQelAttribute* attribute) {
  return GetAttributeHolder()->HyxQelObject::ReleaseAttribute(attribute);
}

void HyxQelContainer::GetListAttribute(HyxListPtrHyxQelAttribute& found, const HyxQelAttrId* id) {
  GetAttributeHolder()->HyxQelObject::GetListAttribute(found, id);
}

void HyxQelContainer::GetNextAttribute(HyxQelAttribute* current, HyxQelAttribute*& next) {
  GetAttributeHolder()->HyxQelObject::GetNextAttribute(current, next);
}

// A count of 2 means that the shared data has a second container. With an implicit one alone the
// count is 1, and the factory is passed over.
HyxQelContainer* HyxQelContainer::Scan(HyxQelContainer* after) {
  return FindOpen(after, [](const HyxQelContainer& container) {
    return container._shared && container._shared->_ContainerCount >= 2;
  });
}

// FindOpen gives up its own lock on return. A caller that walks with Scan can hold this one, so
// that the container it stands on doesn't leave the ring between two steps.
HyxThreadLock HyxQelContainer::LockOpenFactories() { return HyxThreadLock(RingMutex()); }

int HyxQelContainer::ChkCtrClosure() {
  const HyxThreadLock lock(RingMutex());
  if (!HyxQelIsUnderYbo::IsUnderYbo() || (!Scan(nullptr) && !_closed.First())) return 0;
  HyxQelOutput& out = HyxQelOutput::GetYbo();
  out << "<*********** remaining HyxGeoFactory, leading to RC=84,85 **************\n"
      << "<**** ADVICE TO DEBUG 84  -->   set HyxVd_FACTORY=Number    (number given after #)\n"
      << "<**** ADVICE TO DEBUG 84  -->   Under debugger, put a breakpoint on function \"hyxvdfactory\"\n"
      << "<************** NOW WE GIVE YOU THE Factory Number *********************\n";
  // Both loops pass over explicit containers, so a factory whose two containers are in the ring is
  // named once.
  for (HyxQelContainer* container = Scan(nullptr); container; container = Scan(container)) {
    if (!container->IsExplicit())
      out << "<**  Close()   lacking (RC=84) on  Factory # " << container->GetSessionIdNumber() << "\n";
  }
  for (const HyxQelContainer* container : _closed) {
    if (!container->IsExplicit())
      out << "<**  Release() lacking (RC=85) on  Factory # " << container->_closedFactoryNumber << "\n";
  }
  // An unclosed factory outranks an unreleased one: with one of each, both are printed but the
  // answer is FactoryNotClosed.
  return Scan(nullptr) ? FactoryNotClosed : FactoryNotReleased;
}

void HyxQelContainer::DesallocateDynamicObjectHashTable() {
  const HyxThreadLock lock(RingMutex());
  for (const HyxQelContainer* container : _open)
    if (container->_shared) container->_shared->_TagTable.reset();
}

void HyxQelContainer::JoinSharedData(HyxRootSharedDataQel* shared) {
  const HyxThreadLock lock(RingMutex());
  _shared = shared;
  ++shared->_ContainerCount;
}

HyxQelContainer* HyxQelContainer::FindOpen(HyxQelContainer* after, bool (*isWanted)(const HyxQelContainer&)) {
  const HyxThreadLock lock(RingMutex());
  // A container outside the open ring ends the scan, since its links, if it has them, belong to
  // the closed ring.
  if (after && (!after->_ringLinks.next || after->_hasLeftOpenRing)) return nullptr;
  HyxQelContainer* container = after ? _open.After(after) : _open.First();
  while (container && !isWanted(*container)) container = _open.After(container);
  return container;
}

void HyxQelContainer::Trace(const char* text, const void* address) {
  if (HyxSettings::Get().ActivateQelStreamTraces) std::cout << "QelTRACES " << text << address << std::endl;
}

void HyxQelContainer::Trace(const char* text) {
  if (HyxSettings::Get().ActivateQelStreamTraces) std::cout << "QelTRACES " << text << std::endl;
}

HyxIQelUnknown* HyxQelContainer::GetFactoryLifeObserved() {
  HyxQelSession* const session = HyxQelSession::GetExisting();
  return session ? session->isSubscribedOn(HyxQelEvent_FactoryLife) : nullptr;
}

HyxRootSharedDataQel& HyxQelContainer::RequireSharedData() const {
  if (!_shared) HyxQelnull();
  return *_shared;
}

HyxQelContainer* HyxQelContainer::GetAttributeHolder() {
  HyxQelContainer* const holder = GetTrueContainer();
  return holder ? holder : this;
}

// _shared must not be null here; CheckUp tests it first. When the implicit container has already
// left, _Container is null and this container stands in.
HyxQelContainer& HyxQelContainer::Holder() const {
  return _shared->_Container ? *_shared->_Container : *const_cast<HyxQelContainer*>(this);
}

void HyxQelContainer::LeaveRing() {
  if (RetrieveFirstAttribute(0)) HyxQelObject::Clear();
  const HyxThreadLock lock(RingMutex());
  SetFlag(ClosedFlag, true);
  if (!_ringLinks.next) return;
  _open.Remove(this);
  _closed.Append(this);
  _hasLeftOpenRing = true;
  _closedFactoryNumber = GetSessionIdNumber();
  InvokeChangeComponentState(HyxComponentAlive, HyxComponentRemoved);
  if (!_open.First()) EndWorkOfLastFactory();
}

void HyxQelContainer::LeaveSharedData() {
  if (!_shared) return;
  const auto clear = [&] {
    if (!IsExplicit()) _shared->Clear();
  };
  // The second step must run even when clearing fails, or the count would stay too high.
  HyxDoThenAlways(clear, [&] {
    const HyxThreadLock lock(RingMutex());
    // The local pointer keeps the data in reach after _shared is null. With an implicit and an
    // explicit container the count goes 2, 1, 0, and the one that brings it to 0 releases the
    // data.
    SharedData* const shared = std::exchange(_shared, nullptr);
    if (shared->_Container == this) shared->_Container = nullptr;
    Trace("HyxQelContainer::RemoveAllContents _SHARED = NULL;");
    if (HyxSettings::Get().ActivateQelStreamTraces) HyxStackTrace().Print();
    --shared->_ContainerCount;
    if (shared->_ContainerCount == 0) shared->Release(this);
  });
}
