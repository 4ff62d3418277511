#pragma once
#include "HyxMathPoint.h"
#include "HyxTolerance.h"

// Planes, axis systems, lines and arcs are plain values, as points are. Directions that are already of unit length or
// perpendicular, within rounding, stay bit for bit, so that what was stored reads back unchanged.

[[noreturn]] void HyxMathRaiseInputError(const char* reason);   // HyxMathInputError; the reason stands in its text

// v with length 1. A null vector stays null, so that the tests for independent directions refuse it.
inline HyxMathVector HyxMathUnitVector(const HyxMathVector& v) {
  const double square = v.SquareNorm();
  if (square == 0 || std::abs(square - 1) <= 2 * HyxTolerance::RelativeEpsilon()) return v;
  return HyxMathDirection(v);
}

struct HyxMathPlane {
  HyxMathPoint Origin;
  HyxMathDirection U = HyxMathI, V = HyxMathJ;   // perpendicular

  constexpr HyxMathPlane() = default;
  HyxMathPlane(const HyxMathPoint& origin, const HyxMathVector& u, const HyxMathVector& v) {
    if (Set(origin, u, v) != 0) HyxMathRaiseInputError("The directions of a plane are parallel");
  }
  HyxMathPlane(const HyxMathPoint& p1, const HyxMathPoint& p2, const HyxMathPoint& p3)
      : HyxMathPlane(p1, p2 - p1, p3 - p1) {}

  // V is v, turned until it is perpendicular to u. 0; 1 and unchanged when the directions are parallel.
  int Set(const HyxMathPoint& origin, const HyxMathVector& u, const HyxMathVector& v);

  // The plane through the origin with two directions that are known to be perpendicular. Nothing is checked, so the
  // result can be a constant.
  static constexpr HyxMathPlane OfPerpendicular(const HyxMathDirection& u, const HyxMathDirection& v) {
    HyxMathPlane plane;
    plane.U = u;
    plane.V = v;
    return plane;
  }

  constexpr HyxMathPoint EvalPoint(double x, double y) const { return Origin + x * U + y * V; }
  // of its foot
  constexpr HyxMathPoint2D Projection(const HyxMathPoint& p) const { return {(p - Origin) * U, (p - Origin) * V}; }
};

// An axis system of three unit vectors. It may be left-handed or oblique.
struct HyxMathAxis {
  HyxMathPoint Origin;
  HyxMathVector First = HyxMathI, Second = HyxMathJ, Third = HyxMathK;

  constexpr HyxMathAxis() = default;
  HyxMathAxis(const HyxMathPoint& origin, const HyxMathVector& first, const HyxMathVector& second,
              const HyxMathVector& third)
      : Origin(origin) {
    SetDirections(first, second, third);
  }

  constexpr void SetOrigin(const HyxMathPoint& origin) { Origin = origin; }
  // In one plane: HyxMathInputError, and unchanged.
  void SetDirections(const HyxMathVector& first, const HyxMathVector& second, const HyxMathVector& third);
};

struct HyxMathAxis2D {
  HyxMathPoint2D Origin;
  HyxMathVector2D First{1, 0};
};

struct HyxMathLine {
  HyxMathPoint Origin;
  HyxMathDirection Direction;
};

// Origin + s * Direction. The direction keeps its length.
struct HyxMathLine2D {
  HyxMathPoint2D Origin;
  HyxMathVector2D Direction{1, 0};

  int Set(const HyxMathPoint2D& a, const HyxMathPoint2D& b);   // a at 0, b at 1: S_OK; E_FAIL and unchanged when a is b
  constexpr HyxMathPoint2D EvalPoint(double s) const { return Origin + s * Direction; }
  constexpr double Project(const HyxMathPoint2D& p) const { return (p - Origin) * Direction / Direction.SquareNorm(); }
  int Intersect(const HyxMathLine2D&, double& s) const;   // s on this line; 0 when parallel
};

struct HyxMathCircleArc2D {
  HyxMathPoint2D Center;
  double Radius, StartAngle, EndAngle;   // counter-clockwise: 0 <= start < 2 pi, start < end < start + 2 pi

  // From one of the ends a and c to the other through b. Aligned: HyxMathInputError.
  HyxMathCircleArc2D(const HyxMathPoint2D& a, const HyxMathPoint2D& b, const HyxMathPoint2D& c);
};

inline int HyxMathPlane::Set(const HyxMathPoint& origin, const HyxMathVector& u, const HyxMathVector& v) {
  const HyxMathVector unitU = HyxMathUnitVector(u);
  HyxMathVector unitV = HyxMathUnitVector(v);
  const HyxMathVector normal = unitU ^ unitV;
  if (!(normal.Norm() > HyxTolerance::UnitEpsilon())) return 1;
  if (std::abs(unitU * unitV) > HyxTolerance::RelativeEpsilon()) unitV = HyxMathDirection(normal ^ unitU);
  Origin = origin;
  static_cast<HyxMathVector&>(U) = unitU;
  static_cast<HyxMathVector&>(V) = unitV;
  return 0;
}

inline void HyxMathAxis::SetDirections(const HyxMathVector& first, const HyxMathVector& second,
                                       const HyxMathVector& third) {
  const HyxMathVector a = HyxMathUnitVector(first), b = HyxMathUnitVector(second), c = HyxMathUnitVector(third);
  if (!(std::abs((a ^ b) * c) > HyxTolerance::UnitEpsilon()))
    HyxMathRaiseInputError("The directions of an axis system lie in one plane");
  First = a, Second = b, Third = c;
}

constexpr HyxMathPlane HyxMathOIJ;
constexpr HyxMathPlane HyxMathOJK = HyxMathPlane::OfPerpendicular(HyxMathJ, HyxMathK);
constexpr HyxMathPlane HyxMathOKI = HyxMathPlane::OfPerpendicular(HyxMathK, HyxMathI);
constexpr HyxMathAxis HyxMathOIJK;
