#pragma once
#include "HyxQelExtGeometry.h"

// What a client's curves (HyxCurveImpl.h) and surfaces (HyxSurfaceImpl.h) share: they are no objects of a factory, and
// keep no attributes.
class HyxGeometryImpl : public HyxQelExtGeometry {
public:
  void Completed(unsigned char, const char*, const HyxTopData*) override {}
  void CompletedFreeze(HyxQelOperator*) override {}
  unsigned char HasBeenCompletedAsNoMoreModifiable() const override { return 0; }
  unsigned char HasBeenLoaded() const override { return 0; }
  int Check() override { return 0; }

  int PutAttribute(int, void*, int, int) override { NotImplemented(); }
  int PutAttribute(HyxQelAttribute*) override { return 1; }
  const void* GetAttribute(int, int&) const override { NotImplemented(); }
  HyxQelAttribute* GetAttribute(const HyxQelAttrId*) override { return nullptr; }
  int ReleaseAttribute(HyxQelAttribute*) override { return 0; }
  void GetListAttribute(HyxListPtrHyxQelAttribute&, const HyxQelAttrId*) override {}
  void GetNextAttribute(HyxQelAttribute*, HyxQelAttribute*&) override {}
  int DeleteAttribute(int) override { NotImplemented(); }
  void DeleteAllAttribute() override { NotImplemented(); }

  void* GetImplementQel(unsigned) const override { return nullptr; }
  HyxQelObject* IsQelKb() const override { return nullptr; }
  int IsImplementQelRemoved(unsigned) const override { NotImplemented(); }

protected:
  // An operation, and where it stands. By default the one that calls.
  struct Operation {
    Operation(const char* name = __builtin_FUNCTION(), const char* file = __builtin_FILE(), int line = __builtin_LINE())
        : name(name), file(file), line(line) {}
    const char *name, *file;
    int line;
  };
  // internal error 0x20001 with "Class::Operation"
  [[noreturn]] static void RaiseNotImplemented(const char* className, const Operation&);

private:
  [[noreturn]] static void NotImplemented(const Operation& operation = {}) {
    RaiseNotImplemented("HyxGeometryImpl", operation);
  }
};
