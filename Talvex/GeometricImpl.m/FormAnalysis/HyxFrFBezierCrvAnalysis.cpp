/*
 * Looks for defects in curves that share one knot vector, such as collapsed arcs, null end
 * tangents, cusps and tiny bends. Run cuts the forms into Bezier arcs, checks them arc by arc and,
 * within an arc, form by form, then reports each kind of defect once. Costly checks start from the
 * control polygon and halve the arc only if that doesn't settle the matter. _ArcLengths keeps
 * measured lengths for later calls, while _SubdividedPoints holds the finer polygon of the current
 * arc alone and must be cleared before the next.
 */
#include "HyxFrFBezierCrvAnalysis.h"
#include "../Forms/HyxNurbsArrays.h"
#include "../SplineMethods/HyxRefinement.h"
#include "HyxFrFBezierSubdivision.h"
#include "HyxGeoFactory.h"
#include "HyxMathNurbsMultiForm.h"
#include "HyxPolygonTurns.h"
#include "HyxQelOutput.h"
#include "HyxQelVersionLevel.h"
#include <ranges>

namespace {

// An end derivative is compared with the length of the control polygon. Where their ratio lies outside of these, the
// polygon says too little of the arc, which is measured instead.
constexpr double LowestOrdinaryRatio = 0.1, HighestOrdinaryRatio = 10;
constexpr int TinyBendDepth = 2;   // how often an arc is halved to look for tiny bends

// HyxDiagCurveTooShort isn't in the list, since Run reports it alone and then stops.
constexpr HyxGeomNurbsDiagType ReportOrder[] = {
    HyxDiagArcTooShort,          HyxDiagExtNullTangent,          HyxDiagCuspInsideAnArc,
    HyxDiagCuspAtArcJunction,    HyxDiagControlPointsOutOfSpace, HyxDiagBadParametrisation,
    HyxDiagMicroCurvatureRadius, HyxDiagDegenBorderForm};

// The list comes into being with its first value, so an empty optional means that nothing was
// found.
template <class T> void Append(std::optional<HyxRawColl<T>>& list, T value) {
  if (!list) list.emplace();
  list->Append(value);
}

double Pow3(double x) { return x * x * x; }

// The first point at or after `from` that lies farther from `origin` than the resolution, or the end of the points.
size_t FindNextPlace(std::span<const HyxMathPoint> points, const HyxMathPoint& origin, size_t from, double resolution) {
  while (from < points.size() && points[from].DistanceTo(origin) <= resolution) ++from;
  return from;
}

// Whether a circle through three neighbouring points of a polygon is smaller in diameter than the limit. Points closer
// than the resolution count as one.
bool HasTinyBend(std::span<const HyxMathPoint> points, double limit, const HyxTolerance& tolerance) {
  const double resolution = tolerance.Resolution(), scale = tolerance.Scale();
  // The areas and lengths below are compared as powers, so the bounds are powers too: (2 A)^2 is
  // null below scale^4 epsilon^2, and a sixth power of a length below scale^6 epsilon^2.
  const double nullSquareArea = Pow3(scale) * scale * tolerance.RelativeEpsilon() * tolerance.RelativeEpsilon();
  const double nullSixthPower = nullSquareArea * scale * scale;

  // If all points lie within the resolution of the first, j is the end and the loop doesn't start.
  // There must be at least one point.
  size_t i = 0, j = FindNextPlace(points, points[0], 1, resolution);
  for (size_t k = j + 1; k < points.size(); ++k) {
    k = FindNextPlace(points, points[j], k, resolution);
    if (k == points.size()) return false;
    const HyxMathVector first = points[j] - points[i], second = points[k] - points[j], chord = points[k] - points[i];

    // The circle through a triangle with the sides a, b, c and the area A has the diameter a b c / 2 A. With two equal
    // legs b and a chord of about 2 b, its square is chord^6 / 16 (2 A)^2, and also 4 b^6 / (2 A)^2.
    const double squareArea = (first ^ second).SquareNorm();   // (2 A)^2
    // The comparisons are multiplied out, so nothing is divided by an area near 0. At a right
    // angle between legs of 1, (2 A)^2 is 1 and chord^6 is 8, so the bend is tiny for limits above
    // about 0.71.
    const double largest = squareArea * limit * limit;
    const double chordPower = Pow3(chord.SquareNorm());
    const bool areAligned = squareArea < nullSquareArea || chordPower < nullSixthPower;
    // Points in a line have no circle. They count as a bend only where the polygon turns back on
    // itself, not where it goes straight on.
    if (areAligned ? first * second < 0 : chordPower < 16 * largest) return true;
    // With uneven legs the chord hides a sharp turn at the short one. At a right angle between
    // legs of 1 and 10, the chord alone asks for a limit above 25, but the short leg for one above
    // 0.2.
    for (const double legPower : {Pow3(first.SquareNorm()), Pow3(second.SquareNorm())})
      if (squareArea > nullSquareArea && legPower > nullSixthPower && 4 * legPower < largest) return true;
    i = j;
    j = k;
  }
  return false;
}

// Both comparisons fail for a NaN, as from 0 / 0, so such a ratio isn't ordinary and the arc is
// measured.
bool IsOrdinary(double ratio) { return ratio >= LowestOrdinaryRatio && ratio <= HighestOrdinaryRatio; }

// The direction of the first leg that has a length.
std::optional<HyxMathDirection> FirstDirection(auto&& polygon, double nullLength) {
  // Steps over repeated points, whose legs have no direction. For a reversed polygon the result
  // points backwards along the curve.
  for (size_t i = 1; i < polygon.size(); ++i) {
    const HyxMathVector leg = polygon[i] - polygon[i - 1];
    if (!(leg.Norm() <= nullLength)) return leg;
  }
  return std::nullopt;
}

}

