/*
 * Takes the attributes of a factory out of a stream and puts them on their objects. Open reads the
 * classes once and keeps the reader in the engine; ReadRecords then makes attributes without data
 * and notes their carriers, and ReadValues, called once for each pass, reads the data and
 * attaches. The stages share _records, and a carrier refers to its record by number, so that an
 * attribute may be exchanged for a black box in between. ReadForeignLinks only looks ahead through
 * the same section. Whatever a broken-off load leaves unattached is deleted with the reader.
 */
#include "HyxQelAttributeReader.h"
#include "../Loading/HyxQelRestToLoad.h"
#include "HyxAttributeLastChance.h"
#include "HyxAttributeRecords.h"
#include "HyxFile.h"
#include "HyxForeignGeometryData.h"
#include "HyxGeoObInErrorDataQel.h"
#include "HyxGuards.h"
#include "HyxHashDico.h"
#include "HyxMathDebug.h"
#include "HyxQelAttributeBlackBox.h"
#include "HyxQelAttributePurify.h"
#include "HyxQelEvents.h"
#include "HyxQelImprintAttribute.h"
#include "HyxQelIncrementalStreamLocalData.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamList.h"
#include "HyxQelStreamVersion.h"
#include "HyxQelTransaction.h"
#include "HyxReadableText.h"
#include "HyxRootContainerQel.h"
#include "HyxRootSharedDataQel.h"
#include "HyxSettings.h"
#include "HyxTalvexError.h"
#include "HyxTopImprintAttributeServices.h"
#include "HyxWobMeasure.h"
#include <algorithm>
#include <array>
#include <cstdint>
#include <fstream>

using namespace HyxAttributeRecords;

namespace {

typedef unsigned long long u64;

// Both sizes go to CheckCount before a vector is sized by a count from the stream. Three numbers
// of 4 bytes give the 12.
constexpr unsigned smallestRecord = 12;       // of a compact one: its class, and two counts of links
constexpr unsigned smallestDefinition = 20;   // its header and its version

// For a section whose headers, counts and lengths don't fit together.
[[noreturn]] void RefuseSection() { HyxQelStreamQelImpl::CorruptedContainerThrow(); }

// Boxes are dropped only if all three hold: the OGM stream is active, a measure is monitored, and
// that measure has NoBlackBoxes set.
bool AreBlackBoxesKept() {
  return !HyxOGM_STREAM::IsActive() || !HyxWobMeasure::_Monitored || !HyxWobMeasure::_Monitored->NoBlackBoxes;
}

// Opens the header of a section or of a record in it, and answers its end.
u64 OpenHeader(HyxQelStreamQelImpl& engine, HeaderKind kind, unsigned number) {
  // Sections carry the number 0, while definitions and records count from 1. A header of another
  // kind, or out of sequence, refuses the whole section. The caller must hand the answered end to
  // the matching CloseReadAttrHeader.
  HyxQelAttrHeaderStream header;
  u64 end;
  engine.OpenReadAttrHeader(header, end);
  if (header.kind != kind || header.number != number) RefuseSection();
  return end;
}

// Says, while it lives, that the stream reads the data of this attribute. That may hold a whole model, with attributes
// of its own.
class CurrentAttribute {
public:
  CurrentAttribute(const HyxMathStreamImpl& stream, HyxQelAttribute* attribute, u64 start, u64 length)
      : _stream(HyxMathStreamImpl::_CurrentAttributeStream, &stream),
        _attribute(HyxMathStreamImpl::_CurrentAttribute, attribute),
        _start(HyxMathStreamImpl::_CurrentAttributeStartPosition, start),
        _length(HyxMathStreamImpl::_CurrentAttributeLength, length) {}

private:
  // Each scoped value sets one static member of HyxMathStreamImpl while this object lives. An
  // attribute nested in the data covers the values of the outer one until its own object ends.
  const HyxScopedValue<const HyxMathStreamImpl*> _stream;
  const HyxScopedValue<HyxQelAttribute*> _attribute;
  const HyxScopedValue<u64> _start, _length;
};

// The log of a class that the policy folder gets at each load: which factory holds it.
std::string DescribeFactory(const HyxRootSharedDataQel& shared) {
  // Factory 7 gives "007.", and nothing more if it has no identifier.
  std::string line = HyxUnicodeString::Format("%03d.", shared._FactoryNumber).CastToCharPtr();
  if (shared._Uuid && !shared._Uuid->IsNull()) {
    const HyxUuid& id = *shared._Uuid;
    HyxTime time;
    // Word 2 of the identifier is taken as a time in seconds, and written out as a date between
    // the other words.
    time.Settime_t(id.GetWord(2));
    line += HyxUnicodeString::Format("%08X,", id.GetWord(0)).CastToCharPtr();
    line += time.ConvertToString("%Y %W %d %B %A %H h %M mn %S s,").CastToCharPtr();
    line += HyxUnicodeString::Format("%d %d", id.GetWord(1), id.GetWord(3)).CastToCharPtr();
  }
  return line + '\n';
}

// Answers null for a class that this process doesn't have, and warns the test harness.
const HyxQelAttributeDef* FindKnown(const char* domain, const char* name) {
  // A search that raises and a search that finds nothing end the same way, with null.
  // ReadDefinition then treats the class as unreadable, and the load goes on.
  const HyxQelAttributeDef* known = nullptr;
  HyxError* error = HyxErrorRaisedBy([&] { HyxQelAttributeDef::FindDefinition(domain, name, known); });
  if (error) {
    HyxError::Flush(error);
    HyxQelOutput::GetYbo() << " ** Warning : Search of Attribute definition <" << HyxTextForMessage(name)
                           << "> failed \n"
                           << " ** Warning : Throw in HyxQelAttributeDef::Search " << std::endl;
    return nullptr;
  }
  if (!known) {
    HyxQelOutput::GetYbo() << " ** Warning : Attribute definition <" << HyxTextForMessage(name) << "> is not found ! \n"
                           << " ** Warning : Might be missing attribute definition dll" << std::endl;
  }
  return known;
}

HyxQelStreamAttribute* Create(HyxQelAttrCreator creator) {
  // The attribute is owned here until the cast has worked. One that isn't a stream attribute is
  // therefore deleted, and Make goes on to a black box as if nothing had been created.
  std::unique_ptr<HyxQelAttribute> attribute(creator());
  HyxQelStreamAttribute* result = nullptr;
  if (attribute) CastTo(attribute.get(), result);
  if (result) attribute.release();
  return result;
}

bool IsForeign(const HyxQelAttributeDef* definition) { return definition->IsKindOf(HyxForeignGeometryData::GetId()); }

// Tells whether somebody has asked for objects that a light load leaves out.
bool IsOfPartialLoad(const HyxError& error) {
  // Both tests are needed, as the number alone doesn't tell the class of the error.
  return error.GetId() == HyxTalvexInternalError::PartlyLoaded && error.IsAKindOf("HyxTalvexInternalError");
}

// The texts are the parameters of the message.
[[noreturn]] void RaiseAttributeError(const char* messageId, const HyxUnicodeString& first,
                                      const HyxUnicodeString& second) {
  auto* const error = HyxGeoObInErrorDataQel::Make(messageId, first, second);
  error->SetAttributeError(first, second);
  error->Throw();
}

}

