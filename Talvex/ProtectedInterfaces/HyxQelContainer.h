#pragma once
#include "HyxKept.h"
#include "HyxQelClassPool.h"
#include "HyxQelEvents.h"
#include "HyxQelFactoryStatus.h"
#include "HyxQelObject.h"
#include "HyxStreamedKnotVectors.h"
#include "HyxTolerance.h"
#include <vector>

class HyxExtQelGeom;
class HyxExtQelReplay;
class HyxJorDoc;
class HyxQelChain;
class HyxQelDocument;
class HyxQelTempoULONGPTR;
class HyxQelUpDownStats;
class HyxQelVersionDefinition;
class HyxThreadLock;
struct HyxUuid;

// Owner of objects: it chains them in order of arrival, gives them their tags, finds them and removes them.
//
// What belongs to the whole factory lies in its shared data (HyxRootSharedDataQel.h). The session has none, and neither
// has a container that is closed: there, questions get a neutral answer and settings are ignored, unless said
// otherwise.
//
// With several threads (HyxQelThreadManager), factories may be made and closed at once, and objects enter and leave one
// under its lock. For all else a factory belongs to one thread at a time.
class HyxQelContainer : public HyxQelObject {
  HyxDeclareClass(HyxQelContainer, HyxQelObject)

  // The container and its factory: HyxQelContainer.cpp

  using HyxQelObject::QueryInterface;
  HRESULT QueryInterface(const GUID&, void** out) override;   // the part document answers for its own two interfaces
  HyxBaseUnknown* QueryInterface(const char* interfaceName) override;
  HyxIQelUnknown* GetContainerInterface() const override { return _interface; }
  HyxIQelUnknown* SetContainerInterface(HyxIQelUnknown* interface) override { return _interface = interface; }

  HyxQelContainer* GetImplicitOfCQelContainer() const override;   // the one that made the shared data
  virtual HyxQelContainer* GetTrueContainer() const = 0;          // the one that holds the objects
  virtual HyxQelContainer* GetExplicitContainer() const { return nullptr; }
  virtual HyxGeoFactory* GetExplicitFactory() const = 0;
  using HyxQelObject::GetContainer;
  // that one of the factory's two; null when there is none
  static HyxQelContainer* GetContainer(const HyxGeoFactory*, HyxQelMode);

  // Attributes of a class are those of the true container.
  using HyxQelObject::GetAttribute;
  using HyxQelObject::PutAttribute;
  int PutAttribute(HyxQelAttribute*) override;
  HyxQelAttribute* GetAttribute(const HyxQelAttrId*) override;
  int ReleaseAttribute(HyxQelAttribute*) override;
  void GetListAttribute(HyxListPtrHyxQelAttribute&, const HyxQelAttrId*) override;
  void GetNextAttribute(HyxQelAttribute* current, HyxQelAttribute*& next) override;

  // both containers of every open factory: null starts, null ends
  static HyxQelContainer* Scan(HyxQelContainer* after);
  [[nodiscard]] static HyxThreadLock LockOpenFactories();   // for a whole scan: other threads wait to make or close one
  // Under the test harness, reports the factories that are left: 84 when one is not closed, else 85 when one is not
  // released, else 0.
  static int ChkCtrClosure();

  // Its objects: HyxQelContainer_Objects.cpp

  // Files an object that is in no other container, as the last one; with newTag 1 it gets the next tag. Fatal once the
  // container is closed.
  virtual void Add(HyxQelObject*, int newTag);
  // 1: the object has left. 0: it isn't here, or others still refer to it; then it is implicit from now on, and goes
  // with the last of them.
  virtual int RemovingObject(HyxIQelObject*);
  // Closes the container: all objects go, then the shared data. Objects that hold each other are reported, and go too.
  // It ends closed and empty whatever is raised; a HyxError of an object is reported and dropped, unless the setting
  // HyxQelChkPure is on.
  virtual void RemoveAllContents(unsigned char closing);
  static int RemovingStatus();   // 1 while this thread is in RemoveAllContents

  const auto& Objects() const { return _chain; }   // for (HyxQelObject* object : container.Objects())
  HyxQelObject* GetFirstInternal() const { return _chain.First(); }
  // The next one of that type (1: any), explicit unless `all` is 1: null starts, null ends. One from elsewhere:
  // internal error 666.
  virtual HyxGeometry* GetNextChild(HyxGeometry* current, unsigned type, unsigned char all);

  // The list of persistent objects, kept only under the debug setting StorePersistentAndDynObject.
  void InsertPersistentObject(HyxQelObject*, int = 0);
  void RemovePersistentObject(HyxQelObject*, int keepPersistent);
  void RemoveAllPersistentObjects();

