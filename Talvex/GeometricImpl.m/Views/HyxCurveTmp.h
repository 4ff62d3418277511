/*
 * Evaluates a curve as if it had been transformed: each Eval here asks the reference curve at the
 * same parameters, then moves the answer in place. Parameters and limits go to the reference
 * unchanged, so a position means the same on the view and on its reference. The line and circle
 * views add only the access to their own geometry.
 */
#pragma once
#include "HyxCircle.h"
#include "HyxCrvEvalLocal.h"
#include "HyxCrvEvalResult.h"
#include "HyxCrvLimits.h"
#include "HyxLine.h"
#include "HyxViewOf.h"

// The base of views of curves.
template <class Interface> class HyxCurveTmp : public HyxParametricTmp<Interface> {
public:
  void Eval(const HyxCrvParam& position, const HyxCrvEvalCommand& command, HyxMathPoint* point, HyxMathVector* first,
            HyxMathVector* second, HyxMathVector* third) const {
    this->Reference().Eval(position, command, point, first, second, third);
    // Moves only what the command asked for and the caller has room for. Other outputs may still
    // hold the caller's own values, which a move would spoil.
    if (point && command.IsSetToEvalPoint()) this->Move(*point);
    if (first && command.IsSetToEvalFirstDeriv()) this->Move(*first);
    if (second && command.IsSetToEvalSecondDeriv()) this->Move(*second);
    if (third && command.IsSetToEvalThirdDeriv()) this->Move(*third);
  }
  void Eval(const HyxCrvParam& position, const HyxCrvEvalCommand& command, HyxCrvEvalLocal& result) const {
    this->Reference().Eval(position, command, result);
    this->MoveOrdered(command, result);
  }
  void Eval(const HyxCrvLimits& limits, int count, const HyxCrvEvalCommand& command, HyxCrvEvalResult& result) const {
    this->Reference().Eval(limits, count, command, result);
    // The index of a set doesn't matter here: a curve has no normals, which on a surface need a
    // rule of their own.
    result.ForEachSet([&](int, auto& set) { this->MoveAll(set); });
  }
  using HyxParametricTmp<Interface>::Eval;

  // Names no underlying curve, but still sets both outputs: the limits are those of the view, and
  // the orientation is 1.
  const HyxCurve* GetGeometricRep(HyxCrvLimits& limits, short& orientation) const {
    limits = this->GetLimits();
    orientation = 1;
    return nullptr;
  }
  HYX_AS_REFERENCE(GetKnotVector, IsClosed, GetNaturalParamFromParam, GetParamFromNaturalParam)
  HYX_NEUTRAL(SetLimits, GetInternalBoundingBox, GetInternalMaxBoundingBox, GetBox)
  HYX_NEUTRAL(Lock, Unlock, OpenEquation, CloseEquation, GetEquation, GetGlobalEquation, GetMathCurve, HasMathCurve)
  HYX_NEUTRAL(IsInvariant, IsConfused, IsContaining, GetOwner, CreateProjection)

protected:
  using HyxParametricTmp<Interface>::HyxParametricTmp;
};

class HyxLineTmp : public HyxCurveTmp<HyxLine> {
  HyxDeclareView(HyxLine, HyxCurveTmp)

  HYX_MOVED(GetOrigin, GetDirection)
  HYX_NEUTRAL(SetOrigin, SetDirection, Set)
};

class HyxCircleTmp : public HyxCurveTmp<HyxCircle> {
  HyxDeclareView(HyxCircle, HyxCurveTmp)

  HYX_MOVED(GetOrigin, GetAxis, GetSupport)
  HYX_AS_REFERENCE(GetRadius, GetStartAngle, GetEndAngle, GetEccentricity)
  HYX_NEUTRAL(SetOrigin, SetRadius, Set)
};