// The initialisers of _rest, _increment and _isLight use _engine, so _engine must stay declared
// before them. ReadRecord uses _rest untested in a light load, so the shared data must have its
// _RestToLoad before the reader is made.
HyxQelAttributeReader::HyxQelAttributeReader(HyxQelStream& stream, HyxQelContainer& container,
                                             HyxIQelUnknown* sizeSubscriber)
    : _stream(stream), _engine(stream.GetEngine()), _container(container), _subscriber(sizeSubscriber),
      _rest(_engine.IsPartialLoad() || _engine.IsComplementaryLoad() ? container.GetSharedData()->_RestToLoad.get()
                                                                     : nullptr),
      _increment(_engine.GetIncrementalLocalData()), _isLight(_engine.IsPartialLoad()) {}

HyxQelAttributeReader* HyxQelAttributeReader::Open(HyxQelStream& stream, HyxQelContainer& container,
                                                   HyxIQelUnknown* sizeSubscriber) {
  HyxQelStreamQelImpl& engine = stream.GetEngine();
  std::shared_ptr<HyxQelAttributeReader>& reader = engine._attributeReader;
  // The container and the subscriber of the first call stay in force. Later calls for the same
  // engine get the same reader, whatever they pass.
  if (!reader && (engine._Options & HyxQelStreamQelImpl::HoldsAttributes)) {
    reader = std::make_shared<HyxQelAttributeReader>(stream, container, sizeSubscriber);
    reader->ReadDefinitions();
  }
  return reader.get();
}

void HyxQelAttributeReader::Discard() {
  // Attributes are still in _records only if their pass of ReadValues hasn't come or was broken
  // off. One with references is already on an object, and must not be deleted here.
  for (const Record& record : _records)
    if (record.attribute && record.attribute->GetNbAttrRef() == 0) delete record.attribute;
  _records.clear();
  _carriers.clear();
}

// The classes

void HyxQelAttributeReader::ReadDefinitions() {
  const u64 end = OpenHeader(_engine, DefinitionsKind, 0);
  unsigned count;
  _engine.ReadULong(count);
  _engine.CheckCount(count, smallestDefinition);
  const HyxHashDico* policy = nullptr;
  GetAttributeLastChancePolicy(nullptr, &policy);

  _definitions.resize(count);
  for (unsigned k = 0; k < count; ++k) {
    const u64 recordEnd = OpenHeader(_engine, DefinitionKind, k + 1);
    ReadDefinition(_definitions[k]);
    _engine.CloseReadAttrHeader(recordEnd);
  }
  // A stream without any definition isn't held to the mandatory classes.
  if (policy && count > 0) CheckMandatoryClasses(*policy);
  _engine.CloseReadAttrHeader(end);
  // ForEachRecord goes back to this place each time, which lets ReadForeignLinks run before
  // ReadRecords over the same section.
  _recordsStart = _engine.GetReadPosition();
}

