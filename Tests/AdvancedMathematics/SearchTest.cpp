/*
 * Runs root searches, extremum searches and image computations on functions whose answers are
 * known beforehand, and compares places or bounds with them. One-variable cases go through Find,
 * which turns a search into a pair of diagnostic and abscissas. Polynom supplies functions with
 * exact coefficients, while Given supplies functions known by sampling alone, so the same search
 * is tried with and without knowledge of the structure. Tolerances on places measure the distance
 * along the axis, not the height of the function. An empty list of places asserts that nothing is
 * reported. The last tests go through GetImage and check bounds from both sides.
 */
#include "ExpectNear.h"
#include "HyxMathCombinationX.h"
#include "HyxMathPolynomX.h"
#include "HyxMathPolynomXY.h"
#include "HyxMathSearch.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxTolerance.h"
#include <gtest/gtest.h>
#include <numeric>

namespace {
typedef std::vector<double> Values;
typedef HyxMathDiagnostic (*Search)(const HyxMathFunctionX*, const HyxMathInterval&, const HyxMathAttrList&,
                                    HyxSoftwareConfiguration*, HyxMathSetOfPointsND&);

// The set of points has dimension 1, so GetPoint writes one double per point and can fill the
// vector directly. Solving, minimizing and maximizing share one signature, which lets the caller
// choose the search by passing its function.
std::pair<HyxMathDiagnostic, Values> Find(Search search, const HyxMathFunctionX& function, double low, double high) {
  HyxMathSetOfPointsND found(1, 0);
  const HyxMathDiagnostic diagnostic = search(&function, HyxMathInterval(low, high), HyxMathAttrList(), nullptr, found);
  Values values(found.GetNumberOfPoints());
  for (size_t i = 0; i < values.size(); ++i) found.GetPoint(i, &values[i]);
  return {diagnostic, values};
}

// Coefficients go by rising power: {-2, 1} is t - 2, with degree 1. The list needs at least one
// entry, since the degree is its size less one. The final 0.0 is the origin of the variable;
// sphereAt below passes another one.
HyxMathPolynomX Polynom(const Values& coefficients) {
  return {static_cast<int>(coefficients.size()) - 1, coefficients.data(), 0.0};
}

// A function that gives nothing but its values.
class Given : public HyxMathBasisFunctionX {
public:
  explicit Given(double (*f)(double)) : HyxMathBasisFunctionX(HyxGetDefaultTolerance(), 0), _f(f) {}
  const char* IsA() const override { return "Given"; }
  HyxMathFunctionX* Duplicate() const override { return new Given(*this); }
  using HyxMathBasisFunctionX::Eval;
  // Overriding one overload of Eval hides the inherited ones, which is why the using declaration
  // stands before it.
  double Eval(const double& t) const override { return _f(t); }

private:
  // A plain function pointer takes lambdas without captures only. Constants that such a lambda
  // uses, like now further down, must therefore be constexpr.
  double (*_f)(double);
};
}

