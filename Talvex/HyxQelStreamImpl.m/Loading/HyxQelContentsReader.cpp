// What stands in a factory's record in front of its container, and the steps that all ways of loading share.
#include "HyxQelContentsReader.h"
#include "../Records/HyxFactoryRecord.h"
#include "HyxDebuggerHooks.h"
#include "HyxGeometrySubdType.h"
#include "HyxOGMCoreSet.h"
#include "HyxQelContainer.h"
#include "HyxQelEvents.h"
#include "HyxQelOutput.h"
#include "HyxQelVersionDefinition.h"
#include "HyxRootSharedDataQel.h"
#include "HyxTalvexError.h"

using namespace HyxFactoryRecord;

namespace {

typedef unsigned long long u64;

constexpr int withLinkCountOfObject = 1130, withStatesOfReplays = 1672;

constexpr unsigned objectHeaderBytes = 18;
constexpr unsigned hasRoots = 1;   // of the flags in front of the roots

constexpr short rootContainerType = 1;

bool IsGeometry(const HyxQelObject& object) {
  return !object.IsContainer() && !object.CastToHyxVdTopology() && !object.IsATypeOf(HyxNonGeometryType);
}

}

// In front of the container

HyxQelStreamQelImpl::ContentsHead HyxQelStreamQelImpl::ReadContentsHead(HyxQelStream& stream,
                                                                        HyxRootSharedDataQel& shared, int version) {
  ContentsHead head;
  if (version >= withRoots) {
    u64 end;
    unsigned short level;
    OpenReadStreamHeader(end, level);
    ReadULong(head.objectCount, "ObjectNumber");
    unsigned char flags;
    ReadUChar(flags, "PersistencyRootsFlags");
    if ((flags & hasRoots) && GetReadPosition() < end) ReadRoots(shared);
    CloseReadStreamHeader(end, level);
  } else {
    ReadULong(head.objectCount, "ObjectNumber");
  }
  CheckCount(head.objectCount, objectHeaderBytes);

  if (version >= withLightTags) {
    unsigned count;
    ReadULong(count, "LightModeObjectNumber");
    CheckCount(count, sizeof(unsigned));
    head.lightTags.resize(count);
    ReadULong(head.lightTags.data(), static_cast<int>(count), "LightModeObjectTags");
  }
  if (version >= withPolyObjects && !IsMProcContext()) Unserialize_PolyObjects(stream, version);
  return head;
}

// A tag of 0 ends the list.
void HyxQelStreamQelImpl::ReadRoots(HyxRootSharedDataQel& shared) {
  HyxOGMCoreKept<HyxOGMCoreSet> roots(HyxOGMCoreSet::Create());
  u64 end;
  unsigned short level;
  OpenReadStreamHeader(end, level);
  for (;;) {
    if (GetReadPosition() >= end) CorruptedContainerThrow();
    unsigned tag;
    ReadULong(tag);
    if (tag == 0) break;
    unsigned short type;
    ReadUShort(type);
    const HyxOGMCoreHead root = {tag, type, HyxOGMCoreHead::ObjectKind, HyxOGMCoreHead::ToCreate};
    HyxOGMCoreKept<HyxOGMCoreAtom> atom(HyxOGMCoreAtom::Create(nullptr, root));
    if (roots->Insert(atom.get())) atom.release();   // the set has taken it over
  }
  CloseReadStreamHeader(end, level);
  const HyxOGMCoreKept<HyxOGMCoreSet> former(std::exchange(shared._InitialSelection, roots.release()));
}

// The container and its objects

HyxQelStreamQelImpl::ContentsReader::ContentsReader(HyxQelStream& stream, const LoadRequest& request)
    : _stream(stream), _engine(stream.GetEngine()), _request(request), _shared(request.shared),
      _container(HyxRequired(_shared._Container)), _version(request.version.GetVersionNumber()),
      _keepsStates(_version >= withStatesOfReplays && (_engine.GetAssociatedQelReplay() || _engine.IsReplayContext())) {
}

HyxQelStreamQelImpl::ContentsReader::~ContentsReader() {
  _engine.ResetToRawBehaviour();
  _shared._ObjectsToCorrect.clear();
  _container.QuickTagClose();
}

