#include "HyxCurveOnSurface.h"
#include "HyxCrossings.h"
#include "HyxQuadratic.h"
#include "HyxSurParam.h"
#include "HyxSurface.h"
#include "HyxTalvexError.h"

namespace {

constexpr double mostTurns = 10000;   // within one arc over the patches of a closed surface, or away from a surface

// Where in a stretch its patch is looked up. In the very middle a symmetric stretch may touch a border.
constexpr double probeRatio = 0.4;

double RoundingNear(const HyxRange& range, double x) {
  return HyxTolerance::RelativeEpsilon() * (std::abs(range.low) + std::abs(range.high) + std::abs(x));
}

// A row or a column of patches, as met in one turn around the surface.
struct Patch {
  int index = 1;
  double start = 0;   // the u or v of its local 0

  HyxParamData At(double x) const { return {x - start, index}; }
};

// The u (coordinate 0) or the v of a surface.
class Direction {
public:
  Direction(const HyxSurfaceUnderCurve& surface, const HyxArcs& patches, int coordinate)
      : _surface(surface), _arcs(patches), _coordinate(coordinate) {}

  // The patch that holds x. On a border it is the one towards which the sign of the heading points, or the later one
  // when there is no heading.
  Patch PatchAt(double x, double heading = 0) const {
    if (IsOneFormula()) return {};
    const double rounding = RoundingNear(_arcs.range, x);
    const double inside = heading == 0 ? x : x + std::copysign(2 * rounding, heading);
    const double shift = ShiftOf(inside);
    if (!_arcs.knots) return {1, shift};
    const double probe = inside - shift + (heading == 0 ? 2 * rounding : 0);
    const double inRange = std::min(std::max(probe, _arcs.range.low + rounding), _arcs.range.high - rounding);
    const int index = _arcs.ToLocal(inRange).index;
    return {index, shift + _arcs.StartOf(index)};
  }

  // What of the values lies on a patch, as a local range.
  HyxRange PartOn(const Patch& patch, const HyxRange& values) const {
    const HyxRange local{values.low - patch.start, values.high - patch.start};
    if (IsOneFormula()) return local;
    const HyxRange all = _arcs.LocalRangeOf(patch.index);
    return {HyxClamp(local.low, all), HyxClamp(local.high, all)};
  }

  bool IsInReach(double x) const { return _arcs.range.Widened(mostTurns * Period()).Contains(x); }

  double AsTheSurfaceTakes(double x) const { return _arcs.Repeats() ? x : x - ShiftOf(x); }

  // The patches that hold the values; none where these reach beyond the range.
  std::optional<HyxParamRange<int>> PatchesUnder(const HyxRange& values) const {
    if (!_arcs.range.Contains(values.low) || !_arcs.range.Contains(values.high)) return {};
    const auto [low, high] = _arcs.ToLocal(values);
    return HyxParamRange<int>{std::clamp(low.index, _arcs.First(), _arcs.Last()),
                              std::clamp(high.index, _arcs.First(), _arcs.Last())};
  }

  // Appends the local parameters at which a piece of the curve passes to another patch. The piece stays in the box.
  void FindBorders(const HyxCurveShape& uv, int arc, const HyxRange& local, const HyxMathBox& box,
                   std::vector<double>& crossings) const {
    if (IsOneFormula()) return;
    const auto patches = PatchesUnder({box.Low[_coordinate], box.High[_coordinate]});
    if (patches && patches->low == patches->high) return;
    const auto bordersWithin = [this](const HyxRange& values) { return BordersWithin(values); };
    HyxFindCrossings(uv, arc, local, _coordinate, bordersWithin, crossings);
  }

private:
  bool IsOneFormula() const { return _arcs.isFullTurn && !_arcs.knots; }
  double Period() const { return _arcs.range.high - _arcs.range.low; }

  // The whole turns by which x lies beyond the range.
  double ShiftOf(double x) const {
    if (_arcs.range.Widened(RoundingNear(_arcs.range, x)).Contains(x) || !std::isfinite(x)) return 0;
    return _arcs.isFullTurn || _surface.IsClosed(_coordinate) ? Period() * std::floor(_arcs.range.RatioOf(x)) : 0;
  }

