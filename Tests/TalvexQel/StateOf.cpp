/*
 * Reduces a geometry to plain values, so that two objects in different models can be compared with
 * ==. One form is the text of its dump, filtered line by line; the other is a list of numbers from
 * evaluating the geometry. For the numbers the object is asked in turn whether it is a curve, a
 * surface or a law, and anything else is described by its bounding box.
 */
#include "StateOf.h"
#include "DumpOf.h"
#include <bit>
#include <cmath>

std::string DefinitionOf(const HyxGeometry& geometry) {
  std::istringstream dump(DumpOf(geometry));
  std::string definition;
  for (std::string line; std::getline(dump, line);)
    if (line.find(": EdgeCurve") == std::string::npos) definition += line + "\n";
  return definition;
}

std::vector<std::uint64_t> ValuesOf(const HyxGeometry& geometry) {
  std::vector<std::uint64_t> values;
  // Takes any number of vectors and appends three bit patterns for each. Comparing bits is
  // stricter than comparing doubles: 0.0 and -0.0 differ, while a NaN equals itself if its bits
  // do.
  const auto add = [&](const auto&... vectors) {
    for (const HyxMathVector& vector : {HyxMathVector(vectors)...})
      for (const double x : {vector.x, vector.y, vector.z}) values.push_back(std::bit_cast<std::uint64_t>(x));
  };
  if (const HyxKept<HyxCurve> curve{HyxQuery<HyxCurve>(&geometry)}) {
    const HyxCrvLimits limits = curve->GetLimits(), maximal = curve->GetMaxLimits();
    // The ratios 0 and 1 are the ends of the limits, and the others lie at uneven places inside.
    for (const double ratio : {0.0, 0.3, 0.71, 1.0}) {
      const HyxCrvParam at(ratio, limits);
      add(curve->EvalPoint(at) - HyxMathO, curve->EvalFirstDeriv(at), curve->EvalThirdDeriv(at));
    }
    add(HyxMathVector(maximal.GetLowParam(), maximal.GetHighParam(), maximal.GetHighArcNumber()));
    add(HyxMathVector(limits.GetLowLocalParam(), limits.GetHighLocalParam(), limits.GetHighArcNumber()));
  } else if (const HyxKept<HyxSurface> surface{HyxQuery<HyxSurface>(&geometry)}) {
    const HyxSurLimits limits = surface->GetLimits(), maximal = surface->GetMaxLimits();
    for (const double ratio : {0.01, 0.3, 0.71, 1.0}) {
      // The second ratio runs against the first, from 0.995 down to 0.5, so the positions don't
      // lie on the diagonal where exchanged directions could go unnoticed.
      const HyxSurParam at(ratio, 1 - ratio / 2, limits);
      HyxMathVector u, v;
      surface->EvalFirstDeriv(at, u, v);
      add(surface->EvalPoint(at) - HyxMathO, u, v);
    }
    for (const HyxSurLimits* box : {&limits, &maximal}) {
      double bounds[4];
      box->GetExtremities(bounds[0], bounds[1], bounds[2], bounds[3]);
      // Four bounds fill one vector and a third of the next, and the zeros merely pad it.
      add(HyxMathVector(bounds[0], bounds[1], bounds[2]), HyxMathVector(bounds[3], 0, 0));
    }
  } else if (const HyxKept<HyxLaw> law{HyxQuery<HyxLaw>(&geometry)}) {
    double low, high;
    law->GetRange(low, high);
    for (const double ratio : {0.0, 0.3, 0.71, 1.0})
      add(HyxMathVector(law->GetFunction()->Eval(std::lerp(low, high, ratio)), law->GetContinuity(), 0));
  } else {
    const HyxMathBox box = geometry.GetBoundingBox();
    add(box.Low - HyxMathO, box.High - HyxMathO);
  }
  return values;
}
