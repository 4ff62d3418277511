// What is special to Bezier curves, splines and generic ruled surfaces.
#include "TalvexQel/Splines.h"
#include "HyxQelPeriodicityInfo.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/DumpOf.h"
#include "TalvexQel/Listener.h"

namespace {

using Input = HyxTalvexInputError;
using Mark = HyxQelPeriodicityInfo;
using Doubles = std::vector<double>;

// Builds Bezier curves, splines and ruled surfaces through the protected factory and compares
// their points, derivatives, knots and dumps with values known beforehand. The nodes of the
// splines come mainly from Stations, whose parameters "at" are also the knots expected, and Nodes
// supplies those by which a ruled surface grows. The members are initialised in their order, so
// creator must stay in front of floor, which is made with it. The test framework makes a new
// fixture for each test, so that what one test does to its geometry doesn't reach the next.
struct Splines : WithFactory {
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  HyxSurface* const floor = creator.CreatePlane(HyxMathOIJ);
};

// The first point sets the dimension, so there must be at least one. AddPoint gets a bare pointer,
// and a shorter row behind it isn't noticed here.
HyxMathSetOfPointsND SetOf(const std::vector<Doubles>& points, bool isPeriodic = false) {
  HyxMathSetOfPointsND set(static_cast<int>(points[0].size()), 0);
  for (const Doubles& point : points) set.AddPoint(point.data());
  set.SetPeriodic(isPeriodic);
  return set;
}

// Each row holds a point, then its tangent.
HyxMathSetOfPointsNDWithVectors WithVectors(const std::vector<Doubles>& rows, bool isPeriodic = false) {
  // Half of a row is the dimension: six numbers give a point and a tangent in space, four give
  // them in the parameters of a surface.
  HyxMathSetOfPointsNDWithVectors set(static_cast<int>(rows[0].size() / 2), 0);
  for (const Doubles& row : rows) set.AddPointWithVector(row.data(), &row[row.size() / 2]);
  set.SetPeriodic(isPeriodic);
  return set;
}

Doubles KnotsOf(const HyxKnotVector* knots) { return {knots->Knots().begin(), knots->Knots().end()}; }
std::vector<int> MultiplicitiesOf(const HyxKnotVector* knots) {
  return {knots->Multiplicities().begin(), knots->Multiplicities().end()};
}
// With one number, CreateParam counts along the whole curve. With an arc as well, as further down,
// it counts from the start of that arc.
HyxMathPoint PointAt(const HyxCurve* curve, double t) { return curve->EvalPoint(curve->CreateParam(t)); }
HyxMathVector TangentAt(const HyxCurve* curve, double t) { return curve->EvalFirstDeriv(curve->CreateParam(t)); }

// Neighbouring arcs share a control point, so degrees 2, 4 and 1 take 1 + 2 + 4 + 1 = 8 points.
// Seven points of degree 4 make one arc of five, and the other two don't suffice for a second.
TEST_F(Splines, EachFormOfBezierCurveSharesOutItsPoints) {
  const HyxMathSetOfPoints four(4, BezierPoints), seven(7, BezierPoints), eight(8, BezierPoints);
  const struct {
    const char* name;
    HyxBezierCurve* curve;
    std::vector<int> degrees;
  } cases[] = {
      {"degrees", creator.CreateBezierCurve(8, 3, BezierDegrees, BezierPoints), {2, 4, 1}},
      {"one degree", creator.CreateBezierCurve(7, 3, BezierPoints), {3, 3}},
      {"points left over", creator.CreateBezierCurve(7, 4, BezierPoints), {4}},
      {"one arc", creator.CreateBezierCurve(4, BezierPoints), {3}},
      {"set with degrees", creator.CreateBezierCurve(&eight, 3, BezierDegrees), {2, 4, 1}},
      {"set with one degree", creator.CreateBezierCurve(&seven, 2), {2, 2, 2}},
      {"set as one arc", creator.CreateBezierCurve(&four), {3}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    const HyxBezierCurve* const curve = c.curve;
    const std::vector<int>& degrees = c.degrees;
    // The loop below asks for the degree of each expected arc, so a wrong number of arcs must end
    // the test here.
    ASSERT_EQ(curve->GetNumberOfComponent(), std::ssize(degrees));
    int count = 1;
    for (int arc = 1; arc <= std::ssize(degrees); ++arc) {
      EXPECT_EQ(curve->GetDegree(arc), degrees[arc - 1]);
      count += degrees[arc - 1];
      // An arc is one unit of the parameter long, so the parameter arc is its end. For degrees 2,
      // 4 and 1 these ends are the points at index 2, 6 and 7.
      EXPECT_EQ(PointAt(curve, arc).DistanceTo(BezierPoints[count - 1]), 0);
    }
    EXPECT_EQ(curve->GetNumberOfControlPoints(), count);
    HyxMathPoint point;
    for (int rank = 1; rank <= count; ++rank) {
      curve->GetOneControlPoint(rank, point);
      EXPECT_EQ(point.DistanceTo(BezierPoints[rank - 1]), 0);
    }
    // Ranks and arcs count from 1. In the case with points left over, rank 6 is refused although a
    // sixth point was passed in.
    EXPECT_EQ(Refusal([&] { curve->GetOneControlPoint(count + 1, point); }),
              InputError(Input::InvalidInputValueBeetweenI));
    EXPECT_EQ(Refusal([&] { curve->GetDegree(0); }), InputError(Input::InvalidInputValueBeetweenI));
  }
}

TEST_F(Splines, HaveTheirParametersAsKnots) {
  // The ends have the degree plus one. Inside, a cubic with single knots and a quintic with triple
  // ones are both C2, since 3 - 1 = 5 - 3 = 2.
  const std::vector<int> cubic{4, 1, 1, 1, 4}, quintic{6, 3, 3, 3, 6};
  for (const auto& [knots, multiplicities] : {std::pair(Stations.MakeCubic(creator)->GetKnotVector(), cubic),
                                              {Stations.MakeCubicOn(creator, floor)->GetKnotVector(), cubic},
                                              {Stations.MakeQuintic(creator)->GetKnotVector(), quintic},
                                              {Stations.MakeQuinticOn(creator, floor)->GetKnotVector(), quintic},
                                              {Stations.MakeRuled(creator)->GetKnotVectorU(), quintic}}) {
    EXPECT_EQ(KnotsOf(knots), Stations.at);
    EXPECT_EQ(MultiplicitiesOf(knots), multiplicities);
  }
  // Without parameters the knots are the lengths of the chords added up: 5 from the origin to (3,
  // 4, 0), and 2 more to (3, 4, 2).
  const auto set = WithVectors({{0, 0, 0, 1, 0, 0}, {3, 4, 0, 0, 1, 0}, {3, 4, 2, 0, 0, 1}});
  EXPECT_EQ(KnotsOf(creator.CreateSplineCurve(&set, nullptr)->GetKnotVector()), (Doubles{0, 5, 7}));
}

TEST_F(Splines, ARuledSurfaceOnACubicIsOnlyC1AtItsKnots) {
  // The surface has degree 5 in u even though one border is a cubic. Knots of multiplicity 4 then
  // leave 5 - 4 = 1 continuous derivative, where two quintic borders would allow 3.
  const HyxSurface* const ruled =
      creator.CreateRuledSurfaceBasic(Stations.MakeCubic(creator), 0, 0, Stations.MakeQuintic(creator), 1, 1);
  EXPECT_EQ(MultiplicitiesOf(ruled->GetKnotVectorU()), (std::vector{6, 4, 4, 4, 6}));
}

TEST_F(Splines, ACubicIsMadeAgainOfItsPointsTangentsAndKnots) {
  HyxSplineCurve* const curve = Stations.MakeCubic(creator);
  HyxPSpline* const pCurve = Stations.MakeCubicOn(creator, floor);
  std::vector<Doubles> inSpace, inUV;
  HyxMathPoint point;
  HyxMathVector tangent;
  HyxSurParam position;
  HyxMathVector2D tangentUV;
  // The index counts nodes and not arcs: four arcs have five nodes, and 0 and 6 are refused below.
  for (int arc = 1; arc <= 5; ++arc) {
    curve->GetPointAndTangent(arc, point, tangent);
    pCurve->GetPointAndTangent(arc, position, tangentUV);
    inSpace.push_back({point.x, point.y, point.z, tangent.x, tangent.y, tangent.z});
    inUV.push_back({position.GetParamU(), position.GetParamV(), tangentUV.x, tangentUV.y});
  }
  const auto set = WithVectors(inSpace), setUV = WithVectors(inUV);
  // What stands before the knots is left out of the comparison. If the word were missing, substr
  // would throw, so two dumps without knots can't pass as equal.
  const auto valuesOf = [](const HyxCurve* spline) { return DumpOf(*spline).substr(DumpOf(*spline).find(" Knots")); };
  EXPECT_EQ(valuesOf(creator.CreateSplineCurve(&set, curve->GetKnotVector()->GetKnots())), valuesOf(curve));
  EXPECT_EQ(valuesOf(creator.CreatePSpline(&setUV, pCurve->GetKnotVector()->GetKnots(), floor)), valuesOf(pCurve));
  for (const int arc : {0, 6})
    EXPECT_EQ(Refusal([&] { curve->GetPointAndTangent(arc, point, tangent); }),
              InputError(Input::InvalidInputValueBeetweenI));
}

TEST_F(Splines, ThroughPointsAloneAreC2AndTakeTheChosenCoordinates) {
  // The cast gives both elements of the list the same type, without which the loop doesn't
  // compile.
  for (const double* params : {Stations.at.data(), static_cast<const double*>(nullptr)}) {
    const HyxCurve* const curve = creator.CreateSplineCurve(&Stations.values, 4, 0, 2, params);
    const HyxCurve* const pCurve = creator.CreatePSpline(&Stations.values, 4, 0, params, floor);
    Doubles knots = Stations.at;
    // The set works out its own parameters here. They replace the copied ones, which have served
    // to give the vector its size.
    if (!params) Stations.values.InitializeParameters(knots.data());
    EXPECT_EQ(KnotsOf(curve->GetKnotVector()), knots);
    for (int i = 0; i < 5; ++i) {
      // Other parameters move the knots but not the points, so the points due are still those at
      // Stations.at.
      const Doubles due = Nodes::Row({4, 0, 2}, Stations.at[i], 0);
      EXPECT_LT(PointAt(curve, knots[i]).DistanceTo({due[0], due[1], due[2]}), 1e-13);
    }
    for (int i = 1; i < 4; ++i) {
      // Both parameters mean the same inner knot, once as the end of arc i and once as the start
      // of the next. Naming the arc makes the curve evaluate on either side.
      const HyxCrvParam before = curve->CreateParam(knots[i] - knots[i - 1], i);
      const HyxCrvParam after = curve->CreateParam(0, i + 1);
      EXPECT_LT((curve->EvalSecondDeriv(before) - curve->EvalSecondDeriv(after)).Norm(), 1e-11);
      // The spline on the floor takes the same first two coordinates, so it is the shadow of the
      // one in space, with z = 0.
      const HyxMathPoint between = PointAt(curve, knots[i] + 0.2);
      EXPECT_LT(PointAt(pCurve, knots[i] + 0.2).DistanceTo({between.x, between.y, 0}), 1e-13);
    }
  }
}

TEST_F(Splines, OnlyOnASurfaceTheVectorsOfASetHoldUnlessTheyAreNull) {
  // Coordinates 1 and 2 are chosen, which makes the vectors (0, 2), (1e-9, 0) and (1, 1). The
  // second counts as null and gives way to (1, 0), the slope between the neighbouring points.
  const auto set = WithVectors({{9, 0, 0, 7, 0, 2}, {9, 1, 0, 7, 1e-9, 0}, {9, 2, 0, 7, 1, 1}});
  const double params[] = {0, 1, 2};
  const HyxCurve* const pCurve = creator.CreatePSpline(&set, 1, 2, params, floor);
  const HyxMathVector due[] = {{0, 2, 0}, {1, 0, 0}, {1, 1, 0}};
  for (int i = 0; i < 3; ++i) EXPECT_LT((TangentAt(pCurve, i) - due[i]).Norm(), 1e-14) << i;
  // In space the vector (7, 0, 2) of the first point has no effect: the points lie on a line along
  // y, and so does the tangent.
  EXPECT_LT((TangentAt(creator.CreateSplineCurve(&set, 0, 1, 2, params), 0) - HyxMathJ).Norm(), 1e-14);

  // A vector of length 1 must still count beside coordinates of 1e5.
  const auto far = WithVectors({{1e5, 1e5, 0, 1}, {1e5 - 1, 1e5, 0, -1}});
  EXPECT_NEAR(TangentAt(creator.CreatePSpline(&far, 0, 1, params, floor), 0).y, 1, 1e-9);
}

TEST_F(Splines, APeriodicSetMarksThemWithTheContinuityOfTheSeam) {
  const std::vector<Doubles> ring{{0, 0, 0}, {2, 0, 1}, {3, 2, 0}, {0, 1, 1}, {0, 0, 0}};
  const auto throughPoints = [&](const HyxMathSetOfPointsND& set) {
    return creator.CreateSplineCurve(&set, 0, 1, 2, nullptr);
  };
  const auto on = [&](HyxSurface* surface, const std::vector<Doubles>& rows) {
    const auto set = WithVectors(rows, true);
    return creator.CreatePSpline(&set, nullptr, surface);
  };
  HyxSurface* const pipe = creator.CreateCylinder(HyxMathOIJK, 1, 0, Hyx2PI, 0, 5);
  // The seam is judged in space. From 0 to 2 pi the line closes on a cylinder of radius 1 and goes
  // on smoothly, while the same line on the plane stays open.
  for (const auto& [name, curve, due] : std::vector<std::tuple<const char*, HyxCurve*, Mark>>{
           {"closed but not periodic", throughPoints(SetOf(ring)), {}},
           {"through points", throughPoints(SetOf(ring, true)), {Mark::Numerically, 2}},
           {"equal tangents", on(floor, {{0, 0, 1, 0}, {1, 2, -1, 0}, {0, 0, 1, 0}}), {Mark::Numerically, 1}},
           {"corner", on(floor, {{0, 0, 1, 0}, {1, 2, -1, 0}, {0, 0, 0, -1}}), {Mark::Numerically, 0}},
           {"around a cylinder", on(pipe, {{0, 1, 1, 0}, {Hyx2PI, 1, 1, 0}}), {Mark::Numerically, 2}},
           {"open", on(floor, {{0, 1, 1, 0}, {Hyx2PI, 1, 1, 0}}), {Mark::Numerically, Mark::UndefinedContinuity}}}) {
    Mark mark;
    EXPECT_TRUE(HyxQelPeriodicityManager::GetInfo(curve, mark)) << name;
    EXPECT_EQ(mark, due) << name;
    EXPECT_FALSE(curve->GetKnotVector()->IsPeriodic()) << name;
  }
}

// The knot vector of a cubic has too few control points for it, so its form is made of its nodes.
TEST_F(Splines, BecomeNurbsFormsThroughTheirNodesOnly) {
  const HyxTolerance& tolerance = factory->GetToleranceObject();
  for (const HyxCurve* curve : {Stations.MakeCubic(creator), Stations.MakeQuintic(creator, 0, 1, 2)}) {
    EXPECT_EQ(Refusal([&] { HyxMathNurbsMultiForm(curve, nullptr, tolerance); }),
              InternalError(HyxTalvexInternalError::ObjectCreationFailed));
    const HyxKnotVector* const knots = curve->GetKnotVector();
    // An arc of degree 3 is fixed by the points and tangents at its two ends, which are four
    // conditions. Degree 5 needs six, hence the second derivatives.
    const HyxMathNurbsMultiForm form(knots, &Stations.values, &Stations.first,
                                     knots->GetDegree() == 5 ? &Stations.second : nullptr, 0, tolerance);
    for (int arc = 1; arc <= 4; ++arc) {
      HyxMathPoint point;
      form.Eval(0.3, arc, HyxCrvEvalCommand::EvalPoint, &point, nullptr, nullptr);
      EXPECT_LT(point.DistanceTo(curve->EvalPoint(curve->CreateParam(0.3, arc))), 1e-13);
    }
  }
}

TEST_F(Splines, AGenericRuledSurfaceGrowsAtEitherEndAndKeepsWhatItHad) {
  HyxGenericRuledSurface* const surface = Stations.MakeRuled(creator);
  // The limits are narrower than the surface, which reaches to 6. The parameter kept below lies
  // outside them, and it is used again after the surface has grown.
  surface->SetLimits({surface->CreateParam(2, 0.25), surface->CreateParam(5, 1), HyxVerificationOn});
  const HyxSurParam kept = surface->CreateParam(5.5, 0.3);
  const auto limits = [&] {
    Doubles ends(4);
    surface->GetLimits().GetExtremities(ends[0], ends[1], ends[2], ends[3]);
    return ends;
  };
  int changes = 0;
  const Listener listener(factory, [&](HyxIQelUnknown*, auto) { ++changes; });

  // The joint may differ from the end of the surface by rounding.
  Nodes behind({6 + 1e-12, 7, 9});
  behind.values.SetPoint(0, Doubles(6).data());   // the joint is the surface's own
  behind.Extend(*surface);
  // An extension behind moves only the upper limit in u, from 5 to 9, and one in front only the
  // lower one. The limits in v stay as they were set.
  EXPECT_EQ(limits(), (Doubles{2, 0.25, 9, 1}));
  Nodes({-1, 0.5, 1}).Extend(*surface);
  EXPECT_EQ(limits(), (Doubles{-1, 0.25, 9, 1}));
  EXPECT_EQ(changes, 2);

  const Nodes all({-1, 0.5, 1, 2, 3.5, 4, 6, 7, 9});
  // The joints aren't doubled: five old nodes with two new ones at either end make nine knots.
  EXPECT_EQ(KnotsOf(surface->GetKnotVectorU()), all.at);
  EXPECT_EQ(MultiplicitiesOf(surface->GetKnotVectorU()), (std::vector{6, 3, 3, 3, 3, 3, 3, 3, 6}));
  EXPECT_LT(surface->EvalPoint(kept).DistanceTo(Stations.Ruled(5.5, 0.3)), 1e-13);
  const HyxCurve* const alongU = surface->ExtractIsoParametricCurve(HyxIsoV, kept, factory);
  for (double u = -0.9; u < 9; u += 0.7) {
    const HyxMathPoint due = all.Ruled(u, 0.3);
    EXPECT_LT(surface->EvalPoint(surface->CreateParam(u, 0.3)).DistanceTo(due), 1e-13) << u;
    EXPECT_LT(PointAt(alongU, u).DistanceTo(due), 1e-13) << u;
    HyxSurParam found;
    // The found parameter means something only if this succeeds.
    ASSERT_TRUE(surface->GetParam(due, found)) << u;
    EXPECT_NEAR(found.GetParamU(), u, 1e-7);
  }
}

TEST_F(Splines, AnExtensionThatIsRefusedChangesNothing) {
  HyxGenericRuledSurface* const surface = Stations.MakeRuled(creator);
  const std::string before = DumpOf(*surface);
  // The points of these nodes are left as they are. Just one coordinate of a second derivative is
  // out of size, and that must suffice for a refusal.
  Nodes lost({6, 7});
  lost.second.SetPoint(1, Doubles{0, 0, 0, 0, 1e9, 0}.data());
  const struct {
    const char* name;
    Nodes nodes;
    unsigned key;
  } cases[] = {
      {"gap", Doubles{6.5, 7}, Input::BadOrder},
      {"overlap", Doubles{4, 7}, Input::BadOrder},
      {"only the joint", Doubles{6}, Input::InvalidInputValueLargerThanI},
      {"second border", lost, Input::InvalidInputObjectNotInInfiniteBox},
  };
  // The cases share one surface, so each of them also relies on the refusals before it having left
  // no trace.
  for (const auto& c : cases) {
    EXPECT_EQ(Refusal([&] { c.nodes.Extend(*surface); }), InputError(c.key)) << c.name;
    EXPECT_EQ(DumpOf(*surface), before) << c.name;
  }
}

}
