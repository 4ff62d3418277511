/*
 * Checks the length, closedness and boxes that a multi-form derives from its control points,
 * against numbers worked out by hand or against points sampled on the curves. Lists of control
 * points hold the forms interleaved: point one of each form, then point two of each. The results
 * cover the forms together, as a mean length, one verdict on closedness and one box.
 */
#include "HyxMathBox.h"
#include "TalvexMath/Forms.h"
#include "TalvexMath/NurbsModel.h"
#include <gtest/gtest.h>

namespace {

std::vector<double> BoundsOf(const HyxMathBox& box) {
  return {box.Low.x, box.High.x, box.Low.y, box.High.y, box.Low.z, box.High.z};
}

}

TEST(FormPolygon, HasTheMeanLengthOfItsForms) {
  // The legs are 5 and 2 in the first form, 1 and 2 in the second. With 0.5 and 1, half of each
  // first leg counts.
  const HyxMathNurbsMultiForm forms =
      FormOf(KnotsOf(1, {0, 1, 2}, {2, 1, 2}), {{0, 0, 0}, {9, 0, 0}, {3, 4, 0}, {9, 0, 1}, {3, 4, 2}, {9, 0, 3}});
  EXPECT_EQ(forms.GetPolygonLength(), (7 + 3) / 2);
  EXPECT_EQ(forms.Get3DPolygonLength(0.5, 1, nullptr), (2.5 + 0.5) / 2);
  EXPECT_EQ(HyxMathNurbsMultiForm().GetPolygonLength(), 0);
}

TEST(FormPolygon, IsMeasuredThroughASurfaceInThePlane) {
  NurbsModel model;
  const HyxKnotVector range = KnotsOf(1, {0, 10}, {2, 2}), knots = KnotsOf(1, {0, 1, 2}, {2, 1, 2});
  // (2 u, 0, 10 v)
  HyxSurface* const surface = model.Surface(range, range, {{0, 0, 0}, {0, 0, 100}, {20, 0, 0}, {20, 0, 100}});
  const HyxMathPoint points[] = {{0, 0, 0}, {4, 0, 0}, {4, 3, 0}};
  // In dimension 2 the points are surface parameters, so the legs 4 and 3 become 8 and 30 in
  // space; half the first and all of the second make 34.
  for (const auto& [dimension, length] : {std::pair(2, 4 + 30), {3, 2 + 3}}) {
    HyxMathNurbsMultiForm form;
    form.Set(points, false, &knots, dimension, 1, nullptr, nullptr);
    EXPECT_DOUBLE_EQ(form.Get3DPolygonLength(0.5, 2, surface), length);
  }
}

TEST(FormPolygon, IsClosedWhenEveryFormIs) {
  const std::vector<std::tuple<const char*, double, double, int>> cases = {
      {"within the tolerance", 0.01, 0.02, 1},
      {"beyond it", 0.03, 0.02, 0},
      {"beyond a tenth of the length", 0.5, 1, 0},
      {"not a number", NAN, 1, 0},
  };
  for (const auto& [name, gap, tolerance, isClosed] : cases) {
    SCOPED_TRACE(name);
    // The first form closes exactly, so the gap in the second decides.
    EXPECT_EQ(FormOf(KnotsOf(2, {0, 1}, {3, 3}), {{0, 0, 0}, {0, 0, 0}, {1, 0, 0}, {1, 0, 0}, {0, 0, 0}, {0, gap, 0}})
                  .IsClosed(tolerance),
              isClosed);
  }
}

TEST(FormBox, OfAnArcHoldsItsPointsAndIsTighterWhenExact) {
  ForEachRandomForm([](const HyxMathNurbsMultiForm& form, std::mt19937&) {
    const auto knots = form.GetKnotVector()->Knots();
    for (int arc = 1; arc <= form.GetKnotVector()->GetNumberOfArcs(); ++arc) {
      HyxMathBox rough, exact;
      // The wider margin keeps rounding from pushing the exact box out of the rough one.
      ASSERT_EQ(form.ArcBox(arc, 2e-12, rough, false), 0);
      ASSERT_EQ(form.ArcBox(arc, 1e-12, exact, true), 0);
      EXPECT_TRUE(rough.IsContaining(exact));
      HyxMathBox points;
      for (const double ratio : {0.0, 0.5, 0.9999}) {
        for (const int index : {1, 2})
          points.AddInside(PointAt(form, std::lerp(knots[arc - 1], knots[arc], ratio), index));
      }
      EXPECT_TRUE(exact.IsContaining(points));
    }
  });
}

TEST(FormBox, SpansTheControlPointsWithAMargin) {
  using Bounds = std::vector<double>;
  const HyxKnotVector knots = KnotsOf(2, {0, 1, 2}, {3, 1, 3});
  const std::vector<HyxMathPoint> points = {{0, 0, 0}, {2, 2, 0}, {6, 0, 0}, {8, -2, 4}};
  HyxMathNurbsMultiForm form = FormOf(knots, points);
  HyxMathBox box;
  form.ArcBox(1, 1, box, false);
  EXPECT_EQ(BoundsOf(box), (Bounds{-1, 7, -1, 3, -1, 1}));
  // The exact arc ends at (4, 1, 0), midway between its second and third control points, so x
  // reaches 4 + 1 instead of 6 + 1.
  form.ArcBox(1, 1, box, true);
  EXPECT_EQ(BoundsOf(box), (Bounds{-1, 5, -1, 3, -1, 1}));
  // A number outside the arcs 1 and 2 also resets the box to zeros.
  for (const int arc : {0, 3}) EXPECT_EQ(form.ArcBox(arc, 1, box, true), 1);
  EXPECT_EQ(BoundsOf(box), Bounds(6, 0));

  EXPECT_EQ(form.ComputeMFMaxBox(1, box), 0);
  EXPECT_EQ(BoundsOf(box), (Bounds{-1, 9, -3, 3, -1, 5}));
  // In dimension 2, z gets no margin.
  form.Set(points.data(), false, &knots, 2, 1, nullptr, nullptr);
  form.ComputeMFMaxBox(1, box);
  EXPECT_EQ(BoundsOf(box), (Bounds{-1, 9, -3, 3, 0, 0}));
  EXPECT_EQ(HyxMathNurbsMultiForm().ComputeMFMaxBox(1, box), 1);
  EXPECT_EQ(BoundsOf(box), Bounds(6, 0));
}
