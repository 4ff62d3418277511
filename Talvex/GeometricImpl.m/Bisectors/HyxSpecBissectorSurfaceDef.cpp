/*
 * Keeps what a bisector surface is made from: one p-curve, or an edge curve with two p-curves,
 * together with the limits, angle, length, end constraints and an optional forced point. Curves
 * come in through SetCurves, which also hands them to the base class as links, so the first
 * p-curve must be there before ForceLevel or UnStream. Limits, length and the pairs that tie curve
 * parameters to surface parameters have to change together, which the mapping methods and
 * ApplyTransformation see to. GetRules picks the configuration by which a later extrapolation
 * computes.
 */
#include "HyxSpecBissectorSurfaceDef.h"
#include "../Forms/HyxRefuseInput.h"
#include "HyxCylinder.h"
#include "HyxEdgeCurve.h"
#include "HyxMathStreamError.h"
#include "HyxMathTransformation.h"
#include "HyxPCurve.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamImpl.h"
#include "HyxSurLimits.h"
#include "HyxTalvexError.h"
#include "HyxTolerance.h"
#include <memory>

namespace {

// A cylinder with a smaller radius, in millimetres, gives a bisector a longer parameter.
constexpr double thinRadius = 0.01;

// Takes points as well as vectors, and ends no line, so the caller places the breaks.
void DumpTriple(HyxQelOutput& output, const char* name, const auto& value) {
  output << name << "( " << value.x << " , " << value.y << " , " << value.z << " )";
}

}

HyxSpecBissectorSurfaceDef::HyxSpecBissectorSurfaceDef(HyxSoftwareConfiguration* configuration, HyxEdgeCurve* edgeCurve,
                                                       HyxPCurve* first, HyxPCurve* second, const HyxCrvLimits& limits,
                                                       double angle, double length)
    : _limits(limits), _angle(angle), _length(length), _configuration(std::in_place, configuration) {
  SetCurves(edgeCurve, first, second);
}

HyxKept<HyxSoftwareConfiguration> HyxSpecBissectorSurfaceDef::GetRules(HyxSoftwareConfiguration* given) const {
  constexpr char feature[] = "HyxSpecBissectorSurfaceDef";
  // A given configuration that already has the mirrored extrapolation goes before the one with
  // which the bisector was built.
  if (GetQelLevel(given, feature) >= HyxQelVersionLevel_Mirrored_BissectorSurface_Extrapolation) return HyxKeep(given);
  // The constructor fills this even when its pointer is null. Such a bisector gets null back here,
  // and its level isn't looked up below.
  if (_configuration) return HyxKeep(_configuration->Get());
  const int level = given ? GetQelLevel(given, feature) : HyxMathDirtyQelLevel();
  // Null isn't a failure: HyxSpecBissectorSampler takes it for the oldest level.
  if (level < HyxQelVersionLevel_BissectorSurface_CopiesFollowOperator) return nullptr;
  return HyxKept<HyxSoftwareConfiguration>(GetQelSoftwareConfiguration(level));
}

void HyxSpecBissectorSurfaceDef::SetCurves(HyxEdgeCurve* edgeCurve, HyxPCurve* first, HyxPCurve* second) {
  // Setting the same curves again is allowed at any time. Only a real change is subject to the
  // refusal, which has to come before the members are overwritten.
  if (edgeCurve != _edgeCurve || first != _first || second != _second) RefuseIfOwned();
  _edgeCurve = edgeCurve;
  _first = first;
  _second = second;
  HyxGeometry* const links[] = {edgeCurve, first, second};
  // The call must name the base class. The override in this class leads through SetBissectorData
  // back to SetCurves, and would never end. The order edge, first, second is the one that CanLink
  // and MapParameters count on.
  if (edgeCurve && first && second) HyxSpecSurfaceDef::SetLinkObjects(links, 3);
  else HyxSpecSurfaceDef::SetLinkObjects(links + 1, 1);
}

