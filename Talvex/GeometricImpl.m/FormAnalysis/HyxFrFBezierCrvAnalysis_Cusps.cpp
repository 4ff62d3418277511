#include "HyxCuspCosines.h"
#include "HyxFrFBezierCrvAnalysis.h"
#include "HyxMathNurbsMultiForm.h"
#include "HyxPolygonTurns.h"
#include "HyxQelOutput.h"
#include <numeric>

// A cusp shows in two ways. The control polygon of its arc turns back, which makes it possible. The polygon that comes
// nearer to the arc turns sharply, which gives the parameters. How many cusps there are follows from how sharply the
// control polygon turns, and from how short its legs are there: a smooth curve needs long legs to turn back.

namespace {

using Cosines = HyxCuspCosines;

constexpr int CuspDepth = 2;   // how often an arc is halved to find the parameters of its cusps
// A leg that passes closer to an end of the curve than this many resolutions comes back to it.
constexpr double TipDistance = 10;

// A turn of the control polygon by more than 120 degrees.
struct SharpTurn {
  double cosine;
  bool hasShortLeg;
};

// A sharp turn of the polygon near the curve.
struct DetectedCusp {
  double parameter, cosine;
};

template <class... Parts> void Trace(const Parts&... parts) { (HyxQelOutput::GetOut() << ... << parts) << "\n"; }

// Whether the only sharp turn makes a cusp. If it takes the short leg to say so, the text is traced.
bool IsCusp(const SharpTurn& turn, const char* text) {
  if (turn.cosine < Cosines::Cos175) return true;
  if (turn.cosine >= Cosines::Cos135 || !turn.hasShortLeg) return false;
  Trace(text);
  return true;
}

bool AreCusps(const SharpTurn& first, const SharpTurn& second) {
  const double sharper = std::min(first.cosine, second.cosine), blunter = std::max(first.cosine, second.cosine);
  if (sharper < Cosines::Cos175) {
    if (blunter >= Cosines::Cos150) Trace(" 2 inner cusps et 120 < 1 inner cusp seg inf 0.1;0.5 < 150");
    return true;
  }
  if (sharper >= Cosines::Cos150 || !first.hasShortLeg || !second.hasShortLeg) return false;
  Trace(" 2 inner cusps 120;150 < seg inf 0.1;0.5 < 175");
  return true;
}

// Which parameters are taken for cusps, where the control polygon turns back so many times and at least one cusp was
// detected.
std::vector<double> PresumeCusps(int turnCount, const std::vector<SharpTurn>& sharp,
                                 const std::vector<DetectedCusp>& detected) {
  std::vector<double> parameters;
  for (const DetectedCusp& cusp : detected) parameters.push_back(cusp.parameter);
  if (turnCount > 2) return parameters;
  if (sharp.empty()) return {};

  if (sharp.size() == 2) {
    if (!AreCusps(sharp[0], sharp[1])) return {};
    if (detected.size() == 1) return parameters;
    return {parameters.front(), parameters.back()};
  }
  if (turnCount == 1) {
    if (!IsCusp(sharp[0], " 135 < 1 seul inner cusp seg inf 0.1;0.5 < 175")) return {};
    return {std::accumulate(parameters.begin(), parameters.end(), 0.0) / static_cast<double>(parameters.size())};
  }
  Trace(" GrandAngle = 2, 1 angle > 120 deg");
  if (!IsCusp(sharp[0], " 135 < 1 inner cusp seg inf 0.1;0.5 < 175")) return {};
  return {std::ranges::min_element(detected, {}, &DetectedCusp::cosine)->parameter};
}

// How close a leg comes to a point where it crosses the plane through the point. It is HUGE_VAL if the leg doesn't
// cross the plane, or only starts or ends at the point.
double DistanceAcross(const HyxMathPoint& point, const HyxMathVector& normal, const HyxMathPoint& start,
                      const HyxMathPoint& end, double nullLength) {
  const HyxMathVector toStart = start - point, toEnd = end - point;
  const double nearestEnd = std::min(toStart.Norm(), toEnd.Norm());
  if (nearestEnd <= nullLength || !((toStart * normal) * (toEnd * normal) < 0)) return HUGE_VAL;
  const HyxMathDirection direction(end - start);
  if ((toStart * direction) * (toEnd * direction) < 0) {
    const double distance = (toStart ^ direction).Norm();
    Trace(" Distance OR : ", distance);
    return distance;
  }
  Trace(" Distance XT : ", nearestEnd);
  return nearestEnd;
}

}

int HyxFrFBezierCrvAnalysis::ListInnerCusps(Case& found, std::vector<double>& parameters) {
  int status = FindCollapse(found);
  if (status == 0 && !found.isShort) status = FindNullTangents(found);
  if (status != 0 || found.isShort || found.HasNullTangent()) return status;

  const int depth = std::exchange(_SubdivisionDepth, CuspDepth);
  const size_t formerCount = parameters.size();
  ForgetArcLengths();
  AppendInnerCusps(found.form, found.arc, parameters);
  ForgetArcLengths();
  _SubdivisionDepth = depth;
  found.hasInnerCusp = parameters.size() > formerCount;
  FindCuspAtStart(found);
  return 0;
}

