#pragma once
#include <algorithm>
#include <vector>

// Takes the memory for one more element, so that the next push_back can't fail.
template <class T> void HyxMakeRoom(std::vector<T>& elements) {
  if (elements.size() == elements.capacity()) elements.reserve(std::max<size_t>(1, 2 * elements.size()));
}
