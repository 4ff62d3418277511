/*
 * Checks laws, which are functions of one parameter on a range, against formulas worked out by
 * hand. One table pairs each kind of law with its range, continuity and formula, and a single loop
 * compares them at quarter steps. Further tests remove a law that another was built from, and
 * carry a law with its scale option into a second factory. The laws under test are made through
 * the creator interface of the fixture's factory.
 */
#include "HyxCloneManager.h"
#include "HyxMathCombinationX.h"
#include "HyxMathPolynomX.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/DumpOf.h"
#include "TalvexQel/Kinds.h"
#include <array>
#include <set>

namespace {

class Laws : public WithFactory {
protected:
  // t^2 on [1, 2], then the line that goes on from `value` with that slope. The functions are gone when it answers.
  HyxLaw* ParabolaThenLine(double value, double slope) {
    const HyxMathPolynomX square(2, std::array{0., 0., 1.}.data(), 0);
    // The last argument is the origin of the parameter: (4, 4) gives 4 + 4 * (t - 2), which is 4 *
    // t - 4.
    const HyxMathPolynomX line(1, std::array{value, slope}.data(), 2);
    // One times the parabola plus zero has the same values but refers to another function, a local
    // one too. The law is evaluated after both are gone, so it must not depend on either.
    const HyxMathCombinationX referring(1, std::array<const HyxMathFunctionX*, 1>{&square}.data(),
                                        std::array{1.}.data(), 0);
    const HyxMathFunctionX* functions[] = {&referring, &line};
    return creator.CreateCompositeLaw(2, std::array{1., 2., 5.}.data(), functions);
  }

