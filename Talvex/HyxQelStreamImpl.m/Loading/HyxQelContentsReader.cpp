/*
 * Loads a container and its objects from a record, in steps that a caller takes one after the
 * other. Objects are first made from their headers and entered in a table by tag, so that a link
 * can be resolved whatever the order of the records. Their contents are then read with a stack of
 * waiting objects: first the links of an object, then what it links to, then its own values.
 * Attributes, corrections, restored states and the freezing follow. Until EndReading has set the
 * count of unread loads back, the destructor takes the load for a failed one.
 */
#include "HyxQelContentsReader.h"
#include "HyxDebuggerHooks.h"
#include "HyxGuards.h"
#include "HyxQelContainer.h"
#include "HyxQelEvents.h"
#include "HyxQelOutput.h"
#include "HyxQelRestToLoad.h"
#include "HyxQelStreamList.h"
#include "HyxQelStreamVersion.h"
#include "HyxQelVersionDefinition.h"
#include "HyxRootSharedDataQel.h"
#include "HyxSettings.h"
#include "HyxStreamedType.h"
#include "HyxTalvexError.h"
#include "HyxWobMeasure.h"
#include <algorithm>

using namespace HyxQelStreamVersion;

namespace {

typedef unsigned long long u64;

// Null gives an empty list. Tags outlast an object that leaves the factory between the two loads,
// which a pointer wouldn't.
std::vector<unsigned> TagsOf(const HyxQelObjectHashTable* objects) {
  std::vector<unsigned> tags;
  for (int i = 0; objects && i < objects->Size(); ++i) tags.push_back(objects->Get(i)->GetPersistentTag());
  return tags;
}

unsigned ReadLinkCount(HyxQelStreamQelImpl& engine, const HyxQelObject& object) {
  unsigned count;
  const int version = engine.GetVersionNumber();
  // In this span of versions the object itself tells its count. In older and in newer ones the
  // engine reads it.
  const bool isUpToObject = version >= WithLinkCountOfObject && version < WithStreamControl;
  if (isUpToObject) object.GetNumberOfLinkedObjects(&engine, count);
  else engine.ReadLinkedObjectsCount(&object, count);
  return count;
}

// Serves NextUnread, which refuses circles between geometries alone.
bool IsGeometry(const HyxQelObject& object) {
  return !object.IsContainer() && !object.CastToHyxVdTopology() && !object.IsATypeOf(HyxNonGeometryType);
}

}

// The count of unread loads must include this one already. With a count of 2, _unreadOutside is 1,
// the value that EndReading puts back and the destructor looks for.
HyxQelContentsReader::HyxQelContentsReader(HyxQelContents& contents, HyxRootSharedDataQel& shared,
                                           HyxIQelUnknown* subscriber)
    : _contents(contents), _stream(contents.stream), _engine(_stream.GetEngine()), _shared(shared),
      _container(HyxRequired(shared._Container)), _definition(contents.definition),
      _version(_definition.GetVersionNumber()), _subscriber(subscriber),
      _keepsStates(_version >= WithStatesOfReplays && (_engine.GetAssociatedQelReplay() || _engine.IsReplayContext())),
      _unreadOutside(shared._UnreadLoads - 1) {}

HyxQelContentsReader::~HyxQelContentsReader() {
  const bool hasReadAll = _shared._UnreadLoads == _unreadOutside;
  // Has to come before the table is closed, since BeginUnread searches it by tag.
  if (!hasReadAll) BeginUnread();
  // An error may have left the engine in the middle of an object.
  _engine.ResetToRawBehaviour();
  if (_hasTable) _container.QuickTagClose();
}

// A failed load begins the objects that it hasn't come to. So a HyxQelLoadAttempt can tell them from what listeners
// have made.
void HyxQelContentsReader::BeginUnread() {
  for (const Made& made : _made) {
    // Searched by tag, because an object that was made may have been removed since. One that isn't
    // found is passed over.
    HyxQelObject* object;
    u64 position;
    if (_container.QuickTagSearch(made.tag, object, position) && !object->HasBeenLoaded()) object->SetStartUnstream();
  }
}

