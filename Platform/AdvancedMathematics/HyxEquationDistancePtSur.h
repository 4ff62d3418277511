#pragma once
#include "HyxMathCompound.h"
#include "HyxMathPoint.h"

// The squared distance from a point P to a surface S, as a function of the surface's parameters: |S(u, v) - P|^2. Its
// minimum is the point of the surface that is nearest to P:
//
//   const HyxKept<HyxSoftwareConfiguration> newest(HyxCreateSoftwareConfiguration(HyxNewestRules));
//   const HyxMathFunctionXY *x, *y, *z;
//   surface->Lock();
//   surface->GetGlobalEquation(x, y, z);
//   HyxEquationDistancePtSur distance(newest.get(), x, y, z, tolerance);
//   distance.SetPoint(point);
//   double u = uRange.GetMiddle(), v = vRange.GetMiddle();   // where the search starts
//   if (distance.MinimizeNewton(u, v, uRange, vRange, tolerance, newest.get()) == HyxMathSuccess)
//     std::printf("%g mm away, at (%g, %g)\n", std::sqrt(distance.Eval(u, v)), u, v);
//   surface->Unlock();
//
// The tolerance is that of the surface's factory. uRange and vRange are the intervals of global parameters to search
// in, usually those of the surface's limits. MinimizeNewton (HyxMathFunctionXY.h) goes downhill from its start, and so
// finds a LOCAL minimum. To find the nearest point of all, evaluate the distance on a coarse grid first, and start from
// each value that is no larger than those beside it.
class HyxEquationDistancePtSur : public HyxMathCompoundXY {
public:
  HyxMathDeclareFunction(HyxEquationDistancePtSur, HyxMathFunctionXY, HyxMathNotStreamed);

  // x, y and z are the coordinates of the surface. They are not copied and stay the caller's, who keeps them alive
  // while this function is used; a null one raises HyxFatalError. The configuration and the tolerance are not used, and
  // the configuration may be null.
  HyxEquationDistancePtSur(HyxSoftwareConfiguration*, const HyxMathFunctionXY* x, const HyxMathFunctionXY* y,
                           const HyxMathFunctionXY* z, const HyxTolerance&);
  // Sets P, which is the origin at first. One object can serve for many points, one after the other.
  void SetPoint(const HyxMathPoint& point) { _point = point; }

  void EvalJet(double u, double v, int order, double* jet) const override;
  void EvalJet(const HyxMathInterval& u, const HyxMathInterval& v, int order, HyxMathInterval* jet) const override;

private:
  template <class T> void Formula(const T& u, const T& v, int order, T* jet) const;

  HyxMathPoint _point;
};
