/*
 * Gives mappings between a reference curve and a second one their shared behaviour, and by itself
 * acts as the identity on a lone reference curve. Here the queries for an equivalent parameter end
 * in GetEquivalentDouble, which clamps to what GetLimits answers; the HyxCrvParam forms then turn
 * the number into a parameter of the target curve. CreateComposition joins two mappings with a
 * common curve: it duplicates one, turns it with Invert where needed and hands it the other
 * through Compose. The setters call RefuseIfOwned before they change a curve.
 */
#include "HyxMapX.h"
#include "HyxAdjustedMapX.h"
#include "HyxCloneManager.h"
#include "HyxCrvLimits.h"
#include "HyxCurve.h"
#include "HyxEdgeCurve.h"
#include "HyxIdentityMapX.h"
#include "HyxMathPolynomX.h"
#include "HyxQelOutput.h"
#include "HyxTalvexError.h"
#include "HyxTolerance.h"

namespace {

bool IsSameParam(const HyxTolerance& tolerance, double a, double b) {
  // The allowed difference grows with the size of a. With a scale of 1 and a unit epsilon of
  // 1e-12, a = 999 allows anything below 1e-9.
  return (std::abs(a) + tolerance.Scale()) * tolerance.UnitEpsilon() > std::abs(a - b);
}

// The curve whose arcs an edge curve has. It is null for a broken edge curve.
const HyxCurve* CurveWithArcs(const HyxCurve* curve) {
  while (const HyxEdgeCurve* const edgeCurve = HyxAsEdgeCurve(curve)) curve = edgeCurve->GetRefCurve();
  return curve;
}

// An end on the boundary of two arcs goes to the arc that lies inside the limits.
void LeaveOutEmptyArcs(const HyxCurve* curve, HyxCrvLimits& limits) {
  if (limits.GetLowArcNumber() == limits.GetHighArcNumber()) return;
  curve = CurveWithArcs(curve);
  if (!curve) return;
  const HyxTolerance& tolerance = curve->GetToleranceObject();
  // The arcs are those of the underlying curve, but the moved ends keep the reference that the
  // limits came with.
  const HyxCrvParamReference* const reference = limits.GetReference();

  // With arcs from 0 to 1 and from 1 to 2, limits that start at 1 on the first arc are moved to
  // the start of the second, so they no longer include an arc of zero length.
  const HyxCrvLimits second = curve->GetInternalMaxLimits(limits.GetLowArcNumber() + 1);
  if (!second.IsEmpty() && IsSameParam(tolerance, limits.GetLowParam(), second.GetLowParam()))
    limits.SetLow({second.GetStartParam().GetParamData(), reference});
  // The low end may just have reached the arc of the high end. Without this test, limits of zero
  // length at a boundary would have their high end moved back to the arc before.
  if (limits.GetLowArcNumber() == limits.GetHighArcNumber()) return;

  const HyxCrvLimits lastButOne = curve->GetInternalMaxLimits(limits.GetHighArcNumber() - 1);
  if (!lastButOne.IsEmpty() && IsSameParam(tolerance, limits.GetHighParam(), lastButOne.GetHighParam()))
    limits.SetHigh({lastButOne.GetEndParam().GetParamData(), reference});
}

// The part of the curve that both mappings cover. The intersection is written into its own first
// operand.
HyxCrvLimits CommonLimits(const HyxMapX& a, const HyxMapX& b, const HyxCurve* curve) {
  HyxCrvLimits common, ofB;
  a.GetLimits(curve, common);
  b.GetLimits(curve, ofB);
  common.SetToIntersection(common, ofB);
  return common;
}

}

HyxMapX::HyxMapX(const HyxMapX* other) : HyxMapX(HyxRequired(other)) {}

HyxMapX& HyxMapX::operator=(const HyxMapX& other) {
  // An owned mapping may take over other values as long as both curves stay the same.
  if (IsOwned() && (other._refCurve != _refCurve || other.GetCurve() != GetCurve())) RefuseIfOwned();
  HyxOwnedPart::operator=(other);
  _refCurve = other._refCurve;
  // The test above compares GetCurve(), not this field, so an owned mapping keeps its own field
  // whatever the other one holds.
  if (!IsOwned()) _edgeCurve = other._edgeCurve;
  return *this;
}

