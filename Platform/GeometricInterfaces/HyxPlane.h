#pragma once
#include "HyxSurface.h"

struct HyxMathPlane;

// The plane O + u X + v Y, with the origin O and two perpendicular unit vectors X and Y. So u and v are lengths, and
// the normal is X x Y. It has one patch. A new plane has its maximal limits, which reach across the whole model.
class HyxPlane : public HyxSurface {
  HyxDeclareInterface(HyxPlane, HyxSurface)

  virtual HyxMathPlane GetAxis() const = 0;
  virtual void GetAxis(HyxMathPlane&) const = 0;
  virtual void GetAxis(HyxMathPoint& origin, HyxMathDirection& first, HyxMathDirection& second) const = 0;
  virtual void GetNormal(HyxMathPoint& origin, HyxMathVector& normal) const = 0;

  // Moves the plane; its limits keep their values of u and v. An origin outside the model raises
  // HyxTalvexInputError::InvalidInputObjectNotInInfiniteBox. Directions that are not perpendicular unit vectors raise
  // HyxTalvexInputError::InvalidInputObjectTypeNotSupported.
  virtual void SetAxis(const HyxMathPlane&) = 0;
};
