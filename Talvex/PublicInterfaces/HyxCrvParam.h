#pragma once
#include "HyxCrvParamReference.h"
#include "HyxMathConstants.h"
#include "HyxQelnull.h"
#include <cmath>
#include <iosfwd>

class HyxCrvLimits;
struct HyxMathTransformation1D;

// A position on a curve. A curve is made of arcs, and a position holds the number of an arc and a local parameter
// within it. The global parameter is one number that runs along all arcs. The curve's reference converts between the
// two; a position points to that reference without owning it, and can't convert any more once the curve is gone.
//
// Every operation that takes or gives a global parameter asks the reference. A null reference raises HyxFatalError, and
// the default one HyxTalvexInternalError::NotValuableParameter; the position then stays as it was. A position checks
// neither its arc number nor whether it lies within the limits of its curve.
class HyxCrvParam {
public:
  // The local parameter 0 on arc 1, with the default reference, which belongs to no curve.
  HyxCrvParam() = default;
  HyxCrvParam(const HyxParamData& position, const HyxCrvParamReference* reference)
      : _position(position), _reference(reference) {}
  HyxCrvParam(int arc, double local, const HyxCrvParam& onSameCurve)
      : HyxCrvParam({local, arc}, onSameCurve._reference) {}
  HyxCrvParam(double global, const HyxCrvParamReference* reference) : _reference(reference) {
    HyxRequired(reference).ComputeLocalPosition(global, _position);
  }
  HyxCrvParam(double global, const HyxCrvParam& onSameCurve) : HyxCrvParam(global, onSameCurve._reference) {}
  // The position at a ratio of the way from a to b, measured in parameters. The ratio 0 gives exactly a, 1 exactly b,
  // and one outside [0, 1] a position beyond them. If a and b lie on one arc, the result always has that arc's number.
  HyxCrvParam(double ratio, const HyxCrvParam& a, const HyxCrvParam& b);
  // The position at a ratio of the limits, measured in parameters. The ratio 0 gives exactly the low end, 1 exactly the
  // high end, and one outside [0, 1] a position beyond them. Empty limits raise
  // HyxTalvexInternalError::GetLimitsOnEmptyBox.
  HyxCrvParam(double ratio, const HyxCrvLimits&);

  double GetLocalParam() const { return _position.local; }
  void SetLocalParam(double local) { _position.local = local; }
  int GetArcNumber() const { return _position.index; }
  void SetArcNumber(int arc) { _position.index = arc; }
  const HyxParamData& GetParamData() const { return _position; }
  const HyxCrvParamReference* GetReference() const { return _reference; }
  void SetReference(const HyxCrvParamReference* reference) { _reference = reference; }

  // Each SetParam does what the constructor with the same arguments does. A global parameter alone is converted by the
  // reference that the position has.
  void SetParam(const HyxCrvParam& other) { *this = other; }
  void SetParam(const HyxParamData& position, const HyxCrvParamReference* reference) { *this = {position, reference}; }
  void SetParam(double global) { SetParam(global, _reference); }
  void SetParam(double global, const HyxCrvParamReference* reference) { *this = {global, reference}; }
  void SetParam(double ratio, const HyxCrvParam& a, const HyxCrvParam& b) { *this = {ratio, a, b}; }
  void SetParam(double ratio, const HyxCrvLimits& limits) { *this = {ratio, limits}; }

  // Answers the global parameter.
  double GetParam() const { return HyxRequired(_reference).ComputeGlobalParam(_position); }

  // Two positions are equal if they lie on the same arc, less than HyxFunctionEpsilon apart. So the end of an arc is
  // not equal to the start of the next. Whether they belong to the same curve is not checked.
  int operator==(const HyxCrvParam& other) const {
    return GetArcNumber() == other.GetArcNumber() &&
           (GetLocalParam() == other.GetLocalParam() || std::abs(GetParam() - other.GetParam()) < HyxFunctionEpsilon());
  }
  int operator!=(const HyxCrvParam& other) const { return !(*this == other); }

  // Positions are ordered by arc, then by local parameter. Unlike ==, this is exact and never asks the reference.
  int operator<(const HyxCrvParam& other) const { return _position < other._position; }
  int operator<=(const HyxCrvParam& other) const { return _position <= other._position; }
  int operator>(const HyxCrvParam& other) const { return _position > other._position; }
  int operator>=(const HyxCrvParam& other) const { return _position >= other._position; }

  // The operators -, += and * work on global parameters. This position's reference converts all of them, also that of
  // the other position.
  double operator-(const HyxCrvParam& other) const {
    return HyxRequired(_reference).SubstractLocalParam(_position, other._position);
  }
  HyxCrvParam& operator+=(double increment);
  HyxCrvParam operator*(const HyxMathTransformation1D&) const;

protected:
  HyxCrvParam(const HyxCrvParamReference* reference, int arc, double local) : HyxCrvParam({local, arc}, reference) {}
  HyxCrvParam(const HyxParamData& position, const void*, const HyxCrvParamReference* reference)
      : HyxCrvParam(position, reference) {}

private:
  HyxParamData _position;
  const HyxCrvParamReference* _reference = &HyxDefaultCrvParamReference;   // never owned
};

// Writes the arc and the local parameter, as in "(2,0.5)". The stream may also be a HyxQelOutput.
std::ostream& operator<<(std::ostream&, const HyxCrvParam&);
