/*
 * Compares two geometries by boxes around them: one function tells whether they may meet, the
 * other gives a lower bound of their square distance. Three classes of boxes take part, and
 * overloads of the same names let the templates and lambdas treat them alike. A Pair fetches the
 * boxes of a class for both geometries or for none, and a class without them has no say. The
 * intersection test goes from axis-aligned boxes to clouds and stops at the first class that
 * stands apart. The distance takes the opposite order and, unless all are asked for, stops at the
 * first class that has boxes.
 */
#include "HyxGeoFilterUtils.h"
#include "HyxGeometry.h"
#include "HyxQelObject.h"
#include "HyxQelnull.h"
#include "HyxSoftwareConfiguration.h"
#include "HyxTolerance.h"
#include <optional>

namespace {

// What the three classes of boxes are asked here.
bool IsEmpty(const HyxMathAABB& box) { return box.Box.IsEmpty(); }
bool IsEmpty(const HyxMathOBB& box) { return box.IsEmpty(); }
bool IsEmpty(const HyxMathOBBCloud& cloud) { return cloud.GetChildren().empty(); }

void Inflate(HyxMathAABB& box, double margin) { box.Box.Inflate(margin); }
void Inflate(HyxMathOBB& box, double margin) { box.Inflate(margin); }
void Inflate(HyxMathOBBCloud& cloud, double margin) { cloud.Inflate(margin); }

bool IsIntersecting(const HyxMathAABB& a, const HyxMathAABB& b, double tolerance) {
  return a.Box.IsIntersecting(b.Box, tolerance);
}
bool IsIntersecting(const HyxMathOBB& a, const HyxMathOBB& b, double tolerance) {
  return a.IsIntersecting(b, tolerance);
}
bool IsIntersecting(const HyxMathOBBCloud& a, const HyxMathOBBCloud& b, double tolerance) {
  return a.IsIntersecting(b, tolerance);
}

double SquareDistance(const HyxMathAABB& a, const HyxMathAABB& b) { return a.Box.SquareDistanceTo(b.Box); }
double SquareDistance(const HyxMathOBB& a, const HyxMathOBB& b) { return a.SquareDistanceTo(b); }
double SquareDistance(const HyxMathOBBCloud& a, const HyxMathOBBCloud& b) { return a.SquareDistanceTo(b); }

// Rounds all numbers of a box to single precision, and grows it by as much as that may have moved a point of it.
void Round(HyxMathOBB& box) {
  const auto round = [](auto& triple) {
    const auto exact = triple;
    triple = {float(exact.x), float(exact.y), float(exact.z)};
    return (triple - exact).Norm();
  };
  // A point of the box is the centre plus up to a half extent along each axis, so the error of an
  // axis counts times its extent: 100 times 1e-8 makes 1e-6. The axes come first so that the exact
  // extents are the factors.
  double moved = 0;
  for (int i = 0; i < 3; ++i) moved += box.HalfExtents[i] * round(box.Axes[i]);
  moved += round(box.HalfExtents) + round(box.Center);
  box.Inflate(moved);
}
void Round(HyxMathOBBCloud& cloud) {
  std::vector<HyxMathOBB> children = cloud.GetChildren();
  for (HyxMathOBB& child : children) Round(child);
  cloud.SetChildren(children.data(), static_cast<int>(children.size()));
}
// Axis-aligned boxes keep their double precision; the overload is there for the lambda that serves
// all classes.
void Round(HyxMathAABB&) {}

// Two geometries, and which of their boxes count.
class Pair {
public:
  Pair(const HyxGeometry* first, const HyxGeometry* second, bool isKeptOnly)
      : _first(HyxRequired(first)), _second(HyxRequired(second)), _isKeptOnly(isKeptOnly) {}

  template <class Box> struct Boxes { Box first, second; };

