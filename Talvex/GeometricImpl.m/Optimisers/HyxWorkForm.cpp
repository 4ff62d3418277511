#include "HyxWorkForm.h"
#include "FrFLycheWeights.h"
#include <algorithm>

HyxKnotsLeft::HyxKnotsLeft(const HyxKnotVector& vector)
    : knots(vector.Knots().begin(), vector.Knots().end()),
      multiplicities(vector.Multiplicities().begin(), vector.Multiplicities().end()) {}

HyxKnotVector HyxKnotsLeft::VectorLike(const HyxKnotVector& like) const {
  std::vector<double> leftKnots;
  std::vector<int> leftMultiplicities;
  for (size_t i = 0; i < knots.size(); ++i) {
    if (multiplicities[i] == 0) continue;
    leftKnots.push_back(knots[i]);
    leftMultiplicities.push_back(multiplicities[i]);
  }
  HyxError* error = nullptr;
  HyxKnotVector vector(like.GetTolerance(), error, like.GetDegree(), like.IsPeriodic(),
                       static_cast<int>(leftKnots.size()), leftKnots.data(), leftMultiplicities.data());
  if (error) throw error;
  return vector;
}

std::vector<int> HyxFollowKnots(const std::vector<int>& ranks, const HyxKnotVector& from, const HyxKnotVector& to) {
  std::vector<int> found;
  const auto knots = to.Knots();
  for (const int rank : ranks) {
    if (rank < 0 || rank >= from.GetNumberOfKnots()) continue;
    const double knot = from.Knots()[rank], reach = from.GetTolerance().KnotEpsilon(knot);
    const auto next = std::ranges::lower_bound(knots, knot - reach);
    if (next != knots.end() && *next <= knot + reach) found.push_back(static_cast<int>(next - knots.begin()));
  }
  return found;
}

int HyxCountRoughKnots(const HyxKnotVector& knots, int continuity) {
  const auto multiplicities = knots.Multiplicities();
  return static_cast<int>(std::count_if(multiplicities.begin() + 1, multiplicities.end() - 1, [&](int multiplicity) {
    return multiplicity > knots.GetDegree() - continuity;
  }));
}

const HyxKnotVector& HyxKnotsAlong(const HyxFrFNurbsMultiForm* curves, const HyxFrFNurbsBipar* surface, int direction) {
  const HyxKnotVector* const knots = !surface         ? curves->GetKnotVector()
                                     : direction == 0 ? surface->GetKnotVectorU()
                                                      : surface->GetKnotVectorV();
  return HyxRequired(knots);
}

HyxWorkForm::HyxWorkForm(const HyxWorkForm& other)
    : _Curves(other._Curves ? std::make_unique<HyxFrFNurbsMultiForm>(*other._Curves) : nullptr),
      _Surface(other._Surface ? std::make_unique<HyxFrFNurbsBipar>(*other._Surface) : nullptr) {}

bool HyxWorkForm::HasPositiveWeights() const {
  const double* const weights = _Surface ? _Surface->GetWeights() : _Curves->GetWeights();
  if (!weights) return true;
  const int count = _Surface ? _Surface->GetNumberOfCPsU() * _Surface->GetNumberOfCPsV() : _Curves->GetNumberOfCPs();
  return std::all_of(weights, weights + count, [](double weight) { return weight > 0; });
}

std::vector<double> HyxWorkForm::KnotWeights(int direction, const std::vector<bool>& isWanted, bool usesWeights) const {
  const HyxKnotVector& knots = KnotsAlong(direction);
  const HyxMathPoint* const points = _Surface ? _Surface->GetControlPoints() : _Curves->GetControlPoints();
  const double* const weights = !usesWeights ? nullptr : _Surface ? _Surface->GetWeights() : _Curves->GetWeights();
  const int formCount = !_Surface        ? _Curves->GetNumberOfForms()
                        : direction == 0 ? _Surface->GetNumberOfCPsV()
                                         : _Surface->GetNumberOfCPsU();
  std::vector<double> work(5 * knots.GetDegree() + 2);
  std::vector<double> result(isWanted.size(), HUGE_VAL);
  for (size_t i = 0; i < isWanted.size(); ++i) {
    if (!isWanted[i]) continue;
    AssignKnotWeight(&knots, points, formCount, 3, static_cast<int>(i) + 1, direction, weights, work.data(), result[i]);
  }
  return result;
}

