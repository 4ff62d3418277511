#pragma once

// The two links that an element carries for a ring. Both are null while it is in none.
template <class T> struct HyxRingLinks {
  T* previous = nullptr;
  T* next = nullptr;
};

// A circular list whose links lie in its elements, in the member `links`. It owns nothing and allocates nothing.
template <class T, auto links> class HyxRing {
public:
  // Both answer null when the ring is empty.
  T* First() const { return _first; }
  T* Last() const { return _first ? (_first->*links).previous : nullptr; }
  // Answers null after the last element.
  T* After(const T* element) const { return (element->*links).next == _first ? nullptr : (element->*links).next; }
  // Answers null before the first element.
  T* Before(const T* element) const { return element == _first ? nullptr : (element->*links).previous; }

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
  void MoveToEnd(T* element) {
    Remove(element);
    Append(element);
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

// Base of the elements of a ring that has no first one. An element is alone in a ring of its own until it is inserted
// into another, and leaves its ring when it ends. A class T that derives from it privately makes it a friend.
template <class T> class HyxRingMember {
public:
  HyxRingMember(const HyxRingMember&) = delete;
  HyxRingMember& operator=(const HyxRingMember&) = delete;

  // Takes this element out of its ring and inserts it before `other`. If `other` is null, the element stays alone.
  void InsertInChain(T* other) {
    if (other == this) return;
    RemoveFromChain();
    if (!other) return;
    _next = other;
    _previous = _next->_previous;
    _next->_previous = this;
    _previous->_next = this;
  }
  void RemoveFromChain() {
    _previous->_next = _next;
    _next->_previous = _previous;
    _next = this;
    _previous = this;
  }

  // Both answer the element itself while it is alone.
  T* Next() const { return static_cast<T*>(_next); }
  T* Previous() const { return static_cast<T*>(_previous); }
  bool IsAlone() const { return _next == this; }

protected:
  HyxRingMember() = default;
  ~HyxRingMember() { RemoveFromChain(); }

private:
  HyxRingMember* _previous = this;
  HyxRingMember* _next = this;
};
