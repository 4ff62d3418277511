// What every row of CurveKinds() must do.
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelObject.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/DumpOf.h"
#include "TalvexQel/Kinds.h"

namespace {

using Range = HyxParamRange<double>;
using Input = HyxTalvexInputError;
// The distance at which a point still counts as lying on a curve. The tests step just inside and
// just outside it, at 0.95 and 1.05 times this value, and measure how far limits may overrun with
// it.
constexpr double resolution = 1e-3;

Range RangeOf(const HyxCrvLimits& limits) { return {limits.GetLowParam(), limits.GetHighParam()}; }

// The allowance grows with the value: 1e-10 near 0, but about 1e-4 at an end of 1e6, where doubles
// are coarser.
void ExpectRange(const HyxCrvLimits& limits, const Range& range) {
  EXPECT_NEAR(limits.GetLowParam(), range.low, 1e-10 * (1 + std::abs(range.low)));
  EXPECT_NEAR(limits.GetHighParam(), range.high, 1e-10 * (1 + std::abs(range.high)));
}

// The distance between two points or vectors, relative to the size of the first.
template <class Value> double Gap(const Value& a, const Value& b) {
  // Subtracting Value() turns a point into a vector, so Norm() serves both types. The 1 in the
  // divisor keeps it from being zero and makes the gap an absolute one for small values.
  return (a - b).Norm() / (1 + (a - Value()).Norm());
}

// The part of a range that is worth looking at: near 0 where it has no end.
Range Window(const Range& range) {
  // The value of the range that is nearest to 0, so a range from 100 upwards is looked at from
  // 100.
  const double origin = std::clamp(0.0, range.low, range.high);
  // A symmetric range counts as endless whatever its length, which does no harm to short ones: -5
  // to 5 cut by -7 to 11 stays as it is. A range from 0 to 1e6 becomes 0 to 11.
  const bool hasNoEnd = range.high - range.low > 1e4 || range.low == -range.high;
  return hasNoEnd ? range.Intersection({origin - 7, origin + 11}) : range;
}

// Needs a count of at least 2, since 1 would divide zero by zero. The last ratio is exactly 1, for
// which std::lerp returns exactly range.high; FindsThePositionOfItsPointsAndOfNoOthers compares
// against that end with ==. From 0 to 11 with a count of 12 the steps are 0, 1, 2 up to 11.
std::vector<double> Steps(const Range& range, int count) {   // ends included
  std::vector<double> steps;
  for (int i = 0; i < count; ++i) steps.push_back(std::lerp(range.low, range.high, i / (count - 1.0)));
  return steps;
}

// Builds a new curve from one row of CurveKinds() for every test, so a test may trim, remove or
// close what it was given without affecting the others. The row's formula and limits are the
// expected values; most checks sample the window, so that endless curves are tested where numbers
// are still precise.
class CurveKindTest : public WithFactory, public testing::WithParamInterface<CurveKind> {
protected:
  // Limits carry the curve's own parameter reference, so this has to be called while the curve can
  // still give one.
  HyxCrvLimits LimitsOf(const Range& range) const { return {range.low, range.high, curve->GetParamReference()}; }
  HyxMathPoint PointAt(double t) const { return curve->EvalPoint(curve->CreateParam(t)); }

  // Order 0 is the point as a vector from the origin, which lets callers subtract and compare
  // points and derivatives in the same way. Any order other than 0, 1 and 2 gives the third
  // derivative.
  HyxMathVector Deriv(const HyxCrvParam& at, int order) const {
    switch (order) {
      case 0: return curve->EvalPoint(at) - HyxMathO;
      case 1: return curve->EvalFirstDeriv(at);
      case 2: return curve->EvalSecondDeriv(at);
      default: return curve->EvalThirdDeriv(at);
    }
  }