  std::vector<double> BordersWithin(const HyxRange& values) const {
    std::vector<double> borders;
    const double firstShift = ShiftOf(values.low);
    const double lastShift = ShiftOf(values.high);
    const double turns = firstShift < lastShift ? std::round((lastShift - firstShift) / Period()) : 0;
    if (turns > mostTurns)
      HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueSmallerThanR, "Turns around the surface",
                                 mostTurns);
    for (int turn = 0; turn <= turns; ++turn) {
      const double shift = firstShift + turn * Period();
      if (turn > 0) borders.push_back(_arcs.range.low + shift);
      if (!_arcs.knots) continue;
      const HyxRange inTurn = HyxRange{values.low - shift, values.high - shift}.Widened(RoundingNear(values, shift));
      HyxForEachJoint(*_arcs.knots, _arcs.range.Intersection(inTurn),
                      [&](double knot, int) { borders.push_back(knot + shift); });
    }
    return borders;
  }

  const HyxSurfaceUnderCurve& _surface;
  const HyxArcs& _arcs;
  const int _coordinate;
};

struct Directions {
  explicit Directions(const HyxSurfaceUnderCurve& surface)
      : patches(surface.GetShape().GetPatches()), u(surface, patches.u, 0), v(surface, patches.v, 1) {}
  Directions(const Directions&) = delete;

  const HyxUV<HyxArcs> patches;
  const Direction u, v;   // they refer to the patches
};

// The chain rule, with w = (u, v).
void Compose(const HyxSurfaceShape& surface, const HyxUV<Patch>& patch, const HyxCurveJet& w, int order,
             HyxMathVector* jet) {
  HyxSurfaceJet s;
  surface.EvalJet(patch.u.At(w[0].x), patch.v.At(w[0].y), order, s);
  const auto first = [&](const HyxMathVector& a, int i = 0, int j = 0) {
    return a.x * s(i + 1, j) + a.y * s(i, j + 1);
  };
  const auto second = [&](const HyxMathVector& a, const HyxMathVector& b, int i = 0, int j = 0) {
    return a.x * first(b, i + 1, j) + a.y * first(b, i, j + 1);
  };
  const auto third = [&](const HyxMathVector& a) { return a.x * second(a, a, 1, 0) + a.y * second(a, a, 0, 1); };

  jet[0] = s(0, 0);
  if (order >= 1) jet[1] = first(w[1]);
  if (order >= 2) jet[2] = second(w[1], w[1]) + first(w[2]);
  if (order >= 3) jet[3] = third(w[1]) + 3 * second(w[1], w[2]) + first(w[3]);
}

// Fills the jet in space from that in (u, v), on the patch that the curve enters there, or the one that it leaves.
void ToSpace(const HyxSurfaceShape& surface, const Directions& on, const HyxCurveJet& w, int order, bool isLeaving,
             HyxMathVector* jet) {
  // A curve that only touches a border lies on the side to which it bends.
  const auto heading = [&](int i) {
    const auto counts = [&](const HyxMathVector& derivative) {
      return std::abs(derivative[i]) > HyxTolerance::UnitEpsilon() * std::abs(derivative[1 - i]);
    };
    if (order > 0 && counts(w[1])) return isLeaving ? -w[1][i] : w[1][i];
    return order > 1 && counts(w[2]) ? w[2][i] : 0;
  };
  Compose(surface, {on.u.PatchAt(w[0].x, heading(0)), on.v.PatchAt(w[0].y, heading(1))}, w, order, jet);
}

// The curve on one patch, which goes on beyond its borders.
class OnPatch final : public HyxCurveShape {
public:
  OnPatch(const HyxCurveShape& uv, const HyxSurfaceShape& surface, const HyxUV<Patch>& patch)
      : _uv(uv), _surface(surface), _patch(patch) {}

  HyxArcs GetArcs() const override { return _uv.GetArcs(); }
  void EvalJet(const HyxParamData& position, int order, HyxMathVector* jet) const override {
    HyxCurveJet w;
    _uv.EvalJet(position, order, w);
    Compose(_surface, _patch, w, order, jet);
  }
  // Cuts a piece where the patch has an edge inside. The piece stays in a local range of u.
  void ForEachStretchWithin(const HyxRange& u, int arc, const HyxRange& local, const StretchAction& action) const {
    std::vector<double> edges = _surface.CornersInU(_patch.u.index, u);
    std::vector<double> crossings;
    if (!edges.empty()) {
      for (double& edge : edges) edge += _patch.u.start;
      HyxFindCrossings(
          _uv, arc, local, 0, [&](const HyxRange&) { return edges; }, crossings);
      std::ranges::sort(crossings);
    }
    ForEachStretchBetween(crossings, local, action);
  }

private:
  const HyxCurveShape& _uv;
  const HyxSurfaceShape& _surface;
  const HyxUV<Patch> _patch;
};

}

