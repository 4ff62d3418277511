// What the methods share that refine a parameter on the curves themselves. Each looks for a root of a residual: a
// function of the parameter on the target curve, made of points and derivatives of the two curves.
#pragma once
#include "HyxCrvEvalCommand.h"
#include "HyxCrvParam.h"
#include "HyxCurve.h"
#include "HyxMathPoint.h"
#include <cmath>

constexpr double HyxSquare(double x) { return x * x; }

// The values of a curve at a global parameter, as far as they were ordered.
struct HyxCurveValues {
  HyxCurveValues(const HyxCurve& curve, double param, const HyxCrvEvalCommand& command) {
    HyxCrvParam position;
    curve.CreateParam(param, position);
    curve.Eval(position, command, &point, &first, &second);
  }

  HyxMathPoint point;
  HyxMathVector first, second;
};

struct HyxResidual {
  double value, slope;
};

// Two parameters between which a root is looked for.
class HyxRootBracket {
public:
  struct End {
    double param, residual;
    bool isRoot;
  };

  // An end is a root itself when its residual is below the bound.
  template <class Trial>
  HyxRootBracket(const Trial& low, const Trial& high, double bound)
      : HyxRootBracket({low.param, low.f.value, std::abs(low.f.value) < bound},
                       {high.param, high.f.value, std::abs(high.f.value) < bound}) {}

  // Whether the residuals tell that there is a root. One between the ends is certain when their signs differ.
  bool HasRoot() const { return HasRootAtEnd() || HasChangeOfSign(); }
  bool HasRootAtEnd() const { return _low.isRoot || _high.isRoot; }
  bool HasChangeOfSign() const { return _low.residual * _high.residual < 0; }

  bool Contains(double param) const { return _low.param <= param && param <= _high.param; }
  double Length() const { return _high.param - _low.param; }
  double Middle() const { return (_low.param + _high.param) / 2; }

  // Moves the end whose residual has the same sign, so that the root stays inside. A residual of exactly 0 moves the
  // high end: the low one keeps its sign, by which the next residual is told.
  void Narrow(double param, double residual) {
    if (residual * _low.residual > 0) _low = {param, residual, false};
    else _high = {param, residual, false};
  }
  // Where the straight line through both residuals is 0.
  double Secant() const {
    return (_high.residual * _low.param - _low.residual * _high.param) / (_high.residual - _low.residual);
  }
  const End& NearestEnd(double param) const {
    return std::abs(param - _low.param) < std::abs(param - _high.param) ? _low : _high;
  }
  // The end that is a root, or the nearer one when both are.
  const End& RootAtEnd(double param) const {
    const End& nearest = NearestEnd(param);
    if (nearest.isRoot) return nearest;
    return &nearest == &_low ? _high : _low;
  }

private:
  HyxRootBracket(const End& low, const End& high) : _low(low), _high(high) {}

  End _low, _high;
};
