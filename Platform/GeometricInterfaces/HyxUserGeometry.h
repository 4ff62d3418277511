#pragma once
#include "HyxGeometry.h"

// An object of a factory that stands for a geometry of the client's, and so gives it a tag and attributes. It asks that
// geometry for its bounding box, and passes ApplyTransformation on to it. DeleteAllAttribute raises HyxFatalError here.
//
// A save leaves out which geometry that is. After a load it is null, until the client sets it again.
class HyxUserGeometry : public HyxGeometry {
  HyxDeclareInterface(HyxUserGeometry, HyxGeometry)

  // Holds the geometry with an AddRef, until another one is set or this object is removed. Null is allowed, and makes
  // the bounding box empty. A geometry that is this object, or stands for it in turn, raises
  // HyxTalvexInputError::ObjectCannotBeReferredTo.
  virtual void SetGeometry(HyxGeometry*) = 0;
  // Answers null when no geometry is set. No reference is added.
  virtual HyxGeometry* GetGeometry() const = 0;
};
