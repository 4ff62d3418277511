/*
 * Checks where curves and surfaces lose continuity, and by how much. The helpers build splines
 * with chosen knot multiplicities, from which the expected orders follow, and evaluate derivatives
 * on both sides of a knot to get the expected jumps. Each analysis is created over some limits,
 * given its options, run, and then read through PlacesOf, whose result ExpectPlaces compares. The
 * cases go from plain knots to surface lines, curves that cross such lines, parameters far from
 * zero, merged places and limits that cannot be analysed.
 */
#include "TalvexQel/Client.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/Nurbs.h"

namespace {

struct Place {
  int order;
  double parameter;
  // Stays -1 where no jump is measured: in runs without ActivateJumpMeasure, and for order 3 on a
  // surface.
  double jump = -1;
};

struct ContinuityAnalysis : WithFactory {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
};

using CurveAnalysis = std::unique_ptr<HyxCrvContAnalysis>;
using SurfaceAnalysis = std::unique_ptr<HyxSurContAnalysis>;

// Covers the whole curve but does not run yet, so that the caller can still set options.
CurveAnalysis Analyse(const HyxCurve& curve) {
  return CurveAnalysis(HyxCreateCrvContAnalysis(nullptr, &curve, curve.GetLimits()));
}
SurfaceAnalysis Analyse(const HyxSurface& surface) {
  return SurfaceAnalysis(HyxCreateSurContAnalysis(nullptr, &surface, surface.GetLimits()));
}

std::vector<Place> PlacesOf(const HyxCrvContAnalysis& analysis) {
  std::vector<Place> places(analysis.GetNumberOfDiscontinuities());
  for (size_t i = 0; i < places.size(); ++i) {
    HyxCrvParam where;
    analysis.GetDiscontinuity(i, places[i].order, where, places[i].jump);
    places[i].parameter = where.GetParam();
  }
  return places;
}

// The direction names the curves along which the places are met: those of constant u meet them at
// values of v, so HyxIsoU reads v.
std::vector<Place> PlacesOf(const HyxSurContAnalysis& analysis, int direction) {
  std::vector<Place> places(analysis.GetNumberOfDiscontinuities(direction));
  for (size_t i = 0; i < places.size(); ++i) {
    HyxSurParam where;
    analysis.GetDiscontinuity(direction, i, places[i].order, where, places[i].jump);
    places[i].parameter = direction == HyxIsoU ? where.GetParamV() : where.GetParamU();
  }
  return places;
}

void ExpectPlaces(const std::vector<Place>& found, const std::vector<Place>& expected) {
  // A fatal check, since the loop below indexes both lists by the size of the first.
  ASSERT_EQ(found.size(), expected.size());
  for (size_t i = 0; i < found.size(); ++i) {
    EXPECT_EQ(found[i].order, expected[i].order) << i;
    EXPECT_NEAR(found[i].parameter, expected[i].parameter, 1e-9) << i;
    EXPECT_NEAR(found[i].jump, expected[i].jump, 1e-6) << i;
  }
}

// Inner knots of each multiplicity, from C2 to a gap, and an index offset.
const Nurbs::Direction broken{3, {2, 3.1, 5.3, 7.7, 9, 11}, {4, 1, 2, 3, 4, 4}, false, 2};

// The number of points has to match the knots: the sum of the multiplicities less the degree and
// 1, which for broken is 18 - 4 = 14.
Nurbs Zigzag(const Nurbs::Direction& knots) {
  Nurbs curve{knots};
  for (int i = 0; i < knots.Knots().GetNumberOfControlPoints(); ++i)
    curve.points.emplace_back(2 * i, 3 * std::sin(2 * i), std::cos(3 * i));
  return curve;
}

Nurbs Crumpled(const Nurbs::Direction& u, const Nurbs::Direction& v) {
  Nurbs surface{u, v};
  for (int i = 0; i < u.Knots().GetNumberOfControlPoints(); ++i)
    for (int j = 0; j < v.Knots().GetNumberOfControlPoints(); ++j)
      surface.points.emplace_back(2 * i, 2 * j, 0.4 * std::sin(2 * i + 3 * j));
  return surface;
}

HyxMathVector DerivativeOf(const HyxCurve& curve, const HyxCrvParam& at, int order) {
  switch (order) {
    case 0: return curve.EvalPoint(at) - HyxMathO;
    case 1: return curve.EvalFirstDeriv(at);
    case 2: return curve.EvalSecondDeriv(at);
    default: return curve.EvalThirdDeriv(at);
  }
}

// Knows the orders 1 and 2; any order but 1 is taken as the second, so callers must leave out
// order 3.
HyxMathVector DerivativeByU(const HyxSurface& surface, const HyxSurParam& at, int order) {
  HyxMathVector byU, others[2];
  if (order == 1) surface.EvalFirstDeriv(at, byU, others[0]);
  else surface.EvalSecondDeriv(at, byU, others[0], others[1]);
  return byU;
}

// By how much a derivative of the surface in u jumps at a knot, counted from 0: the two patches go on to their border.
double JumpAt(const HyxSurface& surface, int knot, double v, int order) {
  const HyxKnotVector& knots = *surface.GetKnotVectorU();
  // Patch numbers are shifted by the index offset: with an offset of 2, knot 1 ends patch -1 and
  // begins patch 0. Giving the patch and local value, not the global one, selects the side of the
  // knot on which to evaluate.
  const int patch = knot - knots.GetIndexOffset();
  const HyxSurParam across = surface.CreateParam(knots.Knots()[knot], v);
  const double localV = across.GetLocalParamV();
  const int patchV = across.GetPatchNumberV();
  const double length = knots.Knots()[knot] - knots.Knots()[knot - 1];
  return (DerivativeByU(surface, surface.CreateParam(0.0, patch + 1, localV, patchV), order) -
          DerivativeByU(surface, surface.CreateParam(length, patch, localV, patchV), order))
      .Norm();
}

double LargestJumpAt(const HyxSurface& surface, int knot, int order) {
  const HyxSurLimits limits = surface.GetLimits();
  double largest = 0;
  // Ratios place 21 even steps over the range of v, both ends included; the u of these positions
  // is not used.
  for (int i = 0; i <= 20; ++i)
    largest = std::max(largest, JumpAt(surface, knot, HyxSurParam(0, i / 20.0, limits).GetParamV(), order));
  return largest;
}

TEST_F(ContinuityAnalysis, FindsTheKnotsOfACurveHoweverFarItsParametersAre) {
  // Near 1e7 neighbouring doubles lie about 1.9e-9 apart, so the tolerance of 1e-9 in ExpectPlaces
  // accepts nothing but the knot itself.
  for (const double shift : {0.0, 1e7}) {
    SCOPED_TRACE(shift);
    Nurbs::Direction knots = broken;
    for (double& knot : knots.knots) knot += shift;
    const HyxCurve& curve = *Zigzag(knots).MakeCurve(creator);
    std::vector<Place> expected;
    for (int knot = 1; knot <= 4; ++knot) {
      // A knot of multiplicity m leaves a cubic with 3 - m continuous derivatives, so order 4 - m
      // is the first to jump. The multiplicities 1 to 4 give the orders 3 to 0, where 0 is a gap.
      const int order = 4 - knots.multiplicities[knot], arc = knot - knots.indexOffset;
      const double length = knots.knots[knot] - knots.knots[knot - 1];
      const HyxMathVector jump = DerivativeOf(curve, curve.CreateParam(0.0, arc + 1), order) -
                                 DerivativeOf(curve, curve.CreateParam(length, arc), order);
      expected.push_back({order, knots.knots[knot], jump.Norm()});
    }
    const CurveAnalysis analysis = Analyse(curve);
    analysis->ActivateJumpMeasure();
    ASSERT_EQ(analysis->Run(), 0);
    ExpectPlaces(PlacesOf(*analysis), expected);

    int order;
    double jump;
    HyxCrvParam where;
    analysis->GetLowestDiscontinuity(order, where, jump);
    EXPECT_EQ(order, 0);
    EXPECT_EQ(where.GetParam(), knots.knots[4]);

    // The limits end on two knots, and neither counts as a place: just the knot between them
    // remains.
    const CurveAnalysis betweenKnots(
        HyxCreateCrvContAnalysis(nullptr, &curve, {knots.knots[1], knots.knots[3], curve.GetParamReference()}));
    ASSERT_EQ(betweenKnots->Run(), 0);
    ExpectPlaces(PlacesOf(*betweenKnots), {{2, knots.knots[2]}});
  }
}

TEST_F(ContinuityAnalysis, FindsTheLinesOfASurface) {
  const Nurbs::Direction u{3, {2, 3.1, 5.3, 7.7}, {4, 1, 2, 4}, false, 2};
  const Nurbs::Direction v{2, {0, 2.2, 5}, {3, 2, 3}};
  HyxSurface* const base = Crumpled(u, v).MakeSurface(creator);
  HyxCurve* const profile = Zigzag(u).MakeCurve(creator);
  // An offset follows the surface normal, which is built from first derivatives, so each order
  // drops by one: 3 and 2 in u become 2 and 1, and 1 in v becomes 0. The revolution has the
  // profile's knots in u and none in v.
  const struct {
    const char* name;
    const HyxSurface& surface;
    int orders[2];   // at the inner knots in u
    int inV;         // the order at the inner knot in v, or -1
  } cases[] = {{"NURBS", *base, {3, 2}, 1},
               {"offset", *creator.CreateOffsetSurface(0.1, base), {2, 1}, 0},
               {"revolution",
                *creator.CreateRevolutionSurface(profile, {{0, 50, 0}, HyxMathJ, HyxMathK, HyxMathI}, 0, 2),
                {3, 2},
                -1}};
  for (const auto& [name, surface, orders, inV] : cases) {
    SCOPED_TRACE(name);
    const SurfaceAnalysis analysis = Analyse(surface);
    analysis->ActivateJumpMeasure();
    ASSERT_EQ(analysis->Run(), 0);
    std::vector<Place> expected;
    for (const int knot : {1, 2}) {
      const int order = orders[knot - 1];
      expected.push_back({order, u.knots[knot], order == 3 ? -1 : LargestJumpAt(surface, knot, order)});
    }
    ExpectPlaces(PlacesOf(*analysis, HyxIsoV), expected);
    const std::vector<Place> alongV = PlacesOf(*analysis, HyxIsoU);
    ASSERT_EQ(alongV.size(), inV < 0 ? 0u : 1u);
    if (inV >= 0) {
      EXPECT_EQ(alongV[0].order, inV);
      EXPECT_EQ(alongV[0].parameter, 2.2);
    }
    EXPECT_EQ(analysis->GetNumberOfDiscontinuities(3), 0);
  }

  // With KeepDerivedOrders the offset reports the orders of its base, 3 and 2, not 2 and 1. The
  // chosen iso direction leaves the other one without places, although v has a knot at 2.2.
  const SurfaceAnalysis asBase = Analyse(cases[1].surface);
  asBase->KeepDerivedOrders();
  asBase->SetIsoParameter(HyxIsoV);
  ASSERT_EQ(asBase->Run(), 0);
  ExpectPlaces(PlacesOf(*asBase, HyxIsoV), {{3, 3.1}, {2, 5.3}});
  EXPECT_EQ(asBase->GetNumberOfDiscontinuities(HyxIsoU), 0);
}

TEST_F(ContinuityAnalysis, FindsWhereACurveCrossesTheLinesOfItsSurface) {
  const Nurbs::Direction u{3, {2, 3.1, 5.3, 7.7}, {4, 3, 2, 4}, false, 2};
  const Nurbs::Direction v{3, {0, 5}, {4, 4}};
  HyxSurface* const surface = Crumpled(u, v).MakeSurface(creator);
  for (const double slope : {1.0, 0.01}) {   // of u, by the parameter of the line
    SCOPED_TRACE(slope);
    // The flat line starts so close to the knot at 5.3 that it crosses it at v = 0.5 + pi. The
    // knot at 3.1 then lies before the start, gets a negative t and is not expected.
    const double start = slope == 1 ? 2.5 : 5.3 - 0.01 * HyxPI;
    const auto* const line = static_cast<const HyxPCurve*>(
        creator.CreatePLine(surface->CreateParam(start, 0.5), surface->CreateParam(start + 4 * slope, 4.5), surface));
    // The line's parameter is its length in the plane of u and v, so this is the change of u per
    // unit of it. For slope 1, the knot at 3.1 is reached at t = 0.6 / 0.707 = 0.85.
    const double speed = slope / std::hypot(slope, 1);
    std::vector<Place> expected;
    for (const int knot : {1, 2}) {
      const double t = (u.knots[knot] - start) / speed;
      const double jump = JumpAt(*surface, knot, 0.5 + t * speed / slope, knot);
      // The multiplicities 3 and 2 make the order equal to the knot's index. By the chain rule,
      // the jump of the n-th derivative in u is scaled by the n-th power of the speed.
      if (t > 0) expected.push_back({knot, t, jump * std::pow(speed, knot)});
    }
    const CurveAnalysis analysis = Analyse(*line);
    analysis->ActivateJumpMeasure();
    ASSERT_EQ(analysis->Run(), 0);
    ExpectPlaces(PlacesOf(*analysis), expected);

    // In parameter space the path is a straight line, so the creases of the surface must not show.
    const CurveAnalysis inUV = Analyse(*line);
    EXPECT_TRUE(inUV->SetParameterSpaceMode());
    ASSERT_EQ(inUV->Run(), 0);
    EXPECT_EQ(inUV->GetNumberOfDiscontinuities(), 0);
  }
}

TEST_F(ContinuityAnalysis, MeasuresTheJumpsOnASurfaceHoweverFarTheParametersAre) {
  const auto jumpsOf = [&](double shiftOfSurface, double shiftOfCurve) {
    Nurbs::Direction u{3, {0, 1, 2.2, 3.7, 5}, {4, 3, 2, 3, 4}}, v{2, {0, 1.5, 3, 5}, {3, 2, 1, 3}};
    for (double& knot : u.knots) knot += shiftOfSurface;
    for (double& knot : v.knots) knot += shiftOfSurface;
    Nurbs path{{3, {0, 1, 2, 3, 4, 5, 6}, {4, 1, 1, 1, 1, 1, 4}}};
    for (double& knot : path.u.knots) knot += shiftOfCurve;
    // The points move with the surface's knots, so the shape stays the same. Unshifted, u stays
    // within 0.1 to 4.9 and v within 0.3 to 4.3, inside the surface.
    for (int i = 0; i < 9; ++i)
      path.points.emplace_back(shiftOfSurface + 2.5 + 2.4 * std::sin(2 * i), shiftOfSurface + 0.3 + 0.5 * i, 0);
    const CurveAnalysis analysis = Analyse(*path.MakeOn(creator, Crumpled(u, v).MakeSurface(creator)));
    analysis->ActivateJumpMeasure();
    EXPECT_EQ(analysis->Run(), 0);
    return PlacesOf(*analysis);
  };
  // The unshifted run supplies the expected values, and the count makes sure that there is enough
  // to compare. Only orders and jumps are compared later, as the parameters move with the curve's
  // knots.
  const std::vector<Place> expected = jumpsOf(0, 0);
  EXPECT_GT(expected.size(), 10u);
  for (const auto& [shiftOfSurface, shiftOfCurve] : {std::pair(9e5, 0.0), {0, 1e7}}) {
    const std::vector<Place> found = jumpsOf(shiftOfSurface, shiftOfCurve);
    ASSERT_EQ(found.size(), expected.size());
    for (size_t i = 0; i < found.size(); ++i) {
      EXPECT_EQ(found[i].order, expected[i].order) << i;
      EXPECT_NEAR(found[i].jump, expected[i].jump, 1e-4 * (1 + expected[i].jump)) << i;
    }
  }
}

// A curve with a knot on every line that it crosses, so that each crossing lies at the joint of two arcs.
TEST_F(ContinuityAnalysis, CountsACrossingAtAKnotOnce) {
  const Nurbs::Direction u{3, {0, 1, 2, 3, 4}, {4, 3, 3, 3, 4}}, v{1, {0, 4}, {2, 2}};
  HyxSurface* const surface = Crumpled(u, v).MakeSurface(creator);
  // The path has degree 1 and reaches u = 1, 2 and 3 at its own knots, where the surface has lines
  // of order 1. Corner and crease coincide there, so three places are expected, not six.
  const Nurbs path{{1, {0, 1, 2, 3, 4}, {2, 1, 1, 1, 2}}, {}, {{0, 0, 0}, {1, 1, 0}, {2, 3, 0}, {3, 1, 0}, {4, 2, 0}}};
  const HyxCurve& curve = *path.MakeOn(creator, surface);
  const CurveAnalysis analysis = Analyse(curve);
  analysis->ActivateJumpMeasure();
  ASSERT_EQ(analysis->Run(), 0);
  ASSERT_EQ(analysis->GetNumberOfDiscontinuities(), 3);
  for (int i = 0; i < 3; ++i) {
    const Place place = PlacesOf(*analysis)[i];
    EXPECT_EQ(place.order, 1);
    EXPECT_NEAR(place.parameter, i + 1, 1e-9);
    const HyxMathVector before = curve.EvalFirstDeriv(curve.CreateParam(i + 1 - 1e-5));
    EXPECT_NEAR(place.jump, (curve.EvalFirstDeriv(curve.CreateParam(i + 1 + 1e-5)) - before).Norm(), 1e-3);
  }

  const CurveAnalysis inUV = Analyse(curve);
  inUV->SetParameterSpaceMode();
  inUV->ActivateJumpMeasure();
  ASSERT_EQ(inUV->Run(), 0);
  // Here just the corners of the path count. The slopes of v are 1, 2, -2 and 1, which gives jumps
  // of 1, 4 and 3.
  ExpectPlaces(PlacesOf(*inUV), {{1, 1, 1}, {1, 2, 4}, {1, 3, 3}});
}

TEST_F(ContinuityAnalysis, KeepsTheSmootherOfTwoClosePlaces) {
  const HyxCurve& curve = *Zigzag({3, {0, 1, 1.01, 2}, {4, 3, 1, 4}}).MakeCurve(creator);
  const CurveAnalysis analysis = Analyse(curve);
  // The knots at 1 and 1.01 have the orders 1 and 3 and lie closer together than this gap, so one
  // place is left: the one with the higher order.
  analysis->SetMergeGap(0.02);
  ASSERT_EQ(analysis->Run(), 0);
  ExpectPlaces(PlacesOf(*analysis), {{3, 1.01}});
}

TEST_F(ContinuityAnalysis, AgreesWithTheLevelOfEachKind) {
  // A level counts the continuous derivatives, so the next order is the first to jump. Levels
  // above 2 are expected to give 1000, the order returned when no place is found.
  const auto lowestOrder = [](int level) { return level > 2 ? 1000 : level + 1; };
  for (const CurveKind& kind : CurveKinds()) {
    SCOPED_TRACE(kind.name);
    const HyxCurve& curve = *kind.make(creator);
    const CurveAnalysis analysis = Analyse(curve);
    // Run returns 1, not 0, exactly for the kinds whose level is undetermined.
    ASSERT_EQ(analysis->Run(), kind.continuity == HyxContinuityQuery::Undetermined);
    int order;
    double jump;
    HyxCrvParam where;
    analysis->GetLowestDiscontinuity(order, where, jump);
    const bool countsAsSpline = curve.IsATypeOf(HyxSplineCurveType) || curve.IsATypeOf(HyxPCurveType);
    if (!countsAsSpline && kind.continuity >= 0) { EXPECT_EQ(order, lowestOrder(kind.continuity)); }
  }
  for (const SurfaceKind& kind : SurfaceKinds()) {
    SCOPED_TRACE(kind.name);
    const SurfaceAnalysis analysis = Analyse(*kind.make(creator));
    ASSERT_EQ(analysis->Run(), kind.continuity == HyxContinuityQuery::Undetermined);
    int orders[2];
    double jump;
    HyxSurParam where;
    for (const int direction : {1, 2}) analysis->GetLowestDiscontinuity(direction, orders[direction - 1], where, jump);
    if (kind.continuity >= 0) { EXPECT_EQ(std::min(orders[0], orders[1]), lowestOrder(kind.continuity)); }
  }
  HyxCurve* const line = creator.CreateLineBasic({0, 0, 0}, HyxMathPoint(1, 0, 0));
  const double noNumber = std::nan("");
  // Empty limits and a bound that is not a number must both make Run return 1.
  for (const HyxCrvLimits& limits : {HyxCrvLimits(), {0.0, noNumber, line->GetParamReference()}})
    EXPECT_EQ(CurveAnalysis(HyxCreateCrvContAnalysis(nullptr, line, limits))->Run(), 1);
  EXPECT_FALSE(Analyse(*line)->SetParameterSpaceMode());
  const HyxSurface* const plane = creator.CreatePlane();
  const HyxSurLimits withoutNumber({0, noNumber}, {1, 1}, plane->GetParamReference(), HyxVerificationOff);
  EXPECT_EQ(SurfaceAnalysis(HyxCreateSurContAnalysis(nullptr, plane, withoutNumber))->Run(), 1);
}

}
