#pragma once
#include "HyxGeometry.h"

class HyxOrientable : public HyxGeometry {
  HyxDeclareInterface(HyxOrientable, HyxGeometry)

  virtual HyxGeometry* GetGeometry() const = 0;
  virtual int GetOrientation() const = 0;
};
