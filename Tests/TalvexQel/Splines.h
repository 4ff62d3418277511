// Bezier curves and splines to try things on, with their points by the textbook.
#pragma once
#include "HyxTalvex.h"
#include <algorithm>
#include <array>
#include <cmath>

// Three arcs, of the degrees 2, 4 and 1.
inline constexpr int BezierDegrees[] = {2, 4, 1};
// Neighbouring arcs share their end point, so 2 + 4 + 1 degrees need 8 points and the arcs begin
// at the indices 0, 2 and 6.
inline const HyxMathPoint BezierPoints[] = {{0, 0, 1}, {1, 2, 0}, {2, 1, 1}, {3, -1, 2},
                                            {4, 0, 4}, {5, 3, 3}, {6, 2, 1}, {8, 3, 0}};

// Arc i covers the parameters from i to i + 1. The clamp keeps t = 3 in the last arc, at its local
// parameter 1, and lets parameters outside continue the end arcs.
inline HyxMathPoint OnBezierArcs(double t) {
  const int arc = std::clamp(static_cast<int>(t), 0, 2);
  const int first = std::array{0, 2, 6}[arc];
  std::vector<HyxMathPoint> points(BezierPoints + first, BezierPoints + first + BezierDegrees[arc] + 1);
  // De Casteljau's scheme: a pass replaces each point by one between it and its right neighbour,
  // which still has its old value, and drops the last. At t = 0.5 the first arc goes from three
  // points to (0.5, 1, 0.5) and (1.5, 1.5, 0.5), and then to (1, 1.25, 0.5).
  for (; points.size() > 1; points.pop_back())
    for (size_t i = 0; i + 1 < points.size(); ++i) points[i] = points[i] + (t - arc) * (points[i + 1] - points[i]);
  return points[0];
}

// A smooth function of six coordinates with its derivatives, at some parameters.
struct Nodes {
  // A straight part plus a sine, whose derivatives come from a factor rate and a quarter turn per
  // order. Coordinates 0 and 3 have the slope 1.5 and the rate 0.5, so their first derivative
  // stays between 1 and 2 and they rise throughout.
  static double Exact(int coordinate, double t, int order) {
    const double rate = 0.5 * (1 + coordinate % 3);
    const double slope = coordinate % 3 == 0 ? 1.5 : 0;
    const double straight = order == 0 ? 0.7 * coordinate + slope * t : (order == 1 ? slope : 0);
    return straight + std::pow(rate, order) * std::sin(rate * t + 0.3 * coordinate + order * HyxPIBY2);
  }

  // The parameters must rise and there must be at least two, since Hermite searches them by
  // bisection and needs an arc. Row i of all four sets belongs to at[i].
  Nodes(std::vector<double> parameters = {1, 2, 3.5, 4, 6}) : at(std::move(parameters)) {
    for (const double t : at) {
      params.AddPoint(&t);
      for (int order = 0; order < 3; ++order)
        std::array{&values, &first, &second}[order]->AddPoint(Row({0, 1, 2, 3, 4, 5}, t, order).data());
    }
  }

  static std::vector<double> Row(const std::vector<int>& coordinates, double t, int order) {
    std::vector<double> row;
    for (const int coordinate : coordinates) row.push_back(Exact(coordinate, t, order));
    return row;
  }

  HyxMathSetOfPointsNDWithVectors WithTangents(const std::vector<int>& coordinates) const {
    HyxMathSetOfPointsNDWithVectors set(static_cast<int>(coordinates.size()), 0);
    for (const double t : at) set.AddPointWithVector(Row(coordinates, t, 0).data(), Row(coordinates, t, 1).data());
    return set;
  }

  // One coordinate of the spline of degree 3 or 5 through them.
  double Hermite(int degree, int coordinate, double t) const {
    // Just the inner nodes are searched, so parameters outside fall into the end arcs. With the
    // nodes 1, 2, 3.5, 4, 6, t = 2 gives the arc from 2 to 3.5, and t = 6 the arc from 4 to 6.
    const auto high = std::upper_bound(at.begin() + 1, at.end() - 1, t);
    const auto low = high - 1;
    // What one end adds to the arc, with s running from 0 at this end to 1 at the other. The power
    // of r makes it vanish there together with its derivatives, so each end keeps its own data.
    // Seen from the upper end h is negative, which gives the tangent its right sign.
    const auto shareOf = [&](double own, double other) {
      const double h = other - own, s = (t - own) / h, r = 1 - s;
      const double value = Exact(coordinate, own, 0);
      const double tangent = h * Exact(coordinate, own, 1);
      const double bend = h * h * Exact(coordinate, own, 2);
      if (degree == 3) return r * r * ((1 + 2 * s) * value + s * tangent);
      return r * r * r * ((1 + 3 * s + 6 * s * s) * value + s * (1 + 3 * s) * tangent + s * s / 2 * bend);
    };
    return shareOf(*low, *high) + shareOf(*high, *low);
  }
  HyxMathPoint Hermite(int degree, int x, int y, int z, double t) const {
    return {Hermite(degree, x, t), Hermite(degree, y, t), Hermite(degree, z, t)};
  }
  HyxMathPoint Ruled(double u, double v) const { return (1 - v) * Hermite(5, 0, 1, 2, u) + v * Hermite(5, 3, 4, 5, u); }

  HyxSplineCurve* MakeCubic(HyxGeoFactoryProtected& creator) const {
    const auto set = WithTangents({0, 1, 2});
    return creator.CreateSplineCurve(&set, at.data());
  }
  HyxPSpline* MakeCubicOn(HyxGeoFactoryProtected& creator, HyxSurface* surface) const {
    const auto set = WithTangents({0, 4});
    return creator.CreatePSpline(&set, at.data(), surface);
  }
  // The numbers x, y and z select columns of the six-coordinate sets, so the curve compares with
  // Hermite(5, x, y, z, t).
  HyxSplineCurve* MakeQuintic(HyxGeoFactoryProtected& creator, int x = 3, int y = 1, int z = 5) const {
    return creator.CreateSplineCurve(&params, &values, &first, &second, x, y, z);
  }
  HyxPSpline* MakeQuinticOn(HyxGeoFactoryProtected& creator, HyxSurface* surface) const {
    return creator.CreatePSpline(&params, &values, &first, &second, 0, 4, surface);
  }
  // The second border takes its coordinates from endOffset on. With 3 these are the coordinates 3,
  // 4 and 5 that Ruled uses at v = 1.
  HyxGenericRuledSurface* MakeRuled(HyxGeoFactoryProtected& creator, int endOffset = 3) const {
    return creator.CreateGenericRuledSurface(&params, &values, &first, &second, 0, endOffset);
  }
  void Extend(HyxGenericRuledSurface& surface) const { surface.Extend(&params, &values, &first, &second, 0, 3); }

  std::vector<double> at;
  HyxMathSetOfPointsND params{1, 0}, values{6, 0}, first{6, 0}, second{6, 0};
};

inline const Nodes Stations;   // from 1 to 6, in four arcs
