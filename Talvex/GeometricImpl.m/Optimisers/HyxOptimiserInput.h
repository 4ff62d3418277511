#pragma once
#include "HyxWorkForm.h"
#include <array>
#include <optional>

class HyxMathFunctionXY;

// All that the run of an optimiser starts from, as its dump and its record tell it. Nothing is owned.
struct HyxOptimiserInput {
  enum Kind : int { OfCurves = 1, OfSurface = 2 };

  int type = 0;   // a HyxOptimiseContinuityRoot::Type
  const HyxTolerance* model = &HyxGetDefaultTolerance();
  double scale = 1;   // of the model
  int kind = OfCurves;
  bool isOnSupport = false;
  int slidingMode = 0;
  // A surface that is optimised as the curves along one of its directions tells which: 1 for U, 2 for V.
  int slidingDirection = 0;
  int discreetMeasureMode = 1;
  bool keepsSegmentation = false;
  int discretizationFactor = 1;
  unsigned char measuresDeformedArcsOnly = 0;
  int maxDegree = 0;
  double tolerance = 0;
  int objectiveContinuity = -1;
  std::array<HyxEndOrders, 2> ends;
  bool checksG1 = false;
  double g1Tolerance = -1;   // in radians
  std::array<std::vector<int>, 2> knotsToKeep;
  std::optional<int> multiFormFunctionMode;   // only when HyxFrFNurbsMultiForm::OptimiseContinuities does the work
  bool hasMeasurePoints = false;

  HyxSoftwareConfiguration* configuration = nullptr;
  // One of the first two is there. The others may be null.
  HyxFrFNurbsMultiForm* curves = nullptr;
  HyxFrFNurbsBipar* surface = nullptr;
  HyxFrFNurbsMultiForm* reference = nullptr;
  HyxFrFNurbsBipar *support = nullptr, *debugSupport = nullptr;
  std::array<const HyxMathFunctionXY*, 3> supportEquations{};
};
