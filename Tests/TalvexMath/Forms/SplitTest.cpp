/*
 * Checks the operations that take a multi-form apart or change its parameter range: split,
 * explode, inversion, range mapping and taking out one form. Most tests keep a copy, apply an
 * operation, then compare points, knots, limits or index offsets with the original. Split and
 * Explode wrap the calls that take raw arrays, and Joined puts two pieces back together so that a
 * cut can be undone. Refused input has to leave the form as it was.
 */
#include "ErrorOf.h"
#include "HyxTalvexError.h"
#include "TalvexMath/Forms.h"
#include <gtest/gtest.h>
#include <memory>

namespace {

using Form = HyxMathNurbsMultiForm;
using Pieces = std::vector<std::unique_ptr<Form>>;
using Values = std::vector<double>;

Pieces Explode(Form& form, const Values& cuts) {
  Form** const array = form.Explode(cuts.data(), static_cast<int>(cuts.size()));
  // The pieces and the array that holds them belong to the caller. The pointers go into owning
  // ones before the array is freed, and an entry may be null.
  Pieces pieces(array, array + cuts.size() + 1);
  std::free(array);
  return pieces;
}

void Split(Form& form, double a, double b, double tolerance = 0) { form.ActiveSplit(Values{a, b}.data(), tolerance); }

Values KnotValues(const Form& form) {
  return {form.GetKnotVector()->Knots().begin(), form.GetKnotVector()->Knots().end()};
}

Values LimitsOf(const Form& form) {
  Values limits(2);
  form.GetLimits(limits[0], limits[1]);
  return limits;
}

// A cubic on simple knots.
Form CubicOn(const Values& knots, int level = 0) {
  std::vector<int> multiplicities(knots.size(), 1);
  multiplicities.front() = 4;
  multiplicities.back() = 4;
  std::mt19937 random(3);
  return RandomForm(random, KnotsOf(3, knots, multiplicities), false, 1, level);
}

// The second piece starts at the last knot and control points of the first.
Form Joined(const Form& a, const Form& b) {
  const int degree = a.GetKnotVector()->GetDegree(), shared = a.GetNumberOfForms();
  Values knots, weights;
  std::vector<int> multiplicities;
  std::vector<HyxMathPoint> points;
  for (const Form* piece : {&a, &b}) {
    const int skipped = piece == &b;
    const HyxKnotVector& vector = *piece->GetKnotVector();
    // The joint has one control point for each form instead of two, so its multiplicity drops from
    // degree + 1 to degree. Two cubic pieces of one arc give 4 + 4 - 1 = 7 points, with
    // multiplicities 4, 3, 4.
    if (skipped) multiplicities.back() = degree;
    knots.insert(knots.end(), vector.Knots().begin() + skipped, vector.Knots().end());
    multiplicities.insert(multiplicities.end(), vector.Multiplicities().begin() + skipped,
                          vector.Multiplicities().end());
    // The forms are interleaved, so their first points take up the first shared entries.
    for (int i = skipped * shared; i < piece->GetNumberOfCPs(); ++i) {
      points.push_back(piece->GetControlPoints()[i]);
      if (piece->IsRational()) weights.push_back(piece->GetWeights()[i]);
    }
  }
  Form joined = FormOf(KnotsOf(degree, knots, multiplicities), points, weights);
  joined.SetSoftwareConfiguration(a.GetSoftwareConfiguration());
  return joined;
}

// Forms whose knots are out of the ordinary, after the random ones.
void ForEachForm(const std::function<void(Form&, std::mt19937&)>& action) {
  ForEachRandomForm(action);
  std::mt19937 random(4);
  for (const auto& [name, knots] : std::vector<std::pair<const char*, HyxKnotVector>>{
           {"a jump", KnotsOf(2, {0, 1, 2, 4}, {3, 3, 1, 3})},
           {"periodic with a jump at its seam", KnotsOf(2, {0, 1, 2, 4}, {3, 1, 2, 3}, true)},
           {"periodic with fewer points than its degree", KnotsOf(5, {0, 1, 2, 4}, {1, 1, 1, 1}, true)}}) {
    SCOPED_TRACE(name);
    Form form = RandomForm(random, knots, true, 2);
    action(form, random);
  }
}

}

