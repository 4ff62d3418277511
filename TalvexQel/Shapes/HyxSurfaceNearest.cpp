// The nearest point of a surface, by branch and bound. In a cell the surface stays near the parallelogram of its
// tangents, by a bound that falls with the square of the cell's size. A cell that can't beat the best point so far is
// dropped. Where the squared distance is convex, Newton steps soon show what a cell has; any other cell is halved. Each
// better point is led to its local minimum. So a point that lies on the surface is mostly done with the first descent.
#include "HyxQuadratic.h"
#include "HyxSurfaceCell.h"
#include <queue>

namespace {

// The first descent starts at the nearest of 3 x 3 samples, at these ratios: about the middles of the thirds of a
// range.
constexpr double sampleRatios[] = {0.5, 0.17, 0.83};

// A descent ends after this many steps, if it hasn't stopped leading nearer before.
constexpr int maxNewtonSteps = 50;
// A step that doesn't lead nearer is divided by stepDivisor. It is given up when no more than leastStepRatio of it is
// left, or when stepsPerRounding such steps would be no longer than the rounding of a distance.
constexpr double stepDivisor = 4;
constexpr double leastStepRatio = 1e-3;
constexpr double stepsPerRounding = 100;

// A convex cell is halved after all when so many Newton steps don't settle it.
constexpr int maxStepsInCell = 8;

// The rounding of a distance is this length, and this part of the target's distance from the origin.
constexpr double absoluteRounding = 1e-11;
constexpr double relativeRounding = 1e-14;

// Local minima that are all but equally far are not told apart. To count, a point must beat the best distance d by
// relativeGain * d, or by sufficientGain * (1 + d) where that is less. Most searches end within easyHalvings; beyond
// them only the second holds.
constexpr double relativeGain = 1e-3;
constexpr double sufficientGain = 1e-7;
constexpr int easyHalvings = 50;

// A search that drags on for more halvings than this meets noise, as at the pole of an offset. If it has a point within
// reach by then, another one counts only when it is nearer by the part clearGain of the reach.
constexpr int exactHalvings = 500;
constexpr double clearGain = 0.02;

// This many halvings are reached only where a whole region is equally far, as around the centre of a sphere.
constexpr int maxHalvings = 10000;

// Where one direction of a cell has this many times the error of the other, it is halved whatever its length.
constexpr double dominantErrorRatio = 16;

HyxRange Around(double origin, const HyxRange& range) { return {range.low - origin, range.high - origin}; }

// The least value of bend x^2 / 2 + slope x in the range.
double LeastOfParabola(double bend, double slope, const HyxRange& range) {
  const double x = HyxClamp(-slope / bend, range);
  return (bend * x / 2 + slope) * x;
}

// The part of a range on these patches. An offset may jump at a knot, which itself belongs to either side: so the part
// stays just inside.
HyxRange PartOn(const HyxArcs& arcs, const HyxRange& range, const HyxParamRange<int>& patches) {
  if (!arcs.knots) return range;
  const double margin = patches.low > arcs.First() ? arcs.Rounding() : 0;
  const double low = HyxClamp(arcs.StartOf(patches.low) + margin, range);
  if (patches.high >= arcs.Last()) return {low, range.high};
  return {low, HyxClamp(arcs.StartOf(patches.high + 1) - arcs.Rounding(), {low, range.high})};
}

// A local range of one patch as a global one, as far as it lies in `within`.
HyxRange GlobalPart(const HyxArcs& arcs, int patch, const HyxRange& local, const HyxRange& within) {
  return {HyxClamp(arcs.ToGlobal({local.low, patch}), within), HyxClamp(arcs.ToGlobal({local.high, patch}), within)};
}

class Search {
public:
  Search(const HyxSurfaceShape& shape, const HyxMathPoint& target, const HyxUV<HyxRange>& ranges, double reach)
      : _shape(shape), _patches(shape.GetPatches()), _target(target - HyxMathO),
        _ranges(ranges), _ends{_patches.u.ToLocal(ranges.u), _patches.v.ToLocal(ranges.v)}, _reach(reach),
        _rounding(absoluteRounding + relativeRounding * _target.Norm()), _best{ranges.u.low, ranges.v.low} {}

  HyxUV<double> Run() {
    const HyxPatchBlock all{{_ends.u.low.index, _ends.u.high.index}, {_ends.v.low.index, _ends.v.high.index}};
    DescendFromSamples(RangesOn(all));
    AddPatches(all);
    while (_halvings < maxHalvings && !_candidates.empty() && MayWin(0)) {
      const Candidate candidate = _candidates.top();
      _candidates.pop();
      if (!MayWin(candidate.least)) continue;
      Examine(candidate);
      ++_halvings;
    }
    return _best;
  }

private:
  struct Candidate {
    HyxSurfaceCell cell;
    HyxUV<double> nearest;   // local, on the parallelogram
    double distance;         // of that point
    double least;            // of all in the cell
    double error;            // of the parallelogram
    bool isHalvedInU;

