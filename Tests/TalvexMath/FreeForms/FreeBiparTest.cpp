/*
 * Checks how a free-form bipar is built, read, changed and shown. Bipars are made from polynomial
 * patches, from control points and from multi-forms, then compared with their source either by
 * control point or by the distance between the surfaces. Refusals are read as an error key or an
 * error class name. The tests of showing share a model and the arrays that come back from one call
 * and go into the next, so the order of calls matters there.
 */
#include "HyxCartesianPoint.h"
#include "HyxFrFNurbsMultiForm.h"
#include "HyxLine.h"
#include "TalvexMath/FreeForms/FreeBipars.h"
#include "TalvexMath/NurbsModel.h"
#include <gtest/gtest.h>

namespace {

using Form = HyxFrFNurbsMultiForm;
using Polynomial = std::vector<double>;   // coefficients of increasing powers

// Horner's scheme from the highest power down: {1, -1, 2} at 2 gives 2, then 2 * 2 - 1 = 3, then 3
// * 2 + 1 = 7. The decrement inside the condition lets the unsigned index stop after 0, and an
// empty polynomial gives 0.
double ValueAt(const Polynomial& p, double t) {
  double value = 0;
  for (size_t k = p.size(); k-- > 0;) value = value * t + p[k];
  return value;
}

// The same polynomial of the distance from `start`.
Polynomial From(double start, Polynomial p) {
  // Repeated division by (t - start), which leaves one finished coefficient per round. The inner
  // loop must run downwards because it needs p[k + 1] already updated. For {1, -1, 2} and start 1
  // the first round gives {2, 1, 2} and the second {2, 3, 2}, that is 2 + 3d + 2d² for the
  // distance d.
  for (size_t first = 0; first < p.size(); ++first)
    for (size_t k = p.size() - 1; k-- > first;) p[k] += start * p[k + 1];
  return p;
}

Form FormsOn(const HyxKnotVector& knots, int formCount, bool isRational = false) {
  std::mt19937 random(formCount);
  return Form(RandomForm(random, knots, isRational, formCount));
}

class ShownBipar : public testing::Test {
protected:
  // Asks the factory for its points one after the other, starting from null. So it finds what
  // really stands in the model, including points that the arrays no longer mention.
  std::vector<HyxMathPoint> Shown() {
    std::vector<HyxMathPoint> coordinates;
    HyxGeometry* next = nullptr;
    while ((next = model.factory->Next(next, HyxCartesianPointType)))
      coordinates.push_back(static_cast<HyxCartesianPoint*>(next)->GetMathPoint());
    return coordinates;
  }

  NurbsModel model;
  // These four are handed to VisuPoles again and again: it fills them, and a later call takes back
  // what they hold. They have to start out empty.
  HyxCartesianPoint** points = nullptr;
  HyxLine** lines = nullptr;
  int pointCount = 0, lineCount = 0;
};

}

TEST(FreeBipar, FollowsThePolynomialsThatItIsMadeOf) {
  const Polynomial inU[] = {{1e4, 1, -0.5, 0.25}, {0.5, 0.5, 0, 0.125}, {-2, 1, 1, -0.25}};
  const Polynomial inV[] = {{1, 0, 0}, {1, -1, 2}, {0.25, 1, 0.5}};
  std::vector<double> coefficients;
  for (int i = 0; i < 3; ++i) {
    for (int j = 0; j < 2; ++j) {
      for (int axis = 0; axis < 3; ++axis) {
        // The patches are one unit wide and count their parameters from their own corner, so the
        // polynomials are rewritten around (i, j) first. The coefficients then go in by patch, by
        // axis, by power of v and, fastest, by power of u.
        const Polynomial u = From(i, inU[axis]), v = From(j, inV[axis]);
        for (const double b : v)
          for (const double a : u) coefficients.push_back(a * b);
      }
    }
  }
  const HyxFrFNurbsBipar bipar(3, 2, 3, 2, coefficients.data(), HyxGetDefaultTolerance());
  // Neighbouring patches share their border points: 3 patches of degree 3 need 3 * 3 + 1 = 10, and
  // 2 of degree 2 need 2 * 2 + 1 = 5.
  EXPECT_EQ(bipar.GetNumberOfCPsU(), 10);
  EXPECT_EQ(bipar.GetNumberOfCPsV(), 5);
  // Coordinates near 1e4 lie about 1.8e-12 apart as doubles, so this bound leaves room for just a
  // few roundings in x.
  EXPECT_LT(DistanceBetween(bipar,
                            [&](double u, double v) {
                              const auto at = [&](int axis) { return ValueAt(inU[axis], u) * ValueAt(inV[axis], v); };
                              return HyxMathPoint(at(0), at(1), at(2));
                            }),
            1e-11);
}

