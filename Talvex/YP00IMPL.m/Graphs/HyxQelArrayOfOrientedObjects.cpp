/*
 * Stores objects with an orientation from -1 to 2, each pair packed into one integer entry, so
 * that comparing two pairs is one comparison. Add and Modify first check the input with Takes,
 * then look for a duplicate if duplicates are refused, and then Hold the entry. Each removal takes
 * the entry out of the array before LetGo. Hold and LetGo must stay paired, as they move the use
 * counts when the array manages them.
 */
#include "HyxQelArrayOfOrientedObjects.h"
#include "HyxIQelObject.h"
#include "HyxQelError.h"
#include "HyxQelHashTable.h"
#include "HyxQelnull.h"
#include <vector>

namespace {

// The orientation plus one fills the two lowest bits, so objects must lie at addresses divisible
// by 4. An object at 0x1000 with orientation 1 gives 0x1002.
constexpr uintptr_t OrientationBits = 3;
constexpr int LongArray = 64;   // from this size on, a table helps to find duplicates

bool IsOrientation(short orientation) { return orientation >= -1 && orientation <= 2; }
uintptr_t EntryOf(HyxIQelObject* object, short orientation) {
  return reinterpret_cast<uintptr_t>(object) | (orientation + 1);
}
HyxIQelObject* ObjectOf(uintptr_t entry) { return reinterpret_cast<HyxIQelObject*>(entry & ~OrientationBits); }
short OrientationOf(uintptr_t entry) { return static_cast<short>((entry & OrientationBits) - 1); }
// A null object with orientation -1 packs to 0, which the table could not tell from no key, hence
// the added one.
void* KeyOf(uintptr_t entry) { return reinterpret_cast<void*>(entry + 1); }   // never null

}

HyxQelArrayOfOrientedObjects::HyxQelArrayOfOrientedObjects(unsigned management, unsigned type)
    : _management(management), _type(type) {
  if (management & ~(DuplicatesAuthorized | NullAuthorized | HoldsUseCounts)) InvalidInput();
}

HyxQelArrayOfOrientedObjects::HyxQelArrayOfOrientedObjects(const HyxQelArrayOfOrientedObjects& other)
    : HyxQelArrayOfOrientedObjects() {
  *this = other;
}

HyxQelArrayOfOrientedObjects& HyxQelArrayOfOrientedObjects::operator=(const HyxQelArrayOfOrientedObjects& other) {
  if (&other == this) return *this;
  // Clearing comes before the new management is taken, because the old entries must be released
  // under the rule by which they were held.
  Clear();
  _management = other._management;
  _type = other._type;
  _entries.Reserve(other.Size());
  for (Entry entry : other._entries) Add(ObjectOf(entry), OrientationOf(entry));
  return *this;
}

HyxQelArrayOfOrientedObjects::~HyxQelArrayOfOrientedObjects() { Clear(); }

int HyxQelArrayOfOrientedObjects::Add(HyxIQelObject* object, short orientation) {
  if (!Takes(object, orientation)) InvalidInput();
  const Entry entry = EntryOf(object, orientation);
  // A refused duplicate is no error: the caller gets the index of the entry already there, and no
  // use count changes.
  if (const int equal = FindRefusedDuplicate(entry); equal >= 0) return equal;
  _entries.Append(entry);
  Hold(entry);
  return Size() - 1;
}

int HyxQelArrayOfOrientedObjects::Modify(int index, HyxIQelObject* object, short orientation) {
  if (!Takes(object, orientation)) InvalidInput();
  const Entry former = At(index);
  const Entry entry = EntryOf(object, orientation);
  if (const int equal = FindRefusedDuplicate(entry); equal >= 0) return equal;
  // The new entry is held before the former is let go. If both name the same object, its use count
  // would otherwise drop in between, perhaps to zero.
  Hold(entry);
  _entries[index] = entry;
  LetGo(former);
  return index;
}

int HyxQelArrayOfOrientedObjects::Remove(HyxIQelObject* object, short orientation) {
  // An orientation out of range simply finds nothing here and gives -1, whereas Find rejects it.
  const int index = IsOrientation(orientation) ? Find(object, orientation) : -1;
  if (index >= 0) RemoveByIdx(index);
  return index;
}

HyxIQelObject* HyxQelArrayOfOrientedObjects::RemoveByIdx(int index) {
  const Entry entry = At(index);
  _entries.Erase(index, 1);
  LetGo(entry);
  // With managed use counts the release may have been the last one, so the pointer is not handed
  // out.
  return IsAddRefReleaseManage() ? nullptr : ObjectOf(entry);
}