TEST(FormSplit, KeepsThePointsBetweenItsEnds) {
  ForEachForm([](const Form& form, std::mt19937&) {
    const Values k = KnotValues(form);
    // The ranges cross knots, run backwards from the last knot, match one arc and lie inside one
    // arc.
    for (const auto& [a, b] :
         {std::pair(k[0] + 0.2, k[2] + 0.3), {k.back(), k[1]}, {k[0], k[1]}, {k[1] + 0.1, k[1] + 0.2}}) {
      Form cut(form);
      Split(cut, a, b);
      EXPECT_EQ(LimitsOf(cut), (Values{std::min(a, b), std::max(a, b)}));
      EXPECT_FALSE(cut.GetKnotVector()->IsPeriodic());
      EXPECT_LT(DistanceBetween(cut, form), 1e-12);
    }

    Form whole(form);
    whole.RemovePeriodicity();
    EXPECT_FALSE(whole.GetKnotVector()->IsPeriodic());
    EXPECT_EQ(KnotValues(whole), k);
    EXPECT_LT(DistanceBetween(whole, form), 1e-12);
    EXPECT_EQ(IsIdentical(whole, form), !form.GetKnotVector()->IsPeriodic());
  });
}

TEST(FormSplit, LeavesNoSliverBesideAKnot) {
  for (const int level : {0, GetNuvQelLevel()}) {
    for (const auto& [o, off] : {std::pair(0.0, 5e-11), {1e6, 5e-7}}) {
      Form form = CubicOn({o, o + 1, o + 2, o + 3}, level);
      // Both ends lie just beyond a knot, the first even outside the range, and snap to the knots
      // instead of being refused or leaving a tiny arc. The offsets tried grow with the knots,
      // 5e-11 near 0 and 5e-7 near 1e6.
      Split(form, o - off, o + 2 + off);
      EXPECT_EQ(KnotValues(form), (Values{o, o + 1, o + 2}));
      // The cuts at the two ends of the range make no pieces. The two real pieces come first in
      // the array and the unused entries are null.
      const Pieces pieces = Explode(form, {o + off, o + 1 - off, o + 2});
      EXPECT_EQ(KnotValues(*pieces[0]), (Values{o, o + 1}));
      EXPECT_EQ(KnotValues(*pieces[1]), (Values{o + 1, o + 2}));
      EXPECT_FALSE(pieces[2] || pieces[3]);
    }
  }
}

TEST(FormSplit, ShrinksLimitsAndIndexOffsets) {
  const struct { Values limits, left; } cases[] = {{{0.5, 2.5}, {1, 2.5}}, {{1.5, 3.5}, {1.5, 3}}};
  for (const auto& [limits, left] : cases) {
    Form form = FormOf(KnotsOf(1, {0, 1, 2, 3, 4}, {2, 1, 1, 1, 2}), std::vector<HyxMathPoint>(5));
    form.SetIndexOffset(2);
    // Inverting moves the offset 2 to the right end, so the left one can then be set to 3.
    // Splitting off one arc at each end takes 1 from both.
    form.Invert();
    form.SetIndexOffset(3);
    form.SetLimits(limits[0], limits[1]);
    Split(form, 3, 1);
    EXPECT_EQ(LimitsOf(form), left);
    EXPECT_EQ(form.GetIndexOffset(), 2);
    EXPECT_EQ(form.GetKnotVector()->GetRightIndexOffset(), 1);
  }
}

TEST(FormExplode, GivesPiecesThatHoldEveryPoint) {
  ForEachForm([](Form& form, std::mt19937&) {
    const Form original(form);
    const Values k = KnotValues(form), ends = {k[0], k[0] + 0.3, k[1], k[2] + 0.1, k.back()};
    const Pieces pieces = Explode(form, {ends[1], ends[2], ends[3]});
    for (size_t i = 0; i < pieces.size(); ++i) {
      EXPECT_EQ(LimitsOf(*pieces[i]), (Values{ends[i], ends[i + 1]}));
      EXPECT_EQ(pieces[i]->GetSoftwareConfiguration(), form.GetSoftwareConfiguration());
      EXPECT_LT(DistanceBetween(*pieces[i], original), 1e-12);
    }
    // Exploding also puts the cuts into the form itself. k[1] is a knot already, so only two
    // values are new, and the curve stays where it was.
    EXPECT_EQ(KnotValues(form).size(), k.size() + 2);
    EXPECT_LT(DistanceBetween(form, original), 1e-12);
  });
}

