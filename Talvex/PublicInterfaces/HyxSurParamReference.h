#pragma once
#include "HyxParamData.h"
#include "HyxQelVirtual.h"

class HyxQelStreamQelImpl;
class HyxSurface;
struct HyxMathPoint2D;

// Converts between the global (u, v) of a surface and local positions, each direction on its own. It never changes, and
// outlives the positions and limits that point to it.
//
// A derived class gives the five operations marked "raises": here they raise internal error NotValuableParameter. The
// others are built on them.
class HyxSurParamReference : public HyxQelVirtual {
public:
  virtual int IsMonoPatch() const { return 0; }

  virtual double ComputeGlobalParamU(const HyxParamData&) const;   // raises
  virtual double ComputeGlobalParamV(const HyxParamData&) const;   // raises
  virtual void ComputeGlobalParams(const HyxParamData& u, double& globalU, const HyxParamData& v,
                                   double& globalV) const;

  // The forms with two values convert the ends of a range; the stream is the one for which that is done, or null.
  virtual void ComputeLocalPositionU(double globalLow, HyxParamData& low, double globalHigh, HyxParamData& high,
                                     HyxQelStreamQelImpl*) const;
  virtual void ComputeLocalPositionU(double global, HyxParamData&) const;   // raises
  virtual void ComputeLocalPositionV(double globalLow, HyxParamData& low, double globalHigh, HyxParamData& high,
                                     HyxQelStreamQelImpl*) const;
  virtual void ComputeLocalPositionV(double global, HyxParamData&) const;   // raises
  // raises
  virtual void ComputeLocalPositions(double globalU, HyxParamData& u, double globalV, HyxParamData& v) const;

  virtual void AddGlobalToLocalU(const HyxParamData&, double increment, HyxParamData& sum) const;
  virtual void AddGlobalToLocalV(const HyxParamData&, double increment, HyxParamData& sum) const;
  virtual double SubstractLocalParamU(const HyxParamData& a, const HyxParamData& b) const;   // a - b
  virtual double SubstractLocalParamV(const HyxParamData& a, const HyxParamData& b) const;
  virtual void ConvertGlobalToLocal(const HyxMathPoint2D* globals, int count, HyxParamData* u, HyxParamData* v) const;
  virtual void ConvertLocalToGlobal(const HyxParamData* u, const HyxParamData* v, int count,
                                    HyxMathPoint2D* globals) const;
};

// The reference of a surface of one patch: local is global. It ignores the patch numbers that it is given, and answers
// patch 1.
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

// The reference of a surface whose patches lie between its knots: in each direction as HyxCrvParamRefToCurve. For a
// stream that may not be cleaned, the ends of a range stay on the patches where the knot vector finds them.
class HyxSurParamRefToSurface : public HyxSurParamReference {
public:
  explicit HyxSurParamRefToSurface(const HyxSurface* surface) : _surface(surface) {}   // not null, not owned

  double ComputeGlobalParamU(const HyxParamData&) const override;
  double ComputeGlobalParamV(const HyxParamData&) const override;
  void ComputeLocalPositionU(double globalLow, HyxParamData& low, double globalHigh, HyxParamData& high,
                             HyxQelStreamQelImpl*) const override;
  void ComputeLocalPositionU(double global, HyxParamData&) const override;
  void ComputeLocalPositionV(double globalLow, HyxParamData& low, double globalHigh, HyxParamData& high,
                             HyxQelStreamQelImpl*) const override;
  void ComputeLocalPositionV(double global, HyxParamData&) const override;
  void ComputeLocalPositions(double globalU, HyxParamData& u, double globalV, HyxParamData& v) const override;

private:
  const HyxSurface* _surface;
};

// The reference of what belongs to no surface yet: every conversion raises. One for the process, there before any
// static initialiser runs.
extern const HyxSurParamReference& HyxDefaultSurParamReference;
inline const HyxSurParamReference& HyxGetDefaultSurParamReference() { return HyxDefaultSurParamReference; }