// The container and its objects

void HyxQelContentsReader::OpenTable(unsigned sizeHint) {
  _container.QuickTagOpen(sizeHint);
  // Set after the call, so a table that couldn't be opened isn't closed by the destructor.
  _hasTable = true;
}

void HyxQelContentsReader::Restart() { _container.SetLoadState(HyxQelFusion::LoadStarted); }

void HyxQelContentsReader::EnterObjects() {
  hyxvdlistmembers(&_container, _shared._ObjectCount);
  for (HyxQelObject* object : _container.Objects())
    _container.QuickTagInsert(object->GetPersistentTag(), object, /*place*/ 0);
}

void HyxQelContentsReader::Open() {
  _sizeSubscriber = _container.isSubscribedOn(HyxQelEvent_StreamSize);
  _engine.ReadHeaderUserAttrRef();
  // _start stays at the container's own record, to which CheckSizes and ReadContainer come back
  // later.
  _start = _firstObject = _endOfObjects = _engine.GetReadPosition();
  u64 end;
  _engine.ReadHeaderObjectAt(_start, 0, _header, end, _firstObject, _endOfObjects);
  // If the record ends at 5000 and the container at 5200, the lengths are written here and the
  // load is given up below. A wrong type is refused without this line.
  if (end > _contents.end) {
    HyxQelOutput::GetErr() << "<***Qel::Unstream  Corrupted DOC Stream lengths : " << _firstObject << " < " << end
                           << " <= " << _contents.end << "\n";
  }
  if (end > _contents.end || _header.type != HyxStreamedType::RootContainer)
    HyxQelStreamQelImpl::CorruptedContainerThrow();   // no container, or one that goes on behind the record
  // The sections of attributes begin right behind the container. ReadForeignSection and
  // ReadAttributes move this on as they read.
  _attributes = end;
}

// The container exists already, so it is passed in and not made anew. It uses the header that Open
// has read.
void HyxQelContentsReader::TakeContainer() {
  _container.SetStartUnstream();
  HyxQelObject* object = &_container;
  _engine.CreateObjectUnStream(&_container, object, &_definition, /*isNewTag*/ 0, _header, /*dumpLevel*/ 0);
  if (!(_header.flags & Header::HasExtendedBits)) return;
  _container.UpdateUnstreamExtraBits(_header.extended);
  // From here on the states come from the record, so RestoreStates has work to do and Freeze
  // leaves the objects alone.
  _keepsStates = true;
}

void HyxQelContentsReader::TakeRoots() {
  // The shared data takes the roots over. Any comparison by CheckAnnounced has to come before
  // this, because it lets null pass.
  if (_contents.roots) _shared.SetInitialSelection(_contents.roots.release());
}

void HyxQelContentsReader::FindRoots() {
  // Older records keep the roots in an attribute, so the attributes must have been read by now.
  HyxQelAttribute* const list = _version < WithRoots ? _container.GetAttribute(HyxQelStreamList::GetId()) : nullptr;
  if (!list) return;
  _contents.roots.reset(HyxOGMCoreSet::Create());
  for (const unsigned tag : static_cast<const HyxQelStreamList*>(list)->GetTags()) {
    const HyxQelObject* const object = Find(tag).object;   // null when somebody has removed it meanwhile
    // An object that has gone still gives a root, with its tag and the type 0, so that the list
    // stays complete.
    const auto type = static_cast<unsigned short>(object ? object->GetType() : 0);
    const HyxOGMCoreHead root = {tag, type, HyxOGMCoreHead::ObjectKind, HyxOGMCoreHead::ToCreate};
    _contents.roots->Insert(HyxOGMCoreKept<HyxOGMCoreAtom>(HyxOGMCoreAtom::Create(nullptr, root)));
  }
}

