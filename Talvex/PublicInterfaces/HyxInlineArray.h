#pragma once
#include <algorithm>
#include <cstddef>
#include <type_traits>
#include <utility>

// A growing array of plain values that needs no heap while it holds no more than InlineSize of them. Indexes count from
// 0, and are not checked.
template <class T, int InlineSize> class HyxInlineArray {
  static_assert(std::is_trivially_copyable_v<T>);

public:
  HyxInlineArray() {}
  HyxInlineArray(const HyxInlineArray& other) { Append(other._data, other._size); }
  HyxInlineArray(HyxInlineArray&& other) noexcept { *this = std::move(other); }
  ~HyxInlineArray() {
    if (IsOnHeap()) delete[] _data;
  }
  HyxInlineArray& operator=(const HyxInlineArray& other) {
    if (&other == this) return *this;
    _size = 0;
    Append(other._data, other._size);
    return *this;
  }
  // The other array is left empty.
  HyxInlineArray& operator=(HyxInlineArray&& other) noexcept {
    if (&other == this) return *this;
    if (other.IsOnHeap()) {
      Adopt(other._data, other._capacity);
      other._data = other._inline;
      other._capacity = InlineSize;
    } else {
      std::copy_n(other._data, other._size, _data);
    }
    _size = std::exchange(other._size, 0);
    return *this;
  }

  int Size() const { return _size; }
  T& operator[](int i) { return _data[i]; }
  const T& operator[](int i) const { return _data[i]; }
  T* begin() { return _data; }
  T* end() { return _data + _size; }
  const T* begin() const { return _data; }
  const T* end() const { return _data + _size; }

  void Append(T value) {
    MakeRoom(_size + 1);
    _data[_size++] = value;
  }
  // The values may be this array's own, if they start at its first one.
  void Append(const T* values, int count) {
    const bool own = values == _data;
    MakeRoom(_size + count);
    std::copy_n(own ? _data : values, count, end());
    _size += count;
  }
  void Erase(int first, int count) {
    std::copy(_data + first + count, end(), _data + first);
    _size -= count;
  }
  // The size must not be above the present one.
  void Truncate(int size) { _size = size; }
  // New values are T(), which is zero for numbers and pointers.
  void Resize(int size) {
    while (_size < size) Append(T());
    _size = size;
  }

  void Reserve(int capacity) {
    if (capacity > _capacity) MoveTo(new T[capacity], capacity);
  }
  // Frees the memory on the heap if the values fit without it.
  void Pack() {
    if (IsOnHeap() && _size <= InlineSize) MoveTo(_inline, InlineSize);
  }

private:
  bool IsOnHeap() const { return _data != _inline; }
  void MakeRoom(int size) {
    if (size > _capacity) [[unlikely]]
      Reserve(std::max(size, _capacity < 1 << 30 ? 2 * _capacity : size));
  }
  void MoveTo(T* data, int capacity) {
    std::copy_n(_data, std::min(_size, capacity), data);   // all of them, but g++ can't tell, and would warn
    Adopt(data, capacity);
  }
  void Adopt(T* data, int capacity) {
    if (IsOnHeap()) delete[] _data;
    _data = data;
    _capacity = capacity;
  }

  T* _data = _inline;
  int _size = 0, _capacity = InlineSize;
  T _inline[InlineSize];
};
