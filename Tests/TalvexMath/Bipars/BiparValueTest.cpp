/*
 * Tests HyxMathNurbsBipar as a value: how it is built, copied, assigned, added, weighted and
 * dumped, and how it refuses broken calls. Sheet makes the small grid that most tests start from,
 * and a fresh one also serves as the expected state after a call that must change nothing. ErrorOf
 * turns a thrown error into its name, or "none", and Capture collects what is printed. Several
 * tests run on both sides of a version level, where the rules change.
 */
#include "ErrorOf.h"
#include "HyxMathSetOfPoints.h"
#include "HyxQelVersionLevel.h"
#include "Talvex/Capture.h"
#include "TalvexMath/Bipars.h"
#include <gtest/gtest.h>
#include <iostream>

namespace {

// 2 x 3 points (iU, iV, 0) over [0, 1] x [2, 5].
HyxMathNurbsBipar Sheet(const std::vector<double>& weights = {}, int level = 0,
                        const HyxTolerance& tolerance = HyxGetDefaultTolerance()) {
  return BiparOf(BezierKnots(2), BezierKnots(3, 2, 5),
                 {{1, 1, 0}, {1, 2, 0}, {1, 3, 0}, {2, 1, 0}, {2, 2, 0}, {2, 3, 0}}, weights, level, tolerance);
}

std::vector<double> WeightsOf(const HyxMathNurbsBipar& bipar) {
  // IsRational is 0 or 1, so without weights the range goes from null to null + 0 and comes out
  // empty. The braces take the two pointers as a range, since pointers don't convert to double.
  return {bipar.GetWeights(),
          bipar.GetWeights() + bipar.IsRational() * bipar.GetNumberOfCPsU() * bipar.GetNumberOfCPsV()};
}

}

TEST(Bipar, HoldsItsGridWithUOuterAndKeepsIndexOffsetsBesideItsKnots) {
  HyxKnotVector u = BezierKnots(2), v = BezierKnots(3, 2, 5);
  u.SetIndexOffset(3);
  v.SetIndexOffset(4);
  HyxMathNurbsBipar bipar = BiparOf(u, v, {{}, {}, {}, {7, 8, 9}, {}, {}}, {1, 2, 3, 4, 5, 6});
  // Point (2, 1) has the index (2 - 1) * 3 + (1 - 1) = 3 in the list, and weight (1, 3) the index
  // 2.
  EXPECT_EQ(bipar.GetOneControlPoint(2, 1)->DistanceTo({7, 8, 9}), 0);
  EXPECT_EQ(bipar.GetOneWeight(1, 3), 3);
  EXPECT_EQ(std::tuple(bipar.GetDegreeU(), bipar.GetDegreeV(), bipar.GetNumberOfCPsU(), bipar.GetNumberOfCPsV()),
            std::tuple(1, 2, 2, 3));
  EXPECT_EQ(std::tuple(bipar.GetIndexOffsetU(), bipar.GetIndexOffsetV()), std::tuple(3, 4));
  EXPECT_EQ(std::tuple(bipar.GetKnotVectorU()->GetIndexOffset(), bipar.GetKnotVectorV()->GetIndexOffset()),
            std::tuple(0, 0));

  // Limits keep the order they are given in, here from high to low. A direction without limits
  // answers with its whole knot range.
  bipar.SetLimitsU(0.75, 0.25);
  EXPECT_EQ(std::tuple(bipar.IsLimitedU(), LimitsAlong(bipar, AlongU)), std::tuple(1, std::pair(0.75, 0.25)));
  EXPECT_EQ(std::tuple(bipar.IsLimitedV(), LimitsAlong(bipar, AlongV)), std::tuple(0, std::pair(2.0, 5.0)));
  EXPECT_EQ(LimitsAlong(HyxMathNurbsBipar(), AlongU), std::pair(0.0, 0.0));
}

