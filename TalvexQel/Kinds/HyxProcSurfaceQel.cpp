/*
 * Computes a surface from a definition that lies over a base surface. GetPatches reads the maximal
 * limits and the borders of the patches from the definition when they are first needed, and keeps
 * them until Follow or TakeValuesOf drops them. A definition that is exactly a linear map of the
 * parameters takes a shorter way: the parameters are mapped onto the base, the base is asked, and
 * the answer is carried back through the map. Other definitions are evaluated through three
 * coordinate equations for each patch. After a change of the ranges, Follow must hand the new
 * limits on to the definition.
 */
#include "HyxProcSurfaceQel.h"
#include "HyxAdapter.h"
#include "HyxGuards.h"
#include "HyxInputChecks.h"
#include "HyxMovement.h"
#include "HyxProcSurface.h"
#include "HyxProcSurfaceLinear2DEquation.h"
#include "HyxStoredValues.h"

namespace {

using Adapter = HyxSurfaceAdapter<HyxProcSurface, HyxProcSurfaceQel>;

// The box of a turned rectangle of parameters is put together from this many parts in u and in v.
constexpr int partsOfTurnedRectangle = 16;

HyxMathTransformation2D MapOf(const HyxProcSurfaceLinear2D& definition) {
  HyxMathTransformation2D map;
  definition.GetTransfo(map);
  return map;
}

// The smallest ranges that hold the image of others.
HyxUV<HyxRange> ImageOf(const HyxUV<HyxRange>& ranges, const HyxMathTransformation2D& map) {
  // The coefficients stand by columns: c[0] and c[1] belong to u, c[2] and c[3] to v, c[4] and
  // c[5] are the shift. Each product is ordered by itself, since a negative coefficient swaps its
  // ends. With {0, 1, -1, 0, 5, 0}, u in 0..2 and v in 0..1 give 4..5 along the first axis and
  // 0..2 along the second.
  const auto along = [&](int i) {
    const HyxRange byU = HyxRange{map.c[i] * ranges.u.low, map.c[i] * ranges.u.high}.Ordered();
    const HyxRange byV = HyxRange{map.c[2 + i] * ranges.v.low, map.c[2 + i] * ranges.v.high}.Ordered();
    return HyxRange{byU.low + byV.low + map.c[4 + i], byU.high + byV.high + map.c[4 + i]};
  };
  return {along(0), along(1)};
}

// The sign tells whether the map keeps the sense of rotation in the parameter plane, on which the
// side of the normals depends.
double DeterminantOf(const HyxMathTransformation2D& map) { return map.c[0] * map.c[3] - map.c[1] * map.c[2]; }

// Solves the two linear equations by Cramer's rule, so the determinant must not be zero; CheckMap
// refuses such maps beforehand. With {2, 0, 0, 4, 1, 0} the image (5, 8) comes from (2, 2): the
// shift leaves (4, 8), and 16 is divided by 8 both times.
HyxUV<double> OriginalOf(const HyxUV<double>& image, const HyxMathTransformation2D& map) {
  const double* const c = map.c;
  const double u = image.u - c[4];
  const double v = image.v - c[5];
  const double determinant = DeterminantOf(map);
  return {(c[3] * u - c[2] * v) / determinant, (c[0] * v - c[1] * u) / determinant};
}

void CheckMap(const HyxMathTransformation2D& map) {
  HyxCheckFinite("Transformation", map.c);
  HyxMath2x2Matrix inverse;
  // The matrix is given by rows here, hence the swapped order of c[1] and c[2]. Inverse answers
  // whether it failed; the inverse itself is not used.
  const bool isSingular = HyxMath2x2Matrix{map.c[0], map.c[2], map.c[1], map.c[3]}.Inverse(inverse);
  if (isSingular) {
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputObjectTypeNotSupported, "Transformation",
                               "regular transformation");
  }
}

// Answers simple knots at the borders of that many patches. A single patch has none.
template <class RangeOfPatch>
std::optional<HyxKnotVector> KnotsBetween(int count, const HyxTolerance& tolerance, RangeOfPatch rangeOf) {
  if (HyxCheckCount("Number of patches", count, 1) == 1) return {};
  // Three patches give four borders: the low end of the first, then the high end of each. The low
  // ends of the later patches are not read, so neighbours are taken to meet without a gap.
  std::vector<double> borders{rangeOf(1).low};
  for (int patch = 1; patch <= count; ++patch) borders.push_back(rangeOf(patch).high);
  return HyxKnotVector(0, count + 1, borders.data(), 2, 0, tolerance);
}

}

