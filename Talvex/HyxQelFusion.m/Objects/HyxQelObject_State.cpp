/*
 * Keeps the state of an object: its mode, colour, visibility, persistence, temporary value and
 * save marks. Common states are flags on the object, while rarer ones live in the optional
 * _DynObject, whose absence reads as the default and which several resets try to free again. Most
 * setters return early when nothing changes, then store the new state, record it for incremental
 * saving and finally tell listeners. SetDiff_Modified is where the change notes meet, and
 * BecomePersistent and BecomeTransient keep the container's shared counts in step with the flag.
 */
#include "HyxGeoClean.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxMathStreamImpl.h"
#include "HyxMemoryReserve.h"
#include "HyxQelContainer.h"
#include "HyxQelDynObject.h"
#include "HyxQelFactories.h"
#include "HyxQelIncrementalStreamGlobalData.h"
#include "HyxQelObject.h"
#include "HyxQelnull.h"
#include "HyxRootSharedDataQel.h"
#include "HyxSettings.h"
#include "HyxVd_FREEZE.h"

namespace {

constexpr unsigned brightest = 15;   // the highest value of a colour component

// Without a container, or with nobody subscribed to graphic events, no event is built.
void TellGraphicChange(HyxQelObject& object, HyxQelContainer* container,
                       HyxQelEventGraphicModification::GraphicModif change) {
  if (HyxIQelUnknown* const observed = container ? container->isSubscribedOn(HyxQelEvent_Graphic) : nullptr)
    HyxQelEventGraphicModification::GraphicModification(observed, object.GetInterface(), change);
}

void NotePersistencyChange(HyxQelObject& object) {
  const HyxQelContainer* const container = object.GetContainerImpl();
  auto* const incremental = container ? container->GetIncrementalGlobalData() : nullptr;
  if (incremental) incremental->AppendPersistencyChange(&object);
}

// A temporary value needs shared data with a registered _TemporaryValues owner, since the count of
// values is kept there. Anything else ends in HyxQelnull.
HyxRootSharedDataQel& RequireTemporaryValues(const HyxQelObject& object) {
  HyxRootSharedDataQel* const shared = object.GetSharedData();
  if (!shared || !shared->_TemporaryValues) HyxQelnull();
  return *shared;
}

}

// Succeeds only for a switch to the opposite mode, so the current mode or a value that is neither
// of the two answers false. Listeners hear nothing from here; SetMode adds that part.
bool HyxQelObject::SetModeUntold(HyxQelMode mode) {
  if (IsContainer()) return false;   // its mode is its role in the factory
  const HyxQelMode otherMode = IsExplicit() ? HyxQelImplicit : HyxQelExplicit;
  if (mode != otherMode) return false;
  SetFlag(ExplicitFlag, mode == HyxQelExplicit);
  NotePersistencyChange(*this);
  NoteChangeIfSaved();
  return true;
}

void HyxQelObject::SetMode(HyxQelMode mode) {
  if (!SetModeUntold(mode) || !_Container || !_Container->IsListenedTo(HyxQelEvent_Callback)) return;
  // A listener may let go of the object, so it is held until the callback has returned.
  const auto kept = KeepWhileTelling();
  _Container->Callback(GetInterface(), IsExplicit() ? HyxQelEventCallback::Created : HyxQelEventCallback::Deleted);
}

void HyxQelObject::PutRed(unsigned red, int notify) { PutComponent(&HyxQelDynObject::_Red, red, notify); }
void HyxQelObject::PutGreen(unsigned green, int notify) { PutComponent(&HyxQelDynObject::_Green, green, notify); }
void HyxQelObject::PutBlue(unsigned blue, int notify) { PutComponent(&HyxQelDynObject::_Blue, blue, notify); }

