// Positions that a mapping with a table finds on the curves themselves, at the software levels that change its methods.
#include "AtLevel.h"
#include "HyxProjectCrvSurMapX.h"
#include "HyxProjectInDirectionCrvSurMapX.h"
#include "HyxQelOutput.h"
#include "HyxQelVersionLevel.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Mappings.h"
#include <sstream>

namespace {

using Params = std::vector<double>;
constexpr double precision = 1e-7;
constexpr int generalSolverOnly = 32000;

// The search changes its methods at these levels. Tests name them so that they can also ask for
// the last level before a change, as in filter - 1 or progress - 1.
constexpr int bestReconverge = HyxQelVersionLevel_ProjectCrvSurMapX_BestReconverge;
constexpr int filter = HyxQelVersionLevel_ProjectCrvSurMapX_Filter;
constexpr int bestByFunction = HyxQelVersionLevel_HyxProjectCrvSurMapX_BestReconvergeWithMathFunction;
constexpr int simpleNewton = HyxQelVersionLevel_HyxProjectCrvSurMapX_SimpleNewton_V1;
constexpr int progress = HyxQelVersionLevel_ProjectionCrvSur_ReconvergeEquivalentPoint_KeepMappingProgress;

struct Refinement : WithFactory {
  // A lock that is left would let this pass.
  static void ExpectUnlocked(const HyxCurve& curve) {
    EXPECT_EQ(ErrorOf([&] { curve.Unlock(); }), "HyxGeoObIntError");
  }

  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
};

// The tables of these kinds are coarse or wrong between their ends.
TEST_F(Refinement, FindsTheExactPositionAtEachLevel) {
  std::vector<int> levels{0, GetNuvQelLevel(), generalSolverOnly};
  // Each change brings two levels into the list, the last one without it and the first one with
  // it. So both branches of a switch are run, and a new switch is covered by adding its constant
  // here.
  for (const int change :
       {HyxQelVersionLevel_SetOfPointsMapX_Reconverge_Precision, HyxQelVersionLevel_SetOfPointMapX_ReconvergeStepCheck,
        HyxQelVersionLevel_SetOfPointsMapX_Reconverge_KeepBestResult, HyxQelVersionLevel_HyxProjectCrvSurMapX_XScaleTol,
        HyxQelVersionLevel_HyxProjectCrvSurMapX_ToleranceRHA, HyxQelVersionLevel_HyxProjectCrvSurMapX_TestArret,
        HyxQelVersionLevel_MapXReconv_TPrev, HyxQelVersionLevel_Sweep_XScaleEra60, bestReconverge, filter,
        bestByFunction, simpleNewton, HyxQelVersionLevel_QelEra63, HyxQelVersionLevel_QelEra64 + 1, progress})
    levels.insert(levels.end(), {change - 1, change});

  for (const MappingKind& kind : MappingKinds()) {
    // This relies on the order of the type numbers: the kinds that come before SetOfPoints are
    // left out, and those from it onwards are tested.
    if (kind.type < HyxMapX::SetOfPoints) continue;
    // One mapping passes through all the levels in turn, so whatever a search leaves behind in it
    // must not disturb the search at the next level.
    const std::unique_ptr<HyxMapX> mapping(kind.make(creator));
    const HyxCurve* const refCurve = mapping->GetRefCurve();
    const HyxCurve* const curve = mapping->GetCurve();
    for (const int level : levels) {
      SCOPED_TRACE(testing::Message() << kind.name << " at level " << level);
      const AtLevel atLevel(level);
      const HyxKept<HyxSoftwareConfiguration> configuration(GetQelSoftwareConfiguration(level));
      // A projection goes by a configuration that it is handed, so it has to get the one of this
      // level before anything is asked of it. A kind that passes neither cast has only atLevel to
      // go by.
      if (auto* const projection = dynamic_cast<HyxProjectCrvSurMapX*>(mapping.get()))
        projection->SetConfig(configuration.get());
      if (auto* const projection = dynamic_cast<HyxProjectInDirectionCrvSurMapX*>(mapping.get()))
        projection->SetConfig(configuration.get());

      constexpr int steps = 16;
      // Both ends are included, which makes 17 positions for 16 steps. The ends matter because a
      // search there can step off the curve.
      for (int i = 0; i <= steps; ++i) {
        const double onRefCurve = kind.onRefCurve.At(double(i) / steps);
        const double onCurve = kind.toCurve(onRefCurve);
        EXPECT_NEAR(Equivalent(*mapping, refCurve, onRefCurve), onCurve, precision);
        // The way back starts from the exact value and not from the position just found. Otherwise
        // two errors that cancel each other would go unnoticed.
        EXPECT_NEAR(Equivalent(*mapping, curve, onCurve), onRefCurve, precision);
      }
    }
    // Asked once after all levels, since a lock that any of the searches had left would still be
    // there.
    ExpectUnlocked(*refCurve);
    ExpectUnlocked(*curve);
  }
}

// Newton's method alone is not enough here: no point is as near as the recorded gap says, or a step leaves the curve.
TEST_F(Refinement, FindsThePositionWhereNewtonFails) {
  // With degree 1 and without weights, the place on the segment runs evenly with the parameter. So
  // equal ratios of the two ranges face each other, and the expected position needs no calculation
  // of its own.
  const auto createSegment = [&](const HyxMathPoint& start, const HyxMathPoint& end) {
    HyxMathSetOfPoints ends(2);
    ends.SetPoint(0, start);
    ends.SetPoint(1, end);
    return creator.CreateNurbsCurve(HyxKnotVector(1), 0, ends, nullptr, HyxParameterizationKept);
  };
  const struct {
    const char* name;
    const HyxCurve *refCurve, *curve;
    // When set, the curve runs against the reference curve, and the ratio r on one faces 1 - r on
    // the other.
    bool isReversed;
  } cases[] = {
      {"circles, one within the other", creator.CreateCircle(5), creator.CreateCircle(5.01), false},
      {"long segments that run against each other", createSegment({100, 3, 0}, {9900, 800, 0}),
       createSegment({9900, 800, 0.01}, {100, 3, 0.01}), true},
      {"hyperbolas as far as the model goes", creator.CreateHyperbola(3, 4, HyxMathOIJ),
       creator.CreateHyperbola(3, 4, HyxMathOIJ), false},
  };
  for (const auto& [name, refCurve, curve, isReversed] : cases) {
    HyxParamRange<double> onRefCurve, onCurve;
    // The ranges are read from the curves because they differ from case to case, and the
    // hyperbolas are as long as the factory makes them.
    refCurve->GetLimits().GetExtremities(onRefCurve.low, onRefCurve.high);
    curve->GetLimits().GetExtremities(onCurve.low, onCurve.high);
    const auto toCurve = [&](double ratio) { return onCurve.At(isReversed ? 1 - ratio : ratio); };
    Params refParams, params;
    // The ends are right, and the couples between them are off by 0.075 of the range in turn to
    // either side: 0.25 leads to 0.325 and 0.5 to 0.425. The column still runs in one direction,
    // so the table is in order, only inexact. On a circle the error is 27 degrees.
    for (const auto& [exact, wrong] : {std::pair(0.0, 0.0), {0.25, 0.325}, {0.5, 0.425}, {0.75, 0.825}, {1, 1}}) {
      refParams.push_back(onRefCurve.At(exact));
      params.push_back(toCurve(wrong));
    }
    // The recorded gap of 1e-3 is a tenth of the real distance for the circles and the segments,
    // which lie 0.01 apart. A search that waits for a point within the recorded gap would not end
    // there.
    const HyxSetOfPointsMapX mapping(refCurve, refCurve->GetLimits(), curve, curve->GetLimits(), /*maxGap*/ 1e-3,
                                     static_cast<int>(params.size()), refParams.data(), params.data(), /*copy*/ 1);
    for (const int level : {0, HyxQelVersionLevel_SetOfPointMapX_ReconvergeStepCheck, GetNuvQelLevel()}) {
      const AtLevel atLevel(level);
      constexpr int steps = 50;
      for (int i = 0; i <= steps; ++i) {
        // The ratios go in steps of 0.02, so they meet the wrong couples at 0.5 as well as the
        // places between couples.
        const double ratio = double(i) / steps;
        EXPECT_NEAR(Equivalent(mapping, refCurve, onRefCurve.At(ratio)), toCurve(ratio), precision) << name << level;
        EXPECT_NEAR(Equivalent(mapping, curve, toCurve(ratio)), onRefCurve.At(ratio), precision) << name << level;
      }
    }
  }
}

// Two curves that turn back within a hair, 0.01 mm apart, and run at different speeds. On the way back they face each
// other a second time.
TEST_F(Refinement, StaysOnItsSideOfATightTip) {
  // Each weight is 0.18 times the one before. On a curve of one arc, such a row of weights leaves
  // the shape alone and changes only the speed: the middle of the second curve, 5 of 10, matches
  // 0.18 / 1.18 = 0.153 of the first, about 7.6 of 50.
  constexpr double weightRatio = 0.18, apart = 0.01;
  const std::vector<HyxMathPoint> points{{0, 0, 0},          {5.132, 0.788, 0}, {10.264, 0, 0}, {14.646, 0.0146, 0},
                                         {10.264, 0.029, 0}, {5.132, 0.541, 0}, {0, 2.909, 0}};
  // Each control point lies between 0.007 and 0.0124 from its partner. Points at matching
  // parameters are mixed from these pairs with the same shares, so they are no further apart than
  // the widest pair.
  const std::vector<HyxMathPoint> beside{{0.005, -0.004, 0.003},  {5.141, 0.783, 0.003}, {10.27, -0.007, 0.003},
                                         {14.655, 0.0072, 0.004}, {10.27, 0.026, 0.002}, {5.139, 0.536, 0.003},
                                         {0.008, 2.903, 0.002}};
  const int count = static_cast<int>(points.size());
  std::vector<double> weights{1};
  while (weights.size() < points.size()) weights.push_back(weightRatio * weights.back());
  // The degree is one less than the number of points, which makes the whole curve a single arc.
  // Null weights give the polynomial form.
  const auto createCurve = [&](double length, const std::vector<HyxMathPoint>& net, const double* netWeights) {
    return creator.CreateNurbsCurve(HyxKnotVector(count - 1, 0, 1, 0, length), netWeights != nullptr,
                                    HyxMathSetOfPoints(count, net.data()), netWeights, HyxParameterizationKept);
  };
  HyxCurve* const first = createCurve(50, points, nullptr);
  HyxCurve* const second = createCurve(10, beside, weights.data());
  // No couples are given here. The mapping that is tested is the one that the merged curve gets
  // when it is created.
  const HyxEdgeCurve* const edge = creator.CreateMergedCurve(first, second);
  for (const auto& [from, to] : {std::pair(first, second), {second, first}}) {
    for (int i = 0; i <= 1000; ++i) {
      const HyxCrvParam position = from->CreateParam(from->GetEndLimit().GetParam() * i / 1000);
      HyxCrvParam found;
      edge->GetEquivalentParam(position, from, to, found);
      // There is no simple formula for the parameter, so the distance in space is checked. The
      // limit of 0.02 leaves room above the widest pair of control points, 0.0124.
      EXPECT_LT(from->EvalPoint(position).DistanceTo(to->EvalPoint(found)), 2 * apart) << i;
    }
  }
}

// A circle or a triangle, and a curve around it that runs unevenly. Wherever they face each other across it, or behind
// a corner, too, only the right place counts, however large a gap was recorded.
TEST_F(Refinement, FollowsAClosedEdgeOfWhichOnlyTheEndsAreKnown) {
  const HyxMathPoint corners[] = {HyxMathO, {400, 0, 0}, {200, 200 * std::sqrt(3), 0}, HyxMathO};
  // The sides are 400 long, and the knots are the lengths up to the corners. So the parameter is
  // the length along the triangle, as it is on the circle, and one formula serves both.
  constexpr double knots[] = {0, 400, 800, 1200};
  HyxCurve* const triangle =
      creator.CreateNurbsCurve(HyxKnotVector(0, 4, knots, 0), 0, {4, corners}, nullptr, HyxParameterizationKept);
  const struct {
    const char* name;
    const HyxCurve* curve;
    HyxSurface* wall;   // its u is the parameter of the curve
  } profiles[] = {
      {"circle", creator.CreateCircle(3), creator.CreateCylinder(HyxMathOIJK, 3, 0, Hyx2PI, -5, 5)},
      {"triangle", triangle, creator.CreateTabulatedCylinder(triangle, HyxMathK, -5, 5)},
  };
  const struct {
    const char* name;
    double inner[2];   // the control points between 0 and 1, as parts of the length
  } speeds[] = {
      {"starts from a standstill", {0, 0}},
      {"sets off slowly", {1e-5, 2e-5}},
      {"ends slowly", {0.99999, 0.99999}},
      {"slow in the middle", {0.9, 0.1}},
  };
  for (const auto& [profileName, profile, wall] : profiles) {
    const double length = profile->GetEndLimit().GetParam();
    const double ends[] = {0, length}, endsOnCurve[] = {0, 1};
    for (const auto& [name, inner] : speeds) {
      // The cubic with the control values 0, inner[0], inner[1] and 1, times the length. It gives
      // the exact place on the profile for t on the curve. For {0, 0} it is t cubed: t = 0.5 lies
      // at 0.125 * 1200 = 150 on the triangle.
      const auto along = [&](double t) {
        return length * (3 * t * (1 - t) * ((1 - t) * inner[0] + t * inner[1]) + t * t * t);
      };
      // Pairs of u and v on the wall. With v = 0 throughout, the curve lies on the profile itself,
      // and its four values of u are the control values of along(). Change one only together with
      // the other.
      const double around[] = {0, 0, inner[0] * length, 0, inner[1] * length, 0, length, 0};
      HyxKnotVector cubic(3);
      const HyxCurve* const curve = creator.CreatePNurbs(cubic, 0, around, nullptr, wall, HyxParameterizationKept);
      // The real gap is 0. With 10 recorded, the whole circle of radius 3 is within reach from
      // each of its points, so the gap can't rule out a wrong place.
      for (const double maxGap : {0.0, 10.0}) {
        for (const int level : {0, GetNuvQelLevel()}) {
          const AtLevel atLevel(level);
          const HyxKept<HyxSoftwareConfiguration> configuration(GetQelSoftwareConfiguration(level));
          // Two couples leave a straight line between the ends. For the curve that starts from a
          // standstill, it leads from t = 0.5 to 600 on the triangle, where 150 is right, and that
          // is on another side.
          const HyxSetOfPointsMapX table(profile, 0, length, curve, 0, 1, maxGap, 2, ends, endsOnCurve, /*copy*/ 1);
          const HyxProjectCrvSurMapX projection(profile, 0, length, curve, 0, 1, maxGap, 2, ends, endsOnCurve, 1,
                                                configuration.get());
          const HyxProjectInDirectionCrvSurMapX upwards(profile, 0, length, curve, 0, 1, &HyxMathK, maxGap, 2, ends,
                                                        endsOnCurve, 1, configuration.get());
          const HyxSetOfPointsMapX* const mappings[] = {&table, &projection, &upwards};
          for (const HyxSetOfPointsMapX* const mapping : mappings) {
            // The ends are left out. On a closed profile they are one place with two parameters.
            for (int i = 1; i < 100; ++i) {
              SCOPED_TRACE(testing::Message() << profileName << ", " << name << ", " << i << ", gap " << maxGap
                                              << ", level " << level << ", kind " << mapping->GetType());
              EXPECT_NEAR(Equivalent(*mapping, curve, i / 100.0), along(i / 100.0), 1e-3);
              // The result is turned into a length before it is compared. Near a standstill, a
              // wide span of t covers hardly any length: for {0, 0}, the first hundredth of t
              // makes up a millionth of it. So a place can be exact while its t is not.
              EXPECT_NEAR(along(Equivalent(*mapping, profile, length * i / 100)), length * i / 100, 1e-3);
            }
          }
        }
      }
    }
  }
}

// One rim stops a little short, and another starts late. Across the gap, its other end faces the end of the circle.
TEST_F(Refinement, CarriesTheEndOfAClosedEdgeToTheSameEnd) {
  // The rim lacks 0.0032 of a full turn, which is a gap of 0.016 at radius 5.
  constexpr double nearlyAround = 6.28;
  HyxCurve* const circle = creator.CreateCircle(5);
  // With start 0 the rim stops short, and the end of the circle coincides with the start of the
  // rim. With the other start the rim begins late, and the start of the circle coincides with its
  // end. In both cases the nearest point is the wrong end for one of the two questions.
  for (const double start : {0.0, Hyx2PI - nearlyAround}) {
    HyxCurve* const rim = creator.CreateCircle(5, {}, start, start + nearlyAround);
    const HyxEdgeCurve* const edge = creator.CreateMergedCurve(circle, rim);
    HyxCrvParam onRim;
    edge->GetEquivalentParam(circle->GetStartLimit(), circle, rim, onRim);
    EXPECT_NEAR(onRim.GetParam(), rim->GetStartLimit().GetParam(), precision);
    edge->GetEquivalentParam(circle->GetEndLimit(), circle, rim, onRim);
    EXPECT_NEAR(onRim.GetParam(), rim->GetEndLimit().GetParam(), precision);
  }
}

// A curve that goes on around a pipe beyond the edge, and comes by the same places once more.
TEST_F(Refinement, StaysOnTheKnownTurnAroundAPipe) {
  // The length of one turn at radius 3. The parameter of the circle is a length, too.
  constexpr double turn = 6 * HyxPI;
  const HyxCurve* const circle = creator.CreateCircle(3);
  HyxSurface* const wall = creator.CreateCylinder(HyxMathOIJK, 3, 0, Hyx2PI, -5, 5);
  // Pairs of u and v again, for two turns in all. At t = 0.5 the cubic gives 0.75 * (0.9 + 0.1) +
  // 0.125 * 2 = 1 turn, which is why the table ends at 0.5 on the curve.
  const double twiceAround[] = {0, 0, 1.8 * turn, 0, 0.2 * turn, 0, 2 * turn, 0};   // slow in the middle
  HyxKnotVector cubic(3);
  const HyxCurve* const curve = creator.CreatePNurbs(cubic, 0, twiceAround, nullptr, wall, HyxParameterizationKept);
  const double ends[] = {0, turn}, endsOnCurve[] = {0, 0.5};
  // The limits of the mapping stop at 0.5, although the curve goes on to 1. The second half passes
  // the same points of the circle again.
  const HyxSetOfPointsMapX mapping(circle, 0, turn, curve, 0, 0.5, /*maxGap*/ 0, 2, ends, endsOnCurve, /*copy*/ 1);
  for (int i = 1; i < 100; ++i) {
    const double onCircle = turn * i / 100;
    const double found = Equivalent(mapping, circle, onCircle);
    EXPECT_LT(circle->EvalPoint(circle->CreateParam(onCircle)).DistanceTo(curve->EvalPoint(curve->CreateParam(found))),
              1e-3)
        << i;
  }
}

TEST_F(Refinement, LeavesNoCurveLockedWhenAnEvaluationRaises) {
  // Raises at the n-th evaluation from now on.
  struct Failing : HyxProcLinearTransfoDef {
    using HyxProcLinearTransfoDef::HyxProcLinearTransfoDef;
    void Eval(const HyxCrvParam& at, const HyxCrvEvalCommand& command, HyxMathPoint* p, HyxMathVector* a,
              HyxMathVector* b, HyxMathVector* c) const override {
      // The count goes down here on each call, whether or not this line raises, and the next line
      // relies on that. Before a test sets the count it is 0 and falls below zero, so evaluations
      // while the curve and the mapping are built raise nothing.
      if (--left == 0 && raisesError) HyxFatalError::Stop("evaluation");
      if (left == 0) throw std::runtime_error("evaluation");
      HyxProcLinearTransfoDef::Eval(at, command, p, a, b, c);
    }
    // Mutable because Eval is const but has to count its calls.
    mutable int left = 0;
    bool raisesError = false;
  };
  HyxCurve* const circle = creator.CreateCircle(5);
  // The test keeps this pointer to set the count later, after the curve has been created from the
  // definition.
  auto* const definition = new Failing(circle, HyxMathTransformation());
  const HyxCurve* const failing = creator.CreateProcCurve(definition);
  const double onCircle[] = {0, 10, 20};
  // The curves coincide, so the middle couple is off by 2. For 9 the table gives 0.9 * 12 = 10.8,
  // far enough from 9 that the search has to evaluate several times and can fail at the first,
  // second or third evaluation.
  const double onFailing[] = {0, 12, 20};
  const HyxSetOfPointsMapX mapping(circle, 0, 20, failing, 0, 20, 1e-3, 3, onCircle, onFailing, /*copy*/ 1);
  for (const bool raisesError : {false, true}) {
    for (const int evaluation : {1, 2, 3}) {
      // Both kinds of exception are tried, the error of the library, thrown as a pointer, and a
      // standard one. A cleanup tied to one of them would leave a lock with the other.
      definition->raisesError = raisesError;
      definition->left = evaluation;
      try {
        Equivalent(mapping, circle, 9);
        // Reached only when the search ends before the evaluation that should fail, in which case
        // the lock checks below would prove nothing.
        ADD_FAILURE() << "no error at evaluation " << evaluation;
      } catch (HyxError* error) { HyxError::Flush(error); } catch (const std::runtime_error&) {
      }
      ExpectUnlocked(*circle);
      ExpectUnlocked(*failing);
    }
  }
}

// A line that passes close to the centre of the circle: its projection runs through half a turn within a short way. So
// between the two couples the table is wrong by more than a right angle, and Newton's method goes the wrong way.
TEST_F(Refinement, LooksForABetterProjectionWhereNewtonFails) {
  // The angle on the unit circle that faces a place on the line, seen from the centre. It is
  // 3.1406 at -10, still 3.1216 at -0.5, and 0.01 at 1.
  const auto toCircle = [](double onLine) { return std::atan2(0.01, onLine); };
  const HyxCurve* const line = creator.CreateLine(HyxMathPoint(0, 0.01, 0), HyxMathI);
  const double onLine[] = {-10, 1};
  const double onCircle[] = {toCircle(-10), toCircle(1)};
  // The limits on the circle follow the couples, 3.14 first and 0.01 last, since the angle falls
  // along the line. At -0.5 the table gives about 0.44, which is 2.68 away from the right angle of
  // 3.12.
  HyxProjectCrvSurMapX mapping(line, -10, 1, creator.CreateCircle(1), onCircle[0], onCircle[1], /*maxGap*/ 10, 2,
                               onLine, onCircle, /*copy*/ 1, nullptr);
  // Without a configuration, the search ends at the limit of 0.01. This result is held fast as
  // well, so that the old level keeps its behaviour.
  EXPECT_NEAR(Equivalent(mapping, line, -0.5), onCircle[1], precision);   // the oldest level
  for (const int level : {bestReconverge, bestByFunction, GetNuvQelLevel(), generalSolverOnly}) {
    const HyxKept<HyxSoftwareConfiguration> configuration(GetQelSoftwareConfiguration(level));
    mapping.SetConfig(configuration.get());
    EXPECT_NEAR(Equivalent(mapping, line, -0.5), toCircle(-0.5), precision) << level;
  }
}

// A point on a circle has two projections on another one. The table of the ends alone tells them apart, and goes on
// doing so when it is cut down to more than half a turn.
TEST_F(Refinement, StaysOnTheSameSideOfACircle) {
  // The circles share their axis and their directions, so equal parameters face each other and the
  // angle itself is the expected answer.
  const auto circleAt = [&](double z) { return creator.CreateCircle(1, {{0, 0, z}, HyxMathI, HyxMathJ}); };
  const HyxCurve* const circle = circleAt(0);
  const HyxCurve* const above = circleAt(0.5);
  const HyxCurve* const third = circleAt(0.25);
  const double ends[] = {0, Hyx2PI};
  // The part spans 4.2, more than half a turn. So its limits can't always tell the two projections
  // apart: opposite 5.5 lies 2.36, which is inside 1.3 to 5.5 as well.
  const HyxTrivialMapX part(above, 1.3, 5.5, third, 1);
  for (const int level : {GetNuvQelLevel(), generalSolverOnly}) {
    const HyxKept<HyxSoftwareConfiguration> configuration(GetQelSoftwareConfiguration(level));
    const HyxProjectCrvSurMapX whole(circle, 0, Hyx2PI, above, 0, Hyx2PI, 1, 2, ends, ends, 1, configuration.get());
    const std::unique_ptr<HyxMapX> composed(whole.CreateComposition(&part));
    for (const double angle : {1.3, 2.0, 3.0, 4.0, 5.5}) {
      EXPECT_NEAR(Equivalent(*composed, circle, angle), angle, precision) << level;
      EXPECT_NEAR(Equivalent(*composed, third, angle), angle, precision) << level;
    }
  }
}

// Here the table has a wrong couple, from which Newton's method goes to the end of the arc.
TEST_F(Refinement, ChecksABetterProjectionBeforeItCounts) {
  constexpr double found = 0.3, end = 1;   // in half turns
  HyxCurve* const helix = creator.CreateHelix({HyxMathO, HyxMathK}, {5, 0, 0}, 0, HyxPI, 8, 1, 0);
  HyxSurface* const plane = creator.CreatePlane(HyxMathOIJ);
  const HyxCurve* const inSpace = creator.CreateCircle(5);
  const HyxCurve* const onPlane = creator.CreatePCircle(5, plane->CreateParam(0, 0), 0, HyxPI, plane);
  HyxCurve* const besideOnPlane = creator.CreatePCircle(4, plane->CreateParam(0, 0), 0, HyxPI, plane);
  // Wraps a curve in an edge curve that has no other curve. Applied twice, it hides the curve on
  // the plane behind two layers, and its surface has to be found through both.
  const auto edgeOf = [&](HyxCurve* curve) {
    HyxListPtrHyxCurve curves;
    curves.Append(curve);
    return creator.CreateSimCurve(curves, /*tolerance*/ 0);
  };
  const struct {
    const char* name;
    const HyxCurve* curve;
    double radius;
    int level;
    // Where the search should end, in half turns: at found when the better projection counts, and
    // at end when it is turned down.
    double angle;
  } cases[] = {
      {"on the normal of the surface", onPlane, 5, filter, found},
      {"beside the normal", besideOnPlane, 4, filter, end},
      {"beside the normal, in older releases", besideOnPlane, 4, filter - 1, found},
      {"beside the normal, through nested edge curves", edgeOf(edgeOf(besideOnPlane)), 4, filter, end},
      {"against the order of the table", inSpace, 5, progress, end},
      {"against the order, in the first releases that saw it", inSpace, 5, HyxQelVersionLevel_QelEra63, end},
      {"against the order, in releases that didn't see it", inSpace, 5, progress - 1, found},
      {"by the general solver", besideOnPlane, 4, generalSolverOnly, found},
  };
  for (const auto& [name, curve, radius, level, angle] : cases) {
    const HyxKept<HyxSoftwareConfiguration> configuration(GetQelSoftwareConfiguration(level));
    const double halfTurn = radius * HyxPI;
    // The middle couple leads from a fifth of the helix to 0.9 of the half turn. At 0.3 of the
    // helix, the table therefore gives 0.9 + 0.1 / 8 = 0.9125, while the right place is 0.3. That
    // lies before the 0.9 of a couple already passed, so it goes against the order of the table.
    const double onHelix[] = {0, HyxPI, 5 * HyxPI};
    const double onCurve[] = {0, 0.9 * halfTurn, halfTurn};
    const HyxProjectCrvSurMapX mapping(helix, 0, 5 * HyxPI, curve, 0, halfTurn, /*maxGap*/ 10, 3, onHelix, onCurve,
                                       /*copy*/ 1, configuration.get());
    // The parameter on the circle is a length, so the angle is scaled by the radius of the case:
    // 0.3 is 4.71 at radius 5 and 3.77 at radius 4.
    EXPECT_NEAR(Equivalent(mapping, helix, found * 5 * HyxPI), angle * halfTurn, precision) << name;
  }
}

// Factories are compared by their dumps.
TEST_F(Refinement, DumpsNoAddressForAnEdgeCurve) {
  const HyxCurve* const line = creator.CreateLine(HyxMathO, HyxMathI);
  const HyxCurve* const above = creator.CreateLine(HyxMathPoint(0, 0, 1), HyxMathI);
  const double ends[] = {0, 10};
  const HyxKept<HyxSoftwareConfiguration> configuration(GetQelSoftwareConfiguration(filter));
  const HyxProjectCrvSurMapX projection(line, 0, 10, above, 0, 10, 1, 2, ends, ends, 1, configuration.get());
  const HyxProjectInDirectionCrvSurMapX inDirection(line, 0, 10, above, 0, 10, &HyxMathK, 1, 2, ends, ends, 1,
                                                    configuration.get());
  for (const HyxMapX* mapping : {static_cast<const HyxMapX*>(&projection), static_cast<const HyxMapX*>(&inDirection)}) {
    const HyxEdgeCurve* const edge = creator.CreateIntCurve(1, &mapping, 1);
    std::ostringstream text;
    HyxQelOutput output(&text);
    edge->GetMapping(above)->Dump(output);
    // The configuration has to appear by its level. An address would differ from run to run, and
    // equal factories would no longer have equal dumps.
    EXPECT_TRUE(text.str().ends_with("Level " + std::to_string(filter) + "\n")) << text.str();
  }
}

TEST_F(Refinement, AlongADirectionNeedsOne) {
  const HyxCurve* const line = creator.CreateLine(HyxMathO, HyxMathI);
  const HyxCurve* const above = creator.CreateLine(HyxMathPoint(0, 0, 1), HyxMathI);
  const double ends[] = {0, 10};
  HyxProjectInDirectionCrvSurMapX mapping(line, 0, 10, above, 0, 10, /*direction*/ nullptr, /*maxGap*/ 1, 2, ends, ends,
                                          /*copy*/ 1, nullptr);
  // Null is accepted by the constructor, and the error comes only with the first question.
  EXPECT_EQ(ErrorOf([&] { Equivalent(mapping, line, 3); }), "HyxFatalError");
  // On a mapping that has no direction yet, null is allowed and makes it usable. On the copy
  // below, which has one, the same call raises.
  mapping.SetDir(nullptr);
  EXPECT_EQ(Equivalent(mapping, line, 3), 3);

  HyxProjectInDirectionCrvSurMapX copy = mapping;
  const double oblique[] = {1, 0, 1};
  copy.SetDir(oblique);
  // The other line is 1 higher, so going up along (1, 0, 1) moves the place by 1 as well, from 3
  // to 4.
  EXPECT_NEAR(Equivalent(copy, line, 3), 4, precision);
  // The copy has a direction of its own: setting it leaves the original as it was.
  EXPECT_EQ(Equivalent(mapping, line, 3), 3);
  EXPECT_EQ(ErrorOf([&] { copy.SetDir(nullptr); }), "HyxFatalError");

  std::ostringstream text;
  HyxQelOutput output(&text);
  copy.Dump(output);
  // The dump follows the refused call, so it also shows that the direction survived it. The
  // configuration is null and is written as 0.
  EXPECT_NE(text.str().find(" MpXProjDir :  Direction 1 0 1\n MpXProjDir :  Config    0\n"), std::string::npos);
}

}
