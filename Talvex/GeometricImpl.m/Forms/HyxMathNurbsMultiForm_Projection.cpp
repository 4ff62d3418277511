#include "../SplineMethods/HyxPolygons.h"
#include "../SplineMethods/HyxSplineLeastSquares.h"
#include "HyxBasisMatrices.h"
#include "HyxMathNurbsMultiForm.h"
#include "HyxQelOutput.h"
#include <algorithm>
#include <climits>
#include <memory>

namespace {

using Row = std::vector<HyxWideReal>;

constexpr int nothingKept = -1;
constexpr int highestPlainDegree = 15;   // above it the ends always keep their tangents

// What a projection is asked for, as orders of derivatives.
struct Orders {
  int left, right;   // the highest ones that the two ends keep
  int norm;          // the one whose squared error is integrated
};

int ValidContinuity(int continuity) { return continuity == 1 || continuity == 2 ? continuity : 0; }

Orders ChooseOrders(const HyxMathNurbsMultiForm& form, const HyxKnotVector& target, int left, int right) {
  const int degree = target.GetDegree();
  if (degree > highestPlainDegree && !target.IsPeriodic()) return {.left = 1, .right = 1, .norm = 2};
  if (target.IsPeriodic() || form.GetKnotVector()->IsPeriodic()) return {nothingKept, nothingKept, 0};
  if (form.IsRational()) {
    left = 0;
    right = 0;
  }
  return {std::min(left, degree), std::min(right, degree), std::min({degree - 1, left + 1, right + 1, 2})};
}

// A kept derivative divides by the length of the arc at its end.
bool HasShortEndArc(const HyxKnotVector& vector, const Orders& orders, int fromOrder, double leastLength) {
  const auto knots = vector.Knots();
  return (orders.left >= fromOrder && knots[1] - knots[0] < leastLength) ||
         (orders.right >= fromOrder && knots.back() - knots[knots.size() - 2] < leastLength);
}

bool Covers(const HyxKnotVector& source, const HyxKnotVector& target, const HyxTolerance& tolerance) {
  const double first = source.Knots().front(), last = source.Knots().back();
  return first - target.Knots().front() <= tolerance.KnotEpsilon(first) &&
         target.Knots().back() - last <= tolerance.KnotEpsilon(last);
}

// With the same knots, equal or nearly so, each arc lies on the one of its number.
std::vector<HyxCommonArc> PairArcs(const HyxKnotVector& target, const HyxKnotVector& source, bool haveSameKnots) {
  const bool haveSameArcs = haveSameKnots && target.GetNumberOfKnots() == source.GetNumberOfKnots();
  return HyxCommonArcs(target, haveSameArcs ? target : source);
}

// All forms as one curve with many coordinates, the homogeneous ones of each.
class WideCurve {
public:
  WideCurve(const HyxKnotVector& knots, const HyxPolygonsView& polygons)
      : _knots(knots), _basis(knots), _value(polygons.HomogeneousWidth()), _rows(polygons.Homogeneous()) {}

  const HyxKnotVector& GetKnotVector() const { return _knots; }
  int GetWidth() const { return static_cast<int>(_value.size()); }

  // The answer is valid until the next call.
  const Row& Eval(int arc, int order, double origin, HyxWideReal offset = 0) {
    const auto factors = _basis.Eval(arc, order, origin, offset);
    std::ranges::fill(_value, 0);
    for (int i = 0; i <= _knots.GetDegree(); ++i) {
      const HyxWideReal* const row = &_rows[_basis.GetVertex(arc, i) * _value.size()];
      for (size_t c = 0; c < _value.size(); ++c) _value[c] += factors[i] * row[c];
    }
    return _value;
  }

private:
  const HyxKnotVector& _knots;
  HyxWideBasis _basis;
  Row _value, _rows;
};

// The lowest derivative that may jump at the start of an arc.
int FirstJumpingOrder(const HyxKnotVector& knots, int arc) {
  return knots.GetDegree() + 1 - knots.Multiplicities()[arc];
}

// One projection of a curve onto the B-splines of a target.
//
// The norm of a derivative is blind to jumps of the lower ones. Where the target can jump, the control points on the
// curve are therefore fixed, or its pieces would float. Where only the curve jumps, the norm is lowered until it sees
// that.
class Projection {
public:
  Projection(WideCurve&& curve, const HyxKnotVector& target, bool haveSameKnots, const HyxTolerance& tolerance)
      : _curve(std::move(curve)), _target(target), _tolerance(tolerance),
        _arcs(PairArcs(target, _curve.GetKnotVector(), haveSameKnots)), _basis(target),
        _system(target.GetNumberOfControlPoints(), target.GetDegree() + 1,
                target.GetDegree() + 1 - target.Multiplicities().back(), _curve.GetWidth()) {}

