#pragma once
#include "HyxPoint.h"

class HyxCartesianPoint : public HyxPoint {
  HyxDeclareInterface(HyxCartesianPoint, HyxPoint)

  virtual void SetCoord(double x, double y, double z) = 0;
  virtual void SetX(double) = 0;
  virtual void SetY(double) = 0;
  virtual void SetZ(double) = 0;
};
