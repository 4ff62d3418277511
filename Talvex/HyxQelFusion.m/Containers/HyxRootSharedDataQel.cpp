/*
 * Keeps the state that the containers of one factory have in common, such as its sizes and
 * tolerance, datums, status bits and the record of recent operations. A new object checks its
 * scale against the session before taking it, and later changes of size are tried on a copy first.
 * Datums are made on demand and held by references that have to be given back. The last Release
 * runs Clear, which drops the datums and then the tables, and the destructor goes through the
 * tables once more, so emptying them has to be repeatable.
 */
#include "HyxRootSharedDataQel.h"
#include "HyxCartesianPoint.h"
#include "HyxDebuggerHooks.h"
#include "HyxExtQelReplay.h"
#include "HyxGeoDebug.h"
#include "HyxGeoObInErrorDataQel.h"
#include "HyxGuards.h"
#include "HyxLine.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxMathAxis.h"
#include "HyxMathDebug.h"
#include "HyxOGMCoreSet.h"
#include "HyxPlane.h"
#include "HyxQelContainer.h"
#include "HyxQelOutput.h"
#include "HyxQelReplayRecord.h"
#include "HyxQelTopo.h"
#include "HyxQelWeakLink.h"
#include "HyxQelnull.h"
#include "HyxSettings.h"
#include "HyxWobMEM_AtExit.h"

// Being atomic, the counter gives distinct numbers to factories made on different threads. It is
// raised before use, so the first factory has number 1.
constinit std::atomic<unsigned> HyxRootSharedDataQel::_SessionBorn = 0;
unsigned char HyxRootSharedDataQel::_HistoricalBinary = 0;
const char* HyxRootSharedDataQel::_ClassNameHyxIContainer = nullptr;
const char* HyxRootSharedDataQel::_ClassNameLifeCycleObject = nullptr;
GUID HyxRootSharedDataQel::_IIDHyxIContainer = {};
GUID HyxRootSharedDataQel::_IIDLifeCycleObject = {};

namespace {

constexpr double standardResolution = 1e-3;                         // at scale 1
constexpr double leastScale = 1e-6, greatestScale = 1e6;            // beyond these, a scale has no category
constexpr unsigned absentKeyError = 66668, keyIndexError = 66669;   // keys of HyxTalvexInternalError

void PrepareProcessOnce() {
  // The initialiser of the static runs once even when several threads make their first factory
  // together.
  [[maybe_unused]] static const bool done = [] {
    HyxGeoDebug::HyxQelFollowTag_init();
    if (HyxQelIsUnderYbo::IsUnderYbo()) HyxWobMEM_AtExit(HyxQelContainer::ChkCtrClosure);
    return true;
  }();
}

// A place for a breakpoint, at the start and the end of the factory that the setting names.
void StopIfWatched(const HyxRootSharedDataQel& shared) {
  if (shared._FactoryNumber == unsigned(HyxSettings::Get().HyxVd_FACTORY)) hyxvdfactory(&shared, shared._FactoryNumber);
}

void CheckSize(const char* what, double size) {
  // The condition is negated as a whole so that NaN is refused too: NaN > 0 is false. Zero,
  // negative and infinite sizes fail as well.
  if (!(size > 0 && std::isfinite(size)))
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueLargerThanR, what, 0.0);
}

[[noreturn]] void RaiseScaleWithoutCategory() {
  HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueBeetweenR, "scale", leastScale, greatestScale);
}

// Answers the id of the message that refuses a container of that category, and null for HyxQelScaleNone.
const char* RefusalOf(HyxQelScaleCategory category) {
  switch (category) {
    case HyxQelScaleSmall: return "GeoObIntIncompatibleScale_SmallScaleContainer_ERR_1925";
    case HyxQelScaleStandard: return "GeoObIntIncompatibleScale_StandardScaleContainer_ERR_1926";
    case HyxQelScaleLarge: return "GeoObIntIncompatibleScale_LargeScaleContainer_ERR_1927";
    default: return nullptr;
  }
}

bool IsAllowed(HyxQelScaleCategory category) { return IsHyxQelScaleCategoryAllowed(category) == HyxQelScaleAllowed; }

// The cast turns a negative id into a large number, so one comparison covers both ends of the
// range.
bool IsDatum(HyxGeoFactory::HyxDatumId id) { return unsigned(id) <= HyxGeoFactory::OKI; }

