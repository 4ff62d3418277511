// How smooth free-form multi-forms are at a knot, and what becomes of them on other knots.
#include "ErrorOf.h"
#include "HyxFrFNurbsMultiForm.h"
#include "TalvexMath/Forms.h"
#include <gtest/gtest.h>

namespace {

using Form = HyxFrFNurbsMultiForm;
using Points = std::vector<HyxMathPoint>;

// Two cubic arcs that meet in the origin. The first comes from the left; the points after it are given.
Form JointWith(const HyxMathPoint& next, const HyxMathPoint& afterNext) {
  // The multiplicities 4 + 3 + 4 leave 7 points, and the triple knot at 1 puts the fourth on the
  // curve. On the left, the first derivative there is 3 * (1, 0) and the second 6 * (0, 1). On the
  // right they are 3 * next and 6 * (afterNext - 2 * next).
  return Form(FormOf(KnotsOf(3, {0, 1, 2}, {4, 3, 4}),
                     {{-5, 3, 0}, {-2, 1, 0}, {-1, 0, 0}, {0, 0, 0}, next, afterNext, {5, 5, 0}}));
}

}

// Check_Cn answers the order reached, up to the one asked for. Order 1 needs the same direction,
// not the same length, of the derivatives. With next (1, 0) and afterNext (2, 1) the second
// derivative is 6 * (0, 1) on both sides, which makes order 2. Equal curvature alone doesn't.
TEST(FreeFormContinuity, IsJudgedAtAJoint) {
  const struct {
    const char* name;
    HyxMathPoint next, afterNext;
    int order1, order2;
  } joints[] = {
      {"corner", {0, 1, 0}, {2, 1, 0}, 0, 0},
      {"cusp", {-1, 0, 0}, {-2, 1, 0}, 0, 0},
      {"cusp of unequal legs", {-0.5, 0, 0}, {-2, 1, 0}, 0, 0},
      {"tangent only", {3, 0, 0}, {4, 1, 0}, 1, 1},
      {"equal derivatives", {1, 0, 0}, {3, 2, 0}, 1, 1},
      {"equal curvature only", {2, 0, 0}, {5, 4, 0}, 1, 1},
      {"two equal derivatives", {1, 0, 0}, {2, 1, 0}, 1, 2},
  };
  for (const auto& [name, next, afterNext, order1, order2] : joints) {
    Form joint = JointWith(next, afterNext);
    EXPECT_EQ(joint.Check_Cn(1e-6, 1, 1), order1) << name;
    EXPECT_EQ(joint.Check_Cn(1e-6, 1, 2), order2) << name;
    // The length of the range stays 2, so only the size of the knot values could disturb the
    // answer.
    joint.ChangeParametricSpace(1e7, 1e7 + 2);
    EXPECT_EQ(joint.Check_Cn(1e-6, 1, 2), order2) << name << ", far from 0";
  }
}

// All forms share one knot vector, so their derivatives must jump by one common ratio. The ratio
// is 1 for the smooth form and 3 for the second case, which makes 0. A form that is a single point
// has no derivatives and fits any ratio. NaN must fail the check and not slip through a
// comparison.
TEST(FreeFormContinuity, AllFormsMustAgreeButPolesFitAnyRatio) {
  const Form smooth = JointWith({1, 0, 0}, {2, 1, 0});
  const struct {
    const char* name;
    Form other;
    int expected;
  } cases[] = {{"same ratio", smooth, 2},
               {"another ratio", JointWith({3, 0, 0}, {4, 1, 0}), 0},
               {"pole", Form(FormOf(*smooth.GetKnotVector(), Points(7, {4, 4, 4}))), 2},
               {"not a number", Form(FormOf(*smooth.GetKnotVector(), Points(7, {NAN, 0, 0}))), 0}};
  for (const auto& [name, other, expected] : cases) {
    Form both = smooth;
    both.AddForms(other);
    EXPECT_EQ(both.Check_Cn(1e-6, 1, 2), expected) << name;
  }
  // The knot alone promises only C0 (1 - 1), but the points lie evenly on a line, so the shape
  // reaches order 2.
  const Form line(FormOf(KnotsOf(1, {0, 1, 2}, {2, 1, 2}), {{0, 0, 0}, {1, 0, 0}, {2, 0, 0}}));
  EXPECT_EQ(line.Check_Cn(1e-6, 1, 2), 2);
}

