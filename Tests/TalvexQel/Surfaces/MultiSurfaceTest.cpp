/*
 * Builds grids of surface patches and checks that a HyxMultiSurface behaves like one surface over
 * one pair of global parameters. The two sample grids have a known shape: the hills are cut out of
 * a single surface, which serves as the reference, and the tube follows a formula. Points and
 * lines computed through the grid are compared with these. Other tests cover refused input,
 * closure, extension of borders, streaming and the developer output. Closure is a stored state of
 * the grid, so the line tests ask for it before they draw round the tube.
 */
#include "HyxListOfHyxSurLimits.h"
#include "HyxListOfHyxSurfaces.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Nurbs.h"
#include "TestReplay.h"
#include <limits>
#include <list>
#include <random>

namespace {

// Measured along the surface. The parameters of the tube along U are arc lengths, so a change of U
// by this value moves a point by the same distance.
constexpr double resolution = 1e-3;

class MultiSurfaceTest : public WithFactory {
protected:
  typedef std::unique_ptr<HyxMultiSurface> MultiSurface;
  typedef std::function<HyxMathPoint(double u, double v)> Formula;   // by the global parameters

  // The bicubic hills in 3 columns and 2 rows. Their global parameters begin at 0, and those of the hills at (2, 0).
  MultiSurface MakeHills(bool hasOwnParameters) {
    // The columns are 2.5, 0.8 and 3.7 wide and the rows 2.2 and 2.8 high, so the global
    // parameters run over [0, 7] x [0, 5]. The unequal sizes reveal a mix-up of patches.
    const double u[] = {2, 4.5, 5.3, 9}, v[] = {0, 2.2, 5};
    HyxNurbsSurface* const hills = Hills.MakeSurface(creator);
    HyxListPtrHyxSurface surfaces;
    // The list of limits below holds pointers to these elements. A std::list leaves them in place
    // as it grows, whereas a vector could move them.
    std::list<HyxSurLimits> parts;
    HyxListPtrHyxSurLimits limits;
    for (int iU = 0; iU < 3; ++iU) {
      for (int iV = 0; iV < 2; ++iV) {
        parts.push_back({{u[iU], v[iV]}, {u[iU + 1], v[iV + 1]}, hills->GetParamReference(), HyxVerificationOn});
        limits.Append(&parts.back());
        HyxMathNurbsBipar piece(hills, &parts.back(), HyxGetDefaultTolerance());
        // Shifts the piece so that its own parameters begin at 0. The scale stays 1, hence the
        // derivatives remain those of the hills.
        piece.ChangeParametricSpaceU(1, -u[iU]);
        piece.ChangeParametricSpaceV(1, -v[iV]);
        // V runs fastest: the patch (iU, iV) gets the place 2 * iU + iV. Without own parameters
        // the same surface is appended six times, and only the limits tell the patches apart.
        surfaces.Append(hasOwnParameters ? piece.ConvertToNurbsSurface(factory, HyxParameterizationNew) : hills);
      }
    }
    // Pieces converted to surfaces of their own end where the patch ends, so they need no separate
    // limits.
    return std::make_unique<HyxMultiSurface>(3, 2, &surfaces, hasOwnParameters ? nullptr : &limits);
  }