TEST(Search, FindsAllRoots) {
  struct Case {
    const char* name;
    HyxMathPolynomX polynom;
    Values roots;
    double tolerance;
  };
  // The first cubic is (0.3 - t)(t - 0.5)^2, so its double root counts once. The second is (t -
  // 0.5)^2 + 1e-6, which stays above 0. In the gentle case the exact root is -5e-9, outside the
  // interval, but the value at 0 is just 5e-12 and the end itself is expected as root.
  const Case cases[] = {
      {"simple and double", Polynom({0.075, -0.55, 1.3, -1}), {0.3, 0.5}, 1e-6},
      {"nearly touching", Polynom({0.250001, -1, 1}), {}, 0},
      {"triple", Polynom({-0.027, 0.27, -0.9, 1}), {0.3}, 1e-5},
      {"both ends", Polynom({0, -1, 1}), {0, 1}, 1e-12},
      {"moved out by rounding", Polynom({1e-16, 1}), {0}, 1e-12},
      {"moved out farther on a gentle slope", Polynom({5e-12, 1e-3}), {0}, 1e-12},
      {"constant", Polynom({1}), {}, 0},
  };
  for (const auto& [name, polynom, roots, tolerance] : cases) {
    SCOPED_TRACE(name);
    // An interval without a root still gives HyxMathSuccess, with an empty list; HyxMathNotFound
    // is kept for the inputs at the end of this test.
    const auto [diagnostic, found] = Find(SolveFunctionX, polynom, 0, 1);
    EXPECT_EQ(diagnostic, HyxMathSuccess);
    ExpectNear(found, roots, tolerance);
  }
  ExpectNear(Find(SolveFunctionX, Given(std::sin), 1, 10).second, {M_PI, 2 * M_PI, 3 * M_PI}, 1e-11);
  // Three inputs have no list of roots to give: a function that is 0 everywhere, one that is NaN
  // everywhere, and an interval with an infinite end. The last one is refused even though t - 2
  // has its root at 2.
  const std::pair nothingFound(HyxMathNotFound, Values());
  EXPECT_EQ(Find(SolveFunctionX, Polynom({0}), 0, 1), nothingFound);
  EXPECT_EQ(Find(SolveFunctionX, Given([](double) { return std::nan(""); }), 0, 1), nothingFound);
  EXPECT_EQ(Find(SolveFunctionX, Polynom({-2, 1}), -std::numeric_limits<double>::infinity(), 5), nothingFound);
}

TEST(Search, FindsTheRootsOfWhatFades) {
  // At t = 50 the factor exp(-t) is about 2e-22, so a fixed threshold on the height would take the
  // whole tail for 0. Each integer from 0 to 50 must still come out as a separate root, both ends
  // included.
  const Given bell([](double t) { return std::exp(-t) * std::sin(M_PI * t); });
  Values roots(51);
  std::iota(roots.begin(), roots.end(), 0);
  ExpectNear(Find(SolveFunctionX, bell, 0, 50).second, roots, 1e-9);
}

TEST(Search, FindsRootsThatLieNearTogetherOnALongLine) {
  constexpr double end = 3.5e6, place = 1234.5, radius = 10;
  // The squared distance from the centre of a sphere, less that of the sphere.
  const auto sphereAt = [&](double distance) {
    const double c[] = {distance * distance - radius * radius, 0, 1};
    return HyxMathPolynomX(2, c, place);
  };
  const struct {
    const char* name;
    double distance;
    Values roots;
    double tolerance;
  } cases[] = {{"through the middle", 0, {place - 10, place + 10}, 1e-8},
               {"near the rim", 9.999999, {place - std::sqrt(20e-6), place + std::sqrt(20e-6)}, 1e-6},
               {"touching", 10, {place}, 2e-3},
               {"just outside", 10.0001, {}, 0}};
  for (const auto& [name, distance, roots, tolerance] : cases) {
    SCOPED_TRACE(name);
    ExpectNear(Find(SolveFunctionX, sphereAt(distance), -end, end).second, roots, tolerance);
  }
}

TEST(Search, FindsRootsInAShortIntervalFarFrom0) {
  constexpr double now = 1.7e9;   // a time in seconds
  // Doubles near 1.7e9 lie about 2.4e-7 apart, so places can't be resolved finer than that, and
  // the tolerance of 1e-5 allows for it. The sine passes 0 every 0.1, five times within the
  // interval.
  const Given vibration([](double t) { return std::sin(10 * M_PI * (t - now)); });
  ExpectNear(Find(SolveFunctionX, vibration, now + 0.05, now + 0.55).second,
             {now + 0.1, now + 0.2, now + 0.3, now + 0.4, now + 0.5}, 1e-5);
}

