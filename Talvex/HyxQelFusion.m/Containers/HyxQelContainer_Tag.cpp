/*
 * Gives objects their tags and finds objects by tag. New tags count up from _MaxTag; once the
 * range is used up, CreateTagBlocks collects unused stretches in _FreeTags and tags come from
 * there. A search asks the tables of a running load first, then the factory's own table, or walks
 * the objects when they are few. Loads stack their tables with QuickTagOpen and take them off with
 * QuickTagClose. TassTags and TakeTags change tags of existing objects and must end with
 * RenewTagTables, since much of the shared data is keyed by tag.
 */
#include "../../HyxQelStreamImpl.m/Loading/HyxQelRestToLoad.h"
#include "HyxDebuggerHooks.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxMathDebug.h"
#include "HyxQelContainer.h"
#include "HyxQelFactories.h"
#include "HyxQelInjectionTagMap.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamList.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelTransaction.h"
#include "HyxQelnull.h"
#include "HyxRootSharedDataQel.h"
#include "HyxSettings.h"
#include "HyxTalvexError.h"
#include <atomic>
#include <unordered_map>

namespace {

constexpr unsigned lastCountedTag = 0xFFFFFFF0, forbiddenTag = 0xFFFFFFFF;
constexpr unsigned largestBlock = 8192, smallestBlock = 4;
constexpr unsigned longestWalk = 128;            // a container with more objects gets a table by tag
constexpr unsigned usualLoadSize = 1000;         // the size of a load's table when the load gives no hint
constexpr unsigned long long noRecord = ~0ull;   // the place of an object that a load hasn't made

using TagBlocks = std::list<HyxRootSharedDataQel::TagBlock>;

[[noreturn]] void StopAtLastTag(const char* allocation) {
  HyxQelOutput::GetOut() << "Ultimate MaxTag reached in " << allocation << " TAG allocation !!!!!!!!!!!!!!!!!!!\n";
  HyxQelnull();
}

// A stream may hold some of the tags already.
void RefuseDuringSavesAndLoads(const HyxRootSharedDataQel& shared, const char* method) {
  if (shared._HeldOpen > 0) HyxTalvexInternalError::Raise(HyxTalvexInternalError::InvalidMethodCall, method);
}

void DumpBlockMap(const std::vector<bool>& isOccupied, unsigned size) {
  HyxQelOutput& out = HyxQelOutput::GetOut();
  out << "analyse des blocks pour liste chainee " << size << " NB: . = non init, X = occupe, (blanc) = libre\n";
  for (int column = 10; column <= 60; column += 10) out << "        " << column;
  out << "\n";
  for (int column = 10; column <= 60; column += 10) out << "         |";
  out << "\n";
  for (size_t first = 0; first <= isOccupied.size(); first += 64) {
    std::string row(64, '.');
    // A row covers 64 blocks, and places past the end of the map keep their dot. With size 8192
    // the first row is labelled 0 to 524287.
    for (size_t block = first; block < std::min(first + 64, isOccupied.size()); ++block)
      row[block - first] = isOccupied[block] ? 'X' : ' ';
    out << row << ": " << first * size << " to " << (first + 64) * size - 1 << "\n";
  }
  out << "\n";
}

// One record for each run of free blocks. A run from block 0 begins with tag 1, and ends one tag early.
TagBlocks CollectFreeTags(const std::vector<bool>& isOccupied, unsigned size) {
  TagBlocks free;
  for (unsigned block = 0; block < isOccupied.size(); ++block) {
    if (isOccupied[block]) continue;
    // With size 8 and blocks 2 and 3 free, block 2 opens the record 16 to 23 and block 3 stretches
    // it to 31. Treating block 0 apart also keeps block - 1 from going below zero.
    if (block == 0) free.push_back({1, size - 2});
    else if (isOccupied[block - 1]) free.push_back({block * size, block * size + size - 1});
    else free.back().last += size;
  }
  return free;
}

void ReportSlowLookUp() {
  // A caller that has announced many searches, as Reorder does, isn't reported.
  if (HyxQelTransaction::TrueSearch(HyxQelTransaction::ManyLookUpsByTag) || hyxvdslownoslowoneshot()) return;
  hyxvdslow();
  static constinit std::atomic_flag isReported;
  // The flag is shared by all containers and threads, and test_and_set lets just the first caller
  // through, so this report comes once in a process.
  if (!isReported.test_and_set()) HyxQelStreamQelImpl::Slow_FindObjectFromTag();
}

HyxIQelObject* InterfaceOf(const HyxQelObject* object) {
  return object ? static_cast<HyxIQelObject*>(object->GetInterface()) : nullptr;
}

}

