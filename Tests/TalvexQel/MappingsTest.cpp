// What every row of MappingKinds() must do, and what is special to single kinds.
#include "Mappings.h"
#include "Client.h"
#include "HyxLinearMapX.h"
#include "HyxQelOutput.h"
#include "HyxQelStream.h"
#include <sstream>

namespace {

using Range = MappingKind::Range;
using Mapping = std::unique_ptr<HyxMapX>;
using Input = HyxTalvexInputError;
using ParamPairs = std::vector<std::pair<double, double>>;   // parameters that correspond
constexpr double precision = 1e-7;

// Works on its own copy, so the caller's pairs keep their order.
ParamPairs Swapped(ParamPairs pairs) {
  for (auto& [first, second] : pairs) std::swap(first, second);
  return pairs;
}

// Takes over a mapping that may be the same one.
void Replace(Mapping& mapping, HyxMapX* result) {
  // Resetting a unique_ptr to the pointer it already holds would delete the mapping and leave the
  // pointer dangling, so a result that is the mapping itself is left alone.
  if (result != mapping.get()) mapping.reset(result);
}

// Reads the limits through both overloads of GetLimits. The numbers may differ from the range by
// the precision, but the two overloads must agree exactly.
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
  // The new line starts from the point at parameter 0 and runs against the old direction, so old
  // parameter 3 becomes -3.
  if (curve->IsATypeOf(HyxLineType)) {
    map = {-1, 0};
    return creator.CreateLine(curve->EvalPoint(curve->CreateParam(0)),
                              -static_cast<const HyxLine*>(curve)->GetDirection());
  }
  // The cast relies on the curve being a circle whenever it is not a line. A kind with any other
  // reference curve needs a branch of its own here.
  const auto& circle = static_cast<const HyxCircle&>(*curve);
  const HyxMathPlane frame = circle.GetAxis();
  // Circle parameters are lengths along the arc, so t becomes 2 pi r - t. With radius 2, pi
  // becomes 3 pi, and the range from 0 to 4 pi stays the same. Negating V below turns the running
  // sense to match.
  map = {-1, Hyx2PI * circle.GetRadius()};
  return creator.CreateCircle(circle.GetRadius(), {frame.Origin, frame.U, -frame.V});
}

// Each test gets a fresh mapping of one kind and compares it with the kind's own formula, toCurve,
// and its two ranges.
class MappingTest : public WithFactory, public testing::WithParamInterface<MappingKind> {
protected:
  // On the reference curve and on the curve.
  ParamPairs Pairs() const {
    ParamPairs pairs;
    constexpr int count = 41;
    for (int i = 0; i < count; ++i) {
      // Spreads 41 samples evenly with both ends included, so i = 20 is the middle. The divisor is
      // a double because an integer division would give 0 for all but the last sample.
      const double onRefCurve = std::lerp(kind.onRefCurve.low, kind.onRefCurve.high, i / (count - 1.0));
      const double onCurve = kind.toCurve(onRefCurve);
      // A sample whose partner lies outside the range on the curve is dropped, since the mapping
      // would not answer it with the formula's value.
      if (kind.onCurve.Contains(onCurve)) pairs.emplace_back(onRefCurve, onCurve);
    }
    return pairs;
  }

  // The mapping joins the two curves, and takes the pairs to each other.
  void ExpectPairs(const HyxMapX& map, const HyxCurve* first, const HyxCurve* second, const ParamPairs& pairs) const {
    // The curves are compared by address, so an equal copy of a curve does not pass.
    EXPECT_TRUE(map.GetRefCurve() == first && map.GetCurve() == second);
    for (const auto& [onFirst, onSecond] : pairs) {
      EXPECT_NEAR(Equivalent(map, first, onFirst), onSecond, precision) << onFirst;
      EXPECT_NEAR(Equivalent(map, second, onSecond), onFirst, precision) << onSecond;
    }
  }

