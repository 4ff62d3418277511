/*
 * Checks the change of a multi-form to other knots, which gives the same curve when the new knots
 * can hold it and otherwise a close one. Tests mostly start from a random form, pass it through
 * Projected, which works on a copy, and compare curves with DistanceBetween or polygons with
 * PolygonDistance. Richer makes vectors that hold the old curve, so a step to them and back loses
 * nothing but rounding. Product tells whether the error of a projection is orthogonal to the
 * changes that were still free.
 */
#include "ErrorOf.h"
#include "HyxBasisMatrices.h"
#include "Talvex/Capture.h"
#include "TalvexMath/Forms.h"
#include <gtest/gtest.h>

namespace {

// Makes the change of knots callable from the tests.
struct Projectable : HyxMathNurbsMultiForm {
  explicit Projectable(const HyxMathNurbsMultiForm& form) : HyxMathNurbsMultiForm(form) {}
  using HyxMathNurbsMultiForm::ChangeKnotValuesAndMultiplicities;
  using HyxMathNurbsMultiForm::operator=;
};

// Returns the result as a plain form and leaves the argument alone. The method takes sameKnots
// before the two continuities, unlike this helper.
HyxMathNurbsMultiForm Projected(const HyxMathNurbsMultiForm& form, const HyxKnotVector& knots, int left = 0,
                                int right = 0, int sameKnots = 0) {
  Projectable result(form);
  result.ChangeKnotValuesAndMultiplicities(&knots, sameKnots, left, right);
  return result;
}

// Holds every curve of the vector: a higher degree, and one more knot in each arc, with multiplicities up to the
// highest.
HyxKnotVector Richer(const HyxKnotVector& vector, int raise, double ratio = 0.4, int highest = 100) {
  std::vector<double> knots;
  std::vector<int> multiplicities;
  for (int i = 0; i < vector.GetNumberOfKnots(); ++i) {
    if (i > 0) {
      knots.push_back(std::lerp(vector.Knots()[i - 1], vector.Knots()[i], ratio));
      // The multiplicity runs from 1 to the smaller of highest and degree + 1. For a cubic on the
      // knots 0 and 1, the new knot 0.4 gets 1 + 1 % 4 = 2; with highest 1 the added knots are
      // simple.
      multiplicities.push_back(1 + i % std::min(highest, vector.GetDegree() + 1));
    }
    knots.push_back(vector.Knots()[i]);
    // Degree and multiplicity rise together, so an old knot keeps its continuity, which is their
    // difference.
    multiplicities.push_back(vector.Multiplicities()[i] + raise);
  }
  return KnotsOf(vector.GetDegree() + raise, knots, multiplicities, vector.IsPeriodic());
}

// Compares points by position and ignores the weights; b needs at least as many points as a.
double PolygonDistance(const HyxMathNurbsMultiForm& a, const HyxMathNurbsMultiForm& b) {
  double largest = 0;
  for (int i = 0; i < a.GetNumberOfCPs(); ++i)
    largest = std::max(largest, a.GetControlPoints()[i].DistanceTo(b.GetControlPoints()[i]));
  return largest;
}

// The integral of the scalar product of a derivative of two polygons on the same knots.
double Product(const HyxKnotVector& knots, int order, const HyxMathPoint* a, const std::vector<HyxMathVector>& b) {
  const int count = knots.GetNumberOfControlPoints();
  HyxMathNxNFullSymMatrix gram(count);
  // Only the matrix of the order asked for is filled. Its entries are integrals of the products of
  // two basis functions' derivatives, so weighting the products of points with them gives the
  // integral over the curves.
  L2NormForCrv(&knots, order == 0 ? &gram : nullptr, order == 1 ? &gram : nullptr, order == 2 ? &gram : nullptr,
               nullptr);
  double sum = 0;
  for (int i = 0; i < count; ++i)
    for (int j = 0; j < count; ++j) sum += gram.GetCoef(i, j) * ((a[i] - HyxMathO) * b[j]);
  return sum;
}

HyxKnotVector Smooth(int degree, bool isPeriodic = false) {
  const int atEnds = isPeriodic ? 1 : degree + 1;
  return KnotsOf(degree, {0.5, 1, 2.5, 3, 4.25}, {atEnds, 1, 1, 1, atEnds}, isPeriodic);
}

}

