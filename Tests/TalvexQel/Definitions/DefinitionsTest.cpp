// Definitions on their own, before geometry is made of them.
#include "TalvexQel/Definitions.h"
#include "AtLevel.h"
#include "HyxGuards.h"
#include "HyxProcSurfaceLinear2DEquation.h"
#include "HyxQelStream.h"
#include "HyxQelVersionLevel.h"
#include "Talvex/InNewProcess.h"
#include "TalvexQel/Client.h"

namespace {

// Fixture for definitions that the tests make, copy and change directly; creator supplies the
// geometry they refer to.
struct Definitions : WithFactory {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
};

// GetExtremities writes both low bounds before both high ones. The indices 0, 2, 1, 3 sort them
// into low and high of the first direction, then of the second, the order in which LimitsOn takes
// them.
std::vector<double> BoundsOf(const HyxSurLimits& limits) {
  std::vector<double> bounds(4);
  limits.GetExtremities(bounds[0], bounds[2], bounds[1], bounds[3]);
  return bounds;
}

// Collects from the current position of the definition, not from its start, and moves that
// position to the end.
std::vector<HyxGeometry*> RestOf(HyxSpecSurfaceDef& definition) {
  std::vector<HyxGeometry*> objects;
  while (definition.NextLinkObjects()) objects.push_back(definition.GetLinkObjects());
  return objects;
}

// What the definition writes, as bytes that can be compared or read again. The length can be asked
// only after writing, since it sizes the buffer.
std::vector<char> RecordOf(HyxQelDefGeometry& definition) {
  HyxQelStream stream(10, HyxQelStreamMemory);
  definition.Stream(stream);
  std::vector<char> bytes(stream.GetLength());
  HyxMathStream::u64 copied;
  stream.GetMemoryCopy(bytes.size(), bytes.data(), copied);
  return bytes;
}

// The position belongs to the definition: it stands before the first object at the start, is
// copied along, stays on the last object at the end and goes back when objects are set.
TEST_F(Definitions, IterateOverTheirLinkedObjects) {
  HyxGeometry* const a = creator.CreateCartesianPoint(1, 0, 0);
  HyxGeometry* const b = creator.CreateCartesianPoint(2, 0, 0);
  HyxGeometry* const c = creator.CreateCartesianPoint(3, 0, 0);
  MadeDefinition definition(nullptr);
  EXPECT_EQ(definition.NextLinkObjects(), 0);
  EXPECT_EQ(ErrorOf([&] { definition.GetLinkObjects(); }), "HyxFatalError");

  HyxGeometry* const objects[] = {a, b, c, nullptr};
  // The count of 3 leaves out the null pointer at the end of the array.
  definition.SetLinkObjects(objects, 3);
  EXPECT_EQ(definition.GetNumberOfLinkObjects(), 3);
  definition.NextLinkObjects();
  // Copied while it stands on a, so both have b and c left, and the copy must still have them
  // after the original has run to its end and been given other objects.
  MadeDefinition copy = definition;
  EXPECT_EQ(RestOf(definition), (std::vector{b, c}));
  EXPECT_EQ(definition.GetLinkObjects(), c);

  EXPECT_THROW(definition.SetLinkObjects(objects, -1), std::bad_alloc);
  // Now c and the null pointer are linked. The first step reaches c, and going on to the null one
  // is a fatal error.
  definition.SetLinkObjects(objects + 2, 2);
  EXPECT_EQ(definition.NextLinkObjects() ? definition.GetLinkObjects() : nullptr, c);
  EXPECT_EQ(ErrorOf([&] { RestOf(definition); }), "HyxFatalError");
  EXPECT_EQ(RestOf(copy), (std::vector{b, c}));
}

TEST_F(Definitions, OfATransformedCurveWriteWhatIsOrderedAndFollowAMove) {
  HyxCurve* const circle = creator.CreateCircle(2);
  HyxProcLinearTransfoDef definition(circle, shear);
  HyxMathPoint point(7, 7, 7);
  HyxMathVector first;
  HyxMathVector second(7, 7, 7);
  // Only the first derivative is ordered, though there is room for the point and the second one.
  // Those must keep their sevens, hence the sum of 14.
  definition.Eval(circle->CreateParam(0), HyxCrvEvalCommand::EvalFirstDerivative, &point, &first, &second, nullptr);
  EXPECT_LT((first - shear * HyxMathVector(0, 1, 0)).Norm(), 1e-15);
  EXPECT_EQ(point.x + second.x, 14);

  const HyxMathTransformation move({{{0, -2, 0}, {2, 0, 0}, {0, 0, 2}}}, {1, 2, 3});
  const std::unique_ptr<HyxProcCurveDef> moved(definition.Duplicate());
  moved->ApplyTransformation(move);
  HyxMathTransformation transformation;
  static_cast<HyxProcLinearTransfoDef&>(*moved).GetTransfo(transformation);
  // The curve is moved along with its definition, so the new transformation has to take a moved
  // point to where the sheared point moves.
  EXPECT_LT((transformation * (move * point)).DistanceTo(move * (shear * point)), 1e-13);

  definition.SetCurve(nullptr);
  EXPECT_EQ(ErrorOf([&] { definition.Eval({}, {}, &point, nullptr, nullptr, nullptr); }), "HyxFatalError");
}

void ExpectDifferencesInALargeModel() {
  // Makes the evaluation by differences callable and notes the parameter at which it evaluates the
  // curve, which shows its step.
  struct Probe : HyxProcLinearTransfoDef {
    using HyxProcLinearTransfoDef::EvalHighOrderDeriv;
    using HyxProcLinearTransfoDef::HyxProcLinearTransfoDef;
    void Eval(const HyxCrvParam& at, const HyxCrvEvalCommand& command, HyxMathPoint* p, HyxMathVector* a,
              HyxMathVector* b, HyxMathVector* c) const override {
      asked = at.GetParam();
      HyxProcLinearTransfoDef::Eval(at, command, p, a, b, c);
    }
    mutable double asked = 0;
  };
  HyxGeoFactory* const factory = HyxCreateQelContainer(HyxQelScaleLarge);
  const HyxAtScopeEnd close([&] { HyxCloseQelContainer(factory); });
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxCurve* const circle = creator.CreateCircle(100);
  const Probe probe(circle);

  constexpr int threeDerivatives = 2 | 4 | 8;   // the mask of an evaluation without the point
  constexpr int newer = HyxQelVersionLevel_Sweep_Security_Era58;
  // At 50 the step goes forward, 1e-2 at the newer level and 1e-4 at the one before. At 100 * 2
  // pi, the end of the circle, it goes back, so as not to leave the curve.
  for (const auto& [order, level, t, step] :
       {std::tuple(2, newer, 50.0, 1e-2), {3, newer, 100 * Hyx2PI, -1e-2}, {3, newer - 1, 50.0, 1e-4}}) {
    SCOPED_TRACE(step);
    const AtLevel atLevel(level);
    HyxMathVector exact[4];
    HyxMathVector result;
    circle->Eval(circle->CreateParam(t), threeDerivatives, nullptr, exact + 1, exact + 2, exact + 3);
    // The derivative one order lower is handed in, and the result is compared with the exact one.
    // A one-sided difference over 1e-2 on a circle of radius 100 errs by about 0.01 / 2 / 100 =
    // 5e-5 of its length, within the 1e-4 allowed.
    probe.EvalHighOrderDeriv(order, circle->CreateParam(t), exact + order - 1, &result);
    EXPECT_NEAR(probe.asked, t + step, 1e-12);
    EXPECT_LT((result - exact[order]).Norm(), 1e-4 * exact[order].Norm());
  }
  HyxMathVector lower;
  HyxMathVector result(7, 7, 7);
  // Orders 1 and 4 aren't computed by differences and must leave the result alone.
  for (const int order : {1, 4}) probe.EvalHighOrderDeriv(order, circle->CreateParam(1), &lower, &result);
  EXPECT_EQ(result.x, 7);
}

// The setting is given to a process of its own, so it can't reach the other tests.
TEST(Differences, StepIntoTheCurveByWhatTheScaleAndTheLevelSay) {
  InNewProcess({{"HyxQelBigScaleOn", "1"}}, ExpectDifferencesInALargeModel);
}

// The base runs from 0 to 5 and from 0 to 4. For the box 1 to 4.5 by 1 to 2 the distances to its
// borders are 1, 0.5, 1 and 2, so it grows by 0.5 all round. In the swapped row u = y / 2 and v =
// x / 2: the high end of v is 3.5, and the 0.5 left there is 1 in x.
TEST_F(Definitions, OfOtherParametersGrowUntilACornerMeetsTheBorderOfTheBase) {
  HyxSurface* const base = Sheet::Create(creator);
  const struct {
    const char* name;
    HyxMathTransformation2D map;
    SurfaceKind::Box limits;
    double margin;
    int isOutside = 0;
  } rows[] = {
      {"identity", {}, {1, 4.5, 1, 2}, 0.5},
      {"a border that it lies on doesn't count", {}, {0, 3, 1, 2}, 1},
      {"all of the base", {}, {0, 5, 0, 4}, 5},
      {"swapped and halved", {{0, 0.5, 0.5, 0, 0, 0}}, {2, 7, 4, 6}, 1},
      {"turned: two corners slide along each border", {{1, 1, -1, 1, 2, 2}}, {-0.5, 0.5, -0.25, 0.5}, 0.5},
      {"beyond the base", {}, {2, 6, 1, 2}, 1, 1},
  };
  for (const auto& [name, map, box, margin, isOutside] : rows) {
    SCOPED_TRACE(name);
    HyxSurLimits limits = LimitsOn(*base, box.lowU, box.highU, box.lowV, box.highV);
    limits.SetReference(&HyxDefaultSurParamReference);
    HyxProcSurfaceLinear2D definition(base, map, limits);
    // Narrower limits, set after construction, mustn't change the maximal ones. The copy is asked
    // for both, so it must carry the original limits besides the current ones.
    definition.SetLimits(LimitsOn(*base, 1, 1.5, 1, 1.5), base->GetParamReference());   // the original ones count
    const std::unique_ptr<HyxProcSurfaceDef> copy(definition.Duplicate());
    copy->GetMaxLimits(limits);
    EXPECT_EQ(BoundsOf(limits),
              (std::vector{box.lowU - margin, box.highU + margin, box.lowV - margin, box.highV + margin}));
    EXPECT_EQ(definition.CheckInputLimits(), isOutside);
    copy->GetLimits(limits);
    EXPECT_EQ(BoundsOf(limits), (std::vector{1.0, 1.5, 1.0, 1.5}));
  }
}

TEST_F(Definitions, GiveBackEachLockOnceHoweverTheyAreCopied) {
  // Takes a lock and counts it, so that the definition owes one Unlock.
  struct Locking : HyxProcSurfaceLinear2D {
    explicit Locking(HyxSurface* base) : HyxProcSurfaceLinear2D(base) {
      base->Lock();
      ++_lockCount;
    }
  };
  HyxSurface* const base = Sheet::Create(creator);
  base->Lock();
  {
    // Had a copy taken over the count without a lock behind it, the end of the block would give
    // back the test's own lock as well. Had a lock been forgotten, the second Unlock below would
    // succeed.
    Locking first(base);
    Locking second = first;
    second = first;
  }
  EXPECT_EQ(ErrorOf([&] { base->Unlock(); }), "none");
  EXPECT_NE(ErrorOf([&] { base->Unlock(); }), "none");
}

TEST(Linear2DEquation, ComposesValuesAndRanges) {
  const double coefficients[] = {0, 0, 0, 0, 0, 1};
  const HyxMathPolynomXY f(2, 1, coefficients);   // u^2 v
  // The temporary ends with this statement, so what is tested is the duplicate. The map is u = 2 x
  // - y + 1 and v = 3 y.
  const std::unique_ptr<HyxMathFunctionXY> g(HyxProcSurfaceLinear2DEquation(&f, {{2, 0, -1, 3, 1, 0}}).Duplicate());
  EXPECT_TRUE(g->IsAKindOf("HyxMathFunctionXY") && g->IsAKindOf("HyxProcSurfaceLinear2DEquation"));

  std::vector<double> jet(10);   // of 3 y (2 x - y + 1)^2
  // At (2, 1) u is 4 and v is 3, so the value is 16 * 3 = 48. The rest follows by order, x before
  // y: two first, three second and four third derivatives.
  g->EvalJet(2, 1, 3, jet.data());
  EXPECT_EQ(jet, (std::vector<double>{48, 48, 24, 24, 36, -42, 0, 24, -24, 18}));

  const HyxMathInterval x(2, 2.01), y(1, 1.01);
  const HyxMathInterval value = g->Eval(x, y, HyxGetDefaultTolerance());
  const HyxMathInterval slope = g->EvalFirstDerivY(x, y);
  for (const double a : {x.GetLow(), x.GetHigh()})
    for (const double b : {y.GetLow(), y.GetHigh()})
      EXPECT_TRUE(value.IsContaining(g->Eval(a, b)) && slope.IsContaining(g->EvalFirstDerivY(a, b)));
  // The true ranges are about 0.72 and 0.78 wide, so 3 leaves room for rounding up but not for a
  // useless enclosure.
  EXPECT_LT(value.GetWidth() + slope.GetWidth(), 3);
}

TEST_F(Definitions, AreReadAsTheyWereWritten) {
  HyxProcLinearTransfoDef curve(nullptr, shear);
  HyxProcLinearTransfoDef readCurve(nullptr);
  std::vector<char> bytes = RecordOf(curve);
  // Nine numbers of the matrix and three of the shift; the curve isn't part of the record.
  EXPECT_EQ(bytes.size(), 12 * sizeof(double));
  HyxQelStream ofCurve(bytes.data(), bytes.size());
  readCurve.UnStream(ofCurve);
  EXPECT_EQ(RecordOf(readCurve), bytes);

  HyxSurface* const base = Sheet::Create(creator);
  HyxProcSurfaceLinear2D surface(base, {}, LimitsOn(*base, 1, 2, 3, 4));
  HyxProcSurfaceLinear2D readSurface(base);
  // Two moves, one after the other, have to end up in the one map that is written.
  surface.ApplyTransformation(skew);
  surface.ApplyTransformation({{2, 0, 0, 2, 0, 0}});
  bytes = RecordOf(surface);
  HyxQelStream ofValues(bytes.data(), bytes.size());
  HyxQelStream ofSurface(bytes.data(), bytes.size());
  int kind;
  std::vector<double> values(10);
  ofValues.ReadLong(kind);
  ofValues.ReadDouble(values.data(), 10);
  EXPECT_EQ(kind, 1);
  // Four limits first, then the six coefficients of the combined map.
  EXPECT_EQ(values, (std::vector<double>{1, 2, 3, 4, 1, 0.5, -0.5, 1, 4, 3}));
  // UnStream expects the kind to have been read already.
  ofSurface.ReadLong(kind);
  readSurface.UnStream(ofSurface);
  EXPECT_EQ(RecordOf(readSurface), bytes);

  for (const HyxQelDefGeometry* definition : std::initializer_list<HyxQelDefGeometry*>{&curve, &surface}) {
    // Starts at 7 to show that the flag is written in both cases, also when the answer is no.
    unsigned char flag = 7;
    EXPECT_TRUE(!definition->IsStreamable(1001, flag) && flag == 0);
    EXPECT_TRUE(definition->IsStreamable(1002, flag) && flag == 1);
  }
}

}
