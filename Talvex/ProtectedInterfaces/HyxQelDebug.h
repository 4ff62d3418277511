#pragma once
#include "HyxBridge.h"
#include "HyxGeoClnIDs.h"
#include "HyxIQelObject.h"
#include "HyxQelEventType.h"
#include "HyxQelFactoryStatus.h"
#include "HyxQelStreamVersion.h"
#include "HyxStream.h"
#include "HyxTolerance.h"
#include <iosfwd>

class HyxBoundedCellsIterator;
class HyxCompareContext;
class HyxCompareGeometry;
class HyxExtQelReplay;
class HyxGeoClnCheckParameter;
class HyxGeoFactoryProtected;
class HyxIQelContainer;
class HyxListPtrHyxCurve;
class HyxListPtrHyxEdgeCurve;
class HyxListPtrHyxPoint;
class HyxListPtrHyxQelLimOfParm;
class HyxListPtrHyxQelObject;
class HyxListPtrHyxQelStream;
class HyxMapVoidToVoid;
class HyxQelChain;
class HyxQelContainer;
class HyxQelGeometryOfFatAble;
class HyxQelGraph;
class HyxQelOutput;
class HyxQelPeriodicityInfo;
class HyxQelStream;
class HyxQelStreamImpl;
class HyxQelTempoULONGPTR;
class HyxQelVersionDefinition;
class HyxSoftwareConfiguration;