TEST(Bipar, BrokenCallsAreFatalAndChangeNothing) {
  HyxMathNurbsBipar bipar = Sheet({1, 2, 3, 4, 5, 6}), empty;
  const HyxKnotVector u = BezierKnots(2), v = BezierKnots(3);
  const HyxMathSetOfPoints six(6), five(5);
  const HyxMathPoint point;
  const HyxMathNurbsMultiForm columns(&bipar, AlongV, HyxGetDefaultTolerance()), noForms;
  const auto make = [&](const HyxMathSetOfPoints* points, int nU, int nV) {
    HyxMathNurbsBipar(nullptr, points, 0, &u, &v, nU, nV, nullptr, HyxGetDefaultTolerance());
  };
  // A grid of 3 by 2 also needs six points, so only a comparison with the counts of the knots, 2
  // and 3, can refuse it.
  const std::vector<std::pair<const char*, std::function<void()>>> cases = {
      {"no points", [&] { make(nullptr, 2, 3); }},
      {"too few points", [&] { make(&five, 2, 3); }},
      {"counts of other knots", [&] { make(&six, 3, 2); }},
      {"point beyond V", [&] { bipar.SetOneControlPoint(1, 4, &point); }},
      {"null point", [&] { bipar.SetOneControlPoint(1, 1, nullptr); }},
      {"weight before U", [&] { bipar.SetOneWeight(0, 1, 2); }},
      {"third direction", [&] { bipar.Invert(3); }},
      {"forms of the other direction", [&] { bipar.SetGlobal(&columns, AlongU); }},
      {"no forms", [&] { empty.SetGlobal(&noForms, AlongU); }},
      {"degree of nothing", [&] { empty.GetDegreeV(); }},
      {"weights of nothing", [&] { empty.SetWeights(nullptr); }},
      {"knot in nothing", [&] { empty.KnotInsertionU(0.5, 1); }},
  };
  for (const auto& [name, call] : cases) {
    SCOPED_TRACE(name);
    EXPECT_EQ(ErrorOf(call), "HyxFatalError");
    // The cases share one bipar, so comparing it after each of them names the call that changed
    // it.
    EXPECT_TRUE(IsIdentical(bipar, Sheet({1, 2, 3, 4, 5, 6})));
  }
}

TEST(Bipar, CopiesAreWholeAndIndependent) {
  const HyxTolerance* const small = GetIsolatedScaledHyxTolerance(HyxQelScaleSmall);
  HyxMathNurbsBipar source = Sheet({1, 2, 3, 4, 5, 6}, 0, *small);
  // The target starts with another grid, no weights and limits along U, so an assignment that left
  // some of the old state behind would show.
  HyxMathNurbsBipar assigned = RandomBipar(BezierKnots(4), BezierKnots(4), false);
  source.SetLimitsV(3, 4);
  source.SetIndexOffsetU(2);
  assigned.SetLimitsU(0.25, 0.5);
  HyxMathNurbsBipar copy(source);
  assigned = source;
  for (HyxMathNurbsBipar* bipar : {&copy, &assigned}) {
    EXPECT_TRUE(IsIdentical(*bipar, source));
    const HyxTolerance* tolerance = nullptr;
    bipar->GetTolerance(tolerance);
    // The same object comes back, so the tolerance is shared rather than copied and has to outlive
    // the bipars.
    EXPECT_EQ(tolerance, small);
    bipar->SetOneWeight(1, 1, 9);
    EXPECT_EQ(source.GetOneWeight(1, 1), 1);
  }
  assigned = HyxMathNurbsBipar();
  EXPECT_FALSE(assigned.GetKnotVectorU() || assigned.GetControlPoints() || assigned.IsRational());
}

TEST(Bipar, AssignmentTakesAnOldConfigurationOnlyWhenItIsAlreadyItsOwn) {
  constexpr int level = HyxQelVersionLevel_Sweep_DeploySoftwareConfigurationV7;
  const HyxMathNurbsBipar old = Sheet({}, level - 1), recent = Sheet({}, level);
  HyxMathNurbsBipar target(old);
  target = old;
  EXPECT_EQ(target.GetSoftwareConfiguration(), old.GetSoftwareConfiguration());
  target = recent;
  EXPECT_EQ(target.GetSoftwareConfiguration(), recent.GetSoftwareConfiguration());
  // The older configuration is not the one target now holds, so it isn't taken and none is left.
  // The first assignment kept it, because the copy constructor had already given it to target.
  target = old;
  EXPECT_EQ(target.GetSoftwareConfiguration(), nullptr);
}

