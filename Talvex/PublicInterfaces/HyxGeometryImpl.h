#pragma once
#include "HyxQelExtGeometry.h"

// What a client's curves (HyxCurveImpl.h) and surfaces (HyxSurfaceImpl.h) share with views (HyxGeometryTmp.h). None of
// them is an object of a factory, so they can't be the support of one, and they keep no attributes.
//
// Each operation here does nothing and answers the constant that it shows, or calls NotImplemented and so raises
// HyxTalvexInternalError::UnavailableMethod. The other operations of HyxGeometry, such as IsATypeOf and GetBoundingBox,
// are refused by HyxQelExtGeometry until a derived class overrides them.
class HyxGeometryImpl : public HyxQelExtGeometry {
public:
  void Completed(unsigned char, const char* /*callerName*/, const HyxTopData*) override {}
  void CompletedFreeze(HyxQelOperator*) override {}
  unsigned char HasBeenCompletedAsNoMoreModifiable() const override { return 0; }
  unsigned char HasBeenLoaded() const override { return 0; }
  int Check() override { return 0; }

  int PutAttribute(int /*key*/, void* /*data*/, int /*size*/, int /*keepExisting*/) override { NotImplemented(); }
  // Always answers 1, as if the attribute had been added, but doesn't keep it.
  int PutAttribute(HyxQelAttribute*) override { return 1; }
  const void* GetAttribute(int /*key*/, int& /*size*/) const override { NotImplemented(); }
  HyxQelAttribute* GetAttribute(const HyxQelAttrId*) override { return nullptr; }
  int ReleaseAttribute(HyxQelAttribute*) override { return 0; }
  void GetListAttribute(HyxListPtrHyxQelAttribute&, const HyxQelAttrId*) override {}
  void GetNextAttribute(HyxQelAttribute* /*current*/, HyxQelAttribute*& /*next*/) override {}
  int DeleteAttribute(int /*key*/) override { NotImplemented(); }
  void DeleteAllAttribute() override { NotImplemented(); }

  void* GetImplementQel(unsigned /*kind*/) const override { return nullptr; }
  HyxQelObject* IsQelKb() const override { return nullptr; }
  int IsImplementQelRemoved(unsigned /*kind*/) const override { NotImplemented(); }

protected:
  // The name of an operation and its place in the source. As a default argument, it describes the calling function.
  struct Operation {
    Operation(const char* function = __builtin_FUNCTION(), const char* source = __builtin_FILE(),
              int place = __builtin_LINE())
        : name(function), file(source), line(place) {}
    const char *name, *file;
    int line;
  };
  // Raises HyxTalvexInternalError::UnavailableMethod, with the operation as "Base::Operation" and the object's class.
  [[noreturn]] void RaiseNotImplemented(const char* base, const Operation&) const;

private:
  [[noreturn]] void NotImplemented(const Operation& operation = {}) const {
    RaiseNotImplemented("HyxGeometryImpl", operation);
  }
};
