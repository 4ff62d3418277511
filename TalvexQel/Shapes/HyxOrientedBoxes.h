// Boxes that are turned until they fit a part of a curve or of a surface. They hold it as surely as BoxOf does.
#pragma once
#include "HyxCurveShape.h"
#include "HyxSurfaceShape.h"

HyxMathOBB HyxOrientedBoxOf(const HyxCurveShape&, const HyxRange&);
HyxMathOBB HyxOrientedBoxOf(const HyxSurfaceShape&, const HyxUV<HyxRange>&);

// Up to 64 boxes, each around a piece of the part. There are fewer where more would hardly be tighter: a line has one.
std::vector<HyxMathOBB> HyxBoxesOfPieces(const HyxCurveShape&, const HyxRange&);
std::vector<HyxMathOBB> HyxBoxesOfPieces(const HyxSurfaceShape&, const HyxUV<HyxRange>&);

// Fills a box of any class around a part of a shape, and answers 0. No ranges stand for a part that is empty. For a box
// that is of none of the three classes it answers -1.
template <class Shape, class Ranges>
int HyxFillAdvancedBox(const Shape& shape, const std::optional<Ranges>& ranges, HyxMathAdvancedBox& advanced) {
  switch (advanced.GetType()) {
    case HyxMathAdvancedBoxAABB:
      static_cast<HyxMathAABB&>(advanced) = ranges ? shape.BoxOf(*ranges) : HyxMathBox();
      return 0;
    case HyxMathAdvancedBoxOBB:
      static_cast<HyxMathOBB&>(advanced) = ranges ? HyxOrientedBoxOf(shape, *ranges) : HyxMathOBB();
      return 0;
    case HyxMathAdvancedBoxOBBCloud: {
      const std::vector<HyxMathOBB> boxes = ranges ? HyxBoxesOfPieces(shape, *ranges) : std::vector<HyxMathOBB>();
      static_cast<HyxMathOBBCloud&>(advanced).SetChildren(boxes.data(), static_cast<int>(boxes.size()));
      return 0;
    }
    default: return -1;
  }
}
