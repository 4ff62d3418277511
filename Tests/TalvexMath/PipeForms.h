// The edge where a pipe of radius 20 ends in one of radius 25, as real data comes: with far more control points than it
// needs. The benchmarks use these forms too.
#pragma once
#include "HyxFrFNurbsBipar.h"
#include "HyxFrFNurbsMultiForm.h"
#include "HyxMathSetOfPoints.h"
#include "HyxMathSetOfPointsND.h"
#include <cmath>
#include <numbers>
#include <random>

struct PipePoint {
  double place[3], first[3], second[3];
};

inline PipePoint PipeAt(double t) {
  const double c = std::cos(t), s = std::sin(t);
  const double z = std::sqrt(625 - 400 * s * s);
  const double firstZ = -400 * s * c / z;
  return {{20 * c, 20 * s, z},
          {-20 * s, 20 * c, firstZ},
          {-20 * c, -20 * s, (400 * (s * s - c * c) - firstZ * firstZ) / z}};
}

// The cubic spline through points that were measured along the edge. The noise is the standard deviation of the
// coordinates.
inline HyxFrFNurbsMultiForm MeasuredCurve(int pointCount, HyxSoftwareConfiguration* configuration, double noise = 0) {
  std::mt19937 random(1);
  std::normal_distribution<double> error;
  HyxMathSetOfPointsND points(3, pointCount);
  for (int i = 0; i < pointCount; ++i) {
    PipePoint point = PipeAt(2 * std::numbers::pi * i / (pointCount - 1));
    for (double& coordinate : point.place) coordinate += noise * error(random);
    points.AddPoint(point.place);
  }
  return HyxFrFNurbsMultiForm(HyxMathNurbsMultiForm(configuration, &points, nullptr, HyxGetDefaultTolerance()));
}

// Bezier arcs with equal derivatives at the joints, up to the second for the degree 5 and the first for 3.
inline HyxFrFNurbsMultiForm PipeArcs(const std::vector<double>& knots, int degree,
                                     HyxSoftwareConfiguration* configuration) {
  const int count = static_cast<int>(knots.size());
  HyxMathSetOfPointsND places(3, count), first(3, count), second(3, count);
  for (const double knot : knots) {
    const PipePoint point = PipeAt(knot);
    places.AddPoint(point.place);
    first.AddPoint(point.first);
    second.AddPoint(point.second);
  }
  const HyxKnotVector vector(0, count, knots.data(), degree - 1);
  constexpr int notSmooth = 0;
  return HyxFrFNurbsMultiForm(HyxMathNurbsMultiForm(
      configuration, &vector, &places, &first, degree < 5 ? nullptr : &second, notSmooth, HyxGetDefaultTolerance()));
}

// Quintic arcs as another system writes them. The longest is 65,000 times as long as the shortest.
inline HyxFrFNurbsMultiForm ForeignCurve(HyxSoftwareConfiguration* configuration) {
  constexpr int arcCount = 16, halvings = 16;
  constexpr double arc = 2 * std::numbers::pi / arcCount;
  std::vector<double> knots{0};
  for (int i = halvings; i > 0; --i) knots.push_back(std::ldexp(arc, -i));
  for (int i = 1; i <= arcCount; ++i) knots.push_back(i * arc);
  return PipeArcs(knots, 5, configuration);
}

// The foreign curve, along V, moved along a quarter of a circle.
inline HyxFrFNurbsBipar ForeignSurface(HyxSoftwareConfiguration* configuration) {
  constexpr double radius = 5;
  const HyxMathVector moves[] = {{radius, 0, 0}, {radius, 0, radius}, {0, 0, radius}};
  const double rowWeights[] = {1, std::sqrt(0.5), 1};
  const HyxFrFNurbsMultiForm curve = ForeignCurve(configuration);
  const int count = curve.GetNumberOfCPs();
  std::vector<HyxMathPoint> points;
  std::vector<double> weights;
  for (int row = 0; row < 3; ++row) {
    for (int i = 1; i <= count; ++i) {
      points.push_back(curve.GetOneControlPoint(i, 1) + moves[row]);
      weights.push_back(rowWeights[row]);
    }
  }
  const HyxMathSetOfPoints set(3 * count, points.data());
  const HyxKnotVector quarter(2);
  return {configuration, &set, 1, &quarter, curve.GetKnotVector(), 3, count, weights.data(), HyxGetDefaultTolerance()};
}
