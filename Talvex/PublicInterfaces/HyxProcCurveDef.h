#pragma once
#include "HyxMathTransformation.h"
#include "HyxQelDefGeometry.h"

class HyxCrvEvalCommand;
class HyxCrvParam;
class HyxCurve;
class HyxMathFunctionX;

// Base of the definitions that compute a curve from another one, the base curve. The computed curve has the parameter
// and the arcs of its base. HyxGeoFactoryProtected::CreateProcCurve makes geometry of a definition, and takes it over.
//
// A definition holds no reference on its base curve, and a copy has the same base. An operation that needs the base
// raises a HyxFatalError while that is null.
class HyxProcCurveDef : public HyxQelDefCurve {
public:
  // The definitions of this library: HyxProcOffsetTabProfileDef, HyxProcOffsetRevolProfileDef and
  // HyxProcLinearTransfoDef.
  enum Type { OffsetTabProfile = 1, OffsetRevolProfile = 2, LinearTransfo = 3 };

  explicit HyxProcCurveDef(HyxCurve* base) : _curve(base) {}
  HyxProcCurveDef(const HyxProcCurveDef&) = default;
  HyxProcCurveDef& operator=(const HyxProcCurveDef&);   // refuses another base like SetCurve

  virtual Type GetType() const = 0;
  // Creates the three coordinates of an arc, as functions of its local parameter. The caller deletes them. They may
  // refer to the equations of the base curve.
  virtual void CreateLocalEquation(int arc, HyxMathFunctionX*& x, HyxMathFunctionX*& y, HyxMathFunctionX*& z) const = 0;
  // Writes the point and the derivatives that the command orders, and leaves the other outputs as they are.
  virtual void Eval(const HyxCrvParam&, const HyxCrvEvalCommand&, HyxMathPoint*, HyxMathVector* first,
                    HyxMathVector* second, HyxMathVector* third) const = 0;
  virtual HyxCurve* GetCurve() const { return _curve; }
  // Replaces the base curve. A definition that belongs to a geometry refuses another one by HyxGeoObInError.
  virtual void SetCurve(HyxCurve* base) {
    if (base != _curve) RefuseIfOwned();
    _curve = base;
  }
  // Creates a copy, which the caller deletes or hands to a creator.
  virtual HyxProcCurveDef* Duplicate() const = 0;
  // Tells the definition that its base curve has been moved by this transformation, so that its own values can follow.
  // Parameters grow like lengths. The base itself may not have moved yet. The default does nothing.
  virtual void ApplyTransformation(const HyxMathTransformation&) {}
  // Tells the definition that its base curve has other parameters now, or runs the other way: what was at t is at
  // map.Apply(t). The default does nothing.
  virtual void MapParameters(const HyxMathTransformation1D& /*map*/) {}

protected:
  // A help for Eval of a derived class: estimates the derivative of order 2 or 3 by a one-sided difference, for which
  // it calls Eval a small step beside the position. `lower` is the derivative of the order below at the position
  // itself. Any other order leaves `result` as it is.
  void EvalHighOrderDeriv(int order, const HyxCrvParam&, HyxMathVector* lower, HyxMathVector* result) const;

private:
  HyxCurve* _curve;
};

// The base curve under an affine transformation.
class HyxProcLinearTransfoDef : public HyxProcCurveDef {
public:
  explicit HyxProcLinearTransfoDef(HyxCurve* base, const HyxMathTransformation& transformation = {})
      : HyxProcCurveDef(base), _transformation(transformation) {}

  void GetTransfo(HyxMathTransformation& transformation) const { transformation = _transformation; }

  void Stream(HyxQelStream&) override;
  void UnStream(HyxQelStream&) override;
  unsigned char IsStreamable(int version, unsigned char& mustStream) const override {
    mustStream = version >= FirstStreamVersion;
    return mustStream;
  }
  void ForEachValue(const ValueAction&) const override;
  Type GetType() const override { return LinearTransfo; }
  void CreateLocalEquation(int arc, HyxMathFunctionX*& x, HyxMathFunctionX*& y, HyxMathFunctionX*& z) const override;
  void Eval(const HyxCrvParam&, const HyxCrvEvalCommand&, HyxMathPoint*, HyxMathVector* first, HyxMathVector* second,
            HyxMathVector* third) const override;
  HyxProcCurveDef* Duplicate() const override { return new HyxProcLinearTransfoDef(*this); }
  // The own transformation M becomes T M T^-1, where T is `move`. T must have an inverse.
  void ApplyTransformation(const HyxMathTransformation& move) override;
  size_t GetStaticMemoryBytes() const override { return sizeof(HyxProcLinearTransfoDef); }

private:
  HyxMathTransformation _transformation;
};
