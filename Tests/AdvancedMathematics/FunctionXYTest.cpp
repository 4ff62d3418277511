/*
 * Compares functions of two parameters with answers known another way: difference quotients,
 * sampled values, grids and closed formulas. Small factories build the functions, some nesting
 * others, and a parameterized suite puts each product through the same checks of derivatives,
 * ranges, grids and duplicates. Separate tests then cover the numeric defaults, a denominator
 * shared by fractions, Newton minimization of a squared distance, and surface normals. Fixed
 * random seeds make a failure repeatable.
 */
#include "HyxEquationDistancePtSur.h"
#include "HyxMathNormal.h"
#include "HyxMathPolynomXY.h"
#include "HyxTolerance.h"
#include <cfenv>
#include <functional>
#include <gtest/gtest.h>
#include <random>

namespace {
const HyxTolerance& Standard = HyxGetDefaultTolerance();
typedef std::unique_ptr<HyxMathFunctionXY> Owner;

// A function given by its values alone.
class Plain : public HyxMathFunctionXY {
public:
  explicit Plain(std::function<double(double, double)> f) : _f(std::move(f)) {}
  using HyxMathFunctionXY::Eval;
  // Only the value is overridden, so derivatives, jets and ranges come from the defaults of the
  // base class.
  double Eval(double x, double y) const override { return _f(x, y); }
  const char* IsA() const override { return "Plain"; }
  // What the callable captured by reference is shared by the copy, which must not outlive it.
  HyxMathFunctionXY* Duplicate() const override { return new Plain(*this); }

private:
  std::function<double(double, double)> _f;
};

HyxMathFunctionXY* Polynom() {
  // Degrees 2 and 3 need 3 * 4 = 12 coefficients, the power of x changing slowest. The list dies
  // with the statement, so this relies on the constructor copying it.
  return new HyxMathPolynomXY(2, 3, std::data({1.0, 0.5, -0.3, 0.1, -2.0, 0.4, 0.2, 0.0, 0.3, -0.1, 0.05, 0.02}), 0.5,
                              -0.25);
}

HyxMathFunctionXY* Fraction() {
  // The constant 3 outweighs the other terms for all parameters tested directly, which keeps the
  // denominator away from zero.
  auto* denominator = new HyxMathPolynomXY(2, 2, std::data({3.0, 0.2, 0.1, 0.3, 0.1, 0.0, 0.2, 0.0, 0.05}));
  return new HyxMathFractionXYDel(Polynom(), denominator, Standard, nullptr, 1);
}

// One function cut into patches that begin with their own parameters.
HyxMathFunctionXY* Patches() {
  std::vector<HyxMathFunctionXY*> patches;
  for (int i = 0; i < 6; ++i) patches.push_back(Fraction());
  // 3 by 2 spans take six patches and 4 and 3 borders. All patches are the same fraction, so the
  // borders must show neither in the values nor in the derivatives.
  const double u[] = {-1, 0, 1, 2}, v[] = {-1, 0.5, 2};
  return new HyxMathPiecewiseXYDel(3, u, 2, v, patches.data(), u, v);
}

HyxMathFunctionXY* Scaled() { return new HyxMathScaleFunctionXY(Patches(), 2, 0.5, 0.8); }

HyxMathFunctionXY* Combination() {
  // Static, because the combination gets plain pointers and its operands have to outlive it.
  static const Owner a(Fraction()), b(Polynom());
  return CreateCombination(2, std::data<const HyxMathFunctionXY*>({a.get(), b.get()}), std::data({2.0, -0.5}), 3);
}

// A roof, whose slope jumps.
HyxMathFunctionXY* Roof() {
  // Without given origins each side counts from its own border: the left one reaches 2 * 0.3 =
  // 0.6, where the right one starts. Doubled and lowered by 1, the ridge is at 0.2, between the
  // slopes 4 and -2.
  static const HyxMathPiecewiseXYDel sides(2, std::data({0.0, 0.3, 1.0}), 1, std::data({0.0, 1.0}),
                                           std::data({new HyxMathPolynomXY(1, 0, std::data({0.0, 2.0})),
                                                      new HyxMathPolynomXY(1, 0, std::data({0.6, -1.0}))}),
                                           nullptr, nullptr);
  return CreateCombination(1, std::data<const HyxMathFunctionXY*>({&sides}), std::data({2.0}), -1);
}

HyxMathFunctionXY* RoofAlongY() {
  // The jump lies in the other variable here and no combination is wrapped around it: slopes 2 and
  // -1, ridge at 0.6.
  return new HyxMathPiecewiseXYDel(1, std::data({0.0, 1.0}), 2, std::data({0.0, 0.3, 1.0}),
                                   std::data({new HyxMathPolynomXY(0, 1, std::data({0.0, 2.0})),
                                              new HyxMathPolynomXY(0, 1, std::data({0.6, -1.0}))}),
                                   nullptr, nullptr);
}

HyxMathFunctionXY* Distance() {
  static const Owner x(Fraction()), y(Polynom()), z(Scaled());
  auto* distance = new HyxEquationDistancePtSur(nullptr, x.get(), y.get(), z.get(), Standard);
  // The value is the squared distance to this point, so it has to be set before the first
  // evaluation.
  distance->SetPoint(HyxMathPoint(0.5, -0.2, 0.4));
  return distance;
}

struct Case {
  const char* name;
  HyxMathFunctionXY* (*create)();
  // GoogleTest finds this by the argument type and prints the name instead of the raw bytes of the
  // struct.
  friend void PrintTo(const Case& test, std::ostream* out) { *out << test.name; }
};

struct FunctionXY : testing::TestWithParam<Case> {
  // Every test gets a function of its own from the factory, and the fixed seed below gives it the
  // same parameters in each run.
  Owner f{GetParam().create()};
  std::mt19937 random{1};
  double Parameter() { return std::uniform_real_distribution(-1.0, 2.0)(random); }
};
INSTANTIATE_TEST_SUITE_P(, FunctionXY,
                         testing::Values(Case{"Polynom", Polynom}, Case{"Fraction", Fraction}, Case{"Patches", Patches},
                                         Case{"Scaled", Scaled}, Case{"Combination", Combination}, Case{"Roof", Roof},
                                         Case{"RoofAlongY", RoofAlongY}, Case{"Distance", Distance}),
                         [](const auto& test) { return test.param.name; });
}

