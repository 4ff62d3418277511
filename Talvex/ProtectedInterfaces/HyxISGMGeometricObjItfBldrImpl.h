#pragma once
#include "HyxFillDictionary.h"
#include "HyxISGMGeometricObjItfBldr.h"
#include "HyxQelClassPool.h"

// Makes factories and NURBS geometry for the C1 modeler. It is found by name:
//
//   HyxBaseUnknown::QueryInterface("HyxISGMGeometricObjItfBldr", "HyxQelObjectBuilder")
class HyxISGMGeometricObjItfBldrImpl : public HyxISGMGeometricObjItfBldr {
  HyxDeclareExtension(HyxISGMGeometricObjItfBldrImpl, HyxISGMGeometricObjItfBldr, "HyxQelObjectBuilder")
  HyxDeclareClassPool(HyxISGMGeometricObjItfBldrImpl, 5, hyxqelPoolTEMP)

  HyxGeoFactory* CreateC1Container() override;
  HyxNurbsCurve* CreateC1NurbsCurve(HyxGeoFactory*, const HyxKnotVector&, const int& isRational,
                                    const HyxMathSetOfPoints&, const double* weights,
                                    HyxParameterizationOption) override;
  HyxNurbsSurface* CreateC1NurbsSurface(HyxGeoFactory*, const HyxKnotVector& u, const HyxKnotVector& v,
                                        const int& isRational, const HyxMathGridOfPoints&, const double* weights,
                                        HyxParameterizationOption) override;

  static HyxFillDictionary Register();   // called by the library's start-up
};

// Makes a builder, with one reference that the caller releases. The argument is ignored.
extern "C" HyxBaseUnknown* CreateBOAHyxISGMGeometricObjItfBldrHyxISGMGeometricObjItfBldrImpl(HyxBaseUnknown*);