void HyxSpecBissectorSurfaceDef::GetBissectorData(HyxEdgeCurve*& edgeCurve, HyxPCurve*& first, HyxPCurve*& second,
                                                  HyxCrvLimits& limits) const {
  edgeCurve = _edgeCurve;
  first = _first;
  second = _second;
  // The limits are expressed on the first p-curve, so without it there is nothing to which they
  // could refer, and the caller gets default ones.
  limits = first ? _limits.On(*first) : HyxCrvLimits();
}

// Unlike the constructor, this insists on a first p-curve. The other two may be null, which is how
// SetLinkObjects passes a single curve.
void HyxSpecBissectorSurfaceDef::SetBissectorData(HyxEdgeCurve* edgeCurve, HyxPCurve* first, HyxPCurve* second) {
  SetCurves(edgeCurve, &HyxRequired(first), second);
}

bool HyxSpecBissectorSurfaceDef::CanLink(std::span<HyxGeometry* const> objects) {
  const auto isA = [&](size_t i, HyxGeometricType type) { return objects[i] && objects[i]->IsATypeOf(type); };
  if (objects.size() == 1) return isA(0, HyxPCurveType);
  return objects.size() == 3 && isA(0, HyxEdgeCurveType) && isA(1, HyxPCurveType) && isA(2, HyxPCurveType);
}

void HyxSpecBissectorSurfaceDef::SetLinkObjects(HyxGeometry* const* objects, int count) {
  // A negative count becomes 0, which CanLink refuses like any number but 1 and 3. The casts below
  // rely on its check of the types.
  if (!CanLink({objects, static_cast<size_t>(std::max(count, 0))}))
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputType, "Linked objects");
  const auto curveAt = [&](int i) { return static_cast<HyxPCurve*>(objects[i]); };
  if (count == 1) SetBissectorData(nullptr, curveAt(0), nullptr);
  else SetBissectorData(static_cast<HyxEdgeCurve*>(objects[0]), curveAt(1), curveAt(2));
}

// Both setters get their constraint here, so a wrong extremity is refused before anything is
// written, and the change is noted once for each call.
HyxSpecBissectorSurfaceDef::Constraint& HyxSpecBissectorSurfaceDef::ConstraintAt(short extremity) {
  if (extremity != 0 && extremity != 1) HyxRefuseUnsuited("HyxSpecBissectorSurfaceDef");
  NoteChange();
  return _constraints[extremity];
}

void HyxSpecBissectorSurfaceDef::SetConstraintsAtExtremities(const HyxMathPoint& point, const HyxMathVector& vector,
                                                             short extremity) {
  Constraint& constraint = ConstraintAt(extremity);
  constraint.type = Position;
  constraint.point = point;
  constraint.vector = vector;
}

void HyxSpecBissectorSurfaceDef::SetFirstOrderConstraints(short extremity, const HyxMathPoint& point,
                                                          const HyxMathVector& vector,
                                                          const HyxMathVector& pointDerivative,
                                                          const HyxMathVector& vectorDerivative) {
  ConstraintAt(extremity) = {FirstOrder, /*hasDerivatives=*/true, point, vector, pointDerivative, vectorDerivative};
}

void HyxSpecBissectorSurfaceDef::GetConstraints(short types[2], HyxMathPoint points[2], HyxMathVector vectors[2],
                                                HyxMathVector pointDerivatives[2],
                                                HyxMathVector vectorDerivatives[2]) const {
  for (int i = 0; i < 2; ++i) {
    const Constraint& constraint = _constraints[i];
    types[i] = constraint.type;
    // What isn't constrained is left untouched in the caller's arrays, so the type has to be
    // looked at before the values: a Position fills point and vector, but no derivatives.
    if (constraint.type == Free) continue;
    points[i] = constraint.point;
    vectors[i] = constraint.vector;
    if (constraint.type == Position) continue;
    pointDerivatives[i] = constraint.pointDerivative;
    vectorDerivatives[i] = constraint.vectorDerivative;
  }
}

