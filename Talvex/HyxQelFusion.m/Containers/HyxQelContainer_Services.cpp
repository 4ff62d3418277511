/*
 * Keeps and hands out the state that a factory's containers reach through _shared: attached
 * documents, load mode, reference counts, incremental data and model sizes. Without shared data,
 * simple queries answer zero, null or an empty value and simple setters do nothing, while methods
 * that go through RequireSharedData insist on it. Setters that attach something end with
 * HyxQelFactories::Refresh, and only after a real change. Walks go over Holder() when they concern
 * the whole factory and over _chain when they concern this container. AdaptScale and Reorder check
 * their input fully before they change anything.
 */
#include "HyxDebuggerHooks.h"
#include "HyxExtQelReplay.h"
#include "HyxGeometry.h"
#include "HyxGuards.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxListOfHyxIQelUnknowns.h"
#include "HyxQelAttrReframeDesignLimits.h"
#include "HyxQelCompatibilityData.h"
#include "HyxQelContainer.h"
#include "HyxQelFactories.h"
#include "HyxQelIncrementalStreamGlobalData.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamImpl.h"
#include "HyxQelTopo.h"
#include "HyxQelTransaction.h"
#include "HyxQelnull.h"
#include "HyxRootSharedDataQel.h"
#include "HyxSettings.h"
#include "HyxTalvexError.h"

namespace {

using SharedData = HyxRootSharedDataQel;

constexpr unsigned edgeDomainType = 0x8110004;

// AdaptScale gives a model of the standard size the standard resolution, 1e-3, which takes a factor of its own.
constexpr double standardModelSize = 1e5;
constexpr double standardResolutionFactor = 1e-8;
// One of these belongs to each category of scales, and two to the standard one.
constexpr double adaptableSizes[] = {1e4, standardModelSize, 1e6, 1e8};

// A size less than epsilon away from 1e5 counts as standard. AdaptScale uses this factor both to
// check a size and to set it, so the resolution that was accepted is the one that gets set.
double ResolutionFactorOf(double modelSize, double epsilon) {
  const bool isStandard = std::abs(modelSize - standardModelSize) < epsilon;
  return isStandard ? standardResolutionFactor : SharedData::UsualResolutionFactor;
}

// Judges a size by its resolution: 1e5 * 1e-8 gives 1e-3, whose category is then looked up. The
// comparison with >= also accepts answers ranked above HyxQelScaleAllowed.
bool IsAdaptable(double modelSize, double epsilon) {
  const double resolution = modelSize * ResolutionFactorOf(modelSize, epsilon);
  return IsHyxQelScaleCategoryAllowed(HyxTolerance::GetScaleCategoryFromResolution(resolution)) >= HyxQelScaleAllowed;
}

// Runs the same check over adaptableSizes, so the message names just the sizes that this session
// would take. The separator is a blank before the first size and a comma from then on, as in
// "sizes 10000, 100000".
[[noreturn]] void RaiseNotAdaptable(double epsilon) {
  HyxUnicodeString text = "HyxQelnull: this session accepts the model sizes";
  const char* separator = " ";
  for (const double size : adaptableSizes) {
    if (!IsAdaptable(size, epsilon)) continue;
    text += HyxUnicodeString::Format("%s%.0f", separator, size);
    separator = ", ";
  }
  HyxFatalError::Stop(text.CastToCharPtr());
}

// The member pointer lets one function serve the setters of several plain pointers. The former
// value is overwritten and not released here, and setting the value that is already there skips
// the refresh.
template <class T> void SetAttached(HyxQelContainer& container, T* SharedData::*field, T* value) {
  SharedData* const shared = container.GetSharedData();
  if (!shared || shared->*field == value) return;
  shared->*field = value;
  HyxQelFactories::Refresh(&container);
}

using Table = std::unique_ptr<HyxQelObjectHashTable>;

// The object must be live and belong to this very shared data, because the table files objects by
// tag and another factory may use the same tags. Looking up first makes it harmless to note an
// object twice. The table is made at first use, so a null table means that nothing was noted.
void NoteInTable(Table SharedData::*field, SharedData& shared, HyxQelObject* object) {
  if (!object || object->IsRemoved() || object->GetSharedData() != &shared) HyxQelnull();
  Table& table = shared.*field;
  if (!table) table = std::make_unique<HyxQelObjectHashTable>();
  if (!table->KeyLocate(object->GetPersistentTag())) table->Insert(object);
}

// The count itself is stored in the pointer slot of the table, with no memory behind it; it must
// never be dereferenced. QelGlobalAddRef_GetUseCount casts it back, and null reads as 0.
void* AsAssoc(std::uintptr_t count) { return reinterpret_cast<void*>(count); }

void TraceReorder(const char* text) {
  if (HyxSettings::Get().ActiveIncrementalStreamTrace) HyxQelOutput::GetYbo() << text;
}

}

