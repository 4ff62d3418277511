/*
 * Makes NURBS multi-forms for tests, fixed or random, and computes their points a second way to
 * hold the library's results against. BasisAt runs the B-spline recurrence in long double on the
 * flat knots that FlatKnot unrolls, PointAt blends the control points with it, and DistanceBetween
 * samples two forms through PointAt. Knots, points and weights are read from the form, but its own
 * evaluation is not used.
 */
#include "Forms.h"
#include <algorithm>
#include <gtest/gtest.h>

namespace {

double Between(std::mt19937& random, double low, double high) {
  return std::uniform_real_distribution(low, high)(random);
}

// The repeated knots around the first period; the support of control point v, from 0, starts at position v.
long double FlatKnot(const HyxKnotVector& vector, int position) {
  // Knots 0, 1, 2 of degree 2 with multiplicities 3, 1, 3 unroll to 0 0 0 1 2 2 2. Position 3
  // leaves rest 0 and gives 1; position 4 leaves rest 1, which steps past the single 1 and gives
  // 2.
  const auto knots = vector.Knots();
  const auto multiplicities = vector.Multiplicities();
  long double shift = 0;
  int rest = position - vector.GetDegree() - 1;   // from the first copy of the second knot
  if (!vector.IsPeriodic() && rest < 0) return knots.front();
  // One period holds as many flat knots as there are control points, so moving by that count
  // shifts the value by the period.
  for (; rest < 0; rest += vector.GetNumberOfControlPoints())
    shift -= static_cast<long double>(knots.back()) - knots.front();
  for (; rest >= vector.GetNumberOfControlPoints(); rest -= vector.GetNumberOfControlPoints())
    shift += static_cast<long double>(knots.back()) - knots.front();
  size_t knot = 1;
  // By now rest is below the number of control points, which is the sum of the multiplicities from
  // the second knot on, so the walk can't pass the last knot.
  for (; rest >= multiplicities[knot]; ++knot) rest -= multiplicities[knot];
  return knots[knot] + shift;
}

}

HyxKnotVector KnotsOf(int degree, const std::vector<double>& knots, const std::vector<int>& multiplicities,
                      bool isPeriodic) {
  return HyxKnotVector(degree, isPeriodic, static_cast<int>(knots.size()), knots.data(), multiplicities.data());
}

HyxMathNurbsMultiForm FormOf(const HyxKnotVector& knots, const std::vector<HyxMathPoint>& points,
                             const std::vector<double>& weights, int level) {
  const HyxKept<HyxSoftwareConfiguration> configuration(level ? GetQelSoftwareConfiguration(level) : nullptr);
  HyxMathNurbsMultiForm form(configuration.get(), HyxGetDefaultTolerance());
  // The number of forms follows from the points: 12 points on knots for 4 make 3 forms. The
  // division has to come out even.
  form.Set(points.data(), !weights.empty(), &knots, 3,
           static_cast<int>(points.size()) / knots.GetNumberOfControlPoints(), weights.data(), nullptr);
  return form;
}

HyxKnotVector RandomKnots(std::mt19937& random, int degree, bool isPeriodic) {
  // Degree 3 gives the inner multiplicities 1, 1, 1, 2, 3 in random order, thus five inner knots
  // and six arcs.
  std::vector<int> multiplicities = {1, 1};
  for (int multiplicity = 1; multiplicity <= degree; ++multiplicity) multiplicities.push_back(multiplicity);
  std::ranges::shuffle(multiplicities, random);
  const int atEnds = isPeriodic ? 1 + static_cast<int>(random() % degree) : degree + 1;
  multiplicities.insert(multiplicities.begin(), atEnds);
  multiplicities.push_back(atEnds);
  std::vector<double> knots = {Between(random, -3, 3)};
  while (knots.size() < multiplicities.size()) knots.push_back(knots.back() + Between(random, 0.5, 2));
  return KnotsOf(degree, knots, multiplicities, isPeriodic);
}

HyxMathNurbsMultiForm RandomForm(std::mt19937& random, const HyxKnotVector& knots, bool isRational, int formCount,
                                 int level) {
  std::vector<HyxMathPoint> points(knots.GetNumberOfControlPoints() * formCount);
  std::vector<double> weights(isRational ? points.size() : 0);
  // Braces fix the order of the three draws; arguments in parentheses would leave it to the
  // compiler.
  for (HyxMathPoint& point : points) point = {Between(random, -1, 1), Between(random, -1, 1), Between(random, -1, 1)};
  for (double& weight : weights) weight = Between(random, 0.5, 2);
  return FormOf(knots, points, weights, level);
}

void ForEachRandomForm(const std::function<void(HyxMathNurbsMultiForm&, std::mt19937&)>& action) {
  // The cases share one generator with a fixed seed, so the data of a case also depends on how
  // much the action drew in the cases before it.
  std::mt19937 random(1);
  for (int degree = 1; degree <= 9; ++degree) {
    for (const bool isRational : {false, true}) {
      for (const bool isPeriodic : {false, true}) {
        for (const int level : {0, GetNuvQelLevel()}) {
          SCOPED_TRACE(testing::Message() << "degree " << degree << (isRational ? ", rational" : "")
                                          << (isPeriodic ? ", periodic" : "") << ", level " << level);
          HyxMathNurbsMultiForm form =
              RandomForm(random, RandomKnots(random, degree, isPeriodic), isRational, 2, level);
          action(form, random);
        }
      }
    }
  }
}