void HyxSpecBissectorSurfaceDef::GetMapping(HyxMathSetOfPointsND*& mapping) {
  // This is the kept set itself and no copy: the caller must not delete it, and what is changed in
  // it changes the definition. Null means that there is no mapping.
  mapping = _mapping ? &*_mapping : nullptr;
}

void HyxSpecBissectorSurfaceDef::GetForceThroughPoint(unsigned char& isForced, HyxMathPoint& point) const {
  isForced = _forcedPoint.has_value();
  point = _forcedPoint.value_or(HyxMathO);
}

// The parameter of a thin cylinder is much shorter than the far ends of its normals.
void HyxSpecBissectorSurfaceDef::ForceLevel(short level) {
  _level = level;
  if (level >= 2) return;
  const HyxPCurve& curve = HyxRequired(_first);
  HyxSurLimits covered;
  curve.GetBoundingBoxUV(curve.GetLimits(), covered);
  double lowU, lowV, highU, highV;
  covered.GetExtremities(lowU, lowV, highU, highV);
  // A curve along which the first surface parameter hardly varies needs no longer parameter.
  // Written with a negation, the test also stops at a NaN.
  if (!(highU - lowU > curve.GetToleranceObject().AbsoluteEpsilon())) return;

  const HyxSurface* const surface = curve.GetSurface()->GetGeometricRep();
  if (!surface || !surface->IsATypeOf(HyxCylinderType)) return;
  const double radius = static_cast<const HyxCylinder*>(surface)->GetRadius();
  // For a radius of 0.005 and a length of 10 this is 1 / (2000 + 1), about 0.0005. As the position
  // on the curve is lambda * t, t then runs over a range some 2000 times as long.
  if (radius < thinRadius) _lambda = 1 / (std::abs(_length) / radius + 1);
}

void HyxSpecBissectorSurfaceDef::OperateOnCrvLimitsAndLengthParameter(const HyxCrvParamReference*, double factor) {
  // A factor of 0 would collapse the limits and all pairs into one value, from which no slope
  // between curve and surface could be computed any more.
  if (factor == 0 || factor == 1) return;
  NoteChange();
  _length *= factor;
  MapLimits({factor, 0});
  // Both halves of a pair grow alike. With a factor of 2, the pair (1, 3) becomes (2, 6), and
  // limits from 0 to 5 become 0 to 10.
  MapPairs({factor, 0}, {factor, 0});
}

void HyxSpecBissectorSurfaceDef::MapLimits(const HyxMathTransformation1D& map) {
  // Empty limits have no ends to map and stay empty.
  if (_limits.IsEmpty()) return;
  _limits = {map.Apply(_limits.GetRange().low), map.Apply(_limits.GetRange().high)};
}

void HyxSpecBissectorSurfaceDef::MapPairs(const HyxMathTransformation1D& onCurve,
                                          const HyxMathTransformation1D& onSurface) {
  for (int i = 0; _mapping && i < _mapping->GetNumberOfPoints(); ++i) {
    // The first value is the parameter on the first p-curve, the second the one on the surface.
    // GetMapToCurve draws its line through the first and the last pair, so both must stay in step
    // with the geometry.
    double pair[2];
    _mapping->GetPoint(i, pair);
    _mapping->SetPoint(i, std::array{onCurve.Apply(pair[0]), onSurface.Apply(pair[1])}.data());
  }
}

void HyxSpecBissectorSurfaceDef::MapParameters(int link, const HyxMathTransformation1D& map) {
  // The first p-curve is link 0 when it stands alone, and link 1 behind the edge curve. New
  // parameters on the edge or on the second p-curve don't touch the limits or the pairs.
  const int ofFirstCurve = IsDirectional() ? 0 : 1;
  if (link != ofFirstCurve) return;
  NoteChange();
  MapLimits(map);
  MapPairs(map, {});
}

