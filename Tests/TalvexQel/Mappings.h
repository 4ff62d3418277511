// Every kind of mapping, between pairs of real curves, each with a formula of its own for the parameters that
// correspond. MappingsTest.cpp runs all of them through the same checks.
#pragma once
#include "HyxMapX.h"
#include "HyxTalvex.h"
#include <functional>
#include <ostream>
#include <vector>

struct MappingKind {
  using Range = HyxParamRange<double>;

  const char* name;   // letters and digits
  HyxMapX::Type type;
  // Makes the mapping and both of its curves. The reference curve is a line or a circle.
  std::function<HyxMapX*(HyxGeoFactoryProtected&)> make;
  std::function<double(double onRefCurve)> toCurve;
  Range onRefCurve, onCurve;   // the limits of the mapping
};

inline void PrintTo(const MappingKind& kind, std::ostream* stream) { *stream << kind.name; }

const std::vector<MappingKind>& MappingKinds();

// The parameter on the other curve that corresponds to one on `from`.
double Equivalent(const HyxMapX&, const HyxCurve* from, double param);
