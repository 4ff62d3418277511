#pragma once
#include "HyxCrvLimits.h"
#include "HyxQelExtGeometry.h"
#include "HyxSurLimits.h"

// Base of the extensions through which geometry of the old model answers the interfaces of this library.
class HyxQelExtensionKa : public HyxQelExtGeometry {
  HyxDeclareClass(HyxQelExtensionKa, HyxBaseUnknown)
  static HyxBaseUnknown* CreateItself() { return nullptr; }   // always null: it can't be made by name

  // A copy doesn't take over the native interface, which leads to the original and ends with it. It fetches its own.
  HyxQelExtensionKa() = default;
  HyxQelExtensionKa(const HyxQelExtensionKa& other) : HyxQelExtGeometry(other) {}
  HyxQelExtensionKa& operator=(const HyxQelExtensionKa&) { return *this; }

protected:
  // The interface through which the old model knows the object. The default always answers null.
  virtual HyxBaseUnknown* GetNativeInterface() const { return nullptr; }

  // Asks this object for the interface with that identifier, and remembers the answer without holding a reference. It
  // raises a HyxFatalError if the object lacks the interface, and if an earlier call has asked for another one.
  HyxBaseUnknown* RequiredNativeInterface(const GUID&);

private:
  HyxBaseUnknown* _native = nullptr;
  GUID _nativeId = IID_HyxIQelObject;
};

// Adds the operations of the old model's curves, surfaces and points. Unless a derived class overrides it, each raises
// the HyxGeoObIntError "GeoObIntUnavailableMethod", with an empty method name.
class HyxQelExtKaGeometry : public HyxQelExtensionKa {
  HyxDeclareClass(HyxQelExtKaGeometry, HyxQelExtensionKa)

  int GetAdvancedBox(const HyxCrvLimits&, HyxMathAdvancedBox&) const override { return RefuseWith(-1, ""); }
  int GetAdvancedBox(const HyxSurLimits&, HyxMathAdvancedBox&) const override { return RefuseWith(-1, ""); }

  virtual unsigned char IsClosed() const { return RefuseWith<unsigned char>(0, ""); }
  virtual int GetDegree(int /*arc*/) const { return RefuseWith(0, ""); }
  virtual int CreateEquivalentPCurve(HyxSurface*, HyxPCurve*&) const { return RefuseWith(2, ""); }
  virtual HyxCrvParam CreateParam(const double& /*global*/) const { return RefuseWith(HyxCrvParam(), ""); }
  virtual HyxSurParam CreateParam(const double& /*u*/, const double& /*v*/) const {
    return RefuseWith(HyxSurParam(), "");
  }
  virtual HyxMathPoint GetApex() const { return RefuseWith(HyxMathO, ""); }
  virtual HyxMathVector2D EvalFirstDerivUV(const HyxCrvParam&) const { return RefuseWith(HyxMathVector2D(), ""); }
  virtual HyxMathDirection GetNormal(const HyxSurParam&) const { return RefuseWith(HyxMathI, ""); }
  virtual HyxMathBox GetBoundingBoxUV() const { return RefuseWith(HyxMathBox(), ""); }
  virtual double GetX() const { return RefuseWith(0.0, ""); }
  virtual HyxMathBox GetInternalBoundingBox(int /*arc*/) const { return RefuseWith(HyxMathBox(), ""); }
  virtual HyxCrvLimits GetInternalLimits(int /*arc*/) const { return RefuseWith(HyxCrvLimits(), ""); }
  virtual HyxSurLimits GetInternalLimits(int /*i*/, int /*j*/) const { return RefuseWith(HyxSurLimits(), ""); }
  virtual HyxMathBox GetInternalMaxBoundingBox(int /*arc*/) const { return RefuseWith(HyxMathBox(), ""); }
  virtual unsigned char IsAppleType() const { return RefuseWith<unsigned char>(1, ""); }
  virtual void Lock() { Refuse(""); }
};
