#pragma once
#include "HyxQelClassPool.h"
#include "HyxQelTransaction.h"

// The scope in which a save selects its objects (HyxQelTransaction::SelectionForSave). It tells the version of the
// stream that they are selected for.
class HyxQelSelectSerialize : public HyxQelTransaction {
  HyxDeclareClassPool(HyxQelSelectSerialize, 10, hyxqelPoolTEMP)

  explicit HyxQelSelectSerialize(int targetVersion)
      : HyxQelTransaction(SelectionForSave), _targetVersion(targetVersion) {}
  // The caller deletes the answer.
  static HyxQelSelectSerialize* Create(int targetVersion) { return new HyxQelSelectSerialize(targetVersion); }

  int GetTargetVersion() const { return _targetVersion; }

private:
  int _targetVersion;
};
