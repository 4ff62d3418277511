#pragma once
#include "HyxNurbsCurve.h"

class HyxMathGridOfPoints;
inline constexpr GUID IID_HyxISGMGeometricObjItfBldr = HyxNameToGuid("HyxISGMGeometricObjItfBldr");

// The interface through which other libraries make a factory and NURBS geometry for the C1 modeler, without linking to
// the library that does it. The late type "HyxQelObjectBuilder" offers it:
//
//   HyxBaseUnknown::QueryInterface("HyxISGMGeometricObjItfBldr", "HyxQelObjectBuilder")
//
// Geometry is created only while the C1 modeler is on, and in a factory that is marked for it, as CreateC1Container
// does. Otherwise the answer is null.
class HyxISGMGeometricObjItfBldr : public HyxBaseUnknown {
  HyxDeclareInterface(HyxISGMGeometricObjItfBldr, HyxBaseUnknown)

  virtual HyxGeoFactory* CreateC1Container() = 0;
  // The curve and the surface are created in the given factory, from the arguments that HyxGeoFactory::CreateNurbsCurve
  // and HyxGeoFactory::CreateNurbsSurface take.
  virtual HyxNurbsCurve* CreateC1NurbsCurve(HyxGeoFactory*, const HyxKnotVector&, const int& isRational,
                                            const HyxMathSetOfPoints&, const double* weights,
                                            HyxParameterizationOption) = 0;
  virtual HyxNurbsSurface* CreateC1NurbsSurface(HyxGeoFactory*, const HyxKnotVector& u, const HyxKnotVector& v,
                                                const int& isRational, const HyxMathGridOfPoints&,
                                                const double* weights, HyxParameterizationOption) = 0;
};
