#pragma once

class HyxGeoFactory;

// Whether the cleaner runs by itself on completed bodies. It does for frameworks that test the kernel, and with the
// setting HyxOjuDataCheck. With `useTrace` it does as the trace HyxTraces::HyxQelCleaner says. While checkups are
// off (HyxVd_CHECKUP::GetDebugStatus), the answer stays what it was.
unsigned char HyxQelCleanerIsActive(unsigned char useTrace);
void HyxQelCleanerActivateHyxTrace(unsigned char on);

// How the cleaner takes an error of a rule. Above 0, the caller of a check gets it too.
int GetHyxQelCleanerFailureMode();

// Whether the geometry of that factory must be at least C1. While the C1 modeler is off, or for a null factory, it
// needn't be.
unsigned char HyxQelC1ModelerIsActive(HyxGeoFactory*);

// Switches the C1 modeler on, or off with 0. HyxQelC1ModelerAsConfigured reads its environment variable again.
void ForceHyxQelC1ModelerIsActive(int mode);
constexpr int HyxQelC1ModelerAsConfigured = -1;

// Switches for the cleaner and for the analysis of fat geometry (HyxQelGeometryOfFatAble.h), each from the setting of
// that name.
unsigned char HyxQelCleanerQelRuleStatsIsActive();
unsigned char HyxQelCleanerCheckUpStatsIsActive();
int HyxQelCleanerPerfTestIsActive();
unsigned char HyxQelCleanerFatEdgeIsActive();
unsigned char HyxQelFatEdgeCanonic();
int HyxQelFatEdgeCompleted();
unsigned char HyxQelFatEdgeInWire();
unsigned char HyxQelFatEdgeLyingOn();
unsigned char HyxQelFatEdgeNoBorder();
unsigned char HyxQelFatEdgeNoCleanCP();
unsigned char HyxQelFatEdgeOKInOther();
unsigned char HyxQelPurgeUndoIsActive();
unsigned HyxQelQueryManagerGetFollowedTag();
