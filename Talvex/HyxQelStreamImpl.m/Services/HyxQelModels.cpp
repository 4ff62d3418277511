/*
 * Saves, loads, duplicates and checks whole models by driving the engine of a stream. Before a
 * save the factory must be open and completely loaded, and explicit objects are kept if wanted;
 * then its shared data goes to the engine. Loads end in LoadNewFactory, which hands out the new
 * factory only if reading succeeded, so that a caller gets a loaded model or null. Duplicate joins
 * both directions through a stream in memory.
 */
#include "HyxQelModels.h"
#include "../Saving/HyxQelSaveAttempt.h"
#include "HyxListOfHyxQelStreams.h"
#include "HyxNewFactory.h"
#include "HyxQelCallerChecks.h"
#include "HyxQelDebug.h"
#include "HyxQelErrorLog.h"
#include "HyxQelIncrementalStreamGlobalData.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelStreamVersion.h"
#include "HyxQelVersionDefinition.h"
#include "HyxRootSharedDataQel.h"
#include "HyxTalvexError.h"
#include <optional>

using namespace HyxQelCallerChecks;

namespace {

constexpr int currentVersion = HyxQelDebug::DefaultVersion;

HyxQelStreamControl ControlFor(int version) {
  HyxQelStreamControl control;
  // The current version is replaced by the number that NQel saves carry, while other versions go
  // through unchanged. Callers pass on control.version, not their own argument, so that the engine
  // and the control agree.
  control.InitControlFlag(version == currentVersion ? HyxQelStreamVersionOfNQelSaved() : version,
                          HyxQelStreamControl::LoselessCompression_Maximal);
  return control;
}

// Refuses a closed factory, and a partly loaded one: over its own file, its save would destroy the rest.
HyxRootContainerQel& WholeContentsOf(const HyxGeoFactory* factory, const char* method) {
  HyxRootContainerQel& contents = ContentsOf(factory);
  if (!contents.GetDefinition()) HyxFatalError::Stop("HyxQelnull: the factory is closed, and has nothing left to save");
  if (contents.GetDefinition()->_Status & HyxRootSharedDataQel::PartlyLoaded)
    HyxTalvexInternalError::Raise(HyxTalvexInternalError::PartlyLoaded, method);
  return contents;
}

// Answers what is to be saved into the stream. With `all`, that is also what is not persistent yet, but explicit.
HyxRootContainerQel& PrepareSave(HyxQelStream& stream, const HyxGeoFactory* factory, const char* method, bool all) {
  const HyxQelSaveAttempt attempt(stream.GetEngine());
  HyxRootContainerQel& contents = WholeContentsOf(factory, method);
  if (all) HyxQelStreamQelImpl::KeepExplicitObjects(contents);
  return contents;
}

// The answer of a save for a null factory.
HRESULT FailWithoutFactory(HyxQelStream& stream) {
  stream.GetImpl()->StoreOnlyWithModel();
  return E_FAIL;
}

void SaveTo(HyxQelStream& stream, const HyxGeoFactory* factory, int version, bool all = true) {
  HyxRootContainerQel& contents = PrepareSave(stream, factory, "Save", all);
  const HyxQelStreamControl control = ControlFor(version);
  stream.GetEngine().Serialize_QelGeom(stream, control.version, contents.GetDefinition(), &control);
}

constexpr double usualUnit = 0.001;

// Calls load(shared data) for a new factory, and answers null if that fails.
template <class Load> HyxGeoFactory* LoadNewFactory(double unit, Load load) {
  // The new factory stays with this local object until Keep releases it. After a failed load Keep
  // isn't called, so nobody receives a half-filled factory.
  HyxNewFactory factory(unit);
  const bool isLoaded = HyxQelExplicitErrorLoad::Succeeds([&] { load(ContentsOf(factory.Get()).GetDefinition()); });
  return isLoaded ? factory.Keep() : nullptr;
}

void TellVersion(HyxGeoFactory* factory, const HyxQelVersionDefinition** version) {
  // A caller that doesn't want the version passes null. The version is asked of the factory
  // itself, so this has to run after the load.
  if (!version) return;
  *version =
      factory ? HyxQelVersionDefinition::QueryVersionDefinition(HyxQelDebug::GetLastStreamVersion(factory)) : nullptr;
}

// `open` makes the stream.
template <class Open>
HyxGeoFactory* LoadFrom(Open open, const HyxQelVersionDefinition** version, unsigned char isLight) {
  // The stream is made inside the guarded call, so that an error while opening gives null just as
  // an error while loading does. The optional keeps the stream alive for the load that follows.
  std::optional<HyxQelStream> stream;
  const bool isOpen = HyxQelExplicitErrorLoad::Succeeds([&] { open(stream); });
  return isOpen ? HyxQelModels::Load(*stream, version, isLight) : nullptr;
}

}