  // A cylinder of radius 2 and height 7 in 3 columns and 2 rows. Each patch begins at the parameters (0, 0), and is
  // a third of a cylinder of its own.
  static constexpr double third = 2 * Hyx2PI / 3, heights[] = {4, 3};
  MultiSurface MakeTube() {
    // The grid starts without surfaces and is filled patch by patch, the other way to build one
    // besides the lists in MakeHills.
    auto grid = std::make_unique<HyxMultiSurface>(3, 2);
    for (int iU = 0; iU < 3; ++iU) {
      for (int iV = 0; iV < 2; ++iV) {
        // Column 1 begins at 120 degrees and column 2 at 240. The first axis direction points to
        // where the patch begins, so the end of a column meets the beginning of the next, and the
        // last one meets the first.
        const double angle = iU * Hyx2PI / 3;
        const HyxMathAxis axis({0, 0, iV * heights[0]}, {std::cos(angle), std::sin(angle), 0},
                               {-std::sin(angle), std::cos(angle), 0}, HyxMathK);
        // The bounds are given as angles, but the parameters of the patch are arc lengths: at
        // radius 2 the angle Hyx2PI / 3 becomes the parameter 2 * Hyx2PI / 3, which is third.
        HyxSurface* const surface = creator.CreateCylinder(axis, 2, 0, Hyx2PI / 3, 0, heights[iV]);
        grid->SetSurface(iU, iV, surface, surface->GetLimits());
      }
    }
    return grid;
  }
  // Halving u turns the arc length at radius 2 into an angle. One turn is 2 * Hyx2PI, or 3 *
  // third, and the formula goes on periodically beyond it on both sides.
  static HyxMathPoint OnTube(double u, double v) { return {2 * std::cos(u / 2), 2 * std::sin(u / 2), v}; }

  static HyxMathPoint PointAt(const HyxMultiSurface& grid, double u, double v) {
    HyxMultiSurParam position;
    HyxMathPoint point;
    grid.CreateParam(u, v, position);
    grid.EvalPoint(position, point);
    return point;
  }

  // Draws the line, checks that it lies on the segment without gaps, and answers the number of its pieces.
  static int DrawLine(const HyxMultiSurface& grid, const Formula& formula, const HyxMathPoint2D& a,
                      const HyxMathPoint2D& b) {
    // The pieces are expected in the order from a to b, each parameterized by its length in the
    // global parameter plane. That is what allows their extents to be added up below.
    HyxListPtrHyxPCurve lines;
    EXPECT_EQ(grid.CreatePLine(a, b, lines), S_OK);
    const double length = a.DistanceTo(b);
    double covered = 0;
    for (const HyxPCurve* const line : lines) {
      double low, high;
      line->GetLimits().GetExtremities(low, high);
      // The ends of neighbouring pieces show a gap or a wrong order, and the point at 0.3 shows a
      // piece that runs backwards or unevenly.
      for (const double ratio : {0.0, 0.3, 1.0}) {
        // For the line from (1, 1) to (turn - 1, 1) the first piece has the length third - 1,
        // about 3.19, so the second one is expected to begin at u = 1 + 3.19 = third. Points a and
        // b must differ, as length is a divisor.
        const HyxMathPoint2D expected = a + (covered + ratio * (high - low)) / length * (b - a);
        const HyxMathPoint point = line->EvalPoint(line->CreateParam(std::lerp(low, high, ratio)));
        EXPECT_LT(point.DistanceTo(formula(expected.x, expected.y)), 1e-9) << covered << ' ' << ratio;
      }
      covered += high - low;
    }
    // Without this a line that stops early would pass, since the loop sees just the pieces that
    // exist.
    EXPECT_NEAR(covered, length, 1e-9);
    return lines.Size();
  }

  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
};

}

// Runs for both ways to describe the patches, as limits on one shared surface and as separate
// surfaces, which must give the same results.
TEST_F(MultiSurfaceTest, IsTheSurfaceThatItWasCutFrom) {
  const HyxSurface& hills = *Hills.MakeSurface(creator);
  for (const bool hasOwnParameters : {false, true}) {
    SCOPED_TRACE(hasOwnParameters);
    const MultiSurface grid = MakeHills(hasOwnParameters);
    const HyxMathFunctionXY *x, *y, *z;
    grid->GetGlobalEquation(x, y, z);
    // The default seed repeats the same positions in every run.
    std::mt19937 random;
    std::uniform_real_distribution<double> ratio(0, 1);
    for (int i = 0; i < 200; ++i) {
      const double u = 7 * ratio(random), v = 5 * ratio(random);
      // Column 0 begins at u = 2 on the hills, so the global u = 0 corresponds to 2 there. V needs
      // no shift.
      const HyxSurParam onHills = hills.CreateParam(u + 2, v);
      const HyxMultiSurParam position(u, v, grid.get());
      HyxMathPoint point;
      HyxMathVector du, dv, hillsDu, hillsDv;
      HyxMathDirection normal;
      grid->EvalPoint(position, point);
      grid->EvalFirstDeriv(position, du, dv);
      grid->EvalNormal(position, normal);
      hills.EvalFirstDeriv(onHills, hillsDu, hillsDv);
      EXPECT_LT(point.DistanceTo(hills.EvalPoint(onHills)), 1e-12);
      EXPECT_LT(point.DistanceTo({x->Eval(u, v), y->Eval(u, v), z->Eval(u, v)}), 1e-12);
      EXPECT_LT((du - hillsDu).Norm() + (dv - hillsDv).Norm() + (normal - hills.EvalNormal(onHills)).Norm(), 1e-11);
      // The way back: the patch and the local parameters held by the position must add up to the
      // global parameters it was made from.
      double globalU, globalV;
      position.GetParam(globalU, globalV);
      EXPECT_LT(std::abs(globalU - u) + std::abs(globalV - v), 1e-14);
    }
  }
}

