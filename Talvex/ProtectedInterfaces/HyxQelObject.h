#pragma once
#include "HyxKept.h"
#include "HyxMathBox.h"
#include "HyxQelEventType.h"
#include "HyxQelFusion.h"

class HyxGeometry;
class HyxKnotVector;
class HyxQelAttrReframeDesignLimits;
class HyxQelExclusive;
class HyxQelGraph;
class HyxQelIncrementalStreamGlobalData;
class HyxQelNickName;
class HyxQelOutput;
class HyxQelQueryManager;
class HyxQelSession;
class HyxQelSharpnessData;
class HyxQelStreamImpl;
class HyxSubdOccurence;
class HyxTransfoManager;
class HyxVdTopology;
class HyxVd_CHECKUP;
class LimitCompactInfo;
class QelTopologyImpl;
struct HyxQelHeaderExtraBits;
struct HyxQelHeaderObjectStream;
enum HyxQelLimitsRequest : int;

// Which implicit objects go when their last internal reference does.
enum HyxQelWhenRemoved {
  HyxQelRemoveRemovable = 0,   // those whose removal was asked for
  HyxQelRemoveUnused = 1       // all of them
};

// The base of every object of a factory, and of the containers. Operations that the interface has too are explained in
// HyxIQelObject.h and HyxGeometry.h. An object is used by one thread at a time.
class HyxQelObject : public HyxQelFusion {
  HyxDeclareClass(HyxQelObject, HyxQelFusion)

  // Identity and place: HyxQelObject.cpp

  // Answers the HyxGeometricType of the object's own kind.
  virtual unsigned GetVolatileType() const = 0;
  // Makes an empty object of the same class for that container, but doesn't add it to the container.
  virtual HyxQelObject* NewSameType(HyxQelContainer*) const = 0;
  // Makes an empty object of the same class, and adds it to the factory as an implicit one with a new tag. A factory
  // that is null or closed is fatal. The answer is null when somebody who hears of the object removes it.
  HyxQelObject* CreateOfSameType(HyxGeoFactory*) const;
  // Both casts answer null unless the object is a topological one.
  virtual HyxVdTopology* CastToHyxVdTopology() const { return nullptr; }
  virtual QelTopologyImpl* CastToQelTopologyImpl() const { return nullptr; }

  HyxQelObject* IsQelKb() const { return const_cast<HyxQelObject*>(this); }
  HyxQelContainer* GetImplicitOfCQelContainer() const override { return nullptr; }
  HyxGeoFactory* GetContainer(unsigned char throwIfNone, HyxQelMode) const;
  void* GetImplementQel(unsigned type) const { return type == AnyType || IsATypeOf(type) ? IsQelKb() : nullptr; }
  int IsImplementQelRemoved(unsigned type) const;

  // Answers the object behind `other`, or null when `other` is null or has none. Unless that object and this one are in
  // the same factory, it raises HyxTalvexInputError::ObjectCannotBeReferredTo.
  HyxQelObject* GetImplQel(const HyxIQelObject* other) const;
  // Answers the object behind an interface, which must be of that type, alive in a container and no container itself.
  // Anything else, null included, is fatal at the place given.
  static HyxQelObject* GetSecureImpl(const HyxIQelObject*, const char* file = __builtin_FILE(),
                                     int line = __builtin_LINE(), unsigned type = AnyType);
  // Leads from any interface of an object to the one that lies inside the object. It answers null for null and for a
  // container, and the argument itself when no object is behind it.
  static HyxIQelObject* HyxQelNativeInterfaceImpl(HyxIQelObject*);

  // Life: HyxQelObject.cpp

