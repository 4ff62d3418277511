#include "HyxMathPolynomXY.h"
#include "HyxMathSearch.h"
#include "HyxTolerance.h"
#include "NsPerItem.h"

// The image of one coordinate of a patch: three make its box.
static void MeasureImage(benchmark::State& state, const HyxMathFunctionXY& coordinate) {
  const HyxMathInterval unit(0, 1);
  for (auto _ : state) {
    double low, high;
    ComputeOptimalImageFunctionXY(&coordinate, unit, unit, HyxGetDefaultTolerance(),
                                  HyxMathAttrScaleOption({1}, {1, 1}), low, high);
    benchmark::DoNotOptimize(low + high);
  }
  ReportNsPerItem(state);
}

static void ImageOfBicubicPatch(benchmark::State& state) {
  // The patch has a hill and a valley inside.
  const double c[] = {0, 30, -90, 60, 20, 10, 40, -70, -50, 90, 20, -10, 30, -80, -20, 50};
  MeasureImage(state, HyxMathPolynomXY(3, 3, c));
}
BENCHMARK(ImageOfBicubicPatch);

// Along a direction in which an eighth of a sphere has its highest point inside.
static void ImageOfSpherePatch(benchmark::State& state) {
  // The quarter circle (1 - t^2, 2 t) / (1 + t^2) in u, and likewise in v.
  const double x[] = {1, 0, -1}, y[] = {0, 2, 0}, w[] = {1, 0, 1};
  double numerator[9], denominator[9];
  for (int a = 0; a < 3; ++a) {
    for (int b = 0; b < 3; ++b) {
      numerator[3 * a + b] = 100 * (0.48 * x[a] * x[b] + 0.64 * y[a] * x[b] + 0.6 * w[a] * y[b]);
      denominator[3 * a + b] = w[a] * w[b];
    }
  }
  MeasureImage(state,
               HyxMathFractionXYDel(new HyxMathPolynomXY(2, 2, numerator), new HyxMathPolynomXY(2, 2, denominator),
                                    HyxGetDefaultTolerance(), nullptr, 1));
}
BENCHMARK(ImageOfSpherePatch);
