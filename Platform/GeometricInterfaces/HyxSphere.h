#pragma once
#include "HyxElementarySurface.h"

// Parallel angles are longitudes, meridian angles latitudes.
class HyxSphere : public HyxElementarySurface {
  HyxDeclareInterface(HyxSphere, HyxElementarySurface)

  virtual double GetRadius() const = 0;
  virtual double GetParallelStartAngle() const = 0;
  virtual double GetParallelEndAngle() const = 0;
  virtual double GetMeridianStartAngle() const = 0;
  virtual double GetMeridianEndAngle() const = 0;
  virtual void SetRadius(double) = 0;
  virtual void Set(const HyxMathAxis&, double radius, double parallelStart, double parallelEnd, double meridianStart,
                   double meridianEnd) = 0;
};
