/*
 * Checks the iterator that walks through the nested curves of an edge curve, on a small tree whose
 * curves are named by the letters A, B, C, N and W. A walk is read as a string, parents before
 * children: the whole tree gives WANBC, and the default leaf scan gives ABC. Position and
 * conditions are state of the iterator, so the tests vary the calls between walks, such as Set,
 * Reset, assignment and BackToDefault. NextPCurveOn runs a second walk below the curve that Next
 * gave last. The final test carries a point over to a nested edge curve.
 */
#include "HyxLinearMapX.h"
#include "TalvexQel/Client.h"

namespace {

// An edge W along the x axis: A lies on the floor, and the nested edge curve N has B on the floor too and C on the
// wall, which runs backwards.
class EdgeCurveIterator : public WithFactory {
protected:
  HyxPLine* AlongX(HyxSurface* surface, double start, double end) {
    return creator.CreatePLine(surface->CreateParam(start, 0), surface->CreateParam(end, 0), surface);
  }
  HyxSimCurve* Join(const HyxCurve* first, const HyxCurve* second, short orientation = 1) {
    const HyxLinearMapX mapping(first, first->GetLimits(), second, second->GetLimits(), 1e-3, orientation);
    const HyxMapX* mappings[] = {&mapping};
    return creator.CreateSimCurveBasic(1, mappings, 1e-3);
  }

