#pragma once
#include "HyxCrvParam.h"
#include "HyxIsoParameter.h"

class HyxSurLimits;
class HyxSurParam;

// Interval of positions on a curve, ends included. It may be empty.
//
// It holds its ends as local positions. What has no tolerance compares those, by arc and then by local parameter,
// without the reference; so the end of an arc comes before the start of the next. What needs the ends of an empty
// interval raises internal error GetLimitsOnEmptyBox. A result may be one of the arguments, or this interval.
class HyxCrvLimits {
public:
  HyxCrvLimits() = default;   // empty, with the default reference
  HyxCrvLimits(const HyxCrvLimits& other)
      : _ends(other._empty ? Ends{} : other._ends), _empty(other._empty), _reference(other._reference) {}
  HyxCrvLimits& operator=(const HyxCrvLimits&) = default;
  // HyxVerificationOn puts the ends in order. The reference is a's.
  HyxCrvLimits(const HyxCrvParam& a, const HyxCrvParam& b, HyxVerificationMode mode)
      : HyxCrvLimits(a.GetParamData(), b.GetParamData(), a.GetReference(), mode) {}
  HyxCrvLimits(const HyxParamData& a, const HyxParamData& b, const HyxCrvParamReference* reference,
               HyxVerificationMode mode)
      : _ends(mode == HyxVerificationOn ? Ends{a, b}.Ordered() : Ends{a, b}), _empty(false), _reference(reference) {}
  HyxCrvLimits(double globalA, double globalB, const HyxCrvParamReference*);   // in either order

  int IsEmpty() const { return _empty; }
  void SetToEmpty() { _empty = true; }
  const HyxCrvParamReference* GetReference() const { return _reference; }
  void SetReference(const HyxCrvParamReference* reference) { _reference = reference; }

  // These four don't raise; while it is empty they mean nothing.
  double GetLowLocalParam() const { return _ends.low.local; }
  double GetHighLocalParam() const { return _ends.high.local; }
  int GetLowArcNumber() const { return _ends.low.index; }
  int GetHighArcNumber() const { return _ends.high.index; }

  void GetLow(HyxCrvParam& low) const { low = At(RequiredEnds("GetLow").low); }
  void GetHigh(HyxCrvParam& high) const { high = At(RequiredEnds("GetHigh").high); }
  HyxCrvParam GetStartParam() const { return At(RequiredEnds("GetStartParam").low); }
  HyxCrvParam GetEndParam() const { return At(RequiredEnds("GetEndParam").high); }
  double GetLowParam() const { return At(RequiredEnds("GetLowParam").low).GetParam(); }   // global
  double GetHighParam() const { return At(RequiredEnds("GetHighParam").high).GetParam(); }
  void GetExtremities(HyxCrvParam& low, HyxCrvParam& high) const;
  void GetExtremities(double& globalLow, double& globalHigh) const;
  void GetLocalExtremities(double& low, double& high, int& lowArc, int& highArc) const;

  // One end and the reference become the position's; the order of the ends is not checked. An empty interval becomes
  // that position.
  void SetLow(const HyxCrvParam& low) {
    SetExtremities(low.GetParamData(), _empty ? low.GetParamData() : _ends.high, low.GetReference());
  }
  void SetHigh(const HyxCrvParam& high) {
    SetExtremities(_empty ? high.GetParamData() : _ends.low, high.GetParamData(), high.GetReference());
  }
  void SetStartParam(const HyxCrvParam& low) { SetLow(low); }
  void SetEndParam(const HyxCrvParam& high) { SetHigh(high); }

  // Two positions or global parameters may come in either order; local ends are taken as given.
  void SetExtremities(const HyxCrvParam& a, const HyxCrvParam& b) { *this = {a, b, HyxVerificationOn}; }
  void SetExtremities(double globalA, double globalB, const HyxCrvParamReference* reference) {
    *this = {globalA, globalB, reference};
  }
  void SetExtremities(const HyxParamData& low, const HyxParamData& high, const HyxCrvParamReference* reference) {
    *this = {low, high, reference, HyxVerificationOff};
  }

