/*
 * Gives objects their life in a container: filing, notification, removal and the optional data
 * that goes with them. CreateOfSameType and File add an object and allow for a listener removing
 * it at once. IsModified and IsCreated pass through Tell, which reaches the container. Nicknames,
 * attributes and extensions hang on dynamic data that is made when needed and can be freed when it
 * holds nothing. Several operations are refused here and have to be supplied by derived classes.
 */
#include "HyxQelObject.h"
#include "HyxExtCloneManager.h"
#include "HyxGeoFactory.h"
#include "HyxGeometry.h"
#include "HyxGuards.h"
#include "HyxIdentifierOf.h"
#include "HyxQelAttrReframeDesignLimits.h"
#include "HyxQelContainer.h"
#include "HyxQelDebug.h"
#include "HyxQelDynObject.h"
#include "HyxQelNickName.h"
#include "HyxQelOperator.h"
#include "HyxQelValidObject.h"
#include "HyxQelnull.h"
#include "HyxTalvexError.h"
#include "HyxTransfoManager.h"
#include "HyxVd_CHECKUP.h"

namespace {

[[noreturn]] void RaiseUnavailable(const char* operation) {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, operation, "Current");
}

}

HyxQelObject::~HyxQelObject() {
  if (!_DynObject) return;
  // A destructor must not throw, and Clear may leave the data in place, hence the delete that
  // follows.
  HyxIgnoringErrors([&] { HyxQelObject::Clear(); });
  delete _DynObject;
}

HyxQelObject* HyxQelObject::CreateOfSameType(HyxGeoFactory* factory) const {
  HyxQelContainer* const container = HyxQelContainer::GetContainer(factory, HyxQelImplicit);
  if (!container || !container->GetSharedData()) HyxQelnull();
  HyxQelObject* const object = NewSameType(container);
  // Keeps the object alive while it is added, since a listener may remove it and the test below
  // still reads it. A removed object is answered as null.
  const auto kept = HyxKeep(object);
  container->Add(object, HyxQelContainer::WithNewTag);
  return object && !object->IsRemoved() ? object : nullptr;
}

HyxGeoFactory* HyxQelObject::GetContainer(unsigned char throwIfNone, HyxQelMode mode) const {
  const HyxQelContainer* const container =
      _Container && mode == HyxQelExplicit ? _Container->GetExplicitContainer() : _Container;
  HyxIQelUnknown* const factory = container ? container->GetContainerInterface() : nullptr;
  // Exactly 1 asks for an error; with other values the caller gets null.
  if (!factory && throwIfNone == 1) HyxTalvexInputError::Raise(HyxTalvexInputError::ObjectCannotBeReferredTo);
  return static_cast<HyxGeoFactory*>(factory);
}

int HyxQelObject::IsImplementQelRemoved(unsigned type) const {
  // A container counts as removed once it has no shared data, an ordinary object once it is
  // flagged or has no container. A wrong type gives the same answer.
  const bool isGone = IsContainer() ? !GetSharedData() : IsRemoved() || !_Container;
  return isGone || IsClosedAlready() || !IsATypeOf(type);
}

HyxQelObject* HyxQelObject::GetImplQel(const HyxIQelObject* other) const {
  HyxQelObject* const object = GetImpl(other);
  if (!object) return nullptr;
  const HyxQelContainer* const factory = GetHoldingContainer();
  // Both objects must be in the same container, as references across containers are refused.
  if (!factory || factory != object->GetHoldingContainer())
    HyxTalvexInputError::Raise(HyxTalvexInputError::ObjectCannotBeReferredTo);
  return object;
}

HyxQelObject* HyxQelObject::GetSecureImpl(const HyxIQelObject* interface, const char* file, int line, unsigned type) {
  auto* const object = static_cast<HyxQelObject*>(interface ? interface->GetImplementQel(type) : nullptr);
  // Containers are refused here too, like removed objects and those without a container.
  if (!object || object->HasFlag(RemovedFlag | ContainerFlag) || !object->_Container) HyxQelnull(file, line);
  return object;
}

HyxIQelObject* HyxQelObject::HyxQelNativeInterfaceImpl(HyxIQelObject* interface) {
  if (!interface) return nullptr;
  const HyxQelObject* object = interface->IsQelKb();
  // An interface that isn't native may still have a HyxQelObject as its implementation, whose
  // embedded interface is then preferred. One without it is returned as it came.
  if (!object && interface->GetImpl()->IsAKindOf(HyxQelObject::ClassId()))
    object = static_cast<HyxQelObject*>(interface->GetImpl());
  return object ? object->GetEmbeddedInterface() : interface;
}