unsigned HyxQelContainer::GetNextTag() {
  if (!_shared) return 0;
  const HyxSettings& settings = HyxSettings::Get();
  bool needsBlocks = _shared->_MaxTag + 1 > lastCountedTag;
  // Zero means that the starting value hasn't been recorded yet. The settings have a say only at
  // this point: force_maxtag can ask for blocks long before the range is used up, and
  // disable_maxtag holds back this extra request when the start is already beyond it.
  if (_shared->_InitialMaxTag == 0) {
    _shared->_InitialMaxTag = _shared->_MaxTag;
    needsBlocks |= _shared->_MaxTag > lastCountedTag ? !settings.disable_maxtag : settings.force_maxtag != nullptr;
  }
  if (needsBlocks && _shared->_FreeTags.empty()) CreateTagBlocks();

  // As long as _FreeTags has a record, tags come from there, even if _MaxTag could still rise.
  const bool countsUp = _shared->_FreeTags.empty();
  if (countsUp) {
    // Counting can give 0xFFFFFFFE at most. The test also catches a _MaxTag of 0xFFFFFFFF, for
    // which the + 1 above wraps to 0.
    if (_shared->_MaxTag >= forbiddenTag - 1) StopAtLastTag("standard");
    ++_shared->_MaxTag;
  }
  const unsigned tag = countsUp ? _shared->_MaxTag : GetNextTagInBlock();
  if (settings.dump_maxtag) HyxQelOutput::GetOut() << tag << " fyqfyq GetNextTag\n";
  return tag;
}

unsigned HyxQelContainer::GetNextTagInBlock() {
  TagBlocks& free = RequireSharedData()._FreeTags;
  if (free.empty()) HyxQelnull();
  // A used-up run is dropped at the next request and not at once: 16 to 17 gives 16 and 17, and
  // the third call moves on to the next run. The last run stays in the list, so that GetNextTag
  // doesn't take an empty list as leave to count up again.
  if (free.front().first > free.front().last) {
    if (free.size() == 1) HyxQelnull();
    free.pop_front();
  }
  if (free.front().first == forbiddenTag) StopAtLastTag("recovery");
  const unsigned tag = free.front().first;
  ++free.front().first;
  // A recovered tag is usually below the maximum, which must not sink.
  _shared->_MaxTag = std::max(_shared->_MaxTag, tag);
  return tag;
}

void HyxQelContainer::CreateTagBlocks() {
  // Large blocks need a short map, 524287 entries for size 8192, but find only wide gaps. Each
  // halving finds narrower ones at twice the map, down to blocks of 4 tags.
  for (unsigned size = largestBlock; size >= smallestBlock; size /= 2) {
    CreateTagBlocks(size);
    if (!_shared->_FreeTags.empty()) return;
  }
  HyxQelnull();
}

