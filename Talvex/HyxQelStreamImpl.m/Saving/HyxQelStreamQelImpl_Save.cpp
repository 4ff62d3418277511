// Saves of a whole factory, and of chosen objects.
#include "../Records/HyxFactoryRecord.h"
#include "HyxGuards.h"
#include "HyxQelContainer.h"
#include "HyxQelErrorLog.h"
#include "HyxQelEvents.h"
#include "HyxQelSession.h"
#include "HyxQelStreamList.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelStreamVersion.h"
#include "HyxQelTare.h"
#include "HyxQelTransaction.h"
#include "HyxQelVersionDefinition.h"
#include "HyxRootSharedDataQel.h"
#include "HyxWobMeasure.h"

using namespace HyxFactoryRecord;

namespace {

typedef unsigned long long u64;
using Version = HyxQelVersionDefinition;

constexpr int noVersion = HyxRootSharedDataQel::NotSet;

constexpr int withStreamLists = 1668, withClonableAttributes = 1686;

// Answers the container that holds the factory's objects. A factory that is null or closed is fatal.
HyxQelContainer& ContainerOf(const HyxRootSharedDataQel* shared) {
  HyxQelContainer& container = HyxRequired(HyxRequired(shared)._Container);
  if (container.IsRemoved()) HyxQelnull();
  return container;
}

// A factory that has never had a clonable attribute doesn't need the version that brought them.
int LeastVersion(int version, const HyxRootSharedDataQel& shared) {
  const bool needsIt = shared._Status & HyxRootSharedDataQel::HasClonableAttributes;
  return version == withClonableAttributes && !needsIt ? withRoots : version;
}

template <class Attribute> void Release(HyxQelContainer& container) {
  if (HyxQelAttribute* const attribute = container.GetAttribute(Attribute::GetId()))
    container.ReleaseAttribute(attribute);
}

void RenewTare(HyxQelContainer& container) {
  if (HyxVd_MEMORY::_HyxQelTare == 0) Release<HyxQelTare>(container);
  else if (HyxVd_MEMORY::_HyxQelTare > 0 && !container.GetAttribute(HyxQelTare::GetId()))
    container.PutAttribute(new HyxQelTare);
}

// While only streamed objects count, the list that a load has left stays on the container.
bool KeepsStreamList() { return HyxQelTransaction::TrueSearch(HyxQelTransaction::StreamedObjectsOnly); }
void DropStreamList(HyxQelContainer& container) {
  if (!KeepsStreamList()) Release<HyxQelStreamList>(container);
}

}

void HyxQelStreamQelImpl::Serialize_QelGeom(HyxQelStream& stream, int version, const HyxRootSharedDataQel* shared,
                                            const HyxQelStreamControl* control) {
  HyxQelContainer& container = ContainerOf(shared);
  DropStreamList(container);
  Serialize_Factory(stream, container, version, control, {SerializePersistent});
}

void HyxQelStreamQelImpl::Serialize_AllContents(HyxQelStream& stream, const HyxRootSharedDataQel* shared, int version,
                                                const HyxQelStreamControl* control) {
  HyxQelContainer& container = ContainerOf(shared);
  DropStreamList(container);
  if (version == noVersion) version = HyxRequired(Version::GetCurrent()).GetVersionNumber();
  Serialize_Factory(stream, container, LeastVersion(version, *shared), control, {SerializeAll});
}

void HyxQelStreamQelImpl::Serialize_Federators(HyxQelStream& stream, const HyxListPtrHyxIQelObject& objects,
                                               int version, const HyxListPtrHyxIQelObject* light,
                                               unsigned char isPartialAlready, const HyxQelStreamControl* control) {
  const HyxRootSharedDataQel* shared = nullptr;
  for (const HyxIQelObject* object : objects) {
    const HyxRootSharedDataQel* const holder = HyxRequired(HyxQelObject::GetImpl(object)).GetSharedData();
    if (!holder || (shared && holder != shared)) HyxQelnull();
    shared = holder;
  }
  HyxQelContainer& container = ContainerOf(shared);
  version = LeastVersion(version, *shared);
  DropStreamList(container);
  if (isPartialAlready) {
    if (!GetPartialStream()) HyxQelnull();
    return Serialize_Factory(stream, container, version, control, {SerializeFederators, &objects, light});
  }

  SetPartialStream(&objects, nullptr, /*strict*/ 0);
  const HyxAtScopeEnd end([&] {
    HyxIgnoringErrors([&] { DropStreamList(container); });
    ResetPartialStream();
  });
  if (version >= withStreamLists && !KeepsStreamList()) container.PutAttribute(new HyxQelStreamList(objects));
  Serialize_Factory(stream, container, version, control, {SerializeFederators, &objects, light});
}