void HyxQelAttributeReader::ReadDefinition(Definition& stored) {
  _engine.ReadString(stored.domain);
  _engine.ReadString(stored.name);
  _engine.ReadLong(stored.version);
  // Both point into the strings of the definition, which must not change while they are in use.
  const char* const domain = stored.domain.c_str();
  const char* const name = stored.name.c_str();
  const HyxQelAttributeDef* const known = FindKnown(domain, name);
  if (known && known->IsKindOf(HyxQelImprintAttribute::GetId()) &&
      HyxTopImprintAttributeServices::IsOldImprintAttribute(name))
    HyxTopImprintAttributeServices::SetActive(_container.GetExplicitFactory());

  stored.definition = known;
  // A class is readable if this process has it, can create it, knows at least the stored version,
  // and isn't told to box it. With a known version of 3, data of version 2 or 3 is read, and data
  // of version 4 goes into a box.
  stored.isReadable = known && known->GetAttrId()->GetCreator() && stored.version <= known->GetAttrId()->GetVersion() &&
                      !known->IsForcedBlackBox();
  if (!stored.isReadable) {
    HyxQelAttributeDef::Lost(domain, name);
    // From here on the definition is that of the box, so code that uses stored.definition must not
    // take it for the real class unless isReadable is set.
    HyxQelAttributeBlackBox::SearchAttributeDef(domain, name, stored.version, stored.definition);
  }
  // Class C of domain D, known in version 2, gives "D.C.2". If it can't be read it gives
  // "D.C.2.BlackBox", or "D.C.BlackBox" if it isn't known at all. The version in the name is that
  // of this process, not the stored one.
  HyxUnicodeString fullName = HyxUnicodeString(domain) + "." + name;
  if (known) fullName = fullName + HyxUnicodeString::Format(".%d", known->GetAttrId()->GetVersion());
  if (!stored.isReadable) fullName = fullName + ".BlackBox";
  Publish(fullName);
}

// Tells those who follow the classes of a model.
void HyxQelAttributeReader::Publish(const HyxUnicodeString& fullName) {
  // The value is only a mark that isn't null; the dictionaries serve as sets of names.
  void* const seen = reinterpret_cast<void*>(1);
  _classNames.Insert(fullName, seen);
  if (HyxHashDico* const collector = HyxQelAttributeTypesHashDico::GetAttributeTypesHashDico())
    collector->Insert(fullName, seen);

  HyxUnicodeString folder;
  // The name comes from the stream, and must not lead out of the folder.
  if (!GetAttributeLastChancePolicy(&folder, nullptr) || !HyxIsPlainName(fullName.CastToCharPtr())) return;
  // There is one file for each full name, and each load appends a line to it.
  const std::string path = std::string(folder.CastToCharPtr()) + '/' + fullName.CastToCharPtr();
  std::ofstream(path, std::ios::app) << DescribeFactory(*_container.GetSharedData());
}

void HyxQelAttributeReader::CheckMandatoryClasses(const HyxHashDico& policy) const {
  int missing = 0;
  HyxUnicodeString first;
  // The iteration includes the index Size().
  for (HyxHashCodeIter i = policy.CreateIterator(); i <= policy.Size(); ++i) {
    const HyxUnicodeString& name = policy.ItemName(i);
    // The names are compared in full, with version and ending. A class that came as a black box
    // therefore doesn't satisfy an entry without ".BlackBox".
    if (reinterpret_cast<std::uintptr_t>(policy[i]) != HyxAttributeMandatory || _classNames.Locate(name)) continue;
    // One error tells of all missing classes: with two missing, its first text is ".2", and the
    // second is the name met first.
    if (missing++ == 0) first = name;
  }
  if (missing > 0)
    RaiseAttributeError("GeoObIntMandatoryApplicativeAttribute_ERR_1932", HyxUnicodeString::Format(".%d", missing),
                        first);
}

// The records

void HyxQelAttributeReader::ReadRecords() {
  // Order matters in this method: the carriers must all be noted before _owned is emptied, and the
  // counters are complete only after the last record.
  ForEachRecord([this](unsigned number, const Place& place) { ReadRecord(number, place); });
  _engine.ResetToRawBehaviour();   // an attribute may read objects of its own
  // It holds bare pointers to objects, and serves only while carriers are being noted.
  _owned.clear();
  if (_refusedObjects > 0) HyxWriteAttributeLog(_refusedObjects, HyxAttributeGarbageLog);
  CheckNumberOfRecords();
}

HyxQelAttributeReader::ForeignLinks HyxQelAttributeReader::ReadForeignLinks() {
  ForeignLinks links;
  // This spares a walk through all records when no class of the stream is foreign geometry.
  if (std::ranges::none_of(_definitions, IsForeign, &Definition::definition)) return links;
  ForEachRecord([&](unsigned number, const Place& place) {
    // The class number is stored in the record, but ReadRecords will read it again, so nothing
    // here changes what it does later.
    const u64 linksEnd = ReadHead(_records[number], place);
    if (!IsForeign(_definitions[_records[number].definition].definition)) return;
    ReadTagsAhead(linksEnd);
    // Every carrier is paired with every link: carriers 3 and 4 with links 7 and 8 give four
    // entries, two under each carrier.
    for (const unsigned carrier : _carrierTags)
      for (const unsigned link : _linkTags) links.emplace(carrier, link);
  });
  return links;
}

