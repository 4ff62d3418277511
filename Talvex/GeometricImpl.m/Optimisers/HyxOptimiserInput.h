#pragma once
#include "HyxWorkForm.h"
#include <array>
#include <optional>

class HyxMathFunctionXY;

// What was asked of an optimiser. An optimiser that runs another one inside itself hands all of it on, but for what
// depends on the run. The forms belong to the client. A new option also belongs into
// HyxOptimiseContinuityOperator_Record.cpp, or a replay would run without it, and into HyxOptimiserDumps.cpp.
struct HyxOptimiserOptions {
  double tolerance = 0;   // never negative
  int maxDegree = 0;
  int objectiveContinuity = -1;
  bool keepsSegmentation = false;
  int slidingMode = 0;
  int discretizationFactor = 1;
  unsigned char measuresDeformedArcsOnly = 0;
  std::optional<int> chosenMeasureMode;
  std::array<std::vector<int>, 2> knotsToKeep;   // for each direction
  std::array<HyxEndOrders, 2> ends;
  bool checksG1 = false;
  double g1Tolerance = -1;                    // in radians
  std::optional<int> multiFormFunctionMode;   // only when HyxFrFNurbsMultiForm::OptimiseContinuities does the work
  bool hasMeasurePoints = false;
  HyxFrFNurbsMultiForm* reference = nullptr;
  HyxFrFNurbsBipar *support = nullptr, *debugSupport = nullptr;
  std::array<std::shared_ptr<HyxMathFunctionXY>, 3> supportEquations;   // not owned if a client gave them
};

// All that the run of an optimiser starts from, as its dump and its record tell it.
struct HyxOptimiserInput : HyxOptimiserOptions {
  enum Kind : int { OfCurves = 1, OfSurface = 2 };

  int type = 0;   // a HyxOptimiseContinuityRoot::Type
  const HyxTolerance* model = &HyxGetDefaultTolerance();
  double scale = 1;   // of the model
  int kind = OfCurves;
  bool isOnSupport = false;
  // A surface that is optimised as the curves along one of its directions tells which: 1 for U, 2 for V.
  int slidingDirection = 0;
  int discreetMeasureMode = 1;   // the one that is used

  HyxSoftwareConfiguration* configuration = nullptr;
  // One of the two is there. Neither is owned.
  HyxFrFNurbsMultiForm* curves = nullptr;
  HyxFrFNurbsBipar* surface = nullptr;
};
