#include "HyxCurveShape.h"
#include "HyxFormulaShape.h"
#include "HyxShapeMove.h"
#include "HyxTalvexError.h"
#include <limits>

// Boxes and nearest points come from halving an arc. Each span lies near its chord, by a bound that its derivatives
// give: unlike the points alone they show a turn that falls between two samples.
namespace {

constexpr int firstSpanCount = 4;   // into which an arc is cut before any halving
constexpr double safety = 1.5;      // the factor on a deviation, since only three samples bound it

// Between two corners, a curve can leave its chord by twice as much as the samples show, and by a little more where it
// bends.
constexpr double safetyAtCorners = 2.02;

// The rounding error of a point is taken as this share of its distance from the origin. A length is added to that
// distance, so that the error doesn't vanish near the origin.
constexpr double relativeRounding = 1e-14;
constexpr double addedLength = 100;

// A span counts as straight when it bends by less than this share of its distance from the point that is sought.
constexpr double negligibleBend = 1e-9;

constexpr HyxMathBox wholeSpace(-HyxMathInfinite, HyxMathInfinite, -HyxMathInfinite, HyxMathInfinite, -HyxMathInfinite,
                                HyxMathInfinite);

struct Sample {
  double t;   // local
  HyxMathPoint point;
  HyxMathVector first, second;
};

Sample SampleAt(const HyxCurveShape& shape, int arc, double t) {
  HyxCurveJet jet;
  shape.EvalJet({t, arc}, 2, jet);
  return {t, HyxMathPoint(jet[0]), jet[1], jet[2]};
}

struct Span {
  Sample low, middle, high;
  HyxMathVector deviation;   // from the chord, along each axis

  Span(const HyxCurveShape& shape, int arc, const Sample& from, const Sample& to)
      : low(from), middle(SampleAt(shape, arc, (from.t + to.t) / 2)), high(to) {
    const double h = Length();
    const HyxMathVector chord = high.point - low.point;
    const HyxMathVector sag = middle.point - (low.point + chord / 2);
    for (int i = 0; i < 3; ++i) {
      double bound = std::abs(sag[i]);
      for (const Sample* sample : {&low, &middle, &high}) {
        const double byBend = h * h / 8 * std::abs(sample->second[i]);
        const double bySlope = std::abs(h * sample->first[i] - chord[i]) / 4;
        bound = std::fmax(bound, std::fmax(byBend, bySlope));   // fmax passes over a derivative that is no number
      }
      deviation[i] = safety * bound;
    }
  }

  double Length() const { return high.t - low.t; }
  double Rounding() const { return relativeRounding * ((middle.point - HyxMathO).Norm() + addedLength); }

  HyxMathBox Box() const {
    // Where an infinite slope leaves the deviation without a bound, the length of the chord stands for it. A curve that
    // has an infinite point may be anywhere.
    const double chordLength = low.point.DistanceTo(high.point);
    if (!std::isfinite(chordLength)) return wholeSpace;
    const HyxMathVector margin = std::isfinite(deviation.Norm()) ? deviation : HyxMathVector(1, 1, 1) * chordLength;
    HyxMathBox box;
    for (const Sample* end : {&low, &high}) {
      box.AddInside(end->point - margin);
      box.AddInside(end->point + margin);
    }
    return box;
  }

  double LeastDistanceTo(const HyxMathPoint& point, bool mayHaveCorners) const {
    const HyxMathVector chord = high.point - low.point;
    const HyxMathVector toPoint = point - low.point;
    const double along = chord.SquareNorm() > 0 ? std::clamp(toPoint * chord / chord.SquareNorm(), 0.0, 1.0) : 0;
    return (toPoint - along * chord).Norm() - (mayHaveCorners ? safetyAtCorners / safety : 1) * deviation.Norm();
  }

  // Whether halving can show no more than one minimum of the distance: its square is convex, or the span is as good as
  // straight.
  bool HasOneMinimumFor(const HyxMathPoint& point) const {
    const double h = Length();
    const double bend = deviation.Norm();
    const double farthest = std::max(point.DistanceTo(low.point), point.DistanceTo(high.point)) + bend;
    if (!(bend > negligibleBend * point.DistanceTo(middle.point) + Rounding())) return true;
    const double leastTravel = h * std::min({low.first.Norm(), middle.first.Norm(), high.first.Norm()}) - 2 * bend;
    return leastTravel > 0 && leastTravel * leastTravel > 8 * bend * farthest;
  }
};

template <class Action>
void ForEachFirstSpan(const HyxCurveShape& shape, int arc, const HyxRange& local, Action action) {
  Sample from = SampleAt(shape, arc, local.low);
  for (int i = 1; i <= firstSpanCount; ++i) {
    const Sample to = SampleAt(shape, arc, i == firstSpanCount ? local.high : local.At(double(i) / firstSpanCount));
    action(Span(shape, arc, from, to));
    from = to;
  }
}

// A curve after a transformation.
class TransformedShape final : public HyxCurveShape {
public:
  TransformedShape(const HyxCurveShape& shape, const HyxMathTransformation& transformation)
      : _shape(shape), _transformation(transformation) {}

