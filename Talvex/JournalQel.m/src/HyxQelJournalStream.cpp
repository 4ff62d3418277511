// Journals in a stream. A list is a factory record: its configuration, its internal journal, and its entries. Lists may
// be nested as deep as a file says, so the writer and the reader keep the open ones in a table instead of calling
// themselves.
#include "HyxGeoFactory.h"
#include "HyxJournalTrace.h"
#include "HyxKeptJournalInfo.h"
#include "HyxListOfHyxGeometries.h"
#include "HyxMathStreamError.h"
#include "HyxQelJournalItem.h"
#include "HyxQelJournalList.h"
#include "HyxQelObject.h"
#include "HyxQelStreamImpl.h"
#include "HyxSettings.h"
#include <deque>

namespace {

typedef unsigned long long u64;

// The mode of a factory record in which lists of links may stand anywhere.
constexpr int withLinksAnywhere = 1;

// What an entry is, as its code in the stream says.
enum EntryKind : unsigned short { OtherEntry = 0, ListEntry = 1, ItemEntry = 2 };

// The first byte of a list: one flag, and above it whether the field for the internal journal is there. All lists that
// are written have that field.
enum ListVersion : unsigned char { HasConfiguration = 1, HasInternalField = 2 };

// Removed objects can't be linked to. Where none is left, a null tells the reader to drop the report.
HyxListPtrHyxIQelObject LinksTo(const HyxQelJournalItem::Objects& objects) {
  HyxListPtrHyxIQelObject links(objects.Size());
  for (HyxGeometry* object : objects) {
    const HyxQelObject* const behind = HyxQelObject::GetImpl(object);
    if (behind && !behind->IsRemoved()) links.Append(object);
  }
  if (links.Size() == 0 && objects.Size() > 0) links.Append(nullptr);
  return links;
}

// Answers false when one of the objects isn't there. A null factory stands for that of the open record.
bool ReadObjects(HyxQelStreamImpl& stream, HyxGeoFactory* factory, const char* label, HyxListPtrHyxGeometry& objects) {
  HyxListPtrHyxIQelObject links;
  if (factory) stream.ReadListOfLinkedObjects(factory, links, label);
  else stream.ReadListOfLinkedObjects(links, label);
  for (HyxIQelObject* link : links) {
    if (!link || !link->IsATypeOf(HyxGeometryType)) return false;
    objects.Append(static_cast<HyxGeometry*>(link));
  }
  return true;
}

}

// Reports

void HyxQelJournalInfo::Stream(HyxQelStream& stream) const {
  const HyxDumpComment comment(stream, "HyxQelJournalInfo");
  stream.WriteLong(_number);
}

HyxQelJournalInfo* HyxQelJournalInfo::UnStream(HyxQelStream& stream) {
  int number;
  stream.ReadLong(number);
  return new HyxQelJournalInfo(number);
}

void HyxQelJournalItem::Stream(HyxQelStream& stream) const {
  const HyxDumpComment comment(stream, "HyxQelJournalItem");
  stream.WriteUShort(static_cast<unsigned short>(GetStreamType(GetType())));
  stream.WriteBoolean(_info != nullptr);
  if (_info) _info->Stream(stream);
  stream.GetQelImpl().WriteListOfLinkedObjects(nullptr, LinksTo(_firsts), "FirstObjs", /*ownerMayBeAbsent*/ 1);
  stream.GetQelImpl().WriteListOfLinkedObjects(nullptr, LinksTo(_lasts), "LastObjs", /*ownerMayBeAbsent*/ 1);
}

HyxQelJournalItem* HyxQelJournalItem::UnStream(HyxQelJournalList* list, HyxGeoFactory* factory, HyxQelStream& stream) {
  return UnStream(list, factory, factory, stream);
}