TEST(FreeBipar, TakesTheFormsOfOneMultiFormAsControlPolygons) {
  Form forms = FormsOn(KnotsOf(3, {0, 1, 4}, {4, 1, 4}), 4, true);
  forms.SetLimits(0.5, 3);
  // Degree 2 with 3 + 1 + 3 knots has 7 - 3 = 4 control points, one for each of the four forms.
  HyxKnotVector across = KnotsOf(2, {3, 5, 6}, {3, 1, 3});
  across.SetIndexOffset(1);
  for (const int direction : {1, 2}) {
    Form extended = forms;
    extended.SetIndexOffset(2);
    const HyxFrFNurbsBipar bipar(&extended, &across, direction, HyxGetDefaultTolerance());
    // The sum tells which direction got an offset: 0 + 2 * 1 = 2 if `across` runs along V, 1 + 0 =
    // 1 if it runs along U. Were the forms' own offset of 2 taken over as well, it would be 4 or
    // 5.
    EXPECT_EQ(bipar.GetIndexOffsetU() + 2 * bipar.GetIndexOffsetV(), direction == 1 ? 2 : 1);
    const HyxMathNurbsMultiForm back(&bipar, direction, HyxGetDefaultTolerance());
    EXPECT_TRUE(IsIdentical(back, forms));
    EXPECT_EQ(KnotsAlong(bipar, 3 - direction).Knots()[1], 5);
  }
}

TEST(FreeBipar, TakesTheFormsOfSeveralMultiFormsAfterHomogenisingThem) {
  for (const int direction : {1, 2}) {
    std::vector<Form> multiForms = {FormsOn(KnotsOf(3, {0, 1, 2}, {4, 2, 4}), 2),
                                    FormsOn(KnotsOf(2, {0, 2}, {3, 3}), 3, true)};
    // Here `direction` is the one across the forms, whereas with a knot vector of its own, as in
    // the test above, it is the one along them. The multi-forms in the array are homogenised in
    // place, which is why the loops below can read six control points from a form that began with
    // three.
    const HyxFrFNurbsBipar bipar(multiForms.data(), 2, direction, HyxGetDefaultTolerance());
    EXPECT_EQ(std::pair(bipar.GetNumberOfCPsU(), bipar.GetNumberOfCPsV()),
              direction == 1 ? std::pair(5, 6) : std::pair(6, 5));
    // Five forms without given knots across them become the control points of one arc, hence
    // degree 5 - 1 = 4.
    EXPECT_EQ(KnotsAlong(bipar, direction).GetDegree(), 4);
    for (int i = 1; i <= 6; ++i) {
      for (int j = 1; j <= 5; ++j) {
        const int iU = direction == 1 ? j : i, iV = direction == 1 ? i : j;
        const Form& source = multiForms[j > 2];
        const int form = j > 2 ? j - 2 : j;
        EXPECT_EQ(bipar.GetOneControlPoint(iU, iV)->DistanceTo(source.GetOneControlPoint(i, form)), 0);
        // A multi-form without weights counts with weight 1 once it stands beside a rational one.
        EXPECT_EQ(bipar.GetOneWeight(iU, iV), j > 2 ? source.GetOneWeight(i, form) : 1);
      }
    }
  }
}

