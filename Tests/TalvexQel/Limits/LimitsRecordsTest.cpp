// Records of how much of a curve or a surface is used.
#include "HyxHashTab.h"
#include "HyxListOfHyxQelLimOfParms.h"
#include "HyxQelLimOfParm.h"
#include "HyxQelQueryManager.h"
#include "HyxVunGeoAtExitQel.h"
#include "Talvex/Capture.h"
#include "Talvex/InNewProcess.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Nurbs.h"

namespace {

struct Query : HyxQelQueryManager {
  // The kept configuration is a temporary that lasts until the base constructor returns. Tests
  // switch the answer about cuts through the public field, even between two checks of one record.
  explicit Query(HyxGeoFactory* factory)
      : HyxQelQueryManager(
            factory, HyxKept<HyxSoftwareConfiguration>(HyxCreateSoftwareConfiguration(HyxNewestRules)).get(), {}) {}
  bool IsCutBetweenArcsOnly(const HyxCurve*) override { return cutsBetweenArcsOnly; }
  bool cutsBetweenArcsOnly = false;
};

// A polyline of five arcs, and a surface of two by three patches. Each arc and patch has the length 1.
const Nurbs Polyline{{1, {0, 1, 2, 3, 4, 5}, {2, 1, 1, 1, 1, 2}},
                     {},
                     {{0, 0, 0}, {1, 1, 0}, {2, 0, 0}, {3, 1, 0}, {4, 0, 0}, {5, 1, 0}},
                     {}};
// The points run through v first: the first four have x = 0 and y from 0 to 3. With degree 1, the
// multiplicities 2, 1, 2 and 2, 1, 1, 2 ask for 3 by 4 points.
const Nurbs Quilt{{1, {0, 1, 2}, {2, 1, 2}},
                  {1, {0, 1, 2, 3}, {2, 1, 1, 2}},
                  {{0, 0, 0},
                   {0, 1, 0},
                   {0, 2, 1},
                   {0, 3, 0},
                   {1, 0, 0},
                   {1, 1, 1},
                   {1, 2, 0},
                   {1, 3, 0},
                   {2, 0, 1},
                   {2, 1, 0},
                   {2, 2, 0},
                   {2, 3, 0}},
                  {}};

class LimitsRecords : public WithFactory {
protected:
  // An end on a knot belongs to the arc inside.
  static HyxCrvLimits On(const HyxCurve* geometry, double low, double high) {
    // Both ends are located together, so that a knot is assigned by the side on which the range
    // lies. From 1 to 2 gives arc 2 at offset 0 and arc 2 at offset 1, not the end of arc 1 or the
    // start of arc 3.
    HyxParamData lowEnd, highEnd;
    geometry->GetParamReference()->ComputeLocalPositions(low, lowEnd, high, highEnd);
    // Verification is off because cases below need ends outside the curve, such as -0.1, and NaN.
    return {lowEnd, highEnd, geometry->GetParamReference(), HyxVerificationOff};
  }
  HyxCrvLimits OnCurve(double low, double high) const { return On(curve, low, high); }
  HyxSurLimits OnSurface(double lowU, double lowV, double highU, double highV) const {
    return {{lowU, lowV}, {highU, highV}, surface->GetParamReference(), HyxVerificationOff};
  }