HyxQelJournalItem* HyxQelJournalItem::UnStream(HyxQelJournalList* list, HyxGeoFactory* first, HyxGeoFactory* last,
                                               HyxQelStream& stream) {
  unsigned short code;
  stream.ReadUShort(code);
  const Type type = GetMemoryType(code);
  // A report that calls itself a list would be taken for one.
  if (type == List) HyxRaiseDamaged("type of a report", stream);

  unsigned char hasInfo;
  stream.ReadBoolean(hasInfo);
  const HyxKeptJournalInfo info = HyxKeepJournalInfo(hasInfo ? HyxQelJournalInfo::UnStream(stream) : nullptr);

  const bool isOneFactory = first == last;
  HyxListPtrHyxGeometry firsts, lasts;
  const bool hasFirsts = ReadObjects(stream.GetQelImpl(), isOneFactory ? nullptr : first, "FirstObjs", firsts);
  const bool hasLasts = ReadObjects(stream.GetQelImpl(), isOneFactory ? nullptr : last, "LastObjs", lasts);
  if (!hasFirsts || !hasLasts) return nullptr;

  HyxKeptJournal<HyxQelJournalItem> item(new HyxQelJournalItem(nullptr, type, firsts, lasts, info.get()));
  if (list) list->InsertItem(item.get(), list->GetInsertOrder());
  HyxQelJournalItem* const answer = item.release();
  HyxTellJournalFollower(*answer, HyxReportUnstreamed);
  return answer;
}

// Writing lists

namespace {

// A factory record that is being written. Unless it is closed, the stream stores nothing of it.
class WrittenRecord {
public:
  WrittenRecord(HyxGeoFactory* factory, HyxQelStream& stream) : _stream(stream) {
    _stream.OpenFactoryForWrite(factory, _position, _level, withLinksAnywhere);
  }
  WrittenRecord(const WrittenRecord&) = delete;
  ~WrittenRecord() {
    if (!_isOpen) return;
    _stream.GetQelImpl().Discard();
    HyxIgnoringErrors([this] { Close(); });
  }
  void Close() {
    _isOpen = false;
    _stream.CloseFactoryForWrite(_position, _level, withLinksAnywhere);
  }

private:
  HyxQelStream& _stream;
  u64 _position = 0;
  unsigned short _level = 0;
  bool _isOpen = true;
};

class JournalWriter {
public:
  JournalWriter(HyxGeoFactory* factory, HyxQelStream& stream) : _factory(factory), _stream(stream) {}
  JournalWriter(const JournalWriter&) = delete;
  ~JournalWriter() {   // after an error, inner records end before outer ones
    while (!_open.empty()) _open.pop_back();
  }

  void WriteList(const HyxQelJournalList& list) {
    Open(list);
    WriteOpenLists();
  }
  // Writes the count and the entries alone.
  void WriteEntries(const HyxQelJournalList& list) {
    _open.emplace_back(list);
    WriteOpenLists();
  }

private:
  struct OpenList {
    explicit OpenList(const HyxQelJournalList& list) : list(list), next(list.Next(nullptr)) {}

    const HyxQelJournalList& list;
    const HyxQelJournal* next;          // the entry to be written next; null after the oldest
    std::optional<u64> countPosition;   // empty until the entries begin
    unsigned count = 0;                 // of the entries written
    std::optional<HyxDumpComment> comment;
    std::optional<WrittenRecord> record;
  };

  // Writes all that comes before the entries. The internal journal is the first thing inside its list, so it is opened
  // too, and is written first.
  void Open(const HyxQelJournalList& list) {
    for (const HyxQelJournalList* next = &list; next; next = next->GetInternalJournal()) {
      OpenList& open = _open.emplace_back(*next);
      open.comment.emplace(_stream, "HyxQelJournalList");
      open.record.emplace(_factory, _stream);
      const HyxSoftwareConfiguration* const configuration = next->GetConfiguration();
      _stream.WriteUChar(configuration ? HasInternalField | HasConfiguration : HasInternalField);
      if (configuration) _stream.GetQelImpl().WriteConfig(configuration);
      _stream.WriteUShort(next->GetInternalJournal() != nullptr);
    }
  }

