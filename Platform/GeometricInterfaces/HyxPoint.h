#pragma once
#include "HyxGeometry.h"

class HyxCrvParam;
class HyxSurParam;

class HyxPoint : public HyxGeometry {
  HyxDeclareInterface(HyxPoint, HyxGeometry)

  virtual void GetCoord(double& x, double& y, double& z) const = 0;
  virtual double GetX() const = 0;
  virtual double GetY() const = 0;
  virtual double GetZ() const = 0;
  virtual HyxMathPoint GetMathPoint() const = 0;
  virtual void GetMathPoint(HyxMathPoint&) const = 0;
  virtual void PropagateQuery(HyxIQelUnknown*, HyxQelQueryManager&) {}
};

class HyxCartesianPoint : public HyxPoint {
  HyxDeclareInterface(HyxCartesianPoint, HyxPoint)

  virtual void SetCoord(double x, double y, double z) = 0;
  virtual void SetX(double) = 0;
  virtual void SetY(double) = 0;
  virtual void SetZ(double) = 0;
};

class HyxPointOnCurve : public HyxPoint {
  HyxDeclareInterface(HyxPointOnCurve, HyxPoint)

  virtual HyxCurve* GetCurve() const = 0;
  virtual void GetParam(HyxCrvParam&) const = 0;
};

// Its curve is the edge curve, and its parameter the one on that.
class HyxPointOnEdgeCurve : public HyxPointOnCurve {
  HyxDeclareInterface(HyxPointOnEdgeCurve, HyxPointOnCurve)
  using HyxPointOnCurve::GetParam;

  virtual HyxEdgeCurve* GetEdgeCurve() const = 0;
  virtual int GetNumberOfCurves() const = 0;                                  // may be 0: then only the own parameter counts
  virtual void GetCurveAndParam(int i, HyxCurve*&, HyxCrvParam&) const = 0;   // from 0
  virtual void GetParam(const HyxCurve*, HyxCrvParam&) const = 0;             // on the edge curve or any of its curves
  virtual void Add(HyxCurve*, const HyxCrvParam&) = 0;                        // one more of the edge curve's curves
};

class HyxPointOnSurface : public HyxPoint {
  HyxDeclareInterface(HyxPointOnSurface, HyxPoint)

  virtual HyxSurface* GetSurface() const = 0;
  virtual void GetParam(HyxSurParam&) const = 0;
};

// Holds other points in order: the objects themselves, never copies. Its coordinates are the first point's, the origin when it is empty.
class HyxMacroPoint : public HyxPoint {
  HyxDeclareInterface(HyxMacroPoint, HyxPoint)

  virtual int GetNumberOfPoints() const = 0;
  virtual HyxPoint* GetPoint(int i) const = 0;   // from 1
  virtual unsigned char IsContaining(const HyxPoint*) const = 0;
  virtual void Append(HyxPoint*) = 0;
};
