#pragma once
#include "HyxQelObject.h"
#include "HyxRootSharedDataQel.h"

// One load. Make it before the header of the record is read. Unless Succeed is called, its end removes the objects that
// have come since, and puts back what the load has set in the factory.
class HyxQelLoadAttempt {
public:
  explicit HyxQelLoadAttempt(HyxQelContainer&);
  HyxQelLoadAttempt(const HyxQelLoadAttempt&) = delete;
  ~HyxQelLoadAttempt();

  void Succeed() { _hasSucceeded = true; }

  // Puts these objects in front of all others, in this order. An attempt that may still fail goes by the former order.
  void Arrange(const std::vector<HyxQelObject*>&);

  // Answers the objects that have come since.
  std::vector<HyxKept<HyxQelObject>> GetObjects() const;

  // Lets the factory stay what it was, but at least as old and as doubtful as the record that the load has read.
  void MixOrigins();

private:
  void Undo();
  void RestoreDatums();

  HyxQelContainer& _container;
  HyxRootSharedDataQel& _shared;
  bool _hasSucceeded = false;

  // The state that a load may change.
  HyxQelObject* const _lastObject;   // of the container's chain; null when it was empty
  const HyxQelFusion::LoadState _loadState;
  const HyxQelStreamOrigin _origin;
  const HyxQelModelSizes _sizes;
  const std::optional<HyxUuid> _uuid;
  const std::array<HyxGeometry*, 7> _datums;
  const HyxUnicodeString _initURL;
  const bool _hasSelection;
  const unsigned long long _streamSize;
  const unsigned _status, _maxTag, _loadedMaxTag;
  const int _persistentCount;
};