  // Answers the new control points, or none if the projection fails.
  Row Run(const Orders& orders) && {
    const int norm = ChooseNorm(orders.norm);
    FixCorners(norm);
    FixEnd(true, orders.left);
    FixEnd(false, orders.right);
    const HyxProductRule rule(std::max(_target.GetDegree(), _curve.GetKnotVector().GetDegree()) - norm);
    for (const HyxCommonArc& common : _arcs) {
      rule.ForEachPoint(common, [&](HyxWideReal offset, HyxWideReal weight) {
        _system.Add(_basis.GetVertex(common.arc, 0), _basis.Eval(common.arc, norm, common.low, offset),
                    _curve.Eval(common.otherArc, norm, common.low, offset), weight);
      });
    }
    return std::move(_system).Solve();
  }

private:
  // When the target can hold any curve of these knots, every norm gives the same result. That of the points suffers
  // least from very short arcs.
  int ChooseNorm(int norm) {
    bool holdsCurve = _target.GetDegree() >= _curve.GetKnotVector().GetDegree();
    for (size_t i = 1; i < _arcs.size(); ++i) {
      const HyxCommonArc& before = _arcs[i - 1];
      const HyxCommonArc& after = _arcs[i];
      if (before.otherArc == after.otherArc) continue;
      const int ofCurve = FirstJumpingOrder(_curve.GetKnotVector(), after.otherArc);
      const int ofTarget = before.arc == after.arc ? INT_MAX : FirstJumpingOrder(_target, after.arc);
      if (ofCurve < ofTarget) holdsCurve = false;
      for (int order = ofCurve; order < std::min(norm, ofTarget); ++order)
        if (Jumps(after.otherArc, order)) norm = order;
    }
    return holdsCurve ? 0 : norm;
  }

  // Whether a derivative of the curve jumps at the start of this arc, by enough to move a point of the range.
  bool Jumps(int arc, int order) {
    const double knot = _curve.GetKnotVector().Knots()[arc];
    const double range = _arcs.back().high - _arcs.front().low;
    const double harmless = _tolerance.NullVectorLength() / std::pow(range, order);
    const Row before = _curve.Eval(arc - 1, order, knot);
    return !std::ranges::equal(before, _curve.Eval(arc, order, knot), [=](HyxWideReal a, HyxWideReal b) {
      using std::abs;   // HyxTwoDoubles has its own
      return abs(a - b) <= harmless;
    });
  }

  void FixCorners(int norm) {
    for (size_t i = 1; i < _arcs.size(); ++i) {
      const HyxCommonArc& before = _arcs[i - 1];
      const HyxCommonArc& after = _arcs[i];
      if (before.arc == after.arc || FirstJumpingOrder(_target, after.arc) >= norm) continue;
      _system.Fix(_basis.GetVertex(before.arc, _target.GetDegree()), _curve.Eval(before.otherArc, 0, before.high));
      _system.Fix(_basis.GetVertex(after.arc, 0), _curve.Eval(after.otherArc, 0, after.low));
    }
  }

  // At a clamped end each further derivative brings in one more control point.
  void FixEnd(bool isStart, int keptOrder) {
    const HyxCommonArc& common = isStart ? _arcs.front() : _arcs.back();
    const auto knots = _curve.GetKnotVector().Knots();
    const double end = isStart ? common.low : common.high;
    const double endOfCurve = isStart ? knots.front() : knots.back();
    const double onCurve = std::abs(end - endOfCurve) <= _tolerance.KnotEpsilon(endOfCurve) ? endOfCurve : end;
    const auto fromEnd = [&](int i) { return isStart ? i : _target.GetDegree() - i; };
    for (int order = 0; order <= keptOrder; ++order) {
      const auto factors = _basis.Eval(common.arc, order, end);
      Row point = _curve.Eval(common.otherArc, order, onCurve);
      for (size_t c = 0; c < point.size(); ++c) {
        for (int i = 0; i < order; ++i)
          point[c] -= factors[fromEnd(i)] * _system.GetFixed(_basis.GetVertex(common.arc, fromEnd(i)))[c];
        point[c] /= factors[fromEnd(order)];
      }
      _system.Fix(_basis.GetVertex(common.arc, fromEnd(order)), point);
    }
  }

