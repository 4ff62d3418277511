/*
 * Free helpers for surfaces that share no state: the box of a part of a surface, a curve carried
 * from the parameter plane into space, the angle of a fillet, and small tests on numbers and
 * transformations. Derivatives are worked out by the chain rule, not by differences. The returned
 * codes don't agree: HyxXScale answers 1 when it has done its work, Eval3DOn2DCurve answers 0.
 * Other functions raise an error instead.
 */
#include "HyxGeometryUtilities.h"
#include "../FormAnalysis/HyxFormSamples.h"
#include "HyxMathFunctionX.h"
#include "HyxMathFunctionXY.h"
#include "HyxMathTransformation.h"
#include "HyxSurLimits.h"
#include "HyxSurface.h"
#include "HyxTalvexError.h"
#include "HyxTolerance.h"

namespace {

using Range = HyxParamRange<double>;

// In a closed direction a wanted range may run across the seam, where clamping would cut a piece
// off, so the whole maximal range is taken. With a maximal range of 0 to 10, the wanted range -2
// to 4 becomes 0 to 4 if open, but 0 to 10 if closed.
Range PartOf(const Range& maximal, const Range& wanted, bool isClosed) {
  if (isClosed && !maximal.Contains(wanted)) return maximal;
  return {std::clamp(wanted.low, maximal.low, maximal.high), std::clamp(wanted.high, maximal.low, maximal.high)};
}

// A vector with its first two derivatives.
struct VectorJet {
  VectorJet operator-(const VectorJet& other) const {
    return {value - other.value, first - other.first, second - other.second};
  }

  HyxMathVector value, first, second;
};

}

unsigned char HyxXScale(HyxMathTransformation& transformation, double ratio) {
  // The second test refuses 0, whose inverse is infinite, and ratios so tiny that the inverse
  // overflows. The transformation is then left as it was.
  if (!std::isfinite(ratio) || !std::isfinite(1 / ratio)) return 0;
  transformation.Vector = ratio * transformation.Vector;
  return 1;
}

void ComputeSurfaceBox(const HyxSurface* surface, const HyxSurLimits& limits, HyxMathBox& box) {
  box = HyxMathBox();
  // Empty limits leave the default box, even for a null surface, since this test comes first.
  if (limits.IsEmpty()) return;
  if (!surface) HyxQelnull();
  const HyxSurLimits current = surface->GetLimits();
  if (limits == current) return surface->GetBoundingBox(box);

  HyxMathBox2D wanted, maximal;
  limits.Get2DBox(wanted);
  surface->GetMaxLimits().Get2DBox(maximal);
  const Range u = PartOf({maximal.LowU, maximal.HighU}, {wanted.LowU, wanted.HighU}, surface->IsClosedU());
  const Range v = PartOf({maximal.LowV, maximal.HighV}, {wanted.LowV, wanted.HighV}, surface->IsClosedV());
  const HyxSurLimits part({u.low, v.low}, {u.high, v.high}, surface->GetParamReference(), HyxVerificationOff);
  surface->GetBox(part, box);
  // Both boxes contain the part if it lies within the current limits, so their intersection
  // contains it too and may be tighter than either.
  if (current.IsContaining(part)) box.SetToIntersection(box, surface->GetBoundingBox());
}

int Eval3DOn2DCurve(double t, const HyxMathFunctionX* u, const HyxMathFunctionX* v, int order,
                    const HyxMathFunctionXY* x, const HyxMathFunctionXY* y, const HyxMathFunctionXY* z,
                    HyxMathPoint& point, HyxMathVector& firstDerivative, HyxMathVector& secondDerivative) {
  // A refused call leaves the results untouched. An accepted one writes the derivatives up to
  // `order` and leaves the higher ones as they were.
  if (!u || !v || !x || !y || !z || order < 0 || order > 2) return 1;
  double ofU[3], ofV[3];
  u->EvalJet(t, order, ofU);
  v->EvalJet(t, order, ofV);
  HyxMathVector curve[3];
  // The curve goes in as a jet in the parameter plane, with 0 as third coordinate, and is turned
  // in place into the jet in space.
  for (int i = 0; i <= order; ++i) curve[i] = {ofU[i], ofV[i], 0};
  const HyxMathFunctionXY* const coordinates[] = {x, y, z};
  HyxMoveToSurface(HyxEvalCoordinates(coordinates, ofU[0], ofV[0], order), curve);
  point = HyxMathPoint(curve[0]);
  if (order >= 1) firstDerivative = curve[1];
  if (order == 2) secondDerivative = curve[2];
  return 0;
}

void GetEquivalentOffsetParam(const HyxSurface*, const HyxSurParam& onBase, const HyxSurface* offset,
                              HyxSurParam& onOffset) {
  const HyxSurParamReference* const reference = HyxRequired(offset).GetParamReference();
  // u and v are taken over unchanged, which relies on the offset surface having the parameters of
  // its base.
  onOffset = onBase;
  onOffset.SetReference(reference);
}

