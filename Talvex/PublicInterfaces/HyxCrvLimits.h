#pragma once
#include "HyxCrvParam.h"
#include "HyxIsoParameter.h"

class HyxSurLimits;
class HyxSurParam;

// An interval of positions on a curve, ends included. It may be empty.
//
// It holds its ends as local positions, and points to the curve's reference without owning it (see HyxCrvParam.h).
// Operations without a tolerance compare positions by arc and then by local parameter, so for them the end of an arc
// comes before the start of the next.
//
// An operation that needs the ends of an empty interval raises HyxTalvexInternalError::GetLimitsOnEmptyBox. The
// variable that receives a result may be one of the other arguments, or this interval.
class HyxCrvLimits {
public:
  HyxCrvLimits() = default;   // empty, with the default reference
  HyxCrvLimits(const HyxCrvLimits& other)
      : _ends(other._empty ? Ends{} : other._ends), _empty(other._empty), _reference(other._reference) {}
  HyxCrvLimits& operator=(const HyxCrvLimits&) = default;
  // The interval from a to b. HyxVerificationOn puts the two in order, and HyxVerificationOff takes a for the low end.
  // Of two HyxCrvParam, a gives the reference.
  HyxCrvLimits(const HyxCrvParam& a, const HyxCrvParam& b, HyxVerificationMode mode)
      : HyxCrvLimits(a.GetParamData(), b.GetParamData(), a.GetReference(), mode) {}
  HyxCrvLimits(const HyxParamData& a, const HyxParamData& b, const HyxCrvParamReference* reference,
               HyxVerificationMode mode)
      : _ends(mode == HyxVerificationOn ? Ends{a, b}.Ordered() : Ends{a, b}), _empty(false), _reference(reference) {}
  // The interval between two global parameters, which may come in either order. An end on a knot goes to the arc
  // inside.
  HyxCrvLimits(double globalA, double globalB, const HyxCrvParamReference*);

  int IsEmpty() const { return _empty; }
  void SetToEmpty() { _empty = true; }
  const HyxCrvParamReference* GetReference() const { return _reference; }
  void SetReference(const HyxCrvParamReference* reference) { _reference = reference; }

  // The getters of one local parameter or arc number never raise. For an empty interval their answers mean nothing.
  double GetLowLocalParam() const { return _ends.low.local; }
  double GetHighLocalParam() const { return _ends.high.local; }
  int GetLowArcNumber() const { return _ends.low.index; }
  int GetHighArcNumber() const { return _ends.high.index; }

  void GetLow(HyxCrvParam& low) const { low = At(RequiredEnds("GetLow").low); }
  void GetHigh(HyxCrvParam& high) const { high = At(RequiredEnds("GetHigh").high); }
  HyxCrvParam GetStartParam() const { return At(RequiredEnds("GetStartParam").low); }
  HyxCrvParam GetEndParam() const { return At(RequiredEnds("GetEndParam").high); }
  // GetLowParam and GetHighParam answer global parameters.
  double GetLowParam() const { return At(RequiredEnds("GetLowParam").low).GetParam(); }
  double GetHighParam() const { return At(RequiredEnds("GetHighParam").high).GetParam(); }
  void GetExtremities(HyxCrvParam& low, HyxCrvParam& high) const;
  void GetExtremities(double& globalLow, double& globalHigh) const;
  void GetLocalExtremities(double& low, double& high, int& lowArc, int& highArc) const;

  // The setters of one end move it to the position, and take the position's reference. They don't check that the ends
  // stay in order. An empty interval becomes that single position.
  void SetLow(const HyxCrvParam& low) {
    SetExtremities(low.GetParamData(), _empty ? low.GetParamData() : _ends.high, low.GetReference());
  }
  void SetHigh(const HyxCrvParam& high) {
    SetExtremities(_empty ? high.GetParamData() : _ends.low, high.GetParamData(), high.GetReference());
  }
  void SetStartParam(const HyxCrvParam& low) { SetLow(low); }
  void SetEndParam(const HyxCrvParam& high) { SetHigh(high); }

  // SetExtremities puts two HyxCrvParam or two global parameters in order, but takes two HyxParamData as they come.
  void SetExtremities(const HyxCrvParam& a, const HyxCrvParam& b) { *this = {a, b, HyxVerificationOn}; }
  void SetExtremities(double globalA, double globalB, const HyxCrvParamReference* reference) {
    *this = {globalA, globalB, reference};
  }
  void SetExtremities(const HyxParamData& low, const HyxParamData& high, const HyxCrvParamReference* reference) {
    *this = {low, high, reference, HyxVerificationOff};
  }

  // Compares the ends exactly, and not the references. All empty intervals are equal.
  int operator==(const HyxCrvLimits& other) const { return _empty == other._empty && (_empty || _ends == other._ends); }
  int operator!=(const HyxCrvLimits& other) const { return !(*this == other); }