HyxQelContentsReader::Header HyxQelContentsReader::ReadHeaderAt(u64 position, u64& end) {
  Header header;
  u64 firstNested, endNested;
  const bool hasNested = _engine.ReadHeaderObjectAt(position, 0, header, end, firstNested, endNested);
  // The records of objects lie one behind the other without nesting, and the last one ends within
  // the container. The end that is given back is where the next one starts.
  if (hasNested || end > _endOfObjects) HyxQelStreamQelImpl::CorruptedContainerThrow();   // no record of an object
  return header;
}

// A tag of 0 is a link to nothing, and one from the table has the position of its record. Any
// other is looked for outside the table and gets the position 0, so it won't be read here. The
// reader is set in each case, even without an object; GiveUp alone clears it.
HyxQelContentsReader::Link HyxQelContentsReader::Find(unsigned tag) {
  Link link = {nullptr, 0, this};
  if (tag == 0 || _container.QuickTagSearch(tag, link.object, link.position)) return link;
  return {HyxQelObject::GetImpl(_engine.ExtFindObjectFromTag(tag)), 0, this};
}

HyxQelObject* HyxQelContentsReader::CreateObject(const Header& header, u64 position, bool isNewTag) {
  HyxQelObject* const object =
      _engine.Unserialize_Object(_stream, &_container, &_definition, position, isNewTag, header);
  // BeginUnread and FreezeMade later go through these notes instead of the whole container.
  NoteMade(header.tag, position);
  return object;
}

void HyxQelContentsReader::CreateObjects() {
  // All objects must exist before the first links are read, because an object may link to one
  // whose record comes later.
  ForEachRecord([&](const Header& header, u64 position) {
    CreateObject(header, position);
    NoteUtilityBits(header);
  });
  _engine.AllocateGeomUtilBuffer();
}

const std::vector<unsigned>& HyxQelContentsReader::ReadLinksOfContainer() {
  _engine.PrepareToObjectUnstreaming();
  ReadTags(_engine, _container, _start, _tags);
  _engine.ResetToRawBehaviour();
  // The list is a shared buffer, which the next ReadTags overwrites.
  return _tags;
}

// The oldest version has no sizes.
void HyxQelContentsReader::CheckSizes() {
  HyxQelVersionDefinition::UnstreamFct readOldest = nullptr;
  int needsCorrection;
  // The oldest version is known by having a function of its own for reading the container.
  _definition.GetUnstreaming(HyxStreamedType::RootContainer, readOldest, needsCorrection);
  if (readOldest) return;
  // The tags aren't used here. The call brings the stream to the place where ReadSizes has to
  // begin.
  ReadLinksOfContainer();   // its data comes behind them
  const HyxQelModelSizes sizes = _shared.ReadSizes(_stream);
  HyxQelSessionTolerances::CompareTolerances(&_shared, &sizes, /*raise*/ 1);
}

// The datums that it links to come later. They need the sizes that it holds.
void HyxQelContentsReader::ReadContainer() {
  _engine.PrepareToObjectUnstreaming();
  // Puts the container on the stack, and the next line takes it off at once. Unlike in
  // Unserialize_TrueContentsOfAnObject, nothing that it links to is read in between.
  ReadLinks(_container, _start);
  ReadValues(_waiting->objects.back());
}

void HyxQelContentsReader::ReadObjects() {
  BeginObjects();
  ForEachMade([&](HyxQelObject* object, const Header& header, u64 position) {
    if (!object && Find(header.tag).reader)
      HyxQelStreamQelImpl::CorruptedContainerThrow();   // it was made and has gone
    // An object may have been read already because an earlier one links to it.
    if (object && !object->HasBeenLoaded()) Unserialize_TrueContentsOfAnObject(*object, position);
  });
  EndObjects();
}

