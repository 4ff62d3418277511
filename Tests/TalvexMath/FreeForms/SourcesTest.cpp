// Free-form multi-forms made from polynomials, point sets, curves and the sides of others.
#include "HyxFrFNurbsMultiForm.h"
#include "HyxTalvexError.h"
#include "TalvexMath/Forms.h"
#include "TalvexMath/NurbsModel.h"
#include <gtest/gtest.h>

namespace {

using Form = HyxFrFNurbsMultiForm;
const HyxTolerance& Tolerance = HyxGetDefaultTolerance();

std::vector<double> CoordinatesOf(std::span<const HyxMathPoint> points) {
  std::vector<double> coordinates;
  for (const HyxMathPoint& point : points) coordinates.insert(coordinates.end(), {point.x, point.y, point.z});
  return coordinates;
}

// The forms alternate: the first point of every form comes before the second point of any.
std::vector<double> CoordinatesOf(const HyxMathNurbsMultiForm& form) {
  return CoordinatesOf({form.GetControlPoints(), static_cast<size_t>(form.GetNumberOfCPs())});
}

}

TEST(FreeFormSources, PolynomialArcsAreMetFarFromTheOriginToo) {
  // x = 1e6 + u^3 on the first arc; each following one goes on from its value, slope and curvature.
  std::vector<double> coefficients;
  // Coefficients are given for each arc by rising power of the parameter from its start. For t =
  // 1, (1 + u)^3 gives 1e6 + 1, 3, 3, 1.
  const auto x = [](double t) { return 1e6 + t * t * t; };
  const auto y = [](double t) { return 5 - t + 0.25 * t * t; };
  for (const double t : {0, 1, 2})
    coefficients.insert(coefficients.end(), {x(t), 3 * t * t, 3 * t, 1, y(t), -1 + 0.5 * t, 0.25, 0});
  const Form form(3, 2, 3, coefficients.data(), Tolerance);
  EXPECT_EQ(form.GetDimension(), 2);
  EXPECT_EQ(MultiplicityAt(form, 0), 4);
  // The inner knots are as multiple as the degree, although the arcs join more smoothly than that.
  EXPECT_EQ(MultiplicityAt(form, 1), 3);
  EXPECT_EQ(MultiplicityAt(form, 3), 4);
  for (const double t : {0.0, 0.7, 1.4, 2.2, 2.99}) EXPECT_LT(PointAt(form, t).DistanceTo({x(t), y(t), 0}), 1e-9) << t;
}

TEST(FreeFormSources, CurvesStandSideBySide) {
  NurbsModel model;
  const HyxKnotVector knots = KnotsOf(1, {0, 1}, {2, 2}), others = KnotsOf(1, {3, 7}, {2, 2});
  const HyxNurbsCurve* curves[] = {model.Curve(knots, {{1, 0, 0}, {2, 0, 0}}),
                                   model.Curve(others, {{3, 0, 0}, {4, 0, 0}}, {5, 6})};
  const Form form(curves, 2, Tolerance);
  // The points of the two curves alternate. The knots come from the first curve, so the range 3 to
  // 7 of the second is dropped, and a curve without weights counts with weight 1.
  EXPECT_TRUE(IsIdentical(form, FormOf(knots, {{1, 0, 0}, {3, 0, 0}, {2, 0, 0}, {4, 0, 0}}, {1, 5, 1, 6})));

  // A curve of degree 2 can't share knots with one of degree 1.
  curves[1] = model.Curve(KnotsOf(2, {0, 1}, {3, 3}));
  EXPECT_EQ(ErrorOf([&] { Form(curves, 2, Tolerance); }), "HyxTalvexInternalError");
  EXPECT_EQ(ErrorOf([&] { Form(curves, 0, Tolerance); }), "HyxFatalError");
}

TEST(FreeFormSources, TheSideOfASurfaceIsContinuedAcrossIt) {
  // The forms are rows of a surface in y; mirrored, they run on in the same way to the other side.
  const HyxMathPoint a(0, 0, 0), b(0, 1, 0), c(0, 2, 1), far(0, 3, 7);
  // Four forms with two control points each, so the points a, b, c and far make up one row across
  // the forms.
  Form rows(FormOf(KnotsOf(1, {0, 1}, {2, 2}), {a, b, c, far, a, b, c, far}));
  rows.SetIndexOffset(3);
  const HyxMathPoint mirrored(0, -1, 0), third(0, -2, 1);   // c - 4 b + 4 a
  // Order 2 gives three forms. The first step across is reversed, from b - a to a - b, while the
  // second difference stays (0, 0, 1): c - 2 b + a on the old side, third - 2 mirrored + a on the
  // new one.
  EXPECT_EQ(CoordinatesOf(Form(rows, 1, -1, 2, Tolerance)),
            CoordinatesOf(std::vector{a, mirrored, third, a, mirrored, third}));
  // Side 2 starts at the last form and runs inwards, and with 0 the neighbouring form is taken as
  // it is.
  EXPECT_EQ(CoordinatesOf(Form(rows, 2, 0, 1, Tolerance)), CoordinatesOf(std::vector{far, c, far, c}));
  EXPECT_EQ(Form(rows, 2, 0, 1, Tolerance).GetIndexOffset(), 3);
}

TEST(FreeFormSources, CountsThatDontFitAreRefused) {
  const HyxKnotVector knots = KnotsOf(1, {0, 1}, {2, 2});
  // Three points are one too few for two forms of degree 1 on these knots, which ask for 2 * 2.
  const HyxMathSetOfPoints three(3);
  const Form two(&three, 3, 1, Tolerance);
  const double coefficients[24] = {};
  const std::pair<const char*, std::function<void()>> cases[] = {
      {"set smaller than the Bezier points", [&] { Form(&three, 2, 2, Tolerance); }},
      {"set smaller than the knots ask", [&] { Form(&three, 0, &knots, 3, 2, nullptr, Tolerance); }},
      {"dimension", [&] { Form(&three, 0, &knots, 4, 1, nullptr, Tolerance); }},
      {"dimension of polynomials", [&] { Form(1, 0, 3, coefficients, Tolerance); }},
      {"no arcs", [&] { Form(-1, 3, 3, coefficients, Tolerance); }},
      {"order of a side", [&] { Form(two, 1, 0, 3, Tolerance); }},
      {"forms for a side", [&] { Form(two, 1, 0, 1, Tolerance); }},
  };
  for (const auto& [name, make] : cases) {
    const HyxKept<HyxError> error = Caught(make);
    ASSERT_TRUE(error) << name;
    EXPECT_EQ(error->GetId(), HyxTalvexInternalError::ObjectCreationFailed) << name;
  }
}

TEST(FreeFormSources, OnlyACopyTakesTheLimits) {
  Form form(FormOf(KnotsOf(1, {0, 1}, {2, 2}), {{1, 0, 0}, {2, 0, 0}}));
  form.SetLimits(0.25, 0.5);
  form.SetIndexOffset(2);
  EXPECT_TRUE(IsIdentical(Form(form), form));
  // The static type chooses the constructor. Through this reference to the base, the same object
  // is taken as a plain multi-form, and its limits and index offset stay behind.
  const HyxMathNurbsMultiForm& base = form;
  const Form shape(base);
  EXPECT_FALSE(shape.IsLimited());
  EXPECT_EQ(shape.GetIndexOffset(), 0);
  EXPECT_EQ(CoordinatesOf(shape), CoordinatesOf(form));
}
