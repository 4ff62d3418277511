#include "HyxLineQel.h"
#include "HyxAdapter.h"
#include "HyxInputChecks.h"
#include "HyxMovement.h"
#include "HyxStoredValues.h"

HyxLineQel::HyxLineQel(HyxQelContainer* container, const HyxMathPoint& origin, const HyxMathDirection& direction)
    : HyxFormulaCurveQel(container) {
  CheckLine({origin, direction});
  Define({origin, direction}, 0);
  InitLimits(_shape.range);
}

HyxLineQel::HyxLineQel(HyxQelContainer* container, const HyxMathPoint& start, const HyxMathPoint& end)
    : HyxFormulaCurveQel(container) {
  CheckPoint(start, HyxRaiseIfInvalid);
  CheckPoint(end, HyxRaiseIfInvalid);
  const double length = HyxCheckLarger("Line length", start.DistanceTo(end), 0.0);
  Define({start, end - start}, length);
  InitLimits({0, length});
}

// The origin may lie as far out as a corner of the model, in any direction: a line through the model has a point that
// near.
bool HyxLineQel::IsInReach(const HyxMathPoint& origin) const {
  return origin.DistanceTo(HyxMathO) <= HyxSQRT3 * GetInfinite() + GetResolution();
}

void HyxLineQel::CheckLine(const HyxMathLine& line) const {
  if (!IsInReach(line.Origin)) CheckPoint(line.Origin, HyxRaiseIfInvalid);
  HyxCheckDirection("Direction", line.Direction);
}

void HyxLineQel::Define(const HyxMathLine& line, double leastLength) {
  const double extent = GetUnboundedRange().high;
  _shape = {line.Origin, line.Direction, {-extent, std::max(extent, leastLength)}};
  EmbedInterface<HyxLineAdapter<HyxLine, HyxLineQel>>(this);
}

void HyxLineQel::Redefine(const HyxMathLine& line, const char* method) {
  const Edit edit(*this, method);
  CheckLine(line);
  _shape = {line.Origin, line.Direction, _shape.range};
  edit.End();
}

HyxPCurve* HyxLineQel::ProjectExactly(HyxPlane& plane, HyxMathTransformation1D& map) const {
  return ProjectLine(_shape, plane, map);
}

// The line may be longer than that on one side, for its end (Define). When the model has become smaller, the origin may
// lie too far out: the line then runs from there through the model.
void HyxLineQel::FitToModel() {
  const double extent = GetUnboundedRange().high;
  const double leastLength = _shape.range.high > -_shape.range.low ? _shape.range.high : 0;
  _shape.range = {-extent, std::max(extent, leastLength)};
  if (IsInReach(_shape.origin)) return;
  const double wayToModel = (HyxMathO - _shape.origin) * _shape.direction;
  _shape.range = _shape.range.Union({wayToModel - extent, wayToModel + extent});
}

// Under any affine map a line stays one, and its lengths grow by one factor. An origin that comes to lie too far out
// gives way to a nearer point of the line, unless it lies so far that rounding would hide where the line runs.
HyxMathTransformation1D HyxLineQel::MoveDefinition(const HyxMovement& movement) {
  const HyxLineShape source = _shape;
  const HyxRange limits = GetRange();
  const double factor = HyxCheckLarger("Line length", _shape.Move(movement.InSpace()), 0.0);
  CheckMovedEnds(movement, source, _shape, limits, factor);
  double shift = 0;
  if (!IsInReach(_shape.origin)) {
    const double rounding = HyxTolerance::RelativeEpsilon() * _shape.origin.DistanceTo(HyxMathO);
    if (!(rounding <= GetResolution())) CheckPoint(_shape.origin, HyxRaiseIfInvalid);
    shift = -_shape.MoveOriginNear(HyxMathO);
    _shape.range = GetUnboundedRange();
  }
  CheckLine({_shape.origin, _shape.direction});
  return {factor, shift};
}

void HyxLineQel::StoreValues(HyxStoredValues& values) {
  values.Finite(_shape.origin);
  values.Direction(_shape.direction);
  values.NonEmptyRange(_shape.range);
}

void HyxLineQel::DumpValues(HyxQelOutput& output) const {
  HyxDumpValue(output, "Origin", _shape.origin);
  HyxDumpValue<HyxMathVector>(output, "Direction", _shape.direction);
}
