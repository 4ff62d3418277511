#pragma once
#include "HyxArcs.h"
#include "HyxIsoParameter.h"
#include "HyxLikeness.h"
#include "HyxMathBox.h"
#include "HyxMathTransformation.h"
#include <span>
#include <vector>

// The point of a surface, as the vector from the origin, and its derivatives up to the third: jet(i, j) is i times by
// u, j times by v.
struct HyxSurfaceJet {
  HyxSurfaceJet() {}   // leaves the values unset: to clear them would take longer than most formulas
  static HyxSurfaceJet OfZeros() {
    HyxSurfaceJet jet;
    std::ranges::fill(jet.values, HyxMathVector());
    return jet;
  }

  union {
    HyxMathVector values[10];
  };

  HyxMathVector& operator()(int i, int j) { return values[(i + j) * (i + j + 1) / 2 + j]; }
  const HyxMathVector& operator()(int i, int j) const { return values[(i + j) * (i + j + 1) / 2 + j]; }

  // Hands out the derivatives of one order, which is one less than their number.
  template <class... Vector> void GetOrder(Vector&... derivatives) const {
    int i = 0;
    ((derivatives = (*this)(sizeof...(derivatives) - 1 - i, i), ++i), ...);
  }

  // Turns the vectors round, with their derivatives.
  void Reverse(int order);
  // Makes unit vectors of the vectors, whose derivatives follow. Where they vanish all becomes null.
  void Normalize(int order);

  // Tells whether du x dv is the direction of the normal. At a pole it is rounding or noise, which may point anywhere.
  bool IsRegular(const HyxTolerance&) const;
};

// The rule of Leibniz for a derivative of a product, i times by u and j times by v. It has a term for each way to split
// these derivatives between the factors: split(p, q, weight) is called with those that the first factor gets.
template <class Split> void HyxForEachSplit(int i, int j, Split split) {
  constexpr int binomial[4][4] = {{1}, {1, 1}, {1, 2, 1}, {1, 3, 3, 1}};
  for (int p = 0; p <= i; ++p)
    for (int q = 0; q <= j; ++q) split(p, q, binomial[i][p] * binomial[j][q]);
}

// Anything that a surface has once in u and once in v: a parameter, a range, a count of patches.
template <class T> struct HyxUV { T u, v; };

// Patches from the low to the high ones.
using HyxPatchBlock = HyxUV<HyxParamRange<int>>;

// Calls action(patch) for the patches of a block. The block is halved again and again, and left out as soon as
// isNeeded(block) answers false.
template <class IsNeeded, class Action>
void HyxForEachPatch(const HyxPatchBlock& block, IsNeeded isNeeded, Action action) {
  if (!isNeeded(block)) return;
  const auto [u, v] = block;
  if (u.high - u.low > v.high - v.low) {
    const int middle = u.low + (u.high - u.low) / 2;
    HyxForEachPatch({{u.low, middle}, v}, isNeeded, action);
    HyxForEachPatch({{middle + 1, u.high}, v}, isNeeded, action);
  } else if (v.high > v.low) {
    const int middle = v.low + (v.high - v.low) / 2;
    HyxForEachPatch({u, {v.low, middle}}, isNeeded, action);
    HyxForEachPatch({u, {middle + 1, v.high}}, isNeeded, action);
  } else {
    action(HyxUV<int>{u.low, v.low});
  }
}

// The mathematics of a surface, without an object around it. A shape must give its patches and its jet. All other
// operations have a general form, which a shape overrides where it knows better.
class HyxSurfaceShape {
public:
  virtual HyxUV<HyxArcs> GetPatches() const = 0;
  // Fills the jet up to a total order of 3 at most. Beyond its borders a patch goes on. A patch that doesn't exist
  // raises (HyxArcs::Check).
  virtual void EvalJet(const HyxParamData& u, const HyxParamData& v, int order, HyxSurfaceJet&) const = 0;
  // Fills the jets at all positions of a grid, row after row; a row has one u. There are mostAtOnce at most in each
  // direction.
  virtual void EvalJets(std::span<const HyxParamData> u, std::span<const HyxParamData> v, int order,
                        HyxSurfaceJet* jets) const;
  static constexpr int mostAtOnce = 8;

