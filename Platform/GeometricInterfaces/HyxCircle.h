#pragma once
#include "HyxConic.h"

// A circle, or an arc of one. In its plane (O; U, V), the point at the angle a is
//
//   O + radius * (cos(a) * U + sin(a) * V)
//
// The parameter is radius * a: it is the length along the circle, not the angle. The maximal limits are one full turn
// from the start angle that the circle was defined with.
class HyxCircle : public HyxConic {
  HyxDeclareInterface(HyxCircle, HyxConic)

  virtual double GetRadius() const = 0;
  // The angles of the current limits. Where the start would lie beyond 2 pi both are given a turn earlier, so a
  // creation always takes them.
  virtual double GetStartAngle() const = 0;
  virtual double GetEndAngle() const = 0;

  // Keeps the angles of the limits, so their parameters change with the radius. A radius below the resolution raises
  // HyxTalvexInputError::InvalidInputValueLargerThanR.
  virtual void SetRadius(double radius) = 0;
  // Defines the circle anew, with limits from the start angle to the end angle. It raises a HyxTalvexInputError:
  // - InvalidInputValueLargerThanR for a radius below the resolution;
  // - InvalidInputObjectNotInInfiniteBox for a centre outside the model;
  // - InvalidInputObjectTypeNotSupported unless the directions of the plane are perpendicular unit vectors;
  // - InvalidInputValueBeetweenR unless 0 <= startAngle <= 2 pi and startAngle < endAngle <= startAngle + 2 pi.
  virtual void Set(double radius, const HyxMathPlane&, double startAngle, double endAngle) = 0;
};
