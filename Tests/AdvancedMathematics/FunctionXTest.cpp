/*
 * Checks functions of one variable: their derivatives against differences, their ranges against
 * samples, their copies, and the integrals, roots and steps found from them. The parameterized
 * tests run over a table of builders, and the fixture owns the function that a builder returns.
 * Other tests wrap a lambda in Plain, so that what they call beyond the value is the general
 * method of the base class. Expected numbers are mostly worked out by hand from short polynomials,
 * and exact equality is asked for where the arithmetic should leave no rounding.
 */
#include "ErrorOf.h"
#include "HyxMathCombinationX.h"
#include "HyxMathPolynomX.h"
#include "HyxTolerance.h"
#include <functional>
#include <gtest/gtest.h>
#include <random>

namespace {
const HyxTolerance& Standard = HyxGetDefaultTolerance();

// A function given by its values alone.
class Plain : public HyxMathFunctionX {
public:
  explicit Plain(std::function<double(double)> f) : _f(std::move(f)) {}
  using HyxMathFunctionX::Eval;
  // Overriding one Eval hides the others of the base by name, so the using-declaration is needed
  // to call Eval with an interval or a mask.
  double Eval(const double& t) const override { return _f(t); }
  const char* IsA() const override { return "Plain"; }
  // The copy holds the same captures, so what a lambda captured by reference must outlive the copy
  // too.
  HyxMathFunctionX* Duplicate() const override { return new Plain(*this); }

private:
  std::function<double(double)> _f;
};

// Coefficients start at the constant and belong to powers of t - origin: {1, 2, 3} about 1 gives 1
// + 2 + 3 = 6 at t = 2. The list must not be empty.
HyxMathPolynomX* Polynom(std::vector<double> coefficients, double origin = 0) {
  return new HyxMathPolynomX(static_cast<int>(coefficients.size()) - 1, coefficients.data(), origin);
}

HyxMathFunctionX* Quintic() { return Polynom({1, 2, -3, 0, 0.5, 1}, 0.25); }

HyxMathFunctionX* Fraction() {
  // The denominator has no real root, as 0.3 * 0.3 - 4 * 2 * 0.4 is negative, so the fraction is
  // smooth for all parameters.
  return new HyxMathFractionXDel(Polynom({1, -2, 0.5, 1}, 1), Polynom({2, 0.3, 0.4}), Standard);
}

// One polynomial cut into arcs.
HyxMathFunctionX* Arcs() {
  std::vector<HyxMathPolynomX*> arcs;
  const std::vector<double> breaks = {-1, 0, 0.5, 2};
  for (int i = 0; i < 3; ++i) {
    arcs.push_back(Polynom({3, -1, 0.4, 0.1, -0.05}));
    // An arc counts its parameter from its own low break, so the coefficients are rewritten about
    // that break.
    arcs.back()->ApplyFormalShiftOnVariable(breaks[i]);
  }
  return new HyxMathPiecewiseXDel(3, breaks.data(), arcs.data());
}

HyxMathFunctionX* Combination() {
  const HyxMathFunctionX* f[] = {Fraction(), Arcs()};
  return new HyxMathCombinationXDel(2, f, std::data({2.0, -1.5}), 4);
}

// Its slope jumps.
HyxMathFunctionX* Kink() {
  // The first arc reaches 0.6 at 0.3, and the second starts from 0.6 there. Doubled and lowered by
  // 1, the value is 0.2 on both sides, while the slope goes from 4 to -2.
  const HyxMathFunctionX* const f[] = {
      new HyxMathPiecewiseXDel(2, std::data({0.0, 0.3, 1.0}), std::data({Polynom({0, 2}), Polynom({0.6, -1})}))};
  return new HyxMathCombinationXDel(1, f, std::data({2.0}), -1);
}

HyxMathFunctionX* Composition() {
  // The outer function comes first: this is the fraction of a quadratic of the arcs.
  return HyxMathFunctionX::CreateCompositionXDel(
      Fraction(), HyxMathFunctionX::CreateCompositionXDel(Polynom({0.1, 0.5, 0.2}), Arcs()));
}

// The combination is deleted as soon as its derivative exists, so the derivative must not lean on
// it.
HyxMathFunctionX* Derivative() { return std::unique_ptr<HyxMathFunctionX>(Combination())->CreateDeriv(); }

struct Case {
  const char* name;
  HyxMathFunctionX* (*create)();
  // GoogleTest finds this through the type of its argument, and then prints the name instead of
  // the bytes of the struct.
  friend void PrintTo(const Case& test, std::ostream* out) { *out << test.name; }
};

struct FunctionX : testing::TestWithParam<Case> {
  std::unique_ptr<HyxMathFunctionX> f{GetParam().create()};
  // The fixed seed lets a failure be repeated.
  std::mt19937 random{1};
  // The parameters go beyond the ends of the arcs, which are -1 and 2, so the continuation past
  // the ends is tested as well.
  double Parameter() { return std::uniform_real_distribution(-1.5, 2.5)(random); }
};
INSTANTIATE_TEST_SUITE_P(, FunctionX,
                         testing::Values(Case{"Polynom", Quintic}, Case{"Fraction", Fraction}, Case{"Arcs", Arcs},
                                         Case{"Combination", Combination}, Case{"Kink", Kink},
                                         Case{"Composition", Composition}, Case{"Derivative", Derivative}),
                         [](const auto& test) { return test.param.name; });

std::vector<double> Coefficients(const HyxMathPolynomX& p) {
  return {p.GetCoefficients(), p.GetCoefficients() + p.GetDegree() + 1};
}

}

