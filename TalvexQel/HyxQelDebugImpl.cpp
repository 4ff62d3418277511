// The entry point of this library, and the services that HyxTalvex gets from it (HyxQelDebug.h).
#include "HyxCurve.h"
#include "HyxGeoFactoryQel.h"
#include "HyxKnotVectorInternal.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxMacroPoint.h"
#include "HyxPeriodicityMarks.h"
#include "HyxQelCallerChecks.h"
#include "HyxQelDebugNeutral.h"
#include "HyxQelDebugUI.h"
#include "HyxQelModels.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelTypes.h"
#include "HyxRootSharedDataQel.h"
#include "HyxSettings.h"
#include "HyxSurface.h"
#include "HyxTalvexError.h"
#include "HyxTextStream.h"
#include "HyxVdTempoULONGPTR.h"
#include <atomic>
#include <cmath>

using namespace HyxQelCallerChecks;

namespace {

// The periodicity marks of a geometry. It answers null for one without such marks, or without a kernel object.
template <class Marks> Marks* MarksOf(const HyxGeometry* geometry) {
  // dynamic_cast of a null pointer is null, so a geometry whose IsQelKb answers null needs no test
  // of its own.
  return geometry ? dynamic_cast<Marks*>(geometry->IsQelKb()) : nullptr;
}

template <class Marks> bool GetMark(const HyxGeometry* geometry, int index, HyxQelPeriodicityInfo& mark) {
  const Marks* const marks = MarksOf<Marks>(geometry);
  // The mark is written only when there are marks. On false, the caller's variable keeps its old
  // value.
  if (marks) mark = marks->periodicityMarks[index];
  return marks != nullptr;
}

template <class Marks> void SetMark(HyxGeometry* geometry, int index, const HyxQelPeriodicityInfo& mark) {
  Marks* const marks = MarksOf<Marks>(geometry);
  // A geometry without marks is skipped in silence, and isn't reported as modified. The caller
  // gets no sign of it, unlike from GetMark, which answers false.
  if (!marks) return;
  marks->periodicityMarks[index] = mark;
  geometry->IsQelKb()->IsModified();
}

// What is not overridden here does nothing, and answers as the facade does without this library.
class HyxQelDebugImpl final : public HyxQelDebugNeutral {
  // Making and closing factories.

  void DoNewFactory(HyxGeoFactory*& factory, HyxQelContainer*& companion, HyxQelScaleCategory category) override {
    // One root container gives both answers: its explicit side becomes the factory, and its
    // implicit side the companion. The local pointer ends with this call, and later calls find the
    // container again through the factory.
    const auto* const container = new HyxRootContainerQel(nullptr, HyxQelExplicit, category);
    factory = container->GetExplicitFactory();
    companion = container->GetImplicitContainer();
  }

  HyxIQelUnknown* DoCreateTIEHyxGeoFactoryHyxGeoFactoryQel(HyxQelContainer* container) override {
    // The cast is unchecked, so the argument has to be a root container, and not null.
    return HyxCreateGeoFactoryAdapter(static_cast<HyxRootContainerQel&>(*container));
  }

  HyxGeoFactory* DoHyxCreateQelContainer(HyxQelScaleCategory category, double unit) override {
    HyxGeoFactory* factory;
    HyxQelContainer* companion;
    DoNewFactory(factory, companion, category);
    // Zero, negative, infinite and NaN units are ignored, and the container keeps the unit it
    // started with. A unit of 0.001 is set, and -1 isn't.
    if (std::isfinite(unit) && unit > 0) ContainerOf(factory).SetUnit(unit);
    return factory;
  }

  void DoHyxCloseQelContainer(HyxGeoFactory* factory) override {
    if (factory) static_cast<HyxGeoFactoryQel*>(ContainerOf(factory).GetHyxGeoFactoryQel())->Close();
  }

  // A factory as a whole.