HyxProcSurfaceQel::HyxProcSurfaceQel(HyxQelContainer* container) : HyxDefinedQel(container) {
  EmbedInterface<Adapter>(this);
}

HyxProcSurfaceQel::HyxProcSurfaceQel(HyxQelContainer* container, HyxProcSurfaceDef* definition)
    : HyxDefinedQel(container, definition) {
  // The support and the numbers are checked before they are used, and the base is taken last, so
  // that a definition refused by one of these checks has not been tied to it yet.
  CheckSupport("Surface", HyxCheckPointer("Definition", definition).GetSurface());
  HyxSurLimits limits;
  definition->GetLimits(limits);
  const auto [u, v] = RangesOf(limits);
  HyxCheckFinite("Limits", std::array{u.low, u.high, v.low, v.high});
  if (const auto* const linear = dynamic_cast<const HyxProcSurfaceLinear2D*>(definition)) {
    CheckMap(MapOf(*linear));
    if (linear->CheckInputLimits()) {
      HyxTalvexInputError::Raise(HyxTalvexInputError::BadOrder, "Limits", "within",
                                 "maximal limits of the base surface");
    }
  }

  InitLimits(CheckedRanges(limits, GetMaxRanges()));
  EmbedInterface<Adapter>(this);
  TakeBase(*definition->GetSurface());
}

HyxUV<HyxArcs> HyxProcSurfaceQel::GetPatches() const {
  const HyxProcSurfaceDef& definition = Defined();
  // Although this method is const, its first call after a change fills the kept values. The two
  // are kept apart because a mere trimming makes the maximal limits be asked for again but leaves
  // the borders valid.
  if (!_maximal) {
    HyxSurLimits limits;
    definition.GetMaxLimits(limits);
    _maximal = RangesOf(limits);
  }
  if (!_areBordersRead) {
    _borders = ReadBorders();
    _areBordersRead = true;
  }
  const auto arcs = [](const HyxRange& range, const auto& knots) {
    return knots ? HyxArcs::Of(*knots) : HyxArcs{range};
  };
  return {arcs(_maximal->u, _borders.u), arcs(_maximal->v, _borders.v)};
}

void HyxProcSurfaceQel::EvalJet(const HyxParamData& u, const HyxParamData& v, int order, HyxSurfaceJet& jet) const {
  // A linear map of parameters is applied here, since each of its three equations would evaluate the whole base.
  if (const HyxProcSurfaceLinear2D* const linear = AsLinear2D()) {
    const HyxMathTransformation2D map = MapOf(*linear);
    const HyxUV<HyxParamData> onBase = PositionOnBase(map, u, v);
    BaseShape().EvalJet(onBase.u, onBase.v, order, jet);
    // The base has given derivatives in its own parameters. The chain rule turns them in place
    // into derivatives in the parameters of this surface; the point itself stays the same.
    return HyxProcSurfaceLinear2DEquation::ComposeJet(map, order, jet.values);
  }

  const HyxMathFunctionXY* coordinates[3];
  GetEquation(u.index, v.index, coordinates[0], coordinates[1], coordinates[2]);
  for (int i = 0; i < 3; ++i) {
    // There is room for derivatives up to the third order, so a higher order must not be asked
    // for. Each equation gives one coordinate, which is spread over the vectors of the jet.
    double values[HyxMathJetSize(3)];
    coordinates[i]->EvalJet(u.local, v.local, order, values);
    for (int k = 0; k < HyxMathJetSize(order); ++k) jet.values[k][i] = values[k];
  }
}