  // Grows the box by a piece of one patch after a transformation. The general form samples the piece, and adds the
  // error of the chords.
  virtual void AddTransformedToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local, const HyxMathTransformation&,
                                   HyxMathBox&) const;

  // Grows the box by a piece of one patch that is moved by `offset` along its normals, and then transformed. The
  // general form takes the box of the piece, grown by the offset on all sides; a kind may be tighter where it is
  // certain of its normals.
  virtual void AddOffsetToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local, double offset,
                              const HyxMathTransformation&, HyxMathBox&) const;

  // Whether a kind has a form of its own for AddOffsetToBox, which then is quick, too.
  virtual bool KnowsBoxOfOffset() const { return false; }

  // A box that holds whole patches, where a kind has one at little cost: from control points, say. It spares BoxOf and
  // FindNearest the patches that add nothing. An empty box says that there is none, and is what the general form
  // answers.
  virtual HyxMathBox HullOf(const HyxPatchBlock&) const { return {}; }

  // The global parameters within the ranges that are nearest to the point: the nearest of all, not those that are
  // nearer than their neighbours. Where none come within `reach`, any may be answered. The ranges are in order and
  // within the maximal limits; they may have no length.
  virtual HyxUV<double> FindNearest(const HyxMathPoint&, const HyxUV<HyxRange>&, double reach) const;

  // A distance from the target that no point of a piece of a patch comes within, where a kind knows one that doesn't
  // depend on its derivatives. It ends FindNearest where these are wild. The general form answers 0.
  virtual double LeastDistanceFrom(const HyxMathVector& /*target*/, const HyxUV<int>& /*patch*/,
                                   const HyxUV<HyxRange>& /*local*/) const {
    return 0;
  }

  // The normal lies along du x dv. Where that vanishes, as at a pole, it is the limit from inside the maximal limits.
  virtual HyxMathDirection NormalAt(const HyxParamData& u, const HyxParamData& v, const HyxTolerance&) const;

  // Fills the jets of the points and of the unit normals, which make up those of an offset: points + offset * normals.
  // Both go up to a total order of 3 at most, and are exact but for the third derivatives of the normals, which are
  // good to about 1e-8. Where the surface has no normal of its own, as at a pole, the point and the normal are exact,
  // and all derivatives are those of a place just inside the patch.
  //
  // The general form needs the points up to one order more. A surface that is made of another should use the normals of
  // that where it can. Otherwise offsets and such surfaces over each other need ever higher derivatives, which are slow
  // and lose digits.
  virtual void EvalWithNormals(const HyxParamData& u, const HyxParamData& v, int order, const HyxTolerance&,
                               HyxSurfaceJet& points, HyxSurfaceJet& normals) const;

  // Compares the knots, weights and control points, where it has any, with those of another shape of the same class.
  virtual HyxLikeness LikenessTo(const HyxSurfaceShape&, double /*tolerance*/) const { return HyxLikeness::Unclear; }

  // Answers the local values of u, in order, at which a piece of a row of patches has an edge inside. A surface that is
  // swept from a curve on a surface may have such edges, and has no knots in v. The general form answers none.
  virtual std::vector<double> CornersInU(int /*patch*/, const HyxRange& /*local*/) const { return {}; }

  HyxUV<HyxRange> GetMaxRanges() const;
  // A position on a border of the maximal limits goes to the patch inside.
  HyxUV<HyxParamData> PositionAt(const HyxUV<double>& global) const;
  HyxMathPoint PointAt(const HyxParamData& u, const HyxParamData& v) const;
  HyxMathPoint PointAt(const HyxUV<double>& global) const;
  HyxSurfaceJet JetAt(const HyxUV<double>& global, int order) const;
  void AddToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local, HyxMathBox& box) const {
    AddTransformedToBox(patch, local, {}, box);
  }
  HyxMathBox BoxOf(const HyxUV<HyxRange>&, const HyxMathTransformation& = {}) const;
  // The length of a piece of the line on which u or v has that value (HyxCurveShape::LengthOf).
  double LengthOnIso(HyxIsoParameter, double value, const HyxRange&) const;
  // Whether the points of another shape of the same class lie within the tolerance of those of this one, each at the
  // same parameters, over the ranges.
  bool CoincidesWith(const HyxSurfaceShape&, const HyxUV<HyxRange>&, double tolerance) const;

protected:
  ~HyxSurfaceShape() = default;

  // Adds the third derivatives of the normals, from differences of the second ones that EvalWithNormals gives. Where
  // there is no room for neighbours they are null.
  void AddThirdDerivatives(const HyxUV<HyxParamData>& position, const HyxTolerance&, HyxSurfaceJet& normals) const;

  // The local parameter on the only patch of a direction without knots. For any other patch it raises.
  static double LocalOfOnly(const HyxParamData& position) {
    HyxArcs::CheckOnly(position.index);
    return position.local;
  }
  // A shape without knots calls this in its EvalJet. It raises for any patch but (1, 1).
  static void CheckSinglePatch(const HyxParamData& u, const HyxParamData& v) {
    HyxArcs::CheckOnly(u.index);
    HyxArcs::CheckOnly(v.index);
  }
};
