#pragma once
#include "HyxIQelObject.h"
#include "HyxMathBox.h"

class HyxTransfoManager;
struct HyxMathTransformation;

// Base of points, curves, surfaces and all other geometry.
class HyxGeometry : public HyxIQelObject {
  HyxDeclareInterface(HyxGeometry, HyxIQelObject)

  virtual HyxMathBox GetBoundingBox() const = 0;
  virtual void GetBoundingBox(HyxMathBox&) const = 0;
  // 0 = filled, -1 = not available in the type of the given box
  virtual int GetAdvancedBoundingBox(HyxMathAdvancedBox&) const = 0;
  virtual unsigned char IsAdvancedBoundingBoxTypeAvailable(HyxMathAdvancedBoxTypeEnum) const = 0;

  // Both ask the manager's Compute, ComputeUV, ComputeW or RetrieveTransfoW for the links.
  virtual void Move3D(HyxTransfoManager&) = 0;   // in place
  virtual HyxGeometry* CloneAndMove3D(HyxTransfoManager&) = 0;

  // whether the other is this one moved, links included
  virtual unsigned char IsDeepConfused(HyxTransfoManager&, const HyxGeometry*) const = 0;
  // in place, through a transformation manager of its own
  virtual void ApplyTransformation(const HyxMathTransformation&) = 0;

  unsigned GetHashKey() const;   // fixed while the object lives
};
