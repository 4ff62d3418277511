// Free-form multi-forms cut into smooth pieces, and into curves of a model.
#include "HyxFrFNurbsBipar.h"
#include "HyxFrFNurbsMultiForm.h"
#include "TalvexMath/NurbsModel.h"
#include <gtest/gtest.h>

namespace {

using Form = HyxFrFNurbsMultiForm;
const HyxTolerance& Tolerance = HyxGetDefaultTolerance();

// The curves follow each other from `start` to `end`, lie on the form, and have the continuity at their knots.
void ExpectCover(const Form& form, const std::vector<HyxCurve*>& curves, double start, double end, int continuity) {
  // Carries the end of one curve over to the start of the next, so a gap, an overlap or a wrong
  // order shows up.
  double reached = start;
  for (const HyxCurve* curve : curves) {
    EXPECT_NEAR(curve->GetLimits().GetLowParam(), reached, 1e-12);
    reached = curve->GetLimits().GetHighParam();
    EXPECT_LT(GapBetween(form, *curve), 1e-11);
    const Form held(curve, nullptr, Tolerance);
    int count;
    // One entry for each knot is room enough for all the ranks that ContinuityCn can report.
    std::vector<int> knots(held.GetKnotVector()->GetNumberOfKnots());
    held.ContinuityCn(continuity, count, knots.data());
    EXPECT_EQ(count, 0);
    const HyxKnotVector& vector = *held.GetKnotVector();
    // A periodic curve also meets itself at its first knot, where degree less multiplicity gives
    // the continuity. Degree 3 with a double knot promises only C1 there.
    EXPECT_TRUE(!vector.IsPeriodic() || vector.GetDegree() - vector.Multiplicities()[0] >= continuity) << "at the seam";
  }
  EXPECT_NEAR(reached, end, 1e-12);
}

// Takes over an array from malloc: the array is freed, and the curves stay with the model. The
// count is a reference because callers fill it in the same argument list, where a copy might be
// made before the conversion has run.
template <class T> std::vector<HyxCurve*> Taken(T** array, const int& count) {
  const std::vector<HyxCurve*> all(array, array + count);
  std::free(array);
  return all;
}

// A zigzag of straight arcs, one unit long each, between x = 0 and x = 3.
Form Zigzag() {
  // Simple knots of degree 1 promise no more than C0, so both inner knots are corners. The
  // parameter equals x.
  return Form(FormOf(KnotsOf(1, {0, 1, 2, 3}, {2, 1, 1, 2}), {{0, 0, 0}, {1, 1, 0}, {2, 0, 0}, {3, 1, 0}}));
}

}

TEST(FreeFormPieces, SmoothCurvesCoverTheFormOrItsLimits) {
  NurbsModel model;
  ForEachRandomForm([&](HyxMathNurbsMultiForm& random, std::mt19937&) {
    // The conversion to curves takes a single form only, so the first one is cut out of the random
    // multi-form.
    const std::unique_ptr<HyxMathNurbsMultiForm> one(random.GetOneForm(1));
    Form form(*one);
    const auto knots = form.GetKnotVector()->Knots();
    int count;
    HyxNurbsCurve** curves = form.ConvertToC2NurbsCurves(model.factory, count, 0);
    ExpectCover(form, Taken(curves, count), knots.front(), knots.back(), 2);

    // The range starts within the second arc. On a periodic form it runs past the last knot, so
    // the curves have to go on across the seam.
    const double low = std::lerp(knots[1], knots[2], 0.3);
    const double high = form.GetKnotVector()->IsPeriodic() ? knots.back() + 0.2 : knots[3];
    form.SetLimits(low, high);
    curves = form.ConvertToC2NurbsCurves(model.factory, count, 0);
    ExpectCover(form, Taken(curves, count), low, high, 2);

    // Here the range is passed as arguments and reaches to knots[4], and C1 is enough.
    form.HyxTransfertCnCurve(model.factory, 1, low, knots[4], count, curves, Tolerance);
    ExpectCover(form, Taken(curves, count), low, knots[4], 1);
  });

  const Form sharpAtItsSeam(
      FormOf(KnotsOf(3, {0, 1, 2, 3}, {2, 1, 1, 2}, true), {{0, 0, 0}, {3, 0, 0}, {3, 3, 0}, {0, 3, 0}}));
  int count;
  HyxNurbsCurve** const curves = sharpAtItsSeam.ConvertToC2NurbsCurves(model.factory, count, 0);
  // The double knot at the seam is below C2, so a closed curve won't do, although the inner knots
  // are smooth enough.
  ExpectCover(sharpAtItsSeam, Taken(curves, count), 0, 3, 2);
}

TEST(FreeFormPieces, AShortRestIsLeftToTheCurveBefore) {
  NurbsModel model;
  // The surface maps (u, v) to (u, v, 0), so curves on it can be checked against the same points
  // as curves in space.
  HyxSurface* const surface = model.Surface(KnotsOf(1, {0, 4}, {2, 2}), KnotsOf(1, {0, 4}, {2, 2}),
                                            {{0, 0, 0}, {0, 4, 0}, {4, 0, 0}, {4, 4, 0}});
  Form form = Zigzag();
  // Cuts at the corners 1 and 2 would leave a rest of 2.125 - 2 = 0.125, which is shorter than the
  // 0.5 asked for. The first piece is exactly 0.5 long and stays.
  form.SetLimits(0.5, 2.125);
  int count;
  for (const std::vector<HyxCurve*>& curves :
       {Taken(form.ConvertToC2NurbsCurves(model.factory, count, 0.5), count),
        Taken(form.ConvertToC2PNurbs(model.factory, surface, count, 0.5), count)}) {
    ASSERT_EQ(curves.size(), 2);
    EXPECT_NEAR(curves[0]->GetLimits().GetLowParam(), 0.5, 1e-12);
    // At parameter 2 the second curve has already reached the point that the form has at 2.125.
    const HyxMathPoint end = curves[1]->EvalPoint(curves[1]->CreateParam(2));
    EXPECT_LT(end.DistanceTo({2.125, 0.125, 0}), 1e-12);
  }
  form.AddForms(Zigzag());
  EXPECT_EQ(ErrorOf([&] { form.ConvertToC2NurbsCurves(model.factory, count, 0); }), "HyxTalvexInternalError");
}

