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

// What a topology library does for this one. HyxBridge.h tells how to read a row. No topology library comes with this
// one. Unless the program has one, every operation does nothing and gives the answer at the end of its row, or 0 or
// null if the row has none.
// clang-format off
#define HYX_TOPOLOGY_SERVICES(operation, byHand)                                                                      \
  operation(HyxBody*,      CreateBody, (HyxGeoFactoryQel*, int, const char*, const char*, int))                       \
  operation(void,          CheckActivation, ())                                                                       \
  operation(void,          Remove, (HyxGeoFactoryQel*, HyxBody*, HyxTopData&))                                        \
  operation(void,          CommonRemove,                                                                              \
                           (HyxGeoFactoryQel*, HyxTopology*, HyxIQelContainer::HyxRemovingDependancies,               \
                            HyxQelJournalList*, HyxSoftwareConfiguration*))                                           \
  operation(unsigned char, GetUselessPoecPCurve,                                                                      \
                           (HyxGeoFactory*, HyxListPtrHyxIQelObject&, HyxListPtrHyxIQelObject&, unsigned char))       \
  operation(void,          DumpFatDetailedDiagnosis, (HyxQelOutput&, HyxListPtrHyxQelLimOfParm*))                     \
  operation(void,          DumpFatDetailedDiagnosis, (HyxQelOutput&, HyxListPtrHyxQelGeometryOfFatAble*, unsigned))   \
  operation(unsigned char, SimplifyEdgeCurve,                                                                         \
                           (HyxSoftwareConfiguration*, HyxQelGeometryOfFatAble*, HyxEdgeCurve**, short*,              \
                            unsigned char*, HyxPointOnEdgeCurve**, HyxPointOnEdgeCurve**, unsigned char*,             \
                            unsigned char*, unsigned char*))                                                          \
  operation(void,          SetCleanerReplaceModeDefinition, (HyxQelObject*, short))                                   \
  operation(void,          RemoveRootContents, (HyxRootContainerQel*, unsigned char closing))                         \
  byHand   (void,          BetweenStreamAndMemory, (HyxQelContainer*, HyxQelObject*, HyxQelStream&, HyxQelEventType)) \
  operation(void,          CheckLyingOnAfterUnStream, (HyxRootContainerQel*, HyxQelObjectHashTable*, HyxQelStream&))  \
  byHand   (void,          StreamLyingOnData, (HyxRootContainerQel*, HyxQelObjectHashTable*, HyxQelStream&))          \
  byHand   (void,          UnStreamLyingOnData,                                                                       \
                           (HyxRootContainerQel*, HyxQelObjectHashTable*, HyxQelStream&, unsigned count,              \
                            unsigned char isLight))                                                                   \
  byHand   (void,          StreamSharpnessData, (HyxRootContainerQel*, HyxQelObjectHashTable*, HyxQelStream&))        \
  byHand   (void,          UnStreamSharpnessData,                                                                     \
                           (HyxRootContainerQel*, HyxQelObjectHashTable*, HyxQelHashTable**, HyxQelStream&,           \
                            unsigned count, unsigned char isLight))                                                   \
  operation(unsigned char, IsActive, (HyxTopology*, HyxBody*))                                                        \
  byHand   (short,         IsOutsideAnySubdSession, (), 1)                                                            \
  operation(void,          DbgPoseSur, (HyxQelContainer*, short forget))                                              \
  operation(void,          DumpDbgPoseSur, (HyxQelOutput&, HyxQelContainer*))                                         \
  operation(void,          GetLyingOnLinks, (HyxCell*, HyxListPtrHyxQelDbgPoseSur*))                                  \
  operation(unsigned,      DumpLyingOnLinks,                                                                          \
                           (HyxCell*, HyxQelOutput&, HyxListPtrHyxQelDbgPoseSur*, unsigned*, unsigned*))              \
  byHand   (HyxQelSharpnessData*, GetStaticSharpnessData, (HyxCell*, int&, int&, HyxQelOutput*))                      \
  operation(void,          DumpStaticSharpnessDataTopo, (HyxCell*, char*, HyxQelOutput&))                             \
  operation(void,          HyxVdTopology_UpDown_Traces, (int, int))                                                   \
  operation(void,          DumpUpDownStats, (HyxQelContainer*, HyxQelOutput&))                                        \
  operation(unsigned char, FullLoading, (HyxGeoFactory*))                                                             \
  operation(HyxQelQueryManager*, CreateQelQueryNegativeOffsets,                                                       \
                           (HyxSoftwareConfiguration*, const HyxListPtrHyxIQelUnknown&))                              \
  operation(HyxQelQueryManager*, CreateQelQueryUsefulLimits,                                                          \
                           (HyxSoftwareConfiguration*, const HyxListPtrHyxIQelUnknown&))                              \
  operation(void,          UnlinkUselessGeometry, (HyxTopology*, HyxQelEventType, HyxPoint*, unsigned char))          \
  operation(unsigned char, CompactSubd, (HyxQelObject*))                                                              \
  operation(void,          DumpSubdStats, (HyxQelOutput&, int))                                                       \
  operation(void,          GetCellNumbers, (HyxTopology*, int*, int*, int*, int*))                                    \
  operation(HyxBody*,      GetLatestBodyWithMostCells, (HyxGeoFactory*, unsigned, int*, int*, int*, int*))            \
  operation(void,          Activate, (HyxBody*))                                                                      \
  operation(unsigned char, IsLyingOn, (HyxIQelObject*, HyxIQelObject*))
