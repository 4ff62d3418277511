// Multi-forms turned into curves of a model.
#include "TalvexMath/Forms.h"
#include "TalvexMath/HeldFactory.h"
#include <gtest/gtest.h>

namespace {

typedef HyxMathNurbsMultiForm Form;

const HyxKnotVector Knots = KnotsOf(1, {0, 1, 3}, {2, 1, 2});
const std::vector<HyxMathPoint> First = {{0.1, 0.2, 0}, {0.3, 0.4, 0}, {0.5, 0.6, 0}}, Second = {{1, 2, 3}, {4, 5, 6}, {7, 8, 9}};

struct FormGeometry : testing::Test {
  FormGeometry() { form.SetIndexOffset(2); }

  template <class Held = HeldCurve> static void ExpectHolds(HyxCurve* curve, const std::vector<HyxMathPoint>& points, const std::vector<double>& weights) {
    const Held& held = *static_cast<Held*>(curve->IsQelKb());
    Form expected = FormOf(Knots, points, weights);
    expected.SetIndexOffset(2);
    EXPECT_TRUE(IsIdentical(FormOf(*held.knots, held.points, held.weights), expected));
  }

  // Of the four ways to a curve.
  std::vector<std::pair<double, double>> LimitsOfCurves(const Form& source) {
    HyxNurbsCurve* const curve = model.Add<HeldCurve>(Knots)->Interface();
    HyxPNurbs* const onSurface = model.Add<HeldPCurve>(surface, Knots)->Interface();
    source.SetGlobalNurbsCurve(curve, HyxParameterizationKept);
    source.SetGlobalPNurbs(onSurface, HyxParameterizationKept);
    std::vector<std::pair<double, double>> all;
    for (const HyxCurve* made :
         std::vector<HyxCurve*>{curve, onSurface, source.ConvertToNurbsCurve(model.Factory()), source.ConvertToPNurbs(model.Factory(), surface)}) {
      EXPECT_EQ(made->GetLimits().GetReference(), made->GetParamReference());
      all.emplace_back(made->GetLimits().GetLowParam(), made->GetLimits().GetHighParam());
    }
    return all;
  }

  HeldFactory model;
  HyxSurface* const surface = model.Add<HeldSurface>(KnotsOf(1, {0, 1}, {2, 2}), KnotsOf(1, {-1, 2}, {2, 2}))->Interface();
  Form form = FormOf(Knots, {First[0], Second[0], First[1], Second[1], First[2], Second[2]}, {1, 4, 2, 5, 3, 6});
};

TEST_F(FormGeometry, ANewCurveIsOneFormWithTheIndexOffset) {
  ExpectHolds(form.ConvertToNurbsCurve(model.Factory()), First, {1, 2, 3});
  ExpectHolds(form.ConvertToNthNurbsCurve(model.Factory(), 1), Second, {4, 5, 6});
  HyxPNurbs* const onSurface = form.ConvertToPNurbs(model.Factory(), surface);
  ExpectHolds<HeldPCurve>(onSurface, First, {1, 2, 3});
  EXPECT_EQ(onSurface->GetSurface(), surface);
  EXPECT_EQ(form.GetKnotVector()->GetIndexOffset(), 0);

  form.RemoveWeights(0);
  ExpectHolds(form.ConvertToNurbsCurve(model.Factory()), First, {});
}

TEST_F(FormGeometry, AGivenCurveTakesTheFirstForm) {
  HeldCurve* const curve = model.Add<HeldCurve>(KnotsOf(2, {5, 6}, {3, 3}), Second);
  form.SetGlobalNurbsCurve(curve->Interface(), HyxParameterizationKept);
  ExpectHolds(curve->Interface(), First, {1, 2, 3});
  EXPECT_EQ(curve->option, HyxParameterizationKept);

  HeldPCurve* const onSurface = model.Add<HeldPCurve>(surface, KnotsOf(2, {5, 6}, {3, 3}), Second);
  form.SetGlobalPNurbs(onSurface->Interface(), HyxParameterizationKept);
  ExpectHolds<HeldPCurve>(onSurface->Interface(), First, {1, 2, 3});
  EXPECT_EQ(onSurface->option, HyxParameterizationKept);
  EXPECT_EQ(onSurface->surface, surface);
}

TEST_F(FormGeometry, CurvesGetTheLimitsUnlessThePieceLiesOutsideThem) {
  EXPECT_EQ(LimitsOfCurves(form), std::vector(4, std::pair(0., 3.)));
  form.SetLimits(1.5, 2.5);
  EXPECT_EQ(LimitsOfCurves(form), std::vector(4, std::pair(1.5, 2.5)));

  const double cut = 1;
  Form** const pieces = form.Explode(&cut, 1);
  const std::unique_ptr<Form> outside(pieces[0]), inside(pieces[1]);
  std::free(pieces);
  ASSERT_EQ(outside->IsLimited(), 2);
  EXPECT_EQ(LimitsOfCurves(*outside), std::vector(4, std::pair(0., 1.)));
}

TEST_F(FormGeometry, AnUnlimitedFormRelimitsACurveToItsEndKnots) {
  form.SetLimits(1.5, 2.5);
  form = FormOf(Knots, First);   // its former limits no longer count
  HyxCurve* const curve = model.Add<HeldCurve>(KnotsOf(1, {-1, 5}, {2, 2}))->Interface();
  form.Relimit(curve);
  EXPECT_EQ(curve->GetLimits().GetLowParam(), 0);
  EXPECT_EQ(curve->GetLimits().GetHighParam(), 3);
}

TEST_F(FormGeometry, OnlyANewCurveIsPulledOntoItsSurface) {
  const double e = HyxGetDefaultTolerance().ParametricEpsilon();
  const std::vector<HyxMathPoint> points = {{1 + 5 * e, -1 - 5 * e, 0}, {1 + 20 * e, -1 - 20 * e, 0}, {5 * e, 2 + 5 * e, 0}};
  form = FormOf(Knots, points);
  HyxPNurbs* const curve = form.ConvertToPNurbs(model.Factory(), surface);
  ExpectHolds<HeldPCurve>(curve, {{1, -1, 0}, points[1], {5 * e, 2, 0}}, {});
  form.SetGlobalPNurbs(curve, HyxParameterizationNew);
  ExpectHolds<HeldPCurve>(curve, points, {});
}

TEST_F(FormGeometry, WhatIsMissingOrRemovedIsRefused) {
  EXPECT_EQ(ErrorOf([&] { form.ConvertToNurbsCurve(nullptr); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { Form().ConvertToNurbsCurve(model.Factory()); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { form.ConvertToPNurbs(model.Factory(), nullptr); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { form.SetGlobalPNurbs(nullptr, HyxParameterizationNew); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { form.Relimit(nullptr); }), "HyxFatalError");
  for (const int index : {-1, 2}) EXPECT_EQ(KeyOf([&] { form.ConvertToNthNurbsCurve(model.Factory(), index); }), 0x20002u);

  const HyxKept<HyxNurbsCurve> removed = HyxKeep(form.ConvertToNurbsCurve(model.Factory()));
  model.factory->Remove(removed.get());
  EXPECT_EQ(ErrorOf([&] { form.SetGlobalNurbsCurve(removed.get(), HyxParameterizationNew); }), "HyxGeoObInError");
}

}
