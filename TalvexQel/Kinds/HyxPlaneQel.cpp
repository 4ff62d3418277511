/*
 * Computes a plane from a frame of an origin and two directions, with one patch that reaches
 * _extent to each side of the origin. Evaluation, boxes and nearest points come straight from the
 * frame, without iteration. Offsets reuse the same directions from a shifted origin, and a move
 * rebuilds the frame and returns how the old parameters map to the new ones. A frame from outside
 * or from a move goes through Checked before it is stored.
 */
#include "HyxPlaneQel.h"
#include "HyxAdapter.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxInputChecks.h"
#include "HyxMathFunctionXY.h"
#include "HyxMovement.h"
#include "HyxRemoveOnError.h"
#include "HyxStoredValues.h"

HyxPlaneQel::HyxPlaneQel(HyxQelContainer* container, const HyxMathPlane& frame)
    : HyxFormulaSurfaceQel(container), _frame(Checked(frame)), _extent(GetUnboundedRange().high) {
  EmbedInterface<HyxPlaneAdapter<HyxPlane, HyxPlaneQel>>(this);
  InitLimits();
}

void HyxPlaneQel::SetAxis(const HyxMathPlane& frame) {
  const Edit edit(*this, "SetAxis");
  // Checked comes before the assignment, so a frame that it refuses leaves the old one in place.
  _frame = Checked(frame);
  edit.End();
}

void HyxPlaneQel::EvalJet(const HyxParamData& u, const HyxParamData& v, int order, HyxSurfaceJet& jet) const {
  CheckSinglePatch(u, v);
  jet(0, 0) = _frame.EvalPoint(u.local, v.local) - HyxMathO;
  // Everything above the position is cleared first and the two first derivatives are set
  // afterwards. The second and higher ones stay zero, as the plane is linear in u and v.
  for (int i = 1; i < HyxMathJetSize(order); ++i) jet.values[i] = HyxMathVector();
  if (order > 0) {
    jet(1, 0) = _frame.U;
    jet(0, 1) = _frame.V;
  }
}

void HyxPlaneQel::AddTransformedToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local,
                                      const HyxMathTransformation& transformation, HyxMathBox& box) const {
  AddOffsetToBox(patch, local, 0, transformation, box);
}

void HyxPlaneQel::AddOffsetToBox(const HyxUV<int>&, const HyxUV<HyxRange>& local, double offset,
                                 const HyxMathTransformation& transformation, HyxMathBox& box) const {
  // Four corners are enough: an affine map turns the rectangle into a parallelogram, which lies
  // within the box of its corners. The box is only added to, not emptied.
  const HyxMathPlane frame = FrameOfOffset(offset);
  for (const double u : {local.u.low, local.u.high})
    for (const double v : {local.v.low, local.v.high}) box.AddInside(transformation * frame.EvalPoint(u, v));
}

HyxUV<double> HyxPlaneQel::FindNearest(const HyxMathPoint& point, const HyxUV<HyxRange>& ranges, double) const {
  // The directions are perpendicular, so each coordinate can be clamped by itself. A foot at (12,
  // 3) in the ranges 0 to 10 and 0 to 5 gives (10, 3). The reach isn't used, so the answer may lie
  // beyond it.
  const HyxMathPoint2D foot = _frame.Projection(point);
  return {std::clamp(foot.x, ranges.u.low, ranges.u.high), std::clamp(foot.y, ranges.v.low, ranges.v.high)};
}

HyxSurface* HyxPlaneQel::CreateOffset(HyxGeoFactory* factory, double offset, const HyxSurLimits& limits,
                                      HyxMathTransformation2D*& map) const {
  // Null stands for unchanged parameters, which is also why the given limits can be set on the
  // offset as they are.
  map = nullptr;
  HyxGeoFactoryProtected& creator = CreatorOf(factory);
  HyxPlane* const plane = creator.CreatePlane(FrameOfOffset(HyxCheckFinite("Offset", offset)));
  HyxRemoveOnError(creator, plane, [&] { plane->SetLimits(limits); });
  return plane;
}

void HyxPlaneQel::TakeValuesOf(const HyxConcreteQel& source) {
  HyxSurfaceQel::TakeValuesOf(source);
  Take(source, &HyxPlaneQel::_frame, &HyxPlaneQel::_extent);
}

// Under any affine map a plane stays one. The two directions may then have other lengths and another angle, so that its
// parameters are mapped by an affine map too.
bool HyxPlaneQel::CanFollow(const HyxMovement& movement) const { return movement.IsAffine(); }

HyxMathTransformation2D HyxPlaneQel::MoveDefinition(const HyxMovement& movement) {
  const HyxMathVector u = movement.GetAffine().Matrix * _frame.U;
  const HyxMathVector v = movement.GetAffine().Matrix * _frame.V;
  HyxMathPlane frame;
  if (frame.Set(movement * _frame.Origin, u, v) != 0) {
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputObjectTypeNotSupported, "Plane",
                               "plane with two independent directions");
  }
  _frame = Checked(frame);
  // Expresses the images of the old directions in the new frame, whose U runs along u; hence the
  // zero. With u = (1, 0, 0) and v = (0.5, 1, 0), the old parameters (2, 4) become (2 + 0.5 * 4,
  // 4) = (4, 4). It must come after _frame is replaced, since it measures against the new
  // directions.
  if (!movement.IsSimilitude()) return {{u * _frame.U, 0, v * _frame.U, v * _frame.V, 0, 0}};
  for (const HyxRange& limits : {GetRangesAsSet().u, GetRangesAsSet().v})
    CheckMovedLengths(limits, {-_extent, _extent}, movement);
  return ScalingOf(movement);
}

void HyxPlaneQel::StoreValues(HyxStoredValues& values) {
  values.Frame(_frame);
  values.Positive(_extent);
}

void HyxPlaneQel::DumpValues(HyxQelOutput& output) const {
  HyxDumpValue(output, "Origin", _frame.Origin);
  HyxDumpValue(output, "First direction", _frame.U);
  HyxDumpValue(output, "Second direction", _frame.V);
}

const HyxMathPlane& HyxPlaneQel::Checked(const HyxMathPlane& frame) const {
  CheckPoint(frame.Origin, 1);
  return HyxCheckFrame("Plane", frame);
}

HyxMathPlane HyxPlaneQel::FrameOfOffset(double offset) const {
  HyxMathPlane frame = _frame;
  // A positive offset goes to the side of U ^ V. With U along x, V along y and an offset of 5, the
  // origin rises by 5 in z, and each (u, v) rises with it.
  frame.Origin = frame.Origin + (frame.U ^ frame.V) * offset;
  return frame;
}