  // Ends the creation: the object enters its container with the next tag, and those who listen to the factory hear of
  // it. When one of them raises, the object is removed again. When one of them removes it or closes the factory, File
  // raises.
  void File(HyxQelMode);
  virtual void Completed(unsigned char, const char* callerName, const HyxTopData*);
  virtual void CompletedFreeze(HyxQelOperator*);
  virtual unsigned char HasBeenCompletedAsNoMoreModifiable() const { return 0; }
  // This is no question: call it after a change. It tells the factory's subscribers, and notes the change for the next
  // save. Subscribers hear of an implicit object only while HyxQelDebug::EventsOnImplicit is on.
  virtual void IsModified();
  // Tells the factory's subscribers of a change that the next save need not write.
  virtual void IsModifiedWithoutIncrementalStreamFlagSet();
  // This is no question either: it tells the factory's subscribers that the object has been created.
  virtual void IsCreated();
  // Lets go of all that the object holds. Its container calls this just before the object leaves.
  virtual void Clear();
  // Ends an object that is in no container, by giving back the use that it was made with. It does nothing for an object
  // that is in a container or that others refer to.
  void SelfDestruction();

  // Makes the dynamic data (HyxQelDynObject.h). It is fatal when the object has some already.
  virtual HyxQelDynObject* CreateDynObject();
  // Answers 1 when the dynamic data is missing or holds nothing. An override can only find more reasons to keep it.
  virtual short DynObjectIsUseless();
  // Answers 1 when it has freed the dynamic data, and 0 otherwise.
  short FreeIfUselessDynObject();
  size_t GetDynamicMemoryBytes() const override;

  // The object takes over the caller's reference on the extension, and releases it at its own end. Null is ignored.
  virtual void ExtensionAdd(HyxQelExclusive*);
  // Answers the extension whose GetMeta is `meta`, or null when the object has none.
  HyxQelExclusive* ExtensionSearchByMeta(void* meta) const;
  // Answers the interface of the object that holds the extension, or null when no object does.
  static HyxIQelUnknown* ExtensionGetHyxIQelObject(HyxQelExclusive*);

  // Answers the object's interface when somebody subscribes on it for events of that type, and null otherwise.
  HyxIQelUnknown* isSubscribedOn(HyxQelEventType);

  // The session: HyxQelSession.cpp

  // The session is made only once: after CleanSessionAtExit the answer is null.
  static HyxQelSession* CreateIfNeededSession();
  static void CleanSessionAtExit();

  // Attributes: HyxQelObject_Attributes.cpp

  int PutAttribute(HyxQelAttribute*) override;
  HyxQelAttribute* GetAttribute(const HyxQelAttrId*) override;
  int ReleaseAttribute(HyxQelAttribute*) override;
  void GetListAttribute(HyxListPtrHyxQelAttribute&, const HyxQelAttrId*) override;
  void GetNextAttribute(HyxQelAttribute* current, HyxQelAttribute*& next) override;
  int PutAttribute(int key, void* data, int size, int keepExisting);
  const void* GetAttribute(int key, int& size);
  int DeleteAttribute(int key);
  void DeleteAllAttribute();

  // In spite of its name, this answers the object's whole list of attributes. When there is none, it makes an empty one
  // if `create` is not 0, and answers null otherwise.
  virtual HyxListPtrHyxQelAttribute* RetrieveFirstAttribute(unsigned char create);
  // Releases all attributes. Unlike DeleteAllAttribute, it doesn't count as a change of the factory.
  virtual void FreeAllAttributes();
  // Always empties the list and answers 0 here.
  virtual unsigned char HasClonableAttribute(HyxListPtrHyxQelAttribute& clonable);
  // When several attributes are saved with the object, moves these to the end of the list, in the order of the bytes
  // that they write.
  void SortAttributes();

  // State: HyxQelObject_State.cpp

  void SetMode(HyxQelMode);
  void SetExplicit() { SetMode(HyxQelExplicit); }
  // Does what SetMode does, but leaves it to the caller to tell the factory's subscribers. Answers whether the object
  // had the other mode.
  bool SetModeUntold(HyxQelMode);
  void Show() { SetShown(true); }
  void NoShow() { SetShown(false); }

