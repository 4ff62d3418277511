#include "HyxCorrespondence.h"
#include <functional>
#include <numbers>
#include <utility>

namespace {

constexpr int sampleCount = 11;   // with which a linear correspondence is tried, and a table begins
constexpr int mostHalvings = 3;   // of the steps in the table

HyxMathPoint PointOf(const HyxCurveShape& shape, double t) { return shape.PointAt(shape.GetArcs().ToLocal(t)); }

// Whether the position on the shape is the nearest one to the point, at least among its neighbours.
bool IsFootOf(const HyxMathPoint& point, const HyxCurveShape& shape, double t, double resolution) {
  HyxCurveJet jet;
  shape.EvalJet(shape.GetArcs().ToLocal(t), 2, jet);
  const HyxMathVector gap = HyxMathPoint(jet[0]) - point;
  if (gap.Norm() <= resolution) return true;
  const double convexity = jet[1].SquareNorm() + gap * jet[2];   // of half the squared distance
  const double distanceToFoot = std::abs(gap * jet[1]) * jet[1].Norm() / convexity;
  return convexity > 0 && distanceToFoot <= resolution;
}

// Calls action(parameter) at the start of each smooth stretch of a curve, and `count - 1` times on the way to its end.
template <class Action> void ForEachPlace(const HyxLimitedShape& curve, int count, Action action) {
  const HyxArcs arcs = curve.shape.GetArcs();
  arcs.ForEachPiece(curve.limits, [&](int arc, const HyxRange& local) {
    curve.shape.ForEachSmoothStretch(arc, local, [&](const HyxCurveShape&, const HyxRange& stretch) {
      for (int i = 0; i < count; ++i) action(arcs.ToGlobal({stretch.At(double(i) / count), arc}));
    });
  });
}

// Behind the two ends, the first samples lie at steps of the golden ratio: the turns of a curve can't keep time with
// them. The others show an arc that runs at a speed of its own.
bool IsLinear(const HyxLimitedShape& first, const HyxLimitedShape& second, const HyxRange& onSecond,
              double resolution) {
  constexpr int samplesOnStretch = 4;
  bool isLinear = true;
  const auto tryAt = [&](double ratio) {
    isLinear = isLinear &&
               IsFootOf(PointOf(first.shape, first.limits.At(ratio)), second.shape, onSecond.At(ratio), resolution);
  };
  for (int i = 0; i < sampleCount; ++i) tryAt(i < 2 ? i : std::fmod(i * std::numbers::phi, 1));
  if (!isLinear) return false;
  ForEachPlace(first, samplesOnStretch, [&](double t) { tryAt(first.limits.RatioOf(t)); });
  ForEachPlace(second, samplesOnStretch, [&](double t) { tryAt(onSecond.RatioOf(t)); });
  return isLinear;
}

class CouplesSearch {
public:
  CouplesSearch(const HyxLimitedShape& first, const HyxLimitedShape& second, double resolution)
      : _first(first), _second(second), _resolution(resolution) {}

  std::optional<HyxCouples> Run() {
    if (!Begin()) return {};
    AddBorders(_first, &HyxCouples::first, _second, &HyxCouples::second);
    AddBorders(_second, &HyxCouples::second, _first, &HyxCouples::first);
    for (int i = 0; i < mostHalvings && Halve(); ++i) {}
    return _couples;
  }

private:
  // Finds the couples at even steps of the first curve. Answers whether they are in order.
  bool Begin() {
    constexpr int last = sampleCount - 1;
    const HyxRange& range = _second.limits;
    for (int i = 0; i <= last; ++i) _couples.first.push_back(_first.limits.At(double(i) / last));
    std::vector<double>& feet = _couples.second;
    feet.resize(sampleCount);
    for (int i = 1; i < last; ++i) feet[i] = FootOf(_couples.first[i], range, range.At(0.5));
    const bool rises = feet[1] < feet[last - 1];
    feet.front() = rises ? range.low : range.high;
    feet.back() = rises ? range.high : range.low;

    // Where a curve meets itself, a point has two feet. The right one lies between the feet before and after it.
    const auto isInOrder = [&](double a, double b) { return rises ? a < b : a > b; };
    for (int i = 1; i < last; ++i) {
      const HyxRange between = HyxRange{feet[i - 1], feet[i + 1]}.Ordered();
      if (between.Contains(feet[i]) || !isInOrder(feet[i - 1], feet[i + 1])) continue;
      feet[i] = FootOf(_couples.first[i], between, between.At(0.5));
    }
    return std::ranges::adjacent_find(feet, std::not_fn(isInOrder)) == feet.end();
  }