  HyxGeoFactoryProtected* DoGetProtectedInterface(HyxGeoFactory* factory) override {
    // The address is tested before the first call through it. After that, dynamic_cast answers
    // null for an implementation of another class, so a null answer covers both refusals.
    if (HyxQelNameBadAddressKb(factory)) return nullptr;
    return dynamic_cast<HyxGeoFactoryQel*>(factory->GetImpl(HyxGeoFactory::ImplOfInterface));
  }

  HyxGeoFactory* DoIsFactoryVORPA(HyxGeoFactory* factory) override { return factory; }
  unsigned DoGetMaxTag(HyxGeoFactory* factory) override { return ContentsOf(factory).GetMaxTag(); }
  unsigned DoGetSessionIdNumber(HyxGeoFactory* factory) override { return ContentsOf(factory).GetSessionIdNumber(); }
  unsigned DoGetQelBuildVersion(HyxIQelContainer* factory) override { return ContentsOf(factory).GetLastStream(); }
  void DoDefineIsDoing(HyxGeoFactory* factory, HyxQelFactoryStatus status) override {
    ContentsOf(factory).DefineIsDoing(status);
  }
  unsigned char DoHasBeenDone(HyxGeoFactory* factory, HyxQelFactoryStatus status) override {
    return ContentsOf(factory).HasBeenDone(status);
  }
  HyxQelTempoULONGPTR* DoHyxQelTempoULONGPTR_Create(HyxGeoFactory* factory) override {
    return new HyxVdTempoULONGPTR(factory);
  }

  int DoGetLastStreamVersion(HyxGeoFactory* factory) override {
    const HyxRootSharedDataQel* const shared = ContentsOf(factory).GetDefinition();
    return shared ? shared->_VersionRead : DefaultVersion;
  }

  void DoDetachFactoryFromReplay(HyxGeoFactory* factory, HyxExtQelReplay* replay) override {
    HyxRootContainerQel& container = ContentsOf(factory);
    // Only the replay that is attached now is detached. If another has taken its place since, a
    // late call for the old one leaves the new one alone.
    if (container.GetExtQelReplay() == replay) container.SetExtQelReplay(nullptr);
  }

  void DoDetachFactoryFromChain(HyxGeoFactory* factory, HyxQelChain* chain) override {
    HyxRootContainerQel& container = ContentsOf(factory);
    if (container.GetHyxQelChain() == chain) container.SetHyxQelChain(nullptr);
  }

  // The contents of a factory.

  void DoGetFederators(HyxGeoFactory* factory, HyxListPtrHyxIQelObject& federators, unsigned type,
                       unsigned implicitToo) override {
    for (const HyxQelObject* object : ContentsOf(factory).Objects()) {
      // Type 0 lets every type pass. Implicit objects count only when implicitToo isn't 0.
      const bool isWanted = (implicitToo || object->IsExplicit()) && (type == 0 || object->IsATypeOf(type));
      // A federator is an object that nothing uses. If a curve holds a reference to a point, the
      // point has a count of 1 and is left out, while the curve itself, with a count of 0, is
      // listed. Objects that are marked as removed but still come up in the loop are passed over.
      if (isWanted && !object->IsRemoved() && object->GetTrueUseCount() == 0)
        federators.Append(static_cast<HyxIQelObject*>(object->GetInterface()));
    }
  }

  void DoGetContents(HyxGeoFactory* factory, HyxMapVoidToVoid*& objects) override {
    // A new map goes to the caller, and nothing here frees it. Unlike in DoGetFederators, no
    // filter applies, so implicit objects and objects in use are in it too.
    objects = new HyxMapVoidToVoid;
    for (const HyxQelObject* object : ContentsOf(factory).Objects())
      objects->Insert(static_cast<HyxIQelObject*>(object->GetInterface()));
  }

  void DoSynchronizeTags(HyxGeoFactory* factory, HyxMapVoidToVoid* images) override {
    // The tags are collected first and applied in one call, so none of them changes while the
    // originals are still being read.
    std::vector<std::pair<HyxQelObject*, unsigned>> tags;
    for (int i = 0; i < HyxRequired(images).Size(); ++i) {
      auto* const image = static_cast<HyxIQelObject*>(images->GetAssoc(i));
      // The key of the map is the original, and the associated value its image. If the original
      // has the tag 12 and the image 57, the image is to take 12.
      const unsigned tag = static_cast<HyxIQelObject*>(images->Get(i))->GetPersistentTag();
      // An original without an image has a null value, and is skipped.
      if (image) tags.emplace_back(&ObjectOf(image), tag);
    }
    ContentsOf(factory).TakeTags(tags);
  }

