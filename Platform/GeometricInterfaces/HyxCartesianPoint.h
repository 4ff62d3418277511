#pragma once
#include "HyxPoint.h"

// A point that is given by its three coordinates.
//
// The setters raise HyxTalvexInputError::InvalidInputObjectNotInInfiniteBox for a coordinate outside the model: one
// that is not a number, or larger in size than GetModelSize() + GetInfinite() of the factory. They also raise when the
// point is frozen or removed. The point then stays where it was.
class HyxCartesianPoint : public HyxPoint {
  HyxDeclareInterface(HyxCartesianPoint, HyxPoint)

  virtual void SetCoord(double x, double y, double z) = 0;
  virtual void SetX(double x) = 0;
  virtual void SetY(double y) = 0;
  virtual void SetZ(double z) = 0;
};
