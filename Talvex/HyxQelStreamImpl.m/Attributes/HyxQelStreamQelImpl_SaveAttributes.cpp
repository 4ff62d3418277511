// How the attributes of the saved objects are written: first the classes, then one record for each attribute.
#include "HyxAttributeRecords.h"
#include "HyxQelAttributeBlackBox.h"
#include "HyxQelEvents.h"
#include "HyxQelObject.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxRootSharedDataQel.h"
#include <algorithm>
#include <array>
#include <span>
#include <unordered_map>

using namespace HyxAttributeRecords;

// Queues one pair of attribute and object for the next save. An attribute on three objects is
// queued three times, and AttributeWriter later merges these into one record.
void HyxQelStreamQelImpl::StreamAttributesToDo(HyxIQelUnknown* object, HyxQelAttribute* attribute) {
  if (!object || !attribute) HyxQelnull();
  if (!attribute->IsPersistent()) return;
  HyxQelStreamAttribute* saved;
  CastTo(attribute, saved);
  const HyxQelAttributeDef* definition = saved ? saved->GetAttributeDef() : nullptr;
  // A black box stands for an attribute of another definition. If it knows that one, it is written
  // in place of its own; otherwise its own stays.
  if (HyxQelAttributeBlackBox * box; saved && HyxQelAttributeBlackBox::CastToBlackBox(saved, box)) {
    const HyxQelAttributeDef* stored;
    box->FindDef(stored);
    if (stored) definition = stored;
  }
  // This also covers an attribute that failed the cast: its definition is null, so saved is not
  // null below.
  if (!definition || !definition->GetAttrId()) return;
  HyxQelObject* const carrier = object->IsQelKb();
  // The references are taken by hand here and given back by Releaser, when the queue or the writer
  // lets go of the entry.
  carrier->AddRef();
  saved->AddAttrRef();
  _attributes.push_back({Kept<HyxQelStreamAttribute>(saved), definition, Kept<HyxQelObject>(carrier)});
  DefineIfContainingAttributes(1);
}

void HyxQelStreamQelImpl::Releaser::operator()(HyxQelStreamAttribute* attribute) const { attribute->ReleaseAttrRef(); }
void HyxQelStreamQelImpl::Releaser::operator()(HyxQelObject* object) const { object->Release(); }

// The queue of attributes in the order of the stream: each attribute, and each definition, is numbered when it is met
// first. An attribute that several objects carry has one record.
//
// Whoever hears of the save, and the code of an attribute itself, may remove objects. An attribute whose objects have
// all gone when its turn comes has no record.
class HyxQelStreamQelImpl::AttributeWriter {
public:
  // Numbers the queue in one pass. If A carries X and Y, and B carries X, the queue (X,A), (Y,A),
  // (X,B) gives the records X=0 and Y=1 and the carriers 0, 1, 0.
  AttributeWriter(HyxQelStream& stream, std::vector<QueuedAttribute> queue, bool withStatus, HyxIQelUnknown* subscriber)
      : _stream(stream), _engine(stream.GetEngine()), _withStatus(withStatus), _subscriber(subscriber) {
    _records.reserve(queue.size());   // most attributes belong to one object
    _carriers.reserve(queue.size());
    for (QueuedAttribute& entry : queue) {
      // The number must be taken before the attribute is moved out. An entry for a known attribute
      // keeps its reference until the queue goes, so counts don't fall while the numbering goes
      // on.
      const auto [number, isNew] = Number(entry.attribute.get());
      if (isNew) _records.push_back({std::move(entry.attribute), Number(entry.definition)});
      _carriers.push_back({number, std::move(entry.object)});
    }
  }

  // Headers number the definitions from 1, which is why the records write their index plus 1 as
  // DefID. Index 0 is thus DefID 1.
  void WriteDefinitions() {
    u64 section;
    _engine.OpenWriteAttrHeader({0, DefinitionsKind}, section);
    _engine.WriteULong(_definitions.size());
    unsigned number = 0;
    for (const HyxQelAttributeDef* definition : _definitions) {
      u64 record;
      _engine.OpenWriteAttrHeader({++number, DefinitionKind}, record);
      const HyxQelAttrId& id = *definition->GetAttrId();
      _engine.WriteString(id.GetDomainName());
      _engine.WriteString(id.GetAttributeClassName());
      _engine.WriteLong(id.GetVersion());
      _engine.CloseWriteAttrHeader(record);
    }
    _engine.CloseWriteAttrHeader(section);
  }

