// Samples of a piece tell how to turn its box, and whether to halve it. The box itself then comes from BoxOf, for the
// piece as it is seen from the directions of the box.
#include "HyxOrientedBoxes.h"
#include "HyxControlNet.h"
#include <span>

namespace {

constexpr size_t mostPieces = 64;
// A piece isn't halved when its box leaves less room beside it than this share of the size of the whole.
constexpr double negligibleRoom = 1.0 / 256;

// Samples of a whole: of a curve, and in each direction of a surface.
constexpr int samplesOfCurve = 33;
constexpr int samplesOfSurface = 9;

// Each coordinate of a point may be wrong by this share of its distance from the origin.
constexpr double relativeRounding = 1e-14;

typedef std::span<const HyxMathPoint> Samples;

// The map that sees a point along the axes, which are its rows, from an origin.
HyxMathTransformation ViewFrom(const HyxMathPoint& origin, const HyxMath3x3Matrix& axes) {
  return {axes, -(axes * (origin - HyxMathO))};
}

HyxMathBox BoxOf(Samples samples, const HyxMathTransformation& view) {
  HyxBoxOfPoints box;
  for (const HyxMathPoint& sample : samples) box.Add(view * sample);
  return box.Get();
}

// Three axes: the first along a side of a triangle, the second in its plane. Where that has no normal, any will do.
HyxMath3x3Matrix AxesAlong(const HyxMathVector& side, const HyxMathVector& normal) {
  const HyxMathDirection first(side);
  HyxMathVector across = normal ^ first;
  if (!(across.SquareNorm() > 0.5 * normal.SquareNorm()))
    across = (std::abs(first.x) < 0.7 ? HyxMathI : HyxMathJ) ^ first;
  const HyxMathDirection second(across);
  const HyxMathVector third = first ^ second;
  return {{{first.x, first.y, first.z}, {second.x, second.y, second.z}, {third.x, third.y, third.z}}};
}

// Of the axes of space and those along the sides of a large triangle of the samples, the ones with the smallest box
// (T. Larsson, L. Källberg: Fast Computation of Tight-Fitting Oriented Bounding Boxes).
HyxMath3x3Matrix AxesFor(Samples samples) {
  const auto farthest = [&](auto distance) { return *std::ranges::max_element(samples, {}, distance); };
  const auto farthestFrom = [&](const HyxMathPoint& from) {
    return farthest([&](const HyxMathPoint& sample) { return sample.SquareDistanceTo(from); });
  };
  const HyxMathPoint a = farthestFrom(samples.front());
  const HyxMathPoint b = farthestFrom(a);
  const HyxMathPoint c = farthest([&](const HyxMathPoint& sample) { return ((sample - a) ^ (b - a)).SquareNorm(); });
  const HyxMathVector normal = (b - a) ^ (c - a);

  HyxMath3x3Matrix best;
  const auto areaFor = [&](const HyxMath3x3Matrix& axes) {
    const HyxMathBox box = BoxOf(samples, ViewFrom(a, axes));
    const HyxMathVector size = box.High - box.Low;
    return size.x * size.y + size.y * size.z + size.z * size.x;
  };
  double leastArea = areaFor(best);
  for (const HyxMathVector& side : {b - a, c - b, a - c}) {
    const HyxMath3x3Matrix axes = AxesAlong(side, normal);
    const double area = areaFor(axes);
    if (!(area < leastArea)) continue;
    leastArea = area;
    best = axes;
  }
  return best;
}

// The box of a part of a shape along these axes, as seen from a point of it. Where that is no number there is no view,
// and the plain box serves.
template <class Shape, class Ranges>
HyxMathOBB BoxAlong(const HyxMath3x3Matrix& axes, const HyxMathPoint& origin, const Shape& shape,
                    const Ranges& ranges) {
  const HyxMathBox seen = shape.BoxOf(ranges, ViewFrom(origin, axes));
  if (seen.IsEmpty()) return shape.BoxOf(ranges);
  const auto row = [&](int i) { return HyxMathVector(axes.a[i][0], axes.a[i][1], axes.a[i][2]); };
  const HyxMathVector directions[] = {row(0), row(1), row(2)};
  const HyxMathVector halfExtents = 0.5 * (seen.High - seen.Low);
  const HyxMathPoint middle = seen.Low + halfExtents;
  const HyxMathPoint center = origin + middle.x * directions[0] + middle.y * directions[1] + middle.z * directions[2];
  HyxMathOBBBase box(directions, halfExtents, center);
  box.Inflate(relativeRounding * ((center - HyxMathO).Norm() + halfExtents.Norm()));
  return box;
}

template <class Shape, class Ranges> HyxMathOBB BoxAround(Samples samples, const Shape& shape, const Ranges& ranges) {
  return BoxAlong(AxesFor(samples), samples.front(), shape, ranges);
}

// How far a corner of the box lies from the nearest sample.
double RoomIn(const HyxMathOBB& box, Samples samples) {
  if (box.IsEmpty()) return 0;
  double room = 0;
  for (int corner = 0; corner < 8; ++corner) {
    HyxMathPoint point = box.Center;
    for (int i = 0; i < 3; ++i) point = point + (corner >> i & 1 ? 1 : -1) * box.HalfExtents[i] * box.Axes[i];
    double nearest = HyxMathInfinite;
    for (const HyxMathPoint& sample : samples) nearest = std::min(nearest, point.SquareDistanceTo(sample));
    room = std::max(room, nearest);
  }
  return std::sqrt(room);
}

// Where a range is cut: between two arcs if it meets several, otherwise in its middle.
double MiddleOf(const HyxArcs& arcs, const HyxRange& range) {
  const auto [low, high] = arcs.ToLocal(range);
  const double knot = low.index < high.index ? arcs.StartOf(low.index + (high.index - low.index + 1) / 2) : range.low;
  return range.low < knot && knot < range.high ? knot : range.At(0.5);
}

// How far some samples, which lie `step` apart, leave the chord from the first to the last one.
double BendOf(const HyxMathPoint* first, int count, int step) {
  const HyxMathVector chord = first[(count - 1) * step] - first[0];
  const double square = chord.SquareNorm();
  double bend = 0;
  for (int i = 1; i + 1 < count; ++i) {
    const HyxMathVector toSample = first[i * step] - first[0];
    const double along = square > 0 ? std::clamp(toSample * chord / square, 0.0, 1.0) : 0;
    bend = std::max(bend, (toSample - along * chord).SquareNorm());
  }
  return std::sqrt(bend);
}

// The samples of a piece lie unevenly, so that no wave keeps time with them.
class CurvePiece {
public:
  CurvePiece(const HyxCurveShape& shape, const HyxRange& range) : _shape(&shape), _range(range) {
    for (int i = 0; i < count; ++i) _samples[i] = shape.PointAt(range.At(ratios[i]));
  }