unsigned HyxQelContainer::GetObjectsCount() const { return _shared ? _shared->_ObjectCount : 0; }
unsigned HyxQelContainer::GetTopologyCount() const { return _shared ? _shared->_TopologyCount : 0; }
unsigned HyxQelContainer::GetOldestData() const { return _shared ? _shared->_OldestBuild : 0; }
unsigned HyxQelContainer::GetLastStream() const { return _shared ? _shared->_LastBuild : 0; }
unsigned HyxQelContainer::GetSessionIdNumber() const { return _shared ? _shared->_FactoryNumber : 0; }

// The identifier is made at the first request and kept in the shared data, even though the method
// is const, so later calls return the same one. Without shared data the caller gets a default
// value.
void HyxQelContainer::GetCopyOfHyxUuid(HyxUuid& uuid) const {
  if (_shared && !_shared->_Uuid) _shared->_Uuid = HyxUuid::Create();
  uuid = _shared ? *_shared->_Uuid : HyxUuid();
}

HyxQelUpDownStats* HyxQelContainer::GetUpDownStats() const { return _shared ? _shared->_UpDownStats : nullptr; }
HyxQelTempoULONGPTR* HyxQelContainer::GetTempoULONGPTR() const { return _shared ? _shared->_TemporaryValues : nullptr; }

void HyxQelContainer::Clean_TempoULONGPTR() {
  // This test covers missing shared data too, which is why _shared can be used freely below.
  if (!GetTempoULONGPTR()) return;
  if (HyxQelContainer* const partner = GetExplicitContainer()) partner->TempoULONGPTR_Unset();
  Holder().TempoULONGPTR_Unset();
  for (HyxQelObject* object : Holder().Objects()) {
    // Tested before each object, so the walk ends as soon as no value is left to unset, instead of
    // going through a large model to its end.
    if (_shared->_TemporaryValueCount == 0) break;
    object->TempoULONGPTR_Unset();
  }
  _shared->_TemporaryValues = nullptr;
  _shared->_TemporaryValueCount = 0;
}

HyxJorDoc* HyxQelContainer::GetJorDoc() const { return _shared ? _shared->_JorDoc : nullptr; }
void HyxQelContainer::SetJorDoc(HyxJorDoc* document) { SetAttached(*this, &SharedData::_JorDoc, document); }
HyxQelDocument* HyxQelContainer::GetQelDocument() const { return _shared ? _shared->_QelDocument : nullptr; }
void HyxQelContainer::SetQelDocument(HyxQelDocument* document) {
  SetAttached(*this, &SharedData::_QelDocument, document);
}
HyxQelChain* HyxQelContainer::GetHyxQelChain() const { return _shared ? _shared->_Chain : nullptr; }
void HyxQelContainer::SetHyxQelChain(HyxQelChain* chain) { SetAttached(*this, &SharedData::_Chain, chain); }
HyxExtQelGeom* HyxQelContainer::GetExtQelGeom() const { return _shared ? _shared->_ExtQelGeom : nullptr; }
void HyxQelContainer::SetExtQelGeom(HyxExtQelGeom* extension) {
  SetAttached(*this, &SharedData::_ExtQelGeom, extension);
}
HyxExtQelReplay* HyxQelContainer::GetExtQelReplay() const { return _shared ? _shared->_Replay.get() : nullptr; }

