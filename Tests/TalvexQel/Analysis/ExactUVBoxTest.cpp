/*
 * Checks the boxes that HyxExactUVBox and HyxExact2DBox compute around curves in the (u, v) plane
 * of a surface. A box can be wrong in two ways, so ExpectExact tests both: dense samples show that
 * the curve does not stick out, and the parameters returned for the four sides show that it really
 * reaches them. Lines and circles are compared with boxes worked out by hand instead. Wherever the
 * equations of a curve are read, the curve is locked first and unlocked after the last evaluation.
 */
#include "TalvexQel/Client.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/Nurbs.h"

namespace {

// The order of the members matters: creator is taken from the factory of the base, and plane is
// then made with creator.
struct ExactUVBox : WithFactory {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxSurface* const plane = creator.CreatePlane();
};

struct Box {
  double lowU, lowV, highU, highV;
};

Box BoxOf(const HyxSurLimits& limits) {
  Box box;
  limits.GetExtremities(box.lowU, box.lowV, box.highU, box.highV);
  return box;
}

// Evenly placed points of the curve within its limits.
std::vector<HyxMathPoint2D> SamplesOf(const HyxPCurve& curve, int count) {
  std::vector<HyxMathPoint2D> samples;
  // The functions got from GetGlobalEquation belong to the curve and are read up to the Unlock
  // below, so no return may come between.
  curve.Lock();
  const HyxMathFunctionX *u, *v;
  curve.GetGlobalEquation(u, v);
  const HyxCrvLimits limits = curve.GetLimits();
  for (int i = 0; i < count; ++i) {
    // Dividing by count - 1 puts the first sample on the low limit and the last on the high one. A
    // count of 1 would give 0 / 0, so at least 2 are needed.
    const double t = std::lerp(limits.GetLowParam(), limits.GetHighParam(), i / (count - 1.0));
    samples.emplace_back(u->Eval(t), v->Eval(t));
  }
  curve.Unlock();
  return samples;
}

// Every side must be reached at its parameter, and no sample may lie beyond.
void ExpectExact(const HyxPCurve& curve, int sampleCount) {
  const HyxCrvLimits limits = curve.GetLimits();
  HyxSurLimits found;
  // The order is high u, low u, high v, low v, which differs from the order of the members of Box.
  double at[4];
  // A failed ASSERT leaves this function but not the test that called it, so a loop in the caller
  // goes on with its next curve.
  ASSERT_EQ(HyxExactUVBox(&curve, &limits, &found, at, nullptr), HyxMathSuccess);
  const Box box = BoxOf(found);
  // Samples can only show that the box is too small. That it is not too large follows from the
  // evaluations at the four parameters below.
  for (const HyxMathPoint2D& uv : SamplesOf(curve, sampleCount)) {
    EXPECT_LE(uv.x, box.highU + 1e-9);
    EXPECT_GE(uv.x, box.lowU - 1e-9);
    EXPECT_LE(uv.y, box.highV + 1e-9);
    EXPECT_GE(uv.y, box.lowV - 1e-9);
  }
  curve.Lock();
  const HyxMathFunctionX *u, *v;
  curve.GetGlobalEquation(u, v);
  EXPECT_NEAR(u->Eval(at[0]), box.highU, 1e-9);
  EXPECT_NEAR(u->Eval(at[1]), box.lowU, 1e-9);
  EXPECT_NEAR(v->Eval(at[2]), box.highV, 1e-9);
  EXPECT_NEAR(v->Eval(at[3]), box.lowV, 1e-9);
  curve.Unlock();
  // An extremum of the function beyond the ends of the curve would pass the evaluations above, so
  // the parameters themselves are checked too.
  for (const double t : at) EXPECT_TRUE(limits.GetLowParam() <= t && t <= limits.GetHighParam());
}

TEST_F(ExactUVBox, HoldsEveryKindOfCurveAndTouchesIt) {
  for (const CurveKind& kind : CurveKinds()) {
    const HyxCurve* const curve = kind.make(creator);
    // The static_cast below relies on this test, as the kinds also include curves that are not on
    // a surface.
    if (!curve->IsATypeOf(HyxPCurveType)) continue;
    SCOPED_TRACE(kind.name);
    ExpectExact(static_cast<const HyxPCurve&>(*curve), 2000);
  }
}

TEST_F(ExactUVBox, FindsTheExtremaAmongThousandsOfArcs) {
  constexpr int arcCount = 5000;
  Nurbs wave;
  // Degree 3 with the first knot fourfold. The loop adds 4999 single knots and a fourfold last
  // one, 5007 in all, which calls for 5007 - 4 = 5003 points, that is arcCount + 3.
  wave.u = {3, {0}, {4}};
  for (int i = 1; i <= arcCount; ++i) {
    wave.u.knots.push_back(i);
    wave.u.multiplicities.push_back(i < arcCount ? 1 : 4);
  }
  // The swing in v grows with i, so its extrema lie near the end, while u has a great many peaks
  // of almost the same height.
  for (int i = 0; i < arcCount + 3; ++i) wave.points.emplace_back(30 * std::sin(0.7 * i), std::cos(1.1 * i) * i, 0);
  // Makes 20 steps for each arc, plus one for the last end.
  ExpectExact(*wave.MakeOn(creator, plane), 20 * arcCount + 1);
}

// A client's function, given by its values alone.
class Cam : public HyxMathBasisFunctionX {
public:
  explicit Cam(int lobes) : HyxMathBasisFunctionX(HyxGetDefaultTolerance(), 0), _lobes(lobes) {}
  using HyxMathBasisFunctionX::Eval;
  const char* IsA() const override { return "Cam"; }
  HyxMathFunctionX* Duplicate() const override { return new Cam(*this); }
  // The phase of 1 keeps the extrema off the ends: with 8 lobes the first maximum is at t = (pi /
  // 2 - 1) / (16 pi), about 0.011.
  double Eval(const double& t) const override { return 5 * std::sin(Hyx2PI * _lobes * t + 1); }

private:
  int _lobes;
};

TEST_F(ExactUVBox, FindsTheLobesOfACam) {
  const HyxMathLinearX along(0, 1);
  for (const int lobes : {8, 16, 24}) {
    SCOPED_TRACE(lobes);
    // The temporary unique_ptr lives until the end of the whole statement, so the Cam still exists
    // while ExpectExact runs.
    ExpectExact(*creator.CreatePCurveEquation(&along, std::make_unique<Cam>(lobes).get(), 0, 1, 0, 1, plane), 1000);
  }
}

TEST_F(ExactUVBox, HasItsEndsInOrderWhereACurveKeepsItsU) {
  for (int i = 0; i < 50; ++i) {
    Nurbs still{{2, {0, 1, 2, 3, 4, 5}, {3, 1, 1, 1, 1, 3}}};
    for (int j = 0; j < 7; ++j) {
      // All seven points have the same u, so the exact box has no width, and rounding alone
      // decides which of its two ends comes out larger.
      still.points.emplace_back(0.37 * i + 0.1, j, 0);
      // As 5 and 7 have no common factor, j runs through all seven remainders, and each curve gets
      // the weights 1 to 2.8 in some order. For i = 0 they start 1, 2.5, 1.9.
      still.weights.push_back(1 + 0.3 * ((3 * i + 5 * j) % 7));
    }
    const HyxPCurve* const curve = still.MakeOn(creator, plane);
    HyxCrvLimits limits = curve->GetLimits();
    HyxSurLimits found;
    ASSERT_EQ(HyxExactUVBox(curve, &limits, &found, nullptr, nullptr), HyxMathSuccess);
    // No tolerance here: ends swapped by a single last digit must fail.
    EXPECT_LE(BoxOf(found).lowU, BoxOf(found).highU) << i;
  }
}

TEST_F(ExactUVBox, TakesTheEndsOfALine) {
  const auto line = [&](double u0, double v0, double u1, double v1) {
    return creator.CreatePLine(plane->CreateParam(u0, v0), plane->CreateParam(u1, v1), plane);
  };
  const struct {
    const char* name;
    const HyxPCurve* line;
    Box box;
    double at[4];   // as ratios
  } cases[] = {{"oblique", line(1, 2, 0, 5), {0, 2, 1, 5}, {0, 1, 1, 0}},
               {"along v", line(3, 2, 3, 6), {3, 2, 3, 6}, {0.5, 0.5, 1, 0}}};
  for (const auto& [name, curve, expected, ratios] : cases) {
    SCOPED_TRACE(name);
    const HyxCrvLimits limits = curve->GetLimits();
    HyxSurLimits found;
    double at[4], outside[4];
    ASSERT_EQ(HyxExactUVBox(curve, &limits, &found, at, outside), HyxMathSuccess);
    const Box box = BoxOf(found);
    EXPECT_NEAR(box.lowU, expected.lowU, 1e-12);
    EXPECT_NEAR(box.lowV, expected.lowV, 1e-12);
    EXPECT_NEAR(box.highU, expected.highU, 1e-12);
    EXPECT_NEAR(box.highV, expected.highV, 1e-12);
    for (int i = 0; i < 4; ++i) {
      EXPECT_NEAR(at[i], ratios[i] * limits.GetHighParam(), 1e-12) << i;
      // Negative values mean that the curve stays inside, here by a huge distance because the
      // plane reaches so far.
      EXPECT_LT(outside[i], -1e6) << i;
    }
  }
}

TEST_F(ExactUVBox, TellsHowFarTheCurveLeavesTheSurface) {
  const Nurbs sheet{{1, {0, 10}, {2, 2}}, {1, {0, 10}, {2, 2}}, {{0, 0, 0}, {0, 20, 0}, {20, 0, 0}, {20, 20, 0}}};
  HyxSurface* const surface = sheet.MakeSurface(creator);   // 2 mm for a parameter of 1
  const HyxPCurve* const circle = creator.CreatePCircle(3, surface->CreateParam(8, 3), 0, Hyx2PI, surface);
  const HyxCrvLimits limits = circle->GetLimits();
  HyxSurLimits box;
  double outside[4];
  ASSERT_EQ(HyxExactUVBox(circle, &limits, &box, nullptr, outside), HyxMathSuccess);
  // The circle covers u from 5 to 11 and v from 0 to 6 on a sheet from 0 to 10. At 2 mm for each
  // unit it leaves by 2 at high u, stays 10 and 8 inside at low u and high v, and just touches at
  // low v.
  EXPECT_NEAR(outside[0], 2, 1e-9);
  EXPECT_NEAR(outside[1], -10, 1e-9);
  EXPECT_NEAR(outside[2], -8, 1e-9);
  EXPECT_NEAR(outside[3], 0, 1e-9);
}

TEST_F(ExactUVBox, OfSeveralCurvesFollowsTheAxesOfTheFrame) {
  HyxPCurve* const circle = creator.CreatePCircle(2, plane->CreateParam(1, 0), 0, Hyx2PI, plane);
  HyxPCurve* const line = creator.CreatePLine(plane->CreateParam(0, 0), plane->CreateParam(7, 7), plane);
  HyxCrvLimits onCircle = circle->GetLimits(), onLine = line->GetLimits();
  HyxListPtrHyxPCurve curves;
  HyxListPtrHyxCrvLimits limits;
  HyxSurParam low, high;
  HyxMath2x2Matrix frame{1, -1, 1, 1};   // turned by 45 degrees, and longer by the root of 2
  EXPECT_EQ(HyxExact2DBox(curves, limits, frame, low, high), HyxMathInconsistentInput);

  curves.Append(circle);
  curves.Append(line);
  limits.Append(&onCircle);
  // Two curves with one set of limits: the lists must be of the same length, and above they may
  // not both be empty.
  EXPECT_EQ(HyxExact2DBox(curves, limits, frame, low, high), HyxMathInconsistentInput);
  limits.Append(&onLine);
  ASSERT_EQ(HyxExact2DBox(curves, limits, frame, low, high), HyxMathSuccess);
  // In the frame the centre (1, 0) becomes (0.5, -0.5) and the radius 2 shrinks to the root of 2,
  // as the axes are that much longer. The end (7, 7) of the line becomes (7, 0), so it sets the
  // highest first coordinate and the circle sets the other three.
  const HyxMathPoint2D lowest = frame * HyxMathPoint2D(0.5 - HyxSQRT2, -0.5 - HyxSQRT2);
  const HyxMathPoint2D highest = frame * HyxMathPoint2D(7, -0.5 + HyxSQRT2);
  EXPECT_LT(low.GetParams().DistanceTo(lowest), 1e-9);
  EXPECT_LT(high.GetParams().DistanceTo(highest), 1e-9);

  // The determinant is 1 * 4 - 2 * 2 = 0, so the axes are parallel and span no box.
  HyxMath2x2Matrix flat{1, 2, 2, 4};
  EXPECT_EQ(HyxExact2DBox(curves, limits, flat, low, high), HyxMathSingular);
  // The new plane is another object, and that is enough for the two curves to count as being on
  // different surfaces.
  line->SetSurface(creator.CreatePlane());
  EXPECT_EQ(HyxExact2DBox(curves, limits, frame, low, high), HyxMathInconsistentInput);
  HyxSurLimits box;
  for (const HyxCrvLimits& none : {HyxCrvLimits(), {0.0, std::nan(""), line->GetParamReference()}})
    EXPECT_EQ(HyxExactUVBox(line, &none, &box, nullptr, nullptr), HyxMathSingular);
  // The calls that failed must not have left a half-filled box behind.
  EXPECT_TRUE(box.IsEmpty());
}

}
