/*
 * Checks NURBS definitions and prints them. The order matters to callers: first copy the knots,
 * then compare the number of points with them, then make the net, which trusts that number when it
 * reads the weights.
 */
#include "HyxNurbsDefinition.h"
#include "HyxInputChecks.h"
#include "HyxKnotVectorInternal.h"

namespace {

// Both ends are allowed, so equal ends demand exactly one value.
void CheckWithin(const char* what, int value, int low, int high) {
  if (value < low || value > high) HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueBeetweenI, what, low, high);
}

}

HyxKnotVector HyxCheckedKnots(const HyxGeometryQel& geometry, const HyxKnotVector& given) {
  HyxKnotVector knots = HyxLenientCopy(given);
  HyxCheckFinite("Knots", knots.Knots());
  knots.SetTolerance(*GetIsolatedScaledHyxTolerance(geometry.GetToleranceObject().GetScaleCategory()));
  return knots;
}

void HyxCheckControlPointCount(const char* what, int count, const HyxKnotVector& knots) {
  // The same number serves as both ends: knots for 4 control points refuse 3 as well as 5.
  CheckWithin(what, count, knots.GetNumberOfControlPoints(), knots.GetNumberOfControlPoints());
}

HyxControlNet HyxCheckedNet(const HyxGeometryQel& geometry, std::vector<HyxMathPoint> points, bool isRational, const double* weights) {
  for (const HyxMathPoint& point : points) geometry.CheckPoint(point, 1);
  HyxControlNet net{std::move(points)};
  // A net that is not rational keeps its weights empty, and a pointer given with it is ignored,
  // even null.
  if (!isRational) return net;
  HyxCheckPointer("Weights", weights);
  // The length of the array can't be checked here. It must hold at least as many weights as there
  // are points.
  net.weights.assign(weights, weights + net.Size());
  for (const double weight : net.weights) HyxCheckLarger("Weight", weight, 0);
  return net;
}

int HyxControlPointIndex(int rank, const HyxKnotVector& knots) {
  // With 4 control points, ranks 1 to 4 give the indices 0 to 3, while 0 and 5 raise.
  CheckWithin("Control point rank", rank, 1, knots.GetNumberOfControlPoints());
  return rank - 1;
}

void HyxDumpKnots(HyxQelOutput& output, const char* name, const HyxKnotVector& knots) {
  output << " " << name << " = degree " << knots.GetDegree() << (knots.IsPeriodic() ? ", periodic" : "") << ", index offset " << knots.GetIndexOffset() << "\n";
  for (size_t i = 0; i < knots.Knots().size(); ++i) output << "  " << knots.Knots()[i] << " x " << knots.Multiplicities()[i] << "\n";
}

void HyxDumpNet(HyxQelOutput& output, const HyxControlNet& net) {
  HyxDumpValue(output, "Control points", net.Size());
  for (int i = 0; i < net.Size(); ++i) {
    output << "  " << net.points[i];
    if (net.IsRational()) output << " weight " << net.weights[i];
    output << "\n";
  }
}
