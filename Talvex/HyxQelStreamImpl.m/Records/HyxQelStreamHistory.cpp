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

bool HaveSameAtoms(const HyxOGMCoreSet& a, const HyxOGMCoreSet& b) {
  if (a.Size() != b.Size()) return false;
  int i = 0;
  while (i < a.Size() && a.Get(i) == b.Get(i)) ++i;
  return i == a.Size();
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

HyxQelStreamHistory::~HyxQelStreamHistory() { ForgetSelections(); }

void HyxQelStreamHistory::SetInitialSelection(HyxOGMCoreSet* selection) { Replace(_InitialSelection, selection); }

HyxOGMCoreSet& HyxQelStreamHistory::ChangeInitialSelection() {
  if (_InitialSelection && _InitialSelection != _LastSaveSelection) return *_InitialSelection;
  HyxOGMCoreKept<HyxOGMCoreSet> own(HyxOGMCoreSet::Create());
  for (int i = 0; _InitialSelection && i < _InitialSelection->Size(); ++i) {
    HyxOGMCoreAtom* const atom = _InitialSelection->Get(i);
    atom->AddRef();
    own->Insert(HyxOGMCoreKept<HyxOGMCoreAtom>(atom));
  }
  SetInitialSelection(own.release());
  return *_InitialSelection;
}

void HyxQelStreamHistory::SetSavedSelection(HyxOGMCoreSet* selection) {
  if (selection && _InitialSelection && HaveSameAtoms(*selection, *_InitialSelection)) {
    selection->Release();
    selection = _InitialSelection;
    selection->AddRef();
  }
  if (selection) Replace(_LastSaveSelection, selection);
  if (_InitialSelection || !_LastSaveSelection) return;
  _InitialSelection = std::exchange(_LastSaveSelection, nullptr);
  if (_LastChangeSetState == 0) _LastChangeSetState = HyxQelSession::InitSave;
}

void HyxQelStreamHistory::ForgetSelections() {
  Replace(_InitialSelection, nullptr);
  Replace(_LastSaveSelection, nullptr);
}

void HyxQelStreamHistory::ForgetChanges() {
  _RemovedTags.reset();
  _IncrementalData.reset();
}
