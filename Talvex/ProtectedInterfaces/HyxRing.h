#pragma once

// The two links that an element carries for a ring. Both are null while it is in none.
template <class T> struct HyxRingLinks {
  T* previous = nullptr;
  T* next = nullptr;
};

// A circular list whose links lie in its elements, in the member `links`. It owns nothing and allocates nothing.
template <class T, auto links> class HyxRing {
public:
  // Answers null when the ring is empty.
  T* First() const { return _first; }
  // Answers null after the last element.
  T* After(const T* element) const { return (element->*links).next == _first ? nullptr : (element->*links).next; }

  void Append(T* element) {
    if (!_first) {
      (element->*links).previous = element;
      _first = element;
    }
    T* const last = (_first->*links).previous;
    element->*links = {last, _first};
    (_first->*links).previous = element;
    (last->*links).next = element;
  }
  void Remove(T* element) {
    const auto [previous, next] = element->*links;
    (previous->*links).next = next;
    (next->*links).previous = previous;
    element->*links = {};
    if (element == _first) _first = next == element ? nullptr : next;
  }

  // A loop goes from the first element to the last. Meanwhile elements may be appended, and any but the current one may
  // be removed.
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