HyxFrFBezierCrvAnalysis::HyxFrFBezierCrvAnalysis(const HyxMathNurbsMultiForm* forms, const HyxGeoFactory* factory)
    : _MultiForm(&HyxRequired(forms)), _Factory(factory), _NbForms(forms->GetNumberOfForms()) {
  const HyxKnotVector& knots = HyxRequired(forms->GetKnotVector());
  _Degree = knots.GetDegree();
  _NbArcs = knots.GetNumberOfArcs();
  _IsScaledLevel = GetQelLevel(forms->GetSoftwareConfiguration(), "") >= HyxQelVersionLevel_Sweep_XScaleEra53;
  _SubdivisionDepth = _Degree == 1 ? 1 : _Degree <= 3 ? 3 : 5;
  // OwnLimits reads _Degree and _IsScaledLevel, so both must be set before.
  _Limits = OwnLimits();
  const size_t count = IndexOf(_NbForms, 0);
  _ArcLengths.resize(count, UnknownLength);
  // The flags are 1 for an end with a tangent. FindNullTangents sets them to 0, so an end that
  // isn't checked reads as 1.
  _StartTangentFlags.resize(count, 1);
  _EndTangentFlags.resize(count, 1);
}

// Here the control points are parameters (u, v) of a surface, and x, y, z are its coordinates. The
// other constructor runs first, as the limits and the arrays don't depend on the surface.
HyxFrFBezierCrvAnalysis::HyxFrFBezierCrvAnalysis(const HyxMathNurbsMultiForm* forms, const HyxGeoFactory* factory,
                                                 const HyxMathFunctionXY* x, const HyxMathFunctionXY* y,
                                                 const HyxMathFunctionXY* z)
    : HyxFrFBezierCrvAnalysis(forms, factory) {
  _Support = {x, y, z};
}

// Decides which lengths are null in the forms' own points. The limits of the checks come from
// FactoryTolerance instead.
const HyxTolerance& HyxFrFBezierCrvAnalysis::FormTolerance() const {
  const HyxTolerance* tolerance;
  _MultiForm->GetTolerance(tolerance);
  return *tolerance;
}

const HyxTolerance& HyxFrFBezierCrvAnalysis::FactoryTolerance() const {
  return _Factory ? _Factory->GetToleranceObject() : HyxGetDefaultTolerance();
}

