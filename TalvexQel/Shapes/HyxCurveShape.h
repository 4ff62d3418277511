#pragma once
#include "HyxArcs.h"
#include "HyxFixed.h"
#include "HyxInlining.h"
#include "HyxLikeness.h"
#include "HyxMathBox.h"
#include "HyxMathTransformation.h"
#include <functional>
#include <span>

// The point of a curve, as the vector from the origin, and its first three derivatives.
struct HyxCurveJet {
  HyxCurveJet() {}   // leaves the values unset: to clear them would take longer than most formulas

  HyxMathVector& operator[](int order) { return values[order]; }
  const HyxMathVector& operator[](int order) const { return values[order]; }
  operator HyxMathVector*() { return values; }

  union {
    HyxMathVector values[4];
  };
};

// The mathematics of a curve, without an object: it has no limits, no factory and no identity. One class serves the
// curve in space and the curve on a surface, whose (u, v) is a shape in the plane z = 0.
//
// A shape must give its arcs and its jet. The rest is found from those two, and overridden where a formula does better.
//
// A class of shape that is made of one formula derives from HyxCurveFormula.
class HyxCurveShape {
public:
  virtual HyxArcs GetArcs() const = 0;
  // Fills jet[0] to jet[order], for an order up to 3. Beyond its ends an arc goes on. An arc that doesn't exist raises
  // (HyxArcs::Check).
  virtual void EvalJet(const HyxParamData&, int order, HyxMathVector* jet) const = 0;
  // Fills a jet for each of the positions, as EvalJet does for one. Neighbours often lie on the same arc.
  virtual void EvalJets(std::span<const HyxParamData> positions, int order, HyxCurveJet* jets) const;

  // Grows the box by a piece of one arc after a transformation. By default the piece is sampled, and the box grown by
  // the error of the chords.
  virtual void AddTransformedToBox(int arc, const HyxRange& local, const HyxMathTransformation&, HyxMathBox&) const;

  // The box around a range after a transformation. By default it grows by one arc after the other; hulls spare it most
  // of many arcs.
  virtual HyxMathBox TransformedBoxOf(const HyxRange&, const HyxMathTransformation&) const;

  // A box that holds whole arcs, from the low to the high one, where a kind has one at little cost: from control
  // points, say. It spares FindNearest the arcs that are far away. An empty box, the default, says that there is none.
  virtual HyxMathBox HullOf(const HyxParamRange<int>&) const { return {}; }

  // The global parameter within the range that is nearest to the point: the nearest of all, not one that is nearer than
  // its neighbours. Where none comes within `reach`, any may be answered. A curve that turns so wildly that the search
  // would take minutes raises HyxTalvexInputError::InvalidInputValueSmallerThanI, unless a point within reach is found.
  virtual double FindNearest(const HyxMathPoint&, const HyxRange&, double reach) const;

  // Compares the knots, weights and control points, where it has any, with those of another shape of the same class.
  virtual HyxLikeness LikenessTo(const HyxCurveShape&, double /*tolerance*/) const { return HyxLikeness::Unclear; }

  // A global parameter is the natural one, an angle say, times this scale.
  virtual double GetParamScale() const { return 1; }
  // Whether it may pass a place again, other than where it closes.
  virtual bool MayPassAgain() const { return true; }
  // Whether the formula goes on beyond the range, which then ends only because the model does.
  virtual bool IsUnbounded() const { return false; }
  // With these limits, the part over which it is compared with another shape.
  virtual HyxRange RangeToCompare(const HyxRange& /*limits*/) const { return GetArcs().range; }
  // How far a surface that is swept from these limits of it may be extended.
  virtual HyxRange RangeToSweep(const HyxRange& /*limits*/) const { return GetArcs().range; }

  // For each stretch of a piece of one arc that has no corner, in order: a shape that is this one there, with the
  // derivatives from inside at both ends of the stretch. By default the piece is one stretch.
  using StretchAction = std::function<void(const HyxCurveShape&, const HyxRange& local)>;
  virtual void ForEachSmoothStretch(int /*arc*/, const HyxRange& local, const StretchAction& action) const {
    action(*this, local);
  }
  // Whether such a stretch may have corners all the same, at places that aren't known. FindNearest then looks closer.
  virtual bool MayHaveCorners() const { return false; }