TEST_F(MultiSurfaceTest, GivesABorderToTheLowerPatchAndGoesOnBeyondItsEnds) {
  const MultiSurface grid = MakeTube();
  // A position on a border belongs to the patch before it, in both directions at once: (third, 4)
  // is the far corner of patch (0, 0). Past it, (third + 1, 5) becomes (1, 1) in patch (1, 1).
  // Outside the grid the outermost patch is continued: v = 8 lies 4 above the beginning of row 1,
  // although that row is 3 high.
  const struct {
    double globalU, globalV;
    int iU, iV;
    double u, v;
  } cases[] = {{third, 4, 0, 0, third, 4},
               {third + 1, 5, 1, 1, 1, 1},
               {-1, -2, 0, 0, -1, -2},
               {3 * third + 1, 8, 2, 1, third + 1, 4}};
  for (const auto& expected : cases) {
    double u, v;
    int iU, iV;
    HyxMultiSurParam(expected.globalU, expected.globalV, grid.get()).GetParam(u, v, iU, iV);
    EXPECT_EQ(std::pair(iU, iV), std::pair(expected.iU, expected.iV));
    EXPECT_LT(std::abs(u - expected.u) + std::abs(v - expected.v), 1e-14);
  }
}

TEST_F(MultiSurfaceTest, RefusesWhatItCannotHold) {
  HyxSurface* const plane = creator.CreatePlane();
  const HyxSurLimits square({0, 0}, {1, 1}, plane->GetParamReference(), HyxVerificationOn);
  const HyxSurLimits flat({0, 0}, {1, 0}, plane->GetParamReference(), HyxVerificationOn);
  const double nan = std::numeric_limits<double>::quiet_NaN();
  // A comparison with NaN is false, so a test for "end not above start" alone would let these
  // limits pass. They are created without verification in order to reach the grid.
  const HyxSurLimits unknown({0, 0}, {1, nan}, plane->GetParamReference(), HyxVerificationOff);
  HyxSurface* const surfaces[] = {plane, nullptr};
  const HyxListPtrHyxSurface one(surfaces, 1), withNull(surfaces, 2);
  // Two patches but one surface: the grid stays incomplete, which the last check needs.
  HyxMultiSurface grid(2, 1, plane, square);
  const auto tooSmall = InputError(HyxTalvexInputError::InvalidInputValueLargerThanR);
  const auto outside = InputError(HyxTalvexInputError::InvalidInputValueBeetweenI);
  // The product of the counts isn't enough to judge them: -1 * -1 gives 1, and 2^16 * 2^16 is
  // 2^32, which does not fit into 32 bits.
  for (const auto& [countU, countV] : {std::pair(0, 1), {1, 0}, {-1, -1}, {1 << 16, 1 << 16}})
    EXPECT_EQ(Refusal([&] { HyxMultiSurface(countU, countV); }), tooSmall) << countU;
  EXPECT_EQ(Refusal([&] { HyxMultiSurface(2, 1, &one, nullptr); }), tooSmall);
  EXPECT_EQ(Refusal([&] { HyxMultiSurface(2, 1, &withNull, nullptr); }), tooSmall);
  EXPECT_EQ(Refusal([&] { grid.SetSurface(2, 0, plane, square); }), outside);
  EXPECT_EQ(Refusal([&] { grid.GetSurface(0, -1); }), outside);
  EXPECT_EQ(Refusal([&] { grid.SetSurface(1, 0, plane, flat); }), tooSmall);
  EXPECT_EQ(Refusal([&] { grid.SetSurface(1, 0, plane, unknown); }), tooSmall);
  EXPECT_EQ(Refusal([&] { PointAt(grid, 0.5, 0.5); }), tooSmall) << "one patch is missing";
}

