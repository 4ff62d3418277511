/*
 * Samples a curve finely enough for cubic interpolation, and supplies numerical derivatives where
 * a derived class gives only the value. Sample calls the virtual Eval with two outputs, so a
 * derived class that overrides it has its own slopes used; otherwise they come from
 * EvalFirstDeriv. The derivatives computed here all lead back to the pure virtual Eval of the
 * value.
 */
#include "HyxMathVectorialFunctionX.h"
#include "HyxMathDifference.h"
#include "HyxMathEstimate.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxQelnull.h"
#include "HyxTolerance.h"
#include <vector>

HyxMathVectorialFunctionX::HyxMathVectorialFunctionX(HyxSoftwareConfiguration*, int dimension,
                                                     const HyxTolerance& tolerance)
    : _dimension(dimension), _tolerance(tolerance) {
  if (dimension < 1) HyxQelnull();
}

// A mask of 0 passes too; a single bit outside HyxMathMaskUpToSecond gives 0.
unsigned char HyxMathVectorialFunctionX::IsOption(int mask) const { return !(mask & ~HyxMathMaskUpToSecond); }

void HyxMathVectorialFunctionX::Sample(const HyxMathInterval& range, HyxMathSetOfPointsNDWithVectors* values,
                                       HyxMathSetOfPointsND* parameters, HyxMathAttrList*) {
  if (!values || values->GetDimension() != _dimension || !parameters || parameters->GetDimension() != 1) HyxQelnull();
  const double length = range.GetWidth();
  _diagnostic = length > 0 ? HyxMathSuccess : HyxMathInconsistentInput;
  if (_diagnostic != HyxMathSuccess) return;

  struct Node {
    double t;
    std::vector<double> value, slope;
  };
  const auto evaluate = [&](double t) {
    Node node{t, std::vector<double>(_dimension), std::vector<double>(_dimension)};
    // By default the slope reads the function on both sides of t, so at the ends of the range also
    // just outside it.
    Eval(t, node.value.data(), node.slope.data());
    return node;
  };
  // Does the cubic on the data of a and b miss the function's middle?
  const auto isFar = [&](const Node& a, const Node& b, const Node& middle) {
    double square = 0;
    for (int i = 0; i < _dimension; ++i) {
      // For t^4 from 0 to 1 this gives 1/2 + (0 - 4) / 8 = 0, while the function's middle is 1/16.
      const double cubic = (a.value[i] + b.value[i]) / 2 + (b.t - a.t) * (a.slope[i] - b.slope[i]) / 8;
      square += (cubic - middle.value[i]) * (cubic - middle.value[i]);
    }
    return square > _tolerance.Resolution() * _tolerance.Resolution();
  };

  // For a length of 1024 the first arcs are 128 long, and seven halvings bring them down to 1.
  constexpr int arcs = 8, halvings = 7;
  std::vector<Node> ahead;   // the nearest one last
  for (int i = arcs; i >= 0; --i) ahead.push_back(evaluate(HyxMathEvenParameter(range, i, arcs + 1)));
  // The first node meets itself here: its arc is 0, so it is appended without a test.
  for (Node last = ahead.back(); !ahead.empty();) {
    const double arc = ahead.back().t - last.t;
    // A length of 1.5 times the finest arc lies safely between that arc and the one twice as long.
    if (arc > 1.5 * length / (arcs << halvings)) {
      if (Node middle = evaluate(last.t + arc / 2); isFar(last, ahead.back(), middle)) {
        // The far node stays beneath the middle, so the left half is settled first and the
        // parameters come out increasing.
        ahead.push_back(std::move(middle));
        continue;
      }
    }
    last = std::move(ahead.back());
    ahead.pop_back();
    values->AddPointWithVector(last.value.data(), last.slope.data());
    parameters->AddPoint(&last.t);
  }
}

void HyxMathVectorialFunctionX::Eval(double t, double* f, double* df, double* d2f) {
  Eval(t, f);
  EvalFirstDeriv(t, df);
  EvalSecondDeriv(t, d2f);
}

void HyxMathVectorialFunctionX::Eval(double t, double* f, double* df) {
  Eval(t, f);
  EvalFirstDeriv(t, df);
}

void HyxMathVectorialFunctionX::EvalFirstDeriv(double t, double* df) {
  const double step = HyxMathDifferenceSteps[0] * std::max(1.0, std::abs(t));
  std::vector<double> before(_dimension);
  // The value before t needs its own array, because df takes the one after it.
  Eval(t - step, before.data());
  Eval(t + step, df);
  for (int i = 0; i < _dimension; ++i) df[i] = (df[i] - before[i]) / (2 * step);
}

void HyxMathVectorialFunctionX::EvalSecondDeriv(double t, double* d2f) {
  const double step = HyxMathDifferenceSteps[1] * std::max(1.0, std::abs(t));
  std::vector<double> before(_dimension), value(_dimension);
  Eval(t - step, before.data());
  Eval(t, value.data());
  Eval(t + step, d2f);
  for (int i = 0; i < _dimension; ++i) d2f[i] = (before[i] - 2 * value[i] + d2f[i]) / (step * step);
}

void HyxMathVectorialFunctionX::EvalDeriv(double t, double* df, double* d2f) {
  EvalFirstDeriv(t, df);
  EvalSecondDeriv(t, d2f);
}
