// The creators of edge curves.
#include "HyxCrvLimits.h"
#include "HyxCurve.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxListOfHyxCrvLimits.h"
#include "HyxListOfHyxCurves.h"
#include <vector>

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