// Calls read(number, place) with the stream at the beginning of each record, and leaves it behind the last one.
void HyxQelAttributeReader::ForEachRecord(const RecordAction& read) {
  // The walk may be repeated, as it starts from a fixed place and resizing to the same count
  // leaves the records as they are.
  _engine.SetReadPosition(_recordsStart);
  const u64 end = OpenHeader(_engine, ContentsKind, 0);
  unsigned count;
  // This is the number of carriers of all records together. ReadCarriers holds the records to it,
  // so that the reserved room suffices.
  _engine.ReadULong(_maxCarriers, "nummaxAttr");
  _engine.CheckCount(_maxCarriers, sizeof(unsigned));
  _engine.OpenCloseReadULong(count, "storedAttr");
  _engine.CheckCount(count, smallestRecord);
  _records.resize(count);
  _carriers.reserve(_maxCarriers);

  if (_engine.GetStrControl().flags & HyxQelStreamControl::CompactAttributeRecords) {
    // Without records the two inner headers aren't looked for.
    if (count > 0) ForEachCompactRecord(read);
  } else {
    for (unsigned number = 0; number < count; ++number) {
      const u64 start = _engine.GetReadPosition();
      const u64 recordEnd = OpenHeader(_engine, AttributeKind, number + 1);
      // A record must not reach beyond its section, even if its own header is in order.
      if (recordEnd > end) RefuseSection();
      read(number, {start, recordEnd});
      _engine.CloseReadAttrHeader(recordEnd);
    }
  }
  _engine.CloseReadAttrHeader(end);
}

void HyxQelAttributeReader::ForEachCompactRecord(const RecordAction& read) {
  u64 recordsEnd, tableEnd;
  unsigned short level;
  // Opening and closing at once passes over the records, to get at the table of lengths behind
  // them. Only the place of the first record is kept.
  _engine.OpenReadStreamHeader(recordsEnd, level);
  const u64 firstRecord = _engine.GetReadPosition();
  _engine.CloseReadStreamHeader(recordsEnd, level);

  // All lengths stand behind the last record.
  _engine.OpenReadStreamHeader(tableEnd, level);
  std::vector<Place> places(_records.size());
  u64 start = firstRecord;
  // The records lie without gaps, so each start is the end of the one before. With the first at
  // 1000 and lengths of 40, 12 and 20, the record ends at 1040, has 12 bytes of carriers and links
  // and 20 of data, and the next starts at 1040.
  for (Place& place : places) {
    std::array<unsigned, 3> lengths;
    const u64 position = _engine.GetReadPosition();
    _engine.ReadULong_Scalable(lengths.data(), 3, "LgTotalObjData");
    // The lengths are scalable, so the room they take is measured, not assumed. It counts for the
    // size of the record in ReadRecord.
    place = {start, start + lengths[0], lengths[1], lengths[2], _engine.GetReadPosition() - position, true};
    start = place.end;
  }
  _engine.CloseReadStreamHeader(tableEnd, level);
  // The sums must end exactly where the records do. As no length is negative, this also keeps
  // every single place within the records.
  if (start != recordsEnd) RefuseSection();

  for (unsigned number = 0; number < places.size(); ++number) {
    // The position is set anew for each record, so read may return in the middle of one.
    _engine.SetReadPosition(places[number].start);
    read(number, places[number]);
  }
  // Reading records has led the stream back before the table, so it must be put behind it.
  _engine.SetReadPosition(tableEnd);
}

// Reads the class of the record, and answers where its links end.
HyxQelAttributeReader::u64 HyxQelAttributeReader::ReadHead(Record& record, const Place& place) {
  unsigned definitionNumber;
  _engine.ReadULong(definitionNumber, "DefID");
  // The numbers count from 1: with 5 definitions, 1 to 5 are valid and become the indices 0 to 4.
  if (definitionNumber == 0 || definitionNumber > _definitions.size()) RefuseSection();
  record.definition = definitionNumber - 1;

  unsigned linksLength = place.linksLength;
  // A compact record has this length in the table, any other has it in front of its carriers.
  if (!place.isCompact) _engine.ReadULong(linksLength, "LgObj");
  const u64 linksEnd = _engine.GetReadPosition() + linksLength;
  if (linksEnd > place.end) RefuseSection();
  return linksEnd;
}

