#pragma once
#include "HyxElementarySurface.h"

// u and v are scale * angle.
class HyxTorus : public HyxElementarySurface {
  HyxDeclareInterface(HyxTorus, HyxElementarySurface)

  virtual double GetMajorRadius() const = 0;
  virtual double GetMajorStartAngle() const = 0;
  virtual double GetMajorEndAngle() const = 0;
  virtual double GetMinorRadius() const = 0;
  virtual double GetMinorStartAngle() const = 0;
  virtual double GetMinorEndAngle() const = 0;
  virtual double GetUScale() const = 0;
  virtual double GetVScale() const = 0;
  virtual void SetUScale(double) = 0;
  virtual void SetVScale(double) = 0;
  virtual void SetVShift(double) = 0;   // the angle of the lowest v
};
