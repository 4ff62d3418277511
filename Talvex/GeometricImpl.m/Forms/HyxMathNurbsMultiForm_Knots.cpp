// Knot insertion: which knots a request leads to. HyxRefinement computes the control points.
#include "../SplineMethods/HyxRefinement.h"
#include "HyxGuid.h"
#include "HyxMathNurbsMultiForm.h"
#include "HyxMathTabOfForm.h"
#include "HyxQelVersionLevel.h"
#include "HyxRefuseInput.h"
#include <algorithm>

namespace {

// What becomes of a requested knot near another one.
enum class Rule {
  // A value within KnotEpsilon of a knot is that knot. Any other within the caller's tolerance of a knot makes the
  // request fail.
  KeepKnots,
  // This is KeepKnots with two differences. Requested values may be near each other. And if the request has a new knot,
  // inner knots take the requested values that count as them.
  Periodic,
  // A knot within the caller's tolerance of a requested value takes that value.
  MoveKnots
};

struct Request {
  std::span<const double> knots;
  const int* multiplicities;
  double tolerance;
};

Request RequestOf(const double* knots, const int* multiplicities, int count, double tolerance) {
  if (count > 0 && (!knots || !multiplicities)) HyxQelnull();
  return {{knots, static_cast<size_t>(std::max(count, 0))}, multiplicities, tolerance};
}

void CheckMultiplicity(long long multiplicity, int degree, const char* what) {
  if (multiplicity > degree + 1)
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueBeetweenI, what, 1, degree + 1);
}

// The two ends of a periodic vector are one knot.
void JoinEnds(std::vector<int>& multiplicities) {
  const int larger = std::max(multiplicities.front(), multiplicities.back());
  multiplicities.front() = larger;
  multiplicities.back() = larger;
}

// Merges requested knots into those of a knot vector.
class KnotMerger {
public:
  KnotMerger(const HyxKnotVector& vector, const HyxTolerance& tolerance, const Request& request, Rule rule)
      : _knots(vector.Knots()), _multiplicities(vector.Multiplicities()), _tolerance(tolerance), _request(request),
        _rule(rule), _merged(vector.GetDegree()) {}

  // Answers nothing if a new knot is too near to another one.
  std::optional<HyxRefinement> Merge() && {
    Check();
    _movesKnots =
        _rule != Rule::KeepKnots && std::ranges::any_of(_request.knots, [&](double knot) { return CausesMoves(knot); });
    const size_t most = _knots.size() + _request.knots.size();
    _merged.knots.reserve(most);
    _merged.coarse.reserve(most);
    _merged.fine.reserve(most);
    TakeExisting();
    for (size_t i = 0; i < _request.knots.size(); ++i)
      if (!Place(_request.knots[i], _request.multiplicities[i])) return std::nullopt;
    while (_next < _knots.size()) TakeExisting();
    JoinEnds(_merged.fine);
    return std::move(_merged);
  }

private:
  bool Coincides(double requested, double knot, double widening) const {
    constexpr double epsilon = HyxTolerance::RelativeEpsilon();
    const double distance = std::abs(requested - knot);
    if (_rule != Rule::MoveKnots) return distance <= _tolerance.KnotEpsilon(requested);
    return distance <= std::max(std::abs(requested), std::abs(knot)) * epsilon + std::max(epsilon, widening);
  }
  bool Coincides(double requested, double knot) const { return Coincides(requested, knot, _request.tolerance); }

  void Check() const {
    double previous = -HUGE_VAL;
    for (size_t i = 0; i < _request.knots.size(); ++i) {
      const double knot = _request.knots[i];
      const double inside = std::clamp(knot, _knots.front(), _knots.back());
      if (!std::isfinite(knot) || knot < previous || (knot != inside && !Coincides(knot, inside)))
        HyxRefuseParameter(knot, _knots);
      CheckMultiplicity(_request.multiplicities[i], _merged.degree, "Multiplicity range in HyxKnotVector ");
      previous = knot;
    }
  }

  // Whether this requested value makes existing knots take the requested values, all through the request. Under the
  // rule Periodic a new knot does; under MoveKnots any value that isn't near both ends of its arc.
  bool CausesMoves(double knot) const {
    const auto arcEnd = std::upper_bound(_knots.begin() + 1, _knots.end() - 1, knot);
    const int coincidences = Coincides(knot, arcEnd[-1]) + Coincides(knot, arcEnd[0]);
    return coincidences < (_rule == Rule::Periodic ? 1 : 2);
  }

  void Append(double knot, int before, int after) {
    _merged.knots.push_back(knot);
    _merged.coarse.push_back(before);
    _merged.fine.push_back(after);
  }

  void TakeExisting() {
    Append(_knots[_next], _multiplicities[_next], _multiplicities[_next]);
    ++_next;
    _lastIsRequested = false;
  }

  void RaiseLast(double knot, int multiplicity) {
    // The seam never moves, since that would change the period.
    const bool isSeam = _rule == Rule::Periodic && (_merged.knots.size() == 1 || _next == _knots.size());
    if (_movesKnots && !isSeam) _merged.knots.back() = knot;
    _lastIsRequested = true;
    _merged.fine.back() = std::max(_merged.fine.back(), multiplicity);
  }

