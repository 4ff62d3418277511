#pragma once
#include "HyxKept.h"
#include "HyxQelIncrementalStreamGlobalData.h"
#include <vector>

class HyxQelChosenObjects;
class HyxQelObject;
class HyxRootSharedDataQel;

// What a save of a chain changes in its factory. It is made when the save has chosen its objects, and all that changes
// from then on is noted for the next save. Each object counts as saved from the moment at which it is written. Unless
// the save succeeds, both are as before in the end.
class HyxQelChainSave {
public:
  // A whole save begins a new chain.
  HyxQelChainSave(HyxRootSharedDataQel&, int version, bool isWhole, HyxQelChosenObjects&);
  HyxQelChainSave(const HyxQelChainSave&) = delete;
  ~HyxQelChainSave();

  // To be called for each chosen object when its record is complete, before anybody hears of that. The object is kept.
  void NoteWritten(HyxQelObject&);
  // To be called for each object one of whose attributes is about to be written, if somebody may have taken that off
  // since it was chosen. The next save then has the object without it.
  void NoteAttributeOf(HyxQelObject&);
  // Needs no memory: the record is stored by then.
  void Succeed(unsigned long long checksum);

private:
  // What an object knew of the chain before it was written.
  struct Written {
    HyxKept<HyxQelObject> object;
    bool wasSaved, wasModified;
  };

  void FindLeftOut(HyxQelChosenObjects&);

  HyxRootSharedDataQel& _shared;
  HyxQelIncrementalStreamGlobalData& _changes;
  const int _version;
  const bool _isWhole;
  HyxQelChangesSinceSave _former;
  std::vector<Written> _written;
  std::vector<HyxKept<HyxQelObject>> _leftOut;   // these have marks of an earlier chain
  bool _hasSucceeded = false;
};
