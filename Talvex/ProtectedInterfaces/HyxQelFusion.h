#pragma once
#include "HyxGMAdapter.h"
#include "HyxIQelObject.h"
#include "HyxRing.h"
#include <atomic>
#include <cstdint>
#include <cstring>

class HyxQelContainer;
class HyxQelDynObject;
class HyxQelStream;
class HyxRootSharedDataQel;

// The root of every persistent object. It holds the object's counts, its place in a container, its tag and its flags,
// and the interface through which clients see it. Operations that the interface has too are explained in
// HyxIQelUnknown.h and HyxIQelObject.h.
//
// AddRef and Release count uses, which keep the object's memory. An object in a container has two uses that nobody else
// may give back: the one that it was made with, and the one of the container's chain. It has one more for each internal
// reference, which is what other objects hold on it (HyxQelObject::AddReference). A Release that would take one of
// these raises Misuse, and changes nothing.
class HyxQelFusion : public HyxGMAdapter {
public:
  // Keys of HyxTalvexInternalError that objects and containers raise through qelier.
  enum ErrorKey : unsigned {
    Misuse = 666,                  // a release too many, or a call that doesn't fit the object
    ForeignInterface = 667,        // an object was given another interface than the one inside it
    InconsistentContainer = 6666   // objects hold each other for good, or one has another tag than its record
  };

  // Where a type narrows down a search, this one lets every object pass, geometry or not.
  static constexpr unsigned AnyType = HyxGeometryType;

  HyxQelFusion(const HyxQelFusion&) = delete;
  HyxQelFusion& operator=(const HyxQelFusion&) = delete;

  using HyxGMAdapter::QueryInterface;
  // Tries the object's own interface first, and then what is tied to the object. A query by name comes here too.
  HRESULT QueryInterface(const GUID&, void** out) override;
  unsigned long AddRef() override;
  unsigned long Release() override;
  int IsNull() const override { return IsRemoved(); }
  // Gives the kind and the tag, as in "CartesianPoint_12", and answers 0.
  int GetShortName(HyxUnicodeString& name) const override;

  // What kind of object it is.

  virtual int IsATypeOf(unsigned type) const = 0;
  // Answers the code of the object's records in a stream, which is not its HyxGeometricType.
  virtual short GetType() const = 0;
  // Gives the name of the code that GetType answers, such as "CartesianPoint".
  virtual void GetSessionType(HyxUnicodeString& name) const;
  // Answers 0 for a point, 1 for a curve and for an object of HyxNonGeometryType, 2 for a surface, and -1 for the rest.
  virtual int GetHighestDimension() const;
  // Compares the answers of GetType.
  int IsSameTypeAs(HyxIQelUnknown* other) const;

  // GetUseCount asks GetTrueUseCount for the internal references, and SpecificGetUseCount for any other type of count.
  unsigned GetUseCount(HyxQelUseCountType) const;
  virtual unsigned SpecificGetUseCount(HyxQelUseCountType) const = 0;
  virtual unsigned GetTrueUseCount() const = 0;

  // Answers whether a stream of that version can hold the object, and sets `mustStream` when it has to be written.
  virtual unsigned char _IsStreamable(int version, unsigned char& mustStream) const = 0;
  virtual void Stream(HyxQelStream&) = 0;
  // `links` are the objects that the record refers to, which have been read already.
  virtual void UnStream(HyxQelStream&, HyxListPtrHyxIQelObject& links) = 0;

  virtual int PutAttribute(HyxQelAttribute*) = 0;
  virtual HyxQelAttribute* GetAttribute(const HyxQelAttrId*) = 0;
  virtual int ReleaseAttribute(HyxQelAttribute*) = 0;
  virtual void GetListAttribute(HyxListPtrHyxQelAttribute&, const HyxQelAttrId*) = 0;
  virtual void GetNextAttribute(HyxQelAttribute* current, HyxQelAttribute*& next) = 0;

  // The static bytes are the size of the object's class, and the dynamic ones what the object has allocated besides.
  virtual size_t GetStaticMemoryBytes() const = 0;
  virtual size_t GetDynamicMemoryBytes() const = 0;
  size_t GetEstimatedMemoryBytes() const { return GetStaticMemoryBytes() + GetDynamicMemoryBytes(); }