void HyxProcSurfaceQel::EvalWithNormals(const HyxParamData& u, const HyxParamData& v, int order,
                                        const HyxTolerance& tolerance, HyxSurfaceJet& points,
                                        HyxSurfaceJet& normals) const {
  const HyxProcSurfaceLinear2D* const linear = AsLinear2D();
  if (!linear) return HyxSurfaceShape::EvalWithNormals(u, v, order, tolerance, points, normals);
  const HyxMathTransformation2D map = MapOf(*linear);
  const HyxUV<HyxParamData> onBase = PositionOnBase(map, u, v);
  BaseShape().EvalWithNormals(onBase.u, onBase.v, order, tolerance, points, normals);
  HyxProcSurfaceLinear2DEquation::ComposeJet(map, order, points.values);
  HyxProcSurfaceLinear2DEquation::ComposeJet(map, order, normals.values);
  // A map that mirrors the parameters exchanges the sides of the surface. Swapping u and v, for
  // example, has the determinant 0 * 0 - 1 * 1 = -1, so the normals of the base are turned round,
  // derivatives included.
  if (!(DeterminantOf(map) > 0)) normals.Reverse(order);
}

HyxUV<HyxParamData> HyxProcSurfaceQel::PositionOnBase(const HyxMathTransformation2D& map, const HyxParamData& u,
                                                      const HyxParamData& v) const {
  // The local parameters may go into the map as they are only because a linear definition has a
  // single patch. The base then finds out on which of its own patches the image lies.
  CheckSinglePatch(u, v);
  const HyxMathPoint2D onBase = map * HyxMathPoint2D(u.local, v.local);
  return BaseShape().PositionAt({onBase.x, onBase.y});
}

// The image of a turned rectangle is covered in small parts, so that little is added of what lies beside it.
void HyxProcSurfaceQel::AddTransformedToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local,
                                            const HyxMathTransformation& transformation, HyxMathBox& box) const {
  const std::optional<HyxMathTransformation2D> map = GetMapOntoPatches();
  if (!map) return HyxSurfaceShape::AddTransformedToBox(patch, local, transformation, box);
  // True when the map only scales, shifts or swaps the axes. The image of a rectangle is then a
  // rectangle itself, and one part is exact. The comparison with zero is strict: a quarter turn
  // with a rounding error in its coefficients is split into 16 by 16 parts, which costs time but
  // still covers the image.
  const bool keepsAxes = map->c[0] * map->c[1] == 0 && map->c[2] * map->c[3] == 0;
  const int count = keepsAxes ? 1 : partsOfTurnedRectangle;
  // The index is a double, so that i / count is no integer division. For the range 0..32 and 16
  // parts, index 3 gives 6..8.
  const auto part = [count](const HyxRange& range, double i) {
    return HyxRange{range.At(i / count), range.At((i + 1) / count)};
  };
  for (int i = 0; i < count; ++i)
    for (int j = 0; j < count; ++j)
      box.AddInside(BaseShape().BoxOf(ImageOf({part(local.u, i), part(local.v, j)}, *map), transformation));
}

// What the base finds may lie beside the ranges, and the ranges may reach beyond the base. So unless the base finds the
// point itself, the general search runs too, and the nearer of the two wins.
HyxUV<double> HyxProcSurfaceQel::FindNearest(const HyxMathPoint& point, const HyxUV<HyxRange>& ranges,
                                             double reach) const {
  const std::optional<HyxMathTransformation2D> map = GetMapOntoPatches();
  if (!map) return HyxSurfaceShape::FindNearest(point, ranges, reach);

  const auto within = [](double x, const HyxRange& range) { return std::clamp(x, range.low, range.high); };
  const auto partOf = [&](const HyxRange& range, const HyxRange& maximal) {
    return HyxRange{within(range.low, maximal), within(range.high, maximal)};
  };
  const HyxUV<HyxRange> image = ImageOf(ranges, *map);
  const HyxUV<HyxRange> ofBase = BaseShape().GetMaxRanges();
  // Both ends are clamped, so a range wholly outside the base shrinks to its border instead of
  // turning upside down: 12..15 on a base of 0..10 becomes 10..10.
  const HyxUV<HyxRange> onBase{partOf(image.u, ofBase.u), partOf(image.v, ofBase.v)};
  const auto [u, v] = OriginalOf(BaseShape().FindNearest(point, onBase, reach), *map);
  // The image of a turned rectangle fills only a part of the range searched on the base, so what
  // was found may fall outside the ranges after the way back. It is clamped, and its distance is
  // then measured anew on this surface.
  const HyxUV<double> guess{within(u, ranges.u), within(v, ranges.v)};
  const double gap = PointAt(guess).DistanceTo(point);
  if (gap <= GetToleranceObject().ParametricEpsilon()) return guess;

  const HyxUV<double> found = HyxSurfaceShape::FindNearest(point, ranges, reach);
  return gap < PointAt(found).DistanceTo(point) ? guess : found;
}