TEST(Bipar, ItsKnotsTakeItsToleranceUnderNewerRules) {
  const HyxTolerance& large = *GetIsolatedScaledHyxTolerance(HyxQelScaleLarge);
  const auto shrink = [&](int level) {
    return ErrorOf([&] { Sheet({}, level, large).ChangeParametricSpaceU(1e-9, 0); });
  };
  EXPECT_EQ(shrink(HyxQelVersionLevel_HyxNurbs_MinorChanges - 1), "none");
  EXPECT_EQ(shrink(HyxQelVersionLevel_HyxNurbs_MinorChanges), "HyxTalvexInputError");
}

TEST(Bipar, IsDestroyedQuietlyThoughItsToleranceIsInError) {
  // The bipar refers to this object, so the change of the model size below reaches it. Declared
  // first, it also outlives the bipar.
  HyxTolerance tolerance;
  auto bipar = std::make_unique<HyxMathNurbsBipar>(Sheet({}, GetNuvQelLevel(), tolerance));
  tolerance.SetModelSize(-1);
  EXPECT_NE(ErrorOf([&] { bipar->InvertU(); }), "none");
  // An exception that left the destructor would by default end the whole test program.
  EXPECT_EQ(ErrorOf([&] { bipar.reset(); }), "none");
}

TEST(Bipar, ArithmeticWorksInPlaceWhateverTheKnotValues) {
  HyxMathNurbsBipar bipar = Sheet(), other = Sheet();
  other.ChangeParametricSpaceU(2, 1);
  // The operators change bipar itself and return it, so the chain leaves 2P + P + (0, 0, 1) in it:
  // point (2, 3, 0) moves to (6, 9, 1).
  EXPECT_EQ(&(bipar * 2 + other + HyxMathVector(0, 0, 1)), &bipar);
  EXPECT_LT(
      DistanceBetween(bipar, [](double u, double v) { return PointAt(Sheet(), u, v) * 3 + HyxMathVector(0, 0, 1); }),
      1e-14);
}

TEST(Bipar, SumsWithWeightsOrOfUnlikeGridsAreToldAndFatal) {
  HyxMathNurbsBipar plain = Sheet(), rational = Sheet({1, 1, 1, 1, 1, 1}), refined = Sheet();
  refined.KnotInsertionV(3, 1);
  // Multiplicities 2, 1, 2 at degree 1 give three points along V, so this grid is as large as the
  // sheet's, and only the V degree and knots differ.
  const HyxMathNurbsBipar lowerDegree = RandomBipar(BezierKnots(2), KnotsOf(1, {0, 1, 2}, {2, 1, 2}), false);
  Capture trace(HyxQelOutput::GetOut());
  for (const std::function<void()>& sum : std::vector<std::function<void()>>{
           [&] { rational + HyxMathVector(); }, [&] { rational + plain; }, [&] { plain + rational; },
           [&] { plain + refined; }, [&] { plain + lowerDegree; }}) {
    EXPECT_EQ(ErrorOf(sum), "HyxFatalError");
    EXPECT_EQ(trace.Take(), " ERROR : HyxMathNurbsBipar addition cannot be computed\n");
  }
}