  void WriteOpenLists() {
    while (!_open.empty()) {
      OpenList& open = _open.back();
      if (!open.countPosition) open.countPosition = _stream.OpenWriteULong("NbJournal");
      if (open.next) WriteNextEntry(open);
      else CloseLast();
    }
  }

  void WriteNextEntry(OpenList& open) {
    const HyxQelJournal& entry = *open.next;
    open.next = open.list.Next(&entry);
    ++open.count;
    const HyxQelJournalList* const list = entry.CastToReportList();
    const HyxQelJournalItem* const item = entry.CastToReportItem();
    _stream.WriteUShort(list ? ListEntry : item ? ItemEntry : OtherEntry);
    if (list) Open(*list);
    else if (item) item->Stream(_stream);
  }

  void CloseLast() {
    OpenList& open = _open.back();
    _stream.CloseWriteULong(*open.countPosition, open.count);
    if (open.record) open.record->Close();
    _open.pop_back();
  }

  HyxGeoFactory* _factory;
  HyxQelStream& _stream;
  std::deque<OpenList> _open;   // each inside the one before
};

}

void HyxQelJournalList::Stream(HyxGeoFactory* factory, HyxQelStream& stream) {
  JournalWriter(factory, stream).WriteList(*this);
}

void HyxQelJournalList::StreamContent(HyxGeoFactory* factory, HyxQelStream& stream) {
  WrittenRecord record(factory, stream);
  _Stream(factory, stream);
  record.Close();
}

void HyxQelJournalList::_Stream(HyxGeoFactory* factory, HyxQelStream& stream) {
  JournalWriter(factory, stream).WriteEntries(*this);
}

// Reading lists

namespace {

class ReadRecord {
public:
  ReadRecord(HyxGeoFactory* factory, HyxQelStream& stream) : _stream(stream) {
    _stream.OpenFactoryForRead(factory, _end, _level, withLinksAnywhere);
  }
  ReadRecord(const ReadRecord&) = delete;
  ~ReadRecord() {
    if (_isOpen) HyxIgnoringErrors([this] { Leave(); });
  }
  void Close() {
    _stream.GetQelImpl().ThrowOnReadingTooFar(_end);
    Leave();
  }

private:
  void Leave() {
    _isOpen = false;
    _stream.CloseFactoryForRead(_end, _level, withLinksAnywhere);
  }

  HyxQelStream& _stream;
  u64 _end = 0;
  unsigned short _level = 0;
  bool _isOpen = true;
};

}

// A list joins the one around it when it is complete, so an error leaves nothing behind.
class HyxQelJournalReader {
public:
  HyxQelJournalReader(HyxGeoFactory* first, HyxGeoFactory* second, HyxQelStream& stream)
      : _first(first), _second(second), _stream(stream) {}
  HyxQelJournalReader(const HyxQelJournalReader&) = delete;
  ~HyxQelJournalReader() {   // after an error, inner records end before outer ones
    while (!_open.empty()) _open.pop_back();
  }

  HyxKeptJournal<HyxQelJournalList> ReadList(HyxQelJournalList* father) {
    Open(father);
    ReadOpenLists();
    return std::move(_complete);
  }
  // Reads the count and the entries alone.
  void ReadEntries(HyxQelJournalList& list) {
    list.AddRef();
    _open.emplace_back().list.reset(&list);
    ReadOpenLists();
  }

  // Puts a complete list into another one.
  static void Join(HyxQelJournalList& father, HyxKeptJournal<HyxQelJournalList> list) {
    father.Insert(list.get(), father.GetInsertOrder());
    list.release();
  }

private:
  struct OpenList {
    std::optional<ReadRecord> record;
    HyxKeptJournal<HyxQelJournalList> list;
    bool isInternal = false;
    std::optional<unsigned> left;   // the number of entries still to be read; empty until they begin
  };