  // The order of these members matters: curve and surface are made with creator in their
  // initialisers. The curve also comes first so that it has the lower tag, on which the sorting
  // test relies.
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  HyxCurve* const curve = Polyline.MakeCurve(creator);
  HyxSurface* const surface = Quilt.MakeSurface(creator);
  Query query{factory};
};

using LimitsRecord = HyxQelLimOfParm;

TEST_F(LimitsRecords, CompareWhatIsUsedWithTheMaximalLimitsOfACurve) {
  curve->SetLimits(OnCurve(1.2, 2.8));
  // The weight counts the arcs that the used range reaches into. From 0.5 to 4.5 that is all five,
  // so nothing can be dropped and the record fits; from 1 to 3 it is two of five, so it can be
  // reduced. Ends that merely touch a neighbour add nothing: offset 1 on arc 1 up to offset 0 on
  // arc 4 still weighs 2. The last column tells whether the used range holds the current limits,
  // 1.2 to 2.8, which 1.5 to 3 does not.
  const struct {
    const char* name;
    HyxCrvLimits used;
    LimitsRecord::Checkup verdict;
    int weight;
    bool holdsCurrentLimits;
  } cases[] = {{"all of it", OnCurve(0, 5), LimitsRecord::Fitting, 5, true},
               {"a part of each outer arc", OnCurve(0.5, 4.5), LimitsRecord::Fitting, 5, true},
               {"two arcs", OnCurve(1, 3), LimitsRecord::Reducible, 2, true},
               {"all but the last arc", OnCurve(0, 4), LimitsRecord::Reducible, 4, true},
               {"two arcs, touching their neighbours",
                HyxCrvLimits({1, 1}, {0, 4}, curve->GetParamReference(), HyxVerificationOff), LimitsRecord::Reducible,
                2, true},
               {"less than the limits", OnCurve(1.5, 3), LimitsRecord::Reducible, 2, false},
               {"more than there is", OnCurve(-0.1, 3), LimitsRecord::NotChecked, 3, true},
               {"limits of another curve", On(Polyline.MakeCurve(creator), 1, 3), LimitsRecord::NotChecked, 2, true},
               {"limits of no curve", HyxCrvLimits({0, 1}, {1, 2}, nullptr, HyxVerificationOff),
                LimitsRecord::NotChecked, 0, true},
               {"NaN as the low end", OnCurve(NAN, 3), LimitsRecord::NotChecked, 3, false}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    HyxQelLimOfParmCurve record(curve, c.used, 0);
    EXPECT_EQ(record.Check(query), c.verdict);
    EXPECT_EQ(record.CurrentLimits_Inside_OptimalLimits() != 0, c.holdsCurrentLimits);
    // The weights are given even where Check answers NotChecked, and the maximal one stays 5 for
    // limits that do not belong to the curve.
    int useful, maximal;
    record.GetWeight(useful, maximal);
    EXPECT_EQ(useful, c.weight);
    EXPECT_EQ(maximal, 5);

    // With the maximal limits nothing is left to reduce, whatever the record held before.
    // Disabling comes last, since from then on Check answers NotChecked regardless of the limits.
    record.SetMaxLimits();
    EXPECT_NE(record.Check(query), LimitsRecord::Reducible);
    record.SetDisabledForAnalysis();
    EXPECT_EQ(record.Check(query), LimitsRecord::NotChecked);
  }
}

// An edge curve is cut more freely, and its curves agree only within its gap.
TEST_F(LimitsRecords, CompareAnEdgeCurveWithinItsGap) {
  // The gap is a length in space, not a parameter. The first arc runs from (0, 0, 0) to (1, 1, 0),
  // about 1.414 per unit of parameter, so 0.07 too much is 0.099 and lies within the gap, while
  // 0.08 is 0.113 and does not.
  constexpr double gap = 0.1;
  HyxListPtrHyxCurve curves;
  curves.Append(curve);
  HyxCurve* const edgeCurve = creator.CreateSimCurve(curves, gap);
  const struct {
    const char* name;
    double low;
    LimitsRecord::Checkup verdict, betweenArcsOnly;
  } cases[] = {{"all of it", 0, LimitsRecord::Fitting, LimitsRecord::Fitting},
               {"a part of the first arc", 0.5, LimitsRecord::Reducible, LimitsRecord::Fitting},
               {"all but the first arc", 1, LimitsRecord::Reducible, LimitsRecord::Reducible},
               {"a little more than there is", -0.07, LimitsRecord::Fitting, LimitsRecord::Fitting},
               {"more than there is", -0.08, LimitsRecord::NotChecked, LimitsRecord::NotChecked}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    const HyxQelLimOfParmCurve record(edgeCurve, On(edgeCurve, c.low, 5), 0);
    // The flag is set before both checks because it keeps its value from the case before. A low
    // end of 0.5 leaves half an arc unused, which counts only if cuts within arcs are possible; a
    // low end of 1 leaves a whole arc and counts either way.
    query.cutsBetweenArcsOnly = false;
    EXPECT_EQ(record.Check(query), c.verdict);
    query.cutsBetweenArcsOnly = true;
    EXPECT_EQ(record.Check(query), c.betweenArcsOnly);
  }
}

TEST_F(LimitsRecords, GrowWithEachRangeAndReplaceDummies) {
  HyxQelLimOfParmCurve record(curve, OnCurve(0, 5), 1);
  // Dummy limits only hold a place: the record cannot be checked, and the first real range
  // replaces them instead of being united with them. Otherwise 0 to 5 would swallow the range from
  // 2 to 3.
  record.SetDummyLimits(1);
  EXPECT_EQ(record.Check(query), LimitsRecord::NotChecked);

  record.ChangeLimits(nullptr, OnCurve(2, 3), 0);
  EXPECT_EQ(record.GetLimits(), OnCurve(2, 3));
  EXPECT_FALSE(record.IsDummyLimits() || record.IsExtendedToArcLimits());
  // Growing gives one range without holes: 1 to 1.5 and 2 to 3 become 1 to 3. Empty limits add
  // nothing. The last argument, 0 before and 1 here, shows in the answer of IsExtendedToArcLimits.
  record.ChangeLimits(nullptr, OnCurve(1, 1.5), 1);
  record.ChangeLimits(nullptr, HyxCrvLimits(), 1);
  EXPECT_EQ(record.GetLimits(), OnCurve(1, 3));
  EXPECT_TRUE(record.IsExtendedToArcLimits());
  EXPECT_EQ(record.Check(query), LimitsRecord::Reducible);
}

TEST_F(LimitsRecords, ExtendLimitsToWholeArcs) {
  const struct {
    const char* name;
    double low, high, newLow, newHigh;
    // The tens tell whether the low end moved, the units whether the high end did. From 1 to 3.5
    // only the high end moves, to 4, which gives 1; from 1.5 to 3 only the low end moves, which
    // gives 10.
    int moved;
  } cases[] = {{"within an arc", 2.2, 2.7, 2, 3, 11},
               {"from knot to knot", 1, 3, 1, 3, 0},
               {"low end on a knot", 1, 3.5, 1, 4, 1},
               {"high end on a knot", 1.5, 3, 1, 3, 10},
               {"one position on a knot", 2, 2, 1, 3, 11},
               {"the start", 0, 0, 0, 1, 1},
               {"the end", 5, 5, 4, 5, 10}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    // With the search left in the arc in front, a low end of 1 enters as the end of arc 1. It must
    // still count as the start of arc 2 and not as moved, or the range from 1 to 3 would grow to
    // start at 0.
    curve->CreateParam(c.low - 0.1);   // a knot counts to the arc that was found last
    HyxCrvLimits limits(c.low, c.high, curve->GetParamReference());
    EXPECT_EQ(HyxQelLimOfParmCurve::ExtendToArcLimits(curve, limits), c.moved);
    EXPECT_EQ(limits, OnCurve(c.newLow, c.newHigh));

    // On the surface, the same in v; u begins within its only patch in front of the knot.
    if (c.high > 3) continue;
    HyxSurLimits box = OnSurface(0.5, c.low, 1, c.high);
    // The digits stand for low u, low v, high u and high v. Low u moves from 0.5 to 0, high u
    // stays on its knot at 1, and the digits of v come from the curve's result: 11 becomes 1101.
    EXPECT_EQ(HyxQelLimOfParmSurface::ExtendToArcLimits(surface, box), 1000 + 100 * (c.moved / 10) + c.moved % 10);
    EXPECT_EQ(box, OnSurface(0, c.newLow, 1, c.newHigh));
  }
}

// Its knots are no round numbers, so the end of an arc differs from the knot by rounding.
TEST_F(LimitsRecords, WithWholeArcsAreExtendedNoFurther) {
  HyxCurve* const wave = RationalWave.MakeCurve(creator);
  // Both ends start within an arc, so the first call moves both. The second call gets the first
  // one's result and has to take the rounded ends as knots, or the limits would grow by an arc
  // with each call.
  HyxCrvLimits limits = On(wave, -0.7, 0.5);
  EXPECT_EQ(HyxQelLimOfParmCurve::ExtendToArcLimits(wave, limits), 11);
  EXPECT_EQ(HyxQelLimOfParmCurve::ExtendToArcLimits(wave, limits), 0);
}

TEST_F(LimitsRecords, NameThePatchesThatNobodyUses) {
  // From 1.2 to 2 in u lies in patch 2, from 0.5 to 2 in v reaches into patches 1 and 2. That uses
  // 2 of 6 patches and leaves the 4 listed below.
  const HyxQelLimOfParmSurface record(surface, OnSurface(1.2, 0.5, 2, 2), 0);
  EXPECT_EQ(record.Check(query), LimitsRecord::Reducible);
  int useful, maximal;
  record.GetWeight(useful, maximal);
  EXPECT_EQ(useful, 2);
  EXPECT_EQ(maximal, 6);

  HyxRawCollint u, v;
  // The two lists are parallel: u[i] and v[i] together name one patch. They count from 1, the
  // expected array from 0.
  EXPECT_EQ(record.UselessPatches_ComparedWith_MaxLimitsPatches(u, v), 1);
  const int patches[][2] = {{1, 1}, {1, 2}, {1, 3}, {2, 3}};
  ASSERT_EQ(u.Size(), std::size(patches));
  for (int i = 1; i <= u.Size(); ++i) EXPECT_TRUE(u[i] == patches[i - 1][0] && v[i] == patches[i - 1][1]) << i;

  // Leaving the surface in one direction is enough: 3.1 lies beyond the end of v at 3, though u
  // fits.
  const HyxQelLimOfParmSurface beyond(surface, OnSurface(1.2, 0.5, 2, 3.1), 0);
  EXPECT_EQ(beyond.Check(query), LimitsRecord::NotChecked);
}

TEST_F(LimitsRecords, TellWhetherArcsLieInFrontOfTheFirstOneUsed) {
  // In the cases here, the answer for 0 is true once the first arc used has a number above 1, and
  // the answer for 1 once it is above 2. A start in arc 2 gives true and false, a start in arc 4
  // gives true twice. For the surface it is enough that v starts in its second patch while u
  // starts in its first.
  const auto isBehindFirst = [](const HyxQelLimOfParm& record) {
    return std::pair(record.IsKnot_NegativeOffset(0) != 0, record.IsKnot_NegativeOffset(1) != 0);
  };
  EXPECT_EQ(isBehindFirst(HyxQelLimOfParmCurve(curve, OnCurve(0.5, 2), 0)), std::pair(false, false));
  EXPECT_EQ(isBehindFirst(HyxQelLimOfParmCurve(curve, OnCurve(1, 2), 0)), std::pair(true, false));
  EXPECT_EQ(isBehindFirst(HyxQelLimOfParmSurface(surface, OnSurface(0, 1, 2, 3), 0)), std::pair(true, false));
  HyxCurve* const loop = Loop.MakeCurve(creator);   // its first arc has the number 4
  EXPECT_EQ(isBehindFirst(HyxQelLimOfParmCurve(loop, loop->GetLimits(), 0)), std::pair(true, true));
  HyxCurve* const line = factory->CreateLine(HyxMathO, HyxMathPoint{1, 0, 0});
  EXPECT_EQ(isBehindFirst(HyxQelLimOfParmCurve(line, HyxCrvLimits(), 0)), std::pair(false, false));
}

TEST_F(LimitsRecords, WriteTheirLimits) {
  // A position is written as the number of its arc and the offset in it, so 2.25 is arc 3 at 0.25.
  // The argument ends picks one end or both.
  const auto text = [](const auto& limits, short ends = LimitsRecord::BothEnds) {
    HyxUnicodeString dump;
    LimitsRecord::Dump(limits, dump, ends);
    return std::string(dump.CastToCharPtr());
  };
  EXPECT_EQ(text(OnCurve(0.5, 3)), "[   1/ 0.5000000 ->   3/1.00000   ]");
  EXPECT_EQ(text(OnCurve(1e-5, 2.25), LimitsRecord::LowEnd), "  1/  +eps     ");
  EXPECT_EQ(text(OnCurve(1e-5, 2.25), LimitsRecord::HighEnd), "  3/ 0.2500000");
  // Ends that coincide are written as one position, not as a range.
  EXPECT_EQ(text(OnCurve(2.25, 2.25)), ".(  3@  0.25)");
  EXPECT_EQ(text(HyxCrvLimits()), "Empty");
  // Without a reference the text starts with NoRef, and an offset as low as -1e7 is written as
  // -INF.
  EXPECT_EQ(text(HyxCrvLimits({-1e7, 1}, {0, 2}, nullptr, HyxVerificationOff)),
            "NoRef.[   1/ -INF  ->   2/   NUL      ]");
  EXPECT_EQ(text(OnSurface(0.5, 0, 2, 3)),
            "[ (  1/ 0.5000000 ;   1/   NUL     )  ->  (  2/1.00000   ;   3/1.00000  ) ]");
  EXPECT_EQ(text(OnSurface(0.5, 1.5, 0.5, 1.5)), ".(  1/ 0.5000000 ;   2/ 0.5000000)");
  // Here the plain values of u and v are written, as there is no reference to split them into
  // patch and offset.
  EXPECT_EQ(text(HyxSurLimits({0, 1}, {2, 3.5}, nullptr, HyxVerificationOff), LimitsRecord::HighEnd),
            "NoRef.(2 ; 3.5)");

  std::ostringstream dump;
  HyxQelOutput output(&dump);
  // A record writes the limits used next to the maximal ones. The range from 1 to 2 shows as arc 2
  // from its start to its end.
  HyxQelLimOfParmCurve(curve, OnCurve(1, 2), 0).Dump(output);
  EXPECT_EQ(dump.str(), "NurbsCurve_" + std::to_string(curve->GetPersistentTag()) +
                            " CrvLimits=[   2/   NUL      ->   2/1.00000   ]"
                            " MaxLimits=[   1/   NUL      ->   5/1.00000   ]");
}

TEST_F(LimitsRecords, AreFoundByTheirObjectAndSorted) {
  // The fixture has already made curve and surface, so the tags rise from curve to surface, line
  // and point.
  HyxCurve* const line = factory->CreateLine(HyxMathO, HyxMathPoint{1, 0, 0});   // younger than the others
  HyxCartesianPoint* const point = factory->CreateCartesianPoint(0, 0, 0);
  auto* const onSurface = new HyxQelLimOfParmSurface(surface, surface->GetLimits(), 0);
  auto* const onLine = new HyxQelLimOfParmCurve(line, line->GetLimits(), 0);
  auto* const onCurve = new HyxQelLimOfParmCurve(curve, curve->GetLimits(), 0);
  auto* const onPoint = new HyxQelLimOfParm(point);
  onCurve->SetLevel(2);

  HyxHashTabHyxQelLimOfParm table(HashKeyHyxQelLimOfParm, CompareHyxQelLimOfParm);
  HyxListPtrHyxQelLimOfParm list;
  // This order matches none of the three expected below, so each sort has something to do.
  for (HyxQelLimOfParm* const record : {onLine, onCurve}) list.Append(record);
  list.Append(onSurface);
  list.Append(onPoint);
  for (HyxQelLimOfParm* const record : list) EXPECT_EQ(table.Insert(record), 1);
  // Records are equal when their object is the same, whatever their limits. The second one for the
  // curve is refused, and looking it up finds the first.
  HyxQelLimOfParmCurve second(curve, OnCurve(1, 2), 0);
  EXPECT_EQ(table.Insert(&second), 0);
  EXPECT_EQ(table.Locate(&second), onCurve);

  const auto sorted = [&](auto compare) {
    list.QuickSort(compare);
    return std::vector(list.begin(), list.end());
  };
  using Records = std::vector<HyxQelLimOfParm*>;
  EXPECT_EQ(sorted(HyxQelLimOfParmSortByTag), (Records{onCurve, onSurface, onLine, onPoint}));
  // Only onCurve has a level of its own, 2, and goes last. The others tie and come out in the
  // order of their tags, which the sort before has already given the list.
  EXPECT_EQ(sorted(HyxQelLimOfParmSortByLevel), (Records{onSurface, onLine, onPoint, onCurve}));
  EXPECT_EQ(sorted(HyxQelLimOfParmSortByType), (Records{onPoint, onCurve, onLine, onSurface}));
  // This releases the four records made with new. The second record for the curve lives on the
  // stack, so it matters that the table refused it.
  table.ApplyDelete();
}

TEST_F(LimitsRecords, RefuseObjectsOfAnotherKind) {
  // The plain record takes a point, as in the test above, but not a curve, which needs the record
  // made for curves.
  EXPECT_EQ(ErrorOf([&] { HyxQelLimOfParm record(curve); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { HyxQelLimOfParm record(nullptr); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { HyxQelLimOfParm record(curve, nullptr); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { HyxQelLimOfParmCurve record(nullptr, HyxCrvLimits(), 0); }), "HyxFatalError");
  // The other curve has the same shape and knots, so only the reference of the limits can tell the
  // two apart.
  HyxCrvLimits foreign = On(Polyline.MakeCurve(creator), 1.5, 2);
  EXPECT_EQ(ErrorOf([&] { HyxQelLimOfParmCurve::ExtendToArcLimits(curve, foreign); }), "HyxFatalError");
}

TEST(LimitsRecordsDeathTest, ReportTheChangesOfTracedObjects) {
  // The settings apply to a process of their own, which also keeps the call of HyxVunGeoAtExit
  // below away from the other tests. Tags count from 1 in the new container, so the 1 in the list
  // means the first line; the other line has the tag 2 and stays untraced.
  InNewProcess({{"HyxQelDebug", "1"}, {"HyxQelLimTag", "77,1"}}, [] {
    HyxGeoFactory* const factory = HyxCreateQelContainer();
    HyxLine* const line = factory->CreateLine(HyxMathO, HyxMathPoint{9, 0, 0});
    HyxLine* const other = factory->CreateLine(HyxMathO, HyxMathPoint{0, 9, 0});
    const auto limits = [](const HyxLine* on, double low, double high) {
      return HyxCrvLimits(low, high, on->GetParamReference());
    };
    ASSERT_EQ(line->GetPersistentTag(), 1u);
    HyxQelLimOfParmCurve record(line, limits(line, 1, 2), 0);
    HyxQelLimOfParmCurve untraced(other, limits(other, 1, 2), 0);
    Capture output(HyxQelOutput::GetOut());

    untraced.ChangeLimits(line, limits(other, 1, 5), 0);
    EXPECT_EQ(output.Take(), "");
    // The first argument is named as the origin of the change, and null leaves that place blank.
    // The range 1 to 2 grows with 1.5 to 4 into 1 to 4.
    record.ChangeLimits(other, limits(line, 1.5, 4), 0);
    EXPECT_EQ(output.Take(), "\nHyxQelLimTag[ Line_1 # 1 ]  <- Line_2\n"
                             " NEW LIMITS = [   1/1.00000   ->   1/4.00000   ]   Line_1\n");
    // The range from 2 to 3 already lies within 1 to 4. The call is still reported and numbered,
    // as NO CHANGE.
    record.ChangeLimits(nullptr, limits(line, 2, 3), 0);
    EXPECT_EQ(output.Take(), "\nHyxQelLimTag[ Line_1 # 2 ]  <- \n NO CHANGE\n");

    HyxVunGeoAtExit();
    // The limits up to 9 would be a change, yet nothing is written once HyxVunGeoAtExit has run.
    record.ChangeLimits(other, limits(line, 1, 9), 0);
    EXPECT_EQ(output.Take(), "");
    HyxCloseQelContainer(factory);
  });
}

}
