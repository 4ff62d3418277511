/*
 * Fills a factory with lines and cubics and hands back plain pointers to them, while Factory
 * closes its container when it goes out of scope.
 */
#pragma once
#include "Cubic.h"
#include "HyxGeoFactory.h"
#include "HyxLine.h"
#include "HyxMathSetOfPoints.h"
#include "HyxNurbsCurve.h"
#include "HyxQelContainerFunctions.h"

struct FactoryCloser {
  void operator()(HyxGeoFactory* factory) const { HyxCloseQelContainer(factory); }
};
typedef std::unique_ptr<HyxGeoFactory, FactoryCloser> Factory;

// By turns limited lines and cubics of 5 arcs.
class ManyCurves {
public:
  static constexpr int count = 100000;

  std::vector<HyxCurve*> CreateIn(HyxGeoFactory& factory, int wanted = count) const {
    std::vector<HyxCurve*> curves;
    // A turn adds two curves, so an odd number is rounded up: 5 wanted gives 6.
    for (int i = 0; i < wanted; i += 2) {
      curves.push_back(factory.CreateLine(HyxMathO, HyxMathPoint(i, 1, 2)));
      curves.push_back(factory.CreateNurbsCurve(_knots, false, _points, nullptr, HyxParameterizationNew));
    }
    return curves;
  }

private:
  // For a cubic, 8 points give 8 - 3 = 5 arcs.
  static constexpr int pointCount = 8;
  const HyxKnotVector _knots = CubicKnots(pointCount);
  const HyxMathSetOfPoints _points{pointCount, CubicPoints(pointCount).data()};
};