// The state goes both ways: the caller passes a request in it and finds in it afterwards where the
// answer came from.
TEST_F(MultiSurfaceTest, KnowsWhereItIsClosed) {
  const MultiSurface tube = MakeTube();
  int state = 0;
  EXPECT_TRUE(tube->IsC0ClosedU(&state));
  EXPECT_EQ(state, HyxMultiSurface::Computed);
  EXPECT_FALSE(tube->IsC0ClosedV());

  // It has opened, which is noticed on request only.
  HyxSurface* const last = tube->GetSurface(2, 0);
  // Shortens one patch of the lower row by 0.002, twice the resolution. The upper row still
  // closes, so a single open row is enough to open the grid.
  tube->SetSurface(2, 0, last, {last->CreateParam(0, 0), last->CreateParam(third - 2 * resolution, 4), {}});
  EXPECT_TRUE(tube->IsC0ClosedU());
  state = HyxMultiSurface::ComputeAgain;
  EXPECT_FALSE(tube->IsC0ClosedU(&state));
  // An imposed answer outranks the geometry: even a request to compute again returns it, though
  // the gap is still there.
  tube->SetClosedU(1);
  state = HyxMultiSurface::ComputeAgain;
  EXPECT_TRUE(tube->IsC0ClosedU(&state));
  EXPECT_EQ(state, HyxMultiSurface::Imposed);
}

TEST_F(MultiSurfaceTest, ExtendsItsOpenBorders) {
  const auto limitsOf = [](const HyxMultiSurface& grid, int iU, int iV) {
    std::array<double, 4> bounds;
    grid.GetSurfaceExtremities(iU, iV, bounds[0], bounds[1], bounds[2], bounds[3]);
    return bounds;
  };
  const MultiSurface tube = MakeTube();
  EXPECT_TRUE(tube->CanExtendLimits(0.5, 0));
  // Here the extension is relative: half of the height 4 gives -2 at the bottom, and half of 3
  // gives 4.5 at the top. Borders between patches stay where they are.
  tube->ExtendLimits(0.5, 0);
  EXPECT_EQ(limitsOf(*tube, 1, 0), (std::array{0.0, -2.0, third, 4.0}));
  EXPECT_EQ(limitsOf(*tube, 1, 1), (std::array{0.0, 0.0, third, 4.5}));
  // Absolute lengths this time, 1 below and 2 above: -2 becomes -3 and 4.5 becomes 6.5. The 9s for
  // U have no effect, because the tube is closed there and has no border to move.
  tube->ExtendLimits(9, 1, 9, 2);
  EXPECT_EQ(limitsOf(*tube, 2, 0), (std::array{0.0, -3.0, third, 4.0}));
  EXPECT_EQ(limitsOf(*tube, 2, 1), (std::array{0.0, 0.0, third, 6.5}));

  const MultiSurface hills = MakeHills(false);
  EXPECT_FALSE(hills->CanExtendLimits(1, 1)) << "they are as large as their surface";
  // The call is made all the same and must leave the limits as they were.
  hills->ExtendLimits(1, 1);
  EXPECT_EQ(limitsOf(*hills, 0, 0), (std::array{2.0, 0.0, 4.5, 2.2}));
}

