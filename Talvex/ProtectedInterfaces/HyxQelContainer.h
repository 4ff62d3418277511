#pragma once
#include "HyxKept.h"
#include "HyxQelClassPool.h"
#include "HyxQelEvents.h"
#include "HyxQelFactoryStatus.h"
#include "HyxQelMutex.h"
#include "HyxQelObject.h"
#include "HyxTolerance.h"
#include <unordered_map>
#include <vector>

class HyxExtQelGeom;
class HyxExtQelReplay;
class HyxHashDico;
class HyxJorDoc;
class HyxListPtrHyxIQelUnknown;
class HyxQelChain;
class HyxQelDocument;
class HyxQelStreamQelImpl;
class HyxQelTempoULONGPTR;
class HyxQelUpDownStats;
class HyxQelVersionDefinition;
class HyxThreadLock;
struct HyxUuid;

// The owner of objects: it chains them in the order of their arrival, gives them their tags, finds them and removes
// them.
//
// What belongs to the whole factory lies in its shared data (HyxRootSharedDataQel.h). The session has no shared data,
// and neither has a container that is closed. Such a container answers 0 or null and ignores what is set, unless a
// comment says otherwise.
//
// With several threads (HyxQelThreadManager), factories may be made and closed at the same time, and objects enter and
// leave a factory under its lock. For all else a factory belongs to one thread at a time.
class HyxQelContainer : public HyxQelObject {
  HyxDeclareClass(HyxQelContainer, HyxQelObject)

  // The container and its factory: HyxQelContainer.cpp

  // When the factory belongs to a part document (SetExtQelGeom), both forms pass a query for the document's container
  // or life-cycle interface on to it.
  using HyxQelObject::QueryInterface;
  HRESULT QueryInterface(const GUID&, void** out) override;
  HyxBaseUnknown* QueryInterface(const char* interfaceName) override;
  HyxIQelUnknown* GetContainerInterface() const override { return _interface; }
  HyxIQelUnknown* SetContainerInterface(HyxIQelUnknown* interface) override {
    _interface = interface;
    return interface;
  }

  // Answers the container that made the shared data.
  HyxQelContainer* GetImplicitOfCQelContainer() const override;
  // Answers the container that holds the factory's objects, also after the factory has been closed.
  virtual HyxQelContainer* GetTrueContainer() const = 0;
  virtual HyxQelContainer* GetExplicitContainer() const { return nullptr; }
  virtual HyxGeoFactory* GetExplicitFactory() const = 0;
  using HyxQelObject::GetContainer;
  // Answers the explicit or the implicit container of a factory, which may be given by either of its interfaces. The
  // answer is null when the factory is null or has no such container.
  static HyxQelContainer* GetContainer(const HyxGeoFactory*, HyxQelMode);

  // The two containers of a factory share their attributes, which the implicit one keeps. Only the bytes stored under
  // keys are each container's own.
  using HyxQelObject::GetAttribute;
  using HyxQelObject::PutAttribute;
  int PutAttribute(HyxQelAttribute*) override;
  HyxQelAttribute* GetAttribute(const HyxQelAttrId*) override;
  int ReleaseAttribute(HyxQelAttribute*) override;
  void GetListAttribute(HyxListPtrHyxQelAttribute&, const HyxQelAttrId*) override;
  void GetNextAttribute(HyxQelAttribute* current, HyxQelAttribute*& next) override;

  // Steps through both containers of every open factory: null gives the first one, and the answer is null after the
  // last one.
  static HyxQelContainer* Scan(HyxQelContainer* after);
  // While the lock is held, other threads wait to make or close a factory. Hold it for a whole scan.
  [[nodiscard]] static HyxThreadLock LockOpenFactories();

  enum ExitCode { FactoryNotClosed = 84, FactoryNotReleased = 85 };
  // Under the test harness, reports the factories that are left at exit. It answers FactoryNotClosed when one is still
  // open, else FactoryNotReleased when one is closed but still held, and else 0.
  static int ChkCtrClosure();

