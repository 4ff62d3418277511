#pragma once
#include "HyxLaw.h"

// A law in the shape of an S: the cubic that leads from one value to another, with slope 0 at both ends. With s going
// from 0 to 1 over the range, its value is
//
//   valueLow + (valueHigh - valueLow) * (3 * s^2 - 2 * s^3)
class HyxSTypeLaw : public HyxLaw {
  HyxDeclareInterface(HyxSTypeLaw, HyxLaw)

  // Creates the same law, with its options, in the given factory, which owns the copy. A null factory raises
  // HyxTalvexInputError::InvalidPointer.
  virtual HyxSTypeLaw* Copy(HyxGeoFactory*) const = 0;
};
