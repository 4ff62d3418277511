/*
 * Checks that VisuPoles draws the control points of a multi-form and the lines between them in a
 * model, and that a second call replaces the geometry of the first. CountIn counts the model's
 * geometry to prove it.
 */
#include "HyxCartesianPoint.h"
#include "HyxFrFNurbsMultiForm.h"
#include "HyxLine.h"
#include "TalvexMath/Forms.h"
#include "TalvexMath/NurbsModel.h"
#include <gtest/gtest.h>

namespace {

int CountIn(HyxGeoFactory* factory) {
  int count = 0;
  for (HyxGeometry* found = factory->Next(nullptr); found; found = factory->Next(found)) ++count;
  return count;
}

}

TEST(FormPoles, AreShownWithTheirNetAndTakenBack) {
  NurbsModel model;
  const HyxKnotVector knots = KnotsOf(2, {0, 1}, {3, 3});
  HyxFrFNurbsMultiForm forms(FormOf(knots, {{0, 0, 0}, {0, 0, 5}, {1, 0, 0}, {1, 0, 5}, {2, 1, 0}, {2, 1, 5}}));
  const int before = CountIn(model.factory);
  HyxCartesianPoint** points = nullptr;
  HyxLine** lines = nullptr;
  int pointCount = 0, lineCount = 0;
  forms.VisuPoles(model.factory, points, pointCount, lines, lineCount);
  EXPECT_EQ(pointCount, 6);
  // Two legs on each of two forms and three lines across make 7.
  EXPECT_EQ(lineCount, 7);

  // The first line can't be made, and the others move up.
  forms.SetOneControlPoint(2, 1, HyxMathO);
  forms.VisuPoles(model.factory, points, pointCount, lines, lineCount);
  EXPECT_EQ(pointCount, 6);
  EXPECT_EQ(lineCount, 6);
  for (int i = 0; i < lineCount; ++i) EXPECT_TRUE(lines[i]) << i;
  EXPECT_FALSE(lines[lineCount]);
  // Six points and six lines remain, and the 13 objects of the first call are gone.
  EXPECT_EQ(CountIn(model.factory), before + 12);
  std::free(points);
  std::free(lines);
}
