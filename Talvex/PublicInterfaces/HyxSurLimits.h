#pragma once
#include "HyxIsoParameter.h"
#include "HyxMathConstants.h"
#include "HyxSurParam.h"
#include <utility>

class HyxCrvLimits;
class HyxCrvParam;
class HyxQelStreamImpl;
struct HyxMathBox2D;

// A box of positions on a surface: a range in u and a range in v, border included. It may be empty.
//
// Unlike HyxCrvLimits it holds its bounds as global parameters. It points to the surface's reference without owning it
// (see HyxSurParam.h), and needs that only to give or take local positions.
//
// An operation that needs the bounds of an empty box raises HyxTalvexInternalError::GetLimitsOnEmptyBox. The variable
// that receives a result may be one of the other arguments, or this box.
class HyxSurLimits {
public:
  HyxSurLimits() = default;   // empty, with the default reference
  // The box between the corners a and b, given as global parameters or as positions. HyxVerificationOff takes a for the
  // low corner, and any other mode puts the bounds of each direction in order. Of two HyxSurParam, a gives the
  // reference.
  HyxSurLimits(const HyxMathPoint2D& a, const HyxMathPoint2D& b, const HyxSurParamReference* reference,
               HyxVerificationMode mode)
      : _u{a.x, b.x}, _v{a.y, b.y}, _empty(false), _reference(reference) {
    if (mode != HyxVerificationOff) {
      _u = _u.Ordered();
      _v = _v.Ordered();
    }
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

  // Gives the global bounds. Bounds that are out of order are given as they are, with a line on the error channel.
  void GetExtremities(double& lowU, double& lowV, double& highU, double& highV) const;
  // Gives the global parameters of the centre.
  void GetMiddle(double& u, double& v) const;
  // Gives the global bounds, with u as x and v as y. For empty limits it gives an empty box, and raises nothing.
  void Get2DBox(HyxMathBox2D&) const;

  // GetLocalExtremities, GetExtremities, GetLow and GetHigh give corners as local positions. The reference converts
  // both corners together, so that a corner on a border between patches lies on the patch inside the box.
  void GetLocalExtremities(double& lowU, double& lowV, double& highU, double& highV, int& lowPatchU, int& lowPatchV,
                           int& highPatchU, int& highPatchV) const;
  void GetExtremities(HyxSurParam& low, HyxSurParam& high) const;
  void GetLow(HyxSurParam& low) const;
  void GetHigh(HyxSurParam& high) const;
  // Gives the corners as they are to be written to the stream, on which the reference may base its choice of patches.
  void GetExtremitiesForStream(HyxSurParam& low, HyxSurParam& high, HyxQelStreamImpl&) const;
  // GetStartParam answers the corner that GetLow gives, and GetEndParam that of GetHigh. Only under an operator that
  // runs below the level HyxQelVersionLevel_SurLimits_StabiliseGetParam do they convert their corner on its own.
  HyxSurParam GetStartParam() const;
  HyxSurParam GetEndParam() const;

  // SetExtremities stores the bounds as they come, in order or not. Those given as numbers are global parameters.
  void SetExtremities(double lowU, double lowV, double highU, double highV, const HyxSurParamReference* reference) {
    *this = {{lowU, lowV}, {highU, highV}, reference, HyxVerificationOff};
  }
  void SetExtremities(const HyxParamData& lowU, const HyxParamData& lowV, const HyxParamData& highU,
                      const HyxParamData& highV, const HyxSurParamReference* reference) {
    *this = {lowU, lowV, highU, highV, reference, HyxVerificationOff};
  }
  // The setters of one corner move it to the position, and take the position's reference. They don't check that the
  // bounds stay in order. An empty box becomes that single position.
  void SetLow(const HyxSurParam&);
  void SetHigh(const HyxSurParam&);
  void SetStartParam(const HyxSurParam& low) { SetLow(low); }
  void SetEndParam(const HyxSurParam& high) { SetHigh(high); }

  // Compares the bounds exactly, and not the references. All empty boxes are equal.
  int operator==(const HyxSurLimits& other) const {
    return _empty == other._empty && (_empty || (_u == other._u && _v == other._v));
  }
  int operator!=(const HyxSurLimits& other) const { return !(*this == other); }
  // IsEqualU and IsEqualV compare the bounds of one direction, within the tolerance. All empty boxes are equal.
  unsigned char IsEqualU(const HyxSurLimits& other, double tolerance = HyxFunctionEpsg()) const {
    return IsEqualIn(&HyxSurLimits::_u, other, tolerance);
  }
  unsigned char IsEqualV(const HyxSurLimits& other, double tolerance = HyxFunctionEpsg()) const {
    return IsEqualIn(&HyxSurLimits::_v, other, tolerance);
  }

  // IsContaining, Contains and IsIntersecting answer 0 if a box is empty. A tolerance widens this box on all sides, and
  // is measured in global parameters, not in millimetres.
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
  // Both boxes are widened by the tolerance, so they may lie twice that far apart.
  int IsIntersecting(const HyxSurLimits& other, double tolerance) const {
    return Widened(tolerance).IsIntersecting(other.Widened(tolerance));
  }

  // Tells whether this box, widened by the tolerance, contains the image of `other` under the map. If it doesn't, the
  // image is shifted by whole periods in u, and if that is not enough, in v as well; a period of 0 allows no shift.
  // Each shift takes the bound of the image that stands out into the period that begins at this box's low bound. If the
  // shifted image fits, the shifts are added to `map` and the answer is 1. An empty `other` raises
  // HyxTalvexInternalError::GetLimitsOnEmptyBox, and so does this box if it is empty and a period isn't 0.
  int IsContaining(const HyxSurLimits& other, HyxMathTransformation2D& map, double periodU, double periodV,
                   double tolerance) const;

  // Grows just enough to contain the argument. It takes the argument's reference only if this box or the argument is
  // empty.
  void AddInside(const HyxSurLimits&);
  void AddInside(const HyxMathPoint2D& global);
  void AddInside(const HyxSurParam&);

  // Becomes the smallest box that contains a and b, and keeps its own reference. But if one of the two is empty, it
  // becomes a copy of the other, reference included.
  void SetToUnion(const HyxSurLimits& a, const HyxSurLimits& b);
  // Becomes what a and b have in common, which is a piece of border if they only touch. It takes the reference of a.
  void SetToIntersection(const HyxSurLimits& a, const HyxSurLimits& b);

  // Gives the smallest box around the images of the four corners, with the reference of this box.
  void ApplyTransformation2D(const HyxMathTransformation2D& map, HyxSurLimits& image) const;

  // Stretches `source` onto this box, and tells where a position in it goes. In a direction in which the source has no
  // length, that is the low bound. If either box is empty, `result` is left unchanged.
  void GetEquivalentParam(const HyxSurLimits& source, const HyxSurParam& position, HyxSurParam& result) const;
  // Stretches an interval of a curve onto one direction of this box, and tells where a position in it goes: onto v if
  // `curve` is HyxIsoU, and onto u if it is HyxIsoV. The result has its other parameter and its reference from `base`,
  // and is `base` itself for HyxIsoNone. An empty interval or box raises HyxTalvexInternalError::GetLimitsOnEmptyBox.
  void GetEquivalentParam(const HyxCrvLimits& source, const HyxCrvParam& position, HyxIsoParameter curve,
                          const HyxSurParam& base, HyxSurParam& result) const;

private:
  using Range = HyxParamRange<double>;

  void RequireBounds(const char* operation) const;
  // Answers the low corner first.
  std::pair<HyxSurParam, HyxSurParam> LocalCorners(const char* operation, HyxQelStreamQelImpl* = nullptr) const;
  bool IsEqualIn(Range HyxSurLimits::*direction, const HyxSurLimits&, double tolerance) const;
  HyxSurLimits Widened(double margin) const {
    HyxSurLimits wide = *this;
    wide._u = _u.Widened(margin);
    wide._v = _v.Widened(margin);
    return wide;
  }

  Range _u, _v;   // nobody reads them while it is empty
  bool _empty = true;
  const HyxSurParamReference* _reference = &HyxDefaultSurParamReference;   // never owned
};

// Writes the patch and the local parameter of each bound, as in "HyxSurLimits:{(1,0)<u<(2,0.5) & (1,0)<v<(1,3)}". The
// stream may also be a HyxQelOutput.
std::ostream& operator<<(std::ostream&, const HyxSurLimits&);
