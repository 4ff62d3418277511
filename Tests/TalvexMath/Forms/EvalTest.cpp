/*
 * Checks the evaluation of multi-forms, which are several curves on one knot vector, and the
 * polynomials and functions they give out. JetAt asks one form for its point and two derivatives
 * at an offset inside a numbered arc, and most tests compare that with a second source: central
 * differences, control points, a unit circle, values worked out by hand or the form's equations.
 * ForEachArc turns the knot vector into the arc numbers and offsets that JetAt expects. The rest
 * pins down which arc answers at a corner or a jump, which outputs stay untouched, and which error
 * a bad index raises.
 */
#include "ErrorOf.h"
#include "HyxCrvEvalCommand.h"
#include "HyxMathFunctionX.h"
#include "HyxMathPolynomX.h"
#include "TalvexMath/Forms.h"
#include <climits>
#include <gtest/gtest.h>
#include <memory>

namespace {

using Command = HyxCrvEvalCommand;

struct Jet {
  HyxMathPoint point;
  HyxMathVector first, second;
};

// The offset counts from the first knot of the arc, not from parameter 0, and both arc and form
// count from 1. Eval takes the offset before the arc, the other way round from here.
Jet JetAt(const HyxMathNurbsMultiForm& forms, int arc, double local, int form = 1) {
  Jet jet;
  forms.Eval(local, arc, form, Command::EvalUpToSecondDerivative, &jet.point, &jet.first, &jet.second);
  return jet;
}

// Calls action(arc, its first knot, its length).
template <class Action> void ForEachArc(const HyxMathNurbsMultiForm& form, Action action) {
  // Arc n runs from knots[n - 1] to knots[n], so the knots 0, 1, 3 give the calls (1, 0, 1) and
  // (2, 1, 2).
  const auto knots = form.GetKnotVector()->Knots();
  for (size_t arc = 1; arc < knots.size(); ++arc)
    action(static_cast<int>(arc), knots[arc - 1], knots[arc] - knots[arc - 1]);
}

void ExpectPointsAndDerivatives(const HyxMathNurbsMultiForm& form) {
  ForEachArc(form, [&](int arc, double start, double length) {
    constexpr double step = 1e-6;
    // The offset is taken back from the rounded t, so that JetAt and PointAt, which takes the
    // whole parameter, look at the same place.
    const double t = start + 0.37 * length, local = t - start;
    const Jet jet = JetAt(form, arc, local, 2);
    const Jet before = JetAt(form, arc, local - step, 2);
    const Jet after = JetAt(form, arc, local + step, 2);
    EXPECT_LT(jet.point.DistanceTo(PointAt(form, t, 2)), 1e-14);
    EXPECT_LT((jet.first - (after.point - before.point) / (2 * step)).Norm(), 1e-7 * (1 + jet.first.Norm()));
    // Differences of first derivatives are used because a second difference of points would divide
    // rounding of about 1e-16 by a squared step of 1e-12 and leave errors near 1e-4. The bound
    // grows with the derivative, and the added 1 keeps it usable where the derivative is small.
    EXPECT_LT((jet.second - (after.first - before.first) / (2 * step)).Norm(), 1e-7 * (1 + jet.second.Norm()));
  });
}

// Two forms in the plane: a corner and then a jump, and the same 10 further right.
HyxMathNurbsMultiForm PlanarSteps() {
  // Multiplicities of 2 + 1 + 2 + 2 at degree 1 give 7 - 2 = 5 control points for each form. The
  // double knot at 3 is the jump: the second arc ends at (1, 4) and the third starts at (5, 5).
  const HyxKnotVector knots = KnotsOf(1, {0, 1, 3, 4}, {2, 1, 2, 2});
  // Each pair holds a point of form 1 and then its partner of form 2. The z of 7 must not come
  // through, since the form has dimension 2 and the tests expect z to be 0.
  const HyxMathPoint points[] = {{0, 0, 7},  {10, 0, 7}, {1, 0, 7},  {11, 0, 7}, {1, 4, 7},
                                 {11, 4, 7}, {5, 5, 7},  {15, 5, 7}, {6, 6, 7},  {16, 6, 7}};
  HyxMathNurbsMultiForm form;
  form.Set(points, false, &knots, 2, 2, nullptr, nullptr);
  return form;
}

}

TEST(FormEval, GivesThePointsAndDerivativesThatAgreeWithDifferences) {
  ForEachRandomForm([](HyxMathNurbsMultiForm& form, std::mt19937&) { ExpectPointsAndDerivatives(form); });
  std::mt19937 random(2);
  ExpectPointsAndDerivatives(RandomForm(random, RandomKnots(random, 25, false), true, 2));
  // Here each arc goes three times round the control points.
  ExpectPointsAndDerivatives(RandomForm(random, KnotsOf(5, {0, 1, 3}, {1, 1, 1}, true), true, 2));
}

