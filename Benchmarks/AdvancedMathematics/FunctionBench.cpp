/*
 * Times the evaluation of a cubic in one variable, and of two functions of two variables: a single
 * bicubic polynomial and a piecewise rational surface. Evaluate, EvaluateGrid and Range hold the
 * timed loops for points, grids and intervals, and the small functions at the end pair each loop
 * with each function. Making a function happens before its loop starts, so that only evaluation is
 * counted.
 */
#include "HyxMathPolynomX.h"
#include "HyxMathPolynomXY.h"
#include "HyxTolerance.h"
#include "NsPerItem.h"
#include <array>

namespace {
const std::array cubic = {1.0, -0.5, 0.25, 2.0};
const std::array bicubic = {1.0, 0.2, 0.1, -0.3, 0.5, 0.1, 0.2, 0.4, -0.2, 0.3, 0.6, 0.1, 0.7, -0.1, 0.2, 0.3};

// 8 x 8 rational bicubic patches.
std::unique_ptr<HyxMathFunctionXY> RationalSurface() {
  std::vector<double> breaks;
  std::vector<HyxMathFunctionXY*> patches;
  // Eight intervals need nine breaks, 0 to 8, and the same ones serve both directions.
  for (int i = 0; i <= 8; ++i) breaks.push_back(i);
  for (int i = 0; i < 64; ++i) {
    // Numerator and denominator have equal coefficients, so the quotient is 1 wherever the
    // denominator isn't zero. The work of a fraction is still done.
    auto* const numerator = new HyxMathPolynomXY(3, 3, bicubic.data());
    auto* const denominator = new HyxMathPolynomXY(3, 3, bicubic.data());
    patches.push_back(new HyxMathFractionXYDel(numerator, denominator, HyxGetDefaultTolerance(), nullptr, 1));
  }
  return std::make_unique<HyxMathPiecewiseXYDel>(8, breaks.data(), 8, breaks.data(), patches.data(), nullptr, nullptr);
}

void CubicValue(benchmark::State& state) {
  const HyxMathPolynomX polynom(3, cubic.data(), 0);
  const HyxMathFunctionX& f = polynom;
  double t = 0;
  for (auto _ : state) {
    // A new parameter each time keeps the compiler from reusing the last result. The step is so
    // small that a billion turns only reach 1.
    t += 1e-9;
    benchmark::DoNotOptimize(f.Eval(t));
  }
  ReportNsPerItem(state);
}
BENCHMARK(CubicValue);

void CubicWithDerivatives(benchmark::State& state) {
  const HyxMathPolynomX polynom(3, cubic.data(), 0);
  const HyxMathFunctionX& f = polynom;
  double t = 0;
  double values[3];
  for (auto _ : state) {
    t += 1e-9;
    f.Eval(t, HyxMathMaskUpToSecond, values, values + 1, values + 2);
    benchmark::DoNotOptimize(values);
  }
  ReportNsPerItem(state);
}
BENCHMARK(CubicWithDerivatives);

void Evaluate(benchmark::State& state, const HyxMathFunctionXY& f, int mask) {
  double t = 0;
  double values[6];
  for (auto _ : state) {
    t += 1e-9;
    f.Eval(t, t, mask, values, values + 1, values + 2, values + 3, values + 4, values + 5);
    benchmark::DoNotOptimize(values);
  }
  ReportNsPerItem(state);
}

void EvaluateGrid(benchmark::State& state, const HyxMathFunctionXY& f) {
  constexpr int n = 64;
  // The value and five derivatives, each for 64 x 64 points: 6 * 4096 = 24576 numbers, one block
  // after the other.
  std::vector<double> values(6 * n * n);
  double* const out = values.data();
  for (auto _ : state) {
    f.Eval(HyxMathInterval(0, 8), n, HyxMathInterval(0, 8), n, HyxMathMaskUpToSecond, out, out + n * n, out + 2 * n * n,
           out + 3 * n * n, out + 4 * n * n, out + 5 * n * n);
    benchmark::ClobberMemory();
  }
  ReportNsPerItem(state, n * n);
}

void Range(benchmark::State& state, const HyxMathFunctionXY& f) {
  // Both intervals lie between 0 and 1, so on the rational surface they stay inside its first
  // patch.
  const HyxMathInterval u(0.25, 0.5), v(0.5, 0.75);
  for (auto _ : state) benchmark::DoNotOptimize(f.Eval(u, v, HyxGetDefaultTolerance()));
  ReportNsPerItem(state);
}

const HyxMathPolynomXY Bicubic(3, 3, bicubic.data());

void BicubicValue(benchmark::State& state) { Evaluate(state, Bicubic, HyxMathMaskValue); }
void BicubicWithDerivatives(benchmark::State& state) { Evaluate(state, Bicubic, HyxMathMaskUpToSecond); }
void BicubicGrid(benchmark::State& state) { EvaluateGrid(state, Bicubic); }
void BicubicRange(benchmark::State& state) { Range(state, Bicubic); }
// The temporary surface lives until the whole call has returned, so the reference stays valid
// during the loop.
void RationalValue(benchmark::State& state) { Evaluate(state, *RationalSurface(), HyxMathMaskValue); }
void RationalWithDerivatives(benchmark::State& state) { Evaluate(state, *RationalSurface(), HyxMathMaskUpToSecond); }
void RationalGrid(benchmark::State& state) { EvaluateGrid(state, *RationalSurface()); }
void RationalRange(benchmark::State& state) { Range(state, *RationalSurface()); }
BENCHMARK(BicubicValue);
BENCHMARK(BicubicWithDerivatives);
BENCHMARK(BicubicGrid);
BENCHMARK(BicubicRange);
BENCHMARK(RationalValue);
BENCHMARK(RationalWithDerivatives);
BENCHMARK(RationalGrid);
BENCHMARK(RationalRange);
}
