#pragma once
#include "HyxCrvParamReference.h"
#include "HyxMathConstants.h"
#include "HyxQelnull.h"
#include <cmath>
#include <iosfwd>

class HyxCrvLimits;
struct HyxMathTransformation1D;

// A position on a curve: an arc, a parameter within it, and the reference that knows the global parameter of the two.
//
// Whatever takes or gives a global parameter asks the reference: a null one is fatal, and the default one raises
// internal error NotValuableParameter. The position then stays as it was. Arc numbers are the reference's to check.
class HyxCrvParam {
public:
  HyxCrvParam() = default;   // 0 on arc 1, with the default reference
  HyxCrvParam(const HyxParamData& position, const HyxCrvParamReference* reference)
      : _position(position), _reference(reference) {}
  HyxCrvParam(int arc, double local, const HyxCrvParam& onSameCurve)
      : HyxCrvParam({local, arc}, onSameCurve._reference) {}
  HyxCrvParam(double global, const HyxCrvParamReference* reference) : _reference(reference) {
    HyxRequired(reference).ComputeLocalPosition(global, _position);
  }
  HyxCrvParam(double global, const HyxCrvParam& onSameCurve) : HyxCrvParam(global, onSameCurve._reference) {}
  // At a ratio: 0 is exactly a or the low end, 1 exactly b or the high end; below 0 and above 1 it lies beyond them.
  // Empty limits raise.
  HyxCrvParam(double ratio, const HyxCrvParam& a, const HyxCrvParam& b);
  HyxCrvParam(double ratio, const HyxCrvLimits&);

  double GetLocalParam() const { return _position.local; }
  void SetLocalParam(double local) { _position.local = local; }
  int GetArcNumber() const { return _position.index; }
  void SetArcNumber(int arc) { _position.index = arc; }
  const HyxParamData& GetParamData() const { return _position; }
  const HyxCrvParamReference* GetReference() const { return _reference; }
  void SetReference(const HyxCrvParamReference* reference) { _reference = reference; }

  // As the constructors.
  void SetParam(const HyxCrvParam& other) { *this = other; }
  void SetParam(const HyxParamData& position, const HyxCrvParamReference* reference) { *this = {position, reference}; }
  void SetParam(double global) { SetParam(global, _reference); }
  void SetParam(double global, const HyxCrvParamReference* reference) { *this = {global, reference}; }
  void SetParam(double ratio, const HyxCrvParam& a, const HyxCrvParam& b) { *this = {ratio, a, b}; }
  void SetParam(double ratio, const HyxCrvLimits& limits) { *this = {ratio, limits}; }

  double GetParam() const { return HyxRequired(_reference).ComputeGlobalParam(_position); }   // global

  // On the same arc, and less than HyxFunctionEpsilon apart. The end of an arc is not the start of the next.
  int operator==(const HyxCrvParam& other) const {
    return GetArcNumber() == other.GetArcNumber() &&
           (GetLocalParam() == other.GetLocalParam() || std::abs(GetParam() - other.GetParam()) < HyxFunctionEpsilon());
  }
  int operator!=(const HyxCrvParam& other) const { return !(*this == other); }

  // By arc, then by local parameter: exact, and without the reference.
  int operator<(const HyxCrvParam& other) const { return _position < other._position; }
  int operator<=(const HyxCrvParam& other) const { return _position <= other._position; }
  int operator>(const HyxCrvParam& other) const { return _position > other._position; }
  int operator>=(const HyxCrvParam& other) const { return _position >= other._position; }

  // In global parameters, all through this position's reference.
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

// "(2,0.5)": arc and local parameter. It serves HyxQelOutput too
std::ostream& operator<<(std::ostream&, const HyxCrvParam&);
