/*
 * Runs one save from the first check to the last notice. The header is opened, the objects are
 * chosen and tested against the target version, and then come the number of objects, the roots,
 * the light tags and the container with its objects and attributes. Numbers that are known only
 * later get a place first and are filled in before the checksum is closed. Closing the header
 * stores the record, and only then does the chain count as saved. An error before that discards
 * the record, undoes the chain's changes and goes on to the caller.
 */
#include "HyxQelContentsWriter.h"
#include "../Loading/HyxQelRestToLoad.h"
#include "../Records/HyxFactoryRecord.h"
#include "HyxGeoClean.h"
#include "HyxGeoObInErrorDataQel.h"
#include "HyxGuards.h"
#include "HyxListOfHyxIQelUnknowns.h"
#include "HyxQelContainer.h"
#include "HyxQelErrorLog.h"
#include "HyxQelEvents.h"
#include "HyxQelName.h"
#include "HyxQelOutput.h"
#include "HyxQelSaveAttempt.h"
#include "HyxQelStreamDebug.h"
#include "HyxQelStreamVersion.h"
#include "HyxQelTare.h"
#include "HyxQelTopo.h"
#include "HyxQelTransaction.h"
#include "HyxQelValidObject.h"
#include "HyxQelVersionDefinition.h"
#include "HyxRootSharedDataQel.h"
#include "HyxWobMeasure.h"

using namespace HyxFactoryRecord;
using namespace HyxQelStreamVersion;

namespace {

typedef unsigned long long u64;

const HyxQelVersionDefinition& TargetOf(const HyxQelStreamQelImpl& engine, int version) {
  if (version == NotSet) HyxQelnull();
  HyxQelStreamControl single;
  if (engine.IsSingleStreamControl(&single)) version = single.version;
  return HyxRequired(HyxQelVersionDefinition::QueryVersionDefinition(version));
}

// A setting of 0 takes the attribute off, and one above 0 adds it only where it is missing, so
// repeated saves don't pile up attributes.
void RenewTare(HyxQelContainer& container) {
  HyxQelAttribute* const tare = container.GetAttribute(HyxQelTare::GetId());
  if (HyxVd_MEMORY::_HyxQelTare == 0 && tare) container.ReleaseAttribute(tare);
  if (HyxVd_MEMORY::_HyxQelTare > 0 && !tare) container.PutAttribute(new HyxQelTare);
}

HyxUnicodeString NamesOf(const HyxListPtrHyxIQelUnknown& objects) {
  std::string names;
  for (const HyxIQelUnknown* object : objects) {
    HyxUnicodeString name;
    HyxQelName(object, name);
    names += name.CastToCharPtr();
    names += " ";
  }
  return names.c_str();
}

// Notes the object for those who follow refused saves. It is its own cause.
void NoteRefusal(HyxIQelUnknown* unfit) {
  const HyxQelObject* const implementation = HyxQelObject::GetImpl(unfit);
  if (!implementation || implementation->IsContainer()) return;
  auto* object = static_cast<HyxIQelObject*>(unfit);
  HyxQelStreamDebug::AddIncompatibleObject(object, object);
}

HyxUnicodeString NameOf(int version) { return std::to_string(version).c_str(); }

}

// The order of the members in the class matters: _target needs _engine, and _version takes its
// number from _target, because a single control may have replaced the version passed in.
HyxQelContentsWriter::HyxQelContentsWriter(HyxQelStream& stream, HyxQelContainer& container, int version,
                                           const HyxQelStreamControl* control, const Request& request)
    : _stream(stream), _engine(stream.GetEngine()), _container(container),
      _shared(HyxRequired(container.GetSharedData())), _open(_shared),
      _factory(HyxRequired(container.GetExplicitFactory())), _target(TargetOf(_engine, version)),
      _version(_target.GetVersionNumber()), _control(control), _request(request) {}