void HyxQelStreamQelImpl::Serialize_Factory(HyxQelStream& stream, HyxQelContainer& container, int version,
                                            const HyxQelStreamControl* control, const SaveRequest& request) {
  if (version == noVersion) HyxQelnull();
  HyxQelStreamControl single;
  if (IsSingleStreamControl(&single)) version = single.version;
  const Version& target = HyxRequired(Version::QueryVersionDefinition(version));
  HyxGeoFactory& factory = HyxRequired(container.GetExplicitFactory());

  const HyxWobMeasureNode measure(HyxWobMeasureDomain_GeoFactory, HyxWobMeasureOperation_GMSave);
  HyxIQelUnknown* subscriber = nullptr;
  const auto tell = [&](HyxQelSavePhase phase) { Serialize_Debug(stream, phase, &container, subscriber); };
  bool isOpen = false;
  u64 position;
  unsigned short level;
  const auto writeHeader = [&](int closing) {
    WriteHeaderVersion(stream, closing, &factory, position, level, version, control);
  };
  try {
    tell(SaveBegins);
    writeHeader(/*closing*/ 0);
    isOpen = true;
    Serialize_Contents(stream, container, target, subscriber, request);
    isOpen = false;
    writeHeader(/*closing*/ 1);   // stores the record
  } catch (...) {
    Discard();   // or closing the header would put half a record in the place of a good file
    if (isOpen) HyxIgnoringErrors([&] { writeHeader(/*closing*/ 1); });
    HyxIgnoringErrors([&] { tell(SaveHasFailed); });
    throw;
  }
  tell(SaveHasEnded);
}

void HyxQelStreamQelImpl::Serialize_Contents(HyxQelStream& stream, HyxQelContainer& container, const Version& target,
                                             HyxIQelUnknown* subscriber, const SaveRequest& request) {
  const int version = target.GetVersionNumber();
  if (request.mode != SerializeFederators) RenewTare(container);
  const HyxAtScopeEnd end([&, formerVersion = GetVersionNumber()] {
    SetVersionNumber(formerVersion);
    SetDedicatedToBackwardCompatibility(0);
    StreamAttributesInit();
    _geomUtil = {};
    HyxIgnoringErrors([&] { CleanTemporary(&container, 0, 0); });
  });
  SetVersionNumber(version);
  SetDedicatedToBackwardCompatibility(version < HyxQelStreamVersionOfHyxPartSaved());

  if (IsCleanAuthorized()) Serialize_Tass(stream, container);
  StreamAttributesInit();
  ResetNumberOfObjects();
  const bool allFit = Serialize_ComputeDependancies(stream, container, request);
  Serialize_HyxBack(stream, container, version, allFit);
  CleanTemporary(&container, 0, 0);
  Serialize_TrueContents(stream, container, target, request.mode, subscriber);
}

void HyxQelStreamQelImpl::Serialize_TrueContents(HyxQelStream& stream, HyxQelContainer& container,
                                                 const Version& target, HyxQelSerializeSelect mode,
                                                 HyxIQelUnknown* subscriber) {
  HyxRootSharedDataQel& shared = HyxRequired(container.GetSharedData());
  const int version = target.GetVersionNumber();
  const bool hasStamp = IsCheckSumActive() && version >= withStamp;
  const bool hasChecksum = IsCheckSumActive() && version >= withChecksum;
  const HyxScopedValue utilities(_isGeomUtilActive, _isGeomUtilActive && version >= withUtilitiesBuffer);

  // The stamp belongs to a library that doesn't exist, and stays 0. Behind it comes the authenticated mode.
  const u64 stampPosition = GetLength();
  const u64 modePosition = stampPosition + stampLength;
  if (hasStamp) {
    OpenWriteInsertDataAt(stampPosition, stampLength);
    OpenWriteInsertDataAt(modePosition, 1);
    Trace("Write : PersistencyDebugInfo position : ", stampPosition, " ");
  }
  u64 checksumPosition;
  if (hasChecksum) OpenBufferCheckForWrite(checksumPosition);

  WriteNumberAndRoots(shared, version, mode);
  if (version >= withLightTags) {
    WriteULong(static_cast<unsigned>(_lightTags.size()), "LightModeObjectNumber");
    WriteULong(_lightTags.data(), static_cast<int>(_lightTags.size()), "LightModeObjectTags");
  }
  if (version >= withPolyObjects && !IsMProcContext()) Serialize_PolyObjects(stream, version);

  auto* const factory = static_cast<HyxGeoFactory*>(container.GetInterface());
  const auto tell = [&](short phase) {
    if (subscriber) HyxQelEventImplicitFactoryLife::Streaming(subscriber, factory, &stream, phase);
  };
  try {
    WriteContainer(stream, container, target);
    tell(HyxQelEventImplicitFactoryLife::After);
  } catch (...) {
    HyxIgnoringErrors([&] { tell(HyxQelEventImplicitFactoryLife::During); });
    throw;
  }

  InitializeGeomUtilBuffer(&container);   // changes bytes that the checksum covers
  if (hasChecksum) {
    CloseBufferCheckForWrite(checksumPosition, _checksum);
    Trace("Write : CheckSum position = ", checksumPosition, " ");
    Trace("Write : CheckSum = ", std::hex, std::uppercase, _checksum, std::dec, std::nouppercase, " ");
  }
  if (hasStamp) {
    const unsigned char written = WrittenMode(GetAuthenticatedMode(), shared._CreationVersion);
    CloseWriteInsertDataAt(modePosition, 1, &written);
    for (unsigned i = 0; i < stampLength; ++i) Trace("DebugInfo = 0 ");
  }
}

