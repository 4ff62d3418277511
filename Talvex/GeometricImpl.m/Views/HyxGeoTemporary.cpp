/*
 * Keeps the temporary geometries in one static chain and ends the unused ones on request. Insert
 * appends an object under a new tag, and Remove or the destructor takes it out. The purge shares
 * its next object with Remove through a static pointer, so the chain may shrink while it is being
 * walked.
 */
#include "HyxGeoTemporary.h"
#include "HyxQelExtensionsForPart.h"
#include "HyxQelnull.h"
#include "HyxSettings.h"

constinit unsigned long long HyxGeoTemporary::_TempoTagCounter = 0;
constinit HyxRing<HyxGeoTemporary, &HyxGeoTemporary::_links> HyxGeoTemporary::_ChainTemporary;
constinit HyxGeoTemporary* HyxGeoTemporary::_NextInDeletionTemporary = nullptr;

HRESULT HyxGeoTemporary::Create(HyxSoftwareConfiguration* configuration, HyxBaseUnknown* context, HyxGeometry* geometry,
                                const HyxMathTransformation& transformation, HyxGeoTemporary*& result,
                                unsigned char option) {
  result = nullptr;
  if (!configuration || !geometry) HyxQelnull();
  const HRESULT status =
      HyxQelExtensionsForPart::Create(configuration, context, geometry, transformation, result, option);
  // With the setting on, the result carries one more reference than its creation gave it.
  if (result && NEW_TEMPORARYGEO()) result->AddRef();
  return status;
}

unsigned char HyxGeoTemporary::NEW_TEMPORARYGEO() { return HyxSettings::Get().NEW_TEMPORARYGEO != 0; }

void HyxGeoTemporary::RemoveAllUnusedGeoTemporary() {
  HyxGeoTemporary* current = _ChainTemporary.First();
  while (current) {
    // Held in the static, not in a local: if Release below ends this next object too, Remove moves
    // the pointer on, where a local one would dangle.
    _NextInDeletionTemporary = _ChainTemporary.After(current);
    if (current->IsUnused()) {
      // Leaves the chain before the release, so a destructor run by it finds no link and doesn't
      // remove the object twice.
      current->Remove();
      current->Release();   // which may end others too
    }
    current = std::exchange(_NextInDeletionTemporary, nullptr);
  }
}

HyxGeoTemporary::~HyxGeoTemporary() {
  // A link that is set marks an object as being in the chain; Insert and Remove raise if it
  // contradicts them.
  if (_links.next) Remove();
}

void HyxGeoTemporary::Insert() {
  if (_links.next) HyxQelnull();
  _TempoTag = ++_TempoTagCounter;
  _ChainTemporary.Append(this);
}

void HyxGeoTemporary::Remove() {
  if (!_links.next) HyxQelnull();
  // A running purge goes on behind this object. It ends when this one is the first, and leaves the rest to the next.
  if (_NextInDeletionTemporary == this)
    _NextInDeletionTemporary = this == _ChainTemporary.First() ? nullptr : _ChainTemporary.After(this);
  _ChainTemporary.Remove(this);
}
