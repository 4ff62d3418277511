#pragma once
#include "HyxCurve.h"
#include "HyxParameterizationOption.h"

// Control points are numbered from 1.
class HyxNurbsCurve : public HyxCurve {
  HyxDeclareInterface(HyxNurbsCurve, HyxCurve)

  virtual int IsRational() const = 0;
  virtual int GetNumberOfControlPoints() const = 0;
  virtual void GetOneControlPoint(int i, HyxMathPoint&) const = 0;
  virtual void SetOneControlPoint(int i, const HyxMathPoint&) = 0;
  virtual double GetOneWeight(int i) const = 0;   // 1.0 when not rational

  // Replaces the whole definition and copies what it is given, the knot vector's index offset included; weights null
  // when not rational.
  virtual void SetDefinition(const HyxKnotVector&, const int& isRational, const HyxMathSetOfPoints&,
                             const double* weights, HyxParameterizationOption = HyxParameterizationNew) = 0;
};
