#pragma once
#include "HyxPointerTally.h"
#include "HyxRawColl.h"

// Ordered list of pointers, the base of HyxListPtrHyxCurve and its like. It neither owns nor counts what they point to,
// and takes null. Positions count from 1, and a wrong one is a fatal error. Up to ten entries need no heap.
// Wherever an operation takes another list, that may be the list itself.
template <class T> class HyxListPtr : public HyxCollecRoot {
public:
  static constexpr int _SBSize = 10;   // entries kept inside the list

  HyxListPtr() {}
  explicit HyxListPtr(int capacity) { _entries.Reserve(std::min(capacity, 65536)); }   // a hint
  HyxListPtr(T* const* pointers, int count) { _entries.Append(pointers, std::max(count, 0)); }

  T*& operator[](int pos) { return _entries[Index(pos)]; }
  T* operator[](int pos) const { return _entries[Index(pos)]; }
  int Size() const { return _entries.Size(); }
  T** begin() { return _entries.begin(); }
  T** end() { return _entries.end(); }
  T* const* begin() const { return _entries.begin(); }
  T* const* end() const { return _entries.end(); }
  T* const* Storage() const { return begin(); }
  int FillArray(T** out, int max) const {   // the number copied
    return static_cast<int>(std::copy_n(begin(), std::clamp(max, 0, Size()), out) - out);
  }

  int Locate(const T* pointer, int from = 1) const {   // position; 0 when absent
    T* const* found = std::find(begin() + (std::clamp(from, 1, Size() + 1) - 1), end(), pointer);
    return found == end() ? 0 : static_cast<int>(found - begin()) + 1;
  }
  int NbOccur(const T* pointer) const { return static_cast<int>(std::count(begin(), end(), pointer)); }
  bool operator==(const HyxListPtr& other) const { return std::equal(begin(), end(), other.begin(), other.end()); }

  // These answer the new size.
  int Append(T* pointer) {
    _entries.Append(pointer);
    return Size();
  }
  int Append(const HyxListPtr& other) {
    _entries.Append(other.begin(), other.Size());
    return Size();
  }
  int InsertAt(int pos, T* pointer);
  int RemovePosition(int pos, unsigned count = 1);   // fewer go when fewer are left

  void Size(int count) { _entries.Resize(std::max(count, 0)); }   // new entries are null
  void Swap(int pos1, int pos2);
  int RemoveValue(const T* pointer);   // the first one; its former position, 0 when absent
  void RemoveAll(HyxCollec::MemoryHandling = HyxCollec::KeepMemory);

  // These keep the order of what stays, and answer the number removed.
  int Remove(const HyxListPtr& other);   // for each of its entries the first equal one
  // keeps the first ones. (a, b, b, a) appends (a, b) to `duplicates`
  int RemoveDuplicates(HyxListPtr* duplicates = nullptr);
  int RemoveNulls() {
    return RemoveWhere([](T* pointer) { return !pointer; });
  }

  // appends each entry of a that b holds
  static void Intersection(const HyxListPtr& a, const HyxListPtr& b, HyxListPtr& out);

  // compare(T*, T*) answers below 0 when the first comes first, 0 when neither does.
  // Whatever it answers, sorting only changes the order; when it raises an error, nothing changes.
  template <class F> void QuickSort(F compare);
  template <class F> void QuickSort_s(F compare) {   // compare(T**, T**)
    QuickSort([&](T* a, T* b) { return compare(&a, &b); });
  }
  // the shorter is less; then the first pair that differs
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
  template <class F> int RemoveWhere(F isUnwanted) {   // asks once for each entry, in order
    const int removed = static_cast<int>(end() - std::remove_if(begin(), end(), isUnwanted));
    _entries.Truncate(Size() - removed);
    return removed;
  }

  HyxInlineArray<T*, _SBSize> _entries;
};