void HyxQelObject::File(HyxQelMode mode) {
  const BriefUse use(*this);   // who hears of it may remove it
  try {
    _Container->Add(this, HyxQelContainer::WithNewTag);
    if (mode == HyxQelExplicit) SetExplicit();   // which tells the subscribers
    else IsCreated();
  } catch (...) {
    // Takes the object out again if the adding or the telling failed; an error in doing so must
    // not hide the first.
    if (_Container) HyxIgnoringErrors([&] { _Container->RemovingObject(GetEmbeddedInterface()); });
    throw;
  }
  if (IsRemoved()) HyxQelValidObject_RemovedObject(GetEmbeddedInterface());
}

void HyxQelObject::Completed(unsigned char, const char* callerName, const HyxTopData*) {
  {
    // Set for the check alone and restored before IsModified, even if the check throws.
    const HyxScopedValue<unsigned char> inCompletion(HyxVd_CHECKUP::__BodyCompletedCall, 1);
    HyxVd_CHECKUP::IfDebugCompleted(this, callerName);
  }
  if (!CastToHyxVdTopology()) IsModified();
}

void HyxQelObject::CompletedFreeze(HyxQelOperator* op) {
  HyxVd_CHECKUP::IfDebugCompleted(this, HyxIdentifierOf(&HyxRequired(op), "Unidentified HyxQelOperator"));
  if (!CastToHyxVdTopology()) IsModified();
}

// The next save must have the change even when a listener raises an error.
void HyxQelObject::IsModified() {
  NoteChangeSinceSave();
  IsModifiedWithoutIncrementalStreamFlagSet();
}

void HyxQelObject::IsModifiedWithoutIncrementalStreamFlagSet() { Tell(HyxQelEventCallback::Modified); }
void HyxQelObject::IsCreated() { Tell(HyxQelEventCallback::Created); }

// The end of a nickname, an attribute or an extension may come back here and free the dynamic data.
void HyxQelObject::Clear() {
  if (!_DynObject) return;
  if (HyxQelNickName* const nickName = _DynObject->GetNickName()) {
    // Cut first, so that code reached from Unsubscribe no longer finds the nickname here.
    _DynObject->GetOwner()->_NickName = nullptr;
    if (GetInterface()) nickName->Unsubscribe(GetInterface());
  }
  while (_DynObject && _DynObject->_Attributes) _DynObject->ClearAllAttributes();
  // The dynamic data must stay while it counts the internal references.
  if (!_DynObject || (_Flags & ReferenceBits) == ReferenceBits) return;
  // The member is emptied first, so calls that come back find no data, and the data is freed even
  // if its Clear throws.
  const std::unique_ptr<HyxQelDynObject> data(std::exchange(_DynObject, nullptr));
  data->Clear();
}

void HyxQelObject::SelfDestruction() {
  // Objects that are chained or still referenced are left alone. The last line gives up a use,
  // after which the object may be gone.
  if (IsChained() || HasFlag(ReferenceBits) || !GetInterface()) return;
  SetRemoved(1);
  GetInterface()->Release();
}

HyxQelDynObject* HyxQelObject::CreateDynObject() {
  if (_DynObject) HyxQelnull();
  _DynObject = new HyxQelDynObject(this);
  return _DynObject;
}

short HyxQelObject::DynObjectIsUseless() {
  if (!_DynObject) return 1;
  return !HasFlag(StrongTopoLinksFlag | WeakTopoLinksFlag) && (_Flags & ReferenceBits) != ReferenceBits &&
         !_DynObject->HoldsSomething();
}

short HyxQelObject::FreeIfUselessDynObject() {
  // A derived class may keep the data for longer, but can't have it freed sooner.
  if (!_DynObject || !HyxQelObject::DynObjectIsUseless() || !DynObjectIsUseless()) return 0;
  // The object forgets the data before the data's destructor releases the owner.
  delete std::exchange(_DynObject, nullptr);
  return 1;
}

size_t HyxQelObject::GetDynamicMemoryBytes() const {
  return _DynObject ? _DynObject->GetDynamicMemoryBytes() + _DynObject->GetStaticMemoryBytes() : 0;
}

void HyxQelObject::ExtensionAdd(HyxQelExclusive* extension) {
  // The owner is created here if needed; ExtensionSearchByMeta creates nothing.
  if (extension) HyxQelExclusive::SetOwner(extension, RequireDynObject().GetOwner(/*create*/ 1));
}

HyxQelExclusive* HyxQelObject::ExtensionSearchByMeta(void* meta) const {
  const HyxQelObjectOwner* const owner = _DynObject ? _DynObject->GetOwner() : nullptr;
  return owner ? owner->SearchByMeta(meta) : nullptr;
}

