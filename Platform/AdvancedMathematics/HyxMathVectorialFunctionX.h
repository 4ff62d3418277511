#pragma once
#include "HyxMathConstants.h"
#include "HyxQelVirtual.h"

class HyxMathAttrList;
class HyxMathInterval;
class HyxMathSetOfPointsND;
class HyxMathSetOfPointsNDWithVectors;
class HyxSoftwareConfiguration;
class HyxTolerance;

// Curve of any dimension. Outputs are arrays of `dimension` doubles. A derived class must give the value; it brings the
// other Eval back with `using`.
class HyxMathVectorialFunctionX : public HyxQelVirtual {
public:
  HyxMathVectorialFunctionX(HyxSoftwareConfiguration*, int dimension, const HyxTolerance&);   // refers to the tolerance

  // 1 for any sum of 1 (value), 2 (first derivative) and 4 (second derivative)
  virtual unsigned char IsOption(int mask) const;
  // Appends increasing parameters, both ends included, and the value and first derivative at each: close enough for the
  // cubics between them to follow the function within the resolution, 8 to 1024 arcs.
  virtual void Sample(const HyxMathInterval&, HyxMathSetOfPointsNDWithVectors* values, HyxMathSetOfPointsND* parameters,
                      HyxMathAttrList*);
  // of the last Sample; 4: no length, nothing appended
  virtual HyxMathDiagnostic GetDiagnostic() const { return _diagnostic; }

  virtual void Eval(double t, double* f, double* df, double* d2f);
  virtual void Eval(double t, double* f, double* df);
  virtual void Eval(double t, double* f) = 0;
  virtual void EvalFirstDeriv(double t, double* df);     // central differences of the value alone, as the next one:
  virtual void EvalSecondDeriv(double t, double* d2f);   // derived classes check their own derivatives against them
  virtual void EvalDeriv(double t, double* df, double* d2f);

  void SetOKScaleReviewed() {}   // no effect, as the next one
  void SetNoInstability() {}

private:
  int _dimension;
  const HyxTolerance& _tolerance;
  HyxMathDiagnostic _diagnostic = 0;
};
