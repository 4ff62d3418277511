#pragma once
#include "HyxRawColl.h"

// Binary heap of pointers, the least first; they are not owned. A derived class gives the order.
class HyxPriorityQueue {
public:
  virtual ~HyxPriorityQueue() = default;
  virtual unsigned char greaterThan(void* a, void* b) const { return std::greater<void*>()(a, b); }

  void insert(void* element);
  void* deleteMin();                                       // takes the least one out; null when empty
  void buildHeap(HyxRawCollPV* elements);                  // replaces the contents, in linear time; null does nothing
  void Append(void* element) { _items.Append(element); }   // at the end, whatever the order
  void RemoveAll() { _items.RemoveAll(HyxCollec::ReleaseMemory); }

  int Size() const { return _items.Size(); }
  // from 1
  void* GetElement(int position) const { return position > 0 && position <= Size() ? _items[position] : nullptr; }

private:
  int minChild(int i) const;
  void percDown(int i);
  void percUp(int i);
  void Order(int parent, int child);

  HyxRawCollPV _items;   // the children of position i are 2i and 2i + 1
};