  // Members are initialized in the order of their declaration: the mapping needs the kind and the
  // creator, and the two curves are read from the mapping. Keep this order.
  const MappingKind& kind = GetParam();
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  Mapping mapping{kind.make(creator)};
  // These pointers are taken once and stay with the original curves, so tests can still name them
  // after the mapping was inverted or given another curve.
  const HyxCurve* const refCurve = mapping->GetRefCurve();
  const HyxCurve* const curve = mapping->GetCurve();
};

TEST_P(MappingTest, TakesPositionsToTheOtherCurveAndBack) {
  EXPECT_EQ(mapping->GetType(), kind.type);
  // The orientation is 1 when the formula rises from the low to the high end of the reference
  // range, otherwise -1.
  EXPECT_EQ(mapping->GetOrientation(), kind.toCurve(kind.onRefCurve.low) < kind.toCurve(kind.onRefCurve.high) ? 1 : -1);
  ExpectPairs(*mapping, refCurve, curve, Pairs());
  for (const auto& [onRefCurve, onCurve] : Pairs()) {
    const HyxMathPoint point = refCurve->EvalPoint(refCurve->CreateParam(onRefCurve));
    // The curves need not coincide: corresponding points may lie apart by as much as the mapping's
    // own maximal gap.
    EXPECT_LE(point.DistanceTo(curve->EvalPoint(curve->CreateParam(onCurve))), mapping->GetMaxGap());
    HyxCrvParam approximate;
    mapping->GetApproximateEquivalentParam(refCurve, refCurve->CreateParam(onRefCurve), 1e-3, approximate);
    EXPECT_NEAR(approximate.GetParam(), onCurve, 0.01);
  }
}

