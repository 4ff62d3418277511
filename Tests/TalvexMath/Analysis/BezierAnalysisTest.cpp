/*
 * Checks the analysis that looks for faults in the Bezier arcs of NURBS forms, and the subdivision
 * that measures such arcs by halving them. The fixture BezierAnalysis holds what an analysis
 * needs: a model with its factory, and the record of checks, which is handed over before Run.
 * KindsIn does one such run and lists the kinds of fault; tests that read more results make their
 * own analysis. The last tests use the record and the subdivision without an analysis.
 */
#include "HyxFrFBezierCrvAnalysis.h"
#include "HyxFrFBezierSubdivision.h"
#include "HyxMathPolynomXY.h"
#include "Talvex/Capture.h"
#include "TalvexMath/NurbsModel.h"
#include <gtest/gtest.h>

namespace {

using Kinds = std::vector<int>;
using Points = std::vector<HyxMathPoint>;

// All checks of a record run, unless it is said otherwise.
struct BezierAnalysis : testing::Test {
  // LooksAtAllForms expects faults of border forms, so that check gets a severity here.
  BezierAnalysis() { checks.SetDegenBorderForm(HyxSpecSeverity0, HyxCrvNurbsSpecDiagnostic::NoLimit); }

  // The analysis is given the address of the forms. A temporary will do as an argument, since it
  // lives until the kinds have been copied out.
  Kinds KindsIn(const HyxMathNurbsMultiForm& forms) {
    HyxFrFBezierCrvAnalysis analysis(&forms, model.factory);
    analysis.SetSpecDiag(&checks);
    EXPECT_EQ(analysis.Run(), 0);
    return KindsOf(analysis);
  }
  static Kinds KindsOf(const HyxFrFBezierCrvAnalysis& analysis) {
    Kinds kinds;
    // Diagnostics are numbered from 1.
    for (int i = 1; i <= analysis.GetNbDiagnostics(); ++i) kinds.push_back(analysis.GetDiagnostic(i));
    return kinds;
  }

  NurbsModel model;
  HyxCrvNurbsSpecDiagnostic checks;
  // Takes up what the analyses write. Only ListsTheParametersOfInnerCusps compares it.
  Capture trace{HyxQelOutput::GetOut()};
};

Points Turned(Points points) {
  for (HyxMathPoint& p : points) {
    p = {0.6 * p.x - 0.8 * p.y, 0.8 * p.x + 0.6 * p.y, p.z};
    p = {p.x, 0.28 * p.y - 0.96 * p.z, 0.96 * p.y + 0.28 * p.z};
  }
  return points;
}

// A polynomial of a high degree whose control polygon goes to and fro, while its curve doesn't.
Points Zigzag(double width) {
  // The heights make up width * (2 t - 1)^21, which just rises from -width to width. With a width
  // of 1000 the 21 legs are about 2000 long each, 42000 together, for a curve of little more than
  // 2000. With a width of 1 the polygon is about 47 long, for a curve of at least 21.
  Points points;
  for (int i = 0; i <= 21; ++i) points.emplace_back(i, i % 2 ? width : -width, 0);
  return points;
}

}

