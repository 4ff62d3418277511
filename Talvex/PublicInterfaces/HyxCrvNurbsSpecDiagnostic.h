#pragma once
#include "HyxListOfHyxGeometries.h"
#include "HyxQelVirtual.h"
#include <array>

// What HyxFrFBezierCrvAnalysis finds wrong with NURBS curves. It looks at each arc between two knots as a Bezier curve.
enum HyxGeomNurbsDiagType {
  HyxDiagArcTooShort = 0,               // an arc has collapsed
  HyxDiagExtNullTangent = 1,            // the derivative at an end of an arc is null
  HyxDiagCuspInsideAnArc = 2,           // the curve turns back inside an arc
  HyxDiagCuspAtArcJunction = 3,         // the curve turns back where two arcs meet
  HyxDiagBadParametrisation = 4,        // the control polygon of an arc is much longer than the arc
  HyxDiagControlPointsOutOfSpace = 5,   // a control point lies outside the model, or is not a number
  HyxDiagControlPointsTooClose = 6,     // never reported
  HyxDiagCurveTooShort = 7,             // the whole curve has collapsed
  HyxDiagMicroCurvatureRadius = 8,      // an arc has a tiny bend
  HyxDiagDegenBorderForm = 9            // the first or the last curve has collapsed
};

// How grave a finding is for the caller of an analysis. The analysis itself only distinguishes whether to check at all.
enum HyxSpecTypeError { HyxSpecSeverity0 = 0, HyxSpecSeverity1 = 1, HyxSpecNotChecked = 2 };

// Chooses the checks of a HyxFrFBezierCrvAnalysis, one for each HyxGeomNurbsDiagType, and their limits. At first all
// checks run but that of the border forms, and each limit is NoLimit. A limit is a length, unless it is said otherwise.
class HyxCrvNurbsSpecDiagnostic : public HyxQelVirtual {
public:
  static constexpr int CheckCount = 10;
  static constexpr double NoLimit = -1;   // the analysis takes its own limit, which SetSpecDiag names

  void SetArcTooShortSpec(HyxSpecTypeError severity, double limit) { Set(HyxDiagArcTooShort, severity, limit); }
  // The limit is the smallest ratio of an end derivative, on an arc over [0, 1], to the length of the arc.
  void SetExtNullTangentSpec(HyxSpecTypeError severity, double limit) { Set(HyxDiagExtNullTangent, severity, limit); }
  // The limits of the two cusps are the cosines of the largest turn of the curve that makes no cusp.
  void SetCuspInsideAnArcSpec(HyxSpecTypeError severity, double limit) { Set(HyxDiagCuspInsideAnArc, severity, limit); }
  void SetCuspAtArcJunctionSpec(HyxSpecTypeError severity, double limit) {
    Set(HyxDiagCuspAtArcJunction, severity, limit);
  }
  // The limit is the largest ratio of the length of the control polygon to that of the arc.
  void SetBadParametrisationSpec(HyxSpecTypeError severity, double limit) {
    Set(HyxDiagBadParametrisation, severity, limit);
  }
  // The limit is the largest absolute value of a coordinate.
  void SetControlPointsOutOfSpaceSpec(HyxSpecTypeError severity, double limit) {
    Set(HyxDiagControlPointsOutOfSpace, severity, limit);
  }
  void SetControlPointsTooCloseSpec(HyxSpecTypeError severity, double limit) {
    Set(HyxDiagControlPointsTooClose, severity, limit);
  }
  void SetCurveTooShortSpec(HyxSpecTypeError severity, double limit) { Set(HyxDiagCurveTooShort, severity, limit); }
  // The limit is twice the smallest radius.
  void SetMicroCurvatureRadius(HyxSpecTypeError severity, double limit) {
    Set(HyxDiagMicroCurvatureRadius, severity, limit);
  }
  void SetDegenBorderForm(HyxSpecTypeError severity, double limit) { Set(HyxDiagDegenBorderForm, severity, limit); }

  // Gives the limits in the order of HyxGeomNurbsDiagType.
  void GetLimitsValues(double& arcTooShort, double& extNullTangent, double& cuspInsideAnArc, double& cuspAtArcJunction,
                       double& badParametrisation, double& controlPointsOutOfSpace, double& controlPointsTooClose,
                       double& curveTooShort, double& microCurvatureRadius, double& degenBorderForm) const;
  // Gives the record's own severities, one for each HyxGeomNurbsDiagType. They may be changed there.
  void GetSpecTypeError(HyxSpecTypeError*& severities) { severities = _SpecTypes.data(); }
  // Answers the HyxGeomNurbsDiagType of each check, and gives their number.
  const HyxGeomNurbsDiagType* GetDiagnosticType(int& count) const;

  // The record's own list, for the use of callers: the library puts nothing in it.
  HyxListPtrHyxGeometry* GetGeometricsElements() { return &_GeometricElements; }
  int GetNumberOfPathologies() const { return _GeometricElements.Size(); }
  int GetSeverity() const { return HyxSpecSeverity1; }
  // Does nothing.
  void SetKindOfCheck(HyxGeomNurbsDiagType*, HyxSpecTypeError*, HyxListPtrHyxGeometry*) {}

private:
  friend class HyxFrFBezierCrvAnalysis;

  void Set(HyxGeomNurbsDiagType kind, HyxSpecTypeError severity, double limit) {
    _SpecTypes[kind] = severity;
    _Limits[kind] = limit;
  }

  std::array<HyxSpecTypeError, CheckCount> _SpecTypes = {
      HyxSpecSeverity1, HyxSpecSeverity1, HyxSpecSeverity0, HyxSpecSeverity0, HyxSpecSeverity1,
      HyxSpecSeverity1, HyxSpecSeverity1, HyxSpecSeverity0, HyxSpecSeverity0, HyxSpecNotChecked};
  std::array<double, CheckCount> _Limits = {NoLimit, NoLimit, NoLimit, NoLimit, NoLimit,
                                            NoLimit, NoLimit, NoLimit, NoLimit, NoLimit};
  HyxListPtrHyxGeometry _GeometricElements;
};
