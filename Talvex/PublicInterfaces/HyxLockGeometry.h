#pragma once

class HyxCurve;
class HyxSurface;

// These call Lock and Unlock of a curve or a surface, in the name of a holder. They do nothing for null geometry.
//
// The holder may be null, and serves only for debugging. While the setting QelDebugRefForLock is not 0, each lock is
// recorded with its holder, and FindQelDebugReference finds it. While the setting is 2, only the outermost of nested
// locks reaches the geometry. A lock that the geometry refuses leaves no record.
extern "C" {
void HyxLockCurve(const HyxCurve*, const void* holder);
void HyxUnlockCurve(const HyxCurve*, const void* holder);
void HyxLockSurface(const HyxSurface*, const void* holder);
void HyxUnlockSurface(const HyxSurface*, const void* holder);
}