void HyxProcSurfaceQel::Follow(Change change) {
  _maximal.reset();
  // A new definition may have other patches and brings its own limits, so nothing is written to
  // it. After other changes this surface has the valid ranges, and the definition is brought in
  // line with them.
  if (change == Change::Redefined) _areBordersRead = false;
  else if (HyxProcSurfaceDef* const definition = GetDefinition())
    definition->SetLimits(LimitsOf(GetRanges()), GetParamReference());
}

size_t HyxProcSurfaceQel::GetDynamicMemoryBytes() const {
  // The optional knot vectors lie within the object; what counts here is the memory that they hold
  // outside it.
  const auto bytes = [](const auto& knots) { return knots ? knots->GetDynamicMemoryBytes() : 0; };
  return HyxDefinedQel::GetDynamicMemoryBytes() + bytes(_borders.u) + bytes(_borders.v);
}

HyxProcSurfaceQel::Equations HyxProcSurfaceQel::MakeEquations(int i, int j) const {
  const HyxSurface& base = *GetSurface();
  HyxMathFunctionXY *x = nullptr, *y = nullptr, *z = nullptr;
  Equations equations;
  // The definition hands out three bare pointers, and they are taken over before the lock on the
  // base ends.
  HyxWhileLocked(base, [&] {
    Defined().CreateLocalEquation(i, j, x, y, z);
    equations = TakeEquations(x, y, z);
  });
  return equations;
}

void HyxProcSurfaceQel::MoveToMaximalEnds(unsigned ends) {
  HyxDefinedQel::MoveToMaximalEnds(ends);
  // Must come after the call above, since Follow passes on the ranges that this call has just
  // changed.
  Follow(Change::Trimmed);
}

// While a move in place is prepared, the copy has no support of its own. The definition then stays on that of its
// source.
void HyxProcSurfaceQel::TakeValuesOf(const HyxConcreteQel& source) {
  HyxDefinedQel::TakeValuesOf(source);
  RenewEquations();
  _maximal.reset();
  _areBordersRead = false;
  if (!HasSupports()) return;
  // The copied definition still refers to the base of the source. It gets the base of this surface
  // first and then the limits.
  Redefine([this](HyxProcSurfaceDef& definition) { definition.SetSurface(GetSurface()); });
  Defined().SetLimits(LimitsOf(GetRangesAsSet()), GetParamReference());
}

// A client's definition isn't told how its base moves in space. Its surface stays under its image.
bool HyxProcSurfaceQel::CanFollow(const HyxMovement& movement) const {
  // MoveDefinition casts to the linear definition without a check and relies on this condition.
  return HyxDefinedQel::CanFollow(movement) && AsLinear2D();
}

// The parameters of this surface grow by the ratio, whatever those of the base do.
HyxMathTransformation2D HyxProcSurfaceQel::MoveDefinition(const HyxMovement& movement) {
  // Read from right to left, the new map divides a parameter by the ratio, applies the old map,
  // and follows the base to its image. With a ratio of 2, the original limits 0..3 become 0..6,
  // and parameter 4 stands for the former 2.
  const auto& linear = static_cast<const HyxProcSurfaceLinear2D&>(Defined());
  const double ratio = movement.GetRatio();
  const HyxMathTransformation2D back{{1 / ratio, 0, 0, 1 / ratio, 0, 0}};
  HyxSurLimits original;
  linear.GetOriginalLimits(original);
  const auto [u, v] = RangesOf(original);
  const HyxMovement::Support& base = movement.GetSupport();
  const HyxProcSurfaceLinear2D moved(
      static_cast<HyxSurface*>(base.image), base.onSurface * MapOf(linear) * back,
      HyxSurLimits({ratio * u.low, ratio * v.low}, {ratio * u.high, ratio * v.high}, nullptr, HyxVerificationOff));
  // The value is assigned into the existing definition, so its address stays the same.
  MoveBy([moved](HyxProcSurfaceDef& definition) { static_cast<HyxProcSurfaceLinear2D&>(definition) = moved; });
  return ScalingOf(movement);
}