// A links to B and C, and B links to C. The stack grows to A, B, C; then the values of C, B and A
// are read in this order, and A finds C done. An explicit stack is used in place of recursion, so
// a long chain of links can't exhaust the call stack.
void HyxQelContentsReader::Unserialize_TrueContentsOfAnObject(HyxQelObject& first, u64 firstPosition) {
  ReadLinks(first, firstPosition);
  while (!_waiting->objects.empty()) {
    Pending& last = _waiting->objects.back();
    // ReadLinks adds to both vectors and may move them, so last and next are invalid afterwards
    // and are fetched anew in each turn.
    if (const Link* const next = NextUnread(last)) next->reader->ReadLinks(*next->object, next->position);
    else last.reader->ReadValues(last);
  }
}

void HyxQelContentsReader::ReadLinks(HyxQelObject& object, u64 position) {
  // TakeContainer has started the container already.
  if (&object != &_container) object.SetStartUnstream();
  const Place place = ReadTags(_engine, object, position, _tags);
  std::vector<Link>& links = _waiting->links;
  const size_t firstLink = links.size();
  for (const unsigned linkedTag : _tags) links.push_back(Find(linkedTag));
  // The first of the two equal numbers stays where the links of this object begin, the second
  // moves on in NextUnread.
  _waiting->objects.push_back({this, &object, position, place, firstLink, firstLink});
  if (!_sizeSubscriber) return;
  // A subscriber is called during the load and might remove objects, so they are kept alive here.
  // There is one entry for each link and one for each waiting object: an object with three links
  // adds four.
  for (size_t i = firstLink; i < links.size(); ++i) _waiting->kept.push_back(HyxKeep(links[i].object));
  _waiting->kept.push_back(HyxKeep(&object));
}

// Leaves the stream behind the links. The place that it answers lets ReadValues come back after
// other objects have been read.
HyxQelContentsReader::Place HyxQelContentsReader::ReadTags(HyxQelStreamQelImpl& engine, const HyxQelObject& object,
                                                           u64 position, std::vector<unsigned>& tags) {
  Place place;
  unsigned tag;
  engine.PositionHeaderObjectAt(position, place.type, place.length, tag);
  place.start = engine.GetReadPosition();
  engine.PrepareToProcessAnObject(place.length);

  const unsigned count = ReadLinkCount(engine, object);
  // Must stand before the resize. A damaged count of 3 billion would otherwise ask for 12 billion
  // bytes.
  if (count > place.length) HyxQelStreamQelImpl::CorruptedContainerThrow();   // more links than bytes
  tags.resize(count);
  if (count > 0) {
    // A container writes its links without naming an owner, so their tags are always plain.
    if (object.IsContainer()) engine.ReadULong(tags.data(), static_cast<int>(count), "^LinkObj");
    else engine.ReadListOfLinkedObjectTags(tags.data(), count, tag);
  }
  if (engine.HasReadBeyondObject())
    HyxQelStreamQelImpl::CorruptedContainerThrow();   // its links go on in the next object
  place.values = engine.GetReadPosition();
  return place;
}

// Answers null when all that the object links to has been read. A geometry that is defined on itself could never be
// evaluated.
const HyxQelContentsReader::Link* HyxQelContentsReader::NextUnread(Pending& pending) const {
  // The links of the topmost object reach to the end of the vector, as those of finished ones have
  // been cut off. The index moves on before a link is judged, so each is looked at once.
  while (pending.nextLink < _waiting->links.size()) {
    const Link& link = _waiting->links[pending.nextLink];
    ++pending.nextLink;
    if (!link.object) continue;
    if (!link.object->HasBeenLoaded() && link.position > 0) return &link;
    // A way back that leads through the container or topology is let pass.
    if (link.object->IsStartedUnstreamed() && IsGeometry(*link.object) && IsGeometry(*pending.object))
      HyxQelStreamQelImpl::CorruptedContainerThrow();   // defined on itself
  }
  return nullptr;
}

