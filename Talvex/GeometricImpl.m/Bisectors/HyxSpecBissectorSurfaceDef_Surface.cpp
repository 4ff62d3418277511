// How the surface of a bisector is computed.
#include "../Forms/HyxRefuseInput.h"
#include "HyxBissectorInterpol.h"
#include "HyxForceThroughPointSampler.h"
#include "HyxGenericRuledSurface.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxMatchSplineCurve.h"
#include "HyxPCurve.h"
#include "HyxSettings.h"
#include "HyxSpecBissectorSampler.h"
#include "HyxSpecBissectorSurfaceDef.h"
#include "HyxTolerance.h"

namespace {

// The cap of 50 applies before the mandatory parameters join, so the final count can pass it: 50
// even ones and 3 mandatory ones may give 53.
constexpr int mostSamples = 50, samplesAtOldestLevel = 20;

// The vector, or its opposite when that leads to the side of the ruling. One at a right angle to it stays as it is.
HyxMathVector ToSideOf(const HyxMathVector& ruling, const HyxMathVector& vector,
                       const HyxSoftwareConfiguration* configuration) {
  const double side = vector * ruling;
  const bool isOld = GetQelLevel(configuration, "HyxSpecBissectorSurfaceDef::DeformToMatchConstraints") <
                     HyxQelVersionLevel_BissectorSurface_KnowRightAngles;
  // Below that level an exact right angle gives a default-constructed vector instead of the given
  // one.
  if (isOld && side == 0) return {};
  // The band grows with both lengths, as the product does: for lengths 1000 and 2 it is 2000 times
  // the unit epsilon. A slightly negative product inside it counts as a right angle, so the vector
  // isn't flipped.
  const double rounding = isOld ? 0 : HyxTolerance::UnitEpsilon() * vector.Norm() * ruling.Norm();
  return side < -rounding ? -vector : vector;
}

// Where the section must be known to be followed roughly.
HyxMathSetOfPointsND SampledParameters(HyxBissectorSection& section, const HyxMathInterval& range) {
  HyxMathSetOfPointsNDWithVectors values(6, 0);
  HyxMathSetOfPointsND parameters(1, 0);
  section.Sample(range, &values, &parameters, nullptr);
  return parameters;
}

}

void HyxSpecBissectorSurfaceDef::CreateSurface() {
  // Stands before the branch because CreateSurface_ForceThroughPoint and AttachSurface dereference
  // _first without HyxRequired.
  const HyxTolerance& tolerance = HyxRequired(_first).GetToleranceObject();
  if (_forcedPoint) {
    CreateSurface_ForceThroughPoint();
    return;
  }
  const auto [low, high] = _limits.GetRange();
  // The section counts in parameters divided by _lambda, and AttachSurface multiplies them back.
  // With _lambda 2, limits 0 to 10 become 0 to 5, and a source of 2.5 is recorded as 5.
  const HyxMathInterval range(low / _lambda, high / _lambda);
  if (range.GetWidth() < tolerance.AbsoluteEpsilon()) HyxQelnull();

  const HyxKept<HyxSoftwareConfiguration> rules = GetRules();
  HyxSpecBissectorSampler section(*this, rules.get(), _lambda, range.GetLow(), range.GetHigh(), tolerance);
  HyxMathSetOfPointsND parameters =
      _level < 1 ? HyxEvenParameters(range, samplesAtOldestLevel) : SampledParameters(section, range);
  // Too many samples are replaced, not thinned: 80 uneven ones become 50 even ones.
  if (parameters.GetNumberOfPoints() > mostSamples) parameters = HyxEvenParameters(range, mostSamples);
  if (_mandatoryParameters.Size() > 0) {
    // Added after the cap, so that it can't drop them. They go in undivided, hence must already be
    // parameters of the section. Appended at the end, they need the sort below.
    for (int i = 1; i <= _mandatoryParameters.Size(); ++i) parameters.AddPoint(&_mandatoryParameters[i]);
    parameters.RemoveMultiplePoints(HyxBissectorSide::GetParamOfResolution(*_first, low) / _lambda, 0);
    parameters.Sort(0);
  }

  HyxBissectorInterpol interpol(rules.get(), section, !IsDirectional(), tolerance);
  HyxBissectorNodes nodes(interpol, parameters);
  // Works on the nodes in place, so it has to come before AttachSurface builds the surface from
  // them.
  DeformToMatchConstraints(nodes.parameters, nodes.values, nodes.first, nodes.second);
  AttachSurface(nodes, _lambda);
}

