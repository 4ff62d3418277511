#pragma once
#include "HyxControlNet.h"
#include "HyxSurfaceShape.h"

// The mathematics of a NURBS surface, rational or not. A periodic direction is evaluated in any period.
// Nothing is checked here: the knot vectors are valid, and there are as many control points as they ask for.
struct HyxNurbsGrid {
  int IndexOf(int row, int column) const { return row * v.GetNumberOfControlPoints() + column; }   // all from 0

  void EvalJet(const HyxParamData& u, const HyxParamData& v, int order, HyxSurfaceJet&) const;
  HyxMathPoint EvalPoint(const HyxParamData& u, const HyxParamData& v) const;
  // Answers the box of the Bezier points of a piece of one patch. It is empty where those don't bound the piece.
  HyxMathBox HullOf(const HyxUV<int>& patch, const HyxUV<HyxRange>& local) const;
  // Answers the box of the control points that act on a block of patches, which must lie in the first period.
  HyxMathBox HullOf(const HyxUV<HyxParamRange<int>>& patches) const;

  // The control points of the curve on which one parameter is fixed; it has the knots of the other one.
  HyxControlNet IsoCurveNet(bool isUFixed, const HyxParamData& fixed) const;

  HyxKnotVector u, v;
  HyxControlNet net;
};
