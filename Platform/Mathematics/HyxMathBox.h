#pragma once
#include "HyxMathConstants.h"
#include "HyxMathPoint.h"
#include <algorithm>
#include <vector>

// A box whose edges run along the coordinate axes. Its faces belong to it. It is empty when a low end lies above its
// high end; a box that is a single point is not empty.
struct HyxMathBox {
  HyxMathPoint Low{HyxMathInfinite, HyxMathInfinite, HyxMathInfinite};
  HyxMathPoint High{-HyxMathInfinite, -HyxMathInfinite, -HyxMathInfinite};

  constexpr HyxMathBox() = default;   // empty
  constexpr HyxMathBox(double xmin, double xmax, double ymin, double ymax, double zmin, double zmax)
      : Low(xmin, ymin, zmin), High(xmax, ymax, zmax) {}

  // SetExtremities and GetExtremities take and give the ends as they are, without putting them in order. Six zeros are
  // the origin, not the empty box.
  constexpr void SetExtremities(double xmin, double xmax, double ymin, double ymax, double zmin, double zmax) {
    *this = {xmin, xmax, ymin, ymax, zmin, zmax};
  }
  constexpr void GetExtremities(double& xmin, double& xmax, double& ymin, double& ymax, double& zmin,
                                double& zmax) const {
    xmin = Low.x;
    xmax = High.x;
    ymin = Low.y;
    ymax = High.y;
    zmin = Low.z;
    zmax = High.z;
  }
  constexpr void SetEmpty() { *this = {}; }
  constexpr int IsEmpty() const { return !(Low.x <= High.x && Low.y <= High.y && Low.z <= High.z); }

  // Both grow this box until it holds the other box, or the point.
  constexpr void AddInside(const HyxMathBox& box);
  constexpr void AddInside(const HyxMathPoint& p) { AddInside({p.x, p.x, p.y, p.y, p.z, p.z}); }
  // Moves every face outwards by the margin. An empty box stays empty.
  constexpr void Inflate(double margin);
  // Makes this box what a and b have in common, which may be empty. It may be one of the two itself.
  constexpr void SetToIntersection(const HyxMathBox& a, const HyxMathBox& b);

  // Answers 1 when the other box lies inside this one, without any tolerance. An empty box lies inside every box.
  constexpr int IsContaining(const HyxMathBox& box) const;
  // Answers 1 when the boxes are no more than `gap` apart along each axis; 0 when one of them is empty.
  constexpr int IsIntersecting(const HyxMathBox& box, double gap = 0) const;
  // The squared distance between the nearest points of the boxes; 0 when they touch, or when one is empty.
  constexpr double SquareDistanceTo(const HyxMathBox& box) const;
};

// A rectangle in a plane, such as that of the parameters of a surface. By default it is empty.
struct HyxMathBox2D {
  double LowU = HyxMathInfinite, HighU = -HyxMathInfinite;
  double LowV = HyxMathInfinite, HighV = -HyxMathInfinite;
};

class HyxMathDirBox;   // only a name: the class is defined nowhere

enum HyxMathAdvancedBoxTypeEnum {
  HyxMathAdvancedBoxAABB = 0,
  HyxMathAdvancedBoxOBB = 1,
  HyxMathAdvancedBoxOBBCloud = 2,
  HyxMathAdvancedBoxOBB2D = 3   // never made
};
enum HyxMathAdvancedBox_IsCacheRequest { HyxMathAdvancedBoxCacheExists = 0, HyxMathAdvancedBoxCacheFilled = 1 };

// The base of HyxMathAABB, HyxMathOBB and HyxMathOBBCloud, for functions that fill any of them. GetType says which one
// it is. A box can't be deleted through this base.
class HyxMathAdvancedBox {
public:
  HyxMathAdvancedBoxTypeEnum GetType() const { return _type; }

protected:
  explicit HyxMathAdvancedBox(HyxMathAdvancedBoxTypeEnum type) : _type(type) {}
  HyxMathAdvancedBox(const HyxMathAdvancedBox&) = default;
  HyxMathAdvancedBox& operator=(const HyxMathAdvancedBox&) = default;
  ~HyxMathAdvancedBox() = default;

private:
  HyxMathAdvancedBoxTypeEnum _type;
};

// An axis-aligned bounding box: a HyxMathBox that can be passed as a HyxMathAdvancedBox.
struct HyxMathAABB : HyxMathAdvancedBox {
  HyxMathBox Box;

  HyxMathAABB(const HyxMathBox& box = {}) : HyxMathAdvancedBox(HyxMathAdvancedBoxAABB), Box(box) {}
};

// A box that is turned in any direction. It reaches from its centre by a half extent along each of its axes, to both
// sides. It is empty when a half extent is below 0.
struct HyxMathOBBBase {
  HyxMathVector Axes[3] = {HyxMathI, HyxMathJ, HyxMathK};   // perpendicular, of unit length
  HyxMathVector HalfExtents{-HyxMathInfinite, -HyxMathInfinite, -HyxMathInfinite};
  HyxMathPoint Center;