TEST(Search, TellsRootsFromPolesAndJumps) {
  // A change of sign alone doesn't make a root. The pole at 0.5 is the middle of the interval,
  // where halving meets the infinite value itself. The case "at a jump" has no exact zero, but its
  // value 1e-9 at 0.5 is near enough to count.
  const struct {
    const char* name;
    double (*f)(double);
    Values roots;
  } cases[] = {{"odd", [](double t) { return 1 / (t - 0.3); }, {}},
               {"odd, met exactly", [](double t) { return 1 / (t - 0.5); }, {}},
               {"even", [](double t) { return 1 / (t - 0.3) / (t - 0.3); }, {}},
               {"at an end", [](double t) { return 1 / t - 2; }, {0.5}},
               {"between roots", [](double t) { return std::tan(10 * t); }, {0, M_PI / 10, M_PI / 5, 3 * M_PI / 10}},
               {"no pole, but an infinite slope", [](double t) { return std::sqrt(t); }, {0}},
               {"jump", [](double t) { return t < 0.3 ? t - 1 : t + 2; }, {}},
               {"jump between roots", [](double t) { return t < 0.3 ? t - 0.2 : t - 0.4; }, {0.2, 0.4}},
               {"at a jump", [](double t) { return t < 0.5 ? t - 2 : t - 0.5 + 1e-9; }, {0.5}},
               {"three jumps",
                [](double t) { return t - 0.5 + 0.02 * std::clamp(std::floor((t - 0.497) / 0.002), -1.0, 2.0) - 0.01; },
                {}},
               {"step within the resolution", [](double t) { return t < 0.3 ? t - 0.3002 : t - 0.2997; }, {0.3}},
               {"wall between a fillet and a round edge",
                [](double t) {
                  // Both sides reach the wall with an infinite slope, at heights -0.001 and 0.001.
                  // This gap of 0.002 is no root, although the smaller step of 0.0005 in the case
                  // before is one.
                  const double below = std::max(0.3 - t, 0.0), above = std::min(t - 0.3, 0.01);
                  return t < 0.3 ? (below < 0.01 ? -std::sqrt(below * (0.02 - below)) : -0.01) - 0.001
                                 : 0.001 + std::sqrt(above * (0.02 - above));
                },
                {}},
               {"one of many steps", [](double t) { return float(3e4 + 100 * t) - 30030.001; }, {0.3 + 0x1p-10 / 100}}};
  // In the last case, floats near 30030 lie 2^-9 apart, so the value changes halfway, at 30030 +
  // 2^-10, or t = 0.3 + 2^-10 / 100. It goes from -0.001 to about 0.00095 there, and since the
  // whole function consists of such steps, this one counts as a root.
  for (const auto& [name, f, roots] : cases) {
    SCOPED_TRACE(name);
    ExpectNear(Find(SolveFunctionX, Given(f), 0, 1).second, roots, 1e-10);
  }
  // The same pole at 0.5 as in the table, but built as a quotient of polynomials instead of a
  // function known by its values.
  const HyxMathFractionXDel fraction(new HyxMathPolynomX(Polynom({1})), new HyxMathPolynomX(Polynom({-0.5, 1})),
                                     HyxGetDefaultTolerance());
  ExpectNear(Find(SolveFunctionX, fraction, 0, 1).second, {}, 0);
}

