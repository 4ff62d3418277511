#include "HyxLineShape.h"

void HyxLineShape::EvalJet(const HyxParamData& position, int order, HyxMathVector* jet) const {
  if (position.index != 1) GetArcs().Check(position.index);
  jet[0] = origin - HyxMathO + position.local * direction;
  for (int i = 1; i <= order; ++i) jet[i] = i == 1 ? HyxMathVector(direction) : HyxMathVector();
}

void HyxLineShape::AddToBox(int arc, const HyxRange& local, HyxMathBox& box) const {
  box.AddInside(PointAt({local.low, arc}));
  box.AddInside(PointAt({local.high, arc}));
}

double HyxLineShape::FindNearest(const HyxMathPoint& point, const HyxRange& within, double) const {
  return std::clamp((point - origin) * direction, within.low, within.high);
}
