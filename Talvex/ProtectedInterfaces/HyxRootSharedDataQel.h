#pragma once
#include "HyxGeoFactory.h"
#include "HyxGuards.h"
#include "HyxKept.h"
#include "HyxQelFactoryStatus.h"
#include "HyxQelObjectHashTable.h"
#include "HyxQelSessionTolerances.h"
#include "HyxQelStreamHistory.h"
#include "HyxQelUnknown.h"
#include "HyxTolerance.h"
#include <array>
#include <atomic>
#include <list>
#include <memory>
#include <optional>

class HyxExtQelGeom;
class HyxExtQelReplay;
class HyxJorDoc;
class HyxOGMCoreAtom;
class HyxQelChain;
class HyxQelContainer;
class HyxQelDocument;
class HyxQelInjectionTagMap;
class HyxQelOutput;
class HyxQelStream;
class HyxQelTempoULONGPTR;
class HyxQelTouchedGarbageCollector;
class HyxQelWeakLink;

// Another library may leave one of these with a factory, to add its lines to the factory's dump. The factory deletes
// it.
struct HyxQelDumpExtension {
  virtual ~HyxQelDumpExtension() = default;
  virtual void Dump(HyxQelOutput&) const = 0;
};

// The base of the statistics that the topology library leaves with a factory. The factory deletes them.
class HyxQelUpDownStats {
public:
  virtual ~HyxQelUpDownStats() = default;
};

// What belongs to a factory as a whole. Its implicit container makes it, both containers point to it, and the last one
// to close releases it. Its fields are open to the containers and to the code that saves and loads.
class HyxRootSharedDataQel : public HyxQelOwner, public HyxQelStreamHistory, public HyxQelModelSizes {
  HyxDeclareClassPool(HyxRootSharedDataQel, 10, hyxqelPoolGEOM)

  // Stands for a stream version or a level that the factory doesn't have.
  static constexpr int NotSet = HyxQelStreamVersion::NotSet;
  static constexpr double UsualResolutionFactor = 1e-9;   // the resolution as a part of the model size

  // With HyxQelScaleNone the factory takes the session's scale. A category that the session doesn't allow raises
  // HyxGeoObInErrorDataQel.
  HyxRootSharedDataQel(HyxQelContainer*, HyxQelScaleCategory);
  // Lets go of the datums and the tables. The tolerance, the counts and the status stay.
  void Clear();
  // The last release clears the data too. It is fatal while a container still points to the data.
  void Release(const void* holder) override;

  // Answers null for a factory that is null or closed.
  static HyxRootSharedDataQel* GetSharedData(const HyxGeoFactory*);
  // Answers the data of the factory that all these objects belong to. It is fatal when there is none such.
  static HyxRootSharedDataQel& GetSharedData(const HyxListPtrHyxIQelObject&);
  // Answers the factory's explicit interface, whichever mode is asked for, and null once the factory is closed.
  HyxGeoFactory* GetFactory(HyxQelMode) const;

  // Sizes. A unit or a model size that is not finite and above 0 raises
  // HyxTalvexInputError::InvalidInputValueLargerThanR. A resolution outside 1e-9 to 1000, and a model size that is
  // below the resolution or above 1e13, raise HyxTalvexInputError::InvalidInputValueBeetweenR. Nothing has changed
  // then.

  const HyxTolerance& GetTolerance() const { return _Tolerance; }
  // Notes how many metres one unit of length is. No geometry changes.
  void SetUnit(double metres);
  // Sets the model size, and a resolution of size * UsualResolutionFactor.
  void SetModelSize(double size) { SetModelSizeAndResolution(size, false, UsualResolutionFactor); }
  // Sets the model size, and an infinite value of ten times as much. The resolution stays with `useCurrentResolution`,
  // and becomes size * factor otherwise. The scale follows the resolution, whether the session allows it or not.
  void SetModelSizeAndResolution(double size, bool useCurrentResolution, double factor);
  // Takes the scale of the category, and the sizes that go with it. It is fatal when the session doesn't allow the
  // category, or when the factory holds objects.
  void SetScaleCategory(HyxQelScaleCategory);
  // Compares as HyxQelSessionTolerances::CompareTolerances does, but answers HyxQelTolerancesNotComparable for null.
  HyxQelTolerancesCompatibility CompareTolerances(const HyxRootSharedDataQel* other, unsigned char raise) const;
  // Raises HyxGeoObInErrorDataQel when the session doesn't allow the category of the scale, and
  // HyxTalvexInputError::InvalidInputValueBeetweenR for a scale without one. `afterRead` is ignored.
  static void CheckSessionCompatibility(double scale, unsigned char afterRead);

  // The datums are the point, the lines and the planes at the origin. The factory holds an internal reference on each.