  void WriteRecords() {
    // ForEachRecord takes the carriers in runs, so those of one record must be neighbours: 0, 1, 0
    // becomes 0, 0, 1. The stable sort keeps the objects of a record in queue order.
    const auto byRecord = [](const Carrier& a, const Carrier& b) { return a.record < b.record; };
    if (!std::is_sorted(_carriers.begin(), _carriers.end(), byRecord))
      std::stable_sort(_carriers.begin(), _carriers.end(), byRecord);

    u64 section;
    _engine.OpenWriteAttrHeader({0, ContentsKind}, section);
    // Both counts are filled in at the end. Objects may be removed while the records are written,
    // so the final numbers aren't known yet.
    const u64 carrierCount = _engine.OpenWriteULong("nummaxAttr");
    const u64 recordCount = _engine.OpenWriteULong("storedAttr");
    if (_engine.GetStrControl().flags & HyxQelStreamControl::CompactAttributeRecords) WriteCompactRecords();
    else ForEachRecord([this](const Record& record, Carriers carriers) { WriteRecord(record, carriers); });
    _engine.CloseWriteULong(carrierCount, _writtenCarriers);
    _engine.CloseWriteULong(recordCount, _writtenRecords);
    _engine.CloseWriteAttrHeader(section);
  }

private:
  typedef unsigned long long u64;

  struct Record {
    Kept<HyxQelStreamAttribute> attribute;   // until it is written
    unsigned definition;
  };
  struct Carrier {
    unsigned record;
    Kept<HyxQelObject> object;   // until then, too
  };
  typedef std::span<const Carrier> Carriers;   // of one record

  // A compact record that is written, with the number of bytes that it, its links and its data take.
  struct Written {
    unsigned definition;
    short type;
    std::array<unsigned, 3> lengths;
  };

  // Gives the index of the record and whether it is new. A new index is the present size of
  // _records, so the caller must add the record before it asks for the next one.
  std::pair<unsigned, bool> Number(HyxQelStreamAttribute* attribute) {
    constexpr unsigned ofOneObject = 2;   // the object and the queue
    const unsigned next = _records.size();
    // This spares the map for the common case. Two objects that carry one attribute make four
    // references, two of their own and two of the queue, and so go through the map.
    if (attribute->GetNbAttrRef() <= ofOneObject) return {next, true};   // no other object can carry it
    const auto [entry, isNew] = _shared.try_emplace(attribute, next);
    return {entry->second, isNew};
  }

  // Numbers definitions from 0 in the order of first use. The index in the map and the place in
  // _definitions stay equal, which TellSize relies on.
  unsigned Number(const HyxQelAttributeDef* definition) {
    const auto [entry, isNew] = _definitionNumbers.try_emplace(definition, _definitions.size());
    if (isNew) _definitions.push_back(definition);
    return entry->second;
  }

  // Calls write for each record that still has an object, and never with an empty span. The
  // counters go up before the call, so WriteRecord numbers its headers from 1 without gaps even if
  // records were dropped.
  template <class Action> void ForEachRecord(Action write) {
    auto first = _carriers.begin();
    for (unsigned number = 0; number < _records.size(); ++number) {
      const auto last = std::find_if(first, _carriers.end(), [&](const Carrier& c) { return c.record != number; });
      // Removal is tested only now, since writing an earlier record may have removed objects.
      // Those left move to the front: of five carriers with two removed, the span holds three.
      const auto end = std::remove_if(first, last, [](const Carrier& c) { return c.object->IsRemoved(); });
      if (first != end) {
        _writtenCarriers += end - first;
        ++_writtenRecords;
        write(_records[number], Carriers(first, end));
      }
      // The references go as soon as the turn of the record is over, whether it was written or
      // not. The loop also moves first on to the next run.
      _records[number].attribute.reset();
      for (; first != last; ++first) first->object.reset();
    }
  }

