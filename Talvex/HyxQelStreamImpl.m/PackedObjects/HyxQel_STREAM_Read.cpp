#include "../Loading/HyxQelContents.h"
#include "HyxExtQelReplay.h"
#include "HyxMathStreamError.h"
#include "HyxPackedRecord.h"
#include "HyxQelContainer.h"
#include "HyxQelDebug.h"
#include "HyxQelTransaction.h"
#include "HyxQel_STREAM.h"
#include "HyxRootSharedDataQel.h"

using namespace HyxPackedRecord;

namespace {

typedef unsigned long long u64;

void CheckCount(const HyxMathStream& stream, size_t count, int expectedCount) {
  const bool isExpected = expectedCount == HyxOGM_STREAM::AnyCount || std::cmp_equal(count, expectedCount);
  if (!isExpected) HyxRaiseDamaged("number of objects", stream);
}

std::vector<unsigned> ReadTags(HyxQelStream& stream, int expectedCount) {
  int count;
  stream.ReadLong(count);
  stream.CheckCount(count, sizeof(unsigned));   // a negative one counts as too large
  CheckCount(stream, count, expectedCount);
  std::vector<unsigned> tags(count);
  stream.ReadULong(tags.data(), count);
  return tags;
}

// Goes past what the record has behind the tags: a model, or the names of one that lies beside it.
void SkipModel(HyxQelStream& stream) {
  u64 end;
  unsigned short level;
  stream.OpenReadStreamHeader(end, level, 1);
  stream.CloseReadStreamHeader(end, level);
}

// Answers the factory that the set has loaded, and will close.
HyxGeoFactory* LoadModelBeside(HyxQelStream& stream) {
  u64 end;
  unsigned short level;
  HyxUnicodeString link, name;
  stream.OpenReadStreamHeader(end, level, 1);
  stream.ReadUnicode(link);
  stream.ReadUnicode(name);
  stream.CloseReadStreamHeader(end, level);
  HyxechData* const model = stream.GetEngine().GetCompositeSet()->GetDataLink(link, name);
  if (!model) HyxRaiseDamaged("name of recorded data", stream);
  model->LoadObjects();
  void* const factory = model->QueryLoadedGMObject(HyxechData::FactoryType);
  if (!factory) HyxRaiseDamaged("recorded data", stream);
  return static_cast<HyxGeoFactory*>(factory);
}

// Notes the object among those that the model came with.
void AddRoot(HyxRootSharedDataQel& shared, HyxQelObject& object) {
  HyxOGMCoreSet& roots = shared.ChangeInitialSelection();
  HyxOGMCoreKept<HyxOGMCoreAtom> root(HyxRootSharedDataQel::CreateAtom(&object));
  if (HyxOGMCoreAtom* const known = roots.Locate(root->Head)) known->Object = &object;
  else roots.Insert(std::move(root));
}

HyxQelPackedArrayOfPointers FindObjects(const HyxRootSharedDataQel& shared, const std::vector<unsigned>& tags) {
  HyxQelPackedArrayOfPointers found;
  for (const unsigned tag : tags) {
    HyxIQelObject* const object = shared._Container->FindObjectFromTag(tag, HyxQelObject::AnyType);
    if (!object) HyxQelStreamQelImpl::CorruptedContainerThrow();   // announced, but not among the objects
    found.push_back(object);
  }
  return found;
}

// The factory came for these objects. The user of a replay sees them.
HyxQelPackedArrayOfPointers FindRoots(HyxRootSharedDataQel& shared, const std::vector<unsigned>& tags, bool isReplay) {
  HyxQelPackedArrayOfPointers roots = FindObjects(shared, tags);
  for (void* const root : roots) {
    HyxQelObject& object = *static_cast<HyxIQelObject*>(root)->IsQelKb();
    AddRoot(shared, object);
    if (!isReplay) continue;
    object.Show();
    object.SetExplicit();
  }
  return roots;
}

// Answers the objects of these tags, from the factory that the stream leads to.
HyxQelPackedArrayOfPointers ReadObjects(HyxQelStream& stream, const std::vector<unsigned>& tags) {
  HyxQelStreamQelImpl& engine = stream.GetEngine();
  const bool isReplay = engine.IsReplayContext() || engine.GetAssociatedQelReplay();
  if (engine.IsReadDiffered()) {
    HyxRootSharedDataQel& shared = HyxRequired(HyxRootSharedDataQel::GetSharedData(engine.GetDifferedReadFactory()));
    if (engine.IsHyxQelChain()) return FindRoots(shared, tags, isReplay);
    SkipModel(stream);
    // The model of a user who replays a run stays as it is.
    return isReplay ? FindObjects(shared, tags) : FindRoots(shared, tags, isReplay);
  }

  const bool isBeside = HasDataBeside(engine);
  constexpr double usualUnit = 0.001;   // the record tells the right one
  HyxGeoFactory* const factory = isBeside ? LoadModelBeside(stream) : HyxQelDebug::HyxCreateQelContainer(usualUnit);
  HyxRootSharedDataQel& shared = HyxRequired(HyxRootSharedDataQel::GetSharedData(factory));
  try {
    if (!isBeside) {
      engine.Unserialize_QelGeom(stream, Full, &shared);
      const bool hasRoots = shared._VersionRead >= HyxQelStreamVersion::WithRoots;
      if (hasRoots) HyxQelContents::CheckAnnounced(tags, shared._InitialSelection);
    }
    HyxQelPackedArrayOfPointers objects = FindRoots(shared, tags, isReplay);
    if (HyxExtQelReplay* const replay = engine.GetDedicatedToReplay()) {
      shared._Container->SetExtQelReplay(replay);
      if (!isBeside) replay->AddFactoryToClose(factory);   // also when nothing comes of the operator
    }
    return objects;
  } catch (...) {
    if (!isBeside) HyxQelDebug::HyxCloseQelContainer(factory);
    throw;
  }
}

}

int HyxQel_STREAM::ReadPackedObjects(HyxMathStream& given, void*& packedArray, int expectedCount) {
  packedArray = nullptr;
  HyxQelStream& stream = QelStreamOf(given);
  HyxQelStreamQelImpl& engine = stream.GetEngine();
  if (const HyxQelPackedArrayOfPointers* const kept = engine.GetKeptPackedObjects()) {
    CheckCount(stream, kept->size(), expectedCount);
    packedArray = new HyxQelPackedArrayOfPointers(*kept);
    return 0;
  }
  const std::vector<unsigned> tags = ReadTags(stream, expectedCount);
  if (tags.empty()) return 0;
  const HyxQelTransaction lookUps(HyxQelTransaction::ManyLookUpsByTag);
  const ControlOfStream stays(engine);
  packedArray = new HyxQelPackedArrayOfPointers(ReadObjects(stream, tags));
  return 0;
}