// clang-format on

// The bridge to the topology library (HyxQelDynamic::QelTopo). Geometry works without it. Each row of
// HYX_TOPOLOGY_SERVICES is a static function of this class.
class HyxQelTopo {
public:
  HYX_TOPOLOGY_SERVICES(HYX_BRIDGE_FORWARDER, HYX_BRIDGE_NOTHING)

  // Does nothing for a null container.
  static void BetweenStreamAndMemory(HyxQelContainer*, HyxQelObject*, HyxQelStream&, HyxQelEventType);

  // Asks only a topology that is there already, and loads no library. Without one it answers 1.
  static short IsOutsideAnySubdSession();

  // Sets both numbers to 0 before it asks the topology.
  static HyxQelSharpnessData* GetStaticSharpnessData(HyxCell*, int& first, int& second, HyxQelOutput*);

  // In the dump of a stream, each of these four puts what it writes or reads under a comment with its own name. The two
  // that write leave the comment out of an XML dump.
  static void StreamLyingOnData(HyxRootContainerQel*, HyxQelObjectHashTable*, HyxQelStream&);
  static void UnStreamLyingOnData(HyxRootContainerQel*, HyxQelObjectHashTable*, HyxQelStream&, unsigned count,
                                  unsigned char isLight);
  static void StreamSharpnessData(HyxRootContainerQel*, HyxQelObjectHashTable*, HyxQelStream&);
  static void UnStreamSharpnessData(HyxRootContainerQel*, HyxQelObjectHashTable*, HyxQelHashTable** loaded,
                                    HyxQelStream&, unsigned count, unsigned char isLight);

  // These four need no topology. They forward to HyxMathFunctionGeneral and to HyxQelDebug::GetBestPoint.
  static void HyxMathFunctionGeneral_Stream(HyxMathStream&, HyxMathFunctionGeneral*, const char* label);
  static void HyxMathFunctionGeneral_UnStream(HyxMathStream&, HyxMathFunctionX*&, const HyxTolerance&,
                                              const char* label);
  static void HyxMathFunctionGeneral_UnStream(HyxMathStream&, HyxMathFunctionXY*&, const HyxTolerance&,
                                              const char* label);
  static HyxPoint* GetBestPoint(HyxMacroPoint*);

  // GetQelImplement and FindQelImplement both answer null if there is no topology.
  static HyxQelTopo* GetQelImplement() { return _Topology.Get(); }
  static HyxQelTopo* FindQelImplement() { return GetQelImplement(); }

  // Answers -1 if there is no topology. Otherwise it answers 1 if this call was the first to look for it, and 0 if not.
  static int TopologyIsNeeded();

protected:
  // A topology installs itself when it is made, in place of any earlier one.
  HyxQelTopo();
  virtual ~HyxQelTopo();
  HYX_TOPOLOGY_SERVICES(HYX_BRIDGE_VIRTUAL, HYX_BRIDGE_VIRTUAL)

private:
  static HyxBridge<HyxQelTopo> _Topology;
};
