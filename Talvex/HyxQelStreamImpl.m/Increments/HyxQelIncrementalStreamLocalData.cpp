/*
 * Finds the newest record of each tag in a chain of streams, so that an object is read from one
 * stream only. The streams share the chain: a flat vector of records, and a table from a tag to
 * the number of its newest record, counted from 1, or to null if the object is gone. Each stream
 * appends its records and then calls CreateToUnstreamList. This must go from the newest stream to
 * the oldest, because the first entry of a tag wins.
 */
#include "HyxQelIncrementalStreamLocalData.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxSettings.h"
#include <algorithm>
#include <numeric>

namespace {

typedef HyxQelIncrementalTagAbsolutePosition Position;

void* AsItem(size_t number) { return reinterpret_cast<void*>(number); }

// Writes the tags that are read from an older stream on the trace.
void Tell(const std::vector<unsigned>& tags) {
  HyxQelOutput& trace = HyxQelOutput::GetOut();
  trace << "Current increment will  unstream only :";
  for (const unsigned tag : tags) trace << " " << tag << " ";
  trace << "\nsize:" << tags.size() << " \n";
}

}

void HyxQelIncrementalStreamLocalData::AppendToLocalMapping(unsigned tag, unsigned long long position) {
  _Chain->records.push_back({tag, static_cast<unsigned>(_Index), position});
}

void HyxQelIncrementalStreamLocalData::CreateToUnstreamList() {
  const bool isVerbose = HyxSettings::Get().HyxIncrementalStreamTrace && !IsLast();
  std::vector<unsigned> taken;
  auto& [streams, records, newest, byTag] = *_Chain;
  const auto isOfOther = [this](const Position& record) { return record._IncrementIndex != unsigned(_Index); };
  // Only the records at the end belong to this stream. If the vector holds records of streams 2,
  // 2, 1, 1, 1, stream 1 starts at the third, and the older work is not repeated.
  const auto first = std::find_if(records.rbegin(), records.rend(), isOfOther).base();
  for (auto record = first; record != records.end(); ++record) {
    const size_t number = record - records.begin() + 1;
    const bool isNewest = newest.Insert(AsItem(record->_Tag), AsItem(number)) > 0;
    // A tag known from a newer stream is just an older state and is passed over. One whose newest
    // record is in this same stream occurs here twice.
    const bool isRepeated = !isNewest && MustUnstreamObject(record->_Tag);
    if (record->_Tag == 0 || isRepeated)
      HyxQelStreamQelImpl::CorruptedContainerThrow();   // no tag, or one twice in a stream
    if (isVerbose && isNewest) taken.push_back(record->_Tag);
  }
  if (isVerbose) Tell(taken);
  // The lists come after the records, so a tag that is both written and deleted here keeps its
  // record. Older streams, which follow, find the tag taken and do not revive the object.
  for (const auto* const tags : {&_DeletedList, &_UndoLogList})
    for (const unsigned tag : *tags) newest.Insert(AsItem(tag), nullptr);
}

// Gives null both for an unknown tag and for one that is gone; IsGone tells them apart. The
// pointer ends when the vector of records grows.
const Position* HyxQelIncrementalStreamLocalData::FindNewest(unsigned tag) const {
  const auto number = reinterpret_cast<size_t>(_Chain->newest.LocateAssoc(AsItem(tag)));
  return number > 0 ? &_Chain->records[number - 1] : nullptr;
}

bool HyxQelIncrementalStreamLocalData::MustUnstreamObject(unsigned tag) const {
  const Position* const newest = FindNewest(tag);
  return newest && newest->_IncrementIndex == unsigned(_Index);
}

// A higher index means a newer stream. If the newest record is in stream 3, streams 3 and 4 answer
// true and stream 2 false.
bool HyxQelIncrementalStreamLocalData::IsChronologicallyAlive(unsigned tag) const {
  const Position* const newest = FindNewest(tag);
  return newest && newest->_IncrementIndex <= unsigned(_Index);
}

bool HyxQelIncrementalStreamLocalData::IsGone(unsigned tag) const {
  return !FindNewest(tag) && _Chain->newest.Locate(AsItem(tag));
}

bool HyxQelIncrementalStreamLocalData::GetDependanceLocation(unsigned tag, Position& newest) const {
  const Position* const found = FindNewest(tag);
  if (!found || found->_IncrementIndex == unsigned(_Index)) return false;
  newest = *found;
  return true;
}

bool HyxQelIncrementalStreamLocalData::GetPreviousStreamIndexInfo(unsigned tag, Position& older) const {
  const std::vector<Position>& records = _Chain->records;
  std::vector<unsigned>& byTag = _Chain->byTag;
  const auto tagOf = [&](unsigned number) { return records[number]._Tag; };
  // The index is built at the first call, so all records must be there by then. The stable sort
  // keeps the newest first within a tag.
  if (byTag.empty()) {
    byTag.resize(records.size());
    std::iota(byTag.begin(), byTag.end(), 0);
    std::ranges::stable_sort(byTag, {}, tagOf);
  }
  const auto ofTag = std::ranges::equal_range(byTag, tag, {}, tagOf);
  // With tag 9 in streams 4, 2 and 0, stream 3 gets the record of stream 2. Stream 4 gets none,
  // since its own is the newest.
  const auto found =
      std::ranges::find_if(ofTag, [&](unsigned number) { return records[number]._IncrementIndex <= unsigned(_Index); });
  if (found == ofTag.begin() || found == ofTag.end()) return false;   // there is no newer one, or no other
  older = records[*found];
  return true;
}

// Marks the tag as gone for the whole chain, but only when its newest record is in this stream.
bool HyxQelIncrementalStreamLocalData::RemoveTagFromList(unsigned tag) {
  return MustUnstreamObject(tag) && _Chain->newest.SetAssoc(AsItem(tag), nullptr);
}
