// Multi-forms turned into curves of a model.
#include "HyxTalvexError.h"
#include "TalvexMath/Forms.h"
#include "TalvexMath/NurbsModel.h"
#include <gtest/gtest.h>

namespace {

typedef HyxMathNurbsMultiForm Form;

// Multiplicities of 2 + 1 + 2 at degree 1 leave 3 control points for each form.
const HyxKnotVector Knots = KnotsOf(1, {0, 1, 3}, {2, 1, 2});
// Binary fractions: a curve on a surface gives its points back as positions on patches, which rounds others.
const std::vector<HyxMathPoint> First = {{0.125, 0.25, 0}, {0.375, 0.5, 0}, {0.625, 0.75, 0}};
const std::vector<HyxMathPoint> Second = {{1, 2, 3}, {4, 5, 6}, {7, 8, 9}};

// Each test gets a fresh fixture, so changes to the form or the surface do not reach the next one.
// The index offset of 2 is there to be found again on the curves.
struct FormGeometry : testing::Test {
  FormGeometry() { form.SetIndexOffset(2); }

  // Reads the curve back into a form and compares it with one built from the lists. The dimension
  // comes from the curve, so the same check serves curves in space and on a surface. Empty weights
  // mean that the curve must not be rational.
  static void ExpectHolds(const HyxCurve* curve, const std::vector<HyxMathPoint>& points,
                          const std::vector<double>& weights) {
    const Form held(curve, nullptr, HyxGetDefaultTolerance());
    Form expected(nullptr, HyxGetDefaultTolerance());
    expected.Set(points.data(), !weights.empty(), &Knots, held.GetDimension(), 1, weights.data(), nullptr);
    expected.SetIndexOffset(2);
    EXPECT_TRUE(IsIdentical(held, expected));
  }

  // The limits of the curves that the four ways from a form to a curve give.
  std::vector<std::pair<double, double>> LimitsOfCurves(const Form& source) {
    // Two curves exist beforehand and are overwritten, and two are made by the form, so that the
    // callers can expect the same limits four times.
    HyxNurbsCurve* const curve = model.Curve(Knots);
    HyxPNurbs* const onSurface = model.CurveOn(surface, Knots);
    source.SetGlobalNurbsCurve(curve, HyxParameterizationKept);
    source.SetGlobalPNurbs(onSurface, HyxParameterizationKept);
    std::vector<std::pair<double, double>> all;
    for (const HyxCurve* made : std::vector<HyxCurve*>{curve, onSurface, source.ConvertToNurbsCurve(model.factory),
                                                       source.ConvertToPNurbs(model.factory, surface)}) {
      // The limits must refer to the curve's own parameterization, or their numbers would mean
      // something else.
      EXPECT_EQ(made->GetLimits().GetReference(), made->GetParamReference());
      all.emplace_back(made->GetLimits().GetLowParam(), made->GetLimits().GetHighParam());
    }
    return all;
  }

