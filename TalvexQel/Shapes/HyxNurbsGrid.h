#pragma once
#include "HyxControlNet.h"
#include "HyxPatchEval.h"
#include "HyxSurfaceShape.h"

// The mathematics of a NURBS surface, rational or not. A periodic direction is evaluated in any period.
// Nothing is checked here: the knot vectors are valid, and there are as many control points as they ask for.
struct HyxNurbsGrid {
  int IndexOf(int row, int column) const { return row * v.GetNumberOfControlPoints() + column; }   // all from 0

  // The order is a HyxFixed. This is long, so that a copy of it for each caller would be a waste.
  [[gnu::noinline]] HYX_INLINE_CALLS void EvalJet(const HyxParamData& atU, const HyxParamData& atV, auto order,
                                                  HyxSurfaceJet& jet) const {
    const HyxControlGrid grid{net.points.data(), net.Weights(), u.GetNumberOfControlPoints(),
                              v.GetNumberOfControlPoints()};
    const int arcU = HyxIndexOfArc(u, atU.index), arcV = HyxIndexOfArc(v, atV.index);
    HyxEvalPatch(u, arcU, atU.local, v, arcV, atV.local, grid, order, jet);
  }
  // Answers the box of the Bezier points of a piece of one patch after a transformation. It is empty where those don't
  // bound the piece.
  HyxMathBox HullOf(const HyxUV<int>& patch, const HyxUV<HyxRange>& local, const HyxMathTransformation&) const;
  // Does the same for the piece when it is moved by `offset` along its normals, and then transformed.
  HyxMathBox HullOfOffset(const HyxUV<int>& patch, const HyxUV<HyxRange>& local, double offset,
                          const HyxMathTransformation&, const HyxTolerance&) const;
  // Answers the box of the control points that act on a block of patches, which must lie in the first period.
  HyxMathBox HullOf(const HyxPatchBlock& patches) const;

  // The control points of the curve on which one parameter is fixed; it has the knots of the other one.
  HyxControlNet IsoCurveNet(bool isUFixed, const HyxParamData& fixed) const;

  HyxKnotVector u, v;
  HyxControlNet net;
};
