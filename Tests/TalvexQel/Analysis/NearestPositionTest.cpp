// Programs copy the functions of the example, so these must find the nearest position of all.
#include "NearestPoint/NearestPosition.h"
#include "HyxMathPolynomX.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Nurbs.h"
#include <random>

namespace {

// Of a pipe with a bulb, as a user's own formula.
struct Radius : HyxMathFunctionX {
  using HyxMathFunctionX::Eval;
  const char* IsA() const override { return "Radius"; }
  // The radius is 110 at height 300 but already down to about 47 at 270 and 330, so coarse samples
  // over the height of 1000 can easily step over the bulb.
  double Eval(const double& height) const override { return 10 + 100 * std::exp(-std::pow((height - 300) / 30, 2)); }
  HyxMathFunctionX* Duplicate() const override { return new Radius(*this); }
};

// GoogleTest makes a new fixture for each test, so every test starts with the same random
// sequence, whatever ran before it.
class NearestPosition : public WithFactory {
protected:
  // A point within so many millimetres of the origin.
  HyxMathPoint PointWithin(double distance) {
    // The distance bounds each coordinate, not the length: PointWithin(10) can lie up to 17.3 from
    // the origin. PointWithin(0) is the origin itself.
    std::uniform_real_distribution<double> along(-distance, distance);
    // x and y are drawn in statements of their own, which fixes the order of the draws. As
    // arguments of one call they could be drawn in any order.
    const double x = along(_random), y = along(_random);
    return {x, y, along(_random)};
  }

  // Points beside random places of a shape are no farther from it than from these.
  template <class Shape> void ExpectBesideItself(const Shape& shape) {
    std::uniform_real_distribution<double> ratio(0, 1);
    for (int i = 0; i < 500; ++i) {
      // The points lie 10 away for even i and 0.1 away for odd i. The first may well be nearer to
      // another place of the shape, while the second catch a search that settles on the wrong fold
      // or turn.
      const HyxMathVector way = (i % 2 ? 0.1 : 10) * HyxMathDirection(PointWithin(1) - HyxMathO);
      const HyxMathPoint point = PlaceOn(shape, ratio(_random), ratio(_random)) + way;
      // The direction is random and not perpendicular to the shape, so the length of the way is an
      // upper bound, not the expected distance.
      ASSERT_LE(point.DistanceTo(shape.EvalPoint(FindNearestPosition(shape, point))), way.Norm() + 1e-9) << i;
    }
  }

  // A sheet with two steep waves, whose patches are short in u but not in space.
  HyxSurface* MakeSheet() {
    // Five of the seven arcs in u are 0.5 long in a range of 100, yet they carry the waves. The
    // knots add up to 14, which for degree 3 gives the ten rows of points below.
    Nurbs sheet{.u = {3, {0, 48.5, 49, 49.5, 50, 50.5, 51, 100}, {4, 1, 1, 1, 1, 1, 1, 4}}, .v = {1, {0, 10}, {2, 2}}};
    // The rows are 2 mm apart in x, from -9 to 9. Those at x = -1 and x = 3 are lifted by 8, which
    // makes the two waves.
    for (int i = 0; i < 10; ++i)
      for (const double y : {-5, 5}) sheet.points.push_back({2.0 * i - 9, y, i == 4 || i == 6 ? 8.0 : 0.0});
    return sheet.MakeSurface(creator);
  }

  // A pipe with a narrow bulb, turned from a single arc.
  HyxSurface* MakeBulb() {
    const Radius radius;
    const HyxMathLinearX height(0, 1);
    // Its axes are x and z, so the radius, given as u, becomes x, and the height, given as v,
    // becomes z, ready to be turned about the z axis.
    HyxPlane* const plane = creator.CreatePlane(HyxMathPlane(HyxMathO, HyxMathI, HyxMathK));
    return creator.CreateRevolutionSurface(creator.CreatePCurveEquation(&radius, &height, 0, 1000, 0, 1000, plane),
                                           HyxMathOIJK, 0, Hyx2PI);
  }

  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);

private:
  // The second ratio is not used. It is there so that ExpectBesideItself can call PlaceOn in the
  // same way for curves and surfaces.
  static HyxMathPoint PlaceOn(const HyxCurve& curve, double ratio, double) {
    return curve.EvalPoint(HyxCrvParam(ratio, curve.GetLimits()));
  }
  static HyxMathPoint PlaceOn(const HyxSurface& surface, double ratioU, double ratioV) {
    return surface.EvalPoint(HyxSurParam(ratioU, ratioV, surface.GetLimits()));
  }

