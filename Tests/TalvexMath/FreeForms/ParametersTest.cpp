/*
 * Tests two operations that change the parameters of a free-form NURBS multi-form:
 * NormalReparametrisationForC1, which moves the knots, and ParametricExtend, which moves an end
 * knot and lets the curves go on to it. A test builds a form, reads its knots with KnotsIn,
 * changes a copy and compares points, knots or the whole form with the source. Moved carries an
 * old parameter over to the new knots. A refused call has to leave the form as it was, whether it
 * throws or returns a status. The last test takes an extended form into curves of a model and back
 * again.
 */
#include "ErrorOf.h"
#include "HyxCrvEvalCommand.h"
#include "HyxFrFNurbsMultiForm.h"
#include "HyxNurbsCurve.h"
#include "HyxQelVersionLevel.h"
#include "TalvexMath/Forms.h"
#include "TalvexMath/NurbsModel.h"
#include <gtest/gtest.h>

namespace {

constexpr int first = 1;   // the rank of the first knot

// The knots are distinct values, without their multiplicities. They are copied, so that the old
// ones can still be compared once the form has changed.
std::vector<double> KnotsIn(const HyxMathNurbsMultiForm& forms) {
  const auto knots = forms.GetKnotVector()->Knots();
  return {knots.begin(), knots.end()};
}

// The parameter that lies between the new knots as t lies between the old ones.
double Moved(double t, const std::vector<double>& from, const std::vector<double>& to) {
  // The search leaves out the first and last knot, so `end` stays between 1 and the last index,
  // and a parameter at or beyond an end uses the outermost arc. With knots {0, 1, 3} moved to {0,
  // 4/3, 4}, t = 2 lies halfway along the second arc and becomes 8/3.
  const size_t end = std::upper_bound(from.begin() + 1, from.end() - 1, t) - from.begin();
  return std::lerp(to[end - 1], to[end], (t - from[end - 1]) / (from[end] - from[end - 1]));
}

// `local` counts from the start of the arc, not from the first knot, and arcs are numbered from 1.
HyxMathVector Derivative(const HyxMathNurbsMultiForm& form, double local, int arc) {
  HyxMathVector derivative;
  form.Eval(local, arc, HyxCrvEvalCommand::EvalFirstDerivative, nullptr, &derivative, nullptr);
  return derivative;
}

// A chain of Bezier arcs in the plane that lead through these points.
HyxFrFNurbsMultiForm Chain(int degree, const std::vector<double>& knots, const std::vector<HyxMathPoint>& points) {
  // An inner knot as multiple as the degree makes neighbouring arcs share just their common end
  // point. So n arcs need n * degree + 1 points: two arcs of degree 2 take 3 + 2 + 3 - 3 = 5.
  std::vector<int> multiplicities(knots.size(), degree);
  multiplicities.front() = degree + 1;
  multiplicities.back() = degree + 1;
  return HyxFrFNurbsMultiForm(FormOf(KnotsOf(degree, knots, multiplicities), points));
}

}

TEST(NormalReparametrisation, KeepsTheCurvesAndTheirLimits) {
  ForEachRandomForm([](const HyxMathNurbsMultiForm& random, std::mt19937&) {
    for (const int mode : {0, 1}) {
      HyxFrFNurbsMultiForm forms(random);
      const std::vector<double> old = KnotsIn(forms);
      // The limits lie inside the first and the last arc, not on knots, so they have to be moved
      // in proportion within their arcs.
      const double limits[] = {std::lerp(old[0], old[1], 0.3), std::lerp(old[old.size() - 2], old.back(), 0.6)};
      forms.SetLimits(limits[0], limits[1]);
      forms.NormalReparametrisationForC1(mode);
      const std::vector<double> moved = KnotsIn(forms);
      double low, high;
      forms.GetLimits(low, high);
      EXPECT_NEAR(low, Moved(limits[0], old, moved), 1e-11);
      EXPECT_NEAR(high, Moved(limits[1], old, moved), 1e-11);
      for (size_t arc = 1; arc < old.size(); ++arc) {
        const double t = std::lerp(old[arc - 1], old[arc], 0.4);
        for (const int form : {1, 2})
          EXPECT_LT(PointAt(forms, Moved(t, old, moved), form).DistanceTo(PointAt(random, t, form)), 1e-11);
      }
    }
  });
}

