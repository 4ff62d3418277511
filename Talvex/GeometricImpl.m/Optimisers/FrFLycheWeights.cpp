/*
 * Estimates how much curves would be deformed by taking out one copy of a knot, without taking it
 * out. AssignKnotWeight finds the last control point that the knot bears on, has
 * KnotInsertionAlphas compute the ratios of the reverse step, an insertion of that copy, and turns
 * them into factors. The alternating sum of the control points with these factors vanishes if the
 * copy is redundant, so its length over the sum of the factors is the estimate. The largest one
 * over the forms counts. The caller provides the scratch memory.
 */
#include "FrFLycheWeights.h"
#include "HyxKnotVector.h"
#include "HyxQelOutput.h"
#include "HyxSettings.h"
#include "HyxTalvexError.h"
#include <algorithm>
#include <numeric>

namespace {

// Where the first copy of a knot stands in the flat knots. The first knot of a periodic vector is found a period later.
int FlatPositionOf(const HyxKnotVector& knots, int knot) {
  return knots.GetFlatKnots().firstVertex[(knot > 0 ? knot : knots.GetNumberOfArcs()) - 1] + knots.GetDegree() + 1;
}

// Raises unless the vector has this knot, and a whole window of flat knots before it.
void RequireWindow(const HyxKnotVector& knots, int knot) {
  int copy = 1;
  knots.MoveInExtendedKnotVector(knot, copy, -knots.GetDegree());
}

// Inserting a knot makes n + 1 control points of n. Their sum with these factors and alternating signs is then 0.
void ComputeFactors(const double* alphas, const double* complements, double product, std::span<double> factors) {
  // The first step has no alpha and the last no complement, hence two factors more than alphas.
  // For a cubic knot at 1, single, between ends at 0 and 2, three alphas of 0.5 and the product
  // 0.125 give 0.125, 0.25, 0.25, 0.25, 0.125.
  const size_t alphaCount = factors.size() - 2;
  factors[0] = product;
  for (size_t i = 1; i < factors.size(); ++i)
    factors[i] = factors[i - 1] * (i >= 2 ? alphas[i - 2] : 1) / (i <= alphaCount ? complements[i - 1] : 1);
}

// The control points of one form, counted back from the last one that the knot bears on.
struct Polygon {
  // Wraps round the start of periodic forms: with count 5 and last 1, back 3 gives (1 + 5 - 3) % 5
  // = 3. The inner modulo keeps the unsigned difference from falling below zero.
  size_t IndexOf(size_t back) const { return (last + count - back % count) % count * stride; }
  HyxMathVector PointAt(size_t back) const { return points[IndexOf(back)] - HyxMathO; }
  double WeightAt(size_t back) const { return weights[IndexOf(back)]; }

  const HyxMathPoint* points;
  const double* weights;
  size_t stride, count, last;
};

double Signed(std::span<const double> factors, size_t back) {
  // factors[0] belongs to the first control point, so counting back reads them from the end.
  return (back % 2 ? -1 : 1) * factors[factors.size() - 1 - back];
}

HyxMathVector PolynomialDefect(const Polygon& polygon, std::span<const double> factors) {
  HyxMathVector defect;
  for (size_t back = 0; back < factors.size(); ++back) defect += Signed(factors, back) * polygon.PointAt(back);
  return defect;
}

HyxMathVector Centroid(const Polygon& polygon, size_t pointCount) {
  HyxMathVector sum;
  double mass = 0;
  for (size_t back = 0; back < pointCount; ++back) {
    sum += polygon.WeightAt(back) * polygon.PointAt(back);
    mass += polygon.WeightAt(back);
  }
  return mass > 0 ? sum / mass : HyxMathVector();
}

// The defect of the homogeneous points, seen from a point nearby, over the smallest weight that the curve may have
// after the removal.
HyxMathVector RationalDefect(const Polygon& polygon, std::span<const double> factors) {
  constexpr double noWeight = 1e23;   // where the search for the smallest weight starts
  const HyxMathVector origin =
      HyxSettings::Get().HyxOptimise_NewCP0 ? Centroid(polygon, factors.size()) : polygon.PointAt(0);
  HyxMathVector defect;
  double weightDefect = 0, smallestWeight = noWeight;
  for (size_t back = 0; back < factors.size(); ++back) {
    const double share = Signed(factors, back) * polygon.WeightAt(back);
    // In total this subtracts weightDefect * origin, so curves far from zero don't get a larger
    // estimate just for where they lie.
    defect += share * (polygon.PointAt(back) - origin);
    weightDefect += share;
    smallestWeight = std::min(smallestWeight, polygon.WeightAt(back));
  }
  if (smallestWeight == noWeight) return defect;
  // A smallest weight of 0.8 and a weight defect of -0.3 leave 0.5, which doubles the defect.
  const double remaining = smallestWeight - std::abs(weightDefect);
  if (remaining > 0) return defect / remaining;
  HyxQelOutput::GetOut() << " wmin negatif in KnotWeight evaluation !!" << std::endl;
  return defect / smallestWeight;
}

}

