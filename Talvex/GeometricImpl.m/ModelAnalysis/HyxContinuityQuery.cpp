/*
 * Finds a lower bound for the smoothness of a curve or surface from how it is defined, without
 * evaluating any points. A source category picks the evidence: knots, laws, or the geometry it is
 * built on, which is queried recursively. Partial results are merged with std::min, so the enum
 * order matters: the weakest part decides. A curve on a surface is also limited by the surface it
 * lies on.
 */
#include "HyxContinuityQuery.h"
#include "HyxContinuitySource.h"
#include "HyxEdgeCurve.h"
#include "HyxEdgeCurveIterator.h"
#include "HyxHelix.h"
#include "HyxKnotVector.h"
#include "HyxLaw.h"
#include "HyxProcCurve.h"
#include "HyxProcCurveDef.h"
#include "HyxProfileSurface.h"
#include "HyxSurfaceOnSurface.h"
#include "HyxTrimmedPCurve.h"

namespace {

using Query = HyxContinuityQuery;
using Level = Query::ContinuityLevel;

constexpr int highestOrder = 20;

// Orders map directly to enum values, so order 2 becomes level 2, while 21 and more share
// AboveTwenty.
Level LevelOf(int order) {
  if (order > highestOrder) return Query::AboveTwenty;
  return order < Query::Gap ? Query::Undetermined : static_cast<Level>(order);
}

// Levels outside Gap to 20 pass unchanged, as they are not orders that can be lowered.
Level OneOrderLess(Level level) {
  const bool isOrder = Query::Gap <= level && level <= highestOrder;
  return isOrder ? static_cast<Level>(level - 1) : level;
}

// A knot of multiplicity m leaves degree - m continuous derivatives. Degree 3 with inner
// multiplicities 1 and 2 gives min(3, 2, 1) = 1. The end knots are skipped because no arcs meet
// there.
Level LevelOf(const HyxKnotVector* knots) {
  if (!knots) return Query::Undetermined;
  if (knots->GetNumberOfArcs() == 1) return Query::OneArc;
  Level level = LevelOf(knots->GetDegree());
  for (int knot = 1; knot < knots->GetNumberOfArcs(); ++knot)
    level = std::min(level, LevelOf(knots->GetDegree() - knots->Multiplicities()[knot]));
  return level;
}

// Absent laws do not lower the level, so a helix without laws counts as OneArc.
Level LevelOfLaws(const HyxHelix& helix) {
  Level level = Query::OneArc;
  for (int rank = 1; rank <= 3; ++rank)
    if (const HyxLaw* law = helix.GetLaw(rank)) level = std::min(level, LevelOf(law->GetContinuity()));
  return level;
}

// A linear transformation keeps the smoothness of the base curve. Other definitions are charged
// one order, so a base of level 2 yields 1.
Level LevelOf(const HyxProcCurve& curve) {
  const Level level = Query::GetMinContinuity(curve.GetCurve());
  const HyxProcCurveDef* const definition = curve.GetDefinition();
  const bool isAsSmooth = !definition || definition->GetType() == HyxProcCurveDef::LinearTransfo;
  return isAsSmooth ? level : OneOrderLess(level);
}

Level LevelOf(const HyxEdgeCurve& edge) {
  Level level = Query::OneArc;
  HyxEdgeCurveIterator curves(&edge);
  while (const HyxCurve* curve = curves.Next()) level = std::min(level, Query::GetMinContinuity(curve));
  return level;
}

// Of a curve on a surface this is the level of its (u, v).
Level LevelOfDefinition(const HyxCurve& curve) {
  switch (HyxContinuitySourceOf(curve)) {
    case HyxCurveContinuity::OneArc: return Query::OneArc;
    case HyxCurveContinuity::Knots: return LevelOf(curve.GetKnotVector());
    case HyxCurveContinuity::Laws: return LevelOfLaws(static_cast<const HyxHelix&>(curve));
    case HyxCurveContinuity::BaseCurve: return LevelOf(static_cast<const HyxProcCurve&>(curve));
    case HyxCurveContinuity::OtherCurves: return LevelOf(static_cast<const HyxEdgeCurve&>(curve));
    // Recurses into the definition rather than GetMinContinuity, which leaves the surface out
    // here; GetMinContinuity adds it once for the outer curve.
    case HyxCurveContinuity::BasePCurve: {
      const HyxPCurve* const base = static_cast<const HyxTrimmedPCurve&>(curve).GetPCurve();
      return base ? LevelOfDefinition(*base) : Query::Undetermined;
    }
    case HyxCurveContinuity::Unknown: break;
  }
  return Query::Undetermined;
}

// Along an iso-U curve u is constant and v varies, so the V knots are the ones it crosses, and the
// reverse for iso-V.
Level LevelOfKnots(const HyxSurface& surface, HyxIsoParameter family) {
  switch (family) {
    case HyxIsoNone: return std::min(LevelOf(surface.GetKnotVectorU()), LevelOf(surface.GetKnotVectorV()));
    case HyxIsoU: return LevelOf(surface.GetKnotVectorV());
    case HyxIsoV: return LevelOf(surface.GetKnotVectorU());
  }
  return Query::OneArc;
}

}

// The limits are ignored: the answer covers the whole curve, so it may be lower than the
// smoothness within them.
Level HyxContinuityQuery::GetMinContinuity(const HyxCurve* curve, const HyxCrvLimits*) {
  if (!curve) return Undetermined;
  const Level level = LevelOfDefinition(*curve);
  if (!curve->IsATypeOf(HyxPCurveType)) return level;
  const auto& onSurface = static_cast<const HyxPCurve&>(*curve);
  return std::min(level, GetMinContinuity(onSurface.GetSurface(), HyxFamilyOf(onSurface)));
}

Level HyxContinuityQuery::GetMinContinuity(const HyxSurface* surface, HyxIsoParameter family, const HyxSurLimits*) {
  if (!surface) return Undetermined;
  if (const HyxSurface* carrier = surface->GetGeometricRep()) surface = carrier;
  // Captures surface by reference after the carrier has replaced it, so the cast applies to the
  // same object whose category is switched on.
  const auto base = [&] { return static_cast<const HyxSurfaceOnSurface*>(surface)->GetSurface(); };
  switch (HyxContinuitySourceOf(*surface)) {
    case HyxSurfaceContinuity::OneArc: return OneArc;
    case HyxSurfaceContinuity::Knots: return LevelOfKnots(*surface, family);
    // With u fixed, no U knot is crossed, hence OneArc; the profile case below follows the same
    // reasoning.
    case HyxSurfaceContinuity::KnotsU: return family == HyxIsoU ? OneArc : LevelOf(surface->GetKnotVectorU());
    case HyxSurfaceContinuity::Profile:
      return family == HyxIsoU ? OneArc
                               : GetMinContinuity(static_cast<const HyxProfileSurface*>(surface)->GetProfile());
    case HyxSurfaceContinuity::BaseSurface: return GetMinContinuity(base(), family);
    // An offset follows the surface normal, which is built from first derivatives, so one order is
    // lost.
    case HyxSurfaceContinuity::OffsetBaseSurface: return OneOrderLess(GetMinContinuity(base(), family));
    case HyxSurfaceContinuity::CircularSweep:
    case HyxSurfaceContinuity::Unknown: break;
  }
  return Undetermined;
}