  // Writes one record with its own header. The lengths of links and data stand before what they
  // measure, so room is left for each and filled in afterwards.
  void WriteRecord(const Record& record, Carriers carriers) {
    const u64 start = _engine.GetLength();
    u64 header;
    _engine.OpenWriteAttrHeader({_writtenRecords, AttributeKind}, header);
    const HyxDumpComment comment(_stream, "HyxQelStreamAttribute");
    _engine.WriteULong(record.definition + 1, "DefID");
    const u64 linksLength = _engine.OpenWriteULong("LgObj");
    // WriteLinks runs as an argument, hence before the length is closed: its bytes land after the
    // open field and the field then gets their number.
    _engine.CloseWriteULong(linksLength, WriteLinks(*record.attribute, carriers));
    const u64 dataLength = _engine.OpenWriteULong("LgData");
    const unsigned length = WriteData(*record.attribute);
    _engine.CloseWriteULong(dataLength, length);
    WriteStatus(*record.attribute);
    _engine.CloseWriteAttrHeader(header);
    // Everything but the data counts as overhead. A record of 120 bytes with 80 of data is told as
    // 40 and 80.
    TellSize(record.definition, TypeOf(carriers), _engine.GetLength() - start - length, length);
  }

  // Writes the bodies without headers in a first section and their lengths in a second. The second
  // has one entry for each written record, in the same order, which is the only tie between them.
  void WriteCompactRecords() {
    std::vector<Written> table;
    table.reserve(_records.size());
    u64 position;
    unsigned short level;
    _engine.OpenWriteStreamHeader(position, level);
    ForEachRecord([&](const Record& record, Carriers carriers) {
      const HyxDumpComment comment(_stream, "HyxQelStreamAttribute");
      const u64 start = _engine.GetLength();
      _engine.WriteULong(record.definition + 1, "DefID");
      const unsigned linksLength = WriteLinks(*record.attribute, carriers);
      const unsigned dataLength = WriteData(*record.attribute);
      WriteStatus(*record.attribute);
      // The first length covers the whole body: DefID, links, data and status. The other two are
      // parts of it.
      table.push_back({record.definition, TypeOf(carriers), {LengthSince(start), linksLength, dataLength}});
      TellSize(record.definition, table.back().type, 0, dataLength);   // the rest is known when its lengths are written
    });
    _engine.CloseWriteStreamHeader(position, level);

    _engine.OpenWriteStreamHeader(position, level);
    for (const auto& [definition, type, lengths] : table) {
      const u64 start = _engine.GetLength();
      const auto& [all, links, data] = lengths;
      _engine.WriteULong_Scalable(lengths.data(), 3, "LgTotalObjData");
      // Adds the overhead left out above. With a body of 100 bytes, 70 of them data, and 5 bytes
      // for its lengths, that is 35.
      TellSize(definition, type, all - data + _engine.GetLength() - start, 0);
    }
    _engine.CloseWriteStreamHeader(position, level);
  }

  // Writes the tags of the objects that carry the attribute, and of those that it links to. Answers how many bytes that
  // took.
  unsigned WriteLinks(const HyxQelStreamAttribute& attribute, Carriers carriers) {
    const u64 start = _engine.GetLength();
    _engine.PrepareToObjectStreaming();
    _engine.PrepareToProcessAnObject(0);
    _engine.WriteLinkedObjectsCount(nullptr, carriers.size());
    for (const Carrier& carrier : carriers)
      _engine.WriteObject(nullptr, static_cast<HyxIQelObject*>(carrier.object->GetInterface()), "", 1);

    // A tag means nothing in another factory.
    const auto* const shared = carriers[0].object->GetSharedData();
    attribute.GetLinks(_links);
    _engine.PrepareToProcessAnObject(0);
    _engine.WriteLinkedObjectsCount(nullptr, _links.Size());
    for (const HyxIQelObject* link : _links) {
      const HyxQelObject* const linked = HyxQelObject::GetImpl(link);
      // A foreign or unknown link is written as null and not left out, because the count before
      // the list has already included it.
      _engine.WriteObject(nullptr, linked && linked->GetSharedData() == shared ? link : nullptr, "", 1);
    }
    _engine.ResetToRawBehaviour();
    return LengthSince(start);
  }