  HyxArcs GetArcs() const override { return _shape.GetArcs(); }
  void EvalJet(const HyxParamData& position, int order, HyxMathVector* jet) const override {
    _shape.EvalJet(position, order, jet);
    for (int i = 0; i <= order; ++i) jet[i] = HyxImageOfBoundless(_transformation.Matrix, jet[i]);
    jet[0] += _transformation.Vector;
  }

private:
  const HyxCurveShape& _shape;
  const HyxMathTransformation& _transformation;
};

class BoxSearch {
public:
  BoxSearch(const HyxCurveShape& shape, int arc, HyxMathBox& box) : _shape(shape), _arc(arc), _box(box) {}

  void Add(const HyxRange& local) {
    _samples.AddInside(_shape.PointAt({local.high, _arc}));
    ForEachFirstSpan(_shape, _arc, local, [&](const Span& span) { Add(span, 0); });
  }

private:
  static constexpr int deepest = 16;      // the most halvings, one inside the other
  static constexpr double slack = 0.01;   // how much too large the box may be, as a share of its diagonal
  // It may always be too large by this length. Along a pole of a surface, a curve is a point but for noise, which no
  // halving smooths.
  static constexpr double leastSlack = 1e-6;
  static constexpr int mostHalvings = 1 << 14;   // of an arc: only one that turns thousands of times takes so many

  void Add(const Span& span, int depth) {
    for (const Sample* sample : {&span.low, &span.middle, &span.high}) _samples.AddInside(sample->point);
    const HyxMathBox around = span.Box();
    if (std::isfinite(span.deviation.Norm()) && _box.IsContaining(around)) return;
    const double allowed = std::max(slack * _samples.Low.DistanceTo(_samples.High), leastSlack) + span.Rounding();
    if (depth == deepest || _halvings == mostHalvings || !(span.deviation.Norm() > allowed))
      return _box.AddInside(around);
    ++_halvings;
    Add(Span(_shape, _arc, span.low, span.middle), depth + 1);
    Add(Span(_shape, _arc, span.middle, span.high), depth + 1);
  }

  const HyxCurveShape& _shape;
  const int _arc;
  HyxMathBox& _box;
  HyxMathBox _samples;
  int _halvings = 0;
};

// Branch and bound: arcs and spans that can't come nearer than the best point so far, or than the reach, are dropped.
class NearestSearch {
public:
  NearestSearch(const HyxCurveShape& shape, const HyxMathPoint& point, const HyxRange& range, double reach)
      : _shape(shape), _arcs(shape.GetArcs()), _ends(_arcs.ToLocal(range)), _point(point), _reach(reach),
        _mayHaveCorners(shape.MayHaveCorners()), _nearest(_ends.low) {}

  double Run() {
    SearchArcs({_ends.low.index, _ends.high.index});
    const bool isAnswered = _halvingsLeftInAll > 0 || _distance <= _reach;
    if (!isAnswered)
      HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueSmallerThanI, "Halvings to find a position",
                                 mostHalvingsInAll);
    return _arcs.ToGlobal(_nearest);
  }

private:
  static constexpr int deepest = 48;                  // the most halvings, one inside the other
  static constexpr int mostSteps = 50;                // of Newton's method in one span
  static constexpr double leastStep = 1e-13;          // as a share of the span: a shorter step of Newton's is the last
  static constexpr int mostHalvings = 1 << 18;        // of an arc: only noise, which no halving smooths, takes so many
  static constexpr int mostHalvingsInAll = 1 << 20;   // a curve that turns wildly in each arc would take minutes

  double LeastDistanceTo(const Span& span) const { return span.LeastDistanceTo(_point, _mayHaveCorners); }
  bool MayImprove(double leastDistance) const { return leastDistance <= _reach && leastDistance < _distance; }

