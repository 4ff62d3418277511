#include "HyxSurfaceShape.h"
#include "HyxBoxSlack.h"
#include "HyxFormulaShape.h"
#include "HyxSurfaceCell.h"
#include "HyxTransformedSurface.h"

namespace {

// A cell is halved while its error would make the box larger than HyxBoxSlack allows, but no more than so many times.
constexpr int maxBoxHalvings = 12;

// A surface of more patches than this is sampled before its box is computed. Most patches then lie inside already,
// which blocks of no more than that many tell by their hulls.
constexpr int fewPatches = 64;
constexpr int boxSamples = 16;   // in each direction

// The rounding of a derivative, as a part of the point's distance from the origin.
constexpr double relativeRounding = 1e-14;

// Where not even the second derivatives give a normal, it is sought on the way to the far end of the patch: first at
// nearestRatio of the way, then ratioGrowth times as far each time, short of farthestRatio.
constexpr double nearestRatio = 1e-6;
constexpr double ratioGrowth = 10;
constexpr double farthestRatio = 0.5;
// Where a patch has no normal at all, as one between two points a millionth of a millimetre apart, the others of its
// row and column are asked, up to this distance.
constexpr int mostPatchesPassed = 8;

HyxRange OneTurnAtMost(const HyxArcs& arcs, const HyxRange& range) {
  return arcs.Repeats() && range.high - range.low > arcs.Length() ? arcs.range : range;
}

int SizeOf(const HyxPatchBlock& block) { return (block.u.high - block.u.low + 1) * (block.v.high - block.v.low + 1); }

// Of many patches most lie inside the box of a few samples, or add next to nothing to it. Their hulls tell that of
// whole blocks, and stand for them.
template <class AddPatch>
void AddManyPatches(const HyxSurfaceShape& shape, const HyxUV<HyxRange>& ranges, const HyxPatchBlock& all,
                    AddPatch addPatch, HyxMathBox& box) {
  for (int i = 0; i <= boxSamples; ++i) {
    for (int j = 0; j <= boxSamples; ++j)
      box.AddInside(shape.PointAt({ranges.u.At(double(i) / boxSamples), ranges.v.At(double(j) / boxSamples)}));
  }
  HyxMathBox ofHulls;
  const auto isNeeded = [&](const HyxPatchBlock& block) {
    if (SizeOf(block) > fewPatches) return true;
    const HyxMathBox hull = shape.HullOf(block);
    if (!HyxIsNearlyInside(hull, box)) return true;
    ofHulls.AddInside(hull);
    return false;
  };
  HyxForEachPatch(all, isNeeded, [&](const HyxUV<int>& patch) { addPatch(patch, box); });
  box.AddInside(ofHulls);
}

void AddCellToBox(const HyxSurfaceShape& shape, const HyxSurfaceCell& cell, int halvingsLeft, HyxMathBox& box) {
  const auto [errorU, errorV] = cell.Bulges();
  const HyxMathVector error = errorU + errorV;
  const HyxMathBox grown = cell.GetBox();
  box.AddInside(cell.samples);

  for (int i = 0; i < 3 && halvingsLeft > 0; ++i) {
    const double slack =
        HyxBoxSlack * (box.High[i] - box.Low[i]) + HyxTolerance::RelativeEpsilon() * (1 + cell.point.Norm());
    if (!(error[i] > slack && (grown.Low[i] < box.Low[i] || grown.High[i] > box.High[i]))) continue;
    for (const HyxUV<HyxRange>& half : cell.Halves(errorU[i] > errorV[i]))
      AddCellToBox(shape, {shape, cell.patch, half}, halvingsLeft - 1, box);
    return;
  }
  box.AddInside(grown);
}

// A derivative that is too short to have a direction is noise, and counts as null.
HyxMathVector WithoutNoise(const HyxMathVector& derivative, const HyxTolerance& tolerance) {
  return derivative.Norm() < tolerance.NullVectorLength() ? HyxMathVector() : derivative;
}

// Whether a product of derivatives of that size, at that point, is more than their rounding.
bool IsSignificant(const HyxMathVector& product, double size, const HyxMathVector& point) {
  return product.Norm() > size * (HyxTolerance::UnitEpsilon() * size + relativeRounding * point.Norm());
}

// Answers the signed way from a position to the farther end of its arc.
double WayInside(const HyxArcs& arcs, const HyxParamData& position) {
  const HyxRange range = arcs.Has(position.index)
                             ? arcs.LocalRangeOf(position.index)
                             : HyxRange{0, arcs.StartOf(position.index + 1) - arcs.StartOf(position.index)};
  return (position.local < range.At(0.5) ? range.high : range.low) - position.local;
}

// The direction of the first normal on the way from a position to the far end of its patch.
std::optional<HyxMathDirection> FirstNormalInside(const HyxSurfaceShape& shape, const HyxParamData& u,
                                                  const HyxParamData& v, const HyxTolerance& tolerance) {
  const HyxUV<HyxArcs> patches = shape.GetPatches();
  const double a = WayInside(patches.u, u);
  const double b = WayInside(patches.v, v);
  for (double ratio = nearestRatio; ratio < farthestRatio; ratio *= ratioGrowth) {
    HyxSurfaceJet inside;
    shape.EvalJet({u.local + ratio * a, u.index}, {v.local + ratio * b, v.index}, 1, inside);
    if (inside.IsRegular(tolerance)) return inside(1, 0) ^ inside(0, 1);
  }
  return {};
}

// The same, from the nearest position in the patches of the same row and column.
std::optional<HyxMathDirection> FirstNormalBeyond(const HyxSurfaceShape& shape, const HyxParamData& u,
                                                  const HyxParamData& v, const HyxTolerance& tolerance) {
  const HyxUV<HyxArcs> patches = shape.GetPatches();
  const auto entryOf = [](const HyxArcs& arcs, int arc, bool isLater) {
    const HyxRange range = arcs.LocalRangeOf(arc);
    return HyxParamData{isLater ? range.low : range.high, arc};
  };
  std::optional<HyxMathDirection> normal;
  for (int distance = 1; distance <= mostPatchesPassed && !normal; ++distance) {
    for (const int step : {distance, -distance}) {
      if (!normal && patches.u.Has(u.index + step))
        normal = FirstNormalInside(shape, entryOf(patches.u, u.index + step, step > 0), v, tolerance);
      if (!normal && patches.v.Has(v.index + step))
        normal = FirstNormalInside(shape, u, entryOf(patches.v, v.index + step, step > 0), tolerance);
    }
  }
  return normal;
}

HyxMathDirection NormalFromInside(const HyxSurfaceShape& shape, const HyxParamData& u, const HyxParamData& v,
                                  const HyxTolerance& tolerance) {
  // Where du x dv vanishes, its derivative along the way has its direction. The way is short, so that no long side of
  // the patch drowns it.
  const HyxUV<HyxArcs> patches = shape.GetPatches();
  HyxSurfaceJet jet;
  shape.EvalJet(u, v, 2, jet);
  const double shortA = std::clamp(WayInside(patches.u, u), -1.0, 1.0);
  const double shortB = std::clamp(WayInside(patches.v, v), -1.0, 1.0);
  const HyxMathVector du = WithoutNoise(jet(1, 0), tolerance);
  const HyxMathVector dv = WithoutNoise(jet(0, 1), tolerance);
  const HyxMathVector changeU = WithoutNoise(jet(2, 0) * shortA + jet(1, 1) * shortB, tolerance);
  const HyxMathVector changeV = WithoutNoise(jet(1, 1) * shortA + jet(0, 2) * shortB, tolerance);
  const HyxMathVector change = (changeU ^ dv) + (du ^ changeV);
  const double size = std::max({du.Norm(), dv.Norm(), changeU.Norm(), changeV.Norm()});
  if (IsSignificant(change, size, jet(0, 0))) return change;

  if (const auto normal = FirstNormalInside(shape, u, v, tolerance)) return *normal;
  return FirstNormalBeyond(shape, u, v, tolerance).value_or(jet(1, 0) ^ jet(0, 1));
}

// Tells whether holds(global parameters) is true on samples of each patch: beside its corners, and all over it.
template <class Holds> bool HoldsOnPatches(const HyxUV<HyxArcs>& patches, const HyxUV<HyxRange>& ranges, Holds holds) {
  constexpr int cornerCount = 4, sampleCount = 16;
  return patches.u.HoldsOnPieces(ranges.u, [&](const HyxRange& u) {
    return patches.v.HoldsOnPieces(ranges.v, [&](const HyxRange& v) {
      bool all = true;
      for (int k = 0; all && k < sampleCount; ++k) {
        const bool isCorner = k < cornerCount;
        const double ratioU = isCorner ? k % 2 : double(k) / sampleCount;
        const double ratioV = isCorner ? k / 2 : std::fmod(k * std::numbers::phi, 1);
        all = holds({u.At(ratioU), v.At(ratioV)});
      }
      return all;
    });
  });
}

}