// Reads the object that has been waiting for the shortest time.
void HyxQelContentsReader::ReadValues(const Pending& pending) {
  // A copy, because the parameter refers to an entry of the stack that is removed below.
  const auto [reader, object, record, place, firstLink, nextLink] = pending;
  std::vector<Link>& links = _waiting->links;
  _interfaces.RemoveAll();
  bool isWhole = true;
  // A listener may have removed it while it was waiting.
  if (object->IsRemoved()) HyxQelStreamQelImpl::CorruptedContainerThrow();   // it was made and has gone
  for (size_t i = firstLink; i < links.size(); ++i) {
    HyxQelObject* const linked = links[i].object;
    if (linked && linked->IsRemoved()) HyxQelStreamQelImpl::CorruptedContainerThrow();
    // A link without an object gives a null entry, so that the others keep their positions.
    _interfaces.Append(linked ? static_cast<HyxIQelObject*>(linked->GetInterface()) : nullptr);
    if (!links[i].reader) isWhole = false;
  }
  links.resize(firstLink);
  _waiting->objects.pop_back();
  // Runs when the method is left, also by an error, and so after the values have been read and the
  // event was sent. With two objects still waiting and five links between them, seven entries
  // stay. Without a subscriber there are none to cut.
  const HyxAtScopeEnd release(
      [&, &kept = _waiting->kept] { kept.resize(std::min(kept.size(), links.size() + _waiting->objects.size())); });
  if (!isWhole) return GiveUp(*object);

  // Without links nothing was read since ReadTags, and the stream still stands at the values.
  // Otherwise the engine is first told the bounds of this object again.
  if (_interfaces.Size() > 0) {   // others may have been read since
    _engine.ResetToObjectStart(place.start, place.length);
    _engine.SetReadPosition(place.values);
  }
  const bool needsCorrection =
      _engine.UnStreamObject(_stream, &_container, place.type, object, _interfaces, &_definition);
  // Just noted here; Correct does the work in a later step.
  if (needsCorrection) NoteForCorrection(place.type, object);
  // The size counts from the start of the record, with header and links: from 1000 to 1240 it is
  // 240.
  if (_sizeSubscriber && object != &_container)
    HyxQelEventStreamSizeObject::UnStreamSize(_sizeSubscriber, place.type, object, _engine.GetReadPosition() - record);
}

// Those that wait for the object will be given up too.
void HyxQelContentsReader::GiveUp(HyxQelObject& object) {
  // A link without a reader is the mark that makes ReadValues give up its owner. If A waits for B
  // and B waits for C, giving up C takes B along, and then A.
  for (Link& link : _waiting->links)
    if (link.object == &object) link = {nullptr, 0, nullptr};
  RemoveObjectFromUnstream(object);
}

void HyxQelContentsReader::NoteForCorrection(short type, HyxQelObject* object) {
  // Few types are expected, so they are searched one by one. They keep the order in which they
  // first came.
  auto entry = std::ranges::find(_toCorrect, type, &ToCorrect::type);
  if (entry == _toCorrect.end()) entry = _toCorrect.emplace(entry, ToCorrect{type, {}});
  // Kept alive, because Correct must still be able to ask whether the object was removed.
  entry->objects.push_back(HyxKeep(object));
}

// Behind the objects

// In old versions the attributes stand behind the sections of topology. Without their headers, only empty ones can be
// skipped.
HyxQelAttributeReader::ForeignLinks HyxQelContentsReader::ReadForeignLinks() {
  // _attributes stays as it is, so the later steps read the same section again from its start.
  _engine.SetReadPosition(_attributes);
  if (_version >= WithTopologyCounts && _version < WithAttributesFirst) {
    unsigned counts[2];
    _engine.ReadULong(counts, 2);
    // Both counts at 0 leave the stream right at the attributes. Otherwise the answer is an empty
    // list.
    if (counts[0] > 0 || counts[1] > 0) return {};
  }
  HyxQelAttributeReader* const attributes = HyxQelAttributeReader::Open(_stream, _container, _sizeSubscriber);
  return attributes ? attributes->ReadForeignLinks() : HyxQelAttributeReader::ForeignLinks();
}

