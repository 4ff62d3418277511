#pragma once
#include "HyxGeometryTmp.h"

// Answers matches(move, other, gap), which tells whether a geometry lies on the other one after the move, up to that
// distance. A view (HyxGeometryTmp.h) can't be asked for its shape. So the geometry that it shows is compared in its
// place, and the move goes on from the view to there.
template <class Kind, class Matches>
bool HyxMatchesBehindViews(const HyxMathTransformation& move, const Kind& other, double gap, Matches matches) {
  const auto* const view = dynamic_cast<const HyxGeometryTmp*>(other.GetImpl());
  if (!view) return matches(move, other, gap);
  HyxMathTransformation back;
  if (view->GetMatrix().Inverse(back) != HyxMathSuccess) return false;
  double ratio = 1;
  back.IsSimilitude(&ratio);
  const HyxKept<HyxGeometry> shown(view->GetReference());
  return HyxMatchesBehindViews(back * move, static_cast<const Kind&>(*shown), std::abs(ratio) * gap, matches);
}
