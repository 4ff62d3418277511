#pragma once
#include "HyxGeoFactory.h"
#include "HyxQelClassPool.h"
#include "HyxQelContainer.h"
#include "HyxQelSessionTolerances.h"

// One of the two containers of a factory. The explicit one is what clients hold and close. It makes and owns its
// implicit companion, which holds the shared data and all objects, and does the work for both. An implicit one may also
// stand alone.
class HyxRootContainerQel : public HyxQelContainer {
  HyxDeclareClass(HyxRootContainerQel, HyxQelContainer)
  HyxDeclareClassPool(HyxRootContainerQel, 20, hyxqelPoolGEOM)

  // Raises the scale error when the session doesn't allow the category. Its interface comes from the implementation
  // library.
  HyxRootContainerQel(HyxQelContainer*, HyxQelMode, HyxQelScaleCategory);
  // an implicit one that stands alone; null without that library
  static HyxIQelUnknown* CreationQel(HyxQelContainer*);
  HyxQelObject* NewSameType(HyxQelContainer*) const override;

  int IsATypeOf(unsigned type) const override;
  short GetType() const override { return 1; }
  unsigned GetVolatileType() const override { return HyxGeoFactoryType; }
  size_t GetStaticMemoryBytes() const override { return sizeof(HyxRootContainerQel); }

  // null when it stands alone
  HyxRootContainerQel* GetExplicitContainer() const override { return IsExplicit() ? Self() : _explicit; }
  HyxRootContainerQel* GetImplicitContainer() const { return IsExplicit() ? _implicit : Self(); }
  HyxQelContainer* GetTrueContainer() const override { return GetImplicitContainer(); }
  HyxGeoFactory* GetExplicitFactory() const override;   // its own interface when it stands alone
  HyxBaseUnknown* GetHyxGeoFactoryQel() const;          // what creates its objects; null without interface
  // the implicit one of every open factory: null starts, null ends
  static HyxRootContainerQel* ScanDoc(HyxRootContainerQel* previous);

  // Empties both. With `closing`, first tells the cleaner, the session's subscribers and the tracker of factories.
  void RemoveAllContents(unsigned char closing) override;
  void _RemoveAllContents(unsigned char closing);   // only empties; for the topology library

  // Done by the implicit one.
  void Add(HyxQelObject*, int newTag) override;
  int RemovingObject(HyxIQelObject*) override;
  HyxGeometry* GetNextChild(HyxGeometry* current, unsigned type, unsigned char all) override;
  void TassTags() override;
  void InitTransactionBit(int on) override;
  void DumpElem(HyxQelOutput&) override;
  void CheckUp(HyxVd_CHECKUP*) override;   // once, until the transaction bit is cleared

  // Done by the shared data; 0, null or nothing without.
  void Dump(HyxQelOutput&) override;
  HyxGeometry* GetDatum(HyxGeoFactory::HyxDatumId);
  void SetDatum(HyxGeoFactory::HyxDatumId, HyxGeometry*);
  double GetModelSize() const;
  double GetInfinite() const;
  double GetResolution(HyxResolutionType) const;
  double GetUnit() const;
  const HyxTolerance& GetTolerance() const { return GetToleranceObject(); }
  void SetModelSize(const double& size);
  void SetModelSizeAndResolution(double size, bool useCurrentResolution, double factor);
  void SetUnit(double);
  void SetScaleCategory(HyxQelScaleCategory);
  HyxQelTolerancesCompatibility CompareTolerances(HyxGeoFactory* other, unsigned char raise) const;

  // Objects are copied from source to target, which takes on its age and its doubts. 0: that changed the target.
  static unsigned char CheckCopyAuthentication(HyxGeoFactory* target, HyxGeoFactory* source);
  static void ConvertToEra02(HyxQelObject* container);   // its factory counts as modified

  // For the test harness (HyxQelIsUnderYbo::IsUnderActivate), which limits how often a body is activated:
  // HyxRootContainerQel_Activations.cpp
  static void UnderActivateObserver(HyxQelObject* body);   // topology tells each activation
  static void UnderActivateManagement(HyxGeoFactory*);     // it is being closed: reports an excess on the error channel
  // at exit: 88 after an excess, 89 when asked whether the limit could be lower and it could, else 0
  static int Activate_RegressionStatus();

  // Its record, and what topology saves with it: HyxRootContainerQel_Stream.cpp
  unsigned char _IsStreamable(int version, unsigned char& mustStream) const override;
  void Stream(HyxQelStream&) override;
  void UnStream(HyxQelStream&, HyxListPtrHyxIQelObject& links) override;
  static void StreamEra01(HyxQelObject& container, HyxQelStream&);   // the oldest layout
  static void UnStreamEra01(HyxQelObject& container, HyxListPtrHyxIQelObject& links, HyxQelStream&);
  void StreamLyingOnData(HyxQelStream&) override;
  void UnStreamLyingOnData(HyxQelStream&, unsigned count, unsigned char isLight) override;
  void CheckLyingOnAfterUnStream(HyxQelStream&) override;
  void StreamSharpnessData(HyxQelStream&) override;
  void UnStreamSharpnessData(HyxQelStream&, unsigned count, unsigned char isLight) override;
  void CheckStream(const HyxQelVersionDefinition*) override;

protected:
  ~HyxRootContainerQel() override;
  void BeforeDelete() override;   // empties both, and lets go of the companion

private:
  HyxRootContainerQel* Self() const { return const_cast<HyxRootContainerQel*>(this); }
  HyxRootContainerQel& Worker() const { return _implicit ? *_implicit : *Self(); }
  void MakeCompanion(HyxQelContainer*, HyxQelScaleCategory);
  void EmptyAndPart();
  void AnnounceCreation();
  void AnnounceClosing();

  HyxRootContainerQel* _explicit = nullptr;   // of a companion
  HyxRootContainerQel* _implicit = nullptr;   // of an explicit one; counted
};
