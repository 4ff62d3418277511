#pragma once
#include "HyxMathTransformation.h"
#include "HyxQelDefGeometry.h"
#include "HyxSurLimits.h"

class HyxMathFunctionXY;

// Base of the definitions that compute a surface from another one, the base surface. CreateProcSurface makes geometry
// of one, which has the limits, the patches and the equations of its definition.
//
// It holds no reference on the base surface, and a copy shares it. Whatever needs the surface is fatal while it is
// null.
class HyxProcSurfaceDef : public HyxQelDefSurface {
public:
  enum Type { Linear2D = 1 };

  explicit HyxProcSurfaceDef(HyxSurface* base) : _surface(base) {}

  virtual Type GetType() const = 0;
  // Three new functions of the local parameters of a patch, the caller's. They may refer to the equations of the base
  // surface.
  virtual void CreateLocalEquation(int i, int j, HyxMathFunctionXY*& x, HyxMathFunctionXY*& y,
                                   HyxMathFunctionXY*& z) const = 0;
  virtual HyxSurface* GetSurface() const { return _surface; }
  virtual void SetSurface(HyxSurface* base) { _surface = base; }

  // Patches count from 1. In a direction with several, a local parameter is the distance from the start of its patch;
  // else it is the global one.
  virtual void GetLimits(HyxSurLimits&) const = 0;
  virtual void SetLimits(const HyxSurLimits&, const HyxSurParamReference*) = 0;
  virtual void GetInternalLimits(int i, int j, HyxSurLimits&) const = 0;
  virtual void GetMaxLimits(HyxSurLimits&) const = 0;
  virtual void GetInternalMaxLimits(int i, int j, HyxSurLimits&) const = 0;
  virtual void GetNumberOfComponent(int& countU, int& countV) const = 0;
  virtual void GetEquationsSize(int& offsetU, int& countU, int& offsetV, int& countV, int& spare) const = 0;

  virtual HyxProcSurfaceDef* Duplicate() const = 0;   // new, the caller's
  virtual void ApplyTransformation(const HyxMathTransformation2D&) {}

private:
  HyxSurface* _surface;
};

// The base surface in other parameters: S'(x, y) = S(T(x, y)), with an affine T. It is one patch, whatever those of the
// base.
class HyxProcSurfaceLinear2D : public HyxProcSurfaceDef {
public:
  explicit HyxProcSurfaceLinear2D(HyxSurface* base) : HyxProcSurfaceDef(base) {}   // the identity, with empty limits
  // in (x, y)
  HyxProcSurfaceLinear2D(HyxSurface* base, const HyxMathTransformation2D& transformation, const HyxSurLimits& limits)
      : HyxProcSurfaceDef(base), _transformation(transformation), _originalLimits(limits), _limits(limits) {}
  HyxProcSurfaceLinear2D(const HyxProcSurfaceLinear2D& other) : HyxProcSurfaceDef(other) { *this = other; }
  HyxProcSurfaceLinear2D& operator=(const HyxProcSurfaceLinear2D&);
  ~HyxProcSurfaceLinear2D() override;

  void GetTransfo(HyxMathTransformation2D& transformation) const { transformation = _transformation; }
  void GetOriginalLimits(HyxSurLimits& limits) const { limits = _originalLimits; }   // those it was made with
  int CheckInputLimits() const;   // 1 when T maps those beyond the maximal limits of the base, else 0

  void Stream(HyxQelStream&) override;     // its kind, then the current limits and T
  void UnStream(HyxQelStream&) override;   // from behind the kind
  unsigned char IsStreamable(int version, unsigned char& mustStream) const override {
    return mustStream = version >= FirstStreamVersion;
  }
  Type GetType() const override { return Linear2D; }
  void CreateLocalEquation(int, int, HyxMathFunctionXY*& x, HyxMathFunctionXY*& y,
                           HyxMathFunctionXY*& z) const override;

  void GetLimits(HyxSurLimits& limits) const override { limits = _limits; }
  void SetLimits(const HyxSurLimits&, const HyxSurParamReference*) override;
  void GetInternalLimits(int, int, HyxSurLimits& limits) const override { limits = _limits; }
  // The original limits, grown on all sides until the image of a corner meets a border of the base. A border that it
  // lies on already doesn't stop it.
  void GetMaxLimits(HyxSurLimits&) const override;
  void GetInternalMaxLimits(int, int, HyxSurLimits& limits) const override { GetMaxLimits(limits); }
  void GetNumberOfComponent(int& countU, int& countV) const override { countU = countV = 1; }
  void GetEquationsSize(int& offsetU, int& countU, int& offsetV, int& countV, int& spare) const override {
    offsetU = offsetV = spare = 0, countU = countV = 1;
  }

  HyxProcSurfaceDef* Duplicate() const override;
  void ApplyTransformation(const HyxMathTransformation2D& after) override { _transformation = after * _transformation; }
  size_t GetStaticMemoryBytes() const override { return sizeof(HyxProcSurfaceLinear2D); }

protected:
  // of the locks that were taken on the base surface on its behalf. It gives them back at its end; a copy takes as many
  int _lockCount = 0;

private:
  void UnlockBase();

  HyxMathTransformation2D _transformation;
  HyxSurLimits _originalLimits, _limits;
};