  // Exact; all empty intervals are equal, and references are not compared.
  int operator==(const HyxCrvLimits& other) const { return _empty == other._empty && (_empty || _ends == other._ends); }
  int operator!=(const HyxCrvLimits& other) const { return !(*this == other); }

  // An empty interval neither contains, nor is contained, nor intersects. A tolerance is one of global parameters.
  int IsContaining(const HyxCrvLimits& other) const { return !_empty && !other._empty && _ends.Contains(other._ends); }
  int IsContaining(const HyxCrvParam& position) const { return !_empty && _ends.Contains(position.GetParamData()); }
  int IsContaining(const HyxCrvLimits&, double tolerance) const;
  int IsContaining(const HyxCrvParam&, double tolerance) const;
  int IsIntersecting(const HyxCrvLimits& other) const { return !_empty && !other._empty && _ends.Meets(other._ends); }

  // Whether it contains the image of the other by the map, moved by whole periods if need be; only then is that move
  // added to the map. A period of 0 is none. One move is tried, chosen without the tolerance: it takes the end that
  // stands out into the period that begins at the low end. An empty other raises, and so does this one with a period.
  int IsContaining(const HyxCrvLimits&, HyxMathTransformation1D& map, double period, double tolerance) const;

  // in parameters, 0 inside. It doesn't raise for an empty interval, and means nothing then
  double DistanceTo(const HyxCrvParam&) const;

  // It grows as far as needed. It takes the reference of the argument, of an empty one too.
  void AddInside(const HyxCrvLimits&);
  void AddInside(const HyxCrvParam&);
  void AddInside(double global) { AddInside(HyxCrvParam(global, _reference)); }

  // Both take a's reference. Intervals that touch have one position in common.
  void SetToUnion(const HyxCrvLimits& a, const HyxCrvLimits& b);   // with the gap between them
  void SetToIntersection(const HyxCrvLimits& a, const HyxCrvLimits& b);

  // on the same reference, its ends in order
  void ApplyTransformation1D(const HyxMathTransformation1D&, HyxCrvLimits& image) const;

  // What lies in this interval as the part or position lies in the source, in proportion; the low end for a source
  // without length. An empty source raises. If this interval or the part is empty, so is the resulting interval; a
  // resulting position is left as it was.
  void GetEquivalentLimits(const HyxCrvLimits& source, const HyxCrvLimits& part, HyxCrvLimits& result) const;
  void GetEquivalentParam(const HyxCrvLimits& source, const HyxCrvParam&, HyxCrvParam& result) const;
  // The same from one direction of a box: v for HyxIsoU, else u. Whatever is empty raises.
  void GetEquivalentLimits(const HyxSurLimits& source, const HyxSurLimits& part, HyxIsoParameter,
                           HyxCrvLimits& result) const;
  void GetEquivalentParam(const HyxSurLimits& source, const HyxSurParam&, HyxIsoParameter, HyxCrvParam& result) const;

private:
  using Ends = HyxParamRange<HyxParamData>;

  [[noreturn, gnu::cold]] static void RaiseEmpty(const char* operation);
  const Ends& RequiredEnds(const char* operation) const {
    if (_empty) RaiseEmpty(operation);
    return _ends;
  }
  HyxCrvParam At(const HyxParamData& position) const { return {position, _reference}; }
  HyxParamRange<double> GlobalEnds(const char* operation = "GetExtremities") const;
  // `to`: its own GlobalEnds
  HyxCrvParam Equivalent(const HyxParamRange<double>& from, const HyxParamRange<double>& to, double global) const;

  Ends _ends{{0, 0}, {0, 0}};
  bool _empty = true;
  const HyxCrvParamReference* _reference = &HyxDefaultCrvParamReference;   // never owned
};

// What is left of a before b and after it; each may be empty, and both are when a and b have different references.
// Otherwise an empty a or b raises.
void BooleanSubstraction(const HyxCrvLimits& a, const HyxCrvLimits& b, HyxCrvLimits& before, HyxCrvLimits& after);

// "(HyxCrvLimits: (1,0) <= Parameter <= (2,0.5))". It serves HyxQelOutput too
std::ostream& operator<<(std::ostream&, const HyxCrvLimits&);