void HyxQelContainer::CreateTagBlocks(unsigned size) {
  if (!RequireSharedData()._FreeTags.empty() || size < smallestBlock) HyxQelnull();
  HyxQelOutput& out = HyxQelOutput::GetOut();
  const bool isDumping = HyxSettings::Get().dump_maxtag;
  out << "\nMax TAG Initial : " << GetMaxTag() << "\n";

  std::vector<bool> isOccupied(lastCountedTag / size);
  hyxvdlistmembers(this, _shared->_ObjectCount);
  // One tag is enough to mark its whole block, so the free runs hold no tag in use. Tags past the
  // last full block have no entry and are passed over.
  const auto occupy = [&](unsigned tag) {
    if (tag / size < isOccupied.size()) isOccupied[tag / size] = true;
  };
  for (const HyxQelObject* object : Holder().Objects()) occupy(object->_Tag);
  // Objects still to be loaded will come with these tags, so a new object must not get one of
  // them.
  if (_shared->_RestToLoad) std::ranges::for_each(_shared->_RestToLoad->objects, occupy);
  out << "\nOversized TAGs : CreateTagBlocks\n";
  if (isDumping) DumpBlockMap(isOccupied, size);

  _shared->_FreeTags = CollectFreeTags(isOccupied, size);
  if (_shared->_FreeTags.empty()) out << "CreateTagBlocks : Echec avec taille " << size << "\n";
  else if (isDumping) {
    out << "dump liste chainee \n";
    for (const auto& [first, last] : _shared->_FreeTags) out << "First = " << first << " Last = " << last << "\n";
  }
}

// Nested containers draw from the outermost one, which keeps their tags apart.
unsigned HyxQelContainer::ComputeTag() {
  HyxQelContainer* outermost = this;
  while (outermost->_Container) outermost = outermost->_Container;
  return outermost->GetNextTag();
}

unsigned HyxQelContainer::GetMaxTag() const { return _shared ? _shared->_MaxTag : 1; }

void HyxQelContainer::TassTags() {
  if (!_shared) return;
  // The refusals come before the first new tag, so a refused call leaves the numbering whole.
  if (_shared->_ExtQelGeom) HyxQelnull();
  if (_shared->_Status & HyxRootSharedDataQel::PartlyLoaded)   // the rest is found by the tags of today
    HyxTalvexInternalError::Raise(HyxTalvexInternalError::PartlyLoaded, "TassTags");
  RefuseDuringSavesAndLoads(*_shared, "TassTags");
  hyxvdlistmembers(this, _shared->_ObjectCount);
  unsigned tag = 1;
  for (HyxQelObject* object : _chain) {
    object->_Tag = tag;
    ++tag;
  }
  // With three objects the tags are 1, 2 and 3 and the maximum becomes 4, so the next object gets
  // 5.
  _shared->_MaxTag = tag;
  RenewTagTables();
}

void HyxQelContainer::TakeTags(const std::vector<std::pair<HyxQelObject*, unsigned>>& tags) {
  // A load that converts its model calls this before it takes anything by tag.
  if (!RequireSharedData()._IsBeingLoaded) RefuseDuringSavesAndLoads(*_shared, "TakeTags");
  _shared->_FreeTags.clear();   // some of them may be taken now
  std::unordered_map<unsigned, const HyxQelObject*> owners;
  for (const auto& [object, tag] : tags) {
    // The same tag given twice stops the call, as each tag may have one owner only.
    if (!owners.emplace(tag, object).second) HyxQelnull();
    object->_Tag = tag;
    _shared->_MaxTag = std::max(_shared->_MaxTag, tag);
  }
  // An object whose tag has gone to another one moves to a new tag. If A takes 3 and B had it, B
  // gets the next tag. This waits until all given tags are in place and _MaxTag covers them, so
  // the new tags don't run into them.
  for (HyxQelObject* object : _chain) {
    const auto owner = owners.find(object->_Tag);
    if (owner != owners.end() && owner->second != object) object->_Tag = GetNextTag();
  }
  RenewTagTables();
}

// Is called when objects have got other tags.
void HyxQelContainer::RenewTagTables() {
  _shared->_FreeTags.clear();
  // SearchTag builds this table again when it needs one.
  _shared->_TagTable.reset();
  // The records of changes since the last save go by tags, which now name other objects, and so do the lists of what
  // was saved.
  _shared->ForgetChanges();
  _shared->ForgetSelections();
  if (HyxQelAttribute* const list = GetAttribute(HyxQelStreamList::GetId())) ReleaseAttribute(list);
  _shared->_QuickTags.reset();
  // These tables still hold the right objects, only filed under their former tags, so they are
  // rehashed and not emptied.
  for (HyxQelHashTable* table : {_shared->_LyingOn.get(), _shared->_CorruptedAllowed.get()})
    if (table) table->Rehash();
  for (const auto& [collector, touched] : _shared->_TouchedCollectors)
    if (touched) touched->Rehash();
  HyxQelFactories::Refresh(this);
}

