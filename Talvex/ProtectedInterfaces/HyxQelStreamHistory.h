#pragma once
#include "HyxQelStreamControl.h"
#include "HyxQelStreamVersion.h"
#include "HyxRawColl.h"
#include "HyxTime.h"
#include <memory>
#include <vector>

class HyxOGMCoreSet;
class HyxQelCompatibilityData;
class HyxQelIncrementalStreamGlobalData;
struct HyxQelRestToLoad;

// Where a factory's data comes from, as its record tells.
struct HyxQelStreamOrigin {
  // To be called when geometry of another origin comes in. The factory then counts as at least as old and as doubtful
  // as that geometry. Answers whether it did so before.
  bool TakeOriginOf(const HyxQelStreamOrigin& source);

  int _VersionRead = HyxQelStreamVersion::NotSet;
  int _CreationVersion = HyxQelStreamVersion::NotSet;
  unsigned char _AuthenticatedMode = 1;
  HyxQelStreamControl _StreamControl;   // of the record
  HyxTime _ModificationTime;

  unsigned _OldestBuild = 0, _LastBuild = 0;   // of this library, among those that have saved the model
  unsigned _HighestLevel = 0;                  // of those saves (GetNuvQelLevel)
};

// What saves and loads leave with a factory: where its data comes from, and what has changed since. It is a base of
// HyxRootSharedDataQel, and its fields are as open.
class HyxQelStreamHistory : public HyxQelStreamOrigin {
public:
  HyxQelStreamHistory(const HyxQelStreamHistory&) = delete;

  // The initial selection holds the persistency roots that the model came with, and the other one those of its last
  // save. As long as the roots stay the same, both are one set.

  // Both operations take over the caller's reference on the set.
  void SetInitialSelection(HyxOGMCoreSet*);
  // To be called by a save in a version that holds roots, with null when it has none. Where there is no initial
  // selection, the first one that is saved becomes that.
  void SetSavedSelection(HyxOGMCoreSet*);
  // Answers null when there is none.
  const HyxOGMCoreSet* GetLatestSelection() const {
    return _LastSaveSelection ? _LastSaveSelection : _InitialSelection;
  }
  // Answers the initial selection for a change that doesn't concern the other one. It makes an empty one if need be.
  HyxOGMCoreSet& ChangeInitialSelection();

  // To be called when objects have got other tags, since the selections go by these.
  void ForgetSelections();

  // Drops all records of what has changed since the last save.
  void ForgetChanges();

  int _VersionWritten = HyxQelStreamVersion::NotSet;
  unsigned long long _LastStreamSize = 0;   // in bytes, of the last save or load

  std::unique_ptr<HyxRawCollHyxULONG32> _RemovedTags;                    // null unless they are recorded
  std::unique_ptr<HyxQelIncrementalStreamGlobalData> _IncrementalData;   // null unless changes are recorded
  std::unique_ptr<HyxQelCompatibilityData> _Compatibility;               // what is known of saves in older versions
  short _LastChangeSetState = 0;                                         // a HyxQelSession::ChangeSetState, or 0
  HyxOGMCoreSet* _InitialSelection = nullptr;                            // counted
  HyxOGMCoreSet* _LastSaveSelection = nullptr;                           // counted
  std::unique_ptr<HyxQelRestToLoad> _RestToLoad;                         // null unless the factory is partly loaded

  // The first record that the factory was loaded from, when loads are asked to keep it
  // (HyxRootSharedDataQel::SetHistoricalBinary).
  struct HistoricalBinary {
    std::vector<unsigned char> bytes;
    bool keptBesideCopy;   // the flag of that name in its control
    unsigned maxTag;       // the highest tag of the factory then
  };
  std::unique_ptr<HistoricalBinary> _Historical;
  std::vector<unsigned> _HistoricalLightTags;   // of that record; the next saves write them again

protected:
  HyxQelStreamHistory();
  ~HyxQelStreamHistory();
};