  // Its interface, which lies inside the object. Only a container keeps its interface outside.

  // Answers null when the object has none.
  HyxIQelUnknown* GetInterface() const { return IsContainer() ? GetContainerInterface() : GetEmbeddedInterface(); }
  // A container takes the interface. Any other object only checks that it is the one inside it, and raises
  // ForeignInterface when it isn't.
  void SetInterface(HyxIQelUnknown*);
  // Both raise Misuse for an object that is no container.
  virtual HyxIQelUnknown* GetContainerInterface() const;
  virtual HyxIQelUnknown* SetContainerInterface(HyxIQelUnknown*);
  using HyxGMAdapter::GetImpl;
  // Answers the object behind an interface, or null when the interface is null or has none.
  static HyxQelObject* GetImpl(const HyxIQelUnknown* object) { return object ? object->IsQelKb() : nullptr; }

  // Its place.

  // Answers the container that holds the object, or null when there is none. A container answers the implicit container
  // of its own factory.
  HyxQelContainer* GetContainerImpl() const { return IsContainer() ? GetImplicitOfCQelContainer() : _Container; }
  // Answers null for an object that is no container.
  virtual HyxQelContainer* GetImplicitOfCQelContainer() const = 0;
  // Answers the data of the object's factory, or null when it is in none or the factory is closed.
  HyxRootSharedDataQel* GetSharedData() const;
  const HyxTolerance& GetToleranceObject() const;
  unsigned GetPersistentTag() const { return _Tag; }

  // Its neighbours in the container's two circular lists, of all objects and of the persistent ones. The first object
  // follows the last one. Each answer is null while the object is not in that list.
  HyxQelObject* Next() const { return _chainLinks.next; }
  HyxQelObject* NextQelObject() const { return Next(); }
  HyxQelObject* Previous() const { return _chainLinks.previous; }
  HyxQelObject* NextPersistent() const;
  HyxQelObject* PreviousPersistent() const;

  // Tells the leak tracker (HyxQel_OMX_MLK_TRACKER.h) of this new object, which is of that class. It answers 1 when
  // there is such a tracker, and 0 otherwise.
  int MLKTracker_Init(HyxMetaClass*);

  // The dynamic data holds what few objects need (HyxQelDynObject.h), and is null for all others. SetDynObject either
  // gives it to an object that has none, or takes it away with null; any other call is fatal.
  HyxQelDynObject* RetrieveDynObject() const { return _DynObject; }
  void SetDynObject(HyxQelDynObject*);

  // Its flags. Those whose change concerns other objects are set by HyxQelObject.

  int IsContainer() const { return HasFlag(ContainerFlag); }
  int IsExplicit() const { return HasFlag(ExplicitFlag); }
  int IsNoShow() const { return !HasFlag(ShownFlag); }
  int IsExplicitShow() const { return IsExplicit() && !IsNoShow(); }
  short GetTouched() const { return HasFlag(TouchedFlag); }
  int IsPersistent() const { return HasFlag(PersistentFlag); }
  int HasBeenPersistent() const { return HasFlag(PersistentFlag | OncePersistentFlag); }
  // Tells whether the running save has written the object.
  unsigned char IsAlreadyStreamed() const { return HasFlag(StreamedFlag); }
  void SetAlreadyStreamed() { SetFlag(StreamedFlag, true); }

  // PermanentFrozen freezes the object for good. SetTemporaryModifiable freezes it with any value but 1, and with 1
  // undoes only that.
  unsigned char IsModifiable() const { return !HasFlag(FrozenFlag | TemporarilyFrozenFlag); }
  unsigned char IsPermanentFrozen() const { return HasFlag(FrozenFlag); }
  void PermanentFrozen() { SetFlag(FrozenFlag, true); }
  void SetTemporaryModifiable(unsigned char on) { SetFlag(TemporarilyFrozenFlag, on != 1); }

  // An object is linked with events while somebody subscribes on it.
  int IsLinkedWithQelEvents() const { return HasFlag(SubscribedFlag); }
  void SetLinkedWithQelEvents(int on) { SetFlag(SubscribedFlag, on); }

