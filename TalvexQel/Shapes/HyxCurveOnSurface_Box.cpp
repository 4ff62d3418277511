// The box of a curve that has many arcs or crosses many patches. Most of it lies inside the box of a few of its points,
// or adds next to nothing to that. The part of the surface under many arcs at once tells that, and stands for them.
#include "HyxBoxSlack.h"
#include "HyxCurveOnSurface.h"
#include "HyxShapeMove.h"

namespace {

// A piece that covers no more patches than this along u and along v is small. Where its patches may reach out of the
// box, it is halved so many times at most, to keep clear of the borders between them.
constexpr int fewPatches = 2;
constexpr int mostHalvingsOfSmall = 2;

class BoxOverPatches {
public:
  BoxOverPatches(const HyxCurveOnSurface& curve, const HyxCurveShape& uv, const HyxSurfaceUnderCurve& surface,
                 const HyxMathTransformation& transformation)
      : _curve(curve), _uv(uv), _surface(surface), _patches(surface.GetShape().GetPatches()),
        _transformation(transformation) {}

  // Whether the range covers many patches, of a surface that has control points.
  bool CoversManyPatches(const HyxRange& range) const {
    const HyxUV<int> first{_patches.u.First(), _patches.v.First()};
    return !PieceIn(_uv.BoxOf(range)).IsSmall() &&
           !_surface.GetShape().HullOf({{first.u, first.u}, {first.v, first.v}}).IsEmpty();
  }

  HyxMathBox Run(const HyxMathBox& samples, const HyxRange& range) {
    _box = samples;
    const HyxArcs arcs = _curve.GetArcs();
    const HyxEnds ends = arcs.ToLocal(range);
    const bool hasHulls = arcs.range.Contains(range);
    const auto isNeeded = [&](const HyxParamRange<int>& numbers) {
      const HyxMathBox uv = hasHulls ? _uv.HullOf(numbers) : HyxMathBox();
      return uv.IsEmpty() || !IsCovered(PieceIn(uv));
    };
    HyxForEachArc({ends.low.index, ends.high.index}, isNeeded, [&](int arc) { Add(arc, arcs.PieceOf(arc, ends)); });
    _box.AddInside(_ofHulls);
    return _box;
  }

private:
  // What a piece of the curve covers in (u, v), and the patches there.
  struct Piece {
    HyxUV<HyxRange> covered;
    HyxPatchBlock patches;
    bool isInside;           // the maximal limits of the surface
    bool mayExtendPatches;   // false where it may lie past a seam

    int Rows() const { return patches.u.high - patches.u.low + 1; }
    int Columns() const { return patches.v.high - patches.v.low + 1; }
    bool IsSmall() const { return Rows() <= fewPatches && Columns() <= fewPatches; }
  };

  void Add(int arc, const HyxRange& local, int halvingsOfSmall = 0) {
    const Piece piece = PieceOf(arc, local);
    if (piece.isInside && IsCovered(HullOfPatches(piece))) return;

    const bool isOnOnePatch = piece.mayExtendPatches && piece.Rows() == 1 && piece.Columns() == 1;
    const bool isSmall = piece.IsSmall() || !piece.mayExtendPatches;
    if (isSmall && piece.mayExtendPatches && !isOnOnePatch && IsCovered(HullOfCovered(piece))) return;

    if (isOnOnePatch || halvingsOfSmall == mostHalvingsOfSmall)
      return _curve.HyxCurveShape::AddTransformedToBox(arc, local, _transformation, _box);
    const double middle = local.At(0.5);
    for (const HyxRange& half : {HyxRange{local.low, middle}, HyxRange{middle, local.high}})
      Add(arc, half, halvingsOfSmall + isSmall);
  }

  Piece PieceOf(int arc, const HyxRange& local) const {
    HyxMathBox uv;
    _uv.AddToBox(arc, local, uv);
    return PieceIn(uv);
  }

  Piece PieceIn(const HyxMathBox& uv) const {
    const HyxRange u{uv.Low.x, uv.High.x}, v{uv.Low.y, uv.High.y};
    const bool isInU = _patches.u.range.Contains(u), isInV = _patches.v.range.Contains(v);
    const bool mayExtendPatches = (isInU || !_surface.IsClosed(0)) && (isInV || !_surface.IsClosed(1));
    return {{u, v}, {PatchesUnder(_patches.u, u), PatchesUnder(_patches.v, v)}, isInU && isInV, mayExtendPatches};
  }

  // On a border, a range without length touches the patches on both sides.
  static HyxParamRange<int> PatchesUnder(const HyxArcs& arcs, const HyxRange& covered) {
    const auto [low, high] = arcs.ToLocal(covered);
    return {std::min(low.index, high.index), std::max(low.index, high.index)};
  }

  // Whether the box holds, or nearly so, what the surface has under a piece.
  bool IsCovered(const Piece& piece) {
    if (piece.isInside && IsCovered(HullOfPatches(piece))) return true;
    return piece.mayExtendPatches && piece.IsSmall() && IsCovered(HullOfCovered(piece));
  }

  HyxMathBox HullOfPatches(const Piece& piece) const {
    const HyxMathBox hull = _surface.GetShape().HullOf(piece.patches);
    return hull.IsEmpty() ? hull : HyxBoxAroundImage(_transformation, hull);
  }

  // Is closer, and takes longer.
  HyxMathBox HullOfCovered(const Piece& piece) const {
    return _surface.GetShape().BoxOf(piece.covered, _transformation);
  }

  // Whether the samples, or the hulls that stand for other pieces, make the box large enough for this hull as well.
  bool IsCovered(const HyxMathBox& hull) {
    if (!HyxIsNearlyInside(hull, _box)) return false;
    _ofHulls.AddInside(hull);
    return true;
  }

  const HyxCurveOnSurface& _curve;
  const HyxCurveShape& _uv;
  const HyxSurfaceUnderCurve& _surface;
  const HyxUV<HyxArcs> _patches;
  const HyxMathTransformation& _transformation;
  HyxMathBox _box, _ofHulls;
};

}

HyxMathBox HyxCurveOnSurface::TransformedBoxOf(const HyxRange& range,
                                               const HyxMathTransformation& transformation) const {
  BoxOverPatches search(*this, _uv, _surface, transformation);
  const HyxEnds ends = GetArcs().ToLocal(range);
  if (ends.high.index - ends.low.index <= fewArcs && !search.CoversManyPatches(range))
    return HyxCurveShape::TransformedBoxOf(range, transformation);
  return search.Run(BoxOfSamples(range, transformation), range);
}
