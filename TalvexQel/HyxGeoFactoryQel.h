#pragma once
#include "HyxGeoFactoryProtected.h"
#include "HyxGeoSubFactories.h"
#include "HyxRootContainerQel.h"

// The concrete factory: it creates the objects of a root container. It is tied to that container, so a reference to it
// counts as one to the container, and it ends with the container.
//
// Once the factory is closed, creations raise "GeoObInClosedFactory", and questions get the answers of a closed
// container.
class HyxGeoFactoryQel final : public HyxGeoFactoryProtected {
  HyxDeclareClass(HyxGeoFactoryQel, HyxGeoFactoryProtected)

  explicit HyxGeoFactoryQel(HyxRootContainerQel&);

  // Removes all objects, and releases the reference that came with the factory. It raises if the factory is closed or
  // closing already, or is an implicit companion. If a subscriber that is told before the closing raises, the factory
  // stays open. After any other error it is closed and released all the same.
  void Close();

  // The basic creations stand in HyxGeoFactoryQel_Creations.cpp, those of the kinds that it lacks in
  // HyxGeoFactoryQel_Absent.cpp.
#define HYX_BASIC(Kind, name, parameters) Kind* name parameters override;
#include "HyxBasicCreations.inc"

  void SetScaleOptionBasic(HyxLaw*, int first, int second, int third) override;
  int GetScaleOptionBasic(HyxLaw*, int& first, int& second, int& third) override;

  HyxGeoFactory* GetGeoFactory() const override { return _RootContainer->GetExplicitFactory(); }
  HyxGeoFactory* GetImplicitGeoFactory() const override {
    return static_cast<HyxGeoFactory*>(_RootContainer->GetInterface());
  }

  HyxGeoMeshFactory* GetGeoMeshFactory() override { return nullptr; }
  HyxGeoPolyFactory* GetGeoPolyFactory(bool create) override;
  HyxGeoImplicitFactory* GetGeoImplicitFactory(bool create) override;

  HyxQelScaleCategory GetScaleCategory() const override { return GetToleranceObject().GetScaleCategory(); }
  const HyxTolerance& GetToleranceObject() const override { return _RootContainer->GetTolerance(); }
  double GetResolution(HyxResolutionType type) const override { return _RootContainer->GetResolution(type); }
  double GetModelSize() const override { return _RootContainer->GetModelSize(); }
  double GetInfinite() const override { return _RootContainer->GetInfinite(); }
  double GetUnit() const override { return _RootContainer->GetUnit(); }
  void SetScaleCategory(HyxQelScaleCategory category) override { _RootContainer->SetScaleCategory(category); }
  void SetModelSize(const double& size) override { _RootContainer->SetModelSize(size); }
  void SetModelSizeAndResolution(double size, bool useCurrentResolution, double factor) override {
    _RootContainer->SetModelSizeAndResolution(size, useCurrentResolution, factor);
  }
  void SetUnit(double metres) override { _RootContainer->SetUnit(metres); }
  HyxQelTolerancesCompatibility CompareTolerances(HyxGeoFactory* other, bool raise) const override {
    return _RootContainer->CompareTolerances(other, raise);
  }

  HyxIQelObject* FindObjectFromTag(unsigned tag, unsigned type) override {
    return _RootContainer->FindObjectFromTag(tag, type);
  }
  void FindObjectsFromTag(int count, const unsigned* tags, HyxListPtrHyxIQelObject& objects) override {
    _RootContainer->FindObjectsFromTag(count, tags, objects);
  }
  void Remove(HyxBody*, HyxTopData&) override;
  // The journal is never written.
  void Remove(HyxIQelObject* object, HyxQelJournalList*) override {
    Remove(object, HyxIQelContainer::HyxKeepDependancies);
  }
  // Does nothing for an object that isn't in this factory.
  void Remove(HyxIQelObject*, HyxIQelContainer::HyxRemovingDependancies) override;
  const HyxGeometry* GetDatum(HyxGeoFactory::HyxDatumId id) override { return _RootContainer->GetDatum(id); }
  int GetOldestElemBasic(HyxGeometry* first, HyxGeometry* second) override {
    return HyxQelContainer::GetOldestElem(first, second);
  }

  void AddKernelAttributeKey(int key, int value) override { _RootContainer->AddKernelAttributeKey(key, value); }
  void RemoveKernelAttributeKey(int key) override { _RootContainer->RemoveKernelAttributeKey(key); }
  int GetKernelAttributeKey(int index, int& value) const override {
    return _RootContainer->GetKernelAttributeKey(index, value);
  }
  int GetNbKernelAttributeKeys() const override { return _RootContainer->GetNbKernelAttributeKeys(); }

private:
  HyxRootContainerQel& GetOwnContainer() const { return *static_cast<HyxRootContainerQel*>(_Impl); }
  void CheckOpen(const char* method) const;
  template <class Interface, class Kind, class... Definition>
  Interface* Create(const char* method, const Definition&...);

  HyxKept<HyxGeoPolyFactory> _polyFactory;
  HyxKept<HyxGeoImplicitFactory> _implicitFactory;
  bool _isClosing = false;
};

// Creates the interface of a root container, with a new HyxGeoFactoryQel behind it. Both are tied to the container.
HyxGeoFactory* HyxCreateGeoFactoryAdapter(HyxRootContainerQel&);
