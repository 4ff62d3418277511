#pragma once
#include "HyxHashDico.h"
#include "HyxQelGreyBoxHeader.h"
#include "HyxQelObject.h"
#include "HyxQelStreamQelImpl.h"
#include <functional>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

class HyxQelIncrementalStreamLocalData;
struct HyxQelRestToLoad;

// Reads the attributes of a factory. The classes and the records come first, which makes the attributes without their
// data. Their data is read, and they are put on their objects, in two passes. What is attached nowhere is deleted.
//
// An attribute that this process can't read becomes a black box.
//
// A light load takes only the attributes all of whose objects it has loaded, and notes their numbers with the factory
// (HyxQelRestToLoad). The load of the rest takes the others. It reads an attribute again for objects that it makes
// again. In a chain of saves, an object has the attributes that stand with its newest record, and the factory those of
// the newest stream.
class HyxQelAttributeReader {
public:
  HyxQelAttributeReader(HyxQelStream&, HyxQelContainer&, HyxIQelUnknown* sizeSubscriber);
  HyxQelAttributeReader(const HyxQelAttributeReader&) = delete;
  ~HyxQelAttributeReader() { Discard(); }

  // Answers the reader of the stream. The first call makes it, and reads the definitions. It is null without
  // attributes.
  static HyxQelAttributeReader* Open(HyxQelStream&, HyxQelContainer&, HyxIQelUnknown* sizeSubscriber);

  // The tags of the objects that the data of a foreign geometry links to, by the tag of that geometry. It knows the
  // data whose class this process has.
  typedef std::unordered_multimap<unsigned, unsigned> ForeignLinks;
  ForeignLinks ReadForeignLinks();
  void ReadRecords();

  enum Pass { ForeignGeometry, AllOthers };
  void ReadValues(Pass);

private:
  typedef unsigned long long u64;

  void ReadDefinitions();

  struct Definition {
    const HyxQelAttributeDef* definition;   // that of black boxes for this class, if it isn't readable
    bool isReadable;
    std::string domain, name;   // as stored, like the version
    int version;
  };
  struct Record {
    HyxQelStreamAttribute* attribute = nullptr;
    unsigned definition = 0;
    unsigned dataLength = 0;
    u64 dataPosition = 0;                         // 0 once the data has been read
    std::optional<HyxQelStreamControl> control;   // for the data, when it has one of its own
  };
  struct Carrier {
    unsigned record;
    HyxKept<HyxQelObject> object;   // whoever hears of the attributes may remove it
  };
  // Where a record stands in the stream. The two lengths of a compact record are known before it is read.
  struct Place {
    u64 start, end;
    unsigned linksLength = 0, dataLength = 0;
    u64 bytesElsewhere = 0;   // what these lengths take
    bool isCompact = false;
  };

  void ReadDefinition(Definition&);
  void Publish(const HyxUnicodeString& fullName);
  void CheckMandatoryClasses(const HyxHashDico& policy) const;

  typedef std::function<void(unsigned number, const Place&)> RecordAction;
  void ForEachRecord(const RecordAction&);
  void ForEachCompactRecord(const RecordAction&);
  u64 ReadHead(Record&, const Place&);
  void ReadTagsAhead(u64 linksEnd);
  void ReadRecord(unsigned number, const Place&);
  bool IsWantedLight(const Definition&, u64 linksEnd);
  bool ReadCarriers(unsigned number, const Definition&, short& type);
  bool IsLeftAlone(HyxQelObject&, bool isLoadedBefore) const;
  bool WasThere(HyxQelObject&) const;
  void ReadLinks(HyxListPtrHyxIQelObject&);
  HyxQelStreamAttribute* Make(Record&, const Definition&, u64 end);
  HyxQelStreamAttribute* MakeBlackBox(Record&, std::optional<HyxQelGreyBoxHeader>);
  void CheckNumberOfRecords() const;

  void Attach(HyxQelObject&, HyxQelAttribute*);
  void ReadData(Record&);
  void ReadDataUnderControl(Record&);
  void ReadDataOnce(Record&);
  void ReplaceByBlackBox(Record&);
  void Discard();

  HyxQelStream& _stream;
  HyxQelStreamQelImpl& _engine;
  HyxQelContainer& _container;
  HyxIQelUnknown* const _subscriber;
  HyxQelRestToLoad* const _rest;                              // null in a load of the whole factory
  const HyxQelIncrementalStreamLocalData* const _increment;   // null unless the stream is one of a chain
  const bool _isLight;

  std::vector<Definition> _definitions;
  HyxHashDico _classNames;   // the full names of the classes in the stream
  u64 _recordsStart = 0;     // where their section begins
  std::vector<Record> _records;
  std::vector<Carrier> _carriers;
  std::vector<unsigned> _carrierTags, _linkTags;   // of the record that ReadTagsAhead has looked at
  unsigned _maxCarriers = 0;
  int _refusedObjects = 0, _avoidedRecords = 0, _formerRecords = 0;

  // Which objects have got their attribute of a class that allows only one.
  typedef std::pair<const HyxQelObject*, const HyxQelAttributeDef*> Ownership;
  struct OwnershipHash {
    size_t operator()(const Ownership& owned) const {
      return std::hash<const void*>()(owned.first) * 31 + std::hash<const void*>()(owned.second);
    }
  };
  std::unordered_set<Ownership, OwnershipHash> _owned;
};
