/*
 * Checks that multi-forms, and bipars in a chosen direction, get the same degree, knots and range
 * without changing their shape. The forms are changed in place, so the tests keep copies and
 * compare against those afterwards. Most of the cases turn on the tolerance below which two knots
 * count as one. Some run the homogenisation on construction, while others let it wait in order to
 * set a tolerance or a reference before computing.
 */
#include "HyxFrFHomogenization.h"
#include "HyxFrFNurbsMultiForm.h"
#include "Talvex/Model.h"
#include "TalvexMath/FreeForms/FreeBipars.h"
#include <gtest/gtest.h>

namespace {

using Form = HyxFrFNurbsMultiForm;

void Homogenize(std::vector<Form>& forms) {
  // With HyxSkillRun the constructor does the whole work, so the object can be dropped at once.
  // With HyxSkillWait nothing changes until Compute is called.
  HyxFrFHomogenization(forms.data(), static_cast<int>(forms.size()), nullptr, 0, nullptr, HyxSkillRun);
}

std::vector<short> MultiplicitiesOf(const HyxKnotVector& knots) {
  return {knots.Multiplicities().begin(), knots.Multiplicities().end()};
}

// Quadratic curves on [0, 1] with these inner knots.
Form Quadratic(std::vector<double> inner, std::vector<int> multiplicities) {
  // Adds the end knots 0 and 1 with multiplicity 3, degree + 1. One simple inner knot thus makes 3
  // + 1 + 3 - 3 = 4 control points.
  inner.insert(inner.begin(), 0);
  inner.push_back(1);
  multiplicities.insert(multiplicities.begin(), 3);
  multiplicities.push_back(3);
  std::mt19937 random(1);
  return Form(RandomForm(random, KnotsOf(2, inner, multiplicities), false));
}

}

TEST(Homogenization, GivesAllFormsOneKnotVectorAndLeavesThemWhereTheyAre) {
  ForEachRandomForm([](HyxMathNurbsMultiForm& given, std::mt19937& random) {
    const int level = GetQelLevel(given.GetSoftwareConfiguration(), "");
    std::vector<Form> forms = {Form(given), Form(RandomForm(random, RandomKnots(random, 3, false), true, 1, level)),
                               Form(RandomForm(random, RandomKnots(random, 2, true), false, 3, level))};
    for (Form& form : forms) {
      const auto knots = form.GetKnotVector()->Knots();
      form.SetLimits(std::midpoint(knots[0], knots[1]), knots[2]);
    }
    // Copied after the limits are set, since the limits have to survive as well.
    std::vector<Form> originals = forms;
    Homogenize(forms);

    const HyxKnotVector& first = *forms[0].GetKnotVector();
    for (size_t i = 0; i < forms.size(); ++i) {
      const HyxKnotVector& knots = *forms[i].GetKnotVector();
      EXPECT_EQ(knots.GetDegree(), std::max<int>(given.GetKnotVector()->GetDegree(), 3));
      EXPECT_EQ(MultiplicitiesOf(knots), MultiplicitiesOf(first));
      // Homogenising may stretch a form to the common range. Its original is stretched alike, so
      // that equal parameters mean equal points and limits.
      originals[i].ChangeParametricSpace(knots.Knots().front(), knots.Knots().back());
      EXPECT_LT(DistanceBetween(forms[i], originals[i]), 1e-11);
      double limits[2], expected[2];
      forms[i].GetLimits(limits[0], limits[1]);
      originals[i].GetLimits(expected[0], expected[1]);
      EXPECT_NEAR(limits[0], expected[0], 1e-12);
      EXPECT_NEAR(limits[1], expected[1], 1e-12);
    }
  });
}

