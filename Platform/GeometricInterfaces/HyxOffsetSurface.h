#pragma once
#include "HyxSurface.h"

struct HyxMathAxis;
inline constexpr GUID IID_HyxSurfaceOnSurface = HyxNameToGuid("HyxSurfaceOnSurface");
inline constexpr GUID IID_HyxProfileSurface = HyxNameToGuid("HyxProfileSurface");

// Made from another surface. It has no type code of its own.
class HyxSurfaceOnSurface : public HyxSurface {
  HyxDeclareInterface(HyxSurfaceOnSurface, HyxSurface)

  virtual HyxSurface* GetSurface() const = 0;   // the base surface
};

// One order less smooth than its base.
class HyxOffsetSurface : public HyxSurfaceOnSurface {
  HyxDeclareInterface(HyxOffsetSurface, HyxSurfaceOnSurface)

  virtual double GetOffset() const = 0;
};

class HyxProcOffsetSurface : public HyxSurfaceOnSurface {
  HyxDeclareInterface(HyxProcOffsetSurface, HyxSurfaceOnSurface)

  virtual double GetOffset() const = 0;
};

// These two are as smooth as their base.
class HyxLinearTransfoSurface : public HyxSurfaceOnSurface {
  HyxDeclareInterface(HyxLinearTransfoSurface, HyxSurfaceOnSurface)
};
class HyxNonLinearTransfoSurface : public HyxSurfaceOnSurface {
  HyxDeclareInterface(HyxNonLinearTransfoSurface, HyxSurfaceOnSurface)
};

// Made from a profile, which runs in u; smooth in v. It has no type code of its own.
class HyxProfileSurface : public HyxSurface {
  HyxDeclareInterface(HyxProfileSurface, HyxSurface)

  virtual HyxCurve* GetProfile() const = 0;
  virtual void GetProfileLimits(HyxCrvLimits&) const = 0;
  virtual void GetProfileMapping(HyxMathTransformation1D&) const = 0;   // from u to the profile's parameter
};

class HyxTabulatedCylinder : public HyxProfileSurface {
  HyxDeclareInterface(HyxTabulatedCylinder, HyxProfileSurface)

  virtual void GetDirection(HyxMathDirection&) const = 0;
  virtual double GetStart() const = 0;
  virtual double GetEnd() const = 0;
};

class HyxRevolutionSurface : public HyxProfileSurface {
  HyxDeclareInterface(HyxRevolutionSurface, HyxProfileSurface)

  virtual void GetAxis(HyxMathAxis&) const = 0;
  virtual double GetStartAngle() const = 0;   // radians
  virtual double GetEndAngle() const = 0;
};

class HyxRuledSurface : public HyxSurface {
  HyxDeclareInterface(HyxRuledSurface, HyxSurface)

  // Two new curves in that factory, each with the v at which it lies.
  virtual void ExtractProfiles(HyxGeoFactory*, HyxCurve*& first, double& firstParam, HyxCurve*& second, double& secondParam) const = 0;
};
