#pragma once
#include "HyxParamData.h"
#include "HyxQelVirtual.h"

class HyxCurve;

// Converts between the global parameter of a curve, one number along all its arcs, and local positions. It never
// changes, and outlives the positions and limits that point to it.
class HyxCrvParamReference : public HyxQelVirtual {
public:
  // A derived class gives these three. Here they raise internal error NotValuableParameter.
  virtual double ComputeGlobalParam(const HyxParamData&) const;
  virtual void ComputeLocalPosition(double global, HyxParamData&) const;
  // the ends of an interval
  virtual void ComputeLocalPositions(double globalLow, HyxParamData& low, double globalHigh, HyxParamData& high) const;

  // These go through global parameters.
  virtual void AddGlobalToLocal(const HyxParamData&, double increment, HyxParamData& sum) const;
  virtual double SubstractLocalParam(const HyxParamData& a, const HyxParamData& b) const;   // a - b
  // (1 - t) a + t b
  virtual void ComputeBarycenter(const HyxParamData& a, const HyxParamData& b, double t, HyxParamData&) const;
  virtual void ConvertGlobalToLocal(const double* globals, int count, HyxParamData* locals) const;
  virtual void ConvertLocalToGlobal(const HyxParamData* locals, int count, double* globals) const;
};

// The reference of a curve of one arc: local is global. It ignores the arc numbers that it is given, and answers arc 1.
class HyxCrvParamRefMonoArc : public HyxCrvParamReference {
public:
  double ComputeGlobalParam(const HyxParamData& position) const override { return position.local; }
  void ComputeLocalPosition(double global, HyxParamData& position) const override { position = {global, 1}; }
  void ComputeLocalPositions(double globalLow, HyxParamData& low, double globalHigh,
                             HyxParamData& high) const override {
    low = {globalLow, 1};
    high = {globalHigh, 1};
  }
  void AddGlobalToLocal(const HyxParamData& position, double increment, HyxParamData& sum) const override {
    sum = {position.local + increment, 1};
  }
  double SubstractLocalParam(const HyxParamData& a, const HyxParamData& b) const override { return a.local - b.local; }
  void ConvertGlobalToLocal(const double* globals, int count, HyxParamData* locals) const override;
  void ConvertLocalToGlobal(const HyxParamData* locals, int count, double* globals) const override;
};

// The reference of a curve whose arcs lie between its knots: a local parameter is the distance from the start of its
// arc. Without a knot vector, local is global. An end of an interval that lies on a knot, within the curve's
// AbsoluteEpsilon, goes to the arc inside the interval. A single position on a knot goes to the side of the last arc
// that the knot vector found; so the reference, too, serves one thread at a time.
class HyxCrvParamRefToCurve : public HyxCrvParamReference {
public:
  explicit HyxCrvParamRefToCurve(const HyxCurve* curve) : _curve(curve) {}   // not null, not owned

  double ComputeGlobalParam(const HyxParamData&) const override;
  void ComputeLocalPosition(double global, HyxParamData&) const override;
  void ComputeLocalPositions(double globalLow, HyxParamData& low, double globalHigh, HyxParamData& high) const override;

private:
  const HyxCurve* _curve;
};

// The reference of what belongs to no curve yet: every conversion raises. One for the process, there before any static
// initialiser runs.
extern const HyxCrvParamReference& HyxDefaultCrvParamReference;
inline const HyxCrvParamReference& HyxGetDefaultCrvParamReference() { return HyxDefaultCrvParamReference; }
