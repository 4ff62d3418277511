#pragma once
#include "HyxError.h"
#include "HyxHashedArray.h"
#include "HyxString.h"
#include <algorithm>
#include <cstddef>
#include <vector>

struct HyxCollec {
  enum MemoryHandling { KeepMemory = 0, ReleaseMemory = 1 };
};

// Sorts entries by compare(a, b) < 0, so that equal ones keep their order. It merges runs of growing width between two
// copies. The standard sorts won't do: they may run outside the entries when a comparison contradicts itself.
template <class Entries, class Compare> void HyxMergeSort(Entries& entries, Compare& compare) {
  Entries runs = entries, merged = entries;
  const std::ptrdiff_t size = entries.end() - entries.begin();
  for (std::ptrdiff_t width = 1; width < size; width *= 2) {
    const auto at = [&](std::ptrdiff_t i) { return runs.begin() + std::min(i, size); };
    for (std::ptrdiff_t i = 0; i < size; i += 2 * width) {
      std::merge(at(i), at(i + width), at(i + width), at(i + 2 * width), merged.begin() + i,
                 [&](const auto& a, const auto& b) { return compare(a, b) < 0; });
    }
    std::swap(runs, merged);
  }
  entries = std::move(runs);
}

// Base of all collections.
class HyxCollecRoot {
public:
  virtual ~HyxCollecRoot() = default;
};

