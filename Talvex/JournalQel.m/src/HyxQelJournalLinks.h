#pragma once
#include "HyxHashedArray.h"
#include "HyxQelHashTable.h"
#include <memory>

class HyxQelJournalNode;

// An ordered set of nodes that grows at both ends. A removal moves the last node into the gap.
class HyxQelJournalNodeTable {
public:
  int Size() const { return _places.Size(); }
  HyxQelJournalNode* operator[](int i) const { return _ring[Index(_first + i)]; }   // counts from 0
  bool Contains(const HyxQelJournalNode* node) const { return Find(node) >= 0; }

  // The node must not be there yet.
  void AddLast(HyxQelJournalNode* node) {
    MakeRoom();
    Put(node, _first + Size());
  }
  void AddFirst(HyxQelJournalNode* node) {
    MakeRoom();
    Put(node, --_first);
  }
  // The node must be there, in this and in Remove. The others keep their order here.
  void MoveFirst(HyxQelJournalNode* node) {
    const unsigned gap = _places[Find(node)].place;
    for (unsigned place = _first; place != gap + 1; ++place) {
      std::swap(_ring[Index(place)], node);
      _places[Find(_ring[Index(place)])].place = place;
    }
  }
  void Remove(const HyxQelJournalNode* node) {
    const int i = Find(node);
    const unsigned gap = _places[i].place;
    HyxQelJournalNode* const last = (*this)[Size() - 1];
    if (last != node) {
      _ring[Index(gap)] = last;
      _places[Find(last)].place = gap;
    }
    _places.Remove(i);
  }
  // The new node takes the place of the old one, and must not be there yet.
  void Replace(const HyxQelJournalNode* old, HyxQelJournalNode* node) {
    const int i = Find(old);
    const unsigned place = _places[i].place;
    _places.Remove(i);
    Put(node, place);
  }

private:
  struct Place {
    HyxQelJournalNode* node;
    unsigned place;   // in the ring, counted on without end
  };

  static unsigned Hash(const HyxQelJournalNode* node) {
    return HyxQelHashTableBase::HashKeyFunction(const_cast<HyxQelJournalNode*>(node));
  }
  int Find(const HyxQelJournalNode* node) const {
    return _places.Find(Hash(node), [node](const Place& place) { return place.node == node; });
  }
  size_t Index(unsigned place) const { return place & (_ring.size() - 1); }
  void Put(HyxQelJournalNode* node, unsigned place) {
    _ring[Index(place)] = node;
    _places.Add(Hash(node), {node, place});
  }
  void MakeRoom() {
    const unsigned size = static_cast<unsigned>(_ring.size());
    if (_places.Size() < static_cast<int>(size)) return;
    std::vector<HyxQelJournalNode*> larger(size ? 2 * size : 4);
    for (unsigned i = _first; i != _first + size; ++i) larger[i & (larger.size() - 1)] = _ring[Index(i)];
    _ring.swap(larger);
  }

  HyxHashedArray<Place> _places;
  std::vector<HyxQelJournalNode*> _ring;   // its size is a power of 2
  unsigned _first = 0;
};

// Where a new link stands among the others.
enum HyxQelJournalEnd { HyxQelJournalLast, HyxQelJournalFirst };

// The links of a node to others: a set in the order in which they came, where a removal moves the last one into the
// gap. Most nodes have one link or two. Graphs have millions of such sets, so these take as little room as they can.
class HyxQelJournalLinks {
  struct Iterator {
    const HyxQelJournalLinks& links;
    int i;

    HyxQelJournalNode* operator*() const { return links[i]; }
    void operator++() { ++i; }
    bool operator!=(const Iterator& other) const { return i != other.i; }
  };

public:
  HyxQelJournalLinks() {}
  HyxQelJournalLinks(const HyxQelJournalLinks&) = delete;
  ~HyxQelJournalLinks() {
    if (HasTable()) delete _table;
  }

  int Size() const { return HasTable() ? _table->Size() : (_first != nullptr) + (_second != nullptr); }
  bool IsEmpty() const { return Size() == 0; }
  HyxQelJournalNode* operator[](int i) const {   // counts from 0
    if (HasTable()) return (*_table)[i];
    return i == 0 ? _first : _second;
  }
  HyxQelJournalNode* Last() const { return (*this)[Size() - 1]; }
  Iterator begin() const { return {*this, 0}; }
  Iterator end() const { return {*this, Size()}; }

  bool Contains(const HyxQelJournalNode* node) const {
    return HasTable() ? _table->Contains(node) : _first == node || _second == node;
  }
  bool ContainsAll(const HyxQelJournalLinks& others) const {
    if (others.Size() > Size()) return false;
    for (const HyxQelJournalNode* node : others) {
      if (!Contains(node)) return false;
    }
    return true;
  }

  // Add and Remove do nothing when that is so already, and AddFirst then moves the node.
  void Add(HyxQelJournalNode* node) {
    if (Contains(node)) return;
    if (!HasTable() && _second) MakeTable();
    if (HasTable()) _table->AddLast(node);
    else (_first ? _second : _first) = node;
  }
  void AddFirst(HyxQelJournalNode* node) {
    const bool isThere = Contains(node);
    if (!HasTable() && _second && !isThere) MakeTable();
    if (!HasTable()) {
      if (_first != node) _second = std::exchange(_first, node);
    } else if (isThere) {
      _table->MoveFirst(node);
    } else {
      _table->AddFirst(node);
    }
  }
  void Add(HyxQelJournalNode* node, HyxQelJournalEnd end) {
    if (end == HyxQelJournalFirst) AddFirst(node);
    else Add(node);
  }
  void Remove(const HyxQelJournalNode* node) {
    if (HasTable()) {
      if (_table->Contains(node)) _table->Remove(node);
    } else if (_second == node) {
      _second = nullptr;
    } else if (_first == node) {
      _first = std::exchange(_second, nullptr);
    }
  }

  // The new node takes the place of the old one, and must not be there yet.
  void Replace(const HyxQelJournalNode* old, HyxQelJournalNode* node) {
    if (HasTable()) _table->Replace(old, node);
    else (_first == old ? _first : _second) = node;
  }

  void Swap(HyxQelJournalLinks& other) {
    std::swap(_first, other._first);
    std::swap(_table, other._table);
  }
  void Clear() { HyxQelJournalLinks().Swap(*this); }

private:
  bool HasTable() const { return !_first && _table; }
  void MakeTable() {
    auto table = std::make_unique<HyxQelJournalNodeTable>();
    for (HyxQelJournalNode* node : {_first, _second}) table->AddLast(node);
    _first = nullptr;
    _table = table.release();
  }

  // Up to two links stand here. When there were more, the first is null, and a table holds all of them.
  HyxQelJournalNode* _first = nullptr;
  union {
    HyxQelJournalNode* _second = nullptr;
    HyxQelJournalNodeTable* _table;
  };
};

// The i-th of all links in both sets, from 0; null at the end. The second set may be null.
inline HyxQelJournalNode* HyxLinkAt(int i, const HyxQelJournalLinks& links, const HyxQelJournalLinks* more) {
  const int inFirst = links.Size();
  if (i < inFirst) return links[i];
  return more && i - inFirst < more->Size() ? (*more)[i - inFirst] : nullptr;
}
