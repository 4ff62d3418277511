#pragma once

class HyxCurve;
class HyxSurface;

// Lock and Unlock of a curve or surface; null: nothing. The holder, which may be null, is there for debugging: while
// the setting QelDebugRefForLock is not 0, each lock is recorded with it (FindQelDebugReference). With 2 only the
// outermost of nested locks reaches the geometry. A lock that the geometry refuses leaves no record.
extern "C" {
void HyxLockCurve(const HyxCurve*, const void* holder);
void HyxUnlockCurve(const HyxCurve*, const void* holder);
void HyxLockSurface(const HyxSurface*, const void* holder);
void HyxUnlockSurface(const HyxSurface*, const void* holder);
}