void HyxQelContainer::SetExtQelReplay(HyxExtQelReplay* replay) {
  // The replay is held by an owning pointer, unlike the values set through SetAttached. Returning
  // early for the same replay keeps it from being exchanged with itself; a null replay just
  // detaches the present one.
  if (!_shared || replay == GetExtQelReplay()) return;
  // The former replay is released last, as its end may close this factory.
  const auto former = std::exchange(_shared->_Replay, HyxKeep(replay));
  if (HyxGeoFactory* const factory = replay ? GetExplicitFactory() : nullptr) replay->AddFactoryToClose(factory);
  HyxQelFactories::Refresh(this);
}

void HyxQelContainer::AddKernelAttributeKey(int key, int value) {
  if (_shared) _shared->AddKernelAttributeKey(key, value);
}

void HyxQelContainer::RemoveKernelAttributeKey(int key) {
  if (_shared) _shared->RemoveKernelAttributeKey(key);
}

int HyxQelContainer::GetNbKernelAttributeKeys() const { return _shared ? _shared->GetNbKernelAttributeKeys() : 0; }
int HyxQelContainer::GetKernelAttributeKey(int index, int& value) const {
  return RequireSharedData().GetKernelAttributeKey(index, value);
}
int HyxQelContainer::GetMLCLevel() const { return RequireSharedData().GetMLCLevel(); }
void HyxQelContainer::SetMLCLevel(int level) { RequireSharedData().SetMLCLevel(level); }

void HyxQelContainer::DefineIsDoing(HyxQelFactoryStatus status) {
  if (_shared) _shared->DefineIsDoing(status);
}

// Answers 1 without shared data, where the counting queries answer 0: a caller that asks whether a
// step is over isn't held up by a container that has no factory state.
unsigned char HyxQelContainer::HasBeenDone(HyxQelFactoryStatus status) const {
  return !_shared || _shared->HasBeenDone(status);
}

// The mode can be read and changed only until the Unstreamed bit is set. If neither mode bit is
// set, the answer is full loading.
int HyxQelContainer::GetHowToLoadMode() const {
  const unsigned status = RequireSharedData()._Status;
  if (status & SharedData::Unstreamed) HyxQelnull();
  return status & SharedData::ToLoadPartly ? HyxQelPartlyLoaded : HyxQelFullyLoaded;
}

void HyxQelContainer::SetHowToLoadMode(int mode) {
  unsigned& status = RequireSharedData()._Status;
  if ((status & SharedData::Unstreamed) || (mode != HyxQelPartlyLoaded && mode != HyxQelFullyLoaded)) HyxQelnull();
  // Both bits are cleared first so that one at most is set. Going from partly to fully loaded
  // would otherwise leave ToLoadPartly behind, and GetHowToLoadMode tests that bit.
  status &= ~(SharedData::ToLoadPartly | SharedData::ToLoadFully);
  status |= mode == HyxQelPartlyLoaded ? SharedData::ToLoadPartly : SharedData::ToLoadFully;
}

int HyxQelContainer::IsTransientDirtyForMeasure() const { return _shared && _shared->IsDirtyForMeasure(); }

void HyxQelContainer::SetTransientDirtyForMeasure() {
  if (_shared) _shared->SetDirtyForMeasure();
}

void HyxQelContainer::ResetTransientDirtyForMeasure() {
  if (_shared) _shared->ResetDirtyForMeasure();
}

void HyxQelContainer::SetOptimalLastModificationTime() {
  if (_shared && !IsStartedUnstreamed()) _shared->_Status |= SharedData::Modified | SharedData::DirtyForMeasure;
}

// A repeated call keeps the data gathered so far. The result tells whether there is shared data,
// not whether this call created something.
bool HyxQelContainer::StartIncrementalStream() {
  if (_shared && !_shared->_IncrementalData)
    _shared->_IncrementalData = std::make_unique<HyxQelIncrementalStreamGlobalData>(GetExplicitFactory());
  return _shared;
}

bool HyxQelContainer::StartIncrementalPersistencyManagement() {
  // The mere existence of this collection switches the management on, as
  // IsUnderIncrementalPersistencyManagement tests the pointer and not the contents. An empty
  // collection therefore has a meaning.
  if (_shared && !_shared->_RemovedTags) _shared->_RemovedTags = std::make_unique<HyxRawCollHyxULONG32>();
  return _shared;
}

HyxQelIncrementalStreamGlobalData* HyxQelContainer::GetIncrementalGlobalData() const {
  return _shared ? _shared->_IncrementalData.get() : nullptr;
}
bool HyxQelContainer::IsUnderIncrementalPersistencyManagement() const { return _shared && _shared->_RemovedTags; }