  // Its objects: HyxQelContainer_Objects.cpp

  static constexpr int WithNewTag = 1;
  // Adds the object at the end of the chain; with `newTag` WithNewTag it gets the next tag. Null is ignored, and so is
  // an object that is here already or belongs to another container. It is fatal once the container is closed.
  virtual void Add(HyxQelObject*, int newTag);
  // Adds an object under the tag that it has in a stream. A tag that no object can have raises
  // HyxTalvexInternalError::CorruptedContainer.
  void AddLoaded(HyxQelObject*, unsigned tag);
  // Answers 1 when the object has left, and 0 when it isn't here or others still refer to it. In that last case it is
  // implicit from now on, and goes with the last of them.
  virtual int RemovingObject(HyxIQelObject*);
  // Closes the container: all objects go, and then the shared data. Objects that hold each other are reported, and go
  // too. The container ends closed and empty whatever is raised. A HyxError of an object is reported and dropped,
  // unless the setting HyxQelChkPure is on. `closing` matters only to HyxRootContainerQel.
  virtual void RemoveAllContents(unsigned char closing);
  // Answers 1 while the calling thread is emptying a container in RemoveAllContents, and 0 otherwise.
  static int RemovingStatus();

  // Gives the chain for a loop: for (HyxQelObject* object : container.Objects()). The chain of a factory's explicit
  // container is empty.
  const auto& Objects() const { return _chain; }
  // Answers the first object of the chain, or null when it is empty.
  HyxQelObject* GetFirstInternal() const { return _chain.First(); }
  // Steps through the geometries of a type: a null `current` gives the first one, and the answer is null after the last
  // one. It passes over implicit ones unless `all` is 1. A `current` that is removed is fatal, and one of another
  // container raises Misuse.
  virtual HyxGeometry* GetNextChild(HyxGeometry* current, unsigned type, unsigned char all);

  // The list of persistent objects, which is filled only under the debug setting StorePersistentAndDynObject. With
  // `keepPersistent` 1, an object that is still persistent stays in the list.
  void InsertPersistentObject(HyxQelObject*, int = 0);
  void RemovePersistentObject(HyxQelObject*, int keepPersistent);
  void RemoveAllPersistentObjects();
  // Answers the links of an object in that list. Both are null while it isn't there.
  HyxRingLinks<HyxQelObject> GetPersistentLinks(const HyxQelFusion&) const;

  // Tags: HyxQelContainer_Tag.cpp

  // Gives out a tag. Tags count up from 1 to 0xFFFFFFF0. After that they come from blocks of tags that no object has,
  // and it is fatal when none of these is left.
  unsigned GetNextTag();
  // Gives out a tag of the free blocks. It is fatal when there is none.
  unsigned GetNextTagInBlock();
  // Collects the free blocks, of the largest size that leaves any. It is fatal when no size does.
  void CreateTagBlocks();
  // Collects the free blocks of `size` tags, which may be none. It is fatal when `size` is below 4, or when blocks have
  // been collected already.
  void CreateTagBlocks(unsigned size);
  // Gives out a tag of the outermost container around this one.
  unsigned ComputeTag();
  // Answers the highest tag so far, and 1 without shared data.
  unsigned GetMaxTag() const;
  // Numbers the objects anew, from 1. That ends what StartIncrementalStream and StartIncrementalPersistencyManagement
  // began. It is fatal for the factory of a part document. While the factory is saved or loaded, it raises
  // HyxTalvexInternalError::InvalidMethodCall.
  virtual void TassTags();
  // Gives objects of this container the tags that come with them. Any other object that has such a tag gets a new one.
  // Like TassTags, it ends the records of changes, and has to wait for the end of saves.
  void TakeTags(const std::vector<std::pair<HyxQelObject*, unsigned>>&);
  // Makes an object belong to this container without entering the chain. One without a tag borrows the next tag, which
  // the next new object gets all the same.
  void SetContainerImpl(HyxQelObject*);

