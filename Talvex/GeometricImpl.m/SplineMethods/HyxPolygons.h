#pragma once
#include "HyxBasisIntegrals.h"
#include "HyxMathPoint.h"

// Control points of several forms, row after row: a row holds one point of each form.
struct HyxPolygons {
  static HyxPolygons FromHomogeneous(std::span<const HyxWideReal>, bool isRational);

  std::vector<HyxMathPoint> points;
  std::vector<double> weights;   // none unless rational
};

// Control points and weights in the order of HyxPolygons, but in arrays that are not owned.
struct HyxPolygonsView {
  // Numbers that may be combined linearly: x, y, z for each point, or with weights x w, y w, z w, w. They are wide, so
  // that a point which a computation keeps comes back to the last bit.
  std::vector<HyxWideReal> Homogeneous() const;
  int HomogeneousWidth() const { return formCount * (weights.empty() ? 3 : 4); }   // of a row

  HyxPolygonsView Row(size_t row) const {
    return {points.subspan(row * formCount, formCount),
            weights.empty() ? weights : weights.subspan(row * formCount, formCount), formCount};
  }

  std::span<const HyxMathPoint> points;
  std::span<const double> weights;
  int formCount;
};
