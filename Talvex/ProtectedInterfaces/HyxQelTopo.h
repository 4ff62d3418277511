#pragma once
#include "HyxBridge.h"
#include "HyxGeoFactory.h"
#include "HyxQelEventType.h"

class HyxGeoFactoryQel;
class HyxListPtrHyxIQelUnknown;
class HyxListPtrHyxQelDbgPoseSur;
class HyxListPtrHyxQelGeometryOfFatAble;
class HyxListPtrHyxQelLimOfParm;
class HyxMathFunctionGeneral;
class HyxMathFunctionX;
class HyxMathFunctionXY;
class HyxMathStream;
class HyxQelContainer;
class HyxQelGeometryOfFatAble;
class HyxQelHashTable;
class HyxQelJournalList;
class HyxQelObjectHashTable;
class HyxQelOutput;
class HyxQelQueryManager;
class HyxQelSharpnessData;
class HyxQelStream;
class HyxRootContainerQel;
class HyxSoftwareConfiguration;

// What a topology library does for this one. HyxBridge.h tells how to read the list.
// clang-format off
#define HYX_TOPOLOGY_SERVICES(operation, byHand)                                                                                             \
  operation(HyxBody*, CreateBody, (HyxGeoFactoryQel*, int, const char*, const char*, int))                                                   \
  operation(void, CheckActivation, ())                                                                                                       \
  operation(void, Remove, (HyxGeoFactoryQel*, HyxBody*, HyxTopData&))                                                                        \
  operation(void, CommonRemove,                                                                                                              \
            (HyxGeoFactoryQel*, HyxTopology*, HyxIQelContainer::HyxRemovingDependancies, HyxQelJournalList*, HyxSoftwareConfiguration*))     \
  operation(unsigned char, GetUselessPoecPCurve, (HyxGeoFactory*, HyxListPtrHyxIQelObject&, HyxListPtrHyxIQelObject&, unsigned char))        \
  operation(void, DumpFatDetailedDiagnosis, (HyxQelOutput&, HyxListPtrHyxQelLimOfParm*))                                                     \
  operation(void, DumpFatDetailedDiagnosis, (HyxQelOutput&, HyxListPtrHyxQelGeometryOfFatAble*, unsigned))                                   \
  operation(unsigned char, SimplifyEdgeCurve,                                                                                                \
            (HyxSoftwareConfiguration*, HyxQelGeometryOfFatAble*, HyxEdgeCurve**, short*, unsigned char*, HyxPointOnEdgeCurve**,             \
             HyxPointOnEdgeCurve**, unsigned char*, unsigned char*, unsigned char*))                                                         \
  operation(void, SetCleanerReplaceModeDefinition, (HyxQelObject*, short))                                                                   \
  operation(void, RemoveRootContents, (HyxRootContainerQel*, unsigned char closing))                                                         \
  byHand   (void, BetweenStreamAndMemory, (HyxQelContainer*, HyxQelObject*, HyxQelStream&, HyxQelEventType))                                 \
  operation(void, CheckLyingOnAfterUnStream, (HyxRootContainerQel*, HyxQelObjectHashTable*, HyxQelStream&))                                  \
  byHand   (void, StreamLyingOnData, (HyxRootContainerQel*, HyxQelObjectHashTable*, HyxQelStream&))                                          \
  byHand   (void, UnStreamLyingOnData, (HyxRootContainerQel*, HyxQelObjectHashTable*, HyxQelStream&, unsigned count, unsigned char))         \
  byHand   (void, StreamSharpnessData, (HyxRootContainerQel*, HyxQelObjectHashTable*, HyxQelStream&))                                        \
  byHand   (void, UnStreamSharpnessData,                                                                                                     \
            (HyxRootContainerQel*, HyxQelObjectHashTable*, HyxQelHashTable**, HyxQelStream&, unsigned count, unsigned char))                 \
  operation(unsigned char, IsActive, (HyxTopology*, HyxBody*))                                                                               \
  byHand   (short, IsOutsideAnySubdSession, (), 1)                                                                                           \
  operation(void, DbgPoseSur, (HyxQelContainer*, short forget))                                                                              \
  operation(void, DumpDbgPoseSur, (HyxQelOutput&, HyxQelContainer*))                                                                         \
  operation(void, GetLyingOnLinks, (HyxCell*, HyxListPtrHyxQelDbgPoseSur*))                                                                  \
  operation(unsigned, DumpLyingOnLinks, (HyxCell*, HyxQelOutput&, HyxListPtrHyxQelDbgPoseSur*, unsigned*, unsigned*))                        \
  byHand   (HyxQelSharpnessData*, GetStaticSharpnessData, (HyxCell*, int&, int&, HyxQelOutput*))                                             \
  operation(void, DumpStaticSharpnessDataTopo, (HyxCell*, char*, HyxQelOutput&))                                                             \
  operation(void, HyxVdTopology_UpDown_Traces, (int, int))                                                                                   \
  operation(void, DumpUpDownStats, (HyxQelContainer*, HyxQelOutput&))                                                                        \
  operation(unsigned char, FullLoading, (HyxGeoFactory*))                                                                                    \
  operation(HyxQelQueryManager*, CreateQelQueryNegativeOffsets, (HyxSoftwareConfiguration*, const HyxListPtrHyxIQelUnknown&))                \
  operation(HyxQelQueryManager*, CreateQelQueryUsefulLimits, (HyxSoftwareConfiguration*, const HyxListPtrHyxIQelUnknown&))                   \
  operation(void, UnlinkUselessGeometry, (HyxTopology*, HyxQelEventType, HyxPoint*, unsigned char))                                          \
  operation(unsigned char, CompactSubd, (HyxQelObject*))                                                                                     \
  operation(void, DumpSubdStats, (HyxQelOutput&, int))                                                                                       \
  operation(void, GetCellNumbers, (HyxTopology*, int*, int*, int*, int*))                                                                    \
  operation(HyxBody*, GetLatestBodyWithMostCells, (HyxGeoFactory*, unsigned, int*, int*, int*, int*))                                        \
  operation(void, Activate, (HyxBody*))                                                                                                      \
  operation(unsigned char, IsLyingOn, (HyxIQelObject*, HyxIQelObject*))
