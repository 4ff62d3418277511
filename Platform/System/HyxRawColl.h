#pragma once
#include "HyxError.h"
#include "HyxHashedArray.h"
#include "HyxString.h"
#include <algorithm>
#include <vector>

struct HyxCollec {
  enum MemoryHandling { KeepMemory = 0, ReleaseMemory = 1 };
};

// Base of all collections.
class HyxCollecRoot {
public:
  virtual ~HyxCollecRoot() = default;
};

// Ordered collection; positions count from 1, and a wrong one is a fatal error.
template <class T> class HyxRawColl : public HyxCollecRoot {
public:
  explicit HyxRawColl(int capacity = 0) { _values.reserve(std::clamp(capacity, 0, 65536)); }   // a hint
  HyxRawColl(const T* values, int count) : _values(values, values + std::max(count, 0)) {}

  T& operator[](int pos) { return _values[Index(pos)]; }
  const T& operator[](int pos) const { return _values[Index(pos)]; }
  int Size() const { return static_cast<int>(_values.size()); }
  void Size(int count, const T& fill = T()) { _values.resize(std::max(count, 0), fill); }

  int Append(const T& value) {   // the new size
    _values.push_back(value);
    return Size();
  }
  int Append(const HyxRawColl& other) {   // the new size; appending itself doubles it
    if (&other == this) return Append(HyxRawColl(other));
    _values.insert(_values.end(), other._values.begin(), other._values.end());
    return Size();
  }
  int InsertAt(int pos, const T& value) {   // the new size
    if (pos < 1 || pos > Size() + 1) HyxFatalError::Stop("AssertionFailed:iPos >= 1 && iPos <= _Size+1");
    _values.insert(_values.begin() + (pos - 1), value);
    return Size();
  }

  int RemovePosition(int pos, unsigned count = 1) {   // the new size; fewer go when fewer are left
    const auto first = _values.begin() + Index(pos);
    _values.erase(first, first + std::min<size_t>(count, _values.end() - first));
    return Size();
  }
  int RemoveValue(const T& value) {   // the first one; its former position, 0 when absent
    const int pos = Locate(value);
    if (pos) _values.erase(_values.begin() + (pos - 1));
    return pos;
  }
  int Remove(const HyxRawColl& values) {   // the first one equal to each; the number removed. With itself: empties it
    Counts wanted(values);
    return RemoveWhere([&](const T& value) {
      int* count = wanted.Find(value);
      return count && (*count)-- > 0;
    });
  }
  void RemoveAll(HyxCollec::MemoryHandling memory = HyxCollec::KeepMemory) {
    _values.clear();
    if (memory == HyxCollec::ReleaseMemory) _values.shrink_to_fit();
  }
  // keeps the first ones, appends the others to `removed`; their number
  int RemoveDuplicates(HyxRawColl* removed = nullptr) {
    Counts met;
    return RemoveWhere([&](const T& value) { return met.Add(value) > 1; }, removed);
  }
  int RemoveNulls() { return static_cast<int>(std::erase(_values, T())); }   // the number removed

  int Locate(const T& value, int from = 1) const {   // position; 0 when absent
    for (int i = std::max(from, 1); i <= Size(); ++i)
      if (_values[i - 1] == value) return i;
    return 0;
  }
  int NbOccur(const T& value) const { return static_cast<int>(std::count(_values.begin(), _values.end(), value)); }
  void Swap(int pos1, int pos2) {
    if (!IsPosition(pos1) || !IsPosition(pos2))
      HyxFatalError::Stop("AssertionFailed:iPos1 > 0 && iPos1 <= _Size && iPos2 > 0 && iPos2 <= _Size");
    std::swap(_values[pos1 - 1], _values[pos2 - 1]);
  }
  int FillArray(T* out, int max) const {   // the number copied
    const int count = std::clamp(max, 0, Size());
    std::copy_n(_values.begin(), count, out);
    return count;
  }

  // `compare` answers below 0 when the first value comes first. Equal values keep their order, and an inconsistent
  // comparison stays in bounds.
  template <class Compare> void QuickSort(Compare compare) {
    std::stable_sort(_values.begin(), _values.end(), [&](const T& a, const T& b) { return compare(a, b) < 0; });
  }
  void QuickSort() { std::stable_sort(_values.begin(), _values.end()); }

  friend bool operator==(const HyxRawColl& a, const HyxRawColl& b) { return a._values == b._values; }

  // The shorter one is less; then the first pair that differs decides: below 0, 0 or above.
  template <class F> static int Compare(const HyxRawColl& a, const HyxRawColl& b, F compare) {
    if (a.Size() != b.Size()) return a.Size() < b.Size() ? -1 : 1;
    for (int i = 0; i < a.Size(); ++i)
      if (const int order = compare(a._values[i], b._values[i])) return order;
    return 0;
  }
  static int Compare(const HyxRawColl& a, const HyxRawColl& b) {
    return Compare(a, b, [](const T& x, const T& y) { return x < y ? -1 : y < x ? 1 : 0; });
  }
  // appends each entry of a that b holds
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
    int Add(const T& value) {   // how often it was added
      if (int* count = Find(value)) return ++*count;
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
        const size_t hash = std::hash<T>()(value);
        return static_cast<unsigned>(hash ^ hash >> 32);
      } else return 0;
    }

    HyxHashedArray<Entry> _entries;
  };

  // asks in order; the number removed
  template <class F> int RemoveWhere(F isUnwanted, HyxRawColl* removed = nullptr) {
    HyxRawColl unwanted;
    auto end = _values.begin();
    for (T& value : _values) {
      if (isUnwanted(value)) unwanted._values.push_back(std::move(value));
      else if (T& place = *end++; &place != &value) place = std::move(value);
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
