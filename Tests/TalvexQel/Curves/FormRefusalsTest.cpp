// What users read when a NURBS form, or a knot vector, refuses their input.
#include "TalvexQel/Client.h"

namespace {

using Form = HyxFrFNurbsMultiForm;
const HyxTolerance& Tolerance = HyxGetDefaultTolerance();

Form FormOf(const HyxKnotVector& knots, const std::vector<HyxMathPoint>& points,
            const std::vector<double>& weights = {}) {
  const HyxMathSetOfPoints set(static_cast<int>(points.size()), points.data());
  return Form(&set, !weights.empty(), &knots, 3, 1, weights.data(), Tolerance);
}

// Each knot is listed once, so a form on these knots has as many points as knots: two for {0, 1},
// three for {0, 1.1, 3}.
HyxKnotVector Linear(const std::vector<double>& knots) {
  constexpr int isPeriodic = 0, continuity = 0;
  return HyxKnotVector(isPeriodic, static_cast<int>(knots.size()), knots.data(), continuity);
}

}

using FormRefusals = WithFactory;

TEST_F(FormRefusals, TellWhatIsWrongWithTheInput) {
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  const HyxMathPoint a(0, 0, 0), b(3, 0, 0), c(3, 4, 0);
  const HyxKnotVector arc = Linear({0, 1});
  // The end of line is b and the start of turned is c, 4 away from it, which is the distance in
  // the first message. The third form differs from them in having weights.
  const Form line = FormOf(arc, {a, b}), turned = FormOf(arc, {c, b}), rational = FormOf(arc, {b, c}, {1, 2});
  const Form bend = FormOf(Linear({0, 1.1, 3}), {a, b, c}), wave = FormOf(Linear({0, 1, 1.2, 3}), {a, b, c, a});
  const Form closed = FormOf(HyxKnotVector(1, true, 3, 0.0, 1.0), {a, b, c});
  // AddForms takes turned because it has the knots and the number of points of line, and no
  // weights either; the gap between them does not matter here. The two are counted 0 and 1, so 2
  // is the first number refused.
  Form two = line;
  two.AddForms(turned);

  // Actions that would change a shared form work on a copy of it, so that no case can spoil the
  // input of the next.
  const std::pair<std::function<void()>, const char*> cases[] = {
      {[&] {
         const Form* parts[] = {&line, &turned};
         Form(parts, 2, 0.001, Tolerance);
       },
       "A curve starts at a distance of 4 from the end of the one before it. The largest gap allowed is 0.001."},
      {[&] { Form(creator.CreateCircle(5), nullptr, Tolerance); }, "A form cannot be made of a HyxCircle."},
      {[&] { Form(line).AddForms(bend); }, "The forms have different numbers of control points: 2 and 3."},
      {[&] { Form(line).AddForms(rational); }, "Only some of the forms have weights."},
      {[&] { Form(bend).KnotInsertion(7, 1, 0); },
       "The parameter 7 is out of range, or out of order.\nThe knots go from 0 to 3,"},
      {[&] {
         // This end is only 1e-8 past the last knot, so the message must write enough digits: with
         // six of them it would read 1.
         const double ends[] = {0.5, 1.00000001};
         Form(line).ActiveSplit(ends, 0);
       },
       "The parameter 1.00000001 is out of range"},
      {[&] {
         const double cuts[] = {0.5, 0.25};
         Form(line).Explode(cuts, 2);
       },
       "The parameter 0.25 is out of range, or out of order."},
      {[&] {
         HyxNurbsCurve* curve;
         two.CreateCurve(factory, curve);
       },
       "there are 2 forms."},
      {[&] { two.GetOneForm(2); }, "There is no form 2.\nThis operation counts the forms from 0 to 1."},
      {[&] { Form(closed).ParametricExtend(4, 5); }, "The knot 4 cannot be moved to lengthen the form."},
      {[&] { FormOf(arc, {a}); }, "Given: 1. Needed: 2."},
      {[&] { HyxFrFNurbsBipar(nullptr, &arc, &arc, 2, 3, Tolerance); }, "Given: 2 x 3. Needed: 2 x 2."},
      {[&] {
         // The knot 1.1 of bend lies 0.1 from both 1 and 1.2 of wave, and these are 0.2 apart, all
         // well within the tolerance of 0.5.
         Form first = wave, second = bend;
         Form* forms[] = {&first, &second};
         HyxFrFHomogenization homogenization(forms, 2, nullptr, 0, nullptr, HyxSkillWait);
         homogenization.SetTolerance(0.5);
         homogenization.Compute(1);
       },
       "within the tolerance of 0.5."},
      {[&] {
         // The middle knots do increase, but by half of the least distance allowed.
         Linear({0, 0.5, 0.5 + 5e-11, 1});
       },
       "The Knots in HyxKnotVector (at least 1e-10 apart) must be increasing."},
  };
  for (const auto& [action, text] : cases) {
    const std::string message = MessageOf(action);
    EXPECT_NE(message.find(text), std::string::npos) << "\"" << text << "\" is missing in:\n" << message;
  }
}
