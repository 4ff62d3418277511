#pragma once
#include "HyxCurve.h"

struct HyxMathPlane;

// The base of circles, ellipses, parabolas and hyperbolas. Each is one arc, and lies in a plane (O; U, V) of an origin
// and two perpendicular directions. Angles are in radians, and count from U towards V.
class HyxConic : public HyxCurve {
  HyxDeclareInterface(HyxConic, HyxCurve)

  // The origin O is the apex of a parabola, and the centre of any other conic.
  virtual HyxMathPoint GetOrigin() const = 0;
  virtual void GetOrigin(HyxMathPoint&) const = 0;
  // GetAxis and GetSupport both give the plane (O; U, V).
  virtual HyxMathPlane GetAxis() const = 0;
  virtual void GetSupport(HyxMathPlane&) const = 0;
  // The eccentricity is 0 for a circle, below 1 for an ellipse, 1 for a parabola and above 1 for a hyperbola.
  virtual double GetEccentricity() const = 0;

  // Moves the conic, and keeps its directions and its limits. An origin outside the model raises
  // HyxTalvexInputError::InvalidInputObjectNotInInfiniteBox.
  virtual void SetOrigin(const HyxMathPoint&) = 0;
};
