// What every row of MappingKinds() must do, and what is special to single kinds.
#include "TalvexQel/Mappings.h"
#include "Allocations.h"
#include "HyxAdjustedMapX.h"
#include "HyxLinearMapX.h"
#include "HyxMathFunctionX.h"
#include "HyxQelOutput.h"
#include "HyxQelStream.h"
#include "HyxSetOfPointsMapX.h"
#include "Talvex/WithSetting.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Listener.h"
#include <sstream>

namespace {

using Range = MappingKind::Range;
using Mapping = std::unique_ptr<HyxMapX>;
using Input = HyxTalvexInputError;
using ParamPairs = std::vector<std::pair<double, double>>;   // parameters that correspond
// Bound for parameters that are computed in two ways, once by the mapping and once by the formula
// of its row.
constexpr double precision = 1e-7;

ParamPairs Swapped(ParamPairs pairs) {
  for (auto& [first, second] : pairs) std::swap(first, second);
  return pairs;
}

// Takes over a mapping that may be the same one.
void Replace(Mapping& mapping, HyxMapX* result) {
  // Simplify() and SetCurve() may return the mapping itself or a new one. Resetting a unique_ptr
  // to the pointer that it already holds would delete the mapping and leave the pointer dangling.
  if (result != mapping.get()) mapping.reset(result);
}

// Both forms of GetLimits() have to give the same positions. The range must be in rising order, so
// callers whose ends may be swapped call Ordered() first.
void ExpectRange(const HyxMapX& mapping, const HyxCurve* curve, const Range& range) {
  HyxCrvLimits limits;
  mapping.GetLimits(curve, limits);
  EXPECT_NEAR(limits.GetLowParam(), range.low, precision);
  EXPECT_NEAR(limits.GetHighParam(), range.high, precision);
  HyxCrvParam low, high;
  mapping.GetLimits(curve, low, high);
  EXPECT_TRUE(low == limits.GetStartParam() && high == limits.GetEndParam());
}

// The same line or circle, run the other way. The map leads from a parameter on the old curve to that on the new one.
HyxCurve* CreateReversed(HyxGeoFactoryProtected& creator, const HyxCurve* curve, HyxMathTransformation1D& map) {
  // The origin stays and the direction turns round, so t becomes -t.
  if (curve->IsATypeOf(HyxLineType)) {
    map = {-1, 0};
    return creator.CreateLine(curve->EvalPoint(curve->CreateParam(0)),
                              -static_cast<const HyxLine*>(curve)->GetDirection());
  }
  const auto& circle = static_cast<const HyxCircle&>(*curve);
  const HyxMathPlane frame = circle.GetAxis();
  // The parameter of a circle is the arc length, and turning V round runs it backwards from the
  // same start. So t becomes 2 * pi * r - t: with radius 2, pi on the old circle is 3 * pi on the
  // new one, and both are the point at the end of the old V.
  map = {-1, Hyx2PI * circle.GetRadius()};
  return creator.CreateCircle(circle.GetRadius(), {frame.Origin, frame.U, -frame.V});
}

class MappingTest : public WithFactory, public testing::WithParamInterface<MappingKind> {
protected:
  // On the reference curve and on the curve.
  ParamPairs Pairs() const {
    // The samples are spread evenly over the reference range, with both ends included. A sample
    // whose partner lies beyond the range of the curve is left out, because the mapping stops at
    // its limits there and would not agree with the formula. Rounding at an end is enough to cause
    // that.
    ParamPairs pairs;
    constexpr int count = 41;
    for (int i = 0; i < count; ++i) {
      const double onRefCurve = std::lerp(kind.onRefCurve.low, kind.onRefCurve.high, i / (count - 1.0));
      const double onCurve = kind.toCurve(onRefCurve);
      if (kind.onCurve.Contains(onCurve)) pairs.emplace_back(onRefCurve, onCurve);
    }
    return pairs;
  }

  // The mapping joins the two curves, and takes the pairs to each other.
  void ExpectPairs(const HyxMapX& map, const HyxCurve* first, const HyxCurve* second, const ParamPairs& pairs) const {
    // The order of the curves matters: the first must be the reference curve. After Invert() the
    // curves and the pairs both have to be given the other way round.
    EXPECT_TRUE(map.GetRefCurve() == first && map.GetCurve() == second);
    for (const auto& [onFirst, onSecond] : pairs) {
      EXPECT_NEAR(Equivalent(map, first, onFirst), onSecond, precision) << onFirst;
      EXPECT_NEAR(Equivalent(map, second, onSecond), onFirst, precision) << onSecond;
    }
  }

