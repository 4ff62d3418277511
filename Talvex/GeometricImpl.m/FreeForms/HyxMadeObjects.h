#pragma once
#include "../Forms/HyxNurbsArrays.h"
#include "HyxCartesianPoint.h"
#include "HyxGeoFactory.h"
#include "HyxMakeRoom.h"
#include "HyxQelnull.h"
#include <span>

// Objects that an operation makes in a factory, one after the other. Unless they are handed out in the end, they are
// removed again, so that an operation that fails halfway leaves nothing behind.
template <class T> class HyxMadeObjects {
public:
  explicit HyxMadeObjects(HyxGeoFactory& factory) : _factory(factory) { HyxMakeRoom(_objects); }
  HyxMadeObjects(const HyxMadeObjects&) = delete;
  ~HyxMadeObjects() {
    for (T* const object : _objects) HyxIgnoringErrors([&] { _factory.Remove(object); });
  }

  // Null is allowed. There is always room for the next object, which would else be lost when memory runs out here.
  void Add(T* object) {
    _objects.push_back(object);
    HyxMakeRoom(_objects);
  }
  int Count() const { return static_cast<int>(_objects.size()); }

  // A new array of the objects, then null entries up to the size. The caller frees it with std::free.
  T** HandOut(size_t size) {
    T** const array = HyxNewArray<T*>(size);
    std::ranges::copy(_objects, array);
    _objects.clear();
    return array;
  }

private:
  HyxGeoFactory& _factory;
  std::vector<T*> _objects;
};

// Removes the objects that an earlier call has handed out, and frees their array.
template <class T> void HyxTakeBack(HyxGeoFactory& factory, T**& objects, int& count) {
  for (int i = 0; objects && i < count; ++i) factory.Remove(objects[i]);
  std::free(objects);
  objects = nullptr;
  count = 0;
}

// Makes a point of the factory at each position.
inline void HyxShowPoints(HyxGeoFactory* factory, std::span<const HyxMathPoint> positions) {
  for (const HyxMathPoint& position : positions) HyxRequired(factory).CreateCartesianPoint(position);
}

// Makes a point at each position and hands them out, in place of those that an earlier call has handed out.
inline void HyxShowPoints(HyxGeoFactory* factory, std::span<const HyxMathPoint> positions, HyxCartesianPoint**& points,
                          int& count) {
  HyxTakeBack(HyxRequired(factory), points, count);
  HyxMadeObjects<HyxCartesianPoint> made(*factory);
  for (const HyxMathPoint& position : positions) made.Add(factory->CreateCartesianPoint(position));
  count = made.Count();
  points = made.HandOut(count);
}
