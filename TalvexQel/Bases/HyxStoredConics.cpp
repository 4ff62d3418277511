/*
 * Passes the frame, the lengths and the range of each conic through the stream in one order that
 * serves both ways, so another order here would change the stored format. The demands on them
 * count only when reading.
 */
#include "HyxStoredConics.h"

void HyxStoreConic(HyxStoredValues& values, HyxEllipseShape& ellipse) {
  values.Frame(ellipse.frame);
  values.Positive(ellipse.major);
  values.Positive(ellipse.minor);
  values.NonEmptyRange(ellipse.range);
  // An ellipse must span one full turn, wherever it starts: with major 2, about 12.566.
  const double turn = Hyx2PI * ellipse.major;
  values.Require(std::abs(ellipse.range.high - ellipse.range.low - turn) <=
                 HyxTolerance::DimensionlessEpsilon() * turn);
}

void HyxStoreConic(HyxStoredValues& values, HyxParabolaShape& parabola) {
  values.Frame(parabola.frame);
  values.Positive(parabola.focal);
  values.NonEmptyRange(parabola.range);
}

// It grows so fast that its points would not be finite far out.
void HyxStoreConic(HyxStoredValues& values, HyxHyperbolaShape& hyperbola) {
  values.Frame(hyperbola.frame);
  values.Positive(hyperbola.major);
  values.Positive(hyperbola.minor);
  values.NonEmptyRange(hyperbola.range);
  for (const double end : {hyperbola.range.low, hyperbola.range.high})
    values.Require(hyperbola.PointAt(end).DistanceTo(hyperbola.frame.Origin) <= HyxMathInfinite);
}