std::array<double, HyxCrvNurbsSpecDiagnostic::CheckCount> HyxFrFBezierCrvAnalysis::OwnLimits() const {
  const HyxTolerance& tolerance = FactoryTolerance();
  const double resolution = tolerance.Resolution();
  std::array<double, HyxCrvNurbsSpecDiagnostic::CheckCount> limits;
  limits.fill(resolution);
  // This limit is compared with a ratio of an end derivative to a length, so at this level the
  // scale is taken out of it.
  if (_IsScaledLevel) limits[HyxDiagExtNullTangent] /= tolerance.Scale();
  // The two cusp limits are cosines of the turn between legs: 0.707 is passed by turns above about
  // 45 degrees, -0.85 by turns above about 148 degrees.
  limits[HyxDiagCuspInsideAnArc] = 0.707;
  limits[HyxDiagCuspAtArcJunction] = -0.85;
  // A ratio of lengths, which may lie between 1 / 10 and 10.
  limits[HyxDiagBadParametrisation] = 10;
  limits[HyxDiagControlPointsOutOfSpace] = _Factory ? _Factory->GetModelSize() : tolerance.ModelSize();
  limits[HyxDiagControlPointsTooClose] /= _Degree + 1;
  // The resolution was filled in above, so with 0.001 a bend is tiny below a diameter of 0.01.
  limits[HyxDiagMicroCurvatureRadius] *= 10;
  return limits;
}

// From here on Run makes just the chosen checks. The own limits are set anew first, so none stays
// from an earlier call, and they remain where the checks hold NoLimit. The limits are copied, so a
// later change in the checks doesn't reach them.
void HyxFrFBezierCrvAnalysis::SetSpecDiag(const HyxCrvNurbsSpecDiagnostic* checks) {
  _SpecDiag = &HyxRequired(checks);
  _Limits = OwnLimits();
  for (size_t i = 0; i < _Limits.size(); ++i)
    if (checks->_Limits[i] != HyxCrvNurbsSpecDiagnostic::NoLimit) _Limits[i] = checks->_Limits[i];
}

// Mode 1 asks for the parameters of inner cusps, mode 0 just for whether there are some. Other
// modes and other kinds are ignored without an error. The listing takes effect in RunChosenChecks,
// thus after SetSpecDiag.
void HyxFrFBezierCrvAnalysis::SetAnalysisModePerDiag(HyxGeomNurbsDiagType kind, int mode) {
  if (kind == HyxDiagCuspInsideAnArc && (mode == 0 || mode == 1)) _ListsInnerCusps = mode == 1;
}

// Hands over two new arrays with a flag for each arc of each form, in the order of IndexOf. They
// tell something only after a Run that has looked for null tangents.
int HyxFrFBezierCrvAnalysis::GetTgtAtArcExtremities(int*& start, int*& end) const {
  start = HyxNewArray<int>(_StartTangentFlags.size());
  end = HyxNewArray<int>(_EndTangentFlags.size());
  std::ranges::copy(_StartTangentFlags, start);
  std::ranges::copy(_EndTangentFlags, end);
  return 0;
}

int HyxFrFBezierCrvAnalysis::GetArcLengthApprox(int form, int arc, double& length) {
  if (form < 0 || form >= _NbForms || arc < 0 || arc >= _NbArcs) HyxQelnull();
  // The points come from Run or CheckGlobalLength. Before one of them there is nothing to measure.
  if (_BezierPoints.empty()) return CannotCheck;
  const int status = SubdArcAndEstimateLength(form, arc);
  // The points must go even though the length stays. Otherwise the next arc, if its length is
  // known already, would be checked with the points of this one.
  _SubdividedPoints.clear();
  if (status == 0) length = _ArcLengths[IndexOf(form, arc)];
  return status;
}

// Stops at the first arc that fails. The array is handed over even then, with the lengths from
// that arc on not filled in.
int HyxFrFBezierCrvAnalysis::GetAllArcLengthApprox(int form, double*& lengths) {
  lengths = HyxNewArray<double>(_NbArcs);
  int status = 0;
  for (int arc = 0; arc < _NbArcs && status == 0; ++arc) status = GetArcLengthApprox(form, arc, lengths[arc]);
  return status;
}

