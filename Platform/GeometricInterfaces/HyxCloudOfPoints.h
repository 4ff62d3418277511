#pragma once
#include "HyxGeometry.h"

class HyxMathSetOfPointsND;

// Several sets of points that form one geometry. No factory of this library creates one.
class HyxCloudOfPoints : public HyxGeometry {
  HyxDeclareInterface(HyxCloudOfPoints, HyxGeometry)

  virtual int GetNumberOfSets() const = 0;
  // The sets are counted from 0.
  virtual const HyxMathSetOfPointsND* GetSet(int index) const = 0;
  // Answers the number that was given together with the sets when the cloud was created.
  virtual double GetValue() const = 0;
};
