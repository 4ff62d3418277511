#pragma once
#include "HyxCurve.h"

struct HyxMathLine;

class HyxLine : public HyxCurve {
  HyxDeclareInterface(HyxLine, HyxCurve)

  virtual HyxMathPoint GetOrigin() const = 0;
  virtual void GetOrigin(HyxMathPoint&) const = 0;
  virtual HyxMathDirection GetDirection() const = 0;
  virtual void GetDirection(HyxMathDirection&) const = 0;
  virtual void SetOrigin(const HyxMathPoint&) = 0;
  virtual void SetDirection(const HyxMathDirection&) = 0;
  virtual void Set(const HyxMathPoint&, const HyxMathDirection&) = 0;
  virtual void Set(const HyxMathLine&) = 0;
};
