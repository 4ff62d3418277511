#pragma once

class HyxIPolySurface;

// What this library knows of a surface of the poly-objects library, which implements it.
class HyxGeoPolySurface {
public:
  virtual ~HyxGeoPolySurface() = default;
  virtual HyxIPolySurface* GetPolySurface() const = 0;   // no reference is added
};