TEST_P(MappingTest, KeepsToItsLimits) {
  ExpectRange(*mapping, refCurve, kind.onRefCurve);
  ExpectRange(*mapping, curve, kind.onCurve);
  for (const HyxCurve* from : {refCurve, curve}) {
    const Range& range = from == refCurve ? kind.onRefCurve : kind.onCurve;
    const Range& other = from == refCurve ? kind.onCurve : kind.onRefCurve;
    const bool isRising = mapping->GetOrientation() > 0;
    // A parameter far outside the range is answered with the nearest end. On a falling mapping the
    // low end of one curve belongs to the high end of the other, so the expected ends change
    // places.
    EXPECT_NEAR(Equivalent(*mapping, from, range.low - 100), isRising ? other.low : other.high, precision);
    EXPECT_NEAR(Equivalent(*mapping, from, range.high + 100), isRising ? other.high : other.low, precision);
    // Either outcome passes for a NaN: an error of the library, which Caught takes, or a NaN as
    // the answer. An ordinary number does not.
    Caught([&] { EXPECT_TRUE(std::isnan(Equivalent(*mapping, from, std::nan("")))); });
  }

  // This line is neither of the mapping's curves, so each question about it must be refused with
  // the same error.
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

TEST_P(MappingTest, IsTheSameAfterTwoInversions) {
  mapping->Invert();
  // One inversion exchanges the reference curve and the curve, hence the exchanged arguments and
  // swapped pairs.
  ExpectPairs(*mapping, curve, refCurve, Swapped(Pairs()));
  mapping->Invert();
  ExpectPairs(*mapping, refCurve, curve, Pairs());
  ExpectRange(*mapping, refCurve, kind.onRefCurve);
}

TEST_P(MappingTest, HasIndependentCopies) {
  // The copy is made before the original is changed, so a trace of the inversion or of the gap of
  // 7 in it would show shared state.
  const Mapping copy(mapping->Duplicate());
  mapping->Invert();
  mapping->ForceMaxGap(7);
  EXPECT_EQ(copy->GetType(), kind.type);
  EXPECT_LT(copy->GetMaxGap(), 7);
  ExpectPairs(*copy, refCurve, curve, Pairs());
}

TEST_P(MappingTest, RelatesTheSamePointsWhenItIsSimplified) {
  // Simplify may return the mapping itself or a new one, which Replace tells apart.
  Replace(mapping, mapping->Simplify());
  ExpectPairs(*mapping, refCurve, curve, Pairs());
}

TEST_P(MappingTest, FollowsACurveThatIsReplacedByItsReversedTwin) {
  HyxMathTransformation1D map;
  const HyxCurve* const reversed = CreateReversed(creator, refCurve, map);
  ParamPairs pairs = Pairs();
  // Only the reference side moves to the reversed curve's parameters. The partners on the other
  // curve stay.
  for (auto& [onRefCurve, onCurve] : pairs) onRefCurve = map.Apply(onRefCurve);

  // A map of slope 0 takes every parameter to 1 and cannot be inverted. It must be refused, and
  // the pairs checked next show that the refusal left the mapping as it was.
  const HyxMathTransformation1D flat{0, 1};
  EXPECT_TRUE(Caught([&] { mapping->SetCurve(refCurve, reversed, &flat); }));
  ExpectPairs(*mapping, refCurve, curve, Pairs());

  const short orientation = mapping->GetOrientation();
  Replace(mapping, mapping->SetCurve(refCurve, reversed, &map));
  ExpectPairs(*mapping, reversed, curve, pairs);
  EXPECT_EQ(mapping->GetOrientation(), -orientation);
  // With slope -1 the mapped low end is the larger one: 2 to 5 on a line becomes -2 to -5. The
  // ends are therefore ordered before they are compared.
  ExpectRange(*mapping, reversed, Range{map.Apply(kind.onRefCurve.low), map.Apply(kind.onRefCurve.high)}.Ordered());
}

TEST_P(MappingTest, IsComposedWithAnotherOverTheirCommonCurve) {
  const Mapping twin(kind.make(creator));
  const HyxCurve* const twinRefCurve = twin->GetRefCurve();
  const HyxCurve* const twinCurve = twin->GetCurve();

  // The null leaves the twin's reference curve in place. Its other curve becomes this mapping's
  // curve, which gives the two a curve in common.
  twin->SetCurves(nullptr, curve);
  ParamPairs equal = Pairs();
  // Both mappings follow the same formula, so going to the common curve and back along the twin
  // returns the parameter it started from.
  for (auto& [onRefCurve, onTwin] : equal) onTwin = onRefCurve;
  ExpectPairs(*Mapping(mapping->CreateComposition(twin.get())), refCurve, twinRefCurve, equal);

  // Equal ranges on both sides make this map the identity in numbers, so composing with it changes
  // the curve but not the parameters.
  const HyxLinearMapX linear(twinCurve, kind.onCurve.low, kind.onCurve.high, curve, kind.onCurve.low, kind.onCurve.high,
                             1e-3, 1, 0);
  ExpectPairs(*Mapping(mapping->CreateComposition(&linear)), refCurve, twinCurve, Pairs());
  // Composing from the other side makes the linear map's first curve the reference curve, so the
  // pairs are swapped.
  ExpectPairs(*Mapping(linear.CreateComposition(mapping.get())), twinCurve, refCurve, Swapped(Pairs()));

  // A map made of one curve alone acts as neutral element: composition with it, from either side,
  // keeps the pairs.
  const HyxMapX ofCurve(curve);
  ExpectPairs(*Mapping(mapping->CreateComposition(&ofCurve)), refCurve, curve, Pairs());
  ExpectPairs(*Mapping(ofCurve.CreateComposition(mapping.get())), curve, refCurve, Swapped(Pairs()));
}

// GoogleTest builds test names from these, so each kind's name must be unique and made of letters,
// digits or underscores.
INSTANTIATE_TEST_SUITE_P(All, MappingTest, testing::ValuesIn(MappingKinds()),
                         [](const auto& row) { return row.param.name; });

}
