#include "HyxRuledSurfaceQel.h"
#include "HyxAdapter.h"
#include "HyxCrvLimits.h"
#include "HyxFormulaShape.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxGuards.h"
#include "HyxInputChecks.h"
#include "HyxMovement.h"
#include "HyxRemoveOnError.h"
#include "HyxStoredValues.h"

namespace {

struct Joint {
  double u;
  int continuity;
};

// A cubic spline is only C1 at its knots, although they are simple, and so is an edge curve over one.
bool IsCubicSpline(const HyxCurve& curve) {
  HyxCrvLimits limits;
  short orientation;
  const HyxCurve* const carrier = curve.GetGeometricRep(limits, orientation);
  const bool isSpline = carrier && (carrier->IsATypeOf(HyxSplineCurveType) || carrier->IsATypeOf(HyxPSplineType));
  return isSpline && curve.GetKnotVector()->GetDegree() == 3;
}

// Appends the knots of a curve whose u lies in `inside`. The range `onCurve` of the curve corresponds to the range
// `inU`.
void AppendJoints(std::vector<Joint>& joints, const HyxCurve& curve, const HyxRange& onCurve, const HyxRange& inU,
                  const HyxRange& inside) {
  const HyxKnotVector& knots = *curve.GetKnotVector();
  const bool isCubicSpline = IsCubicSpline(curve);
  HyxForEachJoint(knots, HyxInProportion(inside, inU, onCurve).Ordered(), [&](double knot, int multiplicity) {
    const double u = HyxInProportion({knot, knot}, onCurve, inU).low;
    joints.push_back({u, isCubicSpline ? 1 : knots.GetDegree() - multiplicity});
  });
}

// Joints that are too near for two knots become one, as smooth as the worse of them.
HyxKnotVector KnotsOf(std::vector<Joint>& joints, const HyxRange& range, int degree, const HyxTolerance& tolerance) {
  std::ranges::sort(joints, {}, &Joint::u);
  std::vector<double> knots{range.low};
  std::vector<int> multiplicities{degree + 1};
  for (const auto& [u, continuity] : joints) {
    if (u - knots.back() > tolerance.ParametricEpsilon()) {
      knots.push_back(u);
      multiplicities.push_back(1);
    }
    multiplicities.back() = std::max(multiplicities.back(), degree - continuity);
  }
  knots.push_back(range.high);
  multiplicities.push_back(degree + 1);
  HyxError* error = nullptr;
  HyxKnotVector vector(tolerance, error, degree, 0, knots.size(), knots.data(), multiplicities.data());
  if (error) error->Throw(__FILE__, __LINE__);
  return vector;
}

// Creates a copy of that range of a curve. It answers null for a range without length, and for a kind that can't be
// copied, or not without its support.
HyxCurve* CreateCopy(const HyxCurve& curve, const HyxRange& range, HyxGeoFactoryProtected& creator) {
  static constexpr HyxGeometricType copied[] = {HyxLineType, HyxCircleType, HyxEllipseType, HyxNurbsCurveType,
                                                HyxSplineCurveType};
  const auto isCurveA = [&](HyxGeometricType type) { return curve.IsATypeOf(type) != 0; };
  if (range.low == range.high || std::ranges::none_of(copied, isCurveA)) return nullptr;
  return HyxWithLimits(creator, static_cast<HyxCurve*>(creator.Clone(&curve)), range.low, range.high);
}

}

