/*
 * Points the process-wide replay settings at a temporary folder while a Recording lives, and sets
 * them back when it ends, so that one test's options don't reach the next.
 */
#pragma once
#include "HyxQelReplayRecord.h"
#include "TemporaryFolder.h"

// Records runs into a folder of its own. The options are those of the setting HyxQelReplay.
class Recording {
public:
  explicit Recording(const std::string& options) {
    HyxQelReplayRecord::HyxQelReplay(("Home=" + folder.path + "," + options).c_str());
  }
  Recording(const Recording&) = delete;
  ~Recording() {
    // The folder still exists here, since members are destroyed after this body has run.
    HyxQelReplayRecord::HyxQelReplay("0,Last,OpenConfig,zip,nostep,Check,Keep,Prefix,FreeText,Live=No");
    HyxQelReplayRecord::SetRecordDirectory(nullptr);
    HyxQelReplayRecord::SetCategory(HyxQelReplayRecord::AllOperators);
    HyxQelReplayRecord::SetRecordOnlyFirstLevel(0);
    HyxQelReplayRecord::SetRecordOnlyMultipleRun(0);
    HyxQelReplayRecord::SetQelReplayFirstGeo(0);
    HyxQelReplayRecord::SetQelReplayFirstTopo(0);
    HyxQelReplayRecord::InitInfLevelLimit();
    HyxQelReplayRecord::InitSupLevelLimit();
  }

  const TemporaryFolder folder;
};
