#pragma once
#include "HyxQelStreamImpl.h"
#include <memory>
#include <vector>

// An operator that runs several times with other inputs can be recorded in one file. It holds the operator once, and
// the inputs of each run as a variation, which is a stream of its own. An operator's extension keeps them here, while
// they are recorded and while they are replayed.
struct HyxMultipleRun {
  typedef std::vector<std::unique_ptr<HyxQelStream>> Variations;

  // The variations that were written so far, and how. The version is not set before the first.
  Variations written;
  int writeVersion = HyxQelStreamVersion::NotSet;
  HyxQelStreamControl writeControl;
  // What was last written for this operator (HyxQelStreamImpl::WriteExtendedReplay). The mark tells that it was written
  // when there were fewer than two variations.
  HyxQelStreamExtendedReplay extendedReplay;
  bool isExtendedReplayWritten = false;
  std::unique_ptr<HyxQelStream> root;   // the operator itself; null until it is written
  bool isLastEmpty = false;   // whether the operator had no inputs to write for the last run, which then isn't kept

  // The variations that were read, and how. `next` is the one that the next run takes, counted from 0.
  Variations read;
  int readVersion = HyxQelStreamVersion::NotSet;
  HyxQelStreamControl readControl;
  unsigned next = 0;
};