void HyxQelContentsWriter::Serialize_Factory() {
  const HyxQelSaveAttempt attempt(_engine);
  CheckLosesNothing();
  const HyxWobMeasureNode measure(HyxWobMeasureDomain_GeoFactory, HyxWobMeasureOperation_GMSave);
  // Is read before the flag is narrowed below, so an increment is announced as WritePack when the
  // engine authorizes cleaning, though it cleans nothing.
  const HyxQelWrite mode = NameOfMode();
  const bool mayClean = _engine.IsCleanAuthorized() && _request.mode != SerializeModified;
  const HyxScopedValue<unsigned char> clean(_engine._isCleanAuthorized, mayClean);
  const auto tell = [&](HyxQelStep step) {
    _engine.Serialize_Debug(_stream, step, &_container, &_target, mode, _subscriber);
  };
  bool isOpen = false;
  u64 position;
  unsigned short level;
  const auto writeHeader = [&](HyxQelHeaderStep step) {
    _engine.WriteHeaderVersion(_stream, step, &_factory, position, level, _version, _control);
  };
  try {
    if (!_request.isAside) HyxGeoClean::RunAt(HyxQelEvent_Save, &_factory);
    tell(StepBegins);
    PrepareFactory();
    if (_request.mode == SerializeModified) _engine.WriteIncrementalHeader(_stream, &_shared);
    writeHeader(HeaderOpens);
    isOpen = true;
    Serialize_Contents();
    // Is cleared before the closing, so that an error raised in there doesn't make the handler
    // close the header a second time.
    isOpen = false;
    writeHeader(HeaderCloses);   // stores the record, unless it stands in another one
    if (_request.closeRecord) _request.closeRecord();
    tell(StepHasEnded);
  } catch (...) {
    _engine.Discard();   // or closing the header would put half a record in the place of a good file
    // Errors of the clean-up are swallowed here and below, so that the caller gets the one that
    // ended the save.
    if (isOpen) HyxIgnoringErrors([&] { writeHeader(HeaderCloses); });
    HyxIgnoringErrors([&] { tell(StepHasFailed); });
    _chain.reset();   // whoever hears of it may work there
    TellOfEnd(HyxQelEventImplicitFactoryLife::During);
    throw;
  }
  // Comes before the subscriber is told, since a save that he begins must find the chain as this
  // one leaves it.
  if (_chain) _chain->Succeed(_checksum);
  TellOfEnd(HyxQelEventImplicitFactoryLife::After);
}

void HyxQelContentsWriter::CheckLosesNothing() const {
  const bool isPartlyLoaded = _shared._Status & HyxRootSharedDataQel::PartlyLoaded;
  const HyxQelRestToLoad* const rest = _shared._RestToLoad.get();
  // The rest is recognised by the checksum of its record, so a partly loaded factory can still be
  // saved to another place. Unread loads forbid the save wherever it goes.
  const bool destroysRest = isPartlyLoaded && rest && _engine.WouldDestroyRecord(rest->record.checksum);
  if (_shared._UnreadLoads > 0 || destroysRest)
    HyxTalvexInternalError::Raise(HyxTalvexInternalError::PartlyLoaded, "Save");
}

// The phase carries the outcome: During after a failure, After once the record is stored.
void HyxQelContentsWriter::TellOfEnd(short phase) {
  if (!_subscriber) return;
  // Somebody may store a message behind a save of a chain, and that must not count as the next save.
  const HyxScopedValue noChain(_engine._isIncremental, false);
  HyxIgnoringErrors([&] { HyxQelEventImplicitFactoryLife::Streaming(_subscriber, &_factory, &_stream, phase); });
}

HyxQelWrite HyxQelContentsWriter::NameOfMode() const {
  switch (_request.mode) {
    case SerializePersistent: return WritePersistent;
    case SerializeFederators: return WritePartial;
    default: return _engine.IsCleanAuthorized() ? WritePack : WriteAll;
  }
}

// A save of given objects leaves the tare as it is. One that is aside doesn't touch the datums,
// which SelectDatums would make persistent or remove.
void HyxQelContentsWriter::PrepareFactory() {
  if (_request.mode != SerializeFederators) RenewTare(_container);
  if (!_request.isAside) SelectDatums();
}

void HyxQelContentsWriter::Serialize_Contents() {
  // The former version is caught here, before the new one is set, and comes back on every way out.
  // The other settings go to their neutral state, not to what they were before.
  const HyxAtScopeEnd end([&, formerVersion = _engine.GetVersionNumber()] {
    _engine.SetVersionNumber(formerVersion);
    _engine.SetDedicatedToBackwardCompatibility(0);
    _engine.StreamAttributesInit();
    _engine._geomUtil = {};
    HyxIgnoringErrors([&] { _engine.CleanTemporary(&_container, 0, 0); });
  });
  _engine.SetVersionNumber(_version);
  _engine.SetDedicatedToBackwardCompatibility(_version < HyxQelStreamVersionOfHyxPartSaved());

  // Must come before the choice: the list holds plain pointers, and what the cleaning removes must
  // not stand in it.
  if (_engine.IsCleanAuthorized()) Serialize_Tass();
  _engine.StreamAttributesInit();
  _engine.ResetNumberOfObjects();
  _sizeSubscriber = _container.isSubscribedOn(HyxQelEvent_StreamSize);
  // Must come before the first object is added. Add takes a use only from then on, while the
  // destructor releases every object in the list.
  if (_sizeSubscriber) _objects.Keep();
  const bool allFit = Serialize_ComputeDependancies();
  // Each mode but SerializeModified counts as whole and begins a new chain, even a save of given
  // objects.
  if (_engine.IsIncrementalStreamActivated() && !_request.isAside)
    _chain.emplace(_shared, _version, _request.mode != SerializeModified, _objects);
  Serialize_HyxBack(allFit);
  _engine.CleanTemporary(&_container, 0, 0);
  Serialize_TrueContents();
}