  // The first request makes all seven, unless one has been set before. Later, a datum that is missing is made when it
  // is asked for. The answer is null for an id that names no datum.
  HyxGeometry* GetDatum(HyxGeoFactory::HyxDatumId);
  // The geometry may be null. One of another factory raises HyxTalvexInputError::ObjectCannotBeReferredTo.
  void SetDatum(HyxGeoFactory::HyxDatumId, HyxGeometry*);
  // Takes the datums that a record links to, in their order. A list without them changes nothing. One with an object of
  // another kind raises HyxTalvexInternalError::CorruptedContainer.
  void TakeDatums(const HyxListPtrHyxIQelObject& links);
  // Lets go of all datums.
  void RemoveDatum();

  // DefineIsDoing notes for good that the model has been given a treatment, and HasBeenDone asks for it.
  void DefineIsDoing(HyxQelFactoryStatus);
  unsigned char HasBeenDone(HyxQelFactoryStatus) const;
  int IsDirtyForMeasure() const { return (_Status & DirtyForMeasure) != 0; }
  void SetDirtyForMeasure() { _Status |= DirtyForMeasure; }
  void ResetDirtyForMeasure() { _Status &= ~DirtyForMeasure; }
  // The factory only keeps this level for others. It is NotSet at first.
  int GetMLCLevel() const { return _MLCLevel; }
  void SetMLCLevel(int level) { _MLCLevel = level; }
  // Holds a reference on the document, which may be null.
  void SetHyxDocument(HyxBaseUnknown* document) { _Document = HyxKeep(document); }

  // The factory keeps keys of kernel attributes, each with a value, in the order of their arrival.

  // A key that is there already keeps its value.
  void AddKernelAttributeKey(int key, int value);
  // A key that isn't there raises HyxTalvexInternalError.
  void RemoveKernelAttributeKey(int key);
  // Answers the key at that index, counted from 0, and gives its value. An index outside the list raises
  // HyxTalvexInternalError.
  int GetKernelAttributeKey(int index, int& value) const;
  int GetNbKernelAttributeKeys() const { return static_cast<int>(_KernelAttributeKeys.size()); }

  // The newest collector notes the objects that become touched. When it is removed, those are untouched again.
  void AddTouchedGC(HyxQelTouchedGarbageCollector*);
  void RemoveTouchedGC(HyxQelTouchedGarbageCollector*);

  // While HyxQelReplayRecord::RecordOnlyFirstLevel is set, the last six recorded runs of outermost topological
  // operators are remembered with the tags that they gave out.
  void StartOperation(HyxQelOperator*);
  void EndOperation(HyxQelOperator*);

  // Its record in a stream, which is that of the root container: HyxRootSharedDataQel_Stream.cpp. Damaged data raises
  // HyxTalvexInternalError::CorruptedContainer.

  void Stream(HyxQelStream&);
  // `links` are the datums, or nothing.
  void UnStream(HyxQelStream&, HyxListPtrHyxIQelObject& links);
  // Answers the sizes in a record that UnStream could read.
  HyxQelModelSizes ReadSizes(HyxQelStream&) const;
  // The form of the oldest version holds the datums and the highest tag only.
  void StreamEra01(HyxQelStream&);
  void UnStreamEra01(HyxQelStream&, HyxListPtrHyxIQelObject& links);
  // The scale stands in the header of the factory's record. ReadHeader checks it against the session.
  void WriteHeader(HyxQelStream&) const;
  void ReadHeader(HyxQelStream&);

  // Makes an atom that stands for the object, which the caller must release. Null is fatal.
  static HyxOGMCoreAtom* CreateAtom(HyxQelObject*, int = 0);
  // Does the same, but answers the atom that the latest selection has for the object, if there is one.
  HyxOGMCoreAtom* FindOrCreateAtom(HyxQelObject&) const;
  void Dump(HyxQelOutput&);

  // Asks loads to keep a copy of the factory's record, and of its light tags, which saves then write again.
  static void SetHistoricalBinary(unsigned char on) { _HistoricalBinary = on; }
  // Keeps the record that was just read: what stands between `start` and the stream's read position.
  void GenerateHistoricalBinary(HyxQelStream&, unsigned long long start);

  enum Status : unsigned {
    StreamCheckMode = 0x3,
    Modified = 0x4,
    CleaningNewerUnused = 0x80,
    UnstreamedOnce = 0x100,
    Unstreamed = 0x300,   // any of these bits
    PartlyLoaded = 0x400,
    ToLoadPartly = 0x800,
    ToLoadFully = 0x1000,
    LightDesignModeInSession = 0x4000,
    WithoutGreyBoxes = 0x200000,   // a save writes as if HyxQelStreamQelImpl::IsGreyBox answered 0
    HasClonableAttributes = 0x800000,
    DirtyForMeasure = 0x1000000,
    MixesInputs = 0x2000000   // a replay says that its operator takes exact and polyhedral inputs together
  };
  unsigned _Status = ToLoadFully;   // the bits of Status, and one for each HyxQelFactoryStatus

