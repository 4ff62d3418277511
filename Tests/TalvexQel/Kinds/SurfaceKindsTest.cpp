// What every kind of surface must do: values, positions, limits, equations and boxes.
#include "TalvexQel/SurfaceKinds.h"

// Rows for every TEST_P of SurfaceKindTest linked into the program, those in
// SurfaceKindsObjectTest.cpp included. A second instantiation there would run the tests twice.
INSTANTIATE_TEST_SUITE_P(Every, SurfaceKindTest, testing::ValuesIn(SurfaceKinds()),
                         [](const auto& info) { return info.param.name; });

namespace {

using Jet = std::array<HyxMathVector, 10>;   // point; u, v; uu, uv, vv; uuu, uuv, uvv, vvv

// Puts a position's values in the order of Jet. The point is stored as a vector from the origin,
// so that all ten entries can be subtracted and compared alike.
Jet JetOf(const HyxSurface& surface, const HyxSurParam& position) {
  Jet jet;
  jet[0] = surface.EvalPoint(position) - HyxMathO;
  surface.EvalFirstDeriv(position, jet[1], jet[2]);
  surface.EvalSecondDeriv(position, jet[3], jet[4], jet[5]);
  surface.EvalThirdDeriv(position, jet[6], jet[7], jet[8], jet[9]);
  return jet;
}

// The tolerance is absolute for small values and relative for large ones: with 1e-9, a due value
// of length 99 may be missed by 1e-7. A NaN fails, as its comparison is false. T() stands for the
// origin, which lets points be measured as well as vectors.
template <class T> testing::AssertionResult Near(const T& found, const T& due, double tolerance = 1e-9) {
  if ((found - due).Norm() <= tolerance * (1 + (due - T()).Norm())) return testing::AssertionSuccess();
  return testing::AssertionFailure() << found.x << " " << found.y << " " << found.z << " in place of " << due.x << " "
                                     << due.y << " " << due.z;
}

void ExpectBox(const SurfaceKind::Box& found, const SurfaceKind::Box& due) {
  for (const auto bound :
       {&SurfaceKind::Box::lowU, &SurfaceKind::Box::highU, &SurfaceKind::Box::lowV, &SurfaceKind::Box::highV})
    EXPECT_NEAR(found.*bound, due.*bound, 1e-9 * (1 + std::abs(due.*bound)));
}

std::string Where(const HyxMathPoint2D& global) {
  return "at " + std::to_string(global.x) + ", " + std::to_string(global.y);
}

}

TEST_P(SurfaceKindTest, FollowsItsFormula) {
  EXPECT_TRUE(surface->IsATypeOf(kind.type) && surface->IsATypeOf(HyxSurfaceType) && !surface->IsATypeOf(HyxCurveType));
  for (const HyxMathPoint2D& at : Grid(window, 8))
    EXPECT_TRUE(Near(PointAt(at), kind.formula(at.x, at.y))) << Where(at);
  EXPECT_EQ(surface->IsClosedU(), kind.isClosedU);
  EXPECT_EQ(surface->IsClosedV(), kind.isClosedV);
}

TEST_P(SurfaceKindTest, HasTheDerivativesThatDifferencesGive) {
  for (const auto& [i, j] : PatchesOf(LimitsOf(window))) {
    // Each patch is sampled on its own, as derivatives may jump from one patch to the next.
    const Box patch = Window(BoxOf(surface->GetInternalLimits(i, j)));
    const HyxMathPoint2D at = At(patch, 0.37, 0.71);
    SCOPED_TRACE(Where(at));
    const Jet jet = JetOf(*surface, Param(at));
    for (const bool inV : {false, true}) {
      // In a patch narrower than 1 the step shrinks with it: a width of 0.5 gives 5e-5. The
      // nearest border is 0.29 of the width away, so both neighbours lie in the same patch.
      const double step = 1e-4 * std::min(1.0, inV ? patch.highV - patch.lowV : patch.highU - patch.lowU);
      const HyxMathVector2D way = inV ? HyxMathVector2D(0, step) : HyxMathVector2D(step, 0);
      const Jet before = JetOf(*surface, Param(at - way));
      const Jet after = JetOf(*surface, Param(at + way));
      // Differentiates the six entries up to second order once more. Deriving entry k gives an
      // entry of the next order, whose place is k plus that order, plus one if it is derived by v.
      // So uv (k = 4) by v gives 4 + 3 + 1 = 8, uvv, and v (k = 2) by u gives 2 + 2 = 4, uv. Mixed
      // entries are thus reached by both ways.
      for (int k = 0; k < 6; ++k) {
        const int order = k == 0 ? 1 : (k < 3 ? 2 : 3);
        const int derived = k + order + inV;
        const double tolerance = 1e-5 + (order == 3 ? kind.thirdDerivativeError : 0);
        EXPECT_TRUE(Near(jet[derived], (after[k] - before[k]) / (2 * step), tolerance)) << "derivative " << derived;
      }
    }
    // The order of the factors matters, since v crossed with u would point to the other side.
    EXPECT_TRUE(Near(surface->EvalNormal(Param(at)), HyxMathDirection(jet[1] ^ jet[2])));
  }
}

