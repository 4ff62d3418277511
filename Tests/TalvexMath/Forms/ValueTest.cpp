// What a multi-form holds, and its dump.
#include "HyxFrFNurbsMultiForm.h"
#include "HyxKnotVectorInternal.h"
#include "HyxMathNurbsBipar.h"
#include "HyxTalvexError.h"
#include "Talvex/Capture.h"
#include "Talvex/Model.h"
#include "TalvexMath/Forms.h"
#include <gtest/gtest.h>

namespace {

// Degree 1 with two double end knots, at 1 and 4, gives two control points to a form (2 + 2 - 1 -
// 1), so six points make three forms.
HyxKnotVector Segment(int indexOffset = 0) {
  HyxKnotVector knots = KnotsOf(1, {1, 4}, {2, 2});
  knots.SetIndexOffset(indexOffset);
  return knots;
}

// The points and weights of three forms on a segment.
const std::vector<HyxMathPoint> SixPoints = {{1, 0, 0}, {2, 0, 0}, {3, 0, 0}, {4, 0, 0}, {5, 0, 0}, {6, 0, 0}};
// All different, so that a weight read from a wrong place shows.
const std::vector<double> SixWeights = {1, 2, 3, 4, 5, 6};

// A form without weights gives an empty vector. The weights of all forms are taken in the order of
// storage.
std::vector<double> WeightsOf(const HyxMathNurbsMultiForm& form) {
  return form.GetWeights() ? std::vector(form.GetWeights(), form.GetWeights() + form.GetNumberOfCPs())
                           : std::vector<double>();
}

// Both limits start at -1, which no test expects, so a limit that GetLimits leaves alone is
// noticed.
std::pair<double, double> LimitsOf(const HyxMathNurbsMultiForm& form) {
  std::pair<double, double> limits(-1, -1);
  form.GetLimits(limits.first, limits.second);
  return limits;
}

// Storage runs through the forms first and then through the points: point p of form f, both
// counted from 1, is at (p - 1) * 3 + f - 1. Point 2 of form 3 is therefore at index 5, where x is
// 6, and weight 2 of form 1 is at index 3. The setters must write by the same rule that the plain
// arrays are read by.
TEST(FormValue, StoresItsFormsPointByPoint) {
  HyxMathNurbsMultiForm form = FormOf(Segment(), SixPoints, SixWeights);
  EXPECT_EQ(form.GetNumberOfCPs(), 6);
  EXPECT_EQ(form.GetNumberOfCPsByForm(), 2);
  EXPECT_EQ(form.GetOneControlPoint(2, 3).x, 6);
  EXPECT_EQ(form.GetOneWeight(2, 1), 4);
  form.SetOneControlPoint(1, 3, {7, 8, 9});
  form.SetOneWeight(1, 2, 0.5);
  EXPECT_EQ(form.GetControlPoints()[2].z, 9);
  EXPECT_EQ(form.GetWeights()[1], 0.5);
}

// A form without a knot vector answers 0 for both limits. Only limits that were set make the form
// a limited one.
TEST(FormValue, LimitsAreTheEndKnotsUntilTheyAreSet) {
  EXPECT_EQ(LimitsOf(HyxMathNurbsMultiForm()), std::pair(0., 0.));
  HyxMathNurbsMultiForm form = FormOf(Segment(), SixPoints);
  EXPECT_EQ(LimitsOf(form), std::pair(1., 4.));
  form.SetLimits(2, 3);
  EXPECT_EQ(LimitsOf(form), std::pair(2., 3.));
  EXPECT_EQ(form.IsLimited(), 1);
}

// The offset goes from the knot vector into the form, and the stored knots are left with 0. The
// second pass offers 5, but the form has a value by then and keeps 3.
TEST(FormValue, OnlyTheFirstValueBringsAnIndexOffset) {
  HyxMathNurbsMultiForm form;
  for (const int offset : {3, 5}) {
    const HyxKnotVector knots = Segment(offset);
    form.Set(SixPoints.data(), 0, &knots, 3, 3, nullptr, nullptr);
    EXPECT_EQ(form.GetIndexOffset(), 3);
    EXPECT_EQ(form.GetKnotVector()->GetIndexOffset(), 0);
  }
}

// The first value of a form refuses knots that are 1e-12 apart, while Set on a form that has a
// value takes them. That leniency is for the gaps only, as wrong multiplicities are still refused.
TEST(FormValue, ALaterValueMayHaveKnotsAsCloseAsAStreamAllows) {
  HyxKnotVectorInternal builder;
  // Without this the builder's own gap check would apply to knots this close.
  builder.SetInactiveCheck(HyxKnotVectorInternal::KnotGapCheck);
  HyxKnotVector knots;
  // Six knots of degree 1, the end knots double, make 2 + 4 + 2 - 2 = 6 control points, so the six
  // points are a single form here.
  builder.SetUniformKnotVector(knots, 1, false, 5, 0, 1e-12);
  EXPECT_EQ(KeyOf([&] { FormOf(knots, SixPoints); }), HyxTalvexInputError::NonIncreasingValues);

  HyxMathNurbsMultiForm form = FormOf(Segment(), SixPoints);
  form.Set(SixPoints.data(), 0, &knots, 3, 1, nullptr, nullptr);
  EXPECT_EQ(form.GetKnotVector()->Knots()[1], 1e-12);
  // The last knot becomes a simple one, which a knot vector that is not periodic can't have at its
  // end.
  knots.SetKnotMultiplicity(6, 1);
  EXPECT_EQ(KeyOf([&] { form.Set(SixPoints.data(), 0, &knots, 3, 1, nullptr, nullptr); }),
            HyxTalvexInputError::InvalidInputNonPeriodicMultiplicities);
}

// Unlike the first Set, an assignment leaves the target's offset alone even if the target was
// empty. The 5 of the source is dropped, and the 7 stays.
TEST(FormValue, AssignmentBringsNoIndexOffset) {
  for (HyxMathNurbsMultiForm target : {HyxMathNurbsMultiForm(), FormOf(Segment(3), SixPoints)}) {
    SCOPED_TRACE(target.GetKnotVector() ? "with a value" : "empty");
    target.SetIndexOffset(7);
    target = FormOf(Segment(5), SixPoints);
    EXPECT_EQ(target.GetIndexOffset(), 7);
    EXPECT_EQ(target.GetKnotVector()->GetIndexOffset(), 0);
  }
}

// Assigning an empty form clears the knots, forms, weights and limits, so nothing of the old value
// may shine through. The form can then take a new value like a fresh one.
TEST(FormValue, AnEmptyFormCanBeAssigned) {
  HyxMathNurbsMultiForm form = FormOf(Segment(), SixPoints, SixWeights);
  form.SetLimits(2, 3);
  form = HyxMathNurbsMultiForm();
  EXPECT_EQ(form.GetKnotVector(), nullptr);
  EXPECT_EQ(form.GetNumberOfForms(), 0);
  EXPECT_EQ(form.IsRational(), 0);
  EXPECT_EQ(form.IsLimited(), 0);
  EXPECT_EQ(HyxFrFNurbsMultiForm(form).GetNumberOfForms(), 0);
  form = FormOf(Segment(), SixPoints);
  EXPECT_TRUE(IsIdentical(form, FormOf(Segment(), SixPoints)));
}

// It takes both the flag and an array to make a form rational. Either one alone takes away the
// weights there were, and a weight that is asked for is then 0.
TEST(FormValue, IsRationalWhenAskedAndGivenWeights) {
  HyxMathNurbsMultiForm form = FormOf(Segment(), SixPoints, SixWeights);
  for (const auto& [isRational, weights] : {std::pair<int, const double*>(0, SixWeights.data()), {1, nullptr}}) {
    // On the second pass the form has lost its weights. This call gives it new ones, so that Set
    // has something to remove again.
    form.SetWeights(nullptr);
    form.Set(SixPoints.data(), isRational, form.GetKnotVector(), 3, 3, weights, nullptr);
    EXPECT_EQ(form.IsRational(), 0);
    EXPECT_EQ(form.GetWeights(), nullptr);
    EXPECT_EQ(form.GetOneWeight(1, 1), 0);
  }
}

// Source and target overlap here: four points move down by two places within the same array, so
// Set must neither free nor overwrite what it has still to read. Two forms of two points remain,
// with the weights 3 to 6.
TEST(FormValue, CanBeSetFromItsOwnArrays) {
  HyxMathNurbsMultiForm form = FormOf(Segment(), SixPoints, SixWeights);
  const HyxMathPoint* const points = form.GetControlPoints();
  form.Set(points + 2, 1, form.GetKnotVector(), 3, 2, form.GetWeights() + 2, nullptr);
  EXPECT_TRUE(IsIdentical(form, FormOf(Segment(), {SixPoints.begin() + 2, SixPoints.end()}, {3, 4, 5, 6})));
  // The smaller value stays in the array that is there, so a pointer taken earlier still leads to
  // the points.
  EXPECT_EQ(form.GetControlPoints(), points);
}

// Set must check its arguments before it touches the form. A null array or null knots raise
// another error than a dimension outside 1 to 3 or a form count below 1.
TEST(FormValue, ARefusedValueChangesNothing) {
  HyxMathNurbsMultiForm form = FormOf(Segment(), SixPoints, SixWeights);
  const HyxMathNurbsMultiForm before = form;
  // Differs from the form's own knots, so a call that stored them before it failed would be caught
  // by the comparison at the end.
  const HyxKnotVector other = KnotsOf(1, {0, 1}, {2, 2});
  EXPECT_EQ(ErrorOf([&] { form.Set(nullptr, 0, &other, 3, 1, nullptr, nullptr); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { form.Set(SixPoints.data(), 0, nullptr, 3, 1, nullptr, nullptr); }), "HyxFatalError");
  for (const auto& [dimension, formCount] : {std::pair(0, 1), {4, 1}, {3, 0}, {3, -1}}) {
    EXPECT_EQ(KeyOf([&] { form.Set(SixPoints.data(), 0, &other, dimension, formCount, nullptr, nullptr); }),
              HyxTalvexInternalError::ObjectCreationFailed);
  }
  EXPECT_TRUE(IsIdentical(form, before));
}

// The copy constructor takes everything, offset and configuration included. Assignment takes the
// points, weights, knots, limits and tolerance, but leaves these two as they are in the target.
TEST(FormValue, ACopyTakesAllButAssignmentKeepsOffsetAndConfiguration) {
  const HyxTolerance tolerance;
  HyxMathNurbsMultiForm source = FormOf(Segment(2), SixPoints, SixWeights, 5000);
  source.SetLimits(2, 3);
  source.SetTolerance(tolerance);
  const HyxMathNurbsMultiForm copy = source;
  EXPECT_TRUE(IsIdentical(copy, source));
  EXPECT_EQ(copy.GetSoftwareConfiguration(), source.GetSoftwareConfiguration());
  // The addresses are compared: forms refer to the tolerance and don't copy it, so it has to
  // outlive them.
  EXPECT_EQ(&copy.GetKnotVector()->GetTolerance(), &tolerance);

  HyxMathNurbsMultiForm target = FormOf(KnotsOf(2, {0, 1}, {3, 3}), SixPoints);
  target.SetIndexOffset(7);
  target = source;
  EXPECT_EQ(target.GetIndexOffset(), 7);
  EXPECT_EQ(target.GetSoftwareConfiguration(), nullptr);
  // With the offset made equal, IsIdentical must find no other difference.
  target.SetIndexOffset(2);
  EXPECT_TRUE(IsIdentical(target, source));
  for (const HyxMathNurbsMultiForm* form : {&copy, &std::as_const(target)}) {
    const HyxTolerance* taken = nullptr;
    form->GetTolerance(taken);
    EXPECT_EQ(taken, &tolerance);
  }

  // The source has no limits, so those that the target took before must go.
  target = FormOf(Segment(), SixPoints);
  EXPECT_EQ(target.IsLimited(), 0);
}

// A null array means "make it rational", not "remove the weights": a form without weights gets
// ones, and a form with weights keeps them.
TEST(FormWeights, AreOneUnlessGivenOrThereAlready) {
  HyxMathNurbsMultiForm form = FormOf(Segment(), SixPoints);
  form.SetWeights(nullptr);
  EXPECT_EQ(WeightsOf(form), std::vector(6, 1.));
  form.SetWeights(SixWeights.data());
  form.SetWeights(nullptr);
  EXPECT_EQ(WeightsOf(form), SixWeights);
}

// RemoveWeights(1) first looks whether the weights matter and answers whether they stay, while
// RemoveWeights(0) always removes them. As the forms alternate in storage, 1, 2, 3, 1, 2, 3
// differs from form to form (V), and 1, 1, 1, 2, 2, 2 differs along the curve (U).
TEST(FormWeights, GoUnderTheCheckOnlyWhenAllAreEqual) {
  const std::vector<std::pair<std::vector<double>, int>> cases = {
      {{}, HyxMathNurbsBipar::NoWeights},
      {{2, 2, 2, 2, 2, 2}, HyxMathNurbsBipar::AllWeightsEqual},
      {{1, 2, 3, 1, 2, 3}, HyxMathNurbsBipar::WeightsVaryWithV},
      {{1, 1, 1, 2, 2, 2}, HyxMathNurbsBipar::WeightsVaryWithU},
  };
  for (const auto& [weights, verdict] : cases) {
    SCOPED_TRACE(verdict);
    HyxMathNurbsMultiForm form = FormOf(Segment(), SixPoints, weights);
    int found = -1;
    EXPECT_EQ(form.CheckRationality(found), 0);
    EXPECT_EQ(found, verdict);
    // Relies on the order of the verdicts: those after AllWeightsEqual stand for weights that
    // vary.
    const bool stay = verdict > HyxMathNurbsBipar::AllWeightsEqual;
    EXPECT_EQ(form.RemoveWeights(1), stay);
    EXPECT_EQ(form.IsRational(), stay);
    EXPECT_EQ(form.RemoveWeights(0), 0);
    // The points are the same as before, so removing weights doesn't multiply them in.
    EXPECT_TRUE(IsIdentical(form, FormOf(Segment(), SixPoints)));
  }
}

// Coordinates and knots are written divided by 100 under this tolerance, so 250 becomes 2.5 and
// -50 becomes -0.5, but weights stay as they are. The points are listed form by form although they
// are stored point by point, so 100 / 3 is the second pole of form 1.
TEST(FormDump, ShowsPolygonsAndKnotsWithoutTheScale) {
  HyxMathNurbsMultiForm form = FormOf(KnotsOf(1, {0, 250}, {2, 2}),
                                      {{100, 200, 300}, {400, 0, 0}, {100. / 3, 0, 0}, {0, 0, -50}}, {1, 2, 0.5, 4});
  form.SetTolerance(*GetIsolatedScaledHyxTolerance(HyxQelScaleLarge));
  std::ostringstream expected;
  expected << "-------------------------------------------------------\n";
  expected << "DUMP HyxMathNurbsMultiForm:  " << &form << "\n";
  expected << "===>Rationnelle                 \n"
              "===>Dimension                  :  3\n"
              "===>Degre                      :  1\n"
              "===>NumberOfForms              :  2\n"
              "===>Nombre de poles par forme  :  2\n"
              "===> Poles et Poids :  \n"
              " !!!!  Unscaled dump (x,y,z et Knot) for XScale traces comparison !!!!\n"
              "****>Num Form : 1\n"
              "NumPole :  1+++> x,y,z,w =           1|         2|         3|         1\n"
              "NumPole :  2+++> x,y,z,w =  0.33333333|         0|         0|       0.5\n"
              "****>Num Form : 2\n"
              "NumPole :  1+++> x,y,z,w =           4|         0|         0|         2\n"
              "NumPole :  2+++> x,y,z,w =           0|         0|      -0.5|         4\n"
              "===> Vecteur nodal :  \n"
              "****>NbOfKnots : 2\n"
              "----->Knot : 1=0\n"
              "      Mult : 2\n"
              "----->Knot : 2=2.5\n"
              "      Mult : 2\n";
  Capture trace(HyxQelOutput::GetOut());
  form.Dump();
  // A null form must add nothing, as the whole output is compared with a single dump.
  HyxMathNurbsMultiFormDump(nullptr, HyxQelOutput::GetOut());
  EXPECT_EQ(trace.Take(), expected.str());

  // Without weights the dump changes its heading and shows 1 in the place of a weight.
  form.RemoveWeights(0);
  form.Dump();
  const std::string plain = trace.Take();
  EXPECT_NE(plain.find("===>Non Rationnelle             \n"), std::string::npos);
  EXPECT_NE(plain.find("-0.5|         1\n"), std::string::npos);
}

}