// Knots are raised in multiplicity without a change to the curve, so they stay as smooth as they were.
TEST(FreeFormContinuity, IsFoundAgainAfterKnotsWereInserted) {
  ForEachRandomForm([](HyxMathNurbsMultiForm& random, std::mt19937&) {
    Form form(random);
    form.RemoveWeights(0);
    const HyxKnotVector& knots = *form.GetKnotVector();
    std::vector<int> expected;
    std::vector<unsigned> increments(knots.GetNumberOfKnots(), 0);
    for (int rank = 1; rank < knots.GetNumberOfArcs(); ++rank) {
      // Knots that are less than C2 must be reported later. The others are raised to the full
      // degree: a simple knot of a cubic gets 2 more and looks like C0 from then on, while the
      // curve stays C2.
      if (knots.GetDegree() - knots.Multiplicities()[rank] < 2) expected.push_back(rank);
      else increments[rank] = knots.GetDegree() - knots.Multiplicities()[rank];
    }
    // With degree 1 no inner knot can be C2, so there is nothing to raise.
    if (knots.GetDegree() == 1) return;
    const Form before = form;
    form.IncreaseMultiplicities(increments.data());

    int count;
    int* bad;
    // Judges by the shape, so the raised knots must not be among the ranks it reports. The caller
    // frees the array.
    form.Check_Global_Cn(1e-9, 2, count, bad);
    EXPECT_EQ(std::vector(bad, bad + count), expected);
    std::free(bad);
    std::vector<int> byMultiplicity(knots.GetNumberOfKnots());
    // Judges by the multiplicity alone, so the raised knots do count here.
    form.ContinuityCn(1, count, byMultiplicity.data());
    EXPECT_EQ(count, std::ranges::count(form.GetKnotVector()->Multiplicities().subspan(1, knots.GetNumberOfArcs() - 1),
                                        knots.GetDegree()));

    // The raised knots are smooth already, so making them C2 may hardly move the curve.
    for (size_t rank = 1; rank + 1 < increments.size(); ++rank)
      if (increments[rank] > 0) form.Make_Cn(1e-9, static_cast<int>(rank), 2);
    EXPECT_LT(DistanceBetween(before, form), 1e-8);
  });
}

// The range 0 to 2 is stretched to 0 to 12, so a parameter t becomes 6 * t and the limits 0.5 and
// 1 become 3 and 6. The joint at 1 falls on the triple knot at 6. The offset goes to the form, as
// with a first value.
TEST(FreeFormContinuity, AChangeOfKnotsStretchesTheForms) {
  Form form = JointWith({1, 0, 0}, {3, 2, 0});
  form.SetLimits(0.5, 1);
  const Form before = form;
  HyxKnotVector finer = KnotsOf(3, {0, 3, 6, 12}, {4, 1, 3, 4});
  finer.SetIndexOffset(2);
  form.ChangeKnotVector(&finer, 1, 1);
  EXPECT_EQ(form.GetIndexOffset(), 2);
  EXPECT_EQ(form.GetKnotVector()->GetIndexOffset(), 0);
  double low, high;
  form.GetLimits(low, high);
  EXPECT_EQ(low, 3);
  EXPECT_EQ(high, 6);
  for (const double t : {0.1, 0.9, 1.3}) EXPECT_LT(PointAt(before, t).DistanceTo(PointAt(form, 6 * t)), 1e-11) << t;

  // Has no knot at 6, so a joint that is not C2 can't be kept. The error comes back as a value,
  // and the form must be as it was.
  const HyxKnotVector tooFew = KnotsOf(3, {0, 12}, {4, 4});
  const Form unchanged = form;
  const HyxKept<HyxError> error(TryChangeKnotVector(&form, &tooFew, 2, 2));
  EXPECT_TRUE(error);
  EXPECT_TRUE(IsIdentical(form, unchanged));
}

// Of the knots 0, 1 and 2 only the one at rank 1 is inside, and the orders go from 1 to 2.
// Checking and making refuse the same arguments.
TEST(FreeFormContinuity, RefusesOrdersAndKnotsThatDontExist) {
  Form form = JointWith({1, 0, 0}, {3, 2, 0});
  for (const auto& [rank, order] : {std::pair(0, 1), std::pair(2, 1), std::pair(1, 0), std::pair(1, 3)}) {
    EXPECT_EQ(ErrorOf([&] { form.Check_Cn(1, rank, order); }), "HyxTalvexInternalError") << rank << ", " << order;
    EXPECT_EQ(ErrorOf([&] { form.Make_Cn(1, rank, order); }), "HyxTalvexInternalError") << rank << ", " << order;
  }
}
