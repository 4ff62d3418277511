#pragma once
#include "HyxPCurve.h"
#include "HyxParameterizationOption.h"

// As HyxNurbsCurve, with (u, v) control points.
class HyxPNurbs : public HyxPCurve {
  HyxDeclareInterface(HyxPNurbs, HyxPCurve)

  virtual int IsRational() const = 0;
  virtual int GetNumberOfControlPoints() const = 0;
  virtual void GetOneControlPoint(int i, HyxSurParam&) const = 0;
  virtual void SetOneControlPoint(int i, const HyxSurParam&) = 0;
  virtual double GetOneWeight(int i) const = 0;
  virtual void SetDefinition(const HyxKnotVector&, const int& isRational, const double* uvPairs, const double* weights,
                             HyxSurface* support, HyxParameterizationOption = HyxParameterizationNew) = 0;
};
