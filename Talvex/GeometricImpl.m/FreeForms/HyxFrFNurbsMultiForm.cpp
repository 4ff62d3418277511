// The class itself, and the multi-forms that are made from polynomials, point sets, curves and other multi-forms.
#include "HyxFrFNurbsMultiForm.h"
#include "../Forms/HyxRefuseInput.h"
#include "HyxBezierJoins.h"
#include "HyxDebuggerHooks.h"
#include "HyxFrFUtiPolynomialBasis.h"
#include "HyxMathSetOfPoints.h"
#include "HyxNurbsCurve.h"
#include "HyxPolynomialKnots.h"

namespace {

const HyxTolerance& ToleranceOf(const HyxMathNurbsMultiForm& forms) {
  const HyxTolerance* tolerance;
  forms.GetTolerance(tolerance);
  return *tolerance;
}

// The set may hold more points than needed, and the rest is ignored. The product is formed as long
// long, so large counts don't overflow before the comparison.
std::vector<HyxMathPoint> FirstPoints(const HyxMathSetOfPoints& set, int pointCount, int formCount) {
  const long long count = 1LL * pointCount * formCount;
  if (count > set.GetNumberOfPoints())
    HyxRefuseInput("HyxFrFNurbsMultiForm", "GeoObIntPointCount", set.GetNumberOfPoints(), count);
  std::vector<HyxMathPoint> points(count);
  for (int i = 0; i < count; ++i) points[i] = set.GetPoint(i);
  return points;
}

}

HyxFrFNurbsMultiForm::HyxFrFNurbsMultiForm(const HyxMathNurbsMultiForm& other)
    : HyxMathNurbsMultiForm(other.GetSoftwareConfiguration(), ToleranceOf(other)) {
  // A source without knots gives an empty multi-form that still has its tolerance.
  if (!other.GetKnotVector()) return;
  Set(other.GetControlPoints(), other.IsRational(), other.GetKnotVector(), other.GetDimension(),
      other.GetNumberOfForms(), other.GetWeights(), nullptr);
  // Set is given neither limits nor an index offset, so a source that has them is reported to the
  // debugger hook.
  if (other.IsLimited() || other.GetIndexOffset() != 0) hyxqelerrordebugoneshotormore(this);
}

HyxFrFNurbsMultiForm::HyxFrFNurbsMultiForm(HyxSoftwareConfiguration* configuration, int arcCount, int dimension,
                                           int degree, const double* coefficients, const HyxTolerance& tolerance)
    : HyxMathNurbsMultiForm(configuration, tolerance) {
  if (!coefficients) HyxQelnull();
  if (arcCount < 1 || dimension < 1 || dimension > 3) Refuse();
  HyxKnotVector knots = HyxPolynomialKnots(arcCount, degree, tolerance);
  const std::unique_ptr<HyxMathPoint[]> points(FromPolynomialBasisToNurbsBasis(&knots, dimension, coefficients, 0));
  // Read before the knots are moved away below, because the end of the point range depends on it.
  const int count = knots.GetNumberOfControlPoints();
  _Dimension = dimension;
  _NumberOfForms = 1;
  SetNewControlPoints(std::move(knots), {points.get(), points.get() + count}, {});
}

HyxFrFNurbsMultiForm::HyxFrFNurbsMultiForm(HyxSoftwareConfiguration* configuration, const HyxMathNurbsMultiForm& source,
                                           int side, int mode, int order, const HyxTolerance& tolerance)
    : HyxMathNurbsMultiForm(configuration, tolerance) {
  constexpr int firstSide = 1, mirroring = -1;
  // Order 0, 1 or 2 takes the outermost 1, 2 or 3 forms on one side, so the source must have at
  // least order + 1.
  if (order < 0 || order > 2 || source.GetNumberOfForms() <= order) Refuse();
  if (source.IsLimited()) hyxqelerrordebugoneshotormore(this);
  // Side 1 counts from the first form, any other side from the last: with 5 forms, j = 1, 2, 3
  // gives 5, 4, 3.
  const auto formOf = [&](int j) { return side == firstSide ? j : source.GetNumberOfForms() + 1 - j; };

  const int count = source.GetNumberOfCPsByForm();
  std::vector<HyxMathPoint> points;
  std::vector<double> weights;
  for (int i = 1; i <= count; ++i) {
    for (int j = 1; j <= order + 1; ++j) {
      points.push_back(source.GetOneControlPoint(i, formOf(j)));
      if (source.IsRational()) weights.push_back(source.GetOneWeight(i, formOf(j)));
    }
    // Without mirroring, the copied forms stay as they are; with order 0 there is just the border,
    // which mirrors onto itself.
    if (mode != mirroring || order == 0) continue;
    // Points at the row just added. It is valid until the next push_back, which comes in the next
    // round at the earliest.
    HyxMathPoint* const copied = &points[points.size() - (order + 1)];
    const HyxMathPoint second = copied[1];
    // Reflects the second point through the border point: a coordinate of 5 on the border and 3
    // inside gives 5 + (5 - 3) = 7. Weights are copied unchanged.
    copied[1] = copied[0] + (copied[0] - second);
    // The third point depends on the original second one, saved above because copied[1] is already
    // overwritten. The old third point goes in as a copy, since its place also receives the
    // result.
    if (order == 2) C2BezPt(HyxMathPoint(copied[2]), second, copied[0], copied[1], copied[2], tolerance);
  }
  _Dimension = source.GetDimension();
  _NumberOfForms = order + 1;
  _IndexOffset = source.GetIndexOffset();
  SetNewControlPoints(HyxKnotVector(HyxRequired(source.GetKnotVector())), std::move(points), std::move(weights));
}

