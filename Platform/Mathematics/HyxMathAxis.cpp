/*
 * Computes lines through two points, their intersections, and arcs through three points.
 * Degenerate input gives a return code from the line methods, but an input error from the arc
 * constructor. The checks are negated comparisons, so NaN fails them too.
 */
#include "HyxMathAxis.h"
#include "HyxQelError.h"

static double Cross(const HyxMathVector2D& a, const HyxMathVector2D& b) { return a.x * b.y - a.y * b.x; }

void HyxMathRaiseInputError(const char* reason) {
  auto* error = new HyxMathInputError("HyxMathInputError", "HyxMathematics");
  error->SetNLSParameters(reason);
  error->Throw();
}

int HyxMathLine2D::Set(const HyxMathPoint2D& a, const HyxMathPoint2D& b) {
  const HyxMathVector2D direction = b - a;
  if (!(direction.SquareNorm() > 0)) return E_FAIL;
  Origin = a;
  Direction = direction;
  return S_OK;
}

int HyxMathLine2D::Intersect(const HyxMathLine2D& other, double& s) const {
  const double sine = Cross(Direction, other.Direction);   // times both lengths
  if (!(std::abs(sine) > HyxTolerance::UnitEpsilon() * Direction.Norm() * other.Direction.Norm())) return 0;
  // Counted in lengths of Direction, which isn't normalised. From (0,0) along (2,0), a line
  // through (1,-1) along (0,1) gives 1 / 2 = 0.5, the point (1,0).
  s = Cross(other.Origin - Origin, other.Direction) / sine;
  return 1;
}

HyxMathCircleArc2D::HyxMathCircleArc2D(const HyxMathPoint2D& a, const HyxMathPoint2D& b, const HyxMathPoint2D& c) {
  const HyxMathVector2D ab = b - a, ac = c - a;
  const double cross = Cross(ab, ac);
  const double squareB = ab.SquareNorm();
  const double squareC = ac.SquareNorm();
  if (!(std::abs(cross) > HyxTolerance::UnitEpsilon() * std::sqrt(squareB * squareC)))
    HyxMathRaiseInputError("The points of an arc lie on one line");

  // For (0,0), (2,0) and (0,2), cross is 4 and both squares are 4, so the centre is (8,8) / 8 =
  // (1,1).
  const HyxMathVector2D toCenter =
      HyxMathVector2D(ac.y * squareB - ab.y * squareC, ab.x * squareC - ac.x * squareB) / (2 * cross);
  Center = a + toCenter;
  Radius = toCenter.Norm();

  // Far from the origin, the coordinates of a small arc are rounded by a larger part of its turn.
  const double fromOrigin = std::hypot(Center.x, Center.y);
  const double rounding = HyxTolerance::UnitEpsilon() + HyxTolerance::RelativeEpsilon() * fromOrigin / Radius;
  const auto angleOf = [&](const HyxMathPoint2D& p) {
    return HyxInFirstTurn(std::atan2(p.y - Center.y, p.x - Center.x), rounding);
  };
  // Arcs are stored counterclockwise, so a clockwise one swaps its ends.
  const bool isCounterClockwise = cross > 0;
  StartAngle = angleOf(isCounterClockwise ? a : c);
  EndAngle = angleOf(isCounterClockwise ? c : a);
  // Keeps the end above the start: from 270 to 90 degrees becomes 270 to 450.
  if (EndAngle <= StartAngle) EndAngle += Hyx2PI;
}
