#include "HyxOffsetSurfaceQel.h"
#include "HyxAdapter.h"
#include "HyxBoxSlack.h"
#include "HyxCompareContext.h"
#include "HyxInlineArray.h"
#include "HyxInputChecks.h"
#include "HyxMathFunctionXY.h"
#include "HyxStoredValues.h"

namespace {

// Where an offset of an offset may lie on either side, a cell is halved no more often than this.
constexpr int maxHalvings = 8;
// Nor is it halved when it is smaller than this part of the distance to the ground, which leaves more open than its
// size.
constexpr double negligibleSize = 0.2;

// So many offsets over each other are evaluated without a heap.
constexpr int usualDepth = 32;

// An offset of a surface by less than this is nowhere turned over in a cell of that: it keeps within all centres of
// curvature. The curvature is at most that of the second derivatives, divided by 1 - the cosine between the first ones.
double LeastTurningOffset(const HyxSurfaceCell& cell) {
  const auto [hu, hv] = cell.HalfWidths();
  const double duu = cell.duu.Norm();
  const double duv = cell.duv.Norm();
  const double dvv = cell.dvv.Norm();
  const double changeU = duu * hu + duv * hv;
  const double changeV = duv * hu + dvv * hv;
  const double du = cell.du.Norm() - changeU;
  const double dv = cell.dv.Norm() - changeV;
  if (!(du > 0 && dv > 0)) return 0;
  const double cosine = std::abs(HyxMathDirection(cell.du) * HyxMathDirection(cell.dv)) + changeU / du + changeV / dv;
  const double bend = std::max(duu / (du * du), dvv / (dv * dv)) + duv / (du * dv);
  return cosine < 1 ? (1 - cosine) / bend : 0;
}

void MoveAlong(const HyxSurfaceJet& normals, double offset, int order, HyxSurfaceJet& points) {
  for (int i = 0; i < HyxMathJetSize(order); ++i) points.values[i] += offset * normals.values[i];
}

}

// Which offsets of a surface are turned over at one position: those for which the product of their first derivatives,
// along the normal of the surface, is negative. It is a polynomial of the offset, so these are the offsets between its
// two roots, or all others.
class HyxOffsetQel::Sides {
public:
  // The jets are those of the surface and of its normals at one position.
  Sides(const HyxSurfaceJet& points, const HyxSurfaceJet& normals)
      : _constant((points(1, 0) ^ points(0, 1)) * normals(0, 0)),
        _linear(((points(1, 0) ^ normals(0, 1)) + (normals(1, 0) ^ points(0, 1))) * normals(0, 0)),
        _square((normals(1, 0) ^ normals(0, 1)) * normals(0, 0)) {}

  bool IsTurnedNowhereWithin(double distance) const {
    return _constant > distance * (std::abs(_linear) + distance * std::abs(_square));
  }
  bool IsTurnedAt(double offset) const {
    return !IsTurnedNowhereWithin(std::abs(offset)) && FindTurned().Contains(offset);
  }
  Turned FindTurned() const {
    const double discriminant = _linear * _linear - 4 * _square * _constant;
    if (!(discriminant > rounding * _linear * _linear)) return {};   // as at a sphere, whose two roots are one
    const double sum = -(_linear + std::copysign(std::sqrt(discriminant), _linear)) / 2;
    const double first = _constant / sum;
    const double second = _square == 0 ? std::copysign(HyxMathInfinite, first) : sum / _square;
    // An offset that reaches a centre of curvature but for rounding is not turned over.
    const bool isBetween = _square >= 0;
    const double margin = isBetween ? rounding : -rounding;
    const auto [low, high] = std::minmax(first, second);
    return {low + margin * std::abs(low), high - margin * std::abs(high), isBetween};
  }

private:
  static constexpr double rounding = 1e-12;

  double _constant, _linear, _square;
};

