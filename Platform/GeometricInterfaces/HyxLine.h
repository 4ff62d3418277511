#pragma once
#include "HyxCurve.h"

struct HyxMathLine;

// A straight line, or a piece of one. Its point at the parameter t is origin + t * direction, so t is the signed
// distance from the origin. A line that is created from two points has its origin at the first, and limits from 0 to
// their distance. The maximal limits reach across the whole model.
class HyxLine : public HyxCurve {
  HyxDeclareInterface(HyxLine, HyxCurve)

  virtual HyxMathPoint GetOrigin() const = 0;
  virtual void GetOrigin(HyxMathPoint&) const = 0;
  virtual HyxMathDirection GetDirection() const = 0;
  virtual void GetDirection(HyxMathDirection&) const = 0;

  // The setters keep the parameters of the limits, so the ends move with the line. They raise
  // HyxTalvexInputError::InvalidInputObjectNotInInfiniteBox for an origin that lies outside the model and farther from
  // (0, 0, 0) than sqrt(3) * GetInfinite(), and InvalidInputObjectTypeNotSupported for a direction whose length isn't
  // 1.
  virtual void SetOrigin(const HyxMathPoint&) = 0;
  virtual void SetDirection(const HyxMathDirection&) = 0;
  virtual void Set(const HyxMathPoint& origin, const HyxMathDirection&) = 0;
  virtual void Set(const HyxMathLine&) = 0;
};
