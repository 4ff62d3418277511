#pragma once
#include "HyxIsoParameter.h"

class HyxCrvLimits;
class HyxCurve;
class HyxSurface;
class HyxSurLimits;

// Tells how smooth a curve or a surface is at its worst place:
//
//   const auto level = HyxContinuityQuery::GetMinContinuity(curve);
//   if (level == HyxContinuityQuery::Undetermined) ... nobody knows
//   else if (level < 1) ... it may have a corner
//
// The answer comes from the multiplicities of the knots and from how the geometry is defined. The geometry may be
// smoother than that promises. HyxCrvContAnalysis and HyxSurContAnalysis find the places and measure the jumps.
//
// The answer is for the whole definition: the limits are not used, and may be null. The seam of a periodic curve or
// surface is not looked at.
class HyxContinuityQuery {
public:
  // A level from -1 to 20 is the number of derivatives that are continuous everywhere: 0 where there may be a corner.
  // The order of the levels is that of smoothness, so the level of a whole is the smallest of its parts.
  enum ContinuityLevel : int {
    Undetermined = -1000,   // for null, and for a kind that is not supported
    OffsetOfGap = -2,       // an offset of something that breaks already
    Gap = -1,               // the position itself may jump
    AboveTwenty = 100,
    OneArc = 1000   // there is no place where smoothness could end
  };

  // A curve on a surface is as smooth as its (u, v) and the surface together, whether it meets the worst place of the
  // surface or not. An edge curve is as smooth as the worst of its curves. A cubic HyxSplineCurve answers 2, as its
  // knots promise.
  //
  // Not supported are Bezier curves, curves on a surface that are given by equations, and geometry of other libraries.
  static ContinuityLevel GetMinContinuity(const HyxCurve*, const HyxCrvLimits* = nullptr);

  // HyxIsoU asks for the smoothness along the curves on which u is fixed, so that only lines of fixed v count. HyxIsoV
  // asks for the other family, and HyxIsoNone for both.
  //
  // Not supported are ruled surfaces between two curves, procedural surfaces, procedural offsets and geometry of other
  // libraries.
  static ContinuityLevel GetMinContinuity(const HyxSurface*, HyxIsoParameter, const HyxSurLimits* = nullptr);
};