void HyxQelAttributeReader::ReadRecord(unsigned number, const Place& place) {
  const HyxDumpComment comment(_stream, "HyxQelStreamAttribute");
  Record& record = _records[number];
  const u64 linksEnd = ReadHead(record, place);
  const Definition& definition = _definitions[record.definition];
  if (_isLight) {
    // A record that returns early keeps a null attribute, which ReadValues and Discard pass over.
    if (!IsWantedLight(definition, linksEnd)) return;
    // The numbers arrive in rising order, as the walk counts up. The binary search in ReadCarriers
    // depends on that.
    _rest->attributes.push_back(number);
  }
  short type;
  if (!ReadCarriers(number, definition, type)) return;
  HyxListPtrHyxIQelObject links;
  // Links are optional: if the carriers fill the part up to linksEnd, there is no count of links
  // to read.
  if (_engine.GetReadPosition() < linksEnd) ReadLinks(links);
  // Reading less is refused as well as reading more, for the length of the data or the data itself
  // must begin exactly here.
  if (_engine.GetReadPosition() != linksEnd) RefuseSection();

  record.dataLength = place.dataLength;
  if (!place.isCompact) _engine.ReadULong(record.dataLength, "LgData");
  record.dataPosition = _engine.GetReadPosition();
  if (record.dataLength > place.end - record.dataPosition) RefuseSection();
  // The data is only stepped over. Make has to look behind it, where a grey box has its header.
  _engine.Advance(record.dataLength);

  record.attribute = Make(record, definition, place.end);
  if (!record.attribute) return;
  if (links.Size() > 0) record.attribute->SetLinks(links);
  // The bytes of the record are reported apart from those of its data. A record of 40 bytes with
  // 20 of data and 3 in the table counts as 23 and 20.
  if (_subscriber)
    HyxQelEventStreamSizeObject::UnStreamAttributeSize(
        _subscriber, type, const_cast<HyxQelAttributeDef*>(definition.definition),
        place.end - place.start - record.dataLength + place.bytesElsewhere, record.dataLength);
}

// Reads the tags of the objects that carry the attribute, and of those that it links to, and goes back.
void HyxQelAttributeReader::ReadTagsAhead(u64 linksEnd) {
  // The position is restored at the end, because ReadCarriers and ReadLinks read the same tags
  // once more, this time as objects.
  const u64 start = _engine.GetReadPosition();
  const auto read = [this](std::vector<unsigned>& tags) {
    unsigned count;
    _engine.ReadULong(count);
    _engine.CheckCount(count, sizeof(unsigned));
    tags.resize(count);
    for (unsigned& tag : tags) _engine.ReadULong(tag);
  };
  read(_carrierTags);
  _linkTags.clear();
  // The vector is emptied first, so that a record without links doesn't show those of the record
  // before.
  if (_engine.GetReadPosition() < linksEnd) read(_linkTags);
  _engine.SetReadPosition(start);
}

// Tells whether all objects of the record are there. A tag of 0 stands for the container, whose own attributes come
// with the rest, but for the list of the objects that were saved.
bool HyxQelAttributeReader::IsWantedLight(const Definition& definition, u64 linksEnd) {
  // Classes of read mode 0 are left out of a light load, except foreign geometry.
  if (definition.definition->GetReadMode() == 0 && !IsForeign(definition.definition)) return false;
  ReadTagsAhead(linksEnd);
  bool isThere = definition.definition->IsKindOf(HyxQelStreamList::GetId());
  const auto find = [&](unsigned tag) {
    if (tag != 0) isThere = _engine.ExtFindObjectFromTag(tag);
    return isThere;
  };
  return std::ranges::all_of(_carrierTags, find) &&
         std::ranges::all_of(_linkTags, [&](unsigned tag) { return tag == 0 || _engine.ExtFindObjectFromTag(tag); });
}

// Notes which objects carry the attribute, and answers whether there are any.
bool HyxQelAttributeReader::ReadCarriers(unsigned number, const Definition& definition, short& type) {
  _engine.PrepareToObjectUnstreaming();
  _engine.PrepareToProcessAnObject(0);
  unsigned count;
  _engine.ReadLinkedObjectsCount(nullptr, count);
  // The subtraction can't wrap, as this very test keeps _carriers within _maxCarriers. With room
  // for 10 and 8 noted, a count of 3 is refused.
  if (count > _maxCarriers - _carriers.size()) RefuseSection();
  const bool isSingle = _engine.GetVersionNumber() >= HyxQelStreamVersion::WithSingleOwnership &&
                        _engine.IsCleanAuthorized() && definition.definition->IsSingleExclusiveOwnership();
  // True only in the load of the rest, for a record that the light load has taken. Such a record
  // may still serve objects that are made again.
  const bool isLoadedBefore = _rest && !_isLight && std::ranges::binary_search(_rest->attributes, number);
  CarrierType carrierType;
  unsigned refused = 0, leftAlone = 0, noted = 0;
  for (unsigned k = 0; k < count; ++k) {
    HyxIQelObject* link;
    _engine.ReadObject(link, "", /*zeroIsContainer*/ 1);
    // The container has to be recognised by its link, and is then replaced by the one that the
    // reader was given.
    HyxQelObject* const object =
        link && link == _engine.GetAssociatedContainer() ? &_container : HyxQelObject::GetImpl(link);
    // Such an object enters none of the counts. If a record has no others, it isn't explained to
    // CheckNumberOfRecords.
    if (!object) continue;
    // This comes before the test of ownership, so that an object left alone doesn't take a place
    // in _owned.
    if (IsLeftAlone(*object, isLoadedBefore)) {
      ++leftAlone;
      continue;
    }
    // The first attribute of the class wins, in the order of the stream. In a light load or that
    // of the rest, the object may also have one from earlier, which _owned doesn't know.
    const bool isOwned = isSingle && (!_owned.insert({object, definition.definition}).second ||
                                      (_rest && object->GetAttribute(definition.definition->GetAttrId())));
    if (isOwned) {
      ++refused;
      continue;
    }
    _carriers.push_back({number, HyxKeep(object)});
    carrierType.Add(*object);
    ++noted;
  }
  type = carrierType.Get();
  _refusedObjects += refused;
  // A record counts as left out only if no carrier remains. With three carriers of which two are
  // refused, it lives on for the third, and only _refusedObjects grows.
  if (refused + leftAlone > 0 && noted == 0) ++(isLoadedBefore ? _formerRecords : _avoidedRecords);
  return noted > 0;
}

