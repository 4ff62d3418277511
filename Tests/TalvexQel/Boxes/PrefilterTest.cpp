// Oriented boxes and clouds of boxes, and what they rule out.
#include "HyxQelObject.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Definitions.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/Nurbs.h"
#include <random>
#include <ranges>

namespace {

using Filter = HyxGeoFilterUtils;
constexpr unsigned char anyBoxes = 0, keptBoxes = 1;   // onlyCachedAdvancedBoxes

// Takes the largest overshoot along the three axes, which is zero for a point inside and never
// more than the true distance. With half extents of 1, a point at (2, 3, 0) from the centre
// overshoots by 1 and 2 and gives 2, not the root of 5.
double DistanceOutside(const HyxMathOBBBase& box, const HyxMathPoint& point) {
  double distance = 0;
  for (int i = 0; i < 3; ++i)
    distance = std::max(distance, std::abs((point - box.Center) * box.Axes[i]) - box.HalfExtents[i]);
  return distance;
}

struct Prefilter : WithFactory {
  // Every curve and surface of the tables, with points that their formulas give.
  struct Shape {
    std::string name;
    const HyxGeometry* geometry;
    std::vector<HyxMathPoint> points;
  };
  std::vector<Shape> MakeAllKinds() {
    // Gives 201 points for each curve and 15 times 15, so 225, for each surface, both ends
    // included.
    constexpr int curveSteps = 200, surfaceSteps = 14;
    std::vector<Shape> shapes;
    for (const CurveKind& kind : CurveKinds()) {
      Shape& shape = shapes.emplace_back(kind.name, kind.make(creator));
      for (double i = 0; i <= curveSteps; ++i)
        shape.points.push_back(kind.formula(std::lerp(kind.low, kind.high, i / curveSteps)));
    }
    for (const SurfaceKind& kind : SurfaceKinds()) {
      Shape& shape = shapes.emplace_back(kind.name, kind.make(creator));
      const auto [lowU, highU, lowV, highV] = kind.limits;
      for (double i = 0; i <= surfaceSteps; ++i)
        for (double j = 0; j <= surfaceSteps; ++j)
          shape.points.push_back(
              kind.formula(std::lerp(lowU, highU, i / surfaceSteps), std::lerp(lowV, highV, j / surfaceSteps)));
    }
    return shapes;
  }
  const HyxCurve* Line(const HyxMathPoint& from, const HyxMathPoint& to) { return creator.CreateLineBasic(from, to); }
  static bool Keeps(const HyxGeometry* geometry, HyxMathAdvancedBoxTypeEnum type) {
    return geometry->IsQelKb()->IsAdvancedBoundingBoxCache(type, HyxMathAdvancedBoxCacheExists);
  }

  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  const HyxKept<HyxSoftwareConfiguration> newest{HyxCreateSoftwareConfiguration(HyxNewestRules)};
};

// Its oriented box holds the points, and so do the boxes of its cloud together.
void ExpectHeld(const HyxGeometry* geometry, const std::vector<HyxMathPoint>& points) {
  HyxMathOBB box;
  HyxMathOBBCloud cloud;
  ASSERT_EQ(geometry->GetAdvancedBoundingBox(box), 0);
  ASSERT_EQ(geometry->GetAdvancedBoundingBox(cloud), 0);
  EXPECT_LE(cloud.GetChildren().size(), 64u);
  for (const HyxMathPoint& point : points) {
    // The slack grows with the distance from the origin, as the rounding of doubles does: about
    // 1e-9 near it and 1e-6 at 1000.
    const double rounding = 1e-9 * (1 + (point - HyxMathO).Norm());
    const auto distanceOutside = [&](const HyxMathOBB& child) { return DistanceOutside(child, point); };
    EXPECT_LE(distanceOutside(box), rounding);
    EXPECT_LE(std::ranges::min(cloud.GetChildren() | std::views::transform(distanceOutside)), rounding);
  }
}

TEST_F(Prefilter, BoxesHoldEveryKindAndRuleOutNothingThatMeetsIt) {
  for (const auto& [name, geometry, points] : MakeAllKinds()) {
    SCOPED_TRACE(name);
    ExpectHeld(geometry, points);
    EXPECT_TRUE(Keeps(geometry, HyxMathAdvancedBoxOBB) && Keeps(geometry, HyxMathAdvancedBoxOBBCloud));

    // Number 67 of a curve's 201 points, or number 75 of a surface's 225, which is i = 5, j = 0
    // and thus on the low border in v.
    const HyxMathPoint met = points[points.size() / 3];
    if ((met - HyxMathO).Norm() > 1e5) continue;
    // The two offsets point opposite ways along one direction, (6, -2, 4) being twice (3, -1, 2),
    // so the line passes through the point at a third of its length.
    const HyxCurve* const line = Line(met - HyxMathVector(3, -1, 2), met + HyxMathVector(6, -2, 4));
    EXPECT_TRUE(Filter::IsIntersectionPossible(newest.get(), geometry, line, 0, anyBoxes));
    EXPECT_TRUE(Filter::IsIntersectionPossible(nullptr, line, geometry, 0, anyBoxes));
  }
}

// Beside the short side of its base the offset swings round within a hair.
TEST_F(Prefilter, BoxesHoldAnOffsetOfANearlySingularSurface) {
  constexpr double hair = 1e-7;
  // The first row is the short side, only 2e-7 long against 4 for the last one. Its middle point
  // is raised, which turns the normal along it.
  const HyxMathPoint rows[] = {{0, 0, 0}, {0, hair, hair}, {0, 2 * hair, 0}, {3, 0, 1}, {3, 2, 2},
                               {3, 4, 1}, {6, 0, 0},       {6, 2, 1},        {6, 4, 0}};
  HyxMathGridOfPoints grid(3, 3);
  for (int i = 0; i < 9; ++i) grid.SetPoint(i / 3, i % 3, rows[i]);
  const HyxKnotVector quadratic(2);
  const HyxSurface* const offset = creator.CreateOffsetSurface(
      2, creator.CreateNurbsSurface(quadratic, quadratic, 0, grid, nullptr, HyxParameterizationNew));
  std::vector<HyxMathPoint> points;
  // u falls from 1 by a factor of 0.6 each time to about 2e-9 at i = 39, and the last step takes 0
  // itself.
  for (double i = 0; i <= 40; ++i)   // ever closer to that side
    for (double j = 0; j <= 40; ++j)
      points.push_back(offset->EvalPoint(offset->CreateParam(i < 40 ? std::pow(0.6, i) : 0, j / 40)));
  ExpectHeld(offset, points);
}

// What takes long is the user's own map. The offsets come so near to the axis of the bend that a look at small pieces
// must tell whether they turn over there.
TEST_F(Prefilter, TheBoxOfAnOffsetOfAnOffsetTakesNotMuchLongerThanThatOfOne) {
  // Counts the points mapped through it. The copy made by Duplicate shares the pointer, so the
  // work of duplicates lands in the same counter. `count` has to be set before the first Apply.
  struct CountedRoll : Roll {
    HyxMathNonLinearTransformation* Duplicate() const override { return new CountedRoll(*this); }
    HyxMathPoint Apply(const HyxMathPoint& point) const override {
      ++*count;
      return Roll::Apply(point);
    }
    int* count;
  };
  int count = 0;
  CountedRoll roll;
  roll.count = &count;
  HyxSurface* const sheet = creator.CreatePlane();
  sheet->SetLimits(LimitsOn(*sheet, 0, 20, 0, 100));
  HyxSurface* const bent = creator.CreateNonLinearTransfoSurface(roll, sheet);
  const auto boxOf = [&](const HyxSurface* surface) {
    // The argument is made before this reset, so points mapped while the offset was created don't
    // count.
    count = 0;
    return surface->GetBoundingBox();
  };
  const HyxMathBox ofOne = boxOf(creator.CreateOffsetSurface(-6, bent));
  const int countOfOne = count;
  // Two steps of -4 and -2 lead to the same surface as one of -6.
  const HyxMathBox ofTwo = boxOf(creator.CreateOffsetSurface(-2, creator.CreateOffsetSurface(-4, bent)));
  // Both demands hold the nested offset to the simple one: its box must cost less than 30 times as
  // many mapped points, and may not reach beyond the other.
  EXPECT_LT(count, 30 * countOfOne);
  EXPECT_TRUE(ofOne.IsContaining(ofTwo));
}

TEST_F(Prefilter, LeastDistanceIsNeverTooLarge) {
  const std::vector<Shape> shapes = MakeAllKinds();
  std::mt19937 random;
  std::uniform_int_distribution<size_t> any(0, shapes.size() - 1);
  for (int i = 0; i < 60; ++i) {
    const Shape &a = shapes[any(random)], &b = shapes[any(random)];
    // Sampled points can't lie nearer to each other than the shapes do, so the true least distance
    // is at most this, and a bound above it is wrong.
    double least = HyxMathInfinite;
    for (const HyxMathPoint& point : a.points)
      for (const HyxMathPoint& other : b.points) least = std::min(least, point.SquareDistanceTo(other));
    // The second round, with computesAll set, may only raise the bound.
    double ofTightest = 0;
    for (const unsigned char computesAll : {0, 1}) {
      const double bound = Filter::SquareDistanceMinorant(a.geometry, b.geometry, computesAll, anyBoxes);
      EXPECT_LE(bound, least * (1 + 1e-9) + 1e-9) << a.name << " " << b.name;
      EXPECT_GE(bound, ofTightest);
      ofTightest = bound;
    }
  }
}

TEST_F(Prefilter, RulesOutWhatOverlapsInItsPlainBoxes) {
  // U and V are at right angles, as -4 + 2 + 2 = 0, and slanted against all three axes, so plain
  // boxes around these shapes are far from tight.
  const HyxMathPlane tilted({1, 2, 3}, HyxMathVector(2, 1, 2), {-2, 2, 1});
  const struct {
    const char* name;
    const HyxGeometry *first, *second;
    // The true distances are 0.82, the root of 2/3, for the diagonals and 8 for the other two. A
    // single oriented box around the outer circle or the pipe also holds the inner shape, so there
    // it takes a cloud to tell them apart.
    double distance;   // as little as a good box tells
  } cases[] = {
      {"parallel diagonals", Line({0, 0, 0}, {9, 9, 9}), Line({0, 0, 1}, {9, 9, 10}), 0.7},
      {"circles inside each other", creator.CreateCircle(10, tilted, 0, Hyx2PI),
       creator.CreateCircle(2, tilted, 0, Hyx2PI), 7.8},
      {"pipe and its axis",
       creator.CreateCylinder({{1, 2, 3}, tilted.U, tilted.V, tilted.U ^ tilted.V}, 8, 0, Hyx2PI, 0, 9),
       Line(tilted.Origin, tilted.Origin + 9 * (tilted.U ^ tilted.V)), 7.5},
  };
  for (const auto& [name, first, second, distance] : cases) {
    SCOPED_TRACE(name);
    EXPECT_TRUE(Filter::IsIntersectionPossible(newest.get(), first, second));   // no tighter boxes are kept yet
    // Makes the tighter boxes and keeps them, which is why the call with the default arguments
    // further down says no as well, unlike the one above.
    EXPECT_FALSE(Filter::IsIntersectionPossible(newest.get(), first, second, 0, anyBoxes));
    EXPECT_GE(Filter::SquareDistanceMinorant(first, second, 0, anyBoxes), distance * distance);
    EXPECT_FALSE(Filter::IsIntersectionPossible(newest.get(), first, second));
    EXPECT_TRUE(Filter::IsIntersectionPossible(newest.get(), first, second, distance, keptBoxes));
    EXPECT_TRUE(Filter::IsIntersectionPossible(newest.get(), first, first));
  }
}

// Single precision moves boxes by more than the resolution there.
TEST_F(Prefilter, LinesThatCrossFarFromTheOriginAreNeverRuledOut) {
  std::mt19937 random;
  std::uniform_real_distribution<double> anywhere(-9e4, 9e4), anyway(-1, 1);
  for (int i = 0; i < 100; ++i) {
    // Up to 9e4 in each coordinate, where neighbouring floats can lie 1/128 apart.
    const HyxMathPoint crossing(anywhere(random), anywhere(random), anywhere(random));
    // The crossing is the middle of each line, so any two of them meet there whatever their
    // directions.
    const auto lineThroughIt = [&] {
      const HyxMathVector half(anyway(random), anyway(random), anyway(random));
      return Line(crossing - half, crossing + half);
    };
    EXPECT_TRUE(Filter::IsIntersectionPossible(nullptr, lineThroughIt(), lineThroughIt(), 0, anyBoxes));
  }
}

TEST_F(Prefilter, KeptBoxesFollowEveryChange) {
  HyxCircle* const circle = creator.CreateCircle(5, HyxMathOIJ, 0, 3);
  HyxSurface* const pipe = creator.CreateTabulatedCylinder(circle, HyxMathK, 0, 7);
  const HyxCurve* const onPipe = creator.CreatePLine(pipe->CreateParam(0, 0), pipe->CreateParam(8, 6), pipe);
  HyxNurbsCurve* const wave = Wave.MakeCurve(creator);
  // Each case works on what the one before left. `changed` names the objects whose kept boxes the
  // change must end, also those that rest on a changed support: the radius of the circle reaches
  // the pipe and the curve on it.
  const struct {
    const char* name;
    std::function<void()> change;
    std::vector<const HyxGeometry*> changed;
  } cases[] = {
      {"limits",
       [&] {
         circle->SetLimits({circle->CreateParam(1), circle->CreateParam(14), HyxVerificationOn});
         wave->SetLimits({wave->CreateParam(3), wave->CreateParam(4), HyxVerificationOn});
       },
       {circle, wave}},
      {"definition, also of a support", [&] { circle->SetRadius(8); }, {circle, pipe, onPipe}},
      {"move in place",
       [&] {
         wave->ApplyTransformation({{}, {5, -3, 2}});
       },
       {wave}},
      {"end of all data that can be made again", [&] { wave->IsQelKb()->DestroyOptData(); }, {wave}},
  };
  for (const auto& [name, change, changed] : cases) {
    SCOPED_TRACE(name);
    HyxMathOBB kept, fresh;
    HyxMathOBBCloud cloud;
    for (const HyxGeometry* geometry : changed) {
      Filter::IsIntersectionPossible(newest.get(), geometry, pipe);   // keeps the plain boxes, and tells nobody
      EXPECT_FALSE(Keeps(geometry, HyxMathAdvancedBoxAABB));
      // Fills both caches first; otherwise finding them empty after the change would prove
      // nothing.
      geometry->GetAdvancedBoundingBox(kept);
      geometry->GetAdvancedBoundingBox(cloud);
    }
    change();
    for (const HyxGeometry* geometry : changed) {
      EXPECT_FALSE(Keeps(geometry, HyxMathAdvancedBoxOBB) || Keeps(geometry, HyxMathAdvancedBoxOBBCloud));
      geometry->GetAdvancedBoundingBox(kept);
      // Throws away the box just made, so that `fresh` is computed anew and shows whether anything
      // stale went into `kept`.
      geometry->IsQelKb()->DestroyOptData();
      geometry->GetAdvancedBoundingBox(fresh);
      EXPECT_EQ(kept.Center.DistanceTo(fresh.Center) + (kept.HalfExtents - fresh.HalfExtents).Norm(), 0);
      HyxMathAABB plain;
      geometry->GetAdvancedBoundingBox(plain);
      const HyxMathBox box = geometry->GetBoundingBox();
      EXPECT_EQ(plain.Box.Low.DistanceTo(box.Low) + plain.Box.High.DistanceTo(box.High), 0);
    }
  }
}

}