TEST(BiparWeights, AreConstantByTheirStepsAndTheirMean) {
  // The tolerance is 0.1. The weights 1, 1.15, 1.05 have the mean 1.067 and the farthest lies
  // 0.083 from it, so they pass despite a step of 0.15. In 1, 1.15, 1.3 the steps are no larger,
  // but the ends lie 0.15 from the mean.
  const std::vector<std::tuple<const char*, std::vector<double>, int>> cases = {
      {"one", {3}, 1},
      {"near their mean", {1, 1.15, 1.05}, 1},
      {"small steps, far from the mean", {1, 1.15, 1.3}, 0},
      {"a large step", {1, 1.21}, 0},
      {"no number", {1, NAN}, 0},
  };
  for (const auto& [name, weights, isConstant] : cases) {
    SCOPED_TRACE(name);
    int found = -1;
    EXPECT_EQ(
        HyxMathNurbsBipar::AnalyseOneSetOfWeights(weights.data(), static_cast<int>(weights.size()), 1, found, 0.1), 0);
    EXPECT_EQ(found, isConstant);
  }
  // 4999 steps of 9e-5 climb to about 1.45, so the ends lie 0.22 from the mean, more than the 0.1
  // allowed.
  std::vector<double> drift = {1};
  while (drift.size() < 5000) drift.push_back(drift.back() + 9e-5);
  int found = -1;
  HyxMathNurbsBipar::AnalyseOneSetOfWeights(drift.data(), 5000, 1, found, 0.1);
  EXPECT_EQ(found, 1) << "tiny steps pass however far they lead";
  found = -1;
  EXPECT_EQ(HyxMathNurbsBipar::AnalyseOneSetOfWeights(nullptr, 0, 1, found, 0.1), 1);
  EXPECT_EQ(found, 1);
}

TEST(BiparWeights, TheDiagnosisTellsWhatTheyVaryWith) {
  const std::pair<std::vector<double>, int> cases[] = {
      {{}, 0},                   // no weights
      {{2, 2, 2, 2, 2, 2}, 1},   // all equal
      {{1, 2, 3, 1, 2, 3}, 2},   // they vary with V
      {{1, 1, 1, 2, 2, 2}, 3},   // they vary with U
      {{1, 1, 1, 2, 2, 3}, 4},   // they vary with both
  };
  for (const auto& [weights, diagnosis] : cases) {
    int found = -1;
    EXPECT_EQ(Sheet(weights).CheckRationality(found, 1e-6), 0);
    EXPECT_EQ(found, diagnosis);
  }
  const double column[] = {1, 2};
  int found = -1;
  // A count of 0 gives status 1 and leaves found as it was, unlike the analysis of one set, which
  // then reports constant weights.
  EXPECT_EQ(HyxMathNurbsBipar::CheckRationality(column, 0, 2, found, 1e-6), 1);
  EXPECT_EQ(found, -1);
  // A single column of unequal weights is told as 4, not 3, though it has only U to vary with.
  EXPECT_EQ(HyxMathNurbsBipar::CheckRationality(column, 2, 1, found, 1e-6), 0);
  EXPECT_EQ(found, 4);
}

TEST(BiparWeights, AreRemovedWhenEqualOrUnchecked) {
  constexpr int level = HyxQelVersionLevel_Sweep_XScaleEra52;
  // After the last weight come the level, whether to check, and the result, 1 when the weights
  // stay. 1 + 2e-16 is stored as the next double after 1, so the relative epsilon still takes it
  // as equal.
  const std::vector<std::tuple<const char*, double, int, int, int>> cases = {
      {"unequal, unchecked", 2, level, 0, 0},
      {"unequal", 2, level, 1, 1},
      {"equal but for rounding", 1 + 2e-16, level, 1, 0},
      {"beyond the relative epsilon", 1 + 1e-11, level, 1, 1},
      {"within the absolute one, which older rules take", 1 + 1e-11, level - 1, 1, 0},
  };
  for (const auto& [name, last, atLevel, check, stay] : cases) {
    SCOPED_TRACE(name);
    HyxMathNurbsBipar bipar = Sheet({1, 1, 1, 1, 1, last}, atLevel);
    EXPECT_EQ(bipar.RemoveWeights(check), stay);
    EXPECT_EQ(bipar.IsRational(), stay);
    // Dropping a weight, even the unequal 2, leaves the coordinates of its point alone.
    EXPECT_EQ(bipar.GetOneControlPoint(2, 3)->DistanceTo({2, 3, 0}), 0);
  }
}