// The services that the implementation library, HyxTalvexQel, provides for this one. HyxBridge.h tells how to read a
// row. The first word of a row says what the service does today:
//
//   operation  It does its work.
//   neutral    It is not implemented. It does nothing, leaves its arguments unchanged, and always gives the answer at
//              the end of its row, or 0 or null if the row has none.
//   byHand     Its static function is written by hand, and explained in the class HyxQelDebug.
//
// Where a working service acts on an object or a factory, null raises HyxFatalError as a rule, and an interface that is
// destroyed or has no kernel object raises HyxGeoObInError.
// clang-format off
#define HYX_QEL_SERVICE_TABLE(operation, neutral, byHand)                                                             \
  /* ---- Periodicity marks. For a geometry that has none, GetInfo answers 0 and SetInfo does nothing. */             \
  operation(unsigned char,  HyxQelPeriodicityManager_GetInfo,                                                         \
                            (HyxSurface*, unsigned char inU, HyxQelPeriodicityInfo&))                                 \
  operation(unsigned char,  HyxQelPeriodicityManager_GetInfo, (HyxCurve*, HyxQelPeriodicityInfo&))                    \
  operation(void,           HyxQelPeriodicityManager_SetInfo, (HyxCurve*, HyxQelPeriodicityInfo&))                    \
  operation(void,           HyxQelPeriodicityManager_SetInfo,                                                         \
                            (HyxSurface*, unsigned char inU, HyxQelPeriodicityInfo&))                                 \
                                                                                                                      \
  /* ---- Making factories */                                                                                         \
  /* Makes an explicit factory. Its companion is the implicit container, which holds the objects. */                  \
  operation(void,           NewFactory, (HyxGeoFactory*& factory, HyxQelContainer*& companion, HyxQelScaleCategory))  \
  /* Makes the HyxGeoFactory interface of a root container. */                                                        \
  operation(HyxIQelUnknown*, CreateTIEHyxGeoFactoryHyxGeoFactoryQel, (HyxQelContainer*))                              \
                                                                                                                      \
  /* ---- Small queries and display */                                                                                \
  neutral  (HyxPCurve*,     GetProtectedPCurve, (HyxSurface*, int index))                                             \
  neutral  (long,           GetNumberOfProtectedPCurves, (HyxSurface*))                                               \
  /* Answers the first Cartesian point of the macro point, else its first point, else null. */                        \
  operation(HyxPoint*,      GetBestPoint, (HyxMacroPoint*))                                                           \
  neutral  (HyxQelUnknown_UsageContext, GetUsageContext, (HyxIQelUnknown*), HyxQelUnknownContext)                     \
  neutral  (unsigned,       GetHyxGeometricType, (char* name))                                                        \
  /* Each component runs from 0 to 15. One outside that range is ignored. */                                          \
  operation(void,           PutColor, (HyxIQelObject*, int red, int green, int blue))                                 \
  operation(void,           Show, (HyxIQelObject*))                                                                   \
  operation(void,           NoShow, (HyxIQelObject*))                                                                 \
  operation(int,            IsNoShow, (const HyxIQelObject*))                                                         \
  neutral  (void,           SynchroShow, (HyxGeoFactory*, HyxListPtrHyxIQelObject&))                                  \
  /* Answers whether the equations of the object are locked, and sets the number of locks. */                         \
  operation(unsigned char,  GetLockCount, (HyxIQelObject*, int& count))                                               \
  /* Frees what the object's knot vectors have cached, and answers whether it has a knot vector. */                   \
  operation(unsigned char,  DelKnotVectorOptData, (HyxIQelObject*))                                                   \
  neutral  (unsigned char,  CompactSubd, (HyxGeoFactory*))                                                            \
  /* Prints all that defines the object, and its attributes. */                                                       \
  operation(void,           Dump, (const HyxIQelObject*, HyxQelOutput&))                                              \
  /* Answers an estimate of the memory that the object takes, in bytes. */                                            \
  operation(size_t,         GetSize, (const HyxIQelObject*))                                                          \
  operation(size_t,         GetStaticMemoryBytes, (const HyxIQelObject*))                                             \
  operation(size_t,         GetDynamicMemoryBytes, (const HyxIQelObject*))                                            \
  neutral  (size_t,         GetCumulatedStreamSize, (const HyxListPtrHyxIQelObject&))                                 \
  /* Always answers 1. An object without a colour gives 0, 0, 0. */                                                   \
  operation(int,            GetColor, (const HyxIQelObject*, int& red, int& green, int& blue))                        \
  /* Tells whether there is a developer's display (HyxQelDebugUI.h). */                                               \
  operation(unsigned char,  HyxQelDebugUI, (HyxIQelObject*))                                                          \
                                                                                                                      \
  /* ---- Whole factories */                                                                                          \
  /* Makes a second factory with the same content, which the caller closes. Each copy has the tag of its original. */ \
  operation(void,           Duplicate, (HyxGeoFactory*, HyxGeoFactory*& copy))                                        \
  /* Answers the creation interface, and null for a factory that is null or destroyed. */                             \
  operation(HyxGeoFactoryProtected*, GetProtectedInterface, (HyxGeoFactory*))                                         \
  neutral  (HyxQelOperator*, SetFactoryCurrentOperator, (HyxQelOperator*, HyxGeoFactory*))                            \
  neutral  (HyxBoundedCellsIterator*, SetFactoryCurrentBnddCellIter, (HyxBoundedCellsIterator*, HyxGeoFactory*))      \
  neutral  (int,            SetFactoryCurrentUpDownCallingMethod, (int method, HyxGeoFactory*), -1)                   \
  /* Always answers its argument. */                                                                                  \
  operation(HyxGeoFactory*, IsFactoryVORPA, (HyxGeoFactory*))                                                         \
  /* Answers the highest tag given so far, even if its object has been removed. */                                    \
  operation(unsigned,       GetMaxTag, (HyxGeoFactory*))                                                              \
  neutral  (unsigned char,  CompareFactories, (HyxGeoFactory*, HyxGeoFactory*, HyxListPtrHyxIQelObject&))             \
  neutral  (unsigned char,  CompareExactAndApproxNurbs, (HyxGeoFactory*, HyxGeoFactory*, HyxListPtrHyxIQelObject&))   \
  neutral  (unsigned char,  CompareExactAndApproxPNurbs, (HyxGeoFactory*, HyxGeoFactory*, HyxListPtrHyxIQelObject&))  \
                                                                                                                      \
  /* ---- Creating, saving, loading and closing */                                                                    \
  /* Saves the persistent objects. With `all`, and in HyxSaveQelContainer, explicit ones first become persistent. */  \
  operation(void,           Save, (const HyxGeoFactory*, const char* path, int all, int version))                     \
  byHand   (void,           Load, (const char* path, HyxGeoFactory*& loaded, unsigned char light, int* status))       \
  operation(HyxGeoFactory*, HyxCreateQelContainer, (HyxQelScaleCategory, double unit))                                \
  operation(HyxGeoFactory*, HyxLoadQelContainer, (std::istream&, const HyxQelVersionDefinition** versionRead))        \
  operation(HyxGeoFactory*, QelLoadRootContainer,                                                                     \
                            (HyxQelStream&, const HyxQelVersionDefinition** versionRead, unsigned char light))        \
  operation(HRESULT,        HyxSaveQelContainer, (const HyxGeoFactory*, HyxQelStream&), E_FAIL)                       \
  operation(void,           HyxSaveQelContainer, (const HyxGeoFactory*, std::ostream&, int version))                  \
  operation(int,            IsIncrementalStreamActivated, ())                                                         \
  operation(int,            IsIncrementalStreamTraceActivated, ())                                                    \
  neutral  (int,            IsIncrementalStreamTest, ())                                                              \
  neutral  (int,            GetIncrementalStreamTestMode, (unsigned char))                                            \
  operation(void,           SetIncrementalStreamActivated, ())                                                        \
  /* Loads a chain of saves. The version is that of the newest stream, and the last argument has no effect. */        \
  operation(HyxGeoFactory*, QelIncrementalLoadRootContainer,                                                          \
                            (HyxListPtrHyxQelStream& oldestFirst, const HyxQelVersionDefinition** versionRead,        \
                             unsigned char))                                                                          \
  byHand   (HRESULT,        QelIncrementalSaveContainer,                                                              \
                            (const HyxGeoFactory*, HyxQelStream&, int version, int), E_FAIL)                          \
  /* HyxRootContainerQel explains it. Answers E_FAIL when there is no chain to check. */                              \
  operation(HRESULT,        CheckIncrementalStream, (const HyxGeoFactory*, HyxQelOperator*), E_FAIL)                  \
  /* Marks the object as modified and tells the subscribers. Always answers 0. */                                     \
  operation(long,           SetWasModified, (HyxIQelObject*))                                                         \
  operation(void,           HyxCloseQelContainer, (HyxGeoFactory*))                                                   \
  neutral  (unsigned char,  AddParamToPOEC,                                                                           \
                            (HyxPointOnEdgeCurve*, int count, HyxCurve**, double* parameters, int* arcs))             \
  operation(void,           StreamObject, (HyxIQelObject*, HyxQelStream&))                                            \
                                                                                                                      \
  /* ---- The contents of a factory */                                                                                \
  /* Appends the objects that no other refers to. A type of 0 stands for any. */                                      \
  operation(void,           GetFederators,                                                                            \
                            (HyxGeoFactory*, HyxListPtrHyxIQelObject& federators, unsigned type,                      \
                             unsigned implicitToo))                                                                   \
  neutral  (unsigned char,  GetNewObjectLeaks,                                                                        \
                            (HyxGeoFactory*, const HyxListPtrHyxIQelObject&, HyxListPtrHyxIQelObject&,                \
                             HyxListPtrHyxIQelObject&))                                                               \
  neutral  (unsigned char,  GetNotPersistent, (HyxGeoFactory*, HyxListPtrHyxIQelObject&, HyxListPtrHyxIQelObject&))   \
  neutral  (unsigned char,  GetUselessComponent,                                                                      \
                            (HyxGeoFactory*, HyxListPtrHyxIQelObject&, HyxListPtrHyxIQelObject&, unsigned char))      \
  neutral  (void,           PurgeNonPersistent, (int))                                                                \
  operation(unsigned,       GetQelBuildVersion, (HyxIQelContainer*), 0xFFFFFFFF)                                      \
  neutral  (void,           UnlinkUselessGeometry, (HyxTopology*, HyxQelEventType, HyxPoint*, unsigned char))         \
  neutral  (int,            CheckUpwardLinksIsOn, ())                                                                 \
  neutral  (int,            CheckUpwardLinksTemporaryChange, (int on))                                                \
  neutral  (void,           WriteContainer, (HyxIQelObject*, const char*))                                            \
  neutral  (void,           WriteContainer, (HyxIQelContainer*, const char*))                                         \
  neutral  (void,           HyxTopRibNupletCell, (HyxCell*, int))                                                     \
  /* Takes an internal reference if `up` is set, and gives one back if not. `removed` may be null. */                 \
  operation(void,           IncDecUseCount,                                                                           \
                            (HyxIQelObject*, int up, unsigned& count, unsigned char removeIfUnused,                   \
                             unsigned char* removed))                                                                 \
  /* A removable object goes with its last internal reference. `*removed` is always set to 0. */                      \
  operation(void,           SetRemovable, (HyxIQelObject*, unsigned char removable, unsigned char* removed))          \
  neutral  (HyxIQelObject*, hyxvditf, (HyxIQelObject*), first)                                                        \
  neutral  (void,           SynchronizeExplicitWithNullUseCount, (HyxGeoFactory*))                                    \
  /* Gives objects of the factory the tags of those that they are images of. The map leads from these to the images. */\
  operation(void,           SynchronizeTags, (HyxGeoFactory*, HyxMapVoidToVoid* images))                              \
  operation(void,           DetachFactoryFromReplay, (HyxGeoFactory*, HyxExtQelReplay*))                              \
  operation(void,           DetachFactoryFromChain, (HyxGeoFactory*, HyxQelChain*))                                   \
  neutral  (int,            CheckCurveActive, ())                                                                     \
  neutral  (int,            CheckEdgeCurveActive, ())                                                                 \
  neutral  (int,            CheckPOECActive, ())                                                                      \
  operation(HyxQelTempoULONGPTR*, HyxQelTempoULONGPTR_Create, (HyxGeoFactory*))                                       \
  /* The factories of a session are numbered from 1. */                                                               \
  operation(unsigned,       GetSessionIdNumber, (HyxGeoFactory*))                                                     \
  operation(int,            GetLastStreamVersion, (HyxGeoFactory*), HyxQelDebug::DefaultVersion)                      \
  /* Replaces the contents of `dependancies` by the objects and all that they depend on, each once. */                \
  operation(void,           GetAllDependancies,                                                                       \
                            (HyxListPtrHyxIQelObject& objects, HyxListPtrHyxIQelObject& dependancies))                \
  neutral  (void,           GetMaxLimOfParms, (HyxListPtrHyxIQelObject&, unsigned char, HyxListPtrHyxQelLimOfParm&))  \
  neutral  (void,           GetAllGeometricRep, (HyxPoint*, HyxListPtrHyxPoint&))                                     \
  neutral  (void,           GetAllGeometricRep, (HyxCurve*, HyxListPtrHyxCurve&))                                     \
  /* Sets a status of the factory. */                                                                                 \
  operation(void,           DefineIsDoing, (HyxGeoFactory*, HyxQelFactoryStatus))                                     \
  /* Answers whether that status of the factory is set. */                                                            \
  operation(unsigned char,  HasBeenDone, (HyxGeoFactory*, HyxQelFactoryStatus), 1)                                    \
                                                                                                                      \
  /* ---- Statistics, the cleaner, graphs and text */                                                                 \
  neutral  (void,           DumpStatsGeometricTypes, (HyxListPtrHyxQelObject&, HyxQelOutput&))                        \
  neutral  (void,           DumpStaticSharpnessDataGeom, (HyxGeometry*, char*, HyxQelOutput&))                        \
  neutral  (void,           QelCleanerCheckSelectRuleBegin, (HyxGeoClnIDs::RuleID, HyxGeoClnCheckParameter*))         \
  neutral  (void,           QelCleanerCheckSelectRuleAdd, (HyxGeoClnIDs::RuleID, HyxGeoClnCheckParameter*))           \
  neutral  (void,           QelCleanerSpecificCheck, (HyxIQelObject*, const char*))                                   \
  neutral  (unsigned char,  SimplifyEdgeCurve,                                                                        \
                            (HyxSoftwareConfiguration*, HyxQelGeometryOfFatAble*, HyxEdgeCurve**, short*,             \
                             unsigned char*, HyxPointOnEdgeCurve**, HyxPointOnEdgeCurve**, unsigned char*,            \
                             unsigned char*, unsigned char*))                                                         \
  /* Adds an object with all that it depends on, or all objects of a factory. */                                      \
  operation(void,           BuildGraph, (HyxQelGraph*, HyxIQelUnknown*))                                              \
  /* Lists all objects of the factory, in the order of their creation, in a map that the caller deletes. */           \
  operation(void,           GetContents, (HyxGeoFactory*, HyxMapVoidToVoid*& objects))                                \
  /* Tells whether the test conversion into polyhedral bodies copies the object as it is. All geometry is copied. */  \
  operation(unsigned char,  IsToBeCloned, (HyxIQelObject*))                                                           \
  operation(void,           GetDump, (HyxIQelObject*, HyxUnicodeString& dump))                                        \
                                                                                                                      \
  /* ---- The implementation of a stream, with one row for each constructor of HyxQelStream */                        \
  operation(HyxQelStreamImpl*, CreateHyxQelStreamImpl, (HyxStream&, unsigned long long size, HyxQelStream* owner))    \
  operation(HyxQelStreamImpl*, CreateHyxQelStreamImpl,                                                                \
                            (HyxStream&, HyxQelStreamType, unsigned char flag, HyxQelStream* owner))                  \
  operation(HyxQelStreamImpl*, CreateHyxQelStreamImpl,                                                                \
                            (unsigned long long size, HyxQelStreamType, unsigned char flag, HyxQelStream* owner))     \
  operation(HyxQelStreamImpl*, CreateHyxQelStreamImpl,                                                                \
                            (char* path, HyxQelStreamType, unsigned char flag, HyxQelStream* owner))                  \
  operation(HyxQelStreamImpl*, CreateHyxQelStreamImpl, (std::istream&, HyxQelStream* owner))                          \
  operation(HyxQelStreamImpl*, CreateHyxQelStreamImpl,                                                                \
                            (std::ostream&, unsigned long long size, unsigned char flag, HyxQelStream* owner))        \
  operation(HyxQelStreamImpl*, CreateHyxQelStreamImpl, (void* bytes, unsigned long long length, HyxQelStream* owner)) \
  operation(HyxQelStreamImpl*, CreateHyxQelStreamImpl, (HyxQelStream* owner))                                         \
                                                                                                                      \
  /* ---- Sharpness, comparison, and polyhedral and implicit geometry */                                              \
  neutral  (void,           TransferSharpness, (HyxListPtrHyxEdgeCurve&, HyxEdgeCurve&))                              \
  neutral  (HyxCompareGeometry*, CreateCompareGeometry, (HyxCompareContext*))                                         \
  neutral  (unsigned char,  IsGMPolyObject, (HyxIQelObject*))                                                         \
  neutral  (unsigned char,  Is_MixedPolyExactInputs_Allowed, (HyxQelOperator*))                                       \
  neutral  (unsigned char,  IsGMImplicitSurfaceObject, (HyxIQelObject*))
