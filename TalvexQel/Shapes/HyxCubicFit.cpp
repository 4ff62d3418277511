/*
 * Follows a shape by cubic parts and joins them into one knot vector with its control points. A
 * part that is off at a sample is halved, and each half tried again. The stretches must come in
 * the order of the parameter, because a new part is tied to the last knot, point and tangent. One
 * failure gives up the whole fit.
 */
#include "HyxCubicFit.h"
#include <climits>

namespace {

constexpr int degree = 3;
constexpr int mostHalvings = 14;   // of a smooth stretch
// The share of the resolution that a part may be off at its samples. The rest is for what lies between them.
constexpr double share = 0.8;

// Each part is the cubic that has the points and the tangents of the shape at its two ends.
class Fitter {
public:
  // With a stretch of 4 the cubic may be off by a quarter of the resolution, and by 0.8 of that, a
  // fifth of the resolution, at its samples.
  Fitter(const HyxArcs& arcs, const HyxTolerance& tolerance, double stretch)
      : _arcs(arcs), _tolerance(tolerance), _reach(tolerance.Resolution() / stretch) {}

  bool AddStretch(const HyxCurveShape& shape, int arc, const HyxRange& local) {
    _shape = &shape;
    _arc = arc;
    // A stretch too short to divide by is passed over and counts as fitted. The next part then has
    // to begin close to the last point.
    return local.high - local.low < LeastLength() || AddPart(NodeAt(local.low), NodeAt(local.high), 0);
  }

  std::optional<HyxCubicFit> Finish(const HyxRange& range) {
    if (_knots.empty()) return {};
    // The outer knots take the exact limits, which a skipped stretch or rounding may have missed.
    _knots.front() = range.low;
    _knots.back() = range.high;
    _multiplicities.front() = degree + 1;
    _multiplicities.back() = degree + 1;
    HyxKnotVector knots(degree, /*isPeriodic=*/0, int(_knots.size()), _knots.data(), _multiplicities.data());
    knots.SetTolerance(_tolerance);
    return HyxCubicFit{std::move(knots), HyxMathSetOfPoints(int(_points.size()), _points.data())};
  }

private:
  struct Node {
    double t;   // local
    HyxMathPoint point;
    HyxMathVector tangent;
  };

  double LeastLength() const {
    return 2 * std::max(_tolerance.AbsoluteEpsilon(), HyxGetDefaultTolerance().AbsoluteEpsilon());
  }

  Node NodeAt(double t) const {
    HyxCurveJet jet;
    _shape->EvalJet({t, _arc}, 1, jet);
    return {t, HyxMathPoint(jet[0]), jet[1]};
  }

  bool AddPart(const Node& low, const Node& high, int halvings) {
    const double h = high.t - low.t;
    // In Bezier form an inner point lies a third of the length along the tangent: for h = 3 the
    // tangent is added as it is.
    const HyxMathPoint polygon[] = {low.point, low.point + h / 3 * low.tangent, high.point - h / 3 * high.tangent,
                                    high.point};
    // The middle alone would pass an S.
    const auto fitsAt = [&](double s) {
      const double r = 1 - s;
      const HyxMathPoint cubic =
          r * r * r * polygon[0] + 3 * r * r * s * polygon[1] + 3 * r * s * s * polygon[2] + s * s * s * polygon[3];
      return cubic.DistanceTo(_shape->PointAt({low.t + s * h, _arc})) <= share * _reach;
    };
    if (fitsAt(0.5) && fitsAt(0.3) && fitsAt(0.7) && fitsAt(0.15) && fitsAt(0.85)) return Append(low, high, polygon);

    if (halvings == mostHalvings || h < 2 * LeastLength()) return false;
    const Node middle = NodeAt(low.t + h / 2);
    // The lower half goes first, since Append only adds at the end.
    return AddPart(low, middle, halvings + 1) && AddPart(middle, high, halvings + 1);
  }

  bool Append(const Node& low, const Node& high, const HyxMathPoint (&polygon)[4]) {
    if (_knots.empty()) {
      AppendKnot(low);
      _points.push_back(polygon[0]);
    } else if (low.point.DistanceTo(_points.back()) > (1 - share) * _reach) {
      return false;   // the shape jumps
    } else if (IsSmoothAt(low, high.t - low.t)) {
      // A smooth joint needs no control point: it follows from its neighbours.
      _multiplicities.back() = degree - 1;
      // Two parts with a smooth joint have multiplicities 4, 2, 4 and 6 points; with a corner, 4,
      // 3, 4 and 7 points. The sum must stay 4 above the number of points.
      _points.pop_back();
    }
    AppendKnot(high);
    _points.insert(_points.end(), polygon + 1, polygon + 4);
    _lastTangent = high.tangent;
    return int(_knots.size()) <= HyxMAXKnotsCount() && _points.size() <= SHRT_MAX;
  }

  // Compares derivatives, not just directions, as a double knot needs both to agree. The length
  // turns their difference into a distance.
  bool IsSmoothAt(const Node& joint, double nextLength) const {
    return (joint.tangent - _lastTangent).Norm() * nextLength <= _tolerance.NullVectorLength();
  }

  void AppendKnot(const Node& node) {
    _knots.push_back(_arcs.ToGlobal({node.t, _arc}));
    // Each knot begins as a corner; the next part lowers it if the joint is smooth.
    _multiplicities.push_back(degree);
  }

  const HyxArcs _arcs;
  const HyxTolerance& _tolerance;
  const double _reach;                     // how far the cubic may be off
  const HyxCurveShape* _shape = nullptr;   // of the stretch
  int _arc = 1;
  HyxMathVector _lastTangent;
  std::vector<double> _knots;
  std::vector<int> _multiplicities;
  std::vector<HyxMathPoint> _points;
};

}

std::optional<HyxCubicFit> HyxFitCubic(const HyxCurveShape& shape, const HyxRange& range, const HyxTolerance& tolerance,
                                       double stretch) {
  Fitter fitter(shape.GetArcs(), tolerance, stretch);
  bool fits = true;
  // The walk over the pieces can't be broken off, so after a failure the remaining calls do
  // nothing.
  shape.GetArcs().ForEachPiece(range, [&](int arc, const HyxRange& piece) {
    if (!fits) return;
    shape.ForEachSmoothStretch(arc, piece, [&](const HyxCurveShape& stretch, const HyxRange& local) {
      fits = fits && fitter.AddStretch(stretch, arc, local);
    });
  });
  return fits ? fitter.Finish(range) : std::nullopt;
}
