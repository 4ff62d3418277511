/*
 * Joins multi-forms in the order given and checks how they are grouped: a new result begins where
 * the distance from the end of one to the start of the next exceeds the gap.
 */
#include "HyxConcatenateNurbsMultiForm.h"
#include "HyxFrFNurbsMultiForm.h"
#include "TalvexMath/Forms.h"
#include <gtest/gtest.h>

namespace {

using Form = HyxFrFNurbsMultiForm;

Form Segment(double start, double end) {
  return Form(FormOf(KnotsOf(1, {0, 1}, {2, 2}), {{start, 0, 0}, {end, 0, 0}}));
}

// Joins the multi-forms, and answers how many each result was joined of, and where it ends.
std::vector<std::pair<int, double>> Joined(const std::vector<Form*>& given, double gap) {
  std::vector<Form*> sources(given);
  Form** results;
  int* sizes;
  int count;
  HyxConcatenateNurbsMultiForm(gap, sources.data(), static_cast<int>(sources.size()), results, sizes, count,
                               HyxGetDefaultTolerance());
  std::vector<std::pair<int, double>> joined;
  for (int i = 0; i < count; ++i) {
    // The last control point is where the curve ends only because the results that are compared by
    // it are not periodic.
    joined.emplace_back(sizes[i], results[i]->GetOneControlPoint(results[i]->GetNumberOfCPsByForm(), 1).x);
    // Results are objects of their own even when nothing was joined, so deleting them leaves the
    // sources alone.
    delete results[i];
  }
  std::free(results);
  std::free(sizes);
  return joined;
}

}

// The distances are 0.5, 1 and 1.5 for a gap of 1. A distance equal to the gap still joins, so
// three forms end at 4, and the last stays alone.
TEST(Concatenation, BeginsAResultWhereTheGapIsTooWide) {
  Form first = Segment(0, 1), near = Segment(1.5, 2), atGap = Segment(3, 4), far = Segment(5.5, 7);
  using Results = std::vector<std::pair<int, double>>;
  EXPECT_EQ(Joined({&first, &near, &atGap, &far}, 1), (Results{{3, 4}, {1, 7}}));
  EXPECT_EQ(Joined({&far}, 1), (Results{{1, 7}}));
}

TEST(Concatenation, APeriodicFormEndsWhereItCloses) {
  // Its first control point is no point of the curve.
  Form closed(FormOf(KnotsOf(2, {0, 1, 2, 3}, {1, 1, 1, 1}, true), {{0, 0, 0}, {4, 0, 0}, {0, 4, 0}}));
  // The curve closes halfway between two control points, so measuring from a control point would
  // exceed the gap of 1e-6 and give two results.
  const HyxMathPoint seam = PointAt(closed, 0);
  Form next(FormOf(KnotsOf(1, {0, 1}, {2, 2}), {seam, {9, 0, 0}}));
  EXPECT_EQ(Joined({&closed, &next}, 1e-6).size(), 1);
}