HyxGeometry* CreateDatum(HyxGeoFactory& factory, HyxGeoFactory::HyxDatumId id) {
  switch (id) {
    case HyxGeoFactory::O: return factory.CreateCartesianPoint(HyxMathO);
    case HyxGeoFactory::OI: return factory.CreateLine(HyxMathO, HyxMathI);
    case HyxGeoFactory::OJ: return factory.CreateLine(HyxMathO, HyxMathJ);
    case HyxGeoFactory::OK: return factory.CreateLine(HyxMathO, HyxMathK);
    case HyxGeoFactory::OIJ: return factory.CreatePlane(HyxMathOIJ);
    case HyxGeoFactory::OJK: return factory.CreatePlane(HyxMathOJK);
    // OKI is the datum that ends up here.
    default: return factory.CreatePlane(HyxMathOKI);
  }
}

// Gives back the reference that SetDatum took and lets the datum be removed if nothing else uses
// it.
void ReleaseDatum(HyxGeometry* datum) {
  if (HyxQelObject* const object = HyxQelObject::GetImpl(datum))
    object->ReleaseReference(nullptr, /*removeIfUnused*/ 1, nullptr);
}

// CreateAtom and FindOrCreateAtom both build their heads here, since an atom can only be found
// again by a head made in the same way.
HyxOGMCoreHead HeadOf(const HyxQelObject& object) {
  return {object.GetPersistentTag(), static_cast<unsigned short>(object.GetType()), HyxOGMCoreHead::ObjectKind,
          HyxOGMCoreHead::ToCreate};
}

// Answers the bit of _Status that stands for a status, and 0 for a value that is no single status.
unsigned BitOf(HyxQelFactoryStatus status) {
  switch (status) {
    case HyxQelFactoryC1: return 0x8000;
    case HyxQelFactoryLightDesignMode: return 0x2000;
    case HyxQelFactoryGeometryInjected: return 0x80000;
    case HyxQelFactoryCleanedFatVertex: return 0x10000;
    case HyxQelFactoryCleanedFatEdge: return 0x20000;
    case HyxQelFactoryCleanedFatExtrapol: return 0x40000;
    case HyxQelFactoryPropagateHiddenSeam: return 0x100000;
    case HyxQelFactoryOtherStatus: return 0x400000;
  }
  // With 0, DefineIsDoing changes nothing and HasBeenDone answers 0.
  return 0;
}

}

HyxRootSharedDataQel::HyxRootSharedDataQel(HyxQelContainer* container, HyxQelScaleCategory category)
    : _FactoryNumber(++_SessionBorn), _Container(container) {
  PrepareProcessOnce();
  StopIfWatched(*this);
  // The mask keeps other bits of the setting out of _Status, where they would pass for statuses of
  // the factory.
  _Status |= HyxSettings::Get().HyxVd_CHECK_STREAM & StreamCheckMode;
  if (HyxSettings::Get().HyxTopHiddenSeamCell) DefineIsDoing(HyxQelFactoryPropagateHiddenSeam);

  HyxQelSessionTolerances::QelSessionTolerancesInit();
  // HyxQelScaleNone means that the caller has no preference, and the session's scale is taken.
  const double scale = category == HyxQelScaleNone ? HyxQelSessionScale::GetInternalSessionScale()
                                                   : HyxTolerance::ConvertScaleCategoryToScale(category);
  // A scale that the session refuses raises here, before the sizes are set.
  CheckSessionCompatibility(scale, /*afterRead*/ 1);
  TakeScale(scale);
}

HyxRootSharedDataQel::~HyxRootSharedDataQel() {
  StopIfWatched(*this);
  ReleaseTables();
  static_cast<void>(_Document.release());   // the document owns the factory, and may be at its own end
  delete _UpDownStats;
}

void HyxRootSharedDataQel::Clear() {
  // Runs at the end of the scope, so the tables are released after the datums and even if removing
  // those raises.
  const HyxAtScopeEnd releaseTables([&] { ReleaseTables(); });
  // The flag is cleared first, so topology is told once even if Clear runs again.
  if (std::exchange(_IsKnownToTopology, false) && _Container) HyxQelTopo::DbgPoseSur(_Container, 1);
  RemoveDatum();
}

