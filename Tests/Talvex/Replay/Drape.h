#pragma once
#include "HyxCurve.h"
#include "HyxGetFunctionAddress.h"
#include "HyxQelOperator.h"
#include "HyxSurface.h"
#include <functional>
#include <memory>
#include <vector>

// An operator that can be recorded and made again. It offsets surfaces, and projects curves onto the first offset
// surface. A curve that reaches beyond that raises HyxTalvexInternalError::PointCurveProjectionFailed.
//
// It belongs to a library of its own, TestDrape, which is loaded by name like those of the kernel's users.
class Drape : public HyxQelOperator {
public:
  std::vector<HyxSurface*> surfaces;   // CheckInput is content with one or more
  std::vector<HyxCurve*> curves;
  double offset = 1;
  double reach = 1000;   // CheckOutput finds a fault when a curve lies farther from its projection

  std::function<void()> duringRun;   // may do anything, and isn't recorded

  std::vector<HyxGeometry*> results;   // of the last run: the offset surfaces, then the projected curves, as polylines

protected:
  explicit Drape(HyxGeoFactory* factory) : HyxQelOperator(factory) {}
};

inline std::unique_ptr<Drape> MakeDrape(HyxGeoFactory* factory) {
  const auto create = reinterpret_cast<Drape* (*)(HyxGeoFactory*)>(HyxGetFunctionAddress("TestDrape", "CreateDrape"));
  return std::unique_ptr<Drape>(create(factory));
}