// clang-format on

// The bridge to the topology library (HyxQelDynamic::QelTopo). Geometry works without it. Each operation of the list is
// a static function here.
class HyxQelTopo {
public:
  // nothing for a null container
  HYX_TOPOLOGY_SERVICES(HYX_BRIDGE_FORWARDER, HYX_BRIDGE_NOTHING)
  static void BetweenStreamAndMemory(HyxQelContainer*, HyxQelObject*, HyxQelStream&, HyxQelEventType);
  static short IsOutsideAnySubdSession();                                                    // loads no library
  static HyxQelSharpnessData* GetStaticSharpnessData(HyxCell*, int&, int&, HyxQelOutput*);   // both numbers start at 0

  // Each under a comment of its name in the stream's dump.
  static void StreamLyingOnData(HyxRootContainerQel*, HyxQelObjectHashTable*, HyxQelStream&);
  static void UnStreamLyingOnData(HyxRootContainerQel*, HyxQelObjectHashTable*, HyxQelStream&, unsigned count,
                                  unsigned char);
  static void StreamSharpnessData(HyxRootContainerQel*, HyxQelObjectHashTable*, HyxQelStream&);
  static void UnStreamSharpnessData(HyxRootContainerQel*, HyxQelObjectHashTable*, HyxQelHashTable**, HyxQelStream&,
                                    unsigned count, unsigned char);

  // These need no topology: they are those of HyxMathFunctionGeneral and HyxQelDebug.
  static void HyxMathFunctionGeneral_Stream(HyxMathStream&, HyxMathFunctionGeneral*, const char* label);
  static void HyxMathFunctionGeneral_UnStream(HyxMathStream&, HyxMathFunctionX*&, const HyxTolerance&,
                                              const char* label);
  static void HyxMathFunctionGeneral_UnStream(HyxMathStream&, HyxMathFunctionXY*&, const HyxTolerance&,
                                              const char* label);
  static HyxPoint* GetBestPoint(HyxMacroPoint*);

  static HyxQelTopo* GetQelImplement() { return _Topology.Get(); }   // null without topology
  static HyxQelTopo* FindQelImplement() { return GetQelImplement(); }
  // -1 without topology; else 1 when this call has looked it up, 0 when an earlier one did
  static int TopologyIsNeeded();

protected:
  HyxQelTopo();   // the last one made serves
  virtual ~HyxQelTopo();
  HYX_TOPOLOGY_SERVICES(HYX_BRIDGE_VIRTUAL, HYX_BRIDGE_VIRTUAL)

private:
  static HyxBridge<HyxQelTopo> _Topology;
};
