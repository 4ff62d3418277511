/*
 * Converts B-spline curves and surfaces to polynomials in long double and checks that the
 * functions under test lead back to the control points and knots. PolynomialsOn expands the
 * B-splines of an arc, CoefficientsOf weights them with the control points of a curve, and
 * PatchesOf does the same again in V for a surface. The Hermite tests go from values and
 * derivatives at the knots to control points and evaluate the resulting curve. Functions that
 * return a bare pointer hand over ownership, so the tests put the results into smart pointers.
 */
#include "../Forms.h"
#include "ErrorOf.h"
#include "HyxComputeKnotVector.h"
#include "HyxFrFUtiPolynomialBasis.h"
#include "HyxMathSetOfPointsND.h"
#include <gtest/gtest.h>
#include <memory>

namespace {

using Points = std::unique_ptr<HyxMathPoint[]>;
using Polynomial = std::vector<long double>;

// The B-splines of all control points on one arc, in powers of the distance from its start or middle.
std::vector<Polynomial> PolynomialsOn(const HyxKnotVector& knots, int arc, bool isShifted) {
  const int degree = knots.GetDegree(), first = knots.GetFlatKnots().firstVertex[arc];
  // u[0] is the first flat knot of the first B-spline that counts on this arc. The arc itself runs
  // from u[degree] to u[degree + 1].
  const double* const u = &knots.GetFlatKnots().values[first];
  const long double origin = isShifted ? (static_cast<long double>(u[degree]) + u[degree + 1]) / 2 : u[degree];
  std::vector<Polynomial> splines(degree + 1, Polynomial(degree + 1));
  splines[degree][0] = 1;
  // The Cox-de Boor recursion on coefficients. A B-spline of degree k - 1 is split into a rising
  // part, which stays at i, and the rest, which goes to i - 1. For degree 1 on the arc 0 to 1, the
  // constant 1 becomes t at 1 and 1 - t at 0. The divisor can't be zero, because the knots i and i
  // + k always enclose the arc.
  for (int k = 1; k <= degree; ++k) {
    for (int i = degree - k + 1; i <= degree; ++i) {
      // Goes down, because the product with t needs the next lower coefficient before it is
      // overwritten.
      for (int power = degree; power >= 0; --power) {
        const long double rising = ((origin - u[i]) * splines[i][power] + (power ? splines[i][power - 1] : 0)) /
                                   (static_cast<long double>(u[i + k]) - u[i]);
        splines[i - 1][power] += splines[i][power] - rising;
        splines[i][power] = rising;
      }
    }
  }
  // The remainder folds the B-splines of a periodic vector back to the first control points. With
  // fewer control points than degree + 1, several of them add up on one.
  std::vector<Polynomial> all(knots.GetNumberOfControlPoints(), Polynomial(degree + 1));
  for (int i = 0; i <= degree; ++i)
    for (int power = 0; power <= degree; ++power) all[(first + i) % all.size()][power] += splines[i][power];
  return all;
}

std::vector<double> CoefficientsOf(const HyxMathNurbsMultiForm& form, bool isShifted) {
  const HyxKnotVector& knots = *form.GetKnotVector();
  std::vector<double> coefficients;
  for (int arc = 0; arc < knots.GetNumberOfArcs(); ++arc) {
    const std::vector<Polynomial> splines = PolynomialsOn(knots, arc, isShifted);
    // Runs through the coordinates of all forms: c / 3 is the form and c % 3 the coordinate. The
    // powers vary fastest, then the coordinates, then the arcs.
    for (int c = 0; c < 3 * form.GetNumberOfForms(); ++c) {
      for (int power = 0; power <= knots.GetDegree(); ++power) {
        long double sum = 0;
        for (size_t i = 0; i < splines.size(); ++i)
          sum += splines[i][power] * form.GetControlPoints()[i * form.GetNumberOfForms() + c / 3][c % 3];
        coefficients.push_back(static_cast<double>(sum));
      }
    }
  }
  return coefficients;
}

// Form j is row j of the control points in V.
std::vector<double> PatchesOf(const HyxMathNurbsMultiForm& grid, const HyxKnotVector& v, bool isShiftedV) {
  const HyxKnotVector& u = *grid.GetKnotVector();
  // First the polynomials in U of each row, then their coefficients are combined with the
  // B-splines in V. splines.size() is the number of rows, which has to be the number of forms in
  // the grid.
  const std::vector<double> curves = CoefficientsOf(grid, false);
  std::vector<double> patches;
  for (int i = 0; i < u.GetNumberOfArcs(); ++i) {
    for (int j = 0; j < v.GetNumberOfArcs(); ++j) {
      const std::vector<Polynomial> splines = PolynomialsOn(v, j, isShiftedV);
      // Within a patch the coordinate varies slowest and the power of U fastest, so a coordinate
      // takes (v degree + 1) * (u degree + 1) numbers.
      for (int c = 0; c < 3; ++c) {
        for (int q = 0; q <= v.GetDegree(); ++q) {
          for (int k = 0; k <= u.GetDegree(); ++k) {
            long double sum = 0;
            for (size_t n = 0; n < splines.size(); ++n)
              sum += splines[n][q] * curves[((i * splines.size() + n) * 3 + c) * (u.GetDegree() + 1) + k];
            patches.push_back(static_cast<double>(sum));
          }
        }
      }
    }
  }
  return patches;
}

// Takes the vector over.
std::vector<int> MultiplicitiesOf(HyxKnotVector* made) {
  const std::unique_ptr<HyxKnotVector> knots(made);
  return {knots->Multiplicities().begin(), knots->Multiplicities().end()};
}

HyxMathSetOfPointsND Ring() {   // its last point is the first one
  HyxMathSetOfPointsND set(3, 0);
  for (const double angle : {0.0, 1.0, 2.5, 3.0, 5.0, 0.0})
    set.AddPoint(std::data({std::cos(angle), 2 * std::sin(angle), std::sin(2 * angle)}));
  return set;
}

double LargestDistance(const Points& points, const HyxMathPoint* expected, int count) {
  double largest = 0;
  for (int i = 0; i < count; ++i) {
    const double distance = points[i].DistanceTo(expected[i]);
    // Written with a negation so that NaN gets in. It is kept as HUGE_VAL, because a stored NaN
    // would be replaced by the next distance and forgotten.
    if (!(distance <= largest)) largest = std::isnan(distance) ? HUGE_VAL : distance;
  }
  return largest;
}

HyxMathNurbsMultiForm FormOf(const HyxKnotVector& knots, const Points& points) {
  // The bare array doesn't know its length; it must have as many points as the vector has control
  // points.
  return ::FormOf(knots, std::vector(points.get(), points.get() + knots.GetNumberOfControlPoints()));
}

}

