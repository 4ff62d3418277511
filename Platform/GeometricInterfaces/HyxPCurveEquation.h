#pragma once
#include "HyxPCurve.h"

// A curve (u(t), v(t)) on a surface that is given by two functions. It has one arc, whose parameter is t, and the
// maximal limits that it was created with. It keeps its own copies of the functions, and hands those out as its
// equations in (u, v).
class HyxPCurveEquation : public HyxPCurve {
  HyxDeclareInterface(HyxPCurveEquation, HyxPCurve)
};
