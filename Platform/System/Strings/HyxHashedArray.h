#pragma once
#include <algorithm>
#include <utility>
#include <vector>

// Capacities are hints, and may come from a file: no collection reserves room for more elements than this ahead.
constexpr int HyxMaxReservedAhead = 65536;

// The first prime number from n on, and at least 7.
int HyxFirstPrimeFrom(int n);

// The hash of a 64-bit number, which is itself while it is small. It differs, too, for numbers with equal halves.
inline unsigned HyxHashOf(unsigned long long number) {
  constexpr unsigned factor = 2654435769;
  return static_cast<unsigned>(number) + factor * static_cast<unsigned>(number >> 32);
}

// Entries in one dense array, in order of insertion, and found by their hash: what every hash table here is made of.
// Positions count from 0; -1 stands for none. A removal moves the last entry into the gap.
//
// The buckets are a prime number, and hashes are taken modulo that as they come: consecutive tags, and objects made one
// after the other, lie side by side. Finding millions in order is many times faster than with hashes mixed first, and
// no common factor crowds a bucket.
template <class T> class HyxHashedArray {
public:
  explicit HyxHashedArray(int capacity = 0) {   // the capacity is a hint
    if (capacity > 0) Reserve(std::min(capacity, HyxMaxReservedAhead));
  }

  int Size() const { return static_cast<int>(_nodes.size()); }
  T& operator[](int i) { return _nodes[i].value; }
  const T& operator[](int i) const { return _nodes[i].value; }
  unsigned Hash(int i) const { return _nodes[i].hash; }

  // The first entry that has this hash and for which isWanted(entry) holds.
  template <class F> int Find(unsigned hash, F isWanted) const {
    if (_nodes.empty()) return -1;
    int i = _first[Bucket(hash)];
    while (i >= 0 && !(_nodes[i].hash == hash && isWanted(_nodes[i].value))) i = _nodes[i].next;
    return i;
  }
  int NextOfSameHash(int i) const {
    const unsigned hash = _nodes[i].hash;
    do i = _nodes[i].next;
    while (i >= 0 && _nodes[i].hash != hash);
    return i;
  }

  void Add(unsigned hash, T value) {
    if (_nodes.size() == _first.size()) Reserve(2 * Size());
    _nodes.push_back({std::move(value), hash, -1});
    LinkTo(hash, -1) = Size() - 1;
  }
  void Remove(int i) {
    const int last = Size() - 1;
    LinkTo(_nodes[i].hash, i) = _nodes[i].next;
    if (i != last) {
      LinkTo(_nodes[last].hash, last) = i;
      _nodes[i] = std::move(_nodes[last]);
    }
    _nodes.pop_back();
  }
  void RemoveAll() {
    _nodes.clear();
    _first.clear();
  }

private:
  struct Node {
    T value;
    unsigned hash;
    int next;   // in the same bucket
  };

  size_t Bucket(unsigned hash) const { return hash % static_cast<unsigned>(_first.size()); }

  // The link that leads to position i, or that ends the chain for -1.
  int& LinkTo(unsigned hash, int i) {
    int* link = &_first[Bucket(hash)];
    while (*link != i) link = &_nodes[*link].next;
    return *link;
  }
  void Reserve(int capacity) {
    const int buckets = HyxFirstPrimeFrom(capacity);
    _nodes.reserve(buckets);
    _first.assign(buckets, -1);
    for (int i = Size() - 1; i >= 0; --i) {
      int& first = _first[Bucket(_nodes[i].hash)];
      _nodes[i].next = first;
      first = i;
    }
  }

  std::vector<Node> _nodes;
  std::vector<int> _first;   // of each bucket
};