// The single methods are compared with differences of the jet, so a disagreement between the two
// ways of evaluation shows as well. Entry 0, the value, has no lower one and is left out.
TEST_P(FunctionXY, DerivativesAreTheDifferencesOfTheLowerOnes) {
  // In the order of EvalJet: the one whose derivative along x, or along y, each of them is.
  constexpr int lowerAlongX[] = {-1, 0, -1, 1, 2, -1, 3, 4, 5, -1};
  // Entry 7, differentiated twice along x and once along y, is the derivative of entry 4 along x
  // and of entry 3 along y. -1 means that there is no lower one in that direction.
  constexpr int lowerAlongY[] = {-1, -1, 0, -1, 1, 2, -1, 3, 4, 5};
  for (int i = 0; i < 50; ++i) {
    const double x = Parameter(), y = Parameter();
    const double single[] = {f->Eval(x, y),
                             f->EvalFirstDerivX(x, y),
                             f->EvalFirstDerivY(x, y),
                             f->EvalSecondDerivX2(x, y),
                             f->EvalSecondDerivXY(x, y),
                             f->EvalSecondDerivY2(x, y),
                             f->EvalThirdDerivX3(x, y),
                             f->EvalThirdDerivX2Y(x, y),
                             f->EvalThirdDerivXY2(x, y),
                             f->EvalThirdDerivY3(x, y)};
    for (int k = 1; k < 10; ++k) {
      for (const bool isAlongX : {true, false}) {
        const int lower = isAlongX ? lowerAlongX[k] : lowerAlongY[k];
        if (lower < 0) continue;
        // Hides the function behind its values, so that the derivative taken below is a numeric
        // one and owes nothing to the formulas under test.
        const Plain values([&](double x, double y) {
          double jet[10];
          f->EvalJet(x, y, 3, jet);
          return jet[lower];
        });
        const double difference = isAlongX ? values.EvalFirstDerivX(x, y) : values.EvalFirstDerivY(x, y);
        // Relative for large derivatives, absolute for small ones. Another seed could put a sample
        // so close to the ridge of a roof that the difference mixes both slopes.
        EXPECT_NEAR(single[k], difference, 1e-8 * (1 + std::abs(single[k])))
            << k << " from " << lower << " at " << x << ", " << y;
      }
    }
  }
}