TEST(FormExplode, IsUndoneByJoiningAndRemovingTheCut) {
  ForEachRandomForm([](Form& form, std::mt19937&) {
    const Form original(form);
    const Values k = KnotValues(form);
    const double cut = (k[1] + k[2]) / 2;
    const Pieces pieces = Explode(form, {cut});
    Form joined = Joined(*pieces[0], *pieces[1]);
    // The joint has a multiplicity equal to the degree, so removing it that many times takes the
    // knot out.
    joined.NaturalKnotRemoval(cut, form.GetKnotVector()->GetDegree());
    EXPECT_EQ(KnotValues(joined), k);
    EXPECT_LT(DistanceBetween(joined, original), 1e-12);
  });
}

TEST(FormExplode, HandsTheLimitsOnToThePieces) {
  // The piece looked at runs from 1 to 2. State 0 means no limits, 1 means limits inside the
  // piece, and 2 means that at most a sliver of the limited range lies in it. Limits that start
  // exactly at 2 give state 0.
  const std::vector<std::tuple<const char*, double, double, int, Values>> cases = {
      {"within", 0.5, 2.5, 0, {1, 2}},
      {"crossed by the low one", 1.5, 2.5, 1, {1.5, 2}},
      {"crossed by the high one", 0.5, 1.5, 1, {1, 1.5}},
      {"crossed by both", 1.2, 1.8, 1, {1.2, 1.8}},
      {"below", 2.2, 2.8, 2, {0, 0}},
      {"above", 0.2, 0.8, 2, {0, 0}},
      {"all but a sliver below", 2 - 5e-10, 2.8, 2, {0, 0}},
      {"all but a sliver above", 0.2, 1 + 5e-10, 2, {0, 0}},
      {"touching", 2, 2.8, 0, {1, 2}},
  };
  for (const auto& [name, low, high, state, limits] : cases) {
    SCOPED_TRACE(name);
    Form form = CubicOn({0, 3});
    form.SetLimits(low, high);
    const Pieces pieces = Explode(form, {1, 2});
    EXPECT_EQ(pieces[1]->IsLimited(), state);
    EXPECT_EQ(LimitsOf(*pieces[1]), limits);
  }
}

TEST(FormInvert, RunsTheSameCurvesBackwards) {
  ForEachForm([](const Form& form, std::mt19937&) {
    Form inverted(form);
    inverted.Invert();
    EXPECT_EQ(inverted.GetKnotVector()->IsPeriodic(), form.GetKnotVector()->IsPeriodic());
    const Values k = KnotValues(form);
    // Starting 0.01 after the first knot keeps the samples off the whole-number knots of the added
    // forms. At a jump the two sides differ, and inversion swaps them.
    for (double t = k[0] + 0.01; t < k.back(); t += 0.3) {
      for (const int index : {1, 2})
        EXPECT_LT(PointAt(inverted, k[0] + k.back() - t, index).DistanceTo(PointAt(form, t, index)), 1e-12);
    }
  });
}

TEST(FormInvert, MirrorsKnotsLimitsAndIndexOffsets) {
  for (const int level : {0, GetNuvQelLevel()}) {
    Form form = CubicOn({0, 1, 3}, level);
    form.SetLimits(0.5, 2);
    form.SetIndexOffset(1);
    const Form original(form);
    form.Invert();
    // Knot 1 of the range 0 to 3 becomes 3 - 1 = 2, and the limits 0.5 and 2 become 2.5 and 1. The
    // offset goes over to the right end until a second inversion brings it back.
    EXPECT_EQ(KnotValues(form), (Values{0, 2, 3}));
    EXPECT_EQ(LimitsOf(form), (Values{1, 2.5}));
    EXPECT_EQ(form.GetIndexOffset(), 0);
    form.Invert();
    EXPECT_TRUE(IsIdentical(form, original));
  }
}

TEST(FormInvert, AddsUpTheArcsOnlyUnderTheOlderRules) {
  for (const auto& [level, last] : {std::pair(0, 0.9 - 0.3 + (0.3 - 0.2) + 0.2), {GetNuvQelLevel(), 0.9}}) {
    // Were the sum of the arcs rounded to 0.9 itself, both levels would give the same last knot
    // and the test could not tell them apart.
    static_assert(0.9 - 0.3 + (0.3 - 0.2) + 0.2 != 0.9);
    Form form = CubicOn({0, 0.2, 0.3, 0.9}, level);
    form.Invert();
    EXPECT_EQ(KnotValues(form).back(), last);
  }
}