// The functions of users, less others. Their ranges come from samples.
TEST(Search, FindsRootsOfWhatIsMadeOfOwnFunctions) {
  // The features are short against the interval of 100. The rise is 0.4 wide and equals 20.05
  // where |t - 38.65| = 0.15. Square roots give NaN outside their domain, and the search has to
  // get past that: (t - 38)(38.4 - t) is 0.0144 at 38.04 and at 38.36.
  const struct {
    const char* name;
    double (*measured)(double);
    double (*due)(double);
    Values roots;
  } cases[] = {{"a short rise",
                [](double t) { return 20 + std::clamp(0.2 - std::abs(t - 38.65), 0.0, 0.1); },
                [](double) { return 20.05; },
                {38.5, 38.8}},
               {"begins late", [](double t) { return std::sqrt(t - 30); }, [](double) { return 5.0; }, {55}},
               {"exists only for a while",
                [](double t) { return std::sqrt((t - 38) * (38.4 - t)); },
                [](double) { return 0.12; },
                {38.04, 38.36}},
               {"a small difference of large heights",
                [](double t) { return 500 * std::cos(t / 20) + std::sin(M_PI * t / 30); },
                [](double t) { return 500 * std::cos(t / 20); },
                {0, 30, 60, 90}}};
  for (const auto& [name, measured, due, roots] : cases) {
    SCOPED_TRACE(name);
    const HyxMathCombinationXDel difference(
        2, std::data<const HyxMathFunctionX*>({new Given(measured), new Given(due)}), std::data({1.0, -1.0}), 0);
    ExpectNear(Find(SolveFunctionX, difference, 0, 100).second, roots, 1e-9);
  }
  // The first piece of a law ends before the next one begins.
  const HyxMathPiecewiseXDel law(
      2, std::data({0.0, 50.0, 100.0}),
      std::data<HyxMathFunctionX*>(
          {new Given([](double t) { return std::sqrt(20 - t) + 1; }), new HyxMathPolynomX(Polynom({-20, 1}))}));
  ExpectNear(Find(SolveFunctionX, law, 0, 100).second, {70}, 1e-9);

  // A short piece of an exact law crosses 0 between two steps.
  const auto piece = [](double from, double slope) {
    return static_cast<HyxMathFunctionX*>(new HyxMathPolynomX(Polynom({from, slope})));
  };
  // The middle piece is -0.2 + 8 (t - 41.84), which is 0 at 41.865. The jump from 1 to -0.2 at its
  // start is no root. The added sine moves the root by at most 0.001 / 8 = 1.25e-4, which the
  // tolerance covers.
  const HyxMathFunctionX* const parts[] = {
      new HyxMathPiecewiseXDel(3, std::data({0.0, 41.84, 41.89, 100.0}),
                               std::data({piece(1, 0), piece(-0.2, 8), piece(1, 0)})),
      new Given([](double t) { return 0.001 * std::sin(t); })};
  const HyxMathCombinationXDel withOffset(2, parts, std::data({1.0, 1.0}), 0);
  ExpectNear(Find(SolveFunctionX, withOffset, 0, 100).second, {41.865}, 2e-4);
}

TEST(Search, FindsTheAbsoluteExtremumAmongLocalOnes) {
  const Given waves([](double t) { return std::sin(t) + t / 10; });
  const double offset = std::acos(-0.1);   // where the slope is 0
  // Each wave lies 0.2 pi higher than the one before it. The lowest place is therefore the first
  // local minimum, near 4.61, and the highest is the last local maximum, near 14.24.
  ExpectNear(Find(MinimizeFunctionX, waves, 1, 17).second, {2 * M_PI - offset}, 1e-7);
  ExpectNear(Find(MaximizeFunctionX, waves, 1, 17).second, {4 * M_PI + offset}, 1e-7);

  const HyxMathPolynomX parabola = Polynom({3, -0.6, 1});
  ExpectNear(Find(MinimizeFunctionX, parabola, 0, 1).second, {0.3}, 1e-12);
  // The highest place of this parabola is an end: 3.4 at 1 against 3 at 0. A constant has its
  // largest value everywhere, and the lower end of the interval is the answer.
  ExpectNear(Find(MaximizeFunctionX, parabola, 0, 1).second, {1}, 0);
  ExpectNear(Find(MaximizeFunctionX, Polynom({5}), 2, 4).second, {2}, 0);
}

