#pragma once
#include "HyxPointerTally.h"
#include "HyxRawColl.h"

// An ordered list of pointers, the base of HyxListPtrHyxCurve and the other typed lists. It doesn't own what they point
// to and holds no references on it. Null is an entry like any other.
//
// Positions count from 1 to Size(), and a position outside the list raises HyxFatalError. A range-based for loop works
// too. Wherever an operation takes another list, that may be the list itself. Up to `InlineSize` entries need no heap
// memory.
template <class T, int InlineSize = 10> class HyxListPtr : public HyxCollecRoot {
public:
  static constexpr int _SBSize = InlineSize;   // the number of entries that fit inside the list itself

  HyxListPtr() {}
  // Makes an empty list. The capacity is only a hint of how many entries will come.
  explicit HyxListPtr(int capacity) { _entries.Reserve(std::min(capacity, HyxMaxReservedAhead)); }
  HyxListPtr(T* const* pointers, int count) { _entries.Append(pointers, std::max(count, 0)); }

  T*& operator[](int pos) { return _entries[Index(pos)]; }
  T* operator[](int pos) const { return _entries[Index(pos)]; }
  int Size() const { return _entries.Size(); }
  T** begin() { return _entries.begin(); }
  T** end() { return _entries.end(); }
  T* const* begin() const { return _entries.begin(); }
  T* const* end() const { return _entries.end(); }

  // Answers the entries as an array, which counts from 0 and is valid until the list changes.
  T* const* Storage() const { return begin(); }

  // Copies the first entries to `out`, at most `max` of them, and answers how many it has copied.
  int FillArray(T** out, int max) const {
    return static_cast<int>(std::copy_n(begin(), std::clamp(max, 0, Size()), out) - out);
  }

  // Answers the first position of the pointer at or after `from`, and 0 if it isn't there.
  int Locate(const T* pointer, int from = 1) const {
    T* const* found = std::find(begin() + (std::clamp(from, 1, Size() + 1) - 1), end(), pointer);
    return found == end() ? 0 : static_cast<int>(found - begin()) + 1;
  }
  int NbOccur(const T* pointer) const { return static_cast<int>(std::count(begin(), end(), pointer)); }
  bool operator==(const HyxListPtr& other) const { return std::equal(begin(), end(), other.begin(), other.end()); }

  // Both forms of Append answer the new size.
  int Append(T* pointer) {
    _entries.Append(pointer);
    return Size();
  }
  int Append(const HyxListPtr& other) {
    _entries.Append(other.begin(), other.Size());
    return Size();
  }

  // Inserts the pointer so that it stands at `pos`, which may be Size() + 1. Answers the new size.
  int InsertAt(int pos, T* pointer);

  // Removes `count` entries from `pos` on, or as many as there are. Answers the new size.
  int RemovePosition(int pos, unsigned count = 1);

  // Sets the size: it cuts the list, or fills it up with nulls.
  void Size(int count) { _entries.Resize(std::max(count, 0)); }
  void Swap(int pos1, int pos2);

  // Removes the first entry that equals the pointer. Answers the position that it had, and 0 if there is none.
  int RemoveValue(const T* pointer);
  void RemoveAll(HyxCollec::MemoryHandling = HyxCollec::KeepMemory);

  // For each entry of `other`, removes the first equal entry of this list. Answers the number removed; the remaining
  // entries keep their order.
  int Remove(const HyxListPtr& other);

  // Keeps only the first entry of each pointer, and answers the number removed. The removed entries are appended to
  // `duplicates`, if it is given, in the order of the first entries: (a, b, b, a) becomes (a, b) and appends (a, b).
  int RemoveDuplicates(HyxListPtr* duplicates = nullptr);

  // Answers the number removed; the remaining entries keep their order.
  int RemoveNulls() {
    return RemoveWhere([](T* pointer) { return !pointer; });
  }

  // Appends to `out` each entry of `a` that also occurs in `b`. It doesn't empty `out` first.
  static void Intersection(const HyxListPtr& a, const HyxListPtr& b, HyxListPtr& out);

  // Sorts the list. compare(T*, T*) answers below 0 if its first argument belongs before its second. Entries that
  // compare equal keep their order. A comparison that contradicts itself loses no entry, and one that raises an error
  // leaves the list as it was.
  template <class F> void QuickSort(F compare) { HyxMergeSort(_entries, compare); }

  // Sorts like QuickSort, with a comparison that takes the addresses of the pointers: compare(T**, T**).
  template <class F> void QuickSort_s(F compare) {
    QuickSort([&](T* a, T* b) { return compare(&a, &b); });
  }

  // Compare and Compare_s order two lists. They answer -1 if `a` is shorter and 1 if it is longer. For lists of one
  // size they answer the first result of compare(T*, T*) that is not 0, and 0 if there is none.
  template <class F> static int Compare(const HyxListPtr& a, const HyxListPtr& b, F compare);
  template <class F> static int Compare_s(const HyxListPtr& a, const HyxListPtr& b, F compare) {
    return Compare(a, b, compare);
  }

private:
  bool IsPosition(int pos) const { return pos > 0 && pos <= Size(); }
  int Index(int pos) const {
    if (!IsPosition(pos)) [[unlikely]]
      HyxFatalError::Stop("AssertionFailed:iPos > 0 && iPos <= _Size");
    return pos - 1;
  }
  // Calls `isUnwanted` once for each entry, in order.
  template <class F> int RemoveWhere(F isUnwanted) {
    const int removed = static_cast<int>(end() - std::remove_if(begin(), end(), isUnwanted));
    _entries.Truncate(Size() - removed);
    return removed;
  }

  HyxInlineArray<T*, _SBSize> _entries;
};

