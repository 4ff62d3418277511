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
enum HyxQelLimitsRequest : int;

// Which implicit objects go when their last internal reference does.
enum HyxQelWhenRemoved {
  HyxQelRemoveRemovable = 0,   // those whose removal was asked for
  HyxQelRemoveUnused = 1       // all
};

// Base of every object of a factory, and of the containers. Operations that the interface has too (HyxIQelObject.h) are
// explained there. An object is used by one thread at a time.
class HyxQelObject : public HyxQelFusion {
  HyxDeclareClass(HyxQelObject, HyxQelFusion)

  // Identity and place: HyxQelObject.cpp

  virtual unsigned GetVolatileType() const = 0;                    // its own HyxGeometricType
  virtual HyxQelObject* NewSameType(HyxQelContainer*) const = 0;   // an empty one, not yet in the container
  HyxQelObject* CreateOfSameType(HyxGeoFactory*) const;            // the same, in the factory and with a new tag
  virtual HyxVdTopology* CastToHyxVdTopology() const { return nullptr; }   // not null: it is a topological object
  virtual QelTopologyImpl* CastToQelTopologyImpl() const { return nullptr; }

  HyxQelObject* IsQelKb() const { return const_cast<HyxQelObject*>(this); }
  HyxQelContainer* GetImplicitOfCQelContainer() const override { return nullptr; }
  HyxGeoFactory* GetContainer(unsigned char throwIfNone, HyxQelMode) const;
  void* GetImplementQel(unsigned kind) const { return kind == 1 || IsATypeOf(kind) ? IsQelKb() : nullptr; }
  int IsImplementQelRemoved(unsigned kind) const;

  // The object behind an interface; null for null or when there is none. One of another factory: input error 0x20015.
  HyxQelObject* GetImplQel(const HyxIQelObject* other) const;
  // The same for an object of that kind that is alive in a container; anything else is fatal.
  static HyxQelObject* GetSecureImpl(const HyxIQelObject*, const char* file = __builtin_FILE(),
                                     int line = __builtin_LINE(), unsigned kind = 1);
  // The interface inside the object behind any interface of it; null for a container, the argument when there is no
  // object behind.
  static HyxIQelObject* HyxQelNativeInterfaceImpl(HyxIQelObject*);

  // Life: HyxQelObject.cpp

  virtual void Completed(unsigned char, const char* callerName, const HyxTopData*);
  virtual void CompletedFreeze(HyxQelOperator*);
  virtual unsigned char HasBeenCompletedAsNoMoreModifiable() const { return 0; }
  virtual void IsModified();   // tells the container's subscribers, and notes it for the next save
  virtual void IsModifiedWithoutIncrementalStreamFlagSet();   // only tells
  virtual void Clear();     // lets go of all that it holds, before it leaves its container
  void SelfDestruction();   // ends an object that is in no container; nothing while others refer to it

  virtual HyxQelDynObject* CreateDynObject();   // a second one is fatal
  virtual short DynObjectIsUseless();
  short FreeIfUselessDynObject();   // not 0: freed
  size_t GetDynamicMemoryBytes() const override;

  virtual void ExtensionAdd(HyxQelExclusive*);   // takes over its reference; it ends with the object
  HyxQelExclusive* ExtensionSearchByMeta(void* meta) const;
  static HyxIQelUnknown* ExtensionGetHyxIQelObject(HyxQelExclusive*);   // the object that holds it; null when none does

  HyxIQelUnknown* isSubscribedOn(HyxQelEventType);   // its interface when somebody listens to it for that, else null

  // The session: HyxQelSession.cpp

  static HyxQelSession* CreateIfNeededSession();   // made once: null after the clean-up
  static void CleanSessionAtExit();

  // Attributes: HyxQelObject_Attributes.cpp