  std::string Walk(HyxEdgeCurveIterator& curves) const {
    // A curve outside this table makes at() throw, so a stray result fails the test instead of
    // being passed over.
    const std::map<const HyxCurve*, char> names{{a, 'A'}, {b, 'B'}, {c, 'C'}, {nested, 'N'}, {edge, 'W'}};
    std::string walk;
    while (const HyxCurve* curve = curves.Next()) walk += names.at(curve);
    return walk;
  }

  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  HyxPlane* const floor = creator.CreatePlane(HyxMathOIJ);
  HyxPlane* const wall = creator.CreatePlane({HyxMathO, HyxMathI, HyxMathK});
  HyxPLine* const a = AlongX(floor, 0, 10);
  HyxPLine* const b = AlongX(floor, 0, 10);
  HyxPLine* const c = AlongX(wall, 10, 0);
  // The members are initialised in the order of their declaration: planes, lines, then the joins,
  // which read the limits of the curves they are given.
  HyxSimCurve* const nested = Join(b, c, -1);
  HyxSimCurve* const edge = Join(a, nested);
};

TEST_F(EdgeCurveIterator, GivesTheCurvesThatFulfilItsConditions) {
  using Iterator = HyxEdgeCurveIterator;
  const struct {
    const char* name;
    short isLeafScan;
    std::function<void(Iterator&)> set;
    const char* walk;
  } cases[] = {
      {"none", 1, [](Iterator&) {}, "ABC"},
      {"whole tree", 0, [](Iterator&) {}, "WANBC"},
      {"edge curves", 1, [](Iterator& iterator) { iterator.SetTargetType(HyxEdgeCurveType); }, "WN"},
      {"p-curves", 1, [](Iterator& iterator) { iterator.SetTargetType(HyxPCurveType); }, "ABC"},
      {"lines in space", 1, [](Iterator& iterator) { iterator.SetTargetType(HyxLineType); }, ""},
      {"one p-curve", 1, [](Iterator& iterator) { iterator.SetNbPCurves(1, 1); }, "ABC"},
      {"bounds that allow nothing", 1, [](Iterator& iterator) { iterator.SetNbPCurves(1, -1); }, ""},
      {"two surfaces", 0, [](Iterator& iterator) { iterator.SetNbSurfaces(2, 5); }, "WN"},
      {"a p-curve", 0, [&](Iterator& iterator) { iterator.AppendMandatoryPCurve(a); }, "WA"},
      {"a surface", 0, [&](Iterator& iterator) { iterator.AppendMandatorySurface(wall); }, "WNC"},
  };
  // A target type overrides the leaf scan, as "WN" shows for edge curves. Reset starts again under
  // the same conditions, while BackToDefault also drops these and returns to the leaf scan.
  for (const auto& [name, isLeafScan, set, walk] : cases) {
    Iterator iterator(nullptr);
    iterator.SetLeafScan(isLeafScan);
    set(iterator);
    EXPECT_EQ(Walk(iterator), "") << name;
    iterator.Set(edge);
    EXPECT_EQ(Walk(iterator), walk) << name;
    iterator.Reset();
    EXPECT_EQ(Walk(iterator), walk) << name << ", again";
    iterator.BackToDefault();
    EXPECT_EQ(Walk(iterator), "ABC") << name << ", taken back";
  }
}

TEST_F(EdgeCurveIterator, TellsHowEachCurveLies) {
  HyxEdgeCurveIterator iterator(edge);
  iterator.SetLeafScan(0);
  const struct {
    const HyxCurve* curve;
    short orientation;
    int pCurveCount, surfaceCount;
  } expected[] = {{edge, 1, 3, 2}, {a, 1, 1, 1}, {nested, 1, 2, 2}, {b, 1, 1, 1}, {c, -1, 1, 1}, {nullptr, 0, 0, 0}};
  for (const auto& [curve, orientation, pCurveCount, surfaceCount] : expected) {
    // Started at 7, so that the end of the walk has to write its zeros and cannot just leave the
    // variables alone.
    short foundOrientation = 7;
    int foundPCurves = 7, foundSurfaces = 7;
    EXPECT_EQ(iterator.Next(&foundOrientation, &foundPCurves, &foundSurfaces), curve);
    EXPECT_EQ(std::tuple(foundOrientation, foundPCurves, foundSurfaces),
              std::tuple(orientation, pCurveCount, surfaceCount));
  }

  // Orientations multiply on the way down: C runs against N and N against the outer curve, so C
  // comes out as -1 * -1 = 1.
  HyxEdgeCurveIterator ofReversed(Join(a, nested, -1));
  for (const auto& [curve, due] : {std::pair<const HyxCurve*, short>(a, 1), {b, -1}, {c, 1}, {nullptr, 0}}) {
    short orientation;
    EXPECT_EQ(ofReversed.Next(&orientation), curve);
    EXPECT_EQ(orientation, due);
  }

  // Below the curve that was given last.
  EXPECT_EQ(iterator.AppendMandatorySurface(floor), 1);
  // Surfaces are numbered from 1 in the order in which they are appended, and 0 says that the
  // surface was already there.
  EXPECT_EQ(iterator.AppendMandatorySurface(wall), 2);
  EXPECT_EQ(iterator.AppendMandatorySurface(wall), 0);
  EXPECT_TRUE(iterator.GetSurface(2) == wall && !iterator.GetSurface(0) && !iterator.GetSurface(3));
  short orientation;
  EXPECT_EQ(iterator.NextPCurveOn(1, nullptr), nullptr);
  EXPECT_EQ(iterator.Next(), edge);
  EXPECT_EQ(iterator.NextPCurveOn(1, &orientation), a);
  EXPECT_EQ(iterator.NextPCurveOn(1, &orientation), b);
  EXPECT_EQ(iterator.NextPCurveOn(1, &orientation), nullptr);
  // A is passed over, because both surfaces are mandatory by now and A lies on the floor alone.
  EXPECT_EQ(iterator.Next(), nested);
  EXPECT_EQ(iterator.NextPCurveOn(1, &orientation), b);
  iterator.LocalReset();
  EXPECT_EQ(iterator.NextPCurveOn(2, &orientation), c);
  EXPECT_EQ(orientation, -1);
  EXPECT_EQ(iterator.RemoveMandatorySurface(floor), 1);
  EXPECT_EQ(iterator.RemoveMandatorySurface(floor), 0);
  // Without the floor the wall moves up from number 2 to 1, so a number must not be kept across a
  // removal.
  EXPECT_EQ(iterator.GetSurfaceNumber(wall), 1);
}

TEST_F(EdgeCurveIterator, GivesACurveOnceWhenItIsToldTo) {
  const HyxEdgeCurve* const twice = Join(b, edge);
  for (const short isLeafScan : {1, 0}) {
    HyxEdgeCurveIterator iterator(twice);
    if (!isLeafScan) iterator.SetTargetType(HyxPCurveType);
    EXPECT_EQ(Walk(iterator), "BABC");
    iterator.Reset();
    iterator.SetRepetitions(0);
    EXPECT_EQ(Walk(iterator), "BAC");
    // A new edge curve also clears the memory of what was given; otherwise this walk would be
    // empty.
    iterator.Set(edge);
    EXPECT_EQ(Walk(iterator), "ABC");
  }
}

TEST_F(EdgeCurveIterator, CopiesGoOnBehindTheirSource) {
  HyxEdgeCurveIterator source(Join(edge, a));
  source.SetRepetitions(0);
  source.Next();
  HyxEdgeCurveIterator copy(source);
  EXPECT_EQ(Walk(source), "BC");
  // The source skips the second A, which it has given before. The copy passes over the rest of the
  // nested edge curve and gives that A, so it does not share this memory.
  EXPECT_EQ(Walk(copy), "A");

  // A selective walk over a smaller tree than before.
  HyxEdgeCurveIterator selective(edge);
  selective.SetLeafScan(0);
  for (int i = 0; i < 5; ++i) selective.Next();
  selective = HyxEdgeCurveIterator(nested);
  EXPECT_EQ(selective.NextPCurveOn(1, nullptr), nullptr);
  // After the assignment the walk counts as finished until it is reset.
  EXPECT_EQ(Walk(selective), "");
  selective.Reset();
  EXPECT_EQ(Walk(selective), "BC");
}

TEST_F(EdgeCurveIterator, ReachesCurvesOfAnyDepth) {
  const HyxCurve* outermost = edge;
  for (int level = 0; level < 20; ++level) outermost = Join(a, outermost);
  HyxEdgeCurveIterator iterator(static_cast<const HyxEdgeCurve*>(outermost));
  const std::string walk = std::string(21, 'A') + "BC";
  EXPECT_EQ(Walk(iterator), walk);
  iterator.SetTargetType(HyxPCurveType);
  EXPECT_EQ(Walk(iterator), walk);
}

TEST_F(EdgeCurveIterator, SimplifiesAPointToANestedEdgeCurve) {
  HyxPointOnEdgeCurve* const point = creator.CreatePointOnEdgeCurve(a, a->CreateParam(3), edge);
  // C runs from x = 10 to x = 0, so its parameter 7 is the same place as 3 on A.
  point->Add(c, c->CreateParam(7));
  HyxPointOnEdgeCurve* simplified = nullptr;
  HyxEdgeCurveIterator iterator(edge);
  iterator.MakeSimplifiedPoec(point, simplified, nested);
  ASSERT_TRUE(simplified);
  EXPECT_EQ(simplified->GetEdgeCurve(), nested);
  EXPECT_TRUE(simplified->IsExplicit());
  EXPECT_LT(simplified->GetMathPoint().DistanceTo({3, 0, 0}), 1e-9);
  HyxCrvParam onC;
  simplified->GetParam(c, onC);
  EXPECT_NEAR(onC.GetParam(), 7, 1e-9);

  HyxEdgeCurve* const stranger = Join(a, b);
  // The stranger is not part of the edge curve, so the pointer from the call before must be
  // overwritten with null.
  iterator.MakeSimplifiedPoec(point, simplified, stranger);
  EXPECT_EQ(simplified, nullptr);
}

}