TEST_P(FunctionXY, RangesHoldAllValuesAndLittleMore) {
  for (const double width : {1.0, 1e-3, 0.0}) {
    for (int i = 0; i < 50; ++i) {
      const double x = Parameter(), y = Parameter();
      HyxMathInterval ranges[6], seen[6];
      f->EvalJet(HyxMathInterval(x, x + width), HyxMathInterval(y, y + width / 2), 2, ranges);
      for (int k = 0; k < 100; ++k) {
        double jet[6];
        // k counts through a 10 by 10 grid, the integer division being intended: 47 stands for 7/9
        // of the width and 4/9 of the height, 99 for the far corner.
        f->EvalJet(x + width * (k % 10) / 9, y + width / 2 * (k / 10) / 9, 2, jet);
        for (int n = 0; n < 6; ++n) {
          ASSERT_TRUE(ranges[n].IsContaining(jet[n])) << x << ", " << y << " + " << width << ", derivative " << n;
          // The first sample has to replace the initial interval, or that would count as seen.
          if (k == 0) seen[n] = HyxMathInterval(jet[n]);
          seen[n].AddInside(HyxMathInterval(jet[n]));
        }
      }
      const double surplus = ranges[0].GetHigh() - ranges[0].GetLow() - (seen[0].GetHigh() - seen[0].GetLow());
      // The surplus may grow only with the square of the width: 1e-4 for a width of 1e-3, and mere
      // rounding for a single point. Bounds that widen in proportion to the box would fail.
      EXPECT_LE(surplus, width < 0.1 ? 1e-12 + 100 * width * width : 100) << x << ", " << y << " + " << width;
    }
  }
}

TEST_P(FunctionXY, GridsAndDuplicatesHaveTheSameValues) {
  const Owner copy(f->Duplicate());
  constexpr int nu = 7, nv = 5;
  double f0[nu * nv], fx[nu * nv], fy[nu * nv], fxx[nu * nv], fxy[nu * nv], fyy[nu * nv];
  // Reaches beyond the outer borders of the patches, while the steps of 0.625 and 0.75 also meet
  // the inner borders at 0 and 0.5. Unequal counts reveal swapped rows and columns.
  f->Eval(HyxMathInterval(-1.25, 2.5), nu, HyxMathInterval(-1, 2), nv, HyxMathMaskUpToSecond, f0, fx, fy, fxx, fxy,
          fyy);
  for (int i = 0; i < nu; ++i) {
    for (int j = 0; j < nv; ++j) {
      double jet[6];
      // The jet comes from the duplicate and the grid from the original, so one comparison checks
      // both.
      copy->EvalJet(-1.25 + 3.75 * i / (nu - 1), -1 + 3.0 * j / (nv - 1), 2, jet);
      const double* const grids[] = {f0, fx, fy, fxx, fxy, fyy};
      for (int k = 0; k < 6; ++k)
        EXPECT_NEAR(grids[k][i * nv + j], jet[k], 1e-12 * (1 + std::abs(jet[k])))
            << i << ", " << j << ", derivative " << k;
    }
  }
}

TEST(FunctionXYDefaults, AreAsExactAsDifferencesCanBe) {
  const Plain f([](double x, double y) { return std::exp(x + 2 * y); });
  const double x = 0.3, y = -0.2;
  double jet[10];
  f.EvalJet(x, y, 3, jet);
  // Each derivative along y brings a factor 2, each along x a factor 1: the last entry, three
  // times along y, is 8.
  const double factors[] = {1, 1, 2, 1, 2, 4, 1, 2, 4, 8};
  // Each further order loses about three digits, as rounding errors are divided by a small step
  // again. The first quotient is exactly 1 and needs no tolerance.
  const double tolerances[] = {0, 1e-9, 1e-9, 1e-6, 1e-6, 1e-6, 1e-3, 1e-3, 1e-3, 1e-3};
  for (int i = 0; i < 10; ++i) EXPECT_NEAR(jet[i] / jet[0], factors[i], factors[i] * tolerances[i]) << i;
  EXPECT_TRUE(f.Eval(HyxMathInterval(0, 1), HyxMathInterval(0, 1), Standard).IsContaining(std::exp(0.77)));
}

TEST(FractionXY, SharesItsDenominatorWhateverIsDeletedFirst) {
  // The address is that of a parameter that is gone after the return, so the polynomial must keep
  // its own copy.
  const auto create = [](double c) { return new HyxMathPolynomXY(0, 0, &c); };
  HyxMathFunctionXY* denominator = create(2);
  // The last argument is 1 for the first fraction on this denominator and 0 for those that join
  // it.
  Owner x(new HyxMathFractionXYDel(create(2), denominator, Standard, nullptr, 1));
  Owner y(new HyxMathFractionXYDel(create(4), denominator, Standard, nullptr, 0));
  Owner z(new HyxMathFractionXYDel(create(6), denominator, Standard, nullptr, 0));
  // The first user goes first, then y right after it was duplicated. The copy and z must still
  // find the denominator: 4 / 2 and 6 / 2.
  x.reset();
  const Owner copy(y->Duplicate());
  y.reset();
  EXPECT_EQ(copy->Eval(0, 0), 2);
  EXPECT_EQ(z->Eval(0, 0), 3);
}

