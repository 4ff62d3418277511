#pragma once
#include "HyxSurface.h"

struct HyxMathAxis;

// The base of sphere, cylinder, cone and torus. Each lies around the third direction of an axis system (O; X, Y, Z),
// which may be of either hand, and has one patch.
//
// u goes round Z. It is a multiple of the angle a, in radians from X towards Y; the formulas of the four kinds write
// R(a) for cos(a) X + sin(a) Y. The maximal limits in u are one full turn from the start angle that was last given.
//
// The normal points outwards, away from the axis or from the centre of a torus's tube. In an axis system of the left
// hand it points inwards.
//
// The angles and lengths that the kinds answer are those of the limits, so SetLimits changes them. Where the start
// angle would exceed 2 pi, both angles are answered one turn lower, as a creator takes them.
//
// The setters of all four kinds refuse these values, with these keys of HyxTalvexInputError:
// - a start angle about Z outside 0 to 2 pi, or an end angle that is not above the start or more than one turn beyond
//   it: InvalidInputValueBeetweenR;
// - an origin outside the model: InvalidInputObjectNotInInfiniteBox;
// - an axis system whose directions are not perpendicular unit vectors: InvalidInputObjectTypeNotSupported.
class HyxElementarySurface : public HyxSurface {
  HyxDeclareInterface(HyxElementarySurface, HyxSurface)

  virtual HyxMathAxis GetAxis() const = 0;
  virtual void GetAxis(HyxMathAxis&) const = 0;
  virtual void GetAxis(HyxMathPoint& origin, HyxMathVector& first, HyxMathVector& second,
                       HyxMathVector& third) const = 0;

  // Moves the surface without turning it. Its limits stay.
  virtual void SetOrigin(const HyxMathPoint&) = 0;
};
