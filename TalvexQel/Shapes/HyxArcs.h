#pragma once
#include "HyxKnotPositions.h"
#include <cmath>
#include <numbers>
#include <optional>

using HyxRange = HyxParamRange<double>;        // of parameters, global unless it is said to be local
using HyxEnds = HyxParamRange<HyxParamData>;   // of a range, as positions

// How far a parameter lies from the middle of limits, as a multiple of the way to their ends: up to 1 they hold it.
inline double HyxDistanceFromMiddle(const HyxRange& limits, double parameter) {
  return std::abs(2 * limits.RatioOf(parameter) - 1);
}
// The parameters up to that distance.
inline HyxRange HyxAroundMiddle(const HyxRange& limits, double distance) {
  return {limits.At((1 - distance) / 2), limits.At((1 + distance) / 2)};
}

// So far from a corner within a local range it is clear on which side a parameter lies. Any nearer, rounding may bring
// the derivatives of the other side, and an offset would lie there.
inline double HyxWayFromCorner(const HyxRange& local) { return 1e-8 * (std::abs(local.low) + std::abs(local.high)); }

// One direction of parameters: the arcs of a curve, or the patches of a surface in u or in v. A small value, made anew
// for each question.
//
// Between knots, a local parameter is the distance from the start of its arc. Without knots there is one arc, number 1,
// and local is global.
struct HyxArcs {
  HyxRange range;                         // the maximal limits; with knots, within the first and the last one
  const HyxKnotVector* knots = nullptr;   // not owned
  bool isFullTurn = false;                // the range is one period: its end is its start again

  static HyxArcs Of(const HyxKnotVector& knots) {
    return {{knots.Knots().front(), knots.Knots().back()}, &knots, knots.IsPeriodic() != 0};
  }
  static HyxArcs Of(const HyxRange& range, const HyxKnotVector* knots) {
    return {range, knots, knots && knots->IsPeriodic() && Of(*knots).range == range};
  }

  double Length() const { return range.high - range.low; }
  // The rounding error of a global parameter. So far from a knot, it is clear on which side of it a parameter lies.
  double Rounding() const;

  // The arcs that the range meets. Their numbers are no indices of knots: there is an index offset.
  int First() const { return ToLocal(range).low.index; }
  int Last() const { return ToLocal(range).high.index; }
  int Count() const;
  bool Has(int arc) const;
  // Raises HyxTalvexInputError::InvalidInputValueBeetweenI for an arc that the range doesn't meet.
  void Check(int arc) const;
  // Is like Check, but takes any number when the arcs are periodic: they are numbered on through further turns.
  void CheckInAnyTurn(int arc) const;
  // Does what Check does for arcs without knots, in a formula that knows that it has none.
  static void CheckOnly(int arc) {
    if (arc != 1) [[unlikely]]
      RaiseNotOnly();
  }

  double StartOf(int arc) const { return ToGlobal({0, arc}); }   // the global parameter of its local 0
  // The local range of an arc that exists, as far as the range goes.
  HyxRange LocalRangeOf(int arc) const { return PieceOf(arc, ToLocal(range)); }
  // The local range of an arc between the ends.
  HyxRange PieceOf(int arc, const HyxEnds& ends) const {
    return {arc == ends.low.index ? ends.low.local : 0, arc == ends.high.index ? ends.high.local : LengthOf(arc)};
  }

