/*
 * Evaluates a surface as if it had been transformed: the reference answers at the same parameters,
 * and its points and derivatives are then moved in place. Normals take a separate path through
 * MovedNormal, because they don't follow the matrix as tangents do. Planes build directly on the
 * shared template, while spheres, cylinders and cones share a further base that answers their
 * axis. Parameters and limits go to the reference unchanged, so they mean the same on both
 * surfaces.
 */
#pragma once
#include "HyxCone.h"
#include "HyxCylinder.h"
#include "HyxPlane.h"
#include "HyxSphere.h"
#include "HyxSurEvalResult.h"
#include "HyxSurLimits.h"
#include "HyxViewOf.h"

// The base of views of surfaces.
template <class Interface> class HyxSurfaceTmp : public HyxParametricTmp<Interface> {
public:
  void EvalNormal(const HyxSurParam& position, HyxMathDirection& normal) const {
    normal = MovedNormal(this->Reference().EvalNormal(position));
  }
  void EvalLocal(const HyxSurParam& position, const HyxSurEvalCommand& command, HyxSurEvalLocal& result) const {
    this->Reference().EvalLocal(position, command, result);
    this->MoveOrdered(command, result);
    // Done only on request, since otherwise the result need not hold a normal that the reference
    // has computed.
    if (command.IsSetToEvalNormal()) result.SetNormal(MovedNormal(result.GetNormal()));
  }
  void EvalMultiple(const HyxSurLimits& limits, int countU, int countV, const HyxSurEvalCommand& command,
                    HyxSurEvalResult& result) const {
    this->Reference().EvalMultiple(limits, countU, countV, command, result);
    result.ForEachGrid([&](int index, auto& grid) {
      // The grid of normals is left out here and handled below. Moving it as ordinary vectors
      // first would apply the transformation to it twice, and by the wrong rule.
      if (index != HyxSurEvalCommand::Normal) this->MoveAll(grid);
    });
    if (command.IsSetToEvalNormal())
      for (HyxMathVector& normal : result.GetNormals()) normal = MovedNormal(normal);
  }

  // Finds nothing, and so leaves its output alone.
  HyxSurface::HyxSolutionDiagnostic GetParamOnIsopar(auto&&...) const { return HyxSurface::HyxNoSolution; }
  HyxIsoParameter IsLinear() const {
    this->RaiseUnavailableMethod("IsLinear");
    return HyxIsoU;
  }
  HyxIsoParameter IsCircular() const {
    this->RaiseUnavailableMethod("IsCircular");
    return HyxIsoU;
  }
  HyxMathBox GetInternalBoundingBox(int /*patchU*/, int /*patchV*/) const { return {}; }
  void GetInternalBoundingBox(int /*patchU*/, int /*patchV*/, HyxMathBox& box) const {
    this->RaiseUnavailableMethod("GetInternalBoundingBox");
    box.SetEmpty();
  }
  HYX_AS_REFERENCE(GetKnotVectorU, GetKnotVectorV, GetMappingU, GetMappingV, IsClosedU, IsClosedV)
  HYX_NEUTRAL(SetLimits, GetOrientation, SetOrientation)
  HYX_NEUTRAL(GetInternalMaxBoundingBox, GetBox, GetDirBox, GetInternalDirBox)
  HYX_NEUTRAL(Lock, Unlock, OpenEquation, CloseEquation, GetEquation, GetGlobalEquation)
  HYX_NEUTRAL(GetMathCurve, HasMathCurve, GetImplicitEquation, HasImplicitEquation, GetGeometricRep)
  HYX_NEUTRAL(IsInvariant, IsConfused, Compare, ExtractIsoParametricCurve, CreateOffset)

protected:
  using HyxParametricTmp<Interface>::HyxParametricTmp;

  // The normal of the moved surface is that of the reference times the cofactors of the matrix. So it is right under a
  // mirroring too, and where the transformation changes angles.
  HyxMathDirection MovedNormal(const HyxMathVector& normal) const {
    // Only the matrix is used, so a translation leaves the normal alone.
    const HyxMath3x3Matrix& matrix = this->_transformation.Matrix;
    const HyxMathVector u = matrix.Column(0), v = matrix.Column(1), w = matrix.Column(2);
    // Stretching x by 2 makes u = (2, 0, 0), and the three products are (1, 0, 0), (0, 2, 0) and
    // (0, 0, 2). The normal (1, 1, 0) becomes (1, 2, 0), and the tangent (1, -1, 0) becomes (2,
    // -1, 0): their product is still 0. Moved like a tangent, the normal would be (2, 1, 0) and no
    // longer perpendicular.
    return normal.x * (v ^ w) + normal.y * (w ^ u) + normal.z * (u ^ v);
  }
};

class HyxPlaneTmp : public HyxSurfaceTmp<HyxPlane> {
  HyxDeclareView(HyxPlane, HyxSurfaceTmp)

  HYX_MOVED(GetAxis)
  void GetNormal(HyxMathPoint& origin, HyxMathVector& normal) const {
    // Both outputs first hold the reference's values and are then replaced: the origin moves as a
    // point, the normal by the cofactors.
    Reference().GetNormal(origin, normal);
    origin = Moved(origin);
    normal = MovedNormal(normal);
  }
  HYX_NEUTRAL(SetAxis)
};

// The base of views of spheres, cylinders and cones.
template <class Interface> class HyxElementarySurfaceTmp : public HyxSurfaceTmp<Interface> {
public:
  HYX_MOVED(GetAxis)
  void GetAxis(HyxMathPoint& origin, HyxMathVector& first, HyxMathVector& second, HyxMathVector& third) const {
    HyxMathAxis axis;
    // This overload answers the axis already moved, so its parts are copied as they are; moving
    // them again here would apply the transformation twice.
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

  HYX_AS_REFERENCE(GetRadius, GetStartAngle, GetEndAngle, GetStartLength, GetEndLength, GetCylinderParam)
  HYX_NEUTRAL(SetCylinderParam, SetRadius, SetAngle, SetLength)
};

// The apex is a position and so is moved along with the axis, while the angles, the start radius,
// the rule lengths and the scales are answered as the reference has them.
class HyxConeTmp : public HyxElementarySurfaceTmp<HyxCone> {
  HyxDeclareView(HyxCone, HyxElementarySurfaceTmp)

  HYX_MOVED(GetApex)
  HYX_AS_REFERENCE(GetSemiAngle, GetConeAngle, GetStartAngle, GetEndAngle, GetStartRadius)
  HYX_AS_REFERENCE(GetStartRuleLength, GetEndRuleLength, GetUScale, GetVScale)
  HYX_NEUTRAL(GetVShift, GetDilation, GetRadiusAtV)
  HYX_NEUTRAL(Set, SetLength, SetRadius, SetSemiAngle, SetUScale, SetVScale, SetVShift, SetDilation)
};
