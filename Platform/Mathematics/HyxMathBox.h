#pragma once
#include "HyxMathConstants.h"
#include "HyxMathPoint.h"
#include <algorithm>
#include <vector>

// A box along the axes, its faces included. It is empty while a low end lies above its high end.
struct HyxMathBox {
  HyxMathPoint Low{HyxMathInfinite, HyxMathInfinite, HyxMathInfinite},
      High{-HyxMathInfinite, -HyxMathInfinite, -HyxMathInfinite};

  constexpr HyxMathBox() = default;   // empty
  constexpr HyxMathBox(double xmin, double xmax, double ymin, double ymax, double zmin, double zmax)
      : Low(xmin, ymin, zmin), High(xmax, ymax, zmax) {}

  // Taken and given as they are: six zeros are the origin, not the empty box.
  constexpr void SetExtremities(double xmin, double xmax, double ymin, double ymax, double zmin, double zmax) {
    *this = {xmin, xmax, ymin, ymax, zmin, zmax};
  }
  constexpr void GetExtremities(double& xmin, double& xmax, double& ymin, double& ymax, double& zmin,
                                double& zmax) const {
    xmin = Low.x, xmax = High.x, ymin = Low.y, ymax = High.y, zmin = Low.z, zmax = High.z;
  }
  constexpr void SetEmpty() { *this = {}; }
  constexpr int IsEmpty() const { return !(Low.x <= High.x && Low.y <= High.y && Low.z <= High.z); }

  constexpr void AddInside(const HyxMathBox&);   // grows to hold it
  constexpr void AddInside(const HyxMathPoint& p) { AddInside({p.x, p.x, p.y, p.y, p.z, p.z}); }
  constexpr void Inflate(double);   // by that much on all sides; an empty box stays empty
  constexpr void SetToIntersection(const HyxMathBox&, const HyxMathBox&);

  constexpr int IsContaining(const HyxMathBox&) const;   // the empty box is in every box
  // no more than gap apart on each axis; 0 with an empty box
  constexpr int IsIntersecting(const HyxMathBox&, double gap = 0) const;
  constexpr double SquareDistanceTo(const HyxMathBox&) const;   // 0 when they touch or one is empty
};

struct HyxMathBox2D {
  double LowU = HyxMathInfinite, HighU = -HyxMathInfinite, LowV = HyxMathInfinite, HighV = -HyxMathInfinite;   // empty
};

class HyxMathDirBox;

enum HyxMathAdvancedBoxTypeEnum {
  HyxMathAdvancedBoxAABB = 0,
  HyxMathAdvancedBoxOBB = 1,
  HyxMathAdvancedBoxOBBCloud = 2,
  HyxMathAdvancedBoxOBB2D = 3   // never made
};
enum HyxMathAdvancedBox_IsCacheRequest { HyxMathAdvancedBoxCacheExists = 0, HyxMathAdvancedBoxCacheFilled = 1 };

// Base of the boxes below, for functions that fill any of them. The type says which one it is; they are never deleted
// through it.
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

struct HyxMathAABB : HyxMathAdvancedBox {
  HyxMathBox Box;

  HyxMathAABB(const HyxMathBox& box = {}) : HyxMathAdvancedBox(HyxMathAdvancedBoxAABB), Box(box) {}
};

// A box in any direction. It is empty while a half extent is below 0.
struct HyxMathOBBBase {
  HyxMathVector Axes[3] = {HyxMathI, HyxMathJ, HyxMathK};   // perpendicular, of unit length
  HyxMathVector HalfExtents{-HyxMathInfinite, -HyxMathInfinite, -HyxMathInfinite};
  HyxMathPoint Center;

  HyxMathOBBBase() = default;   // empty
  HyxMathOBBBase(const HyxMathVector axes[3], const HyxMathVector& halfExtents, const HyxMathPoint& center)
      : Axes{axes[0], axes[1], axes[2]}, HalfExtents(halfExtents), Center(center) {}

  int IsEmpty() const { return !(HalfExtents.x >= 0 && HalfExtents.y >= 0 && HalfExtents.z >= 0); }
  // 0 only when a plane proves a gap above the tolerance
  int IsIntersecting(const HyxMathOBBBase&, double tolerance) const;
  // a lower bound: the widest gap between parallel planes, squared
  double SquareDistanceTo(const HyxMathOBBBase&) const;
  void Inflate(double);   // an empty box stays empty
};

struct HyxMathOBB : HyxMathOBBBase, HyxMathAdvancedBox {
  HyxMathOBB(const HyxMathOBBBase& box = {}) : HyxMathOBBBase(box), HyxMathAdvancedBox(HyxMathAdvancedBoxOBB) {}
  HyxMathOBB(const HyxMathBox&);
};

// Many small boxes in place of a large one. Answers are those over all pairs; clouds without boxes answer 0.
class HyxMathOBBCloud : public HyxMathAdvancedBox {
public:
  HyxMathOBBCloud() : HyxMathAdvancedBox(HyxMathAdvancedBoxOBBCloud) {}

  const std::vector<HyxMathOBB>& GetChildren() const { return _children; }
  // copies
  void SetChildren(const HyxMathOBB* children, int count) { _children = {children, children + std::max(count, 0)}; }

  int IsIntersecting(const HyxMathOBBCloud&, double tolerance) const;
  double SquareDistanceTo(const HyxMathOBBCloud&) const;
  void Inflate(double);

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
  Low = Low - diagonal, High = High + diagonal;
}

constexpr void HyxMathBox::SetToIntersection(const HyxMathBox& a, const HyxMathBox& b) {
  if (a.IsEmpty() || b.IsEmpty()) {
    SetEmpty();
    return;
  }
  *this = {std::max(a.Low.x, b.Low.x),   std::min(a.High.x, b.High.x), std::max(a.Low.y, b.Low.y),
           std::min(a.High.y, b.High.y), std::max(a.Low.z, b.Low.z),   std::min(a.High.z, b.High.z)};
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
  return HyxMathVector(std::max({Low.x - box.High.x, box.Low.x - High.x, 0.0}),
                       std::max({Low.y - box.High.y, box.Low.y - High.y, 0.0}),
                       std::max({Low.z - box.High.z, box.Low.z - High.z, 0.0}))
      .SquareNorm();
}
