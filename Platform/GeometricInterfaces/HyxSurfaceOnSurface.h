#pragma once
#include "HyxSurface.h"

inline constexpr GUID IID_HyxSurfaceOnSurface = HyxNameToGuid("HyxSurfaceOnSurface");

// Made from another surface. It has no type code of its own.
class HyxSurfaceOnSurface : public HyxSurface {
  HyxDeclareInterface(HyxSurfaceOnSurface, HyxSurface)

  virtual HyxSurface* GetSurface() const = 0;   // the base surface
};
