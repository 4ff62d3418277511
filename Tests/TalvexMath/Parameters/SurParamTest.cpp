/*
 * Exercises HyxSurParam, a position in u and v held as patch numbers and local values. Its
 * reference converts these to global values, so the same moves are run on a reference with many
 * patches and on one with a single patch, and must lead to equal global positions.
 */
#include "Positions.h"

TEST(SurParam, WithoutSurfaceIsAPlaceholder) {
  HyxSurParam unset;
  EXPECT_EQ(Printed(unset), "(1,0 & 1,0)");
  EXPECT_EQ(unset.GetReference(), &HyxGetDefaultSurParamReference());
  EXPECT_TRUE(RaisesUnset([&] { unset.GetParamU(); }));
  EXPECT_TRUE(RaisesUnset([&] { unset.GetParamV(); }));
  EXPECT_TRUE(RaisesUnset([&] { unset.SetParam(1, 2); }));
  EXPECT_EQ(ErrorOf([&] { unset.SetParam(1, 2, nullptr); }), "HyxFatalError");

  // The numbers are patch, then local value, for u and then v. The position takes the default
  // reference of unset, so its setters raise an error, and must leave the old values in place.
  HyxSurParam kept(2, 3, 4, 5, unset);
  EXPECT_TRUE(RaisesUnset([&] { kept.SetParamU(1); }));
  EXPECT_TRUE(RaisesUnset([&] { kept.SetParamV(1); }));
  EXPECT_EQ(Printed(kept), "(2,3 & 4,5)");
}

TEST(SurParam, MovesInEachDirectionOnItsOwn) {
  for (const HyxSurParamReference* reference : std::vector<const HyxSurParamReference*>{&patches, &onePatch}) {
    SCOPED_TRACE(reference->IsMonoPatch());
    const auto at = [&](double u, double v) { return HyxSurParam(u, v, reference); };
    HyxSurParam position = at(12, 250);
    EXPECT_EQ(Printed(position), reference->IsMonoPatch() ? "(1,12 & 1,250)" : "(2,2 & 3,50)");
    // Both steps leave their patch: u goes from patch 2 to 3, and v from 3 to 2.
    EXPECT_EQ(position + HyxMathVector2D(10, -60), at(22, 190));
    EXPECT_EQ((position * HyxMathTransformation2D{{0, 1, 1, 0, 1, 2}}), at(251, 14));
    position += HyxMathVector2D(-5, 70);
    EXPECT_EQ(position, at(7, 320));
    position.SetParamU(33);
    EXPECT_EQ(position, at(33, 320));
    position.SetParamV(120);
    EXPECT_EQ(position, at(33, 120));
    EXPECT_EQ((position - at(3, 80)).x, 30);
    EXPECT_EQ((position - at(3, 80)).y, 40);
    EXPECT_EQ(position.DistanceTo(At(3, 80)), 50);

    const HyxMathPoint2D globals[] = {{1, 2}, {33, 120}};
    HyxParamData u[2], v[2];
    HyxMathPoint2D back[2];
    reference->ConvertGlobalToLocal(globals, 2, u, v);
    reference->ConvertLocalToGlobal(u, v, 2, back);
    for (const int i : {0, 1}) {
      EXPECT_EQ(HyxSurParam(u[i], v[i], reference), at(globals[i].x, globals[i].y));
      EXPECT_EQ(back[i].DistanceTo(globals[i]), 0);
    }
  }
}

TEST(SurParam, IsEqualOnlyExactlyWhateverItsReference) {
  EXPECT_EQ(At(1, 2), HyxSurParam(1, 2, &onePatch));
  // The last two have the same local values as (1, 2) and differ in one patch number.
  for (const HyxSurParam& other : {At(1 + HyxFunctionEpsilon() / 2, 2), At(1, 3), At(11, 2), At(1, 102)})
    EXPECT_NE(At(1, 2), other);
}

TEST(SurParam, LiesAtARatioInEachDirection) {
  const HyxSurParam a = At(12, 50), b = At(16, 250);
  for (const auto& [ratioU, ratioV, expected] :
       {std::tuple{0.0, 1.0, At(12, 250)}, {0.25, 0.5, At(13, 150)}, {2.5, -0.125, At(22, 25)}}) {
    HyxSurParam position = b;
    // The position is both the second end and the result. Ratios outside 0 to 1 go on past the
    // ends: 12 + 2.5 * 4 = 22.
    position.SetParam(ratioU, ratioV, a, position);
    EXPECT_EQ(position, expected);
    EXPECT_EQ(HyxSurParam(ratioU, ratioV, HyxSurLimits(a, b, HyxVerificationOn)), expected);
  }
  EXPECT_TRUE(RaisesEmpty("GetExtremities", "HyxSurLimits", [] { HyxSurParam(0, 0, HyxSurLimits()); }));
}