// Duplicates the mapping and redirects the duplicate to the images of both curves. The unique_ptr
// frees the duplicate if a step in between throws; afterwards the caller owns it.
HyxMapX* HyxMapX::Clone(HyxCloneManager& manager) const {
  std::unique_ptr<HyxMapX> copy(&HyxRequired(Duplicate()));
  const auto imageOf = [&](const HyxCurve* curve) {
    return static_cast<const HyxCurve*>(curve ? manager.ComputeImage(const_cast<HyxCurve*>(curve)) : nullptr);
  };
  const HyxCurve* const refCurve = imageOf(copy->GetRefCurve());
  // SetCurves calls RefuseIfOwned, so the curves have to be replaced before the copy gets an
  // owner.
  copy->SetCurves(refCurve, imageOf(copy->GetCurve()));
  return copy.release();
}

void HyxMapX::CopyCommonStreamData(const HyxMapX*, int count, HyxQelStream&) {
  if (count < 1) HyxQelnull();
}

unsigned char HyxMapX::IsStreamable(int, unsigned char& mustStream) const {
  // GetType() decides, so a derived kind that reports another type gets 0 for both answers from
  // this version.
  mustStream = GetType() == SingleCurve;
  return mustStream;
}

// Nothing to store: GetLimits reads the limits from the curve itself.
void HyxMapX::SetLimits(const HyxCurve*, const HyxCrvLimits&) {}

void HyxMapX::GetLimits(const HyxCurve* curve, HyxCrvParam& low, HyxCrvParam& high) const {
  HyxCrvLimits limits;
  GetLimits(curve, limits);
  limits.GetExtremities(low, high);
}

void HyxMapX::GetLimits(const HyxCurve* curve, HyxCrvLimits& limits) const {
  const HyxCurve& refCurve = HyxRequired(_refCurve);
  if (curve != &refCurve) RaiseForeignCurve();
  refCurve.GetMaxLimits(limits);
}

void HyxMapX::GetMappingLimits(const HyxCurve*, double& low, double& high) const {
  low = -HyxMathInfinite;
  high = HyxMathInfinite;
}

// The constant term comes first, so this is 0 + 1 * t, the same in both directions. Unlike
// GetEquivalentDouble, it doesn't clamp. The caller owns the result.
HyxMathFunctionX* HyxMapX::CreateFunctionX(short, unsigned char, const double*) const {
  return new HyxMathLinearX(0, 1);
}

// The curve on which a result lies. Without a second curve that is the starting one; otherwise,
// anything but the reference curve counts as the second curve.
const HyxCurve& HyxMapX::Target(const HyxCurve* from) const {
  const HyxCurve* const curve = GetCurve();
  if (!curve) return HyxRequired(from);
  return HyxRequired(from == _refCurve ? curve : _refCurve);
}

void HyxMapX::GetEquivalentParam(const HyxCurve* from, const HyxCrvParam& position, HyxCrvParam& equivalent,
                                 short refine) const {
  equivalent = Target(from).CreateParam(GetEquivalentDouble(from, position.GetParam(), refine));
}

void HyxMapX::GetApproximateEquivalentParam(const HyxCurve* from, const HyxCrvParam& position, const double& tolerance,
                                            HyxCrvParam& equivalent) const {
  equivalent = Target(from).CreateParam(GetApproximateEquivalentDouble(from, position.GetParam(), tolerance));
}

double HyxMapX::GetEquivalentDouble(const HyxCurve* from, double param, short) const {
  HyxCrvLimits limits;
  GetLimits(from, limits);
  // With limits from 0 to 10, 4 stays 4 and 12 becomes 10.
  return Clamp(param, limits.GetLowParam(), limits.GetHighParam());
}

double HyxMapX::GetApproximateEquivalentDouble(const HyxCurve* from, double param, const double&) const {
  // The tolerance has no influence here: the refined answer is given instead.
  return GetEquivalentDouble(from, param, 1);
}

// Without a second curve, the reference curve leads to null and null leads to the reference curve.
const HyxCurve* HyxMapX::OtherCurve(const HyxCurve* curve) const {
  if (curve == _refCurve) return GetCurve();
  if (curve != GetCurve()) RaiseForeignCurve();
  return _refCurve;
}

// The answer is a place, not just a yes or no: CreateComposition compares the places of two curves
// to tell whether they differ.
short HyxMapX::IsContaining(const HyxCurve* curve) const { return curve == _refCurve; }

