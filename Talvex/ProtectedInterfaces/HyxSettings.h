#pragma once
#include "HyxTrace.h"

// The settings of the process. Each is read once, when the library is loaded, from the environment variable of its
// name:
//
//   Switch  on when the variable is defined, whatever its value
//   Number  its leading number; 0 when it has none
//   Text    its value, valid for the life of the process
//
// The default holds while the variable is undefined, and for the Debug kinds also while there is no debugging
// (HyxQelDebugAvailable).

// clang-format off
// Each row gives the variable, its kind and its default.
#define HYX_SETTINGS(setting)                                                    \
  /* Objects and containers */                                                   \
  setting(StorePersistentAndDynObject,                          DebugSwitch, {}) \
  setting(dump_maxtag,                                          DebugText,   {}) \
  setting(disable_maxtag,                                       DebugText,   {}) \
  setting(force_maxtag,                                         DebugText,   {}) \
  setting(HyxQelChkPure,                                        DebugSwitch, {}) \
  setting(HyxVd_FACTORY,                                        DebugNumber, 0)  \
  setting(HyxVd_CHECK_STREAM,                                   DebugNumber, 0)  \
  setting(HyxTopHiddenSeamCell,                                 Switch,      {}) \
  setting(HyxQel_WYSIWYG,                                       DebugNumber, 0)  \
  setting(FEATURE_UPDATE_CPU,                                   Number,      0)  \
  setting(HyxQelFeaturePurgeEquations,                          Number,      0)  \
  setting(HyxJorEvt,                                            DebugText,   {}) \
  /* Streams */                                                                  \
  setting(ActivateQelStreamTraces,                              Switch,      {}) \
  setting(ActiveIncrementalStreamTrace,                         Switch,      {}) \
  setting(TestOperatorMode,                                     Number,      0)  \
  setting(HyxIncrementalSilentError_Stream,                     DebugNumber, 0)  \
  setting(HyxIncrementalSilentError_Unstream,                   DebugNumber, 0)  \
  setting(HyxIncrementalStreamTrace,                            DebugNumber, 0)  \
  setting(HyxIncrementalStreamMeasure,                          Switch,      {}) \
  setting(HyxIncrementalStreamEmpty,                            Switch,      {}) \
  setting(Zud_Ybo_OUT,                                          DebugText,   {}) \
  setting(QelStreamDebugSavePath,                               Text,        {}) \
  setting(HyxVdStreamOnlyTopology,                              DebugNumber, 0)  \
  setting(QelVersionUnofficialAuthorized,                       DebugText,   {}) \
  setting(HyxQelVersion,                                        DebugText,   {}) \
  setting(RestreamForUndoObjects,                               DebugSwitch, {}) \
  setting(QelDebugConvertToPoly,                                Text,        {}) \
  setting(HyxQelBigScaleRattrap,                                Switch,      {}) \
  setting(QelDebugInfoTestTrace,                                DebugSwitch, {}) \
  setting(CheckStreamContainer,                                 Switch,      {}) \
  setting(GeomUtil,                                             Switch,      {}) \
  setting(NbIntervalObjects,                                    Number,      0)  \
  setting(QelGeometryUtilitiesDbg,                              Switch,      {}) \
  setting(NoTagDualLoad,                                        DebugNumber, 0)  \
  /* Attributes */                                                               \
  setting(UnStreamAttibute_NoDefinitionTest,                    DebugText,   {}) \
  setting(HyxTopForceImprintActivation,                         Switch,      {}) \
  setting(HyxTopForceOldImprintInactivation,                    Switch,      {}) \
  setting(HyxQelSingleOwnershipSingleAttribute,                 Text,        {}) \
  setting(HyxQelStreamAttributeLastChance,                      Text,        {}) \
  setting(HyxQelAttributeGreyBox,                               Text,        {}) \
  /* Geometry and its factory */                                                 \
  setting(HyxGeometryQel_CheckCurveLength_OldBehaviour,         Text,        {}) \
  setting(HyxDisableBisectorDeformation,                        DebugSwitch, {}) \
  setting(HyxGeoFactoryProtected_CreatePlaneWithoutThrow,       DebugNumber, 0)  \
  setting(QelDebugRefForLock,                                   DebugNumber, 0)  \
  setting(HyxQelEquationsDeleteMode,                            Number,      1)  \
  setting(MS_ModifyOrigin,                                      DebugNumber, 0)  \
  setting(Qel_TrivialMapxCompose,                               DebugNumber, 0)  \
  setting(QelLeakWhenInvalidMapX,                               DebugNumber, 0)  \
  setting(Xuv_Xej_TMAPX,                                        DebugSwitch, {}) \
  setting(Xuv_Xej_IMAPX,                                        DebugSwitch, {}) \
  setting(Xuv_Xej_SMAPX,                                        DebugSwitch, {}) \
  setting(Xuv_Xej_FIXES,                                        DebugSwitch, {}) \
  setting(HyxQelLimTag,                                         DebugText,   {}) \
  setting(NEW_TEMPORARYGEO,                                     DebugNumber, 1)  \
  /* NURBS and their optimisers */                                               \
  setting(HyxMAXKnotsCount,                                     DebugNumber, 0)  \
  setting(QelKnotDomainCheck,                                   DebugNumber, 0)  \
  setting(HyxNewOptimise,                                       Number,      0)  \
  setting(optimiseC1,                                           Number,      0)  \
  setting(HyxOptimise_NewCP0,                                   Number,      0)  \
  setting(Qel_NurbsMultiForm_PerfoMemmove,                      DebugNumber, 0)  \
  setting(Qel_NurbsMultiForm_PerfoMemmove_step1_NO,             DebugNumber, 0)  \
  setting(Qel_NurbsMultiForm_PerfoExtendedKnotOFF,              DebugNumber, 0)  \
  setting(firstC2Epsilon,                                       Text,        {}) \
  setting(secondC2Epsilon,                                      Text,        {}) \
  setting(HyxNurbsDistance_OnlyFirstForm,                       Number,      0)  \
  setting(minimumDegreSurf,                                     DebugNumber, 0)  \
  setting(HyxOptimise_ModifPerfo,                               Number,      1)  \
  setting(HyxOptimise_CheckAllC0,                               Number,      0)  \
  setting(HyxOptimise_Level,                                    Number,      0)  \
  setting(HyxOptimise_Rational,                                 Number,      1)  \
  setting(HyxQel_Optimise_TestWithInitialCtrlPoints,            DebugNumber, 0)  \
  setting(OptimiseContinuity_BiparSlidingMode,                  DebugNumber, 0)  \
  setting(OptimiseContinuity_SimpleDump,                        DebugNumber, 0)  \
  setting(OptimiseContinuity_MultiGeometry,                     DebugNumber, 0)  \
  setting(OptimiseContinuity_LocalRefinement,                   DebugNumber, 0)  \
  setting(keepSegmentation,                                     DebugNumber, 0)  \
  /* Operators and replay */                                                     \
  setting(HyxQelOperator_UnifiedExactPolyAPI_OnlyFirstTopLevel, Text,        {}) \
  setting(HyxMonitoredObject,                                   Text,        {}) \
  setting(HyxQelOperator_TraceTimer,                            DebugNumber, 0)  \
  setting(HyxQelOperator_TraceRun,                              DebugNumber, 0)  \
  setting(HyxQelOperator_ProgressTarget,                        DebugNumber, 0)  \
  setting(HyxQel_WarningMode,                                   DebugText,   {}) \
  setting(HyxQel_Warning_ForceError_All,                        DebugNumber, 0)  \
  setting(HyxQel_Warning_ForceError,                            DebugNumber, 0)  \
  setting(HyxQel_Warning_ForceOn,                               DebugNumber, 0)  \
  setting(HyxQelOperator_Level1Debug,                           DebugNumber, 0)  \
  setting(HyxExtGeoOperatorMinQelLevelTraces,                   DebugNumber, 0)  \
  setting(HyxExtQelReplay_IsQelReplayToFilter_Old,              Text,        {}) \
  setting(HyxQelReplay_ForceQelComponentUse,                    DebugText,   {}) \
  setting(HyxQelReplayNoJournaling,                             DebugSwitch, {}) \
  setting(HyxQelReplay_FirstGeo,                                DebugNumber, 0)  \
  setting(HyxQelReplay_FirstTopo,                               DebugNumber, 0)  \
  setting(HyxQelReplayForceJournaling,                          DebugNumber, 0)  \
  setting(HyxQelDisableJournalingByDefault,                     DebugNumber, 0)  \
  setting(HyxQelReplay_EmptyJournal,                            DebugNumber, 0)  \
  setting(HyxQelReplayStreamHeader,                             DebugNumber, 0)  \
  setting(HyxQelReplay_filtering,                               Text,        {}) \
  setting(HyxQelReplayAllowBadRefence,                          Switch,      {}) \
  setting(HyxQelLastVersionOnly,                                Switch,      {}) \
  setting(HyxQelNoOperatorModeler,                              Switch,      {}) \
  setting(HyxQelZipZip,                                         Switch,      {}) \
  setting(HyxQelCovAvailOpe,                                    Text,        {}) \
  setting(HyxQelChainIsActive,                                  DebugText,   {}) \
  setting(HyxQelChainAuthorized,                                DebugText,   {}) \
  /* Journals */                                                                 \
  setting(HyxQelJournal_OldGetGraphNode,                        Text,        {}) \
  setting(HyxQelJournalTass_A_B_Cr_A_Cr_C,                      DebugSwitch, {}) \
  setting(HyxQelJournalTassTraces,                              DebugSwitch, {}) \
  setting(HyxQelJournalList_Unstream_ForceOpenConfig,           DebugNumber, 0)  \
  setting(HyxQelJournalList_DumpInternalJournal,                DebugText,   {}) \
  setting(HyxQelJournalTraces,                                  DebugSwitch, {}) \
  setting(HyxQelJournalGraphTraces,                             DebugSwitch, {}) \
  /* Copies and moves */                                                         \
  setting(QelSimilitudeIsoUnitON,                               DebugNumber, 0)  \
  /* Checkup and cleaner */                                                      \
  setting(QelActivate_AllClosure,                               Text,        {}) \
  setting(QelOLK_AllClosure,                                    Text,        {}) \
  setting(HyxVd_CHECKUP,                                        Text,        {}) \
  setting(HyxVd_CHECKUP_PotDeVin_NoCheck_BehaviorThrow,         Text,        {}) \
  setting(HyxVd_CHECKUP_UNDERPURIFY,                            Switch,      {}) \
  setting(CheckPotDeVin,                                        Switch,      {}) \
  setting(HyxQelNonAuthorizedMecanism,                          Switch,      {}) \
  setting(HyxVd_NQel,                                           Text,        {}) \
  setting(HyxVd_SetOfAnomalies_DynamicFiltering_Sharpness,      DebugNumber, 0)  \
  setting(HyxVd_SetOfAnomalyManagerDump,                        Switch,      {}) \
  setting(HyxVd_SetOfAnomalyManagerLocalDump,                   Switch,      {}) \
  setting(HyxQelC1Modeler,                                      Switch,      {}) \
  setting(HyxOjuDataCheck,                                      Switch,      {}) \
  setting(HyxQelCleaner,                                        Number,      0)  \
  setting(HyxQelCleanerQelRuleStats,                            DebugSwitch, {}) \
  setting(HyxQelCleanerCheckUpStats,                            Switch,      {}) \
  setting(HyxQelCleanerPerfTest,                                Number,      0)  \
  setting(HyxQelCleanerFatEdge,                                 Switch,      {}) \
  setting(HyxQelCleanerFatEdgeCanonic,                          DebugSwitch, {}) \
  setting(HyxQelCleanerFatEdgeCompleted,                        DebugNumber, 0)  \
  setting(HyxQelCleanerFatEdgeInWire,                           DebugSwitch, {}) \
  setting(HyxQelCleanerFatEdgeLyingOn,                          DebugSwitch, {}) \
  setting(HyxQelCleanerFatEdgeNoBorder,                         DebugSwitch, {}) \
  setting(HyxQelCleanerFatEdgeNoCleanCP,                        DebugSwitch, {}) \
  setting(HyxQelCleanerFatEdgeOKInOther,                        DebugSwitch, {}) \
  setting(HyxQelPurgeUndo,                                      DebugSwitch, {}) \
  setting(HyxQelQueryManagerFollowTag,                          DebugNumber, 0)  \
  setting(HyxQelFatAbleIsFatNoRefCurve,                         DebugSwitch, {}) \
  setting(HyxQelFatWithoutUsefullSupport,                       DebugSwitch, {})