void HyxSpecBissectorSurfaceDef::ForceThroughPoint(const HyxMathPoint& point) { _forcedPoint = point; }

// Vectors along the rulings are relative to the length, and derivatives to the parameter. Both grow like all lengths.
void HyxSpecBissectorSurfaceDef::ApplyTransformation(const HyxMathTransformation& move) {
  double ratio = 1;
  move.IsSimilitude(&ratio);
  // With a negative factor the length would change its sign, and the low limit would end up above
  // the high one.
  ratio = std::abs(ratio);
  NoteChange();
  for (Constraint& constraint : _constraints) {
    constraint.point = move * constraint.point;
    constraint.vector = move * constraint.vector / ratio;
    constraint.pointDerivative = move * constraint.pointDerivative / ratio;
    // With a ratio of 2 the move doubles this vector, and the division by 4 leaves half of it: the
    // ruling relative to the length is the same, but the parameter runs twice as far. The
    // derivative of the point is doubled and halved, and so keeps its size.
    constraint.vectorDerivative = move * constraint.vectorDerivative / (ratio * ratio);
  }
  if (_forcedPoint) _forcedPoint = move * *_forcedPoint;
  // Comes back at once for a ratio of 1, which is why the change is noted above and not left to
  // this call.
  OperateOnCrvLimitsAndLengthParameter(nullptr, ratio);
}

HyxSpecSurfaceDef* HyxSpecBissectorSurfaceDef::Duplicate() const {
  // The caller owns the result. Until the release, the pointer frees the copy if one of the
  // setters raises.
  auto copy = std::make_unique<HyxSpecBissectorSurfaceDef>();
  copy->SetCurves(_edgeCurve, _first, _second);
  copy->_limits = _limits;
  copy->_angle = _angle;
  copy->_length = _length;
  copy->SetSurface(GetSurface());
  copy->_mapping = _mapping;
  std::ranges::copy(_constraints, copy->_constraints);
  return copy.release();
}

void HyxSpecBissectorSurfaceDef::Stream(HyxQelStream& stream) {
  const HyxDumpComment comment(stream, "HyxSpecBissectorSurfaceDef");
  // UnStream doesn't read this number, so whoever calls it must have taken it from the stream
  // already. From there on, both methods have to keep the same order.
  stream.WriteShort(Bissector);
  const auto [low, high] = _limits.GetRange();
  for (const double value : {low, high, _angle, _length}) stream.WriteDouble(value);
  // An older stream has no place for constraints, and UnStream stops at the same version.
  if (stream.GetVersionNumber() < HyxQelStreamVersion::WithBisectorConstraints) return;
  for (const Constraint& constraint : _constraints) {
    stream.WriteShort(constraint.type);
    // A free end consists of its type alone. For a first-order constraint, too, only point and
    // vector follow, and the derivatives stay out of the stream.
    if (constraint.type == Free) continue;
    stream.WritePoint(constraint.point);
    stream.WriteVector(constraint.vector);
  }
}

void HyxSpecBissectorSurfaceDef::UnStream(HyxQelStream& stream) {
  const HyxDumpComment comment(stream, "HyxSpecBissectorSurfaceDef");
  double low, high;
  for (double* const value : {&low, &high, &_angle, &_length}) stream.ReadDouble(*value);
  // The curves aren't part of these data, so they must have been linked before.
  HyxRequired(_first);
  _limits = {low, high};

  if (stream.GetVersionNumber() < HyxQelStreamVersion::WithBisectorConstraints) return;
  for (Constraint& constraint : _constraints) {
    stream.ReadShort(constraint.type);
    // The type decides whether a point and a vector follow, so a bad one has to be stopped before
    // the next read.
    if (constraint.type < Free || constraint.type > FirstOrder) HyxRaiseDamaged("HyxSpecBissectorSurfaceDef", stream);
    if (constraint.type == Free) continue;
    stream.ReadPoint(constraint.point);
    stream.ReadVector(constraint.vector);
  }
}