  // The model has to stay above the surface, which is made from it when the members are
  // initialized in this order.
  NurbsModel model;
  // The surface covers 0 to 1 by -1 to 2, which contains all points of First.
  HyxSurface* const surface = model.Surface(KnotsOf(1, {0, 1}, {2, 2}), KnotsOf(1, {-1, 2}, {2, 2}));
  // Points and weights alternate between the forms: the weights 1, 2, 3 belong to First and 4, 5,
  // 6 to Second.
  Form form = FormOf(Knots, {First[0], Second[0], First[1], Second[1], First[2], Second[2]}, {1, 4, 2, 5, 3, 6});
};

TEST_F(FormGeometry, ANewCurveIsOneFormWithTheIndexOffset) {
  ExpectHolds(form.ConvertToNurbsCurve(model.factory), First, {1, 2, 3});
  // The index counts from 0, so 1 picks the second form.
  ExpectHolds(form.ConvertToNthNurbsCurve(model.factory, 1), Second, {4, 5, 6});
  HyxPNurbs* const onSurface = form.ConvertToPNurbs(model.factory, surface);
  ExpectHolds(onSurface, First, {1, 2, 3});
  EXPECT_EQ(onSurface->GetSurface(), surface);
  // The curves got the offset without its being written into the form's own knot vector.
  EXPECT_EQ(form.GetKnotVector()->GetIndexOffset(), 0);

  form.RemoveWeights(0);
  ExpectHolds(form.ConvertToNurbsCurve(model.factory), First, {});
}

TEST_F(FormGeometry, AGivenCurveTakesTheFirstForm) {
  // The old curve differs in degree, knots and points, so anything left of it would show.
  HyxNurbsCurve* const curve = model.Curve(KnotsOf(2, {5, 6}, {3, 3}), Second);
  form.SetGlobalNurbsCurve(curve, HyxParameterizationKept);
  ExpectHolds(curve, First, {1, 2, 3});

  HyxPNurbs* const onSurface = model.CurveOn(surface, KnotsOf(2, {5, 6}, {3, 3}), Second);
  form.SetGlobalPNurbs(onSurface, HyxParameterizationKept);
  ExpectHolds(onSurface, First, {1, 2, 3});
  EXPECT_EQ(onSurface->GetSurface(), surface);
}

TEST_F(FormGeometry, CurvesGetTheLimitsUnlessThePieceLiesOutsideThem) {
  EXPECT_EQ(LimitsOfCurves(form), std::vector(4, std::pair(0., 3.)));
  form.SetLimits(1.5, 2.5);
  EXPECT_EQ(LimitsOfCurves(form), std::vector(4, std::pair(1.5, 2.5)));

  const double cut = 1;
  // One cut gives two pieces. The array comes from malloc and each piece from new, so the array is
  // freed and the pieces are deleted.
  Form** const pieces = form.Explode(&cut, 1);
  const std::unique_ptr<Form> outside(pieces[0]), inside(pieces[1]);
  std::free(pieces);
  // The cut at 1 leaves a first piece from 0 to 1, clear of the limits 1.5 to 2.5, so its curves
  // take its own ends instead.
  ASSERT_EQ(outside->IsLimited(), HyxNurbsDirection::OutsideLimits);
  EXPECT_EQ(LimitsOfCurves(*outside), std::vector(4, std::pair(0., 1.)));
}

TEST_F(FormGeometry, ACurveHasThePointsOfItsFormAndFindsThem) {
  ForEachRandomForm([&](const Form& source, std::mt19937& random) {
    const HyxCurve& curve = *source.ConvertToNurbsCurve(model.factory);
    EXPECT_LT(GapBetween(source, curve), 1e-12);

    const double t =
        std::uniform_real_distribution(curve.GetLimits().GetLowParam(), curve.GetLimits().GetHighParam())(random);
    const HyxMathPoint point = PointAt(source, t);
    HyxCrvParam found;
    ASSERT_NE(curve.GetParam(point, found), HyxCurve::HyxNoSolution);
    // The points are compared and not the parameters, because a curve that crosses itself may give
    // the same point at another parameter.
    EXPECT_LT(curve.EvalPoint(found).DistanceTo(point), 1e-9);
  });
}

TEST_F(FormGeometry, LimitsAcrossTheSeamAreThoseOfTheCurve) {
  std::mt19937 random;
  // The seam is tried with a single knot, with a double one and with the full 4 copies of a cubic.
  for (const int atSeam : {1, 2, 4}) {
    form = RandomForm(random, KnotsOf(3, {0, 1, 3, 4, 8}, {atSeam, 2, 1, 3, atSeam}, true), true, 2);
    // The period is 8, so 16.5 to 24 is 0.5 to 8 two periods on. Limits may span a whole period.
    // From 3 to 11 it starts at a knot and needs nothing new, but -3 is 5 in the base period,
    // inside the arc from 4 to 8, so a knot has to be added there and brings one more control
    // point.
    const std::vector<std::tuple<const char*, double, double, int>> cases = {
        {"across the end", 3.5, 9, 0},
        {"across the start", -0.5, 2, 0},
        {"in a further period", 16.5, 24, 0},
        {"a period from a knot", 3, 11, 0},
        {"a period from inside an arc", -3, 5, 1},
    };
    for (const auto& [name, low, high, pointsMore] : cases) {
      SCOPED_TRACE(testing::Message() << name << ", multiplicity " << atSeam);
      form.SetLimits(low, high);
      EXPECT_EQ(LimitsOfCurves(form), std::vector(4, std::pair(low, high)));
      const HyxNurbsCurve* const curve = form.ConvertToNurbsCurve(model.factory);
      EXPECT_LT(GapBetween(form, *curve), 1e-12);
      EXPECT_EQ(curve->GetNumberOfControlPoints(), form.GetNumberOfCPsByForm() + pointsMore);
      EXPECT_TRUE(curve->GetKnotVector()->IsPeriodic());
    }
  }
  // SetLimits accepts the length of 9, and the refusal comes with the conversion.
  form.SetLimits(-1, 8);   // more than a period
  EXPECT_EQ(KeyOf([&] { form.ConvertToNurbsCurve(model.factory); }), HyxTalvexInputError::InvalidInputValueBeetweenR);
}

TEST_F(FormGeometry, AnUnlimitedFormRelimitsACurveToItsEndKnots) {
  form.SetLimits(1.5, 2.5);
  // Assigning a form without limits must also clear those set above; otherwise the curve would end
  // up at 1.5 to 2.5 instead of the end knots 0 and 3.
  form = FormOf(Knots, First);   // its former limits no longer count
  HyxCurve* const curve = model.Curve(KnotsOf(1, {-1, 5}, {2, 2}));
  form.Relimit(curve);
  EXPECT_EQ(curve->GetLimits().GetLowParam(), 0);
  EXPECT_EQ(curve->GetLimits().GetHighParam(), 3);
}

TEST_F(FormGeometry, OnlyANewCurveIsPulledOntoItsSurface) {
  const double e = HyxGetDefaultTolerance().ParametricEpsilon();
  // Coordinates that are 5 epsilons outside the surface are moved to its edge, while those 20
  // outside stay. The x of the third point is just inside, so of that point only y moves, to 2.
  const std::vector<HyxMathPoint> points = {
      {1 + 5 * e, -1 - 5 * e, 0}, {1 + 20 * e, -1 - 20 * e, 0}, {5 * e, 2 + 5 * e, 0}};
  form = FormOf(Knots, points);
  HyxPNurbs* const curve = form.ConvertToPNurbs(model.factory, surface);
  ExpectHolds(curve, {{1, -1, 0}, points[1], {5 * e, 2, 0}}, {});
  // Writing into an existing curve keeps even the points that a new curve would have moved.
  form.SetGlobalPNurbs(curve, HyxParameterizationNew);
  ExpectHolds(curve, points, {});
}

TEST_F(FormGeometry, WhatIsMissingOrRemovedIsRefused) {
  EXPECT_EQ(ErrorOf([&] { form.ConvertToNurbsCurve(nullptr); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { Form().ConvertToNurbsCurve(model.factory); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { form.ConvertToPNurbs(model.factory, nullptr); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { form.SetGlobalPNurbs(nullptr, HyxParameterizationNew); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { form.Relimit(nullptr); }), "HyxFatalError");
  // The form has two curves, with the indices 0 and 1, so these are the nearest bad ones on each
  // side.
  for (const int index : {-1, 2}) {
    EXPECT_EQ(KeyOf([&] { form.ConvertToNthNurbsCurve(model.factory, index); }),
              HyxTalvexInternalError::ObjectCreationFailed);
  }

  // The curve is kept across its removal, so that the call below is given a removed curve and not
  // a dangling pointer.
  const HyxKept<HyxNurbsCurve> removed = HyxKeep(form.ConvertToNurbsCurve(model.factory));
  model.factory->Remove(removed.get());
  EXPECT_EQ(ErrorOf([&] { form.SetGlobalNurbsCurve(removed.get(), HyxParameterizationNew); }), "HyxGeoObInError");
}

}