void HyxWorkForm::IncreaseDegree(int increase, int direction) {
  if (_Surface) _Surface->IncreaseDegree(increase, direction + 1);
  else _Curves->IncreaseDegree(increase);
}

void HyxWorkForm::InsertKnots(const std::vector<double>& knots, int multiplicity, int direction) {
  const std::vector<int> multiplicities(knots.size(), multiplicity);
  const int count = static_cast<int>(knots.size());
  if (_Surface) _Surface->MultipleKnotInsertion(knots.data(), multiplicities.data(), count, direction + 1, nullptr);
  else _Curves->MultipleKnotInsertion(knots.data(), multiplicities.data(), count, 0);
}

void HyxWorkForm::ChangeKnots(const HyxKnotsLeft& left, int direction, const HyxEndOrders& ends) {
  const HyxKnotVector knots = left.VectorLike(KnotsAlong(direction));
  if (_Surface) _Surface->ChangeKnotVector(&knots, direction + 1, ends.left, ends.right, nullptr);
  else _Curves->ChangeKnotVector(&knots, ends.left, ends.right);
}

void HyxWorkForm::ChangeKnotsBetweenEnds(const HyxKnotsLeft& left, int direction, const HyxEndOrders& ends) {
  if (_Surface) {
    const HyxTolerance* tolerance;
    _Surface->GetTolerance(tolerance);
    HyxWorkForm lines(HyxFrFNurbsMultiForm(_Surface->GetSoftwareConfiguration(), _Surface.get(), direction + 1,
                                           HyxRequired(tolerance)));
    lines.ChangeKnotsBetweenEnds(left, 0, ends);
    _Surface->SetGlobal(lines.Curves(), direction + 1);
    return;
  }

  const HyxFrFNurbsMultiForm before(*_Curves);
  ChangeKnots(left, direction, {});
  // Weights are dropped where some would be negative. The ends need theirs.
  if (before.IsRational() && !_Curves->IsRational()) _Curves->SetWeights(nullptr);
  const auto putBack = [&](int from, int to) {
    for (int form = 1; form <= before.GetNumberOfForms(); ++form) {
      _Curves->SetOneControlPoint(to, form, before.GetOneControlPoint(from, form));
      if (_Curves->IsRational()) _Curves->SetOneWeight(to, form, before.GetOneWeight(from, form));
    }
  };
  const int countBefore = before.GetNumberOfCPsByForm(), count = _Curves->GetNumberOfCPsByForm();
  for (int i = 0; i <= ends.left; ++i) putBack(1 + i, 1 + i);
  for (int i = 0; i <= ends.right; ++i) putBack(countBefore - i, count - i);
}

void HyxWorkForm::ReduceKnots(const HyxKnotsLeft& left, int direction) {
  const HyxKnotsLeft present(KnotsAlong(direction));
  std::vector<unsigned> reductions;
  size_t next = 0;
  for (size_t i = 0; i < present.knots.size(); ++i) {
    while (next + 1 < left.knots.size() && left.knots[next] < present.knots[i]) ++next;
    const int rest = left.knots[next] == present.knots[i] ? left.multiplicities[next] : 0;
    reductions.push_back(present.multiplicities[i] - rest);
  }
  if (_Surface) _Surface->ReduceMultiplicities(reductions.data(), direction + 1);
  else _Curves->ReduceMultiplicities(reductions.data());
}
