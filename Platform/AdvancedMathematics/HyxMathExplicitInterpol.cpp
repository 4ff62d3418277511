/*
 * Places the nodes of a piecewise quintic along a function by halving arcs until the quintic stays
 * near it. Run starts with a Node at the first initial parameter and goes forward, with the nodes
 * still ahead on a stack. IsFollowed judges the arc from the last accepted node to the nearest one
 * ahead, measuring through the virtual GetSquare3DDistance. An arc that fails gets a node in its
 * middle; one that passes, or is too short to divide, has its end appended to the outputs.
 */
#include "HyxMathExplicitInterpol.h"
#include "HyxMathPolynomX.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxMathVectorialFunctionX.h"
#include "HyxQelnull.h"
#include <functional>
#include <vector>

HyxMathExplicitInterpol::HyxMathExplicitInterpol(HyxSoftwareConfiguration* configuration, int dimension,
                                                 HyxMathVectorialFunctionX* function, double squaredTolerance,
                                                 const HyxTolerance&)
    : _Configuration(configuration), _dimension(dimension), _function(function), _squaredTolerance(squaredTolerance) {
  if (dimension < 1 || !function) HyxQelnull();
}

double HyxMathExplicitInterpol::GetSquare3DDistance(const double* a, const double* b, double*&, double*&, unsigned char,
                                                    unsigned char) {
  double square = 0;
  for (int i = 0; i < _dimension; ++i) square += (a[i] - b[i]) * (a[i] - b[i]);
  return square;
}

void HyxMathExplicitInterpol::SetMaxDepth(int depth, int, double, int, double) {
  _maxDepth = depth > 0 ? std::min(depth, LargestDepth) : DefaultDepth;
}

struct HyxMathExplicitInterpol::Node {
  Node(HyxMathVectorialFunctionX& function, int dimension, double t)
      : t(t), value(dimension), first(dimension), second(dimension) {
    function.Eval(t, value.data(), first.data(), second.data());
  }
  double t;
  std::vector<double> value, first, second;
};

bool HyxMathExplicitInterpol::IsFollowed(const Node& a, const Node& b) {
  const double length = b.t - a.t;
  // The distances compared are squared, so the factor counts twice: 3 allows 3 times the distance
  // and 9 times its square.
  const double squaredTolerance = _squaredTolerance * _toleranceFactor * _toleranceFactor;
  std::vector<HyxMathPolynomX> quintics;
  for (int i = 0; i < _dimension; ++i) {
    double coefficients[6];
    HyxMathHermiteQuintic(a.value[i], a.first[i], a.second[i], b.value[i], b.first[i], b.second[i], length,
                          coefficients);
    quintics.emplace_back(5, coefficients, a.t);
  }
  std::vector<double> followed(_dimension), value(_dimension);
  for (const double share : {0.5, 0.25, 0.75}) {
    const double t = a.t + share * length;
    _function->Eval(t, value.data());
    for (int i = 0; i < _dimension; ++i) followed[i] = quintics[i].Eval(t);
    double* cachedA = nullptr;
    double* cachedB = nullptr;
    if (GetSquare3DDistance(value.data(), followed.data(), cachedA, cachedB, 0, 0) > squaredTolerance) return false;
  }
  return true;
}

void HyxMathExplicitInterpol::Run(const HyxMathSetOfPointsND& initialParameters, HyxMathSetOfPointsND& nodeParameters,
                                  HyxMathSetOfPointsND& values, HyxMathSetOfPointsND& first,
                                  HyxMathSetOfPointsND& second, HyxMathSetOfPointsND& sourceParameters) {
  // GetPoint below writes a whole point into one double, so a wider set must be stopped here.
  for (const HyxMathSetOfPointsND& set :
       {std::cref(initialParameters), std::cref(nodeParameters), std::cref(sourceParameters)})
    if (set.GetDimension() != 1) HyxQelnull();
  for (const HyxMathSetOfPointsND* set : {&values, &first, &second})
    if (set->GetDimension() != _dimension) HyxQelnull();
  // The copy comes before the outputs are emptied, so an output may be the same set as the initial
  // parameters.
  std::vector<double> initial(initialParameters.GetNumberOfPoints());
  for (size_t i = 0; i < initial.size(); ++i) initialParameters.GetPoint(i, &initial[i]);
  for (HyxMathSetOfPointsND* set : {&nodeParameters, &values, &first, &second, &sourceParameters}) set->RemoveAll();

  const auto append = [&](const Node& node) {
    nodeParameters.AddPoint(&node.t);
    values.AddPoint(node.value.data());
    first.AddPoint(node.first.data());
    second.AddPoint(node.second.data());
    sourceParameters.AddPoint(&node.t);
  };
  // One parameter gives one node, and none leaves the outputs empty.
  if (initial.empty()) return;
  Node last(*_function, _dimension, initial[0]);
  append(last);
  const double whole = initial.back() - initial.front();
  for (size_t i = 1; i < initial.size(); ++i) {
    // A length of 1.5 times the finest arc lies safely between that arc and the one twice as long.
    const double shortest = std::max(_smallestShare * whole, 1.5 * std::ldexp(initial[i] - initial[i - 1], -_maxDepth));
    std::vector<Node> ahead{Node(*_function, _dimension, initial[i])};   // the nearest one last
    while (!ahead.empty()) {
      // With depth 10, an initial arc of length 1 and a whole range of 1, shortest is 1.5 / 1024,
      // about 0.00146: an arc of 1/512 may still be halved, one of 1/1024 not. Over a whole range
      // of 10 the default share decides, with 0.01: 1/64 may be halved, 1/128 not.
      if (ahead.back().t - last.t > shortest && !IsFollowed(last, ahead.back())) {
        // The old end stays below on the stack with its data, so it isn't evaluated again when the
        // second half gets its turn.
        ahead.emplace_back(*_function, _dimension, last.t + (ahead.back().t - last.t) / 2);
        continue;
      }
      last = std::move(ahead.back());
      ahead.pop_back();
      append(last);
    }
  }
}