TEST_F(BezierAnalysis, TellsFaultyCurvesFromSoundOnes) {
  const HyxKnotVector line = KnotsOf(1, {0, 1, 2, 3}, {2, 1, 1, 2}), cubic = KnotsOf(3, {0, 1}, {4, 4});
  const HyxKnotVector parabola = KnotsOf(2, {0, 1}, {3, 3});
  const struct {
    const char* name;
    // Compared as a sequence, so they stand in the order of the diagnostics.
    Kinds kinds;
    // A reference may be bound to a temporary here, as in "long control polygon": in an aggregate
    // initialized with braces the temporary lives as long as the array. A constructor would end
    // that.
    const HyxKnotVector& knots;
    // The sound curve shows that the fault comes from the points that differ. In "cusp inside" the
    // faulty legs are (1, 1), (-1, 0) and (1, -1). At the middle they weigh 1/4, 1/2 and 1/4 and
    // add up to zero, so the curve stops and turns there.
    Points faulty, sound;
  } cases[] = {
      {"short arc",
       {HyxDiagArcTooShort},
       line,
       {{0, 0, 0}, {1, 0, 0}, {1, 0, 0}, {2, 1, 0}},
       {{0, 0, 0}, {1, 0, 0}, {1.1, 0, 0}, {2, 1, 0}}},
      {"null tangent",
       {HyxDiagExtNullTangent},
       cubic,
       {{0, 0, 0}, {0, 0, 0}, {1, 1, 0}, {2, 0, 0}},
       {{0, 0, 0}, {0.1, 0, 0}, {1, 1, 0}, {2, 0, 0}}},
      {"cusp inside",
       {HyxDiagCuspInsideAnArc, HyxDiagMicroCurvatureRadius},
       cubic,
       {{0, 0, 0}, {1, 1, 0}, {0, 1, 0}, {1, 0, 0}},
       {{0, 0, 0}, {0, 1, 0}, {1, 1, 0}, {1, 0, 0}}},
      {"cusp at a junction behind a short arc",
       {HyxDiagArcTooShort, HyxDiagCuspAtArcJunction},
       line,
       {{0, 0, 0}, {1, 0, 0}, {1, 0, 0}, {0, 0.1, 0}},
       {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}}},
      {"long control polygon", {HyxDiagBadParametrisation}, KnotsOf(21, {0, 1}, {22, 22}), Zigzag(1000), Zigzag(1)},
      {"far away",
       {HyxDiagControlPointsOutOfSpace},
       parabola,
       {{0, 0, 0}, {0, 0, 3e5}, {3e5, 0, 3e5}},
       {{0, 0, 0}, {0, 0, 3e4}, {3e4, 0, 3e4}}},
      {"short curve",
       {HyxDiagCurveTooShort},
       parabola,
       {{5, 5, 5}, {5, 5, 5.0001}, {5, 5, 5}},
       {{5, 5, 5}, {5, 5, 6}, {5, 6, 6}}},
      {"tiny bend",
       {HyxDiagMicroCurvatureRadius},
       parabola,
       {{0, 0, 0}, {0.004, 0.004, 0}, {0.008, 0, 0}},
       {{0, 0, 0}, {0.4, 0.4, 0}, {0.8, 0, 0}}},
  };
  for (const auto& [name, kinds, knots, faulty, sound] : cases) {
    SCOPED_TRACE(name);
    EXPECT_EQ(KindsIn(FormOf(knots, faulty)), kinds);
    // A check that depended on the directions of the axes would answer differently for the turned
    // points.
    EXPECT_EQ(KindsIn(FormOf(knots, Turned(faulty))), kinds);
    EXPECT_EQ(KindsIn(FormOf(knots, sound)), Kinds());
    EXPECT_EQ(KindsIn(FormOf(knots, Turned(sound))), Kinds());
  }
  // Other kinds may be found for such a point as well, so just this one is counted.
  const Kinds found = KindsIn(FormOf(parabola, {{0, 0, 0}, {0, NAN, 0}, {1, 0, 0}}));
  EXPECT_EQ(std::ranges::count(found, HyxDiagControlPointsOutOfSpace), 1);
  // Comes last, since the case "far away" needs the scale that the model had at first. The same
  // points at 3e5 are sound now.
  model.container->AdaptScale(1e6);   // now the model has more space
  EXPECT_EQ(KindsIn(FormOf(parabola, {{0, 0, 0}, {0, 0, 3e5}, {3e5, 0, 3e5}})), Kinds());
}

TEST_F(BezierAnalysis, TellsWhichArcsAreFaulty) {
  const HyxMathPoint p(1, 1, 0);
  // Neighbouring arcs share a point, so the arcs are (0, p, p), (p, p, p) and (p, (2, 1, 0), (3,
  // 0, 0)). The first has no tangent at its end, the second has no length and the third is sound.
  const HyxMathNurbsMultiForm form =
      FormOf(KnotsOf(2, {0, 1, 2, 3}, {3, 2, 2, 3}), {{0, 0, 0}, p, p, p, p, {2, 1, 0}, {3, 0, 0}});
  std::optional<HyxFrFBezierCrvAnalysis> original(std::in_place, &form, model.factory);
  original->SetSpecDiag(&checks);
  ASSERT_EQ(original->Run(), 0);
  HyxFrFBezierCrvAnalysis analysis = *original;   // has results of its own
  // Destroyed before the copy is read: a copy that shared the lists of the original would now read
  // freed memory.
  original.reset();

  EXPECT_EQ(KindsOf(analysis), Kinds({HyxDiagArcTooShort, HyxDiagExtNullTangent}));
  // Arcs count from 0 here, so 1 is the one in the middle.
  EXPECT_EQ(*analysis.GetINumOfDegeneratedArcsOrPatchs(), HyxRawCollint(std::data({1}), 1));
  EXPECT_EQ(*analysis.GetINumOfArcsOrPatchsWithNullTangents(), HyxRawCollint(std::data({1}), 1));
  // Without cusps there is no list at all, rather than an empty one.
  EXPECT_EQ(analysis.GetILParamInnerCusp(), nullptr);
  int *start, *end;
  // Hands out two arrays with a number for each arc. The caller owns them and has to release them
  // with free.
  analysis.GetTgtAtArcExtremities(start, end);
  EXPECT_EQ(std::vector(start, start + 3), std::vector({1, 1, 1}));
  // The 0 stands for the end of the first arc, where its last leg is null.
  EXPECT_EQ(std::vector(end, end + 3), std::vector({0, 1, 1}));
  std::free(start);
  std::free(end);
}

