#pragma once
#include "HyxSurface.h"

class HyxCrvLimits;

inline constexpr GUID IID_HyxProfileSurface = HyxNameToGuid("HyxProfileSurface");

// The base of the surfaces that a curve, the profile, sweeps when it is moved rigidly: HyxTabulatedCylinder and
// HyxRevolutionSurface. u is the parameter of the profile, and the patches in u are its arcs. v tells how far the
// profile has been moved, and has one patch.
//
// The surface follows its profile. When that is defined anew and its limits change with it, as those of a circle do
// with its radius, the surface's limits in u change in proportion. Trimming the profile changes nothing.
//
// This interface has no type code for IsATypeOf: ask for the type of one of the two kinds.
class HyxProfileSurface : public HyxSurface {
  HyxDeclareInterface(HyxProfileSurface, HyxSurface)

  // Answers the profile itself, not a copy, and adds no reference to it.
  virtual HyxCurve* GetProfile() const = 0;

  // Gives the surface's limits in u as limits on the profile. They need not be the profile's own. A copy may stand on a
  // closed profile that starts elsewhere: then they may lie whole turns away from u, where the profile takes them, or
  // across its seam, where it doesn't.
  virtual void GetProfileLimits(HyxCrvLimits&) const = 0;

  // Gives the map from u to the parameter of the profile. In this library it is always the identity.
  virtual void GetProfileMapping(HyxMathTransformation1D&) const = 0;
};
