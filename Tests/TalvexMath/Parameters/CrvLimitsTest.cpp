/*
 * Checks how intervals of curve parameters are ordered, compared, combined and mapped. Most
 * positions sit on arcs of length ten, so 12 is held as arc 2, local 2, and mixing up local and
 * global values gives a different number. Limits on the single-arc reference hold other local
 * values for the same global ones. Several calls pass the result object as an argument too, so the
 * methods must cope with inputs that they overwrite.
 */
#include "Positions.h"
#include <functional>

TEST(CrvLimits, EmptyOnesHaveNoEndsAndContainNothing) {
  HyxCrvLimits empty = Interval(2, 7);
  HyxCrvLimits limits;
  // Emptying leaves the old high end 7 stored, as the assignment further down reveals.
  empty.SetToEmpty();
  HyxCrvParam p;
  double x;
  int arc;
  // RaisesEmpty looks for the name directly followed by "on an empty", so a message about
  // GetLowParam doesn't satisfy the GetLow row.
  for (const auto& [operation, action] : std::vector<std::pair<const char*, std::function<void()>>>{
           {"GetLow", [&] { empty.GetLow(p); }},
           {"GetHigh", [&] { empty.GetHigh(p); }},
           {"GetStartParam", [&] { empty.GetStartParam(); }},
           {"GetEndParam", [&] { empty.GetEndParam(); }},
           {"GetLowParam", [&] { empty.GetLowParam(); }},
           {"GetHighParam", [&] { empty.GetHighParam(); }},
           {"GetExtremities", [&] { empty.GetExtremities(p, p); }},
           {"GetExtremities", [&] { empty.GetExtremities(x, x); }},
           {"GetLocalExtremities", [&] { empty.GetLocalExtremities(x, x, arc, arc); }},
           {"ApplyTransformation1D", [&] { empty.ApplyTransformation1D({}, limits); }},
           {"GetEquivalentLimits", [&] { Interval(0, 1).GetEquivalentLimits(empty, empty, limits); }},
           {"GetEquivalentParam", [&] { Interval(0, 1).GetEquivalentParam(empty, p, p); }}})
    EXPECT_TRUE(RaisesEmpty(operation, "HyxCrvLimits", action));

  const HyxCrvLimits full = Interval(2, 7);
  // These queries answer false for empty limits instead of raising as the getters do, on whichever
  // side the empty ones stand.
  EXPECT_FALSE(empty.IsContaining(At(3)) || empty.IsContaining(At(3), 1) || empty.IsContaining(full) ||
               empty.IsContaining(full, 1) || empty.IsIntersecting(full));
  EXPECT_FALSE(full.IsContaining(empty) || full.IsContaining(empty, 1) || full.IsIntersecting(empty));
  EXPECT_EQ(empty, HyxCrvLimits());
  EXPECT_NE(empty, full);
  // Copy construction of empty limits resets the stored high end to 0, whereas assignment carries
  // the leftover 7 over.
  EXPECT_EQ(HyxCrvLimits(empty).GetHighLocalParam(), 0);
  limits = empty;
  EXPECT_EQ(limits.GetHighLocalParam(), 7);
  EXPECT_EQ(Printed(empty), "( empty HyxCrvLimits ) \n");
}

TEST(CrvLimits, PutTheirEndsInOrderOnlyWhereAsked) {
  // Limits built from two numbers sort them, so 12 and 7 become 7 to 12, printed as (arc,local).
  // Built from two positions, they sort only with HyxVerificationOn.
  EXPECT_EQ(Printed(Interval(12, 7)), "(HyxCrvLimits: (1,7) <= Parameter <= (2,2))");
  EXPECT_EQ(HyxCrvLimits(At(12), At(7), HyxVerificationOn), Interval(7, 12));
  EXPECT_EQ(HyxCrvLimits(At(12), At(7), HyxVerificationOff).GetLowParam(), 12);

  HyxCrvLimits fromLow, fromHigh;
  // Setting one end of empty limits puts both ends there.
  fromLow.SetLow(At(12));
  fromHigh.SetHigh(At(12));
  EXPECT_EQ(fromLow, Interval(12, 12));
  EXPECT_EQ(fromHigh, Interval(12, 12));
  // SetHigh doesn't reorder: low 12 and high 3 stay crossed. SetLow(3) on the other object leaves
  // its high end at 12, which is in order.
  fromLow.SetHigh(At(3));
  fromHigh.SetLow(At(3));
  EXPECT_EQ(fromLow, HyxCrvLimits(At(12), At(3), HyxVerificationOff));
  EXPECT_EQ(fromHigh, Interval(3, 12));
}

