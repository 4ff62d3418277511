// A load of a factory's record, and the choice of the way. A chain of saves has a way of its own.
#include "../Increments/HyxQelIncrementalLoad.h"
#include "HyxDebuggerHooks.h"
#include "HyxGuards.h"
#include "HyxQelContainer.h"
#include "HyxQelContents.h"
#include "HyxQelDebug.h"
#include "HyxQelErrorLog.h"
#include "HyxQelEvents.h"
#include "HyxQelFactories.h"
#include "HyxQelLoadAttempt.h"
#include "HyxQelLoads.h"
#include "HyxQelOpenRecord.h"
#include "HyxQelOutput.h"
#include "HyxQelRestToLoad.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelStreamVersion.h"
#include "HyxQelTransaction.h"
#include "HyxQelUnstreamByInjection.h"
#include "HyxQelVersionDefinition.h"
#include "HyxRootSharedDataQel.h"
#include "HyxSettings.h"
#include "HyxTalvexError.h"
#include "HyxWobMeasure.h"
#include "HyxechSetup.h"

using namespace HyxQelStreamVersion;

namespace {

using Error = HyxTalvexInternalError;
using Life = HyxQelEventImplicitFactoryLife;
using SharedData = HyxRootSharedDataQel;

// Tells whether the factory has never held anything.
bool IsNew(const SharedData& shared) {
  return shared._ObjectCount == 0 && shared._MaxTag == 0 && !(shared._Status & SharedData::Unstreamed) &&
         !shared._Container->HasBeenLoaded();
}

[[noreturn]] void Refuse(const char* reason) {
  HyxQelExplicitErrorLoad::SetLoadError(reason);
  Error::Raise({Error::UnknownObjectType, "GeoObIntLoadRefused"}, reason);
}

// Only an injection may run inside another load of the factory.
void CheckMayBegin(HyxQelUnserialize how, const SharedData& shared) {
  if (shared._IsBeingLoaded) Refuse("The factory is being loaded.");
  HyxQelLoads::CheckFits(how, shared);
}

// Whether the objects come beside others. A new factory takes chosen objects that way too.
bool IsAddition(const HyxQelStreamQelImpl& engine, HyxQelUnserialize how, const SharedData& shared) {
  const HyxQelPartialStream* const partial = engine.GetPartialStream();
  return !IsNew(shared) || (how == Injection && partial && partial->reached);
}

// A light load needs the tags of the light objects, and is a complementary one when the factory holds some already.
HyxQelUnserialize ChooseLoad(HyxQelUnserialize how, bool hasLightTags, const SharedData& shared) {
  if (how == Unset && hasLightTags) how = IsNew(shared) ? Partial : Complementary;
  if (how == Unset || (how == Partial && !hasLightTags)) return Full;
  return how == Partial && HyxWakeUpEnv::IsEnable("GM") ? Full : how;
}

// A list that holds the one value 0 asks for the factory. Any other is filled with the tags of the light objects.
void Fill(HyxRawCollHyxULONGPTR& list, const std::vector<unsigned>& lightTags, HyxGeoFactory* factory) {
  const bool wantsFactory = list.Size() == 1 && list[1] == 0;
  list.RemoveAll();
  if (wantsFactory) list.Append(reinterpret_cast<std::uintptr_t>(factory));
  else
    for (const unsigned tag : lightTags) list.Append(tag);
}

// What holds while a record or a chain is loaded.
struct OngoingLoad {
  explicit OngoingLoad(SharedData& shared) : loading(shared), unread(shared._UnreadLoads, shared._UnreadLoads + 1) {}

  const SharedData::Loading loading;
  const HyxScopedValue<int> unread;
  const HyxQelTransaction transaction{HyxQelTransaction::ContainerLoad};
  // An attribute whose data is a model loads it while its own data is read.
  const HyxScopedValue<HyxQelAttribute*> noAttribute{HyxMathStreamImpl::_CurrentAttribute, nullptr};
};

}

void HyxQelLoads::CheckFits(HyxQelUnserialize how, const SharedData& shared) {
  if (how == Unset) return;
  if (how == Complementary) {
    if (!shared._Container->HasBeenLoaded() || !(shared._Status & SharedData::PartlyLoaded))
      Refuse("The factory doesn't lack the rest of a model.");
  } else if (how == Injection || !IsNew(shared)) {
    Refuse("The factory is in use. A model needs a new one.");
  }
}

