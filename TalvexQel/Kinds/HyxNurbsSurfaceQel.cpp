/*
 * Keeps a NURBS surface as a grid of two knot vectors and one net of control points, whose counts
 * must always agree. New definitions pass through CheckedGrid before they replace the grid, and
 * reading from a stream falls back to a small valid grid on failure. The bounding box is made from
 * the grid on request and kept, so whatever changes the grid or the limits has to drop it.
 */
#include "HyxNurbsSurfaceQel.h"
#include "HyxAdapter.h"
#include "HyxCrvLimits.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxInputChecks.h"
#include "HyxKnotVectorInternal.h"
#include "HyxMathSetOfPoints.h"
#include "HyxMovement.h"
#include "HyxNurbsDefinition.h"
#include "HyxNurbsShape.h"
#include "HyxRemoveOnError.h"

namespace {

// Rows are counted against the knots in u and columns against those in v. Both must fit before the
// net is made, which reads rows times columns weights.
HyxNurbsGrid CheckedGrid(const HyxGeometryQel& surface, const HyxKnotVector& givenU, const HyxKnotVector& givenV,
                         bool isRational, const HyxMathGridOfPoints& given, const double* weights) {
  HyxKnotVector u = HyxCheckedKnots(surface, givenU);
  HyxKnotVector v = HyxCheckedKnots(surface, givenV);
  const int rows = given.GetNumberOfRows();
  const int columns = given.GetNumberOfColumns();
  HyxCheckControlPointCount("Number of control points in u", rows, u);
  HyxCheckControlPointCount("Number of control points in v", columns, v);
  std::vector<HyxMathPoint> points(rows * columns);
  // Points go in row after row. With 3 columns, i = 5 takes row 1, column 2.
  for (int i = 0; i < rows * columns; ++i) points[i] = given.GetPoint(i / columns, i % columns);
  return {std::move(u), std::move(v), HyxCheckedNet(surface, std::move(points), isRational, weights)};
}

}

// Knots of degree 1 made this way have two control points each, so a grid of 2 by 2 passes the
// same checks as any other. No weights are needed as it is not rational.
HyxNurbsSurfaceQel::HyxNurbsSurfaceQel(HyxQelContainer* container)
    : HyxNurbsSurfaceQel(container, HyxKnotVector(1), HyxKnotVector(1), false, HyxMathGridOfPoints(2, 2), nullptr) {}

HyxNurbsSurfaceQel::HyxNurbsSurfaceQel(HyxQelContainer* container, const HyxKnotVector& u, const HyxKnotVector& v,
                                       int isRational, const HyxMathGridOfPoints& points, const double* weights)
    : HyxFormulaSurfaceQel(container), _grid(CheckedGrid(*this, u, v, isRational, points, weights)) {
  InitLimits();
  EmbedInterface<HyxNurbsSurfaceAdapter<HyxNurbsSurface, HyxNurbsSurfaceQel>>(this);
}

void HyxNurbsSurfaceQel::AddTransformedToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local,
                                             const HyxMathTransformation& transformation, HyxMathBox& box) const {
  const HyxMathBox hull = _grid.HullOf(patch, local, transformation);
  // An empty hull means that the grid gave no bound for this patch, and adding it would leave the
  // piece out of the box. The general method of the base class steps in.
  if (hull.IsEmpty()) HyxSurfaceQel::AddTransformedToBox(patch, local, transformation, box);
  else box.AddInside(hull);
}

void HyxNurbsSurfaceQel::AddOffsetToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local, double offset,
                                        const HyxMathTransformation& transformation, HyxMathBox& box) const {
  const HyxMathBox hull = _grid.HullOfOffset(patch, local, offset, transformation, GetToleranceObject());
  // As above, an empty hull is no answer and must not pass for an empty piece.
  if (hull.IsEmpty()) HyxSurfaceQel::AddOffsetToBox(patch, local, offset, transformation, box);
  else box.AddInside(hull);
}

// The box covers the current limits only. It is computed once and then reused until Follow or
// StoreValues resets it, so a new way of changing the grid must reset it too.
void HyxNurbsSurfaceQel::GetBoundingBox(HyxMathBox& box) const {
  if (!_box) _box = BoxOf(GetRanges());
  box = *_box;
}

// The least alike of the three parts decides. The cast is unchecked, so the caller must pass a
// shape of this very kind.
HyxLikeness HyxNurbsSurfaceQel::LikenessTo(const HyxSurfaceShape& shape, double tolerance) const {
  const HyxNurbsGrid& other = static_cast<const HyxNurbsSurfaceQel&>(shape)._grid;
  return std::min({HyxCompareKnots(_grid.u, other.u, tolerance), HyxCompareKnots(_grid.v, other.v, tolerance),
                   HyxCompareNets(_grid.net, other.net, tolerance)});
}

void HyxNurbsSurfaceQel::SetDefinition(const HyxKnotVector& u, const HyxKnotVector& v, int isRational,
                                       const HyxMathGridOfPoints& points, const double* weights,
                                       HyxParameterizationOption) {
  const Edit edit(*this, "SetDefinition");
  HyxNurbsGrid grid = CheckedGrid(*this, u, v, isRational, points, weights);
  DefineAnew([&] {
    std::swap(_grid, grid);
    InitLimits();
  });
  edit.End();
}