bool HyxSurfaceJet::IsRegular(const HyxTolerance& tolerance) const {
  const HyxMathVector& du = (*this)(1, 0);
  const HyxMathVector& dv = (*this)(0, 1);
  // Not by std::minmax: it jumps, and either of them may be the shorter one.
  const double squareU = du.SquareNorm(), squareV = dv.SquareNorm();
  const double shorter = std::min(squareU, squareV), longer = std::max(squareU, squareV);
  const double shortest = tolerance.NullVectorLength();
  if (!(shorter >= shortest * shortest)) return false;

  // Since (a + b)^2 <= 2 (a^2 + b^2), squares settle nearly all cases without a root. Each point of an offset asks
  // this.
  constexpr double unitSquare = HyxTolerance::UnitEpsilon() * HyxTolerance::UnitEpsilon();
  constexpr double roundingSquare = relativeRounding * relativeRounding;
  const HyxMathVector& point = (*this)(0, 0);
  const HyxMathVector product = du ^ dv;
  const double enough = 2 * longer * (unitSquare * longer + roundingSquare * point.SquareNorm());
  return product.SquareNorm() > enough || IsSignificant(product, std::sqrt(longer), point);
}

void HyxSurfaceShape::EvalJets(std::span<const HyxParamData> u, std::span<const HyxParamData> v, int order,
                               HyxSurfaceJet* jets) const {
  for (const HyxParamData& atU : u)
    for (const HyxParamData& atV : v) EvalJet(atU, atV, order, *jets++);
}