TEST(PolynomialBasis, GivesBackTheControlPointsOfACurve) {
  std::mt19937 random(1);
  for (int degree = 1; degree <= 9; ++degree) {
    // One periodic arc has a single control point, on which all degree + 1 B-splines fall. The
    // jump, an inner multiplicity of degree + 1, makes two pieces without a common control point.
    const std::vector<std::pair<const char*, HyxKnotVector>> cases = {
        {"clamped", RandomKnots(random, degree, false)},
        {"periodic", RandomKnots(random, degree, true)},
        {"one periodic arc", KnotsOf(degree, {1, 3}, {1, 1}, true)},
        {"with a jump", KnotsOf(degree, {0, 1, 3}, {degree + 1, degree + 1, degree + 1})},
        {"short first arc", KnotsOf(degree, {0, 0.01, 1, 2, 2.5, 4, 5}, {degree + 1, 1, 1, 1, 1, 1, degree + 1})},
    };
    for (const auto& [name, knots] : cases) {
      for (const bool isShifted : {false, true}) {
        SCOPED_TRACE(testing::Message() << name << ", degree " << degree << (isShifted ? ", shifted" : ""));
        const HyxMathNurbsMultiForm form = RandomForm(random, knots, false, 2);
        // Two forms of three coordinates make the 6. The coefficients have to be expanded about
        // the same origin that isShifted announces.
        const Points points(
            FromPolynomialBasisToNurbsBasis(&knots, 6, CoefficientsOf(form, isShifted).data(), isShifted));
        EXPECT_LT(LargestDistance(points, form.GetControlPoints(), form.GetNumberOfCPs()), 1e-12);
      }
    }
  }
}

