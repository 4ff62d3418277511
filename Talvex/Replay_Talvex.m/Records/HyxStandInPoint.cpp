/*
 * Makes a point that has the factory as its container and ends it with the object, while Remove
 * ends one that was read into a factory.
 */
#include "HyxStandInPoint.h"
#include "HyxQelContainer.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelVersionDefinition.h"
#include "HyxQelnull.h"
#include "HyxRootSharedDataQel.h"
#include "HyxStreamedType.h"

HyxStandInPoint::HyxStandInPoint(HyxQelContainer& factory)
    : _point(HyxRequired(HyxQelStreamQelImpl::CreateObject(&factory, HyxStreamedType::CartesianPoint,
                                                           HyxQelVersionDefinition::GetCurrent()))) {
  factory.SetContainerImpl(&_point);
}

HyxStandInPoint::~HyxStandInPoint() { _point.SelfDestruction(); }

HyxIQelObject* HyxStandInPoint::GetInterface() const { return static_cast<HyxIQelObject*>(_point.GetInterface()); }

void HyxStandInPoint::Remove(HyxQelContainer& factory, HyxIQelObject* point) {
  // Asked before the removal, after which the point may be gone.
  const unsigned tag = point->GetPersistentTag();
  unsigned& highestTag = factory.GetSharedData()->_MaxTag;
  const bool hasLeft = factory.RemovingObject(point);
  // Only the last tag can be given back: with a highest tag of 7, removing tag 7 leaves 6, while
  // removing tag 5 changes nothing.
  if (hasLeft && highestTag == tag) --highestTag;
}