TEST(CrvLimits, ContainTheirEndsAndWhatIsWithinTheTolerance) {
  const HyxCrvLimits limits = Interval(12, 27);
  // The distance goes to the nearer end and is 0 inside: 33 lies 6 above 27. The intervals between
  // 20 and the value have one end inside, so the value alone decides whether they are contained.
  for (const auto& [global, distance] :
       {std::pair{3.0, 9.0}, {11.5, 0.5}, {12, 0}, {19, 0}, {21, 0}, {27, 0}, {27.5, 0.5}, {28, 1}, {33, 6}}) {
    SCOPED_TRACE(global);
    EXPECT_EQ(limits.DistanceTo(At(global)), distance);
    EXPECT_EQ(limits.IsContaining(At(global)), distance == 0);
    EXPECT_EQ(limits.IsContaining(Interval(20, global)), distance == 0);
    // On the single arc 21 is local 21, not local 1 of arc 3, so only global values can be
    // compared. A distance equal to the tolerance still counts as inside, as 11.5 and 27.5 show.
    EXPECT_EQ(limits.IsContaining(HyxCrvParam(global, &oneArc), 0.5), distance <= 0.5);
    EXPECT_EQ(limits.IsContaining(HyxCrvLimits(20, global, &oneArc), 0.5), distance <= 0.5);
  }
  // Comparisons with NaN are false, so a check that only rejects distances above the tolerance
  // would let this one in.
  EXPECT_FALSE(limits.IsContaining(HyxCrvParam(NAN, &oneArc), 0.5));
  EXPECT_EQ(Interval(12, 14).DistanceTo(At(11)), 1);
  EXPECT_EQ(Interval(12, 14).DistanceTo(At(17)), 3);
}

TEST(CrvLimits, AreUnitedIntersectedAndSubtracted) {
  const HyxCrvLimits a = Interval(5, 15);
  const HyxCrvLimits none;
  // The fields united and common are the results of b with a; before and after are what remains of
  // a below and above b.
  struct Case {
    const char* name;
    HyxCrvLimits b, united, common, before, after;
  };
  // A union also covers the gap: 1 to 2 with 5 to 15 gives 1 to 15. Limits that only touch share a
  // part without length, 15 to 15, and yet nothing is cut off a.
  for (const Case& c :
       std::vector<Case>{{"inside", Interval(8, 12), a, Interval(8, 12), Interval(5, 8), Interval(12, 15)},
                         {"around", Interval(0, 20), Interval(0, 20), a, none, none},
                         {"same", a, a, a, none, none},
                         {"overlapping", Interval(1, 7), Interval(1, 15), Interval(5, 7), none, Interval(7, 15)},
                         {"touching", Interval(15, 22), Interval(5, 22), Interval(15, 15), a, none},
                         {"below", Interval(1, 2), Interval(1, 15), none, none, a},
                         {"above", Interval(21, 22), Interval(5, 22), none, a, none}}) {
    SCOPED_TRACE(c.name);
    HyxCrvLimits united = c.b, common = c.b, before = a, after = c.b;   // each result is an argument too
    united.SetToUnion(a, united);
    common.SetToIntersection(a, common);
    BooleanSubstraction(before, after, before, after);
    EXPECT_EQ(united, c.united);
    EXPECT_EQ(common, c.common);
    EXPECT_EQ(before, c.before);
    EXPECT_EQ(after, c.after);
  }

  // 7 to 8 lies within a but on another reference, and the subtraction then empties both results.
  // They start as a, so leaving them untouched would fail.
  HyxCrvLimits before = a, after = a;
  BooleanSubstraction(a, HyxCrvLimits(7, 8, &oneArc), before, after);
  EXPECT_TRUE(before.IsEmpty() && after.IsEmpty());
}

TEST(CrvLimits, GrowAndTakeTheReferenceOfWhatIsAdded) {
  HyxCrvLimits limits;
  limits.AddInside(At(12));
  // A bare number is read on the reference taken over from the first position.
  limits.AddInside(25.0);
  limits.AddInside(At(3));
  limits.AddInside(At(8));
  EXPECT_EQ(limits, Interval(3, 25));

  HyxCrvLimits other;
  other.AddInside(limits);
  EXPECT_EQ(other.GetHighParam(), 25);
  // Adding empty limits keeps the ends but swaps in the default reference. The two still compare
  // equal, so equality doesn't look at references.
  other.AddInside(HyxCrvLimits());
  EXPECT_EQ(other, limits);
  EXPECT_EQ(other.GetReference(), &HyxGetDefaultCrvParamReference());
}

TEST(CrvLimits, StayInOrderUnderADecreasingMap) {
  HyxCrvLimits limits = Interval(1, 12);
  // The map is 30 - x: 1 goes to 29 and 12 to 18, so the ends have to change places.
  limits.ApplyTransformation1D({-1, 30}, limits);
  EXPECT_EQ(limits, Interval(18, 29));
}

