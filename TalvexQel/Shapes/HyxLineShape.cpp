#include "HyxLineShape.h"

void HyxLineShape::AddToBox(int arc, const HyxRange& local, HyxMathBox& box) const {
  box.AddInside(PointAt({local.low, arc}));
  box.AddInside(PointAt({local.high, arc}));
}

double HyxLineShape::FindNearest(const HyxMathPoint& point, const HyxRange& within, double) const {
  return std::clamp((point - origin) * direction, within.low, within.high);
}
