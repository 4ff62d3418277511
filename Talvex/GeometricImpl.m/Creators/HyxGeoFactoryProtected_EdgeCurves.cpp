// The creators of edge curves.
#include "HyxCrvLimits.h"
#include "HyxEdgeCurve.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxListOfHyxCrvLimits.h"
#include "HyxListOfHyxCurves.h"
#include "HyxPointOnEdgeCurve.h"
#include <vector>

namespace {

// The part of an edge curve that lies between two points on it.
struct Stretch {
  Stretch(const HyxPointOnEdgeCurve* start, const HyxPointOnEdgeCurve* end)
      : edgeCurve(HyxRequired(start).GetEdgeCurve()) {
    AddInside(*start);
    AddInside(HyxRequired(end));
  }

  const HyxEdgeCurve* edgeCurve;
  HyxCrvLimits limits;

private:
  void AddInside(const HyxPointOnEdgeCurve& point) {
    HyxCurve* curve = nullptr;
    HyxCrvParam onCurve, position;
    for (int i = 0; i < point.GetNumberOfCurves(); ++i) {
      point.GetCurveAndParam(i, curve, onCurve);
      edgeCurve->GetEquivalentParam(onCurve, curve, edgeCurve, position);
      limits.AddInside(position);
    }
    if (curve) return;
    point.GetParam(edgeCurve, position);
    limits.AddInside(position);
  }
};

}

HyxSimCurve* HyxGeoFactoryProtected::CreateSimCurve(HyxListPtrHyxCurve& curves, HyxRawCollint& orientations,
                                                    double tolerance) {
  std::vector<HyxCrvLimits> limits;
  for (const HyxCurve* curve : curves) limits.push_back(HyxRequired(curve).GetLimits());
  HyxListPtrHyxCrvLimits ofCurves;
  for (HyxCrvLimits& ofCurve : limits) ofCurves.Append(&ofCurve);
  return CreateSimCurveBasic(curves, ofCurves, orientations, tolerance);
}

HyxSimCurve* HyxGeoFactoryProtected::CreateSimCurve(HyxListPtrHyxCurve& curves, double tolerance) {
  HyxRawCollint orientations;
  orientations.Size(curves.Size(), 1);
  return CreateSimCurve(curves, orientations, tolerance);
}

HyxSimCurve* HyxGeoFactoryProtected::CreateSimCurve(HyxCurve* curve) {
  HyxListPtrHyxCurve curves;
  curves.Append(curve);
  return CreateSimCurve(curves, /*tolerance=*/0);
}

HyxMergedCurve* HyxGeoFactoryProtected::CreateMergedCurve(const HyxCurve* first, const HyxCurve* second) {
  const HyxCrvLimits ofSecond = second ? second->GetLimits() : HyxCrvLimits();
  return CreateMergedCurveBasic(first, HyxRequired(first).GetLimits(), second, ofSecond);
}

HyxMergedCurve* HyxGeoFactoryProtected::CreateMergedCurve(const HyxPointOnEdgeCurve* firstStart,
                                                          const HyxPointOnEdgeCurve* firstEnd,
                                                          const HyxPointOnEdgeCurve* secondStart,
                                                          const HyxPointOnEdgeCurve* secondEnd) {
  const Stretch first(firstStart, firstEnd), second(secondStart, secondEnd);
  return CreateMergedCurveBasic(first.edgeCurve, first.limits, second.edgeCurve, second.limits);
}

HyxMergedCurve* HyxGeoFactoryProtected::CreateMergedCurve(const HyxPointOnEdgeCurve* firstStart,
                                                          const HyxPointOnEdgeCurve* firstEnd,
                                                          const HyxPointOnEdgeCurve* secondStart,
                                                          const HyxPointOnEdgeCurve* secondEnd,
                                                          const HyxMathSetOfPointsND& couples, double tolerance) {
  const Stretch first(firstStart, firstEnd), second(secondStart, secondEnd);
  return CreateMergedCurveBasic(first.edgeCurve, first.limits, second.edgeCurve, second.limits, couples, tolerance);
}

HyxMergedCurve* HyxGeoFactoryProtected::CreateMergedCurve(const HyxPointOnEdgeCurve* firstStart,
                                                          const HyxPointOnEdgeCurve* firstEnd, const HyxCurve* second,
                                                          const HyxCrvLimits& secondLimits) {
  const Stretch first(firstStart, firstEnd);
  return CreateMergedCurveBasic(first.edgeCurve, first.limits, second, secondLimits);
}
