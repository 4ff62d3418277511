#pragma once
#include "HyxGeoFactory.h"
#include "HyxKept.h"
#include "HyxQelFactoryStatus.h"
#include "HyxQelMutex.h"
#include "HyxQelObjectHashTable.h"
#include "HyxQelSessionTolerances.h"
#include "HyxQelStreamControl.h"
#include "HyxQelUnknown.h"
#include "HyxTime.h"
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
class HyxOGMCoreSet;
class HyxQelChain;
class HyxQelCompatibilityData;
class HyxQelContainer;
class HyxQelDocument;
class HyxQelIncrementalStreamGlobalData;
class HyxQelOutput;
class HyxQelTempoULONGPTR;
class HyxQelTouchedGarbageCollector;
class HyxQelWeakLink;

// Bases of what other libraries leave with a factory, which deletes them.
struct HyxQelDumpExtension {
  virtual ~HyxQelDumpExtension() = default;
  virtual void Dump(HyxQelOutput&) const = 0;   // as part of the factory's dump
};
class HyxQelUpDownStats {   // kept by topology
public:
  virtual ~HyxQelUpDownStats() = default;
};

// What belongs to a factory as a whole. Its implicit container makes it, both containers point to it, and the last one
// to close releases it. Its fields are open to the containers and to the code that saves and loads.
class HyxRootSharedDataQel : public HyxQelOwner {
  HyxDeclareClassPool(HyxRootSharedDataQel, 10, hyxqelPoolGEOM)

  // no category: the session's. One that the session doesn't allow raises
  HyxRootSharedDataQel(HyxQelContainer*, HyxQelScaleCategory);
  void Clear();                                // lets go of datums and tables; tolerance, counts and status stay
  void Release(const void* holder) override;   // the last one clears it, and is fatal while a container points to it

  static HyxRootSharedDataQel* GetSharedData(const HyxGeoFactory*);   // null when it has none
  HyxGeoFactory* GetFactory(HyxQelMode) const;   // the explicit one, whatever the mode; null once it is closed

  // Sizes. One that is not finite and above 0, or a resolution outside 1e-9 to 1000, is an input error and changes
  // nothing.
  const HyxTolerance& GetTolerance() const { return _Tolerance; }
  void SetUnit(double metres);
  void SetModelSize(double size) { SetModelSizeAndResolution(size, false, 1e-9); }
  // else the resolution is size * factor
  void SetModelSizeAndResolution(double size, bool useCurrentResolution, double factor);
  void SetScaleCategory(HyxQelScaleCategory);   // fatal when the session doesn't allow it, or once there are objects
  HyxQelTolerancesCompatibility CompareTolerances(const HyxRootSharedDataQel* other, unsigned char raise) const;
  // HyxGeoObInErrorDataQel when the session doesn't allow it
  static void CheckSessionCompatibility(double scale, unsigned char afterRead);

  // The point, lines and planes at the origin, all made at the first request; null for any other id. Each holds an
  // internal reference. One that is missing, because it was set to null or its creation has raised, is made when it is
  // asked for.
  HyxGeometry* GetDatum(HyxGeoFactory::HyxDatumId);
  void SetDatum(HyxGeoFactory::HyxDatumId, HyxGeometry*);
  void RemoveDatum();

  void DefineIsDoing(HyxQelFactoryStatus);
  unsigned char HasBeenDone(HyxQelFactoryStatus) const;
  int IsDirtyForMeasure() const { return (_Status & DirtyForMeasure) != 0; }
  void SetDirtyForMeasure() { _Status |= DirtyForMeasure; }
  void ResetDirtyForMeasure() { _Status &= ~DirtyForMeasure; }
  int GetMLCLevel() const { return _MLCLevel; }
  void SetMLCLevel(int level) { _MLCLevel = level; }
  void SetHyxDocument(HyxBaseUnknown* document) { _Document = HyxKeep(document); }

  void AddKernelAttributeKey(int key, int value);           // a key that is there keeps its value
  void RemoveKernelAttributeKey(int key);                   // absent: internal error 66668
  int GetKernelAttributeKey(int index, int& value) const;   // the key; from 0, else internal error 66669
  int GetNbKernelAttributeKeys() const { return static_cast<int>(_KernelAttributeKeys.size()); }

  // The newest collector keeps the objects that are touched; when it is removed they are untouched again.
  void AddTouchedGC(HyxQelTouchedGarbageCollector*);
  void RemoveTouchedGC(HyxQelTouchedGarbageCollector*);