// The rulings leave the forced point or lead to it, whichever is the side of the normal at the start.
void HyxSpecBissectorSurfaceDef::CreateSurface_ForceThroughPoint() {
  const HyxTolerance& tolerance = _first->GetToleranceObject();
  HyxCrvParam onCurve;
  // A solution means that the point lies on the curve within the limits, where a ruling from it
  // would have no length and no direction.
  if (_first->GetParam(*_forcedPoint, onCurve, _limits.On(*_first)) != HyxCurve::HyxNoSolution)
    HyxRefuseUnsuited("HyxSpecBissectorSurfaceDef");

  const HyxMathInterval range(_limits.GetRange().low, _limits.GetRange().high);
  const auto [point, normal] = HyxBissectorSide(*_first).Eval(range.GetLow(), 0);
  const double cosine = HyxMathDirection(HyxMathPoint(point[0]) - *_forcedPoint) * normal[0];
  const HyxKept<HyxSoftwareConfiguration> rules = GetRules();
  const bool usesCosine = GetQelLevel(rules.get(), "") >= HyxQelVersionLevel_Sweep_XScaleEra59;
  // Near zero the sign doesn't tell the side reliably. The negated test also stops a cosine that
  // is NaN, which a plain less-or-equal test would let through.
  if (!(std::abs(cosine) > (usesCosine ? HyxTolerance::UnitEpsilon() : tolerance.AbsoluteEpsilon()))) HyxQelnull();

  HyxForceThroughPointSampler section(*_first, *_forcedPoint, cosine > 0 ? 1 : -1, tolerance);
  const double distance = tolerance.Resolution() / 10;
  HyxMathExplicitInterpol interpol(rules.get(), 6, &section, distance * distance, tolerance);
  AttachSurface({interpol, SampledParameters(section, range)}, 1);
}

void HyxSpecBissectorSurfaceDef::AttachSurface(const HyxBissectorNodes& nodes, double lambda) {
  HyxGeoFactoryProtected& creator =
      *HyxGeoFactoryProtected::GetFactoryProtectedInterface(_first->GetContainer(/*throwIfNone=*/0, HyxQelImplicit));
  SetSurface(&HyxRequired(
      creator.CreateGenericRuledSurface(&nodes.parameters, &nodes.values, &nodes.first, &nodes.second, 0, 3)));

  // Pairs the curve parameter with the surface parameter, node by node, so sources and parameters
  // must keep the same order.
  _mapping.emplace(2, nodes.parameters.GetNumberOfPoints());
  for (int i = 0; i < nodes.parameters.GetNumberOfPoints(); ++i) {
    double pair[2];
    nodes.sources.GetPoint(i, &pair[0]);
    nodes.parameters.GetPoint(i, &pair[1]);
    pair[0] *= lambda;
    _mapping->AddPoint(pair);
  }
}

void HyxSpecBissectorSurfaceDef::DeformToMatchConstraints(HyxMathSetOfPointsND& parameters,
                                                          HyxMathSetOfPointsND& values, HyxMathSetOfPointsND& first,
                                                          HyxMathSetOfPointsND& second) const {
  HyxMathVector rulings[2];
  for (int i = 0; i < 2; ++i) {
    rulings[i] = _length * _constraints[i].vector;
    // Only a Position bend lets the ruling turn round. Otherwise the vector is taken with its
    // given sign.
    if (GetBendingType() != Position) continue;
    double ends[6];
    values.GetPoint(i == 0 ? 0 : values.GetNumberOfPoints() - 1, ends);
    const HyxMathVector before(ends[3] - ends[0], ends[4] - ends[1], ends[5] - ends[2]);
    rulings[i] = ToSideOf(before, rulings[i], GetRules().get());
  }
  BendEnds(parameters, values, first, second, rulings);
}

void HyxSpecBissectorSurfaceDef::BendEnds(HyxMathSetOfPointsND& parameters, HyxMathSetOfPointsND& values,
                                          HyxMathSetOfPointsND& first, HyxMathSetOfPointsND& second,
                                          const HyxMathVector (&rulings)[2]) const {
  if (_HyxDisableBisectorDeformation || GetBendingType() == Free) return;
  const std::unique_ptr<HyxMatchSplineCurve> matcher(HyxCreateMatchSplineCurve(
      HyxRequired(_first).GetToleranceObject(), GetRules().get(), parameters, values, first, second));
  HyxRequired(matcher.get());

  for (int i = 0; i < 2; ++i) {
    const Constraint& constraint = _constraints[i];
    // A free end stays unconstrained while the other may still be bent.
    if (constraint.GetEffectiveType() == Free) continue;
    const auto rulingOf = [](const auto& start, const HyxMathVector& vector) {
      return std::array{start.x, start.y, start.z, start.x + vector.x, start.y + vector.y, start.z + vector.z};
    };
    const auto value = rulingOf(constraint.point, rulings[i]);
    // An end at point + length * vector moves with pointDerivative + length * vectorDerivative.
    // The rulings come already scaled by _length, but this vector doesn't. With length 5, a
    // pointDerivative.x of 1 and a vectorDerivative.x of 0.1 give 1 and 1.5.
    const auto derivative = rulingOf(constraint.pointDerivative, _length * constraint.vectorDerivative);
    const double* const wanted = constraint.GetEffectiveType() == FirstOrder ? derivative.data() : nullptr;
    if (i == 0) matcher->SetStart(value.data(), wanted);
    else matcher->SetEnd(value.data(), wanted);
  }
  matcher->Run();
}
