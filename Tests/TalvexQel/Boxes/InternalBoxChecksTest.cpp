/*
 * Runs the two checks of internal boxes on a curve and a surface that have a gap on purpose, and
 * then on the kinds from the tables, which must have none. The broken ones build their boxes with
 * Cube, whose place along x comes from StartOf. The checks return zero for a gap and write the
 * boxes on both sides of it to the output, where Capture picks the text up for comparison.
 */
#include "HyxCurveImpl.h"
#include "HyxInternalBoxChecks.h"
#include "HyxSurfaceImpl.h"
#include "Talvex/Capture.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Kinds.h"

namespace {

// Three cubes of size 1, and a gap before the last one.
HyxMathBox Cube(double x, double y) { return {x, x + 1, y, y + 1, 0, 1}; }
// Arcs 3, 4 and 5 start at 0, 1 and 2.5. So 3 ends where 4 begins, at 1, while 4 ends at 2 and
// leaves 0.5 free before 5.
double StartOf(int place) { return place == 5 ? 2.5 : place - 3; }

// Has the arcs 3, 4 and 5.
struct BrokenWire : HyxCurveImpl {
  HyxDeclareClass(BrokenWire, HyxCurveImpl)
  const HyxTolerance& GetToleranceObject() const override { return HyxGetDefaultTolerance(); }
  unsigned GetPersistentTag() const override { return 17; }
  HyxCrvLimits GetMaxLimits() const override {
    return {HyxParamData{0, 3}, HyxParamData{1, 5}, &HyxGetDefaultCrvParamReference(), HyxVerificationOff};
  }
  HyxMathBox GetInternalMaxBoundingBox(int arc) const override { return Cube(StartOf(arc), 0); }
};

// Has the patches 3, 4 and 5 in u, and 1 and 2 in v.
struct BrokenSheet : HyxSurfaceImpl {
  HyxDeclareClass(BrokenSheet, HyxSurfaceImpl)
  const HyxTolerance& GetToleranceObject() const override { return HyxGetDefaultTolerance(); }
  unsigned GetPersistentTag() const override { return 18; }
  const HyxKnotVector* GetKnotVectorU() const override { return &u; }
  const HyxKnotVector* GetKnotVectorV() const override { return &v; }
  HyxSurLimits GetMaxLimits() const override {
    // Works only once `reference` is filled; the test does that before its first check.
    return {HyxMathPoint2D(0, 0), HyxMathPoint2D(3, 2), &*reference, HyxVerificationOff};
  }
  // Neighbours in v touch, as the box from j to j + 1 is followed by the one from j + 1 to j + 2.
  // The gap in u shows once for each of the two rows in v.
  HyxMathBox GetInternalMaxBoundingBox(int i, int j) const override { return Cube(StartOf(i), j); }

  const HyxKnotVector u{1, 0, 3, 0.0, 1.0, -2}, v{1, 0, 2, 0.0, 1.0};
  // Starts empty because it needs the HyxSurface interface of the finished sheet.
  std::optional<HyxSurParamRefToSurface> reference;
};

TEST(InternalBoxChecks, ReportEachGapBetweenNeighbours) {
  const HyxKept<BrokenWire> wire(new BrokenWire);
  const HyxKept<BrokenSheet> sheet(new BrokenSheet);
  const HyxKept<HyxCurve> curve(HyxQuery<HyxCurve>(wire.get()));
  const HyxKept<HyxSurface> surface(HyxQuery<HyxSurface>(sheet.get()));
  sheet->reference.emplace(surface.get());

  Capture trace(HyxQelOutput::GetOut());
  EXPECT_EQ(CheckCurveInternalMaxBoundingBoxes(curve.get()), 0);
  EXPECT_EQ(trace.Take(), "Error detected in checking InternalBoundingBox of Curve 17 (4) vs (5):\n"
                          "1 2 0 1 0 1 vs 2.5 3.5 0 1 0 1\n");
  EXPECT_EQ(CheckSurfaceInternalMaxBoundingBoxes(surface.get()), 0);
  EXPECT_EQ(trace.Take(), "Error detected in checking InternalBoundingBox of Surface 18 (4,1) vs (5,1):\n"
                          "1 2 1 2 0 1 vs 2.5 3.5 1 2 0 1\n"
                          "Error detected in checking InternalBoundingBox of Surface 18 (4,2) vs (5,2):\n"
                          "1 2 2 3 0 1 vs 2.5 3.5 2 3 0 1\n");
  // No object counts as no gap.
  EXPECT_TRUE(CheckCurveInternalMaxBoundingBoxes(nullptr) && CheckSurfaceInternalMaxBoundingBoxes(nullptr));
}

struct BoxesOfKinds : WithFactory {};

TEST_F(BoxesOfKinds, LeaveNoGap) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  for (const CurveKind& kind : CurveKinds())
    EXPECT_TRUE(CheckCurveInternalMaxBoundingBoxes(kind.make(creator))) << kind.name;
  for (const SurfaceKind& kind : SurfaceKinds())
    EXPECT_TRUE(CheckSurfaceInternalMaxBoundingBoxes(kind.make(creator))) << kind.name;
}

}
