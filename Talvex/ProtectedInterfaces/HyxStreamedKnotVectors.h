#pragma once
#include "HyxKnotVector.h"
#include "HyxQelObject.h"
#include <unordered_map>
#include <vector>

// The knot vectors that stand in a factory's record, each with the object that has written it. Whoever hears of the
// save may change that object, or remove it, so the vectors are copies.
class HyxStreamedKnotVectors {
public:
  struct Written {
    HyxKnotVector knots;
    HyxKept<HyxQelObject> object;
  };

  // The vectors of one direction and sorting key, in order of arrival.
  std::vector<Written>& Of(bool directionV, int key) { return _byKey[directionV][key]; }

private:
  std::unordered_map<int, std::vector<Written>> _byKey[2];
};
