/*
 * Adds the objects of a factory's container to the counts, in total and under each entry whose
 * type they have, and appends its curves and surfaces to the caller's list. Without a container
 * nothing changes.
 */
#include "HyxQelStats.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelContainer.h"

void HyxQelStats::GetObjects(HyxGeoFactory* factory, HyxListPtrHyxIQelObject& curvesAndSurfaces) {
  const HyxQelContainer* const container = HyxQelContainer::GetContainer(factory, HyxQelImplicit);
  if (!container) return;
  for (const HyxQelObject* object : container->Objects()) {
    ++_counts[AllObjects];
    for (const auto& [position, type] : Entries) _counts[position] += object->IsATypeOf(type) != 0;
    if (object->IsATypeOf(HyxCurveType) || object->IsATypeOf(HyxSurfaceType))
      curvesAndSurfaces.Append(static_cast<HyxIQelObject*>(object->GetInterface()));
  }
}
