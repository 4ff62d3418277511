#pragma once
#include "HyxQelObject.h"
#include "HyxRootSharedDataQel.h"

// A load into a factory that its user goes on with. Make one before the header of the record is read. While it lives,
// the factory counts as being loaded, as after SetStartUnstream, and then as before, unless the load has called
// SetFinishUnstream. Without a call of Succeed, the end removes the objects that the load has made, and puts back what
// it has set in the factory.
class HyxQelLoadAttempt {
public:
  explicit HyxQelLoadAttempt(HyxQelContainer&);
  HyxQelLoadAttempt(const HyxQelLoadAttempt&) = delete;
  ~HyxQelLoadAttempt();

  void Succeed() { _hasSucceeded = true; }

  // Where the factory's data came from before.
  const HyxQelStreamOrigin& GetFormerOrigin() const { return _origin; }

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
  const unsigned long long _streamSize;
  const unsigned _status, _maxTag, _loadedMaxTag;
  const int _persistentCount;
};