  // The order of these members is the order in which they are initialised: the mapping needs the
  // kind and the creator, and the curves are read from the mapping. The two curve pointers keep
  // the original curves even after a test has inverted the mapping or given it another curve, so
  // they serve as the fixed names of the two sides.
  const MappingKind& kind = GetParam();
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  Mapping mapping{kind.make(creator)};
  const HyxCurve* const refCurve = mapping->GetRefCurve();
  const HyxCurve* const curve = mapping->GetCurve();
};

TEST_P(MappingTest, TakesPositionsToTheOtherCurveAndBack) {
  EXPECT_EQ(mapping->GetType(), kind.type);
  // The orientation is 1 where the formula rises from one end of the reference range to the other,
  // and -1 where it falls.
  EXPECT_EQ(mapping->GetOrientation(), kind.toCurve(kind.onRefCurve.low) < kind.toCurve(kind.onRefCurve.high) ? 1 : -1);
  ExpectPairs(*mapping, refCurve, curve, Pairs());
  for (const auto& [onRefCurve, onCurve] : Pairs()) {
    const HyxMathPoint point = refCurve->EvalPoint(refCurve->CreateParam(onRefCurve));
    // Positions that correspond may lie apart in space, but by no more than the gap that the
    // mapping states.
    EXPECT_LE(point.DistanceTo(curve->EvalPoint(curve->CreateParam(onCurve))), mapping->GetMaxGap());
    HyxCrvParam approximate;
    // The approximate answer is held to a much wider bound than the exact one, since it may stop
    // early.
    mapping->GetApproximateEquivalentParam(refCurve, refCurve->CreateParam(onRefCurve), 1e-3, approximate);
    EXPECT_NEAR(approximate.GetParam(), onCurve, 0.01);
  }

  HyxCrvParam equivalent;
  const HyxCrvParam position = curve->CreateParam(kind.onCurve.At(0.37));
  // The position is built outside the lambda, so that just the question itself is counted. Where
  // no count is available, 0 takes its place and the check passes.
  const auto ask = [&] { mapping->GetEquivalentParam(curve, position, equivalent); };
  EXPECT_EQ(AllocationsOf(ask).value_or(0), 0);
}

TEST_P(MappingTest, IsClonedBetweenTheImagesOfItsCurves) {
  HyxGeoFactory* const other = HyxCreateQelContainer();
  HyxCloneManager manager(other, HyxCloneAll, nullptr);
  const auto add = [&](const HyxCurve* source) { manager.Add(const_cast<HyxCurve*>(source)); };
  // Both curves go through the manager before the mapping is cloned, so that their images exist
  // when the clone is to be joined to them.
  add(refCurve);
  add(curve);
  manager.Run();
  const auto imageOf = [&](const HyxCurve* source) {
    return static_cast<HyxCurve*>(manager.ReadImage(const_cast<HyxCurve*>(source)));
  };
  // The clone is a temporary that is destroyed at the end of this statement, before the container
  // of its curves is closed.
  ExpectPairs(*Mapping(mapping->Clone(manager)), imageOf(refCurve), imageOf(curve), Pairs());
  HyxCloseQelContainer(other);
}

TEST_P(MappingTest, IsAFunctionInEitherDirection) {
  // Direction 1 takes a parameter of the reference curve and 0 one of the curve. The functions
  // belong to the caller.
  const std::unique_ptr<HyxMathFunctionX> toCurve(mapping->CreateFunctionX(/*direction*/ 1, 0, nullptr));
  const std::unique_ptr<HyxMathFunctionX> toRefCurve(mapping->CreateFunctionX(/*direction*/ 0, 0, nullptr));
  for (const auto& [onRefCurve, onCurve] : Pairs()) {
    EXPECT_NEAR(toCurve->Eval(onRefCurve), onCurve, precision);
    EXPECT_NEAR(toRefCurve->Eval(onCurve), onRefCurve, precision);
  }
}

TEST_P(MappingTest, KeepsToItsLimits) {
  ExpectRange(*mapping, refCurve, kind.onRefCurve);
  ExpectRange(*mapping, curve, kind.onCurve);
  for (const HyxCurve* from : {refCurve, curve}) {
    const Range& range = from == refCurve ? kind.onRefCurve : kind.onCurve;
    const Range& other = from == refCurve ? kind.onCurve : kind.onRefCurve;
    const bool isRising = mapping->GetOrientation() > 0;
    // A position beyond the range gets the partner of the nearest end. For 0 to pi against 0 to 1,
    // rising, a question at -100 gives 0 and one at pi + 100 gives 1. A falling mapping swaps the
    // two answers.
    EXPECT_NEAR(Equivalent(*mapping, from, range.low - 100), isRising ? other.low : other.high, precision);
    EXPECT_NEAR(Equivalent(*mapping, from, range.high + 100), isRising ? other.high : other.low, precision);
    // A NaN may be refused or may come back as NaN, and both pass. What fails is an ordinary
    // number, which would hide the bad input.
    Caught([&] { EXPECT_TRUE(std::isnan(Equivalent(*mapping, from, std::nan("")))); });
  }

  // This line is neither of the two curves, so there is no side that the questions below could be
  // about. Each has to be refused with the same error, whether it reads the mapping or changes it.
  const HyxCurve* const stranger = creator.CreateLine(HyxMathO, HyxMathI);
  HyxCrvParam equivalent;
  HyxCrvLimits limits;
  const std::function<void()> questions[] = {
      [&] { mapping->GetEquivalentParam(stranger, stranger->CreateParam(0), equivalent); },
      [&] { mapping->GetLimits(stranger, limits); },
      [&] { mapping->SetLimits(stranger, stranger->GetLimits()); },
      [&] { mapping->OtherCurve(stranger); },
      [&] { mapping->SetCurve(stranger, curve, nullptr); },
  };
  for (const auto& question : questions)
    EXPECT_EQ(Refusal(question), InputError(Input::InvalidInputCurveDoesNotBelongToEdgeCurve));
}

TEST_P(MappingTest, TakesLimitsInAnyOrderButNoNaN) {
  for (const HyxCurve* const side : {refCurve, curve}) {
    const HyxCrvParamReference* const reference = side->GetParamReference();
    // The check is switched off so that the limits can be built with 4 before 3. The mapping has
    // to accept them in that order.
    mapping->SetLimits(side, {side->CreateParam(4), side->CreateParam(3), HyxVerificationOff});
    HyxCrvLimits before, after;
    mapping->GetLimits(side, before);
    // The refused call must not have changed one end before it noticed the other, so the limits
    // are compared as a whole with those read just before.
    EXPECT_EQ(Refusal([&] {
                mapping->SetLimits(side, {NAN, 4, reference});
              }),
              InputError(Input::InvalidInputValueBeetweenR));
    mapping->GetLimits(side, after);
    EXPECT_EQ(before, after);
  }
}

TEST_P(MappingTest, IsTheSameAfterTwoInversions) {
  mapping->Invert();
  // The old curve is now the reference curve, so each pair is read the other way round.
  ExpectPairs(*mapping, curve, refCurve, Swapped(Pairs()));
  mapping->Invert();
  ExpectPairs(*mapping, refCurve, curve, Pairs());
  ExpectRange(*mapping, refCurve, kind.onRefCurve);
}

TEST_P(MappingTest, HasIndependentCopies) {
  const Mapping copy(mapping->Duplicate());
  mapping->Invert();
  // The original is inverted and given a conspicuous gap. If the copy shared its data, it would
  // show the swapped curves or a gap of 7.
  mapping->ForceMaxGap(7);
  EXPECT_EQ(copy->GetType(), kind.type);
  EXPECT_LT(copy->GetMaxGap(), 7);
  ExpectPairs(*copy, refCurve, curve, Pairs());
}

TEST_P(MappingTest, RelatesTheSamePointsWhenItIsSimplified) {
  // The result may be of another type, so the type is not compared, just the curves and the pairs.
  Replace(mapping, mapping->Simplify());
  ExpectPairs(*mapping, refCurve, curve, Pairs());
}

TEST_P(MappingTest, FollowsACurveThatIsReplacedByItsReversedTwin) {
  HyxMathTransformation1D map;
  const HyxCurve* const reversed = CreateReversed(creator, refCurve, map);
  ParamPairs pairs = Pairs();
  // The pairs keep their points in space. Just the parameter on the replaced curve is rewritten,
  // from the old curve to its reversed twin.
  for (auto& [onRefCurve, onCurve] : pairs) onRefCurve = map.Apply(onRefCurve);

  // With scale 0 the whole old curve would go to parameter 1, and there would be no way back. The
  // change has to be refused and leave the mapping on its old curve, which the pairs confirm
  // before the real change is made.
  const HyxMathTransformation1D flat{0, 1};
  EXPECT_TRUE(Caught([&] { mapping->SetCurve(refCurve, reversed, &flat); }));
  ExpectPairs(*mapping, refCurve, curve, Pairs());

  // Read before the change, since the mapping may be replaced by another object.
  const short orientation = mapping->GetOrientation();
  Replace(mapping, mapping->SetCurve(refCurve, reversed, &map));
  ExpectPairs(*mapping, reversed, curve, pairs);
  EXPECT_EQ(mapping->GetOrientation(), -orientation);
  // A scale of -1 swaps the ends. On a circle of radius 2, for example, 0 to pi becomes 4 * pi to
  // 3 * pi, which has to be put in rising order for the comparison.
  ExpectRange(*mapping, reversed, Range{map.Apply(kind.onRefCurve.low), map.Apply(kind.onRefCurve.high)}.Ordered());
}

TEST_P(MappingTest, IsComposedWithAnotherOverTheirCommonCurve) {
  const Mapping twin(kind.make(creator));
  const HyxCurve* const twinRefCurve = twin->GetRefCurve();
  const HyxCurve* const twinCurve = twin->GetCurve();

  // The null leaves the twin's reference curve as it is, and its other side moves to the curve of
  // this mapping. That gives the two a common curve to be composed over.
  twin->SetCurves(nullptr, curve);
  ParamPairs equal = Pairs();
  // Both follow the same formula to the common curve, so going there by one and back by the other
  // must return the parameter that it started with.
  for (auto& [onRefCurve, onTwin] : equal) onTwin = onRefCurve;
  ExpectPairs(*Mapping(mapping->CreateComposition(twin.get())), refCurve, twinRefCurve, equal);

  const HyxLinearMapX linear(twinCurve, kind.onCurve.low, kind.onCurve.high, curve, kind.onCurve.low, kind.onCurve.high,
                             1e-3, 1, 0);
  // The result leads from the curve that the first mapping does not share to the one that the
  // second does not share. The first one supplies the reference curve, so changing the order of
  // the two swaps the curves and the pairs.
  ExpectPairs(*Mapping(mapping->CreateComposition(&linear)), refCurve, twinCurve, Pairs());
  ExpectPairs(*Mapping(linear.CreateComposition(mapping.get())), twinCurve, refCurve, Swapped(Pairs()));

  // A mapping made of a single curve relates it to itself. Composing with it changes nothing,
  // except that as the first of the two it makes its curve the reference curve.
  const HyxMapX ofCurve(curve);
  ExpectPairs(*Mapping(mapping->CreateComposition(&ofCurve)), refCurve, curve, Pairs());
  ExpectPairs(*Mapping(ofCurve.CreateComposition(mapping.get())), curve, refCurve, Swapped(Pairs()));
}

TEST_P(MappingTest, CoversWhatBothDoAfterAComposition) {
  const Mapping twin(kind.make(creator));
  const HyxCurve* const twinCurve = twin->GetCurve();
  const Range part{kind.onCurve.At(0.2), kind.onCurve.At(0.6)};
  const HyxLinearMapX linear(twinCurve, part.low, part.high, curve, part.low, part.high, 1e-3, 1, 0);
  // The ends of the part are taken back to the reference curve. With a falling mapping they arrive
  // in the wrong order, hence Ordered() in the last check.
  const Range onRefCurve{Equivalent(*mapping, curve, part.low), Equivalent(*mapping, curve, part.high)};

  const Mapping composed(mapping->CreateComposition(&linear));
  ExpectRange(*composed, twinCurve, part);
  ExpectRange(*composed, refCurve, onRefCurve.Ordered());
}

// The name of the row becomes part of the test's name. GoogleTest accepts just letters, digits and
// underscores there, and each name has to be unique.
INSTANTIATE_TEST_SUITE_P(All, MappingTest, testing::ValuesIn(MappingKinds()),
                         [](const auto& row) { return row.param.name; });

class LinearMappingTest : public WithFactory {
protected:
  // The lines are parallel and start side by side, so points with equal parameters are as far
  // apart as the values of y.
  HyxCurve* LineAt(double y) { return factory->CreateLine(HyxMathPoint(0, y, 0), HyxMathI); }

