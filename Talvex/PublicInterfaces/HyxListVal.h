#pragma once
#include "HyxRawColl.h"
#include <memory>

// An ordered list that owns copies of its values. Each value keeps its address for as long as it is in the list.
// Positions count from 1, and a position outside the list raises HyxFatalError.
template <class T> class HyxListVal {
public:
  // Makes an empty list. The capacity is only a hint of how many values will come.
  explicit HyxListVal(int capacity = 0, int /*unused*/ = 0) : _entries(capacity) {}
  HyxListVal(const HyxListVal& other) : HyxListVal(other.Size()) { AppendAll(other); }
  HyxListVal& operator=(const HyxListVal& other) {
    if (this == &other) return *this;
    RemoveAll();
    AppendAll(other);
    return *this;
  }
  ~HyxListVal() { RemoveAll(); }

  int operator==(const HyxListVal& other) const {
    if (this == &other) return 1;
    if (Size() != other.Size()) return 0;
    for (int pos = 1; pos <= Size(); ++pos)
      if ((*this)[pos] != other[pos]) return 0;
    return 1;
  }
  int operator!=(const HyxListVal& other) const { return !(*this == other); }

  int Size() const { return _entries.Size(); }
  T& operator[](int pos) { return *static_cast<T*>(_entries[pos]); }
  const T& operator[](int pos) const { return *static_cast<const T*>(_entries[pos]); }

  void Append(const T& value) { InsertAt(Size() + 1, value); }
  // Inserts a copy so that it stands at `pos`, which may be Size() + 1.
  void InsertAt(int pos, const T& value) {
    auto copy = std::make_unique<T>(value);
    _entries.InsertAt(pos, copy.get());
    copy.release();
  }
  void RemovePosition(int pos) {
    delete &(*this)[pos];
    _entries.RemovePosition(pos);
  }
  void RemoveAll(HyxCollec::MemoryHandling memory = HyxCollec::KeepMemory) {
    for (int pos = Size(); pos >= 1; --pos) delete &(*this)[pos];
    _entries.RemoveAll(memory);
  }

  // Sorts the list. `compare` answers below 0 if its first argument belongs before its second. If it raises an error,
  // the list stays as it was.
  void QuickSort(int (*compare)(T*, T*)) {
    _entries.QuickSort([=](void* a, void* b) { return compare(static_cast<T*>(a), static_cast<T*>(b)); });
  }

private:
  void AppendAll(const HyxListVal& other) {
    for (int pos = 1; pos <= other.Size(); ++pos) Append(other[pos]);
  }

  HyxRawCollPV _entries;
};
