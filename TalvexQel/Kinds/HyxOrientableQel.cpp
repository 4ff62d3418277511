/*
 * Ties an orientation of 1 or -1 to another geometry, and checks, moves and stores it. The
 * bounding box comes from that geometry alone.
 */
#include "HyxOrientableQel.h"
#include "HyxAdapter.h"
#include "HyxMovement.h"
#include "HyxStoredValues.h"
#include "HyxTalvexError.h"

HyxOrientableQel::HyxOrientableQel(HyxQelContainer* container) : HyxConcreteQel(container) {
  EmbedInterface<HyxOrientableAdapter<HyxOrientable, HyxOrientableQel>>(this);
}

HyxOrientableQel::HyxOrientableQel(HyxQelContainer* container, HyxGeometry* geometry, int orientation)
    : HyxOrientableQel(container) {
  CheckSupport("Geometry", geometry);
  if (orientation != 1 && orientation != -1) HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputOrientation);
  _orientation = orientation;
  SetLink(_geometry, geometry);
}

void HyxOrientableQel::GetBoundingBox(HyxMathBox& box) const { GetGeometry()->GetBoundingBox(box); }

void HyxOrientableQel::MoveValues(HyxMovement& movement) {
  // The moved support may run the other way. The sign then turns with it, 1 to -1 or -1 to 1, so
  // that the two together keep their sense.
  if (movement.GetSupport().IsReversed()) _orientation = -_orientation;
}

void HyxOrientableQel::StoreValues(HyxStoredValues& values) {
  values.Integer(_orientation);
  values.Require(_orientation == 1 || _orientation == -1);
}
