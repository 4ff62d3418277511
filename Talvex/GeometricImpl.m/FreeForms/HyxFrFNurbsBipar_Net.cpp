// The control net of a bipar: read out, put on other knots, and shown in a model.
#include "HyxFrFNurbsBipar.h"
#include "HyxFrFNurbsMultiForm.h"
#include "HyxLine.h"
#include "HyxMadeObjects.h"

namespace {

// Writes the control points of neighbouring lines; at(line, i) gives them, and both count from 1.
void WriteLines(int first, int last, int lineCount, int pointCount, int orientation, HyxMathPoint* points, auto at) {
  constexpr int fromStart = 1, fromEnd = -1;
  // Checked before the orientation, so a bad range or a null array is refused even when nothing
  // would be written.
  if (std::min(first, last) < 1 || std::max(first, last) > lineCount || !points) HyxQelnull();
  // Any other orientation leaves the caller's array untouched, without an error.
  if (orientation != fromStart && orientation != fromEnd) return;
  // A first line above the last one walks downwards: from 3 to 1 the step is -1, the lines are 3,
  // 2, 1, and the loop stops at 0. The array needs room for (|last - first| + 1) * pointCount
  // points.
  const int step = first <= last ? 1 : -1;
  for (int line = first; line != last + step; line += step) {
    for (int i = 1; i <= pointCount; ++i) {
      *points = at(line, orientation == fromStart ? i : pointCount + 1 - i);
      ++points;
    }
  }
}

}

// A row has a fixed V index and runs over U, hence the swapped order of the lambda's parameters
// against GetColumnV.
void HyxFrFNurbsBipar::GetRowsU(int first, int last, HyxMathPoint* points, int orientation) const {
  WriteLines(first, last, _V.PointCount(), _U.PointCount(), orientation, points,
             [&](int iV, int iU) { return _ControlPoints[Position(iU, iV)]; });
}

void HyxFrFNurbsBipar::GetColumnV(int first, int last, HyxMathPoint* points, int orientation) const {
  WriteLines(first, last, _U.PointCount(), _V.PointCount(), orientation, points,
             [&](int iU, int iV) { return _ControlPoints[Position(iU, iV)]; });
}

// The change is made on separate forms and put back at the end, so the bipar keeps its state if
// the change raises an error.
void HyxFrFNurbsBipar::IncreaseMultiplicities(const unsigned* increments, int direction) {
  HyxMathNurbsMultiForm forms = FormsAlong(direction);
  forms.IncreaseMultiplicities(increments);
  SetGlobal(&forms, direction);
}

void HyxFrFNurbsBipar::ReduceMultiplicities(const unsigned* reductions, int direction) {
  HyxMathNurbsMultiForm forms = FormsAlong(direction);
  forms.ReduceMultiplicities(reductions);
  SetGlobal(&forms, direction);
}

void HyxFrFNurbsBipar::NormalReparametrisationForC1(int modeU, int modeV) {
  // Both multi-forms are taken before either is put back, so the run for V doesn't see the result
  // for U. The check of _Tolerance here also covers the next line.
  HyxFrFNurbsMultiForm alongU(this, AlongU, HyxRequired(_Tolerance));
  HyxFrFNurbsMultiForm alongV(this, AlongV, *_Tolerance);
  alongU.NormalReparametrisationForC1(modeU);
  alongV.NormalReparametrisationForC1(modeV);
  SetGlobal(&alongU, AlongU);
  SetGlobal(&alongV, AlongV);
}

void HyxFrFNurbsBipar::ChangeKnotVector(const HyxKnotVector* knots, int direction, int startOrder, int endOrder,
                                        HyxError** error) {
  // Stands outside the lambda, so a null tolerance isn't reported through the error argument.
  if (!_Tolerance) HyxQelnull();
  const auto change = [&] {
    HyxFrFNurbsMultiForm forms(GetSoftwareConfiguration(), this, direction, *_Tolerance);
    forms.ChangeKnotVector(knots, startOrder, endOrder);
    SetGlobal(&forms, direction);
  };
  // With an error argument a failure inside the change is handed to the caller there; without one
  // it is raised as usual.
  if (error) *error = HyxErrorRaisedBy(change);
  else change();
}

void HyxFrFNurbsBipar::VisuPoles(HyxGeoFactory* factory) const { HyxShowPoints(factory, _ControlPoints); }

void HyxFrFNurbsBipar::VisuPoles(HyxGeoFactory* factory, HyxCartesianPoint**& points, int& pointCount) const {
  HyxShowPoints(factory, _ControlPoints, points, pointCount);
}

void HyxFrFNurbsBipar::VisuPoles(HyxGeoFactory* factory, HyxCartesianPoint**& points, int& pointCount, HyxLine**& lines,
                                 int& lineCount) const {
  HyxTakeBack(HyxRequired(factory), lines, lineCount);
  VisuPoles(factory, points, pointCount);
  HyxMadeObjects<HyxLine> made(*factory);
  const double resolution = factory->GetResolution();
  const auto connect = [&](const HyxMathPoint& start, const HyxMathPoint& end) {
    // Squares are compared to spare the root. With a resolution of 0.001, poles 0.0005 apart give
    // 2.5e-7 < 1e-6 and get no line, while a distance equal to the resolution still gets one.
    const bool coincide = start.SquareDistanceTo(end) < resolution * resolution;
    made.Add(coincide ? nullptr : factory->CreateLine(start, end));
  };
  const int nU = _U.PointCount(), nV = _V.PointCount();
  // First the lines along V, then those along U. A net of 3 x 4 poles has 3 * 3 + 4 * 2 = 17
  // neighbouring pairs.
  for (int iU = 1; iU <= nU; ++iU)
    for (int iV = 2; iV <= nV; ++iV) connect(*GetOneControlPoint(iU, iV), *GetOneControlPoint(iU, iV - 1));
  for (int iV = 1; iV <= nV; ++iV)
    for (int iU = 2; iU <= nU; ++iU) connect(*GetOneControlPoint(iU, iV), *GetOneControlPoint(iU - 1, iV));
  lineCount = made.Count();
  lines = made.HandOut(lineCount);
}

void HyxFrFNurbsBipar::VisuPoles(HyxGeoFactory* factory, HyxCartesianPoint**& points, int& pointCount, int iU,
                                 int iV) const {
  const HyxMathPoint point = CheckedPole(iU, iV);
  HyxShowPoints(factory, {&point, 1}, points, pointCount);
}

void HyxFrFNurbsBipar::VisuPoles(HyxGeoFactory* factory, int iU, int iV) const {
  const HyxMathPoint point = CheckedPole(iU, iV);
  HyxShowPoints(factory, {&point, 1});
}

// Indices count from 1. The pole is returned by value, so callers can pass a span over their local
// copy.
HyxMathPoint HyxFrFNurbsBipar::CheckedPole(int iU, int iV) const {
  if (iU < 1 || iU > _U.PointCount() || iV < 1 || iV > _V.PointCount()) HyxQelnull();
  return *GetOneControlPoint(iU, iV);
}
