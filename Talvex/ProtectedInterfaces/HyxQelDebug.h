#pragma once
#include "HyxBridge.h"
#include "HyxGeoClnIDs.h"
#include "HyxIQelObject.h"
#include "HyxQelEventType.h"
#include "HyxQelFactoryStatus.h"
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

// What the implementation library, HyxTalvexQel, does for this one. HyxBridge.h tells how to read the list.
// clang-format off
#define HYX_QEL_SERVICES(operation, byHand)                                                                                                  \
  /* periodicity marks */                                                                                                                    \
  operation(unsigned char, HyxQelPeriodicityManager_GetInfo, (HyxSurface*, unsigned char inU, HyxQelPeriodicityInfo&))                       \
  operation(unsigned char, HyxQelPeriodicityManager_GetInfo, (HyxCurve*, HyxQelPeriodicityInfo&))                                            \
  operation(void, HyxQelPeriodicityManager_SetInfo, (HyxCurve*, HyxQelPeriodicityInfo&))                                                     \
  operation(void, HyxQelPeriodicityManager_SetInfo, (HyxSurface*, unsigned char inU, HyxQelPeriodicityInfo&))                                \
  /* making factories */                                                                                                                     \
  operation(void, NewFactory, (HyxGeoFactory*& factory, HyxQelContainer*& companion, HyxQelScaleCategory))                                   \
  operation(HyxIQelUnknown*, CreateTIEHyxGeoFactoryHyxGeoFactoryQel, (HyxQelContainer*))                                                     \
  /* small queries and display */                                                                                                            \
  operation(HyxPCurve*, GetProtectedPCurve, (HyxSurface*, int index))                                                                        \
  operation(long, GetNumberOfProtectedPCurves, (HyxSurface*))                                                                                \
  operation(HyxPoint*, GetBestPoint, (HyxMacroPoint*))                                                                                       \
  operation(HyxQelUnknown_UsageContext, GetUsageContext, (HyxIQelUnknown*), HyxQelUnknownContext)                                            \
  operation(unsigned, GetHyxGeometricType, (char* name))                                                                                     \
  operation(void, PutColor, (HyxIQelObject*, int red, int green, int blue))                                                                  \
  operation(void, Show, (HyxIQelObject*))                                                                                                    \
  operation(void, NoShow, (HyxIQelObject*))                                                                                                  \
  operation(int, IsNoShow, (const HyxIQelObject*))                                                                                           \
  operation(void, SynchroShow, (HyxGeoFactory*, HyxListPtrHyxIQelObject&))                                                                   \
  operation(unsigned char, GetLockCount, (HyxIQelObject*, int& count))                                                                       \
  operation(unsigned char, DelKnotVectorOptData, (HyxIQelObject*))                                                                           \
  operation(unsigned char, CompactSubd, (HyxGeoFactory*))                                                                                    \
  operation(void, Dump, (const HyxIQelObject*, HyxQelOutput&))                                                                               \
  operation(size_t, GetSize, (const HyxIQelObject*))                                                                                         \
  operation(size_t, GetStaticMemoryBytes, (const HyxIQelObject*))                                                                            \
  operation(size_t, GetDynamicMemoryBytes, (const HyxIQelObject*))                                                                           \
  operation(size_t, GetCumulatedStreamSize, (const HyxListPtrHyxIQelObject&))                                                                \
  operation(int, GetColor, (const HyxIQelObject*, int& red, int& green, int& blue))                                                          \
  operation(unsigned char, HyxQelDebugUI, (HyxIQelObject*))                                                                                  \
  /* whole factories */                                                                                                                      \
  operation(void, Duplicate, (HyxGeoFactory*, HyxGeoFactory*& copy))                                                                         \
  operation(HyxGeoFactoryProtected*, GetProtectedInterface, (HyxGeoFactory*))                                                                \
  operation(HyxQelOperator*, SetFactoryCurrentOperator, (HyxQelOperator*, HyxGeoFactory*))                                                   \
  operation(HyxBoundedCellsIterator*, SetFactoryCurrentBnddCellIter, (HyxBoundedCellsIterator*, HyxGeoFactory*))                             \
  operation(int, SetFactoryCurrentUpDownCallingMethod, (int method, HyxGeoFactory*), -1)                                                     \
  operation(HyxGeoFactory*, IsFactoryVORPA, (HyxGeoFactory*))                                                                                \
  operation(unsigned, GetMaxTag, (HyxGeoFactory*))                                                                                           \
  operation(unsigned char, CompareFactories, (HyxGeoFactory*, HyxGeoFactory*, HyxListPtrHyxIQelObject&))                                     \
  operation(unsigned char, CompareExactAndApproxNurbs, (HyxGeoFactory*, HyxGeoFactory*, HyxListPtrHyxIQelObject&))                           \
  operation(unsigned char, CompareExactAndApproxPNurbs, (HyxGeoFactory*, HyxGeoFactory*, HyxListPtrHyxIQelObject&))                          \
  /* create, save, load, close */                                                                                                            \
  operation(void, Save, (const HyxGeoFactory*, const char* path, int all, int version))                                                      \
  byHand   (void, Load, (const char* path, HyxGeoFactory*& loaded, unsigned char light, int* status))                                        \
  operation(HyxGeoFactory*, HyxCreateQelContainer, (HyxQelScaleCategory, double unit))                                                       \
  operation(HyxGeoFactory*, HyxLoadQelContainer, (std::istream&, const HyxQelVersionDefinition** versionRead))                               \
  operation(HyxGeoFactory*, QelLoadRootContainer, (HyxQelStream&, const HyxQelVersionDefinition** versionRead, unsigned char light))         \
  operation(HRESULT, HyxSaveQelContainer, (const HyxGeoFactory*, HyxQelStream&), E_FAIL)                                                     \
  operation(void, HyxSaveQelContainer, (const HyxGeoFactory*, std::ostream&, int version))                                                   \
  operation(int, IsIncrementalStreamActivated, ())                                                                                           \
  operation(int, IsIncrementalStreamTraceActivated, ())                                                                                      \
  operation(int, IsIncrementalStreamTest, ())                                                                                                \
  operation(int, GetIncrementalStreamTestMode, (unsigned char))                                                                              \
  operation(void, SetIncrementalStreamActivated, ())                                                                                         \
  operation(HyxGeoFactory*, QelIncrementalLoadRootContainer,                                                                                 \
            (HyxListPtrHyxQelStream& oldestFirst, const HyxQelVersionDefinition** versionRead, unsigned char))                               \
  byHand   (HRESULT, QelIncrementalSaveContainer, (const HyxGeoFactory*, HyxQelStream&, int version, int), E_FAIL)                           \
  operation(HRESULT, CheckIncrementalStream, (const HyxGeoFactory*, HyxQelOperator*), E_FAIL)                                                \
  operation(long, SetWasModified, (HyxIQelObject*))                                                                                          \
  operation(void, HyxCloseQelContainer, (HyxGeoFactory*))                                                                                    \
  operation(unsigned char, AddParamToPOEC, (HyxPointOnEdgeCurve*, int count, HyxCurve**, double* parameters, int* arcs))                     \
  operation(void, StreamObject, (HyxIQelObject*, HyxQelStream&))                                                                             \
  /* contents of a factory */                                                                                                                \
  operation(void, GetFederators, (HyxGeoFactory*, HyxListPtrHyxIQelObject&, unsigned type, unsigned implicitToo))                            \
  operation(unsigned char, GetNewObjectLeaks,                                                                                                \
            (HyxGeoFactory*, const HyxListPtrHyxIQelObject&, HyxListPtrHyxIQelObject&, HyxListPtrHyxIQelObject&))                            \
  operation(unsigned char, GetNotPersistent, (HyxGeoFactory*, HyxListPtrHyxIQelObject&, HyxListPtrHyxIQelObject&))                           \
  operation(unsigned char, GetUselessComponent, (HyxGeoFactory*, HyxListPtrHyxIQelObject&, HyxListPtrHyxIQelObject&, unsigned char))         \
  operation(void, PurgeNonPersistent, (int))                                                                                                 \
  operation(unsigned, GetQelBuildVersion, (HyxIQelContainer*), 0xFFFFFFFF)                                                                   \
  operation(void, UnlinkUselessGeometry, (HyxTopology*, HyxQelEventType, HyxPoint*, unsigned char))                                          \
  operation(int, CheckUpwardLinksIsOn, ())                                                                                                   \
  operation(int, CheckUpwardLinksTemporaryChange, (int on))                                                                                  \
  operation(void, WriteContainer, (HyxIQelObject*, const char*))                                                                             \
  operation(void, WriteContainer, (HyxIQelContainer*, const char*))                                                                          \
  operation(void, HyxTopRibNupletCell, (HyxCell*, int))                                                                                      \
  operation(void, IncDecUseCount, (HyxIQelObject*, int up, unsigned& count, unsigned char removeIfUnused, unsigned char* removed))           \
  operation(void, SetRemovable, (HyxIQelObject*, unsigned char removable, unsigned char* removed))                                           \
  operation(HyxIQelObject*, hyxvditf, (HyxIQelObject*), first)                                                                               \
  operation(void, SynchronizeExplicitWithNullUseCount, (HyxGeoFactory*))                                                                     \
  operation(void, SynchronizeTags, (HyxGeoFactory*, HyxMapVoidToVoid*))                                                                      \
  operation(void, DetachFactoryFromReplay, (HyxGeoFactory*, HyxExtQelReplay*))                                                               \
  operation(void, DetachFactoryFromChain, (HyxGeoFactory*, HyxQelChain*))                                                                    \
  operation(int, CheckCurveActive, ())                                                                                                       \
  operation(int, CheckEdgeCurveActive, ())                                                                                                   \
  operation(int, CheckPOECActive, ())                                                                                                        \
  operation(HyxQelTempoULONGPTR*, HyxQelTempoULONGPTR_Create, (HyxGeoFactory*))                                                              \
  operation(unsigned, GetSessionIdNumber, (HyxGeoFactory*))                                                                                  \
  operation(int, GetLastStreamVersion, (HyxGeoFactory*), HyxQelDebug::DefaultVersion)                                                        \
  operation(void, GetAllDependancies, (HyxListPtrHyxIQelObject& objects, HyxListPtrHyxIQelObject& dependancies))                             \
  operation(void, GetMaxLimOfParms, (HyxListPtrHyxIQelObject&, unsigned char, HyxListPtrHyxQelLimOfParm&))                                   \
  operation(void, GetAllGeometricRep, (HyxPoint*, HyxListPtrHyxPoint&))                                                                      \
  operation(void, GetAllGeometricRep, (HyxCurve*, HyxListPtrHyxCurve&))                                                                      \
  operation(void, DefineIsDoing, (HyxGeoFactory*, HyxQelFactoryStatus))                                                                      \
  operation(unsigned char, HasBeenDone, (HyxGeoFactory*, HyxQelFactoryStatus), 1)                                                            \
  /* statistics, cleaner, graph and text */                                                                                                  \
  operation(void, DumpStatsGeometricTypes, (HyxListPtrHyxQelObject&, HyxQelOutput&))                                                         \
  operation(void, DumpStaticSharpnessDataGeom, (HyxGeometry*, char*, HyxQelOutput&))                                                         \
  operation(void, QelCleanerCheckSelectRuleBegin, (HyxGeoClnIDs::RuleID, HyxGeoClnCheckParameter*))                                          \
  operation(void, QelCleanerCheckSelectRuleAdd, (HyxGeoClnIDs::RuleID, HyxGeoClnCheckParameter*))                                            \
  operation(void, QelCleanerSpecificCheck, (HyxIQelObject*, const char*))                                                                    \
  operation(unsigned char, SimplifyEdgeCurve,                                                                                                \
            (HyxSoftwareConfiguration*, HyxQelGeometryOfFatAble*, HyxEdgeCurve**, short*, unsigned char*, HyxPointOnEdgeCurve**,             \
             HyxPointOnEdgeCurve**, unsigned char*, unsigned char*, unsigned char*))                                                         \
  operation(void, BuildGraph, (HyxQelGraph*, HyxIQelUnknown*))                                                                               \
  operation(void, GetContents, (HyxGeoFactory*, HyxMapVoidToVoid*&))                                                                         \
  operation(void, GetDump, (HyxIQelObject*, HyxUnicodeString&))                                                                              \
  /* one for each constructor of HyxQelStream */                                                                                             \
  operation(HyxQelStreamImpl*, CreateHyxQelStreamImpl, (HyxStream&, unsigned long long, HyxQelStream* owner))                                \
  operation(HyxQelStreamImpl*, CreateHyxQelStreamImpl, (HyxStream&, HyxQelStreamType, unsigned char, HyxQelStream* owner))                   \
  operation(HyxQelStreamImpl*, CreateHyxQelStreamImpl, (unsigned long long, HyxQelStreamType, unsigned char, HyxQelStream* owner))           \
  operation(HyxQelStreamImpl*, CreateHyxQelStreamImpl, (char* path, HyxQelStreamType, unsigned char, HyxQelStream* owner))                   \
  operation(HyxQelStreamImpl*, CreateHyxQelStreamImpl, (std::istream&, HyxQelStream* owner))                                                 \
  operation(HyxQelStreamImpl*, CreateHyxQelStreamImpl, (std::ostream&, unsigned long long, unsigned char, HyxQelStream* owner))              \
  operation(HyxQelStreamImpl*, CreateHyxQelStreamImpl, (void* bytes, unsigned long long length, HyxQelStream* owner))                        \
  operation(HyxQelStreamImpl*, CreateHyxQelStreamImpl, (HyxQelStream* owner))                                                                \
  /* sharpness, comparison, polyhedral and implicit geometry */                                                                              \
  operation(void, TransferSharpness, (HyxListPtrHyxEdgeCurve&, HyxEdgeCurve&))                                                               \
  operation(HyxCompareGeometry*, CreateCompareGeometry, (HyxCompareContext*))                                                                \
  operation(unsigned char, IsGMPolyObject, (HyxIQelObject*))                                                                                 \
  operation(unsigned char, Is_MixedPolyExactInputs_Allowed, (HyxQelOperator*))                                                               \
  operation(unsigned char, IsGMImplicitSurfaceObject, (HyxIQelObject*))
