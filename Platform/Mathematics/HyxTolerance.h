#pragma once
#include "HyxMathConstants.h"
#include <cmath>

class HyxTolerance;

enum HyxQelScaleCategory { HyxQelScaleNone = 0, HyxQelScaleSmall = 2, HyxQelScaleStandard = 3, HyxQelScaleLarge = 4 };

[[noreturn]] void HyxToleranceError(const HyxTolerance&);   // HyxQelInternalError

// The tolerances of a model: one object for each factory, handed around by reference and never owned by its users. All
// follow from the scale: 1 in a standard model (lengths in millimetres), 0.01 in a small one, 100 in a large one.
//
// A tolerance given a scale without category, or a size that is not finite and above 0, keeps its values and is in
// error: until a valid scale sets all values anew, every accessor that depends on the scale raises HyxToleranceError.
class HyxTolerance {
public:
  HyxTolerance() = default;   // scale 1

  // Numbers without dimension: the same in every model.
  // only rounding: (|x| + Scale()) * it; equal weights and ratios
  static constexpr double RelativeEpsilon() { return 1e-12; }
  // |a - b| < (|a| + Scale()) * it; angles, cosines, matrix coefficients
  static constexpr double UnitEpsilon() { return 1e-10; }
  // ratios, weights and relative derivatives that pass as equal in checks
  static constexpr double DimensionlessEpsilon() { return 1e-6; }
  static constexpr double ResolutionC1() { return HyxPI / 360; }   // angle of two tangents

  // Lengths and parameters.
  // two parameters or knots are one; least gap of knots; a null length
  double AbsoluteEpsilon() const { return 1e-10 * Scale(); }
  // a position is the end of its arc; limits hold or equal others
  double ParametricEpsilon() const { return 1e-9 * Scale(); }
  // shortest derivative with a direction, smallest weight of a result
  double NullVectorLength() const { return 1e-6 * Scale(); }
  double Resolution() const { return 1e-3 * Scale(); }               // two points are one
  double ResolutionC2() const { return 1e-4 * Scale(); }             // curvature
  double ModelSize() const { return Checked(_modelSize); }           // half size of the model space
  double ModelInfinite() const { return Checked(_modelInfinite); }   // half size of what may be built in it

  // Squared lengths.
  // of samples that coincide, of a degenerate leg or derivative
  double CoincidenceSquare() const { return 1e-10 * Scale() * Scale(); }
  // squared radius that stands for aligned points
  double LargeReferenceValue() const { return 100 * Scale() * Scale(); }

  double Scale() const { return Checked(_scale); }   // compared exactly: objects of two scales don't mix
  HyxQelScaleCategory GetScaleCategory() const { return _category; }

  // How near a knot counts as x. Above |x| = 1000 * Scale() it exceeds ParametricEpsilon: who snaps to an arc's end and
  // then inserts a knot takes the larger of the two.
  double KnotEpsilon(double x) const {
    const double relative = std::abs(x) * RelativeEpsilon(), absolute = AbsoluteEpsilon();
    return relative > absolute ? relative : absolute;
  }

  void SetScaleInternal(HyxQelScaleCategory, double scale);   // sets all values
  void SetModelSize(double);
  void SetModelInfinite(double);

  // the one with this Resolution(); none if there is none
  static HyxQelScaleCategory GetScaleCategoryFromResolution(double c0);
  // from 1e-6 small, from 0.1 standard, from 10 to 1e6 large
  static HyxQelScaleCategory ConvertScaleToScaleCategory(double scale);
  static double ConvertScaleCategoryToScale(HyxQelScaleCategory);   // 0.01, 1, 100; 1 for none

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

const HyxTolerance& HyxGetDefaultTolerance();   // scale 1. Its address is compared: it may mean "keep your own"
// one kept for each category; the default tolerance for none
const HyxTolerance* GetIsolatedScaledHyxTolerance(HyxQelScaleCategory);

// The session takes factories of one scale only, unless the environment variable HyxQelBigScaleOn is 1.
class HyxQelSessionScale {
public:
  // scale of a factory made without category: 1, or that of the variable HyxQelScaleValue
  static double GetInternalSessionScale();
};
int IsHyxQelScaleCategoryAllowed(HyxQelScaleCategory);   // 2 allowed, 1 not in this session, 0 no category
int IsQelBigScaleOn_Activated();
int IsQelScaleValue_Activated();            // 1 = the environment gives a scale
double ReadHyxQelScaleCategoryEnvValue();   // that scale; 0 without one
