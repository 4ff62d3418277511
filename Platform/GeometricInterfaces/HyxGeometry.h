#pragma once
#include "HyxIQelObject.h"
#include "HyxMathBox.h"

class HyxTransfoManager;
struct HyxMathTransformation;

// The base of points, curves, surfaces and all other geometry.
class HyxGeometry : public HyxIQelObject {
  HyxDeclareInterface(HyxGeometry, HyxIQelObject)

  // Both forms give a box along the coordinate axes that contains the geometry within its current limits. It need not
  // be the smallest such box, and is empty for a law. The second form replaces what `box` held.
  virtual HyxMathBox GetBoundingBox() const = 0;
  virtual void GetBoundingBox(HyxMathBox& box) const = 0;

  // Fills `box` and answers 0, or answers -1 and leaves it unchanged when the geometry can't give a box of that class.
  // The geometry of a factory fills a HyxMathAABB and a HyxMathOBB. Its curves and surfaces also fill a
  // HyxMathOBBCloud, and keep both kinds of oriented boxes until they change.
  virtual int GetAdvancedBoundingBox(HyxMathAdvancedBox& box) const = 0;
  // Answers 1 when GetAdvancedBoundingBox fills boxes of this type, and 0 otherwise.
  virtual unsigned char IsAdvancedBoundingBoxTypeAvailable(HyxMathAdvancedBoxTypeEnum) const = 0;

  // Are called by a transformation manager, which is the way to move sets of geometry (HyxTransfoManager.h). Move3D
  // moves the geometry in place at the end of the manager's run, and CloneAndMove3D answers a moved copy. A kind that
  // can't be moved raises HyxTalvexInternalError::UnavailableMethod.
  virtual void Move3D(HyxTransfoManager&) = 0;
  virtual HyxGeometry* CloneAndMove3D(HyxTransfoManager&) = 0;

  // Answers 1 when `other` is this geometry after the manager's move, within the resolution, and the same holds for all
  // that the two are defined on; and 0 otherwise. The manager need not have run.
  virtual unsigned char IsDeepConfused(HyxTransfoManager&, const HyxGeometry* other) const = 0;

  // Moves the geometry in place. One that can't be moved so raises HyxTalvexInternalError::InvalidMethodCall, and
  // nothing has changed then: it is frozen, others are defined on it, an attribute links to it, or its kind has no such
  // image. A HyxUserGeometry passes the call on to the geometry that it stands for.
  virtual void ApplyTransformation(const HyxMathTransformation&) = 0;
};