// The definition writes its type itself, but not the limits that it was made with.
void HyxProcSurfaceQel::StoreValues(HyxStoredValues& values) {
  HyxSurLimits limits;
  if (!values.AreRead()) {
    Defined().Stream(values.GetStream());
    static_cast<const HyxProcSurfaceLinear2D&>(Defined()).GetOriginalLimits(limits);
    HyxUV<HyxRange> original = RangesOf(limits);
    values.Range(original.u);
    return values.Range(original.v);
  }

  // The order of reading must match that of writing above: the type, the rest of the definition,
  // then the original limits in u and in v.
  int type = 0;
  values.Integer(type);
  values.Require(type == HyxProcSurfaceDef::Linear2D);
  HyxProcSurfaceLinear2D current(GetSurface());
  current.UnStream(values.GetStream());
  current.GetLimits(limits);
  const auto [u, v] = RangesOf(limits);
  HyxCheckFinite("Limits", std::array{u.low, u.high, v.low, v.high});
  CheckMap(MapOf(current));
  HyxUV<HyxRange> original;
  values.Range(original.u);
  values.Range(original.v);

  const HyxSurLimits asMade({original.u.low, original.v.low}, {original.u.high, original.v.high},
                            GetSurface()->GetParamReference(), HyxVerificationOff);
  // The limits given to the constructor become the original ones, so the definition is built with
  // those and gets its present limits afterwards. The one read into the stream object serves only
  // as a source of values.
  auto definition = std::make_unique<HyxProcSurfaceLinear2D>(GetSurface(), MapOf(current), asMade);
  definition->SetLimits(limits, limits.GetReference());
  Adopt(std::move(definition));
}

void HyxProcSurfaceQel::DumpValues(HyxQelOutput& output) const {
  HyxDumpValue(output, "Definition", int(Defined().GetType()));
  // A cast is used instead of AsLinear2D, so that derived classes show their map as well.
  const auto* const linear = dynamic_cast<const HyxProcSurfaceLinear2D*>(&Defined());
  if (!linear) return;
  HyxSurLimits original;
  linear->GetOriginalLimits(original);
  const auto [u, v] = RangesOf(original);
  HyxDumpValues(output, "Transformation", MapOf(*linear).c);
  HyxDumpValues(output, "Original limits", std::array{u.low, u.high, v.low, v.high});
}

HyxProcSurfaceQel::Borders HyxProcSurfaceQel::ReadBorders() const {
  // Patches count from 1. The borders in u are read along the first row and those in v along the
  // first column, which relies on the patches forming a regular grid.
  const auto rangesOf = [this](int i, int j) {
    HyxSurLimits limits;
    Defined().GetInternalMaxLimits(i, j, limits);
    return RangesOf(limits);
  };
  int countU = 0, countV = 0;
  Defined().GetNumberOfComponent(countU, countV);
  return {KnotsBetween(countU, GetToleranceObject(), [&](int i) { return rangesOf(i, 1).u; }),
          KnotsBetween(countV, GetToleranceObject(), [&](int j) { return rangesOf(1, j).v; })};
}

// Answers null also for a class that is derived from HyxProcSurfaceLinear2D, since that may have other equations.
const HyxProcSurfaceLinear2D* HyxProcSurfaceQel::AsLinear2D() const {
  return IsDefinedBy<HyxProcSurfaceLinear2D>() ? static_cast<const HyxProcSurfaceLinear2D*>(&Defined()) : nullptr;
}

// Answers the map to the parameters of the base, when the definition makes one patch of several that the base has.
// Samples of that one patch would miss small features, so the base is asked instead.
std::optional<HyxMathTransformation2D> HyxProcSurfaceQel::GetMapOntoPatches() const {
  const HyxProcSurfaceLinear2D* const linear = AsLinear2D();
  const auto [u, v] = BaseShape().GetPatches();
  // With a single patch on the base the callers fall back on the general methods, just as they do
  // for a definition of another type.
  if (!linear || (u.Count() == 1 && v.Count() == 1)) return {};
  return MapOf(*linear);
}