// clang-format on

class HyxSettings {
public:
  // Answers the settings of the process. Any thread may read them.
  static const HyxSettings& Get() { return _process; }

  static HyxSettings FromEnvironment();

  // Replaces the settings of the process. It is meant for the start-up and for tests: no other thread may be in the
  // library meanwhile.
  static void Install(const HyxSettings&);

  using Switch = bool;
  using Number = int;
  using Text = const char*;
  using DebugSwitch = Switch;
  using DebugNumber = Number;
  using DebugText = Text;

#define HYX_SETTING_FIELD(variable, Kind, byDefault) Kind variable = byDefault;
  HYX_SETTINGS(HYX_SETTING_FIELD)
#undef HYX_SETTING_FIELD
  // This one is not in the table, because the name of its variable ends with a blank in place of the underscore.
  DebugNumber HyxQel_Optimise_TestWithInitialCtrlPoints_ = 0;

  // What follows from the settings.
  static constexpr bool LimitCompactToUnstream = true;
  bool CreatesPlaneWithoutThrow() const { return HyxGeoFactoryProtected_CreatePlaneWithoutThrow == 0; }
  bool ModifiesOrigin() const { return MS_ModifyOrigin == 1; }
  bool ComposesTrivialMaps() const { return Qel_TrivialMapxCompose == 1; }
  bool DebugsLevel1Operators() const { return HyxQelOperator_Level1Debug != 0; }
  bool MonitorsLevel1Run() const;
  bool MonitorsLevel1TopoRun() const;

private:
  static HyxSettings _process;
};

// Two settings as the kernel's other libraries read them.
extern int _HyxDisableBisectorDeformation;
extern unsigned char HyxQel_WYSIWYG;   // 1 for a setting above 0

// Switches that may be turned at any time. All start off, except HyxQelJTraces, HyxQelJGraph and CheckPotDeVin, which
// start as the settings HyxQelJournalTraces, HyxQelJournalGraphTraces and CheckPotDeVin say.
struct HyxTraces {
  static HyxTrace HyxNonPerstUnused;
  static HyxTrace CheckEachTime, CheckUpThrow, CheckUpWarning, CheckPotDeVin;
  static HyxTrace HyxQelCleaner;
  static HyxTrace HyxVd_FREEZE;   // makes the guard of frozen geometry strict
  static HyxTrace HyxQelJTraces, HyxQelJGraph;
};
