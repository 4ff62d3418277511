#pragma once
#include "HyxSurface.h"

class HyxCrvLimits;

inline constexpr GUID IID_HyxProfileSurface = HyxNameToGuid("HyxProfileSurface");

// Made from a profile, which runs in u; smooth in v. It has no type code of its own.
class HyxProfileSurface : public HyxSurface {
  HyxDeclareInterface(HyxProfileSurface, HyxSurface)

  virtual HyxCurve* GetProfile() const = 0;
  virtual void GetProfileLimits(HyxCrvLimits&) const = 0;
  virtual void GetProfileMapping(HyxMathTransformation1D&) const = 0;   // from u to the profile's parameter
};