TEST(FreeBipar, RefusesCountsThatDoNotFit) {
  const HyxTolerance& tolerance = HyxGetDefaultTolerance();
  // One point short of the 3 * 4 = 12 that the first two cases ask for. The third asks for 3 * 3 =
  // 9, which would be enough, so there the count of 3 beside knots for 4 is what must be refused.
  const HyxMathSetOfPoints eleven(11);
  const HyxKnotVector three = BezierKnots(3), four = BezierKnots(4);
  const Form forms = FormsOn(four, 4);
  const double coefficient = 0;
  const struct {
    const char* name;
    std::function<void()> make;
  } cases[] = {
      {"points for a patch", [&] { HyxFrFNurbsBipar(&eleven, 3, 4, tolerance); }},
      {"points for the knots", [&] { HyxFrFNurbsBipar(&eleven, &three, &four, 3, 4, tolerance); }},
      {"counts beside the knots", [&] { HyxFrFNurbsBipar(&eleven, &three, &four, 3, 3, tolerance); }},
      {"forms", [&] { HyxFrFNurbsBipar(&forms, &three, 1, tolerance); }},
      {"no patches", [&] { HyxFrFNurbsBipar(0, 1, 2, 2, &coefficient, tolerance); }},
  };
  for (const auto& [name, make] : cases) EXPECT_EQ(KeyOf(make), 0x20002) << name;
  // 5 * 2 = 10 points are needed and the eleventh is left over, which is no reason to refuse; a
  // key of 0 means no error.
  EXPECT_EQ(KeyOf([&] { HyxFrFNurbsBipar(&eleven, 5, 2, tolerance); }), 0);
}

TEST(FreeBipar, ReadsItsControlPolygonsEitherWay) {
  const HyxFrFNurbsBipar bipar = FreeBiparOf(RandomBipar(BezierKnots(4), BezierKnots(3), false));
  std::vector<HyxMathPoint> points(12);
  bipar.GetRowsU(3, 1, points.data(), -1);
  // The first two arguments set the order of the rows, the sign of the last one the order within a
  // row. So k = 5 is the second point from the end of row 2, control point (3, 2).
  for (int k = 0; k < 12; ++k) EXPECT_EQ(points[k].DistanceTo(*bipar.GetOneControlPoint(4 - k % 4, 3 - k / 4)), 0);
  bipar.GetColumnV(2, 4, points.data(), 1);
  for (int k = 0; k < 9; ++k) EXPECT_EQ(points[k].DistanceTo(*bipar.GetOneControlPoint(2 + k / 3, 1 + k % 3)), 0);

  const HyxMathPoint before = points[0];
  // A step of 0 must write nothing: the first point would otherwise turn from (2, 1) into one of
  // row 3.
  bipar.GetRowsU(3, 1, points.data(), 0);
  EXPECT_EQ(points[0].DistanceTo(before), 0);
  EXPECT_EQ(ErrorOf([&] { bipar.GetRowsU(1, 4, points.data(), 1); }), "HyxFatalError");
}

TEST(FreeBipar, ChangesItsKnotsInOneDirectionAtATime) {
  ForEachRandomBipar([](const HyxMathNurbsBipar& given) {
    for (const int direction : {AlongU, AlongV}) {
      const HyxKnotVector& old = KnotsAlong(given, direction);
      std::vector<unsigned> once(old.GetNumberOfKnots());
      // Raises just the second knot, and only while its multiplicity is at most the degree, so
      // that it never passes degree + 1. The other entries stay 0.
      once[1] = old.Multiplicities()[1] <= old.GetDegree();
      HyxFrFNurbsBipar bipar = FreeBiparOf(given);
      bipar.IncreaseMultiplicities(once.data(), direction);
      // A copy, because the bipar loses these knots again below and is then asked to take them
      // back.
      const HyxKnotVector finer = KnotsAlong(bipar, direction);
      EXPECT_EQ(finer.Multiplicities()[1], old.Multiplicities()[1] + static_cast<int>(once[1]));
      EXPECT_LT(DistanceBetween(bipar, given), 1e-12);
      bipar.ReduceMultiplicities(once.data(), direction);
      EXPECT_EQ(KnotsAlong(bipar, direction).GetNumberOfControlPoints(), old.GetNumberOfControlPoints());
      EXPECT_LT(DistanceBetween(bipar, given), 1e-11);

      HyxError* error = nullptr;
      bipar.ChangeKnotVector(&finer, direction, 0, 0, &error);
      EXPECT_EQ(error, nullptr);
      EXPECT_EQ(KnotsAlong(bipar, direction).GetNumberOfControlPoints(), finer.GetNumberOfControlPoints());
      EXPECT_LT(DistanceBetween(bipar, given), 1e-9);
    }
  });
}