TEST_P(SurfaceKindTest, HasANormalUpToItsBordersPolesIncluded) {
  const std::vector<HyxMathPoint2D> grid = Grid(window, 2);
  // At a pole a first derivative vanishes and the cross product gives no direction, so each border
  // normal is compared with the one a millionth of the window further in. Both grids have the same
  // layout, so equal indices belong together.
  const std::vector<HyxMathPoint2D> inside = Grid(Part(window, 1e-6, 1 - 1e-6, 1e-6, 1 - 1e-6), 2);
  for (size_t i = 0; i < grid.size(); ++i)
    EXPECT_TRUE(Near(surface->EvalNormal(Param(grid[i])), surface->EvalNormal(Param(inside[i])), 1e-2))
        << Where(grid[i]);
}

TEST_P(SurfaceKindTest, GivesTheSameValuesInEveryForm) {
  const Box part = Part(window, 0.13, 0.9, 0.21, 0.83);
  HyxSurEvalCommand all(upToThirdDerivatives);
  all.OrderEvalNormal();
  HyxSurEvalResult result;
  constexpr int rows = 9, columns = 10;   // more than are evaluated at once
  surface->EvalMultiple(LimitsOf(part), rows, columns, all, result);
  HyxMathGridOfPoints points(rows, columns);
  // One row of first holds u and v side by side for each column, hence the double width: column 4
  // has them at 8 and 9. The grid second is passed without a size and must come back with three
  // per column, at 12, 13 and 14 for that one.
  HyxMathGridOfVectors first(rows, 2 * columns), second;
  constexpr int allThreeGrids = 7;
  surface->Eval(LimitsOf(part), allThreeGrids, &points, &first, &second);

  for (int i = 0; i < rows; ++i)
    for (int j = 0; j < columns; ++j) {
      // Rows run along U and columns along V, both limits included: of the nine rows, row 0 is at
      // the low end, row 4 in the middle and row 8 at the high end.
      const HyxSurParam position = Param(At(part, i / (rows - 1.0), j / (columns - 1.0)));
      const Jet jet = JetOf(*surface, position);
      // One comes from a single evaluation and the other from the grid result; both must agree
      // with the separate calls gathered in jet.
      HyxSurEvalLocal locals[2];
      surface->EvalLocal(position, all, locals[0]);
      result.GetLocalResult(i, j, locals[1]);
      for (const HyxSurEvalLocal& local : locals) {
        const Jet found{local.GetPoint() - HyxMathO, local.GetFirstDerivU(),   local.GetFirstDerivV(),
                        local.GetSecondDerivU2(),    local.GetSecondDerivUV(), local.GetSecondDerivV2(),
                        local.GetThirdDerivU3(),     local.GetThirdDerivU2V(), local.GetThirdDerivUV2(),
                        local.GetThirdDerivV3()};
        for (int k = 0; k < 10; ++k) EXPECT_TRUE(Near(found[k], jet[k], 1e-9 + kind.thirdDerivativeError)) << k;
        EXPECT_TRUE(Near<HyxMathVector>(local.GetNormal(), surface->EvalNormal(position)));
      }
      EXPECT_TRUE(Near(points.GetPoint(i, j), HyxMathPoint(jet[0])));
      for (int k = 0; k < 2; ++k) EXPECT_TRUE(Near(first.GetPoint(i, 2 * j + k), jet[1 + k]));
      for (int k = 0; k < 3; ++k) EXPECT_TRUE(Near(second.GetPoint(i, 3 * j + k), jet[3 + k]));
    }
  // A grid reaches from limit to limit, so a single column is refused, and so are empty limits.
  EXPECT_EQ(Refusal([&] { surface->EvalMultiple(LimitsOf(part), 2, 1, all, result); }),
            InputError(HyxTalvexInputError::InvalidInputValueLargerThanI));
  EXPECT_EQ(Refusal([&] { surface->EvalMultiple({}, 2, 2, all, result); }),
            InputError(HyxTalvexInputError::InvalidInputObjectIsEmpty));
}