TEST(FormEval, MeetsTheEndPointsToTheLastBit) {
  ForEachRandomForm([](HyxMathNurbsMultiForm& form, std::mt19937&) {
    // A periodic form need not pass through its first or last control point.
    if (form.GetKnotVector()->IsPeriodic()) return;
    ForEachArc(form, [&](int arc, double, double length) {
      if (arc == 1) { EXPECT_EQ(JetAt(form, arc, 0).point.DistanceTo(form.GetOneControlPoint(1, 1)), 0); }
      // There is no else, because with a single arc both ends have to be checked on that arc.
      if (arc < form.GetKnotVector()->GetNumberOfArcs()) return;
      EXPECT_EQ(JetAt(form, arc, length).point.DistanceTo(form.GetOneControlPoint(form.GetNumberOfCPsByForm(), 1)), 0);
    });
  });
}

TEST(FormEval, KeepsACircleRound) {
  // This is the cosine of 45 degrees, the weight that turns the corner of a square into an exact
  // quarter circle.
  const double w = std::sqrt(0.5);
  const HyxMathNurbsMultiForm circle =
      FormOf(KnotsOf(2, {0, 1, 2, 3, 4}, {2, 2, 2, 2, 2}, true),
             {{1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {-1, 1, 0}, {-1, 0, 0}, {-1, -1, 0}, {0, -1, 0}, {1, -1, 0}},
             {1, w, 1, w, 1, w, 1, w});
  // The knots give the arcs 1 to 4, so this also asks a periodic form for arcs on either side of
  // its period. The offset goes up in steps of 1/32, which are exact, and so reaches 1 itself.
  for (int arc = -1; arc <= 6; ++arc) {
    for (double local = 0; local <= 1; local += 1.0 / 32) {
      const Jet jet = JetAt(circle, arc, local);
      EXPECT_NEAR(jet.point.DistanceTo(HyxMathO), 1, 1e-14);
      EXPECT_NEAR(jet.first * (jet.point - HyxMathO), 0, 1e-14);
      // The z of the cross product keeps its sign, so 1 also means that the circle runs
      // counterclockwise.
      EXPECT_NEAR((jet.first ^ jet.second).z / std::pow(jet.first.Norm(), 3), 1, 1e-14);   // the curvature
    }
  }
}

TEST(FormEval, LosesNothingToLargeKnotsOrDistantPoints) {
  // 1e9 needs 30 bits and 1/1024 another 10, well within the 53 of a double.
  constexpr double far = 1e9, arc = 1.0 / 1024;   // their sums are exact
  for (const bool isPeriodic : {false, true}) {
    const auto formAt = [&](double o) {
      // At degree 3 the ends of 4 give 4 + 1 + 4 - 4 = 5 points, while a periodic form counts its
      // seam once and has 2 + 1 = 3. The list of five is cut to fit.
      const int atEnds = isPeriodic ? 2 : 4;
      const HyxKnotVector knots = KnotsOf(3, {o, o + arc, o + 3 * arc}, {atEnds, 1, atEnds}, isPeriodic);
      std::vector<HyxMathPoint> points = {{o, 0, 0}, {o + 1, 2, 0}, {o + 3, 1, 1}, {o + 4, 4, 2}, {o + 7, 0, 3}};
      points.resize(knots.GetNumberOfControlPoints());
      return FormOf(knots, points);
    };
    // Doubles near 1e9 lie about 1.2e-7 apart, so adding the offset of 1e-4 to the knot would
    // spoil it by up to 6e-8. The results agree only if the offset is kept apart from the knot.
    const Jet near = JetAt(formAt(0), 2, 1e-4), distant = JetAt(formAt(far), 2, 1e-4);
    // The y coordinates do not contain the shift, so they must match to the last bit.
    EXPECT_EQ(distant.point.y, near.point.y);
    EXPECT_NEAR(distant.first.x, near.first.x, 1e-14 * near.first.Norm());
    EXPECT_NEAR(distant.second.x, near.second.x, 1e-14 * near.second.Norm());
  }
}

TEST(FormEval, TakesEachEndFromItsOwnArc) {
  const HyxMathNurbsMultiForm form = PlanarSteps();
  // Within 5e-10 of an end, the result is that end with the derivative of the arc asked for. A
  // negative offset stops at the arc's start, but one well past the end moves on: arc 1 with 2 is
  // parameter 2, halfway up the second arc at (1, 2). After the last knot the last arc is
  // extended, so arc 3 with 2 gives (5, 5) + 2 * (1, 1) = (7, 7).
  const std::vector<std::tuple<const char*, int, double, HyxMathPoint, HyxMathVector>> cases = {
      {"just before a corner", 1, 1 - 5e-10, {1, 0, 0}, {1, 0, 0}},
      {"just past the end", 1, 1 + 5e-10, {1, 0, 0}, {1, 0, 0}},
      {"just after a corner", 2, 5e-10, {1, 0, 0}, {0, 2, 0}},
      {"negative", 2, -0.5, {1, 0, 0}, {0, 2, 0}},
      {"before a jump", 2, 2, {1, 4, 0}, {0, 2, 0}},
      {"after a jump", 3, 0, {5, 5, 0}, {1, 1, 0}},
      {"into the next arc", 1, 2, {1, 2, 0}, {0, 2, 0}},
      {"beyond the last knot", 3, 2, {7, 7, 0}, {1, 1, 0}},
  };
  for (const auto& [name, arc, local, point, first] : cases) {
    SCOPED_TRACE(name);
    const Jet jet = JetAt(form, arc, local);
    EXPECT_EQ(jet.point.DistanceTo(point), 0);
    EXPECT_EQ((jet.first - first).Norm(), 0);
    EXPECT_EQ(jet.second.Norm(), 0);
  }
  // Unlike the periodic circle, this form has no arcs beyond its own three.
  for (const int arc : {0, 4, INT_MIN}) EXPECT_EQ(ErrorOf([&] { JetAt(form, arc, 0); }), "HyxTalvexInputError");
  for (const int index : {0, 3}) EXPECT_EQ(ErrorOf([&] { JetAt(form, 1, 0, index); }), "HyxTalvexInternalError");
}

TEST(FormEval, WritesOnlyWhatIsAskedFor) {
  using Values = std::vector<double>;
  const HyxMathNurbsMultiForm form = PlanarSteps();
  // Two forms of dimension 2 fill four numbers, so the -1 in the fifth shows any write beyond
  // them.
  Values points(5, -1), first = points, second = points;
  // Offset 1 in arc 2 is parameter 2, where the forms are at (1, 2) and (11, 2). This command
  // leaves out the first derivatives.
  form.EvalND(1, 2, Command(1 | 4 | 8), points.data(), first.data(), second.data());
  EXPECT_EQ(points, (Values{1, 2, 11, 2, -1}));
  EXPECT_EQ(first, Values(5, -1));
  EXPECT_EQ(second, (Values{0, 0, 0, 0, -1}));

  form.Eval(0, 1, Command::EvalFirstDerivative, points.data(), first.data(), nullptr);
  // The point at this place has x = 0, so a 1 shows that the earlier value was left alone.
  EXPECT_EQ(points[0], 1);
  EXPECT_EQ(first, (Values{1, 0, -1, -1, -1}));

  HyxMathVector tangent(9, 9, 9);
  // A null point is accepted, and the tangent keeps its 9 because the command does not ask for it.
  form.Eval(0, 1, Command(1 | 4), nullptr, &tangent, nullptr);
  EXPECT_EQ(tangent.x, 9);
}

TEST(FormEquations, AgreeWithEvaluation) {
  ForEachRandomForm([](HyxMathNurbsMultiForm& form, std::mt19937&) {
    const int arcCount = form.GetKnotVector()->GetNumberOfArcs();
    // The rows are the x, y, z and weight polynomials, each with all arcs of form 1 followed by
    // those of form 2. With 3 arcs, arc 2 of form 2 is at 3 + 2 - 1 = 4.
    std::vector<std::vector<HyxMathPolynomX*>> local(4, std::vector<HyxMathPolynomX*>(2 * arcCount));
    HyxMathFunctionX* global[3];
    form.GetMultiEquations(local[0].data(), local[1].data(), local[2].data(), local[3].data());
    // This index counts from 0, so 1 means the form that JetAt calls 2.
    form.GetGlobalEquation(1, global[0], global[1], global[2]);

    ForEachArc(form, [&](int arc, double start, double length) {
      const double t = 0.4 * length;
      const int at = arcCount + arc - 1;
      const Jet jet = JetAt(form, arc, t, 2);
      EXPECT_EQ(local[3][at] != nullptr, form.IsRational());
      for (int axis = 0; axis < 3; ++axis) {
        // The local polynomials take the offset in the arc and are numerators, still to be divided
        // by the weight; without weights the divisor is 1. The global functions take the whole
        // parameter and are already divided.
        EXPECT_NEAR(local[axis][at]->Eval(t) / (local[3][at] ? local[3][at]->Eval(t) : 1), jet.point[axis], 1e-12);
        EXPECT_NEAR(global[axis]->Eval(start + t), jet.point[axis], 1e-12);
        EXPECT_NEAR(global[axis]->EvalFirstDeriv(start + t), jet.first[axis], 1e-11);
      }
    });
    // The caller owns the polynomials. The weight row of a form without weights holds nulls, which
    // delete ignores.
    for (const auto& row : local)
      for (const HyxMathPolynomX* polynomial : row) delete polynomial;
    for (const HyxMathFunctionX* function : global) delete function;
  });
}

TEST(FormEquations, HaveNoZInThePlane) {
  const HyxMathNurbsMultiForm form = PlanarSteps();
  HyxMathFunctionX *x, *y, *z;
  form.GetGlobalEquation(1, x, y, z);
  // The owners hold copies of the pointers, because the failing call below sets x to null.
  const std::unique_ptr<HyxMathFunctionX> ownedX(x), ownedY(y);
  EXPECT_EQ(x->Eval(2), 11);
  EXPECT_EQ(y->Eval(2), 2);
  EXPECT_EQ(z, nullptr);
  EXPECT_EQ(ErrorOf([&] { form.GetGlobalEquation(2, x, y, z); }), "HyxTalvexInternalError");
  EXPECT_EQ(x, nullptr);
}
