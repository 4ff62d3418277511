#pragma once

// The two links that an element carries for a ring; both null while it is in none.
template <class T> struct HyxRingLinks {
  T* previous = nullptr;
  T* next = nullptr;
};

// Circular list whose links lie in its elements, in the member `links`. It owns nothing and allocates nothing.
template <class T, auto links> class HyxRing {
public:
  T* First() const { return _first; }   // null when empty
  // null behind the last one
  T* After(const T* element) const { return (element->*links).next == _first ? nullptr : (element->*links).next; }

  void Append(T* element) {
    if (!_first) _first = (element->*links).previous = element;
    T* const last = (_first->*links).previous;
    element->*links = {last, _first};
    (last->*links).next = (_first->*links).previous = element;
  }
  void Remove(T* element) {
    const auto [previous, next] = element->*links;
    (previous->*links).next = next;
    (next->*links).previous = previous;
    element->*links = {};
    if (element == _first) _first = next == element ? nullptr : next;
  }

  // From the first to the last. Elements may be appended meanwhile, and any but the one at hand removed.
  struct Iterator {
    T* operator*() const { return element; }
    void operator++() { element = ring->After(element); }
    bool operator!=(const Iterator& other) const { return element != other.element; }
    const HyxRing* ring;
    T* element;
  };
  Iterator begin() const { return {this, _first}; }
  Iterator end() const { return {this, nullptr}; }

private:
  T* _first = nullptr;
};
