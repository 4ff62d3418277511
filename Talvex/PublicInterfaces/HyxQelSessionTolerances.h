#pragma once

class HyxRootSharedDataQel;

// Whether the objects of two factories may be combined.
enum HyxQelTolerancesCompatibility {
  HyxQelTolerancesNotComparable = 0,
  HyxQelTolerancesSmallerModel = 1,   // the tolerances agree, and the first model is the smaller
  HyxQelTolerancesLargerModel = 2,
  HyxQelTolerancesIncompatible = 4,
  HyxQelTolerancesCompatible = 6
};

// Compares the scales and sizes of factories.
class HyxQelSessionTolerances {
public:
  // The session's scale comes from the environment. It is settled with the first factory at the latest, and can't be
  // reset.
  static void QelSessionTolerancesInit();
  static unsigned char RiskySessionTolerances(unsigned /*factoryCount*/) { return 0; }   // whether it was reset

  // 0 equal but for rounding, -1 the first is the smaller, 1 the larger
  static int CompareScale(double scale1, double scale2);

  // Units and resolutions must be equal but for rounding, sizes within the first one's resolution. With raise 1, what
  // is not HyxQelTolerancesCompatible is a HyxGeoObInError (messages 1006 to 1008 of the catalog). Null is fatal.
  static HyxQelTolerancesCompatibility CompareTolerances(const HyxRootSharedDataQel*, const HyxRootSharedDataQel*,
                                                         unsigned char raise);
};
