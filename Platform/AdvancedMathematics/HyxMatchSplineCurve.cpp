/*
 * Shifts the nodes of a spline, held as values with first and second derivatives, so that its ends
 * take on wanted data. The setters only store what is wanted and so come before Run, which
 * measures how far each end is off and spreads that change over the nodes. The caller's sets are
 * overwritten in place.
 */
#include "HyxMatchSplineCurve.h"
#include "HyxMathPolynomX.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxQelnull.h"

namespace {
// Wanted data less that of a node; 0 where nothing is wanted.
std::vector<double> GetChange(const std::vector<double>& wanted, const HyxMathSetOfPointsND& nodes, int i) {
  std::vector<double> change(nodes.GetDimension());
  if (wanted.empty()) return change;
  nodes.GetPoint(i, change.data());
  for (size_t c = 0; c < change.size(); ++c) change[c] = wanted[c] - change[c];
  return change;
}
}

int HyxMatchSplineCurve::Run() {
  const int dimension = _nodes[0]->GetDimension();
  const int last = _parameters.GetNumberOfPoints() - 1;
  std::vector<double> start[3], end[3];
  // Both ends are measured for all orders before any node is written, since the last loop
  // overwrites these same sets.
  for (int order = 0; order < 3; ++order) {
    start[order] = GetChange(_start[order], *_nodes[order], 0);
    end[order] = GetChange(_end[order], *_nodes[order], last);
  }

  double low, high;
  _parameters.GetPoint(0, &low);
  _parameters.GetPoint(last, &high);
  std::vector<HyxMathPolynomX> quintics;
  // One quintic for each coordinate. If the start value goes from 2 to 5 and nothing else changes,
  // it adds 3 at the first node, 1.5 halfway and 0 at the last.
  for (int c = 0; c < dimension; ++c) {
    double coefficients[6];
    HyxMathHermiteQuintic(start[0][c], start[1][c], start[2][c], end[0][c], end[1][c], end[2][c], high - low,
                          coefficients);
    quintics.emplace_back(5, coefficients, low);
  }

  std::vector<double> node(dimension);
  for (int i = 0; i <= last; ++i) {
    double t;
    double change[3];
    _parameters.GetPoint(i, &t);
    for (int order = 0; order < 3; ++order) {
      _nodes[order]->GetPoint(i, node.data());
      for (int c = 0; c < dimension; ++c) {
        // Of the jet, only the entry of this order belongs to this set. Taking all three from one
        // polynomial keeps values and derivatives consistent.
        quintics[c].EvalJet(t, order, change);
        node[c] += change[order];
      }
      _nodes[order]->SetPoint(i, node.data());
    }
  }
  return 0;
}

void HyxMatchSplineCurve::SetContinuity(int, int, int, int) {}

void HyxMatchSplineCurve::SetStart(const double* value, const double* first, const double* second, int) {
  SetWanted(_start, {value, first, second});
}

void HyxMatchSplineCurve::SetEnd(const double* value, const double* first, const double* second, int) {
  SetWanted(_end, {value, first, second});
}

void HyxMatchSplineCurve::SetWanted(std::vector<double>* wanted, std::initializer_list<const double*> data) {
  for (const double* given : data) {
    *wanted = given ? std::vector<double>(given, given + _nodes[0]->GetDimension()) : std::vector<double>();
    ++wanted;
  }
}

HyxMatchSplineCurve* HyxCreateMatchSplineCurve(const HyxTolerance&, HyxSoftwareConfiguration*,
                                               const HyxMathSetOfPointsND& parameters, HyxMathSetOfPointsND& values,
                                               HyxMathSetOfPointsND& first, HyxMathSetOfPointsND& second) {
  if (parameters.GetDimension() != 1) HyxQelnull();
  const int n = parameters.GetNumberOfPoints();
  for (const HyxMathSetOfPointsND* set : {&values, &first, &second}) {
    // A wrong dimension raises an error, while a wrong number of nodes only answers null. Start
    // and end need a node each, hence at least two.
    if (set->GetDimension() != values.GetDimension()) HyxQelnull();
    if (set->GetNumberOfPoints() != n || n < 2) return nullptr;
  }
  return new HyxMatchSplineCurve(parameters, values, first, second);
}

void Remove(HyxMatchSplineCurve* curve) { delete curve; }
