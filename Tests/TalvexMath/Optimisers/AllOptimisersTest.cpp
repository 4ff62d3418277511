/*
 * Puts different ways of thinning or smoothing NURBS forms through the same checks. AllWays wraps
 * each one as a pair of functions, for curves and for surfaces, that leave the original alone and
 * answer a status, a new form, a deformation and its ratio to the tolerance. The tests loop over
 * these ways and measure the real distance to the original, the number of control points left, the
 * gaps in a closed dome and the knots that remain. Two flags in each entry tell which of these
 * demands apply to it.
 */
#include "Optimised.h"
#include "TalvexMath/FreeForms/FreeBipars.h"

namespace {

constexpr int maxDegree = 6;   // of the global optimiser

// A way to make forms lighter or smoother.
struct Way {
  const char* name;
  // Tests use this flag to decide whether they may demand a small number of control points, so
  // setting it for a new way makes those limits apply to it.
  bool removes;   // all knots that the tolerance allows
  bool smooths;   // up to an objective continuity
  std::function<Result<Curves>(const Curves&, double tolerance)> ofCurves;
  std::function<Result<Surface>(const Surface&, double tolerance)> ofSurfaces;
};

// The operations of the forms themselves, under one name. They answer the share of the tolerance that was used.
double OptimiseContinuities(Curves& curves, double tolerance, int continuity, int mode) {
  return curves.OptimiseContinuities(tolerance, continuity, 0, nullptr, mode);
}
double OptimiseContinuities(Surface& surface, double tolerance, int continuity, int mode) {
  return surface.OptimiseContinuities(tolerance, continuity, 0, nullptr, 0, nullptr, mode);
}
// This operation answers a distance where OptimiseContinuities answers a ratio, hence the
// division. With a tolerance of 0.1, a distance of 0.05 becomes 0.5, and onItself multiplies it
// back to 0.05 for the deformation.
double OptimiseDegree(Curves& curves, double tolerance) { return curves.OptimiseDegree(tolerance, 1) / tolerance; }
double OptimiseDegree(Surface& surface, double tolerance) {
  return surface.OptimiseDegree(tolerance, 1, 1) / tolerance;
}

std::vector<Way> AllWays() {
  const auto general = [](auto& form, double tolerance) { return CreateGeneral(form, tolerance); };
  const auto global = [](auto& form, double tolerance) { return CreateGlobal(form, tolerance, maxDegree); };
  // The returned functions outlive this call inside the vector, so they hold create and objective
  // by value. The reference capture further in only serves the call that is running.
  const auto runOf = [](auto create, int objective) {
    return [=](const auto& original, double tolerance) {
      return OptimisedBy([&](auto& form) { return create(form, tolerance); }, original,
                         [=](Optimiser& optimiser) { optimiser.SetObjectiveContinuity(objective); });
    };
  };
  // For operations that change a form in place. They work on a copy of the same type, so the
  // original stays fit for comparison. They give no status, so 0 is filled in, and a bad result
  // has to show in the distance or the count of points.
  const auto onItself = [](auto optimise) {
    return [=]<class Form>(const Form& original, double tolerance) {
      const Capture quiet(HyxQelOutput::GetOut());
      auto form = std::make_unique<Form>(original);
      const double ratio = optimise(*form, tolerance);
      return Result<Form>{0, std::move(form), ratio * tolerance, ratio};
    };
  };
  const auto ownWay = [&](int continuity, int mode) {
    return onItself(
        [=](auto& form, double tolerance) { return OptimiseContinuities(form, tolerance, continuity, mode); });
  };
  std::vector<Way> ways;
  const auto add = [&](const char* name, bool removes, bool smooths, auto run) {
    // One generic function fills both fields, and each field instantiates it for its own type of
    // form. A new way must therefore compile for Curves as well as for Surface.
    ways.push_back({name, removes, smooths, run, run});
  };
  add("general", true, false, runOf(general, -1));
  add("general, C1", false, true, runOf(general, 1));
  add("general, C2", false, true, runOf(general, 2));
  add("global, C1", true, true, runOf(global, 1));
  add("global, C2", true, true, runOf(global, 2));
  add("own way", true, false, ownWay(0, 0));
  add("own way, C2", false, true, ownWay(2, 0));
  add("own way, by optimisers", true, true, ownWay(0, 2));
  add("own way, by optimisers, C2", false, true, ownWay(2, 2));
  add("lower degree", false, false,
      onItself([](auto& form, double tolerance) { return OptimiseDegree(form, tolerance); }));
  return ways;
}

// One more knot in every second arc.
std::vector<double> MoreKnots(const HyxKnotVector& knots) {
  std::vector<double> more;
  // The ratio of 0.4 puts the new knot strictly inside its arc, so it never raises the
  // multiplicity of an existing one. Knots 0, 1, 2, 3 have three arcs, and arcs 0 and 2 give 0.4
  // and 2.4.
  for (int arc = 0; arc < knots.GetNumberOfArcs(); arc += 2)
    more.push_back(std::lerp(knots.Knots()[arc], knots.Knots()[arc + 1], 0.4));
  return more;
}

std::vector<int> Once(const std::vector<double>& knots) { return std::vector<int>(knots.size(), 1); }

// Half a sphere. U runs around it and is closed, and V runs up to the pole.
Surface Dome(int level) {
  // The step fits both directions: 80 steps of pi / 40 make the full turn of 2 pi, and 20 steps
  // make the quarter turn of pi / 2 up to the pole.
  constexpr double radius = 10, step = std::numbers::pi / 40;
  const HyxKnotVector around(3, /*isPeriodic=*/0, 80, 0.0, step), up(3, /*isPeriodic=*/0, 20, 0.0, step);
  std::vector<HyxMathPoint> points;
  for (int i = 1; i <= around.GetNumberOfControlPoints(); ++i) {
    for (int j = 1; j <= up.GetNumberOfControlPoints(); ++j) {
      // Ranks of control points start at 1. The first and last rank around get the longitudes 0
      // and 2 pi, and the top rank gets the latitude pi / 2, so seam and pole close except for
      // rounding in the sines and cosines.
      const double longitude = around.ParameterAssociatedToVertexRank(i);
      const double latitude = up.ParameterAssociatedToVertexRank(j);
      points.emplace_back(radius * std::cos(latitude) * std::cos(longitude),
                          radius * std::cos(latitude) * std::sin(longitude), radius * std::sin(latitude));
    }
  }
  return FreeBiparOf(BiparOf(around, up, points, {}, level));
}

// How far a dome gapes along its seam, and around its pole.
double GapIn(const Surface& dome) {
  // Comparing control points is enough, because both sides of the seam share the knots along V and
  // the dome has no weights. At the pole the whole top row has to meet in its first point.
  const int last = dome.GetNumberOfCPsU(), top = dome.GetNumberOfCPsV();
  double gap = 0;
  for (int j = 1; j <= top; ++j)
    gap = std::max(gap, dome.GetOneControlPoint(1, j)->DistanceTo(*dome.GetOneControlPoint(last, j)));
  for (int i = 1; i <= last; ++i)
    gap = std::max(gap, dome.GetOneControlPoint(1, top)->DistanceTo(*dome.GetOneControlPoint(i, top)));
  return gap;
}

}

