#pragma once
#include "HyxMathConstants.h"
#include <initializer_list>

class HyxMathFunctionX;
class HyxMathFunctionXY;
class HyxMathInterval;
class HyxMathSetOfPointsND;
class HyxSoftwareConfiguration;
class HyxTolerance;

class HyxMathAttrTolObject {
public:
  explicit HyxMathAttrTolObject(const HyxTolerance& tolerance) : _tolerance(tolerance) {}   // which must outlive it
  const HyxTolerance& GetTolerance() const { return _tolerance; }

private:
  const HyxTolerance& _tolerance;
};

class HyxMathAttrScaleOption {   // accepted, without effect: the scale comes from the tolerance
public:
  HyxMathAttrScaleOption(std::initializer_list<int>, std::initializer_list<int>) {}
};

// Settings of a search.
class HyxMathAttrList {
public:
  HyxMathAttrList();   // the default tolerance
  void Add(const HyxMathAttrTolObject& attribute) { _tolerance = &attribute.GetTolerance(); }
  void Add(const HyxMathAttrScaleOption&) {}
  void Add(const char* /*name*/, int /*value*/) {}   // ("AbsoluteExtremum", 1): what the searches do anyway
  const HyxTolerance& GetTolerance() const { return *_tolerance; }

private:
  const HyxTolerance* _tolerance;
};

// All roots in the interval, ascending, appended to a set of dimension 1; having none is a success. 1 and no roots when
// the function is 0 over a stretch. Double roots are good to 1e-6 of the interval, triple ones to 1e-5; roots within
// 2^-16 of it count as one.
HyxMathDiagnostic SolveFunctionX(const HyxMathFunctionX*, const HyxMathInterval&, const HyxMathAttrList&,
                                 HyxSoftwareConfiguration*, HyxMathSetOfPointsND& roots);

// Append the place of the absolute extremum, ends included, to a set of dimension 1; the low end for a constant
// function.
HyxMathDiagnostic MinimizeFunctionX(const HyxMathFunctionX*, const HyxMathInterval&, const HyxMathAttrList&,
                                    HyxSoftwareConfiguration*, HyxMathSetOfPointsND& where);
HyxMathDiagnostic MaximizeFunctionX(const HyxMathFunctionX*, const HyxMathInterval&, const HyxMathAttrList&,
                                    HyxSoftwareConfiguration*, HyxMathSetOfPointsND& where);

// Range of a continuous function over the rectangle u x v, never smaller than the true one.
void ComputeOptimalImageFunctionXY(const HyxMathFunctionXY*, const HyxMathInterval& u, const HyxMathInterval& v,
                                   const HyxTolerance&, const HyxMathAttrScaleOption&, double& low, double& high);
