#pragma once
#include "HyxCrvLimits.h"
#include "HyxHashTab.h"
#include "HyxQelClassPool.h"
#include "HyxQelEvents.h"
#include "HyxSurLimits.h"

class HyxListPtrHyxCurve;
class HyxListPtrHyxIQelUnknown;
class HyxListPtrHyxSurface;

// A log of the curves and surfaces of a factory that are extrapolated, which means extended beyond their limits. An
// operator makes one, does its work, and then asks which geometry has grown, and from what limits:
//
//   HyxQelExtrapolated log(factory);
//   ...
//   HyxListPtrHyxIQelUnknown extended;
//   log.GetCompactLog(extended);
//
// It hears what is announced by HyxQelEventExtrapolation::Extrapolation, and keeps the memory of that geometry.
class HyxQelExtrapolated : public HyxQelEventExtrapolation {
  HyxDeclareClassPool(HyxQelExtrapolated, 10, hyxqelPoolTEMP)

  explicit HyxQelExtrapolated(HyxGeoFactory*);
  ~HyxQelExtrapolated() override;

  // Both note one extrapolation. A geometry that is null or in no factory is fatal, and so are limits without a
  // reference.
  void Extrapolation(HyxSurface*, const HyxSurLimits& before, const HyxSurLimits& after) override;
  void Extrapolation(HyxCurve*, const HyxCrvLimits& before, const HyxCrvLimits& after) override;

  // Both fill their lists with the extrapolated geometry that has not been removed, each once, in the order in which it
  // was first extrapolated.
  //
  // The first form also gives the limits of each geometry before its first extrapolation, and after its last: those of
  // the first one in a list stand at index 0. The caller ends the arrays with delete[]. They may be longer than the
  // list, and are null when that is empty.
  void GetCompactLog(HyxListPtrHyxCurve& curves, HyxCrvLimits*& curveInitial, HyxCrvLimits*& curveFinal,
                     HyxListPtrHyxSurface& surfaces, HyxSurLimits*& surfaceInitial, HyxSurLimits*& surfaceFinal);
  void GetCompactLog(HyxListPtrHyxIQelUnknown& geometries);

private:
  void CleanHashTabFromDeadObjects();

  HyxHashTabHyxQelEvolutions _evolutions;
};
