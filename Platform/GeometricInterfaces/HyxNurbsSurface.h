#pragma once
#include "HyxParameterizationOption.h"
#include "HyxSurface.h"

// As HyxNurbsCurve; the two knot vectors give the numbers of control points.
class HyxNurbsSurface : public HyxSurface {
  HyxDeclareInterface(HyxNurbsSurface, HyxSurface)

  virtual int IsRational() const = 0;
  virtual void GetOneControlPoint(int iU, int iV, HyxMathPoint&) const = 0;
  virtual double GetOneWeight(int iU, int iV) const = 0;
  virtual void SetDefinition(const HyxKnotVector& u, const HyxKnotVector& v, const int& isRational,
                             const HyxMathGridOfPoints&, const double* weights, HyxParameterizationOption) = 0;
  // A longer definition; the current limits stay.
  virtual void Extrapol(const HyxKnotVector& u, const HyxKnotVector& v, int isRational, const HyxMathGridOfPoints&,
                        const double* weights) = 0;
};