TEST(Homogenization, PeriodicFormsStayPeriodicAmongThemselves) {
  std::mt19937 random(4);
  std::vector<Form> forms = {Form(RandomForm(random, KnotsOf(1, {0, 1, 3}, {1, 1, 1}, true), false)),
                             Form(RandomForm(random, KnotsOf(2, {0, 2, 3}, {2, 1, 2}, true), true))};
  const std::vector<Form> originals = forms;
  Homogenize(forms);
  for (size_t i = 0; i < forms.size(); ++i) {
    EXPECT_TRUE(forms[i].GetKnotVector()->IsPeriodic());
    // Going from degree 1 to 2 raises the knots 0, 1, 3 of the first form to multiplicity 2. The
    // second brings 2, 1, 2 at 0, 2, 3. The larger multiplicity wins at every knot of 0, 1, 2, 3,
    // which gives 2, 2, 1, 2.
    EXPECT_EQ(MultiplicitiesOf(*forms[i].GetKnotVector()), (std::vector<short>{2, 2, 1, 2}));
    EXPECT_LT(DistanceBetween(forms[i], originals[i]), 1e-12);
  }
}

TEST(Homogenization, BiparsGoAlongInOneDirectionEach) {
  ForEachRandomBipar([](const HyxMathNurbsBipar& given) {
    HyxFrFNurbsBipar bipar = FreeBiparOf(given);
    HyxFrFNurbsBipar other(bipar);
    const int directions[] = {AlongU, AlongV};
    HyxFrFHomogenization homogenization(bipar, other, directions, HyxSkillWait);
    EXPECT_TRUE(IsIdentical(bipar, given));
    // Counted from 0, so this is `other`, whose V range the U direction of `bipar` must take over.
    homogenization.SetReferenceBipar(1);
    homogenization.Compute(1);

    EXPECT_EQ(MultiplicitiesOf(*bipar.GetKnotVectorU()), MultiplicitiesOf(*other.GetKnotVectorV()));
    EXPECT_EQ(bipar.GetKnotVectorU()->Knots().front(), given.GetKnotVectorV()->Knots().front());
    EXPECT_EQ(bipar.GetKnotVectorU()->Knots().back(), given.GetKnotVectorV()->Knots().back());
    EXPECT_LT(DistanceBetween(other, given), 1e-11);
    const auto u = given.GetKnotVectorU()->Knots(), v = given.GetKnotVectorV()->Knots();
    // Leads from the new range back to the old one: with u on [0, 4] and v on [1, 3] the scale is
    // 2, and the new parameter 2 stands for u = 0 + (2 - 1) * 2 = 2.
    const double scale = (u.back() - u.front()) / (v.back() - v.front());
    EXPECT_LT(DistanceBetween(bipar,
                              [&](double onV, double along) {
                                return PointAt(given, u.front() + (onV - v.front()) * scale, along);
                              }),
              1e-11);
  });
}

TEST(Homogenization, KnotsWithinTheToleranceCountAsOne) {
  const double near = 0.5 + 1e-12;
  std::vector<Form> forms = {Quadratic({0.5}, {1}), Quadratic({near}, {2}), Quadratic({}, {})};
  Homogenize(forms);
  // A form keeps its own value of a shared knot; the third, which had none, gets 0.5. The
  // multiplicity is the largest in the group, 2.
  const double inner[] = {0.5, near, 0.5};
  for (int i = 0; i < 3; ++i) {
    EXPECT_EQ(forms[i].GetKnotVector()->Knots()[1], inner[i]);
    EXPECT_EQ(MultiplicitiesOf(*forms[i].GetKnotVector()), (std::vector<short>{3, 2, 3}));
  }

  // Next to 0 too, where rounding is finer.
  std::mt19937 random(2);
  std::vector<Form> centred;
  for (const double inner : {0.0, 6e-11})
    centred.emplace_back(RandomForm(random, KnotsOf(2, {-1, inner, 1}, {3, 1, 3}), false, 1, GetNuvQelLevel()));
  Homogenize(centred);
  // Two knots taken as one leave 3 + 1 + 3 - 3 = 4 control points; kept apart they would make 5.
  for (const Form& form : centred) EXPECT_EQ(form.GetNumberOfCPsByForm(), 4);

  Form a = Quadratic({0.5}, {1}), b = Quadratic({0.51}, {1});
  Form* pointers[] = {&a, &b};
  HyxFrFHomogenization wide(pointers, 2, nullptr, 0, nullptr, HyxSkillWait);
  EXPECT_EQ(wide.GetTolerance(), 1e-10);
  // The knots lie 0.01 apart, far beyond the default of 1e-10, and become one only through this
  // wider tolerance, which has to be set before Compute.
  wide.SetTolerance(0.02);
  wide.Compute(1);
  EXPECT_EQ(a.GetNumberOfCPsByForm(), 4);
}

