#pragma once
#include "HyxParamData.h"
#include "HyxQelVirtual.h"

class HyxQelStreamQelImpl;
class HyxSurface;
struct HyxMathPoint2D;

// Converts between the global parameters (u, v) of a surface and local positions, which are a patch and a parameter
// within it, in each direction on its own. Positions and limits point to a reference without owning it, so it has to
// outlive their use.
//
// A derived class overrides ComputeGlobalParamU and V, the forms of ComputeLocalPositionU and V that convert one value,
// and ComputeLocalPositions. In this class those five always raise HyxTalvexInternalError::NotValuableParameter. The
// other conversions are built on them.
class HyxSurParamReference : public HyxQelVirtual {
public:
  // Answers 1 if local parameters are known to be global ones, as in HyxSurParamRefMonoPatch. This class answers 0.
  virtual int IsMonoPatch() const { return 0; }

  virtual double ComputeGlobalParamU(const HyxParamData& u) const;
  virtual double ComputeGlobalParamV(const HyxParamData& v) const;
  virtual void ComputeGlobalParams(const HyxParamData& u, double& globalU, const HyxParamData& v,
                                   double& globalV) const;

  // The forms of ComputeLocalPositionU and V that take two values convert the ends of a range together. `stream` is the
  // stream to which the ends will be written, or null if they aren't meant for one.
  virtual void ComputeLocalPositionU(double globalLow, HyxParamData& low, double globalHigh, HyxParamData& high,
                                     HyxQelStreamQelImpl* stream) const;
  virtual void ComputeLocalPositionU(double global, HyxParamData& u) const;
  virtual void ComputeLocalPositionV(double globalLow, HyxParamData& low, double globalHigh, HyxParamData& high,
                                     HyxQelStreamQelImpl* stream) const;
  virtual void ComputeLocalPositionV(double global, HyxParamData& v) const;
  // Converts one position in both directions.
  virtual void ComputeLocalPositions(double globalU, HyxParamData& u, double globalV, HyxParamData& v) const;

  // AddGlobalToLocalU and V move a position by an increment of the global parameter.
  virtual void AddGlobalToLocalU(const HyxParamData& u, double increment, HyxParamData& sum) const;
  virtual void AddGlobalToLocalV(const HyxParamData& v, double increment, HyxParamData& sum) const;
  // SubstractLocalParamU and V answer a - b in global parameters.
  virtual double SubstractLocalParamU(const HyxParamData& a, const HyxParamData& b) const;
  virtual double SubstractLocalParamV(const HyxParamData& a, const HyxParamData& b) const;
  // The two Convert operations take arrays of `count` elements, all provided by the caller.
  virtual void ConvertGlobalToLocal(const HyxMathPoint2D* globals, int count, HyxParamData* u, HyxParamData* v) const;
  virtual void ConvertLocalToGlobal(const HyxParamData* u, const HyxParamData* v, int count,
                                    HyxMathPoint2D* globals) const;
};

// The reference of a surface of one patch, whose local parameters are the global ones. It ignores the patch numbers
// that it is given, and always answers patch 1.
class HyxSurParamRefMonoPatch : public HyxSurParamReference {
public:
  using HyxSurParamReference::ComputeLocalPositionU;
  using HyxSurParamReference::ComputeLocalPositionV;

  int IsMonoPatch() const override { return 1; }
  double ComputeGlobalParamU(const HyxParamData& u) const override { return u.local; }
  double ComputeGlobalParamV(const HyxParamData& v) const override { return v.local; }
  void ComputeGlobalParams(const HyxParamData& u, double& globalU, const HyxParamData& v,
                           double& globalV) const override {
    globalU = u.local;
    globalV = v.local;
  }
  void ComputeLocalPositionU(double global, HyxParamData& u) const override { u = {global, 1}; }
  void ComputeLocalPositionV(double global, HyxParamData& v) const override { v = {global, 1}; }
  void ComputeLocalPositions(double globalU, HyxParamData& u, double globalV, HyxParamData& v) const override {
    u = {globalU, 1};
    v = {globalV, 1};
  }
  void AddGlobalToLocalU(const HyxParamData& u, double increment, HyxParamData& sum) const override {
    sum = {u.local + increment, 1};
  }
  void AddGlobalToLocalV(const HyxParamData& v, double increment, HyxParamData& sum) const override {
    sum = {v.local + increment, 1};
  }
  double SubstractLocalParamU(const HyxParamData& a, const HyxParamData& b) const override { return a.local - b.local; }
  double SubstractLocalParamV(const HyxParamData& a, const HyxParamData& b) const override { return a.local - b.local; }
  void ConvertGlobalToLocal(const HyxMathPoint2D* globals, int count, HyxParamData* u, HyxParamData* v) const override;
  void ConvertLocalToGlobal(const HyxParamData* u, const HyxParamData* v, int count,
                            HyxMathPoint2D* globals) const override;
};

// The reference of a surface whose patches lie between its knots. A local parameter is counted from the knot at which
// its patch starts. In a direction without a knot vector, the local parameter is the global one.
//
// A knot belongs to two patches. An end of a range that lies on a knot, within the surface's AbsoluteEpsilon, goes to
// the patch inside the range; only for a stream whose IsCleanAuthorized answers 0 does it stay where the knot vector
// finds it. A single position on a knot goes to the side of the patch that the knot vector found last. Because the knot
// vector remembers that patch, the reference serves one thread at a time.
class HyxSurParamRefToSurface : public HyxSurParamReference {
public:
  // The surface must not be null, and is not owned.
  explicit HyxSurParamRefToSurface(const HyxSurface* surface) : _surface(surface) {}

  double ComputeGlobalParamU(const HyxParamData& u) const override;
  double ComputeGlobalParamV(const HyxParamData& v) const override;
  void ComputeLocalPositionU(double globalLow, HyxParamData& low, double globalHigh, HyxParamData& high,
                             HyxQelStreamQelImpl* stream) const override;
  void ComputeLocalPositionU(double global, HyxParamData& u) const override;
  void ComputeLocalPositionV(double globalLow, HyxParamData& low, double globalHigh, HyxParamData& high,
                             HyxQelStreamQelImpl* stream) const override;
  void ComputeLocalPositionV(double global, HyxParamData& v) const override;
  void ComputeLocalPositions(double globalU, HyxParamData& u, double globalV, HyxParamData& v) const override;

private:
  const HyxSurface* _surface;
};

// The reference of positions and limits that belong to no surface yet. Each of its conversions raises
// HyxTalvexInternalError::NotValuableParameter. There is one for the process, ready before any static initialiser runs.
extern const HyxSurParamReference& HyxDefaultSurParamReference;
inline const HyxSurParamReference& HyxGetDefaultSurParamReference() { return HyxDefaultSurParamReference; }