  // The factory belongs to the base class, which is constructed before this member, so it can be
  // used here.
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
};

// The S-shaped cubic from (2, 1) to (4, 5).
double SCurve(double t) { return 1 + 4 * (3 * std::pow((t - 2) / 2, 2) - 2 * std::pow((t - 2) / 2, 3)); }

TEST_F(Laws, FollowTheirFormulasOnTheirRanges) {
  struct Case {
    const char* name;
    HyxLaw* law;
    double low, high;
    // In the composites this is -1 when the value jumps at 2, 0 when only the slope does, and 1
    // when both agree but the second derivative drops from 2 to 0.
    short continuity;
    double (*formula)(double);
  };
  HyxLaw* const sType = creator.CreateSTypeLaw(1, 5, 0, 2, 4, 0);
  // The cubic has slope 0 at both ends and second derivatives 6 and -6 there, hence the parabolas
  // with 3 and -3. At 7 the value is 5 - 27 = -22.
  const auto extrapolated = [](double t) {
    if (t < 2) return 1 + 3 * (t - 2) * (t - 2);
    return t > 4 ? 5 - 3 * (t - 4) * (t - 4) : SCurve(t);
  };
  // At 2 both pieces give the value 1, the slope 0.5 and the second derivative -1.5. The second
  // derivative is 0 at 1 and at 4, as a natural spline needs.
  const auto naturalSpline = [](double t) {
    return t < 2 ? 1.25 * (t - 1) - std::pow(t - 1, 3) / 4 : (4 - t) - std::pow(4 - t, 3) / 8;
  };
  const auto withTangent = [](double t) { return t <= 2 ? t * t : 4 * t - 4; };
  const auto withCorner = [](double t) { return t <= 2 ? t * t : 4; };
  // The joint belongs to the piece before it: at 2 the law must answer 4, not 9.
  const auto withJump = [](double t) { return t <= 2 ? t * t : 4 * t + 1; };
  const auto spline = [&](const std::vector<double>& parameters, const std::vector<double>& values) {
    return creator.CreateSplineLaw(int(parameters.size()), parameters.data(), values.data());
  };
  const auto extrapolate = [&](const HyxLaw* law, double low, double high) {
    return creator.CreateC2ExtrapolationCompositeLaw(law, low, high, 0);
  };
  const Case cases[] = {
      {"constant", creator.CreateConstantLaw(7, -1, 3), -1, 3, 100, [](double) { return 7.0; }},
      {"linear", creator.CreateLinearLaw(10, 4, 2, 5), 2, 5, 100, [](double t) { return 14 - 2 * t; }},
      {"S-type", sType, 2, 4, 100, SCurve},
      {"spline through two values", spline({1, 3}, {2, 6}), 1, 3, 2, [](double t) { return 2 * t; }},
      {"natural spline", spline({1, 2, 4}, {0, 1, 0}), 1, 4, 2, naturalSpline},
      {"composite with one tangent", ParabolaThenLine(4, 4), 1, 5, 1, withTangent},
      {"composite with a corner", ParabolaThenLine(4, 0), 1, 5, 0, withCorner},
      {"composite with a jump", ParabolaThenLine(9, 4), 1, 5, -1, withJump},
      {"extrapolated at both ends", extrapolate(sType, 0, 7), 0, 7, 2, extrapolated},
      {"cut at one end, extrapolated at the other", extrapolate(sType, 3, 7), 3, 7, 2, extrapolated},
      {"extrapolated only", extrapolate(sType, -2, 1), -2, 1, 2, extrapolated},
      {"extrapolated with its corner", extrapolate(ParabolaThenLine(4, 0), 0, 6), 0, 6, 0, withCorner},
  };
  // A dump already in the set makes insert answer false, so no two laws may be dumped alike.
  std::set<std::string> dumps;
  for (const Case& c : cases) {
    SCOPED_TRACE(c.name);
    EXPECT_TRUE(dumps.insert(DumpOf(*c.law)).second);
    EXPECT_EQ(c.law->IsQelKb()->CreateOfSameType(factory)->GetType(), c.law->IsQelKb()->GetType());
    double low, high;
    c.law->GetRange(low, high);
    EXPECT_EQ(std::pair(low, high), std::pair(c.low, c.high));
    EXPECT_EQ(c.law->GetContinuity(), c.continuity);
    EXPECT_TRUE(c.law->IsATypeOf(HyxLawType));
    EXPECT_EQ(c.law->IsATypeOf(HyxSTypeLawType), c.law == sType);
    // Quarters are exact in binary, so the steps add up without rounding and hit the joints and
    // the upper end exactly.
    for (double t = low; t <= high; t += 0.25) EXPECT_NEAR(c.law->GetFunction()->Eval(t), c.formula(t), 1e-12) << t;
  }
}

TEST_F(Laws, AnExtrapolationOutlivesItsLaw) {
  HyxLaw* const law = creator.CreateLinearLaw(0, 1, 0, 1);
  const HyxLaw* const longer = creator.CreateC2ExtrapolationCompositeLaw(law, 0, 3, 0);
  factory->Remove(law);
  // The parameter 0.5 is in the range of the removed law, so the answer comes from its own part
  // and not from the extension.
  EXPECT_DOUBLE_EQ(longer->GetFunction()->Eval(0.5), 0.5);
}

TEST_F(Laws, KeepTheirScaleOptionAndCopyThemselvesIntoAnotherFactory) {
  const auto optionOf = [&](HyxLaw* law) {
    // No option expected below is -1, so a value that was not written would show.
    std::array option{-1, -1, -1};
    EXPECT_EQ(creator.GetScaleOption(law, option[0], option[1], option[2]), 1);
    return option;
  };
  HyxSTypeLaw* const law = creator.CreateSTypeLaw(1, 5, 0, 2, 4, 0);
  EXPECT_EQ(optionOf(law), (std::array{0, 0, 0}));
  // This comes before the copies are made, since they must take the options along.
  creator.SetScaleOption(law, 1, 2, 3);

  HyxGeoFactory* const other = HyxCreateQelContainer();
  HyxCloneManager manager(other, HyxCloneAll, nullptr);
  manager.Add(law);
  manager.Run();
  // Copy and the clone manager are two ways to the same result; an image can be read only after
  // Run. Both copies answer 1.625 at 2.5.
  for (HyxIQelObject* const object : {static_cast<HyxIQelObject*>(law->Copy(other)), manager.ReadImage(law)}) {
    auto* const copy = static_cast<HyxLaw*>(object);
    EXPECT_EQ(copy->GetContainer(1, HyxQelExplicit), other);
    EXPECT_DOUBLE_EQ(copy->GetFunction()->Eval(2.5), SCurve(2.5));
    EXPECT_EQ(optionOf(copy), (std::array{1, 2, 3}));
  }
  // The copies live in this factory, so it is closed only after the last look at them.
  HyxCloseQelContainer(other);

  EXPECT_EQ(Refusal([&] { law->Copy(nullptr); }), InputError(HyxTalvexInputError::InvalidPointer));
  EXPECT_EQ(Refusal([&] { creator.SetScaleOption(nullptr, 1, 2, 3); }),
            InputError(HyxTalvexInputError::InvalidPointer));
}

}