TEST(FreeBipar, HandsARefusalOutIfThatIsWanted) {
  HyxFrFNurbsBipar bipar = FreeBiparOf(RandomBipar(BezierKnots(4), BezierKnots(3), false));
  const HyxFrFNurbsBipar original(bipar);
  HyxError* error = nullptr;
  // With a place for the error the refusal is handed out, and the caller has to dispose of it.
  // Without one the same call throws. Either way the bipar must stay as it was.
  bipar.ChangeKnotVector(nullptr, AlongU, 0, 0, &error);
  EXPECT_TRUE(error);
  HyxError::Flush(error);
  EXPECT_EQ(ErrorOf([&] { bipar.ChangeKnotVector(nullptr, AlongU, 0, 0, nullptr); }), "HyxFatalError");
  EXPECT_TRUE(IsIdentical(bipar, original));
}

TEST(FreeBipar, NewParametersLeaveTheSurfaceAndItsLimitsInPlace) {
  ForEachRandomBipar([](const HyxMathNurbsBipar& given) {
    HyxFrFNurbsBipar bipar = FreeBiparOf(given);
    const auto middleOf = [](const HyxKnotVector& knots, int arc) {
      return std::midpoint(knots.Knots()[arc], knots.Knots()[arc + 1]);
    };
    const HyxKnotVector &u = *given.GetKnotVectorU(), &v = *given.GetKnotVectorV();
    bipar.SetLimitsU(middleOf(u, 0), middleOf(u, 2));
    bipar.SetLimitsV(middleOf(v, 1), middleOf(v, 2));
    bipar.NormalReparametrisationForC1(0, 1);
    // The reparametrisation may move the parameters, so the limits are read back from the bipar
    // and the corners are compared as points. Reading the middle of arc 2 needs at least four
    // knots in both directions.
    const auto [lowU, highU] = LimitsAlong(bipar, AlongU);
    const auto [lowV, highV] = LimitsAlong(bipar, AlongV);
    EXPECT_LT(PointAt(bipar, lowU, lowV).DistanceTo(PointAt(given, middleOf(u, 0), middleOf(v, 1))), 1e-11);
    EXPECT_LT(PointAt(bipar, highU, highV).DistanceTo(PointAt(given, middleOf(u, 2), middleOf(v, 2))), 1e-11);
  });
}

TEST_F(ShownBipar, TakesBackWhatItShowedBefore) {
  HyxFrFNurbsBipar bipar = FreeBiparOf(RandomBipar(BezierKnots(3), BezierKnots(2), false));
  // Lets two neighbouring poles coincide. The line between them would have no length, so its place
  // in the array, the first one, stays null.
  bipar.SetOneControlPoint(1, 1, bipar.GetOneControlPoint(1, 2));
  for (int turn = 0; turn < 2; ++turn) {
    bipar.VisuPoles(model.factory, points, pointCount, lines, lineCount);
    // 3 by 2 poles are 6 points, joined by 2 * 2 lines along U and 3 * 1 along V. The second turn
    // must find the same numbers: 12 points in the model would mean that the first 6 were never
    // taken back.
    EXPECT_EQ(std::pair(pointCount, lineCount), std::pair(6, 7));
    EXPECT_EQ(Shown().size(), 6);
    EXPECT_EQ(lines[0], nullptr);
    EXPECT_EQ(std::count(lines, lines + lineCount, nullptr), 1);
  }
  bipar.VisuPoles(model.factory, points, pointCount, 3, 2);
  ASSERT_EQ(pointCount, 1);
  ASSERT_EQ(Shown().size(), 1);
  EXPECT_EQ(Shown()[0].DistanceTo(*bipar.GetOneControlPoint(3, 2)), 0);
  EXPECT_EQ(ErrorOf([&] { bipar.VisuPoles(model.factory, 4, 1); }), "HyxFatalError");
  // The arrays themselves belong to the caller and are plain memory for std::free.
  std::free(points);
  std::free(lines);
}
