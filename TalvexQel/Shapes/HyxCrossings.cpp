#include "HyxCrossings.h"

namespace {

constexpr int sampleCount = 32;    // of a piece, to find where the coordinate turns back
constexpr int mostHalvings = 80;   // of a bracket; as a rule its ends are neighbouring doubles before that

// Finds where the test changes its answer. The answers at the two ends of the bracket must differ.
template <class Test> double FindChange(HyxRange bracket, Test test) {
  const bool atLow = test(bracket.low);
  for (int i = 0; i < mostHalvings; ++i) {
    const double middle = bracket.At(0.5);
    if (middle == bracket.low || middle == bracket.high) break;
    if (test(middle) == atLow) bracket.low = middle;
    else bracket.high = middle;
  }
  return bracket.high;
}

}

void HyxFindCrossings(const HyxCurveShape& shape, int arc, const HyxRange& local, int coordinate,
                      const HyxLevelsWithin& levelsWithin, std::vector<double>& crossings) {
  const auto valueAt = [&](double t) { return shape.PointAt({t, arc})[coordinate]; };
  const auto risesAt = [&](double t) {
    HyxCurveJet jet;
    shape.EvalJet({t, arc}, 1, jet);
    return jet[1][coordinate] > 0;
  };
  const auto searchMonotone = [&](const HyxRange& part) {
    const HyxRange values = HyxRange{valueAt(part.low), valueAt(part.high)}.Ordered();
    for (const double level : levelsWithin(values)) {
      if (values.low < level && level <= values.high)
        crossings.push_back(FindChange(part, [&](double t) { return valueAt(t) < level; }));
    }
  };

  double lastTurn = local.low, previous = local.low;
  bool rises = risesAt(previous);
  for (int i = 1; i <= sampleCount; ++i) {
    const double t = local.At(double(i) / sampleCount);
    if (risesAt(t) != rises) {
      const double turn = FindChange({previous, t}, risesAt);
      searchMonotone({lastTurn, turn});
      lastTurn = turn;
      rises = !rises;
    }
    previous = t;
  }
  searchMonotone({lastTurn, local.high});
}