  int IsRemoved() const { return HasFlag(RemovedFlag); }
  void SetRemoved(int on) { SetFlag(RemovedFlag, on); }

  // An implicit object that is removable goes with its last internal reference.
  int IsRemovable() const { return HasFlag(RemovableFlag); }
  void SetRemovable(int on) { SetFlag(RemovableFlag, on); }

  // A walk through links (HyxQelAllLinks) neither lists an exclusive temporary object nor goes through it.
  unsigned char IsExclusiveTemporary() const { return HasFlag(ExclusiveTemporaryFlag); }
  void SetExclusiveTemporary() { SetFlag(ExclusiveTemporaryFlag, true); }
  void ResetExclusiveTemporary() { SetFlag(ExclusiveTemporaryFlag, false); }

  // Marks an object that a model file holds in its frozen state already.
  short IsNQelAlreadyFrozenSaved() const { return HasFlag(FrozenSavedFlag); }
  void SetNQelAlreadyFrozenSaved(short on) { SetFlag(FrozenSavedFlag, on); }

  // The mark of a visit is never cleared.
  unsigned char HasBeenVisited() const { return HasFlag(VisitedFlag); }
  void SetIsVisited() { SetFlag(VisitedFlag, true); }

  // In spite of their names, HasBeenClosed and HasBeenCheckup set their mark. They answer whether it was set before.
  int HasBeenClosed() { return TestAndSet(ClosedFlag); }
  int HasBeenCheckup() { return TestAndSet(TransactionFlag); }
  // Reads the mark of HasBeenClosed without setting it.
  int IsClosedAlready() const { return HasFlag(ClosedFlag); }

  // Both tell whether the object is among those that the stream is writing. Without a stream, the answer is the
  // transaction bit, which a save of the whole factory and HasBeenCheckup set.
  int IsOfCurrentTransaction(HyxQelStream* stream) {
    return stream ? _IsOfCurrentStreamTransaction(*stream) : HasFlag(TransactionFlag);
  }
  int _IsOfCurrentStreamTransaction(HyxQelStream&);
  void ResetOfCurrentTransaction() { SetFlag(TransactionFlag, false); }

  // How far the object has been loaded. Each step is fatal unless the object is in a state that the step starts from.
  enum LoadState {
    NotLoaded,
    LoadStarted,
    LoadFinished,
    BetweenTwoLevels,
  };
  LoadState IsUnstreamed() const { return LoadState((_Flags & LoadStateBits) / LoadStateUnit); }
  unsigned char HasBeenLoaded() const { return HasFlag(LoadStateBits); }
  unsigned char IsStartedUnstreamed() const { return IsUnstreamed() == LoadStarted; }
  unsigned char IsFinishedUnstreamed() const { return IsUnstreamed() == LoadFinished; }
  unsigned char IsBetweenTwoLevelsOfUnstream() const { return IsUnstreamed() == BetweenTwoLevels; }
  void SetStartUnstream() { StepLoad(!HasBeenLoaded(), LoadStarted); }
  void SetFirstOfTwoLevelOfUnstream() { StepLoad(IsStartedUnstreamed(), BetweenTwoLevels); }
  void SetFinishUnstream() { StepLoad(IsStartedUnstreamed() || IsBetweenTwoLevelsOfUnstream(), LoadFinished); }
  void ReverseToFirstOfTwoLevelOfUnstream() { StepLoad(IsFinishedUnstreamed(), BetweenTwoLevels); }
  void FinishTwoLevelOfUnstream() { StepLoad(IsBetweenTwoLevelsOfUnstream(), LoadFinished); }

protected:
  enum Flag : unsigned {
    // These bits count the internal references. When all are set, the count stands in the dynamic data.
    ReferenceBits = 0x3FF,
    ExplicitFlag = 1u << 10,
    InfiniteFlag = 1u << 11,
    TouchedFlag = 1u << 12,
    FrozenFlag = 1u << 13,
    TemporarilyFrozenFlag = 1u << 14,
    StrongTopoLinksFlag = 1u << 15,
    WeakTopoLinksFlag = 1u << 16,
    ShownFlag = 1u << 17,
    SubscribedFlag = 1u << 18,
    RemovedFlag = 1u << 19,
    RemovableFlag = 1u << 20,
    PersistentFlag = 1u << 21,
    OncePersistentFlag = 1u << 22,
    TransactionFlag = 1u << 23,   // selected for a save, or checked already
    ClosedFlag = 1u << 24,        // a closed container, or an object that was met while closing one
    LoadStateUnit = 1u << 25,
    LoadStateBits = 3u << 25,
    StreamedFlag = 1u << 27,
    ContainerFlag = 1u << 28,
    ExclusiveTemporaryFlag = 1u << 29,   // also marks what a walk through links has listed already
    FrozenSavedFlag = 1u << 30,
    VisitedFlag = 1u << 31
  };

