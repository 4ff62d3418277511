/*
 * Sets up the interpolation of a bisector section and measures how far apart two of its rulings
 * are. The distance is squared, and the caches let the caller keep copies of the rulings between
 * calls.
 */
#include "HyxBissectorInterpol.h"
#include "HyxBissectorSection.h"
#include "HyxSoftwareConfiguration.h"
#include "HyxTolerance.h"

namespace {

// The point in the cache, or else the given one, which the cache then takes when it is told to.
const double* Cached(const double* point, int size, double*& cache, bool isStored) {
  // A filled cache wins over the given point, which is then ignored. The array comes from new[]
  // and passes to the caller through `cache`.
  if (!cache && isStored) {
    cache = new double[size];
    std::copy_n(point, size, cache);
  }
  return cache ? cache : point;
}

double SquareOf(double x) { return x * x; }

double SquareDistance(const double* a, const double* b) {
  double square = 0;
  for (int i = 0; i < 3; ++i) square += (a[i] - b[i]) * (a[i] - b[i]);
  return square;
}

}

// The base class takes a squared tolerance: a resolution of 0.001 gives 0.0001 squared, or 1e-8.
HyxBissectorInterpol::HyxBissectorInterpol(HyxSoftwareConfiguration* configuration, HyxBissectorSection& section,
                                           bool hasTwoCurves, const HyxTolerance& tolerance)
    : HyxMathExplicitInterpol(configuration, 6, &section, SquareOf(tolerance.Resolution() / 10), tolerance) {
  if (!hasTwoCurves) return;
  SetTolQualityFactor(0.5);
  SetHFactor(0.002);
}

double HyxBissectorInterpol::GetSquare3DDistance(const double* a, const double* b, double*& cachedA, double*& cachedB,
                                                 unsigned char storeA, unsigned char storeB) {
  const int level = GetQelLevel(_Configuration, "HyxBissectorInterpol::GetSquare3DDistance");
  const bool comparesEnds = level >= HyxQelVersionLevel_PCurvesOffset_BestQuality;
  // A cache filled with 3 values has no end to read at offset 3, so one cache must not serve
  // levels on both sides of this limit.
  const int size = comparesEnds ? 6 : 3;
  a = Cached(a, size, cachedA, storeA);
  b = Cached(b, size, cachedB, storeB);
  const double ofStarts = SquareDistance(a, b);
  return comparesEnds ? std::max(ofStarts, SquareDistance(a + 3, b + 3)) : ofStarts;
}
