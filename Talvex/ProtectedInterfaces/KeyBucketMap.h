#pragma once
#include <vector>

// The base of hash tables whose elements stand without gaps at positions from 0; -1 stands for no position. A removal
// moves the last element into the gap. This class keeps the hash keys and the chains of the buckets. A derived class
// keeps the elements, in arrays of Capacity() places.
class KeyBucketMap {
public:
  // A place in a chain.
  struct HashQuery {
    unsigned Key = 0;
    int BucketIndex = -1;
    int PreviousPosition = -1;   // -1 at the head of the bucket
  };

  // The size is only a hint. Nothing is allocated before the first insertion.
  explicit KeyBucketMap(int minimumSize = 0) : _minimumSize(minimumSize) {}
  virtual ~KeyBucketMap() = default;

  void RemoveAll() { ResetTables(); }
  void Clean() { ResetTables(); }
  int Size() const { return _size; }

protected:
  // A derived class overrides these four to update its own arrays, and then calls the form of this class.
  virtual void Reallocate();          // is called when Capacity() has grown
  virtual void CreateEmptyTables();   // is called when the first Capacity() is set
  virtual void ResetTables();
  virtual void ReplaceByLastElement(int position);

  int Capacity() const { return _capacity; }
  int ComputeBucketIndex(const unsigned& key) const {
    return _heads.empty() ? -1 : static_cast<int>(key % static_cast<unsigned>(_heads.size()));
  }
  int GetFirstPosition(const int& bucket) const { return bucket < 0 ? -1 : _heads[bucket]; }
  int GetNextPosition(const int& position) const { return _links[position].next; }

  // Answers the first position that has the query's key and matches, and -1 if there is none. It completes the query
  // with the place of that position in its chain, or else with the end of the chain.
  template <class F> int Search(HashQuery& query, F matches) const {
    query.BucketIndex = ComputeBucketIndex(query.Key);
    int position = GetFirstPosition(query.BucketIndex);
    while (position >= 0) {
      if (_links[position].key == query.Key && matches(position)) break;
      query.PreviousPosition = position;
      position = GetNextPosition(position);
    }
    return position;
  }

  // Must be called before the search for an insertion, because it may change the buckets.
  void MakeSureOneInsertionIsPossible();

  // Chains a new position at the place that Search has found, and answers that position.
  int InsertConnection(const HashQuery&);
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
  std::vector<Link> _links;   // one for each position
  std::vector<int> _heads;    // the first position of each bucket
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
