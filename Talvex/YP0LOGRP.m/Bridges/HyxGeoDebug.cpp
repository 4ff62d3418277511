/*
 * Gives access to debugging hooks, loaded only if debugging is available, and holds two tags to
 * follow. Each init function asks the hooks for its tag.
 */
#include "HyxGeoDebug.h"
#include "HyxMathDebug.h"

constinit HyxBridge<HyxGeoDebug> HyxGeoDebug::_Debug([] {
  return HyxQelDebugAvailable() ? HyxQelDynamic::Load(HyxQelDynamic::DebugGeo) : nullptr;
});
unsigned HyxGeoDebug::HyxQelFollowTag_Tag = HyxQelFollowTag_Unset;
unsigned HyxGeoDebug::HyxQelJournalFollowTag_Tag = HyxQelFollowTag_Unset;

void HyxGeoDebug::HyxQelFollowTag_init() {
  // Set first, so that without hooks the tag is inactive and no longer unset.
  HyxQelFollowTag_Tag = HyxQelFollowTag_Inactive;
  if (HyxGeoDebug* const hooks = GetQelImplement()) HyxQelFollowTag_Tag = hooks->DoHyxQelFollowTag_init();
}

void HyxGeoDebug::HyxQelJournalFollowTag_init() {
  HyxQelJournalFollowTag_Tag = HyxQelFollowTag_Inactive;
  if (HyxGeoDebug* const hooks = GetQelImplement()) HyxQelJournalFollowTag_Tag = hooks->DoHyxQelJournalFollowTag_init();
}

HyxGeoDebug::HyxGeoDebug() { _Debug.Install(this); }
HyxGeoDebug::~HyxGeoDebug() { _Debug.Withdraw(this); }
