#pragma once

class HyxCurve;

// Conducts a query of how much of the geometry of a model is used. The kernel's topology library implements it.
class HyxQelQueryManager {
public:
  virtual ~HyxQelQueryManager() = default;

  // Whether the maximal limits of this edge curve may only be cut between two arcs. Otherwise they may also be cut
  // within an arc.
  virtual bool IsCutBetweenArcsOnly(const HyxCurve* edgeCurve) = 0;
};
