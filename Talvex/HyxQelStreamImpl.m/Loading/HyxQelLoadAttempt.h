#pragma once
#include "HyxQelContainer.h"
#include "HyxRootSharedDataQel.h"

// One load. Make it before the header of the record is read. Unless Succeed is called, its end removes the objects that
// have come since, also those that listeners have made, and puts back what the load has set in the factory. Only what
// older objects refer to by then stays.
class HyxQelLoadAttempt {
public:
  explicit HyxQelLoadAttempt(HyxQelContainer&);
  HyxQelLoadAttempt(const HyxQelLoadAttempt&) = delete;
  ~HyxQelLoadAttempt();

  void Succeed() { _isOver = true; }
  // Does now what the end would do.
  void GiveUp();

  // Puts these objects in front of all others, in this order, until the attempt fails.
  void Arrange(const std::vector<HyxQelObject*>&);

  // Answers the objects that have come since.
  std::vector<HyxKept<HyxQelObject>> GetObjects() const;

  // Lets the factory stay what it was, but at least as old and as doubtful as the record that the load has read.
  void MixOrigins();

private:
  void NoteOrder();
  void PutInFront(const std::vector<HyxQelObject*>&);
  std::vector<HyxQelObject*> FindStaying() const;
  void Undo();
  void RestoreDatums();

  HyxQelContainer& _container;
  HyxRootSharedDataQel& _shared;
  bool _isOver = false;

  // The state that a load may change.
  const HyxQelContainer::Walk _start;                // goes on with the first object that has come since
  std::vector<HyxKept<HyxQelObject>> _formerOrder;   // of those in front of it; empty until it is needed
  const HyxQelFusion::LoadState _loadState;
  const HyxQelStreamOrigin _origin;
  const HyxQelModelSizes _sizes;
  const std::optional<HyxUuid> _uuid;
  const std::array<HyxGeometry*, 7> _datums;
  const HyxUnicodeString _initURL;
  const bool _hasSelection, _hasRestToLoad;
  const unsigned long long _streamSize;
  const unsigned _status, _maxTag, _loadedMaxTag;
};
