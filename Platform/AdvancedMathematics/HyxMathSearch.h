#pragma once
#include "HyxMathConstants.h"
#include <initializer_list>

class HyxMathFunctionX;
class HyxMathFunctionXY;
class HyxMathInterval;
class HyxMathSetOfPointsND;
class HyxSoftwareConfiguration;
class HyxTolerance;

// Searches over a whole interval or rectangle. They work on the ranges of the function, so they miss nothing where
// those are true.
//
// A function of your own, and all that is made of it, is known by its values alone. What is narrower than a 700th of
// the interval may be missed there. For roots, give your function its first derivative, too: without it, a corner that
// just touches 0 may be missed. And if it makes steps, tell them in HasStep: otherwise a root close beside one may be
// missed.
//
// A null function, or a set of results whose dimension is not 1, raises HyxFatalError. The configuration is not used
// and may be null.

// Gives a search its tolerance, which is not copied and must outlive the search.
class HyxMathAttrTolObject {
public:
  explicit HyxMathAttrTolObject(const HyxTolerance& tolerance) : _tolerance(tolerance) {}
  const HyxTolerance& GetTolerance() const { return _tolerance; }

private:
  const HyxTolerance& _tolerance;
};

// It is accepted but has no effect, because the scale comes from the tolerance. Pass HyxMathAttrScaleOption({}, {}).
class HyxMathAttrScaleOption {
public:
  HyxMathAttrScaleOption(std::initializer_list<int>, std::initializer_list<int>) {}
};

// The settings of a search. Only the tolerance counts, which is HyxGetDefaultTolerance() until another is added.
class HyxMathAttrList {
public:
  HyxMathAttrList();
  void Add(const HyxMathAttrTolObject& attribute) { _tolerance = &attribute.GetTolerance(); }
  // These two have no effect. What ("AbsoluteExtremum", 1) asks for, the searches do anyway.
  void Add(const HyxMathAttrScaleOption&) {}
  void Add(const char* /*name*/, int /*value*/) {}
  const HyxTolerance& GetTolerance() const { return *_tolerance; }

private:
  const HyxTolerance* _tolerance;
};

// Appends all roots in the interval to `roots`, in ascending order, and answers HyxMathSuccess, also when there are
// none. When the stretches over which the function is 0 make up more than a hundredth of the interval, no value that it
// meets is a number, the interval isn't finite, or the search doesn't come to an end, it appends nothing and answers
// HyxMathNotFound.
//
// Let h be a millionth of the interval's width or, near an x where that is less, of the larger of 1 and |x|. A multiple
// root is good to h. Two roots less than 2 h apart may count as one. Where the function turns back before 0, but comes
// as near to it as between two such roots, there may be an answer too. Where it stays within AbsoluteEpsilon() of 0
// around a root, as along a curve that begins flush in a plane, the answer may lie anywhere in that stretch.
//
// A pole is no root, nor is a jump over 0 by more than Resolution(). But where a function goes on in such steps, as one
// does that is computed in single precision, the one over 0 is a root. For readings that are rounded more coarsely,
// give the search a tolerance whose Resolution() is larger than their steps.
//
// Where two pieces nearly meet, a function may cross 0 just before its step, with the step, and just behind it. That is
// one root if each crossing lies within a ten-thousandth of the interval of the next.
HyxMathDiagnostic SolveFunctionX(const HyxMathFunctionX* function, const HyxMathInterval& whole,
                                 const HyxMathAttrList& attributes, HyxSoftwareConfiguration*,
                                 HyxMathSetOfPointsND& roots);

// Both append one parameter to `where`: that of the smallest, or the largest, value in the whole interval, its ends
// included. For a constant function it is the low end. They answer HyxMathSuccess; or HyxMathNotFound, appending
// nothing, when no value that they meet is a number. Of an interval that isn't finite, they see only the ends.
HyxMathDiagnostic MinimizeFunctionX(const HyxMathFunctionX* function, const HyxMathInterval& whole,
                                    const HyxMathAttrList& attributes, HyxSoftwareConfiguration*,
                                    HyxMathSetOfPointsND& where);
HyxMathDiagnostic MaximizeFunctionX(const HyxMathFunctionX* function, const HyxMathInterval& whole,
                                    const HyxMathAttrList& attributes, HyxSoftwareConfiguration*,
                                    HyxMathSetOfPointsND& where);

// Gives bounds between which a continuous function stays over the rectangle u x v. They are as tight as the search can
// make them, and never tighter than the true ones.
void ComputeOptimalImageFunctionXY(const HyxMathFunctionXY* function, const HyxMathInterval& u,
                                   const HyxMathInterval& v, const HyxTolerance&, const HyxMathAttrScaleOption&,
                                   double& low, double& high);