  double ToGlobal(const HyxParamData& position) const { return HyxGlobalParam(knots, position); }
  HyxParamData ToLocal(double global) const { return HyxLocalPosition(knots, global); }
  HyxEnds ToLocal(const HyxRange&) const;   // an end on a knot goes to the arc inside
  // Is like ToLocal, but on an end of the range answers the arc inside.
  HyxParamData ToLocalInside(double global) const {
    const bool isEnd = knots && (global == range.low || global == range.high);
    return isEnd ? LocalEnd(global) : ToLocal(global);
  }
  // The nearest position that the given range contains, on one of the arcs which that range meets.
  HyxParamData ToLocalWithin(double global, const HyxRange&) const;
  // Position i, from 0, of `count` that are evenly placed in a range with these ends.
  HyxParamData EvenlyPlaced(const HyxRange& global, const HyxEnds& ends, int i, int count) const {
    if (i == 0) return ends.low;
    return i == count - 1 ? ends.high : ToLocal(global.At(double(i) / (count - 1)));
  }
  // The ends of a range that was made of the given ones. The way through global parameters rounds, and forgets on which
  // side of a knot an end lies: so each stays as it was given, if it is still that end and lies on its arc.
  HyxEnds EndsOf(const HyxRange&, const HyxEnds& given) const;
  // For a parameter on a knot, the end of one arc and the start of the next. For any other, its position twice.
  HyxEnds SidesOf(double global) const;

  // Whether parameters beyond the range stand for further turns. Knots that aren't periodic have no arcs there.
  bool Repeats() const { return isFullTurn && (!knots || knots->IsPeriodic()); }
  // Where the arcs repeat, limits may lie across the seam or in another turn. For such limits the answer is these arcs
  // over the turn that begins with the limits. Otherwise it is these arcs as they are.
  HyxArcs TurnOf(const HyxRange& limits, double tolerance) const;
  // On a full turn, the parameter within the range that stands for the given one. Otherwise that parameter itself.
  double InFirstTurn(double global) const;

  // Brings limits that lie in another turn into the range, and answers by how much they were shifted. Those of a whole
  // turn become the range. Any others stay as they are.
  double BringIntoTurn(HyxRange& limits, double tolerance) const;

  // What is left of another range within this one. None when it lies farther out than the tolerance.
  std::optional<HyxRange> PartOf(const HyxRange&, double tolerance) const;
  // What is left of limits that were set before the range changed, or the whole range when nothing is.
  HyxRange LimitsFrom(const HyxRange& kept) const;

  // Calls action(arc, local range) for each arc that an ordered range meets, in order. Beyond the knots the first and
  // last arcs go on.
  template <class Action> void ForEachPiece(const HyxRange& global, Action action) const {
    const HyxEnds ends = ToLocal(global);
    for (int arc = ends.low.index; arc <= ends.high.index; ++arc) action(arc, PieceOf(arc, ends));
  }

  // Whether holds(global range) is true for the piece of each arc that an ordered range meets. On a knot, at which an
  // offset may jump, a piece ends just inside the arc: there each curve and surface finds the same side.
  template <class Holds> bool HoldsOnPieces(const HyxRange& global, Holds holds) const {
    const HyxEnds ends = ToLocal(global);
    for (int arc = ends.low.index; arc <= ends.high.index; ++arc)
      if (!holds(BesideKnots(arc, PieceOf(arc, ends)))) return false;
    return true;
  }

  // Whether holds(global) is true at the ends of each piece, beside the knots, and between them. The other samples lie
  // at steps of the golden ratio, so the turns of a curve can't keep time with them.
  template <class Holds> bool HoldsOnSamples(const HyxRange& global, Holds holds) const {
    constexpr int leastSamples = 12;   // of a piece
    const int count = std::max(leastSamples, knots ? 2 * knots->GetDegree() : 0);
    return HoldsOnPieces(global, [&](const HyxRange& piece) {
      bool all = holds(piece.high);
      for (int i = 0; all && i < count; ++i) all = holds(piece.At(std::fmod(i * std::numbers::phi, 1)));
      return all;
    });
  }

private:
  [[noreturn, gnu::cold]] static void RaiseNotOnly();
  HyxParamData LocalEnd(double global) const;
  HyxRange BesideKnots(int arc, const HyxRange& local) const;
  double LengthOf(int arc) const { return StartOf(arc + 1) - StartOf(arc); }   // of any arc but the last
};
