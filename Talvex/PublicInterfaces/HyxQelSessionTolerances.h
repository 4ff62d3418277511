#pragma once
#include "HyxTolerance.h"

// Whether the objects of two factories may be combined.
enum HyxQelTolerancesCompatibility {
  HyxQelTolerancesNotComparable = 0,   // one of the factories is missing or closed
  HyxQelTolerancesSmallerModel = 1,    // unit and resolution agree, but the first model is the smaller one
  HyxQelTolerancesLargerModel = 2,     // unit and resolution agree, but the first model is the larger one
  HyxQelTolerancesIncompatible = 4,    // the units or the resolutions differ
  HyxQelTolerancesCompatible = 6       // unit, resolution and sizes agree
};

// How large a factory's model may be, and how exact it is.
struct HyxQelModelSizes {
  // Takes the model size and the infinite value that go with the scale too. A scale without a category raises
  // HyxTalvexInputError::InvalidInputValueBeetweenR.
  void TakeScale(double scale);
  // Whether both sizes lie between the resolution and the greatest infinite value. What reaches through a model of that
  // size still has finite ends (HyxMathInfinite).
  bool AreUsable() const;
  static constexpr double GreatestInfinite = 1e14;

  HyxTolerance _Tolerance;
  double _ModelSize = 0, _Infinite = 0;
  double _Unit = 0.001;   // in metres
};

// Compares the scales and sizes of factories.
//
// All tolerances of a factory follow from its scale (HyxTolerance.h). The session has a scale too: 1, or the value of
// the environment variable HyxQelScaleValue. It allows only factories of the category that its scale lies in, unless
// the variable HyxQelBigScaleOn is 1. With lengths in millimetres, the categories are:
//
//   category              scale   resolution   model size at first   sizes that HyxQelContainer::AdaptScale accepts
//   HyxQelScaleSmall      0.01    1e-5         1e3                   1e4
//   HyxQelScaleStandard   1       1e-3         1e5                   1e5 and 1e6
//   HyxQelScaleLarge      100     0.1          1e7                   1e8
//
// AdaptScale raises HyxFatalError for any other size, and for one of a category that the session doesn't allow.
class HyxQelSessionTolerances {
public:
  // Reads the session's scale from the environment, once for the process. Creating the first factory does so too.
  static void QelSessionTolerancesInit();

  // Always answers 0: the session's scale can't be changed, so no factory can be left with a former one.
  static unsigned char RiskySessionTolerances(unsigned /*factoryCount*/) { return 0; }

  // Answers 0 when the scales differ by less than HyxTolerance::RelativeEpsilon(). Otherwise it answers -1 when the
  // first is the smaller one, and 1 when it is the larger one.
  static int CompareScale(double scale1, double scale2);

  // Two factories are compatible when their units and their resolutions are equal but for rounding, and their model
  // sizes and their infinite values differ by no more than the resolution. With `raise` 1, factories that are not
  // compatible raise a HyxGeoObInError whose message names the values that differ. Null raises HyxFatalError.
  static HyxQelTolerancesCompatibility CompareTolerances(const HyxQelModelSizes* a, const HyxQelModelSizes* b,
                                                         unsigned char raise);
};