// Appends the parameters of the cusps. An arc that can't be halved gives none.
void HyxFrFBezierCrvAnalysis::AppendInnerCusps(int form, int arc, std::vector<double>& parameters) {
  const double nullLength = FormTolerance().AbsoluteEpsilon();
  const double scale = _IsScaledLevel ? FactoryTolerance().Scale() : 1;
  const auto knots = _MultiForm->GetKnotVector()->Knots();
  // Vertex i of a polygon that belongs to the whole arc, from 0.
  const auto parameterOf = [&](double i, size_t pointCount) {
    return std::lerp(knots[arc], knots[arc + 1], i / static_cast<double>(pointCount - 1));
  };

  const auto points = PointsOf(form, arc);
  HyxPolygonTurns turns(nullLength);
  int turnCount = 0;
  std::vector<SharpTurn> sharpTurns;
  for (size_t i = 1; i < points.size(); ++i) {
    CountTips(form, arc, points[i - 1], points[i]);
    const HyxPolygonTurn turn = turns.Next(points[i] - points[i - 1]);
    if (!(turn.cosine < 0)) continue;
    ++turnCount;
    Trace(" ps_poss = ", turn.cosine, "  param_poss = ", parameterOf(turn.vertex, points.size()));
    if (turn.cosine >= Cosines::Cos120) continue;
    const double shortLength = (Cosines::A * turn.cosine + Cosines::B) * scale;
    sharpTurns.push_back({turn.cosine, turn.cosine <= Cosines::Cos175 || turn.shorterLeg < shortLength});
  }
  if (turnCount == 0) return;

  Trace(" ", turnCount, " inner cusp(s) possible(s)");
  SubdArcAndEstimateLength(form, arc);
  std::vector<DetectedCusp> detected;
  HyxPolygonTurns closeTurns(nullLength);
  for (size_t i = 1; i < _SubdividedPoints.size(); ++i) {
    const HyxPolygonTurn turn = closeTurns.Next(_SubdividedPoints[i] - _SubdividedPoints[i - 1]);
    if (!(turn.cosine < _Limits[HyxDiagCuspInsideAnArc])) continue;
    detected.push_back({parameterOf(turn.vertex, _SubdividedPoints.size()), turn.cosine});
    Trace(" ps_dtct = ", turn.cosine, "  param_dtct = ", detected.back().parameter);
  }
  if (detected.empty()) {
    if (!_SubdividedPoints.empty()) Trace(" INNER CUSP DETECTE NUL");
    return;
  }

  const std::vector<double> presumed = PresumeCusps(turnCount, sharpTurns, detected);
  parameters.insert(parameters.end(), presumed.begin(), presumed.end());
  const auto report = [&](size_t count, const char* text) {
    Trace(" ", count, text, arc, " forme ", form + 1, "/", _NbForms);
  };
  report(detected.size(), " inner cusp(s) detecte(s) sur arc ");
  report(presumed.size(), " inner cusp(s) PRESUME(S) sur arc ");
  if (static_cast<size_t>(turnCount) != detected.size()) Trace(" INNER CUSP POSSIBLE != INNER CUSP DETECTE");
}

// Counts a leg that comes back to the start or the end of its curve, close to where the tangent there leads.
void HyxFrFBezierCrvAnalysis::CountTips(int form, int arc, const HyxMathPoint& start, const HyxMathPoint& end) {
  const double tolerance = TipDistance * FactoryTolerance().Resolution();
  const auto comesBackTo = [&](const HyxMathPoint& tip, const HyxMathVector& tangent) {
    return DistanceAcross(tip, tangent, start, end, FormTolerance().AbsoluteEpsilon()) < tolerance;
  };
  const auto first = PointsOf(form, 0), last = PointsOf(form, _NbArcs - 1);
  if (arc > 0 && comesBackTo(first[0], first[1] - first[0])) ++_StartTipCount;   // the first arc leaves the start
  if (comesBackTo(last[_Degree], last[_Degree] - last[_Degree - 1])) ++_EndTipCount;
}

// Where a curve comes back to one of its ends, that end may be a cusp whose partner is among those inside.
void HyxFrFBezierCrvAnalysis::AddTips() {
  const int start = _StartTipCount, end = _EndTipCount, size = _InnerCuspParameters ? _InnerCuspParameters->Size() : 0;
  bool mayAdd = false;
  if (start > 0 && end > 0) {
    Trace(" _staTip, _endTip, lsize : ", start, ", ", end, ", ", size);
    mayAdd = size > 0 && size % 2 == 0 && start == 1 && end == 1;
  } else if (start > 0) {
    Trace(" _staTip, lsize : ", start, ", ", size);
    mayAdd = size % 2 == 1;
  } else if (end > 0) {
    Trace(" _endTip, lsize : ", end, ", ", size);
    mayAdd = size % 2 == 1;
  }
  if (!mayAdd) return;
  const auto knots = _MultiForm->GetKnotVector()->Knots();
  if (start == 1) _InnerCuspParameters->InsertAt(1, knots.front());
  if (end == 1) _InnerCuspParameters->Append(knots.back());
}

void HyxFrFBezierCrvAnalysis::CompleteInnerCusps(Summary& summary) {
  AddTips();
  if (_NbForms > 1) return;
  const int size = _InnerCuspParameters ? _InnerCuspParameters->Size() : 0;
  if (summary.counts[HyxDiagCuspInsideAnArc] > 0) Trace(" Nombre total de inner cusps sur la courbe : ", size);
  int& outerCount = summary.counts[HyxDiagCuspAtArcJunction];
  if (outerCount == 0) return;
  if (_SpecDiag && !IsOn(HyxDiagCuspAtArcJunction)) outerCount = 0;
  if (size == 0) return;
  Trace(" Presence de outer cusps (", outerCount, ") : annulation de tous les inner cusps (", size, ") !");
  _InnerCuspParameters->RemoveAll();
}
