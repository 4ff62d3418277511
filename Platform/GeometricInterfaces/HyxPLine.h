#pragma once
#include "HyxIsoParameter.h"
#include "HyxPCurve.h"

// A straight line in the (u, v) plane of a surface. In space it need not be straight: on a cylinder it may be a helix.
//
// The parameter is the distance in (u, v) from the start, and a new line has limits from its start to its end. The
// maximal limits reach as far as the surface goes, and always hold those two points.
class HyxPLine : public HyxPCurve {
  HyxDeclareInterface(HyxPLine, HyxPCurve)

  // The start and the end are the two positions that the line was created with, whatever its limits are now.
  virtual void GetStart(HyxSurParam&) const = 0;
  virtual void GetEnd(HyxSurParam&) const = 0;
  // Answers HyxIsoU when u is fixed along the line, HyxIsoV when v is, and HyxIsoNone for an oblique line.
  virtual HyxIsoParameter GetIsoParameter() const = 0;
};
