#pragma once
#include "HyxHashTable.h"

// HyxHashTable for elements of one type; they are not owned. Its comparison answers 0 = EQUAL.
template <class T> class HyxHashTab : public HyxCollecRoot {
public:
  template <class Hash, class Compare>   // unsigned(T*) and int(T*, T*); the size is a hint
  HyxHashTab(Hash hash, Compare compare, int size = 0, void* = nullptr)
      : _table([hash](void* element) { return hash(Typed(element)); },
               [compare](void* a, void* b) { return compare(Typed(a), Typed(b)); }, size) {}

  int Insert(T* element) { return _table.Insert(element); }           // 1; 0 when it is null or an equal one is there
  T* Locate(T* probe) const { return Typed(_table.Locate(probe)); }   // the equal element; null when absent
  // the first element with that hash; null when absent
  T* KeyLocate(int key) const { return Typed(_table.KeyLocate(key)); }
  T* Remove(T* probe) { return Typed(_table.Remove(probe)); }   // the element removed; null when absent
  void RemoveAll() { _table.RemoveAll(); }
  int Size() const { return _table.Size(); }
  bool operator==(const HyxHashTab& other) const { return _table == other._table; }

  T* Next(T* current) const { return Typed(_table.Next(current)); }    // null gives the first, null ends
  T* Next(int& i, int& j) const { return Typed(_table.Next(i, j)); }   // both 0 to start; null ends
  HyxHashCodeIter CreateIterator() const { return _table.CreateIterator(); }
  T* operator[](HyxHashCodeIter i) const { return Typed(_table[i]); }

  void ApplyDelete() {   // deletes every element and empties the table
    static_assert(sizeof(T) > 0, "the element's header must be included");
    std::vector<T*> elements;
    for (int i = 0, j = 0; T *element = Next(i, j);) elements.push_back(element);
    RemoveAll();
    for (T* element : elements) delete element;
  }

private:
  static T* Typed(void* element) { return static_cast<T*>(element); }

  HyxHashTable _table;
};

#define HYX_HASH_TAB(Element)                                                                                          \
  class Element;                                                                                                       \
  class HyxHashTab##Element : public HyxHashTab<Element> {                                                             \
  public:                                                                                                              \
    using HyxHashTab::HyxHashTab;                                                                                      \
  };
HYX_HASH_TAB(HyxQelObject)   // HyxHashTabHyxQelObject, and so on
HYX_HASH_TAB(HyxIQelObject)
HYX_HASH_TAB(HyxIQelUnknown)
HYX_HASH_TAB(HyxQelEvolutions)
HYX_HASH_TAB(HyxQelLimOfParm)
HYX_HASH_TAB(HyxVdGraphNode)
HYX_HASH_TAB(HyxGeometricTypeEntry)
#undef HYX_HASH_TAB

// For tables of interfaces: those of one kernel object are equal. Null is fatal, and so is comparing an interface
// without kernel object.
unsigned HashKeyHyxIQelUnknown(HyxIQelUnknown*);
int CompareHyxIQelUnknown(HyxIQelUnknown*, HyxIQelUnknown*);
