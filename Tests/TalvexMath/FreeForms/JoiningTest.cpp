// Multi-forms joined end to start, and side by side.
#include "ErrorOf.h"
#include "HyxFrFNurbsMultiForm.h"
#include "TalvexMath/Forms.h"
#include <gtest/gtest.h>

namespace {

using Form = HyxFrFNurbsMultiForm;
const HyxTolerance& Tolerance = HyxGetDefaultTolerance();

Form Joined(const std::vector<const HyxMathNurbsMultiForm*>& sources, double gap = 1e-9, int flag = 0) {
  // A copy, since data() of a const vector gives no pointer through which the entries could be
  // changed.
  std::vector<const HyxMathNurbsMultiForm*> given(sources);
  return Form(given.data(), static_cast<int>(given.size()), gap, flag, Tolerance);
}

Form Polygon(const std::vector<HyxMathPoint>& points, const std::vector<double>& weights = {}) {
  // A single arc on [0, 1]: n points make degree n - 1, and both end knots have full multiplicity.
  const int degree = static_cast<int>(points.size()) - 1;
  return Form(FormOf(KnotsOf(degree, {0, 1}, {degree + 1, degree + 1}), points, weights));
}

}

TEST(Joining, PutsPiecesTogetherAgain) {
  ForEachRandomForm([](HyxMathNurbsMultiForm& form, std::mt19937&) {
    Form cut(form);
    const auto knots = form.GetKnotVector()->Knots();
    const std::vector<double> cuts = {knots[1], std::lerp(knots[1], knots[2], 0.4)};
    Form** const array = cut.Explode(cuts.data(), 2);
    // Two cuts give three pieces. They are owned one by one here, while the array that lists them
    // is freed separately, after the joining has read it.
    const std::vector<std::unique_ptr<Form>> pieces(array, array + 3);
    const Form joined(const_cast<const Form**>(array), 3, 1e-9, Tolerance);
    std::free(array);
    EXPECT_LT(DistanceBetween(form, joined), 1e-11);
  });
}

TEST(Joining, RaisesDegreesAndKeepsLengths) {
  const Form parabola = Polygon({{0, 0, 0}, {1, 2, 0}, {2, 0, 0}});
  Form cubic = Polygon({{2, 0, 0}, {3, 1, 0}, {4, 1, 0}, {5, 0, 0}}, {1, 2, 2, 1});
  cubic.ChangeParametricSpace(10, 12);
  const Form joined = Joined({&parabola, &cubic});
  // The first form keeps its range [0, 1] and the second is moved up to it with its length 12 - 10
  // = 2, so the end is 3. The joint has multiplicity 3, the raised degree, and 1.5 on the joined
  // form is 10.5 on the cubic.
  EXPECT_EQ(std::vector(joined.GetKnotVector()->Knots().begin(), joined.GetKnotVector()->Knots().end()),
            (std::vector<double>{0, 1, 3}));
  EXPECT_EQ(MultiplicityAt(joined, 1), 3);
  EXPECT_LT(PointAt(joined, 0.3).DistanceTo(PointAt(parabola, 0.3)), 1e-14);
  EXPECT_LT(PointAt(joined, 1.5).DistanceTo(PointAt(cubic, 10.5)), 1e-14);
}

// A curve that closes ends at its seam, not at its last control point.
TEST(Joining, APeriodicFormEndsAtItsSeam) {
  std::mt19937 random(5);
  const Form closed(RandomForm(random, RandomKnots(random, 3, true), false));
  const double start = closed.GetKnotVector()->Knots().front();
  const Form tail = Polygon({PointAt(closed, start), {5, 5, 5}});
  EXPECT_LT(DistanceBetween(closed, Joined({&closed, &tail})), 1e-11);
}

TEST(Joining, EndsMeetInTheMiddleOrByTheirLegs) {
  const Form first = Polygon({{0, 0, 0}, {3, 0, 0}}), second = Polygon({{3, 4, 0}, {3, 5, 0}});
  // The ends are 4 apart, at y = 0 and y = 4, and meet at 2. A gap of 0 does not refuse them
  // either. With the flag the legs of length 3 and 1 share the way: 4 * 3 / (3 + 1) = 3, so the
  // end of the longer leg moves further.
  EXPECT_EQ(Joined({&first, &second}, 4.1).GetOneControlPoint(2, 1).y, 2);
  EXPECT_EQ(Joined({&first, &second}, 0).GetOneControlPoint(2, 1).y, 2);
  EXPECT_EQ(Joined({&first, &second}, 4.1, 1).GetOneControlPoint(2, 1).y, 3);
}

TEST(Joining, RefusesWhatDoesntFit) {
  const Form line = Polygon({{0, 0, 0}, {1, 0, 0}});
  // The first misses the end by 0.1 where 0.05 is allowed. With NAN every ordered comparison is
  // false, so a plain test for "too far" would let the second pass.
  const Form away = Polygon({{1, 0.1, 0}, {2, 0, 0}}), nowhere = Polygon({{1, NAN, 0}, {2, 0, 0}});
  // Meets the line in the right place, but with weight 3 against 1.
  const Form heavy = Polygon({{1, 0, 0}, {2, 0, 0}}, {3, 1});
  Form two = line;
  two.AddForms(line);
  const Form empty;
  for (const Form* next : std::initializer_list<const Form*>{&away, &nowhere, &heavy, &two, &empty})
    EXPECT_EQ(ErrorOf([&] { Joined({&line, next}, 0.05); }), "HyxTalvexInternalError");
  EXPECT_EQ(MessageIdOf([&] { Joined({&line, &heavy}); }), "GeoObIntJointWeights");
  EXPECT_EQ(ErrorOf([&] { Joined({&line, nullptr}); }), "HyxTalvexInternalError");
  EXPECT_EQ(ErrorOf([&] { Joined({}); }), "HyxFatalError");
}

TEST(Joining, FormsStandSideBySideInEitherOrder) {
  const HyxKnotVector knots = KnotsOf(1, {2, 3}, {2, 2});
  const HyxMathPoint a(1, 0, 0), b(2, 0, 0), c(3, 0, 0), d(4, 0, 0), e(5, 0, 0), f(6, 0, 0);
  Form forms;
  forms.AddForms(FormOf(knots, {a, b}, {1, 2}));
  // Control points are stored by position and, within a position, by form: this holds the forms
  // c-d and e-f. The weights equal the x values, so a weight that went astray would show up below.
  forms.AddForms(FormOf(knots, {c, e, d, f}, {3, 5, 4, 6}));
  EXPECT_TRUE(IsIdentical(forms, FormOf(knots, {a, c, e, b, d, f}, {1, 3, 5, 2, 4, 6})));
  // The same points as in the first call, but without weights, which forms with weights refuse.
  EXPECT_EQ(ErrorOf([&] { forms.AddForms(FormOf(knots, {a, b})); }), "HyxTalvexInternalError");
  forms.InvertForms();
  EXPECT_TRUE(IsIdentical(forms, FormOf(knots, {e, c, a, f, d, b}, {5, 3, 1, 6, 4, 2})));
}