HyxIQelUnknown* HyxQelObject::ExtensionGetHyxIQelObject(HyxQelExclusive* extension) {
  HyxQelOwner* const owner = extension ? extension->GetOwner() : nullptr;
  // The cast below is valid only for owners that carry this key.
  if (!owner || owner->GetMeta() != HyxQelObjectOwner::_GetMeta()) return nullptr;
  return static_cast<HyxQelObjectOwner*>(owner)->GetInterface();
}

HyxIQelObject* HyxQelObject::Clone(HyxCloneManager&) const { RaiseUnavailable("Clone"); }
void HyxQelObject::Move3D(HyxTransfoManager&) { RaiseUnavailable("Move3D"); }

HyxGeometry* HyxQelObject::CloneAndMove3D(HyxTransfoManager& manager) {
  // The original stays where it is. The cast needs a Clone that answers a geometry.
  auto& clone = static_cast<HyxGeometry&>(HyxRequired(Clone(manager)));
  clone.Move3D(manager);
  return &clone;
}

HyxQelAttrReframeDesignLimits* HyxQelObject::ReframeDesignLimits(const double&, const HyxCloneManager* manager) {
  // Without a manager there is nothing to reframe here; with one, a class that has not supplied
  // its own version is refused.
  if (manager) RaiseUnavailable("ReframeDesignLimits");
  return nullptr;
}

HyxQelAttrReframeDesignLimits* HyxQelObject::ReframeDesignRange(const double& formerInfinite,
                                                                HyxQelAttrReframeDesignLimits*& first) {
  HyxQelAttrReframeDesignLimits* const link = ReframeDesignLimits(formerInfinite, nullptr);
  // The first link found becomes the anchor, and later ones are chained to it. A null link leaves
  // the chain as it is.
  if (!first) first = link;
  else if (link) link->InsertInChain(first);
  return link;
}

HyxQelAttrReframeDesignLimits* HyxQelObject::ReframeDesignRange(const double& formerInfinite,
                                                                const HyxCloneManager& manager) {
  // Without a change of scale ReframeDesignLimits isn't called, so classes without their own
  // version pass.
  if (!manager.FactoryScaleIsChanging()) return nullptr;
  HyxQelAttrReframeDesignLimits* const link = ReframeDesignLimits(formerInfinite, &manager);
  if (link) link->InsertInChain(manager.GetCloneExtension().GetReframeAnchorLink());
  return link;
}

int HyxQelObject::Check() { return HyxVd_CHECKUP::Checkup(this); }
void HyxQelObject::TopologicalPropagateQuery(HyxIQelUnknown*, HyxQelQueryManager&) { HyxQelnull(); }
void HyxQelObject::UpdateAfterCleanNegativeOffsets(HyxIQelObject*, short, short) { HyxQelnull(); }
void HyxQelObject::LockEquation(void*) { HyxQelnull(); }
void HyxQelObject::UnLockEquation(void*) { HyxQelnull(); }

unsigned char HyxQelObject::IsLocked(int* count) {
  if (count) *count = 0;
  return 0;
}

void HyxQelObject::DestroyOptData() {
  // Data that is locked must stay; the base version of IsLocked answers no.
  if (IsLocked(nullptr)) HyxQelnull();
}

void HyxQelObject::TellTrackerOfStart() { MLKTracker_Init(MetaObject()); }

const HyxQelContainer* HyxQelObject::GetHoldingContainer() const {
  return IsContainer() ? static_cast<const HyxQelContainer*>(this)->GetTrueContainer() : _Container;
}

HyxQelIncrementalStreamGlobalData* HyxQelObject::GetIncrementalData() const {
  return _Container ? _Container->GetIncrementalGlobalData() : nullptr;
}

HyxKept<HyxQelObject> HyxQelObject::KeepWhileTelling() {
  // Spares the reference when no events are linked.
  return HyxKeep(_Container && _Container->IsLinkedWithQelEvents() ? this : nullptr);
}

void HyxQelObject::Tell(int notification) {
  // Implicit objects are silent unless the debug switch is on, and so are objects without a
  // container.
  if (!_Container || !(IsExplicit() || HyxQelDebug::EventsOnImplicit)) return;
  const auto kept = KeepWhileTelling();
  _Container->Callback(GetInterface(), HyxQelEventCallback::Notification(notification));
}

HyxQelObject* HyxQel_WeakAddRef_To_ModelReference(HyxQelObject* object) {
  // The pointer is returned without taking a reference; null stands for an object that is removed,
  // or is neither a container nor in one.
  return object && !object->IsRemoved() && (object->IsContainer() || object->GetContainerImpl()) ? object : nullptr;
}