// a, b and c are the places of three x coordinates in the arrays, with y and z behind them. The
// angle is the one at c between the directions to a and b, both taken to be `radius` long. For
// radius 1 and perpendicular directions the product is 0, tangent2 is 1 and the angle is 2 *
// atan(1), a right angle.
void ComputeGenericFilletAngleDataAtPoint(double radius, double sign, int mode, const HyxTolerance& tolerance, int a,
                                          int b, int c, int out, double* values, double* firstDerivatives,
                                          double* secondDerivatives) {
  const auto jetAt = [&](int i) {
    const auto vectorIn = [i](const double* array) { return HyxMathVector(array[i], array[i + 1], array[i + 2]); };
    return VectorJet{vectorIn(values), vectorIn(firstDerivatives), vectorIn(secondDerivatives)};
  };
  const VectorJet centre = jetAt(c);
  const VectorJet toA = jetAt(a) - centre, toB = jetAt(b) - centre;
  double& angle = values[out];
  double& first = firstDerivatives[out];
  double& second = secondDerivatives[out];
  angle = 0;
  first = 0;
  second = 0;

  const double product = toA.value * toB.value;
  const double square = radius * radius;
  const double sum = square + product;
  // The directions are opposite here, and the quotient below would divide by zero or turn
  // negative.
  if (sum <= 0) {
    angle = HyxPI;
    return;
  }

  // The square of the tangent of half the angle.
  const double tangent2 = (square - product) / sum;
  constexpr double largestSmall = 1.9038588736792997e-7;   // an angle of 0.05 degrees
  // The general formulas divide by the tangent, so a tiny angle is left at 0 with a second
  // derivative of 0. A tangent2 that rounding has made negative ends here too, before the square
  // root.
  if (tangent2 <= (mode == 1 ? largestSmall : tolerance.RelativeEpsilon())) {
    const double speed = centre.first.Norm();
    const bool isMoving = speed * speed > tolerance.RelativeEpsilon() / tolerance.Scale() * square;
    if (!isMoving || square == 0) return;
    // This is the derivative of the cross product, whose length is square * sin(angle). Close to 0
    // the sine equals the angle, so dividing by the square leaves the change of the angle, signed
    // by the direction in which the centre moves.
    const HyxMathVector turn = (toA.first ^ toB.value) + (toA.value ^ toB.first);
    first = centre.first * turn / speed / square * (sign == 0 ? 1 : sign);
    return;
  }

  const double product1 = toA.first * toB.value + toA.value * toB.first;
  const double product2 = toA.second * toB.value + 2 * (toA.first * toB.first) + toA.value * toB.second;
  const double byProduct = -2 * square / (sum * sum);   // the derivative of tangent2
  // With radius 1, a product of 0 and product1 = 1, byProduct is -2, change is -2 and scale is 2,
  // so `first` is -1, just as the derivative of the arc cosine at 0.
  const double change = byProduct * product1;
  const double tangent = std::sqrt(tangent2);
  const double scale = (tangent2 + 1) * tangent;
  angle = 2 * std::atan(tangent);
  first = change / scale;
  second = ((product2 - 2 * product1 * product1 / sum) * byProduct -
            (1 / (tangent2 + 1) + 0.5 / tangent2) * change * change) /
           scale;
  const double largestSecond = 10 / tolerance.Scale();
  if (mode > 0 && std::abs(second) > largestSecond) second = 0;
}

// This test and the next differ only in their limit. A value equal to the limit doesn't count as
// zero, nor does NaN.
unsigned char IsConeZero_Scale0(double value, const HyxTolerance& tolerance) {
  return std::abs(value) < tolerance.UnitEpsilon();
}
unsigned char IsConeZero_Scale1(double value, const HyxTolerance& tolerance) {
  return std::abs(value) < tolerance.AbsoluteEpsilon();
}

unsigned char IsIdentity2D(const HyxMathTransformation2D& transformation, int raisesIfNotSimilitude, double* ratio,
                           int* orientation, unsigned char checksMatrix) {
  double signedRatio;
  if (!transformation.IsSimilitude(&signedRatio)) {
    if (raisesIfNotSimilitude) HyxGeoObInError::Raise("GeoObInNotSimilitude_ERR_1003");
    return 0;
  }
  // Both pointers are needed to get either number. They are filled for a similitude even if the
  // answer is 0 later: a signed ratio of -2 gives 2 and -1.
  if (ratio && orientation) {
    *ratio = std::abs(signedRatio);
    *orientation = (signedRatio > 0) - (signedRatio < 0);
  }
  HyxMathPoint2D centre;
  double scaling;
  if (!transformation.IsScaling(centre, scaling) || scaling != 1) return 0;
  const double rounding = HyxTolerance::RelativeEpsilon();
  const bool isTurned = std::abs(transformation.c[1]) > rounding && std::abs(transformation.c[2]) > rounding;
  return !checksMatrix || !isTurned;
}