  // Tags: HyxQelContainer_Tag.cpp

  // Tags count up from 1. Beyond 0xFFFFFFF0 they come from blocks of tags that no object has; when none is left, that
  // is fatal.
  unsigned GetNextTag();
  unsigned GetNextTagInBlock();
  void CreateTagBlocks();
  void CreateTagBlocks(unsigned size);   // at least 4; makes none when every block of that size has an object
  unsigned ComputeTag();                 // the next tag of the outermost container around this one
  unsigned GetMaxTag() const;            // the highest so far; 1 without shared data
  virtual void TassTags();               // numbers the objects anew, from 1. That ends both kinds of incremental saving
  // for an object that belongs here without being filed: it borrows the next tag
  void SetContainerImpl(HyxQelObject*);

  HyxIQelObject* FindObjectFromTag(unsigned tag, unsigned type);
  void FindObjectsFromTag(int count, const unsigned* tags, HyxListPtrHyxIQelObject&);   // fatal without shared data
  // frees the tables that lookups have left behind, in all factories: none may be in use
  static void DesallocateDynamicObjectHashTable();

  // Services: HyxQelContainer_Services.cpp

  const HyxRootSharedDataQel* GetDefinition() const { return _shared; }
  unsigned GetObjectsCount() const;
  unsigned GetTopologyCount() const;
  unsigned GetOldestData() const;   // the oldest and the last build that wrote the model
  unsigned GetLastStream() const;
  unsigned GetSessionIdNumber() const;     // factories are numbered from 1
  void GetCopyOfHyxUuid(HyxUuid&) const;   // the model's identifier, made at the first request
  HyxQelUpDownStats* GetUpDownStats() const;
  HyxQelTempoULONGPTR* GetTempoULONGPTR() const;
  void Clean_TempoULONGPTR();   // unsets the temporary value of every object, and forgets their table

  // What the factory belongs to. Only the replay is counted; it closes the factory at its own end.
  HyxJorDoc* GetJorDoc() const;
  void SetJorDoc(HyxJorDoc*);
  HyxQelDocument* GetQelDocument() const;
  void SetQelDocument(HyxQelDocument*);
  HyxQelChain* GetHyxQelChain() const;
  void SetHyxQelChain(HyxQelChain*);
  HyxExtQelGeom* GetExtQelGeom() const;
  void SetExtQelGeom(HyxExtQelGeom*);
  HyxExtQelReplay* GetExtQelReplay() const;
  void SetExtQelReplay(HyxExtQelReplay*);

  void AddKernelAttributeKey(int key, int value);
  void RemoveKernelAttributeKey(int key);
  int GetNbKernelAttributeKeys() const;
  int GetKernelAttributeKey(int index, int& value) const;   // this and the next two are fatal without shared data
  int GetMLCLevel() const;
  void SetMLCLevel(int);
  void DefineIsDoing(HyxQelFactoryStatus);
  unsigned char HasBeenDone(HyxQelFactoryStatus) const;   // 1 without shared data

  int IsTransientDirtyForMeasure() const;
  void SetTransientDirtyForMeasure();
  void ResetTransientDirtyForMeasure();
  void SetOptimalLastModificationTime();   // the factory counts as modified, unless it is being loaded

  bool StartIncrementalStream();                  // both: false without shared data
  bool StartIncrementalPersistencyManagement();   // from now on the tags of saved objects that are removed are kept
  HyxQelIncrementalStreamGlobalData* GetIncrementalGlobalData() const;
  bool IsIncrementalStreamInitialized() const { return GetIncrementalGlobalData(); }
  bool IsUnderIncrementalPersistencyManagement() const;

  // How many references attributes hold on an object. Releasing one that isn't there is fatal.
  void QelGlobalAddRef(HyxIQelObject*);
  void QelGlobalRelease(HyxIQelObject*);
  unsigned QelGlobalAddRef_GetUseCount(HyxIQelObject*) const;
  bool HasQelGlobalAddRef() const;

  // takes the size, and fits unlimited geometry to it. One that the session doesn't allow is fatal
  void AdaptScale(const double& modelSize);
  void Callback(HyxIQelUnknown*, HyxQelEventCallback::Notification);   // to the subscribers of the factory
  void InitTransactionBit(int on) override;                            // its own, and that of all its objects
  void FillGraphWithAllObjects(HyxQelGraph&);
  // each once, breadth first
  static void GetAllDependancies(const HyxListPtrHyxIQelObject& objects, HyxListPtrHyxIQelObject& withDependencies);
  static int GetOldestElem(HyxGeometry*, HyxGeometry*);   // by tag: 1 the first, 2 the second, 0 neither