  // While runs of operators are recorded (HyxQelReplayRecord), the last six are remembered with the tags that they gave
  // out.
  void StartOperation(HyxQelOperator*);
  void EndOperation(HyxQelOperator*);

  // that stands for the object; the reference is the caller's
  static HyxOGMCoreAtom* CreateAtom(HyxQelObject*, int = 0);
  void Dump(HyxQelOutput&);

  // loads keep a copy of the bytes of the factory's record
  static void SetHistoricalBinary(unsigned char on) { _HistoricalBinary = on; }

  enum Status : unsigned {
    StreamCheckMode = 0x3,
    Modified = 0x4,
    CleaningNewerUnused = 0x80,
    Unstreamed = 0x300,
    PartlyLoaded = 0x400,
    CreatedStatus = 0x1000,
    LightDesignModeInSession = 0x4000,
    HasClonableAttributes = 0x800000,
    DirtyForMeasure = 0x1000000
  };
  unsigned _Status = CreatedStatus;   // also a bit for each HyxQelFactoryStatus

  // The factory.
  static std::atomic<unsigned> _SessionBorn;   // how many the process has made
  unsigned _FactoryNumber = 0;
  HyxQelContainer* _Container;   // the implicit one; null once that is closed
  int _ContainerCount = 0;
  HyxQelMutex _Mutex;
  HyxTolerance _Tolerance;
  double _ModelSize = 0, _Infinite = 0;
  double _Unit = 0.001;   // in metres
  std::optional<HyxUuid> _Uuid;
  std::array<HyxGeometry*, 7> _Datums = {};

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
    std::unique_ptr<HyxQelObjectHashTable> objects;   // null until one is touched
  };
  std::vector<TouchedCollector> _TouchedCollectors;
  std::unique_ptr<HyxQelObjectHashTable> _LyingOn, _CorruptedAllowed;
  std::unique_ptr<HyxQelWeakLink> _WeakLink;

  struct Operation {
    unsigned startTag = 0, endTag = 0;   // the highest one, before and after the run
    HyxUnicodeString name;               // of its record
    HyxQelOperator* running = nullptr;   // null once it has ended
  };
  std::array<Operation, 6> _Operations;
  unsigned _NextOperation = 0;   // the entry that is filled next

  // Tags.
  struct TagBlock {
    unsigned first, last;
  };
  unsigned _MaxTag = 0, _LoadedMaxTag = 0;
  unsigned _InitialMaxTag = 0;     // as the first allocation found it
  std::list<TagBlock> _FreeTags;   // empty while tags count up; the first one begins with the next tag
  std::unique_ptr<HyxQelObjectHashTable> _TagTable;
  std::unique_ptr<HyxQelObjectWithIndexHashTable> _QuickTags;
  // from tags in the stream to interfaces, in a load that renumbers; not owned
  HyxQelMapHyxULONGPTR* _LoadTagMap = nullptr;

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

  // Saves and loads. 999 stands for no version.
  static unsigned char _HistoricalBinary;
  unsigned _OldestBuild, _LastBuild, _HighestLevel;
  int _VersionRead = 999, _VersionWritten = 999, _CreationVersion = 999;
  unsigned char _AuthenticatedMode = 1;
  unsigned long long _LastStreamSize = 0;
  HyxTime _ModificationTime;
  HyxQelStreamControl _StreamControl;
  std::unique_ptr<HyxRawCollHyxULONG32> _RemovedTags;
  std::unique_ptr<HyxQelIncrementalStreamGlobalData> _IncrementalData;
  std::unique_ptr<HyxQelCompatibilityData> _Compatibility;
  short _LastChangeSetState = 0;
  HyxOGMCoreSet *_InitialSelection = nullptr, *_LastSaveSelection = nullptr;   // counted

  // The two interfaces that a part document answers for its factory; each counts while its name is set.
  static const char *_ClassNameHyxIContainer, *_ClassNameLifeCycleObject;
  static GUID _IIDHyxIContainer, _IIDLifeCycleObject;

protected:
  ~HyxRootSharedDataQel() override;

private:
  struct KernelAttributeKey {
    int key, value;
  };

  void TakeScale(double scale);
  HyxGeometry* MakeDatum(HyxGeoFactory::HyxDatumId);
  void ReleaseTables();

  std::vector<KernelAttributeKey> _KernelAttributeKeys;
  int _MLCLevel = 999;
  bool _hasDatumTable = false;   // a datum has been set since they were last removed
};
