// A curve through a thousand measured points is far heavier than its shape needs. The program takes it out of the
// model, thins it, and puts the result back.
#include "HyxTalvex.h"
#include <cstdio>
#include <memory>

namespace {

// The edge where a pipe of radius 20 ends in one of radius 25.
HyxNurbsCurve* CreateMeasuredCurve(HyxGeoFactory* factory, HyxSoftwareConfiguration* newest) {
  constexpr int count = 1000;
  HyxMathSetOfPointsND points(3, count);
  for (int i = 0; i < count; ++i) {
    const double angle = Hyx2PI * i / (count - 1);
    const double x = 20 * std::cos(angle), y = 20 * std::sin(angle);
    const double point[] = {x, y, std::sqrt(25 * 25 - y * y)};
    points.AddPoint(point);
  }
  const HyxFrFNurbsMultiForm form(
      HyxMathNurbsMultiForm(newest, &points, /*parameters*/ nullptr, factory->GetToleranceObject()));
  return form.ConvertToNurbsCurve(factory);
}

// Takes knots out of the curve as long as no point moves by more than the tolerance. What lies outside its limits is
// gone then.
void Thin(HyxNurbsCurve* curve, double tolerance, HyxSoftwareConfiguration* newest, const HyxTolerance& ofTheFactory) {
  const HyxCrvLimits limits = curve->GetLimits();
  HyxFrFNurbsMultiForm form(newest, curve, &limits, ofTheFactory);
  const std::unique_ptr<HyxOptimiseContinuity> optimiser(CreateMultiFormOptimiseContinuity(&form, tolerance));
  if (optimiser->Run() != 0) {
    std::printf("The curve stays as it is.\n");
    return;
  }
  const std::unique_ptr<HyxFrFNurbsMultiForm> thinned(optimiser->GetResultMultiForm());
  thinned->SetGlobalNurbsCurve(curve, HyxParameterizationNew);
  std::printf("No point of it has moved by more than %.6f mm.\n", optimiser->GetDeformation());
}

int CountControlPoints(const HyxNurbsCurve* curve) { return curve->GetKnotVector()->GetNumberOfControlPoints(); }

}

int main() {
  HyxGeoFactory* factory = HyxCreateQelContainer();
  // Without a configuration the oldest rules would apply, which leave more control points, and each run would write a
  // warning.
  const HyxKept<HyxSoftwareConfiguration> newest(HyxCreateSoftwareConfiguration(HyxNewestRules));
  HyxNurbsCurve* edge = CreateMeasuredCurve(factory, newest.get());
  std::printf("The measured edge has %d control points.\n", CountControlPoints(edge));
  Thin(edge, /*tolerance*/ 0.001, newest.get(), factory->GetToleranceObject());
  std::printf("Now it has %d.\n", CountControlPoints(edge));

  HyxCloseQelContainer(factory);
}