  int PutAttribute(HyxQelAttribute*) override;
  HyxQelAttribute* GetAttribute(const HyxQelAttrId*) override;   // the first of that class or of one derived from it
  int ReleaseAttribute(HyxQelAttribute*) override;
  void GetListAttribute(HyxListPtrHyxQelAttribute&, const HyxQelAttrId*) override;
  void GetNextAttribute(HyxQelAttribute* current, HyxQelAttribute*& next) override;
  int PutAttribute(int key, void* data, int size, int keepExisting);
  const void* GetAttribute(int key, int& size);
  int DeleteAttribute(int key);
  void DeleteAllAttribute();

  // its own list; null when there is none
  virtual HyxListPtrHyxQelAttribute* RetrieveFirstAttribute(unsigned char create);
  virtual void FreeAllAttributes();   // the factory doesn't count it as a change
  virtual unsigned char HasClonableAttribute(HyxListPtrHyxQelAttribute&);
  void SortAttributes();   // those that are saved go last, in the order of their bytes

  // State: HyxQelObject_State.cpp

  void SetMode(HyxQelMode);
  void SetExplicit() { SetMode(HyxQelExplicit); }
  void Show() { SetShown(true); }
  void NoShow() { SetShown(false); }

  // Components go from 0 to 15; a larger one is ignored. With `notify` the container's subscribers hear of a change.
  void PutRed(unsigned red, int notify);
  void PutGreen(unsigned green, int notify);
  void PutBlue(unsigned blue, int notify);
  void PutColor(unsigned red, unsigned green, unsigned blue, int notify);
  void GetColor(unsigned& red, unsigned& green, unsigned& blue) const;   // all 0 without colour
  void ResetColor(int notify);
  int HasColor() const;

  // a geometry hides it with a length of that name
  unsigned char GetInfinite() const { return HasFlag(InfiniteFlag); }

  void SetInfinite(unsigned char);   // a change of a frozen object raises
  void SetTouched(short);            // the factory's newest touched-collector keeps it
  void SetPersistent(int);
  virtual void InitTransactionBit(int on);   // its own, and that of all it depends on
  // touched, frozen and persistent as they were saved; nobody is told
  virtual void UpdateUnstreamExtraBits(HyxQelHeaderExtraBits&);
  void SetNQelVisible(int);   // subscribers hear of its removal as if it were explicit
  int IsNQelVisible() const;

  // What happened since the last save, for saves that write only the difference.
  void SetDifferentialSaved();
  void ResetIncrementallySaved();
  int WasIncrementallySaved() const;
  int IsDifferentialSaved() const { return HasBeenLoaded() || WasIncrementallySaved(); }
  void SetDiff_Modified(unsigned char appendToIncremental);
  void ResetDiff();
  int GetDiff_ToModify() const;
  void SetUndoLogged();
  void ResetUndoLogged();
  int IsUndoLogged() const;
  void SetHasLyingOnChange();
  void SetHasSharpnessChange();
  void SetModifiedLinkeObjects();
  void SetTopoNoFrozen();

  // One word for whoever holds the factory's HyxQelTempoULONGPTR; without one, setting it is fatal.
  void TempoULONGPTR_Set(std::uintptr_t value);
  bool TempoULONGPTR_Get(std::uintptr_t& value) const;
  void TempoULONGPTR_Unset();

  // References and links: HyxQelObject_Links.cpp

  unsigned long QelAddRef(unsigned n) { return AddUses(n, 1); }   // several uses at once
  unsigned long QelRelease(unsigned n) { return ReleaseUses(n, 1); }
  virtual unsigned long HyxAddRefFrom(void* holder, unsigned char lock);
  virtual unsigned long HyxReleaseFrom(void* holder, unsigned char unlock);

  // Internal references, which objects hold on each other; each answers how many there are now. The holder may be null;
  // one of another factory is input error 0x20015. With removeIfUnused an implicit object may go with its last one
  // (HyxQelWhenRemoved).
  unsigned AddReference(HyxIQelObject* holder);
  virtual unsigned ReleaseReference(HyxIQelObject* holder, unsigned char removeIfUnused, unsigned char* removed);
  unsigned RemoveReference(HyxIQelObject* holder);                   // as if it were removable
  static HyxQelWhenRemoved SetReleaseReference(HyxQelWhenRemoved);   // for this thread; answers the former mode
  unsigned GetTrueUseCount() const override;
  unsigned SpecificGetUseCount(HyxQelUseCountType) const override { return 0; }
  virtual unsigned char IsWeaklyReferenced() const { return 0; }

