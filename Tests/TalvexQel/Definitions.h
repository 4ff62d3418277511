// What the tests of geometry that follows other geometry stand on: a base surface with a closed form, and definitions
// as a client writes them.
#pragma once
#include "HyxMathPolynomXY.h"
#include "HyxProcCurveDef.h"
#include "HyxProcSurfaceDef.h"
#include "HyxQelOutput.h"
#include "HyxSpecSurfaceDef.h"
#include "HyxTalvex.h"
#include "Kinds.h"

// The graph of a cubic over [0, 5] x [0, 4], as a NURBS surface of 2 x 2 patches. It may have other knots in u, each
// end three times, and be so many times as large.
struct Sheet {
  static HyxMathPoint At(double u, double v) { return {u, v, u * u * u / 60 + u * v * v / 40 - v * v * v / 50}; }
  static HyxMathPoint OffsetAt(double offset, double u, double v) {
    return At(u, v) + offset * HyxMathDirection(-u * u / 20 - v * v / 40, 3 * v * v / 50 - u * v / 20, 1);
  }

  static HyxNurbsSurface* Create(Creator& creator, const std::vector<double>& knotsU = {0, 0, 0, 2, 5, 5, 5},
                                 double scale = 1) {
    const double* const u = knotsU.data();
    constexpr double v[] = {0, 0, 0, 1, 4, 4, 4};
    const auto power = [](const double* t, int n) {   // the blossom of t^n
      if (n == 1) return (t[0] + t[1] + t[2]) / 3;
      if (n == 2) return (t[0] * t[1] + t[1] * t[2] + t[2] * t[0]) / 3;
      return t[0] * t[1] * t[2];
    };
    const int rows = static_cast<int>(knotsU.size()) - 2;
    HyxMathGridOfPoints points(rows, 5);
    for (int i = 0; i < rows; ++i) {
      for (int j = 0; j < 5; ++j) {
        const double z = power(u + i, 3) / 60 + power(u + i, 1) * power(v + j, 2) / 40 - power(v + j, 3) / 50;
        points.SetPoint(i, j, {scale * power(u + i, 1), scale * power(v + j, 1), scale * z});
      }
    }
    return creator.CreateNurbsSurface(HyxKnotVector(0, rows - 2, u + 2, 2), HyxKnotVector(0, 3, v + 2, 2), 0, points,
                                      nullptr, HyxParameterizationKept);
  }
};

inline HyxSurLimits LimitsOn(const HyxSurface& surface, double lowU, double highU, double lowV, double highV) {
  return {HyxMathPoint2D(lowU, lowV), HyxMathPoint2D(highU, highV), surface.GetParamReference(), HyxVerificationOff};
}

constexpr HyxMathTransformation shear({{{1, 0.5, 0}, {0, 2, 0.25}, {0.3, 0, -1}}}, {4, -2, 1});
constexpr HyxMathTransformation2D skew{{0.5, 0.25, -0.25, 0.5, 2, 1.5}};

// Rolls the plane z = 0 up into a cylinder of this radius about the line x = 0, z = radius.
struct Roll : HyxMathNonLinearTransformation {
  static constexpr double radius = 10;
  HyxMathNonLinearTransformation* Duplicate() const override { return new Roll(*this); }
  HyxMathPoint Apply(const HyxMathPoint& p) const override {
    const double fromAxis = radius - p.z;
    return {fromAxis * std::sin(p.x / radius), p.y, radius - fromAxis * std::cos(p.x / radius)};
  }
};

// Arches the plane z = 0 into a parabolic channel, and gives its derivatives itself.
struct Arch : HyxMathNonLinearTransformation {
  HyxMathNonLinearTransformation* Duplicate() const override { return new Arch(*this); }
  HyxMathPoint Apply(const HyxMathPoint& p) const override { return {p.x, p.y, p.z + p.x * p.x / 10}; }
  HyxMathVector EvalDeriv(const HyxMathPoint& p, int order, const HyxMathVector* along) const override {
    if (order == 1) return along[0] + HyxMathVector(0, 0, p.x * along[0].x / 5);
    return {0, 0, order == 2 ? along[0].x * along[1].x / 5 : 0};
  }
};

// (u, v, u^2 v / 10) over [1, 6] x [0, 2], in two patches that meet at u = 3.
class TwoPatchDefinition : public HyxProcSurfaceDef {
public:
  using HyxProcSurfaceDef::HyxProcSurfaceDef;

  void CreateLocalEquation(int i, int, HyxMathFunctionXY*& x, HyxMathFunctionXY*& y,
                           HyxMathFunctionXY*& z) const override {
    const double start = i == 1 ? 1 : 3;
    const double identity[] = {0, 1};
    const double product[] = {0, 0, 0, 0, 0, 0.1};
    x = new HyxMathPolynomXY(1, 0, identity, -start);
    y = new HyxMathPolynomXY(0, 1, identity);
    z = new HyxMathPolynomXY(2, 1, product, -start);
  }
  void GetLimits(HyxSurLimits& limits) const override { limits = _limits; }
  void SetLimits(const HyxSurLimits& limits, const HyxSurParamReference*) override { _limits = limits; }
  void GetInternalLimits(int i, int j, HyxSurLimits& limits) const override {
    GetInternalMaxLimits(i, j, limits);
    limits.SetToIntersection(limits, _limits);
  }
  void GetMaxLimits(HyxSurLimits& limits) const override { limits = LimitsOn(*GetSurface(), 1, 6, 0, 2); }
  void GetInternalMaxLimits(int i, int, HyxSurLimits& limits) const override {
    limits = LimitsOn(*GetSurface(), i == 1 ? 1 : 3, i == 1 ? 3 : 6, 0, 2);
  }
  void GetNumberOfComponent(int& countU, int& countV) const override {
    countU = 2;
    countV = 1;
  }
  void GetEquationsSize(int&, int&, int&, int&, int&) const override {}

  Type GetType() const override { return Type(0); }
  HyxProcSurfaceDef* Duplicate() const override { return new TwoPatchDefinition(*this); }
  void Stream(HyxQelStream&) override {}
  void UnStream(HyxQelStream&) override {}
  unsigned char IsStreamable(int, unsigned char& mustStream) const override {
    mustStream = 0;
    return 0;
  }

private:
  HyxSurLimits _limits = LimitsOn(*GetSurface(), 2, 5, 0.5, 2);
};

// A definition whose surface is what a function makes.
class MadeDefinition : public HyxSpecSurfaceDef {
public:
  using HyxSpecSurfaceDef::SetLinkObjects;

  explicit MadeDefinition(std::function<HyxSurface*()> make, const std::vector<HyxGeometry*>& links = {})
      : _make(std::move(make)) {
    SetLinkObjects(links.data(), int(links.size()));
  }

  void CreateSurface() override { SetSurface(_make()); }
  void Dump(HyxQelOutput& output) override { output << " Made by a function\n"; }

  Type GetType() override { return Type(0); }
  HyxSpecSurfaceDef* Duplicate() const override { return new MadeDefinition(*this); }
  void Stream(HyxQelStream&) override {}
  void UnStream(HyxQelStream&) override {}
  unsigned char IsStreamable(int, unsigned char& mustStream) const override {
    mustStream = 0;
    return 0;
  }

private:
  std::function<HyxSurface*()> _make;
};
