// What the curves that models are made of weigh.
#include "HyxGeoFactoryProtected.h"
#include "HyxMathAxis.h"
#include "HyxPLine.h"
#include "HyxPNurbs.h"
#include "HyxPlane.h"
#include "HyxQelDebug.h"
#include "HyxSurParam.h"
#include "ManyCurves.h"
#include "Memory.h"
#include "NsPerItem.h"

namespace {

constexpr int count = 100000;   // of each kind

struct Kind {
  const char* name;
  HyxCurve* (*make)(HyxGeoFactoryProtected&, HyxPlane*, int i);
};

// The free forms have one arc.
const Kind kinds[] = {
    {"line",
     [](HyxGeoFactoryProtected& creator, HyxPlane*, int i) -> HyxCurve* {
       return creator.CreateLineBasic(HyxMathO, HyxMathPoint(i, 1, 2));
     }},
    {"p_line",
     [](HyxGeoFactoryProtected& creator, HyxPlane* plane, int i) -> HyxCurve* {
       return creator.CreatePLine(plane->CreateParam(0, 0), plane->CreateParam(i, 1), plane);
     }},
    {"p_nurbs",
     [](HyxGeoFactoryProtected& creator, HyxPlane* plane, int i) -> HyxCurve* {
       const double uv[] = {0, 0, 1, 2, 3, 2, double(i), 0};
       HyxKnotVector knots(3);
       return creator.CreatePNurbs(knots, 0, uv, nullptr, plane, HyxParameterizationNew);
     }},
    {"cubic",
     [](HyxGeoFactoryProtected& creator, HyxPlane*, int i) -> HyxCurve* {
       const HyxMathPoint points[] = {{0, 0, 0}, {1, 2, 1}, {3, 2, 1}, HyxMathPoint(i, 0, 0)};
       return creator.CreateNurbsCurve(HyxKnotVector(3), 0, {4, points}, nullptr, HyxParameterizationNew);
     }},
};

// Reports the bytes of each curve: its own, and its share of what the heap has grown by. The pool of objects has grown
// before, from an equal model. No curve has been evaluated.
void MemoryOfModel(benchmark::State& state) {
  const auto create = [&](HyxGeoFactory& factory) {
    HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(&factory);
    HyxPlane* const plane = creator.CreatePlane(HyxMathPlane());
    for (const Kind& kind : kinds) {
      const double heapBefore = HeapBytes();
      const HyxCurve* curve = nullptr;
      for (int i = 1; i <= count; ++i) curve = kind.make(creator, plane, i);
      state.counters[kind.name] = HyxQelDebug::GetStaticMemoryBytes(curve) + (HeapBytes() - heapBefore) / count;
    }
  };
  create(*Factory(HyxCreateQelContainer()));
  for (auto _ : state) create(*Factory(HyxCreateQelContainer()));
  ReportNsPerItem(state, std::size(kinds) * count);
}
BENCHMARK(MemoryOfModel)->Unit(benchmark::kMillisecond);

}