  // Links that topology keeps on geometry. A count that has reached 65535 stays, and reads 0xFFFFFFFF.
  static void AddStrongTopoLink(const HyxIQelObject*, HyxVdTopology*);
  static void DelStrongTopoLink(const HyxIQelObject*, HyxVdTopology*);
  static void AddWeakTopoLink(const HyxIQelObject*, HyxSubdOccurence*);
  static void DelWeakTopoLink(const HyxIQelObject*, HyxSubdOccurence*);
  static unsigned GetCountOfStrongTopoLink(const HyxIQelObject*);
  static unsigned GetCountOfWeakTopoLink(const HyxIQelObject*);
  static unsigned GetCountOfAllTopoLinks(const HyxIQelObject*);

  void GetLinks(HyxListPtrHyxIQelObject&, HyxQelLinkType, HyxRawCollint* flags = nullptr,
                HyxListValHyxString* names = nullptr);
  // the class's own: none
  virtual void GetLinksQel(HyxListPtrHyxIQelObject&, HyxQelLinkType, HyxRawCollint* flags, HyxListValHyxString* names);
  void GetAllLinks(HyxListPtrHyxGeometry&);
  void FillGraphWithDependancies(HyxQelGraph&);   // depth first; the nodes that are done are frozen

  // Internal error 0x20008 in classes without sharpness.
  virtual void LinkSharpnessDataAsMain(HyxQelSharpnessData*);
  virtual void UnlinkSharpnessDataAsMain(HyxQelSharpnessData*);
  virtual void LinkSharpnessDataAsBounded(HyxQelSharpnessData*);
  virtual void UnlinkSharpnessDataAsBounded(HyxQelSharpnessData*);

  // Copies and moves: HyxQelObject.cpp. A class that doesn't define one raises internal error 0x20001.

  virtual HyxIQelObject* Clone(HyxCloneManager&) const;
  virtual void Move3D(HyxTransfoManager&);
  virtual HyxGeometry* CloneAndMove3D(HyxTransfoManager&);
  virtual unsigned char IsDeepConfused(HyxTransfoManager&, const HyxGeometry*) const { return 0; }
  // Fits unlimited geometry to a new model size. The answer, null when nothing changed, tells dependent objects how.
  virtual HyxQelAttrReframeDesignLimits* ReframeDesignLimits(const double& formerInfinite, const HyxCloneManager*);
  // and chains it
  HyxQelAttrReframeDesignLimits* ReframeDesignRange(const double& formerInfinite,
                                                    HyxQelAttrReframeDesignLimits*& first);

  // Saving: HyxQelObject_Stream.cpp

  // Selects it for the stream, once. `what`: 1 also what it and its attributes link to, 2 prepare it to be written.
  void ComputePersistentObjectsForStream(HyxQelStream&, int what);
  // reads it, in streams before version 1668
  virtual void GetNumberOfLinkedObjects(HyxQelStreamImpl*, unsigned& count) const;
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

  // Data that several objects have alike is written once. The level of likeness is above 0.
  virtual int HasCommonStreamData(const HyxQelObject*, HyxQelStream&) { return 0; }
  virtual int GetMaxSimilarityLevel() { return 1000; }
  virtual size_t EstimateCommonStreamDataSize(int level, HyxQelStream&);
  virtual void CopyCommonStreamData(const HyxQelObject*, int level, HyxQelStream&);
  virtual const HyxKnotVector* GetKnotVectorU() const { return nullptr; }
  virtual const HyxKnotVector* GetKnotVectorV() const { return nullptr; }
  // The first object whose knot vector, of direction tableV, was written and equals its own of directionV; null when
  // there is none.
  HyxQelObject* GetObjCommonStreamDataKnotVector(unsigned char directionV, unsigned char tableV, int& common,
                                                 HyxQelStream&);
  void RegisterDataStreamedKnotVector(unsigned char directionV, HyxQelStream&);
  void RegisterDataNOTStreamedKnotVector(unsigned char directionV);

