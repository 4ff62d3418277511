// Loads of a factory's record.
#include "../Records/HyxFactoryRecord.h"
#include "HyxDebuggerHooks.h"
#include "HyxGeoClean.h"
#include "HyxGuards.h"
#include "HyxQelContainer.h"
#include "HyxQelContentsReader.h"
#include "HyxQelEvents.h"
#include "HyxQelFactories.h"
#include "HyxQelTopo.h"
#include "HyxQelTransaction.h"
#include "HyxQelVersionDefinition.h"
#include "HyxRootSharedDataQel.h"
#include "HyxSettings.h"
#include "HyxTalvexError.h"
#include "HyxWobMeasure.h"
#include "HyxechSetup.h"

using namespace HyxFactoryRecord;

namespace {

typedef unsigned long long u64;
using Error = HyxTalvexInternalError;
using Life = HyxQelEventImplicitFactoryLife;
using SharedData = HyxRootSharedDataQel;

// Tells whether the factory has never held anything. A load that has failed leaves it in another state too.
bool IsNew(const SharedData& shared) {
  return shared._ObjectCount == 0 && shared._MaxTag == 0 && !(shared._Status & SharedData::Unstreamed) &&
         !shared._Container->HasBeenLoaded();
}

bool MayLoad(HyxQelUnserialize how, const SharedData& shared) {
  if (how == Unset || how == Incremental) return true;
  if (how == Complementary) return shared._Container->HasBeenLoaded() && (shared._Status & SharedData::PartlyLoaded);
  return IsNew(shared);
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

}

void HyxQelStreamQelImpl::Unserialize_QelGeom(HyxQelStream& stream, HyxQelUnserialize how, const SharedData* shared,
                                              unsigned char isLight, HyxRawCollHyxULONGPTR* tags) {
  HyxQelContainer& container = HyxRequired(HyxRequired(shared)._Container);
  HyxRequired(container.GetExplicitFactory());
  hyxvdnqel();
  if (how == Nothing) return;
  if (!MayLoad(how, *shared)) Error::Raise(Error::UnknownObjectType);
  if (HyxSettings::Get().QelDebugConvertToPoly) Error::Raise(Error::UnavailableMethod, "ConvertToPoly", "HyxQelStream");

  const HyxWobMeasureNode measure(HyxWobMeasureDomain_GeoFactory, HyxWobMeasureOperation_GMLoad);
  const HyxDumpComment comment(stream, "Unserialize_QelGeom");
  const HyxQelTransaction transaction(HyxQelTransaction::ContainerLoad);
  // An attribute whose data is a model loads it while its own data is read.
  const HyxScopedValue<HyxQelAttribute*> noAttribute(_CurrentAttribute, nullptr);
  const HyxAtScopeEnd restoreVersion([&, former = GetVersionNumber()] { SetVersionNumber(former); });
  ReadRecord(stream, how, *container.GetSharedData(), isLight, tags);
}

void HyxQelStreamQelImpl::ReadRecord(HyxQelStream& stream, HyxQelUnserialize how, SharedData& shared, bool isLight,
                                     HyxRawCollHyxULONGPTR* tags) {
  HyxGeoFactory* const factory = shared._Container->GetExplicitFactory();
  const u64 start = GetReadPosition();
  u64 end = 0;
  unsigned short level = 0;
  const HyxQelVersionDefinition* version = nullptr;
  const auto readHeader = [&](int closing) { ReadHeaderVersion(stream, closing, factory, end, level, version, start); };
  try {
    readHeader(/*closing*/ 0);
    if (!version) version = HyxQelVersionDefinition::QueryVersionDefinition(GetVersionNumber());
    const int number = HyxRequired(version).GetVersionNumber();
    if (IsCheckSumActive() && number >= withStamp) ReadStampAndMode();
    if (IsCheckSumActive() && number >= withChecksum) {
      Trace("Read : read CheckSum position : ", GetReadPosition(), " ");
      BufferCheckForRead(end, _checksum);
      Trace("read check sum = ", std::hex, std::uppercase, _checksum, std::dec, std::nouppercase, " ");
    }
    HyxIQelUnknown* const subscriber = HyxQelContainer::GetFactoryLifeObserved();
    Unserialize_Contents(stream, {how, isLight || how == Partial, shared, *version, GetReadPosition(), end, subscriber},
                         tags);
  } catch (...) {
    // The factory may be closed next, so the stream must forget it.
    if (end > 0) HyxIgnoringErrors([&] { readHeader(/*closing*/ 1); });
    throw;
  }
  readHeader(/*closing*/ 1);
}

// The stamp belongs to a library that doesn't exist.
void HyxQelStreamQelImpl::ReadStampAndMode() {
  Trace("Read : ReadDebugInfo position : ", GetReadPosition(), " ");
  unsigned char stamp[stampLength], mode;
  ReadUChar(stamp, stampLength, "DebugInfo");
  for (const unsigned byte : stamp) Trace("ReadDebugInfo = ", std::hex, byte, std::dec, " ");
  ReadUChar(mode, "AuthenticatedMode");
  SetAuthenticatedMode(mode);
}

void HyxQelStreamQelImpl::Unserialize_Contents(HyxQelStream& stream, const LoadRequest& request,
                                               HyxRawCollHyxULONGPTR* tags) {
  HyxQelContainer& container = *request.shared._Container;
  HyxGeoFactory* const factory = container.GetExplicitFactory();
  const auto tell = [&](short phase) {
    if (request.subscriber) Life::UnStreaming(request.subscriber, factory, &stream, phase);
  };
  const int version = request.version.GetVersionNumber();
  const HyxScopedValue utilities(_isGeomUtilActive, _isGeomUtilActive && version >= withUtilitiesBuffer);
  tell(Life::Before);
  try {
    CleanTemporary(&container, 1, /*keepTables*/ !request.isLight);
    const ContentsHead head = ReadContentsHead(stream, request.shared, version);
    if (tags) Fill(*tags, head.lightTags, factory);
    if (ChooseLoad(request.how, request.isLight && version >= withLightTags, request.shared) != Full)
      Error::Raise(Error::UnavailableMethod, "Unserialize_QelGeom", "HyxQelStreamQelImpl");
    Unserialize_ContentsFull(stream, request, head.objectCount);
  } catch (...) {
    // The objects that were read go with their factory, but the stream may be used again.
    _geomUtil = {};
    Clear_AttributesManagement();
    ResetExceptionalRattrap();
    CleanTemporary(&container, 1, /*keepTables*/ 0);
    HyxIgnoringErrors([&] { tell(Life::During); });
    throw;
  }
  HyxQelFactories::Refresh(&container);
  FinalizeGeomUtilBuffer(&container);
}

void HyxQelStreamQelImpl::Unserialize_ContentsFull(HyxQelStream& stream, const LoadRequest& request,
                                                   unsigned objectCount) {
  if (!IsNew(request.shared)) HyxQelnull();
  HyxQelContainer& container = *request.shared._Container;
  ContentsReader reader(stream, request);
  reader.Open(objectCount);
  reader.CreateObjects();
  reader.ReadForeignGeometry();
  reader.ReadContainer();
  reader.ReadObjects();
  reader.ReadAttributes();
  CleanTemporary(&container, 1, 0);
  reader.RestoreStates();
  reader.Correct();

  if (container.GetTopologyCount() > 0 && !reader.KeepsStates() && IsCleanAuthorized())
    HyxQelTopo::BetweenStreamAndMemory(&container, container.GetFirstInternal(), stream, HyxQelEvent_Open);
  if (HyxWobMeasure::_Monitored && HyxWobMeasure::_Monitored->UndoExtrapolations) Unserialize_UnExtrapolate(&container);
  HyxGeoBehavior behavior;
  if (HyxGeoClean::IsActivedAt(HyxQelEvent_Open, behavior)) Unserialize_HyxGeoClean(&container, behavior);
  if (HyxSettings::Get().HyxQelBigScaleRattrap) Unserialize_BigScaleRattrap(&container, &request.shared);

  reader.Conclude();
  reader.Freeze();
  hyxvdnqel();
}
