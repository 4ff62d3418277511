#pragma once
#include "HyxMathConstants.h"
#include <cmath>

class HyxTolerance;

// The size of the things that a model is made for. The usual scales of small, standard and large are 0.01, 1 and 100.
enum HyxQelScaleCategory { HyxQelScaleNone = 0, HyxQelScaleSmall = 2, HyxQelScaleStandard = 3, HyxQelScaleLarge = 4 };

// Raises HyxQelInternalError with the message id "HyxToleranceError".
[[noreturn]] void HyxToleranceError(const HyxTolerance&);

// The tolerances of a model. Each factory has one such object; its users get it by reference and never own it. All
// values follow from the scale, which is 1 in a standard model, 0.01 in a small one and 100 in a large one. Lengths are
// in millimetres at every scale. The one that a client needs most is Resolution(): 0.001 mm in a standard model.
//
// A setter that is given an invalid value raises nothing, but leaves the object in error. From then on, every value
// that depends on the scale raises HyxQelInternalError when it is asked for, until SetScaleInternal succeeds.
class HyxTolerance {
public:
  HyxTolerance() = default;   // scale 1

  // Numbers without dimension. They are the same in every model.

  // A difference that is mere rounding: below (|x| + Scale()) * RelativeEpsilon() for a number x. Weights and ratios
  // this close are equal.
  static constexpr double RelativeEpsilon() { return 1e-12; }
  // Angles, cosines and coefficients of matrices this close are equal. Other numbers a and b are equal when |a - b| <
  // (|a| + Scale()) * UnitEpsilon().
  static constexpr double UnitEpsilon() { return 1e-10; }
  // Ratios, weights and relative derivatives this close pass as equal in checks.
  static constexpr double DimensionlessEpsilon() { return 1e-6; }
  // Two tangents within this angle have one direction. It is half a degree, in radians.
  static constexpr double ResolutionC1() { return HyxPI / 360; }

  // Lengths and parameters. They grow with the scale.

  // Two parameters or knots this close are one, and a length this small is null.
  double AbsoluteEpsilon() const { return 1e-10 * Scale(); }
  // A position this close to the end of its arc is that end. Limits hold or equal each other within it.
  double ParametricEpsilon() const { return 1e-9 * Scale(); }
  // The shortest derivative that still has a direction, and the smallest weight that a result may have.
  double NullVectorLength() const { return 1e-6 * Scale(); }
  // Two points this close are one.
  double Resolution() const { return 1e-3 * Scale(); }
  // Two curvatures this close are one.
  double ResolutionC2() const { return 1e-4 * Scale(); }
  // Half the size of the space that the model lies in: 1e5 * Scale(), unless it was set.
  double ModelSize() const { return Checked(_modelSize); }
  // Half the size of what may be built in that space: 1e6 * Scale(), unless it was set.
  double ModelInfinite() const { return Checked(_modelInfinite); }

  // Squared lengths. They grow with the square of the scale.

  // Samples within this squared distance coincide, and a leg or a derivative of this squared length is degenerate.
  double CoincidenceSquare() const { return 1e-10 * Scale() * Scale(); }
  // The squared radius that stands for points on one line.
  double LargeReferenceValue() const { return 100 * Scale() * Scale(); }

  // Scales are compared exactly: objects of two scales don't mix.
  double Scale() const { return Checked(_scale); }
  HyxQelScaleCategory GetScaleCategory() const { return _category; }

  // A knot this close to x counts as x. For |x| above 1000 * Scale() it exceeds ParametricEpsilon(), so code that snaps
  // to the end of an arc and then inserts a knot takes the larger of the two.
  double KnotEpsilon(double x) const {
    const double relative = std::abs(x) * RelativeEpsilon();
    const double absolute = AbsoluteEpsilon();
    return relative > absolute ? relative : absolute;
  }

  // Sets all values anew, the two sizes too. HyxQelScaleNone, or a scale outside 1e-6 to 1e6, leaves the object in
  // error.
  void SetScaleInternal(HyxQelScaleCategory category, double scale);
  // A size that is not finite and above 0 leaves the object in error.
  void SetModelSize(double size);
  void SetModelInfinite(double size);

  // The category whose usual Resolution() is `c0`: 1e-5 is small, 1e-3 standard and 0.1 large. Any other value gives
  // HyxQelScaleNone.
  static HyxQelScaleCategory GetScaleCategoryFromResolution(double c0);
  // A scale is small from 1e-6 on, standard from 0.1 on, and large from 10 to 1e6. Any other gives HyxQelScaleNone.
  static HyxQelScaleCategory ConvertScaleToScaleCategory(double scale);
  // The usual scale of a category: 0.01, 1 or 100. HyxQelScaleNone gives 1.
  static double ConvertScaleCategoryToScale(HyxQelScaleCategory category);

private:
  double Checked(double value) const {
    if (_isInError) [[unlikely]]
      HyxToleranceError(*this);
    return value;
  }

  double _scale = 1, _modelSize = 1e5, _modelInfinite = 1e6;
  HyxQelScaleCategory _category = HyxQelScaleStandard;
  bool _isInError = false;
};

// The tolerances of scale 1, for work outside any model. Some operations recognise this object by its address, and take
// it to mean "keep the tolerance that you have".
const HyxTolerance& HyxGetDefaultTolerance();
// The tolerances of a category's usual scale; HyxQelScaleNone gives the default tolerance. The object is never null,
// lives as long as the process and is not the caller's to delete.
const HyxTolerance* GetIsolatedScaledHyxTolerance(HyxQelScaleCategory category);

// A session takes factories of one scale category only, unless the environment variable HyxQelBigScaleOn is 1. That
// variable and HyxQelScaleValue are read once, when they are first needed.
class HyxQelSessionScale {
public:
  // The scale of a factory that is made without a category: that in the variable HyxQelScaleValue, or else 1.
  static double GetInternalSessionScale();
};

enum HyxQelScalePermission { HyxQelScaleNoCategory = 0, HyxQelScaleNotInThisSession = 1, HyxQelScaleAllowed = 2 };
// Answers a HyxQelScalePermission, not a truth value: HyxQelScaleNotInThisSession is not 0 either.
int IsHyxQelScaleCategoryAllowed(HyxQelScaleCategory category);
// Answers 1 when the variable HyxQelBigScaleOn is 1.
int IsQelBigScaleOn_Activated();
// Answers 1 when the variable HyxQelScaleValue gives a scale from 1e-6 to 1e6.
int IsQelScaleValue_Activated();
// The scale that the variable HyxQelScaleValue gives; 0 when it gives none from 1e-6 to 1e6.
double ReadHyxQelScaleCategoryEnvValue();