void HyxQelStreamQelImpl::ContentsReader::Open(unsigned objectCount) {
  _container.QuickTagOpen(objectCount);
  _sizeSubscriber = _container.isSubscribedOn(HyxQelEvent_StreamSize);
  _engine.ReadHeaderUserAttrRef();
  _start = _firstObject = _endOfObjects = _engine.GetReadPosition();
  Header header;
  _engine.ReadHeaderObjectAt(_start, 0, header, _end, _firstObject, _endOfObjects);
  if (_end > _request.end) {
    HyxQelOutput::GetErr() << "<***Qel::Unstream  Corrupted DOC Stream lengths : " << _firstObject << " < " << _end
                           << " <= " << _request.end << "\n";
  }
  if (_end > _request.end || header.type != rootContainerType) CorruptedContainerThrow();
  _attributes = _end;

  _container.SetStartUnstream();
  HyxQelObject* object = &_container;
  _engine.CreateObjectUnStream(&_container, object, &_request.version, /*isNewTag*/ 0, header, /*dumpLevel*/ 0);
  if (!(header.flags & Header::HasExtendedBits)) return;
  _container.UpdateUnstreamExtraBits(header.extended);
  _keepsStates = true;
}

// Calls action(header, position) for the record of each object.
template <class Action> void HyxQelStreamQelImpl::ContentsReader::ForEachRecord(Action action) {
  for (u64 position = _firstObject; position < _endOfObjects;) {
    Header header;
    u64 end, firstNested, endNested;
    const bool hasNested = _engine.ReadHeaderObjectAt(position, 0, header, end, firstNested, endNested);
    if (hasNested || end > _endOfObjects) CorruptedContainerThrow();
    action(header, position);
    position = end;
  }
}

HyxQelStreamQelImpl::ContentsReader::Link HyxQelStreamQelImpl::ContentsReader::Find(unsigned tag) const {
  Link link = {};
  if (tag == 0 || _container.QuickTagSearch(tag, link.object, link.position)) return link;
  return {HyxQelObject::GetImpl(_engine.ExtFindObjectFromTag(tag)), 0};
}

void HyxQelStreamQelImpl::ContentsReader::CreateObjects() {
  ForEachRecord([&](const Header& header, u64 position) {
    _engine.Unserialize_Object(_stream, &_container, &_request.version, position, /*isNewTag*/ 0, header);
    if (_engine.IsGeomUtilActivated()) _engine.MappingBufferIndexWithTag(header.type, header.tag);
  });
  _engine.AllocateGeomUtilBuffer();
}

// The datums that it links to come later. They need the sizes that it holds.
void HyxQelStreamQelImpl::ContentsReader::ReadContainer() {
  _engine.PrepareToObjectUnstreaming();
  ReadLinks(_container, _start);
  ReadValues(_pending.back());
}

void HyxQelStreamQelImpl::ContentsReader::ReadObjects() {
  _engine.PrepareToObjectUnstreaming();
  ForEachRecord([&](const Header& header, u64 position) {
    HyxQelObject* const object = Find(header.tag).object;
    if (!object) CorruptedContainerThrow();
    if (!object->HasBeenLoaded()) Unserialize_TrueContentsOfAnObject(*object, position);
  });
  _engine.ResetToRawBehaviour();
}

// Chains of links have any length, so the objects whose links are being read wait on a stack.
void HyxQelStreamQelImpl::ContentsReader::Unserialize_TrueContentsOfAnObject(HyxQelObject& first, u64 firstPosition) {
  ReadLinks(first, firstPosition);
  while (!_pending.empty()) {
    u64 position;
    HyxQelObject* const linked = NextUnread(_pending.back(), position);
    if (linked) ReadLinks(*linked, position);
    else ReadValues(_pending.back());
  }
}

void HyxQelStreamQelImpl::ContentsReader::ReadLinks(HyxQelObject& object, u64 position) {
  Pending pending;
  pending.object = &object;
  pending.record = position;
  pending.firstLink = pending.nextLink = _links.size();
  unsigned tag;
  _engine.PositionHeaderObjectAt(position, pending.type, pending.length, tag);
  pending.start = _engine.GetReadPosition();
  if (&object != &_container) object.SetStartUnstream();
  _engine.PrepareToProcessAnObject(pending.length);

  const unsigned count = ReadLinkCount(object);
  if (count > pending.length) CorruptedContainerThrow();
  if (count > 0) {
    _tags.resize(count);
    // A container writes its links without naming an owner, so their tags are always plain.
    if (&object == &_container) _engine.ReadULong(_tags.data(), static_cast<int>(count), "^LinkObj");
    else _engine.ReadListOfLinkedObjectTags(_tags.data(), count, tag);
    for (const unsigned linkedTag : _tags) _links.push_back(Find(linkedTag));
  }
  if (_engine.HasReadBeyondObject()) CorruptedContainerThrow();
  pending.values = _engine.GetReadPosition();
  _pending.push_back(pending);
}

unsigned HyxQelStreamQelImpl::ContentsReader::ReadLinkCount(const HyxQelObject& object) {
  unsigned count;
  const bool isUpToObject = _version >= withLinkCountOfObject && _version < withStreamControl;
  if (isUpToObject) object.GetNumberOfLinkedObjects(&_engine, count);
  else _engine.ReadLinkedObjectsCount(&object, count);
  return count;
}