    bool operator<(const Candidate& other) const { return distance > other.distance; }   // the nearest comes first
  };

  // Tells whether a point at that distance would be within reach, and enough nearer than the best one to count.
  bool MayWin(double distance) const {
    return distance <= _reach && std::max(distance, 0.0) < _distance - _rounding - GainThatCounts();
  }
  double GainThatCounts() const {
    if (_halvings > exactHalvings && _distance <= _reach) return clearGain * _reach;
    const double sufficient = sufficientGain * (1 + _distance);
    return _halvings > easyHalvings ? sufficient : std::min(relativeGain * _distance, sufficient);
  }
  double DistanceAt(const HyxUV<double>& global) const { return (_shape.JetAt(global, 0)(0, 0) - _target).Norm(); }
  HyxUV<HyxRange> RangesOn(const HyxPatchBlock& block) const {
    return {PartOn(_patches.u, _ranges.u, block.u), PartOn(_patches.v, _ranges.v, block.v)};
  }

  void DescendFromSamples(const HyxUV<HyxRange>& ranges) {
    HyxUV<double> start = _best;
    double nearest = HyxMathInfinite;
    for (const double u : sampleRatios) {
      for (const double v : sampleRatios) {
        const HyxUV<double> sample{ranges.u.At(u), ranges.v.At(v)};
        const double distance = DistanceAt(sample);
        if (distance < nearest) {
          start = sample;
          nearest = distance;
        }
      }
    }
    Descend(start, ranges);
  }

  // Newton steps within the ranges, each shortened until it leads nearer. The caller knows the start to be the best so
  // far.
  void Descend(HyxUV<double> at, const HyxUV<HyxRange>& ranges) {
    HyxSurfaceJet jet = _shape.JetAt(at, 2);
    const auto take = [&] {
      const double distance = (jet(0, 0) - _target).Norm();
      if (!(distance < _distance)) return false;
      _best = at;
      _distance = distance;
      return true;
    };
    bool isNearer = take();
    for (int count = 0; count < maxNewtonSteps && isNearer; ++count) {
      const HyxUV<double> step = NewtonStep(jet, {Around(_best.u, ranges.u), Around(_best.v, ranges.v)});
      const double length = (jet(1, 0) * step.u + jet(0, 1) * step.v).Norm();
      isNearer = false;
      const auto isWorthTrying = [&](double ratio) {
        return ratio > leastStepRatio && ratio * length > _rounding / stepsPerRounding;
      };
      for (double ratio = 1; isWorthTrying(ratio) && !isNearer; ratio /= stepDivisor) {
        at = {HyxClamp(_best.u + ratio * step.u, ranges.u), HyxClamp(_best.v + ratio * step.v, ranges.v)};
        jet = _shape.JetAt(at, 2);
        isNearer = take();
      }
    }
  }

  // Answers the step from the position of the jet, among those allowed. Where the distance is not convex, the surface
  // is taken for its tangent plane.
  HyxUV<double> NewtonStep(const HyxSurfaceJet& jet, const HyxUV<HyxRange>& allowed) const {
    const HyxMathVector gap = jet(0, 0) - _target;
    const HyxQuadratic flat = HyxQuadratic::OfDistance(gap, jet(1, 0), jet(0, 1));
    const HyxQuadratic curved{flat.uu + gap * jet(2, 0), flat.uv + gap * jet(1, 1), flat.vv + gap * jet(0, 2), flat.u,
                              flat.v};
    return (curved.HasOneMinimum() ? curved : flat).MinimumIn(allowed);
  }

  void AddPatches(const HyxPatchBlock& all) {
    const HyxMathBox target(_target.x, _target.x, _target.y, _target.y, _target.z, _target.z);
    const auto isNeeded = [&](const HyxPatchBlock& block) {
      return MayWin(0) && MayWin(std::sqrt(_shape.HullOf(block).SquareDistanceTo(target)));
    };
    HyxForEachPatch(all, isNeeded, [&](const HyxUV<int>& patch) {
      const HyxUV<HyxRange> local{_patches.u.PieceOf(patch.u, _ends.u), _patches.v.PieceOf(patch.v, _ends.v)};
      HyxSurfaceCell::Cover(_shape, patch, local, [this](const HyxSurfaceCell& cell) { AddCell(cell); });
    });
  }