  HyxQelFusion() = default;
  ~HyxQelFusion() override {
    if (_LeakTracking > 0) TellTrackerOfEnd();
  }

  // Builds the interface inside the object. The constructor of a concrete class calls it:
  //
  //   EmbedInterface<HyxLineAdapter<HyxLine, HyxLineQel>>(this);
  template <class Adapter, class Object> void EmbedInterface(Object* self) {
    static_assert(sizeof(Adapter) == sizeof(_interfaceRoom));
    new (_interfaceRoom) Adapter(self, true);
  }
  // Answers null until EmbedInterface has been called, and so always for a container.
  HyxIQelObject* GetEmbeddedInterface() const {
    std::uintptr_t table;
    std::memcpy(&table, _interfaceRoom, sizeof table);
    return table ? std::launder(reinterpret_cast<HyxIQelObject*>(const_cast<unsigned char*>(_interfaceRoom))) : nullptr;
  }

  // Holds a use of an object as HyxKept does, but hides it from those who follow the object's counts. It is for the few
  // steps that every object goes through.
  class BriefUse {
  public:
    explicit BriefUse(HyxQelFusion& object) : _object(object) { ++object._RefCount; }
    BriefUse(const BriefUse&) = delete;
    ~BriefUse() {
      if (_object._RefCount > 1) --_object._RefCount;
      else _object.Release();
    }

  private:
    HyxQelFusion& _object;
  };

  // Given several flags, it tells whether any of them is set.
  bool HasFlag(unsigned flags) const { return _Flags & flags; }
  void SetFlag(unsigned flags, bool on) { _Flags = on ? _Flags | flags : _Flags & ~flags; }
  bool IsChained() const { return _chainLinks.previous; }

  // Both answer the new number of uses. `isInternal` only shows in traces and in the texts of errors.
  unsigned long AddUses(unsigned n, short isInternal);
  unsigned long ReleaseUses(unsigned n, short isInternal);
  // Raises Misuse when an object in a container needs more uses than that, with so many internal references.
  void CheckUsesLeft(unsigned uses, unsigned references) const;
  // The last release calls it. A class does here the work that may raise, which its destructor must not.
  virtual void BeforeDelete() {}

  // What MLKTracker_Init has answered last, and -1 until the first object is made.
  static std::atomic<int> _LeakTracking;

  HyxQelContainer* _Container = nullptr;   // not owned
  HyxQelDynObject* _DynObject = nullptr;
  unsigned _Tag = 0;
  unsigned _Flags = ShownFlag;

private:
  friend HyxQelContainer;

  // What happens when somebody follows the counts stands apart, to keep the usual way short.
  [[gnu::cold, gnu::noinline]] unsigned long TellFollowerOfUses(unsigned n, short isInternal);
  [[gnu::cold, gnu::noinline]] unsigned long AddTrackedRef();
  [[gnu::cold, gnu::noinline]] unsigned long ReleaseTracked();
  [[gnu::cold]] void TellTrackerOfEnd();
  bool TestAndSet(Flag flag) {
    const bool wasSet = HasFlag(flag);
    SetFlag(flag, true);
    return wasSet;
  }
  void StepLoad(bool isAllowed, LoadState);

  alignas(HyxIQelUnknown) unsigned char _interfaceRoom[sizeof(HyxIQelUnknown)] = {};
  HyxRingLinks<HyxQelObject> _chainLinks;
};