  // The factory.
  static std::atomic<unsigned> _SessionBorn;   // how many factories the process has made
  unsigned _FactoryNumber = 0;
  HyxQelContainer* _Container;   // the implicit container; null once that is closed
  int _ContainerCount = 0;
  std::optional<HyxUuid> _Uuid;
  std::array<HyxGeometry*, 7> _Datums = {};

  // While one of these lives, the factory can't be closed: it is being made, saved or loaded.
  struct HeldOpen : HyxScopedValue<int> {
    explicit HeldOpen(HyxRootSharedDataQel& shared) : HyxScopedValue(shared._HeldOpen, shared._HeldOpen + 1) {}
  };
  int _HeldOpen = 0;   // how many of them there are

  // Marks the factory while a model or other objects are loaded into it, which holds it open too.
  struct Loading {
    explicit Loading(HyxRootSharedDataQel& shared) : open(shared), mark(shared._IsBeingLoaded, true) {}
    const HeldOpen open;
    const HyxScopedValue<bool> mark;
  };
  bool _IsBeingLoaded = false;
  int _UnreadLoads = 0;   // how many of these loads have yet to read some of their data; no save can hold that

  // Its objects.
  unsigned _ObjectCount = 0, _TopologyCount = 0;
  int _PersistentCount = 0;
  unsigned _PersistentListCount = 0;
  unsigned _PersistencyStamp = 0;   // grows whenever an object becomes or stops being persistent
  std::unique_ptr<HyxQelHashTableWithAssoc> _GlobalReferences;
  HyxQelTempoULONGPTR* _TemporaryValues = nullptr;   // not owned
  unsigned _TemporaryValueCount = 0;
  struct TouchedCollector {
    HyxQelTouchedGarbageCollector* collector;
    std::unique_ptr<HyxQelObjectHashTable> objects;   // null until an object is touched
  };
  std::vector<TouchedCollector> _TouchedCollectors;
  std::unique_ptr<HyxQelObjectHashTable> _LyingOn, _CorruptedAllowed;
  std::unique_ptr<HyxQelWeakLink> _WeakLink;

  struct Operation {
    unsigned startTag = 0, endTag = 0;   // the highest tag before and after the run
    HyxUnicodeString name;               // of its record
    HyxQelOperator* running = nullptr;   // null once the run has ended
  };
  std::array<Operation, 6> _Operations;
  unsigned _NextOperation = 0;   // the entry that is filled next

  // Tags.
  struct TagBlock {
    unsigned first, last;
  };
  unsigned _MaxTag = 0, _LoadedMaxTag = 0;
  unsigned _InitialMaxTag = 0;     // _MaxTag as the first allocation found it
  std::list<TagBlock> _FreeTags;   // empty while tags count up; the first block begins with the next tag
  std::unique_ptr<HyxQelObjectHashTable> _TagTable;
  std::unique_ptr<HyxQelObjectWithIndexHashTable> _QuickTags;
  HyxQelInjectionTagMap* _LoadTagMap = nullptr;   // not owned; null but for an injection

  // What it belongs to.
  HyxJorDoc* _JorDoc = nullptr;
  HyxQelDocument* _QelDocument = nullptr;
  HyxExtQelGeom* _ExtQelGeom = nullptr;
  HyxQelChain* _Chain = nullptr;
  HyxKept<HyxExtQelReplay> _Replay;
  HyxKept<HyxBaseUnknown> _Document;
  HyxUnicodeString _InitURL;
  HyxQelUpDownStats* _UpDownStats = nullptr;   // owned
  std::unique_ptr<HyxQelDumpExtension> _DumpExtension;
  bool _IsKnownToTopology = false;

  static unsigned char _HistoricalBinary;   // as SetHistoricalBinary has set it

  // The two interfaces that a part document answers for its factory. Each is used only while its name is set.
  static const char *_ClassNameHyxIContainer, *_ClassNameLifeCycleObject;
  static GUID _IIDHyxIContainer, _IIDLifeCycleObject;

protected:
  ~HyxRootSharedDataQel() override;

private:
  struct KernelAttributeKey {
    int key, value;
  };

  struct Record;

  void WriteDatums(HyxQelStream&, bool areThere) const;
  unsigned GetTagToWrite() const;
  unsigned short GetStatusToWrite() const;
  void Take(const Record&);
  HyxQelModelSizes SizesIn(const Record&) const;
  void UnStreamFactoryStatus(unsigned short status);
  HyxGeometry* MakeDatum(HyxGeoFactory::HyxDatumId);
  void ReleaseTables();

  std::vector<KernelAttributeKey> _KernelAttributeKeys;
  int _MLCLevel = NotSet;
  double _scaleInHeader = 0;     // of the record that is being loaded; 0 without one
  bool _hasDatumTable = false;   // a datum has been set since they were last removed
};

// While this is set, a save keeps the numbers of the builds and the level that the factory came with, in place of those
// of this library.
int HyxVdStreamIsKeepingEvolution();
void HyxVdStreamSetKeepingEvolution();
void HyxVdStreamUnsetKeepingEvolution();
