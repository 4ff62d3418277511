// Surfaces as they come from other systems: with poles that are not quite points, and rows of control points that run
// unevenly along a line that is not quite straight.
#include "TalvexQel/Client.h"
#include "TalvexQel/Definitions.h"
#include <random>

namespace {

// The control points of a fan, row after row, as real models have them. The first row is a pole, but for a noise that
// leaves its derivatives below 1e-6. The others run unevenly along lines that are nearly straight.
std::vector<HyxMathPoint> NoisyRows(std::mt19937& random, int rows, int columns) {
  const auto between = [&](double low, double high) { return std::uniform_real_distribution(low, high)(random); };
  constexpr double noise = 3e-10;
  // The exponent is drawn rather than the value, so small bends are as frequent as large ones,
  // from 0.00001 to 1.
  const double bend = std::pow(10, between(-5, 0));
  // Steps between 0.1 and about 5 make the points along a row very uneven, but they keep rising,
  // so a row never turns back.
  std::vector<double> along = {-3};
  while (int(along.size()) < columns) along.push_back(along.back() + std::pow(10, between(-1, 0.7)));

  std::vector<HyxMathPoint> points;
  for (int i = 0; i < rows; ++i) {
    // The same values are used in all rows and scaled by the row number. Point j of row i is (5 *
    // i, i * along[j]), so the columns are rays that leave the pole and don't cross.
    for (const double y : along) {
      if (i == 0) points.emplace_back(between(-noise, noise), between(-noise, noise), between(-noise, noise));
      else points.emplace_back(5 * i, i * y, between(-bend, bend));
    }
  }
  return points;
}

struct NoisySurfaces : WithFactory {
  // One patch over [0, 1] x [0, 1], with its control points row after row.
  HyxNurbsSurface* Patch(int rows, int columns, const std::vector<HyxMathPoint>& points) {
    HyxMathGridOfPoints net(rows, columns);
    // Rows go with U and columns with V. With 2 columns, point 3 lands in row 1, column 1. The
    // list must hold rows * columns points.
    for (int i = 0; i < rows * columns; ++i) net.SetPoint(i / columns, i % columns, points[i]);
    return creator.CreateNurbsSurface(HyxKnotVector(rows - 1), HyxKnotVector(columns - 1), 0, net, nullptr,
                                      HyxParameterizationKept);
  }