// The load of the rest leaves an object alone that has got its attribute from the light load. An injection gives no
// attributes to what was there before: the factory, and the datums that stand for those of the record.
bool HyxQelAttributeReader::IsLeftAlone(HyxQelObject& object, bool isLoadedBefore) const {
  // The order of the tests decides: a record loaded before is judged by its objects alone, then
  // come the rules of a chain, and those of an injection last.
  if (isLoadedBefore) return WasThere(object);
  if (_increment && &object == &_container) return !_increment->IsLast();
  if (_increment) return !_increment->IsChronologicallyAlive(object.GetPersistentTag());
  if (!_engine.IsDedicatedToUnstreamByInjection()) return false;
  // An object that isn't the one registered under its own tag is left alone.
  return _container.GetSharedData()->_QuickTags->KeyLocate(object.GetPersistentTag()) != &object;
}

// Tells whether the factory had the object before this load.
bool HyxQelAttributeReader::WasThere(HyxQelObject& object) const {
  // An index of 0 means that the table of this load doesn't list the object. The container counts
  // as there in any case.
  return &object == &_container || _container.GetSharedData()->_QuickTags->GetIndex(&object) == 0;
}

void HyxQelAttributeReader::ReadLinks(HyxListPtrHyxIQelObject& links) {
  _engine.PrepareToProcessAnObject(0);
  unsigned count;
  _engine.ReadLinkedObjectsCount(nullptr, count);
  for (unsigned k = 0; k < count; ++k) {
    HyxIQelObject* link;
    _engine.ReadObject(link);
    links.Append(link);
  }
}

// Makes the attribute without its data, or a black box with it. The answer is null if black boxes aren't kept.
HyxQelStreamAttribute* HyxQelAttributeReader::Make(Record& record, const Definition& definition, u64 end) {
  std::optional<HyxQelGreyBoxHeader> header;
  const bool isGrey = HyxQelStreamQelImpl::IsGreyBox();
  if (isGrey) {
    unsigned char hasHeader = 0;
    // The header is optional in two ways: the record may end right behind its data, or the mark
    // may say that none follows.
    if (_engine.GetReadPosition() < end) _engine.ReadBoolean(hasHeader, "SaveStatus");
    else if (HyxQelStreamQelImpl::IsNewGreyBoxForbidden())
      _container.GetSharedData()->_Status |= HyxRootSharedDataQel::WithoutGreyBoxes;
    if (hasHeader && _engine.GetReadPosition() < end) header.emplace().Read(_stream);
  }

  const HyxQelAttrCreator creator = definition.isReadable ? definition.definition->GetAttrId()->GetCreator() : nullptr;
  // A header whose version can't be resolved leads to a box even if the class is readable. One
  // that can be gives the control under which ReadData reads later.
  if (creator && (!header || header->ResolveVersion())) {
    if (header) record.control = *header;
    HyxQelStreamAttribute* attribute = nullptr;
    HyxError* error = HyxErrorRaisedBy([&] { attribute = Create(creator); });
    // In a grey box stream a creator that raises costs only this attribute, which becomes a box.
    // Otherwise the error ends the load.
    if (error && !isGrey) error->Throw();
    HyxError::Flush(error);
    if (attribute) return attribute;
  }
  if (!AreBlackBoxesKept()) {
    // The count lets CheckNumberOfRecords tell this record from one that was lost.
    ++_avoidedRecords;
    return nullptr;
  }
  return MakeBlackBox(record, header);
}

// A box without a header gets one that says how this stream is written.
HyxQelStreamAttribute* HyxQelAttributeReader::MakeBlackBox(Record& record, std::optional<HyxQelGreyBoxHeader> header) {
  const bool mayAddHeader = HyxQelStreamQelImpl::IsGreyBox() && !HyxQelStreamQelImpl::IsNewGreyBoxForbidden();
  if (!header && mayAddHeader) header.emplace(_engine.GetStrControl());
  const Definition& definition = _definitions[record.definition];
  const HyxQelAttributeDef* stored;
  // The search is repeated with the stored names, as the definition is that of the real class if
  // it was readable and failed later.
  HyxQelAttributeBlackBox::SearchAttributeDef(definition.domain.c_str(), definition.name.c_str(), definition.version,
                                              stored);
  std::unique_ptr<HyxQelAttributeBlackBox> box(HyxQelAttributeBlackBox::CreateForDefinition(stored, header));
  // The stream may stand behind the header or wherever a failed attempt ended, so the box must go
  // back to the beginning of the data.
  _engine.SetReadPosition(record.dataPosition);
  box->UnstreamBox(_stream, record.dataLength);
  // The box has its data now, and the 0 keeps ReadValues from reading it again.
  record.dataPosition = 0;
  return box.release();
}