int HyxFrFBezierCrvAnalysis::GetCrvLengthApprox(int form, double& length) {
  // The sum is kept apart, so `length` is untouched if an arc fails.
  double sum = 0;
  for (int arc = 0; arc < _NbArcs; ++arc) {
    double arcLength;
    const int status = GetArcLengthApprox(form, arc, arcLength);
    if (status != 0) return status;
    sum += arcLength;
  }
  length = sum;
  return 0;
}

int HyxFrFBezierCrvAnalysis::Run() {
  if (!_Support.IsComplete()) return CannotCheck;
  HyxRequired(_Factory);
  // Everything below works on these points, and lengths known from earlier points are dropped with
  // them.
  TakeBezierPoints();

  Summary summary;
  if (_SpecDiag) {
    int isShort = 0;
    const int status = IsOn(HyxDiagCurveTooShort) ? CheckGlobalLength(isShort) : 0;
    if (status != 0) return status;
    // A curve that is short as a whole gets this one diagnostic. Its arcs aren't checked, and the
    // status is still 0.
    if (isShort) {
      _Diagnostics.Append(HyxDiagCurveTooShort);
      return 0;
    }
    // The border forms are presumed short until RunChosenChecks finds an arc whose ends lie apart.
    summary.isFirstFormShort = summary.isLastFormShort = IsOn(HyxDiagDegenBorderForm);
  }
  for (int arc = 0; arc < _NbArcs; ++arc) {
    const int status = CheckArc(arc, summary);
    // CheckArc returns before its own clearing if a check fails, so the points are cleared here
    // too, ahead of the return.
    _SubdividedPoints.clear();
    if (status != 0) return status;
  }

  if (_ListsInnerCusps) CompleteInnerCusps(summary);
  const int status = CheckBorderForms(summary);
  if (status != 0) return status;
  // The counts only matter as zero or not, so a kind appears once however many arcs have it.
  for (const HyxGeomNurbsDiagType kind : ReportOrder)
    if (summary.counts[kind] > 0) _Diagnostics.Append(kind);
  return 0;
}

// Opens periodic forms, and takes the points of each arc apart, also where the forms are not even continuous.
void HyxFrFBezierCrvAnalysis::TakeBezierPoints() {
  // The lengths belong to the points that are about to be replaced.
  ForgetArcLengths();
  HyxRefinement spaces(*_MultiForm->GetKnotVector());
  // At multiplicity `degree` an inner knot splits the form into Bezier arcs. In degree 3,
  // multiplicities 4, 1, 4 become 4, 3, 4, which gives 7 points for two arcs with a common one. A
  // knot of multiplicity 4 keeps it, as the arcs may not meet there.
  for (int& multiplicity : spaces.fine) multiplicity = std::max(multiplicity, _Degree);
  spaces.fine.front() = spaces.fine.back() = _Degree + 1;
  const size_t count = _MultiForm->GetNumberOfCPs();
  const double* const weights = _MultiForm->GetWeights();
  const HyxPolygons polygons =
      spaces.Refine({{_MultiForm->GetControlPoints(), count}, {weights, weights ? count : 0}, _NbForms});

  _BezierPoints.resize(_ArcLengths.size() * (_Degree + 1));
  auto point = _BezierPoints.begin();
  for (int form = 0; form < _NbForms; ++form) {
    size_t row = 0;
    for (int arc = 0; arc < _NbArcs; ++arc) {
      // With multiplicity 3 in degree 3 the second arc starts at row 3, the last point of the
      // first arc. With 4 it starts at row 4, with a point of its own.
      if (arc > 0) row += spaces.fine[arc];
      // The refined points run through the forms within a row. They are stored here form by form,
      // then arc by arc, as degree + 1 points in a row.
      for (int i = 0; i <= _Degree; ++i, ++point) *point = polygons.points[(row + i) * _NbForms + form];
    }
  }
}