TEST_F(MultiSurfaceTest, DrawsStraightLines) {
  const MultiSurface tube = MakeTube();
  ASSERT_TRUE(tube->IsC0ClosedU());
  const double turn = 3 * third;
  // The count is that of patches crossed, without pieces of zero length: a line through a corner
  // goes directly to the diagonal patch. From -2 * turn - 1 to 3 * turn + 1 there are 15 whole
  // columns and one part at either end, and crossing v = 4 splits one of them: 15 + 2 + 1 = 18.
  const struct {
    const char* name;
    HyxMathPoint2D a, b;
    int count;
  } cases[] = {{"in one patch", {1, 1}, {2, 3}, 1},
               {"along U", {1, 1}, {turn - 1, 1}, 3},
               {"back along U", {turn - 1, 1}, {1, 1}, 3},
               {"along V, on a border", {third, 0}, {third, 7}, 2},
               {"from border to border", {third, 4}, {2 * third, 4}, 1},
               {"through a corner", {third - 1, 3}, {third + 1, 5}, 2},
               {"back through a corner", {third + 1, 3}, {third - 1, 5}, 2},
               {"through the seam", {turn - 1, 1}, {turn + 1, 1}, 2},
               {"back through the seam", {0, 1}, {-third, 1}, 1},
               {"several times round", {-2 * turn - 1, 1}, {3 * turn + 1, 6}, 18},
               {"from the last turn", {999 * turn, 1}, {998 * turn + 1, 2}, 3}};
  for (const auto& [name, a, b, count] : cases) {
    SCOPED_TRACE(name);
    EXPECT_EQ(DrawLine(*tube, OnTube, a, b), count);
  }

  std::mt19937 random;
  const auto at = [&](double low, double high) { return std::uniform_real_distribution(low, high)(random); };
  const MultiSurface hills = MakeHills(true);
  const Formula onHills = [](double u, double v) { return Hills(u + 2, v); };
  // The lines on the hills stay within [0, 7] x [0, 5]. Those on the tube may go almost four turns
  // either way in U, but not beyond [0, 7] in V, where it is open.
  for (int i = 0; i < 100; ++i) {
    DrawLine(*hills, onHills, {at(0, 7), at(0, 5)}, {at(0, 7), at(0, 5)});
    DrawLine(*tube, OnTube, {at(-50, 50), at(0, 7)}, {at(-50, 50), at(0, 7)});
  }
}

TEST_F(MultiSurfaceTest, DrawsNoLineThatLeavesIt) {
  const MultiSurface tube = MakeTube();
  ASSERT_TRUE(tube->IsC0ClosedU());
  const double nan = std::numeric_limits<double>::quiet_NaN(), infinity = std::numeric_limits<double>::infinity();
  HyxListPtrHyxPCurve lines;
  // All lines start at (1, 1), so the first end gives a line without length. The others leave the
  // open top, are not finite, or lie more than 1000 turns away.
  for (const HyxMathPoint2D& end : std::vector<HyxMathPoint2D>{
           {1, 1}, {1, 8}, {nan, 1}, {1, nan}, {infinity, 1}, {1, infinity}, {1001 * 3 * third, 1}, {1e300, 1}})
    EXPECT_EQ(tube->CreatePLine({1, 1}, end, lines), E_FAIL) << end.x << ' ' << end.y;
  EXPECT_EQ(tube->CreatePLine({1, -5}, {1, 1}, lines), S_OK) << "the start is moved to the border";
  // The list is shared with the refused calls above, so none of their pieces may be left in it.
  // Its index starts at 1.
  ASSERT_EQ(lines.Size(), 1);
  EXPECT_LT(lines[1]->EvalPoint(lines[1]->GetStartLimit()).DistanceTo(OnTube(1, 0)), 1e-12);
}