// The height of an eighth of a sphere: constant around its axis, though numerator and denominator aren't.
TEST(FractionXY, RangeShowsThatItDoesNotDependOnAVariable) {
  const double around[] = {1, 0, 1}, height[] = {0, 200, 0}, up[] = {1, 0, 1};   // 1 + u^2, 200 v, 1 + v^2
  double numerator[9], denominator[9];
  for (int i = 0; i < 9; ++i) {
    numerator[i] = around[i / 3] * height[i % 3];
    denominator[i] = around[i / 3] * up[i % 3];
  }
  const HyxMathFractionXYDel z(new HyxMathPolynomXY(2, 2, numerator), new HyxMathPolynomXY(2, 2, denominator), Standard,
                               nullptr, 1);
  HyxMathInterval ranges[3];
  // At v = 0.5 the factor 1 + u^2 cancels, leaving 100 / 1.25 = 80. Dividing the separate ranges,
  // 100 to 200 by 1.25 to 2.5, would give 40 to 160.
  z.EvalJet(HyxMathInterval(0, 1), HyxMathInterval(0.5), 1, ranges);
  EXPECT_TRUE(ranges[0].IsContaining(80));
  EXPECT_LT(ranges[0].GetWidth(), 1e-11);
  EXPECT_LT(ranges[1].GetWidth(), 1e-11);
}

TEST(MinimizeNewton, EndsAtTheNearestPointInsideTheRanges) {
  const Owner u(new HyxMathPolynomXY(1, 0, std::data({0.0, 1.0})));
  const Owner v(new HyxMathPolynomXY(0, 1, std::data({0.0, 1.0})));
  // Has to act as zero without coefficients: the case inside the plane expects 2^2 = 4 from the
  // height alone.
  const Owner null(new HyxMathPolynomXY(0, 0, nullptr));
  const Owner saddle(new HyxMathPolynomXY(1, 1, std::data({0.0, 0.0, 0.0, 1.0})));
  const Plain sphereX([](double u, double v) { return 1e3 * std::cos(v) * std::cos(u); });
  const Plain sphereY([](double u, double v) { return 1e3 * std::cos(v) * std::sin(u); });
  const Plain sphereZ([](double, double v) { return 1e3 * std::sin(v); });
  const Owner roof(Roof());
  // Twice the radius from the centre, so the nearest point is 1000 away, at u = 0.5 and v = 0.
  const HyxMathPoint outside(2e3 * std::cos(0.5), 2e3 * std::sin(0.5), 0);
  struct {
    const char* name;
    const HyxMathFunctionXY *x, *y, *z;
    HyxMathPoint point;
    // Both parameters share low and high. Beyond the corner, (5, -1) ends at (1, 0), with the
    // square 4^2 + 1^2 = 17. Above the ridge the minimum is at a jump of the slope, where no
    // derivative vanishes.
    double startU, startV, low, high, u, v, square;
  } const cases[] = {
      {"plane, beyond a side", u.get(), v.get(), null.get(), {5, 0.4, 0}, 0, 0, 0, 1, 1, 0.4, 16},
      {"plane, beyond a corner", u.get(), v.get(), null.get(), {5, -1, 0}, 0.5, 0.5, 0, 1, 1, 0, 17},
      {"plane, inside", u.get(), v.get(), null.get(), {0.3, 0.4, 2}, 1, 0, 0, 1, 0.3, 0.4, 4},
      {"hyperbolic paraboloid, from its middle", u.get(), v.get(), saddle.get(), {1, 1, 1}, 0, 0, -2, 2, 1, 1, 0},
      {"roof, above its ridge", u.get(), v.get(), roof.get(), {0.3, 0.8, 1.2}, 0.2, 0.4, 0, 1, 0.3, 0.8, 1},
      {"sphere, from far away", &sphereX, &sphereY, &sphereZ, outside, -0.9, 1.2, -1.5, 1.5, 0.5, 0, 1e6},
  };
  for (const auto& test : cases) {
    HyxEquationDistancePtSur distance(nullptr, test.x, test.y, test.z, Standard);
    distance.SetPoint(test.point);
    // Start on the way in, result on the way out.
    double u = test.startU, v = test.startV;
    const HyxMathInterval range(test.low, test.high);
    // The flag stays set until cleared, so each case begins afresh; a division by zero fails the
    // case even if the result is right.
    std::feclearexcept(FE_DIVBYZERO);
    EXPECT_EQ(distance.MinimizeNewton(u, v, range, range, Standard, nullptr), HyxMathSuccess) << test.name;
    EXPECT_FALSE(std::fetestexcept(FE_DIVBYZERO)) << test.name;
    EXPECT_NEAR(u, test.u, 1e-8) << test.name;
    EXPECT_NEAR(v, test.v, 1e-8) << test.name;
    EXPECT_NEAR(distance.Eval(u, v), test.square, 1e-9 * (1 + test.square)) << test.name;
  }
  double x = 0.5, y = 0.5;
  const HyxMathInterval range(0, 1);
  const Plain notANumber([](double, double) { return std::nan(""); });
  // Values that can't be compared must end in a failure code, not in a success at the start.
  EXPECT_EQ(notANumber.MinimizeNewton(x, y, range, range, Standard, nullptr), HyxMathNotFound);

  // At 0 a curvature next to nothing asks for an infinite step, and the whole range is too far.
  const HyxMathPolynomXY almostStraight(3, 0, std::data({0.0, -1.0, 1e-310, 4.0}));
  // y may stay as the former call left it, since the function doesn't depend on it. The step 1 /
  // 2e-310 exceeds the largest double, and going to 1 raises the value from 0 to 3.
  x = 0;
  EXPECT_EQ(almostStraight.MinimizeNewton(x, y, range, range, Standard, nullptr), HyxMathNotFound);
}