  void SearchArcs(const HyxParamRange<int>& numbers) {
    if (numbers.low >= numbers.high) return SearchArc(numbers.low);
    const HyxMathBox target(_point.x, _point.x, _point.y, _point.y, _point.z, _point.z);
    const int middle = numbers.low + (numbers.high - numbers.low) / 2;
    const HyxParamRange<int> halves[] = {{numbers.low, middle}, {middle + 1, numbers.high}};
    const double squares[] = {_shape.HullOf(halves[0]).SquareDistanceTo(target),
                              _shape.HullOf(halves[1]).SquareDistanceTo(target)};
    const int nearer = squares[1] < squares[0];
    for (const int half : {nearer, 1 - nearer})
      if (MayImprove(std::sqrt(squares[half]))) SearchArcs(halves[half]);
  }

  void SearchArc(int arc) {
    _arc = arc;
    _halvingsLeft = mostHalvings;
    const auto search = [this](const HyxCurveShape& stretch, const HyxRange& local) { SearchStretch(stretch, local); };
    _shape.ForEachSmoothStretch(arc, _arcs.PieceOf(arc, _ends), search);
  }

  void SearchStretch(const HyxCurveShape& stretch, const HyxRange& local) {
    _stretch = &stretch;
    ForEachFirstSpan(stretch, _arc, local, [this](const Span& span) {
      Offer(span.low);
      Offer(span.high);
      Search(span, 0);
    });
  }

  void Offer(const Sample& sample) {
    const double distance = _point.DistanceTo(sample.point);
    if (distance < _distance) {
      _distance = distance;
      _nearest = {sample.t, _arc};
    }
  }

  void Search(const Span& span, int depth) {
    Offer(span.middle);
    if (!MayImprove(LeastDistanceTo(span))) return;
    const bool mayHalve = depth < deepest && _halvingsLeft > 0 && _halvingsLeftInAll > 0;
    if (!mayHalve || span.HasOneMinimumFor(_point)) return Descend(span);

    --_halvingsLeft;
    --_halvingsLeftInAll;
    const Span before(*_stretch, _arc, span.low, span.middle);
    const Span after(*_stretch, _arc, span.middle, span.high);
    const bool isAfterNearer = LeastDistanceTo(after) < LeastDistanceTo(before);
    Search(isAfterNearer ? after : before, depth + 1);
    Search(isAfterNearer ? before : after, depth + 1);
  }

  // The derivative of half the squared distance to the point.
  double SlopeAt(const Sample& sample) const { return (sample.point - _point) * sample.first; }

  // Finds where SlopeAt is 0 by Newton's steps, which are kept inside the bracket of its change of sign.
  void Descend(const Span& span) {
    if (SlopeAt(span.low) > 0 || SlopeAt(span.high) < 0) return;   // an end is nearest
    HyxRange bracket{span.low.t, span.high.t};
    Sample at = span.middle;
    for (int step = 0; step < mostSteps; ++step) {
      const double slope = SlopeAt(at);
      if (slope < 0) bracket.low = at.t;
      else bracket.high = at.t;
      double next = at.t - slope / (at.first.SquareNorm() + (at.point - _point) * at.second);
      if (next == at.t) break;
      if (!(bracket.low < next && next < bracket.high)) next = bracket.At(0.5);
      const bool isLast = std::abs(next - at.t) <= leastStep * span.Length();
      at = SampleAt(*_stretch, _arc, next);
      if (isLast) break;
    }
    Offer(at);
  }

  const HyxCurveShape& _shape;
  const HyxArcs _arcs;
  const HyxEnds _ends;
  const HyxMathPoint _point;
  const double _reach;
  const bool _mayHaveCorners;
  const HyxCurveShape* _stretch = nullptr;   // of the arc that is being searched
  int _arc = 1, _halvingsLeft = 0;           // in that arc
  int _halvingsLeftInAll = mostHalvingsInAll;
  double _distance = std::numeric_limits<double>::infinity();
  HyxParamData _nearest;
};

}

void HyxCurveShape::EvalJets(std::span<const HyxParamData> positions, int order, HyxCurveJet* jets) const {
  for (const HyxParamData& position : positions) EvalJet(position, order, *jets++);
}

void HyxCurveShape::AddTransformedToBox(int arc, const HyxRange& local, const HyxMathTransformation& transformation,
                                        HyxMathBox& box) const {
  ForEachSmoothStretch(arc, local, [&](const HyxCurveShape& shape, const HyxRange& stretch) {
    BoxSearch(TransformedShape(shape, transformation), arc, box).Add(stretch);
  });
}