// clang-format on

// Expands the table for the macros of HyxBridge.h, which treat working and neutral services alike.
#define HYX_QEL_SERVICES(operation, byHand) HYX_QEL_SERVICE_TABLE(operation, operation, byHand)

// The way to the implementation library, which is found by name at the first call. Each row of HYX_QEL_SERVICE_TABLE is
// a static function of this class. If the library is missing, every service is neutral.
//
// That library derives one object from this class. If several are made, the first one serves.
class HyxQelDebug {
public:
  // Stands for the version that models are saved in.
  static constexpr int DefaultVersion = HyxQelStreamVersion::NotSet;

  HYX_QEL_SERVICES(HYX_BRIDGE_FORWARDER, HYX_BRIDGE_NOTHING)

  // Not implemented: it always answers 0, like the form that takes a list.
  static size_t GetCumulatedStreamSize(const HyxIQelObject*);

  // Loads a file into a new factory. `status`, which may be null, gets 0. If there is no such file, or the load fails,
  // `loaded` is null and the status 1.
  static void Load(const char* path, HyxGeoFactory*& loaded, unsigned char light, int* status);

  // Creates a factory with the scale of the session. `unit` is its unit of length in metres.
  static HyxGeoFactory* HyxCreateQelContainer(double unit) { return HyxCreateQelContainer(HyxQelScaleNone, unit); }