// A list of values that grows as needed. Positions count from 1, and 0 stands for "not there". A position outside the
// list raises HyxFatalError. A list of pointers doesn't own what they point to.
template <class T> class HyxRawColl : public HyxCollecRoot {
public:
  // An empty list. The capacity is only a hint.
  explicit HyxRawColl(int capacity = 0) { _values.reserve(std::clamp(capacity, 0, HyxMaxReservedAhead)); }
  HyxRawColl(const T* values, int count) : _values(values, values + std::max(count, 0)) {}

  // The reference is valid until the size of the list changes.
  T& operator[](int pos) { return _values[Index(pos)]; }
  const T& operator[](int pos) const { return _values[Index(pos)]; }
  int Size() const { return static_cast<int>(_values.size()); }
  // Cuts the list to `count` values, or lengthens it with copies of `fill`.
  void Size(int count, const T& fill = T()) { _values.resize(std::max(count, 0), fill); }

  // Both answer the new size. A list may be appended to itself.
  int Append(const T& value) {
    _values.push_back(value);
    return Size();
  }
  int Append(const HyxRawColl& other) {
    if (&other == this) return Append(HyxRawColl(other));
    _values.insert(_values.end(), other._values.begin(), other._values.end());
    return Size();
  }
  // Inserts the value so that it stands at `pos`, which may be Size() + 1. Answers the new size.
  int InsertAt(int pos, const T& value) {
    if (pos < 1 || pos > Size() + 1) HyxFatalError::Stop("AssertionFailed:iPos >= 1 && iPos <= _Size+1");
    _values.insert(_values.begin() + (pos - 1), value);
    return Size();
  }

  // Removes `count` values from `pos` on, or as many as there are. Answers the new size.
  int RemovePosition(int pos, unsigned count = 1) {
    const auto first = _values.begin() + Index(pos);
    _values.erase(first, first + std::min<size_t>(count, _values.end() - first));
    return Size();
  }
  // Removes the first value that equals this one. Answers its former position, or 0 when there is none.
  int RemoveValue(const T& value) {
    const int pos = Locate(value);
    if (pos) _values.erase(_values.begin() + (pos - 1));
    return pos;
  }
  // For each of `values`, removes the first value that equals it. Answers how many were removed.
  int Remove(const HyxRawColl& values) {
    Counts wanted(values);
    return RemoveWhere([&](const T& value) {
      int* count = wanted.Find(value);
      if (!count || *count == 0) return false;
      --*count;
      return true;
    });
  }
  void RemoveAll(HyxCollec::MemoryHandling memory = HyxCollec::KeepMemory) {
    _values.clear();
    if (memory == HyxCollec::ReleaseMemory) _values.shrink_to_fit();
  }
  // Keeps the first of equal values and removes the others, which it appends to `removed` unless that is null. Answers
  // how many were removed.
  int RemoveDuplicates(HyxRawColl* removed = nullptr) {
    Counts met;
    return RemoveWhere([&](const T& value) { return met.Add(value) > 1; }, removed);
  }
  // Removes the values that equal T(), such as null pointers and zeros. Answers how many were removed.
  int RemoveNulls() { return static_cast<int>(std::erase(_values, T())); }

  // The first position from `from` on that holds the value; 0 when there is none.
  int Locate(const T& value, int from = 1) const {
    for (int i = std::max(from, 1); i <= Size(); ++i)
      if (_values[i - 1] == value) return i;
    return 0;
  }
  // How often the value occurs.
  int NbOccur(const T& value) const { return static_cast<int>(std::count(_values.begin(), _values.end(), value)); }
  void Swap(int pos1, int pos2) {
    if (!IsPosition(pos1) || !IsPosition(pos2))
      HyxFatalError::Stop("AssertionFailed:iPos1 > 0 && iPos1 <= _Size && iPos2 > 0 && iPos2 <= _Size");
    std::swap(_values[pos1 - 1], _values[pos2 - 1]);
  }
  // Copies the first values, `max` at most, into `out`. Answers how many were copied.
  int FillArray(T* out, int max) const {
    const int count = std::clamp(max, 0, Size());
    std::copy_n(_values.begin(), count, out);
    return count;
  }

  // Sorts the list. compare(a, b) answers a number below 0 when a comes before b. Equal values keep their order. An
  // inconsistent comparison gives an unspecified order, but does no harm. One that raises an error leaves the list as
  // it was.
  template <class Compare> void QuickSort(Compare compare) { HyxMergeSort(_values, compare); }
  // Sorts the list by operator<. Equal values keep their order.
  void QuickSort() { std::stable_sort(_values.begin(), _values.end()); }

  friend bool operator==(const HyxRawColl& a, const HyxRawColl& b) { return a._values == b._values; }

  // Both answer a number below 0 when a is less than b, 0 when they are equal, and above 0 when a is greater. The
  // shorter list is the lesser; of two equally long ones, the first pair of values that differ decides.
  template <class F> static int Compare(const HyxRawColl& a, const HyxRawColl& b, F compare) {
    if (a.Size() != b.Size()) return a.Size() < b.Size() ? -1 : 1;
    for (int i = 0; i < a.Size(); ++i)
      if (const int order = compare(a._values[i], b._values[i])) return order;
    return 0;
  }
  static int Compare(const HyxRawColl& a, const HyxRawColl& b) {
    return Compare(a, b, [](const T& x, const T& y) { return x < y ? -1 : y < x ? 1 : 0; });
  }
  // Appends to `out` each value of a that b holds too, in the order of a.
  static void Intersection(const HyxRawColl& a, const HyxRawColl& b, HyxRawColl& out) {
    Counts held(b);
    HyxRawColl common;
    for (const T& value : a._values)
      if (held.Find(value)) common.Append(value);
    out.Append(common);
  }

private:
  // How often each value occurs. They are found by hash where their type has one, so that long lists stay fast.
  class Counts {
  public:
    Counts() = default;
    explicit Counts(const HyxRawColl& list) {
      for (const T& value : list._values) Add(value);
    }
    int* Find(const T& value) {
      const int i = _entries.Find(Hash(value), [&](const Entry& entry) { return entry.value == value; });
      return i < 0 ? nullptr : &_entries[i].count;
    }
    // Answers how often the value has been added now.
    int Add(const T& value) {
      if (int* count = Find(value)) {
        ++*count;
        return *count;
      }
      _entries.Add(Hash(value), {value, 1});
      return 1;
    }

  private:
    struct Entry {
      T value;
      int count;
    };
    static unsigned Hash(const T& value) {
      if constexpr (requires { std::hash<T>()(value); }) {
        return HyxHashOf(std::hash<T>()(value));
      } else {
        return 0;
      }
    }

    HyxHashedArray<Entry> _entries;
  };

  // Asks about the values in their order, and answers how many were removed.
  template <class F> int RemoveWhere(F isUnwanted, HyxRawColl* removed = nullptr) {
    HyxRawColl unwanted;
    auto end = _values.begin();
    for (T& value : _values) {
      if (isUnwanted(value)) {
        unwanted._values.push_back(std::move(value));
        continue;
      }
      if (&*end != &value) *end = std::move(value);
      ++end;
    }
    _values.erase(end, _values.end());
    if (removed) removed->Append(unwanted);
    return unwanted.Size();
  }

  bool IsPosition(int pos) const { return pos > 0 && pos <= Size(); }
  int Index(int pos) const {
    if (!IsPosition(pos)) [[unlikely]]
      HyxFatalError::Stop("AssertionFailed:iPos > 0 && iPos <= _Size");
    return pos - 1;
  }

  std::vector<T> _values;
};

typedef HyxRawColl<void*> HyxRawCollPV;   // elements are not owned
typedef HyxRawColl<int> HyxRawCollint;
typedef HyxRawColl<double> HyxRawColldouble;
typedef HyxRawColl<unsigned> HyxRawCollHyxULONG32;
typedef HyxRawColl<unsigned long long> HyxRawCollHyxULONGPTR;
typedef HyxRawColl<HyxUnicodeString> HyxListValHyxUnicodeString;
typedef HyxRawColl<HyxString> HyxListValHyxString;
