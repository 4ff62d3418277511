#pragma once
#include "HyxForeignGeometryData.h"

class HyxCrvLimits;
class HyxCrvParamReference;
class HyxKnotVector;

// What the data of a curve says of its parameter, whether the curve lies in space or on a surface.
class HyxForeignAnyCurveData : public HyxForeignGeometryData {
public:
  // Gives the limits between which the curve is defined, as in `limits = {0, 10, GetParamReference()}`.
  virtual void GetMaxLimits(HyxCrvLimits& limits) const = 0;
  // A new curve starts with the limits of GetLimits, by default the maximal ones. Later it tells SetLimits of new ones.
  virtual void GetLimits(HyxCrvLimits& limits) const { GetMaxLimits(limits); }
  virtual void SetLimits(const HyxCrvLimits&) {}
  // The knots between which the arcs lie. A curve without knots, which is the default, has one arc.
  virtual const HyxKnotVector* GetKnotVector() const { return nullptr; }
  // Whether a curve without knots begins again behind its maximal limits. Its functions must then go on there.
  virtual unsigned char IsPeriodic() const { return 0; }

  // What positions and limits on the curve use to convert their parameters.
  const HyxCrvParamReference* GetParamReference() const;
};