TEST_P(FunctionX, DerivativesAreTheDifferencesOfTheValues) {
  // The derivatives of a Plain come from differences of what it wraps. Wrapping the first and the
  // second derivative too means that each order is checked by one difference of the order below,
  // which loses far fewer digits than repeated differences of the values.
  const Plain value([this](double t) { return f->Eval(t); });
  const Plain first([this](double t) { return f->EvalFirstDeriv(t); });
  const Plain second([this](double t) { return f->EvalSecondDeriv(t); });
  for (int i = 0; i < 100; ++i) {
    const double t = Parameter();
    SCOPED_TRACE(t);
    double values[3];
    f->Eval(t, HyxMathMaskUpToSecond, values, values + 1, values + 2);
    // Asking for several orders at once must not change the value, even in its last bit.
    EXPECT_EQ(values[0], f->Eval(t));
    // The limit is relative for large derivatives and absolute for small ones: about 1e-6 for a
    // slope of 100, and 1e-8 near 0.
    EXPECT_NEAR(values[1], value.EvalFirstDeriv(t), 1e-8 * (1 + std::abs(values[1])));
    EXPECT_NEAR(values[2], first.EvalFirstDeriv(t), 1e-8 * (1 + std::abs(values[2])));
    EXPECT_NEAR(f->EvalThirdDeriv(t), second.EvalFirstDeriv(t), 2e-4 * (1 + std::abs(f->EvalThirdDeriv(t))));
  }
}

TEST_P(FunctionX, RangesHoldAllValuesAndLittleMore) {
  // Width 0 asks for the range at a single parameter, which must still hold the value there.
  for (const double width : {1.0, 1e-3, 0.0}) {
    for (int i = 0; i < 100; ++i) {
      const double low = Parameter();
      const HyxMathInterval t(low, low + width);
      const HyxMathInterval ranges[] = {f->Eval(t), f->EvalFirstDeriv(t), f->EvalSecondDeriv(t)};
      HyxMathInterval seen[3];
      for (int k = 0; k <= 50; ++k) {
        double values[3];
        f->Eval(low + width * k / 50, HyxMathMaskUpToSecond, values, values + 1, values + 2);
        for (int order = 0; order < 3; ++order) {
          ASSERT_TRUE(ranges[order].IsContaining(values[order]))
              << t.GetLow() << " + " << width << ", derivative " << order;
          // The first sample replaces whatever a new interval holds, and the others widen it.
          if (k == 0) seen[order] = HyxMathInterval(values[order]);
          seen[order].AddInside(HyxMathInterval(values[order]));
        }
      }
      // The ranges of derivatives are those of the formula, which are wider.
      if (width > 0.1 || GetParam().create == Derivative) continue;
      // The samples show nearly the true range, and the surplus over it may grow with the square
      // of the width. At width 1e-3 and second derivatives from -1 to 1 the limit is 50 * 1e-6 * 3
      // = 1.5e-4, so a surplus as large as the width itself fails. At width 0, rounding alone is
      // allowed.
      const double surplus = ranges[0].GetHigh() - ranges[0].GetLow() - (seen[0].GetHigh() - seen[0].GetLow());
      EXPECT_LE(surplus,
                1e-12 + 50 * width * width * (1 + std::abs(ranges[2].GetHigh()) + std::abs(ranges[2].GetLow())))
          << low << " + " << width;
    }
  }
}

TEST_P(FunctionX, DuplicatesOutliveIt) {
  const double t = Parameter();
  const double value = f->Eval(t);
  const double slope = f->EvalFirstDeriv(t);
  const std::unique_ptr<HyxMathFunctionX> copies[] = {std::unique_ptr<HyxMathFunctionX>(f->Duplicate()),
                                                      std::unique_ptr<HyxMathFunctionX>(f->DeepDuplicate()),
                                                      std::unique_ptr<HyxMathFunctionX>(f->CreateDeriv())};
  EXPECT_STREQ(copies[0]->IsA(), f->IsA());
  EXPECT_TRUE(f->IsAKindOf("HyxMathFunctionX"));
  // The copies are used after the original is gone, so anything that they merely borrowed from it
  // would show here.
  f.reset();
  EXPECT_EQ(copies[0]->Eval(t), value);
  EXPECT_EQ(copies[1]->Eval(t), value);
  EXPECT_EQ(copies[2]->Eval(t), slope);
}

