#pragma once
#include "HyxCircle.h"
#include "HyxCrvEvalCommand.h"
#include "HyxCrvLimits.h"
#include "HyxLine.h"
#include "HyxViewOf.h"

// The base of views of curves.
template <class Interface> class HyxCurveTmp : public HyxParametricTmp<Interface> {
public:
  HyxMathPoint EvalPoint(const HyxCrvParam& position) const {
    return this->Moved(this->Reference().EvalPoint(position));
  }
  // The second and third derivatives are those of the reference.
  void Eval(const HyxCrvParam& position, const HyxCrvEvalCommand& command, HyxMathPoint* point, HyxMathVector* first,
            HyxMathVector* second, HyxMathVector* third) const {
    this->Reference().Eval(position, command, point, first, second, third);
    if (point && command.IsSetToEvalPoint()) *point = this->Moved(*point);
    if (first && command.IsSetToEvalFirstDeriv()) *first = this->Moved(*first);
  }
  const HyxCurve* GetGeometricRep(HyxCrvLimits&, short& orientation) const {
    orientation = 1;
    return nullptr;
  }
  HYX_NEUTRAL(Eval, EvalFirstDeriv, EvalSecondDeriv, EvalThirdDeriv, GetNaturalParamFromParam, GetParamFromNaturalParam)
  HYX_NEUTRAL(GetMaxLimits, GetInternalLimits, GetInternalMaxLimits, SetLimits, GetKnotVector, GetNumberOfComponent)
  HYX_NEUTRAL(GetInternalBoundingBox, GetInternalMaxBoundingBox, GetBox)
  HYX_NEUTRAL(Lock, Unlock, OpenEquation, CloseEquation, GetEquation, GetGlobalEquation, GetMathCurve, HasMathCurve)
  HYX_NEUTRAL(IsClosed, IsInvariant, IsConfused, IsContaining, GetOwner, CreateProjection)

protected:
  using HyxParametricTmp<Interface>::HyxParametricTmp;
};

class HyxLineTmp : public HyxCurveTmp<HyxLine> {
  HyxDeclareView(HyxLine, HyxCurveTmp)

  void GetOrigin(HyxMathPoint& origin) const { origin = Moved(Reference().GetOrigin()); }
  void GetDirection(HyxMathDirection& direction) const { direction = Moved(Reference().GetDirection()); }
  HYX_NEUTRAL(SetOrigin, SetDirection, Set)
};

class HyxCircleTmp : public HyxCurveTmp<HyxCircle> {
  HyxDeclareView(HyxCircle, HyxCurveTmp)

  void GetOrigin(HyxMathPoint& origin) const { origin = Moved(Reference().GetOrigin()); }
  HyxMathPlane GetAxis() const { return Moved(Reference().GetAxis()); }
  void GetSupport(HyxMathPlane& plane) const { plane = GetAxis(); }
  HYX_AS_REFERENCE(GetRadius, GetStartAngle, GetEndAngle, GetEccentricity)
  HYX_NEUTRAL(SetOrigin, SetRadius, Set)
};