template <class T, int InlineSize> int HyxListPtr<T, InlineSize>::InsertAt(int pos, T* pointer) {
  if (pos < 1 || pos > Size() + 1) HyxFatalError::Stop("AssertionFailed:iPos >= 1 && iPos <= _Size+1");
  Append(pointer);
  std::rotate(begin() + (pos - 1), end() - 1, end());
  return Size();
}

template <class T, int InlineSize> int HyxListPtr<T, InlineSize>::RemovePosition(int pos, unsigned count) {
  const int first = Index(pos);
  _entries.Erase(first, std::min<unsigned>(count, Size() - first));
  return Size();
}

template <class T, int InlineSize> void HyxListPtr<T, InlineSize>::Swap(int pos1, int pos2) {
  if (!IsPosition(pos1) || !IsPosition(pos2))
    HyxFatalError::Stop("AssertionFailed:iPos1 > 0 && iPos1 <= _Size && iPos2 > 0 && iPos2 <= _Size");
  std::swap(_entries[pos1 - 1], _entries[pos2 - 1]);
}

template <class T, int InlineSize> int HyxListPtr<T, InlineSize>::RemoveValue(const T* pointer) {
  const int pos = Locate(pointer);
  if (pos) RemovePosition(pos);
  return pos;
}

template <class T, int InlineSize> void HyxListPtr<T, InlineSize>::RemoveAll(HyxCollec::MemoryHandling memory) {
  _entries.Truncate(0);
  if (memory == HyxCollec::ReleaseMemory) _entries.Pack();
}

template <class T, int InlineSize> int HyxListPtr<T, InlineSize>::Remove(const HyxListPtr& other) {
  if (&other == this) {
    const int size = Size();
    RemoveAll(HyxCollec::ReleaseMemory);
    return size;
  }
  HyxPointerTally unwanted(other);
  return RemoveWhere([&](T* pointer) {
    HyxPointerTally::Entry* entry = unwanted.Find(pointer);
    if (!entry || entry->count == 0) return false;
    --entry->count;
    return true;
  });
}

template <class T, int InlineSize> int HyxListPtr<T, InlineSize>::RemoveDuplicates(HyxListPtr* duplicates) {
  const HyxPointerTally tally(*this);
  const int removed = Size() - tally.Size();
  const auto typed = [](const HyxPointerTally::Entry& entry) {
    return static_cast<T*>(const_cast<void*>(entry.pointer));
  };
  _entries.Truncate(tally.Size());
  std::transform(tally.begin(), tally.end(), begin(), typed);
  if (!duplicates) return removed;
  for (const auto& entry : tally) {
    for (int copy = 1; copy < entry.count; ++copy) duplicates->Append(typed(entry));
  }
  return removed;
}

template <class T, int InlineSize>
void HyxListPtr<T, InlineSize>::Intersection(const HyxListPtr& a, const HyxListPtr& b, HyxListPtr& out) {
  HyxPointerTally held(b);
  for (int i = 0, size = a.Size(); i < size; ++i)
    if (held.Find(a._entries[i])) out.Append(a._entries[i]);
}

template <class T, int InlineSize>
template <class F>
int HyxListPtr<T, InlineSize>::Compare(const HyxListPtr& a, const HyxListPtr& b, F compare) {
  if (&a == &b) return 0;
  if (a.Size() != b.Size()) return a.Size() < b.Size() ? -1 : 1;
  for (int pos = 1; pos <= a.Size(); ++pos)
    if (const int order = compare(a[pos], b[pos])) return order;
  return 0;
}
