/*
 * Runs single checks on one arc of one form and hands each verdict back through an int reference.
 * They all open with StartCase, which refuses bad indices, loads the control points if there are
 * none yet and drops the measured arc lengths, so that no check builds on lengths left by another.
 * Most then let a finder fill the Case and translate its flags.
 */
#include "HyxFrFBezierCrvAnalysis.h"
#include "HyxMathNurbsMultiForm.h"

// Forgets what other checks have measured, as Run relies on the order of its checks.
HyxFrFBezierCrvAnalysis::Case HyxFrFBezierCrvAnalysis::StartCase(int form, int arc) {
  if (form < 0 || form >= _NbForms || arc < 0 || arc >= _NbArcs) HyxQelnull();
  if (_BezierPoints.empty()) TakeBezierPoints();
  ForgetArcLengths();
  return {.form = form, .arc = arc};
}

int HyxFrFBezierCrvAnalysis::CheckLengthDegenerated(int form, int arc, int& isShort) {
  Case found = StartCase(form, arc);
  const int status = FindCollapse(found);
  // Being apart wins over isShort. -1 means that neither was established.
  isShort = found.areEndsApart ? 0 : found.isShort ? 1 : -1;
  return status;
}

int HyxFrFBezierCrvAnalysis::CheckTgtOnExtremities(int form, int arc, int& nullTangents) {
  Case found = StartCase(form, arc);
  const int status = FindNullTangents(found);
  // The two ends are packed into one number: 1 for the start, 2 for the end, 3 for both.
  nullTangents = found.hasNullStart + 2 * found.hasNullEnd;
  return status;
}

int HyxFrFBezierCrvAnalysis::CheckTgtOnExtremitiesWhithGoodParam(int form, int arc, int& nullTangents) {
  nullTangents = 0;
  const auto [start, end] = EndSpeeds(StartCase(form, arc));
  const auto knots = _MultiForm->GetKnotVector()->Knots();
  const double range = knots[arc + 1] - knots[arc];
  // Guards the divisions below. The 0 in nullTangents is then no verdict.
  if (range < FormTolerance().AbsoluteEpsilon()) return CannotCheck;
  const double limit = _Limits[HyxDiagExtNullTangent];
  // Speeds count per unit of the knot interval: 6 over an interval of 2 is compared as 3.
  nullTangents = (start / range < limit) + 2 * (end / range < limit);
  return 0;
}

int HyxFrFBezierCrvAnalysis::CuspDetectionOnBezierArc(int form, int arc, int& hasCusp) {
  Case found = StartCase(form, arc);
  const int status = FindInnerCusp(found);
  hasCusp = found.hasInnerCusp;
  return status;
}

int HyxFrFBezierCrvAnalysis::CuspAtArcJunction(int form, int arc, int& hasCusp) {
  Case found = StartCase(form, arc);
  // The junction tested is the one at the start of this arc.
  FindCuspAtStart(found);
  hasCusp = found.hasCuspAtStart;
  return 0;
}

int HyxFrFBezierCrvAnalysis::BadParametrisation(int form, int arc, int& isBad) {
  Case found = StartCase(form, arc);
  const int status = FindBadParametrisation(found);
  isBad = found.isBadlyParametrised;
  return status;
}

int HyxFrFBezierCrvAnalysis::ArcOutsidePelnoSpace(int form, int arc, int& isOutside) {
  HyxRequired(_Factory);
  Case found = StartCase(form, arc);
  FindPointsOutside(found);
  isOutside = found.isOutOfSpace;
  return 0;
}

int HyxFrFBezierCrvAnalysis::CheckMicroCurvature(int form, int arc, int& hasTinyBend) {
  Case found = StartCase(form, arc);
  const int status = FindTinyBend(found);
  hasTinyBend = found.hasTinyBend;
  return status;
}
