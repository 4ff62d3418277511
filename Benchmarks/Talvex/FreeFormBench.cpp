// Free-form curves and surfaces: the cubic and the bicubic of the other benchmarks.
#include "Cubic.h"
#include "HyxFrFHomogenization.h"
#include "HyxFrFNurbsBipar.h"
#include "HyxFrFNurbsMultiForm.h"
#include "HyxGeoFactory.h"
#include "HyxMathSetOfPoints.h"
#include "HyxNurbsSurface.h"
#include "HyxQelContainerFunctions.h"
#include "NsPerItem.h"
#include <memory>

namespace {

// Answers a block of memory that has 6 MB of free heap before it. While it lives, the heap keeps that memory from turn
// to turn, where it would otherwise give it back to the system and ask for it again.
std::vector<char> GrownHeap() {
  constexpr size_t blockSize = 100000;   // small enough to lie on the heap
  const std::vector<std::vector<char>> room(60, std::vector<char>(blockSize));
  return std::vector<char>(blockSize + 1000);   // too large for a gap between them
}

// The cubic, cut into its 61 Bezier arcs, is joined again.
void FreeFormConcatenate(benchmark::State& state) {
  const HyxMathSetOfPoints points(CubicPointCount, CubicPoints(CubicPointCount).data());
  const HyxKnotVector knots = CubicKnots(CubicPointCount);
  HyxFrFNurbsMultiForm cubic(&points, 0, &knots, 3, 1, nullptr, HyxGetDefaultTolerance());
  const int arcCount = knots.GetNumberOfArcs();
  HyxFrFNurbsMultiForm** const arcs = cubic.Explode(knots.GetKnots() + 1, arcCount - 1);
  const std::vector<std::unique_ptr<HyxFrFNurbsMultiForm>> owned(arcs, arcs + arcCount);
  std::vector<const HyxFrFNurbsMultiForm*> sources(arcs, arcs + arcCount);
  std::free(arcs);
  for (auto _ : state) {
    const HyxFrFNurbsMultiForm joined(sources.data(), arcCount, 1e-6, HyxGetDefaultTolerance());
    benchmark::DoNotOptimize(joined.GetControlPoints());
  }
  ReportNsPerItem(state);
}
BENCHMARK(FreeFormConcatenate);

// 16 cubics, the inner knots of which lie between each other.
void FreeFormHomogenise(benchmark::State& state) {
  constexpr int formCount = 16;
  const HyxMathSetOfPoints points(CubicPointCount, CubicPoints(CubicPointCount).data());
  std::vector<HyxFrFNurbsMultiForm> forms;
  for (int k = 0; k < formCount; ++k) {
    HyxKnotVector knots = CubicKnots(CubicPointCount);
    for (int rank = knots.GetNumberOfKnots() - 1; rank > 1; --rank)
      knots.SetKnotValue(rank, rank - 1 + k / double{formCount});
    forms.emplace_back(&points, 0, &knots, 3, 1, nullptr, HyxGetDefaultTolerance());
  }
  const auto homogenised = [&] {
    std::vector<HyxFrFNurbsMultiForm> copies(forms);
    HyxFrFHomogenization(copies.data(), formCount, nullptr, 0, nullptr, HyxSkillRun);
    return copies;
  };
  const auto heap = GrownHeap();
  for (auto _ : state) benchmark::DoNotOptimize(homogenised());
  ReportNsPerItem(state);
}
BENCHMARK(FreeFormHomogenise);

// A surface through 32 cubics that lie side by side on the same knots. Removing it is not counted.
void FreeFormLoft(benchmark::State& state) {
  constexpr int formCount = 32;
  std::vector<HyxMathPoint> points;
  for (const HyxMathPoint& point : CubicPoints(CubicPointCount))
    for (int form = 0; form < formCount; ++form) points.emplace_back(point.x, point.y + form, point.z + std::sin(form));
  const HyxMathSetOfPoints set(static_cast<int>(points.size()), points.data());
  const HyxKnotVector knots = CubicKnots(CubicPointCount);
  const HyxFrFNurbsMultiForm forms(&set, 0, &knots, 3, formCount, nullptr, HyxGetDefaultTolerance());
  HyxGeoFactory* const factory = HyxCreateQelContainer();
  const auto heap = GrownHeap();
  for (auto _ : state) {
    HyxNurbsSurface* const surface = forms.InterpolToNurbsSurface(factory, nullptr, nullptr);
    state.PauseTiming();
    factory->Remove(surface);
    state.ResumeTiming();
  }
  HyxCloseQelContainer(factory);
  ReportNsPerItem(state);
}
BENCHMARK(FreeFormLoft);

// The bicubic in Bezier form, so that each of its 841 patches becomes a surface. Closing the factory is not counted.
void FreeFormC2Surfaces(benchmark::State& state) {
  constexpr int pointCount = 32;
  const HyxMathSetOfPoints points(pointCount * pointCount, BicubicPoints(pointCount).data());
  const HyxKnotVector knots = CubicKnots(pointCount);
  HyxFrFNurbsBipar bipar(&points, &knots, &knots, pointCount, pointCount, HyxGetDefaultTolerance());
  std::vector<unsigned> increments(knots.GetNumberOfKnots(), 2);
  increments.front() = 0;
  increments.back() = 0;
  for (const int direction : {HyxMathNurbsBipar::AlongU, HyxMathNurbsBipar::AlongV})
    bipar.IncreaseMultiplicities(increments.data(), direction);

  using Factory = std::unique_ptr<HyxGeoFactory, decltype([](HyxGeoFactory* closed) { HyxCloseQelContainer(closed); })>;
  int count = 0;
  const auto converted = [&] {
    Factory factory(HyxCreateQelContainer());
    std::free(bipar.ConvertToC2NurbsSurfaces(factory.get(), count));
    return factory;
  };
  const auto heap = GrownHeap();
  for (auto _ : state) {
    Factory factory = converted();
    state.PauseTiming();
    factory.reset();
    state.ResumeTiming();
  }
  ReportNsPerItem(state, count);
}
BENCHMARK(FreeFormC2Surfaces);

}
