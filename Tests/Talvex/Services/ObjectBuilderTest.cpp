/*
 * Checks that the builder, found by the names of its interface and class, makes curves and
 * surfaces only in a C1 container while the C1 modeler is active, and answers null otherwise.
 * Wrong input in an allowed place raises an error instead.
 */
#include "ErrorOf.h"
#include "HyxGuards.h"
#include "HyxISGMGeometricObjItfBldr.h"
#include "HyxKnotVector.h"
#include "HyxMathSetOfPoints.h"
#include "HyxNurbsSurface.h"
#include "HyxQelCleanerSwitches.h"
#include "HyxSurParam.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>

TEST(ObjectBuilder, CreatesGeometryOnlyWhereTheC1ModelerIsActive) {
  const HyxKept<HyxBaseUnknown> found(
      HyxBaseUnknown::QueryInterface("HyxISGMGeometricObjItfBldr", "HyxQelObjectBuilder"));
  ASSERT_TRUE(found);
  auto& builder = static_cast<HyxISGMGeometricObjItfBldr&>(*found);

  // The curve takes the first points and the surface all four, as a grid of 2 by 2.
  const HyxMathPoint corners[] = {{0, 0, 0}, {0, 5, 0}, {8, 0, 0}, {8, 5, 1}};
  // Degree 1 with one arc calls for 1 + 1 = 2 control points, which is why 3 fail below.
  const HyxKnotVector oneArc(/*degree*/ 1, /*isPeriodic*/ 0, /*arcCount*/ 1, /*start*/ 0, /*step*/ 1);
  const auto makeCurve = [&](HyxGeoFactory* factory, int pointCount = 2) {
    return builder.CreateC1NurbsCurve(factory, oneArc, 0, HyxMathSetOfPoints(pointCount, corners), nullptr,
                                      HyxParameterizationNew);
  };
  const auto makeSurface = [&](HyxGeoFactory* factory) {
    return builder.CreateC1NurbsSurface(factory, oneArc, oneArc, 0, HyxMathGridOfPoints(2, 2, corners), nullptr,
                                        HyxParameterizationNew);
  };

  const Model ordinary;
  HyxGeoFactory* const factory = builder.CreateC1Container();
  // The switch is global and outlives the test, so it's put back even when an assertion leaves
  // early.
  const HyxAtScopeEnd restore([=] {
    ForceHyxQelC1ModelerIsActive(HyxQelC1ModelerAsConfigured);
    HyxCloseQelContainer(factory);
  });
  ForceHyxQelC1ModelerIsActive(0);
  EXPECT_EQ(makeCurve(factory), nullptr);
  ForceHyxQelC1ModelerIsActive(1);
  // Being active isn't enough: an ordinary factory and a null one are still refused.
  for (HyxGeoFactory* other : {ordinary.factory, static_cast<HyxGeoFactory*>(nullptr)}) {
    EXPECT_EQ(makeCurve(other), nullptr);
    EXPECT_EQ(makeSurface(other), nullptr);
  }

  HyxNurbsCurve* const curve = makeCurve(factory);
  ASSERT_TRUE(curve);
  HyxMathPoint end;
  curve->GetOneControlPoint(2, end);
  EXPECT_EQ(end.DistanceTo(corners[1]), 0);
  HyxNurbsSurface* const surface = makeSurface(factory);
  ASSERT_TRUE(surface);
  EXPECT_NEAR(surface->EvalPoint(surface->GetEndLimit()).DistanceTo(corners[3]), 0, 1e-12);
  EXPECT_NE(ErrorOf([&] { makeCurve(factory, 3); }), "none") << "the creator's own checks";
}