void HyxQelContentsReader::ReadForeignGeometry() {
  // For older versions ReadAttributes reads this section, so it is read once in either case.
  if (_version >= WithAttributesFirst) ReadForeignSection();
}

void HyxQelContentsReader::ReadForeignSection() {
  _engine.SetReadPosition(_attributes);
  _engine.Unserialize_Attributes_Foundation(_stream, _version, &_container, _sizeSubscriber, &_shared);
  _attributes = _engine.GetReadPosition();
}

void HyxQelContentsReader::ReadAttributes() {
  const auto readSpecific = [&] {
    _engine.SetReadPosition(_attributes);
    _engine.Unserialize_SpecificAttributes(_stream, &_shared, &_container, _version, _sizeSubscriber);
    _attributes = _engine.GetReadPosition();
  };
  // For the newer versions ReadForeignGeometry must have been called before this method, since the
  // foreign section isn't read here for them.
  const bool isSpecificFirst = _version < WithAttributesFirst;
  if (isSpecificFirst) {
    readSpecific();
    ReadForeignSection();
  }
  _engine.SetReadPosition(_attributes);
  _engine.Unserialize_Attributes_Applied(_stream, _version, &_container);
  if (!isSpecificFirst) readSpecific();
  _shared._LastStreamSize = _engine.GetReadPosition() - _contents.start;
}

void HyxQelContentsReader::EndReading() {
  _engine.CleanTemporary(&_container, 1, /*keepTables*/ 0);
  // Tells the destructor that the load is complete, so it must come behind everything that can
  // fail while reading.
  _shared._UnreadLoads = _unreadOutside;
}

void HyxQelContentsReader::RestoreStates() {
  if (!_keepsStates) return;
  ForEachMade([&](HyxQelObject* object, Header header, u64) {
    if (!object || !(header.flags & Header::HasExtendedBits)) return;
    const int wasPersistent = object->IsPersistent();
    object->UpdateUnstreamExtraBits(header.extended);
    // The bits may change the persistence, and the count follows: from 0 to 1 adds one, from 1 to
    // 0 takes one off.
    _shared._PersistentCount += object->IsPersistent() - wasPersistent;
  });
}

// When all has been read

void HyxQelContentsReader::MoveToEnd(const std::vector<HyxQelObject*>& objects) {
  // One after the other, so they end in the order of the list: 1, 2, 3, 4 with the list 2, 1
  // becomes 3, 4, 2, 1.
  for (HyxQelObject* const object : objects) _container._chain.MoveToEnd(object);
}

void HyxQelContentsReader::Correct() {
  _engine.TryExceptionalRattrap(_stream);
  for (const auto& [type, objects] : _toCorrect) {
    HyxQelVersionDefinition::Correction correct = nullptr;
    _definition.GetCorrection(type, correct);
    // A type gets on the list just when the engine asked for a correction, so the definition has
    // to have one.
    if (!correct) HyxQelnull();
    for (const HyxKept<HyxQelObject>& object : objects)
      if (!object->IsRemoved()) correct(*object);
  }
}

void HyxQelContentsReader::Unserialize_UnExtrapolate() {
  const bool isWanted = HyxWobMeasure::_Monitored && HyxWobMeasure::_Monitored->UndoExtrapolations;
  // The query that does it belongs to the topology library, which doesn't exist.
  if (isWanted && _container.GetTopologyCount() > 0)
    HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "CreateQelQueryUsefulLimits",
                                  "HyxQelQueryManager");
}

void HyxQelContentsReader::Unserialize_BigScaleRattrap() {
  // A model that has a smaller infinite value gets these.
  constexpr double usualInfinite = 1e7, usualModelSize = 1e6;
  // Remembered before it is overwritten, because the objects are reframed from the former value. A
  // model with 1e5 gets 1e7, and ReframeObjects is given 1e5.
  const double formerInfinite = _shared._Infinite;
  if (!HyxSettings::Get().HyxQelBigScaleRattrap || formerInfinite >= usualInfinite) return;
  _shared._Infinite = usualInfinite;
  _shared._ModelSize = usualModelSize;
  _container.ReframeObjects(formerInfinite);
}

