/*
 * Tests the way between a bipar and a surface of the geometric model, in both directions. A bipar
 * is converted to a new surface or written over an existing one, and a bipar made from that
 * surface must hold the same data again. Limits travel separately: they become the limits of the
 * surface, and a bipar read back without limits covers the whole of it. The last tests cover input
 * that has to be refused.
 */
#include "ErrorOf.h"
#include "TalvexMath/Bipars.h"
#include "TalvexMath/NurbsModel.h"
#include <gtest/gtest.h>

namespace {

class BiparGeometry : public testing::Test {
protected:
  HyxNurbsSurface* Converted(const HyxMathNurbsBipar& source) {
    return source.ConvertToNurbsSurface(model.factory, HyxParameterizationNew);
  }

  static std::array<double, 4> LimitsOf(const HyxNurbsSurface* surface) {   // low and high in U, then in V
    std::array<double, 4> ends;
    // The surface gives both low ends first and then both high ends, so the places are crossed to
    // put the ends of each direction side by side.
    surface->GetLimits().GetExtremities(ends[0], ends[2], ends[1], ends[3]);
    return ends;
  }

  NurbsModel model;
  // U runs from 0 to 2 and V from 3 to 7, which the expected limits below rely on.
  HyxMathNurbsBipar bipar = RandomBipar(KnotsOf(2, {0, 1, 2}, {3, 1, 3}), KnotsOf(1, {3, 4, 5, 7}, {2, 1, 1, 2}), true);
};

}

TEST_F(BiparGeometry, BecomesASurfaceAndComesBackWithItsIndexOffsets) {
  ForEachRandomBipar([&](HyxMathNurbsBipar& source) {
    source.SetIndexOffsetU(2);
    source.SetIndexOffsetV(5);
    const HyxNurbsSurface* surface = Converted(source);
    EXPECT_EQ(std::pair(surface->GetKnotVectorU()->GetIndexOffset(), surface->GetKnotVectorV()->GetIndexOffset()),
              (std::pair<short, short>(2, 5)));
    const HyxMathNurbsBipar back(surface, nullptr, HyxGetDefaultTolerance());
    EXPECT_TRUE(IsIdentical(back, source));
    // The offsets went to the knot vectors of the surface. On the way back the bipar keeps them
    // itself, and its own knot vectors stay at 0.
    EXPECT_EQ(back.GetKnotVectorV()->GetIndexOffset(), 0);
    EXPECT_LT(
        DistanceBetween(source, [&](double u, double v) { return surface->EvalPoint(surface->CreateParam(u, v)); }),
        1e-12);
  });
}

TEST_F(BiparGeometry, ASurfaceFindsThePointsOfItsBiparHoweverItIsFolded) {
  ForEachRandomBipar([&](const HyxMathNurbsBipar& source) {
    const HyxNurbsSurface& surface = *Converted(source);
    const auto ends = LimitsOf(&surface);
    for (const double ratio : {0.07, 0.61}) {
      const HyxMathPoint point =
          PointAt(source, std::lerp(ends[0], ends[1], ratio), std::lerp(ends[3], ends[2], ratio));
      HyxSurParam found;
      ASSERT_NE(surface.GetParam(point, found), HyxSurface::HyxNoSolution);
      // A folded surface may pass through the same point at other parameters, so the point is
      // compared and not the parameters.
      EXPECT_LT(surface.EvalPoint(found).DistanceTo(point), 1e-9);
    }
  });
}

TEST_F(BiparGeometry, LimitsTheSurfaceInItsLimitedDirections) {
  bipar.SetLimitsV(3.5, 4.5);
  EXPECT_EQ(LimitsOf(Converted(bipar)), (std::array{0.0, 2.0, 3.5, 4.5}));
}

