#include "HyxQelStreamHistory.h"
#include "../Loading/HyxQelRestToLoad.h"
#include "HyxMathDebug.h"
#include "HyxOGMCoreSet.h"
#include "HyxQelCompatibilityData.h"
#include "HyxQelIncrementalStreamGlobalData.h"
#include "HyxQelSession.h"
#include "HyxQelVersionLevel.h"

namespace {

void Replace(HyxOGMCoreSet*& selection, HyxOGMCoreSet* other) {
  const HyxOGMCoreKept<HyxOGMCoreSet> former(std::exchange(selection, other));
}

}

bool HyxQelStreamOrigin::TakeOriginOf(const HyxQelStreamOrigin& source) {
  if (source._CreationVersion == HyxQelStreamVersion::NotSet) return true;
  const bool isMoreDoubtful = source._AuthenticatedMode > _AuthenticatedMode;
  const bool isOlder = _CreationVersion == HyxQelStreamVersion::NotSet || source._CreationVersion < _CreationVersion;
  if (isMoreDoubtful) _AuthenticatedMode = source._AuthenticatedMode;
  if (isOlder) _CreationVersion = source._CreationVersion;
  return !isMoreDoubtful && !isOlder;
}

HyxQelStreamHistory::HyxQelStreamHistory() {
  _OldestBuild = _LastBuild = HyxQelBreakPoint::CurrentBuild();
  _HighestLevel = GetNuvQelLevel();
}

HyxQelStreamHistory::~HyxQelStreamHistory() {
  Replace(_InitialSelection, nullptr);
  Replace(_LastSaveSelection, nullptr);
}

void HyxQelStreamHistory::SetInitialSelection(HyxOGMCoreSet* selection) { Replace(_InitialSelection, selection); }

void HyxQelStreamHistory::SetSavedSelection(HyxOGMCoreSet* selection) {
  if (selection) Replace(_LastSaveSelection, selection);
  if (_InitialSelection || !_LastSaveSelection) return;
  _InitialSelection = std::exchange(_LastSaveSelection, nullptr);
  if (_LastChangeSetState == 0) _LastChangeSetState = HyxQelSession::InitSave;
}

void HyxQelStreamHistory::ForgetChanges() {
  _RemovedTags.reset();
  _IncrementalData.reset();
}
