/*
 * The objects of a thread form a stack through `innermost` and `_outer`, so that EndUsesIn reaches
 * the images of the outer runs as well as those of the current one.
 */
#include "HyxHeldImages.h"
#include "HyxAssociation.h"
#include "HyxCloneManager.h"
#include "HyxGuards.h"
#include "HyxQelObject.h"

constinit thread_local HyxHeldImages* HyxHeldImages::innermost = nullptr;

HyxHeldImages::HyxHeldImages(const HyxMapGeoToAssoc& map, const std::vector<int>& inputs)
    : _map(map), _inputs(inputs), _outer(innermost) {
  innermost = this;
  for (const int i : _inputs) {
    HyxAssociation& association = *_map.GetAssoc(i);
    const HyxIQelObject* const image = association.GetOut();
    // A source that is shared is its own image, and gets no extra use.
    if (image && !image->IsNull() && image != association.GetIn()) association.SetUnderMultiCopy(1);
  }
}

HyxHeldImages::~HyxHeldImages() {
  innermost = _outer;
  for (const int i : _inputs) {
    HyxAssociation& association = *_map.GetAssoc(i);
    // EndUsesIn may have released this image already, so the association has to bear a second
    // release.
    association.ReleaseForMultiCopy();
    association.SetUnderMultiCopy(0);
    HyxIQelObject* const image = association.GetOut();
    // The image may have gone in the meantime, so it is looked at afresh here.
    if (!image || image->IsNull() || image == association.GetIn()) continue;
    if (image->IsQelKb()->IsRemovable()) HyxIgnoringErrors([&] { HyxCloneManager::RemoveOwnWork(image); });
  }
}

void HyxHeldImages::EndUsesIn(const HyxGeoFactory* implicitFactory) {
  for (const HyxHeldImages* held = innermost; held; held = held->_outer) {
    for (const int i : held->_inputs) {
      HyxAssociation& association = *held->_map.GetAssoc(i);
      const HyxIQelObject* const image = association.GetOut();
      if (image && image->GetContainer(0, HyxQelImplicit) == implicitFactory) association.ReleaseForMultiCopy();
    }
  }
}