  // IsContaining and IsIntersecting answer 0 if an interval is empty. A tolerance widens this interval at both ends,
  // and is measured in global parameters, not in millimetres.
  int IsContaining(const HyxCrvLimits& other) const { return !_empty && !other._empty && _ends.Contains(other._ends); }
  int IsContaining(const HyxCrvParam& position) const { return !_empty && _ends.Contains(position.GetParamData()); }
  int IsContaining(const HyxCrvLimits&, double tolerance) const;
  int IsContaining(const HyxCrvParam&, double tolerance) const;
  int IsIntersecting(const HyxCrvLimits& other) const { return !_empty && !other._empty && _ends.Meets(other._ends); }

  // Tells whether this interval, widened by the tolerance, contains the image of `other` under the map. If it doesn't
  // and the period isn't 0, one shift by whole periods is tried: the one that takes the end of the image that stands
  // out into the period that begins at the low end. If the shifted image fits, the shift is added to `map` and the
  // answer is 1. An empty `other` raises HyxTalvexInternalError::GetLimitsOnEmptyBox, and so does this interval if it
  // is empty and the period isn't 0.
  int IsContaining(const HyxCrvLimits& other, HyxMathTransformation1D& map, double period, double tolerance) const;

  // Answers how far the position lies outside, in parameters; 0 for one inside. It doesn't check that the interval has
  // ends, and for an empty one the answer means nothing.
  double DistanceTo(const HyxCrvParam&) const;

  // Grows just enough to contain the argument. It takes the argument's reference, even that of an empty interval.
  void AddInside(const HyxCrvLimits&);
  void AddInside(const HyxCrvParam&);
  void AddInside(double global) { AddInside(HyxCrvParam(global, _reference)); }

  // Becomes the smallest interval that contains a and b, with any gap between them. It takes the reference of a.
  void SetToUnion(const HyxCrvLimits& a, const HyxCrvLimits& b);
  // Becomes what a and b have in common, which is one position if they only touch. It takes the reference of a.
  void SetToIntersection(const HyxCrvLimits& a, const HyxCrvLimits& b);

  // Maps the global parameters of the ends. The image has its ends in order, and the reference of this interval.
  void ApplyTransformation1D(const HyxMathTransformation1D& map, HyxCrvLimits& image) const;

  // GetEquivalentLimits and GetEquivalentParam stretch `source` onto this interval, and tell where a part of it or a
  // position in it goes. From a source without length, everything goes to the low end. An empty source raises
  // HyxTalvexInternalError::GetLimitsOnEmptyBox. If this interval or the part is empty, a resulting interval is empty,
  // and a resulting position is left unchanged.
  void GetEquivalentLimits(const HyxCrvLimits& source, const HyxCrvLimits& part, HyxCrvLimits& result) const;
  void GetEquivalentParam(const HyxCrvLimits& source, const HyxCrvParam& position, HyxCrvParam& result) const;

  // From a box on a surface, GetEquivalentLimits and GetEquivalentParam stretch one direction of `source` onto this
  // interval: v if `curve` is HyxIsoU, else u. If a box or this interval is empty, they raise
  // HyxTalvexInternalError::GetLimitsOnEmptyBox.
  void GetEquivalentLimits(const HyxSurLimits& source, const HyxSurLimits& part, HyxIsoParameter curve,
                           HyxCrvLimits& result) const;
  void GetEquivalentParam(const HyxSurLimits& source, const HyxSurParam& position, HyxIsoParameter curve,
                          HyxCrvParam& result) const;

private:
  using Ends = HyxParamRange<HyxParamData>;

  [[noreturn, gnu::cold]] static void RaiseEmpty(const char* operation);
  const Ends& RequiredEnds(const char* operation) const {
    if (_empty) RaiseEmpty(operation);
    return _ends;
  }
  HyxCrvParam At(const HyxParamData& position) const { return {position, _reference}; }
  HyxParamRange<double> GlobalEnds(const char* operation = "GetExtremities") const;

  Ends _ends{{0, 0}, {0, 0}};
  bool _empty = true;
  const HyxCrvParamReference* _reference = &HyxDefaultCrvParamReference;   // never owned
};

// Takes b away from a, and gives what is left of a before b and after b. Either may be empty, and both are if a and b
// have different references. With the same reference, an empty a or b raises
// HyxTalvexInternalError::GetLimitsOnEmptyBox.
void BooleanSubstraction(const HyxCrvLimits& a, const HyxCrvLimits& b, HyxCrvLimits& before, HyxCrvLimits& after);

// Writes the arc and the local parameter of each end, as in "(HyxCrvLimits: (1,0) <= Parameter <= (2,0.5))". The stream
// may also be a HyxQelOutput.
std::ostream& operator<<(std::ostream&, const HyxCrvLimits&);
