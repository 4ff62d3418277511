#pragma once
#include "HyxGeoFactory.h"
#include "HyxQelClassPool.h"
#include "HyxQelContainer.h"
#include "HyxQelSessionTolerances.h"
#include "HyxStreamedType.h"

class HyxQelOperator;

// One of the two containers of a factory. The explicit one is what clients hold and close. It makes and owns its
// implicit companion, which holds the shared data and all objects, and does the work for both. An implicit container
// may also stand alone.
class HyxRootContainerQel : public HyxQelContainer {
  HyxDeclareClass(HyxRootContainerQel, HyxQelContainer)
  HyxDeclareClassPool(HyxRootContainerQel, 20, hyxqelPoolGEOM)

  // Raises HyxGeoObInErrorDataQel when the session doesn't allow the category. The container gets its interface from
  // the library TalvexQel, and has none without that library. The first argument is ignored. An implicit container is
  // announced by CreationQel, and not by this constructor.
  HyxRootContainerQel(HyxQelContainer*, HyxQelMode, HyxQelScaleCategory);
  // Makes an implicit container that stands alone, and answers its interface, which the caller must release. The answer
  // is null without the library TalvexQel.
  static HyxIQelUnknown* CreationQel(HyxQelContainer*);
  HyxQelObject* NewSameType(HyxQelContainer*) const override;

  static constexpr short StreamType = HyxStreamedType::RootContainer;
  int IsATypeOf(unsigned type) const override;
  short GetType() const override { return StreamType; }
  unsigned GetVolatileType() const override { return HyxGeoFactoryType; }
  size_t GetStaticMemoryBytes() const override { return sizeof(HyxRootContainerQel); }

  // Answers null for an implicit container that stands alone.
  HyxRootContainerQel* GetExplicitContainer() const override { return IsExplicit() ? Self() : _explicit; }
  HyxRootContainerQel* GetImplicitContainer() const { return IsExplicit() ? _implicit : Self(); }
  HyxQelContainer* GetTrueContainer() const override { return GetImplicitContainer(); }
  // An implicit container that stands alone answers its own interface.
  HyxGeoFactory* GetExplicitFactory() const override;
  // Answers the object behind the interface that does the creating, or null when the container has no interface.
  HyxBaseUnknown* GetHyxGeoFactoryQel() const;
  // Steps through the implicit containers that are open: null gives the first one, and the answer is null after the
  // last one.
  static HyxRootContainerQel* ScanDoc(HyxRootContainerQel* previous);

  // Closes both containers of the factory. With `closing`, it first tells the cleaner (HyxGeoClean), the session's
  // subscribers and the tracker of factories (HyxQelFactories).
  void RemoveAllContents(unsigned char closing) override;
  // Closes both containers without telling the cleaner or the tracker. The topology library calls it once it has
  // removed its own objects.
  void _RemoveAllContents(unsigned char closing);

  // The explicit container passes these on to the implicit one. CheckUp does so only once, until the transaction bit is
  // cleared.
  void Add(HyxQelObject*, int newTag) override;
  int RemovingObject(HyxIQelObject*) override;
  HyxGeometry* GetNextChild(HyxGeometry* current, unsigned type, unsigned char all) override;
  void TassTags() override;
  void InitTransactionBit(int on) override;
  void DumpElem(HyxQelOutput&) override;
  void CheckUp(HyxVd_CHECKUP*) override;

  // These are passed on to the shared data, and are explained in HyxRootSharedDataQel.h. A closed container does
  // nothing, and answers 0, null or the default tolerance.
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
  void SetUnit(double metres);
  void SetScaleCategory(HyxQelScaleCategory);
  HyxQelTolerancesCompatibility CompareTolerances(HyxGeoFactory* other, unsigned char raise) const;

  // Call this when objects are copied from `source` to `target`. The target takes the source's creation version if that
  // is the older one, and its authenticated mode if that is the higher one; a source without a creation version changes
  // nothing. It answers 0 when the target has changed, and 1 otherwise. A factory that is null or closed is fatal.
  static unsigned char CheckCopyAuthentication(HyxGeoFactory* target, HyxGeoFactory* source);
  // Only marks the container's factory as modified. Null is fatal.
  static void ConvertToEra02(HyxQelObject* container);

