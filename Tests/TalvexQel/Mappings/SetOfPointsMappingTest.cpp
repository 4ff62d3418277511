// The table of a HyxSetOfPointsMapX. What it has in common with all mappings stands in MappingsTest.cpp.
#include "HyxLinearMapX.h"
#include "HyxMathFunctionX.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxQelOutput.h"
#include "HyxQelStream.h"
#include "HyxSetOfPointsMapX.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Mappings.h"
#include <sstream>

namespace {

using Params = std::vector<double>;

// Two parallel lines, 0.01 apart, on which equal parameters face each other. Tests may give them
// tables that contradict this, because Interpolated reads the table without looking at the curves.
class SetOfPointsMappingTest : public WithFactory {
protected:
  // The limits are 0 to 10 on both curves whatever the couples are, so a table may end inside
  // them. The arrays are copied, and the arguments need not outlive the call.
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
    HyxCrvParam equivalent;
    map.GetEquivalentParam(from, from->CreateParam(param), equivalent, /*refine*/ 0);
    return equivalent.GetParam();
  }

  HyxCurve* const refCurve = factory->CreateLine(HyxMathO, HyxMathI);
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

// Memory from malloc can be handed over with copy 0 and released with free, which the arrays of a
// vector can't.
double* FromMalloc(const Params& params) {
  double* const array = static_cast<double*>(std::malloc(params.size() * sizeof(double)));
  std::ranges::copy(params, array);
  return array;
}

// Takes up what is written to the standard trace.
struct CapturedTrace {
  // The members are initialised before this body runs, so usual already holds the former stream
  // when the trace is redirected. The destructor puts it back while text still exists.
  CapturedTrace() { HyxQelOutput::GetOut().SetStream(&text); }
  // A copy would have its own text, and its destructor would reset the trace while the first
  // object still needs it.
  CapturedTrace(const CapturedTrace&) = delete;
  ~CapturedTrace() { HyxQelOutput::GetOut().SetStream(usual); }

