/*
 * Locks and unlocks curves and surfaces, and records the holder as a debug reference if a setting
 * asks for it. In mode 2 the geometry itself is locked by the outermost lock only: each lock adds
 * a nesting reference, and the geometry is unlocked when none is left. Null is ignored.
 */
#include "HyxLockGeometry.h"
#include "HyxMathDebug.h"
#include "HyxSettings.h"
#include "HyxSurface.h"

namespace {

constexpr int outermostOnly = 2;
constexpr char nesting = 0;   // its address is the holder of one reference for each nested lock

// The geometry comes first, so that a lock that it refuses is not recorded.
template <class Geometry> void Lock(const Geometry* geometry, const void* holder) {
  if (!geometry) return;
  const int mode = HyxSettings::Get().QelDebugRefForLock;
  if (mode != outermostOnly || !FindQelDebugReference(geometry, &nesting)) geometry->Lock();
  if (mode == outermostOnly) CreateQelDebugReference(geometry, &nesting);
  if (mode != 0) CreateQelDebugReference(geometry, holder);
}

template <class Geometry> void Unlock(const Geometry* geometry, const void* holder) {
  if (!geometry) return;
  const int mode = HyxSettings::Get().QelDebugRefForLock;
  // Goes before the search below, which would otherwise find the reference of this very lock and
  // never unlock.
  if (mode == outermostOnly) DeleteQelDebugReference(geometry, &nesting);
  if (mode != 0) DeleteQelDebugReference(geometry, holder);
  if (mode != outermostOnly || !FindQelDebugReference(geometry, &nesting)) geometry->Unlock();
}

}

void HyxLockCurve(const HyxCurve* curve, const void* holder) { Lock(curve, holder); }
void HyxUnlockCurve(const HyxCurve* curve, const void* holder) { Unlock(curve, holder); }
void HyxLockSurface(const HyxSurface* surface, const void* holder) { Lock(surface, holder); }
void HyxUnlockSurface(const HyxSurface* surface, const void* holder) { Unlock(surface, holder); }