TEST(Search, KnowsTheStepsOfAFunction) {
  // The radius of a cup along its height. It steps back at the shoulder.
  const HyxMathPiecewiseXDel cup(
      2, std::data({0.0, 60.0, 100.0}),
      std::data({new HyxMathPolynomX(Polynom({25, 5.0 / 60})), new HyxMathPolynomX(Polynom({24, 9.0 / 40}))}));
  // The radius grows to 30 at 60, drops to 24 and grows to 33. It passes 28 at 36 and again after
  // the shoulder; the drop through 28 adds no root. At 60 itself the value is 30, so the minimum
  // 24 is approached from the right but never taken, and still 60 is expected.
  const Given sameCup([](double t) { return t <= 60 ? 25 + 5 * t / 60 : 24 + 9 * (t - 60) / 40; });
  for (const HyxMathFunctionX* const radius :
       {static_cast<const HyxMathFunctionX*>(&cup), static_cast<const HyxMathFunctionX*>(&sameCup)}) {
    SCOPED_TRACE(radius->IsA());
    const HyxMathCombinationX above28(1, &radius, std::data({1.0}), -28);
    ExpectNear(Find(SolveFunctionX, above28, 0, 100).second, {36, 60 + 4 / 9.0 * 40}, 1e-9);
    ExpectNear(Find(MinimizeFunctionX, *radius, 0, 100).second, {60}, 1e-3);
    ExpectNear(Find(MaximizeFunctionX, *radius, 0, 70).second, {60}, 1e-3);
  }
}

TEST(Search, FindsOneRootWhereALawStepsBackAsItPasses0) {
  const struct {
    const char* name;
    Values breaks;
    std::vector<Values> pieces;   // as polynomials of the way from their start
    // Zeros closer than the resolution merge. In the first case the law passes 0 at 50 - 2e-4,
    // drops back at 50 and passes 0 again at 50 + 3e-4, which gives one root. In "comes back" the
    // two places are 1.8e-3 apart and both are kept. A jump from -4e-4 to 4e-4 is small enough to
    // count as a root.
    Values roots;
  } cases[] = {
      {"passes 0 three times", {0, 50, 100}, {{2e-4 - 50, 1}, {-3e-4, 1}}, {50}},
      {"passes 0 three times, in the middle", {-50, 0, 50}, {{2e-4 - 50, 1}, {-3e-4, 1}}, {0}},
      {"comes back", {0, 50, 100}, {{9e-4 - 25, 0.5}, {-5e-5, -1}}, {50 - 18e-4, 50}},
      {"a signal goes on, off and on",
       {0, 50, 50.003, 50.006, 100},
       {{-4e-4}, {4e-4}, {-4e-4}, {4e-4}},
       {50, 50.003, 50.006}},
      {"a pump stalls, and is started again",
       {0, 20000, 20001, 20002, 20003, 43200},
       {{-5e-4}, {-5e-4, 1e-3}, {-5e-4}, {-5e-4, 1e-3}, {5e-4}},
       {20000.5, 20001, 20002.5}},
  };
  for (const auto& [name, breaks, pieces, roots] : cases) {
    SCOPED_TRACE(name);
    std::vector<HyxMathFunctionX*> arcs;
    for (const Values& piece : pieces) arcs.push_back(new HyxMathPolynomX(Polynom(piece)));
    const HyxMathPiecewiseXDel law(arcs.size(), breaks.data(), arcs.data());
    ExpectNear(Find(SolveFunctionX, law, breaks.front(), breaks.back()).second, roots, 1e-3);
  }
}

// A road in the mountains is straight, and an arc from x = 3 on. Rounding of its height hides where the arc begins.
TEST(Search, FindsEachLevelOfAnAccelerationThatJumpsOnce) {
  // The second derivative is 0 before 3 and 2 / 400 = 0.005 after it. The levels below lie near
  // the bottom, in the middle and near the top of that jump, so each must be met at 3.
  const Given road([](double x) { return 1000 + 0.01 * x + std::pow(std::max(x - 3, 0.0), 2) / 400; });
  const std::unique_ptr<HyxMathFunctionX> slope(road.CreateDeriv()), bend(slope->CreateDeriv());
  const HyxMathFunctionX* const parts[] = {bend.get()};
  for (const double level : {0.0003, 0.0025, 0.0047}) {
    const HyxMathCombinationX above(1, parts, std::data({1.0}), -level);
    ExpectNear(Find(SolveFunctionX, above, 0, 10).second, {3}, 1e-3);
  }
}

