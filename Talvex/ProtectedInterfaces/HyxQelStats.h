#pragma once
#include <vector>

class HyxGeoFactory;
class HyxListPtrHyxIQelObject;

// Counts the objects of factories by their types.
class HyxQelStats {
public:
  static constexpr int EntryCount = 141;

  HyxQelStats() : _counts(EntryCount) {}
  virtual ~HyxQelStats() = default;

  // Adds the objects of the factory to the counts, and appends its curves and surfaces to the list, in the order of
  // their creation. A factory that is null or closed adds nothing.
  void GetObjects(HyxGeoFactory*, HyxListPtrHyxIQelObject& curvesAndSurfaces);

  // Answers the EntryCount counts: that of all objects at 52, of curves at 54, of surfaces at 56, and of topological
  // objects at 58. HyxQelStats.cpp has the table of all others. An object counts for each type that it is of, so a
  // circle does as a curve, as a conic and as a circle.
  int* GetStats() { return _counts.data(); }
  void ResetStats() { _counts.assign(EntryCount, 0); }

private:
  std::vector<int> _counts;
};
