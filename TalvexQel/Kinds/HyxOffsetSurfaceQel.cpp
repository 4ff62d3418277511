#include "HyxOffsetSurfaceQel.h"
#include "HyxAdapter.h"
#include "HyxCompareContext.h"
#include "HyxInputChecks.h"
#include "HyxOffsetJet.h"
#include "HyxStoredValues.h"

namespace {

// Where an offset of an offset may lie on either side, a cell is halved no more often than this.
constexpr int maxHalvings = 8;

// Whether an offset of a surface may be turned over somewhere in a cell of that: it is beyond a centre of curvature.
// The curvature is at most that of the second derivatives, divided by 1 - the cosine between the first ones.
bool MayTurn(const HyxSurfaceCell& cell, double offset) {
  const auto [hu, hv] = cell.HalfWidths();
  const double duu = cell.duu.Norm();
  const double duv = cell.duv.Norm();
  const double dvv = cell.dvv.Norm();
  const double changeU = duu * hu + duv * hv;
  const double changeV = duv * hu + dvv * hv;
  const double du = cell.du.Norm() - changeU;
  const double dv = cell.dv.Norm() - changeV;
  if (!(du > 0 && dv > 0)) return true;
  const double cosine = std::abs(HyxMathDirection(cell.du) * HyxMathDirection(cell.dv)) + changeU / du + changeV / dv;
  const double bend = std::max(duu / (du * du), dvv / (dv * dv)) + duv / (du * dv);
  return !(cosine < 1 && std::abs(offset) * bend < 1 - cosine);
}

}

// Tells which offsets of a surface are turned over at one position. Their first derivatives are linear in the offset,
// so those of the offsets 0 and 1 give them all.
class HyxOffsetQel::Sides {
public:
  Sides(const HyxSurfaceShape& surface, const HyxTolerance& tolerance, const HyxParamData& u, const HyxParamData& v)
      : _normal(surface.NormalAt(u, v, tolerance)) {
    for (const int offset : {0, 1}) HyxEvalOffsetJet(surface, offset, tolerance, u, v, 1, _jets[offset]);
  }

  bool IsTurnedAt(double offset) const {
    const auto derivative = [&](int i, int j) { return _jets[0](i, j) + offset * (_jets[1](i, j) - _jets[0](i, j)); };
    return (derivative(1, 0) ^ derivative(0, 1)) * _normal < 0;
  }

private:
  HyxMathDirection _normal;
  HyxSurfaceJet _jets[2];
};

void HyxOffsetQel::EvalJet(const HyxParamData& u, const HyxParamData& v, int order, HyxSurfaceJet& jet) const {
  const HyxSurfaceShape& ground = Ground();
  const HyxTolerance& tolerance = GetToleranceObject();
  const double offset = _below ? OffsetFromGround({ground, tolerance, u, v}) : _offset;
  HyxEvalOffsetJet(ground, offset, tolerance, u, v, order, jet);
}

HyxMathDirection HyxOffsetQel::NormalAt(const HyxParamData& u, const HyxParamData& v,
                                        const HyxTolerance& tolerance) const {
  const HyxMathDirection normal = Ground().NormalAt(u, v, tolerance);
  HyxSurfaceJet jet;
  EvalJet(u, v, 1, jet);
  return (jet(1, 0) ^ jet(0, 1)) * normal < 0 ? HyxMathDirection(-normal) : normal;
}

void HyxOffsetQel::AddToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local, HyxMathBox& box) const {
  if (!_below) return Ground().AddOffsetToBox(patch, local, _offset, box);
  HyxSurfaceCell::Cover(Ground(), patch, local,
                        [&](const HyxSurfaceCell& cell) { AddCellToBox(cell, maxHalvings, box); });
}

// Where its ground bends sharply, an offset may hide a bulge between samples. The ground itself doesn't.
void HyxOffsetQel::AddTransformedToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local,
                                       const HyxMathTransformation& transformation, HyxMathBox& box) const {
  HyxMathBox piece;
  Ground().AddTransformedToBox(patch, local, transformation, piece);
  for (int i = 0; i < 3; ++i) {
    const double* const row = transformation.Matrix.a[i];
    const double reach = _farthest * std::hypot(row[0], row[1], row[2]);
    piece.Low[i] -= reach;
    piece.High[i] += reach;
  }
  box.AddInside(piece);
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
  double least = HyxMathInfinite;
  for (const double offset : OffsetsWithin(cell))
    least = std::min(least, std::max(distances.low - std::abs(offset), std::abs(offset) - distances.high));
  return least;
}

HyxMathBox HyxOffsetQel::HullOf(const HyxPatchBlock& patches) const {
  HyxMathBox hull = Ground().HullOf(patches);
  hull.Inflate(_farthest);
  return hull;
}