TEST_P(SurfaceKindTest, FindsThePositionOfItsPoints) {
  const HyxSurLimits limits = surface->GetLimits();
  for (const HyxMathPoint2D& at : Grid(window, 6)) {
    SCOPED_TRACE(Where(at));
    const HyxMathPoint point = PointAt(at);
    HyxSurParam found;
    ASSERT_EQ(surface->GetParam(point, found), HyxSurface::HyxOneSolution);
    // Compares points rather than parameters, because at a pole or a seam one point has several
    // positions. Compare has to know these as equal, and the search must still report one
    // solution.
    EXPECT_TRUE(Near(surface->EvalPoint(found), point));
    EXPECT_TRUE(surface->Compare(found, Param(at)));
    ASSERT_EQ(surface->GetParam(point, found, limits), HyxSurface::HyxOneSolution);
    EXPECT_TRUE(Near(surface->EvalPoint(found), point));
    EXPECT_TRUE(limits.IsContaining(found, 1e-9));
    EXPECT_EQ(found.GetReference(), surface->GetParamReference());
  }
}

TEST_P(SurfaceKindTest, TakesAPointWithinTheResolutionAndNoOther) {
  const HyxMathPoint2D at = At(window, 0.37, 0.71);
  const HyxMathPoint point = PointAt(at);
  const HyxMathVector normal = surface->EvalNormal(Param(at));
  HyxSurParam found;
  // The resolution is the border: 0.9 of it off the surface is accepted, and the foot of the point
  // is found, whereas 1.1 on either side is refused below.
  ASSERT_EQ(surface->GetParam(point + 0.9 * resolution * normal, found, surface->GetLimits()),
            HyxSurface::HyxOneSolution);
  EXPECT_LT(found.GetParams().DistanceTo(at), 1e-6);

  const HyxSurParam before = found;
  for (const HyxMathPoint& off : {point + 1.1 * resolution * normal, point - 1.1 * resolution * normal,
                                  HyxMathPoint(1e30, 0, 1e30), HyxMathPoint(NAN, 0, 0)})
    EXPECT_EQ(surface->GetParam(off, found), HyxSurface::HyxNoSolution);
  // The point lies on the surface but outside these limits: its U ratio 0.37 is below 0.5 and its
  // V ratio 0.71 above 0.6.
  EXPECT_EQ(surface->GetParam(point, found, LimitsOf(Part(window, 0.5, 0.9, 0.1, 0.6))), HyxSurface::HyxNoSolution);
  // None of the failed searches may have written to found.
  EXPECT_EQ(found, before);
  EXPECT_FALSE(surface->Compare(found, Param(At(window, 0.5, 0.5))));
}

TEST_P(SurfaceKindTest, FindsAPointOnAnIsoParametricCurve) {
  const HyxMathPoint2D at = At(window, 0.37, 0.71);
  const HyxSurParam lowV = Param(At(window, 0.37, 0.1));
  const HyxSurParam highV = Param(At(window, 0.37, 0.9));
  const HyxSurParam lowU = Param(At(window, 0.1, 0.71));
  const HyxSurParam highU = Param(At(window, 0.9, 0.71));
  double running = 0;
  // The bounds are given high first on purpose of the check: their order must not matter. On an
  // iso-U curve the running parameter is V.
  EXPECT_EQ(surface->GetParamOnIsopar(PointAt(at), HyxIsoU, highV, lowV, running), HyxSurface::HyxOneSolution);
  EXPECT_NEAR(running, at.y, 1e-7);
  EXPECT_EQ(surface->GetParamOnIsopar(PointAt(at), HyxIsoV, lowU, highU, running), HyxSurface::HyxOneSolution);
  EXPECT_EQ(surface->GetParamOnIsopar(PointAt(At(window, 0.5, 0.5)), HyxIsoV, lowU, highU, running),
            HyxSurface::HyxNoSolution);
  // Checked after the search that failed, so running must still hold the value of the one before.
  EXPECT_NEAR(running, at.x, 1e-7);
}