  // the datums
  void GetLinksQel(HyxListPtrHyxIQelObject&, HyxQelLinkType, HyxRawCollint* flags, HyxListValHyxString* names) override;
  void DumpElem(HyxQelOutput&) override;   // with all its objects
  void CheckUp(HyxVd_CHECKUP*) override;
  virtual void PropagateQuery(HyxIQelUnknown*, HyxQelQueryManager&);   // fatal

  // What topology saves with a container.
  virtual void ObjectWithLyingOn(HyxQelObject*);   // one that is not alive in this factory is fatal
  virtual void StreamLyingOnData(HyxQelStream&) = 0;
  virtual void UnStreamLyingOnData(HyxQelStream&, unsigned count, unsigned char isLight) = 0;
  virtual void CheckLyingOnAfterUnStream(HyxQelStream&) = 0;
  virtual void StreamSharpnessData(HyxQelStream&) = 0;
  virtual void UnStreamSharpnessData(HyxQelStream&, unsigned count, unsigned char isLight) = 0;
  // saves, loads and compares; null: in the current version
  virtual void CheckStream(const HyxQelVersionDefinition*) = 0;

  unsigned _SubscribedEvents = 0;   // the types that somebody listens to here; kept by HyxQelEvents

protected:
  // An implicit container makes the shared data. A standalone one has none, and Scan doesn't know it.
  explicit HyxQelContainer(HyxQelMode = HyxQelImplicit, short standalone = 0, HyxQelScaleCategory = HyxQelScaleNone);
  ~HyxQelContainer() override;
  void BeforeDelete() override;   // fatal while it has shared data

  void ContainerChainInsert(HyxQelObject*, int newTag);
  void ContainerChainRemove(HyxQelObject*);
  void JoinSharedData(HyxRootSharedDataQel*);

  // The table by tag of a load. With a load-time tag map, `tag` is the one in the stream.
  void QuickTagOpen(unsigned sizeHint);
  void QuickTagInsert(unsigned tag, HyxQelObject*, unsigned index);
  int QuickTagSearch(unsigned tag, HyxQelObject*& object, unsigned& index) const;
  int QuickTagRemove(HyxQelObject*);
  void QuickTagClose();
  [[noreturn]] bool MustRetryLostTag(unsigned tag);   // withdrawn: internal error 0x20015

  // null too when `after` is not open
  static HyxQelContainer* FindOpen(HyxQelContainer* after, bool (*isWanted)(const HyxQelContainer&));
  static void Trace(const char* text, const void* address);   // under the setting ActivateQelStreamTraces
  static void Trace(const char* text);

  // the session, when somebody listens to it for the life of factories
  static HyxIQelUnknown* GetFactoryLifeObserved();

  HyxRootSharedDataQel* _shared = nullptr;

private:
  friend HyxQelFusion;
  friend HyxQelObject;

  HyxRootSharedDataQel& RequireSharedData() const;
  HyxQelContainer* GetAttributeHolder();
  HyxQelContainer& Holder() const;   // of all objects of the factory; needs shared data
  void LeaveRing();
  void LeaveSharedData();

  bool IsListenedTo(HyxQelEventType type) const { return IsLinkedWithQelEvents() && (_SubscribedEvents & type); }
  int RemoveOrMark(HyxQelObject&);
  void RemovePostponed();
  void AnnounceRemoval(HyxQelObject&);
  void Discard(HyxQelObject&);
  void NoteRemovalForNextSave(HyxQelObject&);
  void ForgetInTables(HyxQelObject&);
  void Empty();
  void RemoveEveryObject();
  void AbandonObjects();
  HyxQelObject* SearchTag(unsigned tag);
  HyxIQelObject* SearchLoadTagMap(unsigned tag) const;

  HyxIQelUnknown* _interface = nullptr;   // tied to it
  HyxRing<HyxQelObject, &HyxQelFusion::_chainLinks> _chain;
  HyxRing<HyxQelObject, &HyxQelFusion::_persistentLinks> _persistent;
  HyxQelObject* _removalCursor = nullptr;   // the object that RemoveAllContents takes next
  int _removalDepth = 0;                    // removals that removals have brought about, one inside the other
  std::vector<HyxKept<HyxQelObject>> _postponedRemovals;
  std::unique_ptr<HyxStreamedKnotVectors> _streamedKnotVectors;   // null until one is written

  HyxRingLinks<HyxQelContainer> _ringLinks;
  bool _hasLeftOpenRing = false;
  unsigned _closedFactoryNumber = 0;
  static HyxRing<HyxQelContainer, &HyxQelContainer::_ringLinks> _open, _closed;
};
