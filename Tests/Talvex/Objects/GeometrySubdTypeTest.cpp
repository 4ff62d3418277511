/*
 * Checks whether one geometric type counts as a kind of another, with a row for each relation: the
 * type itself and its ancestors give 1, while children, siblings and other trees give 0.
 */
#include "ErrorOf.h"
#include "HyxGeometricType.h"
#include "HyxGeometrySubdType.h"
#include <gtest/gtest.h>

TEST(GeometrySubdType, FollowsTheTreeOfTypes) {
  for (const auto& [name, type, ofType, answer] : std::vector<std::tuple<const char*, unsigned, unsigned, int>>{
           {"itself", HyxCircleType, HyxCircleType, 1},
           {"parent", HyxCircleType, HyxConicType, 1},
           {"root", HyxCircleType, HyxGeometryType, 1},
           {"sibling", HyxCircleType, HyxEllipseType, 0},
           {"child", HyxCurveType, HyxLineType, 0},
           {"child with a path of zeros", HyxTopologyType, HyxBodyType, 0},
           {"other tree", HyxGeoFactoryType, HyxGeometryType, 0}}) {
    SCOPED_TRACE(name);
    EXPECT_EQ(HyxGeometrySubdType(type, ofType), answer);
  }
  // These numbers raise an error rather than give 0.
  EXPECT_EQ(ErrorOf([] { HyxGeometrySubdType(0x12345679, 0x12345678); }), "HyxFatalError");
}
