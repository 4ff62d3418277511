// The curves that a swept surface hands out: copies of those it is made of.
#include "HyxAngles.h"
#include "HyxCrvLimits.h"
#include "HyxEllipse.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxMathSetOfPoints.h"
#include "HyxNurbsCurve.h"
#include "HyxRemoveOnError.h"
#include "HyxSweptQel.h"

namespace {

HyxCurve* CopyOfEllipse(const HyxEllipse& ellipse, const HyxRange& range, const HyxMathTransformation& move,
                        HyxGeoFactoryProtected& creator) {
  const auto angleAt = [&](double t) { return ellipse.GetNaturalParamFromParam(ellipse.CreateParam(t)); };
  // Only the start is brought into the first turn. The end is found from the sweep, so the arc
  // keeps its extent: if angles 7 and 8 become a start of 0.72, the end is 1.72.
  const double start = HyxInFirstTurn(angleAt(range.low));
  const double end = start + (angleAt(range.high) - angleAt(range.low));
  return creator.CreateEllipse(ellipse.GetMajorRadius(), ellipse.GetMinorRadius(), move * ellipse.GetAxis(), start,
                               end);
}

HyxCurve* CopyOfNurbs(const HyxNurbsCurve& nurbs, const HyxMathTransformation& move, HyxGeoFactoryProtected& creator) {
  HyxMathSetOfPoints points;
  std::vector<double> weights;
  // Control points and weights are counted from 1. For a curve that isn't rational `weights` stays
  // empty, and the flag passed below tells the creator so.
  for (int i = 1; i <= nurbs.GetNumberOfControlPoints(); ++i) {
    HyxMathPoint point;
    nurbs.GetOneControlPoint(i, point);
    points.AddPoint(move * point);
    if (nurbs.IsRational()) weights.push_back(nurbs.GetOneWeight(i));
  }
  // The copy takes over the knot vector and keeps its parameterization, so CreateMovedCopy can
  // limit it with parameters of the source.
  return creator.CreateNurbsCurve(HyxRequired(nurbs.GetKnotVector()), nurbs.IsRational(), points, weights.data(),
                                  HyxParameterizationKept);
}

}

bool HyxSweptQel::CanCopyHave(const HyxRange& range, const HyxCurve& curve) {
  return HyxCurveAsShape(curve).GetArcs().range.Widened(curve.GetToleranceObject().Resolution()).Contains(range);
}

HyxCurve* HyxSweptQel::CreateMovedCopy(const HyxCurve& curve, const HyxRange& range, const HyxMathTransformation& move,
                                       HyxGeoFactory* factory) {
  // An ellipse skips the test of CanCopyHave, because CopyOfEllipse works with angles and can
  // start in another turn.
  if (curve.IsATypeOf(HyxEllipseType))
    return CopyOfEllipse(static_cast<const HyxEllipse&>(curve), range, move, CreatorOf(factory));
  if (!curve.IsATypeOf(HyxNurbsCurveType) || !CanCopyHave(range, curve)) return nullptr;
  HyxGeoFactoryProtected& creator = CreatorOf(factory);
  HyxCurve* const copy = CopyOfNurbs(static_cast<const HyxNurbsCurve&>(curve), move, creator);
  // The copy is made of the whole curve first and gets the limits of the range afterwards.
  return HyxWithLimits(creator, copy, range.low, range.high);
}