  // The components of a colour go from 0 to 15; a larger value is ignored. When `notify` is not 0, the factory's
  // subscribers hear of a change. GetColor gives 0 for all three when the object has no colour.
  void PutRed(unsigned red, int notify);
  void PutGreen(unsigned green, int notify);
  void PutBlue(unsigned blue, int notify);
  void PutColor(unsigned red, unsigned green, unsigned blue, int notify);
  void GetColor(unsigned& red, unsigned& green, unsigned& blue) const;
  void ResetColor(int notify);
  int HasColor() const;

  // Tells whether the object is marked as infinite. Beware that HyxGeometryQel has a GetInfinite of its own, which
  // answers a length: on a geometry, call this one as HyxQelObject::GetInfinite().
  unsigned char GetInfinite() const { return HasFlag(InfiniteFlag); }
  // To change the mark of a frozen object raises HyxGeoObIntError.
  void SetInfinite(unsigned char on);

  // The factory's newest collector, if there is one, notes an object that becomes touched
  // (HyxRootSharedDataQel::AddTouchedGC).
  void SetTouched(short on);
  // The factory counts its persistent objects. What is tied to the object hears when it stops being persistent, and
  // when it becomes so again (ChangeComponentState).
  void SetPersistent(int on);
  // Sets or clears the transaction bit of the object and of all objects that it depends on.
  virtual void InitTransactionBit(int on);
  // Makes the object touched, frozen and persistent as the head of its record says. Nobody is told, and the factory's
  // counts stay as they are.
  virtual void UpdateUnstreamExtraBits(HyxQelHeaderExtraBits&);
  // The factory's subscribers hear of the removal of a visible object even when it is implicit.
  void SetNQelVisible(int on);
  int IsNQelVisible() const;

  // What has happened since the last save, for incremental saves, which write only the difference.

  // SetDifferentialSaved marks the object as written by such a save. ResetIncrementallySaved clears that mark, and
  // WasIncrementallySaved reads it.
  void SetDifferentialSaved();
  void ResetIncrementallySaved();
  int WasIncrementallySaved() const;
  int IsDifferentialSaved() const { return HasBeenLoaded() || WasIncrementallySaved(); }

  // SetDiff_Modified marks the object as changed since it was saved, and with `appendToIncremental` lists it for the
  // next incremental save. ResetDiff clears that mark, and GetDiff_ToModify reads it.
  void SetDiff_Modified(unsigned char appendToIncremental);
  void ResetDiff();
  int GetDiff_ToModify() const;

  // A saved body gets this mark when it stops being persistent.
  void SetUndoLogged();
  void ResetUndoLogged();
  int IsUndoLogged() const;

  // Each of these four enters the object in one of the lists of HyxQelIncrementalStreamGlobalData, if its factory keeps
  // them.
  void SetHasLyingOnChange();
  void SetHasSharpnessChange();
  void SetModifiedLinkeObjects();
  void SetTopoNoFrozen();

  // The object keeps one temporary value for whoever holds the factory's HyxQelTempoULONGPTR. To set it while the
  // factory has no such table is fatal. TempoULONGPTR_Get answers false, and leaves `value` alone, when none is set.
  void TempoULONGPTR_Set(std::uintptr_t value);
  bool TempoULONGPTR_Get(std::uintptr_t& value) const;
  void TempoULONGPTR_Unset();

  // References and links: HyxQelObject_Links.cpp

  // These are AddRef and Release for `n` uses at once.
  unsigned long QelAddRef(unsigned n) { return AddUses(n, /*isInternal*/ 1); }
  unsigned long QelRelease(unsigned n) { return ReleaseUses(n, /*isInternal*/ 1); }
  virtual unsigned long HyxAddRefFrom(void* holder, unsigned char lock);
  virtual unsigned long HyxReleaseFrom(void* holder, unsigned char unlock);