TEST(Projection, GivesBackACurveThatTheNewKnotsCanHold) {
  ForEachRandomForm([](HyxMathNurbsMultiForm& form, std::mt19937& random) {
    const HyxKnotVector& knots = *form.GetKnotVector();
    const int left = random() % 3, right = random() % 3;
    SCOPED_TRACE(testing::Message() << "continuities " << left << ", " << right);
    EXPECT_LT(PolygonDistance(form, Projected(form, knots, left, right, 1)), 1e-14);
    const HyxKnotVector richer = Richer(knots, random() % 3);
    const HyxMathNurbsMultiForm refined = Projected(form, richer, left, right);
    EXPECT_EQ(refined.GetNumberOfCPsByForm(), richer.GetNumberOfControlPoints());
    EXPECT_LT(DistanceBetween(refined, form), 1e-14);
    EXPECT_LT(DistanceBetween(form, Projected(refined, knots, left, right)), 1e-13);
  });
}

TEST(Projection, StaysExactOnHardKnots) {
  std::mt19937 random(2);
  const std::vector<std::pair<const char*, HyxKnotVector>> cases = {
      {"degree 16", Smooth(16)},
      {"degree 25", Smooth(25)},
      {"degree 18, periodic", Smooth(18, true)},
      {"corners", KnotsOf(4, {0, 1, 2, 3, 4, 5}, {5, 4, 4, 4, 4, 5})},
      {"breaks", KnotsOf(3, {0, 1, 2, 3}, {4, 4, 4, 4})},
      {"break at the seam", KnotsOf(3, {0, 1, 2}, {4, 1, 4}, true)},
      {"period shorter than the degree", KnotsOf(5, {0, 1, 3}, {1, 1, 1}, true)},
      {"far from 0", KnotsOf(5, {1e5, 1e5 + 1, 1e5 + 3}, {6, 1, 6})},
  };
  for (const auto& [name, knots] : cases) {
    for (const bool isRational : {false, true}) {
      // A cut at 1e-8 puts the new knot hard against the one before it. At 1e5 that is still some
      // 690 steps of a double away, so the knots stay distinct.
      for (const double ratio : {0.4, 1e-8}) {
        SCOPED_TRACE(testing::Message() << name << ", rational " << isRational << ", cut at " << ratio);
        const HyxMathNurbsMultiForm form = RandomForm(random, knots, isRational);
        const HyxKnotVector richer = Richer(knots, 1, ratio);
        const HyxMathNurbsMultiForm refined = Projected(form, richer, 1, 1);
        EXPECT_EQ(refined.GetNumberOfCPs(), richer.GetNumberOfControlPoints());
        EXPECT_LT(DistanceBetween(refined, form), 1e-14);
        // The rounding of points so close together is a bend that the way back would follow.
        if (ratio < 0.1) continue;
        const HyxMathNurbsMultiForm back = Projected(refined, knots, !knots.IsPeriodic(), !knots.IsPeriodic());
        EXPECT_EQ(back.GetNumberOfCPs(), form.GetNumberOfCPs());
        EXPECT_LT(DistanceBetween(form, back), 1e-13);
      }
    }
  }
}

