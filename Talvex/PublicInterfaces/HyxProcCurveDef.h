#pragma once
#include "HyxMathTransformation.h"
#include "HyxQelDefGeometry.h"

class HyxCrvEvalCommand;
class HyxCrvParam;
class HyxCurve;
class HyxMathFunctionX;

// Base of the definitions that compute a curve from another one, the base curve, in the parameter and the arcs of that.
// CreateProcCurve makes geometry of one.
//
// It holds no reference on the base curve, and a copy shares it. Whatever needs the curve is fatal while it is null.
class HyxProcCurveDef : public HyxQelDefCurve {
public:
  enum Type { OffsetTabProfile = 1, OffsetRevolProfile = 2, LinearTransfo = 3 };

  explicit HyxProcCurveDef(HyxCurve* base) : _curve(base) {}

  virtual Type GetType() const = 0;
  // Three new functions of the arc's local parameter, the caller's. They may refer to the equations of the base curve.
  virtual void CreateLocalEquation(int arc, HyxMathFunctionX*& x, HyxMathFunctionX*& y, HyxMathFunctionX*& z) const = 0;
  // An output is written only when the command orders it.
  virtual void Eval(const HyxCrvParam&, const HyxCrvEvalCommand&, HyxMathPoint*, HyxMathVector* first,
                    HyxMathVector* second, HyxMathVector* third) const = 0;
  virtual HyxCurve* GetCurve() const { return _curve; }
  virtual void SetCurve(HyxCurve* base) { _curve = base; }
  virtual HyxProcCurveDef* Duplicate() const = 0;   // new, the caller's
  // the base curve has been moved so: its own values follow
  virtual void ApplyTransformation(const HyxMathTransformation&) {}

protected:
  // The second or third derivative as a one-sided difference of Eval, given the one below it at that position. Any
  // other order leaves the result.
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
    return mustStream = version >= FirstStreamVersion;
  }
  Type GetType() const override { return LinearTransfo; }
  void CreateLocalEquation(int arc, HyxMathFunctionX*& x, HyxMathFunctionX*& y, HyxMathFunctionX*& z) const override;
  void Eval(const HyxCrvParam&, const HyxCrvEvalCommand&, HyxMathPoint*, HyxMathVector* first, HyxMathVector* second,
            HyxMathVector* third) const override;
  HyxProcCurveDef* Duplicate() const override { return new HyxProcLinearTransfoDef(*this); }
  void ApplyTransformation(const HyxMathTransformation&) override;   // M becomes T M T^-1; T must be regular
  size_t GetStaticMemoryBytes() const override { return sizeof(HyxProcLinearTransfoDef); }

private:
  HyxMathTransformation _transformation;
};