// Leaves each member empty and reusable, because Clear and the destructor may both come through
// here for the same object.
void HyxRootSharedDataQel::ReleaseTables() {
  _KernelAttributeKeys = {};
  _MLCLevel = NotSet;
  _Operations = {};
  _NextOperation = 0;

  _FreeTags.clear();
  _InitialMaxTag = 0;
  _QuickTags.reset();
  _TagTable.reset();

  _Uuid.reset();
  // reset() clears the pointer before it deletes the link. The link's destructor therefore no
  // longer finds itself here and does not try to withdraw.
  _WeakLink.reset();
  _DumpExtension.reset();
  // Assigning a new vector gives its memory back, which clear() would not do.
  _TouchedCollectors = std::vector<TouchedCollector>();
  _Replay.reset();
  ForgetChanges();
  _TemporaryValues = nullptr;
  _Chain = nullptr;
}

// Any reference but the last is simply passed on to the base class. The last one may go only when
// no container is left, and the contents are cleared before it does.
void HyxRootSharedDataQel::Release(const void* holder) {
  if (!IsLastReference()) return HyxQelOwner::Release(holder);
  if (_ContainerCount) HyxQelnull();
  // The release that ends this object waits for the end of the scope. It thus comes after Clear,
  // and also takes place when Clear raises.
  const HyxAtScopeEnd end([&] { HyxQelOwner::Release(holder); });
  Clear();
}

HyxRootSharedDataQel* HyxRootSharedDataQel::GetSharedData(const HyxGeoFactory* factory) {
  const HyxQelContainer* const container = HyxQelContainer::GetContainer(factory, HyxQelImplicit);
  return container ? container->GetSharedData() : nullptr;
}

// The objects must all belong to the same shared data. A mixed list raises, and so does an empty
// one, through HyxRequired.
HyxRootSharedDataQel& HyxRootSharedDataQel::GetSharedData(const HyxListPtrHyxIQelObject& objects) {
  HyxRootSharedDataQel* shared = nullptr;
  for (const HyxIQelObject* object : objects) {
    HyxRootSharedDataQel* const holder = HyxRequired(HyxQelObject::GetImpl(object)).GetSharedData();
    if (!holder || (shared && holder != shared)) HyxQelnull();
    shared = holder;
  }
  return HyxRequired(shared);
}

// The mode is ignored, and the explicit factory is the answer in either case.
HyxGeoFactory* HyxRootSharedDataQel::GetFactory(HyxQelMode) const {
  return _Container ? _Container->GetExplicitFactory() : nullptr;
}

// Sizes

void HyxRootSharedDataQel::SetUnit(double metres) {
  CheckSize("unit", metres);
  _Unit = metres;
}

// Sets the model size, with an infinite of ten times that. The resolution is either kept or
// derived: a size of 1000 with a factor of 1e-6 gives 1e-3, which is scale 1. On any error the
// former sizes stay.
void HyxRootSharedDataQel::SetModelSizeAndResolution(double size, bool useCurrentResolution, double factor) {
  const double infinite = 10 * size;
  // Checking the product also catches a finite size that overflows: 1e308 becomes infinite when
  // multiplied by 10.
  CheckSize("model size", infinite);
  const double resolution = useCurrentResolution ? _Tolerance.Resolution() : size * factor;
  // Scales are compared exactly, so the current one must not drift by rounding.
  double scale = useCurrentResolution ? _Tolerance.Scale() : resolution * 1000;
  if (std::abs(resolution - standardResolution) <= HyxTolerance::RelativeEpsilon()) scale = 1;

  // Copies the part of this object that holds the sizes. TakeScale overwrites both sizes with
  // those of the tolerance, so the requested values have to be set after it.
  HyxQelModelSizes sizes = *this;
  sizes.TakeScale(scale);
  sizes._ModelSize = size;
  sizes._Infinite = infinite;
  if (!sizes.AreUsable()) {
    // The upper limit is divided by 10 because the infinite, which is ten times the model size,
    // must stay within GreatestInfinite.
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueBeetweenR, "model size",
                               sizes._Tolerance.Resolution(), GreatestInfinite / 10);
  }
  static_cast<HyxQelModelSizes&>(*this) = sizes;
}

