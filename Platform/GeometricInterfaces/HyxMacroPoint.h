#pragma once
#include "HyxPoint.h"

// Holds other points in order: the objects themselves, never copies. Its coordinates are the first point's, the origin
// when it is empty.
class HyxMacroPoint : public HyxPoint {
  HyxDeclareInterface(HyxMacroPoint, HyxPoint)

  virtual int GetNumberOfPoints() const = 0;
  virtual HyxPoint* GetPoint(int i) const = 0;   // from 1
  virtual unsigned char IsContaining(const HyxPoint*) const = 0;
  virtual void Append(HyxPoint*) = 0;
};