  // Takes an internal reference, which keeps the object in the model, and answers how many it has now. The holder may
  // be null; one of another factory raises HyxTalvexInputError::ObjectCannotBeReferredTo. It is fatal for a removed
  // object.
  unsigned AddReference(HyxIQelObject* holder);
  // Gives an internal reference back, and answers how many are left; it is fatal when there is none. With
  // `removeIfUnused`, an implicit object may go with its last one (HyxQelWhenRemoved). `removed`, which may be null,
  // then tells whether it has gone.
  virtual unsigned ReleaseReference(HyxIQelObject* holder, unsigned char removeIfUnused, unsigned char* removed);
  // Gives an internal reference back. When it is the last one, an implicit object goes, removable or not.
  unsigned RemoveReference(HyxIQelObject* holder);
  // Sets the mode of ReleaseReference for the calling thread, and answers the former mode.
  static HyxQelWhenRemoved SetReleaseReference(HyxQelWhenRemoved);
  unsigned GetTrueUseCount() const override;
  unsigned SpecificGetUseCount(HyxQelUseCountType) const override { return 0; }
  // A topological object answers 1 when the factory's HyxQelWeakLink must hear of its removal.
  virtual unsigned char IsWeaklyReferenced() const { return 0; }

  // These count the links that topology keeps on a geometry. A count that has reached 65535 never changes again, and is
  // answered as 0xFFFFFFFF. A null argument is fatal, and so is deleting a link that isn't there.
  static void AddStrongTopoLink(const HyxIQelObject*, HyxVdTopology*);
  static void DelStrongTopoLink(const HyxIQelObject*, HyxVdTopology*);
  static void AddWeakTopoLink(const HyxIQelObject*, HyxSubdOccurence*);
  static void DelWeakTopoLink(const HyxIQelObject*, HyxSubdOccurence*);
  static unsigned GetCountOfStrongTopoLink(const HyxIQelObject*);
  static unsigned GetCountOfWeakTopoLink(const HyxIQelObject*);
  static unsigned GetCountOfAllTopoLinks(const HyxIQelObject*);

  void GetLinks(HyxListPtrHyxIQelObject& links, HyxQelLinkType, HyxRawCollint* flags = nullptr,
                HyxListValHyxString* names = nullptr);
  // A class with links overrides this to list its direct ones. Here it only empties the three lists.
  virtual void GetLinksQel(HyxListPtrHyxIQelObject& links, HyxQelLinkType, HyxRawCollint* flags,
                           HyxListValHyxString* names);
  void GetAllLinks(HyxListPtrHyxGeometry& geometries);
  // Adds the object and all that it depends on to the graph, depth first. A node is frozen once all its arcs are there,
  // and one that is frozen already is not entered again.
  void FillGraphWithDependancies(HyxQelGraph&);

  // These four raise HyxTalvexInternalError::InvalidMethodCall, unless the class keeps sharpness data.
  virtual void LinkSharpnessDataAsMain(HyxQelSharpnessData*);
  virtual void UnlinkSharpnessDataAsMain(HyxQelSharpnessData*);
  virtual void LinkSharpnessDataAsBounded(HyxQelSharpnessData*);
  virtual void UnlinkSharpnessDataAsBounded(HyxQelSharpnessData*);

  // What a failed operation leaves behind: HyxQelContainer_Purge.cpp

  // What CleanNewerUnused removes. In every mode an object stays if it is or ever was persistent, or if another one
  // refers to it.
  enum CleanMode {
    // Implicit objects, but no bodies and nothing that is locked. Each save does this.
    CleanImplicit = 0,
    // Explicit objects too, and locked ones, but nothing that has been loaded. Bodies stay, unless the factory belongs
    // to a part document.
    CleanCreated = 1,
    // As CleanCreated, but also bodies and what has been loaded.
    CleanAll = -1,
    // Nothing. It writes on the error channel what CleanAll would do. Only a container knows this mode; any other
    // object takes it for CleanImplicit.
    ReportAll = 5
  };
  // Removes the unused objects that come after this one in the chain; on a container, all those of its factory.
  // CleanCreated and CleanAll first make explicit objects implicit, and those that are in use remain so. What only a
  // removed object referred to goes with it, even if it is older, unless the mode keeps it. What listeners make
  // meanwhile stays. A HyxError of theirs ends the removal quietly. While a load has yet to read what refers to the
  // objects, the call does nothing.
  //
  // The answer is the number of objects removed, without those that went with them, plus that of objects made implicit.
  // CleanCreated and CleanAll add the number of locked objects in the factory, and report on the error channel.
  int CleanNewerUnused(int mode);