void HyxQelContainer::QelGlobalAddRef(HyxIQelObject* object) {
  if (!_shared) return;
  auto& counts = _shared->_GlobalReferences;
  if (!counts) counts = std::make_unique<HyxQelHashTableWithAssoc>();
  // Insert gives 1 for an object that is new to the table, which then starts with count 1. For a
  // known object the stored count is read back and raised, so a third call finds 2 and stores 3.
  const bool isFirst = counts->Insert(object, AsAssoc(1)) == 1;
  if (isFirst) return;
  if (!counts->SetAssoc(object, AsAssoc(QelGlobalAddRef_GetUseCount(object) + 1))) HyxQelnull();
}

void HyxQelContainer::QelGlobalRelease(HyxIQelObject* object) {
  if (!_shared) return;
  const unsigned count = QelGlobalAddRef_GetUseCount(object);
  // A release without a matching QelGlobalAddRef stops here. That includes the case where the
  // table was never made, so the lines below can rely on it.
  if (count == 0) HyxQelnull();
  // The last release takes the entry out, so an object in the table has a count of at least 1 and
  // the next QelGlobalAddRef sees it as new.
  if (count == 1) _shared->_GlobalReferences->Remove(object);
  else _shared->_GlobalReferences->SetAssoc(object, AsAssoc(count - 1));
}

unsigned HyxQelContainer::QelGlobalAddRef_GetUseCount(HyxIQelObject* object) const {
  return HasQelGlobalAddRef() ? reinterpret_cast<std::uintptr_t>(_shared->_GlobalReferences->LocateAssoc(object)) : 0;
}

bool HyxQelContainer::HasQelGlobalAddRef() const { return _shared && _shared->_GlobalReferences; }

void HyxQelContainer::AdaptScale(const double& modelSize) {
  SharedData& shared = RequireSharedData();
  const double epsilon = shared.GetTolerance().AbsoluteEpsilon();
  // Refusal comes before any change, so the sizes and the objects are then still as they were.
  if (!IsAdaptable(modelSize, epsilon)) RaiseNotAdaptable(epsilon);

  // Copies only the HyxQelModelSizes part of the shared data, which is what the rollback below
  // needs.
  const HyxQelModelSizes former = shared;
  if (std::abs(modelSize - shared._ModelSize) >= epsilon)
    shared.SetModelSizeAndResolution(modelSize, /*useCurrentResolution*/ false, ResolutionFactorOf(modelSize, epsilon));
  // Objects are framed by the infinite limit. If that has moved by epsilon at most, they can stay
  // as they are, even when the size or resolution has changed.
  if (std::abs(shared._Infinite - former._Infinite) <= epsilon) return;
  try {
    ReframeObjects(former._Infinite);
  } catch (...) {
    // The former sizes go back before the objects do, because ReframeObjects is told only which
    // limit the objects come from. Errors on the way back are ignored so that the caller gets the
    // one that caused it.
    const double reached = std::exchange(static_cast<HyxQelModelSizes&>(shared), former)._Infinite;
    HyxIgnoringErrors([&] { ReframeObjects(reached); });
    throw;
  }
}

// An error at one object doesn't keep the others from following.
void HyxQelContainer::ReframeObjects(double formerInfinite) {
  // Starts as null and is passed to each object's reframing. The flush has to wait for the last
  // object, and it runs even when the walk ends with an error.
  HyxQelAttrReframeDesignLimits* links = nullptr;
  const auto reframe = [&](HyxQelObject* object) {
    if (!object->IsRemoved() && object->GetImplementQel(HyxGeometryType) && !object->IsATypeOf(HyxNonGeometryType))
      object->ReframeDesignRange(formerInfinite, links);
  };
  HyxDoThenAlways([&] { HyxForEachDespiteErrors(Holder().Objects(), reframe); },
                  [&] { HyxQelAttrReframeDesignLimits::FlushReframeLinks(links); });
}

void HyxQelContainer::Callback(HyxIQelUnknown* object, HyxQelEventCallback::Notification notification) {
  // Listeners are looked for on the holder of the whole factory; a container without shared data
  // stands for itself.
  const HyxQelContainer& top = _shared ? Holder() : *this;
  if (top.IsListenedTo(HyxQelEvent_Callback)) HyxQelEventCallback::Callback(top._interface, object, notification);
}

