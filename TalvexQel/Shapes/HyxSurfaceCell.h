#pragma once
#include "HyxSurfaceShape.h"
#include <array>

// A rectangle of parameters within one patch, and what 3 x 3 samples tell of the surface there. Boxes and the search
// for the nearest point halve cells until the surface is flat enough in them.
struct HyxSurfaceCell {
  HyxUV<int> patch;
  HyxUV<HyxRange> local;

  HyxMathVector point, du, dv;   // in its middle
  HyxMathBox samples;
  HyxMathVector duu, duv, dvv;   // bounds of the size of each coordinate: the largest that was sampled, and a margin
  bool bendsEvenly;              // samples of its parts would give much the same bounds

  HyxSurfaceCell(const HyxSurfaceShape&, const HyxUV<int>& patch, const HyxUV<HyxRange>& local);

  // The point nearest to a target, when the cell is taken for the parallelogram of its tangents.
  struct Nearest {
    HyxUV<double> at;    // local
    HyxMathVector gap;   // from the target
  };
  Nearest NearestTo(const HyxMathVector& target) const;
  // No point of the surface is nearer to the target than that. `nearest` is what NearestTo answers.
  double LeastDistance(const HyxMathVector& target, const Nearest& nearest) const;
  // Bounds for the distances of the surface from a target.
  HyxRange DistancesFrom(const HyxMathVector& target) const;
  // Half the squared distance from the target is a convex function of the parameters where both answers are above 0.
  // It then bends at least as much as (u a^2 + v b^2) / 2, with these u and v.
  HyxUV<double> LeastBendOfDistance(const HyxMathVector& target) const;

  // How far a coordinate may leave the chords between the samples: along u and along v.
  HyxUV<HyxMathVector> Bulges() const;
  // Holds the surface.
  HyxMathBox GetBox() const;

  HyxUV<double> HalfWidths() const { return {(local.u.high - local.u.low) / 2, (local.v.high - local.v.low) / 2}; }

  // Calls action(cell) for the cells that a piece of a patch starts with. There are so many that no wave hides between
  // their samples, and none of them holds a corner.
  template <class Action>
  static void Cover(const HyxSurfaceShape& shape, const HyxUV<int>& patch, const HyxUV<HyxRange>& local,
                    Action action) {
    const HyxUV<int> counts = FirstCounts(shape.GetPatches(), local);
    double from = local.u.low;
    const auto coverTo = [&](double to) {
      for (int i = 0; i < counts.u; ++i)
        for (int j = 0; j < counts.v; ++j)
          action(HyxSurfaceCell(shape, patch, {PartOf({from, to}, i, counts.u), PartOf(local.v, j, counts.v)}));
    };
    const double way = HyxWayFromCorner(local.u);
    for (const double corner : shape.CornersInU(patch.u, local.u)) {
      coverTo(std::max(from, corner - way));
      from = std::min(corner + way, local.u.high);
    }
    coverTo(local.u.high);
  }
  std::array<HyxUV<HyxRange>, 2> Halves(bool inU) const;
  // Makes a cell for a part of this one. Only its middle is evaluated. The bounds are taken over, and the box stands
  // for the samples.
  HyxSurfaceCell PartWithSameBounds(const HyxSurfaceShape&, const HyxUV<HyxRange>& local) const;

private:
  HyxMathVector Error() const;   // of the parallelogram, in each coordinate
  static HyxUV<int> FirstCounts(const HyxUV<HyxArcs>&, const HyxUV<HyxRange>& local);
  static HyxRange PartOf(const HyxRange& range, double i, int count) {
    return {range.At(i / count), i + 1 == count ? range.high : range.At((i + 1) / count)};
  }
};