TEST(BiparWeights, AreSetOneByOneOnlyOnceItIsRational) {
  HyxMathNurbsBipar bipar = Sheet();
  // Without weights the call is ignored, and a weight reads as 0.
  bipar.SetOneWeight(1, 2, 5);
  EXPECT_EQ(std::tuple(bipar.IsRational(), bipar.GetOneWeight(1, 2), bipar.GetWeights()), std::tuple(0, 0.0, nullptr));
  // A null array makes a plain bipar rational with weights of 1, so the 5 set next takes hold.
  bipar.SetWeights(nullptr);
  bipar.SetOneWeight(1, 2, 5);
  // Once the bipar is rational, this call and a null array keep its weights. The last of the three
  // passes it its own array, which must not be released before it is read.
  bipar.BecomesRational();
  bipar.SetWeights(nullptr);
  bipar.SetWeights(bipar.GetWeights());
  EXPECT_EQ(WeightsOf(bipar), std::vector<double>({1, 5, 1, 1, 1, 1}));
  const std::vector<double> others = {6, 5, 4, 3, 2, 1};
  bipar.SetWeights(others.data());
  EXPECT_EQ(WeightsOf(bipar), others);
}

TEST(Bipar, DumpDividesLengthsAndKnotsByTheScaleButNotWeights) {
  // The large scale divides by 100: the knot 350 prints as 3.5 and 100 / 3 as 0.33333333, while
  // the weights 1 to 4 print as they are.
  const HyxMathNurbsBipar bipar = BiparOf(BezierKnots(2, 0, 200), BezierKnots(2, 100, 350),
                                          {{100, 0, 0}, {0, 200, 0}, {0, 0, 300}, {100.0 / 3, 0, 0}}, {1, 2, 3, 4}, 0,
                                          *GetIsolatedScaledHyxTolerance(HyxQelScaleLarge));
  std::ostringstream text, expected;
  HyxQelOutput out(&text);
  bipar.Dump(out);
  expected << "-------------------------------------------------------\n";
  expected << "DUMP HyxMathNurbsBipar:  " << &bipar << "\n";
  expected << "===>Rationnelle                 \n"
              "===>Nombre de poles U :  2\n"
              "===>Nombre de poles V :  2\n"
              "===>Degre en U :  1\n"
              "===>Degre en V :  1\n"
              "===> Poles et Poids :  \n"
              " !!!!  Unscaled dump (x,y,z et Knot) for XScale traces comparison !!!!\n"
              "------->iu :1\n"
              "iv :1+++> x,y,z,w =  1|0|0|1\n"
              "iv :2+++> x,y,z,w =  0|2|0|2\n"
              "------->iu :2\n"
              "iv :1+++> x,y,z,w =  0|0|3|3\n"
              "iv :2+++> x,y,z,w =  0.33333333|0|0|4\n"
              "===> Vecteur nodal U:  \n"
              "****>NbOfKnots U: 2\n"
              "----->Knot : 1=0\n"
              "      Mult : 2\n"
              "----->Knot : 2=2\n"
              "      Mult : 2\n"
              "===> Vecteur nodal V:  \n"
              "****>NbOfKnots V: 2\n"
              "----->Knot : 1=1\n"
              "      Mult : 2\n"
              "----->Knot : 2=3.5\n"
              "      Mult : 2\n";
  EXPECT_EQ(text.str(), expected.str());
}

TEST(Bipar, DumpsOnTheStandardTraceEvenWhenEmpty) {
  Capture trace(HyxQelOutput::GetOut());
  // Dump leaves std::cout in fixed notation, so the flags are saved here and put back for the
  // tests that follow.
  const auto flags = std::cout.flags();
  Sheet().Dump();
  EXPECT_TRUE(std::cout.flags() & std::ios::fixed);
  // Without weights the dump prints a weight of 1, though GetOneWeight returns 0.
  EXPECT_NE(trace.Take().find("iv :3+++> x,y,z,w =  2|3|0|1\n"), std::string::npos);
  HyxMathNurbsBipar().Dump();
  EXPECT_TRUE(trace.Take().ends_with("****>NbOfKnots V: 0\n"));
  std::cout.flags(flags);
}
