#pragma once
#include "HyxSurface.h"

// The straight lines between two curves c1 and c2, which lie at v = v1 and v = v2:
// (1 - w) c1(u) + w c2(t), with w = (v - v1) / (v2 - v1).
//
// u is the parameter of the first curve. While u runs through the limits that the first curve had at the creation, t
// runs evenly through those that the second had. A patch ends wherever an arc of either curve does. In v there is one
// patch, whose maximal limits go on far beyond both curves. The surface follows a new definition of either curve, but
// not a change of their limits. When a trimmed curve is thinned in place, what is left of the lines stays as it was.
//
// Make one with the CreateRuledSurfaceBasic of HyxGeoFactoryProtected that takes two curves. CreateRuledSurface, which
// takes a curve and a direction, always answers null.
class HyxRuledSurface : public HyxSurface {
  HyxDeclareInterface(HyxRuledSurface, HyxSurface)

  // Creates the surface's two curves anew, as far as its limits in u go, and gives the v at which each lies. They
  // belong to the factory. A curve that the library can't copy exactly is fitted by a cubic NURBS curve. When one of
  // the two can't be made, it raises HyxTalvexInternalError::ObjectCreationFailed and leaves neither.
  virtual void ExtractProfiles(HyxGeoFactory*, HyxCurve*& first, double& firstV, HyxCurve*& second,
                               double& secondV) const = 0;
};