  // None when the boxes tell nothing.
  template <class Box> std::optional<Boxes<Box>> GetBoxes() const {
    Boxes<Box> boxes;
    const HyxMathAdvancedBoxTypeEnum type = boxes.first.GetType();
    const bool mustBeKept = _isKeptOnly && type != HyxMathAdvancedBoxAABB;
    // With the restriction both geometries must have the box in their cache. Axis-aligned boxes
    // are exempt from it.
    if (mustBeKept && !(IsKept(_first, type) && IsKept(_second, type))) return {};
    // A failed or empty box silences its class instead of counting as apart, so it can't rule out
    // an intersection.
    if (!Fill(_first, boxes.first) || !Fill(_second, boxes.second)) return {};
    return boxes;
  }

private:
  static bool IsKept(const HyxGeometry& geometry, HyxMathAdvancedBoxTypeEnum type) {
    const HyxQelObject* const object = geometry.IsQelKb();
    return object && object->IsAdvancedBoundingBoxCache(type, HyxMathAdvancedBoxCacheExists);
  }
  // An object of a model may keep its plain box too. Geometry from elsewhere need not know that class of boxes.
  static bool Fill(const HyxGeometry& geometry, HyxMathAABB& box) {
    const bool isFilled = geometry.IsQelKb() && geometry.GetAdvancedBoundingBox(box) == 0;
    if (!isFilled) geometry.GetBoundingBox(box.Box);
    return !IsEmpty(box);
  }
  template <class Box> static bool Fill(const HyxGeometry& geometry, Box& box) {
    return geometry.GetAdvancedBoundingBox(box) == 0 && !IsEmpty(box);
  }

  const HyxGeometry& _first;
  const HyxGeometry& _second;
  const bool _isKeptOnly;
};

}

unsigned char HyxGeoFilterUtils::IsIntersectionPossible(HyxSoftwareConfiguration* configuration,
                                                        const HyxGeometry* first, const HyxGeometry* second) {
  return IsIntersectionPossible(configuration, first, second, /*inflation=*/0, /*onlyCachedAdvancedBoxes=*/1);
}

unsigned char HyxGeoFilterUtils::IsIntersectionPossible(HyxSoftwareConfiguration* configuration,
                                                        const HyxGeometry* first, const HyxGeometry* second,
                                                        double inflation, unsigned char onlyCachedAdvancedBoxes) {
  const Pair pair(first, second, onlyCachedAdvancedBoxes);
  // The pair comes before this shortcut, so HyxRequired sees both pointers even when they are
  // equal.
  if (first == second) return 1;
  // Below this level the oriented boxes and clouds pass through Round, which grows them, so pairs
  // that are barely apart may count as possible there.
  const bool isRounded = GetQelLevel(configuration, "HyxGeoFilterUtils_IsIntersectionPossible") <
                         HyxQelVersionLevel_GeoFilterUtils_IsIntersectionPossible;
  const double resolution = first->GetToleranceObject().Resolution();
  const auto areApart = [&]<class Box>(std::optional<Pair::Boxes<Box>> boxes) {
    if (!boxes) return false;
    for (Box* const box : {&boxes->first, &boxes->second}) {
      // Both boxes grow, so an inflation of 0.5 closes a gap of 1. Rounding comes afterwards and
      // so covers the grown extents too; an inflation below 0 has no effect.
      if (inflation > 0) Inflate(*box, inflation);
      if (isRounded) Round(*box);
    }
    return !IsIntersecting(boxes->first, boxes->second, resolution);
  };
  // Boxes enclose their geometries, so one class that is apart settles the matter, and the boxes
  // of the later classes are then not even fetched.
  return !areApart(pair.GetBoxes<HyxMathAABB>()) && !areApart(pair.GetBoxes<HyxMathOBB>()) &&
         !areApart(pair.GetBoxes<HyxMathOBBCloud>());
}

double HyxGeoFilterUtils::SquareDistanceMinorant(const HyxGeometry* first, const HyxGeometry* second,
                                                 unsigned char computeAll, unsigned char onlyCachedAdvancedBoxes) {
  const Pair pair(first, second, onlyCachedAdvancedBoxes);
  double largest = 0;
  // Answers whether no other class of boxes need be looked at.
  const auto isEnough = [&]<class Box>(const std::optional<Pair::Boxes<Box>>& boxes) {
    if (!boxes) return false;
    // Each class gives a lower bound, so the largest is one too and the sharpest: 4 from the
    // clouds and 1 from the oriented boxes make 4. Without any boxes the 0 stays, which holds for
    // all geometries.
    largest = std::max(largest, SquareDistance(boxes->first, boxes->second));
    return !computeAll;
  };
  if (isEnough(pair.GetBoxes<HyxMathOBBCloud>())) return largest;
  if (isEnough(pair.GetBoxes<HyxMathOBB>())) return largest;
  isEnough(pair.GetBoxes<HyxMathAABB>());
  return largest;
}
