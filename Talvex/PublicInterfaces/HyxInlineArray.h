#pragma once
#include <algorithm>
#include <cstddef>
#include <type_traits>
#include <utility>

// Growing array of plain values that needs no heap for its first InlineSize ones. Indexes count from 0 and are not
// checked.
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
  HyxInlineArray& operator=(HyxInlineArray&& other) noexcept {   // leaves the other empty
    if (&other == this) return *this;
    if (other.IsOnHeap()) Adopt(std::exchange(other._data, other._inline), std::exchange(other._capacity, InlineSize));
    else std::copy_n(other._data, other._size, _data);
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
  void Append(const T* values, int count) {   // they may be all of its own
    const bool own = values == _data;
    MakeRoom(_size + count);
    std::copy_n(own ? _data : values, count, end());
    _size += count;
  }
  void Erase(int first, int count) {
    std::copy(_data + first + count, end(), _data + first);
    _size -= count;
  }
  void Truncate(int size) { _size = size; }
  void Resize(int size) {   // new values are zero
    while (_size < size) Append(T());
    _size = size;
  }

  void Reserve(int capacity) {
    if (capacity > _capacity) MoveTo(new T[capacity], capacity);
  }
  void Pack() {   // gives the heap back if the values fit without it
    if (IsOnHeap() && _size <= InlineSize) MoveTo(_inline, InlineSize);
  }

private:
  bool IsOnHeap() const { return _data != _inline; }
  void MakeRoom(int size) {
    if (size > _capacity) [[unlikely]]
      Reserve(std::max(size, _capacity < 1 << 30 ? 2 * _capacity : size));
  }
  void MoveTo(T* data, int capacity) {
    std::copy_n(_data, _size, data);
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
