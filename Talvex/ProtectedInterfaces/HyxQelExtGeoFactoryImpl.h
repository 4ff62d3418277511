#pragma once
#include "HyxGeoFactoryProtected.h"

// A factory that implements nothing. Who needs a factory for some operations only derives from this class, and
// overrides those.
//
//   class Planes : public HyxQelExtGeoFactoryImpl {
//     HyxPlane* CreatePlaneBasic(const HyxMathPlane& plane) override;
//   };
//
// It has no container. The creators of HyxGeoFactoryProtected check and complete their definitions as usual. Then, as
// every operation here that isn't said to answer something, they raise the HyxGeoObIntError "GeoObIntBadGeometry".
class HyxQelExtGeoFactoryImpl : public HyxGeoFactoryProtected {
  HyxDeclareClass(HyxQelExtGeoFactoryImpl, HyxGeoFactoryProtected)

  HyxQelExtGeoFactoryImpl() : HyxGeoFactoryProtected(HyxQelExplicit) {}
  static HyxBaseUnknown* CreateItself() { return nullptr; }   // always null: it can't be made by name

#define HYX_BASIC(Kind, name, parameters) Kind* name parameters override;
#include "HyxBasicCreations.inc"
  HyxUserGeometry* CreateUserGeometry(HyxGeometry*) override;

  HyxGeoMeshFactory* GetGeoMeshFactory() override;
  HyxGeoPolyFactory* GetGeoPolyFactory(bool create) override;
  HyxGeoImplicitFactory* GetGeoImplicitFactory(bool create) override;
  HyxGeoFactory* GetGeoFactory() const override;
  HyxGeoFactory* GetImplicitGeoFactory() const override;

  const HyxTolerance& GetToleranceObject() const override;   // answers HyxGetDefaultTolerance()
  HyxQelScaleCategory GetScaleCategory() const override;     // answers HyxQelScaleNone
  // Answers HyxQelTolerancesNotComparable.
  HyxQelTolerancesCompatibility CompareTolerances(HyxGeoFactory* other, bool raise) const override;
  double GetResolution(HyxResolutionType) const override;
  double GetInfinite() const override;
  double GetModelSize() const override;
  double GetUnit() const override;
  void SetModelSize(const double& size) override;
  void SetModelSizeAndResolution(double size, bool useCurrentResolution, double factor) override;
  void SetScaleCategory(HyxQelScaleCategory) override;
  void SetUnit(double metres) override;

  int GetOldestElemBasic(HyxGeometry* first, HyxGeometry* second) override;
  void Remove(HyxBody*, HyxTopData&) override;
  void Remove(HyxIQelObject*, HyxQelJournalList*) override;
  void Remove(HyxIQelObject*, HyxIQelContainer::HyxRemovingDependancies) override;

  void AddKernelAttributeKey(int key, int value) override;
  void RemoveKernelAttributeKey(int key) override;
  int GetKernelAttributeKey(int index, int& value) const override;
  int GetNbKernelAttributeKeys() const override;
  void SetScaleOptionBasic(HyxLaw*, int first, int second, int third) override;
  int GetScaleOptionBasic(HyxLaw*, int& first, int& second, int& third) override;

  // What a HyxGeoFactory offers beyond its creation interface.

  virtual HyxBody* CreateBody(int, const char*, const char*, int);   // answers null
  virtual HyxGeometry* Next(HyxGeometry* previous, unsigned type = HyxGeometryType);
  virtual void* GetImplementQel() const;
  virtual int IsSameTypeAs(HyxIQelUnknown* other) const;   // answers 0
  virtual HyxQelObject* IsQelKb() const;                   // answers null
  virtual int IsImplementQelRemoved(unsigned type) const;
};
