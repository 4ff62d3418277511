#pragma once
#include "HyxDiscontinuities.h"
#include "HyxMathBox.h"
#include "HyxParamData.h"

class HyxCurve;
class HyxPCurve;
class HyxSurface;

// Finds where curves and surfaces stop being smooth, from their knots and definitions. The ranges are of global
// parameters, and their ends are no discontinuities. An operation answers false when the places can't be found; what it
// has written is of no use then.
struct HyxDiscontinuitySearch {
  // `found` must be empty in all of them.
  bool FindOnCurve(const HyxCurve&, const HyxParamRange<double>&, HyxDiscontinuities& found) const;
  // Of the (u, v) alone.
  bool FindInUV(const HyxPCurve&, const HyxParamRange<double>&, HyxDiscontinuities& found) const;
  // `alongV` gets the lines of fixed v, unless the family is HyxIsoV, and `alongU` those of fixed u, unless it is
  // HyxIsoU.
  bool FindOnSurface(const HyxSurface&, const HyxMathBox2D&, int family, HyxDiscontinuities& alongU,
                     HyxDiscontinuities& alongV) const;

  int maxOrder = 3;
  bool keepsDerivedOrders = false;   // an offset counts as smooth as its base

private:
  bool FindOnDefinition(const HyxCurve&, const HyxParamRange<double>&, HyxDiscontinuities& found) const;
  bool AddLinesCrossed(const HyxPCurve&, const HyxParamRange<double>&, HyxDiscontinuities& found) const;
  bool FindOnProfile(const HyxSurface&, const HyxMathBox2D&, HyxDiscontinuities& alongU) const;
  HyxDiscontinuitySearch OneOrderHigher() const;
};
