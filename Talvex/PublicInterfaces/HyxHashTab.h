#pragma once
#include "HyxHashTable.h"

// A set of pointers to elements of one type. It doesn't own the elements.
template <class T> class HyxHashTab : public HyxCollecRoot {
public:
  // `hash` is called as unsigned(T*). `compare` is called as int(T*, T*), and answers 0 for EQUAL elements. The size is
  // only a hint of how many elements will come.
  template <class Hash, class Compare>
  HyxHashTab(Hash hash, Compare compare, int size = 0, void* /*unused*/ = nullptr)
      : _table([hash](void* element) { return hash(Typed(element)); },
               [compare](void* a, void* b) { return compare(Typed(a), Typed(b)); }, size) {}

  // Answers 1 if it has added the element, and 0 if the element is null or an equal one is there already.
  int Insert(T* element) { return _table.Insert(element); }

  // Answers the element that equals the probe, and null if there is none.
  T* Locate(T* probe) const { return Typed(_table.Locate(probe)); }

  // Answers the first element whose hash is `key`, and null if there is none.
  T* KeyLocate(int key) const { return Typed(_table.KeyLocate(key)); }

  // Takes out the element that equals the probe and answers it, or null if there is none. The last element moves into
  // the gap, so a walk that removes elements must go from the last to the first.
  T* Remove(T* probe) { return Typed(_table.Remove(probe)); }
  void RemoveAll() { _table.RemoveAll(); }
  int Size() const { return _table.Size(); }
  bool operator==(const HyxHashTab& other) const { return _table == other._table; }

  // Answers the element after `current`: the first one for null, and null after the last one.
  T* Next(T* current) const { return Typed(_table.Next(current)); }

  // Walks the elements with a cursor of two numbers, both of which start at 0. Answers null after the last element.
  T* Next(int& i, int& j) const { return Typed(_table.Next(i, j)); }

  // An iterator is a position from 1 to Size(), and CreateIterator answers the first. Outside, operator[] answers null.
  HyxHashCodeIter CreateIterator() const { return _table.CreateIterator(); }
  T* operator[](HyxHashCodeIter i) const { return Typed(_table[i]); }

  // Deletes every element, and empties the table.
  void ApplyDelete() {
    static_assert(sizeof(T) > 0, "the element's header must be included");
    std::vector<T*> elements;
    for (HyxHashCodeIter i = CreateIterator(); i <= Size(); ++i) elements.push_back((*this)[i]);
    RemoveAll();
    for (T* element : elements) delete element;
  }

private:
  static T* Typed(void* element) { return static_cast<T*>(element); }

  HyxHashTable _table;
};

// Defines the table of one element type under a name of its own, such as HyxHashTabHyxQelObject.
#define HYX_HASH_TAB(Element)                                                                                          \
  class Element;                                                                                                       \
  class HyxHashTab##Element : public HyxHashTab<Element> {                                                             \
  public:                                                                                                              \
    using HyxHashTab::HyxHashTab;                                                                                      \
  };
HYX_HASH_TAB(HyxQelObject)
HYX_HASH_TAB(HyxIQelObject)
HYX_HASH_TAB(HyxIQelUnknown)
HYX_HASH_TAB(HyxQelEvolutions)
HYX_HASH_TAB(HyxQelLimOfParm)
HYX_HASH_TAB(HyxVdGraphNode)
HYX_HASH_TAB(HyxGeometricTypeEntry)
#undef HYX_HASH_TAB

// The hash and the comparison for a table of interfaces, in which all interfaces of one kernel object are equal. Null
// raises HyxFatalError, and so does comparing an interface that has no kernel object behind it.
unsigned HashKeyHyxIQelUnknown(HyxIQelUnknown*);
int CompareHyxIQelUnknown(HyxIQelUnknown*, HyxIQelUnknown*);