  // Runs the attribute's own Stream and measures what it wrote. An error is reported with the
  // class of the attribute and then thrown on, so the save doesn't go on with half an attribute.
  unsigned WriteData(const HyxQelStreamAttribute& attribute) {
    const u64 start = _engine.GetLength();
    const HyxQelAttrId& id = *attribute.GetQelAttrId();
    try {
      const HyxDumpComment comment(_stream, id.GetAttributeClassName());
      attribute.Stream(_stream);
    } catch (HyxError* error) {
      HyxQelOutput::GetOut() << "<** ERROR ** Stream Attribute" << ClassDescription(id) << '\n'
                             << "Qel Stream : fail to write attribute.\n"
                             << "This is generally due to applicative code." << std::endl;
      error->Throw();
    }
    return LengthSince(start);
  }

  // Lengths have 32 bits in the format. What is longer could not be read again.
  unsigned LengthSince(u64 start) const {
    const u64 length = _engine.GetLength() - start;
    if (length > 0xFFFFFFFF) _engine.InvalidValue("length of an attribute");
    return static_cast<unsigned>(length);
  }

  // With status on, each record gets the boolean, true or false, so that a reader knows whether a
  // header of the grey box follows. With status off nothing is written.
  void WriteStatus(HyxQelStreamAttribute& attribute) {
    if (!_withStatus) return;
    HyxQelAttributeBlackBox* box;
    HyxQelAttributeBlackBox::CastToBlackBox(&attribute, box);
    const bool hasHeader = box && box->GetGreyBox();
    _engine.WriteBoolean(hasHeader, "SaveStatus");
    if (hasHeader) box->GetGreyBox()->Write(_stream);
  }

  // All the objects still present take part in the type, not just the first one.
  static short TypeOf(Carriers carriers) {
    CarrierType type;
    for (const Carrier& carrier : carriers) type.Add(*carrier.object);
    return type.Get();
  }
  void TellSize(unsigned definition, short type, u64 overhead, u64 length) const {
    if (!_subscriber) return;
    // The event wants a definition that isn't const, hence the cast. The index is the one from 0,
    // not the DefID.
    auto* const known = const_cast<HyxQelAttributeDef*>(_definitions[definition]);
    HyxQelEventStreamSizeObject::StreamAttributeSize(_subscriber, type, known, overhead, length, 0);
  }

  HyxQelStream& _stream;
  HyxQelStreamQelImpl& _engine;
  const bool _withStatus;
  HyxIQelUnknown* const _subscriber;
  // The place in this vector is the number that the carriers refer to, so records are emptied
  // after use but never erased.
  std::vector<Record> _records;
  std::vector<Carrier> _carriers;
  unsigned _writtenRecords = 0, _writtenCarriers = 0;
  std::vector<const HyxQelAttributeDef*> _definitions;
  std::unordered_map<const HyxQelAttributeDef*, unsigned> _definitionNumbers;
  // Holds only attributes with more than two references when they were numbered.
  std::unordered_map<HyxQelStreamAttribute*, unsigned> _shared;
  HyxListPtrHyxIQelObject _links;
};

void HyxQelStreamQelImpl::Serialize_QelAttributes(HyxQelStream& stream, HyxRootSharedDataQel* shared,
                                                  HyxQelContainer* container, int, HyxIQelUnknown* sizeSubscriber) {
  if (!shared || !container) HyxQelnull();
  if (_attributes.empty()) return;
  const HyxDumpComment comment(stream, "HyxQelStreamQelImpl::StreamAttributesWrite");
  // The status needs both: grey boxes on for the process, and shared data that doesn't refuse
  // them.
  const bool withStatus = IsGreyBox() && !(shared->_Status & HyxRootSharedDataQel::WithoutGreyBoxes);
  // The queue is moved out first, so _attributes is empty for the next save even if this one
  // throws.
  AttributeWriter writer(stream, std::exchange(_attributes, {}), withStatus, sizeSubscriber);
  writer.WriteDefinitions();
  writer.WriteRecords();
}
