#pragma once
#include "HyxArcs.h"
#include "HyxMathBox.h"
#include <vector>

// The point of a surface, as the vector from the origin, and its derivatives up to the third: jet(i, j) is i times by
// u, j times by v.
struct HyxSurfaceJet {
  HyxMathVector values[10];

  HyxMathVector& operator()(int i, int j) { return values[(i + j) * (i + j + 1) / 2 + j]; }
  const HyxMathVector& operator()(int i, int j) const { return values[(i + j) * (i + j + 1) / 2 + j]; }

  bool IsRegular() const;   // whether du x dv is more than rounding, which at a pole may give it either direction
};

// A position on a surface, and a box of parameters: each has its two directions.
template <class T> struct HyxUV { T u, v; };

// The mathematics of a surface, as HyxCurveShape is that of a curve. It must give its patches and its jet.
class HyxSurfaceShape {
public:
  virtual HyxUV<HyxArcs> GetPatches() const = 0;
  // Fills the jet up to a total order of 3 at most. Beyond its borders a patch goes on. A patch that doesn't exist
  // raises (HyxArcs::Check).
  virtual void EvalJet(const HyxParamData& u, const HyxParamData& v, int order, HyxSurfaceJet&) const = 0;

  // Grows the box by a piece of one patch. Here the piece is sampled, and the box grown by the error of the chords.
  virtual void AddToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local, HyxMathBox&) const;

  // A box that holds whole patches, from the low to the high ones, where a kind has one at little cost: from control
  // points, say. It spares FindNearest the patches that are far away. Empty, as here: there is none.
  virtual HyxMathBox HullOf(const HyxUV<HyxParamRange<int>>&) const { return {}; }

  // The global parameters within the ranges that are nearest to the point: the nearest of all, not those that are
  // nearer than their neighbours. Where none come within `reach`, any may be answered. The ranges are in order and
  // within the maximal limits; they may have no length.
  virtual HyxUV<double> FindNearest(const HyxMathPoint&, const HyxUV<HyxRange>&, double reach) const;

  // Along du x dv. Where that vanishes, as at a pole, its limit from inside the maximal limits.
  virtual HyxMathDirection NormalAt(const HyxParamData& u, const HyxParamData& v) const;

  // The local values of u, in order, at which a piece of a row of patches has an edge inside: one swept from a curve on
  // a surface may. Here none.
  virtual std::vector<double> CornersInU(int /*patch*/, const HyxRange& /*local*/) const { return {}; }

  HyxUV<HyxRange> GetMaxRanges() const;
  // on a border of the maximal limits it lies on the patch inside
  HyxUV<HyxParamData> PositionAt(const HyxUV<double>& global) const;
  HyxMathPoint PointAt(const HyxParamData& u, const HyxParamData& v) const;
  HyxMathPoint PointAt(const HyxUV<double>& global) const;
  HyxSurfaceJet JetAt(const HyxUV<double>& global, int order) const;
  HyxMathBox BoxOf(const HyxUV<HyxRange>&) const;

protected:
  ~HyxSurfaceShape() = default;

  static void CheckSinglePatch(const HyxParamData& u, const HyxParamData& v) {   // for the jet of a shape without knots
    if (u.index != 1 || v.index != 1) [[unlikely]]
      HyxArcs().Check(u.index != 1 ? u.index : v.index);
  }
};
