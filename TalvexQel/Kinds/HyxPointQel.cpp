/*
 * Answers the common questions about a point from the one position that its kind supplies, and
 * implements the kind that stores its coordinates. The base keeps no position of its own:
 * coordinates, box and comparison ask the virtual GetMathPoint each time, so they follow whatever
 * the kind computes. The stored kind changes its position through MoveTo or MoveValues, and both
 * check it against the model.
 */
#include "HyxPointQel.h"
#include "HyxAdapter.h"
#include "HyxCompareContext.h"
#include "HyxGap.h"
#include "HyxInputChecks.h"
#include "HyxMovement.h"
#include "HyxStoredValues.h"
#include "HyxTransfoManager.h"

HyxMathPoint HyxPointQel::GetMathPoint() const {
  HyxMathPoint position;
  GetMathPoint(position);
  return position;
}

void HyxPointQel::GetCoord(double& x, double& y, double& z) const {
  const HyxMathPoint position = GetMathPoint();
  x = position.x;
  y = position.y;
  z = position.z;
}

void HyxPointQel::GetBoundingBox(HyxMathBox& box) const {
  // AddInside only extends a box, so without this the caller's former contents would remain in the
  // result.
  box.SetEmpty();
  box.AddInside(GetMathPoint());
}

bool HyxPointQel::StaysInPlace(HyxTransfoManager& manager) const {
  const HyxMathTransformation* move;
  manager.GetMathTransformation(move);
  const HyxMathPoint point = GetMathPoint();
  // An identity alone isn't enough: the image of this very point must also fall within rounding of
  // where it was.
  return manager.IsIdentity() && HyxGap::OfRounding(GetToleranceObject()).Joins(point, *move * point);
}

bool HyxPointQel::HasDefinitionOf(const HyxConcreteQel& other, const HyxCompareContext& context) const {
  // The cast is unchecked, so the caller must pass another point. Its kind may differ, as only
  // positions are compared, and a distance equal to the tolerance still counts as the same.
  return GetMathPoint().DistanceTo(static_cast<const HyxPointQel&>(other).GetMathPoint()) <= context.GetTolerance();
}

void HyxPointQel::CheckImageOf(const HyxMathPoint& point, const HyxMovement& movement) const {
  if (movement.IsAffine()) CheckPoint(movement * point, HyxRaiseIfInvalid);   // any other map leaves curves in place
}

void HyxPointQel::ReportAnomalies(HyxVd_CHECKUP& checkup) const {
  if (!HasItsArcs()) ReportDefect(checkup, "SPEC", "OutsideMaxLimits");
}

HyxCartesianPointQel::HyxCartesianPointQel(HyxQelContainer* container, const HyxMathPoint& position)
    : HyxPointQel(container), _position(position) {
  CheckPoint(position, HyxRaiseIfInvalid);
  EmbedInterface<HyxCartesianPointAdapter<HyxCartesianPoint, HyxCartesianPointQel>>(this);
}

void HyxCartesianPointQel::StoreValues(HyxStoredValues& values) { values.Finite(_position); }

void HyxCartesianPointQel::DumpValues(HyxQelOutput& output) const { HyxDumpValue(output, "Coordinates", _position); }

void HyxCartesianPointQel::TakeValuesOf(const HyxConcreteQel& source) {
  Take(source, &HyxCartesianPointQel::_position);
}

void HyxCartesianPointQel::MoveValues(HyxMovement& movement) {
  _position = movement * _position;
  CheckPoint(_position, HyxRaiseIfInvalid);
}

void HyxCartesianPointQel::MoveTo(const HyxMathPoint& position, const char* method) {
  const Edit edit(*this, method);
  // The check must stay ahead of the assignment, since a raise here has to leave the old
  // coordinates.
  CheckPoint(position, HyxRaiseIfInvalid);
  _position = position;
  edit.End();
}
