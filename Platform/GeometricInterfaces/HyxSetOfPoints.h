#pragma once
#include "HyxGeometry.h"

class HyxSetOfPoints : public HyxGeometry {
  HyxDeclareInterface(HyxSetOfPoints, HyxGeometry)
};
