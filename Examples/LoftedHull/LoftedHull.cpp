// A surface through three curves that have nothing in common but their direction: neither the degree, nor the number of
// control points, nor the range of their parameters.
#include "HyxTalvex.h"
#include <cstdio>
#include <vector>

namespace {

HyxNurbsCurve* CreateCurve(HyxGeoFactory& factory, const HyxKnotVector& knots,
                           const std::vector<HyxMathPoint>& points) {
  const HyxMathSetOfPoints controlPoints(static_cast<int>(points.size()), points.data());
  return factory.CreateNurbsCurve(knots, /*isRational*/ 0, controlPoints, /*weights*/ nullptr, HyxParameterizationNew);
}

// Half the sections of a hull, from the keel up: a straight stem, a curved bow and a flat middle with a sharper turn.
std::vector<const HyxNurbsCurve*> CreateSections(HyxGeoFactory& factory) {
  const HyxKnotVector straight(/*degree*/ 1, /*isPeriodic*/ 0, /*arcCount*/ 1, /*start*/ 0, /*step*/ 50);
  const HyxKnotVector curved(/*degree*/ 2, /*isPeriodic*/ 0, /*arcCount*/ 1, /*start*/ 0, /*step*/ 70);
  const HyxKnotVector turning(/*degree*/ 3, /*isPeriodic*/ 0, /*arcCount*/ 3, /*start*/ 0, /*step*/ 30);
  return {
      CreateCurve(factory, straight, {{0, 0, 10}, {0, 5, 60}}),
      CreateCurve(factory, curved, {{80, 0, 2}, {80, 25, 10}, {80, 30, 60}}),
      CreateCurve(factory, turning,
                  {{200, 0, 0}, {200, 20, 0}, {200, 38, 2}, {200, 40, 15}, {200, 40, 40}, {200, 40, 60}}),
  };
}

// The sections side by side, as forms of one multi-form. For that they need one degree and one knot vector, which
// changes none of their shapes.
HyxFrFNurbsMultiForm Gather(const std::vector<const HyxNurbsCurve*>& curves, const HyxTolerance& tolerance,
                            HyxSoftwareConfiguration* newest) {
  std::vector<HyxFrFNurbsMultiForm> forms;
  for (const HyxNurbsCurve* curve : curves) {
    const HyxCrvLimits limits = curve->GetLimits();
    forms.emplace_back(newest, curve, &limits, tolerance);
  }
  HyxFrFHomogenization(forms.data(), static_cast<int>(forms.size()), /*bipars*/ nullptr, 0, nullptr, HyxSkillRun);

  HyxFrFNurbsMultiForm sections;
  for (const HyxFrFNurbsMultiForm& form : forms) sections.AddForms(form);
  return sections;
}

// The largest distance between a curve and the line of the surface at this u, at corresponding parameters.
double GapBetween(const HyxNurbsCurve& curve, const HyxNurbsSurface& surface, double u) {
  constexpr int steps = 100;
  const HyxSurParam start = surface.GetStartLimit(), end = surface.GetEndLimit();
  double gap = 0;
  for (double i = 0; i <= steps; ++i) {
    const HyxMathPoint onCurve = curve.EvalPoint(HyxCrvParam(i / steps, curve.GetLimits()));
    const double v = std::lerp(start.GetParamV(), end.GetParamV(), i / steps);
    gap = std::max(gap, onCurve.DistanceTo(surface.EvalPoint(surface.CreateParam(u, v))));
  }
  return gap;
}

}

int main() {
  HyxGeoFactory* factory = HyxCreateQelContainer();
  const HyxKept<HyxSoftwareConfiguration> newest(HyxCreateSoftwareConfiguration(HyxNewestRules));
  const std::vector<const HyxNurbsCurve*> curves = CreateSections(*factory);
  const HyxFrFNurbsMultiForm sections = Gather(curves, factory->GetToleranceObject(), newest.get());
  std::printf("%d curves now have %d control points each, and the degree %d.\n", sections.GetNumberOfForms(),
              sections.GetNumberOfCPsByForm(), sections.GetKnotVector()->GetDegree());

  // The sections run along v. Across them, in u, the surface has a knot at each section.
  const HyxNurbsSurface* hull = sections.InterpolToNurbsSurface(factory, /*knots*/ nullptr, /*endTangents*/ nullptr,
                                                                /*surface*/ nullptr);
  for (size_t i = 0; i < curves.size(); ++i) {
    const double u = hull->GetKnotVectorU()->GetKnots()[i];
    std::printf("At u = %7.3f the surface misses curve %zu by %.9f mm.\n", u, i + 1, GapBetween(*curves[i], *hull, u));
  }
  const HyxMathPoint between = hull->EvalPoint(HyxSurParam(0.7, 0.5, hull->GetLimits()));
  std::printf("Between them it passes through (%.3f, %.3f, %.3f).\n", between.x, between.y, between.z);

  HyxCloseQelContainer(factory);
}