void HyxSpecBissectorSurfaceDef::ForEachValue(const ValueAction& action) const {
  // The list lives only as long as the call, so an action that needs the values later has to copy
  // them.
  const auto give = [&](const char* name, std::initializer_list<double> values) { action(name, values); };
  const auto giveTriple = [&](const char* name, const auto& triple) { give(name, {triple.x, triple.y, triple.z}); };
  if (!_limits.IsEmpty()) give("Limits", {_limits.GetRange().low, _limits.GetRange().high});
  give("Angle", {_angle});
  give("Length", {_length});
  // Goes through both ends whatever their type, so the values of a free end are given as well.
  for (const Constraint& constraint : _constraints) {
    giveTriple("Constrained point", constraint.point);
    giveTriple("Constrained vector", constraint.vector);
    giveTriple("Derivative of the constrained point", constraint.pointDerivative);
    giveTriple("Derivative of the constrained vector", constraint.vectorDerivative);
  }
  if (_forcedPoint) giveTriple("Forced point", *_forcedPoint);
  // This array counts from 1, unlike the others here.
  for (int i = 1; i <= _mandatoryParameters.Size(); ++i) give("Sampling parameter", {_mandatoryParameters[i]});
}

void HyxSpecBissectorSurfaceDef::Dump(HyxQelOutput& output) {
  output << "  Bisector surface def\n"
         << "  --------------------\n";
  if (!_first) {
    output << "   *** This is an invalid bisector surface. *** \n";
    return;
  }
  if (_edgeCurve && _second) {
    output << "   This is a 2-PCurve bisector surface.\n"
           << "   The tags of the linked objects are:\n"
           << "   EdgeCurve : " << _edgeCurve->GetPersistentTag() << "\n"
           << "   PCurve 1 : " << _first->GetPersistentTag() << "\n"
           << "   PCurve 2 : " << _second->GetPersistentTag() << "\n";
  } else {
    output << "   This is a 1-PCurve bisector surface (new-style directional surface).\n"
           << "   The tag of the PCurve is " << _first->GetPersistentTag() << "\n";
  }

  // A dump of persistent data shows what Stream would write for that version. In an older one, a
  // constrained end therefore appears as free, and derivatives and the forced point are left out
  // of any such dump.
  const bool showsAll = !output.IsDedicatedToPersistentData();
  const bool showsConstraints = showsAll || output.GetVersionNumber() >= HyxQelStreamVersion::WithBisectorConstraints;
  for (int i = 0; i < 2; ++i) {
    const Constraint& constraint = _constraints[i];
    const short type = showsConstraints ? constraint.type : short(Free);
    output << "  Extremity number " << i << " constrained = " << type << "\n";
    if (type == Free) continue;
    DumpTriple(output, "    Constrained point = ", constraint.point);
    DumpTriple(output, "\n    Constrained vector = ", constraint.vector);
    if (type == FirstOrder && showsAll) {
      DumpTriple(output, "\n    Constrained point deriv = ", constraint.pointDerivative);
      DumpTriple(output, "\n    Constrained normal deriv = ", constraint.vectorDerivative);
    }
    output << "\n";
  }
  if (_forcedPoint && showsAll) {
    DumpTriple(output, "    ForceThroughPoint: ", *_forcedPoint);
    output << ".\n";
  }
  const auto [low, high] = _limits.GetRange();
  // Here a surface is required, whereas a missing first p-curve has ended the dump above with a
  // message.
  output << "   The limits of the surface on the first PCurve are ( " << low << " , " << high << ").\n"
         << "  The tag of the geometric rep is " << HyxRequired(GetSurface()).GetPersistentTag() << "\n"
         << "  --------------------\n";
}