TEST(PolynomialBasis, GivesBackTheControlPointsOfASurface) {
  std::mt19937 random(2);
  // The grid holds a curve in U for each control point in V, which gives the rows that PatchesOf
  // expects.
  const HyxKnotVector u = RandomKnots(random, 3, false), v = RandomKnots(random, 4, true);
  const HyxMathNurbsMultiForm grid = RandomForm(random, u, false, v.GetNumberOfControlPoints());
  // The flags 0 and 1 match PatchesOf: powers from the start of the arc in U, from its middle in
  // V.
  const Points points(FromPolynomialBasisToNurbsBasis(&u, &v, PatchesOf(grid, v, true).data(), 0, 1));
  EXPECT_LT(LargestDistance(points, grid.GetControlPoints(), grid.GetNumberOfCPs()), 1e-12);
}

TEST(PolynomialBasis, PiecesThatDontJoinAreMetOnTheFirstArcThenOnTheLastOneOfEachOpenControlPoint) {
  const HyxKnotVector knots = KnotsOf(2, {0, 1, 2, 3, 4, 5}, {3, 1, 1, 1, 1, 3});
  // One constant for each arc, 10 to 50, followed by zeros for the powers 1 and 2. The first arc
  // sets control points 1 to 3 to 10. Control point 4 is still open and ends on arc 4, which sets
  // 4 to 6 to 40. Control point 7 gets 50 from arc 5, so 20 and 30 are never met.
  const double constants[] = {10, 0, 0, 20, 0, 0, 30, 0, 0, 40, 0, 0, 50, 0, 0};
  const HyxMathPoint expected[] = {{10, 0, 0}, {10, 0, 0}, {10, 0, 0}, {40, 0, 0}, {40, 0, 0}, {40, 0, 0}, {50, 0, 0}};
  EXPECT_EQ(LargestDistance(Points(FromPolynomialBasisToNurbsBasis(&knots, 1, constants, 0)), expected, 7), 0);
}

TEST(HermiteInterpolation, ReproducesACubic) {
  const auto cubic = [](double t) { return HyxMathPoint(t * t * t - t, 0.1 + 2 * t * t, 0); };
  const std::vector<double> t = {-1, 0.3, 0.7, 2.1};
  // Four knots in steps of five: the y values start at index 5, and the entries 4 and 9 are gaps
  // that stay unset.
  double values[10], derivatives[10];   // with a stride of 5
  for (int i = 0; i < 4; ++i) {
    values[i] = cubic(t[i]).x;
    derivatives[i] = 3 * t[i] * t[i] - 1;
    values[5 + i] = cubic(t[i]).y;
    derivatives[5 + i] = 4 * t[i];
  }
  // Single knots don't leave enough freedom for arbitrary values and derivatives, but the data
  // come from one cubic, which fits these vectors and the one of degree 5 as well.
  for (HyxKnotVector knots : {KnotsOf(3, t, {4, 1, 1, 4}), KnotsOf(3, t, {4, 2, 2, 4}), KnotsOf(5, t, {6, 1, 3, 6})}) {
    // The offset just shifts ranks and must not shift the control points.
    knots.SetIndexOffset(2);
    const Points points(GetHermitInterpolationResult(values, derivatives, 5, &knots, 2));
    const Points exact(ComputeHermitInterpolation(values, derivatives, 5, &knots, 2));
    // One parameter on each of the three arcs.
    for (const double at : {-0.6, 0.5, 1.9}) EXPECT_LT(PointAt(FormOf(knots, points), at).DistanceTo(cubic(at)), 1e-13);
    EXPECT_LT(LargestDistance(points, exact.get(), knots.GetNumberOfControlPoints()), 1e-13);
    // ComputeHermitInterpolation has to meet the end points without rounding.
    EXPECT_EQ(exact[0].DistanceTo(cubic(t.front())), 0);
    EXPECT_EQ(exact[knots.GetNumberOfControlPoints() - 1].DistanceTo(cubic(t.back())), 0);
  }
}