TEST_F(MultiSurfaceTest, ComesBackFromAStream) {
  const MultiSurface tube = MakeTube();
  tube->SetSurface(2, 1, tube->GetSurface(1, 1), tube->GetSurface(1, 1)->GetLimits());   // one surface twice
  tube->SetName("tube");
  tube->SetClosedU(1);
  // Asked for its effect only: V is then stored as computed while U is imposed, and both states
  // must survive the stream.
  tube->IsC0ClosedV();
  HyxQelStream stream;
  tube->Stream(stream);

  HyxGeoFactory* const target = HyxCreateQelContainer();
  // Three ways to name the container for the surfaces: an existing one, a null pointer that
  // receives the one created, and no argument at all.
  HyxGeoFactory* given[] = {target, nullptr, nullptr};
  HyxGeoFactory** const arguments[] = {&given[0], &given[1], nullptr};
  for (HyxGeoFactory** const argument : arguments) {
    stream.Reset();
    const MultiSurface read(HyxMultiSurface::UnStream(stream, argument));
    ASSERT_TRUE(read);
    HyxGeoFactory* const ofSurfaces = read->GetSurface(0, 0)->GetContainer(1, HyxQelExplicit);
    if (argument) { EXPECT_EQ(*argument, ofSurfaces); }
    EXPECT_EQ(read->GetName(), "tube");
    int stateU = 0, stateV = 0;
    EXPECT_TRUE(read->IsC0ClosedU(&stateU));
    EXPECT_FALSE(read->IsC0ClosedV(&stateV));
    EXPECT_EQ(std::pair(stateU, stateV), std::pair(-1, 1));
    // A surface used in two patches is read once and shared again, not doubled.
    EXPECT_EQ(read->GetSurface(1, 1), read->GetSurface(2, 1));
    // The distance must be exactly 0, as the numbers are expected back without rounding.
    for (double u = 0.1; u < 12; u += 0.7)
      for (double v = 0.1; v < 7; v += 0.7) EXPECT_EQ(PointAt(*read, u, v).DistanceTo(PointAt(*tube, u, v)), 0);
    HyxCloseQelContainer(ofSurfaces);   // before the multi-surface ends
  }
  // The target has been closed in the first round, so only its address is compared.
  EXPECT_EQ(given[0], target);
}

// A record of two patches, as each version has written it.
TEST_F(MultiSurfaceTest, ReadsOlderRecordsAndRefusesDamagedOnes) {
  HyxSurface* const plane = creator.CreatePlane();
  HyxIQelObject* const line = factory->CreateLine(HyxMathO, HyxMathI);
  const HyxSurLimits square({0, 0}, {1, 1}, plane->GetParamReference(), HyxVerificationOn);
  const HyxSurLimits flat({0, 0}, {1, 0}, plane->GetParamReference(), HyxVerificationOn);
  // The record has countU columns of 2 rows but two surfaces, so only one column fits. With 1 <<
  // 30 columns the number of patches would be 2^31, too many for a signed 32-bit integer.
  const struct {
    const char* name;
    short version;
    int countU;
    HyxIQelObject* second;
    HyxSurLimits limits;
    bool isSound;
  } cases[] = {{"current", 2, 1, plane, square, true},
               {"first version", 1, 1, plane, square, true},
               {"no columns", 2, 0, plane, square, false},
               {"too many columns", 2, 1 << 30, plane, square, false},
               {"one more column", 2, 2, plane, square, false},
               {"a missing surface", 2, 1, nullptr, square, false},
               {"a line as a surface", 2, 1, line, square, false},
               {"limits without extent", 2, 1, plane, flat, false}};
  for (const auto& [name, version, countU, second, limits, isSound] : cases) {
    SCOPED_TRACE(name);
    HyxQelStream stream;
    // The order of these writes is the format: version, counts, name, all surfaces together, the
    // limits per patch, the closure states, then the closure flags. Version 1 has no states but
    // does have the flags.
    stream.WriteShort(version);
    stream.WriteLong(countU);
    stream.WriteLong(2);
    stream.WriteString("");
    HyxIQelObject* const surfaces[] = {plane, second};
    stream.WriteGeometryKb(surfaces, 2);
    stream.WriteSurLimits(square);
    stream.WriteSurLimits(limits);
    if (version > 1) stream.WriteLong(HyxMultiSurface::Imposed);
    if (version > 1) stream.WriteLong(HyxMultiSurface::Computed);
    stream.WriteBoolean(1);
    stream.WriteBoolean(0);

    // Whole, and cut at any byte.
    const unsigned long long length = stream.GetLength();
    std::string bytes(length, '\0');
    unsigned long long copied;
    stream.GetMemoryCopy(length, bytes.data(), copied);
    // A sound record is tried at every length from 0 up and must be refused until its last byte is
    // there. A damaged one is tried whole only, since it has to fail even then.
    for (unsigned long long left = isSound ? 0 : length; left <= length; ++left) {
      HyxQelStream cut(bytes.data(), left);
      const MultiSurface read(HyxMultiSurface::UnStream(cut, nullptr));
      ASSERT_EQ(read != nullptr, isSound && left == length) << left;
      if (!read) continue;
      EXPECT_TRUE(read->IsC0ClosedU());
      // Without a target the surfaces were read into a container of their own, which has to be
      // closed here.
      HyxCloseQelContainer(read->GetSurface(0, 0)->GetContainer(1, HyxQelExplicit));
    }
  }
}

