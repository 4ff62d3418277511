#pragma once
#include "HyxElementarySurface.h"

class HyxCylinder : public HyxElementarySurface {
  HyxDeclareInterface(HyxCylinder, HyxElementarySurface)

  virtual double GetRadius() const = 0;
  virtual double GetStartAngle() const = 0;
  virtual double GetEndAngle() const = 0;
  virtual double GetStartLength() const = 0;
  virtual double GetEndLength() const = 0;
  virtual void GetCylinderParam(double& radius, double& startAngle, double& endAngle, double& startLength,
                                double& endLength) const = 0;
  virtual void SetCylinderParam(double radius, double startAngle, double endAngle, double startLength,
                                double endLength) = 0;
  virtual void SetRadius(double) = 0;
  virtual void SetAngle(double start, double end) = 0;
  virtual void SetLength(double start, double end) = 0;
};