HyxRuledSurfaceQel::Layout::Layout(const Pair<const HyxCurve*>& curves, const Pair<HyxRange>& joined,
                                   const HyxTolerance& tolerance)
    : joined(joined) {
  const Pair<HyxCurveAsShape> shapes{HyxCurveAsShape(*curves[0]), HyxCurveAsShape(*curves[1])};
  const Pair<HyxArcs> arcs{shapes[0].GetArcs(), shapes[1].GetArcs()};
  const auto maximalOf = [&](int i) { return PartOf(*curves[i], joined[i].Ordered()).maximal; };
  const HyxRange firstInU = maximalOf(0);
  const HyxRange secondInU = HyxInProportion(maximalOf(1), joined[1], joined[0]).Ordered();
  const double epsilon = tolerance.ParametricEpsilon();
  maximal = firstInU.Intersection(secondInU).Union(joined[0]);
  isFullTurn = arcs[0].isFullTurn && arcs[1].isFullTurn && maximal.Widened(epsilon).Contains(firstInU.Union(secondInU));

  std::vector<Joint> joints;
  int degree = 0;
  for (int i : {0, 1}) {
    if (!arcs[i].knots) continue;
    AppendJoints(joints, *curves[i], joined[i], joined[0], maximal.Widened(-epsilon));
    degree = std::max<int>(degree, arcs[i].knots->GetDegree());
  }
  if (degree > 0) knots = KnotsOf(joints, maximal, degree, tolerance);

  const HyxArcs patches = GetPatches();
  patches.ForEachPiece(maximal, [&](int patch, const HyxRange& local) {
    const double start = patches.StartOf(patch);
    Pair<HyxParamData>& onCurves = starts.emplace_back();
    for (int i : {0, 1}) {
      const auto [atStart, inMiddle] = OnCurve(i, {start, start + local.At(0.5)});
      const int arc = arcs[i].ToLocal(inMiddle).index;
      onCurves[i] = {atStart - arcs[i].StartOf(arc), arc};
    }
  });
}

HyxParamData HyxRuledSurfaceQel::Layout::PositionOn(int i, const HyxParamData& u) const {
  if (u.index < 1 || u.index > std::ssize(starts)) ThrowErrorOnArcNumber(1, starts.size());
  const HyxParamData& start = starts[u.index - 1][i];
  return {start.local + SlopeOf(i) * u.local, start.index};
}

HyxRuledSurfaceQel::HyxRuledSurfaceQel(HyxQelContainer* container) : HyxSweptQel(container) {
  EmbedInterface<HyxRuledSurfaceAdapter<HyxRuledSurface, HyxRuledSurfaceQel>>(this);
}

HyxRuledSurfaceQel::HyxRuledSurfaceQel(HyxQelContainer* container, const HyxCurve* first, double firstV,
                                       const HyxCurve* second, double secondV, const HyxRange& limitsInV)
    : HyxRuledSurfaceQel(container) {
  CheckSupport("First curve", first);
  CheckSupport("Second curve", second);
  const Pair<const HyxCurve*> curves{first, second};
  const Pair<HyxRange> joined{CurveWatch::LimitsOf(*first), CurveWatch::LimitsOf(*second)};
  const double epsilon = GetToleranceObject().ParametricEpsilon();
  for (const HyxRange& range : joined) HyxCheckAtLeast("Range of a curve", range.high - range.low, epsilon);

  _maximalV = GetUnboundedRange();
  const auto checkedV = [&](const char* what, double v) {
    return HyxCheckWithin(what, v, _maximalV.low, _maximalV.high);
  };
  _v = {checkedV("V of the first curve", firstV), checkedV("V of the second curve", secondV)};
  HyxCheckAtLeast("Distance in v of the curves", std::abs(secondV - firstV), epsilon);
  HyxCheckOrdered("Start v", checkedV("Start v", limitsInV.low), "End v", checkedV("End v", limitsInV.high));

  _layout = Layout(curves, joined, GetToleranceObject());
  CheckDistance(curves, 1);
  _watches = {CurveWatch(*first), CurveWatch(*second)};
  InitLimits({joined[0], limitsInV});
  SetLinks(Pair<const HyxGeometry*>{first, second});
}

void HyxRuledSurfaceQel::ExtractProfiles(HyxGeoFactory* factory, HyxCurve*& first, double& firstV, HyxCurve*& second,
                                         double& secondV) const {
  Pair<HyxCurve*> profiles{};
  const HyxAtScopeEnd takeBack([&] {
    if (profiles[0] && !profiles[1]) factory->Remove(profiles[0]);
  });
  for (int i : {0, 1}) {
    profiles[i] = ExtractIsoParametricCurve(HyxIsoV, CreateParam(GetRanges().u.low, _v[i]), factory);
    if (!profiles[i]) HyxTalvexInternalError::Raise(HyxTalvexInternalError::ObjectCreationFailed, "HyxCurve");
  }
  first = profiles[0];
  firstV = _v[0];
  second = profiles[1];
  secondV = _v[1];
}

