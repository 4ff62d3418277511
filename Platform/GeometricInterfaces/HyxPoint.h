#pragma once
#include "HyxGeometry.h"

class HyxQelQueryManager;

class HyxPoint : public HyxGeometry {
  HyxDeclareInterface(HyxPoint, HyxGeometry)

  virtual void GetCoord(double& x, double& y, double& z) const = 0;
  virtual double GetX() const = 0;
  virtual double GetY() const = 0;
  virtual double GetZ() const = 0;
  virtual HyxMathPoint GetMathPoint() const = 0;
  virtual void GetMathPoint(HyxMathPoint&) const = 0;
  virtual void PropagateQuery(HyxIQelUnknown*, HyxQelQueryManager&) {}
};
