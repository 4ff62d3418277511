// The class itself, and the bipars that are made from polynomials, points and multi-forms.
#include "HyxFrFNurbsBipar.h"
#include "HyxTalvexError.h"

HyxFrFNurbsBipar::HyxFrFNurbsBipar(HyxSoftwareConfiguration* configuration, const HyxMathSetOfPoints* points,
                                   int isRational, const HyxKnotVector* u, const HyxKnotVector* v, int nU, int nV,
                                   const double* weights, const HyxTolerance& tolerance)
    : HyxMathNurbsBipar(configuration, points, isRational, u, v, nU, nV, weights, tolerance) {}

void HyxFrFNurbsBipar::Refuse(const char* file, int line) {
  HyxTalvexInternalError::Raise({HyxTalvexInternalError::ObjectCreationFailed, nullptr, file, line},
                                "HyxFrFNurbsBipar");
}
