#pragma once
#include "HyxSurface.h"

class HyxMathSetOfPointsNDWithVectors;

// Fillets of every kind.
class HyxFilletSurface : public HyxSurface {
  HyxDeclareInterface(HyxFilletSurface, HyxSurface)

  virtual unsigned char IsRadiusConstant() const = 0;
  virtual double GetRadius(const HyxSurParam&) const = 0;
  virtual HyxSurface* GetReferenceSurface() const = 0;   // the support whose parameters it shares, or null
};

// This surface and the next four have one knot vector, in u, and are smooth in v.
class HyxGenericRuledSurface : public HyxSurface {
  HyxDeclareInterface(HyxGenericRuledSurface, HyxSurface)

  // Dimensions and the two integers (0, 3) are as at creation; joined on at the first or last knot, whichever the new parameters meet.
  virtual void Extend(const HyxMathSetOfPointsND* params, const HyxMathSetOfPointsND* values, const HyxMathSetOfPointsND* first,
                      const HyxMathSetOfPointsND* second, int, int) = 0;
};

class HyxGenericFillet : public HyxSurface {
  HyxDeclareInterface(HyxGenericFillet, HyxSurface)

  // Fills sets of dimension 1, 10, 10 and 10.
  virtual void GetData(HyxMathSetOfPointsND& params, HyxMathSetOfPointsND& values, HyxMathSetOfPointsND& first,
                       HyxMathSetOfPointsND& second) const = 0;
};

class HyxCircularSweep : public HyxSurface {
  HyxDeclareInterface(HyxCircularSweep, HyxSurface)

  virtual HyxMathSetOfPointsNDWithVectors* CreateSetOfPoints() const = 0;   // the caller's; its parameters are the knots in u
};

class HyxChamferSurface : public HyxSurface {
  HyxDeclareInterface(HyxChamferSurface, HyxSurface)
};
class HyxSweepSegmentSurface : public HyxSurface {
  HyxDeclareInterface(HyxSweepSegmentSurface, HyxSurface)
};

class HyxSweepSurface : public HyxSurface {
  HyxDeclareInterface(HyxSweepSurface, HyxSurface)

  virtual HyxNurbsSurface* GetNurbsSurface() const = 0;
};

class HyxDraftSurface : public HyxSurface {
  HyxDeclareInterface(HyxDraftSurface, HyxSurface)

  virtual const HyxSurface* GetDefinition() const = 0;   // the surface that defines it; null = broken
};

class HyxDirectionalSurface : public HyxSurface {
  HyxDeclareInterface(HyxDirectionalSurface, HyxSurface)
};