void HyxRuledSurfaceQel::EvalJet(const HyxParamData& u, const HyxParamData& v, int order, HyxSurfaceJet& jet) const {
  HyxArcs::CheckOnly(v.index);
  HyxCurveJet start, ruling;
  EvalRuling(GetCurves(), u, order, start, ruling);
  const double rate = 1 / (_v[1] - _v[0]);
  const double w = (v.local - _v[0]) * rate;
  for (int i = 0; i <= order; ++i) {
    jet(i, 0) = start[i] + w * ruling[i];
    for (int j = 1; i + j <= order; ++j) jet(i, j) = j == 1 ? rate * ruling[i] : HyxMathVector();
  }
}

// A piece of the surface lies between its two borders in v, so their boxes hold it.
void HyxRuledSurfaceQel::AddTransformedToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local,
                                             const HyxMathTransformation& transformation, HyxMathBox& box) const {
  for (const double v : {local.v.low, local.v.high}) {
    const int curve = v == _v[1] ? 1 : 0;
    if (v == _v[curve]) {
      const HyxParamData low = _layout.PositionOn(curve, {local.u.low, patch.u});
      const HyxParamData high = _layout.PositionOn(curve, {local.u.high, patch.u});
      HyxCurveAsShape(*GetCurves()[curve])
          .AddTransformedToBox(low.index, HyxRange{low.local, high.local}.Ordered(), transformation, box);
      continue;
    }
    const HyxFormulaShape border(GetPatches().u, [&](const HyxParamData& u, int order, HyxMathVector* values) {
      HyxSurfaceJet jet;
      EvalJet(u, {v, patch.v}, order, jet);
      for (int i = 0; i <= order; ++i) values[i] = jet(i, 0);
    });
    border.AddTransformedToBox(patch.u, local.u, transformation, box);
  }
}

// Where the range of v ends the rulings, the samples along u may all lie on one border, and tell nothing of rulings
// that swing past the point between them. So unless the point itself is found, the whole surface is searched for a
// nearer one.
HyxUV<double> HyxRuledSurfaceQel::FindNearest(const HyxMathPoint& point, const HyxUV<HyxRange>& ranges,
                                              double reach) const {
  const HyxUV<double> guess = HyxSweptQel::FindNearest(point, ranges, reach);
  const double toBeat = PointAt(guess).DistanceTo(point) - GetToleranceObject().ParametricEpsilon();
  if (toBeat <= 0 || ranges.v == _maximalV) return guess;
  const HyxUV<double> found = HyxSurfaceShape::FindNearest(point, ranges, std::min(reach, toBeat));
  return PointAt(found).DistanceTo(point) < toBeat ? found : guess;
}

std::vector<double> HyxRuledSurfaceQel::CornersInU(int patch, const HyxRange& local) const {
  std::vector<double> corners;
  for (int i : {0, 1}) {
    const HyxParamData low = _layout.PositionOn(i, {local.low, patch});
    const HyxParamData high = _layout.PositionOn(i, {local.high, patch});
    for (const double corner :
         HyxCurveAsShape(*GetCurves()[i]).CornersOf(low.index, HyxRange{low.local, high.local}.Ordered()))
      corners.push_back(local.low + (corner - low.local) / _layout.SlopeOf(i));
  }
  std::ranges::sort(corners);
  return corners;
}

HyxCurve* HyxRuledSurfaceQel::ExtractIsoParametricCurve(HyxIsoParameter iso, const HyxSurParam& position,
                                                        HyxGeoFactory* factory) const {
  const double v = GlobalOf(position).v;
  const int curve = v == _v[1] ? 1 : 0;
  if (iso == HyxIsoV && v == _v[curve] && _layout.SlopeOf(curve) > 0) {
    const HyxCurve& source = *GetCurves()[curve];
    const HyxRange range = _layout.OnCurve(curve, GetRanges().u);
    HyxCurve* const copy = CanCopyHave(range, source) ? CreateCopy(source, range, CreatorOf(factory)) : nullptr;
    if (copy) return copy;
  }
  return HyxSweptQel::ExtractIsoParametricCurve(iso, position, factory);
}

