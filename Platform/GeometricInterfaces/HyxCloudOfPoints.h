#pragma once
#include "HyxGeometry.h"

class HyxMathSetOfPointsND;

class HyxCloudOfPoints : public HyxGeometry {
  HyxDeclareInterface(HyxCloudOfPoints, HyxGeometry)

  virtual int GetNumberOfSets() const = 0;
  virtual const HyxMathSetOfPointsND* GetSet(int i) const = 0;   // from 0
  virtual double GetValue() const = 0;                           // given at creation
};
