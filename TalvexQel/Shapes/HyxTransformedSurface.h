/*
 * Evaluates the underlying surface first and then carries the resulting jets over in place, so the
 * patches, the parameters and the corners stay those of the untransformed surface. Points and
 * normals take different maps: points go through the matrix and the translation, normals through
 * products of the matrix columns. Both maps are static, so they also serve a jet that comes from
 * elsewhere.
 */
#pragma once
#include "HyxMathFunctionXY.h"
#include "HyxShapeMove.h"
#include "HyxSurfaceShape.h"

// A surface after a transformation. It must not outlive either.
class HyxTransformedSurface final : public HyxSurfaceShape {
public:
  HyxTransformedSurface(const HyxSurfaceShape& surface, const HyxMathTransformation& transformation)
      : _surface(surface), _transformation(transformation) {}

  HyxUV<HyxArcs> GetPatches() const override { return _surface.GetPatches(); }
  void EvalJet(const HyxParamData& u, const HyxParamData& v, int order, HyxSurfaceJet& jet) const override {
    _surface.EvalJet(u, v, order, jet);
    ApplyTo(jet, order, _transformation);
  }
  void EvalWithNormals(const HyxParamData& u, const HyxParamData& v, int order, const HyxTolerance& tolerance,
                       HyxSurfaceJet& points, HyxSurfaceJet& normals) const override {
    _surface.EvalWithNormals(u, v, order, tolerance, points, normals);
    ApplyTo(points, order, _transformation);
    ApplyToNormals(normals, order, _transformation);
  }
  HyxMathBox HullOf(const HyxPatchBlock& patches) const override {
    const HyxMathBox hull = _surface.HullOf(patches);
    // An empty hull goes back as it is, since it has no points whose image could be boxed.
    return hull.IsEmpty() ? hull : HyxBoxAroundImage(_transformation, hull);
  }
  std::vector<double> CornersInU(int patch, const HyxRange& local) const override {
    return _surface.CornersInU(patch, local);
  }

  // These take the points of a surface, and its unit normals, to those of the image.
  static void ApplyTo(HyxSurfaceJet& points, int order, const HyxMathTransformation& transformation) {
    // The map is affine, so derivatives go through the matrix alone. The translation is added to
    // entry (0, 0), the point itself.
    for (int i = 0; i < HyxMathJetSize(order); ++i)
      points.values[i] = HyxImageOfBoundless(transformation.Matrix, points.values[i]);
    points(0, 0) += transformation.Vector;
  }
  // What is normal to two vectors goes to the product of their images.
  static void ApplyToNormals(HyxSurfaceJet& normals, int order, const HyxMathTransformation& transformation) {
    const HyxMathVector x = transformation.Matrix.Column(0);
    const HyxMathVector y = transformation.Matrix.Column(1);
    const HyxMathVector z = transformation.Matrix.Column(2);
    // A stretch by 2 along x gives (1, 0, 0), (0, 2, 0) and (0, 0, 2), so the normal (1, 1, 0)
    // becomes (1, 2, 0), which is normal to the image (2, -1, 0) of (1, -1, 0). No inverse of the
    // matrix is needed.
    const HyxMathVector images[] = {y ^ z, z ^ x, x ^ y};
    for (int i = 0; i < HyxMathJetSize(order); ++i) {
      const HyxMathVector normal = normals.values[i];
      normals.values[i] = normal.x * images[0] + normal.y * images[1] + normal.z * images[2];
    }
    // The products change the length, so the jet has to be made one of unit normals again.
    normals.Normalize(order);
  }

private:
  const HyxSurfaceShape& _surface;
  const HyxMathTransformation& _transformation;
};