  using Column = std::vector<double> HyxCouples::*;

  // Puts a couple where a stretch of one curve begins, unless a straight line between its neighbours passes there.
  void AddBorders(const HyxLimitedShape& from, Column ofFrom, const HyxLimitedShape& to, Column ofTo) {
    std::vector<double>& column = _couples.*ofFrom;
    std::vector<double>& opposite = _couples.*ofTo;
    const bool rises = column.front() < column.back();
    ForEachPlace(from, 1, [&](double t) {
      const auto isBefore = [&](double couple) { return rises ? couple < t : couple > t; };
      const size_t next = std::ranges::partition_point(column, isBefore) - column.begin();
      if (next == 0 || next == column.size() || column[next] == t) return;
      const HyxRange step{column[next - 1], column[next]};
      const HyxRange onOther{opposite[next - 1], opposite[next]};
      const double guess = onOther.At(step.RatioOf(t));
      const double foot = FootOf(from.shape, t, to.shape, onOther.Ordered(), guess);
      const bool isInside = foot != onOther.low && foot != onOther.high;
      if (!isInside || !AreApart(to.shape, foot, guess)) return;
      column.insert(column.begin() + next, t);
      opposite.insert(opposite.begin() + next, foot);
    });
  }

  // Puts a couple in the middle of each step. Answers whether that was needed: false leaves the table as it was.
  bool Halve() {
    const HyxCouples former = std::exchange(_couples, {});
    bool isNeeded = false;
    Append(former.first.front(), former.second.front());
    for (size_t i = 1; i < former.first.size(); ++i) {
      const HyxRange onFirst{former.first[i - 1], former.first[i]};
      const HyxRange onSecond{former.second[i - 1], former.second[i]};
      const HyxRange within = onSecond.Ordered();
      const double guess = onSecond.At(0.5);
      const double foot = FootOf(onFirst.At(0.5), within, guess);
      if (within.low < foot && foot < within.high) {
        Append(onFirst.At(0.5), foot);
        isNeeded |= AreApart(_second.shape, foot, guess);
      }
      Append(onFirst.high, onSecond.high);
    }
    if (!isNeeded) _couples = former;
    return isNeeded;
  }

  void Append(double onFirst, double onSecond) {
    _couples.first.push_back(onFirst);
    _couples.second.push_back(onSecond);
  }

  bool AreApart(const HyxCurveShape& shape, double a, double b) const {
    return PointOf(shape, a).DistanceTo(PointOf(shape, b)) > _resolution;
  }

  // The nearest point is no farther away than that at the guess.
  double FootOf(const HyxCurveShape& from, double t, const HyxCurveShape& to, const HyxRange& within,
                double guess) const {
    const HyxMathPoint point = PointOf(from, t);
    const double reach = point.DistanceTo(PointOf(to, guess)) + _resolution;
    return to.FindNearest(point, within, reach);
  }
  double FootOf(double t, const HyxRange& within, double guess) const {
    return FootOf(_first.shape, t, _second.shape, within, guess);
  }

  const HyxLimitedShape& _first;
  const HyxLimitedShape& _second;
  const double _resolution;
  HyxCouples _couples;
};

}

std::optional<HyxCouples> HyxFindCorrespondence(const HyxLimitedShape& first, const HyxLimitedShape& second,
                                                double resolution) {
  const HyxRange& range = second.limits;
  for (const HyxRange& onSecond : {range, HyxRange{range.high, range.low}}) {
    if (IsLinear(first, second, onSecond, resolution))
      return HyxCouples{{first.limits.low, first.limits.high}, {onSecond.low, onSecond.high}};
  }
  return CouplesSearch(first, second, resolution).Run();
}