double HyxCurveShape::FindNearest(const HyxMathPoint& point, const HyxRange& range, double reach) const {
  return std::clamp(NearestSearch(*this, point, range, reach).Run(), range.low, range.high);
}

HyxMathBox HyxCurveShape::TransformedBoxOf(const HyxRange& range, const HyxMathTransformation& transformation) const {
  const HyxArcs arcs = GetArcs();
  const HyxEnds ends = arcs.ToLocal(range);
  HyxMathBox box;
  const bool hasHulls = ends.high.index - ends.low.index > fewArcs && arcs.range.Contains(range);
  if (hasHulls) box = BoxOfSamples(range, transformation);
  const auto isNeeded = [&](const HyxParamRange<int>& numbers) {
    const HyxMathBox hull = hasHulls ? HullOf(numbers) : HyxMathBox();
    return hull.IsEmpty() || !box.IsContaining(HyxBoxAroundImage(transformation, hull));
  };
  HyxForEachArc({ends.low.index, ends.high.index}, isNeeded,
                [&](int arc) { AddTransformedToBox(arc, arcs.PieceOf(arc, ends), transformation, box); });
  return box;
}

// Beside a corner a stretch follows the parabola that its tangents give a little farther inside.
void HyxCurveShape::ForEachStretchBetween(std::span<const double> corners, const HyxRange& local,
                                          const StretchAction& action) const {
  if (corners.empty()) return action(*this, local);

  const double way = HyxWayFromCorner(local);
  double from = local.low;
  const auto goTo = [&](double to) {
    const HyxRange clear{from == local.low ? from : from + way, to == local.high ? to : to - way};
    const HyxFormulaShape stretch(GetArcs(), [&](const HyxParamData& position, int order, HyxMathVector* jet) {
      const double inside = std::min(std::max(position.local, clear.low), clear.high);
      if (inside == position.local) return EvalJet(position, order, jet);
      // The second derivative would do, but it may be a difference, which reaches across the corner.
      const double step = position.local - inside;
      HyxCurveJet beside, farther;
      EvalJet({inside, position.index}, std::max(order, 1), beside);
      EvalJet({inside - step, position.index}, 1, farther);
      const HyxMathVector turn = beside[1] - farther[1];
      beside[0] += step * (beside[1] + turn / 2);
      beside[1] += turn;
      std::copy_n(&beside[0], order + 1, jet);
    });
    action(stretch, {from, to});
    from = to;
  };
  for (const double corner : corners)
    if (corner - from > 2 * way) goTo(corner);   // two curves may have the same corner
  goTo(local.high);
}

HyxMathBox HyxCurveShape::BoxOfSamples(const HyxRange& range, const HyxMathTransformation& transformation) const {
  constexpr int steps = 64;
  HyxMathBox box;
  for (int i = 0; i <= steps; ++i) box.AddInside(transformation * PointAt(range.At(double(i) / steps)));
  return box;
}

bool HyxCurveShape::IsPoint(const HyxRange& range, double resolution) const {
  const auto isShort = [&](const HyxMathBox& box) { return box.Low.DistanceTo(box.High) < resolution; };
  HyxMathBox samples;   // they spare nearly all curves the whole box
  for (const double ratio : {0.1, 0.3, 0.6, 0.9}) samples.AddInside(PointAt(range.At(ratio)));
  return isShort(samples) && isShort(BoxOf(range));
}

double HyxCurveShape::LengthOf(const HyxRange& range) const {
  constexpr int places = 8;   // on an arc
  double length = 0;
  GetArcs().ForEachPiece(range, [&](int arc, const HyxRange& local) {
    for (int i = 0; i < places; ++i) {
      HyxCurveJet jet;
      EvalJet({local.At((i + 0.5) / places), arc}, 1, jet);
      length += jet[1].Norm() * (local.high - local.low) / places;
    }
  });
  return length;
}

bool HyxCurveShape::CoincidesWith(const HyxCurveShape& other, const HyxRange& range, double tolerance) const {
  const HyxLikeness likeness = LikenessTo(other, tolerance);
  if (likeness != HyxLikeness::Unclear) return likeness == HyxLikeness::Close;
  const auto areNear = [&](double t) { return PointAt(t).DistanceTo(other.PointAt(t)) <= tolerance; };
  const HyxArcs otherArcs = other.GetArcs();
  // Without knots the samples would be the same ones again.
  return GetArcs().HoldsOnSamples(range, areNear) && (!otherArcs.knots || otherArcs.HoldsOnSamples(range, areNear));
}
