#pragma once
#include "HyxCurve.h"

class HyxProcCurveDef;

// A procedural curve: one that a definition (HyxProcCurveDef) computes from another curve, its base. It has the
// parameter, the arcs and the maximal limits of the base, and begins with its limits. It keeps the base in the model,
// and follows its changes.
class HyxProcCurve : public HyxCurve {
  HyxDeclareInterface(HyxProcCurve, HyxCurve)

  // The base curve.
  virtual HyxCurve* GetCurve() const = 0;
  // The definition stays the curve's, and is null once the curve is removed. One of the type
  // HyxProcCurveDef::LinearTransfo keeps the continuity of the base; the offsets lose one order.
  virtual HyxProcCurveDef* GetDefinition() const = 0;
};
