#pragma once
#include "HyxGeoDebug.h"
#include "HyxMathDebug.h"
#include "HyxSettings.h"

// What a debugging library hears of a report beside the report itself.
enum HyxJournalEvent : short {
  HyxReportDestroyed = -3,
  HyxReportWasInactive = 0,   // it has been made active
  HyxReportWasActive = 1,     // it has been made inactive
  HyxReportDuplicated = 2,
  HyxReportUnstreamed = 3,
  HyxReportTassed = 5   // written by a compaction
};

inline bool HyxIsJournalFollowed() {
  return HyxGeoDebug::HyxQelJournalFollowTag_Tag != HyxGeoDebug::HyxQelFollowTag_Inactive;
}
inline void HyxTellJournalFollower(HyxQelJournalItem& report, HyxJournalEvent event) {
  short code = event;
  if (HyxIsJournalFollowed()) HyxGeoDebug::HyxQelJournalFollowTag_Report(&report, &code);
}
// A new report, or one that has forgotten objects.
inline void HyxTellJournalFollower(HyxQelJournalItem& report) {
  if (HyxIsJournalFollowed()) HyxGeoDebug::HyxQelJournalFollowTag_Report(&report, nullptr);
}

// Whether reports and compactions are written on the standard trace output.
inline bool HyxAreJournalsTraced() { return HyxTraces::HyxQelJTraces.active && HyxQelDebugAvailable(); }

constexpr char HyxJournalDashLine[] = "-----------------------------------------------------------";