// Only a curve whose ends coincide can be short. One of several arcs is merely closed if a control point lies
// elsewhere. Any other is measured.
int HyxFrFBezierCrvAnalysis::CheckGlobalLength(int& isShort) {
  isShort = 0;
  // This check can also be called without Run, which has taken the points before.
  if (_BezierPoints.empty()) TakeBezierPoints();
  const double limit = _Limits[HyxDiagCurveTooShort];
  const auto coincide = [&](const HyxMathPoint& a, const HyxMathPoint& b) {
    return _Support.PlaceOf(a).SquareDistanceTo(_Support.PlaceOf(b)) <= limit * limit;
  };
  // One open form is enough to clear the whole curve, without any measuring.
  for (int form = 0; form < _NbForms; ++form)
    if (!coincide(PointsOf(form, 0).front(), PointsOf(form, _NbArcs - 1).back())) return 0;
  for (int form = 0; form < _NbForms && _NbArcs > 1; ++form)
    for (int arc = 0; arc < _NbArcs; ++arc)
      for (const HyxMathPoint& point : PointsOf(form, arc))
        if (!coincide(PointsOf(form, 0).front(), point)) return 0;

  for (int form = 0; form < _NbForms; ++form) {
    double length;
    const int status = GetCrvLengthApprox(form, length);
    if (status != 0) return status;
    // Written so that a NaN length counts as not short.
    if (!(length <= limit)) return 0;
  }
  isShort = 1;
  return 0;
}

int HyxFrFBezierCrvAnalysis::CheckArc(int arc, Summary& summary) {
  int shortCount = 0, nullStartCount = 0, nullEndCount = 0, innerCuspCount = 0;
  bool hasTinyBend = false;
  std::vector<double> innerCusps;
  for (int form = 0; form < _NbForms; ++form) {
    // A new case for each form, so no finding or polygon length passes from one form to the next.
    Case found{.form = form, .arc = arc};
    const int status = _SpecDiag ? RunChosenChecks(found, summary, innerCusps) : RunAllChecks(found);
    if (status != 0) return status;
    // FindNullTangents takes leftover points as a sign that its arc is measured, so those of this
    // form mustn't reach the next.
    _SubdividedPoints.clear();
    shortCount += found.isShort;
    nullStartCount += found.hasNullStart;
    nullEndCount += found.hasNullEnd;
    innerCuspCount += found.hasInnerCusp;
    // These three count for each form alone. Null tangents, short arcs and inner cusps count only
    // if all forms have them at this arc.
    summary.counts[HyxDiagCuspAtArcJunction] += found.hasCuspAtStart;
    summary.counts[HyxDiagControlPointsOutOfSpace] += found.isOutOfSpace;
    summary.counts[HyxDiagBadParametrisation] += found.isBadlyParametrised;
    hasTinyBend = found.hasTinyBend;
  }

  // The sign tells the end: arc 0 gives -1 for its start and 1 for its end. The arc is shifted by
  // one since 0 has no sign. _DegeneratedArcs below counts from 0.
  if (nullStartCount == _NbForms) Append(_NullTangentArcs, -(arc + 1));
  if (nullEndCount == _NbForms) Append(_NullTangentArcs, arc + 1);
  summary.counts[HyxDiagExtNullTangent] += nullStartCount == _NbForms || nullEndCount == _NbForms;
  if (shortCount == _NbForms) {
    Append(_DegeneratedArcs, arc);
    ++summary.counts[HyxDiagArcTooShort];
  }
  if (innerCuspCount == _NbForms) {
    // The parameters come from all forms together. They are dropped if one form has no inner cusp
    // in this arc.
    for (const double parameter : innerCusps) Append(_InnerCuspParameters, parameter);
    ++summary.counts[HyxDiagCuspInsideAnArc];
  }
  summary.counts[HyxDiagMicroCurvatureRadius] += hasTinyBend;
  return 0;
}

// The first two checks need no measuring and can't fail. The others build on each other:
// FindCollapse may leave a measured arc, which FindNullTangents then uses instead of the control
// polygon. The first failure skips the rest.
int HyxFrFBezierCrvAnalysis::RunAllChecks(Case& found) {
  FindCuspAtStart(found);
  FindPointsOutside(found);
  int status = FindCollapse(found);
  if (status == 0) status = FindNullTangents(found);
  if (status == 0) status = FindInnerCusp(found);
  if (status == 0) status = FindBadParametrisation(found);
  if (status == 0) status = FindTinyBend(found);
  return status;
}

