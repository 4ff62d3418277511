/*
 * Holds geometries from the call of lock until its own destruction, each only once, and then gives
 * each back in the way it was taken.
 */
#include "HyxQelFormol.h"
#include "HyxGeometry.h"
#include "HyxQelDelayingEquationsLifeCycle.h"

HyxQelFormol::~HyxQelFormol() {
  for (int i = 0; i < _held.Size(); ++i) {
    HyxGeometry& object = *static_cast<HyxGeometry*>(_held.Get(i));
    HyxIgnoringErrors([&] {
      // The associated pointer is set only for objects taken with a lock, so it tells which
      // release fits.
      if (_held.GetAssoc(i)) HyxUnlockAndRelease(object, this);
      else object.Release();
    });
  }
}

void HyxQelFormol::lock(HyxGeometry* object) {
  if (!object || _held.Locate(object)) return;
  const bool keepsEquations =
      _mode && object->IsATypeOf(HyxSurfaceType) && !object->IsATypeOf(HyxElementarySurfaceType);
  if (keepsEquations) object->HyxAddRefFrom(this, /*lock*/ 1);
  else object->AddRef();
  _held.Insert(object, keepsEquations ? object : nullptr);
}