TEST(FunctionXDefaults, AreAsExactAsDifferencesCanBe) {
  // The exponential is its own derivative, so the quotients are 1 for all orders. The limits widen
  // with the order, because a difference is divided by a higher power of the step and its rounding
  // grows.
  const Plain f([](double t) { return std::exp(t); });
  for (const double t : {-1.0, 0.0, 2.0}) {
    EXPECT_NEAR(f.EvalFirstDeriv(t) / f.Eval(t), 1, 1e-10);
    EXPECT_NEAR(f.EvalSecondDeriv(t) / f.Eval(t), 1, 1e-6);
    EXPECT_NEAR(f.EvalThirdDeriv(t) / f.Eval(t), 1, 1e-3);
  }
  // Plain doesn't claim to know its range, but the general method must still cover a value between
  // the ends.
  EXPECT_FALSE(f.IsOption(HyxMathMaskValueRange));
  EXPECT_TRUE(f.Eval(HyxMathInterval(-1, 2)).IsContaining(std::exp(0.3)));
}

TEST(FunctionXDefaults, MeetWavesThatAreEvenlySpaced) {
  for (int waves = 1; waves <= 64; ++waves) {
    // Even samples can meet each wave at the same phase: with 64 waves and steps of 1/64, all of
    // them would be sin(1), about 0.84, and the function would look constant.
    const Plain f([&](double t) { return std::sin(2 * M_PI * waves * t + 1); });
    const HyxMathInterval range = f.Eval(HyxMathInterval(0, 1));
    EXPECT_TRUE(range.GetLow() < -0.99 && range.GetHigh() > 0.99) << waves;
  }
}

TEST(FunctionXDefaults, KeepTheSlopeAtTheEndsOfADomain) {
  const auto isInside = [](double t) { return 0 <= t && t <= 1; };
  const Plain clamped([](double t) { return std::sin(std::clamp(t, 0.0, 1.0)); });
  const Plain limited([&](double t) { return isInside(t) ? std::sin(t) : std::nan(""); });
  // A centred difference at an end would give half the slope for the first function and no number
  // for the second, so the step has to stay on the inner side.
  for (const Plain* f : {&clamped, &limited}) {
    for (const double end : {0.0, 1.0}) {
      EXPECT_NEAR(f->EvalFirstDeriv(end), std::cos(end), 1e-9);
      EXPECT_NEAR(f->EvalSecondDeriv(end), -std::sin(end), 1e-5);
    }
  }
  EXPECT_EQ(clamped.EvalFirstDeriv(2), 0);
  // Floats near 20 lie about 1.9e-6 apart, so this function is a fine staircase. A very short step
  // would see a flat tread or a steep riser.
  const Plain rounded([](double t) { return static_cast<float>(20 + std::clamp(t, 0.0, 1.0)); });
  for (const double end : {0.0, 1.0}) EXPECT_NEAR(rounded.EvalFirstDeriv(end), 1, 0.1);
  // Next to values that are no numbers, a constant must have a slope of exactly 0.
  EXPECT_EQ(Plain([&](double t) { return isInside(t) ? 1 : std::nan(""); }).EvalFirstDeriv(0), 0);
}

// Machines wait, move and wait again. Just inside of the movement it has its own slope, and just outside none.
TEST(FunctionXDefaults, TellMovementFromRestBesideIt) {
  // These are static so that the lambdas can use them without a capture, even where std::clamp
  // takes them by reference.
  static constexpr double start = 2, end = 5, length = end - start;
  const struct {
    const char* name;
    std::function<double(double)> way, speed, acceleration;   // from the start on
  } movements[] = {
      {"line", [](double t) { return 3 * t; }, [](double) { return 3; }, [](double) { return 0; }},
      {"parabola", [](double t) { return t * t + t; }, [](double t) { return 2 * t + 1; }, [](double) { return 2; }},
      {"cam", [](double t) { return 1 - std::cos(M_PI * t / length); },
       [](double t) { return M_PI / length * std::sin(M_PI * t / length); },
       [](double t) { return std::pow(M_PI / length, 2) * std::cos(M_PI * t / length); }},
  };
  for (const auto& [name, way, speed, acceleration] : movements) {
    // The clamp makes the rest before the start and after the end. The reference is to an entry of
    // the table, which outlives f.
    const Plain f([&way = way](double t) { return way(std::clamp(t, start, end) - start); });
    for (const double aside : {0.0, 1e-6, 5e-6, 2e-5, 9e-5, 0.01}) {
      for (const double t : {start + aside, end - aside}) {
        EXPECT_NEAR(f.EvalFirstDeriv(t), speed(t - start), 1e-7) << name << " at " << t;
        // The cam starts with speed 0 but with an acceleration of about 1.1, the square of pi / 3,
        // so a difference that reached into the rest would be far off.
        EXPECT_NEAR(f.EvalSecondDeriv(t), acceleration(t - start), 1e-3) << name << " at " << t;
      }
      if (aside < 5e-6) continue;   // so near, it falls from its slope to none
      for (const double t : {start - aside, end + aside}) EXPECT_EQ(f.EvalFirstDeriv(t), 0) << name << " at " << t;
    }
  }
}