// Without a partial stream, IsStreamable checks just those objects of the chain that carry this
// bit. Switching it off thus takes the whole chain out of that check.
void HyxQelContainer::InitTransactionBit(int on) {
  hyxvdinittransactionbit(this, on);
  hyxvdlistmembers(this, GetObjectsCount());
  SetFlag(TransactionFlag, on);
  for (HyxQelObject* object : _chain) object->SetFlag(TransactionFlag, on);
}

void HyxQelContainer::FillGraphWithAllObjects(HyxQelGraph& graph) {
  if (!_shared) return;
  for (HyxQelObject* object : Holder().Objects()) object->FillGraphWithDependancies(graph);
}

// The result tells whether no object was found unfit, and isExact is stricter: an object that fits
// but changes mustStream from 1 leaves the result true and isExact 0.
unsigned char HyxQelContainer::IsStreamable(HyxQelStream* stream, int version, unsigned char& isExact,
                                            HyxListPtrHyxIQelUnknown& unfit) const {
  // Recorded compatibility data settles the question without checking any object again, and here
  // the result and isExact are the same.
  if (const HyxQelCompatibilityData* const known = _shared ? _shared->_Compatibility.get() : nullptr) {
    HyxListPtrHyxIQelObject incompatible;
    known->GetIncompatibleObjects(incompatible);
    for (HyxIQelObject* object : incompatible) unfit.Append(object);
    isExact = known->IsBackSaveCompatible();
    return isExact;
  }

  isExact = 1;
  // The caller's list may already have entries, so only growth counts: 2 before and 2 after means
  // that this check found nothing unfit.
  const int formerlyUnfit = unfit.Size();
  const auto check = [&](const HyxQelObject& object) {
    unsigned char mustStream = 1;
    const bool fits = object._IsStreamable(version, mustStream);
    if (!fits) unfit.Append(object.GetInterface());
    if (!fits || mustStream != 1) isExact = 0;
  };
  check(*this);
  // A partial stream names its objects itself, so neither the transaction bit nor removal is
  // looked at for them.
  if (const HyxQelPartialStream* const partial = stream ? stream->GetQelImpl().GetPartialStream() : nullptr) {
    for (const HyxIQelObject* object : *partial) check(*object->IsQelKb());
  } else {
    for (const HyxQelObject* object : _chain)
      if (object->HasFlag(TransactionFlag) && !object->IsRemoved()) check(*object);
  }
  return unfit.Size() == formerlyUnfit;
}

void HyxQelContainer::GetAllDependancies(const HyxListPtrHyxIQelObject& objects,
                                         HyxListPtrHyxIQelObject& withDependencies) {
  withDependencies = objects;
  withDependencies.RemoveDuplicates();
  AppendDependencies(withDependencies, nullptr);
}

// Compares tags only, the lower one counting as older: 12 and 40 give 1, 40 and 12 give 2, equal
// tags give 0.
int HyxQelContainer::GetOldestElem(HyxGeometry* first, HyxGeometry* second) {
  if (!first || !second) HyxQelnull();
  if (first->GetPersistentTag() == second->GetPersistentTag()) return 0;
  return first->GetPersistentTag() < second->GetPersistentTag() ? 1 : 2;
}

void HyxQelContainer::GetLinksQel(HyxListPtrHyxIQelObject& links, HyxQelLinkType type, HyxRawCollint* flags,
                                  HyxListValHyxString* names) {
  static constexpr const char* datumNames[] = {"Datum O",   "Datum OI",  "Datum OJ", "Datum OK",
                                               "Datum OIJ", "Datum OJK", "Datum OKI"};
  HyxQelObject::GetLinksQel(links, type, flags, names);
  // The slot number picks the name, so _Datums must not have more slots than datumNames has
  // entries. Empty slots are skipped, and flags and names grow in step with links.
  for (size_t id = 0; _shared && id < _shared->_Datums.size(); ++id) {
    if (!_shared->_Datums[id]) continue;
    links.Append(_shared->_Datums[id]);
    if (flags) flags->Append(0);
    if (names) names->Append(datumNames[id]);
  }
}

