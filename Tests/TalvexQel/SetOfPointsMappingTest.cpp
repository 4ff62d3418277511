// The table of a HyxSetOfPointsMapX. What it has in common with all mappings stands in MappingsTest.cpp.
#include "Client.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxQelOutput.h"
#include "HyxSetOfPointsMapX.h"
#include <sstream>

namespace {

using Params = std::vector<double>;

// The factory comes from the base class, which is constructed before the two lines, so their
// initialisers can already use it. The tables in these tests map between these two curves,
// refCurve being the reference.
class SetOfPointsMappingTest : public WithFactory {
protected:
  // The number of couples is taken from onRefCurve alone, so both lists must have the same length.
  // With copy 1 the mapping keeps its own arrays, which it needs since the callers pass
  // temporaries that end with the statement.
  HyxSetOfPointsMapX Map(const Params& onRefCurve, const Params& onCurve) const {
    return {refCurve,
            0,
            10,
            curve,
            0,
            10,
            /*maxGap*/ 0.01,
            static_cast<int>(onRefCurve.size()),
            onRefCurve.data(),
            onCurve.data(),
            /*copy*/ 1};
  }

  // Without refinement.
  static double Interpolated(const HyxMapX& map, const HyxCurve* from, double param) {
    // The curve given as from selects the direction: refCurve looks a parameter up in the
    // reference column and answers one on curve, and curve does the reverse. With refine 0 the
    // answer rests on the table and not on the geometry.
    HyxCrvParam equivalent;
    map.GetEquivalentParam(from, from->CreateParam(param), equivalent, /*refine*/ 0);
    return equivalent.GetParam();
  }

