#include "Optimised.h"
#include "TalvexMath/FreeForms/FreeBipars.h"

namespace {

constexpr double tolerance = 0.1;

// All ways to make a form lighter. Each answers how far it says that the form has moved.
struct Way {
  const char* name;
  std::function<Result<Curves>(const Curves&)> ofCurves;
  std::function<Result<Surface>(const Surface&)> ofSurfaces;
  double reach;   // how far a form may move
};

template <class Create> Way WayOf(const char* name, Create create, auto setOptions, double reach = tolerance) {
  const auto run = [=](const auto& form) { return OptimisedBy(create, form, setOptions); };
  return {name, run, run, reach};
}

std::vector<Way> AllWays() {
  const auto general = [](auto& form) { return CreateGeneral(form, tolerance); };
  const auto global = [](auto& form) { return CreateGlobal(form, tolerance, 6); };
  const auto forced = [](auto& form) { return CreateGeneral(form, Forced); };
  const auto aimAt = [](int order) { return [=](Optimiser& optimiser) { optimiser.SetObjectiveContinuity(order); }; };
  return {WayOf("general", general, withoutOptions), WayOf("general, C1", general, aimAt(1)),
          WayOf("general, C2", general, aimAt(2)),   WayOf("global, C1", global, aimAt(1)),
          WayOf("global, C2", global, aimAt(2)),     WayOf("forced", forced, withoutOptions, HUGE_VAL)};
}

bool IsClosed(const Curves& curves) { return curves.GetKnotVector()->IsPeriodic() != 0; }
bool IsClosed(const Surface& surface) {
  return surface.GetKnotVectorU()->IsPeriodic() != 0 || surface.GetKnotVectorV()->IsPeriodic() != 0;
}

}

TEST(AllOptimisers, TellHowFarRandomFormsHaveMoved) {
  const auto check = [](const auto& original, const auto& optimised, double reach) {
    // Some closed forms can't do without the knots that the forced optimiser takes from them.
    if (optimised.status == 1 && reach == HUGE_VAL && IsClosed(original)) return;
    ASSERT_EQ(optimised.status, 0);
    EXPECT_LE(optimised.deformation, reach);
    const double distance = DistanceBetween(original, *optimised.form);
    if (!original.IsRational()) EXPECT_LE(distance, optimised.deformation + 1e-12);
    else EXPECT_LE(distance, 1.2 * reach);
  };
  for (const Way& way : AllWays()) {
    SCOPED_TRACE(way.name);
    ForEachRandomForm([&](const HyxMathNurbsMultiForm& form, std::mt19937&) {
      const Curves original(form);
      check(original, way.ofCurves(original), way.reach);
    });
    ForEachRandomBipar([&](const HyxMathNurbsBipar& bipar) {
      const Surface original = FreeBiparOf(bipar);
      check(original, way.ofSurfaces(original), way.reach);
    });
  }
}