// Each knot counts as the one before it, though the last is too far from the first.
TEST(Homogenization, KnotsCountAsOneFromNeighbourToNeighbour) {
  std::mt19937 random(5);
  for (const int level : {0, GetNuvQelLevel()}) {
    for (const double end : {1.0, 2000.0}) {
      SCOPED_TRACE(std::to_string(level) + " on a range of " + std::to_string(end));
      // Neighbours lie 0.8 of the tolerance apart, the outer two 1.6. A comparison with the first
      // knot alone would split the group.
      const double step = 0.8 * HyxGetDefaultTolerance().KnotEpsilon(end / 2);
      std::vector<Form> forms;
      // The knot in the middle comes last, so the outer two are met before anything links them.
      // The multiplicities are 3, 1 and 2, of which 3 must remain.
      for (const int steps : {2, 0, 1})
        forms.emplace_back(
            RandomForm(random, KnotsOf(3, {0, end / 2 + steps * step, end}, {4, 1 + steps, 4}), false, 1, level));
      forms.emplace_back(RandomForm(random, KnotsOf(3, {0, end}, {4, 4}), false, 1, level));
      const std::vector<Form> originals = forms;
      Homogenize(forms);
      for (size_t i = 0; i < forms.size(); ++i) {
        EXPECT_EQ(MultiplicitiesOf(*forms[i].GetKnotVector()), (std::vector<short>{4, 3, 4}));
        EXPECT_LT(DistanceBetween(forms[i], originals[i]), 1e-12);
      }
    }
  }
}

TEST(Homogenization, RangesBecomeExactlyTheSame) {
  std::mt19937 random(3);
  // The second end differs from 1 by less than the tolerance, yet it too must be taken over to the
  // last digit.
  for (const double end : {3.0, 1 + 5e-11}) {
    std::vector<Form> forms = {Quadratic({0.5}, {1}), Form(RandomForm(random, KnotsOf(2, {0, end}, {3, 3}), false))};
    Homogenize(forms);
    EXPECT_EQ(forms[0].GetKnotVector()->Knots().back(), end);
  }
}

TEST(Homogenization, RefusesWhatCannotGetOneKnotVector) {
  Form a = Quadratic({0.5, 0.51}, {1, 1}), b = Quadratic({0.505}, {1});
  Form* pointers[] = {&a, &b};
  HyxFrFHomogenization tooWide(pointers, 2, nullptr, 0, nullptr, HyxSkillWait);
  // Now 0.505 is close to both knots of `a`, but two knots of the same form cannot become one.
  tooWide.SetTolerance(0.02);
  EXPECT_EQ(KeyOf([&] { tooWide.Compute(1); }), 0x20002);

  b.IncreaseDegree(1);
  HyxFrFHomogenization unequalDegrees(pointers, 2, nullptr, 0, nullptr, HyxSkillWait);
  // Called on its own, this step does not raise degrees, so 3 beside 2 is refused.
  EXPECT_EQ(KeyOf([&] { unequalDegrees.HomogenizeKnotVectors(); }), 0x20002);

  std::vector<double> odd, even;
  // Gives 6000 knots per form, the second set shifted by half a 12000th so that none coincide.
  // Either form can be built, but together they would need 12000 inner knots, which is refused
  // with another key.
  for (int i = 1; i < 12000; i += 2) {
    odd.push_back(i / 12000.0);
    even.push_back((i + 0.5) / 12000.0);
  }
  const std::vector<int> once(odd.size(), 1);
  std::vector<Form> tooMany = {Quadratic(odd, once), Quadratic(even, once)};
  EXPECT_EQ(KeyOf([&] { Homogenize(tooMany); }), 0x20005);

  pointers[1] = nullptr;
  EXPECT_EQ(ErrorOf([&] { HyxFrFHomogenization(pointers, 2, nullptr, 0, nullptr, HyxSkillRun); }), "HyxFatalError");
}
