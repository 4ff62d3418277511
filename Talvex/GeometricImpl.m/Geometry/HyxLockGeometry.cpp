#include "HyxLockGeometry.h"
#include "HyxCurve.h"
#include "HyxMathDebug.h"
#include "HyxSettings.h"
#include "HyxSurface.h"

namespace {

// Values of the setting QelDebugRefForLock.
constexpr int notRecorded = 0;
constexpr int outermostOnly = 2;

// With outermostOnly, each lock is also recorded with the address of this byte as its holder, which counts the nesting.
constexpr char nesting = 0;

void Record(int mode, const void* geometry, const void* holder) {
  if (mode == outermostOnly) CreateQelDebugReference(geometry, &nesting);
  if (mode != notRecorded) CreateQelDebugReference(geometry, holder);
}

void Forget(int mode, const void* geometry, const void* holder) {
  if (mode == outermostOnly) DeleteQelDebugReference(geometry, &nesting);
  if (mode != notRecorded) DeleteQelDebugReference(geometry, holder);
}

bool IsNested(int mode, const void* geometry) {
  return mode == outermostOnly && FindQelDebugReference(geometry, &nesting);
}

template <class Geometry> void Lock(const Geometry* geometry, const void* holder) {
  if (!geometry) return;
  const int mode = HyxSettings::Get().QelDebugRefForLock;
  const bool isNested = IsNested(mode, geometry);
  Record(mode, geometry, holder);
  try {
    if (!isNested) geometry->Lock();
  } catch (...) {
    // If the record stayed, the next lock would pass for a nested one, and never reach the geometry.
    Forget(mode, geometry, holder);
    throw;
  }
}

template <class Geometry> void Unlock(const Geometry* geometry, const void* holder) {
  if (!geometry) return;
  const int mode = HyxSettings::Get().QelDebugRefForLock;
  Forget(mode, geometry, holder);
  if (!IsNested(mode, geometry)) geometry->Unlock();
}

}

void HyxLockCurve(const HyxCurve* curve, const void* holder) { Lock(curve, holder); }
void HyxUnlockCurve(const HyxCurve* curve, const void* holder) { Unlock(curve, holder); }
void HyxLockSurface(const HyxSurface* surface, const void* holder) { Lock(surface, holder); }
void HyxUnlockSurface(const HyxSurface* surface, const void* holder) { Unlock(surface, holder); }