// Over short steps, the values of these hardly change, and rounding hides how they bend.
TEST(FunctionXDefaults, ShowHowLargeAndSlowFunctionsBend) {
  const struct {
    const char* name;
    double size, speed;   // the function is size * cos(speed * t)
    int order;            // of the highest derivative that isn't lost in rounding
  } cases[] = {{"arc of 10 m, in millimetres", 1e4, 1e-4, 2},
               {"cam, in degrees", 20, M_PI / 180, 3},
               {"tide, in seconds", 3, 2 * M_PI / 43200, 2}};
  for (const auto& [name, size, speed, order] : cases) {
    const Plain f([=](double t) { return size * std::cos(speed * t); });
    for (const double t : {0.0, 0.1, 1.0, 25.0}) {
      // For the arc, size times speed squared is 1e-4. A step of 1e-4 then bends the value by
      // 5e-13, less than the 1.8e-12 between doubles near 1e4, so the step must be much longer.
      EXPECT_NEAR(f.EvalSecondDeriv(t) / (size * std::pow(speed, 2)), -std::cos(speed * t), 0.01) << name << ", " << t;
      if (order < 3) continue;
      EXPECT_NEAR(f.EvalThirdDeriv(t) / (size * std::pow(speed, 3)), std::sin(speed * t), 0.01) << name << ", " << t;
    }
  }
}

TEST(FunctionXDefaults, TakeNeitherRoundingNorAnEndForABend) {
  // A track whose height is held from its end on, by a step and a little more before that end.
  const Plain track([](double t) { return 1000 - 0.2 * std::min(t, 1.0) + 0.001 * std::pow(std::min(t, 1.0), 2); });
  // The true second derivative is 2 * 0.001. A step that reached past 1 would take in the change
  // of slope from -0.198 to 0, which is about a hundred times larger.
  EXPECT_NEAR(track.EvalSecondDeriv(0.99900002), 0.002, 2e-4);
  // Readings that rise from 14.7 to 14.8 and 14.9 don't bend, although their last bits do.
  const Plain readings([](double t) { return std::round(148 + 100 * t) / 10; });
  // Exactly 0 is asked for: the rounding has to be recognised as such, since dividing it by the
  // square of a step would magnify it.
  EXPECT_EQ(readings.EvalSecondDeriv(0), 0);
}

TEST(PolynomX, MovesScalesAndMultiplies) {
  const std::unique_ptr<HyxMathPolynomX> p(Polynom({1, 2, 3}, 1));
  EXPECT_EQ(p->Eval(2), 6);
  EXPECT_EQ(p->EvalFirstDeriv(2), 8);

  HyxMathPolynomX shifted = *p, scaled = *p, result = *p;
  // The function stays the same and is written about 0: 1 + 2 (t - 1) + 3 (t - 1)^2 is 2 - 4 t + 3
  // t^2.
  shifted.ApplyFormalShiftOnVariable(0);
  EXPECT_EQ(Coefficients(shifted), std::vector<double>({2, -4, 3}));
  EXPECT_EQ(shifted.GetOrigin(), 0);
  // The scaled function at t is the old one at 0.5 t. As 0.5 t - 1 is 0.5 (t - 2), the origin
  // moves to 2, and the coefficients are multiplied by 1, 0.5 and 0.25.
  scaled.ApplyScalingOnVariable(0.5);
  EXPECT_EQ(Coefficients(scaled), std::vector<double>({1, 1, 0.75}));
  EXPECT_EQ(scaled.GetOrigin(), 2);

  Product(*p, result, result);   // the answer may be an operand
  EXPECT_EQ(result.Eval(2), 36);
  SecondDeriv(result, result);   // (p p)'' = 2 p'^2 + 2 p p''
  EXPECT_EQ(result.Eval(2), 2 * 64 + 2 * 6 * 6);
  // The third derivative of a quadratic is still a polynomial, with the single coefficient 0.
  const std::unique_ptr<HyxMathPolynomX> third(ThirdDeriv(*p));
  EXPECT_EQ(Coefficients(*third), std::vector<double>({0}));
}