  WideCurve _curve;
  const HyxKnotVector& _target;
  const HyxTolerance& _tolerance;
  const std::vector<HyxCommonArc> _arcs;   // of the target; the other ones are the curve's
  HyxWideBasis _basis;
  HyxSplineLeastSquares _system;
};

}

void HyxMathNurbsMultiForm::ChangeKnotVectorAndReturnMatrix(const HyxKnotVector* newKnots,
                                                            HyxMathNxNBandSymMatrix*& gram, HyxMathMxNMatrix*& cross) {
  const auto wanted = HyxRequired(newKnots).Knots();
  const auto own = RequiredKnotVector().Knots();
  const double epsilon = _Tolerance->AbsoluteEpsilon();
  if (std::abs(wanted.front() - own.front()) > epsilon || std::abs(wanted.back() - own.back()) > epsilon)
    ChangeParametricSpace(wanted.front(), wanted.back());
  ChangeKnotValuesAndMultiplicities(newKnots, gram, cross);
  _IndexOffset = newKnots->GetIndexOffset();
}

void HyxMathNurbsMultiForm::ChangeKnotValuesAndMultiplicities(const HyxKnotVector* newKnots, int sameKnots,
                                                              int leftContinuity, int rightContinuity) {
  const HyxKnotVector& target = HyxRequired(newKnots);
  const HyxKnotVector& source = RequiredKnotVector();
  const int left = ValidContinuity(leftContinuity), right = ValidContinuity(rightContinuity);
  if (left + right + 2 > target.GetNumberOfControlPoints()) return;
  const Orders orders = ChooseOrders(*this, target, left, right);
  const double leastArc = _Tolerance->AbsoluteEpsilon();
  if (!Covers(source, target, *_Tolerance) || HasShortEndArc(source, orders, 1, leastArc) ||
      HasShortEndArc(target, orders, 2, leastArc))
    Refuse();

  const auto project = [&](std::span<const double> weights) {
    WideCurve curve(source, {_ControlPoints, weights, _NumberOfForms});
    const Row rows = Projection(std::move(curve), target, sameKnots == 1, *_Tolerance).Run(orders);
    if (rows.empty()) Refuse();
    return HyxPolygons::FromHomogeneous(rows, !weights.empty());
  };
  HyxPolygons result = project(_Weights);
  if (!result.weights.empty() && std::ranges::min(result.weights) < _Tolerance->NullVectorLength()) {
    HyxQelOutput::GetOut() << std::endl
                           << "Warning Error in HyxMathNurbsMultiForm::ChangeKnotValuesAndMultiplicities" << std::endl
                           << std::endl;
    result = project({});
  }
  SetNewControlPoints(HyxKnotVector(target), std::move(result.points), std::move(result.weights));
}

void HyxMathNurbsMultiForm::ChangeKnotValuesAndMultiplicities(const HyxKnotVector* newKnots,
                                                              HyxMathNxNBandSymMatrix*& gram,
                                                              HyxMathMxNMatrix*& cross) const {
  const HyxKnotVector& target = HyxRequired(newKnots);
  const HyxKnotVector& source = RequiredKnotVector();
  if (!Covers(source, target, *_Tolerance)) Refuse();
  const int count = target.GetNumberOfControlPoints();
  auto newGram = std::make_unique<HyxMathNxNBandSymMatrix>(count, target.IsPeriodic() ? count : target.GetDegree() + 1);
  auto newCross = std::make_unique<HyxMathMxNMatrix>(count, source.GetNumberOfControlPoints());
  L2NormForCrv(&target, newGram.get(), nullptr, nullptr, nullptr);
  HyxIntegrateBasisProducts(
      target, source, 0, [&](int i, int j, double share) { newCross->SetCoef(i, j, newCross->GetCoef(i, j) + share); });
  gram = newGram.release();
  cross = newCross.release();
}