// Answers null when all that the object links to has been read. A geometry that is defined on itself could never be
// evaluated.
HyxQelObject* HyxQelStreamQelImpl::ContentsReader::NextUnread(Pending& pending, u64& position) const {
  while (pending.nextLink < _links.size()) {
    const Link& link = _links[pending.nextLink];
    ++pending.nextLink;
    if (!link.object) continue;
    if (!link.object->HasBeenLoaded() && link.position > 0) {
      position = link.position;
      return link.object;
    }
    if (link.object->IsStartedUnstreamed() && IsGeometry(*link.object) && IsGeometry(*pending.object))
      CorruptedContainerThrow();
  }
  return nullptr;
}

// Reads the object that has been waiting for the shortest time.
void HyxQelStreamQelImpl::ContentsReader::ReadValues(const Pending& pending) {
  _interfaces.RemoveAll();
  for (size_t i = pending.firstLink; i < _links.size(); ++i) {
    HyxQelObject* const linked = _links[i].object;
    _interfaces.Append(linked ? static_cast<HyxIQelObject*>(linked->GetInterface()) : nullptr);
  }
  _links.resize(pending.firstLink);
  const auto [object, type, record, start, length, values, firstLink, nextLink] = pending;
  _pending.pop_back();

  if (_interfaces.Size() > 0) {   // others may have been read since
    _engine.ResetToObjectStart(start, length);
    _engine.SetReadPosition(values);
  }
  _engine.UnStreamObject(_stream, &_container, type, object, _interfaces, &_request.version);
  if (_sizeSubscriber && object != &_container)
    HyxQelEventStreamSizeObject::UnStreamSize(_sizeSubscriber, type, object, _engine.GetReadPosition() - record);
}

// Behind the objects

void HyxQelStreamQelImpl::ContentsReader::ReadForeignGeometry() {
  if (_version >= withAttributesFirst) ReadForeignSection();
}

void HyxQelStreamQelImpl::ContentsReader::ReadForeignSection() {
  _engine.SetReadPosition(_attributes);
  _engine.Unserialize_Attributes_Foundation(_stream, _version, &_container, _sizeSubscriber, &_shared);
  _attributes = _engine.GetReadPosition();
}

void HyxQelStreamQelImpl::ContentsReader::ReadAttributes() {
  const auto readSpecific = [&] {
    _engine.SetReadPosition(_attributes);
    _engine.Unserialize_SpecificAttributes(_stream, &_shared, &_container, _version, _sizeSubscriber);
    _attributes = _engine.GetReadPosition();
  };
  const bool isSpecificFirst = _version < withAttributesFirst;
  if (isSpecificFirst) {
    readSpecific();
    ReadForeignSection();
  }
  _engine.SetReadPosition(_attributes);
  _engine.Unserialize_Attributes_Applied(_stream, _version, &_container);
  if (!isSpecificFirst) readSpecific();
  _shared._LastStreamSize = _engine.GetReadPosition() - _request.start;
}

void HyxQelStreamQelImpl::ContentsReader::RestoreStates() {
  if (!_keepsStates) return;
  ForEachRecord([&](Header header, u64) {
    HyxQelObject* const object = header.flags & Header::HasExtendedBits ? Find(header.tag).object : nullptr;
    if (!object) return;
    const int wasPersistent = object->IsPersistent();
    object->UpdateUnstreamExtraBits(header.extended);
    _shared._PersistentCount += object->IsPersistent() - wasPersistent;
  });
}

void HyxQelStreamQelImpl::ContentsReader::Correct() {
  if (_engine.WithExceptionalRattrap()) _engine.TryExceptionalRattrap(_stream);
  if (!_shared._ObjectsToCorrect.empty())
    _engine.Unserialize_Correct(_stream, &_container, &_shared, &_request.version);
}

void HyxQelStreamQelImpl::ContentsReader::Conclude() {
  _container.SetFinishUnstream();
  if (!(_shared._Status & HyxRootSharedDataQel::Unstreamed)) {
    _shared._Status |= HyxRootSharedDataQel::UnstreamedOnce;
    _engine.Unserialize_IsFilenamed(&_shared);
  }
  if (_request.subscriber) {
    HyxQelEventImplicitFactoryLife::UnStreaming(_request.subscriber, _container.GetExplicitFactory(), &_stream,
                                                HyxQelEventImplicitFactoryLife::After);
  }
}

void HyxQelStreamQelImpl::ContentsReader::Freeze() {
  if (_keepsStates) return;
  hyxvdlistmembers(&_container, _shared._ObjectCount);
  for (HyxQelObject* object : _container.Objects()) object->PermanentFrozen();
}