  HyxCurve* const refCurve = factory->CreateLine(HyxMathO, HyxMathI);
  // The two lines start 0.01 apart, which is just the maxGap that Map passes.
  HyxCurve* const curve = factory->CreateLine(HyxMathPoint(0, 0.01, 0), HyxMathI);
};

Params Column(const HyxSetOfPointsMapX& map, bool ofRefCurve) {
  Params column;
  for (int i = 0; i < map.GetNbPoints(); ++i) {
    double onRefCurve, onCurve;
    map.GetCouple(i, onRefCurve, onCurve);
    column.push_back(ofRefCurve ? onRefCurve : onCurve);
  }
  return column;
}

// The memory comes from malloc and isn't freed here. It is meant for Set with copy 0, which gets
// the array itself and not a copy of it.
double* FromMalloc(const Params& params) {
  double* const array = static_cast<double*>(std::malloc(params.size() * sizeof(double)));
  std::ranges::copy(params, array);
  return array;
}

TEST_F(SetOfPointsMappingTest, KeepsItsCouplesWithTheReferenceParametersRising) {
  // The reference column falls here, so the couples must be turned round as pairs: 9-2, 5-3, 1-7
  // become 1-7, 5-3, 9-2. The column of the curve then falls, hence the orientation -1.
  HyxSetOfPointsMapX map = Map({9, 5, 1}, {2, 3, 7});
  EXPECT_EQ(Column(map, true), Params({1, 5, 9}));
  EXPECT_EQ(Column(map, false), Params({7, 3, 2}));
  EXPECT_EQ(map.GetOriginAllocation(), 1);
  EXPECT_EQ(map.GetOrientation(), -1);
  double onRefCurve = -1, onCurve = -1;
  // Three couples have the indices 0 to 2. An index on either side of them must leave the output
  // as it was, which the starting value -1 shows.
  for (const int outside : {-1, 3}) map.GetCouple(outside, onRefCurve, onCurve);
  EXPECT_EQ(onRefCurve, -1);

  // This set is taken before the inversion and is owned by the test. It still has the columns 1,
  // 5, 9 and 7, 3, 2, so reading its second column as the reference gives 2, 3, 7 once it is
  // sorted, the same as Invert gave.
  const std::unique_ptr<HyxMathSetOfPointsND> couples(map.CreateMathSetOfPointsND());
  map.Invert();
  EXPECT_EQ(Column(map, true), Params({2, 3, 7}));
  EXPECT_EQ(map.GetOriginAllocation(), -1);
  map.Set(*couples, /*refFirst*/ 0);
  EXPECT_EQ(Column(map, true), Params({2, 3, 7}));

  // The couples 1-3 and 2-4 rise in both columns, so they are in order after the inversion as
  // well.
  map.Set(2, FromMalloc({1, 2}), FromMalloc({3, 4}), /*copy*/ 0);
  map.Invert();
  EXPECT_EQ(Column(map, true), Params({3, 4}));
  EXPECT_EQ(map.GetOriginAllocation(), 2);
}

TEST_F(SetOfPointsMappingTest, CanBeEmptyUntilSomethingIsAskedOfIt) {
  HyxSetOfPointsMapX map = Map({1, 2}, {3, 4});
  // A full copy is kept aside, since the assignment at the end must be able to fill a mapping that
  // has been cleared.
  const HyxSetOfPointsMapX full = map;
  map.ClearParams();
  const HyxSetOfPointsMapX copy(&map);
  EXPECT_EQ(copy.GetNbPoints(), 0);
  EXPECT_EQ(copy.GetOriginAllocation(), 0);
  double low, high;
  // An empty table may be copied and counted, but it has no orientation, limits or equivalent
  // parameters to give. These questions must raise an error and not answer with made-up numbers.
  for (const std::function<void()>& question : {std::function<void()>([&] { copy.GetOrientation(); }),
                                                {[&] { copy.GetMappingLimits(refCurve, low, high); }},
                                                {[&] { Interpolated(copy, curve, 1); }}})
    EXPECT_EQ(Refusal(question).first, "HyxFatalError");
  map = full;
  EXPECT_EQ(Column(map, false), Params({3, 4}));
}

// Every table is kept as it is. Parameters between two couples are interpolated, also where a column turns.
TEST_F(SetOfPointsMappingTest, InterpolatesAndReportsTablesThatAreNotMonotone) {
  // A pair holds a parameter on the reference curve and the expected one on the curve. In
  // "rising", 2.5 lies halfway between 2-2 and 3-4 and gives 3, while -1 and 9 lie outside and
  // give the end values 1 and 9. In "reference curve turns", 3 lies in all three intervals and the
  // first one counts: 0 + 3/4 = 0.75. Between couples that are nearly one, the mean of 1 and 3 is
  // expected and not the share by distance.
  const struct {
    const char* name;
    Params onRefCurve, onCurve;
    int refSense, curveSense, reports;
    std::vector<std::pair<double, double>> pairs;
  } cases[] = {
      {"rising",
       {0, 2, 3, 8},
       {1, 2, 4, 9},
       1,
       1,
       0,
       {{-1, 1}, {1, 1.5}, {2, 2}, {2.5, 3}, {3, 4}, {5.5, 6.5}, {9, 9}}},
      {"falling", {0, 2, 3, 8}, {9, 4, 2, 1}, 1, -1, 0, {{-1, 9}, {1, 6.5}, {2, 4}, {2.5, 3}, {8, 1}}},
      {"first couple twice", {0, 0, 4}, {1, 1, 3}, 1, 1, 0, {{0, 1}, {2, 2}}},
      {"third couple twice", {0, 1, 4, 4, 5}, {1, 2, 3, 3, 4}, 0, 0, 1, {{2.5, 2.5}, {4.5, 3.5}}},
      {"curve turns", {0, 1, 2, 3}, {0, 2, 1, 3}, 1, 0, 1, {{1.5, 1.5}, {0.5, 1}, {2.5, 2}}},
      {"reference curve turns", {0, 4, 2, 6}, {0, 1, 2, 3}, 0, 1, 1, {{3, 0.75}, {5, 2.75}}},
      {"curve stands still", {0, 1}, {2, 2}, 1, 0, 1, {{0.5, 2}}},
      {"couples that are nearly one", {0, 1, 1 + 5e-10, 2}, {0, 1, 3, 4}, 1, 1, 0, {{1 + 1e-10, 2}, {1.5, 3.5}}},
      {"a single couple", {5}, {6}, 0, 0, 1, {{0, 6}, {5, 6}, {9, 6}}},
  };
  std::ostringstream text;
  HyxQelOutput& trace = HyxQelOutput::GetOut();
  std::ostream* const usual = trace.GetStream();
  // The trace is global, so it is led into a string for the loop and handed back after it. The
  // EXPECT checks in between don't leave the function, so a failing case doesn't keep the stream
  // from being restored.
  trace.SetStream(&text);
  for (const auto& [name, onRefCurve, onCurve, refSense, curveSense, reports, pairs] : cases) {
    SCOPED_TRACE(name);
    // The counter runs on through the whole program, so the difference is compared. It is read
    // after the copy was made too, which shows that copying a table doesn't report it a second
    // time.
    const int before = HyxSetOfPointsMapXNonMonotonousCount();
    const HyxSetOfPointsMapX map = Map(onRefCurve, onCurve);
    const HyxSetOfPointsMapX copy(map);
    EXPECT_EQ(HyxSetOfPointsMapXNonMonotonousCount() - before, reports);
    int senses[2];
    // The result depends on the reference column alone: a curve sense of 0 still gives S_OK. Both
    // senses are filled in even when the answer is E_FAIL.
    EXPECT_EQ(copy.GetOrientationValidated(senses[0], senses[1]), refSense ? S_OK : E_FAIL);
    EXPECT_EQ(std::pair(senses[0], senses[1]), std::pair(refSense, curveSense));
    for (const auto& [param, equivalent] : pairs) EXPECT_NEAR(Interpolated(map, refCurve, param), equivalent, 1e-6);
    EXPECT_TRUE(std::isnan(Interpolated(map, refCurve, std::nan(""))));
  }
  trace.SetStream(usual);
  EXPECT_EQ(text.str().substr(0, text.str().find('\n')), "HyxSetOfPointsMapX::ComputeSenses   Non monotonous arrays");
}

}
