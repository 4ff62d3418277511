#pragma once
#include "HyxMathPoint.h"
#include "HyxTolerance.h"

// Planes, axis systems, lines and arcs are plain values, as points are; they belong to no container. Directions that
// are of unit length or perpendicular already, within rounding, are kept bit for bit, so that what was stored reads
// back unchanged.

// Raises a HyxMathInputError (HyxQelError.h) whose text gives the reason.
[[noreturn]] void HyxMathRaiseInputError(const char* reason);

// The vector scaled to length 1. Unlike HyxMathDirection it leaves a null vector null, so that the tests for
// independent directions refuse it.
inline HyxMathVector HyxMathUnitVector(const HyxMathVector& v) {
  const double square = v.SquareNorm();
  if (square == 0 || std::abs(square - 1) <= 2 * HyxTolerance::RelativeEpsilon()) return v;
  return HyxMathDirection(v);
}

// A plane with coordinates of its own: the point (x, y) is Origin + x U + y V. By default it is the XY plane.
struct HyxMathPlane {
  HyxMathPoint Origin;
  HyxMathDirection U = HyxMathI, V = HyxMathJ;   // perpendicular

  constexpr HyxMathPlane() = default;
  // The plane along u and v, which need be neither of unit length nor perpendicular: U is the direction of u, and V is
  // turned within the plane until it is perpendicular to U. Parallel or null vectors raise HyxMathInputError.
  HyxMathPlane(const HyxMathPoint& origin, const HyxMathVector& u, const HyxMathVector& v) {
    if (Set(origin, u, v) != 0) HyxMathRaiseInputError("The directions of a plane are parallel");
  }
  // The plane through three points, with its origin at p1 and U pointing to p2. Points on one line raise
  // HyxMathInputError.
  HyxMathPlane(const HyxMathPoint& p1, const HyxMathPoint& p2, const HyxMathPoint& p3)
      : HyxMathPlane(p1, p2 - p1, p3 - p1) {}

  // Makes it the plane along u and v: U is the direction of u, and V that of v, turned until it is perpendicular to U.
  // Answers 0. For parallel or null vectors it answers 1 and changes nothing.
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
  // The plane's own coordinates of the point on it that is nearest to p.
  constexpr HyxMathPoint2D Projection(const HyxMathPoint& p) const { return {(p - Origin) * U, (p - Origin) * V}; }
};

// An origin and three unit vectors, by default those of space. The vectors need not be perpendicular, and may form a
// left-handed system.
struct HyxMathAxis {
  HyxMathPoint Origin;
  HyxMathVector First = HyxMathI, Second = HyxMathJ, Third = HyxMathK;

  constexpr HyxMathAxis() = default;
  // Scales the vectors to length 1. When they lie in one plane it raises HyxMathInputError.
  HyxMathAxis(const HyxMathPoint& origin, const HyxMathVector& first, const HyxMathVector& second,
              const HyxMathVector& third)
      : Origin(origin) {
    SetDirections(first, second, third);
  }

  constexpr void SetOrigin(const HyxMathPoint& origin) { Origin = origin; }
  // Scales the vectors to length 1. When they lie in one plane it raises HyxMathInputError and changes nothing.
  void SetDirections(const HyxMathVector& first, const HyxMathVector& second, const HyxMathVector& third);
};

// An axis system in a plane, given by its origin and its first direction.
struct HyxMathAxis2D {
  HyxMathPoint2D Origin;
  HyxMathVector2D First{1, 0};
};

// An unbounded line in space, by default the x axis.
struct HyxMathLine {
  HyxMathPoint Origin;
  HyxMathDirection Direction;

  constexpr HyxMathLine() = default;
  constexpr HyxMathLine(const HyxMathPoint& origin, const HyxMathDirection& direction)
      : Origin(origin), Direction(direction) {}
};

// An unbounded line in a plane, whose point at the parameter s is Origin + s * Direction. The direction may have any
// length.
struct HyxMathLine2D {
  HyxMathPoint2D Origin;
  HyxMathVector2D Direction{1, 0};

  constexpr HyxMathLine2D() = default;
  constexpr HyxMathLine2D(const HyxMathPoint2D& origin, const HyxMathVector2D& direction)
      : Origin(origin), Direction(direction) {}

  // Makes it the line that has a at the parameter 0 and b at 1, and answers S_OK. When the points are equal it answers
  // E_FAIL and changes nothing.
  int Set(const HyxMathPoint2D& a, const HyxMathPoint2D& b);
  constexpr HyxMathPoint2D EvalPoint(double s) const { return Origin + s * Direction; }
  // The parameter of the point on the line that is nearest to p.
  constexpr double Project(const HyxMathPoint2D& p) const { return (p - Origin) * Direction / Direction.SquareNorm(); }
  // Answers 1 and gives in s the parameter, on this line, of the point where the lines cross. For parallel lines it
  // answers 0 and leaves s alone.
  int Intersect(const HyxMathLine2D& other, double& s) const;
};

// The angle from 0 to 2 pi that lies whole turns away from the given one. Where only the rounding parts it from 2 pi,
// it is 0, so that an arc from there doesn't begin a turn late.
inline double HyxInFirstTurn(double angle, double rounding = HyxTolerance::UnitEpsilon()) {
  const double inTurn = angle - Hyx2PI * std::floor(angle / Hyx2PI);
  return Hyx2PI - inTurn <= rounding ? 0 : inTurn;
}

// An arc of a circle in a plane. It always runs counter-clockwise, from StartAngle to EndAngle.
struct HyxMathCircleArc2D {
  HyxMathPoint2D Center;
  double Radius;
  double StartAngle;   // in radians from the x axis: at least 0, and below 2 pi
  double EndAngle;     // above StartAngle, by less than 2 pi

  // The arc through b that has the ends a and c. It starts at c when a, b, c run clockwise. Points on one line raise
  // HyxMathInputError.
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
  const HyxMathVector a = HyxMathUnitVector(first);
  const HyxMathVector b = HyxMathUnitVector(second);
  const HyxMathVector c = HyxMathUnitVector(third);
  if (!(std::abs((a ^ b) * c) > HyxTolerance::UnitEpsilon()))
    HyxMathRaiseInputError("The directions of an axis system lie in one plane");
  First = a;
  Second = b;
  Third = c;
}

// The XY, YZ and ZX planes, and the axis system of space.
constexpr HyxMathPlane HyxMathOIJ;
constexpr HyxMathPlane HyxMathOJK = HyxMathPlane::OfPerpendicular(HyxMathJ, HyxMathK);
constexpr HyxMathPlane HyxMathOKI = HyxMathPlane::OfPerpendicular(HyxMathK, HyxMathI);
constexpr HyxMathAxis HyxMathOIJK;
