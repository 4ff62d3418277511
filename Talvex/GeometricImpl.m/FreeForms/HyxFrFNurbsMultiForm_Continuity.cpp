// How smooth the forms are at their knots, and what other knots do to them.
#include "../Forms/HyxNurbsArrays.h"
#include "../Knots/HyxKnotDraft.h"
#include "HyxBreaks.h"
#include "HyxError.h"
#include "HyxFrFNurbsMultiForm.h"

// Judges how smooth all forms are together at inner knots, and changes knots to suit. Check_Cn
// first asks what the knot itself grants; where that is continuity 0, the control points around it
// decide, tangents before curvature. Check_Global_Cn repeats this for the inner knots, while
// ContinuityCn goes by the knots alone. Make_Cn and ChangeKnotVector alter the forms, the second
// by way of a copy. The two free functions hand a refusal back as an error object.
int HyxFrFNurbsMultiForm::Check_Cn(double tolerance, int knotRank, int order) const {
  const HyxKnotVector& knots = RequiredKnotVector();
  if (order < 1 || order > 2 || knotRank < 1 || knotRank >= knots.GetNumberOfArcs()) Refuse();
  const int degree = knots.GetDegree();
  if (HyxContinuityAt(knots, knotRank) >= order) return order;
  if (HyxContinuityAt(knots, knotRank) != 0) return 0;

  const double reach = order == 1 ? tolerance : tolerance / 3;
  // Counts from 0, unlike Position; PointNear adds the 1. The neighbours at -2 to +2 from here are
  // what the two tests below read.
  const int atKnot = knots.GetFlatKnots().firstVertex[knotRank];
  if (!HasCommonTangents(atKnot, reach)) return 0;
  if (order == 1) return 1;
  return degree == 1 || HasCommonCurvature(atKnot, reach) ? 2 : 1;
}

HyxMathPoint HyxFrFNurbsMultiForm::PointNear(int vertex, int form) const {
  return _ControlPoints[Position(HyxFoldedIndex(vertex, PointCount()).index + 1, form)];
}

// The point at the knot must lie on the chord between its neighbours, and divide it in the same
// ratio in each form. The ratio isn't compared with the knots, so their spacing may still differ
// from it. With neighbours at x = 0 and 4 and the knot's point at 1, the ratio is 4 / 16 = 0.25.
bool HyxFrFNurbsMultiForm::HasCommonTangents(int atKnot, double reach) const {
  std::optional<double> commonRatio;
  for (int form = 1; form <= _NumberOfForms; ++form) {
    const HyxMathPoint before = PointNear(atKnot - 1, form);
    const HyxMathVector toKnot = PointNear(atKnot, form) - before;
    const HyxMathVector across = PointNear(atKnot + 1, form) - before;
    const double negligible = _Tolerance->AbsoluteEpsilon();
    if (toKnot.Norm() <= negligible && across.Norm() <= negligible) continue;   // a pole fits any ratio

    const double ratio = toKnot * across / across.SquareNorm();
    // If the neighbours coincide but the knot's point lies elsewhere, the ratio is NaN. Both
    // comparisons are then false, and the form counts as bent.
    const bool isStraight = ratio >= 0 && ratio <= 1 && (toKnot - across * ratio).Norm() <= reach;
    if (!isStraight) return false;
    if (!commonRatio) commonRatio = ratio;
    if (std::abs(ratio - *commonRatio) > HyxTolerance::RelativeEpsilon()) return false;
  }
  return true;
}

// Without the knot, one control point would take the place of the three around it. Both sides give that point, and the
// curvature is common if they agree.
bool HyxFrFNurbsMultiForm::HasCommonCurvature(int atKnot, double reach) const {
  const int degree = _KnotVector->GetDegree();
  // Starts one flat knot before atKnot, so that flat[0] and flat[1] lie before the knot, and
  // flat[degree + 2] and flat[degree + 3] after it. Needs a degree of 2 or more, which Check_Cn
  // sees to.
  const double* const flat = &_KnotVector->GetFlatKnots().values[atKnot - 1];
  const double knot = flat[degree + 1];
  const double fromBefore = (flat[degree + 2] - flat[0]) / (knot - flat[0]);
  const double fromAfter = (flat[degree + 3] - flat[1]) / (flat[degree + 3] - knot);
  for (int form = 1; form <= _NumberOfForms; ++form) {
    const HyxMathPoint first = PointNear(atKnot - 2, form), last = PointNear(atKnot + 2, form);
    // Each factor extends an outer leg to the common point. For degree 2 and flat knots 0 0 0 1 1
    // 2 2 2 both are 2. Legs from x = 0 to 1 and from 4 back to 3 then both reach 2, so the
    // difference is 0.
    const HyxMathVector difference = (PointNear(atKnot - 1, form) - first) * fromBefore +
                                     (last - PointNear(atKnot + 1, form)) * fromAfter - (last - first);
    const bool agrees = difference.Norm() <= reach;
    if (!agrees) return false;
  }
  return true;
}