  // Both are explained in HyxGeoFactory.h. FindObjectsFromTag is fatal without shared data.
  HyxIQelObject* FindObjectFromTag(unsigned tag, unsigned type);
  void FindObjectsFromTag(int count, const unsigned* tags, HyxListPtrHyxIQelObject& found);
  // Frees the tables that lookups by tag have left behind, in all factories. No other thread may be using a factory.
  static void DesallocateDynamicObjectHashTable();
  // Tells whether a load has made the object, but has yet to read its data. A listener may come across it then.
  bool IsYetToBeRead(const HyxQelObject&) const;
  // Is no longer allowed: it says so on the standard trace, and raises HyxTalvexInternalError::PartlyLoaded.
  [[noreturn]] bool MustRetryLostTag(unsigned tag);
  // Loads the rest of a partly loaded factory from where it comes from: from its file, or through the library of part
  // documents. Answers whether the factory is now loaded in full by that, and so 0 for one that already was. During a
  // load it raises HyxTalvexInternalError::PartlyLoaded; all errors of its own are absorbed. The debug switch
  // NoTagDualLoad turns it off.
  unsigned char SucessullDualLoading();

  // Services: HyxQelContainer_Services.cpp

  const HyxRootSharedDataQel* GetDefinition() const { return _shared; }
  unsigned GetObjectsCount() const;
  unsigned GetTopologyCount() const;
  // These answer the numbers of the oldest and of the last build of the library that wrote the model.
  unsigned GetOldestData() const;
  unsigned GetLastStream() const;
  // The factories of a process are numbered from 1.
  unsigned GetSessionIdNumber() const;
  // Gives the model's identifier, which is made at the first request.
  void GetCopyOfHyxUuid(HyxUuid&) const;
  HyxQelUpDownStats* GetUpDownStats() const;
  // Answers the table of temporary values that somebody has made for the factory, or null when there is none.
  HyxQelTempoULONGPTR* GetTempoULONGPTR() const;
  // Unsets the temporary value of every object, and forgets their table.
  void Clean_TempoULONGPTR();

  // What the factory belongs to; each may be null. The factory holds a reference only on the replay, which in turn
  // closes the factory when it is closed itself.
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

  // These are explained in HyxRootSharedDataQel.h. Without shared data, GetKernelAttributeKey, GetMLCLevel and
  // SetMLCLevel are fatal, and HasBeenDone answers 1.
  void AddKernelAttributeKey(int key, int value);
  void RemoveKernelAttributeKey(int key);
  int GetNbKernelAttributeKeys() const;
  int GetKernelAttributeKey(int index, int& value) const;
  int GetMLCLevel() const;
  void SetMLCLevel(int level);
  void DefineIsDoing(HyxQelFactoryStatus);
  unsigned char HasBeenDone(HyxQelFactoryStatus) const;

  // How much of the factory is to be loaded: HyxQelPartlyLoaded or HyxQelFullyLoaded, which a new factory has. The
  // container only keeps it for others. Any other value is fatal, and so are both calls without shared data and once
  // the factory has been loaded.
  int GetHowToLoadMode() const;
  void SetHowToLoadMode(int mode);

  // A factory becomes dirty for measure whenever it counts as modified, and also when an attribute comes or goes that
  // doesn't modify its document.
  int IsTransientDirtyForMeasure() const;
  void SetTransientDirtyForMeasure();
  void ResetTransientDirtyForMeasure();
  // Marks the factory as modified, unless it is being loaded. In spite of the name, it notes no time.
  void SetOptimalLastModificationTime();

  // From now on the factory keeps track of new, changed and removed objects, for an incremental save. It answers false
  // without shared data.
  bool StartIncrementalStream();
  // From now on the factory keeps the tags of saved objects that are removed. It answers false without shared data.
  bool StartIncrementalPersistencyManagement();
  // Answers null until StartIncrementalStream has been called.
  HyxQelIncrementalStreamGlobalData* GetIncrementalGlobalData() const;
  bool IsIncrementalStreamInitialized() const { return GetIncrementalGlobalData(); }
  bool IsUnderIncrementalPersistencyManagement() const;