void HyxQelContentsWriter::Serialize_Tass() {
  if (!_container.GetFirstInternal() || _engine.GetPartialStream()) return;
  if (HyxTraces::HyxNonPerstUnused.active) {
    HyxQelOutput::GetOut() << "* * * HyxQelContainer::StreamContents(...) : NO cleaning of Non Persistent and Unused "
                              "Qel objects * * *\n";
  } else {
    _container.CleanNewerUnused(HyxQelObject::CleanImplicit);
  }
  // Is asked only now, because the cleaning may have emptied the factory.
  if (_shared._ObjectCount == 0) return;

  _shared._Status |= HyxRootSharedDataQel::CleaningNewerUnused;
  const HyxAtScopeEnd endCleaning([&] { _shared._Status &= ~HyxRootSharedDataQel::CleaningNewerUnused; });
  HyxIgnoringErrors([&] {
    HyxQelTopo::BetweenStreamAndMemory(&_container, _container.GetFirstInternal(), _stream, HyxQelEvent_Save);
  });
}

void HyxQelContentsWriter::Serialize_HyxBack(bool allFit) {
  // The query that corrects topological objects belongs to the topology library, which doesn't exist.
  if (_version < WithNegativeOffsets && _container.GetTopologyCount() > 0 &&
      !HyxQelTransaction::TrueSearch(HyxQelTransaction::StreamedObjectsOnly))
    HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "CreateQelQueryNegativeOffsets",
                                  "HyxQelQueryManager");
  // What somebody has found out about older versions says nothing of the current one.
  const bool isKnown = _engine.IsStreamingForBackwardCompatibility() && _container.GetDefinition()->_Compatibility;
  // When all objects fit, the container is asked only for an older version about which its
  // definition knows something.
  if (allFit && !isKnown) return;
  unsigned char isExact;
  HyxListPtrHyxIQelUnknown unfit;
  // If the choice has found a misfit, this call only collects the objects for the message. Its
  // answer can't avert the refusal then.
  if (_container.IsStreamable(&_stream, _version, isExact, unfit) && allFit) return;

  for (HyxIQelUnknown* const object : unfit) NoteRefusal(object);
  const HyxErrorOrigin origin("GeoObInDownwardStreamImpossible_ERR_1009");
  HyxGeoObInErrorDataQel* const error = HyxGeoObInErrorDataQel::Make(
      origin, NameOf(HyxQelStreamVersionOfHyxPartSaved()), NameOf(_version), NamesOf(unfit));
  error->SetCompatibilityError(true, unfit.Size());
  error->Throw(origin.file, origin.line);
}