// A set of roots is handed over to the factory, which compares the model with it later.
void HyxQelStreamQelImpl::WriteNumberAndRoots(HyxRootSharedDataQel& shared, int version, HyxQelSerializeSelect mode) {
  if (version < withRoots) return WriteULong(GetExpectedNumberOfObjects(), "ObjectNumber");
  u64 position;
  unsigned short level;
  OpenWriteStreamHeader(position, level);
  WriteULong(GetExpectedNumberOfObjects(), "ObjectNumber");
  const bool writesRoots = _roots && mode != SerializePersistent;
  WriteUChar(writesRoots, "PersistencyRootsFlags");
  if (writesRoots) {
    u64 rootsPosition;
    unsigned short rootsLevel;
    OpenWriteStreamHeader(rootsPosition, rootsLevel);
    for (int i = 0; i < _roots->Size(); ++i) {
      const HyxOGMCoreHead& root = _roots->Get(i)->Head;
      if (root.Identifier == 0) HyxQelnull();
      WriteULong(root.Identifier);
      WriteShort(static_cast<short>(root.Type));
    }
    WriteULong(0u);
    CloseWriteStreamHeader(rootsPosition, rootsLevel);
  }
  CloseWriteStreamHeader(position, level);

  if (_roots) {
    ++shared._PersistencyStamp;
    HyxOGMCoreKept<HyxOGMCoreSet>(std::exchange(shared._LastSaveSelection, _roots.release()));
  }
  if (shared._InitialSelection || !shared._LastSaveSelection) return;
  shared._InitialSelection = std::exchange(shared._LastSaveSelection, nullptr);
  if (shared._LastChangeSetState == 0) shared._LastChangeSetState = HyxQelSession::InitSave;
}

void HyxQelStreamQelImpl::WriteContainer(HyxQelStream& stream, HyxQelContainer& container, const Version& target) {
  HyxRootSharedDataQel& shared = *container.GetSharedData();
  const int version = target.GetVersionNumber();
  const short type = container.GetType();
  HyxIQelUnknown* const sizeSubscriber = container.isSubscribedOn(HyxQelEvent_StreamSize);

  WriteHeaderUserAttrRef();
  HyxQelHeaderObjectStream header;
  u64 headerPosition;
  WriteHeadAndLinks(header, type, &container, headerPosition);
  WriteSelectedObjects(stream, container, target, sizeSubscriber);
  const u64 dataStart = GetLength();
  CloseWriteHeaderContainer(headerPosition);

  Version::StreamFct write = nullptr;
  if (!target.IsCurrent()) target.GetStreaming(type, write);
  if (write) write(container, stream);
  else container.Stream(stream);
  CloseWriteHeaderDataContainer(headerPosition);
  if (sizeSubscriber)
    HyxQelEventStreamSizeObject::StreamSize(sizeSubscriber, type, &container, GetLength() - dataStart, 0);

  if (version < withAttributesFirst) Serialize_SpecificAttributes(stream, &shared, &container, version, sizeSubscriber);
  Serialize_QelAttributes(stream, &shared, &container, version, sizeSubscriber);
  if (version >= withAttributesFirst)
    Serialize_SpecificAttributes(stream, &shared, &container, version, sizeSubscriber);
  shared._LastStreamSize = GetLength();
}

void HyxQelStreamQelImpl::WriteSelectedObjects(HyxQelStream& stream, HyxQelContainer& container, const Version& target,
                                               HyxIQelUnknown* sizeSubscriber) {
  container._streamedKnotVectors.reset();   // those of an earlier stream
  SetWrittenVersion(&target);
  SetStreamSizeSubscriber(sizeSubscriber);
  PrepareToObjectStreaming();
  const HyxAtScopeEnd end([&] {
    SetWrittenVersion(nullptr);
    SetStreamSizeSubscriber(nullptr);
    ResetToRawBehaviour();
  });
  if (const HyxQelPartialStream* const partial = GetPartialStream()) {
    for (const HyxIQelObject* object : *partial) Serialize_Object(stream, object->IsQelKb());
    return;
  }
  for (HyxQelObject* object : container.Objects()) {
    if (object->IsRemoved()) HyxQelnull();
    if (object->IsOfCurrentTransaction(nullptr)) Serialize_Object(stream, object);
  }
}