void HyxFrFNurbsMultiForm::Check_Global_Cn(double tolerance, int order, int& badCount, int*& badKnots) const {
  const HyxKnotVector& knots = RequiredKnotVector();
  // Checked here too, because a form with a single arc never gets to Check_Cn.
  if (order < 1 || order > 2) Refuse();
  // There is room for all knots, though the end ones are never reported. The array is made even if
  // nothing is bad, and no reference to it is kept here.
  badKnots = HyxNewArray<int>(knots.GetNumberOfKnots());
  badCount = 0;
  for (int rank = 1; rank < knots.GetNumberOfArcs(); ++rank)
    if (Check_Cn(tolerance, rank, order) < order) badKnots[badCount++] = rank;
}

void HyxFrFNurbsMultiForm::Make_Cn(double tolerance, int knotRank, int order) {
  Check_Cn(tolerance, knotRank, order);   // refuses a wrong rank or order
  // A knot of multiplicity m leaves degree - m continuous derivatives. Degree 3, multiplicity 3
  // and order 1 give 3 - 2 = 1 knot to remove.
  const int spare = _KnotVector->Multiplicities()[knotRank] - std::max(_KnotVector->GetDegree() - order, 0);
  if (spare > 0) NaturalKnotRemoval(_KnotVector->Knots()[knotRank], spare);
}

void HyxFrFNurbsMultiForm::ContinuityCn(int order, int& badCount, int* badKnots) const {
  const HyxBreaks breaks = HyxBreaksBelow(order, RequiredKnotVector());
  badCount = breaks.Count();
  // The caller's array must hold the whole count. It may be null only if there are no breaks.
  if (badCount > 0) std::ranges::copy(breaks.indices, &HyxRequired(badKnots));
}

void HyxFrFNurbsMultiForm::ChangeKnotVector(const HyxKnotVector* newKnots, int startOrder, int endOrder) {
  const auto to = HyxRequired(newKnots).Knots();
  const double epsilon = _Tolerance->AbsoluteEpsilon();
  const auto isSame = [&](double a, double b) { return std::abs(a - b) <= epsilon; };
  // All steps work on this copy, so a refusal on the way leaves the form as it was.
  HyxFrFNurbsMultiForm changed(*this);
  const auto from = changed.RequiredKnotVector().Knots();
  if (!isSame(from.front(), to.front()) || !isSame(from.back(), to.back()))
    changed.ChangeParametricSpace(to.front(), to.back());
  // Looks at the copy anew with each call: first to tell whether the values already match, then to
  // check the outcome.
  const auto hasNewValues = [&] { return std::ranges::equal(changed._KnotVector->Knots(), to, isSame); };
  changed.ChangeKnotValuesAndMultiplicities(newKnots, hasNewValues(), startOrder, endOrder);
  // With too few control points to keep the derivatives, nothing has happened.
  if (!hasNewValues() || !std::ranges::equal(changed._KnotVector->Multiplicities(), newKnots->Multiplicities()))
    Refuse();

  changed._IndexOffset = newKnots->GetIndexOffset();
  HyxNurbsDirection::operator=(std::move(changed));
  _ControlPoints = std::move(changed._ControlPoints);
  _Weights = std::move(changed._Weights);
}

HyxError* TryChangeKnotVector(HyxFrFNurbsMultiForm* forms, const HyxKnotVector* knots, int startOrder, int endOrder) {
  // Without forms nothing is done, and the answer is null.
  if (!forms) return nullptr;
  return HyxErrorRaisedBy([&] { forms->ChangeKnotVector(knots, startOrder, endOrder); });
}

HyxError* TrySetDegree(HyxFrFNurbsMultiForm* forms, int degree, int leftContinuity, int rightContinuity) {
  if (!forms) return nullptr;
  return HyxErrorRaisedBy([&] { forms->SetDegree(degree, leftContinuity, rightContinuity); });
}
