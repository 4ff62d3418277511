// Raising the degree, which is exact, and lowering it, which is a projection.
#include "../SplineMethods/HyxRefinement.h"
#include "HyxMathNurbsMultiForm.h"
#include "HyxQelVersionLevel.h"
#include <algorithm>
#include <climits>

namespace {

// Clamps a degree so that computing with it can't overflow. One that no knot vector can have is still refused
// afterwards.
int Bounded(long long degree) { return static_cast<int>(std::clamp<long long>(degree, -SHRT_MAX, SHRT_MAX)); }

HyxKnotVector WithDegree(HyxKnotVector vector, long long degree) {
  vector.SetDegree(Bounded(degree));
  return vector;
}

}

void HyxMathNurbsMultiForm::IncreaseDegree(int increase) {
  if (increase < 1) return;
  const HyxKnotVector& vector = RequiredKnotVector();
  HyxKnotVector raised = WithDegree(vector, static_cast<long long>(increase) + vector.GetDegree());
  // Under the newer rule the vector starts afresh: it forgets that it was made uniform, or was extended.
  if (!IsRational() && HasLevel(HyxQelVersionLevel_NurbsMultiForm_IncreaseDegreeViaBezierPatches))
    raised = HyxRefinement(raised).FineKnots(vector.IsPeriodic(), vector.GetTolerance());
  Elevate(std::move(raised));
}

void HyxMathNurbsMultiForm::IncreaseDegreeFromOne(int increase) {
  const HyxKnotVector& vector = RequiredKnotVector();
  if (increase > 0 && !IsRational() && vector.GetDegree() == 1 && vector.GetNumberOfArcs() == 1)
    Elevate(WithDegree(vector, 1LL + increase));
}

void HyxMathNurbsMultiForm::DecreaseDegree(int decrease, int leftContinuity, int rightContinuity) {
  const HyxKnotVector& vector = RequiredKnotVector();
  const int lowest = vector.GetNumberOfArcs() > 1 ? 3 : 1;
  HyxKnotVector changed = WithDegree(CopyOnTolerance(vector), std::max(vector.GetDegree() - Bounded(decrease), lowest));
  // If the degree doesn't fall, the curves are their own projection.
  if (changed.GetDegree() >= vector.GetDegree()) Elevate(std::move(changed));
  else ChangeKnotValuesAndMultiplicities(&changed, 1, leftContinuity, rightContinuity);
}

void HyxMathNurbsMultiForm::SetDegree(int degree, int leftContinuity, int rightContinuity) {
  const HyxKnotVector& vector = RequiredKnotVector();
  const int increase = Bounded(degree) - vector.GetDegree();
  if (increase < 0 || vector.IsPeriodic()) DecreaseDegree(-increase, leftContinuity, rightContinuity);
  else if (increase > 0) IncreaseDegree(increase);
}

void HyxMathNurbsMultiForm::Elevate(HyxKnotVector&& raised) {
  HyxRefinement spaces(*_KnotVector);
  spaces.increase = raised.GetDegree() - spaces.degree;
  std::ranges::copy(raised.Multiplicities(), spaces.fine.begin());
  Refine(std::move(raised), spaces);
}