// On the old knots, which can hold the result, a kept derivative is a kept control point. The error is least when it is
// orthogonal to every change of the free control points.
TEST(Projection, KeepsTheEndsAndMakesTheErrorLeast) {
  // keptLeft and keptRight are the index, counted from their end, of the last control point that
  // must stay; -1 means none. They can differ from the orders asked for: 3 and -1 on a cubic both
  // come down to 0, the end point alone. norm is the order of derivative whose error has to be
  // least.
  struct Case {
    const char* name;
    int degree, left, right, keptLeft, keptRight, norm;
    bool isPeriodic = false;
  };
  std::mt19937 random(3);
  const std::vector<Case> cases = {
      {"end points", 3, 0, 0, 0, 0, 1},
      {"tangents", 3, 1, 1, 1, 1, 2},
      {"curvatures", 5, 2, 2, 2, 2, 2},
      {"one curvature", 4, 0, 2, 0, 2, 1},
      {"no such orders", 3, 3, -1, 0, 0, 1},
      {"quadratic", 2, 2, 1, 2, 1, 1},
      {"a polyline has no curvature", 1, 2, 0, 1, 0, 0},
      {"degree 16", 16, 0, 2, 1, 1, 2},
      {"periodic", 3, 1, 1, -1, -1, 0, true},
      {"periodic, degree 16", 16, 0, 0, -1, -1, 0, true},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.name);
    // The form has a higher degree and one more simple knot in each arc, so the projection has a
    // real error.
    const HyxKnotVector knots = Smooth(c.degree, c.isPeriodic), old = Richer(knots, 1, 0.4, 1);
    const HyxMathNurbsMultiForm form = RandomForm(random, old, false);
    // Going back to the old knots loses nothing and allows a point by point difference on the same
    // polygon.
    const HyxMathNurbsMultiForm result = Projected(Projected(form, knots, c.left, c.right), old);
    std::vector<HyxMathVector> error;
    for (int i = 0; i < form.GetNumberOfCPs(); ++i)
      error.push_back(result.GetControlPoints()[i] - form.GetControlPoints()[i]);
    // The factor i demands equality of the end point and allows rounding for the ones after it.
    for (int i = 0; i <= c.keptLeft; ++i) EXPECT_LE(error[i].Norm(), i * 1e-13);
    for (int i = 0; i <= c.keptRight; ++i) EXPECT_LE(error.rbegin()[i].Norm(), i * 1e-13);

    // A change that is zero at the kept points is one the projection was free to make. An error
    // with a part along it could still have been made smaller.
    HyxMathNurbsMultiForm change = RandomForm(random, knots, false);
    for (int i = 0; i <= c.keptLeft; ++i) change.SetOneControlPoint(1 + i, 1, HyxMathO);
    for (int i = 0; i <= c.keptRight; ++i) change.SetOneControlPoint(change.GetNumberOfCPs() - i, 1, HyxMathO);
    EXPECT_NEAR(Product(old, c.norm, Projected(change, old).GetControlPoints(), error), 0, 1e-9);
  }
}

TEST(Projection, KeepsOnlyTheEndPointsOfARationalForm) {
  std::mt19937 random(4);
  const HyxMathNurbsMultiForm form = RandomForm(random, Smooth(5), true), result = Projected(form, Smooth(4), 2, 2, 1);
  ASSERT_TRUE(result.IsRational());
  EXPECT_TRUE(IsIdentical(result, Projected(form, Smooth(4))));
  for (const auto& [before, after] : {std::pair(1, 1), std::pair(form.GetNumberOfCPs(), result.GetNumberOfCPs())}) {
    EXPECT_EQ(result.GetOneControlPoint(after, 1).DistanceTo(form.GetOneControlPoint(before, 1)), 0);
    EXPECT_EQ(result.GetOneWeight(after, 1), form.GetOneWeight(before, 1));
  }
}

