#pragma once
#include "HyxQelJournalInfo.h"
#include <memory>

// Counts an information for the scope. At its end, one that no report has taken is deleted.
struct HyxJournalInfoReleaser {
  void operator()(HyxQelJournalInfo* info) const {
    if (info->DecCounter() == 0) delete info;
  }
};
using HyxKeptJournalInfo = std::unique_ptr<HyxQelJournalInfo, HyxJournalInfoReleaser>;

// Null is allowed.
inline HyxKeptJournalInfo HyxKeepJournalInfo(HyxQelJournalInfo* info) {
  if (info) info->IncCounter();
  return HyxKeptJournalInfo(info);
}
