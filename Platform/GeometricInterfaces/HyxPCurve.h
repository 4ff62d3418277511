#pragma once
#include "HyxCurve.h"

class HyxSurLimits;
class HyxSurParam;
struct HyxMathTransformation2D;

// A p-curve: a curve in the (u, v) plane of a surface, which is called its support. Its u and v are global parameters
// of that surface. It keeps the surface in the model, and follows its changes.
//
// The operations of HyxCurve answer for the curve in space, on the surface; those declared here answer in (u, v). The
// arcs are those of the curve in (u, v), so in space an arc may have a corner where it passes from one patch of the
// surface to the next. The curve may leave the limits of the surface, and goes round past the seam of a closed one.
//
// The places that define the curve lie in the model. Any u and v that would be coordinates there will do, and larger
// ones where the surface has its point inside, though not after thousands of turns around it. Beyond its maximal limits
// a surface may grow without bound. A definition, limits or a surface that would take the curve out of the model raise
// HyxTalvexInputError::InvalidInputObjectNotInInfiniteBox.
class HyxPCurve : public HyxCurve {
  HyxDeclareInterface(HyxPCurve, HyxCurve)
  using HyxCurve::Eval;
  using HyxCurve::GetEquation;
  using HyxCurve::GetGlobalEquation;
  using HyxCurve::IsInvariant;

  // Never answers null: once the curve is removed it raises an error.
  virtual HyxSurface* GetSurface() const = 0;
  // Lays the same (u, v) curve, with the same limits, on another surface. Null raises
  // HyxTalvexInputError::InvalidPointer. A surface of another factory, or one that is defined on this curve, raises
  // ObjectCannotBeReferredTo.
  virtual void SetSurface(HyxSurface*) = 0;

  // Computes the position on the surface, and the derivatives of (u, v). An output is written only when the command
  // orders it and its pointer is not null. Past the seam of a surface that is closed without being periodic, the
  // position is brought back into the surface's range.
  virtual void Eval(const HyxCrvParam&, const HyxCrvEvalCommand&, HyxSurParam* point, HyxMathVector2D* first = nullptr,
                    HyxMathVector2D* second = nullptr, HyxMathVector2D* third = nullptr) const = 0;
  // The u and v of one arc, as functions of its local parameter. They stay the curve's; use them between Lock and
  // Unlock.
  virtual void GetEquation(int arc, const HyxMathFunctionX*& u, const HyxMathFunctionX*& v) const = 0;
  // The u and v of the whole curve, as functions of the global parameter. They stay the curve's; use them between Lock
  // and Unlock.
  virtual void GetGlobalEquation(const HyxMathFunctionX*& u, const HyxMathFunctionX*& v) const = 0;
  // A box in (u, v) around the curve between the given limits. Empty limits give an empty box.
  virtual void GetBoundingBoxUV(const HyxCrvLimits&, HyxSurLimits& covered) const = 0;
  // Whether a transformation of the (u, v) plane moves the curve onto itself. If so, `map` gets the function that leads
  // from the global parameter of a point to that of the moved point. `map` may be null.
  virtual unsigned char IsInvariant(const HyxMathTransformation2D&, HyxMathTransformation1D* map) const = 0;

  // Creates the curve's image in space, which belongs to the given factory and doesn't follow later changes. On a
  // plane, the image of a HyxPLine is a line and that of a HyxPCircle a circle. Any other is a cubic NURBS curve that
  // follows this one within the resolution. The answer is null when the limits have no length, or no cubic can follow
  // the curve.
  //
  // The positions `in`, on this curve, are carried to the image and written to `out`. Either set may be null, and both
  // may be the same. The image covers the limits and all of these positions; one beyond the maximal limits raises
  // HyxTalvexInputError::InvalidInputValueBeetweenR. A null factory raises InvalidPointer.
  virtual HyxCurve* Create3DCurve(HyxGeoFactory*, const HyxSetOfCrvParams* in, HyxSetOfCrvParams* out) const = 0;
};