void HyxNurbsSurfaceQel::Extrapol(const HyxKnotVector& u, const HyxKnotVector& v, int isRational,
                                  const HyxMathGridOfPoints& points, const double* weights) {
  const Edit edit(*this, "Extrapol");
  HyxNurbsGrid grid = CheckedGrid(*this, u, v, isRational, points, weights);
  // These limits are taken from the old ranges before the swap and checked against the new knots,
  // so a raise here leaves the surface as it was. With limits 0 to 1, new knots from -1 to 2 keep
  // 0 to 1, while knots from 0.5 to 2 raise.
  const HyxUV<HyxRange> limits{Clamped(GetRanges().u, HyxArcs::Of(grid.u).range, "Limits in u"),
                               Clamped(GetRanges().v, HyxArcs::Of(grid.v).range, "Limits in v")};
  DefineAnew([&] {
    std::swap(_grid, grid);
    InitLimits(limits);
  });
  edit.End();
}

HyxCurve* HyxNurbsSurfaceQel::ExtractIsoParametricCurve(HyxIsoParameter iso, const HyxSurParam& position,
                                                        HyxGeoFactory* factory) const {
  CheckFamily(iso);
  HyxGeoFactoryProtected& creator = CreatorOf(factory);
  const bool isUFixed = iso == HyxIsoU;
  const HyxParamData fixed = isUFixed ? position.GetParamDataU() : position.GetParamDataV();
  // With u fixed the curve runs along v, so it takes the knots and the range of v, and the other
  // way round.
  const HyxNurbsShape shape(HyxCheckedKnots(*this, isUFixed ? _grid.v : _grid.u), _grid.IsoCurveNet(isUFixed, fixed));
  const HyxRange range = isUFixed ? GetRanges().v : GetRanges().u;
  // Asked before anything is created, so that no curve has to be removed again, as at a pole where
  // a whole row of points coincides.
  if (shape.IsPoint(range, GetResolution())) return nullptr;

  const HyxControlNet& net = shape.GetNet();
  HyxCurve* const curve =
      creator.CreateNurbsCurve(shape.GetKnots(), net.IsRational(), HyxMathSetOfPoints(net.Size(), net.points.data()),
                               net.Weights(), HyxParameterizationNew);
  // The curve is made on the full knots and then cut to the limits of the surface.
  return HyxWithLimits(creator, curve, range.low, range.high);
}

size_t HyxNurbsSurfaceQel::GetDynamicMemoryBytes() const {
  return HyxSurfaceQel::GetDynamicMemoryBytes() + _grid.u.GetDynamicMemoryBytes() + _grid.v.GetDynamicMemoryBytes() +
         _grid.net.GetMemoryBytes();
}

// Each rank is checked against its own knots. Otherwise a rank too large in v would silently reach
// into the next row. Ranks 2 and 3 mean row 1, column 2.
int HyxNurbsSurfaceQel::IndexOf(int rankU, int rankV) const {
  const int row = HyxControlPointIndex(rankU, _grid.u);
  return _grid.IndexOf(row, HyxControlPointIndex(rankV, _grid.v));
}

void HyxNurbsSurfaceQel::TakeValuesOf(const HyxConcreteQel& source) {
  HyxSurfaceQel::TakeValuesOf(source);
  Take(source, &HyxNurbsSurfaceQel::_grid);
  // The copied knots still carry the tolerance of the source, so they get the one that belongs to
  // this surface.
  for (HyxKnotVector* const knots : {&_grid.u, &_grid.v}) knots->SetTolerance(HyxKnotToleranceOf(*this));
  periodicityMarks = static_cast<const HyxNurbsSurfaceQel&>(source).periodicityMarks;
}

// Only an affine map of the control points gives the same surface as mapping each of its points.
bool HyxNurbsSurfaceQel::CanFollow(const HyxMovement& movement) const { return movement.IsAffine(); }

HyxMathTransformation2D HyxNurbsSurfaceQel::MoveDefinition(const HyxMovement& movement) {
  _grid.net.Move(movement.GetAffine());
  for (const HyxMathPoint& point : _grid.net.points) CheckPoint(point, HyxRaiseIfInvalid);
  // The knots grow with the surface, so that its parameters keep their relation to lengths: a
  // ratio of 2 turns knots 0 and 1 into 0 and 2. The map returned tells of this scaling.
  if (movement.GetRatio() != 1)
    for (HyxKnotVector* const knots : {&_grid.u, &_grid.v}) HyxKnotVectorInternal::Scale(*knots, movement.GetRatio());
  return ScalingOf(movement);
}

void HyxNurbsSurfaceQel::StoreValues(HyxStoredValues& values) {
  _box.reset();
  try {
    HyxStoreKnots(values, *this, _grid.u);
    HyxStoreKnots(values, *this, _grid.v);
    // The cast makes the product a size_t before multiplying. As int, 100000 by 100000 points
    // would overflow.
    HyxStoreNet(values, size_t(_grid.u.GetNumberOfControlPoints()) * _grid.v.GetNumberOfControlPoints(), _grid.net);
  } catch (...) {
    // Otherwise the knots would ask for other points than there are.
    if (values.AreRead()) _grid = {HyxKnotVector(1), HyxKnotVector(1), {std::vector<HyxMathPoint>(4)}};
    throw;
  }
  StoreMarks(values);
}

void HyxNurbsSurfaceQel::DumpValues(HyxQelOutput& output) const {
  HyxDumpKnots(output, "Knots in u", _grid.u);
  HyxDumpKnots(output, "Knots in v", _grid.v);
  HyxDumpNet(output, _grid.net);
  DumpMarks(output);
}