// The three components are stored quietly and reported once at the end, so a listener sees one
// colour event with the final colour instead of up to three with mixed ones.
void HyxQelObject::PutColor(unsigned red, unsigned green, unsigned blue, int notify) {
  HyxQelDynObject& data = RequireDynObject();
  if (data._HasColor && data._Red == red && data._Green == green && data._Blue == blue) return;
  data._HasColor = true;
  PutRed(red, /*notify*/ 0);
  PutGreen(green, /*notify*/ 0);
  PutBlue(blue, /*notify*/ 0);
  NoteColorChange(notify);
}

// An object without a colour answers 0, 0, 0, the same as black; HasColor tells the two apart.
void HyxQelObject::GetColor(unsigned& red, unsigned& green, unsigned& blue) const {
  const bool hasColor = HasColor();
  red = hasColor ? _DynObject->_Red : 0;
  green = hasColor ? _DynObject->_Green : 0;
  blue = hasColor ? _DynObject->_Blue : 0;
}

void HyxQelObject::ResetColor(int notify) {
  if (!HasColor()) return;
  _DynObject->_HasColor = false;
  // May free _DynObject, so nothing after this line may rely on the pointer.
  FreeIfUselessDynObject();
  NoteColorChange(notify);
}

int HyxQelObject::HasColor() const { return _DynObject && _DynObject->_HasColor; }

void HyxQelObject::SetInfinite(unsigned char on) {
  // This test comes before the freeze check, so asking a frozen object for the value it already
  // has raises no error.
  if (HasFlag(InfiniteFlag) == (on != 0)) return;
  const char* const change = on ? "SetInfinite=TRUE" : "SetInfinite=FALSE";
  // Must come before the flag is set, so that a refused change leaves the object as it was.
  if (!IsModifiable()) HyxVd_FREEZE::Error(this, change, /*mustThrow*/ 1, /*silenceable*/ 0);
  SetFlag(InfiniteFlag, on);
  NoteChangeIfSaved();
}

void HyxQelObject::SetTouched(short on) {
  if (HasFlag(TouchedFlag) == (on != 0)) return;
  SetFlag(TouchedFlag, on);
  HyxRootSharedDataQel* const shared = _Container ? GetSharedData() : nullptr;
  if (!shared || shared->_TouchedCollectors.empty()) return;
  // A touched object is recorded only in the last collector of the list, whose table is made on
  // first use. Untouching has to search each collector, because the object may have been recorded
  // while an earlier one was last.
  if (on) {
    auto& objects = shared->_TouchedCollectors.back().objects;
    if (!objects) objects = std::make_unique<HyxQelObjectHashTable>();
    objects->Insert(this);
  } else {
    for (const auto& [collector, objects] : shared->_TouchedCollectors)
      if (objects) objects->Remove(this);
  }
}

void HyxQelObject::SetPersistent(int on) {
  if (HasFlag(PersistentFlag) == (on != 0)) return;
  if (on) BecomePersistent();
  else BecomeTransient();
}

// Sets the bit on this object and on its direct links only; the links of those links are not
// followed. Removed dependencies keep their bit.
void HyxQelObject::InitTransactionBit(int on) {
  SetFlag(TransactionFlag, on);
  HyxListPtrHyxIQelObject dependencies;
  GetLinks(dependencies, HyxQelAllLinks);
  for (HyxIQelObject* dependency : dependencies) {
    HyxQelObject* const object = dependency->IsQelKb();
    if (!object->IsRemoved()) object->SetFlag(TransactionFlag, on);
  }
}

// Writes the flags directly. Going through SetPersistent or SetTouched instead would also change
// the shared counts, fill the collectors and tell listeners.
void HyxQelObject::UpdateUnstreamExtraBits(HyxQelHeaderExtraBits& extra) {
  SetFlag(TouchedFlag, extra.bits & HyxQelHeaderExtraBits::Touched);
  SetFlag(FrozenFlag, extra.bits & HyxQelHeaderExtraBits::PermanentlyFrozen);
  SetFlag(PersistentFlag, extra.bits & HyxQelHeaderExtraBits::Persistent);
}