  unsigned char DoIsToBeCloned(HyxIQelObject* object) override {
    return object->IsATypeOf(HyxGeometryType) && !object->IsATypeOf(HyxTopologyType);
  }

  void DoGetAllDependancies(HyxListPtrHyxIQelObject& objects, HyxListPtrHyxIQelObject& dependancies) override {
    HyxQelContainer::GetAllDependancies(objects, dependancies);
  }

  void DoBuildGraph(HyxQelGraph* graph, HyxIQelUnknown* root) override {
    if (!graph) HyxQelnull();
    HyxQelObject& object = ObjectOf(root);
    // The root can be a container or a single object. A container fills the graph with all its
    // objects, and any other object only with its dependancies.
    if (object.IsContainer()) static_cast<HyxQelContainer&>(object).GetTrueContainer()->FillGraphWithAllObjects(*graph);
    else object.FillGraphWithDependancies(*graph);
  }

  // One object.

  void DoShow(HyxIQelObject* object) override { ObjectOf(object).Show(); }
  void DoNoShow(HyxIQelObject* object) override { ObjectOf(object).NoShow(); }
  int DoIsNoShow(const HyxIQelObject* object) override { return ObjectOf(object).IsNoShow(); }
  unsigned char DoHyxQelDebugUI(HyxIQelObject*) override { return ::HyxQelDebugUI::GetQelImplement() != nullptr; }
  void DoPutColor(HyxIQelObject* object, int red, int green, int blue) override {
    constexpr int notify = 1;
    ObjectOf(object).PutColor(red, green, blue, notify);
  }

  int DoGetColor(const HyxIQelObject* object, int& red, int& green, int& blue) override {
    // The object writes unsigned numbers, and the caller wants ints by reference, so the values
    // pass through this array.
    unsigned color[3];
    ObjectOf(object).GetColor(color[0], color[1], color[2]);
    red = color[0];
    green = color[1];
    blue = color[2];
    return 1;
  }

  size_t DoGetSize(const HyxIQelObject* object) override { return ObjectOf(object).GetEstimatedMemoryBytes(); }
  size_t DoGetStaticMemoryBytes(const HyxIQelObject* object) override {
    return ObjectOf(object).GetStaticMemoryBytes();
  }
  size_t DoGetDynamicMemoryBytes(const HyxIQelObject* object) override {
    return ObjectOf(object).GetDynamicMemoryBytes();
  }
  unsigned char DoGetLockCount(HyxIQelObject* object, int& count) override { return ObjectOf(object).IsLocked(&count); }
  void DoStreamObject(HyxIQelObject* object, HyxQelStream& stream) override { ObjectOf(object).Stream(stream); }
  void DoDump(const HyxIQelObject* object, HyxQelOutput& output) override { ObjectOf(object).DumpElem(output); }

  void DoGetDump(HyxIQelObject* object, HyxUnicodeString& dump) override {
    HyxTextStream text;
    HyxQelOutput output(&text);
    DoDump(object, output);
    dump = text.str().c_str();
  }

  long DoSetWasModified(HyxIQelObject* object) override {
    ObjectOf(object).IsModified();
    return 0;
  }

  void DoIncDecUseCount(HyxIQelObject* object, int up, unsigned& count, unsigned char removeIfUnused,
                        unsigned char* removed) override {
    // Cleared first, because the way up doesn't touch it. Without this, a caller that adds a
    // reference would read a leftover value.
    if (removed) *removed = 0;
    count = up ? ObjectOf(object).AddReference(nullptr)
               : ObjectOf(object).ReleaseReference(nullptr, removeIfUnused, removed);
  }

