// NURBS curves and surfaces to try things on, with their points by the textbook.
#pragma once
#include "HyxTalvex.h"

struct Nurbs {
  struct Direction {
    HyxKnotVector Knots() const;
    std::vector<double> BasisAt(double t) const;   // the B-splines of all control points

    int degree = 0;
    std::vector<double> knots{};
    std::vector<int> multiplicities{};
    bool isPeriodic = false;
    int indexOffset = 0;
  };

  HyxMathPoint operator()(double t) const { return (*this)(t, 0); }
  HyxMathPoint operator()(double u, double v) const;
  Nurbs With(auto change) const {
    Nurbs changed = *this;
    change(changed);
    return changed;
  }

  int IsRational() const { return !weights.empty(); }
  HyxMathSetOfPoints Set() const { return {static_cast<int>(points.size()), points.data()}; }
  std::vector<double> Pairs() const;   // x and y as u and v
  HyxMathGridOfPoints Grid() const;

  HyxNurbsCurve* MakeCurve(HyxGeoFactoryProtected&) const;
  HyxPNurbs* MakeOn(HyxGeoFactoryProtected&, HyxSurface*) const;
  HyxNurbsSurface* MakeSurface(HyxGeoFactoryProtected&) const;

  Direction u{}, v{};                   // a curve has no v
  std::vector<HyxMathPoint> points{};   // along v first
  std::vector<double> weights{};        // none: not rational
};

extern const Nurbs Wave;           // cubic on 2 to 9, with a double knot and an index offset
extern const Nurbs RationalWave;   // quintic on -1 to 4
extern const Nurbs Loop;           // rational, cubic and periodic on 1 to 8, with an index offset
extern const Nurbs Ring;           // a circle of radius 2 around the origin, on 0 to 4 pi
extern const Nurbs Track;          // rational on 0 to 3, within the parameters of the dome
extern const Nurbs Hills;          // bicubic: u as the wave, v from 0 to 5
extern const Nurbs Dome;           // rational, one patch of the degrees 2 and 4: u from 0 to 4, v from 0 to 5
extern const Nurbs Tube;           // rational: u as the rational wave, v as the loop
