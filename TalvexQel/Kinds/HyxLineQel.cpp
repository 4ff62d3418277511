#include "HyxLineQel.h"
#include "HyxAdapter.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxInputChecks.h"
#include "HyxMathTransformation.h"
#include "HyxSurParam.h"

HyxLineQel::HyxLineQel(HyxQelContainer* container, const HyxMathPoint& origin, const HyxMathDirection& direction) : HyxCurveQel(container) {
  CheckLine({origin, direction});
  Define({origin, direction}, 0);
  InitLimits(_shape.range);
}

HyxLineQel::HyxLineQel(HyxQelContainer* container, const HyxMathPoint& start, const HyxMathPoint& end) : HyxCurveQel(container) {
  CheckPoint(start, 1);
  CheckPoint(end, 1);
  const double length = HyxCheckLarger("Line length", start.DistanceTo(end), 0.0);
  Define({start, end - start}, length);
  InitLimits({0, length});
}

// The origin may lie as far out as a corner of the model, in any direction: a line through the model has a point that near.
void HyxLineQel::CheckLine(const HyxMathLine& line) const {
  if (!(line.Origin.DistanceTo(HyxMathO) <= HyxSQRT3 * GetInfinite() + GetResolution())) CheckPoint(line.Origin, 1);
  HyxCheckDirection("Direction", line.Direction);
}

void HyxLineQel::Define(const HyxMathLine& line, double leastLength) {
  const double extent = GetUnboundedRange().high;
  _shape = {line.Origin, line.Direction, {-extent, std::max(extent, leastLength)}};
  EmbedInterface<HyxLineAdapter<HyxLine, HyxLineQel>>(this);
}

void HyxLineQel::Redefine(const HyxMathLine& line, const char* method) {
  CheckModifiable(method);
  CheckLine(line);
  _shape = {line.Origin, line.Direction, _shape.range};
  IsModified();
}

// As far as (u, v) stay within the size of the model.
HyxPCurve* HyxLineQel::ProjectExactly(HyxPlane& plane, HyxMathTransformation1D& map) const {
  const HyxMathPlane frame = plane.GetAxis();
  const HyxMathPoint2D origin = frame.Projection(_shape.origin);
  const HyxMathVector2D step(_shape.direction * frame.U, _shape.direction * frame.V);
  const double bound = GetModelSize() + GetInfinite() - GetResolution();

  HyxRange range = GetRange();
  for (int i = 0; i < 2; ++i)
    if (step[i] != 0) range = range.Intersection(HyxRange{(-bound - origin[i]) / step[i], (bound - origin[i]) / step[i]}.Ordered());
  if (!(range.low < range.high)) return nullptr;

  const auto footAt = [&](double t) { return plane.CreateParam(origin.x + t * step.x, origin.y + t * step.y); };
  map = {step.Norm(), -step.Norm() * range.low};
  return CreatorOn(plane).CreatePLineBasic(&plane, footAt(range.low), footAt(range.high));
}

void HyxLineQel::DumpValues(HyxQelOutput& output) const {
  HyxDumpValue(output, "Origin", _shape.origin);
  HyxDumpValue<HyxMathVector>(output, "Direction", _shape.direction);
}
