// How a computed bisector is lengthened.
#include "HyxBissectorChecks.h"
#include "HyxBissectorInterpol.h"
#include "HyxCrvParam.h"
#include "HyxForceThroughPointSampler.h"
#include "HyxGenericRuledSurface.h"
#include "HyxKnotVector.h"
#include "HyxPCurve.h"
#include "HyxSpecBissectorSampler.h"
#include "HyxSpecBissectorSurfaceDef.h"
#include "HyxSurLimits.h"
#include "HyxTolerance.h"

namespace {

constexpr int initialNodes = 20;

// The ruling at the start or at the end of the surface.
HyxMathVector LastRuling(const HyxSurface& surface, bool isAtStart) {
  double lowU, lowV, highU, highV;
  surface.GetMaxLimits().GetExtremities(lowU, lowV, highU, highV);
  HyxMathVector along, ruling;
  surface.EvalFirstDeriv(surface.CreateParam(isAtStart ? lowU : highU, 0), along, ruling);
  return ruling;
}

// Joins the nodes to the start or to the end of the surface, whose parameter they go on with.
void Extend(HyxGenericRuledSurface& surface, bool isAtStart, HyxBissectorNodes& nodes) {
  const std::span<const double> knots = HyxRequired(surface.GetKnotVectorU()).Knots();
  const int last = nodes.parameters.GetNumberOfPoints() - 1;
  double joint;
  nodes.parameters.GetPoint(isAtStart ? last : 0, &joint);
  const double shift = (isAtStart ? knots.front() : knots.back()) - joint;
  for (int i = 0; i <= last; ++i) {
    double parameter;
    nodes.parameters.GetPoint(i, &parameter);
    parameter += shift;
    nodes.parameters.SetPoint(i, &parameter);
  }
  surface.Extend(&nodes.parameters, &nodes.values, &nodes.first, &nodes.second, 0, 3);
}

}

void HyxSpecBissectorSurfaceDef::Extrapolation(const HyxCrvLimits& wider, HyxSoftwareConfiguration* given) {
  constexpr char feature[] = "HyxSpecBissectorSurfaceDef::Extrapolation";
  const bool takesGiven = GetQelLevel(given, feature) >= HyxQelVersionLevel_Mirrored_BissectorSurface_Extrapolation;
  HyxSoftwareConfiguration* const configuration = takesGiven ? given : _configuration.Get();
  HyxSurface& surface = HyxRequired(GetSurface());
  if (!surface.IsATypeOf(HyxGenericRuledSurfaceType)) return;
  const HyxTolerance& tolerance = surface.GetToleranceObject();

  double low, high, newLow, newHigh;
  _limits.GetExtremities(low, high);
  wider.GetExtremities(newLow, newHigh);
  const bool isAtStart = newLow < low - tolerance.Resolution();
  if (!isAtStart && !(newHigh > high + tolerance.Resolution())) return;
  double reached = isAtStart ? newLow : newHigh;
  HyxCheckBissectorValues("Limits", {reached});

  // The new part goes from the joint to its end, both as parameters of the section.
  const double lambda = _forcedPoint ? 1 : _lambda;
  const double joint = (isAtStart ? low : high) / lambda;
  double end = reached / lambda;
  const HyxMathVector ruling = LastRuling(surface, isAtStart);
  std::unique_ptr<HyxBissectorSection> section;
  if (_forcedPoint) {
    const HyxMathDirection direction(_first->EvalPoint(_first->CreateParam(joint)) - *_forcedPoint);
    section = std::make_unique<HyxForceThroughPointSampler>(*_first, *_forcedPoint, direction * ruling, tolerance);
  } else {
    auto sampler = std::make_unique<HyxSpecBissectorSampler>(*this, configuration, std::min(joint, end),
                                                             std::max(joint, end), tolerance);
    int isTwisted;
    double twist;
    sampler->FindTwist(joint, isAtStart ? -1 : 1, isTwisted, twist);
    if (isTwisted) {
      if (std::abs(twist - joint) <= tolerance.Resolution()) return;
      end = twist;
      reached = lambda * twist;
    }
    // The image of a surface in a mirror may have its normals on the other side.
    const bool followsSide =
        GetQelLevel(configuration, feature) >= HyxQelVersionLevel_Mirrored_BissectorSurface_Extrapolation;
    if (followsSide && sampler->EvalRuling(joint, 0).GetVector() * ruling < 0) sampler->SetLength(-_length);
    section = std::move(sampler);
  }

  HyxBissectorInterpol interpol(configuration, *section, !IsDirectional(), tolerance);
  HyxBissectorNodes nodes(interpol, HyxEvenParameters({joint, end}, initialNodes));
  Extend(static_cast<HyxGenericRuledSurface&>(surface), isAtStart, nodes);
  _limits.SetExtremities(isAtStart ? reached : low, isAtStart ? high : reached, _first->GetParamReference());
}