  void DoSetRemovable(HyxIQelObject* object, unsigned char removable, unsigned char* removed) override {
    ObjectOf(object).SetRemovable(removable);
    if (removed) *removed = 0;
  }

  HyxPoint* DoGetBestPoint(HyxMacroPoint* macroPoint) override {
    const int count = macroPoint ? macroPoint->GetNumberOfPoints() : 0;
    // Points are numbered from 1, and the first Cartesian one wins. With a point on a curve at 1
    // and Cartesian points at 2 and 3, the answer is point 2.
    for (int i = 1; i <= count; ++i) {
      HyxPoint* const point = macroPoint->GetPoint(i);
      if (point->IsATypeOf(HyxCartesianPointType)) return point;
    }
    // Without a Cartesian point, the first point of any kind serves. A null or empty macro point
    // gives null.
    return count ? macroPoint->GetPoint(1) : nullptr;
  }

  // Knot vectors and their periodicity.

  unsigned char DoDelKnotVectorOptData(HyxIQelObject* interface) override {
    const HyxQelObject& object = ObjectOf(interface);
    const HyxKnotVector* const u = object.GetKnotVectorU();
    const HyxKnotVector* const v = object.GetKnotVectorV();
    for (const HyxKnotVector* knots : {u, v})
      if (knots) HyxKnotVectorInternal::DelOptimizationData(*knots);
    // The answer says whether the object has a knot vector, not whether there was data to delete.
    return u || v;
  }

  // The only mark of a curve has the index 0. A surface has that of u at 0, and that of v at 1.
  typedef HyxQelPeriodicityInfo Mark;
  unsigned char DoHyxQelPeriodicityManager_GetInfo(HyxCurve* curve, Mark& mark) override {
    return GetMark<HyxCurvePeriodicity>(curve, 0, mark);
  }
  unsigned char DoHyxQelPeriodicityManager_GetInfo(HyxSurface* surface, unsigned char inU, Mark& mark) override {
    // The negation turns the flag into an index: 1 gives 0, the mark of u, and 0 gives 1, that of
    // v. Any other non-zero flag works like 1.
    return GetMark<HyxSurfacePeriodicity>(surface, !inU, mark);
  }
  void DoHyxQelPeriodicityManager_SetInfo(HyxCurve* curve, Mark& mark) override {
    SetMark<HyxCurvePeriodicity>(curve, 0, mark);
  }
  void DoHyxQelPeriodicityManager_SetInfo(HyxSurface* surface, unsigned char inU, Mark& mark) override {
    SetMark<HyxSurfacePeriodicity>(surface, !inU, mark);
  }

  // The engine of a stream, for each constructor of HyxQelStream.

  typedef HyxQelStreamQelImpl Engine;
  typedef HyxQelStreamType Type;
  typedef unsigned long long u64;
  // Each overload passes its arguments on to the matching constructor, with the owner last. The
  // new engine goes to the caller, and nothing here keeps it.
  Engine* DoCreateHyxQelStreamImpl(HyxQelStream* owner) override { return new Engine(owner); }
  Engine* DoCreateHyxQelStreamImpl(u64 size, Type type, unsigned char flag, HyxQelStream* owner) override {
    return new Engine(size, type, flag, owner);
  }
  Engine* DoCreateHyxQelStreamImpl(char* path, Type type, unsigned char flag, HyxQelStream* owner) override {
    return new Engine(path, type, flag, owner);
  }
  Engine* DoCreateHyxQelStreamImpl(void* bytes, u64 size, HyxQelStream* owner) override {
    return new Engine(bytes, size, owner);
  }
  Engine* DoCreateHyxQelStreamImpl(HyxStream& block, u64 size, HyxQelStream* owner) override {
    return new Engine(block, size, owner);
  }
  Engine* DoCreateHyxQelStreamImpl(HyxStream& block, Type type, unsigned char flag, HyxQelStream* owner) override {
    return new Engine(block, type, flag, owner);
  }
  Engine* DoCreateHyxQelStreamImpl(std::istream& input, HyxQelStream* owner) override {
    return new Engine(input, owner);
  }
  Engine* DoCreateHyxQelStreamImpl(std::ostream& output, u64 size, unsigned char flag, HyxQelStream* owner) override {
    return new Engine(output, size, flag, owner);
  }