  HyxCurve* const refCurve = LineAt(0);
  HyxCurve* const curve = LineAt(0.01);
};

TEST_F(LinearMappingTest, CutsItsRangesDownToWhatCorresponds) {
  // The rule is reference = scale * curve + shift, and each range is cut to what the other
  // reaches. In the falling case, 2 to 9 on the curve are 16 to 2 on the reference curve. Together
  // with 0 to 12 that leaves 2 to 12, and going back, (20 - 12) / 2 = 4 to 9 on the curve.
  const struct {
    const char* name;
    Range onRefCurve, onCurve;
    double scale, shift;
    Range refAdjusted, curveAdjusted;
  } cases[] = {
      {"curve inside", {0, 100}, {1, 4}, 2, 1, {3, 9}, {1, 4}},
      {"reference curve inside", {3, 5}, {0, 10}, 2, 1, {3, 5}, {1, 2}},
      {"falling, each beyond at one end", {0, 12}, {2, 9}, -2, 20, {2, 12}, {4, 9}},
      {"equal parameters", {0, 5}, {2, 9}, 1, 0, {2, 5}, {2, 5}},
  };
  for (const auto& [name, onRefCurve, onCurve, scale, shift, refAdjusted, curveAdjusted] : cases) {
    SCOPED_TRACE(name);
    HyxLinearMapX map(refCurve, onRefCurve.low, onRefCurve.high, curve, onCurve.low, onCurve.high, 0, scale, shift);
    map.AdjustLimits();
    ExpectRange(map, refCurve, refAdjusted);
    ExpectRange(map, curve, curveAdjusted);

    // The same, given the range on the reference curve.
    HyxLinearMapX cut(refCurve, onRefCurve.low, onRefCurve.high, curve, onCurve.low, onCurve.high, 0, scale, shift);
    const HyxCrvLimits limits(refAdjusted.low, refAdjusted.high, refCurve->GetParamReference());
    // With OnlyCheck the answer is the same as with CutToLimits, but the ranges have to stay as
    // they were. The same object is then cut, which shows that the check left it usable.
    EXPECT_EQ(cut.Unextrapolate(limits, 0, HyxMapX::OnlyCheck), 0);
    ExpectRange(cut, refCurve, onRefCurve);
    EXPECT_EQ(cut.Unextrapolate(limits, 0, HyxMapX::CutToLimits), 0);
    ExpectRange(cut, curve, curveAdjusted);
  }
}

TEST_F(LinearMappingTest, IsTheStraightFunctionBetweenTheRangesOfAnIdentity) {
  const HyxIdentityMapX identity(refCurve, 1, 3, curve, 10, 20, 0);
  // The first two values are parameters to start from and the last two are where they go. They
  // need not rise: 3 is halfway from 4 to 2, so it goes to 5, halfway from 7 to 3.
  const double values[] = {4, 2, 7, 3};   // 2 goes to 3, and 4 to 7
  const double noLength[] = {2, 2, 7, 3};
  const auto valueAt = [&](short direction, const double* pairs, double t) {
    return std::unique_ptr<HyxMathFunctionX>(identity.CreateFunctionX(direction, /*useLimits*/ 1, pairs))->Eval(t);
  };
  // With useLimits and no values, the ranges of the mapping define the line: 1.5 is a quarter of
  // the way from 1 to 3, and 12.5 a quarter of the way from 10 to 20.
  EXPECT_DOUBLE_EQ(valueAt(1, nullptr, 1.5), 12.5);
  EXPECT_DOUBLE_EQ(valueAt(0, nullptr, 12.5), 1.5);
  EXPECT_DOUBLE_EQ(valueAt(1, values, 3), 5);
  // Two equal starting values with different targets define no line, so there is no function and
  // the caller gets null.
  EXPECT_EQ(identity.CreateFunctionX(1, 1, noLength), nullptr);
}

// A scale of 0 is kept, and nothing is divided by it.
TEST_F(LinearMappingTest, TakesACurveToOnePointAndNotBack) {
  HyxLinearMapX flat(refCurve, 0, 5, curve, 2, 4, 0, 1, 0);
  const auto foreign = InputError(Input::InvalidInputCurveDoesNotBelongToEdgeCurve);
  // The arguments are two pairs, each a parameter on the reference curve and then its partner on
  // the curve. Here 1 and 2 would both belong to 3 on the curve, which no scale can give. The
  // refusal leaves the old scale in place.
  EXPECT_EQ(Refusal([&] { flat.Set(1, 3, 2, 3); }), foreign);
  EXPECT_EQ(flat.GetScale(), 1);

  // Now 2 and 4 on the curve both go to 3, so the scale is (3 - 3) / (4 - 2) = 0.
  flat.Set(3, 2, 3, 4);
  EXPECT_EQ(flat.GetScale(), 0);
  EXPECT_EQ(Equivalent(flat, curve, 2.5), 3);
  // Each position on the curve would do as an answer here. The one given is the low end of its
  // range.
  EXPECT_EQ(Equivalent(flat, refCurve, 3), 2);
  EXPECT_EQ(flat.CreateFunctionX(/*direction*/ 1, 0, nullptr), nullptr);
  // The inverse would need 1 / 0 as its scale. The refusal comes before the curves are swapped.
  EXPECT_EQ(Refusal([&] { flat.Invert(); }), foreign);
  EXPECT_EQ(flat.GetRefCurve(), refCurve);
}

TEST_F(LinearMappingTest, MeasuresTheGapOfItsCurves) {
  HyxTrivialMapX near(refCurve, 0, 10, curve, 0);
  EXPECT_NEAR(near.ComputeMaxGap(), 0.01, 1e-9);
  // The mapping was made with a gap of 0, so this holds because ComputeMaxGap() also stores its
  // result.
  EXPECT_EQ(near.GetMaxGap(), near.ComputeMaxGap());

  // The answer is at most a thousandth of the model size, except when a setting for debugging lifts that.
  const HyxCurve* const farLine = LineAt(5000);
  HyxTrivialMapX trivial(refCurve, refCurve->GetMaxLimits(), farLine, 0);   // unlimited lines
  HyxIdentityMapX identity(refCurve, 0, 10, farLine, 0, 10, 0);
  const double ends[] = {0, 10};
  // A table of two points, 0 to 0 and 10 to 10, so that it relates the same parameters as the
  // other two mappings.
  HyxSetOfPointsMapX table(refCurve, 0, 10, farLine, 0, 10, 0, 2, ends, ends, /*copy*/ 1);
  // Each kind of mapping has a setting of its own. The inner loop also tries one that works for
  // the three of them.
  const std::pair<bool HyxSettings::*, HyxTrivialMapX*> cases[] = {{&HyxSettings::Xuv_Xej_TMAPX, &trivial},
                                                                   {&HyxSettings::Xuv_Xej_IMAPX, &identity},
                                                                   {&HyxSettings::Xuv_Xej_SMAPX, &table}};
  for (const auto& [setting, far] : cases) {
    EXPECT_EQ(far->ComputeMaxGap(), factory->GetModelSize() / 1000);
    for (const auto lifting : {setting, &HyxSettings::Xuv_Xej_FIXES}) {
      // The setting holds for one pass of the loop. It has to be undone before the next one, or
      // neither the second setting nor the next mapping would be tested by itself.
      const WithSetting lifted(lifting, true);
      EXPECT_DOUBLE_EQ(far->ComputeMaxGap(), 5000);
    }
  }
}

TEST_F(LinearMappingTest, ComposesAnIdentityFromTwoMappingsOfTheSameCurves) {
  const HyxLinearMapX there(refCurve, 0, 10, curve, 1, 21, 0.01, 0.5, -0.5);
  const HyxTrivialMapX back(curve, 5, 30, refCurve, 0.02);
  // The two share both curves. Each curve then keeps the overlap of its own two ranges, with
  // nothing carried through the scale of 0.5: 0 to 10 and 5 to 30 give 5 to 10, while 1 to 21 and
  // 5 to 30 give 5 to 21. The gaps add up to 0.03.
  const Mapping both(there.CreateComposition(&back));
  EXPECT_EQ(both->GetType(), HyxMapX::Identity);
  EXPECT_EQ(both->GetRefCurve(), refCurve);
  EXPECT_DOUBLE_EQ(both->GetMaxGap(), 0.03);
  ExpectRange(*both, refCurve, {5, 10});
  ExpectRange(*both, curve, {5, 21});

  // No curve is common to these two, so there is nothing to compose over.
  const HyxTrivialMapX elsewhere(LineAt(1), 0, 1, LineAt(2), 0);
  EXPECT_EQ(Refusal([&] { there.CreateComposition(&elsewhere); }),
            InputError(Input::InvalidInputCurveDoesNotBelongToEdgeCurve));
}

// An adjusted mapping takes part as the one that it stretches, on either side.
TEST_F(LinearMappingTest, IsComposedWithAnAdjustedMapping) {
  const HyxCurve* const third = LineAt(0.02);
  const HyxLinearMapX there(refCurve, 0, 10, curve, 0, 20, 0, /*scale*/ 0.5, /*shift*/ 0);
  HyxLinearMapX onwards(third, 0, 60, curve, 0, 20, 0, /*scale*/ 3, /*shift*/ 0);
  const auto at = [](const HyxCurve* on, double t) { return on->CreateParam(t); };
  // The ends stretch 0 to 20 on the curve to 0 to 50 on the third line, whereas the mapping
  // underneath has a scale of 3. The two rules give different answers, so the checks can tell
  // which one was used.
  const HyxAdjustedMapX adjusted(&onwards, at(third, 0), at(third, 50), at(curve, 0), at(curve, 20));
  const Mapping toThird(there.CreateComposition(&adjusted)), toRefCurve(adjusted.CreateComposition(&there));
  EXPECT_TRUE(toThird->GetRefCurve() == refCurve && toRefCurve->GetRefCurve() == third);
  // 4 on the reference curve is 8 on the curve, and 3 * 8 = 24. With the stretched ends it would
  // have been 8 / 20 * 50 = 20.
  EXPECT_DOUBLE_EQ(Equivalent(*toThird, refCurve, 4), 24);
  EXPECT_DOUBLE_EQ(Equivalent(*toRefCurve, third, 24), 4);
  const Mapping ofSameCurves(onwards.CreateComposition(&adjusted));
  EXPECT_TRUE(ofSameCurves->GetRefCurve() == third && ofSameCurves->GetCurve() == curve);
}

using MappingsOfAnEdgeCurve = WithFactory;

TEST_F(MappingsOfAnEdgeCurve, StayOnItsCurves) {
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  for (const MappingKind& kind : MappingKinds()) {
    SCOPED_TRACE(kind.name);
    const Mapping given(kind.make(creator)), other(kind.make(creator));
    const HyxMapX* mappings[] = {given.get()};
    // The edge curve hands out its own mapping, which is the one to be changed here. The mapping
    // that it was made from is free and is used just to find the curve.
    HyxMapX& own = *creator.CreateSimCurve(1, mappings, 0)->GetMapping(given->GetCurve());
    const HyxMathTransformation1D map{2, 1};
    // Each of these would put the mapping on other curves or swap the two, while the edge curve
    // still relies on them. Changing the limits is a different matter and is allowed on an owned
    // mapping.
    const std::function<void()> changes[] = {
        [&] { own.SetCurve(own.GetCurve(), other->GetCurve(), nullptr); },
        [&] { own.SetCurve(own.GetCurve(), other->GetCurve(), &map); },
        [&] { own.SetCurves(nullptr, other->GetCurve()); },
        [&] { own.Invert(); },
        [&] { own.TakeOver(*other); },
    };
    const auto describe = [&] {
      std::ostringstream text;
      HyxQelOutput output(&text);
      own.Dump(output);
      return text.str();
    };
    const std::string before = describe();
    // The description is compared after each attempt, so a change that was refused halfway is
    // found and is put down to the right call.
    for (size_t i = 0; i < std::size(changes); ++i) {
      EXPECT_EQ(MessageIdOf(changes[i]), "GeoObInOwnedPart") << i;
      EXPECT_EQ(describe(), before) << i;
    }
  }
}

// The change may be a step of a larger one, in which nobody should ask the edge curve.
TEST_F(LinearMappingTest, HasItsEdgeCurveSavedAgainAndTellsNobody) {
  const HyxLinearMapX linear(refCurve, 0, 10, curve, 0, 10, 0.01, 1, 0);
  const HyxMapX* mappings[] = {&linear};
  HyxEdgeCurve* const edge =
      HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory)->CreateIntCurve(1, mappings, 0.01);
  int changes = 0;
  const Listener listener(factory, [&](HyxIQelUnknown* object, HyxQelEventCallback::Notification notification) {
    // The comparison adds 1 for a Modified notification about this edge curve, and 0 for other
    // objects or events.
    changes += object == edge && notification == HyxQelEventCallback::Modified;
  });