TEST(CrvLimits, MapAnIntervalOrABoxInProportion) {
  const HyxCrvLimits target = Interval(8, 24);
  const HyxCrvLimits source(100, 104, &oneArc);
  HyxCrvLimits limits(101, 103, &oneArc);
  // Source length 4 onto target length 16 multiplies by 4: 101 goes to 8 + 4 = 12 and 103 to 20.
  // Position 105 goes to 28, so a position beyond the source isn't clamped to the target.
  target.GetEquivalentLimits(source, limits, limits);
  EXPECT_EQ(limits, Interval(12, 20));
  HyxCrvParam position(105, &oneArc);
  target.GetEquivalentParam(source, position, position);
  EXPECT_EQ(position, At(28));
  Interval(0, 1).GetEquivalentParam(Interval(0, 49), At(49), position);   // 49 * (1 / 49) is not 1
  EXPECT_EQ(position.GetParam(), 1);
  target.GetEquivalentLimits(source, HyxCrvLimits(), limits);
  EXPECT_TRUE(limits.IsEmpty());

  // HyxIsoU measures along v: 100 to 150 out of 200 is a half to three quarters, hence 16 to 20.
  // HyxIsoV measures along u: 1 to 4 out of 4 gives 12 to 24.
  for (const auto& [iso, expected] : {std::pair{HyxIsoU, Interval(16, 20)}, {HyxIsoV, Interval(12, 24)}}) {
    // Here limits is target and result at once, so each pass has to restore it.
    limits = target;
    limits.GetEquivalentLimits(Box(0, 4, 0, 200), Box(1, 4, 100, 150), iso, limits);
    EXPECT_EQ(limits, expected);
    target.GetEquivalentParam(Box(0, 4, 0, 200), At(1, 100), iso, position);
    EXPECT_EQ(position, expected.GetStartParam());
  }
}

TEST(CrvLimits, MapASourceWithoutLengthToTheirLowEnd) {
  const HyxCrvLimits target = Interval(8, 24);
  HyxCrvLimits fromCurve, fromBox;
  HyxCrvParam ofCurve, ofBox;
  // A source of length 0 gives no ratio to scale by, so both ends fall on the low end 8. For the
  // box it is the u range that has no length, which is the one HyxIsoV uses.
  target.GetEquivalentLimits(Interval(3, 3), Interval(3, 4), fromCurve);
  target.GetEquivalentLimits(Box(3, 3, 0, 1), Box(3, 4, 0, 1), HyxIsoV, fromBox);
  target.GetEquivalentParam(Interval(3, 3), At(3), ofCurve);
  target.GetEquivalentParam(Box(3, 3, 0, 1), At(3, 1), HyxIsoV, ofBox);
  EXPECT_EQ(fromCurve, Interval(8, 8));
  EXPECT_EQ(fromBox, Interval(8, 8));
  EXPECT_EQ(ofCurve, At(8));
  EXPECT_EQ(ofBox, At(8));

  target.GetEquivalentLimits(Interval(3, 3), Interval(3, 3), fromCurve);   // but the whole is the whole
  EXPECT_EQ(fromCurve, target);
}

TEST(CrvLimits, ContainAnImageUpToWholePeriods) {
  const HyxCrvLimits limits(0, 30, &oneArc);
  const HyxCrvLimits other = Interval(12, 14);   // on a curve with other arcs
  // The image of 12 to 14 is slope * x + offset, shifted by whole periods if that brings it
  // inside; the shift is written back to the offset. Offset 85 gives 97 to 99, and two periods of
  // 40 less give 17 to 19 with offset 5. Slope -1 gives -14 to -12, and a period more gives 26 to
  // 28. Offset 60 gives 72 to 74; neither 32 to 34 nor -8 to -6 fits, so the offset stays.
  for (const auto& [name, slope, offset, period, contained, offsetAfter] :
       std::vector<std::tuple<const char*, double, double, double, int, double>>{
           {"as it is", 1, 5, 40, 1, 5},
           {"within the tolerance", 1, 16.25, 0, 1, 16.25},
           {"outside, whatever its local parameters", 1, 30, 0, 0, 30},
           {"two periods above", 1, 85, 40, 1, 5},
           {"reversed, a period below", -1, 0, 40, 1, 40},
           {"in the gap of every period", 1, 60, 40, 0, 60}}) {
    SCOPED_TRACE(name);
    HyxMathTransformation1D map{slope, offset};
    EXPECT_EQ(limits.IsContaining(other, map, period, 0.5), contained);
    EXPECT_EQ(map.b, offsetAfter);
  }

  HyxMathTransformation1D map;
  // Without a period, empty limits just contain nothing. With one their ends are needed, and
  // reading them raises. Empty limits as the argument raise in the mapping instead.
  EXPECT_FALSE(HyxCrvLimits().IsContaining(other, map, 0, 0));
  EXPECT_TRUE(RaisesEmpty("GetExtremities", "HyxCrvLimits", [&] { HyxCrvLimits().IsContaining(other, map, 40, 0); }));
  EXPECT_TRUE(RaisesEmpty("ApplyTransformation1D", "HyxCrvLimits", [&] { limits.IsContaining({}, map, 40, 0); }));
}
