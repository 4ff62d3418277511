/*
 * Tests sampling and interpolation of a planar curve that turns ever faster, and the moving of a
 * spline's start. The curve offers values only; the interpolator turns a few starting parameters
 * into nodes with two derivatives, and the gap between the rebuilt quintics and the curve is then
 * measured. The last test works on nodes of t^2, where the expected result has a closed formula.
 */
#include "HyxMatchSplineCurve.h"
#include "HyxMathExplicitInterpol.h"
#include "HyxMathInterval.h"
#include "HyxMathPolynomX.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxMathVectorialFunctionX.h"
#include "HyxTolerance.h"
#include <array>
#include <gtest/gtest.h>

namespace {
// Turns faster and faster: (cos t^2, sin t^2). Gives its values only.
class Spiral : public HyxMathVectorialFunctionX {
public:
  Spiral() : HyxMathVectorialFunctionX(nullptr, 2, HyxGetDefaultTolerance()) {}
  using HyxMathVectorialFunctionX::Eval;
  void Eval(double t, double* f) override {
    f[0] = std::cos(t * t);
    f[1] = std::sin(t * t);
  }
};

typedef std::array<double, 2> Point;

std::vector<Point> GetPoints(const HyxMathSetOfPointsND& set) {
  // For planar sets only: each point is written into an array of two numbers.
  std::vector<Point> points(set.GetNumberOfPoints());
  for (size_t i = 0; i < points.size(); ++i) set.GetPoint(i, points[i].data());
  return points;
}
std::vector<double> GetNumbers(const HyxMathSetOfPointsND& set) {
  std::vector<double> numbers(set.GetNumberOfPoints());
  // For sets of dimension 1 only; a second coordinate would land in the next number.
  for (size_t i = 0; i < numbers.size(); ++i) set.GetPoint(i, &numbers[i]);
  return numbers;
}

struct Nodes {
  // Parallel sets: the same index means the same node in all four.
  HyxMathSetOfPointsND parameters{1, 0}, values{2, 0}, first{2, 0}, second{2, 0};

  // Largest distance from the spiral, of the quintics between neighbouring nodes.
  double GetGap() const {
    Spiral spiral;
    const auto t = GetNumbers(parameters);
    const auto p = GetPoints(values), d = GetPoints(first), e = GetPoints(second);
    double gap = 0;
    for (size_t i = 0; i + 1 < t.size(); ++i) {
      // The ends are left out, as a quintic meets its nodes there by construction.
      for (const double share : {0.1, 0.3, 0.5, 0.9}) {
        const double at = t[i] + share * (t[i + 1] - t[i]);
        Point expected;
        spiral.Eval(at, expected.data());
        for (int c = 0; c < 2; ++c) {
          double quintic[6];
          HyxMathHermiteQuintic(p[i][c], d[i][c], e[i][c], p[i + 1][c], d[i + 1][c], e[i + 1][c], t[i + 1] - t[i],
                                quintic);
          // The coefficients count from the left node, hence the origin t[i]. The gap is the
          // largest difference in one coordinate, not the length of the error.
          gap = std::max(gap, std::abs(HyxMathPolynomX(5, quintic, t[i]).Eval(at) - expected[c]));
        }
      }
    }
    return gap;
  }
};

Nodes Interpolate(double tolerance, std::vector<double> initial, int maxDepth = 0) {
  Spiral spiral;
  // The interpolator expects the square of the tolerance.
  HyxMathExplicitInterpol interpol(nullptr, 2, &spiral, tolerance * tolerance, HyxGetDefaultTolerance());
  // 1 lets each given span be halved once; with 0 the nodes are added as the tolerance demands.
  interpol.SetMaxDepth(maxDepth);
  HyxMathSetOfPointsND start(1, 0), source(1, 0);
  for (const double t : initial) start.AddPoint(&t);
  Nodes nodes;
  nodes.parameters.AddPoint(initial.data());   // is dropped
  interpol.Run(start, nodes.parameters, nodes.values, nodes.first, nodes.second, source);
  EXPECT_EQ(GetNumbers(source), GetNumbers(nodes.parameters));
  return nodes;
}
}