void HyxRootSharedDataQel::SetScaleCategory(HyxQelScaleCategory category) {
  // The scale may change only while the factory has no objects, since existing ones were made
  // under the former tolerance.
  if (!IsAllowed(category) || _ObjectCount) HyxQelnull();
  TakeScale(HyxTolerance::ConvertScaleCategoryToScale(category));
}

void HyxQelModelSizes::TakeScale(double scale) {
  const HyxQelScaleCategory category = HyxTolerance::ConvertScaleToScaleCategory(scale);
  // Tested before the first change, so a refused scale leaves the sizes as they were.
  if (category == HyxQelScaleNone) RaiseScaleWithoutCategory();
  _Tolerance.SetScaleInternal(category, scale);
  _ModelSize = _Tolerance.ModelSize();
  _Infinite = _Tolerance.ModelInfinite();
}

bool HyxQelModelSizes::AreUsable() const {
  // Ordering the two values first means that neither has to be known as the larger: the smaller
  // must reach the resolution and the larger must not pass GreatestInfinite.
  const auto [least, greatest] = std::minmax(_ModelSize, _Infinite);
  return _Tolerance.Resolution() <= least && greatest <= GreatestInfinite;
}

HyxQelTolerancesCompatibility HyxRootSharedDataQel::CompareTolerances(const HyxRootSharedDataQel* other,
                                                                      unsigned char raise) const {
  return other ? HyxQelSessionTolerances::CompareTolerances(this, other, raise) : HyxQelTolerancesNotComparable;
}

void HyxRootSharedDataQel::CheckSessionCompatibility(double scale, unsigned char) {
  const HyxQelScaleCategory category = HyxTolerance::ConvertScaleToScaleCategory(scale);
  // With the big scale activated, even a scale without a category passes here, but TakeScale still
  // refuses that one.
  if (IsQelBigScaleOn_Activated() || IsAllowed(category)) return;
  // A known category that is not allowed gets an error with its own message. A scale without a
  // category has none, so it is reported on the output and raised as out of range.
  if (const char* const messageId = RefusalOf(category)) {
    HyxGeoObInErrorDataQel* const error = HyxGeoObInErrorDataQel::Make(messageId);
    error->SetSessionIncompatibility(scale);
    error->Throw();
  }
  HyxQelOutput::GetOut() << "Qel CONTAINER cannot be read due because ITS SCALE " << scale
                         << " IS NOT ALLOWED - For Information SESSION SCALE IS "
                         << HyxQelSessionScale::GetInternalSessionScale() << "\n";
  RaiseScaleWithoutCategory();
}

// Datums

HyxGeometry* HyxRootSharedDataQel::GetDatum(HyxGeoFactory::HyxDatumId id) {
  if (!_Container) HyxQelnull();
  // The first request makes the whole table in the order of the ids, even if the id asked for is
  // not a datum.
  if (!_hasDatumTable)
    for (size_t i = 0; i < _Datums.size(); ++i) MakeDatum(HyxGeoFactory::HyxDatumId(i));
  if (!IsDatum(id)) return nullptr;
  // SetDatum marks the table as present after a single datum, so others may still be null. Such a
  // datum is made when it is asked for.
  return _Datums[id] ? _Datums[id] : MakeDatum(id);
}

HyxGeometry* HyxRootSharedDataQel::MakeDatum(HyxGeoFactory::HyxDatumId id) {
  auto* const factory = static_cast<HyxGeoFactory*>(_Container->GetInterface());
  if (!factory) HyxQelnull();
  SetDatum(id, CreateDatum(*factory, id));
  return _Datums[id];
}

void HyxRootSharedDataQel::SetDatum(HyxGeoFactory::HyxDatumId id, HyxGeometry* geometry) {
  if (!_Container) HyxQelnull();
  _hasDatumTable = true;
  if (!IsDatum(id)) return;
  // The new datum is held first: it may be the former one, or be kept alive by that alone.
  if (HyxQelObject* const object = _Container->GetImplQel(geometry)) {
    object->AddReference(nullptr);
    object->SetRemovable(1);
  }
  // The entry takes the new datum before the former one is released, so the table does not point
  // to an object that is being removed.
  ReleaseDatum(std::exchange(_Datums[id], geometry));
}

void HyxRootSharedDataQel::RemoveDatum() {
  // Each entry is cleared before its datum is released. With the flag reset as well, a later
  // GetDatum builds the table afresh.
  for (HyxGeometry*& datum : _Datums) ReleaseDatum(std::exchange(datum, nullptr));
  _hasDatumTable = false;
}