  // This clears the mark left by creating the edge curve. Without it the check after the second
  // SetLimits() would hold from the start.
  edge->IsQelKb()->SetDifferentialSaved();
  // A duplicate has no owner, so changing its limits must leave the edge curve unmarked. The same
  // call on the owned mapping then has to mark it, but without a notification.
  const std::unique_ptr<HyxMapX> copy(edge->GetMapping(curve)->Duplicate());
  copy->SetLimits(curve, {2, 5, curve->GetParamReference()});
  EXPECT_FALSE(edge->IsQelKb()->GetDiff_ToModify());
  edge->GetMapping(curve)->SetLimits(curve, {2, 5, curve->GetParamReference()});
  EXPECT_TRUE(edge->IsQelKb()->GetDiff_ToModify());
  EXPECT_EQ(changes, 0);
}

// Limits neither begin nor end with an empty piece of an arc, even where the end is only nearly a knot.
TEST_F(LinearMappingTest, HasLimitsOnTheArcsBetweenItsEnds) {
  const Mapping owner(MappingKinds()[0].make(*HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory)));
  const HyxCurve* const nurbs = owner->GetCurve();   // with knots at 0, 2, 5 and 10
  // At -1e-10 the range reaches slightly over the knots at 2 and 5 into the neighbouring arcs, and
  // at 1e-10 it stops just short of them. In each case both ends have to be counted to the arc
  // between 2 and 5, the second one.
  for (const double aside : {-1e-10, 0.0, 1e-10}) {
    HyxCrvLimits limits;
    HyxTrivialMapX(refCurve, 2 + aside, 5 - aside, nurbs, 0).GetLimits(nurbs, limits);
    EXPECT_EQ(limits.GetLowArcNumber(), 2) << aside;
    EXPECT_EQ(limits.GetHighArcNumber(), 2) << aside;
  }
}