  // Saving and loading.

  int DoIsIncrementalStreamActivated() override {
    constexpr int ordinary = 1, testing = 2;
    // While the mode is off, the answer is 0. When it is on, a TestOperatorMode of 0 gives 1, and
    // any other value gives 2, so a plain test for non-zero covers both.
    if (!_isIncremental) return 0;
    return HyxSettings::Get().TestOperatorMode == 0 ? ordinary : testing;
  }
  // Nothing here sets the flag back, so the mode stays on once it is set. It holds for these
  // services as a whole, not for one factory.
  void DoSetIncrementalStreamActivated() override { _isIncremental = true; }
  int DoIsIncrementalStreamTraceActivated() override { return HyxSettings::Get().ActiveIncrementalStreamTrace; }

  void DoDuplicate(HyxGeoFactory* factory, HyxGeoFactory*& copy) override { HyxQelModels::Duplicate(factory, copy); }
  void DoSave(const HyxGeoFactory* factory, const char* path, int all, int version) override {
    HyxQelModels::Save(factory, path, all, version);
  }
  void DoHyxSaveQelContainer(const HyxGeoFactory* factory, std::ostream& output, int version) override {
    HyxQelModels::Save(factory, output, version);
  }
  HRESULT DoHyxSaveQelContainer(const HyxGeoFactory* factory, HyxQelStream& stream) override {
    return HyxQelModels::Save(factory, stream);
  }
  void DoLoad(const char* path, HyxGeoFactory*& loaded, unsigned char isLight, int* status) override {
    HyxQelModels::Load(path, loaded, isLight, status);
  }
  HyxGeoFactory* DoHyxLoadQelContainer(std::istream& input, const HyxQelVersionDefinition** version) override {
    return HyxQelModels::Load(input, version);
  }
  HyxGeoFactory* DoQelLoadRootContainer(HyxQelStream& stream, const HyxQelVersionDefinition** version,
                                        unsigned char isLight) override {
    return HyxQelModels::Load(stream, version, isLight);
  }

  HRESULT DoQelIncrementalSaveContainer(const HyxGeoFactory* factory, HyxQelStream& stream, int version, int) override {
    return HyxQelModels::SaveIncrement(factory, stream, version);
  }
  HRESULT DoCheckIncrementalStream(const HyxGeoFactory* factory, HyxQelOperator* op) override {
    return HyxQelModels::CheckIncrements(factory, op);
  }
  // The list has to run from the oldest stream to the newest, as LoadIncrements gets it unchanged.
  // The flag at the end is ignored, unlike isLight in DoQelLoadRootContainer.
  HyxGeoFactory* DoQelIncrementalLoadRootContainer(HyxListPtrHyxQelStream& oldestFirst,
                                                   const HyxQelVersionDefinition** version, unsigned char) override {
    return HyxQelModels::LoadIncrements(oldestFirst, version);
  }

  // It is atomic because one services object serves all threads: one may switch the mode on while
  // another asks for it.
  std::atomic<bool> _isIncremental = false;
};

// This runs as the initializer of a static local variable. C++ makes other threads wait there
// until it ends, so two first calls at once don't make two services.
const HyxQelDebugImpl* StartServices() {
  // The unique_ptr frees the services if HyxQelRegisterTypes raises. Only after that does
  // release() give up ownership, so that the object outlives this function.
  auto services = std::make_unique<HyxQelDebugImpl>();
  HyxQelRegisterTypes();
  return services.release();
}

}

// HyxTalvex finds this function by its name. The first call registers the object types and makes the services, which
// install themselves in the facade and stay until the process ends. If memory runs out there, the next call starts
// anew.
extern "C" void HyxQelDebugImpl_INIT() {
  // The compiler must keep this pointer: it is the only one when other services were installed first.
  [[gnu::used]] static const HyxQelDebugImpl* const services = StartServices();
}
