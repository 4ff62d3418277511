#pragma once
#include "HyxOGMCoreSet.h"
#include <memory>
#include <vector>

class HyxQelOpenRecord;
class HyxQelStream;
class HyxQelStreamQelImpl;
class HyxQelVersionDefinition;

// The contents of a factory's record, of which this reads what stands in front of the container.
struct HyxQelContents {
  typedef unsigned long long u64;

  // Tells two records apart. There is no checksum below the version 1696, nor inside another record.
  struct Identity {
    u64 checksum, length;
    unsigned objectCount;
    bool operator==(const Identity&) const = default;
  };

  HyxQelContents(HyxQelStream&, const HyxQelOpenRecord&);   // the stream stands where the contents begin
  Identity GetIdentity() const { return {_checksum, end - start, objectCount}; }

  // In front of some records stand the tags of the objects that were saved, which no checksum covers. This raises
  // HyxTalvexInternalError::CorruptedContainer unless they are those of the record's roots. Null stands for an old
  // record without roots, which can't be checked.
  static void CheckAnnounced(std::vector<unsigned> tags, const HyxOGMCoreSet* roots);

  HyxQelStream& stream;
  const HyxQelVersionDefinition& definition;
  const u64 start, end;
  unsigned objectCount = 0;   // as the record says; only a hint
  std::vector<unsigned> lightTags;
  HyxOGMCoreKept<HyxOGMCoreSet> roots;   // the persistency roots; null without

private:
  void ReadRoots(HyxQelStreamQelImpl&);

  const u64 _checksum;
};
