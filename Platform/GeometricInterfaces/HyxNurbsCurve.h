#pragma once
#include "HyxCurve.h"

// The geometry is the same for both.
enum HyxParameterizationOption {
  HyxParameterizationNew = 0,   // with creations
  HyxParameterizationKept = 1   // with replaced definitions
};

// Control points are numbered from 1.
class HyxNurbsCurve : public HyxCurve {
  HyxDeclareInterface(HyxNurbsCurve, HyxCurve)

  virtual int IsRational() const = 0;
  virtual int GetNumberOfControlPoints() const = 0;
  virtual void GetOneControlPoint(int i, HyxMathPoint&) const = 0;
  virtual void SetOneControlPoint(int i, const HyxMathPoint&) = 0;
  virtual double GetOneWeight(int i) const = 0;   // 1.0 when not rational

  // Replaces the whole definition and copies what it is given, the knot vector's index offset included; weights null when not rational.
  virtual void SetDefinition(const HyxKnotVector&, const int& isRational, const HyxMathSetOfPoints&, const double* weights,
                             HyxParameterizationOption = HyxParameterizationNew) = 0;
};

class HyxBezierCurve : public HyxCurve {
  HyxDeclareInterface(HyxBezierCurve, HyxCurve)

  virtual int GetNumberOfControlPoints() const = 0;
  virtual int GetDegree(int arc) const = 0;
  virtual void GetOneControlPoint(int i, HyxMathPoint&) const = 0;
};

// Has a knot vector; a simple knot of a cubic is only C1.
class HyxSplineCurve : public HyxCurve {
  HyxDeclareInterface(HyxSplineCurve, HyxCurve)

  // At the start of the arc; last arc + 1: at the end of the curve.
  virtual void GetPointAndTangent(int arc, HyxMathPoint&, HyxMathVector&) const = 0;
};