  Samples GetSamples() const { return _samples; }
  double GetBend() const { return BendOf(_samples.data(), count, 1); }
  HyxMathOBB GetBox() const { return BoxAround(_samples, *_shape, _range); }
  std::array<CurvePiece, 2> Halves() const {
    const double middle = MiddleOf(_shape->GetArcs(), _range);
    return {CurvePiece(*_shape, {_range.low, middle}), CurvePiece(*_shape, {middle, _range.high})};
  }

private:
  static constexpr int count = 5;
  static constexpr double ratios[count] = {0, 0.23, 0.48, 0.77, 1};

  const HyxCurveShape* _shape;
  HyxRange _range;
  std::array<HyxMathPoint, count> _samples;
};

class SurfacePiece {
public:
  SurfacePiece(const HyxSurfaceShape& shape, const HyxUV<HyxRange>& ranges) : _shape(&shape), _ranges(ranges) {
    for (int i = 0; i < count; ++i)
      for (int j = 0; j < count; ++j)
        _samples[count * i + j] = shape.PointAt({ranges.u.At(ratios[i]), ranges.v.At(ratios[j])});
  }

  Samples GetSamples() const { return _samples; }
  double GetBend() const { return std::max(AlongU().bend, AlongV().bend); }
  HyxMathOBB GetBox() const { return BoxAround(_samples, *_shape, _ranges); }
  // Cuts across the direction in which it bends more. One that is flat is cut across the longer direction.
  std::array<SurfacePiece, 2> Halves() const {
    const auto [u, v] = _ranges;
    if (AlongU() > AlongV()) {
      const double middle = MiddleOf(_shape->GetPatches().u, u);
      return {SurfacePiece(*_shape, {{u.low, middle}, v}), SurfacePiece(*_shape, {{middle, u.high}, v})};
    }
    const double middle = MiddleOf(_shape->GetPatches().v, v);
    return {SurfacePiece(*_shape, {u, {v.low, middle}}), SurfacePiece(*_shape, {u, {middle, v.high}})};
  }

private:
  static constexpr int count = 4;   // in each direction
  static constexpr double ratios[count] = {0, 0.31, 0.72, 1};