TEST(FreeFormPieces, AreCutWhereTheContinuityIsLower) {
  // A corner at 1 and a joint at 2 that is smooth, though its multiplicity doesn't promise it.
  const Form form(FormOf(KnotsOf(2, {0, 1, 2, 3}, {3, 2, 2, 3}),
                         {{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {2, 1, 0}, {2, 2, 0}, {2, 3, 0}, {2, 4, 0}}));
  const Form arc(FormOf(KnotsOf(1, {0, 1}, {2, 2}), {{0, 0, 0}, {1, 0, 0}}));
  const Form closed(FormOf(KnotsOf(2, {0, 1, 2, 3}, {2, 1, 1, 2}, true), {{0, 0, 0}, {3, 0, 0}, {3, 3, 0}, {0, 3, 0}}));
  const Form smooth(FormOf(KnotsOf(3, {0, 1, 3}, {4, 1, 4}), {{0, 0, 0}, {1, 0, 0}, {2, 1, 0}, {2, 3, 0}, {0, 4, 0}}));
  const struct {
    const char* name;
    Form form;
    int continuity, mode;
    // The first knots of the expected pieces. In mode 0 the multiplicity decides: degree 2 with a
    // double knot promises C0, so asking for C1 cuts at 1 and 2. Mode 3 cuts at the corner but not
    // at the smooth joint. Mode 10 halves an arc that has no inner knot.
    std::vector<double> starts;
  } cases[] = {{"by multiplicity", form, 1, 0, {0, 1, 2}},  {"continuous anyway", form, 0, 0, {0}},
               {"looked at closely", form, 0, 3, {0, 1}},   {"cut at least once", form, 0, 10, {0, 1}},
               {"a single arc", arc, 0, 10, {0, 0.5}},      {"closed with a corner", closed, 1, 0, {0}},
               {"C2, looked at closely", smooth, 2, 1, {0}}};
  for (const auto& [name, source, continuity, mode, starts] : cases) {
    Form whole = source;
    int count;
    Form** result;
    // What the conversion prints is caught and dropped. Only one capture can be open at a time, so
    // it has to end within the same round.
    testing::internal::CaptureStdout();
    EXPECT_EQ(whole.ConvertToContinuousNurbsMultiFormes(continuity, count, result, nullptr, mode), 0) << name;
    testing::internal::GetCapturedStdout();
    std::vector<double> found;
    // The pieces belong to the caller and are deleted with this vector after the loop. The array
    // that held them is freed separately.
    for (const std::unique_ptr<Form>& piece : std::vector<std::unique_ptr<Form>>(result, result + count)) {
      found.push_back(piece->GetKnotVector()->Knots().front());
      EXPECT_FALSE(piece->GetKnotVector()->IsPeriodic()) << name;
      EXPECT_LT(DistanceBetween(*piece, source), 1e-14) << name;
    }
    std::free(result);
    EXPECT_EQ(found, starts) << name;
  }
  Form tiny = arc;
  int count;
  Form** result;
  // An arc only 3e-10 long isn't halved. The call returns 2 with no pieces and a null array, so
  // nothing has to be freed.
  tiny.ChangeParametricSpace(0, 3e-10);
  EXPECT_EQ(tiny.ConvertToContinuousNurbsMultiFormes(1, count, result, nullptr, 10), 2);
  EXPECT_EQ(count, 0);
  EXPECT_EQ(result, nullptr);
}

TEST(FreeFormPieces, ABreakWithinARangeLeavesItsEndsEmpty) {
  Form form = Zigzag();
  // Break changes the count and the ranks, so the array needs spare room: two ranks go in, and
  // three come out with -1 in front.
  int ranks[4] = {1, 2}, count = 2;
  Form* result[5];
  form.Break(count, ranks, 0.5, 2, result, Tolerance);
  EXPECT_EQ(std::vector(ranks, ranks + count), (std::vector<int>{-1, 1, 2}));
  // There is one piece more than there are ranks, and an empty one is a null pointer. The pieces
  // are owned from here on.
  const std::vector<std::unique_ptr<Form>> pieces(result, result + count + 1);
  ASSERT_EQ(pieces.size(), 4);
  EXPECT_FALSE(pieces[0]);
  EXPECT_EQ(pieces[1]->GetKnotVector()->Knots().back(), 1);
  EXPECT_FALSE(pieces[2]);
  EXPECT_EQ(pieces[3]->GetKnotVector()->GetNumberOfArcs(), 2);

  count = 0;
  form.Break(count, ranks, 0, 3, result, Tolerance);
  // Without a break over the full range, the result is the form itself and not a copy, so it must
  // not be deleted.
  EXPECT_EQ(result[0], &form);
}