  // The seed is left at its default, so that a failing index can be reproduced.
  std::mt19937 _random;
};

TEST_F(NearestPosition, OfACurveIsNoFartherThanAnySample) {
  const HyxMathPoint zigzag[] = {{0, 0, 0}, {9, 1, 0}, {0, 2, 0}, {1, 9, 0}, {2, 0, 0}};
  // The knots are unevenly spaced, so the arcs have very different speeds, and equal steps of the
  // parameter are not equal steps in space.
  const double knots[] = {0, 10, 11, 12, 30};
  HyxSurface* const torus = creator.CreateTorus(HyxMathOIJK, 5, 0, Hyx2PI, 2, 0, Hyx2PI);
  HyxPlane* const floor = creator.CreatePlane(HyxMathOIJ);
  HyxSurface* const sheet = MakeSheet();
  // It crosses the whole range of u, so it passes both waves within a small fraction of its own
  // parameter.
  HyxCurve* const line = creator.CreatePLine(sheet->CreateParam(0, 2), sheet->CreateParam(100, 8), sheet);
  const std::pair<const char*, HyxCurve*> curves[] = {
      {"corners", creator.CreateNurbsCurve({0, 5, knots, 0}, 0, {5, zigzag}, nullptr, HyxParameterizationKept)},
      {"periodic", Loop.MakeCurve(creator)},
      {"circle", creator.CreateCircle(5)},
      {"winding line", creator.CreatePLine(torus->CreateParam(0, 0), torus->CreateParam(30, 120), torus)},
      {"line over short patches", line},
      {"edge over short patches", creator.CreateSimCurve(line)},
      {"most of a circle", creator.CreateCircle(5, HyxMathOIJ, 1, 6)},
      {"part of a circle on a plane", creator.CreatePCircleBasic(5, floor->CreateParam(0, 0), 2, 4, floor)},
      {"line", factory->CreateLine(HyxMathPoint(-3, 2, 1), HyxMathPoint(4, 0, 5))},
  };
  for (const auto& [name, curve] : curves) {
    SCOPED_TRACE(name);
    HyxCrvEvalResult samples;
    // The samples are taken once for each curve and then serve all 200 points.
    curve->Eval(curve->GetLimits(), 2000, HyxCrvEvalCommand::EvalPoint, samples);
    for (int i = 0; i < 200; ++i) {
      // The first point is the origin. As the centre of a circle it is equally far from all of it,
      // so the derivative of the distance vanishes everywhere and gives a search no direction.
      const HyxMathPoint point = PointWithin(i == 0 ? 0 : 10);
      double least = HUGE_VAL;
      for (int j = 0; j < 2000; ++j) least = std::min(least, point.DistanceTo(samples.GetPoints().GetPoint(j)));
      // The least distance to a sample can only be too large, so the true nearest position never
      // exceeds it. A position that is nearer than all samples passes as well.
      ASSERT_LE(point.DistanceTo(curve->EvalPoint(FindNearestPosition(*curve, point))), least + 1e-9) << i;
    }
  }
}

