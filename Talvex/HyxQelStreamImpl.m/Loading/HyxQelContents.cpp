/*
 * Reads what a record holds in front of its container, all of it in the constructor: the count of
 * objects, the roots, the light tags and the poly objects. Each part is there from a certain
 * version on and begins where the one before ends, so the order of the reads must stay.
 * CheckAnnounced stands apart from this: it compares tags that its caller has with roots that were
 * read.
 */
#include "HyxQelContents.h"
#include "HyxQelOpenRecord.h"
#include "HyxQelStreamVersion.h"
#include "HyxQelVersionDefinition.h"
#include <unordered_set>
#include <utility>

using namespace HyxQelStreamVersion;

namespace {

constexpr unsigned objectHeaderBytes = 18;
constexpr unsigned hasRoots = 1;   // of the flags in front of the roots

}

HyxQelContents::HyxQelContents(HyxQelStream& stream, const HyxQelOpenRecord& record)
    : stream(stream), definition(record.GetDefinition()), start(stream.GetEngine().GetReadPosition()),
      end(record.GetEnd()), _checksum(record.GetChecksum()) {
  HyxQelStreamQelImpl& engine = stream.GetEngine();
  const int version = definition.GetVersionNumber();
  if (version >= WithRoots) {
    u64 headEnd;
    unsigned short level;
    engine.OpenReadStreamHeader(headEnd, level);
    engine.ReadULong(objectCount, "ObjectNumber");
    unsigned char flags;
    engine.ReadUChar(flags, "PersistencyRootsFlags");
    if ((flags & hasRoots) && engine.GetReadPosition() < headEnd) ReadRoots(engine);
    engine.CloseReadStreamHeader(headEnd, level);
  } else {
    engine.ReadULong(objectCount, "ObjectNumber");
  }
  engine.CheckCount(objectCount, objectHeaderBytes);

  if (version >= WithLightTags) {
    unsigned count;
    engine.ReadULong(count, "LightModeObjectNumber");
    engine.CheckCount(count, sizeof(unsigned));
    // The memory is taken after CheckCount has seen the count, not before.
    lightTags.resize(count);
    engine.ReadULong(lightTags.data(), static_cast<int>(count), "LightModeObjectTags");
  }
  if (version >= WithPolyObjects && !engine.IsMProcContext()) engine.Unserialize_PolyObjects(stream);
}

// The roots have the order of the tags. An object that was given twice is there once.
void HyxQelContents::CheckAnnounced(std::vector<unsigned> tags, const HyxOGMCoreSet* roots) {
  if (!roots) return;
  // The tags are a copy, so the caller's list stays as it is. The first of equal tags keeps its
  // place: 5, 7, 5 against two roots becomes 5, 7.
  if (std::cmp_greater(tags.size(), roots->Size())) {
    std::unordered_set<unsigned> known;
    std::erase_if(tags, [&](unsigned tag) { return !known.insert(tag).second; });
  }
  // The sizes are compared first, which keeps the index below within the tags.
  bool areRoots = std::cmp_equal(tags.size(), roots->Size());
  for (int i = 0; areRoots && i < roots->Size(); ++i) areRoots = roots->Get(i)->Head.Identifier == tags[i];
  if (!areRoots) HyxQelStreamQelImpl::CorruptedContainerThrow();
}

// A tag of 0 ends the list.
void HyxQelContents::ReadRoots(HyxQelStreamQelImpl& engine) {
  // A list without entries leaves an empty set and not null, so CheckAnnounced still compares it.
  roots.reset(HyxOGMCoreSet::Create());
  u64 rootsEnd;
  unsigned short level;
  engine.OpenReadStreamHeader(rootsEnd, level);
  for (;;) {
    if (engine.GetReadPosition() >= rootsEnd) HyxQelStreamQelImpl::CorruptedContainerThrow();   // the list has no end
    unsigned tag;
    engine.ReadULong(tag);
    if (tag == 0) break;
    unsigned short type;
    engine.ReadUShort(type);
    const HyxOGMCoreHead root = {tag, type, HyxOGMCoreHead::ObjectKind, HyxOGMCoreHead::ToCreate};
    roots->Insert(HyxOGMCoreKept<HyxOGMCoreAtom>(HyxOGMCoreAtom::Create(nullptr, root)));
  }
  engine.CloseReadStreamHeader(rootsEnd, level);
}
