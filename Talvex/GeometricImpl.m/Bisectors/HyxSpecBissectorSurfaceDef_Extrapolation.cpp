// How a computed bisector is lengthened.
#include "HyxBissectorInterpol.h"
#include "HyxCrvParam.h"
#include "HyxForceThroughPointSampler.h"
#include "HyxGenericRuledSurface.h"
#include "HyxMathTransformation.h"
#include "HyxPCurve.h"
#include "HyxQelValidObject.h"
#include "HyxSpecBissectorSampler.h"
#include "HyxSpecBissectorSurfaceDef.h"
#include "HyxSurLimits.h"
#include "HyxTalvexError.h"
#include "HyxTolerance.h"

namespace {

constexpr int initialNodes = 20;
// A smaller difference, as a share of the length of the rulings, tells nothing: the surface follows them within a
// tolerance only.
constexpr double leastMisfit = 1e-4;
// How far a bisector may stand beside its curves, in millimetres, or as a share of its length if that is more. It does
// so by some 0.01 mm after a thinning of its faces, and by more when it is scaled after that.
constexpr double largestStep = 0.1, largestShareOfLength = 0.005;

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
void HyxSpecBissectorSurfaceDef::GetComputedEnds(double (&start)[2], double (&end)[2]) const {
  if (_mapping) {
    _mapping->GetPoint(0, start);
    _mapping->GetPoint(_mapping->GetNumberOfPoints() - 1, end);
    return;
  }
  const HyxParamRange<double> onSurface = RangeAlong(*GetSurface());
  start[0] = _limits.GetRange().low;
  start[1] = onSurface.low;
  end[0] = _limits.GetRange().high;
  end[1] = onSurface.high;
}

HyxMathTransformation1D HyxSpecBissectorSurfaceDef::GetMapToCurve() const {
  double start[2], end[2];
  GetComputedEnds(start, end);
  const double slope = (end[0] - start[0]) / (end[1] - start[1]);
  return {slope, start[0] - slope * start[1]};
}

void HyxSpecBissectorSurfaceDef::Extrapolation(const HyxCrvLimits& wider, HyxSoftwareConfiguration* given) {
  const HyxKept<HyxSoftwareConfiguration> rules = GetRules(given);
  HyxSurface& surface = HyxRequired(GetSurface());
  if (surface.IsNull()) HyxQelValidObject_RemovedObject(&surface);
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
  const HyxMathTransformation1D toCurve = GetMapToCurve();
  const double jointOnSurface = isAtStart ? range.low : range.high;
  const double joint = toCurve.Apply(jointOnSurface);
  const double missing = isAtStart ? joint - end : end - joint;   // none if only the limits were set back before
  if (missing > resolution) {
    const std::unique_ptr<HyxBissectorSection> section =
        CreateExtension(rules.get(), joint, RulingAt(surface, jointOnSurface), end);
    if (std::abs(end - joint) <= resolution) return;
    CheckJoint(*section, joint, isAtStart ? 0 : 1);
    HyxBissectorInterpol interpol(rules.get(), *section, !IsDirectional(), surface.GetToleranceObject());
    HyxBissectorNodes nodes(interpol, HyxEvenParameters({joint, end}, initialNodes));
    Reparametrise(nodes, toCurve);
    static_cast<HyxGenericRuledSurface&>(surface).Extend(&nodes.parameters, &nodes.values, &nodes.first, &nodes.second,
                                                         0, 3);
  }
  _limits = {isAtStart ? end : limits.low, isAtStart ? limits.high : end};
  NoteChange();
}

// Raises when the curves have moved without the surface. A ruling that is pinned may stand beside them.
void HyxSpecBissectorSurfaceDef::CheckJoint(HyxBissectorSection& extension, double joint, int extremity) const {
  const HyxSurface& surface = *GetSurface();
  const HyxParamRange<double> range = RangeAlong(surface);
  const HyxMathPoint foot = surface.EvalPoint(surface.CreateParam(extremity == 0 ? range.low : range.high, 0));
  const Constraint& constraint = _constraints[extremity];
  const double resolution = surface.GetToleranceObject().Resolution();
  if (constraint.type != Free && constraint.point.DistanceTo(foot) <= resolution) return;

  const double step = foot.DistanceTo(HyxMathPoint(extension.EvalRuling(joint, 0).start[0]));
  if (step > std::max(largestStep, largestShareOfLength * std::abs(_length)))
    HyxGeoObInError::Raise("GeoObInBisectorBesideCurves");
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
    const double gap = section->ContinueFrom(joint, ruling);
    const bool isBent = gap > tolerance.Resolution() || ruling.Norm() <= tolerance.Resolution();
    if (isBent && _constraints[end < joint ? 0 : 1].type != Free) ContinueBent(*section, configuration, joint, ruling);
  }
  return section;
}

