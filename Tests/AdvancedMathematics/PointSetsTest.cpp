/*
 * Tests containers of points: growth, checked access, sorting and thinning, parameters from chord
 * lengths, and tangents of the spline through the points. Helpers build planar sets and read them
 * back as plain vectors, so that the expectations can be written as lists. Refused input is
 * recognized by the name of the error thrown.
 */
#include "ErrorOf.h"
#include "ExpectNear.h"
#include "HyxMathSetOfPoints.h"
#include "HyxMathSetOfPointsND.h"
#include <cmath>
#include <gtest/gtest.h>
#include <memory>

namespace {
template <class Set = HyxMathSetOfPointsND> Set PlanarPoints(const std::vector<std::pair<double, double>>& points) {
  Set set(2, 0);
  for (const auto& [x, y] : points) set.AddPoint(std::array{x, y}.data());
  return set;
}

std::vector<double> Column(const HyxMathSetOfPointsND& set, int column) {
  std::vector<double> out, point(set.GetDimension());
  for (int i = 0; i < set.GetNumberOfPoints(); ++i) {
    set.GetPoint(i, point.data());
    out.push_back(point[column]);
  }
  return out;
}

std::vector<double> Tangents(const HyxMathSetOfPointsND& set, const std::vector<double>& t) {
  // All first coordinates come first, then all second ones; t needs one parameter per point.
  std::vector<double> out(t.size() * set.GetDimension());
  set.ComputeTangents(t.data(), out.data());
  return out;
}
}

TEST(PointSets, GrowAndRefuseWhatIsNotThere) {
  // Begins with one point already there, so the added one gets index 1 and the enlargement appends
  // a zero at 2.
  HyxMathSetOfPoints set(1);
  set.AddPoint(HyxMathPoint(1, 2, 3));
  set.SetNumberOfElements(3);
  EXPECT_EQ(set.GetPoint(1).y, 2);
  EXPECT_EQ(set.GetPoint(2).z, 0);
  // The array belongs to the caller, who has to delete it.
  const std::unique_ptr<HyxMathPoint[]> copy(set.GetPoints());
  EXPECT_EQ(copy[1].z, 3);

  const int elements[] = {1, 2, 3, 4, 5, 6};
  HyxMathGridOf<int> grid(2, 3, elements);
  // The second index runs fastest: 1 * 3 + 0 is the fourth element.
  EXPECT_EQ(grid.GetPoint(1, 0), 4);
  EXPECT_EQ(ErrorOf([&] { set.GetPoint(3); }), "HyxFatalError");
  // Place 3 exists in the storage, but not in the row, so each index needs its own check.
  EXPECT_EQ(ErrorOf([&] { grid.GetPoint(0, 3); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([] { PlanarPoints({{1, 5}}).SetPoint(0, nullptr); }), "HyxFatalError");
}

TEST(PointSetsND, KeepVectorsWithTheirPointsWhenReordered) {
  HyxMathSetOfPointsNDWithVectors set(1, 4);
  for (const double x : {3.0, 1.0, 2.0, 1.05}) {
    // Ten times the point, so that a vector that lost its point is noticed.
    const double vector = 10 * x;
    set.AddPointWithVector(&x, &vector);
  }
  const auto vectors = [&] {
    std::vector<double> out(set.GetNumberOfPoints());
    for (size_t i = 0; i < out.size(); ++i) set.GetVector(i, &out[i]);
    return out;
  };
  set.RemoveMultiplePoints(0.1, 0);   // 1.05 is too near to 1, though 2 stands between them
  set.Sort(0);
  EXPECT_EQ(Column(set, 0), (std::vector<double>{1, 2, 3}));
  set.AutoInvert();
  EXPECT_EQ(Column(set, 0), (std::vector<double>{3, 2, 1}));
  EXPECT_EQ(vectors(), (std::vector<double>{30, 20, 10}));
  EXPECT_TRUE(set.IsAKindOf("HyxMathSetOfPointsNDWithVectors") && set.IsAKindOf("HyxMathSetOfPointsND"));
}

TEST(PointSetsND, ParametersGrowWithTheChordsAndNeverStandStill) {
  std::vector<double> t(4);
  // The chords are 5, 0 and 5. The repeated point still advances by 1e-5, as equal parameters
  // would leave a span of no length.
  PlanarPoints({{0, 0}, {3, 4}, {3, 4}, {3, 9}}).InitializeParameters(t.data());
  ExpectNear(t, {0, 5, 5 + 1e-5, 10 + 1e-5}, 1e-12);
  // Without any chord the steps are 1.
  PlanarPoints({{1, 1}, {1, 1}, {1, 1}, {1, 1}}).InitializeParameters(t.data());
  ExpectNear(t, {0, 1, 2, 3}, 0);
}

TEST(PointSetsND, TangentsAreThoseOfTheSpline) {
  // The points (t, t^2) are reproduced exactly, end slopes 0 and 8 included, though none were
  // given.
  ExpectNear(Tangents(PlanarPoints({{0, 0}, {1, 1}, {3, 9}, {4, 16}}), {0, 1, 3, 4}), {1, 1, 1, 1, 0, 2, 6, 8}, 1e-13);
  // Two points give the straight line, with slopes 2 / 2 and -1 / 2, and a single one gives zero.
  ExpectNear(Tangents(PlanarPoints({{1, 5}, {3, 4}}), {0, 2}), {1, 1, -0.5, -0.5}, 0);
  ExpectNear(Tangents(PlanarPoints({{1, 5}}), {0}), {0, 0}, 0);

  // (t, t^3), exact with its own end slopes
  auto cubic = PlanarPoints<HyxMathSetOfPointsNDTwoTangents>({{0, 0}, {1, 1}, {3, 27}, {4, 64}});
  cubic.SetFirstTangent(std::array{1.0, 0.0}.data());
  // 3 t^2 is 48 at t = 4.
  cubic.SetLastTangent(std::array{1.0, 48.0}.data());
  ExpectNear(Tangents(cubic, {0, 1, 3, 4}), {1, 1, 1, 1, 0, 3, 27, 48}, 1e-13);

  // The repeated parameter leaves a span of length zero and must be refused.
  EXPECT_EQ(ErrorOf([] { Tangents(PlanarPoints({{0, 0}, {1, 1}, {2, 2}}), {0, 1, 1}); }), "HyxMathInputError");
}

// Uneven parameters, where a wrong weight at the joint shows.
TEST(PointSetsND, TangentsOfAClosedSetPassSmoothlyThroughTheJoint) {
  std::vector<double> t, expected;
  HyxMathSetOfPointsND circle(2, 0);
  for (int i = 0; i <= 60; ++i) {
    // The sine makes the steps uneven but vanishes at i = 60, so the last point falls on the first
    // after one full turn.
    t.push_back((i + 0.3 * std::sin(i * M_PI / 3)) * M_PI / 30);
    circle.AddPoint(std::array{std::cos(t[i]), std::sin(t[i])}.data());
    expected.push_back(-std::sin(t[i]));
  }
  // Appended after all the x slopes, in the order in which the tangents are returned.
  for (const double angle : t) expected.push_back(std::cos(angle));
  circle.SetPeriodic(1);
  // Loose, because a spline with steps of about 0.1 only approximates the circle.
  ExpectNear(Tangents(circle, t), expected, 2e-5);
}