  // These count the references that attributes hold on each object. To release one that isn't there is fatal.
  // HasQelGlobalAddRef tells whether any has ever been counted.
  void QelGlobalAddRef(HyxIQelObject*);
  void QelGlobalRelease(HyxIQelObject*);
  unsigned QelGlobalAddRef_GetUseCount(HyxIQelObject*) const;
  bool HasQelGlobalAddRef() const;

  // Gives the factory another model size, with the resolution that goes with it, and lets every geometry fit itself to
  // the new infinite value (ReframeDesignLimits). A standard session accepts only the sizes 1e5 and 1e6; for the others
  // see HyxQelSessionTolerances.h. Any other size is fatal, and so is a call without shared data. A smaller size cuts
  // off what reaches farther than an unlimited line, also what has limits of its own.
  void AdaptScale(const double& modelSize);
  // Lets every geometry fit itself to the factory's infinite value, which was another one before.
  void ReframeObjects(double formerInfinite);
  // Tells the factory's subscribers what has happened to the object.
  void Callback(HyxIQelUnknown* object, HyxQelEventCallback::Notification);
  // Sets or clears the transaction bit of the container and of all its objects.
  void InitTransactionBit(int on) override;
  void FillGraphWithAllObjects(HyxQelGraph&);
  // Answers whether the container and the objects that the stream writes can be saved in that version. The stream may
  // be null, and the objects are then those with the transaction bit. What can't be saved is appended to `unfit`.
  // `isExact` becomes 0 if something has to be converted.
  unsigned char IsStreamable(HyxQelStream*, int version, unsigned char& isExact, HyxListPtrHyxIQelUnknown& unfit) const;

  // These three compare the factory with another one, such as what a load has made of it, by the dumps of their objects
  // in that version of the stream. They answer the number of differences, and tell the test harness
  // (HyxQelOutput::GetYbo) of them, with `verbose` 1 in detail.

  // Pairs the objects in their order. Objects that one factory has more count as one difference.
  int Diff(HyxQelContainer* other, int version, int verbose);
  // Pairs the objects by their tags. The first one that has no counterpart ends the comparison. It counts as one
  // difference, and so do objects that only the other factory has.
  int DiffUnordered(HyxQelContainer* other, int version, int verbose);
  // Pairs the objects by their tags too, and counts each that has no counterpart. Objects that only the other factory
  // has are not looked for. `counts` gets the number of differences for each class of objects, stored as a pointer.
  // Under the test harness both texts of each difference are filed in the folder of its log.
  int AsymetricDiffByTag(HyxQelContainer* other, int version, HyxHashDico& counts, int verbose);

  // Refills `withDependencies` with the objects and all that they depend on, breadth first and each once.
  static void GetAllDependancies(const HyxListPtrHyxIQelObject& objects, HyxListPtrHyxIQelObject& withDependencies);
  // Answers 1 when `first` has the lower tag, 2 when `second` has, and 0 when the tags are equal. Null is fatal.
  static int GetOldestElem(HyxGeometry* first, HyxGeometry* second);

  // The links of a container are the datums that its factory has made so far.
  void GetLinksQel(HyxListPtrHyxIQelObject&, HyxQelLinkType, HyxRawCollint* flags, HyxListValHyxString* names) override;
  // Dumps the container, and then each of its objects.
  void DumpElem(HyxQelOutput&) override;
  // Checks the tags and counts of the factory, and whether each internal reference is accounted for by a link. Then it
  // calls the CheckUp of every object. Nothing happens when the factory is closed or the checkup null.
  void CheckUp(HyxVd_CHECKUP*) override;
  // Reports an object that a stream of that version can't hold. The report stands on `main`. Null is fatal.
  static void CheckUpStreamable(int version, HyxQelObject* main, HyxQelObject*, HyxVd_CHECKUP*);
  // Is always fatal here.
  virtual void PropagateQuery(HyxIQelUnknown*, HyxQelQueryManager&);