void HyxQelContentsWriter::Serialize_TrueContents() {
  const HyxScopedValue heard(_engine._heardObjects, _sizeSubscriber ? &_objects : nullptr);
  const bool hasStamp = _engine.IsCheckSumActive() && _version >= WithStamp;
  const bool hasChecksum = _engine.IsCheckSumActive() && _version >= WithChecksum;
  const HyxScopedValue utilities(_engine._isGeomUtilActive,
                                 _engine._isGeomUtilActive && _version >= WithUtilitiesBuffer);

  // The stamp belongs to a library that doesn't exist, and stays 0. Behind it comes the authenticated mode.
  const u64 stampPosition = _engine.GetLength();
  // If 200 bytes are written so far, the stamp begins at 200 and the mode stands at 200 +
  // stampLength. Both places are reserved before anything else of the contents is written.
  const u64 modePosition = stampPosition + stampLength;
  if (hasStamp) {
    _engine.OpenWriteInsertDataAt(stampPosition, stampLength);
    _engine.OpenWriteInsertDataAt(modePosition, 1);
    Trace("Write : PersistencyDebugInfo position : ", stampPosition, " ");
  }
  u64 checksumPosition;
  if (hasChecksum) _engine.OpenBufferCheckForWrite(checksumPosition);

  WriteNumberAndRoots();
  if (_version >= WithLightTags) {
    // Tags kept by the factory take precedence over those of this save. Only a save of given
    // objects gathers its own, so otherwise the number written is 0.
    const bool areKept = HyxRootSharedDataQel::_HistoricalBinary && !_shared._HistoricalLightTags.empty();
    const std::vector<unsigned>& tags = areKept ? _shared._HistoricalLightTags : _lightTags;
    _engine.WriteULong(static_cast<unsigned>(tags.size()), "LightModeObjectNumber");
    _engine.WriteULong(tags.data(), static_cast<int>(tags.size()), "LightModeObjectTags");
  }
  if (_version >= WithPolyObjects && !_engine.IsMProcContext()) _engine.Serialize_PolyObjects(_stream);
  WriteContainer();

  _engine.InitializeGeomUtilBuffer(&_container);   // changes bytes that the checksum covers
  // By now the number of objects and that of attributes have been filled in. A change to the
  // covered bytes after this point would make the checksum wrong.
  if (hasChecksum) {
    _engine.CloseBufferCheckForWrite(checksumPosition, _checksum);
    Trace("Write : CheckSum position = ", checksumPosition, " ");
    Trace("Write : CheckSum = ", std::hex, std::uppercase, _checksum, std::dec, std::nouppercase, " ");
  } else {
    _engine.ForgetFormerChecksum();   // that of a chain, from which a message behind this record must not go on
  }
  if (hasStamp) {
    const unsigned char written = WrittenMode(_engine.GetAuthenticatedMode(), _shared._CreationVersion);
    _engine.CloseWriteInsertDataAt(modePosition, 1, &written);
    for (unsigned i = 0; i < stampLength; ++i) Trace("DebugInfo = 0 ");
  }
}

// A set of roots is handed over to the factory, which compares the model with it later.
void HyxQelContentsWriter::WriteNumberAndRoots() {
  // Older versions hold the number alone. Returning here also leaves the factory's stamp and saved
  // selection as they are.
  if (_version < WithRoots) {
    _countPosition = _engine.OpenWriteULong("ObjectNumber");
    return;
  }
  u64 position;
  unsigned short level;
  _engine.OpenWriteStreamHeader(position, level);
  // The final number isn't known yet, as removed objects are passed over and new ones may join.
  // WriteChosenObjects fills it in.
  _countPosition = _engine.OpenWriteULong("ObjectNumber");
  // A persistent save collects its roots too, but writes only a 0 flag for them. Its set just goes
  // to the factory below.
  const bool writesRoots = _roots && _request.mode != SerializePersistent;
  _engine.WriteUChar(writesRoots, "PersistencyRootsFlags");
  if (writesRoots) {
    u64 rootsPosition;
    unsigned short rootsLevel;
    _engine.OpenWriteStreamHeader(rootsPosition, rootsLevel);
    for (int i = 0; i < _roots->Size(); ++i) {
      const HyxOGMCoreHead& root = _roots->Get(i)->Head;
      // A 0 ends the list, so no root may have it as its identifier. Roots 5 and 9 are written as
      // 5, type, 9, type, 0.
      if (root.Identifier == 0) HyxQelnull();
      _engine.WriteULong(root.Identifier);
      _engine.WriteShort(static_cast<short>(root.Type));
    }
    _engine.WriteULong(0u);
    _engine.CloseWriteStreamHeader(rootsPosition, rootsLevel);
  }
  _engine.CloseWriteStreamHeader(position, level);

  if (_request.isAside) return;
  if (_roots) ++_shared._PersistencyStamp;
  // The factory takes over the set. A save of all objects has none, so it hands over null and
  // doesn't raise the stamp.
  _shared.SetSavedSelection(_roots.release());
}

void HyxQelContentsWriter::WriteContainer() {
  const short type = _container.GetType();

  const u64 attributeCountPosition = _engine.GetLength();
  _engine.WriteHeaderUserAttrRef();
  HyxQelHeaderObjectStream header;
  u64 headerPosition;
  _engine.WriteHeadAndLinks(header, type, &_container, headerPosition);
  WriteChosenObjects();
  // Is taken behind the objects, so that the length told for the container leaves theirs out: from
  // 5000 to 5300, 300 is told.
  const u64 dataStart = _engine.GetLength();
  _engine.CloseWriteHeaderContainer(headerPosition);

  // Stays null for the current version, and where the target has no function of its own for this
  // type. The container then writes itself.
  HyxQelVersionDefinition::StreamFct write = nullptr;
  if (!_target.IsCurrent()) _target.GetStreaming(type, write);
  if (write) write(_container, _stream);
  else _container.Stream(_stream);
  _engine.CloseWriteHeaderDataContainer(headerPosition);
  if (_sizeSubscriber) {
    HyxQelEventStreamSizeObject::StreamSize(_sizeSubscriber, type, &_container, _engine.GetLength() - dataStart, 0);
  }

  if (_chain && _sizeSubscriber)
    for (const auto& entry : _engine._attributes) _chain->NoteAttributeOf(*entry.object);
  // Whoever has heard of an object may have brought the first attribute.
  _engine.CloseWriteULong(attributeCountPosition, static_cast<unsigned>(_engine._attributes.size()));
  const auto writeSpecific = [&] {
    _engine.Serialize_SpecificAttributes(_stream, &_shared, &_container, _version, _sizeSubscriber);
  };
  // The two tests exclude each other, so the specific attributes are written exactly once, before
  // or behind the others. Both must use the same limit.
  if (_version < WithAttributesFirst) writeSpecific();
  _engine.Serialize_QelAttributes(_stream, &_shared, &_container, _version, _sizeSubscriber);
  if (_version >= WithAttributesFirst) writeSpecific();
  _shared._LastStreamSize = _engine.GetLength();
}

