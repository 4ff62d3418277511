#pragma once
#include "HyxGeometry.h"

// A set of points as a geometry that others can be defined on. No factory of this library creates one.
class HyxSetOfPoints : public HyxGeometry {
  HyxDeclareInterface(HyxSetOfPoints, HyxGeometry)
};