void HyxSurfaceShape::AddTransformedToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local,
                                          const HyxMathTransformation& transformation, HyxMathBox& box) const {
  const HyxTransformedSurface image(*this, transformation);
  HyxSurfaceCell::Cover(image, patch, local,
                        [&](const HyxSurfaceCell& cell) { AddCellToBox(image, cell, maxBoxHalvings, box); });
}

void HyxSurfaceShape::AddOffsetToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local, double offset,
                                     const HyxMathTransformation& transformation, HyxMathBox& box) const {
  HyxMathBox piece;
  AddTransformedToBox(patch, local, transformation, piece);
  for (int i = 0; i < 3; ++i) {
    const double* const row = transformation.Matrix.a[i];
    const double reach = std::abs(offset) * std::hypot(row[0], row[1], row[2]);
    piece.Low[i] -= reach;
    piece.High[i] += reach;
  }
  box.AddInside(piece);
}

HyxMathDirection HyxSurfaceShape::NormalAt(const HyxParamData& u, const HyxParamData& v,
                                           const HyxTolerance& tolerance) const {
  HyxSurfaceJet jet;
  EvalJet(u, v, 1, jet);
  if (jet.IsRegular(tolerance)) return jet(1, 0) ^ jet(0, 1);
  return NormalFromInside(*this, u, v, tolerance);
}

HyxUV<HyxRange> HyxSurfaceShape::GetMaxRanges() const {
  const auto [u, v] = GetPatches();
  return {u.range, v.range};
}

