#pragma once
#include "HyxListOfHyxIQelObjects.h"
#include "HyxListOfHyxQelAttribute.h"
#include "HyxQelContainer.h"
#include "HyxRootSharedDataQel.h"

// One load. Make it before the header of the record is read. Unless Succeed is called, its end removes the objects that
// have come since, also those that listeners have made, and puts back what the load has set in the factory. Only what
// older objects or attributes refer to by then stays, if its data has been read.
//
// A load may fail for want of memory, so its end takes none beyond what is kept for such work (HyxMemoryReserve). It
// looks at older objects only if something besides the new ones refers to a new one.
class HyxQelLoadAttempt {
public:
  explicit HyxQelLoadAttempt(HyxQelContainer&);
  HyxQelLoadAttempt(const HyxQelLoadAttempt&) = delete;
  ~HyxQelLoadAttempt() { GiveUp(); }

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
  template <class Objects> HyxQelObject* PutInFront(const Objects&);
  HyxQelObject* RestoreOrder();
  void ReleaseAttributes();
  void RestoreDatums();
  void RemoveObjects(HyxQelObject* lastFormer);
  void MarkUnneeded(HyxQelObject* lastFormer);
  void MarkUnread(HyxQelObject* lastFormer);
  template <class Action> void Spread(HyxQelObject* lastFormer, Action) const;
  template <class Action> void ForEachMarkedLink(HyxQelObject&, Action);

  HyxQelContainer& _container;
  HyxRootSharedDataQel& _shared;
  bool _isOver = false;
  HyxListPtrHyxIQelObject _links;   // of one object

  // The state that a load may change.
  const HyxQelContainer::Walk _start;                // goes on with the first object that has come since
  std::vector<HyxKept<HyxQelObject>> _formerOrder;   // of those in front of it; empty until they are arranged
  HyxListPtrHyxQelAttribute _formerAttributes;       // of the factory; only their addresses are used
  const HyxQelFusion::LoadState _loadState;
  const HyxQelStreamOrigin _origin;
  const HyxQelModelSizes _sizes;
  const std::optional<HyxUuid> _uuid;
  const std::array<HyxGeometry*, 7> _datums;
  HyxUnicodeString _initURL;
  const bool _hasSelection, _hasRestToLoad;
  const unsigned long long _streamSize;
  const unsigned _status, _maxTag, _loadedMaxTag;
};