void HyxQelStreamQelImpl::Unserialize_QelGeom(HyxQelStream& stream, HyxQelUnserialize how, const SharedData* shared,
                                              unsigned char isLight, HyxRawCollHyxULONGPTR* tags) {
  HyxQelContainer& container = HyxRequired(HyxRequired(shared)._Container);
  HyxRequired(container.GetExplicitFactory());
  hyxvdnqel();
  if (how == Nothing) return;
  if (how == Incremental) {
    HyxListPtrHyxQelStream chain;
    chain.Append(&stream);
    return Unserialize_Incremental(chain, shared);
  }
  CheckMayBegin(how, *shared);

  const HyxWobMeasureNode measure(HyxWobMeasureDomain_GeoFactory, HyxWobMeasureOperation_GMLoad);
  const LoadOptions options{how, isLight || how == Partial, tags};
  const bool isFull = (how == Full || how == Unset) && !options.isLight;
  SharedData& target = *container.GetSharedData();
  if (isFull && HyxSettings::Get().QelDebugConvertToPoly) LoadConverted(stream, target, options);
  else LoadRecord(stream, target, options);
}

// The record is read twice: into a factory that goes again, and then for what the converted objects don't tell.
void HyxQelStreamQelImpl::LoadConverted(HyxQelStream& stream, SharedData& shared, const LoadOptions& options) {
  const u64 start = GetReadPosition();
  HyxGeoFactory* const exact = HyxQelDebug::HyxCreateQelContainer(shared._Unit);
  const HyxAtScopeEnd close([&] { HyxQelDebug::HyxCloseQelContainer(exact); });
  try {
    SharedData& read = HyxRequired(SharedData::GetSharedData(exact));
    LoadRecord(stream, read, {Full, /*isLight*/ false, /*tags*/ nullptr});
    SetReadPosition(start);
    LoadRecord(stream, shared, {Full, /*isLight*/ false, options.tags, &read});
  } catch (...) {
    HyxQelOutput::GetOut() << "HyxQelYboExactToPolyManager : Error During Unstream \n";
    throw;
  }
}

void HyxQelStreamQelImpl::Unserialize_Incremental(HyxListPtrHyxQelStream& oldestFirst, const SharedData* shared) {
  if (HyxSettings::Get().HyxIncrementalSilentError_Unstream) return;
  HyxQelContainer& container = HyxRequired(HyxRequired(shared)._Container);
  HyxRequired(container.GetExplicitFactory());
  CheckMayBegin(Incremental, *shared);

  const HyxWobMeasureNode measure(HyxWobMeasureDomain_GeoFactory, HyxWobMeasureOperation_GMLoad);
  const OngoingLoad ongoing(*container.GetSharedData());
  HyxQelIncrementalLoad load(oldestFirst, container, HyxQelContainer::GetFactoryLifeObserved());
  HyxQelLoadAttempt attempt(container);   // whoever hears of a failure may work there, so this one ends first
  load.Run();
  attempt.Succeed();
  load.TellOfSuccess();
}

void HyxQelStreamQelImpl::Unserialize_Injection(HyxQelStream& stream, HyxQelUnstreamByInjection* scope,
                                                const SharedData* shared, HyxRawCollHyxULONGPTR* tags, unsigned char) {
  HyxQelContainer& container = HyxRequired(HyxRequired(shared)._Container);
  HyxRequired(container.GetExplicitFactory());
  SharedData& target = *container.GetSharedData();
  const bool isAddition = IsAddition(*this, Injection, target);
  const HyxScopedValue noUtilities(_isGeomUtilActive, false);
  const HyxAtScopeEnd forgetMap([&] { SetDedicatedToUnstreamByInjection(nullptr); });
  const bool hasMap = target._LoadTagMap;
  LoadRecord(stream, target, {Injection, /*isLight*/ false, tags});
  if (!isAddition) target.SetInitialSelection(nullptr);   // these objects are not what the factory came with
  if (!hasMap) HyxRequired(scope).SetMapping(stream);
  container.SetOptimalLastModificationTime();
}