  void Open(HyxQelJournalList* father) {
    bool isInternal = false;
    while (OpenOne(father, isInternal)) {
      father = nullptr;
      isInternal = true;
    }
  }

  // Reads all that comes before the internal journal, and answers whether there is one.
  bool OpenOne(HyxQelJournalList* father, bool isInternal) {
    OpenList& open = _open.emplace_back();
    open.record.emplace(_second, _stream);
    open.isInternal = isInternal;
    unsigned char version;
    _stream.ReadUChar(version);
    open.list.reset(new HyxQelJournalList(ReadConfiguration(version).get(), nullptr));
    // The lists inside take this configuration over.
    if (father) open.list->SetConfiguration(father->GetConfiguration());
    if (version < HasInternalField) return false;
    if (!_first || !_second) HyxQelnull();
    unsigned short hasInternal;
    _stream.ReadUShort(hasInternal);
    return hasInternal;
  }

  HyxKept<HyxSoftwareConfiguration> ReadConfiguration(unsigned char version) {
    if (!(version & HasConfiguration)) return nullptr;
    HyxKept<HyxSoftwareConfiguration> configuration(HyxCreateSoftwareConfiguration(HyxRulesToRead));
    const int staysOpen = HyxSettings::Get().HyxQelJournalList_Unstream_ForceOpenConfig;
    _stream.GetQelImpl().ReadConfig(configuration.get(), staysOpen);
    return configuration;
  }

  void ReadOpenLists() {
    while (!_open.empty()) {
      OpenList& open = _open.back();
      if (!open.left) _stream.OpenCloseReadULong(open.left.emplace(), "NbJournal");
      if (*open.left > 0) ReadNextEntry(open);
      else CloseLast();
    }
  }

  void ReadNextEntry(OpenList& open) {
    --*open.left;
    unsigned short kind;
    _stream.ReadUShort(kind);
    if (kind == ListEntry) Open(open.list.get());
    else if (kind == ItemEntry) HyxQelJournalItem::UnStream(open.list.get(), _first, _second, _stream);
  }

  void CloseLast() {
    if (_open.back().record) _open.back().record->Close();
    HyxKeptJournal<HyxQelJournalList> list = std::move(_open.back().list);
    const bool isInternal = _open.back().isInternal;
    _open.pop_back();
    if (_open.empty()) _complete = std::move(list);
    else if (isInternal) _open.back().list->SetInternalJournal(list.release());
    else Join(*_open.back().list, std::move(list));
  }

  HyxGeoFactory *_first, *_second;
  HyxQelStream& _stream;
  std::deque<OpenList> _open;   // each inside the one before
  HyxKeptJournal<HyxQelJournalList> _complete;
};

HyxQelJournalList* HyxQelJournalList::UnStream(HyxQelJournalList* father, HyxGeoFactory* factory,
                                               HyxQelStream& stream) {
  return UnStream(father, factory, factory, stream);
}

HyxQelJournalList* HyxQelJournalList::UnStream(HyxQelJournalList* father, HyxGeoFactory* first, HyxGeoFactory* second,
                                               HyxQelStream& stream) {
  HyxKeptJournal<HyxQelJournalList> list = HyxQelJournalReader(first, second, stream).ReadList(father);
  HyxQelJournalList* const answer = list.get();
  if (father) HyxQelJournalReader::Join(*father, std::move(list));
  else list.release();
  return answer;
}

HyxQelJournalList* HyxQelJournalList::UnStreamContent(HyxQelJournalList*, HyxGeoFactory* factory,
                                                      HyxQelStream& stream) {
  ReadRecord record(factory, stream);
  HyxKeptJournal<HyxQelJournalList> list(new HyxQelJournalList);
  list->SetInsertOrder(0);
  list->_UnStream(factory, stream);
  record.Close();
  return list.release();
}

void HyxQelJournalList::_UnStream(HyxGeoFactory* factory, HyxQelStream& stream) {
  HyxQelJournalReader(factory, factory, stream).ReadEntries(*this);
}