  // For the test harness, which limits how often a body may be activated (HyxQelIsUnderYbo::IsUnderActivate):
  // HyxRootContainerQel_Activations.cpp

  // The topology library calls this for each activation of a body.
  static void UnderActivateObserver(HyxQelObject* body);
  // Is called when a factory is closed, and reports on the error channel when one of its bodies exceeded the limit.
  static void UnderActivateManagement(HyxGeoFactory*);
  // Answers the exit code of the process: 88 when a body exceeded the limit; 89 when the limit could have been lower
  // and the setting QelActivate_AllClosure is "RC89"; and 0 otherwise. It is 0 too while the warnings of all operators
  // are forced on.
  static int Activate_RegressionStatus();

  // For the test harness, which wants no objects left behind (HyxQelIsUnderYbo::IsUnderOLK):
  // HyxRootContainerQel_PurgeUndo.cpp

  // Is called when a factory is closed. It removes what nobody uses, and reports on the error channel what that was.
  static void UnderOLKManagement(HyxGeoFactory*);
  // Answers the exit code of the process: 87 when a factory had objects left; 89 when none had, and the harness wants
  // to know that it may be stricter; and 0 otherwise.
  static int Olk_RegressionStatus();

  // Its record, and what topology saves with it: HyxRootContainerQel_Stream.cpp

  // The record holds what belongs to the factory as a whole; that of a closed container is empty. The oldest version
  // has a form of its own (Era01).
  unsigned char _IsStreamable(int version, unsigned char& mustStream) const override;
  void Stream(HyxQelStream&) override;
  void UnStream(HyxQelStream&, HyxListPtrHyxIQelObject& links) override;
  static void StreamEra01(HyxQelObject& container, HyxQelStream&);
  static void UnStreamEra01(HyxQelObject& container, HyxListPtrHyxIQelObject& links, HyxQelStream&);
  void StreamLyingOnData(HyxQelStream&) override;
  void UnStreamLyingOnData(HyxQelStream&, unsigned count, unsigned char isLight) override;
  void CheckLyingOnAfterUnStream(HyxQelStream&) override;
  void StreamSharpnessData(HyxQelStream&) override;
  void UnStreamSharpnessData(HyxQelStream&, unsigned count, unsigned char isLight) override;
  void CheckStream(const HyxQelVersionDefinition*) override;

  // Proves that the next increment of the factory's chain of saves completes the model: it loads the chain with that
  // increment, loads an ordinary save too, and compares both. The factory and its chain stay as they are. The records
  // of changes must have been in check mode since the chain began (HyxQelIncrementalStreamGlobalData::SetCheckMode).
  // Without a chain nothing happens, and the answer is false.
  //
  // The verdict goes to the trace, with times and sizes. A difference is fatal, and raises HyxFatalError. Failures are
  // logged for the operator, which may be null.
  bool CheckIncrementalStream(int version, HyxQelOperator*);

protected:
  ~HyxRootContainerQel() override;
  // Closes both containers, and lets go of the companion.
  void BeforeDelete() override;

private:
  HyxRootContainerQel* Self() const { return const_cast<HyxRootContainerQel*>(this); }
  // Answers the container of the pair that holds the objects.
  HyxRootContainerQel& Worker() const { return _implicit ? *_implicit : *Self(); }
  static HyxKept<HyxRootContainerQel> CreateImplicit(HyxQelContainer*, HyxQelScaleCategory);
  void MakeCompanion(HyxQelContainer*, HyxQelScaleCategory);
  void EmptyAndPart();
  void AnnounceCreation();
  void AnnounceClosing();

  HyxRootContainerQel* _explicit = nullptr;   // set only in a companion
  HyxRootContainerQel* _implicit = nullptr;   // set only in an explicit container, which holds a reference on it
};
