/*
 * Builds and edits the parallel lists of orders and parameters in which discontinuities are kept.
 * Entries are added or removed in both lists at once, which keeps each order beside its parameter.
 */
#include "HyxDiscontinuities.h"
#include "HyxKnotPositions.h"

int CollectKnotDiscontinuities(const HyxTolerance* tolerance, const HyxKnotVector* knots, double low, double high,
                               int maxOrder, HyxRawCollint& orders, HyxRawColldouble& parameters, bool isCubicSpline) {
  if (!knots) return 1;
  const double epsilon = HyxRequired(tolerance).AbsoluteEpsilon();
  const HyxParamRange<double> clearOfEnds{low + epsilon, high - epsilon};
  const int degree = knots->GetDegree();
  // A simple knot of degree 3 gets order 4 - 1 = 3, and a double one 2. With the cubic flag the
  // simple knot gets 3 - 1 = 2.
  const int smoothOrder = isCubicSpline && degree == 3 ? degree : degree + 1;
  HyxForEachJoint(*knots, {low, high}, [&](double t, int multiplicity) {
    const int order = smoothOrder - multiplicity;
    if (!clearOfEnds.Contains(t) || order > maxOrder) return;
    orders.Append(order);
    parameters.Append(t);
  });
  return 0;
}

int FindLowestContinuity(const HyxRawCollint& orders, const HyxRawColldouble& values) {
  int lowest = HyxNoDiscontinuity, found = 0;
  double largest = -10;
  for (int i = 1; i <= orders.Size(); ++i) {
    const bool isWorse = orders[i] < lowest || (orders[i] == lowest && values[i] > largest);
    if (!isWorse) continue;
    found = i;
    lowest = orders[i];
    largest = values[i];
  }
  return found;
}

void AppendValueNTimes(int count, double value, HyxRawColldouble& list) {
  if (count > 0) list.Size(list.Size() + count, value);
}

void DecrementContinuityOrders(HyxRawCollint& orders) {
  // Order 0 becomes -1 and stays there, however many offsets lie on top of each other.
  for (int i = 1; i <= orders.Size(); ++i)
    if (orders[i] >= 0) --orders[i];
}

void MergeCloseDiscontinuities(HyxRawCollint& orders, HyxRawColldouble& parameters, double gap) {
  // Going from the end, a removal shifts only entries that have been dealt with already.
  for (int i = parameters.Size(); i >= 2; --i) {
    if (!(gap > parameters[i] - parameters[i - 1])) continue;
    const int removed = orders[i] <= orders[i - 1] ? i : i - 1;
    orders.RemovePosition(removed);
    parameters.RemovePosition(removed);
  }
}