  // What the samples tell of its lines in one direction.
  struct Lines {
    static constexpr double shareOfLength = 0.01;   // which counts as much as a bend

    bool operator>(const Lines& other) const {
      return bend + shareOfLength * length > other.bend + shareOfLength * other.length;
    }

    double bend = 0, length = 0;
  };
  Lines AlongU() const { return LinesOf(count, 1); }
  Lines AlongV() const { return LinesOf(1, count); }
  Lines LinesOf(int step, int toNextLine) const {
    Lines lines;
    for (int i = 0; i < count; ++i) {
      const HyxMathPoint* const first = &_samples[i * toNextLine];
      lines.bend = std::max(lines.bend, BendOf(first, count, step));
      lines.length = std::max(lines.length, first[0].DistanceTo(first[(count - 1) * step]));
    }
    return lines;
  }

  const HyxSurfaceShape* _shape;
  HyxUV<HyxRange> _ranges;
  std::array<HyxMathPoint, count * count> _samples;
};

// A piece, and how much room its box leaves beside it. At first its bend tells that, and the box isn't made.
template <class Piece> struct BoxedPiece {
  explicit BoxedPiece(const Piece& piece) : piece(piece), room(piece.GetBend()) {}
  void MakeBox() {
    box = piece.GetBox();
    room = RoomIn(box, piece.GetSamples());
  }

  Piece piece;
  HyxMathOBB box;
  double room;
};

template <class Piece> std::vector<HyxMathOBB> BoxesOfPieces(const Piece& whole) {
  const HyxMathBox samples = BoxOf(whole.GetSamples(), {});
  const double enough = negligibleRoom * samples.Low.DistanceTo(samples.High);
  std::vector<BoxedPiece<Piece>> pieces;
  pieces.reserve(mostPieces);
  pieces.emplace_back(whole);
  const auto halveUntilTight = [&](bool makesBoxes) {
    while (pieces.size() < mostPieces) {
      BoxedPiece<Piece>& loosest = *std::ranges::max_element(pieces, {}, &BoxedPiece<Piece>::room);
      if (!(loosest.room > enough)) return;
      const std::array<Piece, 2> halves = loosest.piece.Halves();
      loosest = BoxedPiece<Piece>(halves[0]);
      pieces.emplace_back(halves[1]);
      if (!makesBoxes) continue;
      loosest.MakeBox();
      pieces.back().MakeBox();
    }
  };
  halveUntilTight(false);
  for (BoxedPiece<Piece>& piece : pieces) piece.MakeBox();
  halveUntilTight(true);

  std::vector<HyxMathOBB> boxes;
  for (const BoxedPiece<Piece>& piece : pieces)
    if (!piece.box.IsEmpty()) boxes.push_back(piece.box);
  return boxes;
}

}

HyxMathOBB HyxOrientedBoxOf(const HyxCurveShape& shape, const HyxRange& range) {
  std::array<HyxMathPoint, samplesOfCurve> samples;
  for (int i = 0; i < samplesOfCurve; ++i) samples[i] = shape.PointAt(range.At(i / (samplesOfCurve - 1.0)));
  return BoxAround(samples, shape, range);
}

HyxMathOBB HyxOrientedBoxOf(const HyxSurfaceShape& shape, const HyxUV<HyxRange>& ranges) {
  std::array<HyxMathPoint, samplesOfSurface * samplesOfSurface> samples;
  for (int i = 0; i < samplesOfSurface; ++i) {
    for (int j = 0; j < samplesOfSurface; ++j) {
      samples[i * samplesOfSurface + j] =
          shape.PointAt({ranges.u.At(i / (samplesOfSurface - 1.0)), ranges.v.At(j / (samplesOfSurface - 1.0))});
    }
  }
  return BoxAround(samples, shape, ranges);
}

std::vector<HyxMathOBB> HyxBoxesOfPieces(const HyxCurveShape& shape, const HyxRange& range) {
  return BoxesOfPieces(CurvePiece(shape, range));
}

std::vector<HyxMathOBB> HyxBoxesOfPieces(const HyxSurfaceShape& shape, const HyxUV<HyxRange>& ranges) {
  return BoxesOfPieces(SurfacePiece(shape, ranges));
}