  // Of several patches over [0, 1] x [0, 1], rational or not.
  HyxNurbsSurface* Random(std::mt19937& random) {
    // A border is placed 0.1 to 0.8 of the way from the previous one to 1, so the borders rise
    // strictly and stay below 1. With 0.5 twice they are 0, 0.5, 0.75 and 1.
    const auto knots = [&](int arcs) {
      std::vector<double> borders = {0};
      for (int i = 1; i < arcs; ++i) borders.push_back(std::lerp(borders.back(), 1, 0.1 + random() % 8 / 10.0));
      borders.push_back(1);
      return HyxKnotVector(0, arcs + 1, borders.data(), 1 + int(random() % 2));
    };
    const HyxKnotVector u = knots(1 + random() % 3), v = knots(1 + random() % 3);
    HyxMathGridOfPoints net(u.GetNumberOfControlPoints(), v.GetNumberOfControlPoints());
    const int columns = net.GetNumberOfColumns();
    const std::vector<HyxMathPoint> points = NoisyRows(random, net.GetNumberOfRows(), columns);
    std::vector<double> weights;   // the same in all rows, so that these don't cross
    for (int i = 0; i < int(points.size()); ++i) {
      net.SetPoint(i / columns, i % columns, points[i]);
      // The first row draws weights between 0.5 and 3.5, and every later one copies the weight
      // above it.
      weights.push_back(i < columns ? 0.5 + random() % 4 : weights[i - columns]);
    }
    return creator.CreateNurbsSurface(u, v, random() % 2, net, weights.data(), HyxParameterizationKept);
  }

  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
};

// The curves are almost straight and almost evenly run, which makes it tempting to take them for
// lines or arcs. A bend of 0.02 moves the middle of the curve 0.005 off its chord, like a circle
// of radius 2500.
TEST_F(NoisySurfaces, CurvesThatRunUnevenlyAreNoCircles) {
  for (const double bend : {0.0, 0.0005, 0.02}) {
    // The second step is 5.0005 against 5 for the first, so the speed changes slightly along the
    // curve.
    const HyxMathPoint row[] = {{0, 0, 0}, {5, 0, 0}, {10.0005, bend, 0}};
    const HyxMathVector across(0, 10, 0);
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
      // Curve and surface are evaluated at the same t, so a curve of the right shape that runs at
      // another speed can fail too.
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
    // The edge at v = 0 has the length noise and points backwards, against the rest of the fan.
    // The derivative by u is about 10 * v - noise in x, so it changes sign at v = noise / 10, and
    // the plain cross product of the derivatives would flip from -z to +z there.
    HyxSurface* const fan = Patch(2, 2, {{0, 0, 0}, {0, 10, 0}, {-noise, 0, 0}, {10, 10, 0}});
    const HyxSurface* const offset = creator.CreateOffsetSurface(1, fan);
    // noise / 20 lies before that change of sign and noise / 5 behind it. The normal must be the
    // same on both sides and on the edge itself.
    for (const double v : {0.0, noise / 20, noise / 5, 1e-6, 0.5}) {
      const HyxSurParam position = fan->CreateParam(0.5, v);
      EXPECT_LT(fan->EvalNormal(position).AngleTo(HyxMathK), 1e-6) << v;
      // The fan lies in the plane z = 0, so its offset by 1 must be at z = 1. A flipped normal
      // would give -1.
      EXPECT_NEAR(offset->EvalPoint(position).z, 1, 1e-6) << v;
      EXPECT_LT(offset->EvalNormal(position).AngleTo(HyxMathK), 1e-6) << v;
    }
  }
}

TEST_F(NoisySurfaces, ANormalIsTakenFromBeyondATinyPatch) {
  // The first arc is only 1e-8 long and the second goes on in the same direction, so the turned
  // profile is a flat disc with a tiny one in its middle.
  const HyxMathPoint profile[] = {HyxMathO, {1e-8, 0, 0}, {1, 0, 0}};
  const HyxKnotVector knots(1, 0, 2, 0.0, 1.0);
  HyxSurface* const disc = creator.CreateRevolutionSurface(
      creator.CreateNurbsCurve(knots, 0, {3, profile}, nullptr, HyxParameterizationKept), HyxMathOIJK, 0, Hyx2PI);
  const HyxSurface* const offset = creator.CreateOffsetSurface(1, disc);
  // The reference is taken at u = 1.5, on the large part. The positions below lie on the tiny one,
  // from the centre at u = 0 to its rim at u = 1.
  const HyxMathDirection normal = disc->EvalNormal(disc->CreateParam(1.5, 1));
  for (const double u : {0.0, 0.5, 1.0}) {
    EXPECT_LT(disc->EvalNormal(disc->CreateParam(u, 1)).AngleTo(normal), 1e-6) << u;
    // The offset goes to whichever side the normal points, so its height is compared with normal.z
    // instead of a fixed 1.
    EXPECT_NEAR(offset->EvalPoint(offset->CreateParam(u, 1)).z, normal.z, 1e-6) << u;
  }
}

TEST_F(NoisySurfaces, APointBesideTheCornerOfAnOffsetIsFound) {
  // The first row is a pole with a noise of 1e-7 in its middle point. The corner of the offset
  // lies above or below this pole, where U changes the point but V hardly does.
  HyxSurface* const ball = Patch(
      3, 3, {{0, 0, 0}, {0, 0, 1e-7}, {0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {1, 0, -1}, {1, 1, -1}, {0, 1, -1}});
  const HyxSurface* const offset = creator.CreateOffsetSurface(0.01, ball);
  for (const double gap : {0.0, 0.0005, -0.0005}) {
    // The normal at the pole is along z, so the shifted point has the corner as its foot and the
    // gap as its distance.
    const HyxMathPoint point = offset->EvalPoint(offset->GetStartLimit()) + gap * HyxMathK;
    HyxSurParam found;
    ASSERT_EQ(offset->GetParam(point, found), HyxSurface::HyxOneSolution);
    EXPECT_NEAR(offset->EvalPoint(found).DistanceTo(point), std::abs(gap), 1e-7);
  }
}

TEST_F(NoisySurfaces, AndTheirOffsetsAgreeWithTheirBoxesSearchesAndCurves) {
  std::mt19937 random(1);
  std::uniform_real_distribution<double> unit;
  for (int i = 0; i < 60; ++i) {
    HyxNurbsSurface* const base = Random(random);
    const double distance = std::lerp(-5, 5, unit(random));
    SCOPED_TRACE(testing::Message() << "surface " << i << ", offset by " << distance);
    // The checks run on the surface itself and on its offset, which inherits the noise through the
    // normals.
    for (const HyxSurface* surface : std::vector<HyxSurface*>{base, creator.CreateOffsetSurface(distance, base)}) {
      HyxMathBox box = surface->GetBoundingBox();
      box.Inflate(1e-9);
      for (int j = 0; j < 200; ++j) {
        // The exponent goes from 1 to 9 and crowds the points towards the pole: a drawn 0.5
        // becomes 0.002 at the power 9.
        const HyxMathPoint point =
            surface->EvalPoint(surface->CreateParam(std::pow(unit(random), 1 + j % 9), unit(random)));
        ASSERT_TRUE(box.IsContaining({point.x, point.x, point.y, point.y, point.z, point.z}));
      }

      // Keeps 0.05 away from the borders, above all from the pole, where many parameters give
      // nearly the same point and a search has no clear answer.
      const HyxSurParam position = surface->CreateParam(0.05 + 0.9 * unit(random), 0.05 + 0.9 * unit(random));
      const HyxMathPoint point = surface->EvalPoint(position);
      HyxSurParam found;
      ASSERT_EQ(surface->GetParam(point, found), HyxSurface::HyxOneSolution) << position;
      // Compared in space, not by parameters, since that is what the search promises to match.
      EXPECT_LT(surface->EvalPoint(found).DistanceTo(point), 1e-7) << position;

      const HyxCurve* const curve = surface->ExtractIsoParametricCurve(HyxIsoV, position, factory);
      ASSERT_NE(curve, nullptr);
      for (const double ratio : {0.0, 0.2, 0.7, 1.0}) {
        // The parameters of the base run from 0 to 1 in U, so the ratio along the curve is also
        // the parameter on the surface.
        const HyxMathPoint due = surface->EvalPoint(surface->CreateParam(ratio, position.GetParamV()));
        EXPECT_LT(curve->EvalPoint(HyxCrvParam(ratio, curve->GetLimits())).DistanceTo(due), 1e-3) << ratio;
      }
    }
    const double v = unit(random);
    // Next to the pole the derivatives are mostly noise. The normal on it may differ only slightly
    // from the one at u = 0.001.
    EXPECT_LT(base->EvalNormal(base->CreateParam(0, v)).AngleTo(base->EvalNormal(base->CreateParam(1e-3, v))), 0.1)
        << v;
  }
}

}