  // Saves what has changed since the last call for that factory. The streams form a chain, which
  // QelIncrementalLoadRootContainer loads. Explicit objects first become persistent. A null factory answers E_FAIL, and
  // one that is partly loaded is refused.
  //
  // Each save needs a stream and a file of its own. Any other save that replaces one of these files succeeds, but then
  // the chain can't be loaded, nor can the next save of changes.
  //
  // The first save of a factory is whole, and begins its chain. A loaded factory is a new one, so its saves can't be
  // loaded together with those that it comes from: put them into a new folder. Later, load only the newest folder that
  // has a first save, and delete an older one only after that save.
  //
  // A save is also whole after HyxQelContainer::TassTags, which gives the objects new tags, and when there was no
  // memory to note a change. The answer is S_OK either way, but after a whole save this is 1 (HyxRootSharedDataQel.h,
  // HyxQelIncrementalStreamGlobalData.h):
  //
  //   HyxRootSharedDataQel::GetSharedData(factory)->_IncrementalData->GetNumberOfIncrementalSave()
  static HRESULT QelIncrementalSaveContainer(const HyxGeoFactory*, HyxQelStream&, int version);

  // While EventsOnImplicit is not 0, HyxQelEventCallback also hears of implicit objects, in all factories.
  static int EventsOnImplicit;
  static void ActivateImplicitEvents() { EventsOnImplicit = 1; }
  static void DesactivateImplicitEvents() { EventsOnImplicit = 0; }

  // A switch for other libraries. This one doesn't read it.
  static int TraceOn;

  // Answers null if the implementation library is missing.
  static HyxQelDebug* GetQelImplement() { return _NQel.Get(); }

protected:
  HyxQelDebug();
  virtual ~HyxQelDebug();
  HYX_QEL_SERVICES(HYX_BRIDGE_VIRTUAL, HYX_BRIDGE_VIRTUAL)

private:
  static HyxBridge<HyxQelDebug> _NQel;
};