  // Copies and moves: HyxQelObject.cpp

  // Clone and Move3D raise HyxTalvexInternalError::UnavailableMethod, unless a class overrides them.
  virtual HyxIQelObject* Clone(HyxCloneManager&) const;
  virtual void Move3D(HyxTransfoManager&);
  // Clones the object, and moves the clone by its Move3D. What the clone is defined on are images by then.
  virtual HyxGeometry* CloneAndMove3D(HyxTransfoManager&);
  // Whether what this object is defined on stays as it is when the manager moves the object: because the image is
  // defined on this object itself, or on the same supports.
  virtual bool LeavesSupports(HyxTransfoManager&) const { return false; }
  // Whether the manager's move takes this object onto itself, but for rounding, so that it can be its own image. What
  // it is defined on is its own image already. The object then tells the manager how its parameters lead to those of
  // the image (HyxTransfoManager::SetTransfoUV).
  virtual bool StaysInPlace(HyxTransfoManager&) const { return false; }
  virtual unsigned char IsDeepConfused(HyxTransfoManager&, const HyxGeometry*) const { return 0; }
  // A class of unlimited geometry overrides this to fit itself to a new model size. Its answer tells the objects that
  // depend on it what has changed, and is null when nothing has. Here it always answers null, or raises
  // HyxTalvexInternalError::UnavailableMethod when it is given a manager.
  virtual HyxQelAttrReframeDesignLimits* ReframeDesignLimits(const double& formerInfinite, const HyxCloneManager*);
  // Calls ReframeDesignLimits without a manager, and also enters its answer in the chain that begins at `first`. When
  // `first` is null, the answer begins the chain.
  HyxQelAttrReframeDesignLimits* ReframeDesignRange(const double& formerInfinite,
                                                    HyxQelAttrReframeDesignLimits*& first);
  // The same for a copy that has come from a factory of another scale or size. The answer enters the manager's chain
  // (HyxExtCloneManager::GetReframeAnchorLink). It is null when the manager copies between factories of one size.
  HyxQelAttrReframeDesignLimits* ReframeDesignRange(const double& formerInfinite, const HyxCloneManager&);

  // Saving: HyxQelObject_Stream.cpp

  enum StreamSelection {
    SelectDependencies = 1,   // also select what the object and its attributes link to
    PrepareForWriting = 2     // count the object, and register its attributes with the stream
  };
  // Selects the object for the stream, unless it is selected already. `what` is a sum of StreamSelection values.
  void ComputePersistentObjectsForStream(HyxQelStream&, int what);
  // The head of the object's record tells its tag and state. FillStreamHeader leaves the type and the extended bits to
  // the caller. TakeStreamHeader takes the state but not the tag, and tells nobody.
  void FillStreamHeader(HyxQelHeaderObjectStream&) const;
  void TakeStreamHeader(const HyxQelHeaderObjectStream&);
  // Reads the number of the object's links from a stream older than version 1668. A newer stream is fatal.
  virtual void GetNumberOfLinkedObjects(HyxQelStreamImpl*, unsigned& count) const;

  // By overriding these, a class steers how it is saved and loaded.
  virtual int GetMininalStreamVersion(int version) const { return version; }
  virtual unsigned char AllLinkedObjectsAlreadyStreamed() { return 1; }
  virtual unsigned char IsSmallerThan255BytesOnDisk() { return 0; }
  virtual int GetStreamPreferedRank() { return 0; }
  virtual int GetStreamSortingKey(HyxQelStream&) { return -1; }
  virtual int GetStreamSortingKey2(HyxQelStream&) { return -1; }
  virtual void CreateNecessaryStreamData(HyxQelStream&) {}
  virtual void DeleteNecessaryStreamData(HyxQelStream&) {}
  virtual void ExceptionalRattrap(HyxQelStream&) {}
  virtual int SetLinkedObjectsForIS() { return 2; }
  virtual void SpecificUnstreamLimitsForIncrementalStream(HyxQelStreamImpl*, HyxListPtrHyxIQelObject&,
                                                          LimitCompactInfo&) {}

