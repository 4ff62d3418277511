#pragma once
#include "HyxCurve.h"

class HyxBezierCurve : public HyxCurve {
  HyxDeclareInterface(HyxBezierCurve, HyxCurve)

  virtual int GetNumberOfControlPoints() const = 0;
  virtual int GetDegree(int arc) const = 0;
  virtual void GetOneControlPoint(int i, HyxMathPoint&) const = 0;
};