  void AddCell(const HyxSurfaceCell& cell) {
    const auto [hu, hv] = cell.HalfWidths();
    const HyxSurfaceCell::Nearest nearest = cell.NearestTo(_target);
    const double bendU = cell.duu.Norm() * hu * hu / 2;
    const double twist = cell.duv.Norm() * hu * hv;
    const double bendV = cell.dvv.Norm() * hv * hv / 2;
    const double least = cell.LeastDistance(_target, nearest);
    if (!MayWin(least)) return;

    // The longer side is halved, unless the error has little to do with it: an extrusion may be as long as it likes.
    const double errorU = bendU + twist;
    const double errorV = bendV + twist;
    const bool isLongerInU = cell.du.Norm() * hu > cell.dv.Norm() * hv;
    const bool inU = errorU > dominantErrorRatio * errorV || (errorV <= dominantErrorRatio * errorU && isLongerInU);
    _candidates.push({cell, nearest.at, nearest.gap.Norm(), least, bendU + twist + bendV, inU});
  }

  void Examine(const Candidate& candidate) {
    const HyxSurfaceCell& cell = candidate.cell;
    const auto [i, j] = cell.patch;
    const HyxUV<HyxRange> ranges = RangesOn({{i, i}, {j, j}});
    const HyxUV<double> global{HyxClamp(_patches.u.ToGlobal({candidate.nearest.u, i}), ranges.u),
                               HyxClamp(_patches.v.ToGlobal({candidate.nearest.v, j}), ranges.v)};
    if (DistanceAt(global) < _distance) Descend(global, ranges);
    if (candidate.error <= _rounding || !MayWin(candidate.least) || IsSettledByNewton(cell, global, ranges)) return;
    for (const HyxUV<HyxRange>& half : cell.Halves(candidate.isHalvedInU)) {
      // This ends a search that halving alone would not, but would only delay an easy one.
      if (_halvings > easyHalvings && !MayWin(_shape.LeastDistanceFrom(_target, cell.patch, half))) continue;
      AddCell(cell.bendsEvenly ? cell.PartWithSameBounds(_shape, half) : HyxSurfaceCell(_shape, cell.patch, half));
    }
  }

  // Whether the squared distance is convex in a cell, and Newton steps show that no other point there may win: each
  // place that they pass bounds it in the whole cell, the more closely the nearer it is to the minimum.
  bool IsSettledByNewton(const HyxSurfaceCell& cell, const HyxUV<double>& start, const HyxUV<HyxRange>& onPatch) {
    const HyxUV<double> bend = cell.LeastBendOfDistance(_target);
    if (!(bend.u > 0 && bend.v > 0)) return false;
    const HyxUV<HyxRange> inCell{GlobalPart(_patches.u, cell.patch.u, cell.local.u, onPatch.u),
                                 GlobalPart(_patches.v, cell.patch.v, cell.local.v, onPatch.v)};
    const bool hasBest = inCell.u.Contains(_best.u) && inCell.v.Contains(_best.v);
    HyxUV<double> at = hasBest ? _best : HyxUV<double>{HyxClamp(start.u, inCell.u), HyxClamp(start.v, inCell.v)};
    for (int count = 0; count < maxStepsInCell; ++count) {
      const HyxSurfaceJet jet = _shape.JetAt(at, 2);
      const HyxMathVector gap = jet(0, 0) - _target;
      if (gap.Norm() < _distance) Descend(at, onPatch);
      const HyxUV<HyxRange> ways{Around(at.u, inCell.u), Around(at.v, inCell.v)};
      const double least = gap.SquareNorm() / 2 + LeastOfParabola(bend.u, gap * jet(1, 0), ways.u) +
                           LeastOfParabola(bend.v, gap * jet(0, 1), ways.v);
      if (!MayWin(std::sqrt(std::max(2 * least, 0.0)))) return true;
      const HyxUV<double> step = NewtonStep(jet, ways);
      at = {HyxClamp(at.u + step.u, inCell.u), HyxClamp(at.v + step.v, inCell.v)};
    }
    return false;
  }

  const HyxSurfaceShape& _shape;
  const HyxUV<HyxArcs> _patches;
  const HyxMathVector _target;
  const HyxUV<HyxRange> _ranges;
  const HyxUV<HyxEnds> _ends;
  const double _reach, _rounding;

  HyxUV<double> _best;
  double _distance = HyxMathInfinite;
  int _halvings = 0;
  std::priority_queue<Candidate> _candidates;
};

}

HyxUV<double> HyxSurfaceShape::FindNearest(const HyxMathPoint& point, const HyxUV<HyxRange>& ranges,
                                           double reach) const {
  return Search(*this, point, ranges, reach).Run();
}
