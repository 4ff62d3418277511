#pragma once
#include "HyxElementarySurface.h"

// u = UScale * angle, v = VScale * length along the rule + VShift. A copy takes over the scales.
class HyxCone : public HyxElementarySurface {
  HyxDeclareInterface(HyxCone, HyxElementarySurface)

  virtual double GetSemiAngle() const = 0;
  virtual double GetStartRadius() const = 0;
  virtual double GetStartAngle() const = 0;
  virtual double GetEndAngle() const = 0;
  virtual double GetStartRuleLength() const = 0;
  virtual double GetEndRuleLength() const = 0;
  virtual double GetConeAngle() const = 0;   // twice the half angle
  virtual double GetUScale() const = 0;
  virtual double GetVScale() const = 0;
  virtual double GetVShift() const = 0;
  virtual double GetDilation() const = 0;   // factor on all lengths, 1 unless set
  virtual double GetRadiusAtV(double v) const = 0;
  virtual HyxMathPoint GetApex() const = 0;
  virtual void GetApex(HyxMathPoint&) const = 0;
  virtual void Set(const HyxMathAxis&, double semiAngle, double startRadius, double startAngle, double endAngle,
                   double startRuleLength, double endRuleLength) = 0;
  virtual void SetLength(double start, double end) = 0;
  virtual void SetSemiAngle(double) = 0;
  virtual void SetRadius(double) = 0;
  virtual void SetUScale(double) = 0;
  virtual void SetVScale(double) = 0;
  virtual void SetVShift(double) = 0;
  virtual void SetDilation(double) = 0;
};