void AssignKnotWeight(const HyxKnotVector* knots, const HyxMathPoint* points, int formCount, int dimension, int knot,
                      int layout, const double* weights, double* work, double& knotWeight) {
  knotWeight = 0;
  if (!knots || !points || !work || dimension > 3) HyxQelnull();
  const int degree = knots->GetDegree();
  RequireWindow(*knots, knot);
  const size_t count = knots->GetNumberOfControlPoints();
  const size_t last = FlatPositionOf(*knots, knot);
  // Two cubic arcs that meet at a single knot have count 5. Their last knot gives 1 + 3 + 1 = 5,
  // past the last control point, and is refused.
  if (!knots->IsPeriodic() && last >= count) {
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueBeetweenI, "LocIndex in AssignKnotWeight", 0,
                               static_cast<int>(count) * formCount - 1);
  }

  const int multiplicity = knots->Multiplicities()[knot];
  // The scratch memory needs room for 5 * degree + 3 - multiplicity values, which is 17 for a
  // single cubic knot.
  double* const alphas = work;
  double* const complements = work + degree;
  double* const window = work + 2 * degree;
  const std::span factors(work + 4 * degree, degree + 3 - multiplicity);
  double product;
  KnotInsertionAlphas(knots, degree, knots->Knots()[knot], knot, multiplicity, alphas, complements, window, product);
  ComputeFactors(alphas, complements, product, factors);

  double largest = 0;
  for (int form = 0; form < formCount; ++form) {
    // A nonzero layout puts the forms one after another, 0 interleaves them. With 2 forms of 5
    // points, form 1 starts at 5 with stride 1, or at 1 with stride 2.
    const size_t first = layout ? form * count : form;
    const size_t stride = layout ? 1 : formCount;
    const Polygon polygon = {points + first, weights ? weights + first : nullptr, stride, count, last};
    HyxMathVector defect = weights ? RationalDefect(polygon, factors) : PolynomialDefect(polygon, factors);
    for (int c = std::max(dimension, 0); c < 3; ++c) defect[c] = 0;
    largest = std::max(largest, defect.SquareNorm());
  }
  // The division makes the estimate independent of the scale of the factors. With multiplicity
  // degree + 1 both factors are 1, so without weights the result is half the gap between two
  // points.
  knotWeight = std::sqrt(largest) / std::accumulate(factors.begin(), factors.end(), 0.0);
}

void KnotInsertionAlphas(const HyxKnotVector* knots, int degree, double z, int knot, int multiplicity, double* alphas,
                         double* complements, double* window, double& product) {
  if (degree != HyxRequired(knots).GetDegree() || multiplicity < 1) HyxQelnull();
  RequireWindow(*knots, knot);
  const double* const at = &knots->GetFlatKnots().values[FlatPositionOf(*knots, knot)];
  // Knot 0 was found a period later, while z is its value at the start. Knots from 0 to 4 need a
  // shift of -4.
  const double shift = knot > 0 ? 0 : knots->Knots().front() - knots->Knots().back();
  // The window has to show the knots as they are without the copy in question, so a copy that is
  // already there is skipped.
  const bool hasTheCopy = z == knots->Knots()[knot] && multiplicity == knots->Multiplicities()[knot];
  for (int i = 0; i < degree; ++i) {
    window[i] = at[i - degree] + shift;
    window[degree + i] = at[i + hasTheCopy] + shift;
  }
  product = 1;
  for (int i = degree - multiplicity; i >= 0; --i) {
    // Starting at multiplicity - 1 passes over the remaining copies of the knot, so that high lies
    // beyond them. For a single cubic knot at 1 between 0 and 2, low is 0, high is 2 and alpha is
    // 0.5.
    const double low = window[multiplicity - 1 + i];
    const double high = window[multiplicity - 1 + i + degree];
    alphas[i] = (z - low) / (high - low);
    complements[i] = 1 - alphas[i];
    product *= complements[i];
  }
}