TEST(AllOptimisers, TellHowFarRandomFormsHaveMoved) {
  constexpr double tolerance = 0.1;
  const auto check = [&](const auto& original, const auto& optimised) {
    ASSERT_EQ(optimised.status, 0);
    EXPECT_LE(optimised.deformation, tolerance);
    // Without weights, the measured distance must keep to what the optimiser itself reports, which
    // is stricter than the tolerance: a reported 0.03 allows 0.03 and not 0.1. Rational forms are
    // only held to the tolerance, with a fifth added.
    const double bound = original.IsRational() ? 1.2 * tolerance : optimised.deformation + 1e-12;
    EXPECT_LE(DistanceBetween(original, *optimised.form), bound);
  };
  for (const Way& way : AllWays()) {
    SCOPED_TRACE(way.name);
    ForEachRandomForm([&](const HyxMathNurbsMultiForm& form, std::mt19937&) {
      const Curves original(form);
      check(original, way.ofCurves(original, tolerance));
    });
    ForEachRandomBipar([&](const HyxMathNurbsBipar& bipar) {
      const Surface original = FreeBiparOf(bipar);
      check(original, way.ofSurfaces(original, tolerance));
    });
  }
}

TEST(AllOptimisers, ThinRealCurvesAsMuchAsTheToleranceAllows) {
  for (const auto& configuration : {Old(), Newest()}) {
    // The old rules leave more where the points are noisy.
    const int mostWithNoise = configuration->IsOpen() ? 100 : 410;
    // The curves get a plain pointer to the configuration, so the cases are built anew inside the
    // loop that keeps it alive.
    const struct {
      const char* name;
      Curves curve;
      double tolerance;
      int mostPoints;
    } cases[] = {{"measured", MeasuredCurve(1000, configuration.get()), 1e-3, 60},
                 {"measured, fine", MeasuredCurve(1000, configuration.get()), 1e-4, 100},
                 {"noisy", MeasuredCurve(1000, configuration.get(), 3e-4), 1e-3, mostWithNoise},
                 {"foreign", ForeignCurve(configuration.get()), 1e-3, 24},
                 {"foreign, fine", ForeignCurve(configuration.get()), 1e-4, 30}};
    for (const auto& [name, curve, tolerance, mostPoints] : cases) {
      for (const Way& way : AllWays()) {
        SCOPED_TRACE(testing::Message() << name << ", " << way.name << ", level " << configuration->GetLevel());
        const Result<Curves> thinned = way.ofCurves(curve, tolerance);
        ASSERT_EQ(thinned.status, 0);
        // Ways that only smooth, or only lower the degree, promise no count, but they still have
        // to pass the distance checks below.
        if (way.removes) { EXPECT_LE(thinned.form->GetNumberOfCPs(), mostPoints); }
        EXPECT_LE(thinned.deformation, tolerance);
        EXPECT_DOUBLE_EQ(thinned.ratio, thinned.deformation / tolerance);
        EXPECT_LE(DistanceBetweenLong(curve, *thinned.form), thinned.deformation + 1e-11);
      }
    }
  }
}