  // Puts the objects into the order of their tags, which must name every object of the factory once. `tags` holds one
  // element, a HyxRawCollHyxULONGPTR. Anything else is fatal, and has changed nothing. Fewer than two tags do nothing.
  // It also sorts the attributes of the objects, and answers 0.
  int Reorder(const HyxRawCollPV& tags);
  // With 0 it freezes all objects, so that the cleaner leaves them as they are. Any other mode thaws them all, so that
  // those of a loaded model can be changed in place. It does nothing while the factory is being loaded.
  //
  // After a light load, the rest follows what has been shifted before it comes. But it has the positions and limits
  // that it was saved with. So turn or mirror objects, and change lengths such as a radius, only when the rest is
  // there.
  void SetCleanerReplaceMode(short mode);
  // Answers how many bytes the factory and its objects take.
  unsigned long long GetContainerSize() const;

  // A checkup tolerates the defects that a damaged file has brought about, if they are on an object of this table. To
  // add an object that was not loaded, or is not alive in this factory, is fatal.
  void AddCorruptedUnstreamedAllowed(HyxQelObject*);
  bool IsCorruptedUnstreamedAllowed(const HyxQelObject*) const;

  // What topology saves with a container.

  // Notes an object whose lying-on data is to be saved. One that is not alive in this factory is fatal.
  virtual void ObjectWithLyingOn(HyxQelObject*);
  virtual void StreamLyingOnData(HyxQelStream&) = 0;
  virtual void UnStreamLyingOnData(HyxQelStream&, unsigned count, unsigned char isLight) = 0;
  virtual void CheckLyingOnAfterUnStream(HyxQelStream&) = 0;
  virtual void StreamSharpnessData(HyxQelStream&) = 0;
  virtual void UnStreamSharpnessData(HyxQelStream&, unsigned count, unsigned char isLight) = 0;
  // Saves the factory to memory, loads it again, and compares the two (Diff). A null version stands for the current
  // one.
  virtual void CheckStream(const HyxQelVersionDefinition*) = 0;

  // The HyxQelEventType bits that somebody subscribes to on this container. HyxQelEvents keeps them up to date.
  unsigned _SubscribedEvents = 0;

protected:
  // An implicit container makes the shared data. A standalone one has none, and Scan doesn't know it.
  explicit HyxQelContainer(HyxQelMode = HyxQelImplicit, short standalone = 0, HyxQelScaleCategory = HyxQelScaleNone);
  ~HyxQelContainer() override;
  // Is fatal while the container still has shared data.
  void BeforeDelete() override;

  void ContainerChainInsert(HyxQelObject*, int newTag);
  void ContainerChainRemove(HyxQelObject*);
  void JoinSharedData(HyxRootSharedDataQel*);
  void SetLoadState(LoadState state) { StepLoad(/*isAllowed*/ true, state); }

  // A load keeps a table of the objects that it has made, with the place of each one's record. In a load that renumbers
  // the objects, `tag` is the one in the stream. A second object of the same tag raises
  // HyxTalvexInternalError::CorruptedContainer. QuickTagSearch and QuickTagRemove answer whether they found the object.
  void QuickTagOpen(unsigned sizeHint);
  void QuickTagInsert(unsigned tag, HyxQelObject*, unsigned long long place);
  int QuickTagSearch(unsigned tag, HyxQelObject*& object, unsigned long long& place) const;
  int QuickTagRemove(HyxQelObject*);
  void QuickTagClose();

  // Answers the next open container that is wanted; a null `after` starts the search. The answer is null when there is
  // no further one, and also when `after` itself is not open.
  static HyxQelContainer* FindOpen(HyxQelContainer* after, bool (*isWanted)(const HyxQelContainer&));
  // Both forms write a line only under the setting ActivateQelStreamTraces.
  static void Trace(const char* text, const void* address);
  static void Trace(const char* text);