size_t HyxRuledSurfaceQel::GetDynamicMemoryBytes() const {
  const size_t ofKnots = _layout.knots ? _layout.knots->GetDynamicMemoryBytes() : 0;
  return HyxSweptQel::GetDynamicMemoryBytes() + ofKnots + _layout.starts.capacity() * sizeof(_layout.starts[0]);
}

void HyxRuledSurfaceQel::Clear() {
  if (_layout.knots) _layout.knots->SetTolerance(HyxGetDefaultTolerance());   // it may outlive its factory
  HyxSweptQel::Clear();
}

void HyxRuledSurfaceQel::EvalRuling(const Pair<const HyxCurve*>& curves, const HyxParamData& u, int order,
                                    HyxMathVector* start, HyxMathVector* ruling) const {
  HyxCurveAsShape(*curves[0]).EvalJet(_layout.PositionOn(0, u), order, start);
  HyxCurveAsShape(*curves[1]).EvalJet(_layout.PositionOn(1, u), order, ruling);
  double factor = 1;
  for (int i = 0; i <= order; ++i) {
    ruling[i] = factor * ruling[i] - start[i];
    factor *= _layout.SlopeOf(1);
  }
}

void HyxRuledSurfaceQel::CheckDistance(const Pair<const HyxCurve*>& curves, double factor) const {
  const HyxFormulaShape rulings(GetPatches().u, [&](const HyxParamData& u, int order, HyxMathVector* jet) {
    HyxCurveJet start;
    EvalRuling(curves, u, order, start, jet);
  });
  CheckExtent("Distance of the curves", rulings, _layout.joined[0], factor, atOrigin);
}

double HyxRuledSurfaceQel::NearestV(const HyxParamData& u, const HyxMathPoint& point, const HyxRange& v) const {
  HyxMathVector start, ruling;
  EvalRuling(GetCurves(), u, 0, &start, &ruling);
  const double square = ruling.SquareNorm();
  const double w = square > 0 ? (point - HyxMathPoint(start)) * ruling / square : 0;
  return std::clamp(HyxRange{_v[0], _v[1]}.At(w), v.low, v.high);
}

void HyxRuledSurfaceQel::KeepRulings(Pair<HyxRange>& joined) const {
  if (joined == _layout.joined) return;
  HyxRange left{0, 1};   // of the way along both curves
  for (int i : {0, 1}) {
    const HyxRange& before = _layout.joined[i];
    left = left.Intersection({before.RatioOf(joined[i].low), before.RatioOf(joined[i].high)});
  }
  if (!(left.low < left.high)) return;
  for (int i : {0, 1}) joined[i] = HyxInProportion(left, {0, 1}, _layout.joined[i]);
}

HyxRange HyxRuledSurfaceQel::FollowCurves(const HyxRange& limitsInU, bool isRedefined) {
  const Pair<const HyxCurve*> curves = GetCurves();
  const Pair<CurveWatch> present{CurveWatch(*curves[0]), CurveWatch(*curves[1])};
  const Pair<HyxRange> all{_layout.maximal, _layout.OnCurve(1, _layout.maximal)};
  Pair<HyxRange> joined;
  bool keepsRulings = !isRedefined;
  bool isTurnUnclear = false;   // where an image starts elsewhere, the joined range may fit into several turns of it
  for (int i : {0, 1}) {
    const HyxRange used = _layout.joined[i].Ordered();
    const Part part = _watches[i].Follow(*curves[i], {used, all[i].Ordered()}, isRedefined);
    keepsRulings |= _watches[i].IsCutToLimits(*curves[i], used, part.limits);
    isTurnUnclear |= !isRedefined && part.maximal != PartOf(*curves[i], used).maximal;
    joined[i] = part.limits;
    if (_layout.SlopeOf(i) < 0) std::swap(joined[i].low, joined[i].high);
  }
  const HyxRange limits = keepsRulings ? limitsInU : HyxInProportion(limitsInU, _layout.joined[0], joined[0]);
  if (keepsRulings) KeepRulings(joined);
  if (isTurnUnclear && joined == _layout.joined) joined = all;
  _layout = Layout(curves, joined, GetToleranceObject());
  _watches = present;
  return limits;
}

