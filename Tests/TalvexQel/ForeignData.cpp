/*
 * Gives the cubic, the parabola and the saddle their equations as polynomials in local parameters,
 * and writes and reads their state. A placement folded into the coefficients carries the moves, so
 * an equation reflects the placement at the time it is created. Reading must follow the order of
 * writing.
 */
#include "ForeignData.h"

// The classes are registered at their first use, so that a process can load a model without knowing them.
HyxDefineAttribute(CubicData, HyxForeignCurveData, "ForeignData", 1)
HyxDefineAttribute(ParabolaOnSurfaceData, HyxForeignPCurveData, "ForeignData", 1)
HyxDefineAttribute(SaddleData, HyxForeignSurfaceData, "ForeignData", 1)

namespace {

void Move(HyxMathTransformation& place, const HyxTransfoManager& manager) {
  const HyxMathTransformation* transformation;
  manager.GetMathTransformation(transformation);
  // The new map goes on the left, so it acts after the moves gathered before.
  place = *transformation * place;
}

}

void CubicData::CreateLocalEquation(int arc, HyxMathFunctionX*& x, HyxMathFunctionX*& y, HyxMathFunctionX*& z) const {
  // Arcs count from 1 and have a local parameter s with t = s + start: for knots 0, 1, 2.5, 4, arc
  // 2 has start = 1.
  const double start = _knots ? _knots->Knots()[arc - 1] : 0;
  const auto coordinate = [&](int i) {
    const double* const row = _place.Matrix.a[i];
    const double coefficients[] = {_place.Vector[i], row[0], row[1] / 4, row[2] / 20};
    return new HyxMathPolynomX(3, coefficients, -start);
  };
  x = coordinate(0);
  y = coordinate(1);
  z = coordinate(2);
}

void CubicData::Move3D(HyxTransfoManager& manager) { Move(_place, manager); }

void CubicData::Stream(HyxQelStream& stream) const {
  stream.WriteTransformation(_place);
  stream.WriteBoolean(_knots.has_value());
  if (_knots) stream.WriteKnotVector(*_knots);
}

void CubicData::UnStream(HyxQelStream& stream) {
  stream.ReadTransformation(_place);
  unsigned char hasKnots;
  stream.ReadBoolean(hasKnots);
  // Knots held from before must go when the stream has none.
  _knots.reset();
  if (hasKnots) stream.ReadKnotVector(_knots.emplace());
}

void ParabolaOnSurfaceData::CreateLocalEquation(int, HyxMathFunctionX*& u, HyxMathFunctionX*& v) const {
  const auto coordinate = [&](int i) {
    const double ofU = _place.c[i], ofV = _place.c[2 + i];
    // The 1 in u and the 0.5 in v add ofU + 0.5 * ofV to the constant term.
    const double coefficients[] = {_place.c[4 + i] + ofU + 0.5 * ofV, ofU, ofV / 8};
    return new HyxMathPolynomX(2, coefficients, 0);
  };
  u = coordinate(0);
  v = coordinate(1);
}

void SaddleData::CreateLocalEquation(int i, int, HyxMathFunctionXY*& x, HyxMathFunctionXY*& y,
                                     HyxMathFunctionXY*& z) const {
  const auto coordinate = [&](int k) {
    const double* const row = _place.Matrix.a[k];
    // The order is 1, v, u, uv, u^2, u^2 v.
    const double coefficients[] = {_place.Vector[k], row[1], row[0], 0, 0, row[2] / 10};
    return new HyxMathPolynomXY(2, 1, coefficients, -borders[i - 1]);
  };
  x = coordinate(0);
  y = coordinate(1);
  z = coordinate(2);
}

void SaddleData::Move3D(HyxTransfoManager& manager) { Move(_place, manager); }
void SaddleData::Stream(HyxQelStream& stream) const { stream.WriteTransformation(_place); }
void SaddleData::UnStream(HyxQelStream& stream) { stream.ReadTransformation(_place); }