void HyxQelContainer::DumpElem(HyxQelOutput& out) {
  HyxQelObject::DumpElem(out);
  if (!_chain.First()) return;
  out << " Container list : \n\n";
  for (HyxQelObject* object : _chain) {
    object->DumpElem(out);
    out << "\n";
  }
  out << "\n";
}

void HyxQelContainer::PropagateQuery(HyxIQelUnknown*, HyxQelQueryManager&) { HyxQelnull(); }

int HyxQelContainer::Reorder(const HyxRawCollPV& tags) {
  // Sorting works on a copy, so the caller's list keeps its order. With fewer than two tags there
  // is nothing to reorder.
  HyxRawCollHyxULONGPTR order = HyxRequired(static_cast<HyxRawCollHyxULONGPTR*>(tags[1]));
  if (order.Size() < 2) return 0;
  TraceReorder("Start Reorder Tags\n");
  order.QuickSort();
  // Announces the searches that follow, which keeps ReportSlowLookUp quiet while this lives.
  const HyxQelTransaction lookUps(HyxQelTransaction::ManyLookUpsByTag);
  std::vector<HyxQelObject*> objects;
  for (int i = 1; i <= order.Size(); ++i) {
    const bool isRepeated = i > 1 && order[i] == order[i - 1];
    HyxQelObject* const object = GetImpl(FindObjectFromTag(static_cast<unsigned>(order[i]), AnyType));
    // Sorting has put equal tags side by side, so comparing neighbours finds each repetition.
    // Comparing with the object's own tag catches a value that the cast to unsigned cut short, or
    // an object found under another tag.
    if (isRepeated || !object || object->_Tag != order[i]) HyxQelnull();
    objects.push_back(object);
  }
  // Distinct tags, each with its object, and as many as the factory has objects: together this
  // proves that the list covers the whole chain.
  if (objects.size() != GetObjectsCount()) HyxQelnull();
  for (HyxQelObject* object : objects) object->SortAttributes();

  // Moving each object to the end in rising order sorts the chain. From 5, 2, 9 it becomes 5, 9,
  // 2, then 9, 2, 5, then 2, 5, 9.
  for (HyxQelObject* object : objects) Holder()._chain.MoveToEnd(object);
  TraceReorder("End Reorder Tags\n");
  return 0;
}

void HyxQelContainer::SetCleanerReplaceMode(short mode) {
  HyxQelContainer* const holder = _shared ? _shared->_Container : nullptr;
  if (!holder || holder->IsStartedUnstreamed()) return;
  hyxvdlistmembers(holder, GetObjectsCount());
  // Mode 0 freezes the objects and any other mode thaws them. Edge domains are told about freezing
  // only, so the mode they receive is 0.
  const bool freezes = mode == 0;
  for (HyxQelObject* object : holder->_chain) {
    if (object->IsRemoved()) HyxQelnull();
    object->SetFlag(FrozenFlag, freezes);
    if (freezes && object->IsATypeOf(edgeDomainType)) HyxQelTopo::SetCleanerReplaceModeDefinition(object, mode);
  }
}

unsigned long long HyxQelContainer::GetContainerSize() const {
  unsigned long long size = GetEstimatedMemoryBytes();
  if (!_shared) return size;
  for (const HyxQelObject* object : Holder()._chain) size += object->GetEstimatedMemoryBytes();
  return size;
}

void HyxQelContainer::AddCorruptedUnstreamedAllowed(HyxQelObject* object) {
  if (!HyxRequired(object).HasBeenLoaded()) HyxQelnull();
  NoteInTable(&SharedData::_CorruptedAllowed, RequireSharedData(), object);
}

bool HyxQelContainer::IsCorruptedUnstreamedAllowed(const HyxQelObject* object) const {
  const unsigned tag = HyxRequired(object)._Tag;
  // The table is searched by tag, and comparing the pointer then rejects an object of another
  // factory that happens to have the same tag.
  return _shared && _shared->_CorruptedAllowed && _shared->_CorruptedAllowed->KeyLocate(tag) == object;
}

void HyxQelContainer::ObjectWithLyingOn(HyxQelObject* object) {
  NoteInTable(&SharedData::_LyingOn, RequireSharedData(), object);
}