int HyxFrFBezierCrvAnalysis::RunChosenChecks(Case& found, Summary& summary, std::vector<double>& innerCusps) {
  const bool isFirst = found.form == 0, isLast = found.form == _NbForms - 1;
  // The border forms need to know whether the ends of the arc lie apart, so the search for a
  // collapse runs for them even if short arcs aren't asked for.
  const bool mayBeShortBorder = (isFirst && summary.isFirstFormShort) || (isLast && summary.isLastFormShort);
  int status = 0;
  if (IsOn(HyxDiagArcTooShort) || mayBeShortBorder) status = FindCollapse(found);
  // One arc with its ends apart settles that the form isn't short. A single form is both the first
  // and the last.
  if (isFirst && found.areEndsApart) summary.isFirstFormShort = false;
  if (isLast && found.areEndsApart) summary.isLastFormShort = false;

  // A short arc has no useful tangents, so this check and several below leave it out.
  if (status == 0 && IsOn(HyxDiagExtNullTangent) && !found.isShort) status = FindNullTangents(found);
  const bool hasNullTangent = found.HasNullTangent();   // the search for cusps may find others, which hinder no check
  if (status == 0 && IsOn(HyxDiagCuspInsideAnArc)) {
    // The plain search also runs on short arcs, while the listing needs an arc with a length and
    // with tangents at both ends.
    if (!_ListsInnerCusps) status = FindInnerCusp(found);
    else if (!found.isShort && !hasNullTangent) status = ListInnerCusps(found, innerCusps);
  }
  if (IsOn(HyxDiagCuspAtArcJunction)) FindCuspAtStart(found);
  if (status == 0 && IsOn(HyxDiagBadParametrisation) && !found.isShort) status = FindBadParametrisation(found);
  if (IsOn(HyxDiagControlPointsOutOfSpace)) FindPointsOutside(found);
  if (status == 0 && IsOn(HyxDiagMicroCurvatureRadius) && !found.isShort && !hasNullTangent)
    status = FindTinyBend(found);
  return status;
}

// Goes from the cheapest test to the dearest: the distance of the ends, the length of the control
// polygon, then the measured arc. Ends farther apart than the limit rule out a collapse at once.
int HyxFrFBezierCrvAnalysis::FindCollapse(Case& found) {
  const double limit = _Limits[HyxDiagArcTooShort];
  const auto points = PointsOf(found.form, found.arc);
  found.areEndsApart = !(_Support.PlaceOf(points.front()).DistanceTo(_Support.PlaceOf(points.back())) <= limit);
  if (found.areEndsApart) return 0;
  // In space an arc is no longer than its control polygon, so a short polygon settles it. A long
  // one doesn't, since it may fold around a short arc.
  found.isShort = PolygonLength(found) < limit;
  if (found.isShort) return 0;
  const int status = SubdArcAndEstimateLength(found.form, found.arc);
  found.isShort = status == 0 && ArcLength(found) < limit;
  return status;
}

// Over [0, 1] the derivative at an end of a Bezier arc is `degree` times the leg there: in degree
// 3, a first leg of 0.2 gives 0.6.
std::pair<double, double> HyxFrFBezierCrvAnalysis::EndSpeeds(const Case& found) const {
  const auto points = PointsOf(found.form, found.arc);
  return {_Degree * points[1].DistanceTo(points[0]), _Degree * points[_Degree].DistanceTo(points[_Degree - 1])};
}