void HyxOffsetQel::EvalJet(const HyxParamData& u, const HyxParamData& v, int order, HyxSurfaceJet& jet) const {
  HyxSurfaceJet normals;
  // The first derivatives tell to which side an offset of an offset goes.
  Ground().EvalWithNormals(u, v, _below ? std::max(order, 1) : order, GetToleranceObject(), jet, normals);
  MoveAlong(normals, _below ? OffsetFromGround({jet, normals}) : _offset, order, jet);
}

void HyxOffsetQel::EvalWithNormals(const HyxParamData& u, const HyxParamData& v, int order,
                                   const HyxTolerance& tolerance, HyxSurfaceJet& points, HyxSurfaceJet& normals) const {
  Ground().EvalWithNormals(u, v, std::max(order, 1), tolerance, points, normals);
  const Sides sides(points, normals);
  const double offset = OffsetFromGround(sides);
  MoveAlong(normals, offset, order, points);
  if (sides.IsTurnedAt(offset)) normals.Reverse(order);
}

HyxMathDirection HyxOffsetQel::NormalAt(const HyxParamData& u, const HyxParamData& v,
                                        const HyxTolerance& tolerance) const {
  HyxSurfaceJet points, normals;
  EvalWithNormals(u, v, 0, tolerance, points, normals);
  return normals(0, 0);
}

void HyxOffsetQel::AddTransformedToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local,
                                       const HyxMathTransformation& transformation, HyxMathBox& box) const {
  if (!_below) return Ground().AddOffsetToBox(patch, local, _offset, transformation, box);
  // The corners make the box large from the start, so that it holds most cells.
  for (const double u : {local.u.low, local.u.high})
    for (const double v : {local.v.low, local.v.high})
      box.AddInside(transformation * PointAt({u, patch.u}, {v, patch.v}));
  HyxSurfaceCell::Cover(Ground(), patch, local,
                        [&](const HyxSurfaceCell& cell) { AddCellToBox(cell, maxHalvings, transformation, box); });
}

// No point of an offset is nearer than the ground, less the offset. Above the ground's nearest point the offset mostly
// is as near as that, and needs no search of its own, which takes far longer beside a pole.
HyxUV<double> HyxOffsetQel::FindNearest(const HyxMathPoint& point, const HyxUV<HyxRange>& ranges, double reach) const {
  if (!_below) {
    const HyxUV<double> foot = Ground().FindNearest(point, ranges, std::abs(_offset) + reach);
    const double least = std::max(Ground().PointAt(foot).DistanceTo(point) - std::abs(_offset), 0.0);
    if (PointAt(foot).DistanceTo(point) <= least + GetToleranceObject().ParametricEpsilon()) return foot;
  }
  return HyxSurfaceShape::FindNearest(point, ranges, reach);
}

// Beside a pole of its ground an offset is wild, but not the ground itself. From that it keeps its distance.
double HyxOffsetQel::LeastDistanceFrom(const HyxMathVector& target, const HyxUV<int>& patch,
                                       const HyxUV<HyxRange>& local) const {
  const HyxSurfaceCell cell(Ground(), patch, local);
  const HyxRange distances = cell.DistancesFrom(target);
  const HyxRange offsets = OffsetsWithin(LeastTurningOffset(cell));
  const double farthest = std::max(std::abs(offsets.low), std::abs(offsets.high));
  const double nearest = std::max({offsets.low, -offsets.high, 0.0});
  return std::max(distances.low - farthest, nearest - distances.high);
}

HyxMathBox HyxOffsetQel::HullOf(const HyxPatchBlock& patches) const {
  HyxMathBox hull = Ground().HullOf(patches);
  hull.Inflate(_farthest);
  return hull;
}

