/*
 * Evaluates a coordinate of the base surface at the image of (x, y) under a linear 2D map, for
 * numbers and intervals through the same templates. A jet is first taken at the image point and
 * then turned by ComposeJet into the jet in x and y.
 */
#include "HyxProcSurfaceLinear2DEquation.h"

namespace {

template <class T> std::pair<T, T> Image(const HyxMathTransformation2D& map, const T& x, const T& y) {
  const double* const c = map.c;
  // With c = {2, 0, 0, 1, 3, 0} the point (1, 1) goes to (5, 1).
  return {c[0] * x + c[2] * y + c[4], c[1] * x + c[3] * y + c[5]};
}

template <class T>
void Formula(const HyxMathFunctionXY& f, const HyxMathTransformation2D& map, const T& x, const T& y, int order,
             T* jet) {
  const auto [u, v] = Image(map, x, y);
  f.EvalJet(u, v, order, jet);
  HyxProcSurfaceLinear2DEquation::ComposeJet(map, order, jet);
}

}

HyxMathInterval HyxProcSurfaceLinear2DEquation::Eval(const HyxMathInterval& x, const HyxMathInterval& y,
                                                     const HyxTolerance& tolerance) const {
  const auto [u, v] = Image(_map, x, y);
  return _parts[0]->Eval(u, v, tolerance);
}

void HyxProcSurfaceLinear2DEquation::EvalJet(double x, double y, int order, double* jet) const {
  Formula(*_parts[0], _map, x, y, order, jet);
}

void HyxProcSurfaceLinear2DEquation::EvalJet(const HyxMathInterval& x, const HyxMathInterval& y, int order,
                                             HyxMathInterval* jet) const {
  Formula(*_parts[0], _map, x, y, order, jet);
}