  // A position inside each arc of the window.
  std::vector<HyxCrvParam> InsideEachArc(double ratio) const {
    // Going by the window's limits leaves out arcs that lie wholly outside it.
    const HyxCrvLimits limits = LimitsOf(window);
    std::vector<HyxCrvParam> positions;
    for (int arc = limits.GetLowArcNumber(); arc <= limits.GetHighArcNumber(); ++arc) {
      HyxCrvLimits part;
      // The first and last arcs may reach beyond the window, so each is cut before the ratio is
      // applied. An arc with local parameters 0 to 4, cut to 1 to 4, gives 2.5 for a ratio of 0.5.
      // A ratio strictly between 0 and 1 stays off the joints.
      part.SetToIntersection(curve->GetInternalLimits(arc), limits);
      positions.push_back(curve->CreateParam(std::lerp(part.GetLowLocalParam(), part.GetHighLocalParam(), ratio), arc));
    }
    return positions;
  }

  // The box holds the curve over the range, and is not much larger.
  void ExpectBoxOf(const HyxMathBox& box, const Range& range) const {
    // The outer copy is inflated for rounding only; the box itself stays as it was for the second
    // check.
    HyxMathBox samples, outer = box;
    for (const double t : Steps(range, 101)) samples.AddInside(PointAt(t));
    const double diagonal = samples.Low.DistanceTo(samples.High);
    outer.Inflate(1e-11 * (1 + diagonal));
    EXPECT_TRUE(outer.IsContaining(samples));
    // The margin is a share of the diagonal and not of each side, so a box that is flat in one
    // direction gets room there too. It has to follow the first check, which needs the samples as
    // they are.
    samples.Inflate(0.35 * diagonal);
    EXPECT_TRUE(samples.IsContaining(box));
  }