  HyxMathOBBBase() = default;   // empty
  HyxMathOBBBase(const HyxMathVector axes[3], const HyxMathVector& halfExtents, const HyxMathPoint& center)
      : Axes{axes[0], axes[1], axes[2]}, HalfExtents(halfExtents), Center(center) {}

  int IsEmpty() const { return !(HalfExtents.x >= 0 && HalfExtents.y >= 0 && HalfExtents.z >= 0); }
  // Answers 0 only when it finds a plane that proves a gap wider than the tolerance between the boxes. So it may answer
  // 1 for boxes that are a little farther apart.
  int IsIntersecting(const HyxMathOBBBase& box, double tolerance) const;
  // A lower bound of the squared distance: the square of the widest gap that it finds between two parallel planes. It
  // is 0 when the boxes touch, or when one is empty.
  double SquareDistanceTo(const HyxMathOBBBase& box) const;
  // Moves every face outwards by the margin. An empty box stays empty.
  void Inflate(double margin);
};

// An oriented bounding box: a HyxMathOBBBase that can be passed as a HyxMathAdvancedBox.
struct HyxMathOBB : HyxMathOBBBase, HyxMathAdvancedBox {
  HyxMathOBB(const HyxMathOBBBase& box = {}) : HyxMathOBBBase(box), HyxMathAdvancedBox(HyxMathAdvancedBoxOBB) {}
  HyxMathOBB(const HyxMathBox&);
};

// Many small oriented boxes in place of one large one.
class HyxMathOBBCloud : public HyxMathAdvancedBox {
public:
  HyxMathOBBCloud() : HyxMathAdvancedBox(HyxMathAdvancedBoxOBBCloud) {}

  const std::vector<HyxMathOBB>& GetChildren() const { return _children; }
  // Replaces the boxes by copies of these.
  void SetChildren(const HyxMathOBB* children, int count) { _children = {children, children + std::max(count, 0)}; }

  // Answers 1 when any box of this cloud intersects any box of the other; 0 when a cloud has no boxes.
  int IsIntersecting(const HyxMathOBBCloud& cloud, double tolerance) const;
  // The least HyxMathOBB::SquareDistanceTo over all pairs of boxes; 0 when a cloud has no boxes.
  double SquareDistanceTo(const HyxMathOBBCloud& cloud) const;
  // Moves every face of every box outwards by the margin.
  void Inflate(double margin);

private:
  std::vector<HyxMathOBB> _children;
};

constexpr void HyxMathBox::AddInside(const HyxMathBox& box) {
  if (box.IsEmpty()) return;
  if (IsEmpty()) {
    *this = box;
    return;
  }
  Low = {std::min(Low.x, box.Low.x), std::min(Low.y, box.Low.y), std::min(Low.z, box.Low.z)};
  High = {std::max(High.x, box.High.x), std::max(High.y, box.High.y), std::max(High.z, box.High.z)};
}

constexpr void HyxMathBox::Inflate(double margin) {
  if (IsEmpty()) return;
  const HyxMathVector diagonal(margin, margin, margin);
  Low = Low - diagonal;
  High = High + diagonal;
}

constexpr void HyxMathBox::SetToIntersection(const HyxMathBox& a, const HyxMathBox& b) {
  if (a.IsEmpty() || b.IsEmpty()) {
    SetEmpty();
    return;
  }
  Low = {std::max(a.Low.x, b.Low.x), std::max(a.Low.y, b.Low.y), std::max(a.Low.z, b.Low.z)};
  High = {std::min(a.High.x, b.High.x), std::min(a.High.y, b.High.y), std::min(a.High.z, b.High.z)};
}

constexpr int HyxMathBox::IsContaining(const HyxMathBox& box) const {
  return box.IsEmpty() || (Low.x <= box.Low.x && Low.y <= box.Low.y && Low.z <= box.Low.z && High.x >= box.High.x &&
                           High.y >= box.High.y && High.z >= box.High.z);
}

constexpr int HyxMathBox::IsIntersecting(const HyxMathBox& box, double gap) const {
  return !IsEmpty() && !box.IsEmpty() && Low.x - box.High.x <= gap && box.Low.x - High.x <= gap &&
         Low.y - box.High.y <= gap && box.Low.y - High.y <= gap && Low.z - box.High.z <= gap &&
         box.Low.z - High.z <= gap;
}

constexpr double HyxMathBox::SquareDistanceTo(const HyxMathBox& box) const {
  if (IsEmpty() || box.IsEmpty()) return 0;
  const double gapX = std::max({Low.x - box.High.x, box.Low.x - High.x, 0.0});
  const double gapY = std::max({Low.y - box.High.y, box.Low.y - High.y, 0.0});
  const double gapZ = std::max({Low.z - box.High.z, box.Low.z - High.z, 0.0});
  return HyxMathVector(gapX, gapY, gapZ).SquareNorm();
}
