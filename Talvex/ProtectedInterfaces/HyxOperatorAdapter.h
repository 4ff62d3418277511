#pragma once
#include "HyxIPrtOperator.h"
#include "HyxIQelOperator.h"
#include "HyxQelClassPool.h"
#include "HyxQelnull.h"
#include "HyxString.h"

// What the two interfaces over an operator have in common: the count of each, its place among the interfaces of the
// same operator, and the operations of HyxIQelOperator. `Adapter` is the class that derives from it.
template <class Adapter, class Interface> class HyxOperatorAdapter : public Interface {
public:
  // Makes the first interface over the operator, with one reference.
  HyxOperatorAdapter(HyxQelOperator& op, HyxQelItfDestrBehavior behavior) : _data(op, behavior, this) {}
  ~HyxOperatorAdapter() override { delete _data.Remove(this); }

  HRESULT QueryInterface(const GUID& id, void** out) override { return _data.QueryInterface(id, out); }
  unsigned AddRef() override { return ++_count; }
  unsigned Release() override {
    const unsigned count = --_count;
    if (count == 0) delete this;
    return count;
  }
  HyxQelItfInternalData& GetInternalData() override { return _data; }

  int Run() override { return GetOperator().Run(); }
  HyxGeoFactory* GetFactory() const override { return GetOperator().GetFactory(); }
  const HyxString* GetOperatorId() override { return GetOperator().GetOperatorId(); }
  void SetOperatorId(HyxString id) override { GetOperator().SetOperatorId(id); }

protected:
  // Joins the other interfaces of the same operator.
  explicit HyxOperatorAdapter(HyxQelVirtualItf& other) : _data(other, this) {}

  HyxQelOperator& GetOperator() const { return static_cast<HyxQelOperator&>(HyxRequired(_data.GetObject())); }

  // What the description of the interface makes it with.
  static HyxQelVirtualItf* MakeRootItf(HyxQelVirtual& op, HyxQelItfDestrBehavior behavior) {
    return new Adapter(static_cast<HyxQelOperator&>(op), behavior);
  }
  static HyxQelVirtualItf* MakeLinkedItf(HyxQelVirtualItf& other) { return new Adapter(other); }

private:
  HyxQelItfInternalData _data;
  unsigned _count = 1;
};

class HyxIQelOperatorImpl : public HyxOperatorAdapter<HyxIQelOperatorImpl, HyxIQelOperator> {
  HyxDeclareClassPool(HyxIQelOperatorImpl, 5, hyxqelPoolTEMP)
  using HyxOperatorAdapter::HyxOperatorAdapter;

  // Describes the interface. The first call registers it.
  static const HyxQelItfMetaClass& HyxIQelOperator_MetaClass();
  const HyxQelItfMetaClass& GetItfMetaClass() const override { return HyxIQelOperator_MetaClass(); }
};

class HyxIPrtOperatorImpl : public HyxOperatorAdapter<HyxIPrtOperatorImpl, HyxIPrtOperator> {
  HyxDeclareClassPool(HyxIPrtOperatorImpl, 5, hyxqelPoolTEMP)
  using HyxOperatorAdapter::HyxOperatorAdapter;

  // Describes the interface. The first call registers it.
  static const HyxQelItfMetaClass& HyxIPrtOperator_MetaClass();
  const HyxQelItfMetaClass& GetItfMetaClass() const override { return HyxIPrtOperator_MetaClass(); }

  void EnableInterrupt(bool (*function)(int, int)) override { GetOperator().EnableInterrupt(function); }
  HyxSoftwareConfiguration* GetSoftwareConfiguration() const override {
    return GetOperator().GetSoftwareConfiguration();
  }
  HyxIPrtTopOperator* IsTopological() override;
  void DefineFactory(HyxGeoFactory* factory) override { GetOperator().DefineFactory(factory); }
  unsigned GetSessionIdentifier() override { return GetOperator().GetSessionIdentifier(); }
  void SetWarningMode(HyxQelWarning mode) override { GetOperator().SetWarningMode(mode); }
  HyxQelWarning GetWarningMode() override { return GetOperator().GetWarningMode(); }
  void GetResultStatus(short& first, short& second) const override { GetOperator().GetResultStatus(first, second); }
  void SetResultStatus(short first, short second) override { GetOperator().SetResultStatus(first, second); }
  short GetNumberOfReplay() override { return GetOperator().GetNumberOfReplay(); }
  HyxExtGeoOperator* GetExtensible(bool create) const override { return GetOperator().GetExtensible(create); }
  long DumpObjects(unsigned parts, HyxechAttribute* attribute, HyxechSet* set) override {
    return GetOperator().DumpObjects(parts, attribute, set);
  }
};