// A norm of derivatives sees nothing of these curves, and alone would join their ends.
TEST(Projection, FollowsCornersAndStepsThatTheNewKnotsCannotHold) {
  const HyxKnotVector smooth = KnotsOf(3, {0, 0.4, 0.8, 1.2, 1.5, 1.8, 2.2, 2.6, 3}, {4, 1, 1, 1, 1, 1, 1, 1, 4});
  // The steps lie at y = 0, 1 and 0, yet each has the derivative (1, 0, 0) of the straight line
  // from 0 to 3. Only a norm that sees the points themselves can bring the middle near 1.
  const HyxMathNurbsMultiForm steps = FormOf(KnotsOf(1, {0, 1, 2, 3}, {2, 2, 2, 2}),
                                             {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {2, 1, 0}, {2, 0, 0}, {3, 0, 0}});
  const HyxMathNurbsMultiForm roof =
      FormOf(KnotsOf(1, {0, 1, 2, 3}, {2, 1, 1, 2}), {{0, 0, 0}, {1, 1, 0}, {2, 1, 0}, {3, 0, 0}});
  EXPECT_NEAR(PointAt(Projected(steps, smooth), 1.5).y, 1, 0.2);
  EXPECT_LT(DistanceBetween(roof, Projected(roof, smooth, 1, 1)), 0.07);
}

TEST(Projection, KeepsTheCornersAndBreaksOfTheNewKnots) {
  std::mt19937 random(5);
  for (const int isBroken : {0, 1}) {
    const auto joined = [&](int degree) {
      // A multiplicity equal to the degree makes a corner; one more makes a break with a separate
      // point on each side.
      const int m = degree + isBroken;
      return KnotsOf(degree, {0, 1, 2, 3, 4, 5}, {degree + 1, m, m, m, m, degree + 1});
    };
    const HyxMathNurbsMultiForm form = RandomForm(random, joined(5), false);
    const HyxMathNurbsMultiForm result = Projected(form, joined(4), 1, 1, 1);
    ASSERT_EQ(result.GetKnotVector()->GetDegree(), 4);
    for (const double knot : {1, 2, 3, 4}) {
      // The double just before the knot samples the left side and the knot itself the right, which
      // differ at a break.
      for (const double t : {std::nextafter(knot, 0), knot})
        EXPECT_LT(PointAt(result, t).DistanceTo(PointAt(form, t)), 1e-13) << t;
    }
  }
}

TEST(Projection, OpensClosesAndCutsACurve) {
  std::mt19937 random(6);
  const HyxMathNurbsMultiForm closed = RandomForm(random, Smooth(3, true), true), open = Projected(closed, Smooth(3));
  EXPECT_FALSE(open.GetKnotVector()->IsPeriodic());
  EXPECT_LT(DistanceBetween(closed, open), 1e-14);
  EXPECT_LT(PolygonDistance(closed, Projected(open, Smooth(3, true))), 1e-14);
  // Degree 16 with multiplicity 14 has continuity 2 at the inner knots, the same as a cubic with
  // simple ones, so it can hold the curve.
  EXPECT_LT(DistanceBetween(Projected(closed, KnotsOf(16, {0.5, 1, 2.5, 3, 4.25}, {17, 14, 14, 14, 17})), closed),
            1e-14);
  EXPECT_LT(DistanceBetween(Projected(open, KnotsOf(3, {2, 2.5, 2.75}, {4, 1, 4})), open), 1e-14);
}

TEST(Projection, DropsTheWeightsWhenOneGetsTooSmall) {
  const std::vector<HyxMathPoint> points = {{0, 0, 0}, {1, 2, 0}, {2, -1, 1}, {3, 0, 2}, {4, 1, 0}};
  const HyxKnotVector quartic = KnotsOf(4, {0, 1}, {5, 5}), quadratic = KnotsOf(2, {0, 1}, {3, 3});
  Capture trace(HyxQelOutput::GetOut());
  // With end weights of 1 the quadratic would need a middle weight of about -0.73 to match the
  // quartic's 0.134 halfway. The weights are then given up and the points projected alone.
  const HyxMathNurbsMultiForm result = Projected(FormOf(quartic, points, {1, 0.01, 0.01, 0.01, 1}), quadratic);
  EXPECT_EQ(trace.Take(), "\nWarning Error in HyxMathNurbsMultiForm::ChangeKnotValuesAndMultiplicities\n\n");
  EXPECT_TRUE(IsIdentical(result, Projected(FormOf(quartic, points), quadratic)));
}

