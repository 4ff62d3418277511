#pragma once
#include <algorithm>
#include <cstdlib>
#include <memory>
#include <vector>

// The arrays that multi-forms and bipars keep, and those that they hand out.

// Makes the array a copy of the values. An array that doesn't grow stays where it is, for callers who point into it.
// The values may be a part of the array itself.
template <class T> void HyxOverwrite(std::vector<T>& array, const T* values, size_t count) {
  if (count > array.size()) array.resize(count);
  if (values != array.data()) std::copy(values, values + count, array.begin());
  array.resize(count);
}

// Answers column after column the values of a grid that is stored row after row. For null the answer is empty.
template <class T> std::vector<T> HyxTransposed(const T* values, size_t rowCount, size_t columnCount) {
  std::vector<T> result;
  if (!values) return result;
  result.reserve(rowCount * columnCount);
  for (size_t column = 0; column < columnCount; ++column)
    for (size_t row = 0; row < rowCount; ++row) result.push_back(values[row * columnCount + column]);
  return result;
}

// A new array of zeros, which the caller frees with std::free.
template <class T> T* HyxNewArray(size_t size) {
  T* const array = static_cast<T*>(std::calloc(std::max<size_t>(size, 1), sizeof(T)));
  if (!array) throw std::bad_alloc();
  return array;
}

// A new array that holds the pieces, then null entries up to the size. The caller deletes the pieces, and frees the
// array with std::free.
template <class T> T** HyxHandOut(std::vector<std::unique_ptr<T>>&& pieces, size_t size) {
  T** const array = HyxNewArray<T*>(size);
  std::ranges::transform(pieces, array, [](auto& piece) { return piece.release(); });
  return array;
}

// The same for pieces that are given as values. Each becomes a new T, which is made of the `tag`, if any, and the
// piece.
template <class T, class Piece, class... Tag> T** HyxHandOutAs(std::vector<Piece>&& pieces, size_t size, Tag... tag) {
  std::vector<std::unique_ptr<T>> made;
  for (Piece& piece : pieces) made.push_back(std::make_unique<T>(tag..., std::move(piece)));
  return HyxHandOut(std::move(made), size);
}
