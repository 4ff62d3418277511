// Every kind of geometry. Curves and surfaces have a formula of their own for what they must be: CurveKindsTest.cpp and
// SurfaceKindsTest.cpp run all of them through the same checks.
#pragma once
#include "HyxQelStreamVersion.h"
#include "HyxTalvex.h"
#include <functional>
#include <ostream>
#include <vector>

using Creator = HyxGeoFactoryProtected;

struct CurveKind {
  const char* name;   // letters and digits
  unsigned type;
  std::function<HyxCurve*(Creator&)> make;
  std::function<HyxMathPoint(double t)> formula;   // by the global parameter
  double low, high;                                // its limits
  double maxLow, maxHigh;
  bool isClosed = false;
  double thirdDerivativeError = 0;   // relative, where it is not exact
  int continuity = HyxContinuityQuery::OneArc;
};

inline void PrintTo(const CurveKind& kind, std::ostream* stream) { *stream << kind.name; }

struct SurfaceKind {
  struct Box {
    double lowU, highU, lowV, highV;
  };

  const char* name;
  unsigned type;
  std::function<HyxSurface*(Creator&)> make;
  std::function<HyxMathPoint(double u, double v)> formula;
  Box limits, maxLimits;
  bool isClosedU = false, isClosedV = false;
  double thirdDerivativeError = 0;               // relative, where it is not exact
  int continuity = HyxContinuityQuery::OneArc;   // in both directions
};

// Points, laws and what only refers to others.
struct OtherKind {
  const char* name;
  std::function<HyxGeometry*(Creator&)> make;
};

const std::vector<CurveKind>& CurveKinds();
const std::vector<SurfaceKind>& SurfaceKinds();
const std::vector<OtherKind>& OtherKinds();

// Whether a save in that version can hold the object: its kind, and what defines it.
bool CanBeSaved(const HyxIQelObject&, int version = HyxQelStreamVersionOfNQelSaved());