// A fault of one form is no fault of the surface that several of them make, except at its border.
TEST_F(BezierAnalysis, LooksAtAllForms) {
  const Points collapsed(3, {1, 1, 1}), curve = {{0, 0, 0}, {1, 1, 0}, {2, 0, 0}};
  const struct {
    const char* name;
    std::vector<Points> forms;
    Kinds kinds;
    // 0 stands for no border, 1 for the first form and 3 for both ends.
    int borders;
  } cases[] = {{"first", {collapsed, curve, curve}, {HyxDiagDegenBorderForm}, 1},
               {"middle", {curve, collapsed, curve}, {}, 0},
               {"both ends", {collapsed, curve, collapsed}, {HyxDiagDegenBorderForm}, 3}};
  for (const auto& [name, forms, kinds, borders] : cases) {
    SCOPED_TRACE(name);
    Points points;
    // A multi form holds the first points of all its forms, then all second points, and so on.
    // Nine points over the three that a form of degree 2 needs here make three forms.
    for (int i = 0; i < 3; ++i)
      for (const Points& form : forms) points.push_back(form[i]);
    const HyxMathNurbsMultiForm multiForm = FormOf(KnotsOf(2, {0, 1}, {3, 3}), points);
    HyxFrFBezierCrvAnalysis analysis(&multiForm, model.factory);
    analysis.SetSpecDiag(&checks);
    ASSERT_EQ(analysis.Run(), 0);
    EXPECT_EQ(KindsOf(analysis), kinds);
    int found;
    analysis.GetDegenBorderInfo(found);
    EXPECT_EQ(found, borders);
  }
}