std::vector<long double> BasisAt(const HyxKnotVector& vector, double parameter) {
  const auto knots = vector.Knots();
  const int degree = vector.GetDegree();
  const long double period = static_cast<long double>(knots.back()) - knots.front();
  long double t = parameter;
  if (vector.IsPeriodic()) t -= period * std::floor((t - knots.front()) / period);
  int first = 0;   // of the control points of its arc
  // The last knot is left out, so a parameter at the end of a clamped vector still belongs to the
  // last arc.
  for (size_t knot = 1; knot + 1 < knots.size() && knots[knot] <= t; ++knot) first += vector.Multiplicities()[knot];

  std::vector<long double> u, values(degree + 2);
  for (int i = 0; i <= 2 * degree + 1; ++i) u.push_back(FlatKnot(vector, first + i));
  values[degree] = 1;
  for (int k = 1; k <= degree; ++k) {
    // Going upwards, values[i + 1] still holds the lower degree when it is read. The outermost
    // terms are left out because they are 0 there and repeated knots could turn them into 0 / 0.
    // At degree 1 with knots 0 and 1, t = 0.25 gives 0.75 and 0.25.
    for (int i = degree - k; i <= degree; ++i) {
      const long double rising = i > degree - k ? values[i] * (t - u[i]) / (u[i + k] - u[i]) : 0;
      const long double falling = i < degree ? values[i + 1] * (u[i + k + 1] - t) / (u[i + k + 1] - u[i + 1]) : 0;
      values[i] = rising + falling;
    }
  }

  std::vector<long double> basis(vector.GetNumberOfControlPoints());
  // A periodic vector can have fewer control points than the degree + 1 values, so several may
  // fall on one point and have to be added up.
  for (int i = 0; i <= degree; ++i) basis[(first + i) % basis.size()] += values[i];
  return basis;
}

HyxMathPoint PointAt(const HyxMathNurbsMultiForm& forms, double t, int form) {
  const std::vector<long double> basis = BasisAt(*forms.GetKnotVector(), t);
  long double x = 0, y = 0, z = 0, w = 0;
  for (int i = 1; i <= forms.GetNumberOfCPsByForm(); ++i) {
    if (basis[i - 1] == 0) continue;
    const long double share = basis[i - 1] * (forms.IsRational() ? forms.GetOneWeight(i, form) : 1);
    const HyxMathPoint point = forms.GetOneControlPoint(i, form);
    x += share * point.x;
    y += share * point.y;
    z += share * point.z;
    w += share;
  }
  return {static_cast<double>(x / w), static_cast<double>(y / w), static_cast<double>(z / w)};
}

double DistanceBetween(const HyxMathNurbsMultiForm& a, const HyxMathNurbsMultiForm& b) {
  const auto knots = a.GetKnotVector()->Knots();
  double largest = 0;
  for (size_t arc = 1; arc < knots.size(); ++arc) {
    // The samples come close to both ends of an arc but stay off the knots, where a curve with a
    // gap has two values.
    for (const double ratio : {0.001, 0.3, 0.65, 0.999}) {
      for (int form = 1; form <= a.GetNumberOfForms(); ++form) {
        const double t = std::lerp(knots[arc - 1], knots[arc], ratio);
        const double distance = PointAt(a, t, form).DistanceTo(PointAt(b, t, form));
        // std::max would keep largest when given a NaN and so hide it; HUGE_VAL makes the
        // comparison fail instead.
        largest = std::max(largest, std::isnan(distance) ? HUGE_VAL : distance);
      }
    }
  }
  return largest;
}

bool IsIdentical(const HyxMathNurbsMultiForm& a, const HyxMathNurbsMultiForm& b) {
  const auto numbersOf = [](const HyxMathNurbsMultiForm& form) {
    const HyxKnotVector& knots = *form.GetKnotVector();
    std::vector<double> numbers(2);
    form.GetLimits(numbers[0], numbers[1]);
    for (const int number : std::initializer_list<int>{form.IsLimited(), form.GetIndexOffset(), form.GetDimension(),
                                                       form.GetNumberOfForms(), knots.GetDegree(), knots.IsPeriodic(),
                                                       knots.GetIndexOffset(), knots.GetRightIndexOffset()})
      numbers.push_back(number);
    numbers.insert(numbers.end(), knots.Knots().begin(), knots.Knots().end());
    numbers.insert(numbers.end(), knots.Multiplicities().begin(), knots.Multiplicities().end());
    for (const HyxMathPoint& point : std::span(form.GetControlPoints(), form.GetNumberOfCPs()))
      numbers.insert(numbers.end(), {point.x, point.y, point.z});
    if (form.IsRational()) numbers.insert(numbers.end(), form.GetWeights(), form.GetWeights() + form.GetNumberOfCPs());
    return numbers;
  };
  return numbersOf(a) == numbersOf(b);
}

int MultiplicityAt(const HyxMathNurbsMultiForm& form, double knot) {
  const auto knots = form.GetKnotVector()->Knots();
  const auto found = std::ranges::find(knots, knot);
  return found == knots.end() ? 0 : form.GetKnotVector()->Multiplicities()[found - knots.begin()];
}