  // Members are initialized in this order and each uses earlier ones: the curve needs the kind and
  // the creator, and the window needs the limits. The factory of the base class must exist before
  // any of them.
  const CurveKind& kind = GetParam();
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxCurve* const curve = kind.make(creator);
  const Range limits{kind.low, kind.high}, maximal{kind.maxLow, kind.maxHigh};
  const Range window = Window(limits);
};

TEST_P(CurveKindTest, FollowsItsFormula) {
  EXPECT_TRUE(curve->IsATypeOf(kind.type) && curve->IsATypeOf(HyxCurveType));
  EXPECT_EQ(curve->IsClosed(), kind.isClosed);
  // The maximal range goes beyond the current limits, so evaluation must not depend on how the
  // curve is trimmed.
  for (const Range& range : {window, limits, maximal})
    for (const double t : Steps(range, 23)) EXPECT_LT(Gap(kind.formula(t), PointAt(t)), 1e-9) << t;

  // Converting to the natural parameter and back must return to the same position, whatever the
  // natural parameter is.
  HyxCrvParam back;
  curve->GetParamFromNaturalParam(curve->GetNaturalParamFromParam(curve->CreateParam(window.At(0.37))), back);
  EXPECT_NEAR(back.GetParam(), window.At(0.37), 1e-10);
}

// Each order is compared with the central difference of the order below it, so an error in one
// derivative shows against its neighbour. Order 1 rests on the points, which FollowsItsFormula
// compares with the formula.
TEST_P(CurveKindTest, HasDerivativesThatAreTheDifferencesOfEachOther) {
  constexpr double h = 2e-5;
  for (const double ratio : {0.13, 0.5, 0.84}) {
    for (const HyxCrvParam& at : InsideEachArc(ratio)) {
      for (int order = 1; order <= 3; ++order) {
        const auto below = [&](double step) {
          // The step is taken in the local parameter with the arc number fixed, so both sides stay
          // on the same arc and no joint, where a derivative may jump, comes between them.
          return Deriv(curve->CreateParam(at.GetLocalParam() + step, at.GetArcNumber()), order - 1);
        };
        const HyxMathVector difference = (below(h) - below(-h)) / (2 * h);
        // Only the third derivative may be less exact, and only by what the row states; 1e-6
        // remains the least allowance.
        const double allowed = std::max(1e-6, order == 3 ? kind.thirdDerivativeError : 0);
        EXPECT_LT(Gap(Deriv(at, order), difference), allowed) << "order " << order << " at " << at;
      }
    }
  }
}

TEST_P(CurveKindTest, FindsThePositionOfItsPointsAndOfNoOthers) {
  HyxCrvParam found;
  for (const Range& range : {window, limits}) {
    for (const double t : Steps(range, 12)) {
      SCOPED_TRACE(t);
      ASSERT_EQ(curve->GetParam(PointAt(t), found, curve->GetLimits()), HyxCurve::HyxOneSolution);
      // A closed curve over its full range starts and ends in the same point, and the search must
      // answer with the start. For a range of 0 to 6 the point at 6 is found at 0. A trimmed one
      // has two separate ends, so there the end itself is expected.
      const bool isStartAgain = kind.isClosed && limits == maximal && t == limits.high;
      EXPECT_NEAR(found.GetParam(), isStartAgain ? limits.low : t, 1e-7);
      EXPECT_TRUE(curve->GetLimits().IsContaining(found));
      ASSERT_TRUE(curve->GetParam(PointAt(t), found));
      EXPECT_LT(curve->EvalPoint(found).DistanceTo(PointAt(t)), 1e-7);
    }
  }

  const double t = window.At(0.37);
  // The cross product is perpendicular to the tangent, so a small step along it changes the
  // distance to the curve but not the nearest position. It would fail for a tangent parallel to
  // the fixed vector.
  const HyxMathDirection aside(Deriv(curve->CreateParam(t), 1) ^ HyxMathVector(0.3, -0.5, 0.8));
  EXPECT_TRUE(curve->GetParam(PointAt(t) + 0.95 * resolution * aside, found));
  EXPECT_NEAR(found.GetParam(), t, 1e-7);
  const HyxCrvParam before = found;
  EXPECT_FALSE(curve->GetParam(PointAt(t) + 1.05 * resolution * aside, found));
  // The point at 0.37 is on the curve but outside the limits given, so it must not be found.
  EXPECT_FALSE(curve->GetParam(PointAt(t), found, LimitsOf({window.At(0.5), window.At(0.9)})));
  EXPECT_FALSE(curve->GetParam({0, std::nan(""), 0}, found));
  // None of the three failed searches may write to the output.
  EXPECT_EQ(found, before);
}

TEST_P(CurveKindTest, IsTrimmedAndExtendedAsFarAsItsMaximalLimits) {
  ExpectRange(curve->GetLimits(), limits);
  ExpectRange({curve->GetStartLimit(), curve->GetEndLimit(), HyxVerificationOff}, limits);
  EXPECT_EQ(curve->GetLimits().GetReference(), curve->GetParamReference());

  const Range part{window.At(0.2), window.At(0.6)};
  curve->SetLimits(LimitsOf(part));
  ExpectRange(curve->GetLimits(), part);
  // Trimming must leave the maximal limits alone, or the curve could not be extended again.
  ExpectRange(curve->GetMaxLimits(), maximal);
  ExpectBoxOf(curve->GetBoundingBox(), part);

  // Passing either maximal end by two resolutions is refused. With a maximum of 10, an end of
  // 10.002 raises an error, while the 10.0005 tried below is accepted and becomes 10.
  for (const Range& beyond :
       {Range{maximal.low - 2 * resolution, part.high}, Range{part.low, maximal.high + 2 * resolution}})
    EXPECT_EQ(Refusal([&] { curve->SetLimits(LimitsOf(beyond)); }), InputError(Input::InvalidInputValueBeetweenR));
  EXPECT_TRUE(Caught([&] { curve->SetLimits(LimitsOf({part.low, std::nan("")})); }));
  EXPECT_EQ(Refusal([&] { curve->SetLimits({}); }), InputError(Input::InvalidInputObjectIsEmpty));
  // The refused calls must leave the earlier trimming in place.
  ExpectRange(curve->GetLimits(), part);

  curve->SetLimits(LimitsOf(maximal.Widened(resolution / 2)));
  EXPECT_EQ(curve->GetLimits(), curve->GetMaxLimits());
}

TEST_P(CurveKindTest, IsCoveredByItsArcsAndTheirBoxes) {
  ExpectBoxOf(curve->GetBoundingBox(), limits);
  const int first = curve->GetMaxLimits().GetLowArcNumber();
  const int last = curve->GetMaxLimits().GetHighArcNumber();
  EXPECT_EQ(curve->GetNumberOfComponent(), last - first + 1);
  // Trimmed so that, on a curve of several arcs, some can fall outside the limits and have to
  // answer with empty ones.
  curve->SetLimits(LimitsOf({window.At(0.1), window.At(0.4)}));

  // The end of the arcs seen so far. Each arc must begin there and the last must stop at the
  // maximal end, so there is neither a gap nor an overlap.
  double reached = maximal.low;
  for (int arc = first; arc <= last; ++arc) {
    SCOPED_TRACE(arc);
    const Range range = RangeOf(curve->GetInternalMaxLimits(arc));
    EXPECT_NEAR(range.low, reached, 1e-10 * (1 + std::abs(reached)));
    reached = range.high;
    const HyxMathBox box = curve->GetInternalMaxBoundingBox(arc);
    // An arc this long is too large to sample usefully, so its box is only checked against its
    // neighbour's.
    if (range.high - range.low < 1e4) ExpectBoxOf(box, range);
    // Consecutive arcs share a point, so their boxes must touch. The last arc is compared with
    // itself, which keeps the index valid.
    EXPECT_LE(box.SquareDistanceTo(curve->GetInternalMaxBoundingBox(std::min(arc + 1, last))), 1e-12);

    const HyxCrvLimits inLimits = curve->GetInternalLimits(arc);
    if (inLimits.IsEmpty()) EXPECT_TRUE(curve->GetInternalBoundingBox(arc).IsEmpty());
    else ExpectBoxOf(curve->GetInternalBoundingBox(arc), RangeOf(inLimits));
  }
  EXPECT_NEAR(reached, maximal.high, 1e-10 * (1 + std::abs(reached)));

  HyxMathAABB advanced;
  EXPECT_EQ(curve->GetAdvancedBox(LimitsOf(window), advanced), 0);
  ExpectBoxOf(advanced.Box, window);
  EXPECT_EQ(Refusal([&] {
              curve->GetAdvancedBox(LimitsOf({window.low, std::nan("")}), advanced);
            }),
            InputError(Input::InvalidInputValueBeetweenR));

  const HyxMathFunctionX* equation;
  // One number before the first arc and one after the last: the limits of such an arc are empty,
  // but asking for its box or equation is an error.
  for (const int arc : {first - 1, last + 1}) {
    EXPECT_TRUE(curve->GetInternalMaxLimits(arc).IsEmpty());
    EXPECT_EQ(Refusal([&] { curve->GetInternalMaxBoundingBox(arc); }), InputError(Input::InvalidInputValueBeetweenI));
    EXPECT_EQ(Refusal([&] { curve->GetEquation(arc, equation, equation, equation); }),
              InputError(Input::InvalidInputValueBeetweenI));
  }
  // Only open curves are required to refuse an arc number this far out.
  if (!kind.isClosed) {
    EXPECT_TRUE(Caught([&] { curve->EvalPoint(HyxCrvParam(last + 1000, 0, curve->GetStartLimit())); }));
  }
}

TEST_P(CurveKindTest, AnswersTheSameInEveryFormOfEvaluation) {
  constexpr int count = 35;   // more than are evaluated at once
  const Range range{window.At(0.013), window.At(0.971)};
  HyxCrvEvalResult result;
  curve->Eval(LimitsOf(range), count, HyxCrvEvalCommand::EvalUpToThirdDerivative, result);
  // The evaluation into sets is not passed a count; the size of this set is the only place where
  // it is given.
  HyxMathSetOfPoints points(count);
  HyxMathSetOfVectors seconds;
  HyxMathSetOfPoints* pointSet = &points;
  HyxMathSetOfVectors* noSet = nullptr;
  HyxMathSetOfVectors* secondSet = &seconds;
  // Bits 1, 2, 4 and 8 stand for the point and the first, second and third derivative. So 5 leaves
  // out the first and third, and 13 only the first.
  constexpr int pointsAndSeconds = 1 | 4, allButFirst = 1 | 4 | 8;
  curve->Eval(LimitsOf(range), pointsAndSeconds, pointSet, noSet, secondSet);

  for (int i = 0; i < count; ++i) {
    const HyxCrvParam at = curve->CreateParam(Steps(range, count)[i]);
    HyxCrvEvalLocal local;
    curve->Eval(at, HyxCrvEvalCommand::EvalUpToThirdDerivative, local);
    HyxMathPoint point;
    // The 7s mark an output that is passed but not asked for: it must come back unchanged. The
    // second derivative is the opposite case, asked for with no place to put it.
    HyxMathVector unordered(7, 7, 7), third;
    curve->Eval(at, allButFirst, &point, &unordered, nullptr, &third);
    EXPECT_EQ(unordered.x, 7);

    // Indexed by order of derivative. Each row gathers the answers of the different forms, which
    // are all compared with the single evaluation in Deriv.
    const std::vector<HyxMathVector> answers[] = {
        {point - HyxMathO, local.GetPoint() - HyxMathO, result.GetPoints().GetPoint(i) - HyxMathO,
         points.GetPoint(i) - HyxMathO},
        {local.GetFirstDeriv(), result.GetFirstDeriv().GetPoint(i)},
        {local.GetSecondDeriv(), result.GetSecondDeriv().GetPoint(i), seconds.GetPoint(i)},
        {third, local.GetThirdDeriv(), result.GetThirdDeriv().GetPoint(i)},
    };
    for (int order = 0; order <= 3; ++order) {
      for (const HyxMathVector& answer : answers[order])
        EXPECT_LT(Gap(Deriv(at, order), answer), 1e-7) << "order " << order << " at " << at;
    }
  }
  EXPECT_EQ(Refusal([&] { curve->Eval(LimitsOf(range), 1, HyxCrvEvalCommand::EvalPoint, result); }),
            InputError(Input::InvalidInputValueLargerThanI));
}

TEST_P(CurveKindTest, HasEquationsOfItsArcsAndOfTheWhole) {
  const HyxMathFunctionX *ofArc[3], *global[3];
  // Held while the equations are in use; the pointers belong to the curve and are not deleted
  // here.
  curve->Lock();
  curve->GetGlobalEquation(global[0], global[1], global[2]);
  for (const HyxCrvParam& at : InsideEachArc(0.37)) {
    curve->GetEquation(at.GetArcNumber(), ofArc[0], ofArc[1], ofArc[2]);
    for (int i = 0; i < 3; ++i) {
      // The equation of an arc takes the local parameter and the global one takes the global
      // parameter. Both must give the same coordinate and derivatives at the same position.
      for (const auto& [f, t] : {std::pair(ofArc[i], at.GetLocalParam()), std::pair(global[i], at.GetParam())}) {
        const double values[] = {f->Eval(t), f->EvalFirstDeriv(t), f->EvalSecondDeriv(t), f->EvalThirdDeriv(t)};
        for (int order = 0; order <= 3; ++order)
          EXPECT_NEAR(values[order], Deriv(at, order)[i], (order < 3 ? 1e-8 : 1e-4) * (1 + std::abs(values[order])));
        // Evaluating over an interval must give bounds that hold the value at its middle. For t
        // squared around 1, from 0.99 to 1.01, the bounds have to include 1; the widening allows
        // for rounding.
        const HyxMathInterval around = f->Eval(HyxMathInterval(t - 0.01, t + 0.01));
        const Range enclosure{around.GetLow(), around.GetHigh()};
        EXPECT_TRUE(enclosure.Widened(1e-9).Contains(values[0]));
      }
    }
  }
  curve->Unlock();
}

TEST_P(CurveKindTest, CountsLocksAndKeepsItsEquationsBeyondThem) {
  HyxQelObject& object = *curve->IsQelKb();
  const HyxMathFunctionX *x, *y, *z;
  curve->Lock();
  curve->OpenEquation();
  curve->GetGlobalEquation(x, y, z);
  curve->CloseEquation();
  // Closing the equation must give back only what opening it took, so the curve's first lock still
  // holds. After the one Unlock below, another has nothing to release and must raise.
  EXPECT_TRUE(object.IsLocked(nullptr));
  curve->Unlock();
  EXPECT_TRUE(Caught([&] { curve->Unlock(); }));

  const double t = window.At(0.37);
  EXPECT_NEAR(y->Eval(t), PointAt(t).y, 1e-9);
  // The copy belongs to the test and must not rely on data the curve can drop, which
  // DestroyOptData does next. It is deleted at the end of the test, after its container has been
  // closed.
  const std::unique_ptr<HyxMathFunctionX> duplicate(y->Duplicate());
  object.DestroyOptData();
  EXPECT_NEAR(duplicate->Eval(t), PointAt(t).y, 1e-9);
  HyxCloseQelContainer(factory);
  Caught([&] { duplicate->Eval(t); });   // it doesn't dangle
}

TEST_P(CurveKindTest, IsConfusedWithItsTwinUnlessThatIsMovedAway) {
  const HyxCurve* const twin = kind.make(creator);
  // Starts as something other than the identity, so the check below shows that IsConfused has
  // filled it in.
  HyxMathTransformation1D map{2, 1};
  EXPECT_TRUE(curve->IsConfused({}, twin, &map));
  EXPECT_NEAR(map.Apply(window.At(0.37)), window.At(0.37), 1e-7);
  EXPECT_TRUE(curve->IsInvariant({}, nullptr));

  // The shift is perpendicular to the tangent, because a straight line moved along itself could
  // still match its twin. Three resolutions are clearly more than the tolerance.
  const HyxMathDirection aside(Deriv(curve->CreateParam(window.At(0.37)), 1) ^ HyxMathVector(0.3, -0.5, 0.8));
  const HyxMathTransformation shift({}, 3 * resolution * aside);
  EXPECT_FALSE(curve->IsConfused(shift, twin, &map));
  EXPECT_FALSE(curve->IsInvariant(shift, nullptr));
}

TEST_P(CurveKindTest, IsProjectedOnAPlaneWithItsPositions) {
  const HyxMathPlane frame({2, 0, -1}, HyxMathVector(3, 1, 1), {-1, 4, 2});
  curve->SetLimits(LimitsOf({window.At(0.1), window.At(0.9)}));
  // Takes 29 positions over the trimmed limits; the projection fills the other set with its own
  // position for each, at the same index.
  HyxSetOfCrvParams in(29, curve->GetLimits()), out;
  HyxPlane* const plane = factory->CreatePlane(frame);
  HyxPCurve* projection = nullptr;
  ASSERT_EQ(curve->CreateProjection(plane, projection, &in, &out), HyxCurve::HyxProjectionDone);
  EXPECT_EQ(projection->GetSurface(), plane);
  // The projection may run the other way, so that its first position is the larger one; the two
  // are put in order before comparing.
  ExpectRange(projection->GetLimits(), Range{out.GetPoint(0), out.GetPoint(28)}.Ordered());

  for (int i = 0; i < in.GetNumberOfPoints(); ++i) {
    const HyxMathPoint2D foot = frame.Projection(PointAt(in.GetPoint(i)));
    HyxCrvParam image;
    out.GetPoint(i, image);
    EXPECT_LT(projection->EvalPoint(image).DistanceTo(frame.EvalPoint(foot.x, foot.y)), resolution) << i;
  }

  // A plane that is implicit, as under a copied curve, doesn't make the projection temporary.
  plane->SetMode(HyxQelImplicit);
  // The projection must take its mode from the curve alone. The positions are optional, hence the
  // null pointers.
  for (const HyxQelMode mode : {HyxQelExplicit, HyxQelImplicit}) {
    curve->SetMode(mode);
    ASSERT_EQ(curve->CreateProjection(plane, projection, nullptr, nullptr), HyxCurve::HyxProjectionDone);
    EXPECT_EQ(projection->IsExplicit(), mode == HyxQelExplicit);
  }
}

TEST_P(CurveKindTest, DumpsTheSameInEveryFactoryAndShowsAChange) {
  HyxGeoFactory* const other = HyxCreateQelContainer();
  // The text is taken before its container is closed. That it matches means the dump holds nothing
  // that depends on which container the object lives in.
  const std::string dump = DumpOf(*kind.make(*Creator::GetFactoryProtectedInterface(other)));
  HyxCloseQelContainer(other);
  EXPECT_EQ(DumpOf(*curve), dump);
  // Moves the end by a billionth of the length, from 10 to 9.99999999 for limits of 0 to 10, so
  // the dump must write its numbers with enough digits.
  curve->SetLimits(LimitsOf({limits.low, limits.At(1 - 1e-9)}));
  EXPECT_NE(DumpOf(*curve), dump);
}

TEST_P(CurveKindTest, HoldsItsLinksUntilItIsRemovedAndCanBeAskedThen) {
  HyxListPtrHyxIQelObject links;
  curve->GetLinks(links, HyxQelDirectLinks);
  // Keeps each support alive along with its count of references, so that the counts can be
  // compared after the curve is gone. A curve without links leaves this empty.
  std::vector<std::pair<HyxKept<HyxIQelObject>, unsigned>> supports;
  for (HyxIQelObject* link : links) supports.emplace_back(HyxKeep(link), link->GetUseCount(HyxQelInternalReferences));

  // Made while the curve is still in its container, since both need its parameter reference.
  const HyxCrvLimits part = LimitsOf(window);
  const HyxCrvParam at = part.GetStartParam();
  const auto askEverything = [&] {   // whatever it answers or raises
    HyxCrvParam found;
    HyxCrvLimits ownLimits;
    HyxCrvEvalResult result;
    const HyxMathFunctionX* equation;
    short orientation;
    const std::function<void()> questions[] = {
        [&] { curve->EvalThirdDeriv(at); },
        [&] { curve->Eval(part, 2, HyxCrvEvalCommand::EvalUpToThirdDerivative, result); },
        [&] { curve->CreateParam(0); },
        [&] { at.GetParam(); },
        [&] { curve->GetNaturalParamFromParam(at); },
        [&] { curve->GetLimits(); },
        [&] { curve->GetInternalMaxLimits(at.GetArcNumber()); },
        [&] { curve->GetParam(HyxMathO, found); },
        [&] { curve->GetBoundingBox(); },
        [&] { curve->GetKnotVector(); },
        [&] { curve->GetNumberOfComponent(); },
        [&] { curve->IsClosed(); },
        [&] { curve->GetGeometricRep(ownLimits, orientation); },
        [&] {
          curve->Lock();
          curve->Unlock();
        },
        [&] {
          curve->GetEquation(at.GetArcNumber(), equation, equation, equation);
          equation->Eval(0.0);
        },
        [&] { curve->IsInvariant({}, nullptr); },
        [&] { DumpOf(*curve); },
    };
    // Each question is caught on its own, so one that raises doesn't keep the others from being
    // asked.
    for (const auto& question : questions) Caught(question);
  };

  // Keeps the object itself in memory, so that the plain pointer can still be used after the
  // removal and after the container is closed.
  const HyxKept<HyxCurve> kept = HyxKeep(curve);
  factory->Remove(curve);
  for (const auto& [support, references] : supports)
    EXPECT_LT(support->GetUseCount(HyxQelInternalReferences), references);
  // Questions may be answered or refused, but a change to a removed curve must raise.
  EXPECT_TRUE(Caught([&] { curve->SetLimits(part); }));
  askEverything();
  HyxCloseQelContainer(factory);
  askEverything();
}

// The row's name becomes part of the test's name, so it must be unique as well as made of
// characters GoogleTest accepts.
INSTANTIATE_TEST_SUITE_P(All, CurveKindTest, testing::ValuesIn(CurveKinds()),
                         [](const auto& row) { return row.param.name; });

}
