#pragma once
#include "HyxGeometry.h"

// Another geometry together with an orientation. It keeps that geometry in the model, and has its bounding box.
class HyxOrientable : public HyxGeometry {
  HyxDeclareInterface(HyxOrientable, HyxGeometry)

  // Never answers null, and adds no reference. Once this object is removed, it raises HyxGeoObInError.
  virtual HyxGeometry* GetGeometry() const = 0;
  // Answers 1 for the geometry's own orientation, and -1 for the opposite one.
  virtual int GetOrientation() const = 0;
};
