#pragma once
#include "HyxIsoParameter.h"

class HyxCurve;
class HyxPCurve;
class HyxSurface;

// What the smoothness of a curve follows from. For a curve on a surface, that is the smoothness of its (u, v).
enum class HyxCurveContinuity {
  Unknown,
  OneArc,
  Knots,
  Laws,         // HyxHelix
  BaseCurve,    // HyxProcCurve
  BasePCurve,   // HyxTrimmedPCurve
  OtherCurves   // HyxEdgeCurve
};

enum class HyxSurfaceContinuity {
  Unknown,
  OneArc,
  Knots,           // in both directions
  KnotsU,          // it is smooth in v
  CircularSweep,   // like KnotsU
  Profile,         // it is smooth in v
  BaseSurface,
  OffsetBaseSurface   // one order is lost
};

HyxCurveContinuity HyxContinuitySourceOf(const HyxCurve&);
HyxSurfaceContinuity HyxContinuitySourceOf(const HyxSurface&);

// The family of iso-parametric curves of its surface that the curve belongs to, if any.
HyxIsoParameter HyxFamilyOf(const HyxPCurve&);
