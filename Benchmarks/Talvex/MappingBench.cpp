// Positions that are carried from one curve to another, through public interfaces and with positions from CreateParam.
#include "CirclePair.h"
#include "Cubic.h"
#include "HyxCrvLimits.h"
#include "HyxLinearMapX.h"
#include "NsPerItem.h"

namespace {

void Map(benchmark::State& state, const HyxMapX& mapping) {
  const HyxCurve& from = *mapping.GetRefCurve();
  const std::vector<double> parameters = RandomParameters(CirclePair::Length);
  HyxCrvParam equivalent;
  for (auto _ : state) {
    for (const double t : parameters) {
      mapping.GetEquivalentParam(&from, from.CreateParam(t), equivalent);
      benchmark::DoNotOptimize(equivalent);
    }
  }
  ReportNsPerItem(state, static_cast<double>(parameters.size()));
}

void MapLinear(benchmark::State& state) {
  const CirclePair pair;
  Map(state, HyxLinearMapX(pair.circle, pair.circle->GetLimits(), pair.nurbs, pair.nurbs->GetLimits(), CirclePair::Gap,
                           /*orientation*/ 1));
}
BENCHMARK(MapLinear);

}
