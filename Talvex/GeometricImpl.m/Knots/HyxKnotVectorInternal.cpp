/*
 * Changes, checks and reads the private state of a knot vector on behalf of other code. An object
 * carries two switches, for the gaps between knots and for the greatest number of knots, and
 * SetInactiveCheck turns them off for later calls on that object. New knots pass through a
 * HyxKnotDraft into Fill, while Scale works in place; either way the bases and flat knots of the
 * old values are dropped or invalidated. The current arc can also be reached through a curve or
 * surface that has a knot vector.
 */
#include "HyxKnotVectorInternal.h"
#include "HyxCurve.h"
#include "HyxKnotBases.h"
#include "HyxKnotDraft.h"
#include "HyxSurface.h"
#include <climits>

namespace {

const HyxKnotVector* KnotsOf(const HyxCurve* curve) { return curve ? curve->GetKnotVector() : nullptr; }

const HyxKnotVector* KnotsOf(const HyxSurface* surface, bool alongU) {
  if (!surface) return nullptr;
  return alongU ? surface->GetKnotVectorU() : surface->GetKnotVectorV();
}

}

void HyxKnotVectorInternal::SetInactiveCheck(int check) {
  if (check == KnotGapCheck) _ChecksGaps = false;
  if (check == MaxKnotsCountCheck) _ChecksMaxCount = false;
}

void HyxKnotVectorInternal::SetUniformKnotVector(HyxKnotVector& vector, int degree, int isPeriodic, int arcCount,
                                                 double start, double step, int indexOffset) const {
  vector.Fill(HyxKnotDraft::Uniform(degree, isPeriodic, arcCount, start, step, indexOffset, _ChecksMaxCount),
              _ChecksGaps, _ChecksMaxCount);
  // Fill may keep the memory of the bases when degree and number of knots are unchanged; this
  // frees it.
  DelOptimizationData(vector);
}

void HyxKnotVectorInternal::SetNonUniformKnotVector(HyxKnotVector& vector, int degree, int isPeriodic, int knotCount,
                                                    const double* knots, const int* multiplicities,
                                                    int indexOffset) const {
  HyxKnotDraft draft =
      HyxKnotDraft::Given(degree, isPeriodic, knotCount, knots, multiplicities, indexOffset, _ChecksMaxCount);
  // Given has to run first, since it checks the pointers and the number of knots that this search
  // relies on. The range is symmetric, so -32768 is refused too.
  const auto isBeyond16Bits = [](int value) { return value < -SHRT_MAX || value > SHRT_MAX; };
  if (std::any_of(multiplicities, multiplicities + knotCount, isBeyond16Bits)) HyxQelnull();
  vector.Fill(draft, _ChecksGaps, _ChecksMaxCount);
}

void HyxKnotVectorInternal::MarkUniform(HyxKnotVector& vector) { vector._IsUniform = true; }

void HyxKnotVectorInternal::CheckGaps(const HyxKnotVector& vector, double factor) {
  // Tests the gaps as they would be after scaling, against the constant LeastGap of this class and
  // not against the tolerance of the vector.
  const auto areTooClose = [&](double a, double b) {
    return !HyxKnotDraft::AreApart(factor * a, factor * b, LeastGap);
  };
  const std::span<const double> knots = vector.Knots();
  if (std::ranges::adjacent_find(knots, areTooClose) != knots.end())
    HyxTalvexInputError::Raise(HyxTalvexInputError::NonIncreasingValues, "Knots");
}

void HyxKnotVectorInternal::Scale(HyxKnotVector& vector, double factor) {
  // Raises before the first knot is changed, so a refused factor leaves the vector whole.
  // Multiplicities and flags don't depend on the scale and stay.
  CheckGaps(vector, factor);
  for (double& knot : vector._Arrays.Knots()) knot *= factor;
  vector._FlatKnots.reset();
  vector._Bases.reset();
}

HyxError* HyxKnotVectorInternal::ControlKnotVector(HyxKnotVector& vector, int deleteOnError,
                                                   const HyxTolerance* tolerance, int useSmallEpsilon) const {
  const HyxTolerance& used = tolerance ? *tolerance : vector.GetTolerance();
  HyxError* const error = HyxErrorRaisedBy([&] {
    HyxKnotDraft::Check(vector, HyxKnotDraft::LeastGap(used, _ChecksGaps, useSmallEpsilon), _ChecksMaxCount);
  });
  // The empty draft leaves a vector without knots, of degree 0 and with no control points.
  if (error && deleteOnError) vector.Take({}, 0);
  return error;
}

// Takes a const vector because bases and flat knots only follow from its knots; its value stays
// the same.
void HyxKnotVectorInternal::DelOptimizationData(const HyxKnotVector& vector) {
  vector._Bases.reset();
  vector._FlatKnots.reset();
}

// Lets CheckDomain accept the vector on [0, 1] in a scaled model.
void HyxKnotVectorInternal::SetNotScaledKnotVector(HyxKnotVector& vector) { vector._IsNotScaled = true; }

bool HyxKnotVectorInternal::GetCurrentArcCache(const HyxKnotVector& vector, short& arc) {
  arc = vector._CurrentArc;
  return true;
}

bool HyxKnotVectorInternal::GetCurrentArcCache(const HyxCurve* curve, short& arc) {
  // Without a curve or a knot vector the result is false and arc keeps its value.
  const HyxKnotVector* const vector = KnotsOf(curve);
  return vector && GetCurrentArcCache(*vector, arc);
}

bool HyxKnotVectorInternal::GetCurrentArcCache(const HyxSurface* surface, bool alongU, short& arc) {
  const HyxKnotVector* const vector = KnotsOf(surface, alongU);
  return vector && GetCurrentArcCache(*vector, arc);
}

void HyxKnotVectorInternal::SetCurrentArcCache(const HyxKnotVector& vector, short arc) { vector.SetCurrentArc(arc); }

void HyxKnotVectorInternal::SetCurrentArcCache(const HyxCurve* curve, short arc) {
  if (const HyxKnotVector* const vector = KnotsOf(curve)) vector->SetCurrentArc(arc);
}

void HyxKnotVectorInternal::SetCurrentArcCache(const HyxSurface* surface, bool alongU, short arc) {
  if (const HyxKnotVector* const vector = KnotsOf(surface, alongU)) vector->SetCurrentArc(arc);
}
