#pragma once
#include "HyxIsoParameter.h"
#include "HyxMathConstants.h"
#include "HyxSurParam.h"
#include <utility>

class HyxCrvLimits;
class HyxCrvParam;
class HyxQelStreamImpl;
struct HyxMathBox2D;

// Box of positions on a surface, its border included. It may be empty.
//
// Unlike HyxCrvLimits it holds global bounds, and needs its reference only to give or take local positions. What needs
// the bounds of an empty box raises internal error GetLimitsOnEmptyBox. A result may be one of the arguments, or this
// box.
class HyxSurLimits {
public:
  HyxSurLimits() = default;   // empty, with the default reference
  // From two corners. Any mode but HyxVerificationOff puts the bounds of each direction in order.
  HyxSurLimits(const HyxMathPoint2D& a, const HyxMathPoint2D& b, const HyxSurParamReference* reference,
               HyxVerificationMode mode)
      : _u{a.x, b.x}, _v{a.y, b.y}, _empty(false), _reference(reference) {
    if (mode != HyxVerificationOff) _u = _u.Ordered(), _v = _v.Ordered();
  }
  HyxSurLimits(const HyxParamData& aU, const HyxParamData& aV, const HyxParamData& bU, const HyxParamData& bV,
               const HyxSurParamReference* reference, HyxVerificationMode mode)
      : HyxSurLimits(HyxSurParam(aU, aV, reference), HyxSurParam(bU, bV, reference), mode) {}
  HyxSurLimits(const HyxSurParam& a, const HyxSurParam& b, HyxVerificationMode mode)
      : HyxSurLimits{a.GetParams(), b.GetParams(), a.GetReference(), mode} {}

  int IsEmpty() const { return _empty; }
  void SetToEmpty() { _empty = true; }
  const HyxSurParamReference* GetReference() const { return _reference; }
  void SetReference(const HyxSurParamReference* reference) { _reference = reference; }

  // Global bounds.
  // reversed ones as they are, with a line on the error channel
  void GetExtremities(double& lowU, double& lowV, double& highU, double& highV) const;
  void GetMiddle(double& u, double& v) const;
  void Get2DBox(HyxMathBox2D&) const;   // empty for an empty one

  // The corners as local positions. The reference converts both at once, so that one on a border between patches lies
  // on the patch inside the box.
  void GetLocalExtremities(double& lowU, double& lowV, double& highU, double& highV, int& lowPatchU, int& lowPatchV,
                           int& highPatchU, int& highPatchV) const;
  void GetExtremities(HyxSurParam& low, HyxSurParam& high) const;
  // the reference is told the stream
  void GetExtremitiesForStream(HyxSurParam& low, HyxSurParam& high, HyxQelStreamImpl&) const;
  void GetLow(HyxSurParam&) const;
  void GetHigh(HyxSurParam&) const;
  // below the level SurLimits_StabiliseGetParam, these two convert their corner on its own
  HyxSurParam GetStartParam() const;
  HyxSurParam GetEndParam() const;

  // All store what they are given, in order or not.
  void SetExtremities(double lowU, double lowV, double highU, double highV, const HyxSurParamReference* reference) {
    *this = {{lowU, lowV}, {highU, highV}, reference, HyxVerificationOff};
  }
  void SetExtremities(const HyxParamData& lowU, const HyxParamData& lowV, const HyxParamData& highU,
                      const HyxParamData& highV, const HyxSurParamReference* reference) {
    *this = {lowU, lowV, highU, highV, reference, HyxVerificationOff};
  }
  // One corner and the reference become the position's. An empty box becomes that position.
  void SetLow(const HyxSurParam&);
  void SetHigh(const HyxSurParam&);
  void SetStartParam(const HyxSurParam& low) { SetLow(low); }
  void SetEndParam(const HyxSurParam& high) { SetHigh(high); }

