#pragma once
#include "HyxPoint.h"

// A list of other points that stand for one place. It holds the objects themselves, never copies, and keeps them in the
// model. Its coordinates are those of its first point, or (0, 0, 0) while it has none.
class HyxMacroPoint : public HyxPoint {
  HyxDeclareInterface(HyxMacroPoint, HyxPoint)

  virtual int GetNumberOfPoints() const = 0;
  // Points are numbered from 1. A rank out of range raises HyxTalvexInputError::InvalidInputValueBeetweenI.
  virtual HyxPoint* GetPoint(int rank) const = 0;
  // Whether that very object is in the list. A point that only a nested macro point holds doesn't count.
  virtual unsigned char IsContaining(const HyxPoint*) const = 0;
  // Adds a point at the end, wherever it lies. Null raises HyxTalvexInputError::InvalidPointer. A point of another
  // factory, this macro point itself, or one that holds it raises ObjectCannotBeReferredTo.
  virtual void Append(HyxPoint*) = 0;
};
