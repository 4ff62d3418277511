#include "ErrorOf.h"
#include "HyxMathAxis.h"
#include <cstring>
#include <gtest/gtest.h>

TEST(Vector, NormalizesAnyLength) {
  for (const double length : {1e-300, 1e-100, 1.0, 1e200}) {
    HyxMathVector v(0, 3 * length, 4 * length);
    v.Normalize();
    EXPECT_NEAR(v.y, 0.6, 1e-15) << length;
    EXPECT_NEAR(v.z, 0.8, 1e-15) << length;
  }
  HyxMathVector null(0, 0, 0);
  null.Normalize();
  EXPECT_EQ(null.x, 1);
}

TEST(Vector, MeasuresAnglesExactlyNearTheirEnds) {
  EXPECT_DOUBLE_EQ(HyxMathI.AngleTo({1, 1e-9, 0}), 1e-9);
  EXPECT_DOUBLE_EQ(HyxMathI.AngleTo({-2, 0, 0}), HyxPI);
  EXPECT_EQ(HyxMathVector(-1, -1, -1).AngleTo({0, 0, 0}), 0);
}

TEST(Plane, TurnsItsSecondDirectionAndReadsBackUnchanged) {
  const HyxMathVector first(0.3, 0.7, -2);
  for (const HyxMathVector& second : {HyxMathVector(5, 0.1, 0.2), first + HyxMathVector(0, 1e-8, 0)}) {
    const HyxMathPlane plane({1, 2, 3}, first, second);
    EXPECT_NEAR(plane.U * plane.V, 0, 1e-15);
    EXPECT_NEAR(plane.V.Norm(), 1, 1e-15);
    EXPECT_GT(plane.V * second, 0);

    const HyxMathPlane again(plane.Origin, plane.U, plane.V);
    EXPECT_EQ(std::memcmp(&again, &plane, sizeof plane), 0);

    const HyxMathPoint2D foot = plane.Projection(plane.EvalPoint(4, -5) + 7 * (plane.U ^ plane.V));
    EXPECT_NEAR(foot.x, 4, 1e-14);
    EXPECT_NEAR(foot.y, -5, 1e-14);
  }
}

TEST(Frames, RefuseDependentDirections) {
  const HyxMathPoint p(1, 1, 1), q(2, 3, 4), far(3, 5, 7);
  EXPECT_EQ(ErrorOf([&] { HyxMathPlane(p, q, far); }), "HyxMathInputError");
  EXPECT_EQ(ErrorOf([&] { HyxMathPlane(p, p, far); }), "HyxMathInputError");
  EXPECT_EQ(ErrorOf([&] { HyxMathPlane(p, HyxMathVector(std::nan(""), 0, 0), HyxMathJ); }), "HyxMathInputError");
  HyxMathPlane plane(p, HyxMathJ, HyxMathK);
  EXPECT_EQ(plane.Set(q, HyxMathI, -HyxMathI), 1);
  EXPECT_EQ(plane.Origin.x, 1);

  HyxMathAxis axis;
  EXPECT_EQ(ErrorOf([&] { axis.SetDirections(HyxMathJ, HyxMathI, {1, 1, 1e-11}); }), "HyxMathInputError");
  EXPECT_EQ(axis.First.x, 1);
  axis.SetDirections(HyxMathJ, {2, 0, 0}, {1, 0, 1});   // left-handed and oblique
  EXPECT_EQ(axis.Second.x, 1);
}

TEST(Line2D, CrossesAnother) {
  HyxMathLine2D line, other;
  ASSERT_EQ(line.Set({1, 1}, {3, 1}), S_OK);
  EXPECT_EQ(line.Set({1, 1}, {1, 1}), E_FAIL);
  EXPECT_EQ(line.Project({2, 8}), 0.5);
  double s = -1;
  other.Set({0, 5}, {7, 5});
  EXPECT_EQ(line.Intersect(other, s), 0);
  EXPECT_EQ(s, -1);
  other.Set({5, 5}, {5, 6});
  EXPECT_EQ(line.Intersect(other, s), 1);
  EXPECT_EQ(s, 2);
}

TEST(CircleArc2D, RunsCounterClockwiseThroughTheMiddlePoint) {
  const auto at = [](double degrees) {
    const double angle = degrees * HyxDegreeToRadian;
    return HyxMathPoint2D(2 + 5 * std::cos(angle), 3 + 5 * std::sin(angle));
  };
  const std::tuple<double, double, double, double, double> arcs[] = {
      // a, b, c; start and end
      {10, 50, 100, 10, 100},      // counter-clockwise
      {100, 50, 10, 10, 100},      // clockwise
      {300, 10, 40, 300, 400},     // across 0
      {40, 10, 300, 300, 400},     // clockwise across 0
      {1, 180, 359, 1, 359},       // almost a whole turn
      {-1e-13, 50, 100, 0, 100},   // from 0, but for rounding
  };
  for (const auto& [a, b, c, start, end] : arcs) {
    const HyxMathCircleArc2D arc(at(a), at(b), at(c));
    SCOPED_TRACE(testing::Message() << a << " " << b << " " << c);
    EXPECT_NEAR(arc.Center.x, 2, 1e-14);
    EXPECT_NEAR(arc.Center.y, 3, 1e-14);
    EXPECT_NEAR(arc.Radius, 5, 1e-14);
    EXPECT_NEAR(arc.StartAngle, start * HyxDegreeToRadian, 1e-14);
    EXPECT_NEAR(arc.EndAngle, end * HyxDegreeToRadian, 1e-14);
  }
  EXPECT_EQ(ErrorOf([&] { HyxMathCircleArc2D({0, 0}, {1, 1}, {3, 3}); }), "HyxMathInputError");
  EXPECT_EQ(ErrorOf([&] { HyxMathCircleArc2D({0, 0}, {1, 1}, {0, 0}); }), "HyxMathInputError");
}