TEST_F(BezierAnalysis, ListsTheParametersOfInnerCusps) {
  // On the arc from 10 to 14 the legs are (a, b), (-a, 0) and (a, -b), so the derivative is null at 12.
  const double a = 0.3, b = 0.15;
  const Points smooth = {{-3, -3, 0}, {-2, -2, 0}, {-1, -1, 0}, {0, 0, 0},  {a, b, 0},
                         {0, b, 0},   {a, 0, 0},   {1, -1, 0},  {2, -1, 0}, {3, -1, 0}};
  Points corner = smooth;
  // The last leg on the arc is (0.3, -0.15), and the next one becomes (-0.3, 0.2), almost its
  // opposite.
  corner[7] = {0, 0.2, 0};   // turns back at 14
  // The form ends with the call, so the analysis that is returned may be asked for its results but
  // not run again.
  const auto run = [&](const Points& points) {
    const HyxMathNurbsMultiForm form = FormOf(KnotsOf(3, {9, 10, 14, 15}, {4, 3, 3, 4}), points);
    HyxFrFBezierCrvAnalysis analysis(&form, model.factory);
    analysis.SetSpecDiag(&checks);
    analysis.SetAnalysisModePerDiag(HyxDiagCuspInsideAnArc, 1);
    EXPECT_EQ(analysis.Run(), 0);
    return analysis;
  };

  for (const Points& points : {smooth, Turned(smooth)}) {
    HyxFrFBezierCrvAnalysis analysis = run(points);
    // Belongs to the analysis, which therefore has to outlive it.
    const HyxRawColldouble* const cusps = analysis.GetILParamInnerCusp();
    ASSERT_TRUE(cusps);
    ASSERT_EQ(cusps->Size(), 1);
    // The list counts from 1.
    EXPECT_NEAR((*cusps)[1], 12, 1e-9);
    // The first figures are cosines between neighbouring legs: (0.3, 0.15) and (-0.3, 0) give
    // -0.09 / (0.3354 * 0.3) = -0.8944. They stand at a third and two thirds of the arc, 10 + 4/3
    // and 10 + 8/3. Turning the points changes no angle, so both rounds write the same.
    EXPECT_EQ(trace.Take(), " ps_poss = -0.894427  param_poss = 11.3333\n"
                            " ps_poss = -0.894427  param_poss = 12.6667\n"
                            " 2 inner cusp(s) possible(s)\n"
                            " ps_dtct = -1  param_dtct = 12\n"
                            " 2 inner cusps 120;150 < seg inf 0.1;0.5 < 175\n"
                            " 1 inner cusp(s) detecte(s) sur arc 1 forme 1/1\n"
                            " 1 inner cusp(s) PRESUME(S) sur arc 1 forme 1/1\n"
                            " INNER CUSP POSSIBLE != INNER CUSP DETECTE\n"
                            " Nombre total de inner cusps sur la courbe : 1\n");
  }

  // A cusp at a junction takes the others off the list. It is only reported if it was asked for.
  for (const bool isAskedFor : {true, false}) {
    // Stays off for the rest of the test, so the round that asks for the check has to come first.
    if (!isAskedFor) checks.SetCuspAtArcJunctionSpec(HyxSpecNotChecked, HyxCrvNurbsSpecDiagnostic::NoLimit);
    HyxFrFBezierCrvAnalysis analysis = run(corner);
    ASSERT_TRUE(analysis.GetILParamInnerCusp());
    // Unlike for a curve without cusps, the list is there, but empty.
    EXPECT_EQ(analysis.GetILParamInnerCusp()->Size(), 0);
    EXPECT_EQ(std::ranges::count(KindsOf(analysis), HyxDiagCuspAtArcJunction), isAskedFor);
  }
}

TEST_F(BezierAnalysis, MeasuresTheArcsOfAnyForm) {
  std::mt19937 random(7);
  // In "torn apart" the knot 1 has multiplicity 4, one more than the degree, so the curve may jump
  // there.
  const std::pair<const char*, HyxKnotVector> cases[] = {{"clamped", RandomKnots(random, 3, false)},
                                                         {"periodic", RandomKnots(random, 3, true)},
                                                         {"torn apart", KnotsOf(3, {0, 1, 3, 4}, {4, 4, 2, 4})}};
  for (const auto& [name, knots] : cases) {
    SCOPED_TRACE(name);
    const HyxMathNurbsMultiForm forms = RandomForm(random, knots, false, 2);
    HyxFrFBezierCrvAnalysis analysis(&forms, model.factory);
    double* lengths;
    // Sets the pointer even though it refuses, so that it can be freed here.
    EXPECT_EQ(analysis.GetAllArcLengthApprox(1, lengths), 1);   // too early
    std::free(lengths);
    ASSERT_EQ(analysis.Run(), 0);
    // The analysis counts forms from 0 and PointAt counts them from 1, so 1 here and 2 below are
    // the same form.
    ASSERT_EQ(analysis.GetAllArcLengthApprox(1, lengths), 0);
    for (int arc = 0; arc < knots.GetNumberOfArcs(); ++arc) {
      // Stops just short of the next knot, where a torn curve would already be evaluated on the
      // arc behind the jump.
      const double start = knots.Knots()[arc], end = std::nextafter(knots.Knots()[arc + 1], start);
      double length = 0;
      // The sum of 100 chords, which is never more than the true length but for rounding.
      for (int i = 0; i < 100; ++i)
        length += PointAt(forms, std::lerp(start, end, i / 100.), 2)
                      .DistanceTo(PointAt(forms, std::lerp(start, end, (i + 1) / 100.), 2));
      // The approximation is measured along a control polygon, which is no shorter than its curve.
      // It may be at most a tenth too long.
      EXPECT_GE(lengths[arc], length - 1e-12);
      EXPECT_LE(lengths[arc], 1.1 * length);
    }
    std::free(lengths);
  }
}

