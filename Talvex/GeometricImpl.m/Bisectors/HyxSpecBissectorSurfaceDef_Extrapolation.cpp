// How a computed bisector is lengthened.
#include "HyxBissectorInterpol.h"
#include "HyxCrvParam.h"
#include "HyxForceThroughPointSampler.h"
#include "HyxGenericRuledSurface.h"
#include "HyxMathTransformation.h"
#include "HyxPCurve.h"
#include "HyxSpecBissectorSampler.h"
#include "HyxSpecBissectorSurfaceDef.h"
#include "HyxSurLimits.h"
#include "HyxTalvexError.h"
#include "HyxTolerance.h"

namespace {

constexpr int initialNodes = 20;

HyxParamRange<double> RangeAlong(const HyxSurface& surface) {
  double lowU, lowV, highU, highV;
  surface.GetMaxLimits().GetExtremities(lowU, lowV, highU, highV);
  return {lowU, highU};
}

HyxMathVector RulingAt(const HyxSurface& surface, double u) {
  HyxMathVector along, ruling;
  surface.EvalFirstDeriv(surface.CreateParam(u, 0), along, ruling);
  return ruling;
}

// Goes from the parameter of the curve to that of the surface, which `toCurve` leads back.
void Reparametrise(HyxBissectorNodes& nodes, const HyxMathTransformation1D& toCurve) {
  const auto scale = [](HyxMathSetOfPointsND& set, int i, double factor) {
    double values[6];
    set.GetPoint(i, values);
    for (double& value : values) value *= factor;
    set.SetPoint(i, values);
  };
  for (int i = 0; i < nodes.parameters.GetNumberOfPoints(); ++i) {
    double parameter;
    nodes.parameters.GetPoint(i, &parameter);
    parameter = (parameter - toCurve.b) / toCurve.a;
    nodes.parameters.SetPoint(i, &parameter);
    scale(nodes.first, i, toCurve.a);
    scale(nodes.second, i, toCurve.a * toCurve.a);
  }
}

}

// The mapping has followed all moves of the curve and of the surface. A definition that was read has none, but then the
// surface covers its limits.
HyxMathTransformation1D HyxSpecBissectorSurfaceDef::GetMapToCurve(const HyxParamRange<double>& ofSurface) const {
  const auto [low, high] = _limits.GetRange();
  double start[2] = {low, ofSurface.low}, end[2] = {high, ofSurface.high};
  if (_mapping) {
    _mapping->GetPoint(0, start);
    _mapping->GetPoint(_mapping->GetNumberOfPoints() - 1, end);
  }
  const double slope = (end[0] - start[0]) / (end[1] - start[1]);
  return {slope, start[0] - slope * start[1]};
}

void HyxSpecBissectorSurfaceDef::Extrapolation(const HyxCrvLimits& wider, HyxSoftwareConfiguration* given) {
  constexpr char feature[] = "HyxSpecBissectorSurfaceDef::Extrapolation";
  const bool takesGiven = GetQelLevel(given, feature) >= HyxQelVersionLevel_Mirrored_BissectorSurface_Extrapolation;
  HyxSoftwareConfiguration* const configuration = takesGiven ? given : _configuration.Get();
  HyxSurface& surface = HyxRequired(GetSurface());
  if (!surface.IsATypeOf(HyxGenericRuledSurfaceType)) return;

  const HyxParamRange<double> limits = _limits.GetRange(), wanted = HyxGlobalCrvLimits(wider).GetRange();
  const bool isAtStart = wanted.low < limits.low - HyxBissectorSide::GetParamOfResolution(*_first, limits.low);
  const double resolution = HyxBissectorSide::GetParamOfResolution(*_first, isAtStart ? limits.low : limits.high);
  if (!isAtStart && !(wanted.high > limits.high + resolution)) return;
  double end = isAtStart ? wanted.low : wanted.high;
  if (!(std::abs(end) <= HyxMathInfinite))
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueBeetweenR, "Limits", -HyxMathInfinite,
                               HyxMathInfinite);

  // The new part is computed by the parameter of the curve, from the joint to the end.
  const HyxParamRange<double> range = RangeAlong(surface);
  const HyxMathTransformation1D toCurve = GetMapToCurve(range);
  const double jointOnSurface = isAtStart ? range.low : range.high;
  const double joint = toCurve.Apply(jointOnSurface);
  const double missing = isAtStart ? joint - end : end - joint;   // none if only the limits were set back before
  if (missing > resolution) {
    const std::unique_ptr<HyxBissectorSection> section =
        CreateExtension(configuration, joint, RulingAt(surface, jointOnSurface), end);
    if (std::abs(end - joint) <= resolution) return;
    HyxBissectorInterpol interpol(configuration, *section, !IsDirectional(), surface.GetToleranceObject());
    HyxBissectorNodes nodes(interpol, HyxEvenParameters({joint, end}, initialNodes));
    Reparametrise(nodes, toCurve);
    static_cast<HyxGenericRuledSurface&>(surface).Extend(&nodes.parameters, &nodes.values, &nodes.first, &nodes.second,
                                                         0, 3);
  }
  _limits = {isAtStart ? end : limits.low, isAtStart ? limits.high : end};
  NoteChange();
}

std::unique_ptr<HyxBissectorSection> HyxSpecBissectorSurfaceDef::CreateExtension(
    HyxSoftwareConfiguration* configuration, double joint, const HyxMathVector& ruling, double& end) const {
  const HyxTolerance& tolerance = _first->GetToleranceObject();
  if (_forcedPoint) {
    const HyxMathDirection direction(_first->EvalPoint(_first->CreateParam(joint)) - *_forcedPoint);
    return std::make_unique<HyxForceThroughPointSampler>(*_first, *_forcedPoint, direction * ruling, tolerance);
  }

  auto section = std::make_unique<HyxSpecBissectorSampler>(*this, configuration, /*lambda=*/1, std::min(joint, end),
                                                           std::max(joint, end), tolerance);
  int isTwisted;
  double twist;
  section->FindTwist(joint, end < joint ? -1 : 1, isTwisted, twist);
  if (isTwisted) end = twist;
  if (GetQelLevel(configuration, "HyxSpecBissectorSurfaceDef::Extrapolation") >=
      HyxQelVersionLevel_Mirrored_BissectorSurface_Extrapolation) {
    std::optional<HyxSpecBissectorSampler> soFar;
    if (_constraints[end < joint ? 0 : 1].type != Free)
      soFar.emplace(*this, configuration, /*lambda=*/1, _limits.GetRange().low, _limits.GetRange().high, tolerance);
    section->ContinueFrom(joint, ruling, soFar ? &*soFar : nullptr);
  }
  return section;
}
