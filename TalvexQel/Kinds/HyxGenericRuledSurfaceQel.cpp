/*
 * Computes a surface of straight rulings by blending two border splines with the weights 1 - v and
 * v. Both borders are evaluated at the same arc and local position in u, so they must have equal
 * knots. The same blend, applied to control points or nodes, gives boxes, hulls and the curves of
 * constant v without sampling. Building and extending go through CheckedBorders, moves change both
 * borders alike, and StoreValues requires the equal knots again.
 */
#include "HyxGenericRuledSurfaceQel.h"
#include "HyxAdapter.h"
#include "HyxArcCoefficients.h"
#include "HyxCrvLimits.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxInputChecks.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxMovement.h"
#include "HyxRemoveOnError.h"
#include "HyxStoredValues.h"

HyxGenericRuledSurfaceQel::HyxGenericRuledSurfaceQel(HyxQelContainer* container) : HyxSurfaceQel(container) {
  InitLimits();
  EmbedInterface<HyxGenericRuledSurfaceAdapter<HyxGenericRuledSurface, HyxGenericRuledSurfaceQel>>(this);
}

HyxGenericRuledSurfaceQel::HyxGenericRuledSurfaceQel(HyxQelContainer* container, const HyxNodeSets& sets,
                                                     int startOffset, int endOffset)
    : HyxGenericRuledSurfaceQel(container) {
  _borders = CheckedBorders(sets, startOffset, endOffset);
  // The limits are set once more, since those of the other constructor were set before these
  // borders were there.
  InitLimits();
}

void HyxGenericRuledSurfaceQel::EvalJet(const HyxParamData& u, const HyxParamData& v, int order,
                                        HyxSurfaceJet& jet) const {
  // There is a single arc in v, from 0 to 1, so the local position is v itself and another arc
  // number is refused.
  HyxArcs::CheckOnly(v.index);
  HyxCurveJet start, end;
  _borders[0].GetShape().EvalJet(u, order, start);
  _borders[1].GetShape().EvalJet(u, order, end);
  for (int i = 0; i <= order; ++i) {
    jet(i, 0) = (1 - v.local) * start[i] + v.local * end[i];
    // The surface is linear in v: its first derivative is the difference of the borders, and
    // higher ones vanish. With points 2 and 10 in one coordinate, v = 0.25 gives 0.75 * 2 + 0.25 *
    // 10 = 4, and the derivative along v is 8.
    for (int j = 1; i + j <= order; ++j) jet(i, j) = j == 1 ? end[i] - start[i] : HyxMathVector();
  }
}

// A Bezier patch, with a row of points for each border.
void HyxGenericRuledSurfaceQel::AddTransformedToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local,
                                                    const HyxMathTransformation& transformation,
                                                    HyxMathBox& box) const {
  std::vector<HyxMathPoint> points;
  for (const HyxSplineDefinition& border : _borders)
    std::ranges::copy(border.GetShape().PointsOf(patch.u), std::back_inserter(points));
  // The row of the first border comes first, then that of the second, so half of the points is the
  // step from one row to the other. With 6 points in each, the point opposite to number 2 is
  // number 8.
  const int columns = static_cast<int>(points.size()) / 2;
  const HyxRange alongRows = _borders[0].GetShape().RatiosOf(patch.u, local.u);
  const HyxRange downColumns = local.v.Ordered();
  HyxArcCoefficients coefficients(points.data(), nullptr, {0, 2, 2}, {0, columns, columns});
  // The directions are swapped here: the points of a row, which follow u of the surface, are the V
  // of the coefficients, and the two rows are their U.
  coefficients.Restrict(HyxArcCoefficients::AlongV, alongRows.low, alongRows.high);
  coefficients.Restrict(HyxArcCoefficients::AlongU, downColumns.low, downColumns.high);
  coefficients.Move(transformation);
  box.AddInside(coefficients.GetBox());
}

// Points on a ruling lie between the borders, and each border arc lies within the hull of its
// control points. So the points of both borders bound the patches for any v, and the range in v
// isn't needed.
HyxMathBox HyxGenericRuledSurfaceQel::HullOf(const HyxPatchBlock& patches) const {
  HyxMathBox hull;
  for (const HyxSplineDefinition& border : _borders)
    for (int arc = patches.u.low; arc <= patches.u.high; ++arc)
      for (const HyxMathPoint& point : border.GetShape().PointsOf(arc)) hull.AddInside(point);
  return hull;
}

HyxLikeness HyxGenericRuledSurfaceQel::LikenessTo(const HyxSurfaceShape& shape, double tolerance) const {
  const Borders& others = static_cast<const HyxGenericRuledSurfaceQel&>(shape)._borders;
  // The surfaces are no more alike than the less similar pair of borders. First is compared with
  // first and second with second, so exchanged borders don't count as the same.
  return std::min(_borders[0].GetShape().LikenessTo(others[0].GetShape(), tolerance),
                  _borders[1].GetShape().LikenessTo(others[1].GetShape(), tolerance));
}