TEST_F(LinearMappingTest, SharesStreamDataWithAnEqualOne) {
  HyxQelStream stream;
  // The two have their curves swapped and differ in the upper limit on the second curve, 4 against
  // 4.5. Copying from the first makes them agree in the shared data.
  HyxIdentityMapX one(refCurve, 0, 5, curve, 2, 4, 0.01), other(curve, 0, 5, refCurve, 2, 4.5, 0.02);
  EXPECT_FALSE(one.HasCommonStreamData(&other, stream));
  other.CopyCommonStreamData(&one, 1, stream);
  EXPECT_TRUE(one.HasCommonStreamData(&other, stream));
  EXPECT_EQ(one.GetStreamSortingKey(stream), other.GetStreamSortingKey(stream));
  // As doubles, 2.0 begins with the bytes 40 00 and 4.0 with 40 10, so each adds 0x40 and the key
  // is 129. It is a key for sorting and no proof of equality: 4.5 begins with 0x40 as well.
  EXPECT_EQ(one.GetStreamSortingKey(stream), 1 + 0x40 + 0x40);   // the outer bytes of 2.0 and 4.0

  // Starts at 0 so that the first check can see that a refusal leaves it alone. At 1002 the
  // identity has to be streamed, while a plain mapping of one curve can be streamed at 1001
  // already.
  unsigned char mustStream = 0;
  EXPECT_FALSE(one.IsStreamable(1001, mustStream) || mustStream);
  EXPECT_TRUE(one.IsStreamable(1002, mustStream) && mustStream);
  EXPECT_TRUE(HyxMapX(curve).IsStreamable(1001, mustStream));
}

TEST_F(LinearMappingTest, DumpsItsCurvesByTagAndLeavesOutRounding) {
  std::ostringstream text;
  HyxQelOutput output(&text);
  // The shift of 4e-13 is small enough to count as rounding and is written as 0. The text is
  // compared as a whole, with its spaces and the order of its lines, and the tags are read from
  // the curves because they are not fixed in advance.
  HyxLinearMapX(refCurve, 0, 5, curve, 2, 4, 0.25, 1.5, 4e-13).Dump(output);
  EXPECT_EQ(text.str(), " === HyxLinearMapX  ===\n"
                        " MpXsing : RefCurve  : " +
                            std::to_string(refCurve->GetPersistentTag()) +
                            "\n"
                            " MpXtrivial : RefCurves's Limits [ 0 ||  5]\n"
                            " MpXtrivial : MaxGap 0.25\n"
                            " MpXtrivial : Curve  " +
                            std::to_string(curve->GetPersistentTag()) +
                            "\n"
                            " MpXiden : Curve's Limits  : [2 || 4]\n"
                            " MpXlinear  :  scale : 1.5,  shift : 0\n");
}

}
