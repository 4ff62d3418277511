#include "HyxISGMGeometricObjItfBldrImpl.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxQelCleanerSwitches.h"
#include "HyxQelContainerFunctions.h"
#include "HyxQelDebug.h"

namespace {

constexpr double unit = 0.001;   // millimetres

// Answers null for a factory that is not for the C1 modeler, or whose geometry this library can't create.
HyxGeoFactoryProtected* CreatorOf(HyxGeoFactory* factory) {
  return HyxQelC1ModelerIsActive(factory) ? HyxQelDebug::GetProtectedInterface(factory) : nullptr;
}

}

HyxGeoFactory* HyxISGMGeometricObjItfBldrImpl::CreateC1Container() {
  HyxGeoFactory* const factory = HyxCreateQelContainer(unit);
  if (factory) HyxQelDebug::DefineIsDoing(factory, HyxQelFactoryC1);
  return factory;
}

HyxNurbsCurve* HyxISGMGeometricObjItfBldrImpl::CreateC1NurbsCurve(HyxGeoFactory* factory, const HyxKnotVector& knots,
                                                                  const int& isRational,
                                                                  const HyxMathSetOfPoints& points,
                                                                  const double* weights,
                                                                  HyxParameterizationOption option) {
  HyxGeoFactoryProtected* const creator = CreatorOf(factory);
  return creator ? creator->CreateNurbsCurve(knots, isRational, points, weights, option) : nullptr;
}

HyxNurbsSurface* HyxISGMGeometricObjItfBldrImpl::CreateC1NurbsSurface(HyxGeoFactory* factory, const HyxKnotVector& u,
                                                                      const HyxKnotVector& v, const int& isRational,
                                                                      const HyxMathGridOfPoints& points,
                                                                      const double* weights,
                                                                      HyxParameterizationOption option) {
  HyxGeoFactoryProtected* const creator = CreatorOf(factory);
  return creator ? creator->CreateNurbsSurface(u, v, isRational, points, weights, option) : nullptr;
}

HyxFillDictionary HyxISGMGeometricObjItfBldrImpl::Register() {
  return {MetaObject(), HyxISGMGeometricObjItfBldr::MetaObject(),
          CreateBOAHyxISGMGeometricObjItfBldrHyxISGMGeometricObjItfBldrImpl};
}

HyxBaseUnknown* CreateBOAHyxISGMGeometricObjItfBldrHyxISGMGeometricObjItfBldrImpl(HyxBaseUnknown*) {
  return new HyxISGMGeometricObjItfBldrImpl;
}