  // Answers the session's interface when somebody subscribes on it for the life of factories, and null otherwise.
  static HyxIQelUnknown* GetFactoryLifeObserved();

  HyxRootSharedDataQel* _shared = nullptr;

private:
  friend HyxQelFusion;
  friend HyxQelObject;
  friend HyxQelStreamQelImpl;
  friend class HyxQelContentsReader;
  friend class HyxQelContentsWriter;
  friend class HyxQelLoadAttempt;
  friend int HyxQelCleanNewerUnused();
  class Purge;
  class Change;

  // A walk through the chain, during which any object may leave. It comes to each object that stays once.
  class Walk {
  public:
    // Begins with the object after `after`, or with the first one when that is null.
    explicit Walk(HyxQelContainer&, HyxQelObject* after = nullptr);
    // Begins where the other walk goes on.
    Walk(const Walk& other) : Walk(other._container, other._last) {}
    Walk& operator=(const Walk&) = delete;
    ~Walk() { _container._innermostWalk = _outer; }

    // Answers null after the last object. When more come later, the walk goes on with them.
    HyxQelObject* Next();
    // Tells whether the object that Next has just answered has left the container.
    bool HasLeft() const { return _hasLeft; }
    // Is called just before an object leaves.
    void StepBackFrom(const HyxQelObject* leaving);

  private:
    friend HyxQelContainer;

    HyxQelContainer& _container;
    HyxQelObject* _last;   // the walk goes on behind it; null in front of the first object
    bool _hasLeft = false;
    Walk* const _outer;
  };

  // Lies beside the object, as the list is seldom used.
  struct PersistentEntry {
    HyxQelObject* object;
    HyxRingLinks<PersistentEntry> links = {};
  };

  HyxRootSharedDataQel& RequireSharedData() const;
  HyxQelContainer* GetAttributeHolder();
  // Answers the container that holds all objects of the factory. Call it only while there is shared data.
  HyxQelContainer& Holder() const;
  void LeaveRing();
  void LeaveSharedData();

  // Answers false unless this thread is purging a factory.
  static bool IsKeptByPurge(HyxQelObject&);

  bool IsListenedTo(HyxQelEventType type) const { return IsLinkedWithQelEvents() && (_SubscribedEvents & type); }
  int RemoveOrMark(HyxQelObject&);
  void RemovePostponed();
  void AnnounceRemoval(HyxQelObject&);
  void Discard(HyxQelObject&);
  void NoteRemovalForNextSave(HyxQelObject&);
  void ForgetInTables(HyxQelObject&);
  void Empty();
  void RemoveEveryObject();
  void AbandonObjects(const Walk& start);
  void RenewTagTables();
  HyxQelObject* SearchTag(unsigned tag);
  HyxIQelObject* SearchLoadTagMap(unsigned tag) const;

  HyxQelMutex _mutex;                     // held while objects enter and leave, when there are several threads
  HyxIQelUnknown* _interface = nullptr;   // tied to this container, which owns it
  HyxRing<HyxQelObject, &HyxQelFusion::_chainLinks> _chain;
  std::unordered_map<const HyxQelFusion*, PersistentEntry> _persistentEntries;
  HyxRing<PersistentEntry, &PersistentEntry::links> _persistent;   // of these entries
  Walk* _innermostWalk = nullptr;                                  // the latest of those that are under way
  static constinit thread_local int _removingStatus;               // what RemovingStatus answers
  int _removalDepth = 0;        // how many removals are running, one inside the other
  bool _isAbandoning = false;   // no object leaves then, but those that are abandoned
  std::vector<HyxKept<HyxQelObject>> _postponedRemovals;

  HyxRingLinks<HyxQelContainer> _ringLinks;
  bool _hasLeftOpenRing = false;
  unsigned _closedFactoryNumber = 0;
  static HyxRing<HyxQelContainer, &HyxQelContainer::_ringLinks> _open, _closed;
};