// Where two arcs meet with the same tangent direction but different speeds, new knots alone can
// make the speeds equal.
TEST(NormalReparametrisation, MakesTangentJointsC1) {
  std::mt19937 random(1);
  for (const bool isRational : {false, true}) {
    // These multiplicities give 15 - 4 = 11 control points. The triple knots 1 and 5 lie at points
    // 4 and 8, and the simple knot 2 is smooth already.
    HyxFrFNurbsMultiForm form(RandomForm(random, KnotsOf(3, {0, 1, 2, 5, 6}, {4, 3, 1, 3, 4}), isRational));
    // Puts the point behind the joint on the line through the joint and the point before it,
    // `ratio` times as far away. The directions then agree, and the speeds don't.
    const auto align = [&](int joint, double ratio) {
      const HyxMathPoint point = form.GetOneControlPoint(joint, 1);
      form.SetOneControlPoint(joint + 1, 1, point + ratio * (point - form.GetOneControlPoint(joint - 1, 1)));
    };
    align(4, 3);
    align(8, 0.2);
    form.NormalReparametrisationForC1(0);
    const std::vector<double> knots = KnotsIn(form);
    for (const int arc : {1, 3}) {
      // Compares the end of one arc with the start of the next, which has the same knot but local
      // parameter 0.
      const HyxMathVector before = Derivative(form, knots[arc] - knots[arc - 1], arc);
      EXPECT_LT((before - Derivative(form, 0, arc + 1)).Norm(), 1e-9 * before.Norm()) << isRational << arc;
    }
  }
}