void HyxQelObject::SetNQelVisible(int on) {
  if (IsNQelVisible() == (on != 0)) return;
  RequireDynObject()._IsVisibleAsExplicit = on;
  FreeIfUselessDynObject();
}

int HyxQelObject::IsNQelVisible() const { return _DynObject && _DynObject->_IsVisibleAsExplicit; }

void HyxQelObject::SetDifferentialSaved() { RequireDynObject()._IsDifferentiallySaved = true; }

void HyxQelObject::ResetIncrementallySaved() {
  if (_DynObject) _DynObject->_IsDifferentiallySaved = false;
}

int HyxQelObject::WasIncrementallySaved() const { return _DynObject && _DynObject->_IsDifferentiallySaved; }

void HyxQelObject::SetDiff_Modified(unsigned char appendToIncremental) {
  // An object already marked is left alone, so it is appended once until ResetDiff clears the
  // mark, however many changes follow.
  if (GetDiff_ToModify()) return;
  if (_Container) _Container->SetOptimalLastModificationTime();
  if (auto* const incremental = GetIncrementalData(); incremental && appendToIncremental)
    incremental->AppendModifiedObject(this);
  HyxMemoryReserve::Finish([&] { RequireDynObject()._IsModifiedSinceSave = true; });
}

void HyxQelObject::ResetDiff() {
  if (_DynObject) _DynObject->_IsModifiedSinceSave = false;
}

int HyxQelObject::GetDiff_ToModify() const { return _DynObject && _DynObject->_IsModifiedSinceSave; }

void HyxQelObject::SetUndoLogged() { RequireDynObject()._IsUndoLogged = true; }

void HyxQelObject::ResetUndoLogged() {
  if (_DynObject) _DynObject->_IsUndoLogged = false;
}

int HyxQelObject::IsUndoLogged() const { return _DynObject && _DynObject->_IsUndoLogged; }

void HyxQelObject::SetHasLyingOnChange() {
  if (auto* const incremental = GetIncrementalData()) incremental->AppendLyingOnChange(this);
}

void HyxQelObject::SetHasSharpnessChange() {
  if (auto* const incremental = GetIncrementalData()) incremental->AppendSharpnessChange(this);
}

void HyxQelObject::SetModifiedLinkeObjects() {
  if (auto* const incremental = GetIncrementalData()) incremental->AppendModifiedLinkedObjects(this);
}

void HyxQelObject::SetTopoNoFrozen() {
  if (auto* const incremental = GetIncrementalData()) incremental->AppendTopoNoFrozen(this);
}

// The shared count is of objects holding a value, not of calls: setting 5 and then 7 on one object
// raises it by one and leaves 7.
void HyxQelObject::TempoULONGPTR_Set(std::uintptr_t value) {
  HyxRootSharedDataQel& shared = RequireTemporaryValues(*this);
  HyxQelDynObject& data = RequireDynObject();
  if (!data._HasTemporaryValue) ++shared._TemporaryValueCount;
  data._HasTemporaryValue = true;
  data._TemporaryValue = value;
}

// When it answers false, value is left untouched.
bool HyxQelObject::TempoULONGPTR_Get(std::uintptr_t& value) const {
  if (!_DynObject || !_DynObject->_HasTemporaryValue) return false;
  value = _DynObject->_TemporaryValue;
  return true;
}

void HyxQelObject::TempoULONGPTR_Unset() {
  if (!_DynObject || !_DynObject->_HasTemporaryValue) return;
  // Done before the flag is cleared, so that a failure here leaves the object still marked as
  // holding its value.
  --RequireTemporaryValues(*this)._TemporaryValueCount;
  _DynObject->_HasTemporaryValue = false;
  FreeIfUselessDynObject();
}