HyxFrFNurbsMultiForm::HyxFrFNurbsMultiForm(HyxSoftwareConfiguration* configuration, const HyxNurbsCurve** curves,
                                           int count, const HyxTolerance& tolerance)
    : HyxMathNurbsMultiForm(configuration, tolerance) {
  if (!curves || count < 1) HyxQelnull();
  const int pointCount = HyxRequired(curves[0]).GetNumberOfControlPoints();
  bool isRational = false;
  // All curves are checked before anything is stored, and one rational curve makes the whole
  // multi-form rational.
  for (int j = 0; j < count; ++j) {
    const int otherCount = HyxRequired(curves[j]).GetNumberOfControlPoints();
    if (otherCount != pointCount) HyxRefuseInput("HyxFrFNurbsMultiForm", "GeoObIntUnlikeForms", pointCount, otherCount);
    isRational = isRational || curves[j]->IsRational();
  }
  // The knots of the first curve serve for all. The loop above compares just the numbers of
  // control points, so equal knots are up to the caller.
  TakeKnotsAndOffset(HyxKnotVector(HyxRequired(curves[0]->GetKnotVector())));
  // A single curve keeps its index offset and original degree. Several curves share one vector, so
  // the offsets start at 0 and the current degree counts as the original one.
  if (count > 1) {
    _IndexOffset = 0;
    _KnotVector->SetRightIndexOffset(0);
    _KnotVector->SetOriginalDegree(_KnotVector->GetDegree());
  }

  _NumberOfForms = count;
  // Sized before the loop, which writes straight into the places that Position gives. The weights
  // stay empty unless a curve is rational.
  _ControlPoints.resize(static_cast<size_t>(pointCount) * count);
  _Weights.resize(isRational ? _ControlPoints.size() : 0);
  for (int j = 1; j <= count; ++j) {
    const HyxNurbsCurve& curve = *curves[j - 1];
    for (int i = 1; i <= pointCount; ++i) {
      curve.GetOneControlPoint(i, _ControlPoints[Position(i, j)]);
      if (isRational) _Weights[Position(i, j)] = curve.GetOneWeight(i);
    }
  }
}

HyxFrFNurbsMultiForm::HyxFrFNurbsMultiForm(HyxSoftwareConfiguration* configuration, const HyxMathSetOfPoints* points,
                                           int pointCount, int formCount, const HyxTolerance& tolerance)
    : HyxMathNurbsMultiForm(configuration, tolerance) {
  if (!points) HyxQelnull();
  // Two points are the least for a curve of degree 1; the knots below are made for one arc through
  // pointCount - 1, so 4 points give a cubic.
  if (pointCount < 2 || formCount < 1) Refuse();
  HyxKnotVector knots(tolerance, pointCount - 1);
  _NumberOfForms = formCount;
  SetNewControlPoints(std::move(knots), FirstPoints(*points, pointCount, formCount), {});
}

HyxFrFNurbsMultiForm::HyxFrFNurbsMultiForm(HyxSoftwareConfiguration* configuration, const HyxMathSetOfPoints* points,
                                           int isRational, const HyxKnotVector* knots, int dimension, int formCount,
                                           const double* weights, const HyxTolerance& tolerance)
    : HyxMathNurbsMultiForm(configuration, tolerance) {
  if (!points || !knots) HyxQelnull();
  if (dimension < 1 || dimension > 3 || formCount < 1) Refuse();
  // The knots decide how many points each form takes. They are copied into one block because Set
  // reads them through a pointer, which has to last for that call alone.
  const std::vector<HyxMathPoint> all = FirstPoints(*points, knots->GetNumberOfControlPoints(), formCount);
  Set(all.data(), isRational, knots, dimension, formCount, weights, nullptr);
}

// As in the bipar, the constructors go on without a return after a refusal, so this must not come
// back to them.
void HyxFrFNurbsMultiForm::Refuse(const char* file, int line) { HyxRefuseUnsuited("HyxFrFNurbsMultiForm", file, line); }

extern "C" void HyxFrFNurbsMultiFormFreeLastUnConstructedObject() {}