  // Data that several objects have alike is written only once. HasCommonStreamData answers the level of likeness, or 0
  // when two objects have nothing in common. To pass on a level that is not above 0 is fatal.
  virtual int HasCommonStreamData(const HyxQelObject* /*other*/, HyxQelStream&) { return 0; }
  virtual int GetMaxSimilarityLevel() { return 1000; }
  virtual size_t EstimateCommonStreamDataSize(int level, HyxQelStream&);
  virtual void CopyCommonStreamData(const HyxQelObject* other, int level, HyxQelStream&);
  virtual const HyxKnotVector* GetKnotVectorU() const { return nullptr; }
  virtual const HyxKnotVector* GetKnotVectorV() const { return nullptr; }
  // Looks for an object that has written the same knot vector as this one has. `directionV` chooses between this
  // object's vectors in u (0) and in v, and `tableV` between those of the others. It answers the first such object and
  // sets `common` to the level of likeness, or answers null and sets `common` to 0.
  HyxQelObject* GetObjCommonStreamDataKnotVector(unsigned char directionV, unsigned char tableV, int& common,
                                                 HyxQelStream&);
  // Offers the knot vector that the object has written to the objects that are written after it.
  void RegisterDataStreamedKnotVector(unsigned char directionV, HyxQelStream&);
  // Only checks that the object has a container; it is fatal without one.
  void RegisterDataNOTStreamedKnotVector(unsigned char directionV);

  // Dumps: HyxQelObject_Dump.cpp

  // Writes the object's name, state and attributes, and then calls Dump.
  virtual void DumpElem(HyxQelOutput&);
  // A class overrides this to write the values that define the object.
  virtual void Dump(HyxQelOutput&);

  // Its nickname: HyxQelObject_NickName.cpp

  // Null is ignored, and a second nickname is fatal. Set `subscribe` unless the nickname was made for this object, and
  // so knows it already.
  void SetNickName(HyxQelNickName*, unsigned char subscribe);
  void UnsetNickName(unsigned char unsubscribe);
  // Answers the nickname, or null when the object has none.
  HyxQelNickName* IsNickName() const;

  // What only some classes have.

  // Checks the object and all that it refers to, if checks are on, and answers the number of severe errors
  // (HyxVd_CHECKUP::Checkup).
  int Check();
  // A class overrides this to report what is wrong with the object itself. It changes nothing, and begins like this, so
  // that an object is checked once:
  //
  //   if (HasBeenCheckup()) return;
  virtual void CheckUp(HyxVd_CHECKUP*) {}
  virtual void Inventory(int, const char*) {}
  virtual int GetDependencyDimension() { return -10; }
  virtual int IsIndexOffsetSensitive(HyxListPtrHyxIQelObject&) { return 0; }
  virtual int GetLimitsManagement() { return 0; }
  virtual void DoLimitsRequest(HyxQelLimitsRequest, HyxQelQueryManager&) {}
  // TopologicalPropagateQuery and UpdateAfterCleanNegativeOffsets are fatal, unless a class overrides them.
  virtual void TopologicalPropagateQuery(HyxIQelUnknown*, HyxQelQueryManager&);
  virtual void UpdateAfterCleanNegativeOffsets(HyxIQelObject*, short, short);

  // An object keeps its equations while it is locked. LockEquation and UnLockEquation are fatal, unless a class
  // overrides them.
  virtual void LockEquation(void* holder);
  virtual void UnLockEquation(void* holder);
  // `count`, which may be null, gets the number of locks.
  virtual unsigned char IsLocked(int* count);
  // Tells whether the object keeps data that it could compute again.
  virtual unsigned char IsOptData() const { return 0; }
  // Frees the data that the object could compute again. It is fatal while the object is locked.
  virtual void DestroyOptData();

