#pragma once
#include "HyxOGMCoreSet.h"
#include <memory>
#include <vector>

class HyxQelStream;
class HyxQelStreamQelImpl;
class HyxQelVersionDefinition;

// The contents of a factory's record, of which this reads what stands in front of the container.
struct HyxQelContents {
  typedef unsigned long long u64;

  // The stream stands where the contents begin.
  HyxQelContents(HyxQelStream&, const HyxQelVersionDefinition&, u64 end);

  HyxQelStream& stream;
  const HyxQelVersionDefinition& definition;
  const u64 start, end;
  unsigned objectCount = 0;   // as the record says; only a hint
  std::vector<unsigned> lightTags;
  HyxOGMCoreKept<HyxOGMCoreSet> roots;   // the persistency roots; null without

private:
  void ReadRoots(HyxQelStreamQelImpl&);
};
