// The pair of curves that mappings and edge curves are measured on: a circle and its rational NURBS form.
#pragma once
#include "HyxCircle.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxKnotVector.h"
#include "HyxMathAxis.h"
#include "HyxMathSetOfPoints.h"
#include "HyxNurbsCurve.h"
#include "HyxQelContainerFunctions.h"

// Both run once round, from 0 to 10 pi, and meet at the quarters of the turn. Between these their parameters differ.
class CirclePair {
public:
  static constexpr double Radius = 5, Length = Hyx2PI * Radius, Gap = 1e-3;

  CirclePair() = default;
  CirclePair(const CirclePair&) = delete;
  ~CirclePair() { HyxCloseQelContainer(factory); }

  HyxGeoFactory* const factory = HyxCreateQelContainer();
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  HyxCircle* const circle = creator.CreateCircle(Radius, HyxMathOIJ);
  HyxNurbsCurve* const nurbs = CreateNurbs();

private:
  HyxNurbsCurve* CreateNurbs() {
    constexpr double quarter = Length / 4;
    constexpr double knots[] = {0, quarter, 2 * quarter, 3 * quarter, Length};
    constexpr int multiplicities[] = {3, 2, 2, 2, 3};
    constexpr int onAxis[] = {1, 1, 0, -1, -1, -1, 0, 1, 1};   // cosines of the control points, in units of the radius
    HyxMathSetOfPoints points(9);
    double weights[9];
    for (int i = 0; i < 9; ++i) {
      points.SetPoint(i, {Radius * onAxis[i], Radius * onAxis[(i + 6) % 8], 0});
      weights[i] = i % 2 == 0 ? 1 : std::sqrt(0.5);
    }
    const HyxKnotVector knotVector(2, false, 5, knots, multiplicities, 0);
    return creator.CreateNurbsCurve(knotVector, true, points, weights, HyxParameterizationKept);
  }
};
