/*
 * Keeps the parameter of a foreign curve: optional knots, the maximal range and whether it is
 * periodic. Knots are set before the range, which must lie within them; without knots there is one
 * arc and no bound.
 */
#include "HyxForeignQel.h"
#include "HyxNurbsDefinition.h"

HyxParamData HyxForeignArcs::InFirstPeriod(const HyxParamData& position) const {
  // The local parameter stays and only the arc number changes. With no index offset, an index of 2
  // from HyxIndexOfArc becomes arc 3.
  if (_knots) return {position.local, HyxIndexOfArc(*_knots, position.index) + 1 - _knots->GetIndexOffset()};
  HyxArcs::CheckOnly(position.index);
  return position;
}

void HyxForeignArcs::SetKnots(const HyxGeometryQel& geometry, const HyxKnotVector* knots) {
  if (!knots) _knots.reset();
  else if (_knots) *_knots = HyxCheckedKnots(geometry, *knots);
  else _knots.emplace(HyxCheckedKnots(geometry, *knots));
}

void HyxForeignArcs::SetRange(const HyxRange& range, bool isPeriodic) {
  HyxCheckOrdered("Maximal start", range.low, "Maximal end", range.high);
  const HyxRange all = _knots ? HyxArcs::Of(*_knots).range : HyxRange{-HyxMathInfinite, HyxMathInfinite};
  // With knots from 0 to 10, the range 2 to 8 passes and 2 to 12 does not. Both fields are written
  // only after every check.
  for (const double end : {range.low, range.high}) HyxCheckWithin("Maximal limits", end, all.low, all.high);
  _range = range;
  _isPeriodic = isPeriodic;
}

void HyxForeignArcs::FitTo(const HyxGeometryQel& geometry) {
  if (_knots) _knots->SetTolerance(HyxKnotToleranceOf(geometry));
}

void HyxForeignArcs::Store(HyxStoredValues& values, const HyxGeometryQel& geometry) {
  values.NonEmptyRange(_range);
  values.Flag(_isPeriodic);
  // In writing this is the present state; in reading the stream overwrites it and decides whether
  // knots are dropped or an empty vector is made for HyxStoreKnots to fill.
  bool hasKnots = _knots.has_value();
  values.Flag(hasKnots);
  if (!hasKnots) return _knots.reset();
  if (!_knots) _knots.emplace();
  HyxStoreKnots(values, geometry, *_knots);
  // The same rule as in SetRange, which streamed values do not go through.
  values.Require(HyxArcs::Of(*_knots).range.Contains(_range));
}

void HyxForeignArcs::Dump(HyxQelOutput& output) const {
  HyxDumpValues(output, "Maximal limits", std::array{_range.low, _range.high});
  if (_knots) HyxDumpKnots(output, "Knots", *_knots);
}
