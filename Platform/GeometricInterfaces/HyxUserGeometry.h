#pragma once
#include "HyxGeometry.h"

// Stands for a client's geometry, on which it holds a reference; null until set.
class HyxUserGeometry : public HyxGeometry {
  HyxDeclareInterface(HyxUserGeometry, HyxGeometry)

  virtual void SetGeometry(HyxGeometry*) = 0;
  virtual HyxGeometry* GetGeometry() const = 0;
};