TEST(HermiteInterpolation, RefusesWhatWouldRunOffTheArrays) {
  const HyxKnotVector cubic = KnotsOf(3, {0, 1}, {4, 4}), quadratic = KnotsOf(2, {0, 1}, {3, 3});
  const double data[20] = {};
  // Each case breaks one condition. With a stride of 1 and two knots, the values of one coordinate
  // would run into those of the next.
  const std::vector<std::tuple<const char*, const HyxKnotVector*, int, int>> cases = {
      {"4 coordinates", &cubic, 2, 4},
      {"no coordinate", &cubic, 2, 0},
      {"degree 2", &quadratic, 2, 3},
      {"fewer values than knots", &cubic, 1, 3},
  };
  for (const auto& [name, knots, stride, dimension] : cases) {
    SCOPED_TRACE(name);
    const std::string message = MessageOf([&] { ComputeHermitInterpolation(data, data, stride, knots, dimension); });
    EXPECT_NE(message.find("Read in HyxFrFUtiPolynomialBasis.h what the operation asks for."), std::string::npos);
  }
  // A missing knot vector is a fatal error, not one of the messages above.
  EXPECT_EQ(ErrorOf([&] { FromPolynomialBasisToNurbsBasis(nullptr, 3, data, 0); }), "HyxFatalError");
}

TEST(HermiteInterpolation, GoesThroughThePointsOfASet) {
  const HyxKnotVector given = KnotsOf(3, {1, 2, 4, 5}, {4, 1, 1, 4});
  // Four knots for the first four of the six points in the set.
  const std::vector<std::tuple<const char*, bool, int, const HyxKnotVector*>> cases = {
      {"open", false, 6, nullptr},
      {"periodic", true, 6, nullptr},
      {"its start", true, 4, nullptr},
      {"its start on given knots", false, 4, &given},
  };
  for (const auto& [name, isPeriodic, count, knots] : cases) {
    SCOPED_TRACE(name);
    HyxMathSetOfPointsND set = Ring();
    set.SetPeriodic(isPeriodic);
    std::vector<double> values(3 * count), derivatives(3 * count);
    // Takes the coordinates in the order 2, 0, 1, which is the order of the expected point below.
    // count is also the stride of both arrays.
    const HyxKnotVector* const used =
        ComputePointsAndTangents(&set, 3, 2, 0, 1, values.data(), derivatives.data(), count, knots);
    // The result is either the given vector, which isn't ours to delete, or a new one. Deleting
    // without this test would destroy given.
    const std::unique_ptr<const HyxKnotVector> made(used == knots ? nullptr : used);
    EXPECT_EQ(!made, knots != nullptr);
    // Four points of the ring don't close it, so a periodic set still gives an open vector there.
    EXPECT_EQ(used->IsPeriodic(), isPeriodic && count == 6);

    const HyxMathNurbsMultiForm curve =
        FormOf(*used, Points(GetHermitInterpolationResult(values.data(), derivatives.data(), count, used, 3)));
    for (int i = 0; i < count; ++i) {
      double point[3];
      set.GetPoint(i, point);
      EXPECT_LT(PointAt(curve, used->Knots()[i]).DistanceTo({point[2], point[0], point[1]}), 1e-13);
    }
  }
}

TEST(HermiteInterpolation, RefusesWhatTheSetDoesntHave) {
  const HyxMathSetOfPointsND set = Ring();
  const HyxKnotVector twoKnots = KnotsOf(3, {0, 1}, {4, 4});
  // Room for the 7 points of the first case in three coordinates.
  double data[21];
  // The set has 6 points and the coordinates 0 to 2, so each case goes beyond one limit. The given
  // vector has 2 knots for 6 points.
  const std::vector<std::tuple<const char*, int, int, const HyxKnotVector*>> cases = {
      {"points", 1, 7, nullptr},
      {"coordinate", 3, 6, nullptr},
      {"as many points as knots", 1, 6, &twoKnots},
  };
  for (const auto& [name, y, count, knots] : cases) {
    SCOPED_TRACE(name);
    EXPECT_EQ(
        ErrorOf([&] { HermitInterpolation(&set, 2, 0, y, -1, data, data, count, knots, HyxGetDefaultTolerance()); }),
        "HyxTalvexInternalError");
    EXPECT_EQ(ErrorOf([&] { ComputePointsAndTangents(&set, 2, 0, y, -1, data, data, count, knots); }),
              "HyxTalvexInternalError");
  }
}