TEST(PolynomX, MeetsTheDataAtBothEnds) {
  double c[6];
  // The data are the value, slope and second derivative at the start, the same three at the end,
  // and the length. This is the smooth step 10 t^3 - 15 t^4 + 6 t^5.
  HyxMathHermiteQuintic(0, 0, 0, 1, 0, 0, 1, c);
  EXPECT_EQ(std::vector<double>(c, c + 6), std::vector<double>({0, 0, 0, 10, -15, 6}));

  HyxMathHermiteQuintic(1, -2, 3, -4, 5, -6, 2.5, c);
  const HyxMathPolynomX quintic(5, c, 0);
  // The cubic takes no second derivatives. It overwrites c, so the quintic has to hold
  // coefficients of its own.
  HyxMathPointsToCubic(1, -2, -4, 5, 2.5, c);
  const HyxMathPolynomX cubic(3, c, 0);
  for (const HyxMathPolynomX& p : {quintic, cubic}) {
    EXPECT_NEAR(p.Eval(0), 1, 1e-13);
    EXPECT_NEAR(p.EvalFirstDeriv(0), -2, 1e-13);
    EXPECT_NEAR(p.Eval(2.5), -4, 1e-13);
    EXPECT_NEAR(p.EvalFirstDeriv(2.5), 5, 1e-13);
  }
  EXPECT_NEAR(quintic.EvalSecondDeriv(0), 3, 1e-13);
  EXPECT_NEAR(quintic.EvalSecondDeriv(2.5), -6, 1e-12);
}

// A law drops where its pieces meet, at 0.4; another one has a corner there.
TEST(HasStep, IsToldByAllThatIsMadeOfAFunctionWithSteps) {
  // The second arc counts from 0.4, so its first coefficient is its value there: the drop goes
  // from 0.4 to 0.1, while the corner stays at 0.4 and its slope turns from 1 to -1.
  const auto create = [](double startOfSecond, double slopeOfSecond) {
    return new HyxMathPiecewiseXDel(2, std::data({0.0, 0.4, 1.0}),
                                    std::data({Polynom({0, 1}), Polynom({startOfSecond, slopeOfSecond})}));
  };
  const std::unique_ptr<HyxMathFunctionX> drop(create(0.1, 1)), corner(create(0.4, -1));
  const auto compose = [](HyxMathFunctionX* outer, HyxMathFunctionX* inner) {
    return std::unique_ptr<HyxMathFunctionX>(HyxMathFunctionX::CreateCompositionXDel(outer, inner));
  };
  const HyxMathFunctionX* const both[] = {corner.get(), drop.get()};
  // The sum doesn't own its parts. They stay with the pointers above, which must live longer.
  const HyxMathCombinationX sum(2, both, std::data({1.0, 1.0}), 0);
  const HyxMathPiecewiseXDel lawOfLaws(1, std::data({0.0, 1.0}), std::data({drop->Duplicate()}));
  const auto square = compose(Polynom({0, 0, 1}), drop->Duplicate());
  // This is the drop at 1 - t, so it steps where 1 - t is 0.4, at 0.6.
  const auto backwards = compose(drop->Duplicate(), Polynom({1, -1}));
  // This is the drop at 0.1 + b^2, where b is the backwards one. At 0.6, b jumps from 0.1 to 0.4.
  // Before that b is 0.7 - t, and the outer drop is met where b^2 is 0.3.
  const auto twice = compose(drop->Duplicate(), compose(Polynom({0.1, 0, 1}), backwards->Duplicate()).release());
  // The speed jumps from 1 to -1. The acceleration is 0 on both sides of the corner and is still
  // expected to tell of the step.
  const std::unique_ptr<HyxMathFunctionX> speed(corner->CreateDeriv()), acceleration(speed->CreateDeriv());

  // It is above the highest order that is asked for, so the comparison below is false each time.
  constexpr int never = 9;
  const struct {
    const char* name;
    const HyxMathFunctionX& function;
    double at;
    int order;   // of the lowest derivative that makes the step
  } cases[] = {{"drop", *drop, 0.4, 0},
               {"beside the drop", *drop, 0.5, never},
               {"corner", *corner, 0.4, 1},
               {"sum", sum, 0.4, 0},
               {"law of laws", lawOfLaws, 0.4, 0},
               {"square", *square, 0.4, 0},
               {"backwards", *backwards, 0.6, 0},
               {"where the inner one drops", *twice, 0.6, 0},
               {"where the outer one drops", *twice, 0.7 - std::sqrt(0.3), 0},
               {"speed", *speed, 0.4, 0},
               {"acceleration", *acceleration, 0.4, 0}};
  for (const auto& [name, function, at, order] : cases) {
    SCOPED_TRACE(name);
    const HyxMathInterval around(at - 0.01, at + 0.01);
    // A corner goes unnoticed when only values count, and is told from the first derivative on.
    for (int upTo = 0; upTo <= 2; ++upTo) EXPECT_EQ(function.HasStep(around, upTo), upTo >= order) << upTo;
  }
}

