// Surfaces as they come from other systems: with poles that are not quite points, and rows of control points that run
// unevenly along a line that is not quite straight.
#include "Client.h"
#include "Definitions.h"

namespace {

struct NoisySurfaces : WithFactory {
  // One patch over [0, 1] x [0, 1], with its control points row after row.
  HyxNurbsSurface* Patch(int rows, int columns, const std::vector<HyxMathPoint>& points) {
    // The list must hold rows * columns points. With two columns, point 3 lands in row 1, column
    // 1. Each degree is one less than the number of points in its direction, which makes a single
    // Bezier patch.
    HyxMathGridOfPoints net(rows, columns);
    for (int i = 0; i < rows * columns; ++i) net.SetPoint(i / columns, i % columns, points[i]);
    return creator.CreateNurbsSurface(HyxKnotVector(rows - 1), HyxKnotVector(columns - 1), 0, net, nullptr,
                                      HyxParameterizationKept);
  }

  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
};

TEST_F(NoisySurfaces, CurvesThatRunUnevenlyAreNoCircles) {
  for (const double bend : {0.0, 0.0005, 0.02}) {
    // The steps are 5 and 5.0005 long, so the speed is uneven even where the bend is 0.
    const HyxMathPoint row[] = {{0, 0, 0}, {5, 0, 0}, {10.0005, bend, 0}};
    const HyxMathVector across(0, 10, 0);
    // The bent row runs along u and the patch is straight along v, so the curve at v = 0.5 keeps
    // the shape of the row.
    HyxSurface* const patch = Patch(3, 2, {row[0], row[0] + across, row[1], row[1] + across, row[2], row[2] + across});
    HyxMathTransformation transformation = shear;
    const std::pair<const char*, const HyxSurface*> cases[] = {
        {"offset", creator.CreateOffsetSurface(1, patch)},
        {"transformed", creator.CreateLinearTransfoSurface(transformation, patch)},
        {"extruded", creator.CreateTabulatedCylinder(creator.CreateBezierCurve(3, row), HyxMathK, 0, 4)},
    };
    for (const auto& [name, surface] : cases) {
      SCOPED_TRACE(name + std::to_string(bend));
      const HyxCurve* const curve = surface->ExtractIsoParametricCurve(HyxIsoV, surface->CreateParam(0, 0.5), factory);
      ASSERT_NE(curve, nullptr);
      // Both sides are evaluated at the same t, so the extracted curve must keep the surface's
      // parameter and not just its shape.
      for (const double t : {0.0, 0.3, 0.8, 1.0})
        EXPECT_LT(curve->EvalPoint(curve->CreateParam(t)).DistanceTo(surface->EvalPoint(surface->CreateParam(t, 0.5))),
                  1e-3)
            << t;
    }
  }
}

TEST_F(NoisySurfaces, ANormalStaysOnItsSideUpToANoisyPole) {
  for (const double noise : {0.0, 1e-8, 8e-7}) {
    SCOPED_TRACE(noise);
    // The edge at v = 0 is meant as a pole but runs backwards by the noise. The derivative along u
    // is about 10 v - noise in x, so the plain cross product points down below v = noise / 10 and
    // up above it.
    HyxSurface* const fan = Patch(2, 2, {{0, 0, 0}, {0, 10, 0}, {-noise, 0, 0}, {10, 10, 0}});
    const HyxSurface* const offset = creator.CreateOffsetSurface(1, fan);
    // The samples lie on both sides of that turn: for a noise of 8e-7 it is at 8e-8, between 4e-8
    // and 1.6e-7. The normal must point up at all of them, and the offset by 1 must stay at z = 1.
    for (const double v : {0.0, noise / 20, noise / 5, 1e-6, 0.5}) {
      const HyxSurParam position = fan->CreateParam(0.5, v);
      EXPECT_LT(fan->EvalNormal(position).AngleTo(HyxMathK), 1e-6) << v;
      EXPECT_NEAR(offset->EvalPoint(position).z, 1, 1e-6) << v;
      EXPECT_LT(offset->EvalNormal(position).AngleTo(HyxMathK), 1e-6) << v;
    }
  }
}

}