TEST_F(NearestPosition, OfASurfaceIsNoFartherThanAnySample) {
  // It begins on the axis, so the turned surface has a tip at height 4, where all values of the
  // angle give the same point.
  HyxCurve* const profile = creator.CreateLineBasic(HyxMathPoint(0, 0, 4), HyxMathPoint(6, 0, 0));
  const HyxMathPoint zigzag[] = {{-9, 0, 0}, {-3, 8, 0}, {-1, -6, 0}, {4, 7, 0}, {9, -2, 0}};
  const double knots[] = {0, 10, 24, 37, 50};
  HyxCurve* const corners =
      creator.CreateNurbsCurve({0, 5, knots, 0}, 0, {5, zigzag}, nullptr, HyxParameterizationKept);
  // Its slopes vanish before the edge, where two rows of control points are one.
  Nurbs roof{.u = {2, {0, 13, 30}, {3, 2, 3}}, .v = {1, {0, 9, 20}, {2, 1, 2}}};
  // Five points in u by three in v, as the knots of the roof ask for: 8 - 3 = 5 and 5 - 2 = 3. The
  // middle row of v is raised by 4, which makes the edge in the other direction.
  for (const HyxMathPoint& point : {HyxMathPoint(-8, 0, 5), {0, 0, -5}, {0, 0, -5}, {3, 0, 0}, {8, 0, 6}})
    for (const double y : {-8, 1, 8}) roof.points.push_back(point + HyxMathVector(0, y, y == 1 ? 4 : 0));
  const std::pair<const char*, HyxSurface*> surfaces[] = {
      {"torus", creator.CreateTorus(HyxMathOIJK, 5, 0, Hyx2PI, 2, 0, Hyx2PI)},
      {"sphere", creator.CreateSphere(HyxMathOIJK, 5, 0, Hyx2PI, -HyxPIBY2, HyxPIBY2)},
      {"tip", creator.CreateRevolutionSurface(profile, HyxMathOIJK, 0, Hyx2PI)},
      {"tube", Tube.MakeSurface(creator)},
      {"short patches", MakeSheet()},
      {"part of a sphere", creator.CreateSphere(HyxMathOIJK, 5, 1, 6, -0.4, 1)},
      {"most of a cylinder", creator.CreateCylinder(HyxMathOIJK, 5, 2, 7, -3, 4)},
      {"part of a cylinder", creator.CreateCylinder(HyxMathOIJK, 5, 0, 1, 0, 9)},
      {"edges", creator.CreateTabulatedCylinder(corners, HyxMathK, -5, 5)},
      {"edges in both directions", roof.MakeSurface(creator)},
  };
  constexpr int count = 80;   // of samples in each direction
  for (const auto& [name, surface] : surfaces) {
    SCOPED_TRACE(name);
    HyxSurEvalResult samples;
    surface->EvalMultiple(surface->GetLimits(), count, count, HyxSurEvalCommand(), samples);
    for (int i = 0; i < 200; ++i) {
      // As above, the origin comes first. It is the centre of the whole sphere, so every place
      // there is an equally good answer.
      const HyxMathPoint point = PointWithin(i == 0 ? 0 : 10);
      double least = HUGE_VAL;
      // One index runs over the whole grid: j = 163 is row 163 / 80 = 2 and column 163 % 80 = 3.
      for (int j = 0; j < count * count; ++j)
        least = std::min(least, point.DistanceTo(samples.GetPoints().GetPoint(j / count, j % count)));
      ASSERT_LE(point.DistanceTo(surface->EvalPoint(FindNearestPosition(*surface, point))), least + 1e-9) << i;
    }
  }
}

// Where a shape is thin or winds, the nearest place lies close to others that are much farther away along the shape.
TEST_F(NearestPosition, OfAThinOrWindingShapeIsOnItsNearSide) {
  // The groove is 9 wide and 12 deep at a radius of 400, so its walls are close together while a
  // turn is about 2500 long.
  const HyxMathPoint groove[] = {{400, 0, 12}, {400, 0, 3}, {402, 0, 0}, {407, 0, 0}, {409, 0, 3}, {409, 0, 12}};
  HyxCurve* const profile =
      factory->CreateNurbsCurve(HyxKnotVector(3, 0, 3, 0, 10), 0, {6, groove}, nullptr, HyxParameterizationNew);
  HyxSurface* const shaft = creator.CreateCylinder(HyxMathOIJK, 15, 0, Hyx2PI, 0, 100);
  // The wall stands on a line that runs to and fro over the folds, within one arc.
  const HyxMathPoint zigzag[] = {{-30, 0, 0}, {-18, 24, 0}, {-6, 0, 0}, {6, 0, 0}, {18, 24, 0}, {30, 0, 0}};
  HyxCurve* const folds =
      factory->CreateNurbsCurve(HyxKnotVector(1, 0, 5, 0, 10), 0, {6, zigzag}, nullptr, HyxParameterizationNew);
  HyxSurface* const sheet = creator.CreateTabulatedCylinder(folds, HyxMathK, -9, 9);
  // Five arcs of length 10 make u run from 0 to 50, so this line goes over all the folds while it
  // climbs from -2 to 2.
  HyxCurve* const across = creator.CreatePLine(sheet->CreateParam(0, -2), sheet->CreateParam(50, 2), sheet);
  HyxSurface* const wall = creator.CreateTabulatedCylinder(across, HyxMathK, 0, 40);
  HyxCurve* const back = creator.CreatePLine(sheet->CreateParam(2, 5), sheet->CreateParam(47, 9), sheet);
  // Joins two lines that both follow the folds but start and end at different u, so its rulings do
  // not run straight up the sheet.
  HyxSurface* const ribbon = creator.CreateRuledSurfaceBasic(across, 0, 0, back, 1, 1);
  const std::pair<const char*, HyxSurface*> surfaces[] = {
      {"ring", creator.CreateTorus(HyxMathOIJK, 120, 0, Hyx2PI, 2, -HyxPI, HyxPI)},
      {"flat tube", creator.CreateTabulatedCylinder(creator.CreateEllipse(30, 3), HyxMathK, 0, 400)},
      {"groove", creator.CreateRevolutionSurface(profile, HyxMathOIJK, 0, Hyx2PI)},
      {"wall over folds", wall},
      {"its offset", creator.CreateOffsetSurface(1, wall)},
      {"bulb in a pipe", MakeBulb()},
      {"offset of a ribbon between lines over folds", creator.CreateOffsetSurface(0.5, ribbon)},
  };
  for (const auto& [name, surface] : surfaces) {
    SCOPED_TRACE(name);
    ExpectBesideItself(*surface);
  }
  SCOPED_TRACE("thread");
  // The last u is 200 times the girth of the shaft, while the thread climbs 100, so neighbouring
  // turns are just 0.5 apart. Points 0.1 beside a turn have to find that one among 200.
  ExpectBesideItself(*creator.CreatePLine(shaft->CreateParam(0, 0), shaft->CreateParam(200 * Hyx2PI * 15, 100), shaft));
}

