#include "HyxMathNurbsMultiForm.h"
#include "HyxTalvexError.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

HyxNurbsCurve* HyxMathNurbsMultiForm::ConvertToNurbsCurve(HyxGeoFactory*) const {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "ConvertToNurbsCurve", "HyxMathNurbsMultiForm");
}

HyxNurbsCurve* HyxMathNurbsMultiForm::ConvertToNthNurbsCurve(HyxGeoFactory*, int form) const {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "ConvertToNthNurbsCurve", "HyxMathNurbsMultiForm");
}

void HyxMathNurbsMultiForm::SetGlobalNurbsCurve(HyxNurbsCurve*, HyxParameterizationOption) const {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "SetGlobalNurbsCurve", "HyxMathNurbsMultiForm");
}

HyxPNurbs* HyxMathNurbsMultiForm::ConvertToPNurbs(HyxGeoFactory*, HyxSurface*) const {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "ConvertToPNurbs", "HyxMathNurbsMultiForm");
}

void HyxMathNurbsMultiForm::SetGlobalPNurbs(HyxPNurbs*, HyxParameterizationOption) const {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "SetGlobalPNurbs", "HyxMathNurbsMultiForm");
}

void HyxMathNurbsMultiForm::Relimit(HyxCurve*) const {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "Relimit", "HyxMathNurbsMultiForm");
}
