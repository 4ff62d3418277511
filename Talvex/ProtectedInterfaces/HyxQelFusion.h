#pragma once
#include "HyxGMAdapter.h"
#include "HyxIQelObject.h"
#include "HyxRing.h"
#include <cstdint>
#include <cstring>

class HyxQelContainer;
class HyxQelDynObject;
class HyxQelStream;
class HyxRootSharedDataQel;

// Root of every persistent object: its counts, its place in a container, its tag, its flags, and the interface through
// which clients see it.
//
// An object in a container has two uses that nobody else may give back, the one it was made with and the chain's, and
// one more for each internal reference, which is what other objects hold (HyxQelObject.h). A release that would take
// one of those raises internal error 666.
class HyxQelFusion : public HyxGMAdapter {
public:
  HyxQelFusion(const HyxQelFusion&) = delete;
  HyxQelFusion& operator=(const HyxQelFusion&) = delete;

  using HyxGMAdapter::QueryInterface;
  HRESULT QueryInterface(const GUID&, void** out) override;   // its interface first; the query by name comes here too
  unsigned long AddRef() override;
  unsigned long Release() override;
  int IsNull() const override { return IsRemoved(); }
  int GetShortName(HyxUnicodeString&) const override;   // "CartesianPoint_12"

  // What kind of object it is.
  virtual int IsATypeOf(unsigned type) const = 0;         // a HyxGeometricType
  virtual short GetType() const = 0;                      // the code of its records in a stream
  virtual void GetSessionType(HyxUnicodeString&) const;   // the name of that code
  virtual int GetHighestDimension() const;                // 0 point, 1 curve, 2 surface; -1 for others
  int IsSameTypeAs(HyxIQelUnknown*) const;   // by GetType; 0 for null or an interface without kernel object

  unsigned GetUseCount(HyxQelUseCountType) const;
  virtual unsigned SpecificGetUseCount(HyxQelUseCountType) const = 0;   // of the kinds other than internal references
  virtual unsigned GetTrueUseCount() const = 0;                         // internal references, however many

  virtual unsigned char _IsStreamable(int version, unsigned char& mustStream) const = 0;
  virtual void Stream(HyxQelStream&) = 0;
  virtual void UnStream(HyxQelStream&, HyxListPtrHyxIQelObject& links) = 0;

  virtual int PutAttribute(HyxQelAttribute*) = 0;
  virtual HyxQelAttribute* GetAttribute(const HyxQelAttrId*) = 0;
  virtual int ReleaseAttribute(HyxQelAttribute*) = 0;
  virtual void GetListAttribute(HyxListPtrHyxQelAttribute&, const HyxQelAttrId*) = 0;
  virtual void GetNextAttribute(HyxQelAttribute* current, HyxQelAttribute*& next) = 0;

  virtual size_t GetStaticMemoryBytes() const = 0;    // its own size
  virtual size_t GetDynamicMemoryBytes() const = 0;   // what it holds outside
  size_t GetEstimatedMemoryBytes() const { return GetStaticMemoryBytes() + GetDynamicMemoryBytes(); }

  // The interface lies inside the object; only a container keeps one apart. Null when there is none.
  HyxIQelUnknown* GetInterface() const { return IsContainer() ? GetContainerInterface() : GetEmbeddedInterface(); }

  void SetInterface(HyxIQelUnknown*);   // of what is no container: internal error 667 unless it is the one inside
  // this and the next: internal error 666 for what is no container
  virtual HyxIQelUnknown* GetContainerInterface() const;
  virtual HyxIQelUnknown* SetContainerInterface(HyxIQelUnknown*);
  using HyxGMAdapter::GetImpl;
  static HyxQelObject* GetImpl(const HyxIQelUnknown* object) { return object ? object->IsQelKb() : nullptr; }

  // Its place. For a container, the container and the shared data are those of its own factory. Null when there is
  // none.
  HyxQelContainer* GetContainerImpl() const { return IsContainer() ? GetImplicitOfCQelContainer() : _Container; }
  virtual HyxQelContainer* GetImplicitOfCQelContainer() const = 0;
  HyxRootSharedDataQel* GetSharedData() const;
  const HyxTolerance& GetToleranceObject() const;      // the factory's; the default tolerance without one
  unsigned GetPersistentTag() const { return _Tag; }   // 0 = none yet

  // Its neighbours in the container's two circular lists; null while it isn't in that list.
  HyxQelObject* Next() const { return _chainLinks.next; }
  HyxQelObject* NextQelObject() const { return Next(); }
  HyxQelObject* Previous() const { return _chainLinks.previous; }
  HyxQelObject* NextPersistent() const { return _persistentLinks.next; }
  HyxQelObject* PreviousPersistent() const { return _persistentLinks.previous; }

  HyxQelDynObject* RetrieveDynObject() const { return _DynObject; }
  void SetDynObject(HyxQelDynObject*);   // from none to one, or back; anything else is fatal

  // Flags. Those whose change concerns others are set by HyxQelObject.
  int IsContainer() const { return HasFlag(ContainerFlag); }
  int IsExplicit() const { return HasFlag(ExplicitFlag); }
  int IsNoShow() const { return !HasFlag(ShownFlag); }
  int IsExplicitShow() const { return IsExplicit() && !IsNoShow(); }
  short GetTouched() const { return HasFlag(TouchedFlag); }
  int IsPersistent() const { return HasFlag(PersistentFlag); }
  int HasBeenPersistent() const { return HasFlag(PersistentFlag | OncePersistentFlag); }
  unsigned char IsAlreadyStreamed() const { return HasFlag(StreamedFlag); }   // by the running save

