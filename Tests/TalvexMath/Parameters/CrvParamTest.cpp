/*
 * Checks single curve positions, held as an arc number and a parameter local to that arc, with a
 * reference that converts them to and from a global parameter. Arithmetic goes through the global
 * value and lands on the arc where the result belongs, while comparison works on the held pair.
 * Two positions at the same global parameter can therefore differ.
 */
#include "HyxListOfHyxCrvParams.h"
#include "HyxQelOutput.h"
#include "Positions.h"

TEST(CrvParam, WithoutCurveIsAPlaceholder) {
  HyxCrvParam unset;
  EXPECT_EQ(Printed(unset), "(1,0)");
  EXPECT_EQ(unset.GetReference(), &HyxGetDefaultCrvParamReference());
  EXPECT_EQ(unset, HyxCrvParam());
  EXPECT_TRUE(RaisesUnset([&] { unset.GetParam(); }));
  EXPECT_TRUE(RaisesUnset([&] { unset += 1; }));
  // A null reference fails with HyxFatalError, not with the parameter error that the default
  // reference raises.
  EXPECT_EQ(ErrorOf([] { HyxCrvParam({1, 1}, nullptr).GetParam(); }), "HyxFatalError");
}

TEST(CrvParam, StaysAsItWasWhenAConversionIsRefused) {
  HyxCrvParam position = At(12);
  // Each refusal has to come before the position is written to, so that 12 is still there at the
  // end.
  EXPECT_TRUE(RaisesUnset([&] { position.SetParam(5, &HyxGetDefaultCrvParamReference()); }));
  EXPECT_TRUE(RaisesUnset([&] { position.SetParam(0.5, HyxCrvParam(), At(25)); }));
  EXPECT_TRUE(RaisesEmpty("GetLocalExtremities", "HyxCrvLimits", [&] { position.SetParam(0.5, HyxCrvLimits()); }));
  EXPECT_EQ(position.GetParam(), 12);
}

TEST(CrvParam, MovesAcrossArcs) {
  HyxCrvParam position = At(12);
  EXPECT_EQ(Printed(position), "(2,2)");
  // 12 + 19 = 31 is arc 4, local 1. The map below gives 2 * 31 - 7 = 55, which is arc 6, local 5.
  position += 19;
  EXPECT_EQ(Printed(position), "(4,1)");
  EXPECT_EQ(position - At(6), 25);
  EXPECT_EQ(Printed(position * HyxMathTransformation1D{2, -7}), "(6,5)");
  EXPECT_EQ(HyxCrvParam(3, 0.5, position).GetParam(), 20.5);

  // HyxParamData takes the local parameter first and the arc second, the reverse of the printed
  // order.
  HyxCrvParam plain({3, 7}, &oneArc);   // this reference ignores the arc number
  EXPECT_EQ(plain - HyxCrvParam(1, plain), 2);
  // The sum 3 + 20.5 is converted anew, which replaces arc 7 by arc 1.
  plain += 20.5;
  EXPECT_EQ(Printed(plain), "(1,23.5)");
}

TEST(CrvParam, IsEqualWithinEpsilonOnTheSameArcAndOrderedByArcFirst) {
  EXPECT_EQ(At(3), At(3 + HyxFunctionEpsilon() / 2));
  // Ordering has no tolerance, so these two are equal and yet one is less than the other.
  EXPECT_LT(At(3), At(3 + HyxFunctionEpsilon() / 2));
  EXPECT_NE(At(3), At(3 + HyxFunctionEpsilon() * 2));
  // Local 10 of arc 1 and local 0 of arc 2 are both global 10, but equality needs the same arc.
  EXPECT_NE(HyxCrvParam({10, 1}, &arcs), At(10));

  // Local -5 is below 0, but arc 3 comes after arc 2. Comparing converts nothing, so null
  // references are enough.
  const HyxCrvParam a({0, 2}, nullptr), b({-5, 3}, nullptr);
  EXPECT_TRUE(a < b && a <= b && b > a && b >= a && a <= a && a >= a);
  EXPECT_FALSE(b < a || b <= a || a > b || a >= b || a < a || a > a);
}

TEST(CrvParam, LiesAtARatioOfTwoPositionsOrOfLimits) {
  const HyxCrvParam endOfFirstArc({10, 1}, &arcs);
  // Ratios 0 and 1 return the end untouched, (1,10) rather than (2,0). Ratio 2.5 between 12 and 16
  // is 22: two positions on one arc stay on it as (2,12), while limits give (3,2).
  for (const auto& [name, ratio, a, b, ofPositions, ofLimits] :
       std::vector<std::tuple<const char*, double, HyxCrvParam, HyxCrvParam, const char*, const char*>>{
           {"start, as it is held", 0, endOfFirstArc, At(18), "(1,10)", "(1,10)"},
           {"end, as it is held", 1, At(2), endOfFirstArc, "(1,10)", "(1,10)"},
           {"within an arc", 0.25, At(12), At(16), "(2,3)", "(2,3)"},
           {"across arcs", 0.75, At(2), At(18), "(2,4)", "(2,4)"},
           {"beyond: only limits leave the arc", 2.5, At(12), At(16), "(2,12)", "(3,2)"}}) {
    SCOPED_TRACE(name);
    EXPECT_EQ(Printed(HyxCrvParam(ratio, a, b)), ofPositions);
    EXPECT_EQ(Printed(HyxCrvParam(ratio, HyxCrvLimits(a, b, HyxVerificationOff))), ofLimits);
  }

  HyxCrvParam other(4, &oneArc);
  // At ratio 1 the second position comes back with its own reference. Halfway, the first one's
  // reference counts: 2 + 0.5 * (4 - 2) = 3 on arcs, even though the result is also an argument.
  EXPECT_EQ(HyxCrvParam(1, At(2), other).GetReference(), &oneArc);
  other.SetParam(0.5, At(2), other);
  EXPECT_EQ(other.GetReference(), &arcs);
  EXPECT_EQ(other.GetParam(), 3);
}

TEST(CrvParam, ConvertsInArrays) {
  // 25 is local 5 of arc 3 on arcs of ten, but local 25 on the single arc; both have to convert
  // back to 25.
  for (const auto& [reference, last] :
       {std::pair<const HyxCrvParamReference*, HyxParamData>{&arcs, {5, 3}}, {&oneArc, {25, 1}}}) {
    const std::vector<double> globals{1, 25};
    std::vector<double> back(2);
    HyxParamData locals[2];
    reference->ConvertGlobalToLocal(globals.data(), 2, locals);
    reference->ConvertLocalToGlobal(locals, 2, back.data());
    EXPECT_EQ(locals[1], last);
    EXPECT_EQ(back, globals);
  }
}

TEST(CrvParam, StandsInListsAndTraces) {
  HyxCrvParam first = At(12), second = At(3);
  HyxListPtrHyxCrvParam list;
  list.Append(&first);
  list.Append(&second);
  std::ostringstream text;
  HyxQelOutput output(&text);
  output << *list[1] << *list[2];
  EXPECT_EQ(text.str(), "(2,2)(1,3)");
}