TEST(KnotsFromPolynomials, OfACurveFollowItsContinuityUpToC2) {
  std::mt19937 random(3);
  const std::vector<double> t = {-1, 0.5, 1, 3, 4};
  using List = std::vector<int>;
  // The real multiplicities of the curve, then those to be found. Continuity beyond C2 isn't told
  // apart: at degree 5 a single knot is C4, but is found with 5 - 2 = 3. Up to degree 3 both lists
  // agree.
  const std::vector<std::tuple<int, List, List>> cases = {
      {1, {2, 1, 1, 1, 2}, {2, 1, 1, 1, 2}},
      {2, {3, 1, 2, 1, 3}, {3, 1, 2, 1, 3}},
      {3, {4, 3, 1, 2, 4}, {4, 3, 1, 2, 4}},
      {5, {6, 1, 5, 4, 6}, {6, 3, 5, 4, 6}},
  };
  for (const auto& [degree, real, found] : cases) {
    const std::vector<double> coefficients = CoefficientsOf(RandomForm(random, KnotsOf(degree, t, real), false), false);
    EXPECT_EQ(MultiplicitiesOf(ComputeKnotVector(degree, 4, t.data(), coefficients.data(), HyxGetDefaultTolerance())),
              found);
  }
}

TEST(KnotsFromPolynomials, AllowAJumpOfTheEpsilonInAnyCoordinate) {
  const double t[] = {0, 1, 2}, epsilon = 4 * HyxGetDefaultTolerance().AbsoluteEpsilon();
  for (const auto& [jump, multiplicity] : {std::pair{epsilon, 1}, {1.01 * epsilon, 3}, {NAN, 3}}) {
    double coefficients[24] = {};
    // 12 skips the first arc, 8 the coefficients of x and y, and 1 the constant of z. The pieces
    // still meet, but beyond the epsilon their slopes don't, which leaves C0 and the multiplicity
    // 3 - 0 = 3. NaN has to count as a jump too.
    coefficients[12 + 8 + 1] = jump;   // the slope of z on the second arc
    EXPECT_EQ(MultiplicitiesOf(ComputeKnotVector(3, 2, t, coefficients, HyxGetDefaultTolerance()))[1], multiplicity)
        << jump;
  }
  // A negative number of arcs is refused.
  EXPECT_EQ(ErrorOf([&] { ComputeKnotVector(3, -2, t, t, HyxGetDefaultTolerance()); }), "HyxTalvexInputError");
}

TEST(KnotsFromPolynomials, OfASurfaceFollowItsWorstPatch) {
  std::mt19937 random(4);
  const HyxKnotVector u = KnotsOf(3, {1, 2, 4, 5}, {4, 2, 1, 4}), v = KnotsOf(4, {-1, 0, 2, 2.5, 3}, {5, 2, 4, 3, 5});
  std::vector<double> patches = PatchesOf(RandomForm(random, u, false, v.GetNumberOfControlPoints()), v, false);
  // The functions for U and V take the same arguments, both degrees and both numbers of arcs, and
  // differ in the knots they expect.
  const auto find = [&](auto compute, const HyxKnotVector& knots) {
    return MultiplicitiesOf(compute(3, 4, 3, 4, knots.GetKnots(), patches.data(), HyxGetDefaultTolerance()));
  };
  EXPECT_EQ(find(ComputeKnotVectorU, u), (std::vector{4, 2, 1, 4}));
  EXPECT_EQ(find(ComputeKnotVectorV, v), (std::vector{5, 2, 4, 3, 5}));
  // The last 4 numbers are the powers 0 to 3 of u at v^4, so the third from the end belongs to u.
  // The slope in U now jumps at the third knot on one of the four patches along V, and that is
  // enough to raise the multiplicity from 1 to 3.
  patches[patches.size() - 3] += 1;   // u v^4 of z, on the last patch
  EXPECT_EQ(find(ComputeKnotVectorU, u), (std::vector{4, 2, 3, 4}));
}
