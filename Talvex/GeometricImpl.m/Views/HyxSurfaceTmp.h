#pragma once
#include "HyxCone.h"
#include "HyxCylinder.h"
#include "HyxPlane.h"
#include "HyxSphere.h"
#include "HyxSurLimits.h"
#include "HyxViewOf.h"

// The base of views of surfaces.
template <class Interface> class HyxSurfaceTmp : public HyxParametricTmp<Interface> {
public:
  void EvalPoint(const HyxSurParam& position, HyxMathPoint& point) const {
    point = this->Moved(this->Reference().EvalPoint(position));
  }
  // The normal of the moved surface is that of the reference times the cofactors of the matrix. So it is right under a
  // mirroring too, and where the transformation changes angles.
  void EvalNormal(const HyxSurParam& position, HyxMathDirection& normal) const {
    const HyxMath3x3Matrix& matrix = this->_transformation.Matrix;
    const HyxMathVector u = matrix.Column(0), v = matrix.Column(1), w = matrix.Column(2);
    const HyxMathDirection original = this->Reference().EvalNormal(position);
    normal = original.x * (v ^ w) + original.y * (w ^ u) + original.z * (u ^ v);
  }

  HyxIsoParameter IsLinear() const {
    this->RaiseUnavailableMethod("IsLinear");
    return HyxIsoU;
  }
  HyxIsoParameter IsCircular() const {
    this->RaiseUnavailableMethod("IsCircular");
    return HyxIsoU;
  }
  HyxMathBox GetInternalBoundingBox(int /*patchU*/, int /*patchV*/) const { return {}; }
  void GetInternalBoundingBox(int /*patchU*/, int /*patchV*/, HyxMathBox&) const {
    this->RaiseUnavailableMethod("GetInternalBoundingBox");
  }
  HYX_NEUTRAL(Eval, EvalFirstDeriv, EvalSecondDeriv, EvalThirdDeriv, EvalLocal, EvalMultiple)
  HYX_NEUTRAL(GetMaxLimits, GetInternalLimits, GetInternalMaxLimits, SetLimits, GetKnotVectorU, GetKnotVectorV)
  HYX_NEUTRAL(GetNumberOfComponent, GetMappingU, GetMappingV, GetOrientation, SetOrientation)
  HYX_NEUTRAL(GetInternalMaxBoundingBox, GetBox, GetDirBox, GetInternalDirBox)
  HYX_NEUTRAL(Lock, Unlock, OpenEquation, CloseEquation, GetEquation, GetGlobalEquation)
  HYX_NEUTRAL(GetMathCurve, HasMathCurve, GetImplicitEquation, HasImplicitEquation, GetGeometricRep)
  HYX_NEUTRAL(IsClosedU, IsClosedV, IsInvariant, IsConfused, Compare, GetParamOnIsopar)
  HYX_NEUTRAL(ExtractIsoParametricCurve, CreateOffset)

protected:
  using HyxParametricTmp<Interface>::HyxParametricTmp;
};

class HyxPlaneTmp : public HyxSurfaceTmp<HyxPlane> {
  HyxDeclareView(HyxPlane, HyxSurfaceTmp)

  void GetAxis(HyxMathPlane& plane) const { plane = Moved(Reference().GetAxis()); }
  void GetAxis(HyxMathPoint& /*origin*/, HyxMathDirection& /*first*/, HyxMathDirection& /*second*/) const {}
  void GetNormal(HyxMathPoint& origin, HyxMathVector& normal) const {
    Reference().GetNormal(origin, normal);
    origin = Moved(origin);
    normal = Moved(normal);
  }
  HYX_NEUTRAL(SetAxis)
};

// The base of views of spheres, cylinders and cones.
template <class Interface> class HyxElementarySurfaceTmp : public HyxSurfaceTmp<Interface> {
public:
  void GetAxis(HyxMathAxis& axis) const { axis = this->Moved(this->Reference().GetAxis()); }
  void GetAxis(HyxMathPoint& origin, HyxMathVector& first, HyxMathVector& second, HyxMathVector& third) const {
    HyxMathAxis axis;
    GetAxis(axis);
    origin = axis.Origin;
    first = axis.First;
    second = axis.Second;
    third = axis.Third;
  }
  HYX_NEUTRAL(SetOrigin)

protected:
  using HyxSurfaceTmp<Interface>::HyxSurfaceTmp;
};

class HyxSphereTmp : public HyxElementarySurfaceTmp<HyxSphere> {
  HyxDeclareView(HyxSphere, HyxElementarySurfaceTmp)

  HYX_AS_REFERENCE(GetRadius, GetParallelStartAngle, GetParallelEndAngle, GetMeridianStartAngle, GetMeridianEndAngle)
  HYX_NEUTRAL(Set, SetRadius)
};

class HyxCylinderTmp : public HyxElementarySurfaceTmp<HyxCylinder> {
  HyxDeclareView(HyxCylinder, HyxElementarySurfaceTmp)

  HYX_AS_REFERENCE(GetRadius, GetStartAngle, GetEndAngle, GetStartLength, GetEndLength)
  HYX_NEUTRAL(GetCylinderParam, SetCylinderParam, SetRadius, SetAngle, SetLength)
};

class HyxConeTmp : public HyxElementarySurfaceTmp<HyxCone> {
  HyxDeclareView(HyxCone, HyxElementarySurfaceTmp)

  void GetApex(HyxMathPoint& apex) const { apex = Moved(Reference().GetApex()); }
  HYX_AS_REFERENCE(GetSemiAngle, GetConeAngle, GetStartAngle, GetEndAngle, GetStartRadius)
  HYX_AS_REFERENCE(GetStartRuleLength, GetEndRuleLength, GetUScale, GetVScale)
  HYX_NEUTRAL(GetVShift, GetDilation, GetRadiusAtV)
  HYX_NEUTRAL(Set, SetLength, SetRadius, SetSemiAngle, SetUScale, SetVScale, SetVShift, SetDilation)
};