// Every record must have given an attribute, unless it was left out on purpose. In a chain, objects may have gone
// since.
void HyxQelAttributeReader::CheckNumberOfRecords() const {
  const int made = std::count_if(_records.begin(), _records.end(), [](const Record& r) { return r.attribute; });
  const int stored = _records.size();
  // Of 10 records, 7 made, 2 avoided and 1 former add up. A light load and a chain aren't checked,
  // since they leave out records without counting them all.
  if (_isLight || _increment || stored == made + _avoidedRecords + _formerRecords) return;
  if (HyxSettings::Get().QelDebugConvertToPoly) return;   // the parts of bodies are gone, with their attributes
  HyxQelOutput::GetYbo() << "<** HyxQelStreamQelImpl::Unserialize_Attributes_Foundation()  \n"
                         << "      Unexpected inconsistency  \n"
                         << "          _NbAttr                   =  " << stored << '\n'
                         << "          _NbAttrAvoided            =  " << _avoidedRecords << '\n'
                         << "          NbUnstreamBeforeThisLoad  =  " << _formerRecords << '\n'
                         << "          NbUnstreamForThisLoad     =  " << made << std::endl;
  RefuseSection();
}

// The data

void HyxQelAttributeReader::ReadValues(Pass pass) {
  // The caller's position is put back at the end, as the data lies all over the section.
  const u64 position = _engine.GetReadPosition();
  enum State : char { OfOtherPass, ToAttach, Dropped };
  // The state is settled before any data is read. An attribute that turns into a black box on the
  // way is therefore still attached in this pass, whatever its new type.
  std::vector<State> states(_records.size(), OfOtherPass);
  for (size_t i = 0; i < _records.size(); ++i) {
    Record& record = _records[i];
    if (!record.attribute) continue;
    if (record.attribute->IsATypeOf(HyxForeignGeometryData::GetId()) != (pass == ForeignGeometry)) continue;
    const HyxQelAttrId& id = *record.attribute->GetQelAttrId();
    const HyxAttributeLastChance policy = GetAttributeLastChance(id);
    // The error comes before this pass has attached anything, since attaching waits for the second
    // loop. The attributes made so far stay in _records for Discard.
    if (policy == HyxAttributeForbidden)
      RaiseAttributeError("GeoObIntForbiddenApplicativeAttribute_ERR_1931", id.GetAttributeClassName(),
                          id.GetDomainName());
    states[i] = policy == HyxAttributeDelete ? Dropped : ToAttach;
    // A position of 0 means that there is nothing left to read, as with a black box.
    if (states[i] == ToAttach && record.dataPosition != 0) ReadData(record);
  }

  // Attaching starts only when the data of the whole pass has been read. An attribute with several
  // carriers is put on each of them, and an object removed in the meantime is passed over.
  for (const Carrier& carrier : _carriers)
    if (states[carrier.record] == ToAttach && !carrier.object->IsRemoved())
      Attach(*carrier.object, _records[carrier.record].attribute);
  for (size_t i = 0; i < _records.size(); ++i) {
    if (states[i] == OfOtherPass) continue;
    // Taking the attribute out of the record keeps the other pass and Discard away from it. It is
    // deleted if the policy dropped it or no carrier took it.
    HyxQelStreamAttribute* const attribute = std::exchange(_records[i].attribute, nullptr);
    if (attribute->GetNbAttrRef() == 0) delete attribute;
  }
  _engine.SetReadPosition(position);
}

void HyxQelAttributeReader::Attach(HyxQelObject& object, HyxQelAttribute* attribute) {
  // Foreign geometry that a conversion has copied brings its data along.
  const bool isConverted = HyxSettings::Get().QelDebugConvertToPoly;
  if (isConverted && attribute->IsATypeOf(HyxForeignGeometryData::GetId()) &&
      object.GetAttribute(attribute->GetQelAttrId()))
    return;
  // First, as the attribute may raise when it is already on the object.
  if (_rest && !_isLight && WasThere(object)) _rest->newAttributes.push_back({HyxKeep(&object), attribute});
  // The carriers share one attribute, and its count of references tells ReadValues afterwards
  // whether it may be deleted.
  object.PutAttribute(attribute);
}

// Reads the data of one attribute. If it can't, the attribute gives way to a black box with the same data.
void HyxQelAttributeReader::ReadData(Record& record) {
  const HyxQelStreamControl streamControl = _engine.GetStrControl();
  HyxError* error = HyxErrorRaisedBy([&] {
    // Only a record with a grey box header has a control of its own; the others are read under
    // that of the stream.
    if (record.control) _engine.SetStrControl(*record.control);
    ReadDataUnderControl(record);
  });
  _engine.SetStrControl(streamControl);   // an error may have left that of a nested record
  if (!error) {
    record.dataPosition = 0;
    return;
  }

  // The data isn't at fault here, so the error goes up instead of turning the attribute into a
  // black box.
  if (_isLight && IsOfPartialLoad(*error)) error->Throw();

  const HyxQelAttrId& id = *record.attribute->GetQelAttrId();
  if (HyxHashDico* const collector = HyxQelAttributeTypesHashDico::GetAttributeTypesHashDico()) {
    HyxUnicodeString fullName;
    id.GetFullName(fullName);
    collector->Insert(fullName + ".ERROR_Unstream", reinterpret_cast<void*>(1));
  }
  HyxQelOutput::GetOut()
      << "<** ERROR ** Unstream Attribute" << ClassDescription(id) << '\n'
      << "Qel Unstream : fail to load attribute.\n"
      << "This is generally due to the fact that the shared library this attribute belongs to is missing." << std::endl;
  // Under Ybo the failure is made visible as an error, unless the transaction is found. In all
  // other cases the load goes on with a box.
  if (HyxQelIsUnderYbo::IsUnderYbo() && !HyxQelTransaction::TrueSearch(HyxQelTransaction::StreamedObjectsOnly)) {
    HyxQelOutput::GetOut() << "en mode Ybo une erreur est volontairement generee." << std::endl;
    error->Throw();
  }
  HyxError::Flush(error);
  ReplaceByBlackBox(record);
}