TEST(AllOptimisers, ThinARationalSurface) {
  for (const auto& [tolerance, mostPoints] : {std::pair(1e-3, 24), {1e-4, 30}}) {
    for (const auto& configuration : {Old(), Newest()}) {
      const Surface surface = ForeignSurface(configuration.get());
      for (const Way& way : AllWays()) {
        SCOPED_TRACE(testing::Message() << way.name << ", level " << configuration->GetLevel());
        const Result<Surface> thinned = way.ofSurfaces(surface, tolerance);
        ASSERT_EQ(thinned.status, 0);
        // This holds for all ways, including the one that lowers degrees: the direction with three
        // control points has nothing to spare.
        EXPECT_EQ(thinned.form->GetNumberOfCPsU(), 3);
        if (way.removes) { EXPECT_LE(thinned.form->GetNumberOfCPsV(), mostPoints); }
        EXPECT_LE(DistanceBetween(surface, *thinned.form), 1.2 * tolerance);
      }
    }
  }
}

TEST(AllOptimisers, KeepADomeClosed) {
  const Surface dome = Dome(GetNuvQelLevel());
  for (const Way& way : AllWays()) {
    const Result<Surface> thinned = way.ofSurfaces(dome, 0.01);
    // The tolerance alone would not ensure this. Both sides of the seam could move by up to 0.01
    // in different directions and still pass a distance check, so the gap has its own, much
    // smaller limit.
    EXPECT_LT(GapIn(*thinned.form), 1e-9) << way.name;
    if (way.removes) { EXPECT_LT(thinned.form->GetNumberOfCPsU(), dome.GetNumberOfCPsU()) << way.name; }
  }
}

// Old models keep their results, with their gaps.
TEST(AllOptimisers, OpenADomeAsMuchAsBeforeUnderOlderRules) {
  // Each constant is the first level with a new rule, and one less is the last level before it.
  // The dome stays closed before the first rule, opens by about 0.005 with it, by about 0.0015
  // with the second, and closes again with the third. The gaps are recorded results, so a change
  // in them means that models at those levels would change.
  constexpr int reducing = HyxQelVersionLevel_OptimiseContinuity_ReduceNotChange;
  constexpr int findingPlaces = HyxQelVersionLevel_OptimiseContinuity_FindFarPlaces;
  constexpr int closing = HyxQelVersionLevel_OptimiseContinuity_KeepBorders;
  for (const auto& [level, gap] : {std::pair(reducing - 1, 0.0),
                                   {reducing, 0.0049556938},
                                   {findingPlaces, 0.0014581769},
                                   {closing - 1, 0.0014581769},
                                   {closing, 0.0}})
    EXPECT_NEAR(GapIn(*Optimised(Dome(level), 0.01).form), gap, 1e-9) << level;
}

TEST(AllOptimisers, TakeOutTheKnotsThatWereInsertedAndNoOthers) {
  constexpr double tolerance = 1e-7;
  for (const Way& way : AllWays()) {
    // Ways that smooth may also take out knots of the original, so equal multiplicities can only
    // be asked of those that just remove.
    if (!way.removes || way.smooths) continue;
    SCOPED_TRACE(way.name);
    ForEachRandomForm([&](const HyxMathNurbsMultiForm& form, std::mt19937&) {
      const Curves original(form);
      const HyxKnotVector& knots = *original.GetKnotVector();
      if (knots.GetDegree() > 6) return;
      Curves refined(original);
      const std::vector<double> more = MoreKnots(knots);
      refined.MultipleKnotInsertion(more.data(), Once(more).data(), static_cast<int>(more.size()), 1e-9);
      const Result<Curves> thinned = way.ofCurves(refined, tolerance);
      ASSERT_EQ(thinned.status, 0);
      // For example, a cubic with multiplicities 4, 1, 4 is refined to 4, 1, 1, 4, as only the
      // first of its two arcs gets a knot, and has to come back as 4, 1, 4.
      EXPECT_EQ(MultiplicitiesOf(*thinned.form->GetKnotVector()), MultiplicitiesOf(knots));
    });
    ForEachRandomBipar([&](const HyxMathNurbsBipar& bipar) {
      const Surface original = FreeBiparOf(bipar);
      Surface refined(original);
      for (const int direction : {AlongU, AlongV}) {
        // The knots come from the original and not from the refined surface, so the insertion
        // along U has no influence on what is inserted along V.
        const std::vector<double> more = MoreKnots(KnotsAlong(original, direction));
        refined.MultipleKnotInsertion(more.data(), Once(more).data(), static_cast<int>(more.size()), direction,
                                      nullptr);
      }
      const Result<Surface> thinned = way.ofSurfaces(refined, tolerance);
      ASSERT_EQ(thinned.status, 0);
      for (const int direction : {AlongU, AlongV}) {
        EXPECT_EQ(MultiplicitiesOf(KnotsAlong(*thinned.form, direction)),
                  MultiplicitiesOf(KnotsAlong(original, direction)));
      }
    });
  }
}