TEST(Search, FindsTheSteepestPlaceOfALawWithManySteps) {
  constexpr int count = 610;
  std::vector<double> breaks = {0};
  std::vector<HyxMathFunctionX*> arcs;
  for (int i = 0; i < count; ++i) {
    // Sines stay within 1, so arc 401 with slope 2 is the steepest. Its slope is constant, which
    // makes any place from 401 to 402 right: the middle is expected, with half a length as
    // tolerance.
    const double slope = i == 401 ? 2 : std::sin(i);
    arcs.push_back(new HyxMathPolynomX(Polynom({i % 7 * 1e-3, slope})));
    breaks.push_back(i + 1);
  }
  const HyxMathPiecewiseXDel law(count, breaks.data(), arcs.data());
  const HyxMathFunctionX* const laws[] = {&law};
  const HyxMathCombinationX twice(1, laws, std::data({2.0}), 0);
  // Evaluates the law at t / 2, so the steepest arc stretches to 802 to 804. It takes a duplicate
  // because law itself is still used in the table.
  const std::unique_ptr<HyxMathFunctionX> slower(
      HyxMathFunctionX::CreateCompositionXDel(law.Duplicate(), new HyxMathPolynomX(Polynom({0, 0.5}))));
  const struct {
    const char* name;
    const HyxMathFunctionX* function;
    double scale;
  } cases[] = {{"law", &law, 1}, {"twice as high", &twice, 1}, {"half as fast", slower.get(), 2}};
  for (const auto& [name, function, scale] : cases) {
    const std::unique_ptr<HyxMathFunctionX> slope(function->CreateDeriv());
    ExpectNear(Find(MaximizeFunctionX, *slope, 0, count * scale).second, {401.5 * scale}, 0.5 * scale);
  }
}

TEST(Search, FindsWhatIsNarrowInAFunctionGivenByItsValues) {
  // Away from 0.4 this looks like a rising line with one root. Only within 0.02 of it does the
  // cubic factor fold back and add the two outer ones.
  const Given undercut([](double t) {
    const double x = t - 0.4, square = 0.02 * 0.02;
    return x * (x * x - square) / (x * x + square);
  });
  ExpectNear(Find(SolveFunctionX, undercut, 0, 1).second, {0.38, 0.4, 0.42}, 1e-10);
  // The tip touches 0 without a change of sign, so it must be found as a lowest place.
  const Given tip([](double t) { return std::abs(t - 0.500003); });
  ExpectNear(Find(SolveFunctionX, tip, 0, 1).second, {0.500003}, 1e-6);
  // The slope is 0 where the fall of the peak makes up for the rise of t: 8e4 x = 1 near the top,
  // which moves the maximum by 1 / 8e4.
  const Given bend([](double t) { return t + 4 * std::exp(-1e4 * (t - 0.7) * (t - 0.7)); });
  ExpectNear(Find(MaximizeFunctionX, bend, 0, 1).second, {0.7 + 1 / 8e4}, 1e-7);
}

namespace {
// An hour of readings, one each second, that are joined by straight lines.
double ReadingAt(int second) { return std::sin(second / 900.0) + 0.1 * std::sin(7.0 * second * second); }
double NoisyReadings(double t) {
  // The cap keeps the last segment in use at t = 3600, where the weight becomes 1 and the last
  // reading comes out.
  const int second = std::min(static_cast<int>(t), 3599);
  return std::lerp(ReadingAt(second), ReadingAt(second + 1), t - second);
}
double HighestReading() {
  // Straight lines between readings reach their highest value at a reading, so comparing the whole
  // seconds is enough. On a tie the earlier second stays.
  int highest = 0;
  for (int second = 1; second <= 3600; ++second)
    if (ReadingAt(second) > ReadingAt(highest)) highest = second;
  return highest;
}
}