TEST_F(BiparGeometry, LimitsAcrossItsSeamsAreThoseOfTheSurface) {
  bipar = RandomBipar(KnotsOf(2, {0, 1, 2, 4}, {1, 2, 1, 1}, true), KnotsOf(3, {3, 4, 5, 7}, {2, 1, 1, 2}, true), true);
  // Both directions are periodic with a period of 4. The limits along U pass the end at 4, and
  // those along V start before the first knot at 3 and take a full turn. They must arrive
  // unchanged, not moved back into the range of the knots.
  bipar.SetLimitsU(2.5, 4.5);
  bipar.SetLimitsV(0.5, 4.5);
  // This surface starts with other degrees and knots, all of which have to be replaced.
  HyxNurbsSurface* const redefined = model.Surface(BezierKnots(2), BezierKnots(2));
  bipar.SetGlobalNurbsSurface(redefined, HyxParameterizationKept);
  for (const HyxNurbsSurface* surface : {Converted(bipar), redefined}) {
    EXPECT_EQ(LimitsOf(surface), (std::array{2.5, 4.5, 0.5, 4.5}));
    EXPECT_LT(
        DistanceBetween(bipar, [&](double u, double v) { return surface->EvalPoint(surface->CreateParam(u, v)); }),
        1e-12);
  }
}

TEST_F(BiparGeometry, APieceOutsideTheLimitsGivesAWholeSurface) {
  bipar.SetLimitsU(0.5, 1);
  bipar.SetLimitsV(3.5, 4.5);
  const double cut = 6;
  HyxMathNurbsBipar** const pieces = bipar.Explode(&cut, 1, AlongV);
  // The second piece runs from 6 to 7, outside the limits along V, so the surface gets all of that
  // range. The limits along U still hold.
  EXPECT_EQ(LimitsOf(Converted(*pieces[1])), (std::array{0.5, 1.0, 6.0, 7.0}));
  delete pieces[0];
  delete pieces[1];
  std::free(pieces);
}

TEST_F(BiparGeometry, RedefinesASurface) {
  HyxNurbsSurface* const surface = model.Surface(BezierKnots(2), BezierKnots(2));
  HyxMathNurbsBipar limited(bipar);
  limited.SetLimitsU(0.5, 1.5);
  limited.SetGlobalNurbsSurface(surface, HyxParameterizationKept);
  // The limits went to the surface alone. Read back without them, it equals the bipar that never
  // had any.
  EXPECT_TRUE(IsIdentical(HyxMathNurbsBipar(surface, nullptr, HyxGetDefaultTolerance()), bipar));
  EXPECT_EQ(LimitsOf(surface), (std::array{0.5, 1.5, 3.0, 7.0}));
}

TEST_F(BiparGeometry, IsCutToTheLimitsThatItIsMadeWith) {
  const HyxNurbsSurface* surface = Converted(bipar);
  const HyxKept<HyxSoftwareConfiguration> configuration(GetQelSoftwareConfiguration(GetNuvQelLevel()));
  HyxSurLimits limits;
  // The order is low U, low V, high U, high V, which means 0.5 to 1.5 along U and 4.5 to 6 along
  // V.
  limits.SetExtremities(0.5, 4.5, 1.5, 6, surface->GetParamReference());
  const HyxMathNurbsBipar part(configuration.get(), surface, &limits, HyxGetDefaultTolerance());
  // The part is really cut: its knots end where the limits were, so it is not marked as limited.
  EXPECT_EQ(std::tuple(LimitsAlong(part, AlongU), LimitsAlong(part, AlongV), part.IsLimitedU()),
            std::tuple(std::pair(0.5, 1.5), std::pair(4.5, 6.0), 0));
  EXPECT_LT(DistanceBetween(part, bipar), 1e-12);

  // The high end along V now lies beyond the last knot at 7.
  limits.SetExtremities(0.5, 4.5, 1.5, 8, surface->GetParamReference());
  EXPECT_EQ(ErrorOf([&] { HyxMathNurbsBipar(configuration.get(), surface, &limits, HyxGetDefaultTolerance()); }),
            "HyxTalvexInternalError");
}

TEST_F(BiparGeometry, WhatIsMissingIsFatal) {
  // The null pointer has a type so that the constructor from a surface is the one called.
  const HyxNurbsSurface* const none = nullptr;
  EXPECT_EQ(ErrorOf([&] { HyxMathNurbsBipar(none, nullptr, HyxGetDefaultTolerance()); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { Converted(HyxMathNurbsBipar()); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { bipar.ConvertToNurbsSurface(nullptr, HyxParameterizationNew); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { bipar.SetGlobalNurbsSurface(nullptr, HyxParameterizationNew); }), "HyxFatalError");
}