void HyxQelObject::SetShown(bool on) {
  if (HasFlag(ShownFlag) == on) return;
  SetFlag(ShownFlag, on);
  NoteChangeIfSaved();
  const auto kept = KeepWhileTelling();
  TellGraphicChange(*this, _Container, HyxQelEventGraphicModification::Show);
}

// Ignores a value above 15 without an error, and before any dynamic data is created. An equal
// value is skipped only if the object has a colour: putting red 0 on an object without one still
// gives it a colour and counts as a change.
void HyxQelObject::PutComponent(unsigned char HyxQelDynObject::*component, unsigned value, int notify) {
  if (value > brightest || (HasColor() && _DynObject->*component == value)) return;
  RequireDynObject()._HasColor = true;
  _DynObject->*component = value;
  NoteColorChange(notify);
}

void HyxQelObject::NoteColorChange(int notify) {
  NoteChangeSinceSave();
  const auto kept = KeepWhileTelling();
  if (notify) TellGraphicChange(*this, _Container, HyxQelEventGraphicModification::Color);
}

// Under incremental persistency management, what was loaded counts as saved too.
void HyxQelObject::NoteChangeSinceSave() {
  const bool countsAsSaved = HasBeenLoaded() && _Container && _Container->IsUnderIncrementalPersistencyManagement();
  if (countsAsSaved) SetDiff_Modified(/*appendToIncremental*/ 1);
  // When the line above has already marked the object, this call finds the mark and does nothing
  // more.
  NoteChangeIfSaved();
}

void HyxQelObject::NoteChangeIfSaved() {
  if (WasIncrementallySaved()) SetDiff_Modified(/*appendToIncremental*/ 1);
}

// OncePersistentFlag tells a first time from a return. Only a return is announced as a component
// coming back to life, so the flag must be tested before the next line sets it.
void HyxQelObject::BecomePersistent() {
  if (HasFlag(OncePersistentFlag)) InvokeChangeComponentState(HyxComponentNotPersistent, HyxComponentAlive);
  SetFlag(PersistentFlag | OncePersistentFlag, true);
  if (HyxRootSharedDataQel* const shared = _Container ? GetSharedData() : nullptr) {
    ++shared->_PersistentCount;
    // The stamp rises in both directions while the count goes up and down: an object made
    // transient and persistent again leaves the count unchanged and the stamp two higher.
    ++shared->_PersistencyStamp;
    if (HyxSettings::Get().StorePersistentAndDynObject) _Container->InsertPersistentObject(this);
  }
  NotePersistencyChange(*this);
  if (IsUndoLogged()) {   // the next increment takes it out of the earlier ones, and so must hold it
    ResetUndoLogged();
    SetDiff_Modified(/*appendToIncremental*/ 1);
  }
  // A loaded object skips the geometry check that a newly persistent one gets.
  if (!HasBeenLoaded()) HyxGeoClean::RunAt(HyxQelEvent_Persistent, GetInterface());
  HyxQelFactories::Linked(_Container, this);
}

// OncePersistentFlag stays set, which is how a later BecomePersistent knows that the object is
// returning.
void HyxQelObject::BecomeTransient() {
  if (HasFlag(OncePersistentFlag)) InvokeChangeComponentState(HyxComponentAlive, HyxComponentNotPersistent);
  SetFlag(PersistentFlag, false);
  if (HyxRootSharedDataQel* const shared = _Container ? GetSharedData() : nullptr) {
    --shared->_PersistentCount;
    ++shared->_PersistencyStamp;
    _Container->RemovePersistentObject(this, /*keepPersistent*/ 0);
    // Only a body that an earlier increment saved needs its tag logged. The mark set here is what
    // BecomePersistent looks for if the body comes back.
    if (shared->_IncrementalData && WasIncrementallySaved() && IsATypeOf(HyxBodyType)) {
      SetUndoLogged();
      shared->_IncrementalData->AppendUndoLogTag(_Tag);
    }
  }
  NotePersistencyChange(*this);
  HyxQelFactories::Unlinked(_Container, this);
}