TEST(Projection, LeavesTheFormAloneWhenItCannotBeDone) {
  std::mt19937 random(7);
  const HyxKnotVector line = KnotsOf(1, {0, 1}, {2, 2});
  const HyxKnotVector wider = KnotsOf(3, {0, 1.5}, {4, 4});
  const HyxKnotVector cubic = KnotsOf(3, {0, 1}, {4, 4});
  HyxMathNurbsMultiForm form = RandomForm(random, KnotsOf(3, {0, 1e-9, 1}, {4, 1, 4}), false);
  // The polyline has two points but faces three conditions: end point and tangent on the left, end
  // point on the right. That case raises no error and still changes nothing.
  const std::vector<std::tuple<const char*, const HyxKnotVector*, int, std::string>> cases = {
      {"more conditions than points", &line, 1, "none"},
      {"tangent on a null arc", &cubic, 1, "HyxTalvexInternalError"},
      {"wider range", &wider, 0, "HyxTalvexInternalError"},
      {"no knots", nullptr, 0, ErrorOf([] { HyxQelnull(); })},
  };
  for (const auto& [name, knots, left, error] : cases) {
    SCOPED_TRACE(name);
    Projectable tried(form);
    // Under the large scale tolerance the first arc, 1e-9 long, counts as null and gives no
    // tangent.
    tried.SetTolerance(*GetIsolatedScaledHyxTolerance(HyxQelScaleLarge));
    EXPECT_EQ(ErrorOf([&] { tried.ChangeKnotValuesAndMultiplicities(knots, 0, left, 0); }), error);
    EXPECT_TRUE(IsIdentical(tried, form));
  }
  form.SetOneControlPoint(3, 1, {NAN, 0, 0});
  EXPECT_EQ(ErrorOf([&] { Projected(form, cubic); }), "HyxTalvexInternalError");
}

TEST(Projection, GivesMatricesThatMoveThePolygonToTheNewKnots) {
  std::mt19937 random(8);
  for (const bool isPeriodic : {false, true}) {
    SCOPED_TRACE(isPeriodic);
    const HyxMathNurbsMultiForm original = RandomForm(random, RandomKnots(random, 3, isPeriodic), false);
    HyxMathNurbsMultiForm moved = original, form = original;
    moved.ChangeParametricSpace(10, 12);
    HyxKnotVector knots = Richer(*moved.GetKnotVector(), 1);
    knots.SetIndexOffset(5);
    HyxMathNxNBandSymMatrix* gram;
    HyxMathMxNMatrix* cross;
    // This moves the form only to the range and offset of the new knots, and hands back the
    // matrices that would carry its polygon over. The caller must delete both.
    form.ChangeKnotVectorAndReturnMatrix(&knots, gram, cross);
    const auto owners =
        std::pair(std::unique_ptr<HyxMathNxNBandSymMatrix>(gram), std::unique_ptr<HyxMathMxNMatrix>(cross));
    moved.SetIndexOffset(5);
    EXPECT_TRUE(IsIdentical(form, moved));

    std::vector<double> x, newX(knots.GetNumberOfControlPoints());
    for (int i = 0; i < form.GetNumberOfCPs(); ++i) x.push_back(form.GetControlPoints()[i].x);
    // cross times the old coordinates is the right side of a linear system with the matrix gram.
    // Cholesky has to come first, since the solver works on the factors.
    cross->Multiply(x.data(), newX.data());
    ASSERT_EQ(gram->Cholesky(), 0);
    gram->SolveCholesky(newX.data(), newX.data());
    const HyxMathNurbsMultiForm expected = Projected(form, knots);
    for (int i = 0; i < expected.GetNumberOfCPs(); ++i) EXPECT_NEAR(newX[i], expected.GetControlPoints()[i].x, 1e-13);
  }
}