void HyxQelContentsReader::Conclude() {
  // Must be taken before the end is told of, since a listener may then make objects. Theirs get
  // higher tags, and Freeze leaves them out.
  _lastTag = _shared._MaxTag;
  _container.SetFinishUnstream();
  // Just the first load into a factory marks it and gives it a file name.
  if (!(_shared._Status & HyxRootSharedDataQel::Unstreamed)) {
    _shared._Status |= HyxRootSharedDataQel::UnstreamedOnce;
    Unserialize_IsFilenamed();
  }
  TellOfEnd();
}

void HyxQelContentsReader::TellOfEnd() {
  _engine.LeaveReadModel();
  if (_subscriber) {
    HyxQelEventImplicitFactoryLife::UnStreaming(_subscriber, _container.GetExplicitFactory(), &_stream,
                                                HyxQelEventImplicitFactoryLife::After);
  }
}

void HyxQelContentsReader::Unserialize_IsFilenamed() {
  const char* const name = _engine.IsFilenamed();
  // A name that is there already stays. Otherwise "a/b/c" is stored with backslashes in place of
  // the slashes.
  if (!name || _shared._InitURL.GetLengthInChar() > 0) return;
  std::string path = name;
  std::ranges::replace(path, '/', '\\');
  _shared._InitURL = path.c_str();
}

void HyxQelContentsReader::Freeze() {
  if (_keepsStates) return;
  hyxvdlistmembers(&_container, _shared._ObjectCount);
  // Mostly these are all. A walk along the chain takes three times as long: it learns from each object where the next
  // one lies, and so waits for the memory of each.
  if (FreezeMade() == _shared._ObjectCount) return;
  for (HyxQelObject* object : _container.Objects())
    if (object->GetPersistentTag() <= _lastTag) object->PermanentFrozen();   // a listener may have made the others
}

unsigned HyxQelContentsReader::FreezeMade() {
  // The answer 0 stands for nothing done, as the states come from the record.
  if (_keepsStates) return 0;
  unsigned count = 0;
  for (const Made& made : _made) {
    // Needs the table, so the reader must still be alive with its table open.
    HyxQelObject* const object = Find(made.tag).object;
    if (!object) continue;
    object->PermanentFrozen();
    ++count;
  }
  return count;
}

// Between the two loads, any object may leave the factory.

void HyxQelContentsReader::LeaveTables(HyxQelRestToLoad& rest) {
  rest.lyingOn = TagsOf(_engine._lyingOn.get());
  rest.sharpness = TagsOf(_engine._sharpness.get());
  // The table changes its owner. The engine is left with null, so that two owners don't free it.
  rest.sharpnessLoadTable.reset(std::exchange(_engine._sharpnessLoadTable, nullptr));
}

void HyxQelContentsReader::TakeTables(HyxQelRestToLoad& rest) {
  const auto enter = [&](const std::vector<unsigned>& tags, void (HyxQelStreamQelImpl::*note)(HyxQelObject*)) {
    // Tags whose objects have left the factory since LeaveTables are dropped here.
    for (const unsigned tag : tags)
      if (HyxQelObject* const object = HyxQelContentsReader::Find(tag).object) (_engine.*note)(object);
  };
  enter(rest.lyingOn, &HyxQelStreamQelImpl::ObjectWithLyingOnStream);
  enter(rest.sharpness, &HyxQelStreamQelImpl::ObjectWithSharpnessData);
  // A table that the engine has made meanwhile is kept, and then the other one stays with the
  // rest.
  if (!_engine._sharpnessLoadTable) _engine._sharpnessLoadTable = rest.sharpnessLoadTable.release();
}