bool HyxSurfaceUnderCurve::IsClosed(int coordinate) const {
  std::optional<bool>& isClosed = _isClosed[coordinate];
  if (!isClosed) isClosed = coordinate == 0 ? GetSurface().IsClosedU() : GetSurface().IsClosedV();
  return *isClosed;
}

HyxMathPoint HyxSurfaceUnderCurve::PointAt(const HyxMathPoint& uv) const {
  const Directions on(*this);
  if (!on.u.IsInReach(uv.x) || !on.v.IsInReach(uv.y)) return {HUGE_VAL, HUGE_VAL, HUGE_VAL};
  return GetShape().PointAt(on.u.PatchAt(uv.x).At(uv.x), on.v.PatchAt(uv.y).At(uv.y));
}

void HyxCurveOnSurface::EvalJet(const HyxParamData& position, int order, HyxMathVector* jet) const {
  HyxCurveJet w;
  _uv.EvalJet(position, order, w);
  ToSpace(_surface.GetShape(), Directions(_surface), w, order, order > 0 && EndsAt(position), jet);
}

void HyxCurveOnSurface::EvalJets(std::span<const HyxParamData> positions, int order, HyxCurveJet* jets) const {
  _uv.EvalJets(positions, order, jets);
  const Directions on(_surface);
  for (const HyxParamData& position : positions) {
    const HyxCurveJet w = *jets;
    ToSpace(_surface.GetShape(), on, w, order, order > 0 && EndsAt(position), *jets++);
  }
}

HyxMathBox HyxCurveOnSurface::HullOf(const HyxParamRange<int>& arcs) const {
  const HyxMathBox box = _uv.HullOf(arcs);
  const HyxUV<HyxRange> covered{{box.Low.x, box.High.x}, {box.Low.y, box.High.y}};
  const HyxSurfaceShape& surface = _surface.GetShape();
  const Directions on(_surface);
  const auto rows = on.u.PatchesUnder(covered.u);
  const auto columns = on.v.PatchesUnder(covered.v);
  if (!rows || !columns) return {};
  return on.patches.u.knots || on.patches.v.knots ? surface.HullOf({*rows, *columns}) : surface.BoxOf(covered);
}

HyxSurParam HyxCurveOnSurface::PositionOf(const HyxMathPoint& uv) const {
  const Directions on(_surface);
  return GetSurface().CreateParam(on.u.AsTheSurfaceTakes(uv.x), on.v.AsTheSurfaceTakes(uv.y));
}

void HyxCurveOnSurface::ForEachSmoothStretch(int arc, const HyxRange& local, const StretchAction& action) const {
  const Directions on(_surface);
  HyxMathBox box;
  _uv.AddToBox(arc, local, box);
  std::vector<double> crossings;
  on.u.FindBorders(_uv, arc, local, box, crossings);
  on.v.FindBorders(_uv, arc, local, box, crossings);
  std::ranges::sort(crossings);

  double from = local.low;
  const auto goTo = [&](double to) {
    const HyxMathPoint inside = _uv.PointAt({HyxRange{from, to}.At(probeRatio), arc});
    const HyxUV<Patch> patch{on.u.PatchAt(inside.x), on.v.PatchAt(inside.y)};
    const OnPatch curve(_uv, _surface.GetShape(), patch);
    const HyxRange stretch{from, to};
    // A surface with knots in v is not swept from a curve, and has no edges within its patches.
    if (on.patches.v.knots) action(curve, stretch);
    else curve.ForEachStretchWithin(on.u.PartOn(patch.u, {box.Low.x, box.High.x}), arc, stretch, action);
    from = to;
  };
  const double shortest = HyxTolerance::UnitEpsilon() * (local.high - local.low);
  for (const double crossing : crossings)
    if (crossing - from > shortest && local.high - crossing > shortest) goTo(crossing);
  goTo(local.high);
}

bool HyxCurveOnSurface::EndsAt(const HyxParamData& position) const {
  const HyxArcs arcs = GetArcs();
  const double t = arcs.ToGlobal(position);
  const auto isAt = [t](double end) { return std::abs(t - end) <= RoundingNear({}, end); };
  if (isAt(_end) || isAt(arcs.range.high)) return true;
  const bool hasNextArc =
      arcs.knots && (arcs.isFullTurn || position.index + arcs.knots->GetIndexOffset() < arcs.knots->GetNumberOfArcs());
  return hasNextArc && isAt(arcs.StartOf(position.index + 1));
}