TEST(PiecewiseX, GivesABreakToTheArcBeforeIt) {
  const HyxMathPolynomX* const arcs[] = {Polynom({5}), Polynom({7, 1})};
  const HyxMathPiecewiseXDel f(2, std::data({0.0, 1.0, 2.0}), arcs);
  // The second arc is 7 plus the distance from 1, so just after the break it is 7 + 1e-10. Beyond
  // the ends the nearest arc goes on: 5 at -1, and 7 + 2 = 9 at 3.
  for (const auto& [t, value] : {std::pair(1.0, 5.0), {1 + 1e-10, 7 + 1e-10}, {-1.0, 5.0}, {3.0, 9.0}})
    EXPECT_DOUBLE_EQ(f.Eval(t), value) << t;
  EXPECT_TRUE(f.Eval(HyxMathInterval(0.5, 1.5)).IsContaining(5));
  // Breaks must rise strictly. The arcs belong to f, so the constructor that fails has to leave
  // them alone.
  EXPECT_EQ(ErrorOf([&] { HyxMathPiecewiseXDel(2, std::data({0.0, 1.0, 1.0}), arcs); }), "HyxFatalError");
}

TEST(FractionX, SharesItsDenominatorAndCountsItOnce) {
  // A hundred coefficients take 800 bytes, so three separate denominators would need 2400 and fail
  // the upper limit below. At 1 the denominator is 100, and the fraction is 0.03.
  auto* denominator = new HyxMathSingleMemoryXDel(Polynom(std::vector<double>(100, 1.0)), 0.0);
  std::vector<std::unique_ptr<HyxMathFunctionX>> f;
  for (int i = 0; i < 3; ++i) f.emplace_back(new HyxMathFractionXDel(Polynom({3}), denominator, Standard));
  denominator->Release();

  size_t bytes = 0;
  for (const auto& fraction : f) bytes += fraction->GetEstimatedMemoryBytes();
  EXPECT_GT(bytes, 800u);
  EXPECT_LT(bytes, 2000u);
  const std::unique_ptr<HyxMathFunctionX> copy(f[1]->Duplicate());
  // This removes the fraction that was copied, and what is left in front was the third. Once that
  // is cleared too, the copy alone keeps the denominator alive.
  f.erase(f.begin(), f.begin() + 2);
  EXPECT_DOUBLE_EQ(f[0]->Eval(1), 0.03);
  f.clear();
  EXPECT_DOUBLE_EQ(copy->Eval(1), 0.03);
}

TEST(FractionX, HasTheNumeratorWhereTheDenominatorIsNull) {
  // Numerator and denominator are 4 + t and t. At 0 the quotient is not formed, and both the value
  // and the slope are those of the numerator.
  const HyxMathFractionXDel f(Polynom({4, 1}), Polynom({0, 1}), Standard);
  EXPECT_EQ(f.Eval(0), 4);
  EXPECT_EQ(f.EvalFirstDeriv(0), 1);
}

TEST(FractionX, RangeShowsThatItIsConstant) {
  auto* denominator = new HyxMathSingleMemoryXDel(Polynom({1, 0, 1}), 0.0);
  // The fraction is 7 everywhere, but dividing the range 7 to 14 by the range 1 to 2 would give
  // 3.5 to 14. The range must come from something better than that quotient.
  const HyxMathFractionXDel f(Polynom({7, 0, 7}), denominator, Standard);
  denominator->Release();
  EXPECT_LT(f.Eval(HyxMathInterval(0, 1)).GetWidth(), 1e-13);
  EXPECT_LT(f.EvalFirstDeriv(HyxMathInterval(0, 1)).GetWidth(), 1e-13);
}

TEST(CompositionX, StaysOneLinearFunctionHoweverOftenItIsComposed) {
  HyxMathFunctionX* f = new HyxMathLinearX(0, 1);
  // The slopes 0.5 and 2 alternate and cancel in pairs, and as powers of two they do so without
  // rounding, so the slope ends at exactly 1. Nested functions would break the limit on memory.
  for (int i = 0; i < 1000; ++i) f = HyxMathFunctionX::CreateCompositionXDel(f, new HyxMathLinearX(1, i % 2 ? 2 : 0.5));
  const std::unique_ptr<HyxMathFunctionX> owner(f);
  EXPECT_LT(f->GetEstimatedMemoryBytes(), 200u);
  EXPECT_EQ(f->Eval(3) - f->Eval(2), 1);

  // The inner function is applied first: (1 + 2)^2 is 9, while the other order would give 1 + 4 =
  // 5.
  const std::unique_ptr<HyxMathFunctionX> order(
      HyxMathFunctionX::CreateCompositionXDel(Polynom({0, 0, 1}), Polynom({1, 1})));
  EXPECT_EQ(order->Eval(2), 9);
}