// The surfaces of a replay go with it. Those that have been copied are removed from it, also one that fills all
// patches.
TEST_F(MultiSurfaceTest, LeavesTheFactoryOfAReplayOpen) {
  const HyxKept<TestReplay> replay(new TestReplay);
  const MultiSurface hills = MakeHills(false);   // one surface in all patches
  HyxQelStream stream;
  stream.GetImpl()->SetDedicatedToReplay(replay.get());
  hills->Stream(stream);
  stream.Reset();
  // Null asks for the container that the stream provides, here that of the replay. The second
  // reading names the test's factory instead, so its surfaces have to be copied there.
  HyxGeoFactory* ofReplay = nullptr;
  const MultiSurface first(HyxMultiSurface::UnStream(stream, &ofReplay));
  ASSERT_TRUE(first);
  stream.Reset();
  HyxGeoFactory* target = factory;
  const MultiSurface copied(HyxMultiSurface::UnStream(stream, &target));
  ASSERT_TRUE(copied);
  EXPECT_EQ(copied->GetSurface(2, 1)->GetContainer(1, HyxQelExplicit), factory);
  // The copying must not close the replay's container, because the first grid still uses the
  // surfaces in it.
  EXPECT_FALSE(ofReplay->IsNull());
  // Both grids end after this, the first one when its surfaces are already gone.
  replay->Close();
}

TEST_F(MultiSurfaceTest, ShowsItselfToDevelopers) {
  HyxSurface* const plane = creator.CreatePlane();
  const HyxSurLimits strip({-5000, 1}, {9000, 3.5}, plane->GetParamReference(), HyxVerificationOn);
  HyxMultiSurface grid(1, 1, plane, strip);
  grid.SetClosedV(1);
  std::ostringstream text;
  HyxQelOutput output(&text);
  grid.Dump(output);
  const std::string dump = text.str();
  // The first line is left out of the comparison, which begins at the first line break.
  EXPECT_EQ(dump.substr(dump.find('\n')),
            "\n  Nu x Nv : 1 , 1\n u=0 | tag= " + std::to_string(plane->GetPersistentTag()) +
                " limits=  U[ -5000 | 9000 ] x  V[ 1 | 3.5 ] \n | 0 | 14000 | \n | 0 | 2.5 | \n"
                "Closed on V = 1\n End MultiSurface \n");

  const int red[] = {15, 0, 0}, blue[] = {0, 0, 15};
  grid.SetColoursAndPlot(red, blue);
  // Plotting cuts the plane to a size that can be shown: U from -5000 to 9000 has its middle at
  // 2000, and 1000 is kept on either side. V is only 2.5 long and stays whole.
  double lowU, lowV, highU, highV;
  plane->GetLimits().GetExtremities(lowU, lowV, highU, highV);
  EXPECT_EQ((std::array{lowU, lowV, highU, highV}), (std::array{1000.0, 1.0, 3000.0, 3.5}));
}
