/*
 * Hands out the limits of the curve checks and the list of their types. The limits are stored by
 * type, so both methods rely on the enumerators as indices or names of the checks.
 */
#include "HyxCrvNurbsSpecDiagnostic.h"

// Copies the limits as they are stored. One that wasn't set may come out as NoLimit, for which the
// analysis uses a limit of its own.
void HyxCrvNurbsSpecDiagnostic::GetLimitsValues(double& arcTooShort, double& extNullTangent, double& cuspInsideAnArc,
                                                double& cuspAtArcJunction, double& badParametrisation,
                                                double& controlPointsOutOfSpace, double& controlPointsTooClose,
                                                double& curveTooShort, double& microCurvatureRadius,
                                                double& degenBorderForm) const {
  arcTooShort = _Limits[HyxDiagArcTooShort];
  extNullTangent = _Limits[HyxDiagExtNullTangent];
  cuspInsideAnArc = _Limits[HyxDiagCuspInsideAnArc];
  cuspAtArcJunction = _Limits[HyxDiagCuspAtArcJunction];
  badParametrisation = _Limits[HyxDiagBadParametrisation];
  controlPointsOutOfSpace = _Limits[HyxDiagControlPointsOutOfSpace];
  controlPointsTooClose = _Limits[HyxDiagControlPointsTooClose];
  curveTooShort = _Limits[HyxDiagCurveTooShort];
  microCurvatureRadius = _Limits[HyxDiagMicroCurvatureRadius];
  degenBorderForm = _Limits[HyxDiagDegenBorderForm];
}

const HyxGeomNurbsDiagType* HyxCrvNurbsSpecDiagnostic::GetDiagnosticType(int& count) const {
  // The array is static, so the returned pointer stays valid and must not be freed. The list is
  // the same for each object, whatever checks are on.
  static constexpr HyxGeomNurbsDiagType kinds[CheckCount] = {
      HyxDiagArcTooShort,           HyxDiagExtNullTangent,     HyxDiagCuspInsideAnArc,
      HyxDiagCuspAtArcJunction,     HyxDiagBadParametrisation, HyxDiagControlPointsOutOfSpace,
      HyxDiagControlPointsTooClose, HyxDiagCurveTooShort,      HyxDiagMicroCurvatureRadius,
      HyxDiagDegenBorderForm};
  count = CheckCount;
  return kinds;
}