void HyxQelModels::Duplicate(HyxGeoFactory* factory, HyxGeoFactory*& copy) {
  // Cleared first, so that the caller finds null if one of the next steps raises an error.
  copy = nullptr;
  HyxRootContainerQel& contents = WholeContentsOf(factory, "Duplicate");
  // The suffix selects the constructor with a size. A plain 0 would convert to a path pointer just
  // as well, and the call would be ambiguous.
  HyxQelStream stream(0ull, HyxQelStreamMemory);
  HyxQelStreamQelImpl& engine = stream.GetEngine();
  engine.SetCleanAuthorization(0);   // or it would purge the source
  const HyxQelStreamControl control = ControlFor(currentVersion);
  engine.Serialize_AllContents(stream, contents.GetDefinition(), control.version, &control);
  // The copy takes the unit of its source, not usualUnit. The engine that wrote the contents also
  // reads them back, so it has to stay alive until here.
  copy = LoadNewFactory(contents.GetUnit(),
                        [&](const HyxRootSharedDataQel* shared) { engine.Unserialize_QelGeom(stream, Full, shared); });
}

void HyxQelModels::Save(const HyxGeoFactory* factory, const char* path, int all, int version) {
  HyxQelStream stream(path, HyxQelStreamWrite);
  // Any value of all other than 0 counts as true; with 0, KeepExplicitObjects isn't called.
  SaveTo(stream, factory, version, all);
}

void HyxQelModels::Save(const HyxGeoFactory* factory, std::ostream& output, int version) {
  HyxQelStream stream(output, 0);
  SaveTo(stream, factory, version);
}

HRESULT HyxQelModels::Save(const HyxGeoFactory* factory, HyxQelStream& stream) {
  if (!factory) return FailWithoutFactory(stream);
  SaveTo(stream, factory, currentVersion);
  return S_OK;
}

HRESULT HyxQelModels::SaveIncrement(const HyxGeoFactory* factory, HyxQelStream& stream, int version) {
  if (!factory) return FailWithoutFactory(stream);
  HyxRootContainerQel& contents = PrepareSave(stream, factory, "QelIncrementalSaveContainer", /*all*/ true);
  const HyxRootSharedDataQel* const shared = contents.GetDefinition();
  // A factory without incremental data, or with data that has never been part of an incremental
  // save, starts a new series. Later calls add to it, with isFirst false.
  const bool isFirst = !shared->_IncrementalData || !shared->_IncrementalData->HasBeenSavedIncrementally();
  stream.GetEngine().Serialize_Incremental(stream, shared, version, isFirst);
  return S_OK;
}

HRESULT HyxQelModels::CheckIncrements(const HyxGeoFactory* factory, HyxQelOperator* op) {
  if (!factory) return E_FAIL;
  HyxRootContainerQel& contents = WholeContentsOf(factory, "CheckIncrementalStream");
  // SaveIncrement does the same before it writes, so the check sees the contents that such a save
  // would see.
  HyxQelStreamQelImpl::KeepExplicitObjects(contents);
  return contents.CheckIncrementalStream(currentVersion, op) ? S_OK : E_FAIL;
}

void HyxQelModels::Load(const char* path, HyxGeoFactory*& loaded, unsigned char isLight, int* status) {
  loaded = LoadFrom([&](auto& stream) { stream.emplace(path, HyxQelStreamRead); }, nullptr, isLight);
  // The status is 1 for a failure and 0 for a success, and may be null if the caller only looks at
  // the factory.
  if (status) *status = !loaded;
}

HyxGeoFactory* HyxQelModels::Load(std::istream& input, const HyxQelVersionDefinition** version) {
  const auto open = [&](auto& stream) {
    // The stream starts with size 0 and gets its content from the record added next. Passed
    // through emplace, the 0 is an int and no longer a null pointer constant, so it can't select
    // the constructor with a path.
    stream.emplace(0, HyxQelStreamRead);
    stream->GetEngine().AddRecord(input);
  };
  return LoadFrom(open, version, /*isLight*/ 0);
}

HyxGeoFactory* HyxQelModels::Load(HyxQelStream& stream, const HyxQelVersionDefinition** version,
                                  unsigned char isLight) {
  HyxGeoFactory* const factory = LoadNewFactory(usualUnit, [&](const HyxRootSharedDataQel* shared) {
    stream.GetEngine().Unserialize_QelGeom(stream, Unset, shared, isLight);
  });
  TellVersion(factory, version);
  return factory;
}

HyxGeoFactory* HyxQelModels::LoadIncrements(HyxListPtrHyxQelStream& oldestFirst,
                                            const HyxQelVersionDefinition** version) {
  HyxGeoFactory* const factory = LoadNewFactory(usualUnit, [&](const HyxRootSharedDataQel* shared) {
    // An empty list has no newest save to read with. The message is set before the failure, and
    // since both happen inside the guarded call, the caller gets null.
    if (oldestFirst.Size() == 0) {
      HyxQelExplicitErrorLoad::SetLoadError("The list of saves is empty.");
      HyxQelnull();
    }
    // The list counts from 1: with three saves, oldestFirst[3] is the newest. Its engine gets the
    // whole list, so the order of the saves matters.
    HyxQelStream* const newest = oldestFirst[oldestFirst.Size()];
    HyxRequired(newest).GetEngine().Unserialize_Incremental(oldestFirst, shared);
  });
  TellVersion(factory, version);
  return factory;
}