TEST(MinimizeNewton, LeavesNoBetterPointNearby) {
  const Owner x(Fraction()), y(Polynom()), z(Scaled());
  HyxEquationDistancePtSur distance(nullptr, x.get(), y.get(), z.get(), Standard);
  const HyxMathInterval range(-1, 2);
  std::mt19937 random(1);
  std::uniform_real_distribution<double> coordinate(-3, 3), parameter(-1, 2);
  for (int i = 0; i < 1000; ++i) {
    distance.SetPoint(HyxMathPoint(coordinate(random), coordinate(random), coordinate(random)));
    double u = parameter(random), v = parameter(random);
    ASSERT_EQ(distance.MinimizeNewton(u, v, range, range, Standard, nullptr), HyxMathSuccess) << i;
    for (const auto& [du, dv] : {std::pair(1e-3, 0.0), {-1e-3, 0.0}, {0.0, 1e-3}, {0.0, -1e-3}}) {
      // Clamped, since a better point outside the range is no objection. On a border the neighbour
      // may be the result itself.
      const double nearby = distance.Eval(std::clamp(u + du, -1.0, 2.0), std::clamp(v + dv, -1.0, 2.0));
      ASSERT_GE(nearby, distance.Eval(u, v) - 1e-9) << i;
    }
  }
}

TEST(Normal, IsThatOfASphereWithItsDerivatives) {
  const Plain x([](double u, double v) { return std::cos(v) * std::cos(u); });
  const Plain y([](double u, double v) { return std::cos(v) * std::sin(u); });
  const Plain z([](double, double v) { return std::sin(v); });
  const Plain null([](double, double) { return 0; });
  const HyxMathNormal normal(&x, &y, &z, 0, 0);
  HyxMathVector n, nu, nv, nuu, nuv, nvv;
  const double u = 0.4, v = 0.3;   // the normal is the point itself
  EXPECT_EQ(normal.Eval(u, v, HyxMathMaskUpToSecond, &n, &nu, &nv, &nuu, &nuv, &nvv), HyxMathSuccess);
  const HyxMathFunctionXY* const coordinates[] = {&x, &y, &z};
  for (int i = 0; i < 3; ++i) {
    double jet[6];
    coordinates[i]->EvalJet(u, v, 2, jet);
    const double actual[] = {n[i], nu[i], nv[i], nuu[i], nuv[i], nvv[i]};
    // The normal is made from first derivatives, so its second derivatives need third ones of the
    // surface, which are differences here and the least exact.
    for (int k = 0; k < 6; ++k) EXPECT_NEAR(actual[k], jet[k], k < 3 ? 1e-6 : 1e-3) << i << ", derivative " << k;
  }

  // cos v vanishes, and with it the derivative along u, so the cross product of the first
  // derivatives gives no direction.
  EXPECT_EQ(normal.Eval(0, HyxPIBY2, HyxMathMaskValue, &n), HyxMathSuccess);   // a pole
  EXPECT_NEAR(n.z, 1, 1e-6);
  // All points lie on the x axis and both tangents are parallel. The vector must come back as
  // zero, not as the normal of the pole still in n.
  EXPECT_EQ(HyxMathNormal(&x, &null, &null, 0, 0).Eval(0.5, 0.5, HyxMathMaskValue, &n), HyxMathSingular);
  EXPECT_EQ(n.Norm(), 0);
}