// Status

void HyxRootSharedDataQel::DefineIsDoing(HyxQelFactoryStatus status) { _Status |= BitOf(status); }

unsigned char HyxRootSharedDataQel::HasBeenDone(HyxQelFactoryStatus status) const {
  return (_Status & BitOf(status)) != 0;
}

// Keys of kernel attributes

void HyxRootSharedDataQel::AddKernelAttributeKey(int key, int value) {
  // A key that is already there keeps its former value.
  if (!std::ranges::count(_KernelAttributeKeys, key, &KernelAttributeKey::key))
    _KernelAttributeKeys.push_back({key, value});
}

void HyxRootSharedDataQel::RemoveKernelAttributeKey(int key) {
  // Removing a key that is not there is an error, unlike adding one twice.
  if (!std::erase_if(_KernelAttributeKeys, [&](const KernelAttributeKey& entry) { return entry.key == key; }))
    qelier(absentKeyError, this);
}

// The index is a position from 0 up to the number of keys less one. Removing a key shifts those
// behind it, so an index does not survive a removal.
int HyxRootSharedDataQel::GetKernelAttributeKey(int index, int& value) const {
  if (index < 0 || index >= GetNbKernelAttributeKeys()) qelier(keyIndexError, this);
  value = _KernelAttributeKeys[index].value;
  return _KernelAttributeKeys[index].key;
}

// Collectors of touched objects

void HyxRootSharedDataQel::AddTouchedGC(HyxQelTouchedGarbageCollector* collector) {
  // The list of objects starts as null, which RemoveTouchedGC allows for.
  _TouchedCollectors.push_back({collector, nullptr});
}

void HyxRootSharedDataQel::RemoveTouchedGC(HyxQelTouchedGarbageCollector* collector) {
  const auto entry = std::ranges::find(_TouchedCollectors, collector, &TouchedCollector::collector);
  if (entry == _TouchedCollectors.end()) return;
  // The list is taken out and the entry erased before any object is reset. Erasing makes the
  // iterator invalid, and SetTouched then runs with the collector no longer registered.
  const auto objects = std::move(entry->objects);
  _TouchedCollectors.erase(entry);
  for (int i = 0; objects && i < objects->Size(); ++i) objects->Get(i)->SetTouched(0);
}

// Runs of operators

void HyxRootSharedDataQel::StartOperation(HyxQelOperator* running) {
  const char* const name = HyxQelReplayRecord::_CurrentFileName;
  // A run is recorded only when there is both an operator and the name of a current file.
  if (!running || !name || !*name) return;
  // The table is a ring: once it is full, a new run overwrites the oldest entry. Both tags start
  // at the current _MaxTag, and EndOperation moves the end tag on, so a run that goes from 100 to
  // 120 ends with that pair.
  _Operations[_NextOperation] = {_MaxTag, _MaxTag, name, running};
  _NextOperation = (_NextOperation + 1) % _Operations.size();
}

void HyxRootSharedDataQel::EndOperation(HyxQelOperator* ended) {
  for (Operation& operation : _Operations) {
    // Ended runs have a null operator, so a null argument would match them and overwrite their end
    // tags.
    if (ended && operation.running == ended) {
      operation.running = nullptr;
      operation.endTag = _MaxTag;
    }
  }
}

HyxOGMCoreAtom* HyxRootSharedDataQel::CreateAtom(HyxQelObject* object, int) {
  if (!object) HyxQelnull();
  return HyxOGMCoreAtom::Create(object, HeadOf(*object));
}

HyxOGMCoreAtom* HyxRootSharedDataQel::FindOrCreateAtom(HyxQelObject& object) const {
  const HyxOGMCoreHead head = HeadOf(object);
  const HyxOGMCoreSet* const selection = GetLatestSelection();
  HyxOGMCoreAtom* const known = selection ? selection->Locate(head) : nullptr;
  // The head carries a tag and a type but no address, so the atom found may stand for another
  // object. It is used only if it points to this very one.
  if (!known || known->Object != &object) return HyxOGMCoreAtom::Create(&object, head);
  // The known atom stays in the selection, so the caller gets a reference of its own to give back.
  known->AddRef();
  return known;
}