TEST(CubicInterpolation, IsMonotoneWhereThePointsAre) {
  const std::vector<double> x = {0, 1, 2, 3};
  // The points are nearly flat at both ends and steep between, where an ordinary cubic through
  // them easily overshoots.
  const std::vector<double> y = {0, 0.01, 0.99, 1};
  const std::vector<double> fallingX(x.rbegin(), x.rend());
  const std::vector<double> fallingY(y.rbegin(), y.rend());
  typedef std::unique_ptr<HyxMathFunctionX> Owner;
  const Owner rising(HyxMathFunctionX::CreateCubicInterpolation(4, x.data(), y.data(), Standard));
  const Owner falling(HyxMathFunctionX::CreateCubicInterpolation(4, fallingX.data(), fallingY.data(), Standard));
  for (int i = 0; i < 4; ++i) EXPECT_DOUBLE_EQ(rising->Eval(x[i]), y[i]);
  for (double t = 0, last = 0; t <= 3; t += 0.01) {
    EXPECT_GE(rising->Eval(t), last);
    // Points given backwards must lead to the same function, to the last bit.
    EXPECT_EQ(rising->Eval(t), falling->Eval(t));
    last = rising->Eval(t);
  }
  // Parameters that neither rise nor fall throughout give null, and so does a single point.
  EXPECT_EQ(HyxMathFunctionX::CreateCubicInterpolation(3, std::data({0.0, 2.0, 1.0}), x.data(), Standard), nullptr);
  EXPECT_EQ(HyxMathFunctionX::CreateCubicInterpolation(1, x.data(), y.data(), Standard), nullptr);
}

TEST(IntegrateRelative, ReachesItsToleranceAcrossBreaks) {
  struct {
    const char* name;
    std::function<double(double)> f;
    double low, high, integral;
  } const cases[] = {
      {"smooth", [](double t) { return std::exp(t); }, 0, 1, std::exp(1) - 1},
      {"kink", [](double t) { return std::abs(t - 0.3); }, 0, 1, 0.29},
      {"jump", [](double t) { return t < 0.3 ? 1 : 2; }, 0, 1, 1.7},
      {"jump beside an end", [](double t) { return t < 0.9995 ? 1 : 100; }, 0, 1, 1.0495},
      {"odd", [](double t) { return t * t * t; }, -1, 1, 0},
      {"root", [](double t) { return std::sqrt(t); }, 0, 1, 2.0 / 3},
  };
  // The integrals are exact: the kink has two triangles, 0.045 + 0.245, and the late jump has
  // 0.9995 + 100 * 0.0005. For the odd function the result is 0, so a tolerance taken from the
  // result alone could never be met, and the limit on calls would be broken.
  for (const auto& test : cases) {
    int calls = 0;
    const Plain f([&](double t) {
      ++calls;
      return test.f(t);
    });
    EXPECT_NEAR(f.IntegrateRelative(HyxMathInterval(test.low, test.high), 1e-8), test.integral, 5e-8) << test.name;
    EXPECT_LT(calls, 2000) << test.name;
  }
  // A function without numbers must come to an end and say so in its result.
  EXPECT_TRUE(std::isnan(Plain([](double) { return std::nan(""); }).IntegrateRelative(HyxMathInterval(0, 1), 1e-8)));
  // Doubles just above 1000 are about 1.1e-13 apart, so the nearest one to the pole leaves out
  // roughly 7e-7 of the area, and the limit is looser here.
  const Plain infiniteAtLowEnd([](double t) { return 1 / std::sqrt(t - 1000); });
  EXPECT_NEAR(infiniteAtLowEnd.IntegrateRelative(HyxMathInterval(1000, 1001), 1e-8), 2, 1e-5);
}

// The speed along a zigzag of cubic arcs, for which rough estimates of its length often agree by chance.
TEST(IntegrateRelative, IsNotTakenInByEstimatesThatAgree) {
  // The speed repeats with period 1, so the length over whole arcs is that many times the length
  // of one. At whole numbers the speed is 10, its least, and coarse samples there would agree on
  // too short a length.
  const Plain speed([](double t) {
    const double s = t - std::floor(t);
    return std::hypot(10, 100 * s * (1 - s));
  });
  const double arcLength = speed.IntegrateRelative(HyxMathInterval(0, 1), 1e-12);
  for (int arcs = 1; arcs <= 40; ++arcs) {
    for (const double tolerance : {1e-3, 1e-9}) {
      const double length = speed.IntegrateRelative(HyxMathInterval(0, arcs), tolerance);
      EXPECT_NEAR(length / (arcs * arcLength), 1, tolerance) << arcs << " arcs";
    }
  }
}