  // Merges one requested value, and answers false if it is a new knot too near to another one. Of two knots within the
  // tolerance the lower one serves, unless the value is the upper one but for rounding.
  bool Place(double knot, int multiplicity) {
    while (_next < _knots.size() && _knots[_next] <= knot) TakeExisting();
    if (_next == _knots.size()) {   // the check has found it near enough to the last knot
      RaiseLast(knot, multiplicity);
      return true;
    }

    const double below = _merged.knots.back(), above = _knots[_next];
    const bool isBelow = Coincides(knot, below, _lastIsRequested ? 0 : _request.tolerance);
    const bool isAbove = isBelow ? Coincides(knot, above, 0) && above - knot < knot - below : Coincides(knot, above);
    if (isAbove) TakeExisting();
    if (isAbove || isBelow) {
      RaiseLast(knot, multiplicity);
      return true;
    }

    const double gap = std::min(knot - (_rule == Rule::Periodic ? _knots[_next - 1] : below), above - knot);
    if (_rule != Rule::MoveKnots && gap < _request.tolerance) return false;
    if (_rule == Rule::KeepKnots && multiplicity < 1) return true;   // under the other rules the knot vector refuses it
    Append(knot, 0, multiplicity);
    _lastIsRequested = true;
    return true;
  }

  const std::span<const double> _knots;
  const std::span<const short> _multiplicities;
  const HyxTolerance& _tolerance;
  const Request _request;
  const Rule _rule;

  HyxRefinement _merged;
  size_t _next = 0;   // the first existing knot that isn't merged yet
  bool _movesKnots = false;
  // Whether the last merged knot has served a requested value. The caller's tolerance then draws no second one to it.
  bool _lastIsRequested = false;
};

}

void HyxMathNurbsMultiForm::KnotInsertion(double knot, int multiplicity, double tolerance) {
  MultipleKnotInsertion(&knot, &multiplicity, 1, tolerance);
}

void HyxMathNurbsMultiForm::MultipleKnotInsertion(const double* knots, const int* multiplicities, int count,
                                                  double tolerance) {
  const HyxKnotVector& vector = RequiredKnotVector();
  const int degree = vector.GetDegree();
  Rule rule = Rule::KeepKnots;
  if (vector.Multiplicities().front() <= degree) rule = Rule::Periodic;
  else if (!vector.IsPeriodic() && HasLevel(HyxQelVersionLevel_NurbsMultiForm_InsertionViaMatrix))
    rule = Rule::MoveKnots;

  const std::optional<HyxRefinement> merged =
      KnotMerger(vector, *_Tolerance, RequestOf(knots, multiplicities, count, tolerance), rule).Merge();
  if (!merged && rule == Rule::Periodic) Refuse();
  if (!merged) return;
  const bool isPeriodic = merged->fine.front() <= degree;
  if (rule == Rule::KeepKnots && merged->fine == merged->coarse && !vector.IsPeriodic()) return;
  Refine(merged->FineKnots(isPeriodic, rule == Rule::Periodic ? *_Tolerance : vector.GetTolerance()), *merged);
}

void HyxMathNurbsMultiForm::IncreaseMultiplicities(const unsigned* increments) {
  const HyxKnotVector& vector = RequiredKnotVector();
  if (!increments) HyxQelnull();
  HyxRefinement spaces(vector);
  for (size_t i = 0; i < spaces.fine.size(); ++i) {
    CheckMultiplicity(static_cast<long long>(increments[i]) + spaces.fine[i], spaces.degree,
                      "Multiplicity range in HyxKnotVector::SetKnotMultiplicity");
    spaces.fine[i] += static_cast<int>(increments[i]);
  }
  JoinEnds(spaces.fine);
  if (spaces.fine == spaces.coarse) return;
  HyxKnotVector refined = spaces.FineKnots(vector.IsPeriodic(), vector.GetTolerance());
  refined.SetRightIndexOffset(vector.GetRightIndexOffset());   // its arcs are the same
  refined.SetOriginalDegree(vector.GetOriginalDegree());
  Refine(std::move(refined), spaces);
}

void HyxMathNurbsMultiForm::Refine(HyxKnotVector&& refined, const HyxRefinement& spaces) {
  HyxPolygons polygons = spaces.Refine({_ControlPoints, _Weights, _NumberOfForms});
  SetNewControlPoints(std::move(refined), std::move(polygons.points), std::move(polygons.weights));
}

int MultipleKnotInsertion_MathLoop_ForBipar(const HyxTolerance* tolerance, double leastGap, const HyxKnotVector* vector,
                                            int count, const double* knots, const int* multiplicities, int& newCount,
                                            double* newKnots, int* newMultiplicities, HyxMathTabOfForm* grid) {
  if (!tolerance || !vector || !grid) return E_FAIL;
  if (!newKnots || !newMultiplicities || grid->GetNumberOfRows() != vector->GetNumberOfControlPoints()) HyxQelnull();
  const std::optional<HyxRefinement> merged =
      KnotMerger(*vector, *tolerance, RequestOf(knots, multiplicities, count, leastGap), Rule::KeepKnots).Merge();
  if (!merged) return E_FAIL;

  const int formCount = grid->GetNumberOfForms();
  std::vector<HyxMathPoint> points(static_cast<size_t>(grid->GetNumberOfRows()) * formCount);
  std::vector<double> weights(grid->IsRational() ? points.size() : 0);
  grid->GetControlPoints(HyxMathTabOfForm::RowAfterRow, points.data());
  if (grid->IsRational()) grid->GetWeights(HyxMathTabOfForm::RowAfterRow, weights.data());
  const HyxPolygons refined = merged->Refine({points, weights, formCount});
  grid->SetControlPointsAndWeights(HyxMathTabOfForm::RowAfterRow, refined.points.data(), refined.weights.data(),
                                   static_cast<int>(refined.points.size()) / formCount);

  newCount = static_cast<int>(merged->knots.size());
  std::ranges::copy(merged->knots, newKnots);
  std::ranges::copy(merged->fine, newMultiplicities);
  return S_OK;
}
