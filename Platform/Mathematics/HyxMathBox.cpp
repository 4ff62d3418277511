#include "HyxMathBox.h"
#include "HyxTolerance.h"
#include <limits>

namespace {

// The widest gap between a and b along one of the directions that can separate two boxes: the axes of both, and the
// cross products of those (S. Gottschalk, M. Lin, D. Manocha: OBBTree). Below 0 when they overlap along all. The search
// ends with the first gap above `enough`.
double WidestGap(const HyxMathOBBBase& a, const HyxMathOBBBase& b, double enough) {
  const HyxMathVector between = b.Center - a.Center;
  const auto reach = [](const HyxMathOBBBase& box, const HyxMathVector& direction) {
    return box.HalfExtents.x * std::abs(box.Axes[0] * direction) +
           box.HalfExtents.y * std::abs(box.Axes[1] * direction) +
           box.HalfExtents.z * std::abs(box.Axes[2] * direction);
  };
  double widest = -std::numeric_limits<double>::infinity();
  const auto isEnough = [&](const HyxMathVector& direction) {
    widest = std::max(widest, std::abs(between * direction) - reach(a, direction) - reach(b, direction));
    return widest > enough;
  };

  for (const HyxMathVector& axis : a.Axes)
    if (isEnough(axis)) return widest;
  for (const HyxMathVector& axis : b.Axes)
    if (isEnough(axis)) return widest;
  for (const HyxMathVector& axisA : a.Axes) {
    for (const HyxMathVector& axisB : b.Axes) {
      const HyxMathVector direction = axisA ^ axisB;
      const double sine = direction.Norm();
      // The cross product of parallel axes gives no new direction.
      if (sine > HyxTolerance::DimensionlessEpsilon() && isEnough(direction / sine)) return widest;
    }
  }
  return widest;
}

}

int HyxMathOBBBase::IsIntersecting(const HyxMathOBBBase& box, double tolerance) const {
  return !(WidestGap(*this, box, tolerance) > tolerance);
}

double HyxMathOBBBase::SquareDistanceTo(const HyxMathOBBBase& box) const {
  if (IsEmpty() || box.IsEmpty()) return 0;
  const double gap = WidestGap(*this, box, std::numeric_limits<double>::infinity());
  return gap > 0 ? gap * gap : 0;
}

void HyxMathOBBBase::Inflate(double margin) {
  if (!IsEmpty()) HalfExtents += HyxMathVector(margin, margin, margin);
}

HyxMathOBB::HyxMathOBB(const HyxMathBox& box) : HyxMathAdvancedBox(HyxMathAdvancedBoxOBB) {
  HalfExtents = 0.5 * (box.High - box.Low);
  Center = box.Low + HalfExtents;
}

int HyxMathOBBCloud::IsIntersecting(const HyxMathOBBCloud& cloud, double tolerance) const {
  // The spheres around two boxes tell of most pairs that they lie apart.
  std::vector<double> reaches;
  for (const HyxMathOBB& other : cloud._children) reaches.push_back(other.HalfExtents.Norm() + tolerance);
  for (const HyxMathOBB& mine : _children) {
    const double radius = mine.HalfExtents.Norm();
    for (size_t i = 0; i < reaches.size(); ++i) {
      const HyxMathOBB& other = cloud._children[i];
      const double reach = radius + reaches[i];
      if (mine.Center.SquareDistanceTo(other.Center) > reach * reach) continue;
      if (mine.HyxMathOBBBase::IsIntersecting(other, tolerance)) return 1;
    }
  }
  return 0;
}

double HyxMathOBBCloud::SquareDistanceTo(const HyxMathOBBCloud& cloud) const {
  if (_children.empty() || cloud._children.empty()) return 0;
  double least = std::numeric_limits<double>::infinity();   // of the gaps
  for (const HyxMathOBB& mine : _children) {
    for (const HyxMathOBB& other : cloud._children) {
      if (mine.IsEmpty() || other.IsEmpty()) return 0;
      least = std::min(least, WidestGap(mine, other, /*enough=*/least));
      if (!(least > 0)) return 0;
    }
  }
  return least * least;
}

void HyxMathOBBCloud::Inflate(double margin) {
  for (HyxMathOBB& child : _children) child.Inflate(margin);
}