template <class T> int HyxListPtr<T>::InsertAt(int pos, T* pointer) {
  if (pos < 1 || pos > Size() + 1) HyxFatalError::Stop("AssertionFailed:iPos >= 1 && iPos <= _Size+1");
  Append(pointer);
  std::rotate(begin() + (pos - 1), end() - 1, end());
  return Size();
}

template <class T> int HyxListPtr<T>::RemovePosition(int pos, unsigned count) {
  const int first = Index(pos);
  _entries.Erase(first, std::min<unsigned>(count, Size() - first));
  return Size();
}

template <class T> void HyxListPtr<T>::Swap(int pos1, int pos2) {
  if (!IsPosition(pos1) || !IsPosition(pos2))
    HyxFatalError::Stop("AssertionFailed:iPos1 > 0 && iPos1 <= _Size && iPos2 > 0 && iPos2 <= _Size");
  std::swap(_entries[pos1 - 1], _entries[pos2 - 1]);
}

template <class T> int HyxListPtr<T>::RemoveValue(const T* pointer) {
  const int pos = Locate(pointer);
  if (pos) RemovePosition(pos);
  return pos;
}

template <class T> void HyxListPtr<T>::RemoveAll(HyxCollec::MemoryHandling memory) {
  _entries.Truncate(0);
  if (memory == HyxCollec::ReleaseMemory) _entries.Pack();
}

template <class T> int HyxListPtr<T>::Remove(const HyxListPtr& other) {
  if (&other == this) {
    const int size = Size();
    RemoveAll(HyxCollec::ReleaseMemory);
    return size;
  }
  HyxPointerTally unwanted(other);
  return RemoveWhere([&](T* pointer) {
    HyxPointerTally::Entry* entry = unwanted.Find(pointer);
    return entry && entry->count-- > 0;
  });
}

template <class T> int HyxListPtr<T>::RemoveDuplicates(HyxListPtr* duplicates) {
  const HyxPointerTally tally(*this);
  const int removed = Size() - tally.Size();
  const auto typed = [](const HyxPointerTally::Entry& entry) {
    return static_cast<T*>(const_cast<void*>(entry.pointer));
  };
  _entries.Truncate(tally.Size());
  std::transform(tally.begin(), tally.end(), begin(), typed);
  if (duplicates)
    for (const auto& entry : tally)
      for (int copy = 1; copy < entry.count; ++copy) duplicates->Append(typed(entry));
  return removed;
}

template <class T> void HyxListPtr<T>::Intersection(const HyxListPtr& a, const HyxListPtr& b, HyxListPtr& out) {
  HyxPointerTally held(b);
  for (int i = 0, size = a.Size(); i < size; ++i)
    if (held.Find(a._entries[i])) out.Append(a._entries[i]);
}

// Merges runs of growing width between two copies: the standard sorts leave the array when a comparison contradicts
// itself.
template <class T> template <class F> void HyxListPtr<T>::QuickSort(F compare) {
  auto runs = _entries, merged = _entries;
  const ptrdiff_t size = Size();
  for (ptrdiff_t width = 1; width < size; width *= 2) {
    const auto at = [&](ptrdiff_t i) { return runs.begin() + std::min(i, size); };
    for (ptrdiff_t i = 0; i < size; i += 2 * width)
      std::merge(at(i), at(i + width), at(i + width), at(i + 2 * width), merged.begin() + i,
                 [&](T* a, T* b) { return compare(a, b) < 0; });
    std::swap(runs, merged);
  }
  _entries = runs;
}

template <class T> template <class F> int HyxListPtr<T>::Compare(const HyxListPtr& a, const HyxListPtr& b, F compare) {
  if (&a == &b) return 0;
  if (a.Size() != b.Size()) return a.Size() < b.Size() ? -1 : 1;
  for (int pos = 1; pos <= a.Size(); ++pos)
    if (const int order = compare(a[pos], b[pos])) return order;
  return 0;
}