  // Dumps: HyxQelObject_Dump.cpp

  virtual void DumpElem(HyxQelOutput&);   // name, state and attributes around Dump
  virtual void Dump(HyxQelOutput&);       // what defines it

  // Its nickname: HyxQelObject_NickName.cpp

  // null: nothing; a second one is fatal. Subscribe unless it was made for this object
  void SetNickName(HyxQelNickName*, unsigned char subscribe);
  void UnsetNickName(unsigned char unsubscribe);
  HyxQelNickName* IsNickName() const;   // null when it has none

  // What only some classes have.

  int Check();
  virtual void CheckUp(HyxVd_CHECKUP*) {}
  virtual void Inventory(int, const char*) {}
  virtual int GetDependencyDimension() { return -10; }
  virtual int IsIndexOffsetSensitive(HyxListPtrHyxIQelObject&) { return 0; }
  virtual int GetLimitsManagement() { return 0; }
  virtual void DoLimitsRequest(HyxQelLimitsRequest, HyxQelQueryManager&) {}
  virtual void TopologicalPropagateQuery(HyxIQelUnknown*, HyxQelQueryManager&);   // these two are fatal
  virtual void UpdateAfterCleanNegativeOffsets(HyxIQelObject*, short, short);

  virtual void LockEquation(void* holder);   // these two are fatal
  virtual void UnLockEquation(void* holder);
  virtual unsigned char IsLocked(int* count);
  virtual unsigned char IsOptData() const { return 0; }   // whether it keeps data that it could compute again
  virtual void DestroyOptData();                          // fatal while it is locked

  virtual unsigned char IsAdvancedBoundingBoxTypeAvailable(HyxMathAdvancedBoxTypeEnum) const { return 0; }
  virtual unsigned char IsAdvancedBoundingBoxCache(HyxMathAdvancedBoxTypeEnum,
                                                   HyxMathAdvancedBox_IsCacheRequest) const {
    return 0;
  }

protected:
  HyxQelObject() = default;
  ~HyxQelObject() override;

  virtual void IsCreated();   // tells the container's subscribers
  virtual int GetLastVersion() const { return 1131; }
  virtual void ComputePersistentLinksForStream() {}

private:
  friend HyxQelContainer;
  class StreamSelector;
  struct TopoLinks;

  HyxQelDynObject& RequireDynObject() { return _DynObject ? *_DynObject : *CreateDynObject(); }
  const HyxQelContainer* GetHoldingContainer() const;   // of all objects of its factory; null when there is none
  HyxQelIncrementalStreamGlobalData* GetIncrementalData() const;   // null when the factory has none
  HyxKept<HyxQelObject> KeepWhileTelling();   // a subscriber may remove it; nothing when there is none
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

// The object when it is alive in a container, or is one; else null. No reference is added.
HyxQelObject* HyxQel_WeakAddRef_To_ModelReference(HyxQelObject*);

// A use on behalf of a holder of its equations; the holder may be null.
void HyxQelEquationAddRef(const HyxQelObject*, const void* holder, int = 0, unsigned = 0);
void HyxQelEquationRelease(const HyxQelObject*, const void* holder, int = 0, unsigned = 0);
// it was changed while they are open
[[noreturn]] void HyxVdEquationError(const HyxQelObject*, const char*, const char* file, int line);

// Internal references for those who have only the interface.
class HyxQelSpecialAccess {
public:
  static void IncUseCount(HyxIQelObject*, unsigned& count);
  static void DecUseCount(HyxIQelObject*, unsigned& count, unsigned char removeIfUnused, unsigned char* removed);
};