void HyxQelContainer::SetContainerImpl(HyxQelObject* object) {
  if (!object) HyxQelnull();
  object->_Container = this;
  if (object->_Tag == 0 && _shared) object->_Tag = _shared->_MaxTag + 1;
}

HyxIQelObject* HyxQelContainer::FindObjectFromTag(unsigned tag, unsigned type) {
  if (!_shared) return nullptr;
  // During a load that renumbers, the stream's tags lead to objects whose own tags differ, so this
  // map goes first. A miss there goes on to SearchTag, while a load without the map relies on its
  // own table alone.
  HyxIQelObject* found = SearchLoadTagMap(tag);
  if (!found) {
    const bool usesLoadTable = _shared->_QuickTags && !_shared->_LoadTagMap;
    found = InterfaceOf(usesLoadTable ? _shared->_QuickTags->KeyLocate(tag) : SearchTag(tag));
  }
  return found && (type == AnyType || found->IsATypeOf(type)) ? found : nullptr;
}

void HyxQelContainer::FindObjectsFromTag(int count, const unsigned* tags, HyxListPtrHyxIQelObject& found) {
  found.RemoveAll();
  const bool isRenumbered = RequireSharedData()._LoadTagMap;
  if (count > 0 && !tags) HyxQelnull();
  for (int i = 0; i < count; ++i) {
    // Null keeps the results in step with the tags. When the load renumbers, the tags are taken as
    // those of the stream, so a miss isn't searched for among the factory's own tags.
    if (tags[i] == 0) found.Append(nullptr);
    else found.Append(isRenumbered ? SearchLoadTagMap(tags[i]) : FindObjectFromTag(tags[i], AnyType));
  }
}

void HyxQelContainer::AddLoaded(HyxQelObject* object, unsigned tag) {
  if (!object) HyxQelnull();
  // The tag comes from stored data, so a value out of range is raised as corruption.
  if (tag == 0 || tag > lastCountedTag) HyxTalvexInternalError::Raise(HyxTalvexInternalError::CorruptedContainer);
  object->_Tag = tag;
  // Keeps later calls of GetNextTag above each loaded tag.
  RequireSharedData()._MaxTag = std::max(_shared->_MaxTag, tag);
  _shared->_FreeTags.clear();   // it may have been one of them
  Add(object, 0);
}

void HyxQelContainer::QuickTagOpen(unsigned sizeHint) {
  if (!_shared) return;
  if (_shared->_ObjectCount == 0) _shared->_TagTable.reset();   // a factory that is in use keeps it
  auto table = std::make_unique<HyxQelObjectWithIndexHashTable>(sizeHint ? sizeHint : usualLoadSize);
  // The table of a load already under way is kept below the new one, until QuickTagClose brings it
  // back.
  table->outer = std::move(_shared->_QuickTags);
  _shared->_QuickTags = std::move(table);
}

void HyxQelContainer::QuickTagInsert(unsigned tag, HyxQelObject* object, unsigned long long place) {
  if (!object) HyxQelnull();
  HyxQelObject* first = nullptr;   // of that tag, if there was one
  // With the map, tag is the one in the stream and may differ from the object's own; the first
  // object to claim it is recorded. Without the map both tags must agree.
  if (RequireSharedData()._LoadTagMap && tag) {
    unsigned long long firstPlace;
    if (!QuickTagSearch(tag, first, firstPlace)) _shared->_LoadTagMap->Set(tag, object);
  } else if (object->_Tag != tag) {
    qelier(InconsistentContainer, this);
  }
  if (!first && _shared->_QuickTags && _shared->_QuickTags->Insert(object, place) == 0)
    first = _shared->_QuickTags->KeyLocate(object->_Tag);
  // Inserting the same object again is harmless, but two objects under one tag mean a corrupted
  // container.
  if (first && first != object) HyxTalvexInternalError::Raise(HyxTalvexInternalError::CorruptedContainer);
}