// The speed along a line that begins 10 km away. It is a difference of large values, so it holds noise.
TEST(IntegrateRelative, EndsEarlyWhereOnlyNoiseIsLeft) {
  int calls = 0;
  const Plain line([&](double t) {
    ++calls;
    // Doubles near 1e7 are about 1.9e-9 apart, and differences divide this rounding by their step.
    // The noise in the speed may thus exceed the tolerance asked for, and halving intervals
    // further would gain nothing but calls.
    return 1e7 + 500 * t;
  });
  const std::unique_ptr<HyxMathFunctionX> speed(line.CreateDeriv());
  EXPECT_NEAR(speed->IntegrateRelative(HyxMathInterval(0, 3), 1e-9), 1500, 1e-4);
  EXPECT_LT(calls, 20'000);
}

TEST(IntegrateRelative, TakesNoWavesForNoise) {
  // The cosine runs through 3797 whole periods and adds nothing to the integral. Coarse samples of
  // it look as irregular as noise, yet the search must go on until the waves are resolved.
  const Plain waves([](double t) { return 1 + std::cos(2 * M_PI * 3797 * t); });
  EXPECT_NEAR(waves.IntegrateRelative(HyxMathInterval(0, 1), 1e-6), 1, 1e-6);
}

TEST(SolveNewton, FindsTheRootOrSaysThatThereIsNone) {
  constexpr HyxMathDiagnostic found = HyxMathSuccess, notFound = HyxMathNotFound;
  struct {
    const char* name;
    std::function<double(double)> f;
    double low, high, start;
    HyxMathDiagnostic diagnostic;
    double x;
  } const cases[] = {
      {"bracketed", [](double t) { return t * t * t - 2; }, 0, 4, 4, found, std::cbrt(2)},
      {"bracketed, far from linear", [](double t) { return std::atan(1e6 * (t - 0.7)); }, 0, 1e3, 900, found, 0.7},
      {"bracketed, at 0", [](double t) { return std::pow(t, 5); }, -1, 2, 1.9, found, 0},
      {"two roots: the one near the start", [](double t) { return t * t - 2; }, -2, 2, 1, found, std::sqrt(2)},
      {"double root", [](double t) { return (t - 0.5) * (t - 0.5); }, 0, 1, 0.9, found, 0.5},
      {"root at an end", [](double t) { return t - 1; }, 0, 1, 0.2, found, 1},
      {"root just beyond an end", [](double t) { return t - 1 - 1e-10; }, 0, 1, 0.2, found, 1},
      {"root beyond an end", [](double t) { return t - 1.001; }, 0, 1, 0.2, notFound, 0.2},
      {"no root", [](double t) { return t * t + 1; }, -1, 1, 0.3, notFound, 0.3},
      {"not a number", [](double) { return std::nan(""); }, 0, 1, 0.3, notFound, 0.3},
  };
  // Where the signs at the ends differ, a root is sure to lie between them. Otherwise the start
  // decides, as between the two roots of t * t - 2. A root 1e-10 beyond an end is taken to be at
  // that end, but one 1e-3 beyond isn't. Without a root, x keeps its start.
  for (const auto& test : cases) {
    const Plain f(test.f);
    double x = test.start;
    EXPECT_EQ(f.SolveNewton(test.low, test.high, test.f(test.low), test.f(test.high), 0, x, Standard, nullptr, nullptr),
              test.diagnostic)
        << test.name;
    // The test for 0.5 picks out the double root. There the function is flat: 1e-8 away it is
    // already down to 1e-16, so the root can't be placed as closely.
    EXPECT_NEAR(x, test.x, test.x == 0.5 ? 1e-8 : 2e-12) << test.name;
  }
}

TEST(Interval, NeverLosesAValue) {
  const HyxMathInterval tenth(0.1);
  // The divisor holds 0, so the quotients have no bound.
  const HyxMathInterval all = HyxMathInterval(1) / HyxMathInterval(-1, 1);
  // In doubles, 0.1 + 0.2 isn't 0.3, so the bounds must be rounded outwards to hold it.
  EXPECT_TRUE((tenth + HyxMathInterval(0.2)).IsContaining(0.3));
  EXPECT_LT((tenth * 3).GetLow(), (tenth * 3).GetHigh());
  EXPECT_EQ(all.GetLow(), -HyxMathInfinite);
  // As a product of two independent ranges, the square would reach down to -2.
  EXPECT_EQ(HyxMathInterval(-1, 2).Square().GetLow(), 0);
  // The part below 0 has no root and is cut off.
  EXPECT_EQ(HyxMathInterval(-1, 4).Sqrt().GetLow(), 0);
  EXPECT_EQ(HyxMathInterval(1, 2).ClampTo({3, 4}).GetHigh(), 3);
  const HyxMathInterval overflow = HyxMathInterval(1e200, 2e200) * HyxMathInterval(-1e200, 1e200);
  // The products overflow to infinite bounds, and infinity minus infinity is no number. The
  // difference must still hold 0.
  EXPECT_TRUE((overflow - overflow).IsContaining(0));
  // Here an infinite bound meets a factor 0, which is no number either.
  EXPECT_TRUE((HyxMathInterval(1, 1e308) * 10 * HyxMathInterval(0, 1)).IsContaining(1e300));

  // Joining passes over an interval without numbers, whichever side it is on, while arithmetic
  // with it must give no number.
  const HyxMathInterval withoutNumbers(std::nan(""));
  HyxMathInterval before(withoutNumbers), behind(2, 3);
  before.AddInside(HyxMathInterval(2, 3));
  behind.AddInside(withoutNumbers);
  for (const HyxMathInterval& joined : {before, behind}) EXPECT_TRUE(joined.GetLow() == 2 && joined.GetHigh() == 3);
  EXPECT_TRUE(std::isnan((HyxMathInterval(2, 3) / withoutNumbers).GetHigh()));
}