TEST_F(BezierAnalysis, AnswersThatItCannotCheck) {
  const HyxKnotVector cubic = KnotsOf(3, {0, 1}, {4, 4});
  // One arc that ends where it starts, so the distance of its ends says nothing about its length.
  const HyxMathNurbsMultiForm loop = FormOf(cubic, {{0, 0, 0}, {4, 4, 0}, {-4, 4, 0}, {0, 0, 0}});
  HyxFrFBezierCrvAnalysis measured(&loop, model.factory);
  measured.SetSpecDiag(&checks);
  EXPECT_EQ(measured.Run(), 1);   // its length was needed before, so it isn't halved again
  // Without the check that needs the length of the whole curve, the same loop can be analysed.
  checks.SetCurveTooShortSpec(HyxSpecNotChecked, 1);
  EXPECT_EQ(KindsIn(loop), Kinds());
  // Needed again, to show that a closed curve of several arcs is analysed even with this check.
  checks.SetCurveTooShortSpec(HyxSpecSeverity0, HyxCrvNurbsSpecDiagnostic::NoLimit);
  const Points eight = {{0, 0, 0}, {4, 0, 0}, {4, 4, 0}, {0, 0, 0}, {-4, 0, 0}, {-4, -4, 0}, {0, 0, 0}};
  EXPECT_EQ(KindsIn(FormOf(KnotsOf(1, {0, 1, 2, 3, 4, 5, 6}, {2, 1, 1, 1, 1, 1, 2}), eight)), Kinds());

  const HyxMathNurbsMultiForm collapsed = FormOf(cubic, Points(4));
  EXPECT_EQ(HyxFrFBezierCrvAnalysis(&collapsed, model.factory).Run(), 1);
  // One degree more than the subdivision takes. Run passes on its status instead of its own 1.
  const HyxMathNurbsMultiForm highDegree = FormOf(KnotsOf(23, {0, 1}, {24, 24}), Points(24));
  EXPECT_EQ(HyxFrFBezierCrvAnalysis(&highDegree, model.factory).Run(), HyxFrFBezierSubdivision::OutOfRange);
  // Null equations of a surface are answered with 1, while a missing factory or record raises an
  // error.
  EXPECT_EQ(HyxFrFBezierCrvAnalysis(&loop, model.factory, nullptr, nullptr, nullptr).Run(), 1);
  EXPECT_EQ(ErrorOf([&] { HyxFrFBezierCrvAnalysis(&loop, nullptr).Run(); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { HyxFrFBezierCrvAnalysis(&loop, model.factory).SetSpecDiag(nullptr); }), "HyxFatalError");
}

TEST_F(BezierAnalysis, MakesItsChecksOneByOne) {
  struct Checks : HyxFrFBezierCrvAnalysis {
    using Base = HyxFrFBezierCrvAnalysis;
    using Base::Base;
    // What each check gives for an arc of the first form.
    std::vector<int> Findings(int arc) {
      // Calls the checks one after the other, so the findings stand in the order of this list:
      // length, the two checks of tangents, cusp inside, cusp at the junction, parametrisation,
      // space and curvature.
      std::vector<int> findings;
      for (const auto check :
           {&Checks::CheckLengthDegenerated, &Checks::CheckTgtOnExtremities,
            &Checks::CheckTgtOnExtremitiesWhithGoodParam, &Checks::CuspDetectionOnBezierArc, &Checks::CuspAtArcJunction,
            &Checks::BadParametrisation, &Checks::ArcOutsidePelnoSpace, &Checks::CheckMicroCurvature}) {
        // None of the findings expected below is -2, so a check that doesn't set its result shows
        // up.
        int finding = -2;
        EXPECT_EQ((this->*check)(0, arc, finding), 0);
        findings.push_back(finding);
      }
      return findings;
    }
    using Base::CheckGlobalLength;
  };

  // An arc to and fro, one that starts without a tangent and goes back, and a slow one that leads far away.
  const HyxMathNurbsMultiForm form = FormOf(KnotsOf(3, {0, 1, 2, 1e9}, {4, 3, 3, 4}), {{0, 0, 0},
                                                                                       {1, 0, 0},
                                                                                       {-1, 0, 0},
                                                                                       {0, 0, 0},
                                                                                       {0, 0, 0},
                                                                                       {-1, 0, 0},
                                                                                       {-2, 0, 0},
                                                                                       {-1e5, 0, 0},
                                                                                       {-2e5, 0, 0},
                                                                                       {-3e5, 0, 0}});
  Checks analysis(&form, model.factory);
  // A check called by itself has to find the same whether or not Run has already stored its
  // results.
  for (const char* const time : {"before Run", "after Run"}) {
    SCOPED_TRACE(time);
    // The x values are 0, 1, -1, 0: the ends meet, and the curve turns back inside the arc.
    EXPECT_EQ(analysis.Findings(0), std::vector({-1, 0, 0, 1, 0, 0, 0, 1}));
    // The first leg is null, which both checks of tangents find. The arc before arrives along x
    // and this one leaves against it, hence the cusp at the junction.
    EXPECT_EQ(analysis.Findings(1), std::vector({0, 1, 1, 0, 1, 0, 0, 0}));
    // The arc starts with a speed of 3 * 99998 / (1e9 - 2), about 3e-4. Just the check that takes
    // the parameters into account minds that, with a 3. Points as far away as 3e5 are out of
    // space.
    EXPECT_EQ(analysis.Findings(2), std::vector({0, 0, 3, 0, 0, 0, 1, 0}));
    int isShort;
    EXPECT_EQ(analysis.CheckGlobalLength(isShort), 0);
    EXPECT_EQ(isShort, 0);
    EXPECT_EQ(analysis.Run(), 0);
  }
  // There are three arcs, 0 to 2.
  EXPECT_EQ(ErrorOf([&] { analysis.Findings(3); }), "HyxFatalError");
}

// The surface (u, 0.001 v, 0) leaves little of an arc along v.
TEST_F(BezierAnalysis, MeasuresParametersOnTheirSurface) {
  // Coefficients from the constant one upwards: x = 0 + 1 u and y = 0 + 0.001 v. For z, of degree
  // 0, just the leading 0 counts.
  const double alongU[] = {0, 1}, alongV[] = {0, 0.001};
  const HyxMathPolynomXY x(1, 0, alongU), y(0, 1, alongV), z(0, 0, alongU);
  const Points points = {{0, 0, 0}, {1, 0, 0}, {1, 0.5, 0}, {2, 0.5, 0}};
  const HyxMathNurbsMultiForm form = FormOf(KnotsOf(1, {0, 1, 2, 3}, {2, 1, 1, 2}), points);
  // Taken as points in space, the curve is sound: its second arc is 0.5 long.
  EXPECT_EQ(KindsIn(form), Kinds());
  HyxFrFBezierCrvAnalysis analysis(&form, model.factory, &x, &y, &z);
  analysis.SetSpecDiag(&checks);
  ASSERT_EQ(analysis.Run(), 0);
  EXPECT_EQ(KindsOf(analysis), Kinds({HyxDiagArcTooShort}));

  struct OnSurface : HyxFrFBezierSubdivision {
    using HyxFrFBezierSubdivision::HyxFrFBezierSubdivision, HyxFrFBezierSubdivision::SetSupportEquations;
  };
  // The second arc alone, from (1, 0) to (1, 0.5). On the surface it is 0.5 * 0.001 = 0.0005 long.
  const HyxMathSetOfPoints leg(2, &points[1]);
  OnSurface subdivision(&leg);
  subdivision.SetSupportEquations(&x, &y, &z);
  ASSERT_EQ(subdivision.Run(), 0);
  EXPECT_DOUBLE_EQ(subdivision.GetNewPolygonLength(), 0.0005);
}

TEST(BezierChecks, KeepTheirLimitsAndSeverities) {
  HyxCrvNurbsSpecDiagnostic checks;
  HyxSpecTypeError* severities;
  checks.GetSpecTypeError(severities);
  // The array belongs to the record: the count further down sees the new severities through the
  // same pointer, and nothing is freed.
  EXPECT_EQ(std::vector<int>(severities, severities + 10), std::vector<int>({1, 1, 0, 0, 1, 1, 1, 0, 0, 2}));

  using Checks = HyxCrvNurbsSpecDiagnostic;
  // Each check gets a limit of its own, 1 to 10 in the order of the list, so two that were mixed
  // up would show when they are read back.
  double number = 0;
  for (const auto set : {&Checks::SetArcTooShortSpec, &Checks::SetExtNullTangentSpec, &Checks::SetCuspInsideAnArcSpec,
                         &Checks::SetCuspAtArcJunctionSpec, &Checks::SetBadParametrisationSpec,
                         &Checks::SetControlPointsOutOfSpaceSpec, &Checks::SetControlPointsTooCloseSpec,
                         &Checks::SetCurveTooShortSpec, &Checks::SetMicroCurvatureRadius, &Checks::SetDegenBorderForm})
    (checks.*set)(HyxSpecNotChecked, ++number);
  std::vector<double> x(10);
  checks.GetLimitsValues(x[0], x[1], x[2], x[3], x[4], x[5], x[6], x[7], x[8], x[9]);
  EXPECT_EQ(x, std::vector<double>({1, 2, 3, 4, 5, 6, 7, 8, 9, 10}));
  EXPECT_EQ(std::count(severities, severities + 10, HyxSpecNotChecked), 10);
  int count;
  const HyxGeomNurbsDiagType* const kinds = checks.GetDiagnosticType(count);
  EXPECT_EQ(std::vector<int>(kinds, kinds + count), std::vector<int>({0, 1, 2, 3, 4, 5, 6, 7, 8, 9}));
}

// The parabola (2 t, 2 t - 2 t^2, 0), which is sqrt(2) + asinh(1) long.
TEST(BezierSubdivision, ComesNearerToTheCurveWithEachLevel) {
  const HyxMathPoint corners[] = {{0, 0, 0}, {1, 1, 0}, {2, 0, 0}};
  const HyxMathSetOfPoints points(3, corners);
  HyxFrFBezierSubdivision subdivision(&points);
  const double exact = std::sqrt(2) + std::asinh(1);
  // The control polygon itself is the level 0: 2.8284 against 2.2956, an error of 0.5328.
  double error = 2 * std::sqrt(2) - exact;
  for (int levels = 1; levels <= 10; ++levels) {
    subdivision.SetNbSubd(levels);
    ASSERT_EQ(subdivision.Run(), 0);
    const double newError = subdivision.GetNewPolygonLength() - exact;
    EXPECT_GT(newError, 0);
    // Halving the arcs leaves about a quarter of the error, and 0.3 gives some room. After ten
    // levels about 5e-7 is left, still well above rounding, so the polygon stays measurably too
    // long.
    EXPECT_LT(newError, 0.3 * error);
    error = newError;
  }
  // The points are the caller's, so they have to outlive the temporary copy of the subdivision
  // that made them.
  const std::unique_ptr<HyxMathSetOfPoints> polygon(HyxFrFBezierSubdivision(subdivision).GetCrltPtAfterSudb());
  // Ten levels make 1024 arcs of two legs each, and neighbours share a point.
  ASSERT_EQ(polygon->GetNumberOfPoints(), 2 * 1024 + 1);
  for (int i = 0; i <= 1024; i += 128) {
    const double t = i / 1024.;
    // Points with an even number are ends of arcs and so lie on the curve; number 2 i belongs to t
    // = i / 1024.
    EXPECT_LT(polygon->GetPoint(2 * i).DistanceTo({2 * t, 2 * t - 2 * t * t, 0}), 1e-15);
  }
  EXPECT_EQ(subdivision.GetNewPolygonLengthBetween2pts(0, 2049), subdivision.GetNewPolygonLength());
  // Just beyond the 2049 points; answered with -1 rather than an error.
  EXPECT_EQ(subdivision.GetNewPolygonLengthBetween2pts(2050, 0), -1);
}

TEST(BezierSubdivision, RefusesWhatItCannotHalve) {
  // 22 is the highest degree taken, and -1 stands for a set without points. Thirty levels of a
  // cubic would need 3 * 2^30 + 1 points, more than an int can count. Without any level the answer
  // is 1.
  const struct {
    int degree, levels, status;
  } cases[] = {{22, 1, 0}, {23, 1, -1}, {-1, 1, -1}, {3, 0, 1}, {3, 30, -1}, {3, 1000, -1}};
  for (const auto& [degree, levels, status] : cases) {
    const HyxMathSetOfPoints points(degree + 1);
    HyxFrFBezierSubdivision subdivision(&points);
    subdivision.SetNbSubd(levels);
    EXPECT_EQ(subdivision.Run(), status) << degree << " " << levels;
    // A refused run leaves no polygon, so asking for its length raises an error.
    EXPECT_EQ(ErrorOf([&] { subdivision.GetNewPolygonLength(); }), status == 0 ? "none" : "HyxFatalError");
  }
}