  // All empty boxes are equal, and references are not compared.
  // exact
  int operator==(const HyxSurLimits& other) const {
    return _empty == other._empty && (_empty || (_u == other._u && _v == other._v));
  }
  int operator!=(const HyxSurLimits& other) const { return !(*this == other); }
  // within HyxFunctionEpsg
  unsigned char IsEqualU(const HyxSurLimits& other) const { return IsEqualIn(&HyxSurLimits::_u, other); }
  unsigned char IsEqualV(const HyxSurLimits& other) const { return IsEqualIn(&HyxSurLimits::_v, other); }

  // An empty box neither contains, nor is contained, nor intersects.
  int IsContaining(const HyxSurLimits& other) const {
    return !_empty && !other._empty && _u.Contains(other._u) && _v.Contains(other._v);
  }
  int IsContaining(const HyxSurLimits& other, double tolerance) const { return Widened(tolerance).IsContaining(other); }
  int IsContaining(const HyxSurParam& position) const {
    return !_empty && _u.Contains(position.GetParamU()) && _v.Contains(position.GetParamV());
  }
  int IsContaining(const HyxSurParam& position, double tolerance) const {
    return Widened(tolerance).IsContaining(position);
  }
  unsigned char Contains(const HyxSurParam& position) const { return IsContaining(position) != 0; }
  int IsIntersecting(const HyxSurLimits& other) const {
    return !_empty && !other._empty && _u.Meets(other._u) && _v.Meets(other._v);
  }
  // each is widened by it
  int IsIntersecting(const HyxSurLimits& other, double tolerance) const {
    return Widened(tolerance).IsIntersecting(other.Widened(tolerance));
  }

  // Whether it contains the image of the other by the map, moved by whole periods if need be: as HyxCrvLimits does, in
  // u and then also in v.
  int IsContaining(const HyxSurLimits&, HyxMathTransformation2D& map, double periodU, double periodV,
                   double tolerance) const;

  // It grows as far as needed. It takes the reference of the argument only if one of the two is empty.
  void AddInside(const HyxSurLimits&);
  void AddInside(const HyxMathPoint2D& global);
  void AddInside(const HyxSurParam&);

  // it keeps its reference; if one of the two is empty, it is a copy of the other
  void SetToUnion(const HyxSurLimits& a, const HyxSurLimits& b);
  // with a's reference. Boxes that touch have their border in common
  void SetToIntersection(const HyxSurLimits& a, const HyxSurLimits& b);

  // the box around its four corners, on the same reference
  void ApplyTransformation2D(const HyxMathTransformation2D&, HyxSurLimits& image) const;

  // What lies in this box as the position lies in the source, in proportion; the low bound in a direction in which the
  // source has no length. left as it was if a box is empty
  void GetEquivalentParam(const HyxSurLimits& source, const HyxSurParam&, HyxSurParam& result) const;
  // The same from a curve: the result is the base, moved in v for HyxIsoU, in u for HyxIsoV. Whatever is empty raises.
  void GetEquivalentParam(const HyxCrvLimits& source, const HyxCrvParam&, HyxIsoParameter, const HyxSurParam& base,
                          HyxSurParam& result) const;

private:
  using Range = HyxParamRange<double>;

  void RequireBounds(const char* operation) const;
  // low, high
  std::pair<HyxSurParam, HyxSurParam> LocalCorners(const char* operation, HyxQelStreamQelImpl* = nullptr) const;
  bool IsEqualIn(Range HyxSurLimits::*direction, const HyxSurLimits&) const;
  HyxSurLimits Widened(double margin) const {
    HyxSurLimits wide = *this;
    wide._u = _u.Widened(margin), wide._v = _v.Widened(margin);
    return wide;
  }

  Range _u, _v;   // nobody reads them while it is empty
  bool _empty = true;
  const HyxSurParamReference* _reference = &HyxDefaultSurParamReference;   // never owned
};

// "HyxSurLimits:{(1,0)<u<(2,0.5) & (1,0)<v<(1,3)}": patches and local parameters. It serves HyxQelOutput too.
std::ostream& operator<<(std::ostream&, const HyxSurLimits&);
