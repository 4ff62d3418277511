#pragma once
#include "HyxGeometry.h"
#include "HyxTolerance.h"

class HyxQelQueryManager;
class HyxCrvLimits;
class HyxSurLimits;

// Base of a client's geometry that is no object of a factory. It has the operations of HyxGeometry (they are explained
// there) and refuses them, so that a derived class overrides only what it supports. The answers count only where
// NoDefaultImplemention is overridden to return.
class HyxQelExtGeometry : public HyxBaseUnknown {
  HyxDeclareClass(HyxQelExtGeometry, HyxBaseUnknown)

  virtual void Completed(unsigned char, const char*, const HyxTopData*) { Refuse(); }
  virtual void CompletedFreeze(HyxQelOperator*) { Refuse(); }
  virtual unsigned char IsModifiable() const { return RefuseWith(0); }
  virtual unsigned char HasBeenCompletedAsNoMoreModifiable() const { return RefuseWith(1); }
  virtual unsigned char HasBeenLoaded() const { return RefuseWith(1); }
  virtual unsigned GetUseCount(HyxQelUseCountType) const { return RefuseWith(0); }
  virtual unsigned GetPersistentTag() const { return RefuseWith(0); }
  virtual HyxGeoFactory* GetContainer(unsigned char, HyxQelMode) const { return RefuseWith(nullptr); }
  virtual void SetMode(HyxQelMode) { Refuse(); }
  virtual int IsExplicit() const { return RefuseWith(0); }
  virtual int IsATypeOf(unsigned) const { return RefuseWith(0); }
  virtual void GetLinks(HyxListPtrHyxIQelObject&, HyxQelLinkType, HyxRawCollint* = nullptr,
                        HyxListValHyxString* = nullptr) {
    Refuse();
  }
  virtual int Check() { return RefuseWith(0); }

  virtual int PutAttribute(int, void*, int, int) { return RefuseWith(0); }
  virtual int PutAttribute(HyxQelAttribute*) { return RefuseWith(0); }
  virtual const void* GetAttribute(int, int&) const { return RefuseWith(nullptr); }
  virtual HyxQelAttribute* GetAttribute(const HyxQelAttrId*) { return RefuseWith(nullptr); }
  virtual int ReleaseAttribute(HyxQelAttribute*) { return RefuseWith(0); }
  virtual void GetListAttribute(HyxListPtrHyxQelAttribute&, const HyxQelAttrId*) { Refuse(); }
  virtual void GetNextAttribute(HyxQelAttribute*, HyxQelAttribute*&) { Refuse(); }

  virtual HyxIQelObject* Clone(HyxCloneManager&) const { return RefuseWith(nullptr); }
  virtual void GetAllLinks(HyxListPtrHyxGeometry&) { Refuse(); }
  virtual void SetExplicit() { Refuse(); }
  virtual int DeleteAttribute(int) { return RefuseWith(0); }
  virtual void* GetImplementQel(unsigned) const { return RefuseWith(nullptr); }
  virtual HyxQelObject* IsQelKb() const { return RefuseWith(nullptr); }
  virtual int IsSameTypeAs(HyxIQelUnknown*) const { return RefuseWith(0); }
  virtual const HyxTolerance& GetToleranceObject() const { return *RefuseWith(&HyxGetDefaultTolerance()); }
  virtual int IsImplementQelRemoved(unsigned) const { return RefuseWith(0); }

  // These five are not refused.
  virtual unsigned long HyxAddRefFrom(void* holder, unsigned char);   // AddRef and Release; a null holder is fatal
  virtual unsigned long HyxReleaseFrom(void* holder, unsigned char);
  virtual void PropagateQuery(HyxIQelUnknown*, HyxQelQueryManager&) {}
  virtual void PropagateQuery(HyxIQelUnknown*, const HyxCrvLimits&, HyxQelQueryManager&) {}
  virtual void PropagateQuery(HyxIQelUnknown*, const HyxSurLimits&, HyxQelQueryManager&) {}

  virtual void DeleteAllAttribute() { Refuse(); }
  virtual int GetAdvancedBoundingBox(HyxMathAdvancedBox&) const { return RefuseWith(-1); }
  virtual unsigned char IsAdvancedBoundingBoxTypeAvailable(HyxMathAdvancedBoxTypeEnum) const { return RefuseWith(0); }
  virtual int GetAdvancedBox(const HyxCrvLimits&, HyxMathAdvancedBox&) const { return RefuseWith(-1); }
  virtual int GetAdvancedBox(const HyxSurLimits&, HyxMathAdvancedBox&) const { return RefuseWith(-1); }
  virtual int GetInternalMaxAdvancedBoundingBox(int, int, HyxMathAdvancedBox&) const { return RefuseWith(-1); }
  virtual HyxMathBox GetBoundingBox() const { return RefuseWith(HyxMathBox()); }
  virtual void GetBoundingBox(HyxMathBox&) const { Refuse(); }
  virtual void Move3D(HyxTransfoManager&) { Refuse(); }
  virtual HyxGeometry* CloneAndMove3D(HyxTransfoManager&) { return RefuseWith(nullptr); }
  virtual unsigned char IsDeepConfused(HyxTransfoManager&, const HyxGeometry*) const { return RefuseWith(0); }
  virtual void ApplyTransformation(const HyxMathTransformation&) { Refuse(); }

  // raises "GeoObIntUnavailableMethod" with the method and the object's class
  virtual void NoDefaultImplemention(const char* method) const;

protected:
  // In the name of the operation that calls them.
  void Refuse(const char* method = __builtin_FUNCTION()) const { NoDefaultImplemention(method); }
  template <class T> T RefuseWith(T answer, const char* method = __builtin_FUNCTION()) const {
    NoDefaultImplemention(method);
    return answer;
  }
};