TEST(FormRange, IsMappedWithItsLimits) {
  Form form = CubicOn({0, 1, 4});
  form.SetLimits(2, 4);
  const Form original(form);
  // A start this close to the old one counts as the same range, so nothing is touched.
  form.ChangeParametricSpace(5e-11, 4);
  EXPECT_TRUE(IsIdentical(form, original));
  form.ChangeParametricSpace(10, 20);
  // The length grows from 4 to 10, so distances are multiplied by 2.5: knot 1 goes to 12.5 and
  // limit 2 to 15.
  EXPECT_EQ(KnotValues(form), (Values{10, 12.5, 20}));
  EXPECT_EQ(LimitsOf(form), (Values{15, 20}));
  EXPECT_LT(PointAt(form, 15).DistanceTo(PointAt(original, 2)), 1e-15);
}

TEST(FormRange, OneFormIsTakenOutWithoutLimits) {
  std::mt19937 random(5);
  Form forms = RandomForm(random, RandomKnots(random, 3, true), true, 3);
  forms.SetLimits(0, 1);
  forms.SetIndexOffset(2);
  // GetOneForm counts from 0 and PointAt from 1, so both read the second form. The result belongs
  // to the caller.
  const std::unique_ptr<Form> one(forms.GetOneForm(1));
  EXPECT_EQ(one->GetNumberOfForms(), 1);
  EXPECT_FALSE(one->IsLimited() || one->GetIndexOffset());
  EXPECT_EQ(PointAt(*one, 0.7).DistanceTo(PointAt(forms, 0.7, 2)), 0);
}

TEST(FormRange, RefusedInputChangesNothing) {
  constexpr unsigned refused = HyxTalvexInternalError::ObjectCreationFailed;
  constexpr unsigned noCut = 0x16;   // this key has no name
  constexpr unsigned notIncreasing = HyxTalvexInputError::NonIncreasingValues;
  const std::vector<std::tuple<const char*, unsigned, std::function<void(Form&)>>> cases = {
      {"split beyond the end", refused, [](Form& form) { Split(form, 0.5, 3.5); }},
      {"split before the start", refused, [](Form& form) { Split(form, -1, 1); }},
      {"split at infinity", refused, [](Form& form) { Split(form, 0, HUGE_VAL); }},
      {"split at NaN", refused, [](Form& form) { Split(form, NAN, 1); }},
      {"split to nothing", noCut, [](Form& form) { Split(form, 0.5, 0.5); }},
      {"split too near a knot", noCut, [](Form& form) { Split(form, 0.5, 1.01, 0.1); }},
      {"explode nowhere", refused, [](Form& form) { form.Explode(Values{1}.data(), 0); }},
      {"explode outside", refused,
       [](Form& form) {
         // The first cut is valid, so the comparison with the original also shows that it was not
         // put in before the second was refused.
         Explode(form, {0.5, 4});
       }},
      {"explode twice at one place", refused,
       [](Form& form) {
         Explode(form, {0.5, 0.5});
       }},
      {"explode at NaN", refused, [](Form& form) { Explode(form, {NAN}); }},
      {"a reversed range", notIncreasing, [](Form& form) { form.ChangeParametricSpace(1, 0); }},
      {"a range of NaN", notIncreasing, [](Form& form) { form.ChangeParametricSpace(0, NAN); }},
      {"a form too many", refused, [](Form& form) { form.GetOneForm(1); }},
  };
  for (const auto& [name, key, action] : cases) {
    SCOPED_TRACE(name);
    std::mt19937 random(6);
    // A periodic, rational form with limits has much that a half-done change would disturb.
    Form form = RandomForm(random, KnotsOf(3, {0, 1, 3}, {2, 1, 2}, true), true);
    form.SetLimits(0.25, 2);
    const Form original(form);
    const HyxKept<HyxError> error = Caught([&] { action(form); });
    ASSERT_TRUE(error);
    EXPECT_EQ(error->GetId(), key);
    EXPECT_TRUE(IsIdentical(form, original));
  }
}
