// The bases of a client's curves and surfaces, and their interfaces.
#include "HyxAdapter.h"
#include "HyxCurveImpl.h"
#include "HyxFillDictionary.h"
#include "HyxSurfaceImpl.h"
#include "HyxTalvexError.h"
#include <string>

using TIEHyxCurveHyxCurveImpl = HyxCurveAdapter<HyxCurve, HyxCurveImpl>;
using TIEHyxSurfaceHyxSurfaceImpl = HyxSurfaceAdapter<HyxSurface, HyxSurfaceImpl>;

void HyxGeometryImpl::RaiseNotImplemented(const char* className, const Operation& operation) {
  const std::string name = std::string(className) + "::" + operation.name;
  HyxTalvexInternalError::Raise({HyxTalvexInternalError::UnavailableMethod, nullptr, operation.file, operation.line},
                                name.c_str());
}

void HyxCurveImpl::RegisterInterface() {
  HyxFillDictionary(MetaObject(), HyxCurve::MetaObject(), CreateTIEHyxCurveHyxCurveImpl);
}
void HyxSurfaceImpl::RegisterInterface() {
  HyxFillDictionary(MetaObject(), HyxSurface::MetaObject(), CreateTIEHyxSurfaceHyxSurfaceImpl);
}

HyxBaseUnknown* CreateTIEHyxCurveHyxCurveImpl(HyxBaseUnknown* curve) {
  return new TIEHyxCurveHyxCurveImpl(static_cast<HyxCurveImpl*>(curve));
}
HyxBaseUnknown* CreateTIEHyxSurfaceHyxSurfaceImpl(HyxBaseUnknown* surface) {
  return new TIEHyxSurfaceHyxSurfaceImpl(static_cast<HyxSurfaceImpl*>(surface));
}