// The new parameter range is as long as the curve in the first and third case. Mode 1 keeps the
// ratio of the old arcs: 1 to 2 over a length of 4 gives 4/3 and 8/3. With lengths 1 and 99, both
// arcs become 10 long instead of 50. Mode 0 goes by the legs at the joint: 0.25 and 0.5 divide a
// length of 2 into 2/3 and 4/3, whatever the old knots were. If one leg is tiny or zero, each arc
// gets its own length, here 3 and 1.
TEST(NormalReparametrisation, ChoosesTheKnotsByLengthAndTangent) {
  using Knots = std::vector<double>;
  const struct {
    const char* name;
    int mode;
    Knots knots;
    std::vector<HyxMathPoint> points;
    Knots expected;
  } cases[] = {
      {"ratios kept", 1, {0, 1, 3}, {{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {3, 0, 0}, {4, 0, 0}}, {0, 4 / 3., 4}},
      {"one arc far too fast", 1, {0, 1, 2}, {{0, 0, 0}, {0.5, 0, 0}, {1, 0, 0}, {50, 0, 0}, {100, 0, 0}}, {0, 10, 20}},
      {"ratio of the legs", 0, {0, 5, 6}, {{0, 0, 0}, {0.75, 0, 0}, {1, 0, 0}, {1.5, 0, 0}, {2, 0, 0}}, {0, 2 / 3., 2}},
      {"legs too unlike", 0, {0, 5, 6}, {{0, 0, 0}, {2.9999, 0, 0}, {3, 0, 0}, {3.5, 0, 0}, {4, 0, 0}}, {0, 3, 4}},
      {"a leg without length", 0, {0, 5, 6}, {{0, 0, 0}, {3, 0, 0}, {3, 0, 0}, {3.5, 0, 0}, {4, 0, 0}}, {0, 3, 4}},
  };
  for (const auto& [name, mode, knots, points, expected] : cases) {
    HyxFrFNurbsMultiForm form = Chain(2, knots, points);
    form.NormalReparametrisationForC1(mode);
    const Knots moved = KnotsIn(form);
    for (size_t i = 0; i < expected.size(); ++i) EXPECT_NEAR(moved[i], expected[i], 1e-12) << name;
  }
}

// Before this level, a limit is taken for the number of an arc and a part of it, where there is such an arc.
TEST(NormalReparametrisation, TreatsLimitsAsOldConfigurationsDid) {
  constexpr int newer = HyxQelVersionLevel_MultiForm_ReparamForC1;
  const struct {
    const char* name;
    int level;
    // The lengths 2 and 4 add up to 6, and equal arcs stay equal, so the knots move to 0, 3 and 6
    // past the first. The newer level maps 1.5 to 3 + 0.5 * 3 = 4.5. The older one reads it as arc
    // 1, which starts at 3, and a part of 0.5 that is divided by 3. From knot 10 on, 10.5 would
    // name an arc 10 that doesn't exist, so the result is that of the newer level.
    double firstKnot, low, high;
  } cases[] = {{"new", newer, 0, 1.5, 4.5},
               {"old", newer - 1, 0, 0.5 / 3, 3 + 0.5 / 3},
               {"old, without such an arc", newer - 1, 10, 11.5, 14.5}};
  for (const auto& [name, level, from, low, high] : cases) {
    HyxFrFNurbsMultiForm form = Chain(1, {from, from + 1, from + 2}, {{0, 0, 0}, {2, 0, 0}, {6, 0, 0}});
    form.SetSoftwareConfiguration(HyxKept<HyxSoftwareConfiguration>(GetQelSoftwareConfiguration(level)).get());
    form.SetLimits(from + 0.5, from + 1.5);
    form.NormalReparametrisationForC1(1);   // the arcs become 3 long
    double limits[2];
    form.GetLimits(limits[0], limits[1]);
    EXPECT_NEAR(limits[0], low, 1e-12) << name;
    EXPECT_NEAR(limits[1], high, 1e-12) << name;
  }
}

TEST(NormalReparametrisation, RefusesWithoutAChange) {
  std::mt19937 random(1);
  const HyxKnotVector knots = KnotsOf(2, {0, 1, 2}, {3, 2, 3});
  const HyxMathNurbsMultiForm smooth = RandomForm(random, knots, true);
  HyxMathNurbsMultiForm weightless(smooth), distant(smooth), unknown(smooth), collapsed(smooth);
  weightless.SetOneWeight(2, 1, 0);
  distant.SetOneControlPoint(2, 1, {1e13, 0, 0});
  unknown.SetOneControlPoint(2, 1, {NAN, 0, 0});
  // The form has 3 + 2 + 3 - 3 = 5 control points, and with all of them in one place no arc has a
  // length.
  for (int i = 1; i <= 5; ++i) collapsed.SetOneControlPoint(i, 1, HyxMathO);
  const struct {
    const char* name;
    const HyxMathNurbsMultiForm& form;
    int mode;
    unsigned key;
  } cases[] = {{"mode", smooth, 2, 0x20002},
               {"weight", weightless, 0, 0x20002},
               {"length", distant, 0, 0x2000d},
               {"no number", unknown, 0, 0x2000d},
               {"no length", collapsed, 0, 0x16}};
  for (const auto& [name, source, mode, key] : cases) {
    HyxFrFNurbsMultiForm form(source);
    // The call must throw before it touches the knots, which are compared with the source below.
    const HyxKept<HyxError> error = Caught([&] { form.NormalReparametrisationForC1(mode); });
    ASSERT_TRUE(error) << name;
    EXPECT_EQ(error->GetId(), key) << name;
    EXPECT_EQ(KnotsIn(form), KnotsIn(source)) << name;
  }
}

TEST(ParametricExtend, ContinuesTheCurvesAtBothEnds) {
  ForEachRandomForm([](const HyxMathNurbsMultiForm& random, std::mt19937&) {
    const bool changesShape = random.IsRational() && !random.GetSoftwareConfiguration();   // the old rule
    // This leaves the lambda only, so the next random form is still tested.
    if (random.GetKnotVector()->IsPeriodic() || changesShape) return;
    HyxFrFNurbsMultiForm forms(random);
    const int last = forms.GetKnotVector()->GetNumberOfKnots();
    const std::vector<double> old = KnotsIn(forms);
    // The first pair gives the list its type, and the braces after it follow. Both ends are moved
    // outwards by 0.02.
    for (const auto& [rank, value] : {std::pair(first, old.front() - 0.02), {last, old.back() + 0.02}}) {
      const double end = rank == first ? old.front() : old.back();
      ASSERT_EQ(forms.ParametricExtend(rank, value), HyxMathSuccess);
      EXPECT_LT(DistanceBetween(random, forms), 1e-10);
      EXPECT_EQ(rank == first ? KnotsIn(forms).front() : KnotsIn(forms).back(), value);
      // Taking the knot back to its old place has to restore the control points too, not just the
      // shape. It also gives the second round a form that starts from the old knots.
      ASSERT_EQ(forms.ParametricExtend(rank, end), HyxMathSuccess);
      double largest = 0;
      for (int i = 0; i < forms.GetNumberOfCPs(); ++i)
        largest = std::max(largest, forms.GetControlPoints()[i].DistanceTo(random.GetControlPoints()[i]));
      EXPECT_LT(largest, 1e-10);
    }
  });
}

TEST(ParametricExtend, GoesOnFromACutJustBehindAKnotAsFromTheKnot) {
  std::mt19937 random(1);
  for (const bool isRational : {false, true}) {
    // At the simple knots 1 and 2 a cubic may change its third derivative. A cut at 2 + 1e-8
    // leaves a sliver of the next arc, and going on along that sliver would follow another cubic
    // than going on from 2.
    const HyxMathNurbsMultiForm source =
        RandomForm(random, KnotsOf(3, {0, 1, 2, 3}, {4, 1, 1, 4}), isRational, 2, GetNuvQelLevel());
    const auto extended = [&](double low, double high, int rank, double value) {
      HyxFrFNurbsMultiForm forms(source);
      const double ends[] = {low, high};
      forms.ActiveSplit(ends, 0);
      EXPECT_EQ(forms.ParametricExtend(rank, value), HyxMathSuccess);
      return forms;
    };
    for (const double beyond : {1e-8, 1e-6}) {
      // The sliver adds a knot, so the last rank is 4 instead of 3. At the low end the moved knot
      // has rank 1 either way.
      EXPECT_LT(DistanceBetween(extended(0, 2, 3, 2.5), extended(0, 2 + beyond, 4, 2.5)), 1e-5) << beyond;
      EXPECT_LT(DistanceBetween(extended(1, 3, 1, 0.5), extended(1 - beyond, 3, 1, 0.5)), 1e-5) << beyond;
    }
  }
}

TEST(ParametricExtend, KeepsACircleRound) {
  const HyxMathNurbsMultiForm quarter =
      FormOf(KnotsOf(2, {0, 1}, {3, 3}), {{1, 0, 0}, {1, 1, 0}, {0, 1, 0}}, {1, std::sqrt(0.5), 1}, GetNuvQelLevel());
  for (const auto& [rank, value] : {std::pair(1, -0.4), {2, 1.4}}) {
    HyxFrFNurbsMultiForm form(quarter);
    form.ParametricExtend(rank, value);
    const std::vector<double> knots = KnotsIn(form);
    for (const double share : {0.0, 0.1, 0.5, 0.9, 1.0}) {
      // The factor 0.9999 keeps the last parameter just short of the end knot.
      const double t = std::lerp(knots[0], knots[1], share * 0.9999);
      EXPECT_NEAR((PointAt(form, t) - HyxMathO).Norm(), 1, 1e-12) << rank << " at " << t;
    }
  }
}

// A single arc that spans half a circle or more would need a weight of 0 or less.
TEST(ParametricExtend, LeavesACurveAloneThatCannotGoOnWithPositiveWeights) {
  // The middle weight of the quarter circle, extended to 3.5, would be (1 - 3.5) * 1 + 3.5 *
  // 0.7071, or about -0.025. Extending to -2.5 gives the same by symmetry. From this level on,
  // such a call returns HyxMathSingular and changes nothing.
  constexpr int rational = HyxQelVersionLevel_Nurbs_ParametricExtend_WorksForRational;
  for (const int level : {0, rational - 1, rational, GetNuvQelLevel()}) {
    const HyxFrFNurbsMultiForm quarter(
        FormOf(KnotsOf(2, {0, 1}, {3, 3}), {{100, 0, 0}, {100, 100, 0}, {0, 100, 0}}, {1, std::sqrt(0.5), 1}, level));
    for (const auto& [rank, value] : {std::pair(1, -2.5), {2, 3.5}}) {
      SCOPED_TRACE(std::to_string(level) + " to " + std::to_string(value));
      HyxFrFNurbsMultiForm form = quarter;
      if (level >= rational) {
        EXPECT_EQ(form.ParametricExtend(rank, value), HyxMathSingular);
        EXPECT_TRUE(IsIdentical(form, quarter));
        continue;
      }
      // The oldest rules leave the weights alone, and the curve changes its shape.
      EXPECT_EQ(form.ParametricExtend(rank, value), HyxMathSuccess);
      EXPECT_EQ(form.GetOneWeight(2, 1), std::sqrt(0.5));
      EXPECT_GT(DistanceBetween(quarter, form), 10);
    }
  }
}

TEST(ParametricExtend, RefusesWithoutAChange) {
  std::mt19937 random(1);
  const HyxFrFNurbsMultiForm open(RandomForm(random, KnotsOf(3, {0, 1, 2, 3}, {4, 1, 1, 4}), true, 2));
  const HyxFrFNurbsMultiForm periodic(RandomForm(random, KnotsOf(3, {0, 1, 2, 3}, {1, 1, 1, 1}, true), false));
  // The open form has knots 0 to 3 with ranks 1 to 4. Rank 4 can't go to 1.5, past its neighbour
  // at 2, and rank 1 can't go to 1, where rank 2 already lies.
  const struct {
    const char* name;
    const HyxFrFNurbsMultiForm& form;
    int rank;
    double value;
    unsigned key;
  } cases[] = {{"an inner knot", open, 2, 1.5, 0x20002},    {"a periodic form", periodic, 4, 5, 0x20002},
               {"no such knot", open, 5, 5, 0x20006},       {"beyond its neighbour", open, 4, 1.5, 0x20020},
               {"onto its neighbour", open, 1, 1, 0x20020}, {"not a number", open, 4, NAN, 0x20020}};
  for (const auto& [name, source, rank, value, key] : cases) {
    HyxFrFNurbsMultiForm form = source;
    const HyxKept<HyxError> error = Caught([&] { form.ParametricExtend(rank, value); });
    ASSERT_TRUE(error) << name;
    EXPECT_EQ(error->GetId(), key) << name;
    EXPECT_TRUE(IsIdentical(form, source)) << name;
  }

  // Control points or weights would become infinite.
  for (const bool isRational : {false, true}) {
    const HyxFrFNurbsMultiForm source(RandomForm(random, KnotsOf(3, {0, 1, 2, 4}, {4, 1, 1, 4}), isRational));
    for (const double value : {1e10, 1e110}) {
      HyxFrFNurbsMultiForm form = source;
      // Unlike the cases above, this failure comes back as a status and isn't thrown. A cubic
      // grows with the third power of the parameter, and 1e110 cubed exceeds the range of a
      // double.
      EXPECT_NE(form.ParametricExtend(4, value), HyxMathSuccess) << value;
      EXPECT_TRUE(IsIdentical(form, source)) << value;
    }
  }
}

// An extended form is written into a space curve and a curve on a plane, and both must give the
// original form back.
TEST(Extrapolation, PassesThroughACurveAndBack) {
  NurbsModel model;
  const HyxKnotVector knots = KnotsOf(2, {0, 1, 2}, {3, 1, 3});
  HyxNurbsCurve* const curve = model.Curve(knots, {{0, 0, 0}, {1, 2, 0}, {3, 1, 0}, {4, 0, 0}});
  HyxPNurbs* const onPlane = model.CurveOn(model.Plane(), knots, {{0, 0, 0}, {1, 2, 0}, {3, 1, 0}, {4, 0, 0}});
  const HyxFrFNurbsMultiForm before(curve, nullptr, HyxGetDefaultTolerance());
  HyxFrFNurbsMultiForm form = before;
  form.SetLimits(0, 2);
  form.ParametricExtend(first, -1);
  form.SetIndexOffset(1);
  form.ExtrapolANurbsCurve(curve);
  form.ExtrapolAPNurbs(onPlane);
  for (HyxCurve* const extended : {static_cast<HyxCurve*>(curve), static_cast<HyxCurve*>(onPlane)}) {
    HyxFrFNurbsMultiForm read(extended, nullptr, HyxGetDefaultTolerance());
    // The end knot has moved from 0 to -1 and no knot was added. The curves still have the limits
    // 0 and 2, so their visible part is the same as before.
    EXPECT_EQ(KnotsIn(read), (std::vector<double>{-1, 1, 2}));
    EXPECT_EQ(read.GetIndexOffset(), 1);
    double low, high;
    extended->GetLimits().GetExtremities(low, high);
    EXPECT_EQ(std::pair(low, high), std::pair(0., 2.));
    read.SetLimits(0, 2);
    // With the limits at 0 and 2, this leads the first knot from -1 back to 0 and clears the index
    // offset.
    read.Desextrapol();
    EXPECT_EQ(KnotsIn(read), KnotsIn(before));
    EXPECT_EQ(read.GetIndexOffset(), 0);
    EXPECT_LT(DistanceBetween(before, read), 1e-12);
  }
}
