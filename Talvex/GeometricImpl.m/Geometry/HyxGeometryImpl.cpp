// The bases of a client's curves and surfaces, and their interfaces.
#include "HyxAdapter.h"
#include "HyxCurveImpl.h"
#include "HyxFillDictionary.h"
#include "HyxSurfaceImpl.h"
#include "HyxTalvexError.h"
#include <string>

using TIEHyxCurveHyxCurveImpl = HyxCurveAdapter<HyxCurve, HyxCurveImpl>;
using TIEHyxSurfaceHyxSurfaceImpl = HyxSurfaceAdapter<HyxSurface, HyxSurfaceImpl>;

// Joins base and operation into one name, so "HyxCurve" and "Lock" give "HyxCurve::Lock". The
// string is a local variable because Raise gets only its characters, which must live until the
// call ends. IsA() is asked of this object.
void HyxGeometryImpl::RaiseNotImplemented(const char* base, const Operation& operation) const {
  const std::string name = std::string(base) + "::" + operation.name;
  HyxTalvexInternalError::Raise({HyxTalvexInternalError::UnavailableMethod, nullptr, operation.file, operation.line},
                                name.c_str(), IsA());
}

// Files the creator under the pair of implementation and interface, so the creator's cast below
// relies on this pairing.
void HyxCurveImpl::RegisterInterface() {
  HyxFillDictionary(MetaObject(), HyxCurve::MetaObject(), CreateTIEHyxCurveHyxCurveImpl);
}
void HyxSurfaceImpl::RegisterInterface() {
  HyxFillDictionary(MetaObject(), HyxSurface::MetaObject(), CreateTIEHyxSurfaceHyxSurfaceImpl);
}

HyxBaseUnknown* CreateTIEHyxCurveHyxCurveImpl(HyxBaseUnknown* curve) {
  // The cast is unchecked: the argument must really be a HyxCurveImpl.
  return new TIEHyxCurveHyxCurveImpl(static_cast<HyxCurveImpl*>(curve));
}
HyxBaseUnknown* CreateTIEHyxSurfaceHyxSurfaceImpl(HyxBaseUnknown* surface) {
  return new TIEHyxSurfaceHyxSurfaceImpl(static_cast<HyxSurfaceImpl*>(surface));
}
