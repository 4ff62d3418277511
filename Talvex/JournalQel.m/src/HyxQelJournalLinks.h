#pragma once
#include "HyxHashedArray.h"
#include "HyxQelHashTable.h"

class HyxQelJournalNode;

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
    return HasTable() ? Find(node) >= 0 : _first == node || _second == node;
  }
  bool ContainsAll(const HyxQelJournalLinks& others) const {
    if (others.Size() > Size()) return false;
    for (const HyxQelJournalNode* node : others) {
      if (!Contains(node)) return false;
    }
    return true;
  }

  // Both do nothing when that is so already.
  void Add(HyxQelJournalNode* node) {
    if (Contains(node)) return;
    if (!HasTable() && _second) MakeTable();
    if (HasTable()) _table->Add(Hash(node), node);
    else (_first ? _second : _first) = node;
  }
  void Remove(const HyxQelJournalNode* node) {
    if (HasTable()) {
      const int i = Find(node);
      if (i >= 0) _table->Remove(i);
    } else if (_second == node) {
      _second = nullptr;
    } else if (_first == node) {
      _first = std::exchange(_second, nullptr);
    }
  }

private:
  typedef HyxHashedArray<HyxQelJournalNode*> Table;

  bool HasTable() const { return !_first && _table; }
  static unsigned Hash(const HyxQelJournalNode* node) {
    return HyxQelHashTableBase::HashKeyFunction(const_cast<HyxQelJournalNode*>(node));
  }
  int Find(const HyxQelJournalNode* node) const {
    return _table->Find(Hash(node), [node](const HyxQelJournalNode* member) { return member == node; });
  }
  void MakeTable() {
    Table* const table = new Table;
    for (HyxQelJournalNode* node : {_first, _second}) table->Add(Hash(node), node);
    _first = nullptr;
    _table = table;
  }

  // Up to two links stand here. When there were more, the first is null, and a table holds all of them.
  HyxQelJournalNode* _first = nullptr;
  union {
    HyxQelJournalNode* _second = nullptr;
    Table* _table;
  };
};

// The i-th of all links in both sets, from 0; null at the end. The second set may be null.
inline HyxQelJournalNode* HyxLinkAt(int i, const HyxQelJournalLinks& links, const HyxQelJournalLinks* more) {
  const int inFirst = links.Size();
  if (i < inFirst) return links[i];
  return more && i - inFirst < more->Size() ? (*more)[i - inFirst] : nullptr;
}
