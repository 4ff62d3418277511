#pragma once
#include "HyxSurface.h"

inline constexpr GUID IID_HyxSurfaceOnSurface = HyxNameToGuid("HyxSurfaceOnSurface");

// The base of the surfaces that are computed from another one, their base surface: offsets and transformed surfaces.
// They have the parameters, the patches and the maximal limits of the base surface, and follow when it is defined anew.
// Their limits are their own.
//
// This interface has no type code for IsATypeOf: ask for the type of one of the kinds.
class HyxSurfaceOnSurface : public HyxSurface {
  HyxDeclareInterface(HyxSurfaceOnSurface, HyxSurface)

  // Answers the base surface itself, not a copy, and adds no reference to it.
  virtual HyxSurface* GetSurface() const = 0;
};