  unsigned char IsModifiable() const { return !HasFlag(FrozenFlag | TemporarilyFrozenFlag); }
  unsigned char IsPermanentFrozen() const { return HasFlag(FrozenFlag); }
  void PermanentFrozen() { SetFlag(FrozenFlag, true); }
  void SetTemporaryModifiable(unsigned char on) { SetFlag(TemporarilyFrozenFlag, on != 1); }

  int IsLinkedWithQelEvents() const { return HasFlag(SubscribedFlag); }
  void SetLinkedWithQelEvents(int on) { SetFlag(SubscribedFlag, on); }
  int IsRemoved() const { return HasFlag(RemovedFlag); }
  void SetRemoved(int on) { SetFlag(RemovedFlag, on); }
  int IsRemovable() const { return HasFlag(RemovableFlag); }   // it goes with its last internal reference
  void SetRemovable(int on) { SetFlag(RemovableFlag, on); }
  // walks of links pass it over
  unsigned char IsExclusiveTemporary() const { return HasFlag(ExclusiveTemporaryFlag); }
  void SetExclusiveTemporary() { SetFlag(ExclusiveTemporaryFlag, true); }
  void ResetExclusiveTemporary() { SetFlag(ExclusiveTemporaryFlag, false); }
  short IsNQelAlreadyFrozenSaved() const { return HasFlag(FrozenSavedFlag); }
  void SetNQelAlreadyFrozenSaved(short on) { SetFlag(FrozenSavedFlag, on); }
  unsigned char HasBeenVisited() const { return HasFlag(VisitedFlag); }
  void SetIsVisited() { SetFlag(VisitedFlag, true); }

  // Each sets its mark and answers whether it was set before.
  int HasBeenClosed() { return TestAndSet(ClosedFlag); }
  int HasBeenCheckup() { return TestAndSet(TransactionFlag); }
  int IsClosedAlready() const { return HasFlag(ClosedFlag); }   // only asks

  int IsOfCurrentTransaction(HyxQelStream* stream) {
    return stream ? IsOfCurrentStreamTransaction(*stream) : HasFlag(TransactionFlag);
  }
  int IsOfCurrentStreamTransaction(HyxQelStream&);   // whether it is among the objects that the stream is writing
  void ResetOfCurrentTransaction() { SetFlag(TransactionFlag, false); }

  // How far it has been loaded. A step from another state than the one named is fatal.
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
    ReferenceBits = 0x3FF,   // the internal references; all set: that many or more, counted in the dynamic data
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
    ClosedFlag = 1u << 24,        // on an object: met while its container is emptied
    LoadStateUnit = 1u << 25,
    LoadStateBits = 3u << 25,
    StreamedFlag = 1u << 27,
    ContainerFlag = 1u << 28,
    ExclusiveTemporaryFlag = 1u << 29,   // also the mark of a walk of links
    FrozenSavedFlag = 1u << 30,
    VisitedFlag = 1u << 31
  };

  HyxQelFusion() = default;
  ~HyxQelFusion() override = default;

  // In the constructor of a concrete class: EmbedInterface<HyxLineAdapter<HyxLine, HyxLineQel>>(this).
  template <class Adapter, class Object> void EmbedInterface(Object* self) {
    static_assert(sizeof(Adapter) == sizeof(_interfaceRoom));
    new (_interfaceRoom) Adapter(self, true);
  }
  HyxIQelObject* GetEmbeddedInterface() const {   // null while none is built
    std::uintptr_t table;
    std::memcpy(&table, _interfaceRoom, sizeof table);
    return table ? std::launder(reinterpret_cast<HyxIQelObject*>(const_cast<unsigned char*>(_interfaceRoom))) : nullptr;
  }

  bool HasFlag(unsigned flags) const { return _Flags & flags; }   // any of them
  void SetFlag(unsigned flags, bool on) { _Flags = on ? _Flags | flags : _Flags & ~flags; }
  bool IsChained() const { return _chainLinks.previous; }

  unsigned long AddUses(unsigned n, short isInternal);   // both answer the new count
  unsigned long ReleaseUses(unsigned n, short isInternal);
  // error 666 when they are too few for an object in a container
  void CheckUsesLeft(unsigned uses, unsigned references) const;
  virtual void BeforeDelete() {}   // what may raise, and so can't wait for the destructor

  HyxQelContainer* _Container = nullptr;   // not owned
  HyxQelDynObject* _DynObject = nullptr;
  unsigned _Tag = 0;
  unsigned _Flags = ShownFlag;

private:
  friend HyxQelContainer;

  bool TestAndSet(Flag flag) { return std::exchange(_Flags, _Flags | flag) & flag; }
  void StepLoad(bool isAllowed, LoadState);

  alignas(HyxIQelUnknown) unsigned char _interfaceRoom[sizeof(HyxIQelUnknown)] = {};
  HyxRingLinks<HyxQelObject> _chainLinks, _persistentLinks;
};