void HyxQelAttributeReader::ReplaceByBlackBox(Record& record) {
  // The failed attribute must live until its links have been copied, since the box takes over only
  // the bytes of the data. The carriers needn't be told, as they know the record by its number.
  const std::unique_ptr<HyxQelStreamAttribute> failed(std::exchange(record.attribute, nullptr));
  std::optional<HyxQelGreyBoxHeader> header;
  // The header is rebuilt from the control of the record, so that the box keeps how its data was
  // written.
  if (record.control) header.emplace(*record.control);
  record.attribute = MakeBlackBox(record, header);
  HyxListPtrHyxIQelObject links;
  failed->GetLinks(links);
  if (links.Size() > 0) record.attribute->SetLinks(links);
}

// Some data can be read under one of several controls only. The classes for which only the plain one has worked are
// remembered.
void HyxQelAttributeReader::ReadDataUnderControl(Record& record) {
  constexpr auto retryFlags = HyxQelStreamControl::RetriesAndUtilities | HyxQelStreamControl::Retries;
  const HyxQelStreamControl control = _engine.GetStrControl();
  // Unless both flags are set there is nothing to vary, and a single attempt decides.
  if ((control.flags & retryFlags) != retryFlags) return ReadDataOnce(record);

  // Reads with both flags off, and puts the control back whether or not this has worked. The error
  // is answered, not raised, so that the caller can choose the next attempt.
  const auto readPlainly = [&] {
    HyxQelStreamControl plain = control;
    plain.flags &= ~retryFlags;
    _engine.SetStrControl(plain);
    HyxError* const error = HyxErrorRaisedBy([&] { ReadDataOnce(record); });
    _engine.SetStrControl(control);
    return error;
  };
  const auto tell = [&](const char* what) {
    HyxQelOutput::GetOut() << what << ClassDescription(*record.attribute->GetQelAttrId()) << std::endl;
  };

  const HyxQelAttrId& id = *record.attribute->GetQelAttrId();
  const std::string key = std::string(id.GetAttributeClassName()) + ';' + id.GetDomainName();
  const bool isPlain = _engine._plainAttributeClasses.contains(key);
  // A remembered class starts with the plain control. If that fails this time, the other one is
  // still tried below.
  HyxError* error = isPlain ? readPlainly() : nullptr;
  if (isPlain && !error) return tell(" Specific Era23 Saved Recovered Attribute");
  HyxError::Flush(error);

  // The option is set only during this attempt, and must be taken back before the error is looked
  // at, or it would stay on for the attributes that follow.
  _engine._Options |= HyxQelStreamQelImpl::SecondAttempt;
  error = HyxErrorRaisedBy([&] { ReadDataOnce(record); });
  _engine._Options &= ~HyxQelStreamQelImpl::SecondAttempt;
  // A remembered class has had its plain attempt already, so its error goes up at once.
  if (error && !isPlain) {
    HyxError::Flush(error);
    error = readPlainly();
    // A plain read that ran beyond the data still counts for this attribute, but isn't taken as
    // proof for the whole class.
    if (!error && _engine.GetReadPosition() <= record.dataPosition + record.dataLength) {
      _engine._plainAttributeClasses.insert(key);
      tell(" Specific Era23 Saved  DECLARE Attribute recovery");
    }
  }
  // ReadData catches this and makes the black box.
  if (error) error->Throw();
}

void HyxQelAttributeReader::ReadDataOnce(Record& record) {
  const u64 end = record.dataPosition + record.dataLength;
  const HyxQelAttrId& id = *record.attribute->GetQelAttrId();
  // An earlier attempt may have stopped anywhere, so each one starts again at the first byte of
  // the data.
  _engine.SetReadPosition(record.dataPosition);
  const CurrentAttribute current(_engine, record.attribute, record.dataPosition, record.dataLength);
  {
    const HyxDumpComment comment(_stream, id.GetAttributeClassName());
    record.attribute->UnStream(_stream);
  }
  // The unsigned difference wraps when bytes are left, and the cast makes it negative: with the
  // end at 120, a position of 116 gives -4, and 123 gives 3.
  const long long excess = static_cast<long long>(_engine.GetReadPosition() - end);
  HyxFollowUpAttributePurify(static_cast<int>(excess), &id);
  // Reading too far is only reported. The attribute is kept, and ReadValues sets the position for
  // the next one anyway.
  if (excess > 0)
    HyxQelOutput::GetOut() << "<** ERROR ** Unstream Reading too far \n for Attribute" << ClassDescription(id)
                           << std::endl;
}
