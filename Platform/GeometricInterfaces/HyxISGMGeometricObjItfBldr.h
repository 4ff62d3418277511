#pragma once
#include "HyxNurbsCurve.h"

class HyxMathGridOfPoints;
inline constexpr GUID IID_HyxISGMGeometricObjItfBldr = HyxNameToGuid("HyxISGMGeometricObjItfBldr");

// Builder for the C1 modeler, with the late type "HyxQelObjectBuilder". Its creations are those of HyxGeoFactory, in
// the factory given.
class HyxISGMGeometricObjItfBldr : public HyxBaseUnknown {
  HyxDeclareInterface(HyxISGMGeometricObjItfBldr, HyxBaseUnknown)

  virtual HyxGeoFactory* CreateC1Container() = 0;
  virtual HyxNurbsCurve* CreateC1NurbsCurve(HyxGeoFactory*, const HyxKnotVector&, const int& isRational,
                                            const HyxMathSetOfPoints&, const double* weights,
                                            HyxParameterizationOption) = 0;
  virtual HyxNurbsSurface* CreateC1NurbsSurface(HyxGeoFactory*, const HyxKnotVector& u, const HyxKnotVector& v,
                                                const int& isRational, const HyxMathGridOfPoints&,
                                                const double* weights, HyxParameterizationOption) = 0;
};
