#pragma once
#include "HyxListOfHyxQelObjects.h"
#include "HyxQelHashTable.h"
#include <memory>
#include <vector>

class HyxQelStream;
class HyxQelStreamQelImpl;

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

  // For a load: the place in the chain. The streams of a chain share what says where the records of each object stand.
  struct Chain;
  void Link(std::shared_ptr<Chain> chain, int index) {
    _Chain = std::move(chain);
    _Index = index;
  }
  Chain* GetChain() const { return _Chain.get(); }
  int GetIndex() const { return _Index; }

  // Notes the record of an object in this stream. To be called in the order of the stream.
  void AppendToLocalMapping(unsigned tag, unsigned long long position);
  // Finds out which objects are read from this stream: those of which no newer one has a record, and which none has
  // deleted or undone. To be called for the newest stream first. Answers whether there are any.
  bool CreateToUnstreamList();
  // Tells whether the object is read from this stream.
  bool MustUnstreamObject(unsigned tag) const { return _ToUnstream.Locate(TagItem(tag)); }
  // Tells whether the object is read from this stream or an older one.
  bool IsChronologicallyAlive(unsigned tag) const;
  // Finds the newest record of an object that isn't read from this stream. Answers false when there is none.
  bool GetDependanceLocation(unsigned tag, HyxQelIncrementalTagAbsolutePosition& newest) const;
  // Finds the newest record that is no newer than this stream, of an object that also has a newer one. Answers false
  // when there is no such record.
  bool GetPreviousStreamIndexInfo(unsigned tag, HyxQelIncrementalTagAbsolutePosition& older) const;
  // Takes an object out of the load. Answers false when it isn't read from this stream.
  bool RemoveTagFromList(unsigned tag);

private:
  static void* TagItem(unsigned tag) { return reinterpret_cast<void*>(std::uintptr_t(tag)); }

  int _Index = -1;   // from 1 for the oldest stream
  std::shared_ptr<Chain> _Chain;
  std::vector<unsigned> _DeletedList, _UndoLogList;
  HyxQelTagHashTable _ToUnstream;
  HyxListPtrHyxQelObject _Federators;
};