TEST_P(SurfaceKindTest, IsTrimmedAndExtendedWithinItsMaximalLimits) {
  ExpectBox(BoxOf(surface->GetLimits()), kind.limits);
  ExpectBox(BoxOf(surface->GetMaxLimits()), kind.maxLimits);

  const Box part = Part(window, 0.2, 0.7, 0.3, 0.9);
  const Box maximal = BoxOf(surface->GetMaxLimits());
  surface->SetLimits(LimitsOf(part));
  ExpectBox(BoxOf({surface->GetStartLimit(), surface->GetEndLimit(), HyxVerificationOff}), part);
  ExpectBox(BoxOf(surface->GetMaxLimits()), kind.maxLimits);

  // Pushes one bound at a time outward by twice the resolution, the low ones down and the high
  // ones up; the last case makes highV a NaN. All must be refused.
  for (const auto& [bound, excess] :
       {std::pair(&Box::lowU, -1.0), {&Box::highU, 1}, {&Box::lowV, -1}, {&Box::highV, 1}, {&Box::highV, NAN}}) {
    Box beyond = maximal;
    beyond.*bound += 2 * resolution * excess;
    // Built without verification, so that the bad values get as far as SetLimits.
    const HyxSurLimits limits({beyond.lowU, beyond.lowV}, {beyond.highU, beyond.highV}, surface->GetParamReference(),
                              HyxVerificationOff);
    EXPECT_EQ(Refusal([&] { surface->SetLimits(limits); }),
              InputError(HyxTalvexInputError::InvalidInputValueBeetweenR));
  }
  EXPECT_EQ(Refusal([&] { surface->SetLimits({}); }), InputError(HyxTalvexInputError::InvalidInputObjectIsEmpty));
  // After all the refusals the limits are still those of the last accepted call.
  ExpectBox(BoxOf(surface->GetLimits()), part);

  // Half a resolution too much is accepted, but the limits are then cut back to the maximum.
  surface->SetLimits(
      LimitsOf({maximal.lowU - resolution / 2, maximal.highU, maximal.lowV, maximal.highV + resolution / 2}));
  ExpectBox(BoxOf(surface->GetLimits()), kind.maxLimits);
  // The extended part must follow the formula too, not only the window around the original limits.
  for (const HyxMathPoint2D& at : Grid(Part(Window(maximal), 0.02, 0.98, 0.02, 0.98), 3))
    EXPECT_TRUE(Near(PointAt(at), kind.formula(at.x, at.y))) << Where(at);
}

TEST_P(SurfaceKindTest, IsCoveredByItsPatches) {
  surface->SetLimits(LimitsOf(Part(window, 0.2, 0.7, 0.3, 0.9)));
  const auto area = [](const HyxSurLimits& limits) {
    // A patch outside the current limits has empty limits and counts as area 0.
    const Box box = limits.IsEmpty() ? Box{} : BoxOf(limits);
    return (box.highU - box.lowU) * (box.highV - box.lowV);
  };
  // Goes over the patches of the maximal limits, not the current ones, so patches trimmed away are
  // visited as well.
  const std::vector<std::pair<int, int>> patches = PatchesOf(surface->GetMaxLimits());
  double limited = 0, maximal = 0;
  for (const auto& [i, j] : patches) {
    limited += area(surface->GetInternalLimits(i, j));
    maximal += area(surface->GetInternalMaxLimits(i, j));
  }
  // A gap between patches would make the ratio less than 1 and an overlap more.
  EXPECT_NEAR(limited / area(surface->GetLimits()), 1, 1e-9);
  EXPECT_NEAR(maximal / area(surface->GetMaxLimits()), 1, 1e-9);

  int countU, countV;
  surface->GetNumberOfComponent(countU, countV);
  EXPECT_EQ(size_t(countU * countV), patches.size());
  // Relies on PatchesOf ending with the patch that is highest in both directions.
  const int lastU = patches.back().first;
  const int lastV = patches.back().second;
  // Just past the last patch the limits are answered as empty, while the box and the equation are
  // refused.
  EXPECT_TRUE(surface->GetInternalMaxLimits(lastU + 1, lastV).IsEmpty());
  EXPECT_EQ(Refusal([&] { surface->GetInternalBoundingBox(lastU + 1, lastV); }),
            InputError(HyxTalvexInputError::InvalidInputValueBeetweenI));
  const HyxMathFunctionXY* unused;
  EXPECT_EQ(Refusal([&] { surface->GetEquation(lastU, lastV + 1, unused, unused, unused); }),
            InputError(HyxTalvexInputError::InvalidInputValueBeetweenI));
}

