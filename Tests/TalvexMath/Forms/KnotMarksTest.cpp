/*
 * Records which marks of a knot vector survive each operation on a form: the uniform flag, the
 * right index offset and the original degree. Marked builds a form with all of them set, and each
 * case changes a copy and lists what must be left. Marks that start anew read 0, 0 and the current
 * degree, so the original degree of 2 turns into 4. Whether that happens depends on the operation,
 * the level, and whether the form is rational or periodic; even a request that changes nothing can
 * reset them.
 */
#include "HyxQelVersionLevel.h"
#include "TalvexMath/Forms.h"
#include <gtest/gtest.h>

namespace {

using Form = HyxMathNurbsMultiForm;

// A uniform quartic on 0 to 3 with every mark set.
Form Marked(bool isPeriodic, bool isRational, int level) {
  HyxKnotVector knots(4, isPeriodic, 3, 0.0, 1.0, 2);
  knots.SetRightIndexOffset(1);
  knots.SetOriginalDegree(2);
  std::mt19937 random(1);
  Form form = RandomForm(random, knots, isRational, 1, level);
  form.SetLimits(0.5, 2.5);
  return form;
}

TEST(KnotMarks, StayOrStartAnewByOperationAndLevel) {
  struct Case {
    const char* name;
    Form form;
    std::function<void(Form&)> change;
    // The last field has a default because a single case, removal at the old level, loses the
    // index offset.
    int isUniform, rightIndexOffset, originalDegree, indexOffset = 2;
  };
  const Form old = Marked(false, false, 0);
  const Form recent = Marked(false, false, GetNuvQelLevel());
  const Form rational = Marked(false, true, GetNuvQelLevel());
  const Form periodic = Marked(true, false, 0);
  const auto insertNothing = [](Form& form) { form.KnotInsertion(1, 1, 0); };
  const auto remove = [](Form& form) { form.NaturalKnotRemoval(1, 1); };
  const auto raise = [](Form& form) { form.SetDegree(5, 0, 0); };
  // One entry for each of the four knots; the second array adds a copy of the knot 1.
  static constexpr unsigned none[] = {0, 0, 0, 0}, one[] = {0, 1, 0, 0};
  std::vector<Case> cases = {
      {"insert", old, [](Form& form) { form.KnotInsertion(1, 2, 0); }, 0, 0, 4},
      {"insert nothing, old", old, insertNothing, 1, 1, 2},
      {"insert nothing, recent", recent, insertNothing, 0, 0, 4},
      {"insert nothing, periodic", periodic, insertNothing, 0, 0, 4},
      {"increase", recent, [](Form& form) { form.IncreaseMultiplicities(one); }, 0, 1, 2},
      {"increase nothing", recent, [](Form& form) { form.IncreaseMultiplicities(none); }, 1, 1, 2},
      {"reduce nothing", recent, [](Form& form) { form.ReduceMultiplicities(none); }, 0, 0, 4},
      {"remove, old", old, remove, 0, 0, 4, 0},
      {"remove, recent", recent, remove, 0, 0, 4},
      {"raise, old", old, raise, 1, 1, 5},
      {"raise, recent", recent, raise, 0, 0, 5},
      {"raise, rational", rational, raise, 1, 1, 5},
      {"raise, periodic", periodic, raise, 1, 1, 5},
      {"lower", recent, [](Form& form) { form.SetDegree(3, 0, 0); }, 1, 1, 3},
  };
  for (Case& c : cases) {
    SCOPED_TRACE(c.name);
    c.change(c.form);
    const HyxKnotVector& knots = *c.form.GetKnotVector();
    EXPECT_EQ(knots.IsUniform(), c.isUniform);
    EXPECT_EQ(knots.GetRightIndexOffset(), c.rightIndexOffset);
    EXPECT_EQ(knots.GetOriginalDegree(), c.originalDegree);
    EXPECT_EQ(c.form.GetIndexOffset(), c.indexOffset);
    double low, high;
    // The limits must come through every operation, whatever happens to the marks.
    c.form.GetLimits(low, high);
    EXPECT_EQ(std::pair(low, high), std::pair(0.5, 2.5));
  }
}

}
