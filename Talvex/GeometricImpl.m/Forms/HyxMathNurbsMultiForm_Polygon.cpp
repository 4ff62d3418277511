// What the control polygons of a multi-form tell: lengths, closure and boxes.
#include "HyxArcCoefficients.h"
#include "HyxMathBox.h"
#include "HyxMathNurbsMultiForm.h"
#include "HyxSurParam.h"
#include "HyxSurface.h"

// The mean over the forms: lengths of 3 and 5 give 4. Points of one form lie _NumberOfForms apart
// in the array.
double HyxMathNurbsMultiForm::GetPolygonLength() const {
  if (_NumberOfForms < 1) return 0;
  double length = 0;
  for (size_t i = _NumberOfForms; i < _ControlPoints.size(); ++i)
    length += _ControlPoints[i].DistanceTo(_ControlPoints[i - _NumberOfForms]);
  return length / _NumberOfForms;
}

double HyxMathNurbsMultiForm::Get3DPolygonLength(double low, double high, HyxSurface* surface) const {
  // Cutting changes the knots and control points, so it is done on a copy.
  HyxMathNurbsMultiForm cut(*this);
  const double ends[] = {low, high};
  cut.ActiveSplit(ends, 0);
  if (_Dimension == 3 || !surface) return cut.GetPolygonLength();

  // Sums the chords between the surface points of neighbouring control points. This measures the
  // mapped polygon, not the curve itself.
  double length = 0;
  for (int form = 1; form <= _NumberOfForms; ++form) {
    HyxMathPoint uv = cut.GetOneControlPoint(1, form);
    HyxSurParam position = surface->CreateParam(uv.x, uv.y);
    HyxMathPoint point = surface->EvalPoint(position);
    for (int i = 2; i <= cut.GetNumberOfCPsByForm(); ++i) {
      uv = cut.GetOneControlPoint(i, form);
      position.SetParam(uv.x, uv.y);
      const HyxMathPoint next = surface->EvalPoint(position);
      length += point.DistanceTo(next);
      point = next;
    }
  }
  return length / _NumberOfForms;
}

int HyxMathNurbsMultiForm::IsClosed(double tolerance) const {
  const int last = RequiredKnotVector().GetNumberOfControlPoints();
  constexpr double leastLengthOverGap = 10;   // however large the tolerance, a gap is at most a tenth of the length
  // With a tolerance of 0.1 and a mean length of 0.5 the gap is 0.05. The negated comparison below
  // makes a NaN distance count as open.
  const double gap = std::min(tolerance, GetPolygonLength() / leastLengthOverGap);
  for (int form = 1; form <= _NumberOfForms; ++form)
    if (!(GetOneControlPoint(1, form).SquareDistanceTo(GetOneControlPoint(last, form)) <= gap * gap)) return 0;
  return 1;
}

int HyxMathNurbsMultiForm::ArcBox(int arc, double margin, HyxMathBox& box, int exact) const {
  const HyxKnotVector& knots = RequiredKnotVector();
  box.SetExtremities(0, 0, 0, 0, 0, 0);
  if (arc < 1 || arc > knots.GetNumberOfArcs()) return 1;

  // Bezier points enclose the arc more tightly than its control points. The weights are needed
  // just for converting to them.
  const bool refines = exact && HyxNeedsBezierPoints(knots, arc);
  HyxArcCoefficients points(GetControlPoints(), refines ? GetWeights() : nullptr, HyxGridRange::OfArc(knots, arc),
                            {0, _NumberOfForms, _NumberOfForms});
  if (refines) points.ToBezier(HyxArcCoefficients::AlongU, knots, arc);
  box = points.GetBox(margin);
  return 0;
}

int HyxMathNurbsMultiForm::ComputeMFMaxBox(double margin, HyxMathBox& box) const {
  box.SetExtremities(0, 0, 0, 0, 0, 0);
  if (_ControlPoints.empty()) return 1;
  // Without this the zero box set above would pull the origin into the result.
  box.SetEmpty();
  for (const HyxMathPoint& point : _ControlPoints) box.AddInside(point);
  box.Inflate(margin);
  // Must follow Inflate, which would otherwise leave a flat box with a thickness in z.
  if (_Dimension != 3) {
    box.Low.z = 0;
    box.High.z = 0;
  }
  return 0;
}
