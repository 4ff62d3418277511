#pragma once
#include "HyxKept.h"

// The object that an equation evaluates. The equation that the object keeps only points to it. A copy may outlive the
// object's place in its factory, so it holds a use: it never dangles.
template <class Object> class HyxEquationOwner {
public:
  explicit HyxEquationOwner(const Object& object) : _object(&object) {}
  HyxEquationOwner(const HyxEquationOwner& other)
      : _object(other._object), _use(HyxKeep(const_cast<Object*>(_object))) {}
  HyxEquationOwner& operator=(const HyxEquationOwner&) = delete;

  const Object& operator*() const { return *_object; }
  const Object* operator->() const { return _object; }

private:
  const Object* _object;
  HyxKept<Object> _use;
};
