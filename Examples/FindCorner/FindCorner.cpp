// The outline of a gutter has a corner between its knots. The program finds it, and measures by how much the direction
// of the curve jumps there.
#include "HyxTalvex.h"
#include <cstdio>
#include <memory>

namespace {

// Two waves that meet in a corner, at (50, 0, 0). A cubic curve is smooth at a knot of multiplicity 1, as at 30. At one
// of multiplicity 3, as at 60, it passes through a control point and may have a corner.
HyxNurbsCurve* CreateGutter(HyxGeoFactory& factory) {
  const double knots[] = {0, 30, 60, 90};
  const int multiplicities[] = {4, 1, 3, 4};
  const HyxMathPoint points[] = {{0, 0, 0},  {10, 10, 0}, {25, 15, 0}, {40, 10, 0},
                                 {50, 0, 0}, {60, 10, 0}, {70, 10, 0}, {80, 0, 0}};
  const HyxKnotVector knotVector(/*degree*/ 3, /*isPeriodic*/ 0, /*knotCount*/ 4, knots, multiplicities);
  return factory.CreateNurbsCurve(knotVector, /*isRational*/ 0, HyxMathSetOfPoints(8, points), /*weights*/ nullptr,
                                  HyxParameterizationNew);
}

void ShowCorners(const HyxCurve* curve, HyxSoftwareConfiguration* newest) {
  const std::unique_ptr<HyxCrvContAnalysis> analysis(HyxCreateCrvContAnalysis(newest, curve, curve->GetLimits()));
  analysis->SetMaxOrder(1);   // corners, but no jumps of the curvature
  analysis->ActivateJumpMeasure();
  if (analysis->Run() != 0) {
    std::printf("This kind of curve can't be analysed.\n");
    return;
  }
  for (int i = 0; i < analysis->GetNumberOfDiscontinuities(); ++i) {
    int order;
    double jump;
    HyxCrvParam where;
    analysis->GetDiscontinuity(i, order, where, jump);
    const HyxMathPoint point = curve->EvalPoint(where);
    std::printf("There is a corner at the parameter %g, at (%g, %g, %g). The first derivative jumps by %.3f.\n",
                where.GetParam(), point.x, point.y, point.z, jump);
  }
}

}

int main() {
  HyxGeoFactory* factory = HyxCreateQelContainer();
  const HyxKept<HyxSoftwareConfiguration> newest(HyxCreateSoftwareConfiguration(HyxNewestRules));
  const HyxCurve* gutter = CreateGutter(*factory);
  std::printf("At its worst place, the curve has %d continuous derivatives.\n",
              HyxContinuityQuery::GetMinContinuity(gutter));
  ShowCorners(gutter, newest.get());
  HyxCloseQelContainer(factory);
}