// The rope lies on a round tent 8 m wide, and the points beside its corner.
TEST_F(NearestPosition, OfARopeMayLieCloseToItsCorner) {
  const HyxMathPoint points[] = {{0, 0, 3000}, {1500, 0, 1000}, {4000, 0, 0}};
  const double ridge = 4000;   // where u is on the ridge
  // Two straight arcs with a knot step of 4000, so the edge between them lies at u = 4000, the
  // value of ridge.
  HyxCurve* const roof =
      factory->CreateNurbsCurve(HyxKnotVector(1, 0, 2, 0, ridge), 0, {3, points}, nullptr, HyxParameterizationNew);
  HyxSurface* const tent = creator.CreateRevolutionSurface(roof, HyxMathOIJK, 0, Hyx2PI);
  for (int i = 0; i < 40; ++i) {
    // As i grows from 0 to 39, the part before the ridge grows from 100 to 3103 and the part
    // behind it shrinks from 3500 to 1355. The corner thus wanders from near the start to beyond
    // the middle of the rope.
    const double before = 100 + 77 * i, behind = 3500 - 55 * i;
    HyxCurve* const rope =
        creator.CreatePLine(tent->CreateParam(ridge - before, 1), tent->CreateParam(ridge + behind, 2 + 0.1 * i), tent);
    // u changes evenly along the line, so the ridge is crossed at the fraction before / (before +
    // behind). For i = 0 that is 100 / 3600, or 1 / 36 of the way.
    const double corner = rope->GetEndLimit().GetParam() * before / (before + behind);
    for (int j = 0; j < 100; ++j) {
      // The places run from 10 before the corner to 9.8 behind it, in steps of 0.2, so one of them
      // is the corner itself.
      const HyxCrvParam place = rope->CreateParam(corner + 0.2 * (j - 50));
      const double distance = 4 * (j % 10) + 1;
      // The cross product with the tangent is perpendicular to the rope, so the place is a
      // candidate for the nearest one, at distances from 1 to 37.
      const HyxMathPoint point = rope->EvalPoint(place) +
                                 distance * HyxMathDirection(rope->EvalFirstDeriv(place) ^ (PointWithin(1) - HyxMathO));
      ASSERT_LE(point.DistanceTo(rope->EvalPoint(FindNearestPosition(*rope, point))), distance + 1e-5) << i << " " << j;
    }
  }
}

// The surface is a full turn, so it is as far from a point as its profile is from that point turned into its plane.
TEST_F(NearestPosition, OfAPulleyMayLieOnItsRim) {
  HyxCurve* const profile = creator.CreateHyperbola(3, 2, {HyxMathPoint(10, 0, 0), HyxMathI, HyxMathK});
  profile->SetLimits({-2.7, 2.7, profile->GetParamReference()});
  HyxSurface* const pulley = creator.CreateRevolutionSurface(profile, HyxMathOIJK, 0, Hyx2PI);
  for (int i = 0; i < 1000; ++i) {
    // Turning about the z axis keeps the height and the distance from the axis: (3, 4, 7) becomes
    // (5, 0, 7).
    const HyxMathPoint point = PointWithin(60), turned(std::hypot(point.x, point.y), 0, point.z);
    // This relies on the search on curves, which has its own test above. Any place of the profile
    // gives a bound that the whole surface must meet, but only the nearest gives a sharp one.
    const double distance = turned.DistanceTo(profile->EvalPoint(FindNearestPosition(*profile, turned)));
    ASSERT_LE(point.DistanceTo(pulley->EvalPoint(FindNearestPosition(*pulley, point))), distance + 1e-9) << i;
  }
}

}
