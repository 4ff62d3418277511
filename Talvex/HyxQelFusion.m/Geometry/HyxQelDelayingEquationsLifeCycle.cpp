/*
 * Keeps curves and surfaces referenced and locked until Clean lets go of them. Each accepted
 * addition takes one reference and is counted in the table, so Clean can release a geometry as
 * often as it was added. The destructor runs the same release and swallows its errors.
 */
#include "HyxQelDelayingEquationsLifeCycle.h"
#include "HyxCurve.h"
#include "HyxGuards.h"
#include "HyxQelHashTable.h"
#include "HyxQelValidObject.h"
#include "HyxSurface.h"
#include <algorithm>
#include <ranges>

namespace {

constexpr int leastSize = 128;

}

HyxQelDelayingEquationsLifeCycle::HyxQelDelayingEquationsLifeCycle(int sizeHint)
    : HyxQelTransaction(DelayedEquations), _sizeHint(std::max(sizeHint, leastSize)) {}

HyxQelDelayingEquationsLifeCycle::~HyxQelDelayingEquationsLifeCycle() {
  HyxIgnoringErrors([&] { HyxQelDelayingEquationsLifeCycle::Clean(); });
}

void HyxQelDelayingEquationsLifeCycle::AddDelayingCurve(HyxCurve* curve) { Add(curve, HyxCurveType); }
void HyxQelDelayingEquationsLifeCycle::AddDelayingSurface(HyxSurface* surface) { Add(surface, HyxSurfaceType); }

void HyxQelDelayingEquationsLifeCycle::Add(HyxGeometry* geometry, unsigned type) {
  // Additions are ignored once the state is nonzero.
  if (_State) return;
  HyxQelValidObject(geometry, type);
  if (!_held) _held = std::make_unique<HyxQelCountHashTable>(_sizeHint);
  geometry->HyxAddRefFrom(this, /*lock*/ 1);
  _held->Insert(geometry);
}

void HyxQelDelayingEquationsLifeCycle::Clean() {
  // The table is taken out first, so a second Clean finds nothing to release.
  const std::unique_ptr<HyxQelCountHashTable> held = std::move(_held);
  const auto letGoOfEach = [&](int i) {
    auto& geometry = *static_cast<HyxGeometry*>(held->Get(i));
    HyxForEachDespiteErrors(std::views::iota(0, held->GetCount(i)), [&](int) { HyxUnlockAndRelease(geometry, this); });
  };
  HyxDoThenAlways([&] { HyxForEachDespiteErrors(std::views::iota(0, held ? held->Size() : 0), letGoOfEach); },
                  [&] {
                    if (!_State) HyxQelTransaction::Clean();
                  });
}

void HyxUnlockAndRelease(HyxGeometry& geometry, void* holder) {
  // If the unlocking release fails, the reference is given back without unlocking, and the first
  // error goes on to the caller.
  try {
    geometry.HyxReleaseFrom(holder, /*unlock*/ 1);
  } catch (...) {
    geometry.HyxReleaseFrom(holder, /*unlock*/ 0);
    throw;
  }
}