// A line of the base stays one where the normal doesn't turn along it, a circle where the normal turns with it.
HyxIsoParameter HyxOffsetQel::IsLinear() const {
  return IsGroundSimpleOr(HyxTabulatedCylinderType) ? GroundSurface().IsLinear() : HyxIsoNone;
}
HyxIsoParameter HyxOffsetQel::IsCircular() const {
  return IsGroundSimpleOr(HyxRevolutionSurfaceType) ? GroundSurface().IsCircular() : HyxIsoNone;
}

bool HyxOffsetQel::IsGroundSimpleOr(HyxGeometricType other) const {
  return std::ranges::any_of(
      std::array{other, HyxPlaneType, HyxElementarySurfaceType, HyxOffsetSurfaceType, HyxProcOffsetSurfaceType},
      [this](HyxGeometricType type) { return GroundSurface().IsATypeOf(type); });
}

void HyxOffsetQel::Define(double offset, HyxSurface* base, const HyxSurLimits& limits) {
  CheckSupport("Surface", base);
  _offset = HyxCheckWithin("Offset", offset, -GetInfinite(), GetInfinite());
  InitLimits(CheckedRanges(limits, HyxSurfaceAsShape(*base).GetMaxRanges()));
  FindGround(*base);
  EndDefinition();
  TakeBase(*base);
}

void HyxOffsetQel::FindGround(const HyxSurface& base) {
  _below = dynamic_cast<const HyxOffsetQel*>(base.GetImpl());
  _lowest = _below ? _below->_lowest : this;
}

void HyxOffsetQel::TakeSupports() {
  HyxSurfaceOnSurfaceQel::TakeSupports();
  FindGround(*GetSurface());
}

void HyxOffsetQel::TakeValuesOf(const HyxConcreteQel& source) {
  HyxSurfaceOnSurfaceQel::TakeValuesOf(source);
  Take(source, &HyxOffsetQel::_offset);
}

void HyxOffsetQel::EndDefinition() {
  _way.reset();
  _sum = _offset + (_below ? _below->_sum : 0);
  _largestSum = std::max(std::abs(_sum), _below ? _below->_largestSum : 0);
  _farthest = std::abs(_offset) + (_below ? _below->_farthest : 0);
}

// The normal of the base follows its u and v. It turns against its image when space is mirrored, and again when the
// parameters are.
HyxMathTransformation2D HyxOffsetQel::MoveDefinition(const HyxMovement& movement) {
  const HyxMathTransformation2D map = HyxSurfaceOnSurfaceQel::MoveDefinition(movement);
  const double sign = movement.IsMirror() != movement.GetSupport().IsReversed() ? -1 : 1;
  _offset = HyxCheckWithin("Offset", sign * movement.GetRatio() * _offset, -GetInfinite(), GetInfinite());
  return map;
}

void HyxOffsetQel::StoreValues(HyxStoredValues& values) { values.Finite(_offset); }

bool HyxOffsetQel::HasDefinitionOf(const HyxConcreteQel& other, const HyxCompareContext& context) const {
  return std::abs(_offset - static_cast<const HyxOffsetQel&>(other)._offset) <= context.GetTolerance();
}

const HyxSurfaceShape& HyxOffsetQel::Ground() const {
  GetSurface();   // raises once this surface is removed, and has let go of its base
  return _lowest->BaseShape();
}
const HyxSurface& HyxOffsetQel::GroundSurface() const {
  GetSurface();
  return *_lowest->GetSurface();
}

template <class Visit> void HyxOffsetQel::ForEachOffset(Visit visit) const {
  HyxInlineArray<double, usualDepth> offsets;
  for (const HyxOffsetQel* surface = this; surface; surface = surface->_below) offsets.Append(surface->_offset);
  for (int i = offsets.Size() - 1; i >= 0; --i) visit(offsets[i]);
}

double HyxOffsetQel::OffsetFromGround(const Sides& sides) const {
  if (!_below || sides.IsTurnedNowhereWithin(_largestSum)) return _sum;
  const Turned turned = sides.FindTurned();
  if (!_way || !_way->IsSameFor(turned)) _way = FindWay(turned);
  return _way->sum;
}