void HyxRuledSurfaceQel::TakeValuesOf(const HyxConcreteQel& source) {
  HyxSweptQel::TakeValuesOf(source);
  using Ruled = HyxRuledSurfaceQel;
  Take(source, &Ruled::_watches, &Ruled::_v, &Ruled::_maximalV, &Ruled::_layout);
  if (_layout.knots) _layout.knots->SetTolerance(GetToleranceObject());
}

// Between the images of its curves lies its image, under any affine map. But those must hold all that is used of the
// curves. So where a curve is too long to stay in the model, as an unlimited line is, or where the map flattens space,
// this surface stays as it is under its image.
bool HyxRuledSurfaceQel::CanFollow(const HyxMovement& movement) const {
  if (movement.IsSimilitude()) return true;
  if (movement.GetLeastStretch() < GetResolution()) return false;
  const HyxRange room = HyxRange{}.Widened(GetInfinite() / std::max(movement.GetStretch(), 1.0));
  const HyxRange used = _layout.joined[0].Union(GetRanges().u);
  for (int i : {0, 1}) {
    if (!room.Contains(_layout.OnCurve(i, used).Ordered())) return false;
    if (!room.Contains(CurveWatch::LimitsOf(*GetCurves()[i]))) return false;
  }
  return true;
}

// The rest of the layout is made anew when the surface follows its curves.
HyxMathTransformation2D HyxRuledSurfaceQel::MoveDefinition(const HyxMovement& movement) {
  const double ratio = movement.GetRatio();
  CheckMovedLengths(GetRangesAsSet().v, _maximalV, movement);
  for (double& v : _v) v = HyxCheckWithin("V of a curve", ratio * v, GetUnboundedRange().low, GetUnboundedRange().high);
  HyxCheckAtLeast("Distance in v of the curves", std::abs(_v[1] - _v[0]), GetToleranceObject().ParametricEpsilon());
  if (ratio < 1) {   // the distance is measured on the sources of the curves
    CheckDistance({static_cast<const HyxCurve*>(movement.GetSupport(0).source),
                   static_cast<const HyxCurve*>(movement.GetSupport(1).source)},
                  ratio);
  }
  _maximalV = HyxImageOf(_maximalV, {ratio, 0});

  const HyxMathTransformation1D& first = movement.GetSupport(0).onCurve;
  const HyxMathTransformation1D& second = movement.GetSupport(1).onCurve;
  const HyxRange& joined = _layout.joined[1];
  _watches[0].Move(first);
  _watches[1].Move(second);
  _layout.joined[1] = {second.Apply(joined.low), second.Apply(joined.high)};
  if (first.a < 0) std::swap(_layout.joined[1].low, _layout.joined[1].high);
  _layout.joined[0] = HyxImageOf(_layout.joined[0], first);
  _layout.maximal = HyxImageOf(_layout.maximal, first);
  return {{first.a, 0, 0, ratio, first.b, 0}};
}

void HyxRuledSurfaceQel::StoreValues(HyxStoredValues& values) {
  for (int i : {0, 1}) {
    _watches[i].Store(values, *GetCurves()[i]);
    values.Finite(_v[i]);
    values.Ends(_layout.joined[i]);
    const double length = _layout.joined[i].high - _layout.joined[i].low;   // the second curve may run backwards
    values.Require((i == 0 ? length : std::abs(length)) >= HyxStoredValues::LeastPositive);
  }
  values.Require(std::abs(_v[1] - _v[0]) >= HyxStoredValues::LeastPositive);
  values.NonEmptyRange(_maximalV);
  if (values.AreRead()) _layout = Layout(GetCurves(), _layout.joined, GetToleranceObject());
}

void HyxRuledSurfaceQel::DumpValues(HyxQelOutput& output) const {
  for (int i : {0, 1}) {
    HyxDumpValue(output, "V of the curve", _v[i]);
    HyxDumpValue(output, "From", _layout.joined[i].low);
    HyxDumpValue(output, "To", _layout.joined[i].high);
  }
}
