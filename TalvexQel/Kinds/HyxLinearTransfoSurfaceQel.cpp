/*
 * Shows a base surface through a regular affine transformation, at the same parameters as the
 * base. An evaluation first looks for a kept result, then wraps the base shape and the
 * transformation in a temporary HyxTransformedSurface; boxes and nearest points hand a composed or
 * inverted map to the base instead. A movement rewrites the transformation, in a form that depends
 * on whether the base moves along. The constructor with a base and a movement both refuse a
 * singular result.
 */
#include "HyxLinearTransfoSurfaceQel.h"
#include "HyxAdapter.h"
#include "HyxInputChecks.h"
#include "HyxLinearTransfoSurface.h"
#include "HyxMathFunctionXY.h"
#include "HyxMovement.h"
#include "HyxStoredValues.h"
#include "HyxTransformedSurface.h"

HyxLinearTransfoSurfaceQel::HyxLinearTransfoSurfaceQel(HyxQelContainer* container) : HyxSurfaceOnSurfaceQel(container) {
  EmbedInterface<HyxSurfaceOnSurfaceAdapter<HyxLinearTransfoSurface, HyxLinearTransfoSurfaceQel>>(this);
}

HyxLinearTransfoSurfaceQel::HyxLinearTransfoSurfaceQel(HyxQelContainer* container,
                                                       const HyxMathTransformation& transformation, HyxSurface* base)
    : HyxLinearTransfoSurfaceQel(container) {
  CheckSupport("Surface", base);
  CheckRegular(transformation);
  const HyxUV<HyxRange> ranges = RangesOf(base->GetLimits());
  // Only the middle must stay inside the model, since the borders of the base may be those of the model already.
  CheckPoint(transformation * HyxSurfaceAsShape(*base).PointAt({ranges.u.At(0.5), ranges.v.At(0.5)}), 1);

  // The checks on the base, the transformation and the middle point come before this first
  // assignment.
  _transformation = transformation;
  InitLimits(ranges);
  TakeBase(*base);
  KeepMiddle();
}

// Inverse returns true when it fails, which is how a singular transformation is told, such as one
// that scales z by 0. The coefficients must be finite first, so that the inversion doesn't work on
// NaN or infinity.
void HyxLinearTransfoSurfaceQel::CheckRegular(const HyxMathTransformation& transformation) {
  double coefficients[12];
  transformation.GetCoef(coefficients);
  HyxCheckFinite("Transformation", coefficients);
  HyxMathTransformation inverse;
  const bool isSingular = transformation.Inverse(inverse);
  if (isSingular) {
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputObjectTypeNotSupported, "Transformation",
                               "regular transformation");
  }
}

void HyxLinearTransfoSurfaceQel::EvalJet(const HyxParamData& u, const HyxParamData& v, int order,
                                         HyxSurfaceJet& jet) const {
  if (EvalKept(u, v, order, jet)) return;
  HyxTransformedSurface(BaseShape(), _transformation).EvalJet(u, v, order, jet);
}

void HyxLinearTransfoSurfaceQel::EvalWithNormals(const HyxParamData& u, const HyxParamData& v, int order,
                                                 const HyxTolerance& tolerance, HyxSurfaceJet& points,
                                                 HyxSurfaceJet& normals) const {
  if (EvalKept(u, v, order, points, &normals)) return;
  HyxTransformedSurface(BaseShape(), _transformation).EvalWithNormals(u, v, order, tolerance, points, normals);
}

void HyxLinearTransfoSurfaceQel::AddTransformedToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local,
                                                     const HyxMathTransformation& transformation,
                                                     HyxMathBox& box) const {
  // The own transformation applies first, the given one after it. With their product the base
  // bounds the final image in one step, where a box around a transformed box would tend to be
  // larger.
  BaseShape().AddTransformedToBox(patch, local, transformation * _transformation, box);
}

HyxMathBox HyxLinearTransfoSurfaceQel::HullOf(const HyxPatchBlock& patches) const {
  return HyxTransformedSurface(BaseShape(), _transformation).HullOf(patches);
}

// A similitude keeps what is nearest, and the base may have a formula for that.
HyxUV<double> HyxLinearTransfoSurfaceQel::FindNearest(const HyxMathPoint& point, const HyxUV<HyxRange>& ranges,
                                                      double reach) const {
  double ratio;
  HyxMathTransformation back;
  // The inverse is tried only for a similitude, and it can be used only when both tests pass.
  if (!_transformation.IsSimilitude(&ratio) || _transformation.Inverse(back))
    return HyxSurfaceShape::FindNearest(point, ranges, reach);
  // Point and reach go into the space of the base: with a ratio of 2, a reach of 10 is 5 there.
  // The parameters found hold here unchanged, since both surfaces share them.
  return BaseShape().FindNearest(back * point, ranges, reach / std::abs(ratio));
}

void HyxLinearTransfoSurfaceQel::TakeValuesOf(const HyxConcreteQel& source) {
  HyxSurfaceOnSurfaceQel::TakeValuesOf(source);
  Take(source, &HyxLinearTransfoSurfaceQel::_transformation);
}

// Under a similitude T the base moves too, so that the parameters can grow with it. Then the own transformation M must
// become T M T^-1. Under any other, or where the base can't move, that stays, and M becomes T M.
bool HyxLinearTransfoSurfaceQel::CanFollow(const HyxMovement& movement) const { return movement.IsAffine(); }
bool HyxLinearTransfoSurfaceQel::KeepsSupports(const HyxMovement& movement) const {
  return !movement.IsSimilitude() || !CanSupportFollow(ReadLinks().front(), movement);
}

HyxMathTransformation2D HyxLinearTransfoSurfaceQel::MoveDefinition(const HyxMovement& movement) {
  // This must precede the next line, since the function passed in reads the old transformation.
  CheckMovedMiddle(movement, [this](const HyxMathPoint& point) { return _transformation * point; });
  _transformation = movement.GetAffine() * _transformation;
  // With T a scaling by 2 and M a shift by 10, T M T^-1 is a shift by 20: a base point b now lies
  // at 2b, and 2b + 20 is twice the former b + 10.
  if (movement.MovesSupports()) _transformation = _transformation * movement.GetInverse();
  // A product of regular transformations can still overflow, or become singular by rounding.
  CheckRegular(_transformation);
  return HyxSurfaceOnSurfaceQel::MoveDefinition(movement);
}

void HyxLinearTransfoSurfaceQel::StoreValues(HyxStoredValues& values) { values.Finite(_transformation); }

void HyxLinearTransfoSurfaceQel::DumpValues(HyxQelOutput& output) const {
  double coefficients[12];
  _transformation.GetCoef(coefficients);
  HyxDumpValues(output, "Transformation", coefficients);
}