void HyxQelContentsWriter::WriteChosenObjects() {
  _engine.SetWrittenVersion(&_target);
  _engine.PrepareToObjectStreaming();
  const HyxAtScopeEnd end([&] {
    _engine.SetWrittenVersion(nullptr);
    _engine.ForgetStreamedKnotVectors();
    _engine.ResetToRawBehaviour();
  });
  if (_sizeSubscriber) WriteHeardObjects();
  else
    for (size_t i = 0; i < _objects.Size(); ++i) WriteObject(_objects[i]);
  _engine.CloseWriteULong(_countPosition, _writtenCount);
}

// Whoever hears of an object may remove it, with all that only it refers to, or let others refer to new objects. So
// nobody hears of an object before all that it refers to is written too, and new objects are written at the end.
void HyxQelContentsWriter::WriteHeardObjects() {
  struct Written {
    HyxQelObject& object;
    u64 length;
  };
  std::vector<Written> untold;
  // The highest position to which a written object refers. If object 0 refers to position 3, then
  // 0 to 2 wait, and all four are told after 3. Newly chosen objects stand at `count` or beyond,
  // so a reference to one delays the telling to the end.
  size_t lastNeeded = 0;
  HyxListPtrHyxIQelObject links;
  const auto write = [&](HyxQelObject& object) {
    if (object.IsRemoved()) return PassOver(object);
    object.GetLinks(links, HyxQelDirectLinks);
    if (!AreWritten(links)) lastNeeded = std::max(lastNeeded, ChooseLater(links));
    const u64 start = _engine.GetLength();
    WriteObject(object);
    untold.push_back({object, _engine.GetLength() - start});
  };
  const auto tell = [&] {
    // The test belongs inside the loop, since hearing of one object may lead to the removal of
    // another that waits. The references stay valid because the list holds a use of each object.
    for (const auto& [object, length] : untold)
      if (!object.IsRemoved())
        HyxQelEventStreamSizeObject::StreamSize(_sizeSubscriber, object.GetType(), &object, length, 0);
    untold.clear();
  };

  const size_t count = _objects.Size();
  for (size_t i = 0; i < count; ++i) {
    write(_objects[i]);
    if (i >= lastNeeded) tell();
  }

  // The subscriber may also have given the container or an attribute links to new objects, and
  // these must be chosen before the rest is written.
  _container.GetLinks(links, HyxQelDirectLinks);
  ChooseLater(links);
  for (size_t i = 0; i < _engine._attributes.size(); ++i) {   // the choice may add some
    _engine._attributes[i].attribute->GetLinks(links);
    ChooseLater(links);
  }
  _objects.SortByTagFrom(count);   // the order in which they were made
  // Writing may choose still more objects, so the size is read on each round. The sorting has
  // voided the positions in lastNeeded, so nothing is told before all are written.
  for (size_t i = count; i < _objects.Size(); ++i) write(_objects[i]);
  tell();
}

void HyxQelContentsWriter::WriteObject(HyxQelObject& object) {
  object.SetFlag(HyxQelObject::StreamedFlag, false);   // a save within this one may have written it
  _engine.Serialize_Object(_stream, &object);
  ++_writtenCount;
  if (_chain) _chain->NoteWritten(object);
}

void HyxQelContentsWriter::PassOver(HyxQelObject& removed) const {
  auto* const interface = static_cast<HyxIQelObject*>(removed.GetInterface());
  // Only an object that was asked for by name is reported, as its tag is already written. One that
  // others merely depended on is dropped silently.
  if (_request.isAnnounced && _request.objects->Locate(interface)) HyxQelValidObject_RemovedObject(interface);
}