// Compares the end derivatives, on an arc over [0, 1], with the length of the arc. That of the control polygon serves
// as long as it gives ordinary ratios.
int HyxFrFBezierCrvAnalysis::FindNullTangents(Case& found) {
  const auto [start, end] = EndSpeeds(found);
  // The points are there if FindCollapse has just measured this arc. Its length then serves for
  // both ratios.
  const bool isMeasured = !_SubdividedPoints.empty();
  const double length = isMeasured ? ArcLength(found) : PolygonLength(found);
  // A measured length near 0 can't be divided by.
  if (isMeasured && length < FormTolerance().AbsoluteEpsilon()) return CannotCheck;

  double startRatio = start / length, endRatio = end / length;
  const bool isShort = !isMeasured && length < _Limits[HyxDiagArcTooShort];
  // In degree 3, a first leg of 0.1 in a polygon of length 10 gives 0.3 / 10 = 0.03. That is below
  // 0.1, so the arc is measured before its start is judged.
  const bool isStartTrusted = isMeasured || IsOrdinary(startRatio), isEndTrusted = isMeasured || IsOrdinary(endRatio);
  if (!isShort && !(isStartTrusted && isEndTrusted)) {
    const int status = SubdArcAndEstimateLength(found.form, found.arc);
    if (status != 0) return status;
    // Only the ratio that wasn't trusted is replaced. The other keeps the length of the polygon.
    if (!isStartTrusted) startRatio = start / ArcLength(found);
    if (!isEndTrusted) endRatio = end / ArcLength(found);
  }

  const double limit = _Limits[HyxDiagExtNullTangent];
  // An arc with a short polygon has null tangents at both ends, whatever its ratios.
  found.hasNullStart = isShort || startRatio < limit;
  found.hasNullEnd = isShort || endRatio < limit;
  const size_t index = IndexOf(found.form, found.arc);
  if (found.hasNullStart) _StartTangentFlags[index] = 0;
  if (found.hasNullEnd) _EndTangentFlags[index] = 0;
  return 0;
}

// A curve with a cusp has a control polygon that turns back. Only then the polygon is brought nearer to the curve.
int HyxFrFBezierCrvAnalysis::FindInnerCusp(Case& found) {
  // A cosine below 0 is a turn of more than 90 degrees between two legs. Without one the arc
  // passes and isn't measured for this.
  if (!TurnsSharper(PointsOf(found.form, found.arc), 0)) return 0;
  const int status = SubdArcAndEstimateLength(found.form, found.arc);
  if (status != 0) return status;
  // Success doesn't promise points: an arc whose length was known already isn't subdivided again.
  if (_SubdividedPoints.empty()) return CannotCheck;
  // The finer polygon turns less at each point of a smooth arc, so a smaller angle than before is
  // enough to show a cusp.
  found.hasInnerCusp = TurnsSharper(_SubdividedPoints, _Limits[HyxDiagCuspInsideAnArc]);
  if (found.hasInnerCusp) HyxQelOutput::GetOut() << " Inner cusp detected\n";
  return 0;
}

bool HyxFrFBezierCrvAnalysis::TurnsSharper(std::span<const HyxMathPoint> polygon, double cosine) const {
  // One object sees the legs in order, as each call passes a single leg and the turn needs the
  // direction before it.
  HyxPolygonTurns turns(FormTolerance().AbsoluteEpsilon());
  for (size_t i = 1; i < polygon.size(); ++i)
    if (turns.Next(polygon[i] - polygon[i - 1]).cosine < cosine) return true;
  return false;
}

// Compares the first leg of the arc with the last one before it. An arc without any length leaves this to the next one.
void HyxFrFBezierCrvAnalysis::FindCuspAtStart(Case& found) const {
  const double nullLength = FormTolerance().AbsoluteEpsilon();
  const auto after = FirstDirection(PointsOf(found.form, found.arc), nullLength);
  // The first arc has none before it, so it gets no cusp at its start, also if the curve is
  // closed.
  for (int arc = found.arc - 1; after && arc >= 0; --arc) {
    const auto back = FirstDirection(PointsOf(found.form, arc) | std::views::reverse, nullLength);
    if (!back) continue;
    // The direction before the junction is taken backwards, hence the minus. A straight passage
    // gives the cosine 1, a full reversal -1, which is below -0.85.
    found.hasCuspAtStart = -(*back * *after) < _Limits[HyxDiagCuspAtArcJunction];
    return;
  }
}