double HyxSpecBissectorSurfaceDef::GetMisfit(HyxBissectorSection& section, const HyxMathInterval& range) const {
  constexpr int count = 9;
  HyxMathSetOfPointsND parameters = HyxEvenParameters(range, count), values(6, count), first(6, count),
                       second(6, count);
  const auto rulingAt = [&](int i) {
    double ends[6];
    values.GetPoint(i, ends);
    return HyxMathVector(ends[3] - ends[0], ends[4] - ends[1], ends[5] - ends[2]);
  };
  const HyxMathTransformation1D toCurve = GetMapToCurve();
  const HyxSurface& surface = *GetSurface();
  const HyxParamRange<double> onSurface = RangeAlong(surface);
  HyxMathVector rulings[count];
  int longest = 0;
  for (int i = 0; i < count; ++i) {
    double t, value[6], firstDerivative[6], secondDerivative[6];
    parameters.GetPoint(i, &t);
    section.Eval(t, value, firstDerivative, secondDerivative);
    values.AddPoint(value);
    first.AddPoint(firstDerivative);
    second.AddPoint(secondDerivative);
    rulings[i] = RulingAt(surface, std::clamp((t - toCurve.b) / toCurve.a, onSurface.low, onSurface.high));
    if (rulings[i].Norm() > rulings[longest].Norm()) longest = i;
  }

  // Between two constraints on a straight edge, nothing is left of the section but the side to which it leads.
  constexpr double weightOfAngle = 0.01;
  const double length = std::abs(_length);
  const bool hasDirection = rulings[longest].Norm() > leastMisfit * length;
  const double angle = hasDirection ? rulings[longest].AngleTo(rulingAt(longest)) : 0;

  BendEnds(parameters, values, first, second, {rulings[0], rulings[count - 1]});
  double distance = 0;
  for (int i = 0; i < count; ++i) distance = std::max(distance, (rulingAt(i) - rulings[i]).Norm());
  return distance / length + weightOfAngle * angle;
}

// The section over the range for which the surface was computed had one of a few courses. The direction of the ruling
// tells which, or all rulings together if this one has no length.
void HyxSpecBissectorSurfaceDef::ContinueBent(HyxSpecBissectorSampler& extension,
                                              HyxSoftwareConfiguration* configuration, double joint,
                                              const HyxMathVector& ruling) const {
  const HyxTolerance& tolerance = _first->GetToleranceObject();
  double start[2], end[2];
  GetComputedEnds(start, end);
  const HyxMathInterval range(start[0], end[0]);
  HyxSpecBissectorSampler section(*this, configuration, /*lambda=*/1, range.GetLow(), range.GetHigh(), tolerance);
  double least = HyxMathInfinite;
  for (const HyxSpecBissectorSampler::Course& course : section.GetCourses()) {
    section.SetCourse(course);
    const double misfit = ruling.Norm() > tolerance.Resolution()
                              ? ruling.AngleTo(section.EvalRuling(joint, 0).GetVector())
                              : GetMisfit(section, range);
    if (misfit > least - leastMisfit) continue;
    least = misfit;
    extension.SetCourse(course);
  }
}
