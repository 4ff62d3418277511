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
  // It refers to the tolerance, which must outlive it.
  HyxMathVectorialFunctionX(HyxSoftwareConfiguration*, int dimension, const HyxTolerance&);

  // Answers 1 for any sum of HyxMathMaskValue, HyxMathMaskFirst and HyxMathMaskSecond.
  virtual unsigned char IsOption(int mask) const;
  // Appends increasing parameters, both ends included, and the value and first derivative at each: close enough for the
  // cubics between them to follow the function within the resolution, 8 to 1024 arcs.
  virtual void Sample(const HyxMathInterval&, HyxMathSetOfPointsNDWithVectors* values, HyxMathSetOfPointsND* parameters,
                      HyxMathAttrList*);
  // How the last Sample ended. HyxMathInconsistentInput says that its interval had no length and nothing was appended.
  virtual HyxMathDiagnostic GetDiagnostic() const { return _diagnostic; }

  virtual void Eval(double t, double* f, double* df, double* d2f);
  virtual void Eval(double t, double* f, double* df);
  virtual void Eval(double t, double* f) = 0;
  // Here EvalFirstDeriv and EvalSecondDeriv are central differences of the value alone, so a derived class can check
  // its own derivatives against them.
  virtual void EvalFirstDeriv(double t, double* df);
  virtual void EvalSecondDeriv(double t, double* d2f);
  virtual void EvalDeriv(double t, double* df, double* d2f);

  // These two have no effect.
  void SetOKScaleReviewed() {}
  void SetNoInstability() {}

private:
  int _dimension;
  const HyxTolerance& _tolerance;
  HyxMathDiagnostic _diagnostic = HyxMathSuccess;
};
