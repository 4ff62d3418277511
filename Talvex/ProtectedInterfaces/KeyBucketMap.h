#pragma once
#include <vector>

// Base of hash tables whose elements stand densely at positions from 0; -1 stands for none. A removal moves the last
// element into the gap. It keeps the hash keys and the chains of the buckets; a derived class keeps the elements, in
// arrays of Capacity() places.
class KeyBucketMap {
public:
  // A place in a chain.
  struct HashQuery {
    unsigned Key = 0;
    int BucketIndex = -1;
    int PreviousPosition = -1;   // -1: the head of the bucket
  };

  // a hint; nothing is allocated before the first insertion
  explicit KeyBucketMap(int minimumSize = 0) : _minimumSize(minimumSize) {}
  virtual ~KeyBucketMap() = default;

  void RemoveAll() { ResetTables(); }
  void Clean() { ResetTables(); }
  int Size() const { return _size; }

protected:
  // A derived class does its own arrays, then calls these.
  virtual void Reallocate();          // Capacity() has grown
  virtual void CreateEmptyTables();   // the first Capacity() is set
  virtual void ResetTables();
  virtual void ReplaceByLastElement(int position);

  int Capacity() const { return _capacity; }
  int ComputeBucketIndex(const unsigned& key) const {
    return _heads.empty() ? -1 : static_cast<int>(key % static_cast<unsigned>(_heads.size()));
  }
  int GetFirstPosition(const int& bucket) const { return bucket < 0 ? -1 : _heads[bucket]; }
  int GetNextPosition(const int& position) const { return _links[position].next; }

  // Completes a query of which the key is set: with the place of the first position that matches, or else with the end
  // of the chain.
  template <class F> int Search(HashQuery& query, F matches) const {
    query.BucketIndex = ComputeBucketIndex(query.Key);
    int position = GetFirstPosition(query.BucketIndex);
    for (; position >= 0 && !(_links[position].key == query.Key && matches(position));
         position = GetNextPosition(position))
      query.PreviousPosition = position;
    return position;
  }

  void MakeSureOneInsertionIsPossible();    // comes before the search, for it may change the buckets
  int InsertConnection(const HashQuery&);   // the new position
  void RemoveConnection(const HashQuery&);

private:
  struct Link {
    unsigned key = 0;
    int next = -1;
  };

  void Grow();
  int& LinkAt(const HashQuery& query) {
    return query.PreviousPosition < 0 ? _heads[query.BucketIndex] : _links[query.PreviousPosition].next;
  }

  int _minimumSize, _capacity = 0, _size = 0;
  std::vector<Link> _links;   // of each position
  std::vector<int> _heads;    // of each bucket
};

// The map with its array of elements.
template <class Element> class KeyBucketArray : public KeyBucketMap {
protected:
  using KeyBucketMap::KeyBucketMap;
  KeyBucketArray(const KeyBucketArray&) = default;   // a move copies too, as that of the base does
  KeyBucketArray& operator=(const KeyBucketArray&) = default;

  void Reallocate() override {
    _elements.resize(Capacity());
    KeyBucketMap::Reallocate();
  }
  void CreateEmptyTables() override {
    _elements.resize(Capacity());
    KeyBucketMap::CreateEmptyTables();
  }
  void ReplaceByLastElement(int position) override {
    _elements[position] = _elements[Size() - 1];
    KeyBucketMap::ReplaceByLastElement(position);
  }

  Element At(int position) const { return position >= 0 && position < Size() ? _elements[position] : Element(); }

  std::vector<Element> _elements;
};
