#pragma once
#include "HyxElementarySurface.h"

// The cone O + (r + l sin(s)) R(a) + l cos(s) Z, with the start radius r and the semi-angle s. The rule length l is
// measured along the slope of the cone, from the circle around O. HyxElementarySurface explains O, R(a) and Z, and
// which axis systems and angles about Z are refused.
//
// Its parameters are u = UScale a and v = VScale l + VShift. A new cone has VScale 1 and VShift 0. Its UScale is r, or
// 1 where r is below the resolution. Only their own setters change these three.
//
// The maximal limits in v end at the apex on one side, and reach across the whole model on the other.
class HyxCone : public HyxElementarySurface {
  HyxDeclareInterface(HyxCone, HyxElementarySurface)

  // The semi-angle lies between the axis and the slope. It is negative for a cone that narrows along Z.
  virtual double GetSemiAngle() const = 0;

  // The start radius is that at the rule length 0, wherever the limits lie.
  virtual double GetStartRadius() const = 0;

  virtual double GetStartAngle() const = 0;
  virtual double GetEndAngle() const = 0;
  virtual double GetStartRuleLength() const = 0;
  virtual double GetEndRuleLength() const = 0;

  // The cone angle is twice the semi-angle.
  virtual double GetConeAngle() const = 0;

  virtual double GetUScale() const = 0;
  virtual double GetVScale() const = 0;
  virtual double GetVShift() const = 0;

  // The dilation is a factor that the cone only keeps for its users: it changes no point and no parameter. It is 1 at
  // first.
  virtual double GetDilation() const = 0;

  virtual double GetRadiusAtV(double v) const = 0;
  virtual HyxMathPoint GetApex() const = 0;
  virtual void GetApex(HyxMathPoint&) const = 0;

  // Defines the cone anew, but for its scales, its shift and its dilation. The values are checked as by SetSemiAngle,
  // SetRadius and SetLength.
  virtual void Set(const HyxMathAxis&, double semiAngle, double startRadius, double startAngle, double endAngle,
                   double startRuleLength, double endRuleLength) = 0;

  // Sets the limits in v by their rule lengths. A length beyond the apex or beyond the model raises
  // HyxTalvexInputError::InvalidInputValueBeetweenR, a start that is not below the end HyxTalvexInputError::BadOrder,
  // and two lengths that are less than the resolution apart HyxTalvexInputError::InvalidInputValueLargerThanR.
  virtual void SetLength(double start, double end) = 0;

  // The semi-angle may have either sign, and its size lies strictly between 0 and pi/2. Any other value raises
  // HyxTalvexInputError::InvalidInputValueBeetweenR, and so does one that would bring the apex between the limits.
  virtual void SetSemiAngle(double semiAngle) = 0;

  // Sets the start radius, which may be 0. A negative one raises HyxTalvexInputError::InvalidInputValueLargerThanR, and
  // one that would bring the apex between the limits HyxTalvexInputError::InvalidInputValueBeetweenR.
  virtual void SetRadius(double startRadius) = 0;

  // SetUScale, SetVScale and SetVShift change the parameters only: the shape stays, and the limits keep their angles
  // and rule lengths. A scale below HyxTolerance::AbsoluteEpsilon raises
  // HyxTalvexInputError::InvalidInputValueLargerThanR.
  virtual void SetUScale(double scale) = 0;
  virtual void SetVScale(double scale) = 0;
  virtual void SetVShift(double shift) = 0;

  // A dilation that is not above 0 raises HyxTalvexInputError::InvalidInputValueLargerThanR.
  virtual void SetDilation(double dilation) = 0;
};
