#pragma once
#include "HyxListOfHyxQelObjects.h"
#include "HyxQelTagHashTableWithIndex.h"
#include <memory>
#include <vector>

class HyxQelStream;

// Where the record of one object stands in a chain of saves.
struct HyxQelIncrementalTagAbsolutePosition {
  unsigned _Tag = 0;
  unsigned _IncrementIndex = 0;          // of the stream in the chain: 1 for the oldest
  unsigned long long _StreamIndex = 0;   // of the record in that stream
};

// What the engine of a stream keeps while the stream is written or read as one of a chain of saves.
class HyxQelIncrementalStreamLocalData {
public:
  HyxQelIncrementalStreamLocalData() = default;
  HyxQelIncrementalStreamLocalData(const HyxQelIncrementalStreamLocalData&) = delete;

  // For a save: the objects that a test of a single operator asks for. Other saves have none.
  void AppendIncrementalFederatorsList(const HyxListPtrHyxQelObject& federators) { _Federators.Append(federators); }
  const HyxListPtrHyxQelObject& GetIncrementalFederatorsList() const { return _Federators; }
  bool HasFederators() const { return _Federators.Size() > 0; }

  // For a load: what the header of the increment says. The oldest stream has no such header.
  void SetDeletedList(std::vector<unsigned> tags) { _DeletedList = std::move(tags); }
  const std::vector<unsigned>& GetDeletedList() const { return _DeletedList; }
  void SetUndoLogList(std::vector<unsigned> tags) { _UndoLogList = std::move(tags); }
  const std::vector<unsigned>& GetUndoLogList() const { return _UndoLogList; }

  // For a load: the place in the chain, and what its streams share. All that follows needs a link.
  struct Chain {
    struct Stream {
      HyxQelStream* stream;
      unsigned long long start;   // of the factory's record
    };
    std::vector<Stream> streams;   // the oldest first

    // These two hold the records that have been noted so far, and so those of the newest stream first.
    std::vector<HyxQelIncrementalTagAbsolutePosition> records;
    // Where each tag's first one stands there, from 1; 0 for an object that is gone.
    HyxQelTagHashTableWithIndex newest;

    std::vector<unsigned> byTag;   // the records by their tags, each tag's newest first; made when it is needed
  };
  void Link(std::shared_ptr<Chain> chain, int index) {
    _Chain = std::move(chain);
    _Index = index;
  }
  Chain* GetChain() const { return _Chain.get(); }
  int GetIndex() const { return _Index; }
  bool IsLast() const { return _Index == static_cast<int>(_Chain->streams.size()); }   // of the newest stream

  // Notes the record of an object in this stream.
  void AppendToLocalMapping(unsigned tag, unsigned long long position);
  // Finds out which of the noted objects are read from this stream: those of which no newer one has a record, and which
  // none has deleted or undone. To be called for the newest stream first. Two records of one object raise
  // HyxTalvexInternalError::CorruptedContainer.
  void CreateToUnstreamList();

  // Tells whether the object is read from this stream.
  bool MustUnstreamObject(unsigned tag) const;
  // Tells whether the object is read from this stream or an older one.
  bool IsChronologicallyAlive(unsigned tag) const;
  // Tells whether the chain had the object, but has it no more.
  bool IsGone(unsigned tag) const;
  // Finds the record that an object is read from, unless that stands in this stream. Answers false when there is none.
  bool GetDependanceLocation(unsigned tag, HyxQelIncrementalTagAbsolutePosition& newest) const;
  // Finds the newest record that is no newer than this stream, of an object that also has a newer one. Answers false
  // when there is no such record.
  bool GetPreviousStreamIndexInfo(unsigned tag, HyxQelIncrementalTagAbsolutePosition& older) const;
  // Takes an object out of the load. Answers false when it isn't read from this stream.
  bool RemoveTagFromList(unsigned tag);

private:
  // Answers null for an object that is gone or unknown.
  const HyxQelIncrementalTagAbsolutePosition* FindNewest(unsigned tag) const;

  int _Index = -1;   // from 1 for the oldest stream
  std::shared_ptr<Chain> _Chain;
  std::vector<unsigned> _DeletedList, _UndoLogList;
  HyxListPtrHyxQelObject _Federators;
};