// Callers may read place only after a result of 1: without a load table it isn't written at all.
int HyxQelContainer::QuickTagSearch(unsigned tag, HyxQelObject*& object, unsigned long long& place) const {
  object = nullptr;
  if (!_shared || !_shared->_QuickTags) return 0;
  // Turns the stream's tag into the key that the mapped object has in the load's table.
  if (_shared->_LoadTagMap) tag = HashKeyHyxQelObject(GetImpl(SearchLoadTagMap(tag)));
  object = _shared->_QuickTags->KeyLocate(tag);
  place = object ? _shared->_QuickTags->GetIndex(object) : noRecord;
  return object != nullptr;
}

int HyxQelContainer::QuickTagRemove(HyxQelObject* object) {
  if (!object) HyxQelnull();
  int isFound = 0;
  // Goes through the tables of all nested loads, so that no outer one can still find the removed
  // object.
  for (auto* table = RequireSharedData()._QuickTags.get(); table; table = table->outer.get())
    isFound |= table->Remove(object);
  return isFound;
}

void HyxQelContainer::QuickTagClose() {
  // The outer table is released from the closing one before that is destroyed, so it survives the
  // assignment.
  if (_shared && _shared->_QuickTags) _shared->_QuickTags = std::move(_shared->_QuickTags->outer);
}

bool HyxQelContainer::IsYetToBeRead(const HyxQelObject& object) const {
  if (!_shared || !_shared->_QuickTags || object.IsFinishedUnstreamed()) return false;
  if (object.IsStartedUnstreamed()) return true;
  const auto isMadeBy = [&](const HyxQelObjectWithIndexHashTable& load) {
    HyxQelObject* const found = load.KeyLocate(object._Tag);
    // Comparing the address rules out another object with the same tag. An entry whose place is 0
    // doesn't count as still to be read.
    return found == &object && load.GetIndex(found) > 0;
  };
  for (const auto* load = _shared->_QuickTags.get(); load; load = load->outer.get())
    if (isMadeBy(*load)) return true;
  return false;
}

bool HyxQelContainer::MustRetryLostTag(unsigned) {
  HyxQelOutput::GetOut()
      << "\nHyxQelContainer::MustRetryLostTag is no longer allowed\n--------------------------- FIN...\n"
      << std::string(73, '@') << "\n\n";
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::PartlyLoaded, "MustRetryLostTag");
}

// The first search among many objects leaves a table behind, which insertions and removals keep up.
HyxQelObject* HyxQelContainer::SearchTag(unsigned tag) {
  std::unique_ptr<HyxQelObjectHashTable>& table = _shared->_TagTable;
  if (table) return table->KeyLocate(tag);
  ReportSlowLookUp();
  // Up to 128 objects are walked at every search; the 129th makes a table worthwhile.
  if (_shared->_ObjectCount <= longestWalk) {
    for (HyxQelObject* object : Holder().Objects())
      if (object->_Tag == tag) return object;
    return nullptr;
  }
  auto built = std::make_unique<HyxQelObjectHashTable>(_shared->_ObjectCount);
  for (HyxQelObject* object : Holder().Objects()) built->Insert(object);
  // The table is moved in only when complete, so an error while filling it doesn't leave a partial
  // one that would miss objects.
  table = std::move(built);
  return table->KeyLocate(tag);
}

// Null stands both for no map and for a tag the map doesn't have. Callers must have made sure of
// _shared.
HyxIQelObject* HyxQelContainer::SearchLoadTagMap(unsigned tag) const {
  return _shared->_LoadTagMap ? _shared->_LoadTagMap->Find(tag) : nullptr;
}
