#pragma once
#include "HyxRawColl.h"

// A binary heap of pointers, the least one first. It doesn't own what they point to. A derived class gives the order by
// overriding greaterThan.
class HyxPriorityQueue {
public:
  virtual ~HyxPriorityQueue() = default;
  virtual unsigned char greaterThan(void* a, void* b) const { return std::greater<void*>()(a, b); }

  void insert(void* element);

  // Takes the least element out and answers it. An empty queue answers null.
  void* deleteMin();

  // Replaces the contents by these elements, in linear time. Null does nothing.
  void buildHeap(HyxRawCollPV* elements);

  // Puts the element at the end, without regard to the order.
  void Append(void* element) { _items.Append(element); }
  void RemoveAll() { _items.RemoveAll(HyxCollec::ReleaseMemory); }

  int Size() const { return _items.Size(); }

  // Positions count from 1. Outside the queue the answer is null.
  void* GetElement(int position) const { return position > 0 && position <= Size() ? _items[position] : nullptr; }

private:
  int minChild(int i) const;
  void percDown(int i);
  void percUp(int i);
  void Order(int parent, int child);

  HyxRawCollPV _items;   // the children of position i are 2i and 2i + 1
};
