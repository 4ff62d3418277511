/*
 * Answers the coordinates and the box of a point from the one position query that its kind
 * supplies, and keeps the position of a Cartesian point.
 */
#include "HyxPointQel.h"
#include "HyxAdapter.h"
#include "HyxQelOutput.h"

HyxMathPoint HyxPointQel::GetMathPoint() const {
  HyxMathPoint position;
  GetMathPoint(position);
  return position;
}

void HyxPointQel::GetCoord(double& x, double& y, double& z) const {
  const HyxMathPoint position = GetMathPoint();
  x = position.x, y = position.y, z = position.z;
}

void HyxPointQel::GetBoundingBox(HyxMathBox& box) const {
  // Emptied first, so what the caller's box held before doesn't count.
  box.SetEmpty();
  box.AddInside(GetMathPoint());
}

HyxCartesianPointQel::HyxCartesianPointQel(HyxQelContainer* container, const HyxMathPoint& position) : HyxPointQel(container), _position(position) {
  CheckPoint(position, 1);
  EmbedInterface<HyxCartesianPointAdapter<HyxCartesianPoint, HyxCartesianPointQel>>(this);
}

void HyxCartesianPointQel::DumpValues(HyxQelOutput& output) const { output << " Coordinates = " << _position << "\n"; }

void HyxCartesianPointQel::MoveTo(const HyxMathPoint& position, const char* method) {
  CheckModifiable(method);
  // Both checks precede the assignment, so a refused move keeps the old position.
  CheckPoint(position, 1);
  _position = position;
  IsModified();
}
