#pragma once
#include "HyxRawColl.h"

class HyxKnotVector;
class HyxTolerance;

// The places at which a curve, or a surface along one of its parameters, stops being smooth, in ascending order. The
// order of a place is that of the lowest derivative that may jump there.
struct HyxDiscontinuities {
  HyxRawCollint orders;
  HyxRawColldouble parameters;
};

// Stands for the lowest order where there is no such place.
constexpr int HyxNoDiscontinuity = 1000;

// The operations on such lists. All positions count from 1.

// Appends the knots between the two parameters, both excluded, whose order is at most the highest one. Those of a
// periodic vector count in each turn. With the cubic flag, a knot of degree 3 has one order less: so it is for cubic
// splines, which are given by their tangents. Answers 0, or 1 without a knot vector.
int CollectKnotDiscontinuities(const HyxTolerance*, const HyxKnotVector*, double low, double high, int maxOrder,
                               HyxRawCollint& orders, HyxRawColldouble& parameters, bool isCubicSpline);

// The position of the lowest order, and among equals that of the largest value. It is 0 for empty lists.
int FindLowestContinuity(const HyxRawCollint& orders, const HyxRawColldouble& values);

void AppendValueNTimes(int count, double value, HyxRawColldouble& list);

// Takes one from every order that is not negative, as for an offset.
void DecrementContinuityOrders(HyxRawCollint& orders);

// Of two neighbours closer together than the gap, removes the one of the lower order, and of equals the second.
void MergeCloseDiscontinuities(HyxRawCollint& orders, HyxRawColldouble& parameters, double gap);