TEST(Search, FindsTheLargestOfValuesAlone) {
  // The expected place is 0.3 throughout, even where the largest value is only approached, as
  // before the drop. The plateau between two steps is just 0.0003 wide. Rounding to four decimals
  // makes the top flat for about 0.007 on each side, which is why that case has a wide tolerance.
  const struct {
    const char* name;
    double (*f)(double);
    double tolerance;
  } cases[] = {{"before a drop", [](double t) { return t < 0.3 ? t : t - 0.8; }, 1e-10},
               {"between two steps", [](double t) { return (t >= 0.3) * (2 - t) - (t > 0.3003) * 1.9; }, 1e-10},
               {"at a tip", [](double t) { return t < 0.3 ? 2 * t : 0.9 - t; }, 1e-10},
               {"at the end of the domain", [](double t) { return -std::sqrt(0.3 - t); }, 1e-10},
               {"on values of four decimals", [](double t) { return std::round(1e4 * t * (0.6 - t)) * 1e-4; }, 0.01},
               {"on a narrow peak", [](double t) { return std::exp(-1e6 * (t - 0.3) * (t - 0.3)) - t / 2; }, 1e-6}};
  for (const auto& [name, f, tolerance] : cases) {
    SCOPED_TRACE(name);
    ExpectNear(Find(MaximizeFunctionX, Given(f), 0, 1).second, {0.3}, tolerance);
  }
  ExpectNear(Find(MaximizeFunctionX, Given(NoisyReadings), 0, 3600).second, {HighestReading()}, 1e-8);
  const Given fading([](double t) { return std::exp(-t); });
  // Unlike the root search above, this search is expected to accept an infinite end.
  ExpectNear(Find(MaximizeFunctionX, fading, 0, std::numeric_limits<double>::infinity()).second, {0}, 0);
}

namespace {
// Coefficients of the quadratic with these Bezier points.
Values Quadratic(double a, double b, double c) { return {a, 2 * (b - a), a - 2 * b + c}; }

std::pair<double, double> GetImage(const HyxMathFunctionXY& function) {
  double low, high;
  const HyxMathInterval unit(0, 1);
  ComputeOptimalImageFunctionXY(&function, unit, unit, HyxGetDefaultTolerance(), HyxMathAttrScaleOption({1}, {1, 1}),
                                low, high);
  return {low, high};
}
}

TEST(Search, ImageOfASurfaceReachesItsHighestLine) {
  // A quarter of a cylinder around its highest line, with u along the arc.
  const double radius = 100, cosine = std::sqrt(0.5);
  const auto alongU = [](const Values& c) { return new HyxMathPolynomXY(2, 0, c.data()); };
  // At u = 0.5 the numerator is radius (1 + cosine) / 2 and the denominator (1 + cosine) / 2,
  // which gives the radius; both ends give radius * cosine.
  const HyxMathFractionXYDel x(alongU(Quadratic(radius * cosine, radius, radius * cosine)),
                               alongU(Quadratic(1, cosine, 1)), HyxGetDefaultTolerance(), nullptr, 1);
  const auto [low, high] = GetImage(x);
  EXPECT_LE(low, radius * cosine);
  EXPECT_NEAR(low, radius * cosine, 1e-9);
  EXPECT_GE(high, radius);
  EXPECT_NEAR(high, radius, 1e-9);
}

// (u - 0.3)^2 + (v - 0.6)^2 - u v / 2: the lowest place lies inside, the highest one at a corner.
TEST(Search, ImageIsNeverTooSmall) {
  // The power of v runs fastest: entry 3 i + j belongs to u^i v^j, so -0.5 at index 4 is the term
  // in u v.
  const double c[] = {0.45, -1.2, 1, -0.6, -0.5, 0, 1, 0, 0};
  const auto [low, high] = GetImage(HyxMathPolynomXY(2, 2, c));
  const double u = 0.48, v = 0.72;   // where both slopes are 0
  const double lowest = (u - 0.3) * (u - 0.3) + (v - 0.6) * (v - 0.6) - u * v / 2;
  // The bounds may lie outside the true range by up to 1e-11 but never inside it, hence a
  // one-sided check beside each near one. The highest value 0.85 is at u = 1, v = 0.
  EXPECT_LE(low, lowest);
  EXPECT_NEAR(low, lowest, 1e-11);
  EXPECT_GE(high, 0.85);
  EXPECT_NEAR(high, 0.85, 1e-11);
}