// A line of the base stays one where the normal doesn't turn along it, a circle where the normal turns with it.
HyxIsoParameter HyxOffsetQel::IsLinear() const {
  return IsBaseSimpleOr(HyxTabulatedCylinderType) ? GetSurface()->IsLinear() : HyxIsoNone;
}
HyxIsoParameter HyxOffsetQel::IsCircular() const {
  return IsBaseSimpleOr(HyxRevolutionSurfaceType) ? GetSurface()->IsCircular() : HyxIsoNone;
}

bool HyxOffsetQel::IsBaseSimpleOr(HyxGeometricType other) const {
  return std::ranges::any_of(
      std::array{other, HyxPlaneType, HyxElementarySurfaceType, HyxOffsetSurfaceType, HyxProcOffsetSurfaceType},
      [this](HyxGeometricType type) { return GetSurface()->IsATypeOf(type); });
}

void HyxOffsetQel::Define(double offset, HyxSurface* base, const HyxSurLimits& limits) {
  CheckSupport("Surface", base);
  _offset = HyxCheckWithin("Offset", offset, -GetInfinite(), GetInfinite());
  InitLimits(CheckedRanges(limits, HyxSurfaceAsShape(*base).GetMaxRanges()));
  FindGround(*base);
  _farthest = FindFarthest();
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
  Take(source, &HyxOffsetQel::_offset, &HyxOffsetQel::_farthest);
}

// The normal of the base follows its u and v. It turns against its image when space is mirrored, and again when the
// parameters are.
HyxMathTransformation2D HyxOffsetQel::MoveDefinition(const HyxMovement& movement) {
  const HyxMathTransformation2D map = HyxSurfaceOnSurfaceQel::MoveDefinition(movement);
  const bool isMirrorInUV = map.c[0] * map.c[3] < map.c[1] * map.c[2];
  const double sign = movement.IsMirror() != isMirrorInUV ? -1 : 1;
  _offset = HyxCheckWithin("Offset", sign * movement.GetRatio() * _offset, -GetInfinite(), GetInfinite());
  _farthest *= movement.GetRatio();
  return map;
}

void HyxOffsetQel::StoreValues(HyxStoredValues& values) {
  values.Finite(_offset);
  _farthest = FindFarthest();
}

bool HyxOffsetQel::HasDefinitionOf(const HyxConcreteQel& other, const HyxCompareContext& context) const {
  return std::abs(_offset - static_cast<const HyxOffsetQel&>(other)._offset) <= context.GetTolerance();
}

const HyxSurfaceShape& HyxOffsetQel::Ground() const {
  GetSurface();   // raises once this surface is removed, and has let go of its base
  return _lowest->BaseShape();
}

double HyxOffsetQel::OffsetFromGround(const Sides& sides) const {
  if (!_below) return _offset;
  const double ofBase = _below->OffsetFromGround(sides);
  return sides.IsTurnedAt(ofBase) ? ofBase - _offset : ofBase + _offset;
}

std::vector<double> HyxOffsetQel::OffsetsWithin(const HyxSurfaceCell& cell) const {
  if (!_below) return {_offset};
  std::vector<double> offsets;
  for (const double ofBase : _below->OffsetsWithin(cell)) {
    offsets.push_back(ofBase + _offset);
    if (MayTurn(cell, ofBase)) offsets.push_back(ofBase - _offset);
  }
  return offsets;
}

void HyxOffsetQel::AddCellToBox(const HyxSurfaceCell& cell, int halvingsLeft, HyxMathBox& box) const {
  const std::vector<double> offsets = OffsetsWithin(cell);
  if (offsets.size() > 1 && halvingsLeft > 0) {
    for (const HyxUV<HyxRange>& half : cell.Halves(halvingsLeft % 2 == 0))
      AddCellToBox({Ground(), cell.patch, half}, halvingsLeft - 1, box);
  } else {
    for (const double offset : offsets) Ground().AddOffsetToBox(cell.patch, cell.local, offset, box);
  }
}

HyxOffsetSurfaceQel::HyxOffsetSurfaceQel(HyxQelContainer* container) : HyxOffsetQel(container) {
  EmbedInterface<HyxOffsetSurfaceAdapter<HyxOffsetSurface, HyxOffsetSurfaceQel>>(this);
}

HyxProcOffsetSurfaceQel::HyxProcOffsetSurfaceQel(HyxQelContainer* container) : HyxOffsetQel(container) {
  EmbedInterface<HyxProcOffsetSurfaceAdapter<HyxProcOffsetSurface, HyxProcOffsetSurfaceQel>>(this);
}
