#include "HyxShapeAcrossSurface.h"
#include "HyxFormulaShape.h"

namespace {

// A stretch takes its derivatives this part of the whole piece away from its ends, where the side is clear.
constexpr double relativeHair = 1e-9;

}

// On a corner a surface gives the derivatives of one side. So at its ends each stretch takes them from a hair inside.
void HyxShapeAcrossSurface::ForEachSmoothStretch(int arc, const HyxRange& local, const StretchAction& action) const {
  const std::vector<double> corners = _runsInU ? _surface.CornersInU(arc, local) : std::vector<double>();
  if (corners.empty()) return action(*this, local);

  const double hair = relativeHair * (local.high - local.low);
  double from = local.low;
  const auto goTo = [&](double to) {
    const HyxFormulaShape stretch(GetArcs(), [&](const HyxParamData& position, int order, HyxMathVector* jet) {
      const double inside = std::min(std::max(position.local, from + hair), to - hair);
      EvalJet({inside, position.index}, order, jet);
      if (inside != position.local) EvalJet(position, 0, jet);
    });
    action(stretch, {from, to});
    from = to;
  };
  for (const double corner : corners)
    if (corner - from > 2 * hair) goTo(corner);   // two curves may have the same corner
  goTo(local.high);
}