int HyxFrFBezierCrvAnalysis::FindBadParametrisation(Case& found) {
  const int status = SubdArcAndEstimateLength(found.form, found.arc);
  if (status != 0) return status;
  const HyxTolerance& tolerance = FormTolerance();
  const double limit = _Limits[HyxDiagBadParametrisation];
  // The polygon is the divisor below, and the limit is one too in 1 / limit. Where either is
  // nearly 0 the check gives up, which ends the whole Run.
  if (PolygonLength(found) < tolerance.AbsoluteEpsilon()) return CannotCheck;
  if (limit < (_IsScaledLevel ? tolerance.RelativeEpsilon() : tolerance.AbsoluteEpsilon())) return CannotCheck;
  const double ratio = ArcLength(found) / PolygonLength(found);
  // With the limit 10, an arc of length 0.5 in a polygon of length 6 has the ratio 0.083 and is
  // bad. A NaN is bad as well.
  found.isBadlyParametrised = !(ratio >= 1 / limit && ratio <= limit);
  return 0;
}

// The space is a cube around the origin that reaches as far as the limit along each axis, faces
// included. A point with a NaN coordinate lies outside.
void HyxFrFBezierCrvAnalysis::FindPointsOutside(Case& found) const {
  const auto isInside = [bound = _Limits[HyxDiagControlPointsOutOfSpace]](const HyxMathPoint& p) {
    return std::abs(p.x) <= bound && std::abs(p.y) <= bound && std::abs(p.z) <= bound;
  };
  found.isOutOfSpace = !std::ranges::all_of(PointsOf(found.form, found.arc), isInside);
}

int HyxFrFBezierCrvAnalysis::FindTinyBend(Case& found) {
  _SubdivisionDepth = TinyBendDepth;
  SubdArcAndEstimateLength(found.form, found.arc);
  if (_SubdividedPoints.empty()) return CannotCheck;
  // Which points count as one is decided by the tolerance of the factory here, while the cusp
  // checks use that of the forms.
  found.hasTinyBend = HasTinyBend(_SubdividedPoints, _Limits[HyxDiagMicroCurvatureRadius], FactoryTolerance());
  return 0;
}

double HyxFrFBezierCrvAnalysis::PolygonLength(Case& found) const {
  // Several checks ask for this length, so the case keeps it. It is an optional, as 0 is a proper
  // length.
  if (!found.polygonLength) found.polygonLength = _Support.MeasureLength(PointsOf(found.form, found.arc));
  return *found.polygonLength;
}

// Measures an arc once. A known length returns 0 at once and leaves _SubdividedPoints as they are,
// perhaps empty, so callers that need the points must look for them. If the halving fails, the
// length stays unknown and a later call tries again.
int HyxFrFBezierCrvAnalysis::SubdArcAndEstimateLength(int form, int arc) {
  const size_t index = IndexOf(form, arc);
  if (_ArcLengths[index] != UnknownLength) return 0;
  const int status = HyxFrFBezierSubdivision::Halve(PointsOf(form, arc), _SubdivisionDepth, _SubdividedPoints);
  if (status != 0) return status;
  _ArcLengths[index] = HyxControlPointSupport().MeasureLength(_SubdividedPoints);
  // Noted so that ForgetArcLengths can reset just the measured arcs.
  _MeasuredArcs.push_back(index);
  return 0;
}

void HyxFrFBezierCrvAnalysis::ForgetArcLengths() {
  _SubdividedPoints.clear();
  for (const size_t index : _MeasuredArcs) _ArcLengths[index] = UnknownLength;
  _MeasuredArcs.clear();
}

// A border form is short if no arc has its ends apart, and all arcs together are no longer than the limit.
int HyxFrFBezierCrvAnalysis::CheckBorderForms(Summary& summary) {
  const struct {
    bool mayBeShort;
    // The first form adds 1 to the info and the last one 2, so 3 means both, as for a single form
    // that is short.
    int form, info;
  } borders[] = {{summary.isFirstFormShort, 0, 1}, {summary.isLastFormShort, _NbForms - 1, 2}};
  for (const auto& [mayBeShort, form, info] : borders) {
    if (!mayBeShort) continue;
    double length;
    // The arcs may each have passed as closed and still add up to a length, so the sum is
    // compared.
    const int status = GetCrvLengthApprox(form, length);
    if (status != 0) return status;
    if (length < _Limits[HyxDiagDegenBorderForm]) _DegenBorderInfo += info;
  }
  // The info serves as the count, since Run only asks whether it is above 0.
  summary.counts[HyxDiagDegenBorderForm] = _DegenBorderInfo;
  return 0;
}