// clang-format on

// The facade of the implementation library, which is found by name at the first call. Each operation of the list is a
// static function here. That library's one services object derives from this class; of several, the first one made
// serves.
class HyxQelDebug {
public:
  static constexpr int DefaultVersion = 999;   // stands for the version that models are saved in

  HYX_QEL_SERVICES(HYX_BRIDGE_FORWARDER, HYX_BRIDGE_NOTHING)
  static size_t GetCumulatedStreamSize(const HyxIQelObject*);
  // null unless it succeeds
  static void Load(const char* path, HyxGeoFactory*& loaded, unsigned char light, int* status);
  static HyxGeoFactory* HyxCreateQelContainer(double unit) { return HyxCreateQelContainer(HyxQelScaleNone, unit); }
  static HRESULT QelIncrementalSaveContainer(const HyxGeoFactory*, HyxQelStream&, int version);

  static int EventsOnImplicit;   // not 0: implicit objects send events too
  static void ActivateImplicitEvents() { EventsOnImplicit = 1; }
  static void DesactivateImplicitEvents() { EventsOnImplicit = 0; }
  static int TraceOn;   // for other libraries

  static HyxQelDebug* GetQelImplement() { return _NQel.Get(); }   // null without the library

protected:
  HyxQelDebug();
  virtual ~HyxQelDebug();
  HYX_QEL_SERVICES(HYX_BRIDGE_VIRTUAL, HYX_BRIDGE_VIRTUAL)

private:
  static HyxBridge<HyxQelDebug> _NQel;
};
