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
