#include "HyxPriorityQueue.h"

void HyxPriorityQueue::insert(void* element) { percUp(_items.Append(element)); }

void* HyxPriorityQueue::deleteMin() {
  if (!Size()) return nullptr;
  void* least = std::exchange(_items[1], GetElement(Size()));
  _items.RemovePosition(Size());
  percDown(1);
  return least;
}

void HyxPriorityQueue::buildHeap(HyxRawCollPV* elements) {
  if (!elements) return;
  _items = *elements;
  for (int i = Size() / 2; i > 0; --i) percDown(i);
}

// Of two equal children it answers the right one.
int HyxPriorityQueue::minChild(int i) const {
  const int left = 2 * i, right = left + 1;
  return right > Size() || greaterThan(_items[right], _items[left]) ? left : right;
}

// percDown and percUp go the whole way, also past a pair that is in order, because elements that came by Append may
// stand anywhere.
void HyxPriorityQueue::percDown(int i) {
  while (i <= Size() / 2) {
    const int child = minChild(i);
    Order(i, child);
    i = child;
  }
}

void HyxPriorityQueue::percUp(int i) {
  for (; i > 1; i /= 2) Order(i / 2, i);
}

void HyxPriorityQueue::Order(int parent, int child) {
  if (greaterThan(_items[parent], _items[child])) _items.Swap(parent, child);
}
