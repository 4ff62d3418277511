/*
 * Answers questions about a surface either through the shape found behind it or, when there is
 * none, through the general methods of the base class. The choice is made once, in the
 * constructor, and kept in _direct, which the overrides then test. Without a direct shape, patches
 * come from the limits and knot vectors of the surface and jets from its evaluation calls, read
 * anew each time.
 */
#include "HyxSurfaceAsShape.h"
#include "HyxQelObject.h"
#include "HyxSurLimits.h"
#include "HyxSurface.h"

namespace {

const HyxSurfaceShape* ShapeBehind(const HyxSurface& surface) {
  // The object counts only if its interface is this very surface, since another one could have a
  // different geometry or parameters. The cast also gives null for an object that is no surface
  // shape.
  const HyxQelObject* const object = surface.IsQelKb();
  return object && object->GetInterface() == &surface ? dynamic_cast<const HyxSurfaceShape*>(object) : nullptr;
}

}

HyxSurfaceAsShape::HyxSurfaceAsShape(const HyxSurface& surface) : _surface(&surface), _direct(ShapeBehind(surface)) {}

HyxUV<HyxArcs> HyxSurfaceAsShape::GetPatches() const {
  if (_direct) return _direct->GetPatches();
  HyxSurLimits limits;
  _surface->GetMaxLimits(limits);
  HyxRange u, v;
  // Both low ends come first, then both high ones.
  limits.GetExtremities(u.low, v.low, u.high, v.high);
  return {HyxArcs::Of(u, _surface->GetKnotVectorU()), HyxArcs::Of(v, _surface->GetKnotVectorV())};
}

void HyxSurfaceAsShape::AddOffsetToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local, double offset,
                                       const HyxMathTransformation& transformation, HyxMathBox& box) const {
  if (_direct) _direct->AddOffsetToBox(patch, local, offset, transformation, box);
  else HyxSurfaceShape::AddOffsetToBox(patch, local, offset, transformation, box);
}

void HyxSurfaceAsShape::AddTransformedToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local,
                                            const HyxMathTransformation& transformation, HyxMathBox& box) const {
  if (_direct) _direct->AddTransformedToBox(patch, local, transformation, box);
  else HyxSurfaceShape::AddTransformedToBox(patch, local, transformation, box);
}

HyxUV<double> HyxSurfaceAsShape::FindNearest(const HyxMathPoint& point, const HyxUV<HyxRange>& ranges,
                                             double reach) const {
  return _direct ? _direct->FindNearest(point, ranges, reach) : HyxSurfaceShape::FindNearest(point, ranges, reach);
}

HyxMathDirection HyxSurfaceAsShape::NormalAt(const HyxParamData& u, const HyxParamData& v,
                                             const HyxTolerance& tolerance) const {
  return _direct ? _direct->NormalAt(u, v, tolerance) : HyxSurfaceShape::NormalAt(u, v, tolerance);
}

void HyxSurfaceAsShape::EvalWithNormals(const HyxParamData& u, const HyxParamData& v, int order,
                                        const HyxTolerance& tolerance, HyxSurfaceJet& points,
                                        HyxSurfaceJet& normals) const {
  if (_direct) _direct->EvalWithNormals(u, v, order, tolerance, points, normals);
  else HyxSurfaceShape::EvalWithNormals(u, v, order, tolerance, points, normals);
}

// Entry (i, j) is the derivative taken i times by u and j times by v. Order 2 fills 1 + 2 + 3 = 6
// entries; above order 3 nothing more is written.
void HyxSurfaceAsShape::EvalThroughInterface(const HyxParamData& u, const HyxParamData& v, int order,
                                             HyxSurfaceJet& jet) const {
  const HyxSurParam position(u, v, _surface->GetParamReference());
  jet(0, 0) = _surface->EvalPoint(position) - HyxMathO;
  if (order > 0) _surface->EvalFirstDeriv(position, jet(1, 0), jet(0, 1));
  if (order > 1) _surface->EvalSecondDeriv(position, jet(2, 0), jet(1, 1), jet(0, 2));
  if (order > 2) _surface->EvalThirdDeriv(position, jet(3, 0), jet(2, 1), jet(1, 2), jet(0, 3));
}