  virtual unsigned char IsAdvancedBoundingBoxTypeAvailable(HyxMathAdvancedBoxTypeEnum) const { return 0; }
  virtual unsigned char IsAdvancedBoundingBoxCache(HyxMathAdvancedBoxTypeEnum,
                                                   HyxMathAdvancedBox_IsCacheRequest) const {
    return 0;
  }

protected:
  HyxQelObject() {
    if (_LeakTracking) TellTrackerOfStart();
  }
  ~HyxQelObject() override;

  virtual int GetLastVersion() const { return 1131; }
  virtual void ComputePersistentLinksForStream() {}

private:
  friend HyxQelContainer;
  friend class HyxQelContentsWriter;
  class StreamSelector;   // HyxQelContentsWriter_Selection.cpp
  struct TopoLinks;

  [[gnu::cold]] void TellTrackerOfStart();
  HyxQelDynObject& RequireDynObject() { return _DynObject ? *_DynObject : *CreateDynObject(); }
  // Answers the container that holds all objects of this one's factory, or null when there is none.
  const HyxQelContainer* GetHoldingContainer() const;
  // Answers null unless the factory keeps track of changes for an incremental save.
  HyxQelIncrementalStreamGlobalData* GetIncrementalData() const;
  // Keeps the object's memory while subscribers are told, any of whom may remove it. Without subscribers it keeps
  // nothing.
  HyxKept<HyxQelObject> KeepWhileTelling();
  void Tell(int notification);
  void SetReferences(unsigned count);
  static void AppendDependencies(HyxListPtrHyxIQelObject&, HyxQelObject* start);

  void Attach(HyxQelAttribute*);
  void NoteAttributeChange(bool isDirty);
  bool CountsAsDirty(HyxQelAttribute*) const;

  void SetShown(bool);
  void PutComponent(unsigned char HyxQelDynObject::*, unsigned value, int notify);
  void NoteColorChange(int notify);
  void NoteChangeSinceSave();
  void NoteChangeIfSaved();
  void BecomePersistent();
  void BecomeTransient();
};

// While one of these lives, all unused implicit objects go on this thread (HyxQelRemoveUnused).
class HyxRemovingUnused {
public:
  HyxRemovingUnused() = default;
  HyxRemovingUnused(const HyxRemovingUnused&) = delete;
  ~HyxRemovingUnused() { HyxQelObject::SetReleaseReference(_former); }

private:
  const HyxQelWhenRemoved _former = HyxQelObject::SetReleaseReference(HyxQelRemoveUnused);
};

// Tells whether CleanNewerUnused is removing objects: on this thread, or from the factory of the object, which may be a
// container. An object without a factory is fatal, and so is null.
int HyxQelCleanNewerUnused();
int HyxQelCleanNewerUnused(HyxQelObject*);

// Answers the object when it is a container or is alive in one, and null otherwise. In spite of the name, no reference
// is added.
HyxQelObject* HyxQel_WeakAddRef_To_ModelReference(HyxQelObject*);

// These add and release a use on behalf of somebody who holds the object's equations. They lock nothing. The holder may
// be null, and the last two arguments are ignored.
void HyxQelEquationAddRef(const HyxQelObject*, const void* holder, int = 0, unsigned = 0);
void HyxQelEquationRelease(const HyxQelObject*, const void* holder, int = 0, unsigned = 0);

// Raises the HyxGeoObIntError "GeoObInOpenEquation" from the place given: the object was changed while its equations
// were open, or was unlocked once too often.
[[noreturn]] void HyxVdEquationError(const HyxQelObject*, const char* operation, const char* file, int line);

// AddReference and ReleaseReference for those who have only the object's interface. `count` gets the number of internal
// references that the object has afterwards.
class HyxQelSpecialAccess {
public:
  static void IncUseCount(HyxIQelObject*, unsigned& count);
  static void DecUseCount(HyxIQelObject*, unsigned& count, unsigned char removeIfUnused, unsigned char* removed);
};
