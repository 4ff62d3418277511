#pragma once
#include "HyxFrFNurbsBipar.h"
#include "HyxFrFNurbsMultiForm.h"
#include <memory>

// A set of knots of one direction, with what is left of their multiplicities: a multiplicity of 0 means that the knot
// is gone. So a knot keeps its rank while others go.
struct HyxKnotsLeft {
  HyxKnotsLeft() = default;
  explicit HyxKnotsLeft(const HyxKnotVector&);

  int CountInner() const { return static_cast<int>(knots.size()) - 2; }
  // The vector of the knots that are left. It has the degree, the periodicity and the tolerance of the given one.
  HyxKnotVector VectorLike(const HyxKnotVector&) const;

  std::vector<double> knots;
  std::vector<int> multiplicities;
};

// The knots of the curves, or of the surface if there is one, along a direction: 0 for U or 1 for V.
const HyxKnotVector& HyxKnotsAlong(const HyxFrFNurbsMultiForm*, const HyxFrFNurbsBipar*, int direction);

// Finds knots, given by their ranks from 0, in another knot vector. Those that it lacks are left out.
std::vector<int> HyxFollowKnots(const std::vector<int>& ranks, const HyxKnotVector& from, const HyxKnotVector& to);

// Counts the inner knots at which a form has fewer continuous derivatives than this.
int HyxCountRoughKnots(const HyxKnotVector&, int continuity);

// The orders up to which the two ends of a direction keep their derivatives.
struct HyxEndOrders {
  bool isImposed = false;
  int left = 0, right = 0;
};

// A copy of the curves or the surface that an optimiser works on, seen along one direction at a time: 0 for U, which is
// the only one of curves, and 1 for V.
class HyxWorkForm {
public:
  explicit HyxWorkForm(const HyxFrFNurbsMultiForm& curves) : _Curves(std::make_unique<HyxFrFNurbsMultiForm>(curves)) {}
  explicit HyxWorkForm(const HyxFrFNurbsBipar& surface) : _Surface(std::make_unique<HyxFrFNurbsBipar>(surface)) {}
  // Takes over what an optimiser has handed out: one of the two is null.
  HyxWorkForm(HyxFrFNurbsMultiForm* curves, HyxFrFNurbsBipar* surface) : _Curves(curves), _Surface(surface) {}
  HyxWorkForm(const HyxWorkForm&);
  HyxWorkForm(HyxWorkForm&&) noexcept = default;
  HyxWorkForm& operator=(HyxWorkForm&&) noexcept = default;

  int CountDirections() const { return _Surface ? 2 : 1; }
  HyxFrFNurbsMultiForm* Curves() { return _Curves.get(); }
  HyxFrFNurbsBipar* Surface() { return _Surface.get(); }
  // Hand the form over to the caller.
  HyxFrFNurbsMultiForm* ReleaseCurves() { return _Curves.release(); }
  HyxFrFNurbsBipar* ReleaseSurface() { return _Surface.release(); }

  const HyxKnotVector& KnotsAlong(int direction) const {
    return HyxKnotsAlong(_Curves.get(), _Surface.get(), direction);
  }
  bool IsRational() const { return _Surface ? _Surface->IsRational() : _Curves->IsRational(); }
  // Whether all weights are above 0. A form without weights has none that aren't.
  bool HasPositiveWeights() const;

  // Estimates, for each inner knot in turn, how far the form moves when the knot loses one copy. Without `usesWeights`
  // a rational form counts as one that has no weights. Knots that aren't wanted get infinity.
  std::vector<double> KnotWeights(int direction, const std::vector<bool>& isWanted, bool usesWeights) const;

  // Raises the degree. The form stays the same.
  void IncreaseDegree(int increase, int direction);
  // Makes each of the increasing values a knot. The form stays the same.
  void InsertKnots(const std::vector<double>& knots, int multiplicity, int direction);
  // ChangeKnots and ReduceKnots move the form to other knots, as near as it can come. The first keeps the ends and
  // their derivatives, with weights only the ends. The other is for knots that the form has already: it changes the
  // form only near those that go, but the ends may move with them.
  void ChangeKnots(const HyxKnotsLeft&, int direction, const HyxEndOrders&);
  void ReduceKnots(const HyxKnotsLeft&, int direction);
  // Does what ChangeKnots does, but an end keeps its outermost control points, which make its derivatives. For that, as
  // many copies of the inner knots beside it as its order must stay. Restless forms can lose far more knots in this
  // way, and those with weights keep their derivatives too.
  void ChangeKnotsBetweenEnds(const HyxKnotsLeft&, int direction, const HyxEndOrders&);

private:
  std::unique_ptr<HyxFrFNurbsMultiForm> _Curves;
  std::unique_ptr<HyxFrFNurbsBipar> _Surface;   // one of the two is there
};