HyxMapX* HyxMapX::SetCurve(const HyxCurve* old, const HyxCurve* replacement, const HyxMathTransformation1D*) {
  if (old != _refCurve) RaiseForeignCurve();
  RefuseIfOwned();
  _refCurve = replacement;
  return this;
}

void HyxMapX::SetCurves(const HyxCurve* refCurve, const HyxCurve*) {
  RefuseIfOwned();
  // Null keeps the present reference curve, which Clone relies on when there is none to replace.
  if (refCurve) _refCurve = refCurve;
}

// With two curves in each mapping and one in common, the result leads from the unshared curve of
// this mapping to the unshared curve of the other. If this maps A to B and the other, of a higher
// kind, B to C, the duplicate of the other is inverted to C to B, composed to C to A and inverted
// again to A to C. The caller owns the result.
HyxMapX* HyxMapX::CreateComposition(const HyxMapX* other) const {
  if (HyxRequired(other).IsAdjustedMapXType())
    return CreateComposition(static_cast<const HyxAdjustedMapX*>(other)->_wrapped);

  // The kind with the higher number takes over the other one, whose correspondence it can hold.
  const bool startsFromOther = other->GetType() > GetType();
  const HyxMapX& operand = startsFromOther ? *this : *other;
  std::unique_ptr<HyxMapX> composed((startsFromOther ? other : this)->Duplicate());

  const short placeOfRefCurve = composed->IsContaining(operand.GetRefCurve());
  const short placeOfCurve = composed->IsContaining(operand.GetCurve());
  if (!placeOfRefCurve && !placeOfCurve) RaiseForeignCurve();
  // Both mappings join the same two curves, so there is no third one to reach. The result keeps
  // the curves of this mapping, each with the limits common to both, and adds up the two gaps.
  if (placeOfRefCurve && placeOfCurve && placeOfRefCurve != placeOfCurve) {
    return new HyxIdentityMapX(_refCurve, CommonLimits(*this, *other, _refCurve), GetCurve(),
                               CommonLimits(*this, *other, GetCurve()), GetMaxGap() + other->GetMaxGap());
  }

  const HyxCurve* const common = placeOfCurve ? operand.GetCurve() : operand.GetRefCurve();
  // Compose continues from the second curve, so the common one must not be the reference curve.
  if (composed->GetRefCurve() == common) composed->Invert();
  // A mapping of one curve leads back to that curve, so there is nothing to add.
  if (operand.GetCurve()) composed->Compose(&operand, common);
  if (startsFromOther) composed->Invert();
  return composed.release();
}

void HyxMapX::Dump(HyxQelOutput& output) const {
  if (GetType() == SingleCurve) output << " === HyxSinglelMapX ===\n";
  if (_edgeCurve) output << " MpXsing : EdgeCurve  : " << _edgeCurve->GetPersistentTag() << "\n";
  if (_refCurve) output << " MpXsing : RefCurve  : " << _refCurve->GetPersistentTag() << "\n";
}

void HyxMapX::GetExtremityLimit(const HyxCurve* curve, double low, double high, HyxCrvLimits& limits) {
  limits.SetExtremities(low, high, HyxRequired(curve).GetParamReference());
  LeaveOutEmptyArcs(curve, limits);
}

void HyxMapX::GetExtremityParams(const HyxCurve* curve, double low, double high, HyxCrvParam& lowEnd,
                                 HyxCrvParam& highEnd) {
  HyxCrvLimits limits;
  GetExtremityLimit(curve, low, high, limits);
  limits.GetExtremities(lowEnd, highEnd);
  // Keeps lowEnd with low on a falling range: for low = 5 and high = 2, lowEnd is the end at 5.
  if (low > high) std::swap(lowEnd, highEnd);
}

void HyxMapX::RaiseForeignCurve(const char* file, int line) {
  HyxTalvexInputError::Raise(
      {HyxTalvexInputError::InvalidInputCurveDoesNotBelongToEdgeCurve, "GeoObInCurveNotInMapping", file, line});
}

// Shares its error code with RaiseForeignCurve; the message is what tells the two apart. A
// conversion raises it when a mapping offers no function for the wanted direction.
void HyxMapX::RaiseNoWayBack(const char* file, int line) {
  HyxTalvexInputError::Raise(
      {HyxTalvexInputError::InvalidInputCurveDoesNotBelongToEdgeCurve, "GeoObInMappingWithoutWayBack", file, line});
}
