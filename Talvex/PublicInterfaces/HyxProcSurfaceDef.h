#pragma once
#include "HyxMathTransformation.h"
#include "HyxQelDefGeometry.h"
#include "HyxSurLimits.h"

class HyxMathFunctionXY;

// Base of the definitions that compute a surface from another one, the base surface.
// HyxGeoFactoryProtected::CreateProcSurface makes geometry of a definition, and takes it over. That geometry has the
// limits, the patches and the equations that the definition gives.
//
// A patch is named by its rank i in u and its rank j in v, both counted from 1. In a direction with several patches, a
// local parameter is the distance from the start of its patch. In a direction with one, it is the global parameter.
//
// A definition holds no reference on its base surface, and a copy has the same base. An operation that needs the base
// raises a HyxFatalError while that is null.
class HyxProcSurfaceDef : public HyxQelDefSurface {
public:
  enum Type { Linear2D = 1 };

  explicit HyxProcSurfaceDef(HyxSurface* base) : _surface(base) {}
  HyxProcSurfaceDef(const HyxProcSurfaceDef&) = default;
  HyxProcSurfaceDef& operator=(const HyxProcSurfaceDef&);   // refuses another base like SetSurface

  virtual Type GetType() const = 0;
  // Creates the three coordinates of a patch, as functions of its local parameters. The caller deletes them. They may
  // refer to the equations of the base surface.
  virtual void CreateLocalEquation(int i, int j, HyxMathFunctionXY*& x, HyxMathFunctionXY*& y,
                                   HyxMathFunctionXY*& z) const = 0;
  virtual HyxSurface* GetSurface() const { return _surface; }
  // Replaces the base surface. A definition that belongs to a geometry refuses another one by HyxGeoObInError.
  virtual void SetSurface(HyxSurface* base) {
    if (base != _surface) RefuseIfOwned();
    _surface = base;
  }

  // The current limits. The geometry starts with those of GetLimits, and calls SetLimits when its own change, with its
  // parameter reference.
  virtual void GetLimits(HyxSurLimits&) const = 0;
  virtual void SetLimits(const HyxSurLimits&, const HyxSurParamReference*) = 0;
  // The part of a patch that lies within the current limits.
  virtual void GetInternalLimits(int i, int j, HyxSurLimits&) const = 0;
  // The limits up to which the surface can be extended.
  virtual void GetMaxLimits(HyxSurLimits&) const = 0;
  // The whole of a patch.
  virtual void GetInternalMaxLimits(int i, int j, HyxSurLimits&) const = 0;
  // The numbers of patches in u and in v, each at least 1.
  virtual void GetNumberOfComponent(int& countU, int& countV) const = 0;
  // The index offset and the size, in each direction, of a table that holds the equations of all patches. This library
  // doesn't ask for them.
  virtual void GetEquationsSize(int& offsetU, int& countU, int& offsetV, int& countV, int& spare) const = 0;

  // Creates a copy, which the caller deletes or hands to a creator.
  virtual HyxProcSurfaceDef* Duplicate() const = 0;
  // Tells the definition that the parameters of its base have been changed by this map, so that its own values can
  // follow. The default does nothing.
  virtual void ApplyTransformation(const HyxMathTransformation2D&) {}

private:
  HyxSurface* _surface;
};

// The base surface in other parameters: S'(x, y) = S(T(x, y)), with an affine T. It is a single patch, however many
// the base has.
class HyxProcSurfaceLinear2D : public HyxProcSurfaceDef {
public:
  // T is the identity, and the limits are empty.
  explicit HyxProcSurfaceLinear2D(HyxSurface* base) : HyxProcSurfaceDef(base) {}
  // `transformation` is T, and `limits` are in the new parameters (x, y).
  HyxProcSurfaceLinear2D(HyxSurface* base, const HyxMathTransformation2D& transformation, const HyxSurLimits& limits)
      : HyxProcSurfaceDef(base), _transformation(transformation), _originalLimits(limits), _limits(limits) {}
  HyxProcSurfaceLinear2D(const HyxProcSurfaceLinear2D& other) : HyxProcSurfaceDef(other) { *this = other; }
  HyxProcSurfaceLinear2D& operator=(const HyxProcSurfaceLinear2D&);
  ~HyxProcSurfaceLinear2D() override;

  void GetTransfo(HyxMathTransformation2D& transformation) const { transformation = _transformation; }
  // The limits that the definition was made with, whatever SetLimits has set since.
  void GetOriginalLimits(HyxSurLimits& limits) const { limits = _originalLimits; }
  // Answers 0 if T maps the original limits into the maximal limits of the base, and 1 if they reach beyond.
  int CheckInputLimits() const;

  // Stream writes the type, then the current limits and T. UnStream reads only the limits and T: its caller has read
  // the type already, to know which definition to make.
  void Stream(HyxQelStream&) override;
  void UnStream(HyxQelStream&) override;
  unsigned char IsStreamable(int version, unsigned char& mustStream) const override {
    mustStream = version >= FirstStreamVersion;
    return mustStream;
  }
  Type GetType() const override { return Linear2D; }
  void CreateLocalEquation(int /*i*/, int /*j*/, HyxMathFunctionXY*& x, HyxMathFunctionXY*& y,
                           HyxMathFunctionXY*& z) const override;

  void GetLimits(HyxSurLimits& limits) const override { limits = _limits; }
  void SetLimits(const HyxSurLimits&, const HyxSurParamReference*) override;
  void GetInternalLimits(int /*i*/, int /*j*/, HyxSurLimits& limits) const override { limits = _limits; }
  // The original limits, grown on all sides until the image of a corner meets a border of the base. A border on which
  // a corner lies already doesn't stop the growth.
  void GetMaxLimits(HyxSurLimits&) const override;
  void GetInternalMaxLimits(int /*i*/, int /*j*/, HyxSurLimits& limits) const override { GetMaxLimits(limits); }
  void GetNumberOfComponent(int& countU, int& countV) const override {
    countU = 1;
    countV = 1;
  }
  void GetEquationsSize(int& offsetU, int& countU, int& offsetV, int& countV, int& spare) const override {
    offsetU = 0;
    countU = 1;
    offsetV = 0;
    countV = 1;
    spare = 0;
  }

  HyxProcSurfaceDef* Duplicate() const override;
  // The limits then refer to the parameters of the new base.
  void SetSurface(HyxSurface* base) override;
  // T becomes after * T.
  void ApplyTransformation(const HyxMathTransformation2D& after) override {
    _transformation = after * _transformation;
    NoteChange();
  }
  size_t GetStaticMemoryBytes() const override { return sizeof(HyxProcSurfaceLinear2D); }

protected:
  // How many locks a derived class has taken on the base surface for this definition. The destructor gives them back.
  // The copy constructor and the assignment take as many for the copy; Duplicate takes none.
  int _lockCount = 0;

private:
  void UnlockBase();

  HyxMathTransformation2D _transformation;
  HyxSurLimits _originalLimits, _limits;
};