TEST_P(SurfaceKindTest, HasEquationsOfEachPatchAndOfTheWhole) {
  surface->Lock();
  const HyxMathFunctionXY *global[3], *local[3];
  surface->GetGlobalEquation(global[0], global[1], global[2]);
  for (const auto& [i, j] : PatchesOf(LimitsOf(window))) {
    surface->GetEquation(i, j, local[0], local[1], local[2]);
    const HyxMathPoint2D at = At(Window(BoxOf(surface->GetInternalLimits(i, j))), 0.37, 0.71);
    const HyxSurParam position = Param(at);
    Jet ofPatch, ofWhole;
    for (int c = 0; c < 3; ++c) {
      double values[2][10];
      // The equations of a patch take local parameters and the global ones global parameters.
      // EvalJet writes ten values for one component, so the loop below turns them round: value k
      // of component c becomes component c of entry k.
      local[c]->EvalJet(position.GetLocalParamU(), position.GetLocalParamV(), 3, values[0]);
      global[c]->EvalJet(at.x, at.y, 3, values[1]);
      for (int k = 0; k < 10; ++k) {
        ofPatch[k][c] = values[0][k];
        ofWhole[k][c] = values[1][k];
      }
    }
    const Jet due = JetOf(*surface, position);
    for (int k = 0; k < 10; ++k) {
      const double tolerance = 1e-8 + (k < 6 ? 0 : kind.thirdDerivativeError);
      EXPECT_TRUE(Near(ofPatch[k], due[k], tolerance) && Near(ofWhole[k], due[k], tolerance)) << k << " " << Where(at);
    }
  }
  surface->Unlock();

  // An interval evaluation must enclose the values over the whole window. Clamping leaves a value
  // inside the range alone, so the difference is how far it stands out: 2.5 against a range from 0
  // to 2 would miss by 0.5.
  const HyxMathInterval range = global[0]->Eval(HyxMathInterval(window.lowU, window.highU),
                                                HyxMathInterval(window.lowV, window.highV), HyxGetDefaultTolerance());
  for (const HyxMathPoint2D& at : Grid(window, 4))
    EXPECT_NEAR(std::clamp(PointAt(at).x, range.GetLow(), range.GetHigh()), PointAt(at).x, 1e-12);
}

TEST_P(SurfaceKindTest, HasBoxesThatHoldItTightly) {
  // Tests a box from both sides. It must hold all the samples, with a little slack for rounding,
  // and mustn't stand out from them by more than 0.3 of their diagonal: samples with a diagonal of
  // 10 allow 3. The box is taken by value because it is inflated here.
  const auto expectTight = [&](HyxMathBox box, const Box& parameters, int count) {
    HyxMathBox samples;
    for (const HyxMathPoint2D& at : Grid(parameters, count)) samples.AddInside(PointAt(at));
    const double size = samples.Low.DistanceTo(samples.High);
    box.Inflate(1e-9 * (1 + size));
    EXPECT_TRUE(box.IsContaining(samples));
    samples.Inflate(0.3 * size);
    EXPECT_TRUE(samples.IsContaining(box));
  };
  expectTight(surface->GetBoundingBox(), kind.limits, 23);

  const Box part = Part(window, 0.13, 0.4, 0.55, 0.83);
  HyxMathBox box;
  surface->GetBox(LimitsOf(part), box);
  expectTight(box, part, 11);
  HyxMathAABB advanced;
  EXPECT_EQ(surface->GetAdvancedBox(LimitsOf(part), advanced), 0);
  // Each holds the other, so the two boxes are the same.
  EXPECT_TRUE(advanced.Box.IsContaining(box) && box.IsContaining(advanced.Box));
  const HyxSurLimits toNoNumber({part.lowU, part.lowV}, {part.highU, NAN}, surface->GetParamReference(),
                                HyxVerificationOff);
  EXPECT_EQ(Refusal([&] { surface->GetBox(toNoNumber, box); }),
            InputError(HyxTalvexInputError::InvalidInputValueBeetweenR));

  // From here the boxes of patches come in two sorts: the internal ones follow these limits, the
  // internal maximal ones ignore them. Each is measured against the limits of its own sort.
  surface->SetLimits(LimitsOf(part));
  for (const auto& [i, j] : PatchesOf(surface->GetLimits()))
    expectTight(surface->GetInternalBoundingBox(i, j), BoxOf(surface->GetInternalLimits(i, j)), 5);

  std::map<std::pair<int, int>, HyxMathBox> boxes;
  for (const auto& [i, j] : PatchesOf(surface->GetMaxLimits())) {
    box = surface->GetInternalMaxBoundingBox(i, j);
    boxes[{i, j}] = box;
    expectTight(box, BoxOf(surface->GetInternalMaxLimits(i, j)), 9);
    // A patch must touch its lower neighbours in U and V. Where none is stored, operator[] adds a
    // default box, and the distance to that must come out as 0 too. The bound is on squares, so it
    // allows a gap of 1e-6.
    EXPECT_LE(box.SquareDistanceTo(boxes[{i - 1, j}]) + box.SquareDistanceTo(boxes[{i, j - 1}]), 1e-12);
  }
}
