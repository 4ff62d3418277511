/*
 * Answers whether the cleaner and its optional parts are switched on. Two answers rest on a state
 * kept here: that of the cleaner, which HyxQelCleanerIsActive updates as it is asked, and that of
 * the C1 modeler, which is off until ForceHyxQelC1ModelerIsActive turns it on. The other queries
 * read the settings at each call.
 */
#include "HyxQelCleanerSwitches.h"
#include "HyxMathDebug.h"
#include "HyxQelDebug.h"
#include "HyxQelVersionLevel.h"
#include "HyxSettings.h"
#include "HyxVd_CHECKUP.h"
#include <algorithm>
#include <atomic>
#include <string_view>

namespace {

constinit std::atomic<bool> isCleanerActive = false;
constinit bool isC1ModelerActive = false;

bool IsUnderKernelTests() {
  constexpr std::string_view frameworks[] = {"Talvex.tst", "Brenvar.tst", "QelGeometryTests.tst"};
  const char* const name = HyxQelIsUnderYbo::GetFwName();
  // The test for null comes first, because a string_view can't be compared with a null pointer.
  return name && std::ranges::find(frameworks, name) != std::end(frameworks);
}

}

unsigned char HyxQelCleanerIsActive(unsigned char useTrace) {
  // With a debug status of 0, neither the tests, the setting nor the trace are looked at: the
  // state stored last is the answer.
  if (HyxVd_CHECKUP::GetDebugStatus() == 0) return isCleanerActive;
  if (IsUnderKernelTests() || HyxSettings::Get().HyxOjuDataCheck) isCleanerActive = true;
  // If asked for, the trace has the last word: under a kernel test with the trace off, the line
  // above stores true, this one stores false, and the answer is false. Without useTrace, a state
  // that is true stays true.
  if (useTrace) isCleanerActive = HyxTraces::HyxQelCleaner.active != 0;
  return isCleanerActive;
}

void HyxQelCleanerActivateHyxTrace(unsigned char on) { HyxTraces::HyxQelCleaner.active = on != 0; }

int GetHyxQelCleanerFailureMode() { return HyxSettings::Get().HyxQelCleaner; }

unsigned char HyxQelC1ModelerIsActive(HyxGeoFactory* factory) {
  return isC1ModelerActive && factory && HyxQelDebug::HasBeenDone(factory, HyxQelFactoryC1);
}

void ForceHyxQelC1ModelerIsActive(int mode) {
  isC1ModelerActive = mode == HyxQelC1ModelerAsConfigured ? HyxSettings::FromEnvironment().HyxQelC1Modeler : mode != 0;
}

unsigned char HyxQelCleanerQelRuleStatsIsActive() { return HyxSettings::Get().HyxQelCleanerQelRuleStats; }
unsigned char HyxQelCleanerCheckUpStatsIsActive() { return HyxSettings::Get().HyxQelCleanerCheckUpStats; }
int HyxQelCleanerPerfTestIsActive() { return HyxSettings::Get().HyxQelCleanerPerfTest; }

unsigned char HyxQelCleanerFatEdgeIsActive() {
  // From this version level on, the setting can no longer turn fat edges off.
  constexpr bool isFixedByDefault = GetNuvQelLevel() >= HyxQelVersionLevel_FatEdgeFixed;
  return HyxSettings::Get().HyxQelCleanerFatEdge || isFixedByDefault;
}

unsigned char HyxQelFatEdgeCanonic() { return HyxSettings::Get().HyxQelCleanerFatEdgeCanonic; }
int HyxQelFatEdgeCompleted() { return HyxSettings::Get().HyxQelCleanerFatEdgeCompleted; }
unsigned char HyxQelFatEdgeInWire() { return HyxSettings::Get().HyxQelCleanerFatEdgeInWire; }
unsigned char HyxQelFatEdgeLyingOn() { return HyxSettings::Get().HyxQelCleanerFatEdgeLyingOn; }
unsigned char HyxQelFatEdgeNoBorder() { return HyxSettings::Get().HyxQelCleanerFatEdgeNoBorder; }
unsigned char HyxQelFatEdgeNoCleanCP() { return HyxSettings::Get().HyxQelCleanerFatEdgeNoCleanCP; }
unsigned char HyxQelFatEdgeOKInOther() { return HyxSettings::Get().HyxQelCleanerFatEdgeOKInOther; }
unsigned char HyxQelPurgeUndoIsActive() { return HyxSettings::Get().HyxQelPurgeUndo; }
unsigned HyxQelQueryManagerGetFollowedTag() { return unsigned(HyxSettings::Get().HyxQelQueryManagerFollowTag); }