TEST(VectorialFunction, SamplesFollowItWithinTheResolution) {
  Spiral spiral;
  HyxMathSetOfPointsNDWithVectors values(2, 0);
  HyxMathSetOfPointsND parameters(1, 0);
  spiral.Sample(HyxMathInterval(0, 4), &values, &parameters, nullptr);
  EXPECT_EQ(spiral.GetDiagnostic(), HyxMathSuccess);
  const auto t = GetNumbers(parameters);
  // Stops here if there are too few, since the lines below index from both ends.
  ASSERT_GT(t.size(), 9u);
  EXPECT_EQ(t.front(), 0);
  EXPECT_EQ(t.back(), 4);
  EXPECT_LT(t[t.size() - 1] - t[t.size() - 2], t[1] - t[0]);   // denser where it turns faster
  for (size_t i = 0; i + 1 < t.size(); ++i) {
    Point p[2], d[2], middle;
    for (int end : {0, 1}) {
      values.GetPoint(i + end, p[end].data());
      values.GetVector(i + end, d[end].data());
    }
    spiral.Eval((t[i] + t[i + 1]) / 2, middle.data());
    // The middle of the cubic through both ends with their slopes. For t^2 from 0 to 2 it is (0 +
    // 4) / 2 + 2 * (0 - 4) / 8 = 1, as it should be.
    for (int c = 0; c < 2; ++c)
      EXPECT_NEAR((p[0][c] + p[1][c]) / 2 + (t[i + 1] - t[i]) * (d[0][c] - d[1][c]) / 8, middle[c], 1e-3);
  }

  // An empty range is refused, and the parameters of the former run must survive.
  spiral.Sample(HyxMathInterval(2, 2), &values, &parameters, nullptr);
  EXPECT_EQ(spiral.GetDiagnostic(), HyxMathInconsistentInput);
  EXPECT_EQ(GetNumbers(parameters), t);
}

TEST(ExplicitInterpol, AddsNodesUntilTheQuinticsFollowTheFunction) {
  const Nodes coarse = Interpolate(1e-3, {0, 1, 4});
  const Nodes fine = Interpolate(1e-6, {0, 1, 4});
  const Nodes single = Interpolate(1e-6, {0, 1, 4}, 1);
  EXPECT_LT(coarse.GetGap(), 2e-3);
  EXPECT_LT(fine.GetGap(), 2e-6);
  EXPECT_LT(coarse.values.GetNumberOfPoints(), fine.values.GetNumberOfPoints());
  // One halving gives 0.5 and 2.5 and then ends, though the tolerance is far from met.
  EXPECT_EQ(GetNumbers(single.parameters), (std::vector<double>{0, 0.5, 1, 2.5, 4}));
}

TEST(MatchSplineCurve, MovesTheStartAndKeepsAllElse) {
  HyxMathSetOfPointsND parameters(1, 3), values(1, 3), first(1, 3), second(1, 3);   // of t^2
  const double nodes[] = {0, 1, 4};
  for (const double& t : nodes) {
    parameters.AddPoint(&t);
    values.AddPoint(std::array{t * t}.data());
    first.AddPoint(std::array{2 * t}.data());
    second.AddPoint(std::array{2.0}.data());
  }
  HyxMatchSplineCurve* curve =
      HyxCreateMatchSplineCurve(HyxGetDefaultTolerance(), nullptr, parameters, values, first, second);
  // The slope 9 must leave no trace: the next call gives a value alone, and the slope of t^2, 0,
  // applies again.
  curve->SetStart(std::array{7.0}.data(), std::array{9.0}.data());
  curve->SetStart(std::array{1.0}.data());   // replaces the slope too
  EXPECT_EQ(curve->Run(), 0);
  // The results are in the sets, which Run changes in place, so the curve can go before they are
  // read.
  Remove(curve);

  for (int i = 0; i < 3; ++i) {   // 1 - 10 s^3 + 15 s^4 - 6 s^5 was added
    const double t = nodes[i], s = t / 4;
    // The added term falls from 1 to 0 with no slope or curvature at either end. At t = 1, s is
    // 0.25 and the value 2 - 0.1035 = 1.8965; at t = 4 it stays 16.
    EXPECT_NEAR(GetNumbers(values)[i], t * t + 1 - s * s * s * (10 - 15 * s + 6 * s * s), 1e-14);
    // s is t / 4, so the first derivative is divided by 4 and the second by 16.
    EXPECT_NEAR(GetNumbers(first)[i], 2 * t - 30 * s * s * (1 - s) * (1 - s) / 4, 1e-14);
    EXPECT_NEAR(GetNumbers(second)[i], 2 - 60 * s * (1 - s) * (1 - 2 * s) / 16, 1e-14);
  }

  // Sets of unequal length give no curve, so there is nothing to remove.
  second.RemoveAll();
  EXPECT_EQ(HyxCreateMatchSplineCurve(HyxGetDefaultTolerance(), nullptr, parameters, values, first, second), nullptr);
}