HyxOffsetQel::Way HyxOffsetQel::FindWay(const Turned& turned) const {
  Way way{turned.isBetween, {-HUGE_VAL, HUGE_VAL}, {-HUGE_VAL, HUGE_VAL}};
  const auto narrow = [](HyxRange& around, double end, double sum) {
    if (sum < end) around.low = std::max(around.low, sum);
    else around.high = std::min(around.high, sum);
  };
  ForEachOffset([&](double offset) {
    if (way.sum != 0) {
      narrow(way.aroundLow, turned.low, way.sum);
      narrow(way.aroundHigh, turned.high, way.sum);
      if (turned.Contains(way.sum)) offset = -offset;
    }
    way.sum += offset;
  });
  return way;
}

// Where a surface may be turned over, the next one may lie on either side of it.
HyxRange HyxOffsetQel::OffsetsWithin(double turning) const {
  if (!_below || _largestSum < turning) return {_sum, _sum};
  HyxRange sums{0, 0};
  ForEachOffset([&](double offset) {
    HyxRange next{sums.low + offset, sums.high + offset};
    if (sums.low < -turning) next = next.Union({sums.low - offset, std::min(sums.high, -turning) - offset});
    if (sums.high > turning) next = next.Union({std::max(sums.low, turning) - offset, sums.high - offset});
    sums = next;
  });
  return sums;
}

void HyxOffsetQel::AddCellToBox(const HyxSurfaceCell& cell, int halvingsLeft,
                                const HyxMathTransformation& transformation, HyxMathBox& box) const {
  const double turning = LeastTurningOffset(cell);
  const double size = cell.samples.Low.DistanceTo(cell.samples.High);
  const bool isLast = halvingsLeft == 0 || size < negligibleSize * _farthest;
  // Of a cell that bends this much, a closer look at each offset would tell little more.
  const HyxRange offsets = turning > 0 || isLast ? OffsetsWithin(turning) : HyxRange{-_farthest, _farthest};
  const bool isCertain = offsets.low == offsets.high;
  const auto addAt = [&](double offset, HyxMathBox& to) {
    Ground().AddOffsetToBox(cell.patch, cell.local, offset, transformation, to);
  };

  if (Ground().KnowsBoxOfOffset()) {
    HyxMathBox piece;
    addAt(offsets.low, piece);
    if (!isCertain) addAt(offsets.high, piece);
    if (isCertain || isLast || box.IsContaining(piece)) return box.AddInside(piece);
  } else {
    // Such a ground only widens its own box, by the farthest offset. That takes far longer than to widen what the cell
    // knows. The halves of the cell would add `least` in any case.
    const double farthest = std::max(std::abs(offsets.low), std::abs(offsets.high));
    HyxMathBox most = cell.GetBox(), least = cell.samples;
    most.Inflate(farthest);
    least.Inflate(std::abs(_sum));
    if (box.IsContaining(HyxBoxAroundImage(transformation, most))) return;
    if (isCertain || isLast || HyxIsNearlyInside(most, least)) return addAt(farthest, box);
  }
  for (const HyxUV<HyxRange>& half : cell.Halves(halvingsLeft % 2 == 0))
    AddCellToBox({Ground(), cell.patch, half}, halvingsLeft - 1, transformation, box);
}

HyxOffsetSurfaceQel::HyxOffsetSurfaceQel(HyxQelContainer* container) : HyxFormulaSurfaceQel(container) {
  EmbedInterface<HyxOffsetSurfaceAdapter<HyxOffsetSurface, HyxOffsetSurfaceQel>>(this);
}

HyxProcOffsetSurfaceQel::HyxProcOffsetSurfaceQel(HyxQelContainer* container) : HyxOffsetQel(container) {
  EmbedInterface<HyxProcOffsetSurfaceAdapter<HyxProcOffsetSurface, HyxProcOffsetSurfaceQel>>(this);
}