void HyxQelArrayOfOrientedObjects::RemoveObjects(const std::unordered_set<HyxIQelObject*>& objects) {
  const auto isKept = [&](Entry entry) { return !objects.contains(ObjectOf(entry)); };
  const auto removed = std::stable_partition(_entries.begin(), _entries.end(), isKept);
  // The removed entries are copied and cut off first, so the array is already consistent when
  // Release runs code of the objects.
  const std::vector<Entry> released(removed, _entries.end());
  _entries.Truncate(Size() - static_cast<int>(released.size()));
  for (const Entry entry : released) LetGo(entry);
}

void HyxQelArrayOfOrientedObjects::Clear() {
  while (Size()) RemoveByIdx(Size() - 1);
  _entries.Pack();
  _seen.reset();
}

void HyxQelArrayOfOrientedObjects::RequireMemory(int capacity) const {
  _entries.Reserve(std::min(capacity, HyxMaxReservedAhead));
}

HyxIQelObject* HyxQelArrayOfOrientedObjects::Get(int index, short& orientation) const {
  const Entry entry = At(index);
  orientation = OrientationOf(entry);
  return ObjectOf(entry);
}

HyxIQelObject* HyxQelArrayOfOrientedObjects::operator[](int index) const { return ObjectOf(At(index)); }

// Answers the last index at which the object stands, in whatever orientation, or -1.
int HyxQelArrayOfOrientedObjects::operator[](HyxIQelObject* object) const {
  int index = Size() - 1;
  while (index >= 0 && ObjectOf(_entries[index]) != object) --index;
  return index;
}

int HyxQelArrayOfOrientedObjects::Find(HyxIQelObject* object, short orientation) const {
  if (!IsOrientation(orientation)) InvalidInput();
  return FindLast(EntryOf(object, orientation));
}

void HyxQelArrayOfOrientedObjects::InvalidInput() const { HyxQelnull(); }

// Answers the former setting, so that a caller can restore it. Duplicates already present stay
// when they are refused again.
unsigned char HyxQelArrayOfOrientedObjects::SetDuplicationAuthorized(unsigned char authorized) {
  const unsigned char former = IsDuplicationAuthorized();
  _management = authorized ? _management | DuplicatesAuthorized : _management & ~DuplicatesAuthorized;
  return former;
}

bool HyxQelArrayOfOrientedObjects::Takes(HyxIQelObject* object, short orientation) const {
  if (!IsOrientation(orientation)) return false;
  if (!object) return IsNullAuthorized();
  return !_type || object->IsATypeOf(_type);
}

HyxQelArrayOfOrientedObjects::Entry HyxQelArrayOfOrientedObjects::At(int index) const {
  if (index < 0 || index >= Size()) (new HyxQelIndexOutOfRangeError(index, 0, Size()))->Throw(__FILE__, __LINE__);
  return _entries[index];
}

int HyxQelArrayOfOrientedObjects::FindLast(Entry entry) const {
  int index = Size() - 1;
  while (index >= 0 && _entries[index] != entry) --index;
  return index;
}

// Answers -1 if the entry may be added. The table holds every present entry but also former ones,
// because LetGo leaves it alone. So a miss is final, while a hit must be confirmed by FindLast.
int HyxQelArrayOfOrientedObjects::FindRefusedDuplicate(Entry entry) {
  if (IsDuplicationAuthorized()) return -1;
  if (Size() < LongArray) return FindLast(entry);
  // The table is made anew when more than half of it are former entries.
  if (!_seen || _seen->Size() / 2 > Size()) {
    auto seen = std::make_unique<HyxQelHashTable>();
    for (Entry present : _entries) seen->Insert(KeyOf(present));
    _seen = std::move(seen);
  }
  return _seen->Locate(KeyOf(entry)) ? FindLast(entry) : -1;
}

void HyxQelArrayOfOrientedObjects::Hold(Entry entry) {
  if (IsAddRefReleaseManage() && ObjectOf(entry)) ObjectOf(entry)->AddRef();
  if (_seen) _seen->Insert(KeyOf(entry));
}

void HyxQelArrayOfOrientedObjects::LetGo(Entry entry) const {
  if (IsAddRefReleaseManage() && ObjectOf(entry)) ObjectOf(entry)->Release();
}
