#include "HyxDiscontinuities.h"
#include "HyxKnotVector.h"
#include <cmath>

int CollectKnotDiscontinuities(const HyxTolerance* tolerance, const HyxKnotVector* knots, double low, double high,
                               int maxOrder, HyxRawCollint& orders, HyxRawColldouble& parameters, bool isCubicSpline) {
  if (!knots) return 1;
  // Far from 0 the epsilon is lost in rounding, but an end must still exclude a knot that lies on it.
  const double epsilon = HyxRequired(tolerance).AbsoluteEpsilon();
  const double first = std::max(low + epsilon, std::nextafter(low, HUGE_VAL));
  const double last = std::min(high - epsilon, std::nextafter(high, -HUGE_VAL));
  const int degree = knots->GetDegree();
  const int smoothOrder = isCubicSpline && degree == 3 ? degree : degree + 1;
  for (int knot = 1; knot < knots->GetNumberOfArcs(); ++knot) {
    const double t = knots->Knots()[knot];
    const int order = smoothOrder - knots->Multiplicities()[knot];
    if (!(first <= t && t <= last) || order > maxOrder) continue;
    orders.Append(order);
    parameters.Append(t);
  }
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
  for (int i = 1; i <= orders.Size(); ++i)
    if (orders[i] >= 0) --orders[i];
}

void MergeCloseDiscontinuities(HyxRawCollint& orders, HyxRawColldouble& parameters, double gap) {
  for (int i = parameters.Size(); i >= 2; --i) {
    if (!(gap > parameters[i] - parameters[i - 1])) continue;
    const int removed = orders[i] <= orders[i - 1] ? i : i - 1;
    orders.RemovePosition(removed);
    parameters.RemovePosition(removed);
  }
}