void HyxGenericRuledSurfaceQel::Extend(HYX_NODES_PARAMETERS, int startOffset, int endOffset) {
  const Edit edit(*this, "Extend");
  // The new nodes are checked before the borders change.
  const Borders added = CheckedBorders({HYX_NODES_ARGUMENTS}, startOffset, endOffset);
  // The old range and limits must be read before the join, since they tell afterwards at which
  // side the surface has grown.
  const HyxRange before = GetMaxRanges().u;
  HyxUV<HyxRange> limits = GetRanges();
  // Both joined borders are made before either is assigned. If one join raises, the old pair
  // stays, still on equal knots.
  _borders = {_borders[0].JoinedWith(*this, added[0]), _borders[1].JoinedWith(*this, added[1])};

  const HyxRange after = GetMaxRanges().u;
  // Only the limit at the extended side moves. With a range of 0 to 10 and limits of 2 to 8,
  // growth down to -5 gives limits of -5 to 8, and growth up to 15 gives 2 to 15.
  if (after.low < before.low) limits.u.low = after.low;
  else limits.u.high = after.high;
  InitLimits(limits);
  edit.End();
}

HyxCurve* HyxGenericRuledSurfaceQel::ExtractIsoParametricCurve(HyxIsoParameter iso, const HyxSurParam& position,
                                                               HyxGeoFactory* factory) const {
  if (iso != HyxIsoV) return HyxSurfaceQel::ExtractIsoParametricCurve(iso, position, factory);
  HyxGeoFactoryProtected& creator = CreatorOf(factory);
  const double v = GlobalOf(position).v;
  const HyxRange range = GetRanges().u;
  const HyxMathBox box = BoxOf({range, {v, v}});
  // Where the rulings meet in a point, the curve has no extent that the resolution could show, and
  // the result is null.
  if (box.Low.DistanceTo(box.High) < GetResolution()) return nullptr;

  const std::span<const double> knots = _borders[0].GetKnots().Knots();
  const int count = static_cast<int>(knots.size());
  HyxMathSetOfPointsND params(1, count), values(3, count), first(3, count), second(3, count);
  // A spline depends linearly on its points and derivatives at the knots. So blending the nodes by
  // v gives the curve on the surface itself, not an approximation. It relies on node i of both
  // borders having the same knot.
  const auto addBetween = [v](HyxMathSetOfPointsND& set, const HyxMathVector& start, const HyxMathVector& end) {
    const HyxMathVector between = (1 - v) * start + v * end;
    set.AddPoint(std::array{between.x, between.y, between.z}.data());
  };
  for (int i = 0; i < count; ++i) {
    const HyxSplineDefinition::Node& start = _borders[0].GetNodes()[i];
    const HyxSplineDefinition::Node& end = _borders[1].GetNodes()[i];
    params.AddPoint(&knots[i]);
    addBetween(values, start.point - HyxMathO, end.point - HyxMathO);
    addBetween(first, start.first, end.first);
    addBetween(second, start.second, end.second);
  }
  HyxCurve* const curve = creator.CreateSplineCurve(&params, &values, &first, &second, 0, 1, 2);
  // The spline runs over the full knots, so it is limited to the present range of the surface in
  // u.
  return HyxWithLimits(creator, curve, range.low, range.high);
}

size_t HyxGenericRuledSurfaceQel::GetDynamicMemoryBytes() const {
  return HyxSurfaceQel::GetDynamicMemoryBytes() + _borders[0].GetMemoryBytes() + _borders[1].GetMemoryBytes();
}

HyxGenericRuledSurfaceQel::Borders HyxGenericRuledSurfaceQel::CheckedBorders(const HyxNodeSets& sets, int startOffset,
                                                                             int endOffset) const {
  const auto borderAt = [&](const char* what, int offset) {
    // Three coordinates are read from the offset on, so the last valid offset is the dimension
    // less 3. With 6 coordinates, 0 and 3 give two separate borders.
    HyxCheckBetween(what, offset, 0, HyxCheckPointer("Values", sets.values).GetDimension() - 3);
    return HyxSplineDefinition(*this, sets, std::array{offset, offset + 1, offset + 2});
  };
  return {borderAt("Start offset", startOffset), borderAt("End offset", endOffset)};
}

void HyxGenericRuledSurfaceQel::TakeValuesOf(const HyxConcreteQel& source) {
  HyxSurfaceQel::TakeValuesOf(source);
  Take(source, &HyxGenericRuledSurfaceQel::_borders);
  for (HyxSplineDefinition& border : _borders) border.Adopt(*this);
}

// An affine map keeps lines straight and the ratios along them, so moving the borders moves the
// rulings too. Other maps could bend them.
bool HyxGenericRuledSurfaceQel::CanFollow(const HyxMovement& movement) const { return movement.IsAffine(); }

// v always runs from 0 to 1.
HyxMathTransformation2D HyxGenericRuledSurfaceQel::MoveDefinition(const HyxMovement& movement) {
  for (HyxSplineDefinition& border : _borders) {
    border.Move(movement.InSpace());
    for (const HyxMathPoint& point : border.GetShape().GetPoints()) CheckPoint(point, HyxRaiseIfInvalid);
  }
  // The parameter u scales with the move, and v stays. With a ratio of 2, (3, 0.5) becomes (6,
  // 0.5).
  return {{movement.GetRatio(), 0, 0, 1, 0, 0}};
}

void HyxGenericRuledSurfaceQel::StoreValues(HyxStoredValues& values) {
  for (HyxSplineDefinition& border : _borders) border.Store(values, *this);
  // GetPatches tells the arcs of the first border only, and evaluation uses their numbers for the
  // second one too. Different knots or index offsets would pair the wrong arcs.
  values.Require(std::ranges::equal(_borders[0].GetKnots().Knots(), _borders[1].GetKnots().Knots()) &&
                 _borders[0].GetKnots().GetIndexOffset() == _borders[1].GetKnots().GetIndexOffset());
}

void HyxGenericRuledSurfaceQel::DumpValues(HyxQelOutput& output) const {
  for (const HyxSplineDefinition& border : _borders) border.Dump(output);
}
