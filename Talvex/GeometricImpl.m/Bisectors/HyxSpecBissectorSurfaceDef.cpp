#include "HyxSpecBissectorSurfaceDef.h"
#include "HyxCrvParam.h"
#include "HyxCylinder.h"
#include "HyxEdgeCurve.h"
#include "HyxMathStreamError.h"
#include "HyxMathTransformation.h"
#include "HyxPCurve.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamImpl.h"
#include "HyxQelVersionLevel.h"
#include "HyxSurLimits.h"
#include "HyxTalvexError.h"
#include "HyxTolerance.h"

namespace {

// A cylinder with a smaller radius, in millimetres, gives a bisector a longer parameter.
constexpr double thinRadius = 0.01;

void DumpTriple(HyxQelOutput& output, const char* name, const auto& value) {
  output << name << "( " << value.x << " , " << value.y << " , " << value.z << " )";
}

}

HyxSpecBissectorSurfaceDef::HyxSpecBissectorSurfaceDef(HyxSoftwareConfiguration* configuration, HyxEdgeCurve* edgeCurve,
                                                       HyxPCurve* first, HyxPCurve* second, const HyxCrvLimits& limits,
                                                       double angle, double length)
    : _limits(limits), _angle(angle), _length(length), _configuration(configuration) {
  SetCurves(edgeCurve, first, second);
}

void HyxSpecBissectorSurfaceDef::SetCurves(HyxEdgeCurve* edgeCurve, HyxPCurve* first, HyxPCurve* second) {
  _edgeCurve = edgeCurve;
  _first = first;
  _second = second;
  HyxGeometry* const links[] = {edgeCurve, first, second};
  if (edgeCurve && first && second) HyxSpecSurfaceDef::SetLinkObjects(links, 3);
  else HyxSpecSurfaceDef::SetLinkObjects(links + 1, 1);
}

void HyxSpecBissectorSurfaceDef::GetBissectorData(HyxEdgeCurve*& edgeCurve, HyxPCurve*& first, HyxPCurve*& second,
                                                  HyxCrvLimits& limits) const {
  edgeCurve = _edgeCurve;
  first = _first;
  second = _second;
  limits = _limits;
}

void HyxSpecBissectorSurfaceDef::SetBissectorData(HyxEdgeCurve* edgeCurve, HyxPCurve* first, HyxPCurve* second) {
  const HyxCrvParamReference* const reference = HyxRequired(first).GetParamReference();
  SetCurves(edgeCurve, first, second);
  _limits.SetReference(reference);
}

void HyxSpecBissectorSurfaceDef::SetLinkObjects(HyxGeometry* const* objects, int count) {
  const auto isA = [&](int i, HyxGeometricType type) { return objects[i] && objects[i]->IsATypeOf(type); };
  const bool isEdge = count == 3 && isA(0, HyxEdgeCurveType) && isA(1, HyxPCurveType) && isA(2, HyxPCurveType);
  if (!isEdge && !(count == 1 && isA(0, HyxPCurveType)))
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputType, "Linked objects");
  const auto curveAt = [&](int i) { return static_cast<HyxPCurve*>(objects[i]); };
  if (isEdge) SetBissectorData(static_cast<HyxEdgeCurve*>(objects[0]), curveAt(1), curveAt(2));
  else SetBissectorData(nullptr, curveAt(0), nullptr);
}

HyxSpecBissectorSurfaceDef::Constraint& HyxSpecBissectorSurfaceDef::ConstraintAt(short extremity) {
  if (extremity != 0 && extremity != 1)
    HyxTalvexInternalError::Raise(HyxTalvexInternalError::ObjectCreationFailed, "HyxSpecBissectorSurfaceDef");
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
    if (constraint.type == Free) continue;
    points[i] = constraint.point;
    vectors[i] = constraint.vector;
    if (constraint.type == Position) continue;
    pointDerivatives[i] = constraint.pointDerivative;
    vectorDerivatives[i] = constraint.vectorDerivative;
  }
}

void HyxSpecBissectorSurfaceDef::GetMapping(HyxMathSetOfPointsND*& mapping) {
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
  if (!(highU - lowU > curve.GetToleranceObject().AbsoluteEpsilon())) return;

  const HyxSurface* const surface = curve.GetSurface()->GetGeometricRep();
  if (!surface || !surface->IsATypeOf(HyxCylinderType)) return;
  const double radius = static_cast<const HyxCylinder*>(surface)->GetRadius();
  if (radius < thinRadius) _lambda = 1 / (std::abs(_length) / radius + 1);
}