void HyxQelStreamQelImpl::LoadRecord(HyxQelStream& stream, SharedData& shared, const LoadOptions& options) {
  const HyxDumpComment comment(stream, "Unserialize_QelGeom");
  const OngoingLoad ongoing(shared);
  // Whoever hears of the end of a chain's load may read a message behind one of its saves, which is none of the chain.
  const HyxScopedValue noChain(_incrementalLocalData, decltype(_incrementalLocalData)());
  ReadRecord(stream, shared, options);
}

void HyxQelStreamQelImpl::ReadRecord(HyxQelStream& stream, SharedData& shared, const LoadOptions& options) {
  const bool isAddition = IsAddition(*this, options.how, shared);
  HyxQelLoadAttempt attempt(*shared._Container);
  HyxQelOpenRecord record(stream, *shared._Container, options.how);
  record.Open();
  if (isAddition) attempt.MixOrigins();
  Unserialize_Contents(stream, shared, options, record, attempt);
  record.Close(options.how == Injection && isAddition ? HeaderIsGivenUp : HeaderCloses);
  attempt.Succeed();
  // A listener may inject something while the rest is loaded, which still needs it.
  if (options.how != Injection && !(shared._Status & SharedData::PartlyLoaded)) shared._RestToLoad.reset();
  record.Measure(StepHasEnded);
}

void HyxQelStreamQelImpl::Unserialize_Contents(HyxQelStream& stream, SharedData& shared, const LoadOptions& options,
                                               const HyxQelOpenRecord& record, HyxQelLoadAttempt& attempt) {
  HyxQelContainer& container = *shared._Container;
  HyxGeoFactory* const factory = container.GetExplicitFactory();
  HyxIQelUnknown* const subscriber = HyxQelContainer::GetFactoryLifeObserved();
  const auto tell = [&](short phase) {
    if (subscriber) Life::UnStreaming(subscriber, factory, &stream, phase);
  };
  const int version = record.GetDefinition().GetVersionNumber();
  const HyxScopedValue utilities(_isGeomUtilActive, _isGeomUtilActive && version >= WithUtilitiesBuffer);
  HyxQelUnserialize how;
  {
    // Until something is injected, the factory holds a whole model, which may be saved.
    const bool isInjection = options.how == Injection;
    const HyxScopedValue unread(shared._UnreadLoads, shared._UnreadLoads - isInjection);
    tell(Life::Before);
  }
  try {
    CleanTemporary(&container, 1, /*keepTables*/ !options.isLight);
    HyxQelContents contents(stream, record);
    const HyxQelPartialStream* const partial = GetPartialStream();
    if (partial && !partial->announced.empty())
      HyxQelContents::CheckAnnounced(partial->announced, contents.roots.get());
    if (options.how == Injection) contents.lightTags.clear();
    if (options.tags) Fill(*options.tags, contents.lightTags, factory);
    if (SharedData::_HistoricalBinary && !shared._Historical) shared._HistoricalLightTags = contents.lightTags;
    ResetLoadMode();
    how = ChooseLoad(options.how, options.isLight && !contents.lightTags.empty(), shared);
    if (how != Injection) HyxQelLoads::CheckFits(how, shared);   // whoever has heard of it may have used the factory
    switch (how) {
      case Full:
        if (options.exact) HyxQelLoads::LoadConverted(contents, shared, *options.exact, subscriber);
        else HyxQelLoads::LoadAll(contents, shared, subscriber);
        break;
      case Partial: HyxQelLoads::LoadLight(contents, shared, subscriber, attempt); break;
      case Complementary: HyxQelLoads::LoadRest(contents, shared, subscriber, attempt); break;
      case Injection:
        if (IsAddition(*this, how, shared)) HyxQelLoads::Inject(contents, shared, subscriber);
        else HyxQelLoads::LoadAll(contents, shared, subscriber, /*keepsSizes*/ true);
        break;
      default: Error::Raise(Error::UnavailableMethod, "Unserialize_QelGeom", "HyxQelStreamQelImpl");
    }
  } catch (...) {
    // The stream may be used again.
    _geomUtil = {};
    Clear_AttributesManagement();
    ResetExceptionalRattrap();
    CleanTemporary(&container, 1, /*keepTables*/ 0);
    attempt.GiveUp();   // whoever hears of it may work there
    HyxIgnoringErrors([&] { tell(Life::During); });
    throw;
  }
  HyxQelFactories::Refresh(&container);
  if (how == Partial) KeepGeomUtilBuffer(&container);
  else FinalizeGeomUtilBuffer(&container);
}
