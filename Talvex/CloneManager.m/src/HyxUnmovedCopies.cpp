/*
 * Makes copies one source at a time, on demand, and keeps them in the map of the manager. Get
 * answers a copy that is there already; otherwise it sets _wanted before Run, as IsWaiting goes by
 * it.
 */
#include "HyxUnmovedCopies.h"
#include "HyxAssociation.h"
#include "HyxGuards.h"
#include "HyxQelnull.h"

HyxUnmovedCopies::HyxUnmovedCopies(HyxGeoFactory* target, HyxSoftwareConfiguration* configuration)
    : HyxCloneManager(target, HyxCloneAll, configuration) {}

HyxIQelObject* HyxUnmovedCopies::Get(HyxIQelObject* source) {
  if (HyxIQelObject* const copy = Find(source)) return copy;
  _wanted = source;
  Add(source);
  Run();
  return &HyxRequired(Find(source));   // a listener may have removed it
}

bool HyxUnmovedCopies::IsWaiting(const HyxAssociation& association) const {
  return association.GetIn() == _wanted && !association.GetOut();
}

HyxIQelObject* HyxUnmovedCopies::Find(const HyxIQelObject* source) const {
  const HyxAssociation* const association = _map->Locate(source);
  HyxIQelObject* const copy = association ? association->GetOut() : nullptr;
  // An image that has become null counts as none.
  return copy && !copy->IsNull() ? copy : nullptr;
}

void HyxUnmovedCopies::LeaveToImages(const HyxMapGeoToAssoc& images) {
  for (int i = 0; i < _map->Size(); ++i) {
    HyxIQelObject* const copy = _map->GetAssoc(i)->GetOut();
    const HyxAssociation* const image = images.Locate(_map->GetGeo(i));
    // A copy stays only if the given map has this very object as the image of an explicit input.
    // An image of the same source that is another object doesn't keep it.
    const bool isOfInput = image && image->GetOut() == copy && image->GetInputType() == HyxAssociation::Explicit;
    if (copy && !isOfInput) HyxIgnoringErrors([&] { RemoveOwnWork(copy); });
  }
}
