#pragma once
#include "HyxSurfaceShape.h"

// A rectangle of parameters within one patch, and what 3 x 3 samples tell of the surface there. Boxes and the search for the nearest point halve
// cells until the surface is flat enough in them.
struct HyxSurfaceCell {
  HyxUV<int> patch;
  HyxUV<HyxRange> local;

  HyxMathVector point, du, dv;   // in its middle
  HyxMathBox samples;
  HyxMathVector duu, duv, dvv;   // bounds of the size of each coordinate: the largest that was sampled, and a margin

  HyxSurfaceCell(const HyxSurfaceShape&, const HyxUV<int>& patch, const HyxUV<HyxRange>& local);

  HyxUV<double> HalfWidths() const { return {(local.u.high - local.u.low) / 2, (local.v.high - local.v.low) / 2}; }

  // action(cell) for the cells that a piece of a patch starts with: so many that no wave hides between their samples.
  template <class Action> static void Cover(const HyxSurfaceShape& shape, const HyxUV<int>& patch, const HyxUV<HyxRange>& local, Action action) {
    Divide(shape, patch, local, FirstCounts(shape.GetPatches(), local), action);
  }
  template <class Action> void Halve(const HyxSurfaceShape& shape, bool inU, Action action) const {
    Divide(shape, patch, local, {inU ? 2 : 1, inU ? 1 : 2}, action);
  }

private:
  static HyxUV<int> FirstCounts(const HyxUV<HyxArcs>&, const HyxUV<HyxRange>& local);

  template <class Action> static void Divide(const HyxSurfaceShape& shape, const HyxUV<int>& patch, const HyxUV<HyxRange>& local, HyxUV<int> counts, Action& action) {
    const auto part = [](const HyxRange& range, double i, int count) { return HyxRange{range.At(i / count), i + 1 == count ? range.high : range.At((i + 1) / count)}; };
    for (int i = 0; i < counts.u; ++i)
      for (int j = 0; j < counts.v; ++j) action(HyxSurfaceCell(shape, patch, {part(local.u, i, counts.u), part(local.v, j, counts.v)}));
  }
};