void HyxSpecBissectorSurfaceDef::OperateOnCrvLimitsAndLengthParameter(const HyxCrvParamReference* reference,
                                                                      double factor) {
  if (factor == 0 || factor == 1) return;
  _length *= factor;
  if (_limits.IsEmpty()) return;
  if (HyxMathDirtyQelLevel(0) >= HyxQelVersionLevel_XScale_Geometry_Era57) {
    const auto scaled = [&](double local, int arc) { return HyxRequired(_first).CreateParam(local * factor, arc); };
    _limits.SetExtremities(scaled(_limits.GetLowLocalParam(), _limits.GetLowArcNumber()),
                           scaled(_limits.GetHighLocalParam(), _limits.GetHighArcNumber()));
    return;
  }
  double low, high;
  _limits.GetExtremities(low, high);
  if (high > low) _limits.SetExtremities(low * factor, high * factor, reference);
}

void HyxSpecBissectorSurfaceDef::ForceThroughPoint(const HyxMathPoint& point) { _forcedPoint = point; }

// Vectors along the rulings are relative to the length, and derivatives to the parameter. Both grow like all lengths.
void HyxSpecBissectorSurfaceDef::ApplyTransformation(const HyxMathTransformation& move) {
  double ratio = 1;
  move.IsSimilitude(&ratio);
  ratio = std::abs(ratio);
  for (Constraint& constraint : _constraints) {
    constraint.point = move * constraint.point;
    constraint.vector = move * constraint.vector / ratio;
    constraint.pointDerivative = move * constraint.pointDerivative / ratio;
    constraint.vectorDerivative = move * constraint.vectorDerivative / (ratio * ratio);
  }
  if (_forcedPoint) _forcedPoint = move * *_forcedPoint;
}

HyxSpecSurfaceDef* HyxSpecBissectorSurfaceDef::Duplicate() const {
  auto* const copy = new HyxSpecBissectorSurfaceDef(nullptr, _edgeCurve, _first, _second, _limits, _angle, _length);
  copy->SetSurface(GetSurface());
  copy->_mapping = _mapping;
  std::ranges::copy(_constraints, copy->_constraints);
  return copy;
}

void HyxSpecBissectorSurfaceDef::Stream(HyxQelStream& stream) {
  const HyxDumpComment comment(stream, "HyxSpecBissectorSurfaceDef");
  stream.WriteShort(Bissector);
  double low, high;
  _limits.GetExtremities(low, high);
  for (const double value : {low, high, _angle, _length}) stream.WriteDouble(value);
  if (stream.GetVersionNumber() < HyxQelStreamVersion::WithBisectorConstraints) return;
  for (const Constraint& constraint : _constraints) {
    stream.WriteShort(constraint.type);
    if (constraint.type == Free) continue;
    stream.WritePoint(constraint.point);
    stream.WriteVector(constraint.vector);
  }
}

void HyxSpecBissectorSurfaceDef::UnStream(HyxQelStream& stream) {
  const HyxDumpComment comment(stream, "HyxSpecBissectorSurfaceDef");
  const auto require = [&](bool isSound) {
    if (!isSound)
      HyxMathStreamError::Raise(HyxMathStreamError::Damaged, "HyxSpecBissectorSurfaceDef", stream.GetCurrentPosition());
  };
  const auto requireFinite = [&](const auto&... values) { require((std::isfinite(values) && ...)); };
  double low, high;
  for (double* const value : {&low, &high, &_angle, &_length}) stream.ReadDouble(*value);
  requireFinite(low, high, _angle, _length);
  _limits.SetExtremities(low, high, HyxRequired(_first).GetParamReference());

  if (stream.GetVersionNumber() < HyxQelStreamVersion::WithBisectorConstraints) return;
  for (Constraint& constraint : _constraints) {
    stream.ReadShort(constraint.type);
    require(constraint.type >= Free && constraint.type <= FirstOrder);
    if (constraint.type == Free) continue;
    auto& [x, y, z] = constraint.point;
    stream.ReadPoint(constraint.point);
    stream.ReadVector(constraint.vector);
    requireFinite(x, y, z, constraint.vector.x, constraint.vector.y, constraint.vector.z);
  }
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
  double low, high;
  _limits.GetExtremities(low, high);
  output << "   The limits of the surface on the first PCurve are ( " << low << " , " << high << ").\n"
         << "  The tag of the geometric rep is " << HyxRequired(GetSurface()).GetPersistentTag() << "\n"
         << "  --------------------\n";
}
