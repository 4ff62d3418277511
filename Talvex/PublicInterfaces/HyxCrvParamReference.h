#pragma once
#include "HyxParamData.h"
#include "HyxQelVirtual.h"

class HyxCurve;

// Converts between the global parameter of a curve, which is one number along all its arcs, and local positions, which
// are an arc and a parameter within it. Positions and limits point to a reference without owning it, so it has to
// outlive their use.
class HyxCrvParamReference : public HyxQelVirtual {
public:
  // A derived class overrides ComputeGlobalParam, ComputeLocalPosition and ComputeLocalPositions. In this class they
  // always raise HyxTalvexInternalError::NotValuableParameter.
  virtual double ComputeGlobalParam(const HyxParamData& position) const;
  virtual void ComputeLocalPosition(double global, HyxParamData& position) const;
  // Converts the two ends of an interval together.
  virtual void ComputeLocalPositions(double globalLow, HyxParamData& low, double globalHigh, HyxParamData& high) const;

  // Moves a position by an increment of the global parameter.
  virtual void AddGlobalToLocal(const HyxParamData& position, double increment, HyxParamData& sum) const;
  // Answers a - b in global parameters.
  virtual double SubstractLocalParam(const HyxParamData& a, const HyxParamData& b) const;
  // Finds the position whose global parameter is (1 - t) a + t b.
  virtual void ComputeBarycenter(const HyxParamData& a, const HyxParamData& b, double t,
                                 HyxParamData& barycenter) const;
  // The two Convert operations take arrays of `count` elements, both provided by the caller.
  virtual void ConvertGlobalToLocal(const double* globals, int count, HyxParamData* locals) const;
  virtual void ConvertLocalToGlobal(const HyxParamData* locals, int count, double* globals) const;
};

// The reference of a curve of one arc, whose local parameter is the global one. It ignores the arc numbers that it is
// given, and always answers arc 1.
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

// The reference of a curve whose arcs lie between its knots. A local parameter is counted from the knot at which its
// arc starts. For a curve without a knot vector, the local parameter is the global one.
//
// A knot belongs to two arcs. An end of an interval that lies on a knot, within the curve's AbsoluteEpsilon, goes to
// the arc inside the interval. A single position on a knot goes to the side of the arc that the knot vector found last.
// Because the knot vector remembers that arc, the reference serves one thread at a time.
class HyxCrvParamRefToCurve : public HyxCrvParamReference {
public:
  // The curve must not be null, and is not owned.
  explicit HyxCrvParamRefToCurve(const HyxCurve* curve) : _curve(curve) {}

  double ComputeGlobalParam(const HyxParamData& position) const override;
  void ComputeLocalPosition(double global, HyxParamData& position) const override;
  void ComputeLocalPositions(double globalLow, HyxParamData& low, double globalHigh, HyxParamData& high) const override;

private:
  const HyxCurve* _curve;
};

// The reference of positions and limits that belong to no curve yet. Each of its conversions raises
// HyxTalvexInternalError::NotValuableParameter. There is one for the process, ready before any static initialiser runs.
extern const HyxCrvParamReference& HyxDefaultCrvParamReference;
inline const HyxCrvParamReference& HyxGetDefaultCrvParamReference() { return HyxDefaultCrvParamReference; }
