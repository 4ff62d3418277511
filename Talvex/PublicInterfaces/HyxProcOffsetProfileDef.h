#pragma once
#include "HyxMathAxis.h"
#include "HyxProcCurveDef.h"

struct HyxSidewaysShift;

// Base of the definitions that push a profile sideways by a constant distance, the offset. Each point c of the profile
// goes to c + offset * n / |n|, where n is the cross product of the tangent at c and a direction w. For the profile of
// an extrusion, w is the direction of that (HyxProcOffsetTabProfileDef). For the profile of a revolution, w runs around
// the axis (HyxProcOffsetRevolProfileDef). So the curve is the profile of the offset surface. A negative offset lies on
// the other side.
//
// An offset beyond a centre of curvature of the profile is not refused: the curve folds back there. Between two cusps
// it runs against the profile.
class HyxProcOffsetProfileDef : public HyxProcCurveDef {
public:
  double GetOffsetRadius() const { return _offset; }
  // The interval of the profile's parameters that the curve is meant for. By default it is empty: from 1 to -1.
  double GetUMin() const { return _interval[0]; }
  double GetUMax() const { return _interval[1]; }

  unsigned char IsStreamable(int version, unsigned char& mustStream) const override {
    mustStream = version >= FirstStreamVersion;
    return mustStream;
  }
  void Stream(HyxQelStream&) override;
  void UnStream(HyxQelStream&) override;
  void ForEachValue(const ValueAction&) const override;
  void CreateLocalEquation(int arc, HyxMathFunctionX*& x, HyxMathFunctionX*& y, HyxMathFunctionX*& z) const override;
  // The third derivative is a difference of the second.
  void Eval(const HyxCrvParam&, const HyxCrvEvalCommand&, HyxMathPoint*, HyxMathVector* first, HyxMathVector* second,
            HyxMathVector* third) const override;
  // Where the profile now runs the other way, the offset changes its sign, so that the curve stays on its side.
  void MapParameters(const HyxMathTransformation1D&) override;

protected:
  HyxProcOffsetProfileDef(HyxCurve* profile, double offset, double uMin, double uMax)
      : HyxProcCurveDef(profile), _offset(offset), _interval{uMin, uMax} {}

  // Moves the given direction and scales it to length 1, unless it is null. The offset and the interval grow as lengths
  // do.
  void MoveWith(HyxMathVector& direction, const HyxMathTransformation&);

  double _offset;
  double _interval[2];

private:
  // A record holds the values that a derived class names for its version, in that order.
  virtual const char* GetRecordName() const = 0;
  virtual HyxSidewaysShift GetShift() const = 0;
  double GetMiddle() const;
};

// The profile of an extruded surface, a tabulated cylinder, pushed sideways.
//
// Where the tangent runs along the direction, the second derivative of the profile takes its place. Then the curve lies
// on the side of the offset below half the length of the interval, and on the other side above it.
class HyxProcOffsetTabProfileDef : public HyxProcOffsetProfileDef {
public:
  explicit HyxProcOffsetTabProfileDef(HyxCurve* profile)
      : HyxProcOffsetTabProfileDef(profile, HyxMathK, 0, /*uMin=*/1, /*uMax=*/-1) {}
  // The direction may have any length but 0.
  HyxProcOffsetTabProfileDef(HyxCurve* profile, const HyxMathVector& direction, double offset, double uMin, double uMax)
      : HyxProcOffsetProfileDef(profile, offset, uMin, uMax), _direction(direction) {}

  void GetDirection(HyxMathVector& direction) const { direction = _direction; }

  void ForEachStoredValue(int version, const ValueAction&) const override;
  Type GetType() const override { return OffsetTabProfile; }
  HyxProcCurveDef* Duplicate() const override { return new HyxProcOffsetTabProfileDef(*this); }
  void ApplyTransformation(const HyxMathTransformation&) override;
  size_t GetStaticMemoryBytes() const override { return sizeof(HyxProcOffsetTabProfileDef); }

private:
  const char* GetRecordName() const override { return "HyxProcOffsetTabProfileDef"; }
  HyxSidewaysShift GetShift() const override;

  HyxMathVector _direction;
};

// The profile of a surface of revolution, pushed sideways. The third direction of the axis system, through its origin,
// is the axis of revolution. A profile that doesn't lie in a plane through the axis can be given a vector, which then
// takes the place of the direction around the axis.
//
// Where the tangent runs along that direction or vector, the curve has the points of its profile.
//
// The side changes where the profile crosses the axis, but not where it ends on the axis or only touches it. What lies
// within the resolution of the axis lies on it. The ends are those of the interval or, if that is empty, of the
// profile's limits.
class HyxProcOffsetRevolProfileDef : public HyxProcOffsetProfileDef {
public:
  explicit HyxProcOffsetRevolProfileDef(HyxCurve* profile)
      : HyxProcOffsetRevolProfileDef(profile, {}, {}, 0, /*uMin=*/1, /*uMax=*/-1) {}
  // The null vector stands for none. With a vector, a left-handed axis system exchanges the sides.
  HyxProcOffsetRevolProfileDef(HyxCurve* profile, const HyxMathAxis& axis, const HyxMathVector& vector, double offset,
                               double uMin, double uMax)
      : HyxProcOffsetProfileDef(profile, offset, uMin, uMax), _axis(axis), _vector(vector) {}

  void GetAxis(HyxMathAxis& axis) const { axis = _axis; }
  void GetVector(HyxMathVector& vector) const { vector = _vector; }

  // A record whose axis system lies in one plane raises HyxMathInputError.
  void UnStream(HyxQelStream&) override;
  void ForEachStoredValue(int version, const ValueAction&) const override;
  Type GetType() const override { return OffsetRevolProfile; }
  HyxProcCurveDef* Duplicate() const override { return new HyxProcOffsetRevolProfileDef(*this); }
  void ApplyTransformation(const HyxMathTransformation&) override;
  size_t GetStaticMemoryBytes() const override { return sizeof(HyxProcOffsetRevolProfileDef); }

private:
  const char* GetRecordName() const override { return "HyxProcOffsetRevolProfileDef"; }
  HyxSidewaysShift GetShift() const override;

  HyxMathAxis _axis;
  HyxMathVector _vector;
};
