#pragma once
#include "HyxGeometry.h"
#include "HyxTolerance.h"

class HyxQelQueryManager;
class HyxCrvLimits;
class HyxSurLimits;

// Base of a client's geometry that is not an object of a factory. It has the operations of HyxGeometry, where they are
// explained, so that a derived class overrides only what it supports. For a curve or a surface, derive from
// HyxCurveImpl or HyxSurfaceImpl.
//
// An operation that calls Refuse or RefuseWith always raises the HyxGeoObIntError "GeoObIntUnavailableMethod". The
// value given to RefuseWith is answered only if a derived class overrides NoDefaultImplemention so that it returns.
class HyxQelExtGeometry : public HyxBaseUnknown {
  HyxDeclareClass(HyxQelExtGeometry, HyxBaseUnknown)

  virtual void Completed(unsigned char, const char* /*callerName*/, const HyxTopData*) { Refuse(); }
  virtual void CompletedFreeze(HyxQelOperator*) { Refuse(); }
  virtual unsigned char IsModifiable() const { return RefuseWith<unsigned char>(0); }
  virtual unsigned char HasBeenCompletedAsNoMoreModifiable() const { return RefuseWith<unsigned char>(1); }
  virtual unsigned char HasBeenLoaded() const { return RefuseWith<unsigned char>(1); }
  virtual unsigned GetUseCount(HyxQelUseCountType) const { return RefuseWith(0); }
  virtual unsigned GetPersistentTag() const { return RefuseWith(0); }
  virtual HyxGeoFactory* GetContainer(unsigned char /*throwIfNone*/, HyxQelMode) const { return RefuseWith(nullptr); }
  virtual void SetMode(HyxQelMode) { Refuse(); }
  virtual int IsExplicit() const { return RefuseWith(0); }
  virtual int IsATypeOf(unsigned /*type*/) const { return RefuseWith(0); }
  virtual void GetLinks(HyxListPtrHyxIQelObject&, HyxQelLinkType, HyxRawCollint* /*flags*/ = nullptr,
                        HyxListValHyxString* /*names*/ = nullptr) {
    Refuse();
  }
  virtual int Check() { return RefuseWith(0); }

  virtual int PutAttribute(int /*key*/, void* /*data*/, int /*size*/, int /*keepExisting*/) { return RefuseWith(0); }
  virtual int PutAttribute(HyxQelAttribute*) { return RefuseWith(0); }
  virtual const void* GetAttribute(int /*key*/, int& /*size*/) const { return RefuseWith(nullptr); }
  virtual HyxQelAttribute* GetAttribute(const HyxQelAttrId*) { return RefuseWith(nullptr); }
  virtual int ReleaseAttribute(HyxQelAttribute*) { return RefuseWith(0); }
  virtual void GetListAttribute(HyxListPtrHyxQelAttribute&, const HyxQelAttrId*) { Refuse(); }
  virtual void GetNextAttribute(HyxQelAttribute* /*current*/, HyxQelAttribute*& /*next*/) { Refuse(); }

  virtual HyxIQelObject* Clone(HyxCloneManager&) const { return RefuseWith(nullptr); }
  virtual void GetAllLinks(HyxListPtrHyxGeometry&) { Refuse(); }
  virtual void SetExplicit() { Refuse(); }
  virtual int DeleteAttribute(int /*key*/) { return RefuseWith(0); }
  virtual void* GetImplementQel(unsigned /*kind*/) const { return RefuseWith(nullptr); }
  virtual HyxQelObject* IsQelKb() const { return RefuseWith(nullptr); }
  virtual int IsSameTypeAs(HyxIQelUnknown*) const { return RefuseWith(0); }
  virtual const HyxTolerance& GetToleranceObject() const { return *RefuseWith(&HyxGetDefaultTolerance()); }
  virtual int IsImplementQelRemoved(unsigned /*kind*/) const { return RefuseWith(0); }

  // HyxAddRefFrom and HyxReleaseFrom are not refused: they are AddRef and Release in the name of a holder. A null
  // holder is fatal, and the flag is ignored.
  virtual unsigned long HyxAddRefFrom(void* holder, unsigned char /*lock*/);
  virtual unsigned long HyxReleaseFrom(void* holder, unsigned char /*unlock*/);
  // PropagateQuery is not refused: it does nothing.
  virtual void PropagateQuery(HyxIQelUnknown*, HyxQelQueryManager&) {}
  virtual void PropagateQuery(HyxIQelUnknown*, const HyxCrvLimits&, HyxQelQueryManager&) {}
  virtual void PropagateQuery(HyxIQelUnknown*, const HyxSurLimits&, HyxQelQueryManager&) {}

  virtual void DeleteAllAttribute() { Refuse(); }
  virtual int GetAdvancedBoundingBox(HyxMathAdvancedBox&) const { return RefuseWith(-1); }
  virtual unsigned char IsAdvancedBoundingBoxTypeAvailable(HyxMathAdvancedBoxTypeEnum) const {
    return RefuseWith<unsigned char>(0);
  }
  virtual int GetAdvancedBox(const HyxCrvLimits&, HyxMathAdvancedBox&) const { return RefuseWith(-1); }
  virtual int GetAdvancedBox(const HyxSurLimits&, HyxMathAdvancedBox&) const { return RefuseWith(-1); }
  virtual int GetInternalMaxAdvancedBoundingBox(int /*i*/, int /*j*/, HyxMathAdvancedBox&) const {
    return RefuseWith(-1);
  }
  virtual HyxMathBox GetBoundingBox() const { return RefuseWith(HyxMathBox()); }
  virtual void GetBoundingBox(HyxMathBox&) const { Refuse(); }
  virtual void Move3D(HyxTransfoManager&) { Refuse(); }
  virtual HyxGeometry* CloneAndMove3D(HyxTransfoManager&) { return RefuseWith(nullptr); }
  virtual unsigned char IsDeepConfused(HyxTransfoManager&, const HyxGeometry*) const {
    return RefuseWith<unsigned char>(0);
  }
  virtual void ApplyTransformation(const HyxMathTransformation&) { Refuse(); }

  // Raises the HyxGeoObIntError "GeoObIntUnavailableMethod", with the names of the method and of the object's class.
  virtual void NoDefaultImplemention(const char* method) const;

protected:
  // Refuse and RefuseWith call NoDefaultImplemention, by default with the name of the operation that calls them.
  void Refuse(const char* method = __builtin_FUNCTION()) const { NoDefaultImplemention(method); }
  template <class T> T RefuseWith(T answer, const char* method = __builtin_FUNCTION()) const {
    NoDefaultImplemention(method);
    return answer;
  }
};