  std::ostringstream text;
  std::ostream* const usual = HyxQelOutput::GetOut().GetStream();
};

TEST_F(SetOfPointsMappingTest, KeepsItsCouplesWithTheReferenceParametersRising) {
  // Given with the reference parameters falling. The table turns both columns round together, so 1
  // still belongs to 7 and 9 to 2, and the curve column falls, which is the orientation -1.
  HyxSetOfPointsMapX map = Map({9, 5, 1}, {2, 3, 7});
  EXPECT_EQ(Column(map, true), Params({1, 5, 9}));
  EXPECT_EQ(Column(map, false), Params({7, 3, 2}));
  EXPECT_EQ(map.GetOriginAllocation(), 1);
  EXPECT_EQ(map.GetOrientation(), -1);
  double onRefCurve = -1, onCurve = -1;
  // The couples have the indexes 0 to 2. An index on either side of them leaves the output as it
  // was.
  for (const int outside : {-1, 3}) map.GetCouple(outside, onRefCurve, onCurve);
  EXPECT_EQ(onRefCurve, -1);

  HyxMathVector tangent = HyxMathI;
  short sign = 0;
  // The tangent is read and written. Each call turns it round because the orientation is -1, so
  // the second call brings back the first direction.
  map.GetOrientationWithLocalUpdate(refCurve, curve, tangent, -HyxMathI, sign);
  EXPECT_TRUE(tangent.x == -1 && sign == -1);
  map.GetOrientationWithLocalUpdate(refCurve, curve, tangent, -HyxMathI, sign);
  EXPECT_TRUE(tangent.x == 1 && sign == 1);

  // Taken before the inversion, so it holds the couples in their first order, with 1, 5, 9 as the
  // first coordinate.
  const std::unique_ptr<HyxMathSetOfPointsND> couples(map.CreateMathSetOfPointsND());
  map.Invert();
  EXPECT_EQ(Column(map, true), Params({2, 3, 7}));
  EXPECT_EQ(map.GetOriginAllocation(), -1);
  // With refFirst 0 the second coordinate becomes the reference column. It holds 7, 3, 2, which is
  // turned round to 2, 3, 7, the same as after the inversion.
  map.Set(*couples, /*refFirst*/ 0);
  EXPECT_EQ(Column(map, true), Params({2, 3, 7}));

  map.Set(2, FromMalloc({1, 2}), FromMalloc({3, 4}), /*copy*/ 0);
  map.Invert();
  EXPECT_EQ(Column(map, true), Params({3, 4}));
  EXPECT_EQ(map.GetOriginAllocation(), 2);

  double* const given[] = {FromMalloc({1, 2}), FromMalloc({3, 4})};
  // Init drops the arrays without freeing them: a value is still read from them afterwards, and
  // the test releases them itself.
  map.Set(2, given[0], given[1], /*copy*/ 0);
  map.Init();
  EXPECT_EQ(map.GetNbPoints(), 0);
  EXPECT_EQ(given[1][1], 4);
  for (double* array : given) std::free(array);
}

TEST_F(SetOfPointsMappingTest, CanBeEmptyUntilSomethingIsAskedOfIt) {
  HyxSetOfPointsMapX map = Map({1, 2}, {3, 4});
  const HyxSetOfPointsMapX full = map;
  map.ClearParams();
  // Copying an empty table is allowed. Only questions that need couples raise, as the three below
  // do.
  const HyxSetOfPointsMapX copy(&map);
  EXPECT_EQ(copy.GetNbPoints(), 0);
  EXPECT_EQ(copy.GetOriginAllocation(), 0);
  double low, high;
  // The first entry names its type so that the list gets one. The lambdas alone have three
  // different types.
  for (const std::function<void()>& question : {std::function<void()>([&] { copy.GetOrientation(); }),
                                                {[&] { copy.GetMappingLimits(refCurve, low, high); }},
                                                {[&] { Interpolated(copy, curve, 1); }}})
    EXPECT_EQ(Refusal(question).first, "HyxFatalError");
  // Assignment fills the mapping again, so being empty is not final.
  map = full;
  EXPECT_EQ(Column(map, false), Params({3, 4}));
}

// Every table is kept as it is. Parameters between two couples are interpolated, also where a column turns.
TEST_F(SetOfPointsMappingTest, InterpolatesAndReportsTablesThatAreNotMonotone) {
  const struct {
    const char* name;
    Params onRefCurve, onCurve;
    // A sense is 1 for a rising column, -1 for a falling one and 0 for one that is neither. The
    // reports are counted over everything that the loop does with the table.
    int refSense, curveSense, reports;
    // A parameter on the reference curve and what the table makes of it. In the rising case 5.5
    // lies halfway from 3 to 8 and gives 6.5, and -1 and 9 get the values at the ends. Where the
    // reference column turns, 3 lies between several couples, and the first pair counts: 3 / 4 of
    // the way from 0 to 1.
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
  const CapturedTrace trace;
  for (const auto& [name, onRefCurve, onCurve, refSense, curveSense, reports, pairs] : cases) {
    SCOPED_TRACE(name);
    // The counter is shared by all tables of the process, so only the difference means something.
    const int before = HyxSetOfPointsMapXNonMonotonousCount();
    const HyxSetOfPointsMapX map = Map(onRefCurve, onCurve);
    const HyxSetOfPointsMapX copy(map);
    HyxSetOfPointsMapX inverted(map);
    inverted.Invert();
    HyxQelStream stream;
    HyxMapX::Stream(stream, &map);
    HyxMapX* read;
    HyxMapX::UnStream(refCurve, curve, stream, read);
    delete read;
    // A copy, an inversion and a round trip through a stream add nothing. Only building the table
    // from given arrays reports it, and only once.
    EXPECT_EQ(HyxSetOfPointsMapXNonMonotonousCount() - before, reports);
    int senses[2];
    // The return value depends on the reference column alone. A curve that turns has the senses 1
    // and 0 and still gives S_OK.
    EXPECT_EQ(copy.GetOrientationValidated(senses[0], senses[1]), refSense ? S_OK : E_FAIL);
    EXPECT_EQ(std::pair(senses[0], senses[1]), std::pair(refSense, curveSense));
    for (const auto& [param, equivalent] : pairs) EXPECT_NEAR(Interpolated(map, refCurve, param), equivalent, 1e-6);
    // Comparisons with NaN are false, so a search between the couples has to get through without
    // finding a place, and must not return an ordinary number.
    EXPECT_TRUE(std::isnan(Interpolated(map, refCurve, std::nan(""))));
  }
  EXPECT_TRUE(trace.text.str().starts_with("HyxSetOfPointsMapX::ComputeSenses   Non monotonous arrays\n"));
}

// What the library makes of tables is never reported.
class DerivedTablesTest : public SetOfPointsMappingTest {
protected:
  // The fixture is destroyed after the body of the test, so this check covers all that a test has
  // built. A test that needs a report therefore belongs to the base fixture.
  ~DerivedTablesTest() override { EXPECT_EQ(HyxSetOfPointsMapXNonMonotonousCount(), reportsBefore); }

  // A table from the reference curve to the line that runs back, with couples at these places.
  HyxSetOfPointsMapX MapBack(const Params& places) const {
    Params onBack;
    for (const double place : places) onBack.push_back(8 - place);
    // The column on the line that runs back falls, so its last value is the low limit: the places
    // 1 to 12 give the limits -4 and 7.
    return {refCurve,      places.front(), places.back(),   back,
            onBack.back(), onBack.front(), /*maxGap*/ 0.02, static_cast<int>(places.size()),
            places.data(), onBack.data(),  /*copy*/ 1};
  }

  // The mapping is such a table.
  void ExpectCouples(const HyxMapX& mapping, const Params& places) const {
    EXPECT_TRUE(mapping.GetRefCurve() == refCurve && mapping.GetCurve() == back);
    const auto& table = dynamic_cast<const HyxSetOfPointsMapX&>(mapping);
    // A failed assertion leaves only this helper, and the test goes on. It keeps the loop from
    // reading past the shorter column.
    ASSERT_EQ(table.GetNbPoints(), static_cast<int>(places.size()));
    for (size_t i = 0; i < places.size(); ++i) {
      EXPECT_NEAR(Column(table, true)[i], places[i], 1e-9);
      EXPECT_NEAR(Column(table, false)[i], 8 - places[i], 1e-9);
    }
    HyxCrvLimits limits;
    mapping.GetLimits(back, limits);
    EXPECT_NEAR(limits.GetLowParam(), 8 - places.back(), 1e-9);
    EXPECT_NEAR(limits.GetHighParam(), 8 - places.front(), 1e-9);
    int senses[2];
    EXPECT_EQ(table.GetOrientationValidated(senses[0], senses[1]), S_OK);
  }

  const int reportsBefore = HyxSetOfPointsMapXNonMonotonousCount();
  HyxCurve* const back = factory->CreateLine(HyxMathPoint(8, 0.02, 0), -HyxMathI);   // x lies at 8 - x
};

TEST_F(DerivedTablesTest, HaveTheCouplesOfBothThatAreComposed) {
  HyxSetOfPointsMapX map = Map({0, 2, 4, 10}, {0, 2, 4, 10});
  HyxSetOfPointsMapX next = MapBack({1, 4, 5, 12});
  // The table was built from the reference curve and now starts at the middle curve instead. Null
  // leaves the other curve as it is.
  next.SetCurves(curve, nullptr);
  const auto expectComposed = [&](const HyxMapX& other, const Params& places, double gap) {
    const std::unique_ptr<HyxMapX> composed(map.CreateComposition(&other));
    ExpectCouples(*composed, places);
    EXPECT_DOUBLE_EQ(composed->GetMaxGap(), gap);
    HyxCrvLimits limits;
    composed->GetLimits(refCurve, limits);
    EXPECT_NEAR(limits.GetLowParam(), places.front(), 1e-9);
    EXPECT_NEAR(limits.GetHighParam(), places.back(), 1e-9);
  };
  // The couples of both within the range they share, 1 to 10. The 4 that both have appears once,
  // and the gaps add up to 0.01 + 0.02.
  expectComposed(next, {1, 2, 4, 5, 10}, 0.03);

  // It runs from the last curve to the middle one, so the composition has to use it backwards. It
  // adds only its ends 1 and 9 to the couples, and the gap is 0.01 + 2 * 0.02.
  const HyxLinearMapX linear(back, -1, 7, curve, 1, 9, 0.02, /*scale*/ -1, /*shift*/ 8);
  expectComposed(linear, {1, 2, 4, 9}, 0.05);   // the gap of a linear mapping counts twice

  // Couples beyond the limits go, and the others stay.
  const HyxCrvLimits limits(3, 9, refCurve->GetParamReference());
  // Of 0, 2, 4 and 10 only 4 lies within 3 to 9, and the limits become the new ends. The 5 comes
  // from the other table.
  map.SetLimits(refCurve, limits);
  map.SetLimits(curve, limits);
  expectComposed(next, {3, 4, 5, 9}, 0.03);
}

// The columns differ between their ends, where the curves have equal parameters. So what is cut off on one curve may
// lie inside on the other.
TEST_F(DerivedTablesTest, ReachTheLimitsWhereCouplesAreWrong) {
  const struct {
    const char* name;
    Params onRefCurve, onCurve;
    double low, high;
    // In the first case the couple of 2 and 5 lies outside 4 to 9 on one curve and inside on the
    // other. It stays with 5 on both, the place where the curves really face each other. In the
    // second, 9 and 1 lie outside on opposite sides, and only the limits remain.
    Params left;   // on both curves
  } cases[] = {
      {"beyond an end on one curve only", {0, 2, 3, 10}, {0, 5, 5.5, 10}, 4, 9, {4, 5, 5.5, 9}},
      {"beyond one end here and the other there", {0, 9, 10}, {0, 1, 10}, 2, 4, {2, 4}},
  };
  for (const auto& [name, onRefCurve, onCurve, low, high, left] : cases) {
    SCOPED_TRACE(name);
    const HyxSetOfPointsMapX map = Map(onRefCurve, onCurve);
    const HyxTrivialMapX next(curve, low, high, factory->CreateLine(HyxMathO, HyxMathI), 0.01);
    // The same mappings are composed from either side, and the couples must not depend on which
    // one is asked.
    for (const HyxMapX* composed : {map.CreateComposition(&next), next.CreateComposition(&map)}) {
      const std::unique_ptr<const HyxMapX> owner(composed);
      const auto& table = dynamic_cast<const HyxSetOfPointsMapX&>(*composed);
      for (const bool ofRefCurve : {false, true}) {
        const Params column = Column(table, ofRefCurve);
        ASSERT_EQ(column.size(), left.size());
        for (size_t i = 0; i < left.size(); ++i) EXPECT_NEAR(column[i], left[i], 1e-7);
      }
    }
  }
}

TEST_F(SetOfPointsMappingTest, KeepsOnlyItsEndsWhenItIsComposedInDisorder) {
  const CapturedTrace trace;
  const HyxSetOfPointsMapX map = Map({0, 3, 5, 10}, {0, 5, 3, 10});
  const HyxTrivialMapX next(curve, 0, 9, factory->CreateLine(HyxMathO, HyxMathI), 0.01);
  const std::unique_ptr<HyxMapX> composed(map.CreateComposition(&next));
  // Once the curve column turns, the inner couples are dropped and only the ends 0 and 9 remain.
  // Between them 4 leads to 4 again, as the straight line does.
  EXPECT_EQ(Column(dynamic_cast<const HyxSetOfPointsMapX&>(*composed), true), Params({0, 9}));
  EXPECT_NEAR(Interpolated(*composed, refCurve, 4), 4, 1e-9);
}

TEST_F(DerivedTablesTest, AreCutToLimits) {
  const struct {
    const char* name;
    double low, high;
    // What OnlyCheck returns: 0 when the limits lie within the table and -1 when they reach beyond
    // it. In both cases the couples stay untouched.
    int check;
    Params left;
  } cases[] = {
      {"the same limits", 0, 10, 0, {0, 4, 6, 10}}, {"both ends", 1, 7, 0, {1, 4, 6, 7}},
      {"between two couples", 4.5, 5, 0, {4.5, 5}}, {"just before a couple", 4 - 1e-4, 10, 0, {4 - 1e-4, 6, 10}},
      {"beyond an end", -5, 5, -1, {0, 4, 5}},
  };
  for (const auto& [name, low, high, check, left] : cases) {
    SCOPED_TRACE(name);
    HyxSetOfPointsMapX map = MapBack({0, 4, 6, 10});
    const HyxCrvLimits limits(low, high, refCurve->GetParamReference());
    EXPECT_EQ(map.Unextrapolate(limits, 1e-3, HyxMapX::OnlyCheck), check);
    ExpectCouples(map, {0, 4, 6, 10});
    // The new ends are interpolated, and a couple closer to one than the tolerance gives way to
    // it: 4 goes when the cut is at 4 - 1e-4. Limits beyond the table don't stretch it, so -5 to 5
    // leaves 0 to 5.
    EXPECT_EQ(map.Unextrapolate(limits, 1e-3, HyxMapX::CutToLimits), 0);
    ExpectCouples(map, left);
  }
  HyxSetOfPointsMapX far = MapBack({0, 10});
  const HyxCrvLimits elsewhere(11, 12, refCurve->GetParamReference());
  EXPECT_EQ(far.Unextrapolate(elsewhere, 1e-3, HyxMapX::OnlyCheck), -1);
  // The limits share nothing with the table from 0 to 10. Cutting would leave no couple, so it
  // raises.
  EXPECT_EQ(Refusal([&] { far.Unextrapolate(elsewhere, 1e-3, HyxMapX::CutToLimits); }).first, "HyxFatalError");
}

TEST_F(SetOfPointsMappingTest, IsNotEmptyWhenItIsCutWhereItsCurveStandsStill) {
  const CapturedTrace trace;
  HyxSetOfPointsMapX map = Map({0, 10}, {5, 5});
  // The range on the curve has no length, though the one on the reference curve has. Only the
  // latter may decide whether something is left after the cut.
  map.SetLimits(curve, {5, 5, curve->GetParamReference()});
  map.Unextrapolate({4, 6, refCurve->GetParamReference()}, 1e-3, HyxMapX::CutToLimits);
  EXPECT_EQ(Column(map, true), Params({4, 6}));
}

TEST_F(DerivedTablesTest, BecomeLinearWhereTwoCouplesTellAll) {
  HyxCurve* const same = factory->CreateLine(HyxMathPoint(3, 0, 0), HyxMathI);
  HyxSetOfPointsMapX map = Map({0, 10}, {-3, 7});
  // Simplify returns the mapping itself when it can't replace it. Compare the pointers before
  // taking ownership of the result.
  EXPECT_EQ(map.Simplify(), &map);   // the curves lie apart
  // This line starts at x = 3, so the reference parameter x lies at x - 3. That fits both couples
  // exactly, and 5 leads to 2.
  map.SetCurves(nullptr, same);
  const std::unique_ptr<HyxMapX> linear(map.Simplify());
  EXPECT_EQ(linear->GetType(), HyxMapX::Linear);
  EXPECT_NEAR(Interpolated(*linear, refCurve, 5), 2, 1e-12);
  const HyxSetOfPointsMapX three = Map({0, 5, 10}, {-3, 2, 7});
  // A third couple prevents this, even when it lies on the straight line between the ends.
  EXPECT_EQ(three.Simplify(), &three);
}

TEST_F(SetOfPointsMappingTest, MeasuresTheGapAtItsCouples) {
  HyxSetOfPointsMapX map = Map({0, 4, 10}, {0, 4, 10});
  map.ForceMaxGap(1);
  EXPECT_NEAR(map.ComputeMaxGap(), 0.01, 1e-9);
  // The measured gap also replaces the recorded one, here the 1 that was forced.
  EXPECT_EQ(map.GetMaxGap(), map.ComputeMaxGap());
  // The middle couple is now 0.5 off along the lines and 0.01 across, which makes 0.5001. The
  // vectors live only until the end of this statement, so the table must copy them.
  map.Set(3, Params({0, 4, 10}).data(), Params({0, 4.5, 10}).data(), /*copy*/ 1);
  EXPECT_NEAR(map.ComputeMaxGap(), std::hypot(0.5, 0.01), 1e-9);
  map.SetCurves(nullptr, factory->CreateLine(HyxMathPoint(0, 5000, 0), HyxMathI));
  // The lines are 5000 apart, but the result is held at a thousandth of the model size.
  EXPECT_EQ(map.ComputeMaxGap(), factory->GetModelSize() / 1000);
}

TEST_F(SetOfPointsMappingTest, SharesStreamDataWithAnEqualTable) {
  HyxQelStream stream;
  const HyxSetOfPointsMapX map = Map({1, 2, 3}, {1, 3, 5});
  HyxSetOfPointsMapX other = Map({1, 2, 3}, {1, 4, 5});
  EXPECT_EQ(map.GetStreamSortingKey(stream), 0x40 + 1 + 3);   // 2.0 begins with the byte 0x40, and there are 3 couples
  EXPECT_FALSE(map.HasCommonStreamData(&other, stream));
  // The tables differ only in the second couple, 3 against 4. After the copy this one has the 3,
  // as the dump below shows.
  other.CopyCommonStreamData(&map, 1, stream);
  EXPECT_TRUE(map.HasCommonStreamData(&other, stream));

  std::ostringstream text;
  HyxQelOutput output(&text);
  other.Dump(output);
  // What stands before the table in the dump is skipped. If the marker were missing, substr would
  // throw instead of comparing.
  EXPECT_EQ(text.str().substr(text.str().find(" MpXpoint")), " MpXpoint : Sens  [Ref | Curve] : (1 || 1 )\n"
                                                             " MpXpoint : NbPoints       : 3\n"
                                                             " MpXpoint :   Ref : 1 <---->  to 1\n"
                                                             " MpXpoint :   Ref : 2 <---->  to 3\n"
                                                             " MpXpoint :   Ref : 3 <---->  to 5\n");
}

// A table with many couples as a function, against the formula of the curves.
TEST_F(SetOfPointsMappingTest, IsACubicFunctionBetweenGivenEnds) {
  for (const MappingKind& kind : MappingKinds()) {
    // Only the plain table is taken. The kinds derived from it have other type numbers.
    if (kind.type != HyxMapX::SetOfPoints) continue;
    SCOPED_TRACE(kind.name);
    const std::unique_ptr<HyxMapX> mapping(kind.make(*HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory)));
    constexpr int count = 81;
    Params onRefCurve, onCurve;
    for (int i = 0; i < count; ++i) {
      onRefCurve.push_back(kind.onRefCurve.At(i / (count - 1.0)));
      onCurve.push_back(kind.toCurve(onRefCurve.back()));
    }
    auto& table = dynamic_cast<HyxSetOfPointsMapX&>(*mapping);
    table.Set(count, onRefCurve.data(), onCurve.data(), /*copy*/ 1);

    const double start = onRefCurve.front(), end = onRefCurve.back();
    // The first two values are the ends of the parameter, and the last two are what the function
    // has to give there. For the way back the pairs change places.
    const double toCurve[] = {start, end, onCurve.front(), onCurve.back()};
    const double toRefCurve[] = {onCurve.front(), onCurve.back(), start, end};
    const std::unique_ptr<HyxMathFunctionX> there(table.CreateFunctionX(/*direction*/ 1, /*useLimits*/ 1, toCurve));
    const std::unique_ptr<HyxMathFunctionX> back(table.CreateFunctionX(/*direction*/ 0, /*useLimits*/ 1, toRefCurve));
    ASSERT_TRUE(there && back);
    // With a start of 0, the inner values fall between couples, at 29.6 and 64.8 of the 80 steps,
    // where the cubic has to follow the curve by itself.
    for (const double t : {start, 0.37 * end, 0.81 * end, end}) {
      EXPECT_NEAR(there->Eval(t), kind.toCurve(t), 1e-5);
      EXPECT_NEAR(back->Eval(kind.toCurve(t)), t, 1e-5);
    }

    // Ends that lie a little beyond are hit all the same.
    const double beyond[] = {start - 0.01, end, onCurve.front(), onCurve.back()};
    const std::unique_ptr<HyxMathFunctionX> stretched(table.CreateFunctionX(1, 1, beyond));
    ASSERT_TRUE(stretched);
    // The given ends are hit to 1e-12, while between them 1e-5 is enough. So the function is
    // fitted to the values passed in and not to the first couple.
    EXPECT_NEAR(stretched->Eval(start - 0.01), onCurve.front(), 1e-12);
    EXPECT_NEAR(stretched->Eval(end), onCurve.back(), 1e-12);
  }
}

}
