// The log of extrapolated geometry.
#include "HyxListOfHyxIQelUnknowns.h"
#include "HyxQelExtrapolated.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Nurbs.h"

namespace {

// What a log answers, with the limits as global parameters.
struct CompactLog {
  // The lists count from 1, the arrays of limits from 0, so curveInitial[i] belongs to curves[i +
  // 1]. The arrays become the caller's and are freed here once their high ends are copied.
  explicit CompactLog(HyxQelExtrapolated& log) {
    HyxCrvLimits *curveInitial, *curveFinal;
    HyxSurLimits *surfaceInitial, *surfaceFinal;
    log.GetCompactLog(curves, curveInitial, curveFinal, surfaces, surfaceInitial, surfaceFinal);
    log.GetCompactLog(geometries);
    for (int i = 0; i < curves.Size(); ++i)
      ofCurves.push_back({curveInitial[i].GetHighParam(), curveFinal[i].GetHighParam()});
    for (int i = 0; i < surfaces.Size(); ++i)
      ofSurfaces.push_back({surfaceInitial[i].GetEndParam().GetParamU(), surfaceFinal[i].GetEndParam().GetParamU()});
    // An empty list comes with a null array, which delete[] accepts. One array of each pair is
    // checked.
    EXPECT_EQ(!curveInitial, curves.Size() == 0);
    EXPECT_EQ(!surfaceFinal, surfaces.Size() == 0);
    delete[] curveInitial;
    delete[] curveFinal;
    delete[] surfaceInitial;
    delete[] surfaceFinal;
  }

  using Growth = std::vector<std::pair<double, double>>;   // the high end, in u, before and after
  HyxListPtrHyxCurve curves;
  HyxListPtrHyxSurface surfaces;
  HyxListPtrHyxIQelUnknown geometries;
  Growth ofCurves, ofSurfaces;
};

struct ExtrapolationLog : WithFactory {
  void Extend(HyxNurbsSurface* surface, double by) {
    // A copy, because the event needs the limits from before Extrapol and SetLimits change them.
    const HyxSurLimits before = surface->GetLimits();
    Nurbs::Direction u = Hills.u;
    // The new last knot is counted from the surface's present end, not from that of Hills, so
    // repeated calls add up.
    u.knots.back() = before.GetEndParam().GetParamU() + by;
    surface->Extrapol(u.Knots(), Hills.v.Knots(), false, Hills.Grid(), nullptr);
    surface->SetLimits(surface->GetMaxLimits());
    // The event names only the factory; the log, built on the same factory, gets its entry that
    // way.
    HyxQelEventExtrapolation::Extrapolation(factory, surface, before, surface->GetLimits());
  }
  void Extend(HyxLine* line, double by) {
    const HyxCrvLimits before = line->GetLimits();
    line->SetLimits({before.GetStartParam(), line->CreateParam(before.GetHighParam() + by), HyxVerificationOn});
    HyxQelEventExtrapolation::Extrapolation(factory, line, before, line->GetLimits());
  }
  HyxLine* Line(double length) { return factory->CreateLine(HyxMathO, HyxMathPoint(length, 0, 0)); }

  HyxNurbsSurface* const surface = Hills.MakeSurface(*HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory));
  HyxQelExtrapolated log{factory};
};

TEST_F(ExtrapolationLog, HasOneEntryForEachGeometryFromItsFirstLimitsToItsLast) {
  EXPECT_EQ(CompactLog(log).geometries.Size(), 0);
  const double end = surface->GetEndLimit().GetParamU();
  HyxLine* const line = Line(5);
  // Steps of 1, 2 and 4 add up to 7, so the line grows from 5 to 12. Taking turns shows that the
  // steps merge although other geometry comes between.
  for (const double by : {1, 2, 4}) {
    Extend(surface, by);
    Extend(line, by);
  }
  const CompactLog compact(log);
  EXPECT_EQ(compact.ofSurfaces, (CompactLog::Growth{{end, end + 7}}));
  EXPECT_EQ(compact.ofCurves, (CompactLog::Growth{{5, 12}}));
  EXPECT_EQ(compact.surfaces[1], surface);
  EXPECT_EQ(compact.geometries.Size(), 2);
}

TEST_F(ExtrapolationLog, KeepsTheOrderOfFirstExtrapolationWhenGeometryIsRemoved) {
  std::vector<HyxLine*> lines;
  for (const double length : {1, 2, 3, 4, 5, 6}) lines.push_back(Line(length));
  for (const int i : {5, 0, 4, 1, 3, 2, 0, 5}) Extend(lines[i], 1);
  factory->Remove(lines[5]);
  factory->Remove(lines[4]);
  EXPECT_EQ(CompactLog(log).ofCurves, (CompactLog::Growth{{1, 3}, {2, 3}, {4, 5}, {3, 4}}));

  // The log object is still there after its container is closed and has to answer as empty.
  HyxCloseQelContainer(factory);
  EXPECT_EQ(CompactLog(log).geometries.Size(), 0);
}

TEST_F(ExtrapolationLog, RefusesGeometryThatIsInNoFactoryAndLimitsWithoutReference) {
  // Keeping the line lets its pointer be passed on after Remove.
  const HyxKept<HyxLine> removed = HyxKeep(Line(1));
  const HyxCrvLimits limits = removed->GetLimits();
  factory->Remove(removed.get());
  HyxSurLimits loose = surface->GetLimits();
  loose.SetReference(nullptr);
  // Each call has one flaw only: first the geometry with good limits, then good geometry with
  // loose final limits. Neither may leave an entry behind.
  EXPECT_EQ(ErrorOf([&] { log.Extrapolation(removed.get(), limits, limits); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { log.Extrapolation(surface, surface->GetLimits(), loose); }), "HyxFatalError");
  EXPECT_EQ(CompactLog(log).geometries.Size(), 0);
}

}
