#include "HyxLinearTransfoSurfaceQel.h"
#include "HyxAdapter.h"
#include "HyxInputChecks.h"
#include "HyxLinearTransfoSurface.h"
#include "HyxMathFunctionXY.h"
#include "HyxStoredValues.h"
#include "HyxTransformedSurface.h"

HyxLinearTransfoSurfaceQel::HyxLinearTransfoSurfaceQel(HyxQelContainer* container) : HyxSurfaceOnSurfaceQel(container) {
  EmbedInterface<HyxSurfaceOnSurfaceAdapter<HyxLinearTransfoSurface, HyxLinearTransfoSurfaceQel>>(this);
}

HyxLinearTransfoSurfaceQel::HyxLinearTransfoSurfaceQel(HyxQelContainer* container,
                                                       const HyxMathTransformation& transformation, HyxSurface* base)
    : HyxLinearTransfoSurfaceQel(container) {
  CheckSupport("Surface", base);
  double coefficients[12];
  transformation.GetCoef(coefficients);
  HyxCheckFinite("Transformation", coefficients);
  HyxMathTransformation inverse;
  const bool isSingular = transformation.Inverse(inverse);
  if (isSingular) {
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputObjectTypeNotSupported, "Transformation",
                               "regular transformation");
  }
  const HyxUV<HyxRange> ranges = RangesOf(base->GetLimits());
  // Only the middle must stay inside the model, since the borders of the base may be those of the model already.
  CheckPoint(transformation * HyxSurfaceAsShape(*base).PointAt({ranges.u.At(0.5), ranges.v.At(0.5)}), 1);

  _transformation = transformation;
  InitLimits(ranges);
  TakeBase(*base);
}

void HyxLinearTransfoSurfaceQel::EvalJet(const HyxParamData& u, const HyxParamData& v, int order,
                                         HyxSurfaceJet& jet) const {
  HyxTransformedSurface(BaseShape(), _transformation).EvalJet(u, v, order, jet);
}

void HyxLinearTransfoSurfaceQel::AddToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local,
                                          HyxMathBox& box) const {
  BaseShape().AddTransformedToBox(patch, local, _transformation, box);
}

void HyxLinearTransfoSurfaceQel::AddTransformedToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local,
                                                     const HyxMathTransformation& transformation,
                                                     HyxMathBox& box) const {
  BaseShape().AddTransformedToBox(patch, local, transformation * _transformation, box);
}

HyxMathBox HyxLinearTransfoSurfaceQel::HullOf(const HyxPatchBlock& patches) const {
  const HyxMathBox base = BaseShape().HullOf(patches);
  HyxMathBox hull;
  if (base.IsEmpty()) return hull;
  for (const double x : {base.Low.x, base.High.x})
    for (const double y : {base.Low.y, base.High.y})
      for (const double z : {base.Low.z, base.High.z}) hull.AddInside(_transformation * HyxMathPoint(x, y, z));
  return hull;
}

// A similitude keeps what is nearest, and the base may have a formula for that.
HyxUV<double> HyxLinearTransfoSurfaceQel::FindNearest(const HyxMathPoint& point, const HyxUV<HyxRange>& ranges,
                                                      double reach) const {
  double ratio;
  HyxMathTransformation back;
  if (!_transformation.IsSimilitude(&ratio) || _transformation.Inverse(back))
    return HyxSurfaceShape::FindNearest(point, ranges, reach);
  return BaseShape().FindNearest(back * point, ranges, reach / std::abs(ratio));
}

void HyxLinearTransfoSurfaceQel::StoreValues(HyxStoredValues& values) { values.Finite(_transformation); }

void HyxLinearTransfoSurfaceQel::DumpValues(HyxQelOutput& output) const {
  double coefficients[12];
  _transformation.GetCoef(coefficients);
  HyxDumpValues(output, "Transformation", coefficients);
}