HyxUV<HyxParamData> HyxSurfaceShape::PositionAt(const HyxUV<double>& global) const {
  const auto [u, v] = GetPatches();
  return {u.ToLocalInside(global.u), v.ToLocalInside(global.v)};
}

HyxMathPoint HyxSurfaceShape::PointAt(const HyxParamData& u, const HyxParamData& v) const {
  HyxSurfaceJet jet;
  EvalJet(u, v, 0, jet);
  return HyxMathPoint(jet(0, 0));
}

HyxMathPoint HyxSurfaceShape::PointAt(const HyxUV<double>& global) const {
  return HyxMathPoint(JetAt(global, 0)(0, 0));
}

HyxSurfaceJet HyxSurfaceShape::JetAt(const HyxUV<double>& global, int order) const {
  const auto [u, v] = PositionAt(global);
  HyxSurfaceJet jet;
  EvalJet(u, v, order, jet);
  return jet;
}

HyxMathBox HyxSurfaceShape::BoxOf(const HyxUV<HyxRange>& ranges, const HyxMathTransformation& transformation) const {
  const HyxUV<HyxArcs> patches = GetPatches();
  const HyxUV<HyxRange> turn{OneTurnAtMost(patches.u, ranges.u), OneTurnAtMost(patches.v, ranges.v)};
  const HyxUV<HyxEnds> ends{patches.u.ToLocal(turn.u), patches.v.ToLocal(turn.v)};
  const HyxPatchBlock all{{ends.u.low.index, ends.u.high.index}, {ends.v.low.index, ends.v.high.index}};
  const auto addPatch = [&](const HyxUV<int>& patch, HyxMathBox& box) {
    const HyxUV<HyxRange> local{patches.u.PieceOf(patch.u, ends.u), patches.v.PieceOf(patch.v, ends.v)};
    AddTransformedToBox(patch, local, transformation, box);
  };
  const bool hasHulls = patches.u.range.Contains(turn.u) && patches.v.range.Contains(turn.v);
  HyxMathBox box;
  if (hasHulls && SizeOf(all) > fewPatches) {
    AddManyPatches(HyxTransformedSurface(*this, transformation), turn, all, addPatch, box);
  } else {
    HyxForEachPatch(
        all, [](const HyxPatchBlock&) { return true; }, [&](const HyxUV<int>& patch) { addPatch(patch, box); });
  }
  return box;
}

double HyxSurfaceShape::LengthOnIso(HyxIsoParameter iso, double value, const HyxRange& range) const {
  const auto [u, v] = GetPatches();
  const bool isAlongU = iso == HyxIsoV;
  const HyxParamData fixed = (isAlongU ? v : u).ToLocalInside(value);
  const HyxFormulaShape line(isAlongU ? u : v, [&](const HyxParamData& position, int order, HyxMathVector* values) {
    HyxSurfaceJet jet;
    EvalJet(isAlongU ? position : fixed, isAlongU ? fixed : position, order, jet);
    for (int i = 0; i <= order; ++i) values[i] = isAlongU ? jet(i, 0) : jet(0, i);
  });
  return line.LengthOf(range);
}

bool HyxSurfaceShape::CoincidesWith(const HyxSurfaceShape& other, const HyxUV<HyxRange>& ranges,
                                    double tolerance) const {
  const HyxLikeness likeness = LikenessTo(other, tolerance);
  if (likeness != HyxLikeness::Unclear) return likeness == HyxLikeness::Close;
  const auto areNear = [&](const HyxUV<double>& at) { return PointAt(at).DistanceTo(other.PointAt(at)) <= tolerance; };
  const HyxUV<HyxArcs> otherPatches = other.GetPatches();
  const bool hasSamePatches = !otherPatches.u.knots && !otherPatches.v.knots;
  return HoldsOnPatches(GetPatches(), ranges, areNear) &&
         (hasSamePatches || HoldsOnPatches(otherPatches, ranges, areNear));
}
