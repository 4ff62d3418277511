// Positions that are carried from one curve to another, through public interfaces and with positions from CreateParam.
#include "CirclePair.h"
#include "Cubic.h"
#include "HyxCrvLimits.h"
#include "HyxKept.h"
#include "HyxLinearMapX.h"
#include "HyxProjectCrvSurMapX.h"
#include "NsPerItem.h"

namespace {

// The parameters are drawn before the clock starts, over the length of the pair. The mapping may
// be a temporary of the caller, since it is used only until this returns.
void Map(benchmark::State& state, const HyxMapX& mapping, short refine = 1) {
  const HyxCurve& from = *mapping.GetRefCurve();
  const std::vector<double> parameters = RandomParameters(CirclePair::Length);
  HyxCrvParam equivalent;
  for (auto _ : state) {
    for (const double t : parameters) {
      // The position is made inside the loop, so the time of CreateParam counts as well.
      mapping.GetEquivalentParam(&from, from.CreateParam(t), equivalent, refine);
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

// Couples of the pair, at even steps on the circle.
struct Couples {
  Couples(const CirclePair& pair, int count) : onCircle(count), onNurbs(count) {
    for (int i = 0; i < count; ++i) {
      // A count of 81 gives 80 steps, with a couple at both ends. The count must be at least 2, as
      // count - 1 divides.
      onCircle[i] = CirclePair::Length * i / (count - 1);
      HyxCrvParam position;
      pair.nurbs->GetParam(pair.circle->EvalPoint(pair.circle->CreateParam(onCircle[i])), position);
      // The end is set outright instead of taken from the search. Where a curve closes, its end is
      // the same point as its start, and an answer of 0 there would break the rising order of the
      // couples.
      onNurbs[i] = i == count - 1 ? CirclePair::Length : position.GetParam();
    }
  }

  std::vector<double> onCircle, onNurbs;
};

void MapTable(benchmark::State& state, int count, short refine) {
  const CirclePair pair;
  const Couples couples(pair, count);
  const HyxSetOfPointsMapX table(pair.circle, pair.circle->GetLimits(), pair.nurbs, pair.nurbs->GetLimits(),
                                 CirclePair::Gap, count, couples.onCircle.data(), couples.onNurbs.data(), /*copy*/ 1);
  Map(state, table, refine);
}

// Only interpolated. The argument is the number of couples.
void MapCouples(benchmark::State& state) { MapTable(state, static_cast<int>(state.range(0)), /*refine*/ 0); }
BENCHMARK(MapCouples)->Arg(81)->Arg(10000);

// Takes as many couples as the smaller MapCouples, so that the difference between the two is the
// price of the refinement.
void MapRefined(benchmark::State& state) { MapTable(state, 81, /*refine*/ 1); }
BENCHMARK(MapRefined);

void MapProjected(benchmark::State& state) {
  const CirclePair pair;
  const int count = 81;
  const Couples couples(pair, count);
  // Declared before the mapping that gets its pointer, and so released after it.
  const HyxKept<HyxSoftwareConfiguration> newest(HyxCreateSoftwareConfiguration(HyxNewestRules));
  Map(state,
      HyxProjectCrvSurMapX(pair.circle, pair.circle->GetLimits(), pair.nurbs, pair.nurbs->GetLimits(), CirclePair::Gap,
                           count, couples.onCircle.data(), couples.onNurbs.data(), /*copy*/ 1, newest.get()));
}
BENCHMARK(MapProjected);

}