  HyxMathPoint PointAt(const HyxParamData& position) const {
    HyxMathVector point;
    EvalJet(position, 0, &point);
    return HyxMathPoint(point);
  }
  HyxMathPoint PointAt(double global) const { return PointAt(GetArcs().ToLocal(global)); }
  void AddToBox(int arc, const HyxRange& local, HyxMathBox& box) const { AddTransformedToBox(arc, local, {}, box); }
  HyxMathBox BoxOf(const HyxRange& range, const HyxMathTransformation& transformation = {}) const {
    return TransformedBoxOf(range, transformation);
  }
  // Whether the range shrinks to a point: whether the diagonal of its box is shorter than the resolution.
  bool IsPoint(const HyxRange&, double resolution) const;
  // From the speed at some places on each arc: exact for short pieces, and an estimate for long ones.
  double LengthOf(const HyxRange&) const;
  // Whether the points of another shape of the same class lie within the tolerance of those of this one, each at the
  // same parameter, over the range.
  bool CoincidesWith(const HyxCurveShape&, const HyxRange&, double tolerance) const;

protected:
  ~HyxCurveShape() = default;

  // The box of more arcs than these begins with BoxOfSamples. Most of the others then lie inside.
  static constexpr int fewArcs = 16;
  HyxMathBox BoxOfSamples(const HyxRange&, const HyxMathTransformation&) const;

  // Does what ForEachSmoothStretch must do for a piece that has corners at these local parameters, which are in order.
  // The shape may jump there.
  void ForEachStretchBetween(std::span<const double> corners, const HyxRange& local, const StretchAction&) const;
};

// Calls action(arc) for the arcs from the low to the high one, in order. They are halved again and again, and left out
// as soon as isNeeded(arcs) answers false.
template <class IsNeeded, class Action>
void HyxForEachArc(const HyxParamRange<int>& arcs, IsNeeded isNeeded, Action action) {
  if (arcs.low == arcs.high) return action(arcs.low);
  if (arcs.low > arcs.high || !isNeeded(arcs)) return;
  const int middle = arcs.low + (arcs.high - arcs.low) / 2;
  HyxForEachArc({arcs.low, middle}, isNeeded, action);
  HyxForEachArc({middle + 1, arcs.high}, isNeeded, action);
}

// Calls put(i, x, y, z) with the point of a shape, for i = 0, and with each derivative i up to the order. Single
// coordinates keep the jet in registers, where whole vectors would bring it into memory.
template <class Shape, class Put>
void HyxEvalShape(const Shape& shape, const HyxParamData& position, int order, Put put) {
  HyxWithOrder(order, [&](auto order) {
    HyxCurveJet jet;
    shape.EvalJet(position, order, jet);
    for (int i = 0; i <= order; ++i) put(i, jet[i].x, jet[i].y, jet[i].z);
  });
}

// Base of a class of shape that is made of one formula. The class is final, and states the formula in its header: as
// EvalJet, with the order as a plain number in loops and conditions. Wherever that class is known, HyxEvalShape then
// takes the short way, and many positions take a single virtual call.
template <class Shape, class Base = HyxCurveShape> class HyxCurveFormula : public Base {
public:
  void EvalJets(std::span<const HyxParamData> positions, int order, HyxCurveJet* jets) const override {
    HyxWithOrder(order, [&](auto order) { EvalEach<order>(positions, jets); });
  }

protected:
  using Base::Base;
  ~HyxCurveFormula() = default;

private:
  template <int order>
  HYX_INLINE_CALLS void EvalEach(std::span<const HyxParamData> positions, HyxCurveJet* jets) const {
    for (const HyxParamData& position : positions) static_cast<const Shape&>(*this).EvalJet(position, order, *jets++);
  }
};
