#pragma once
#include "HyxTrace.h"

// The settings of the process. Each is read once, when the library is loaded, from the environment variable of its
// name:
//
//   Switch  on when the variable is defined, whatever its value
//   Number  its leading number; 0 when it has none
//   Text    its value, valid for the life of the process
//
// The default holds while the variable is undefined. For the Debug kinds it also holds while the variable HyxQelDebug
// is undefined or 0.
//
// These variables are not in the table, as they are read only when they are needed:
//
//   HyxQelReplay, HyxQelChain             the records of runs: HyxQelReplayRecord.h, HyxQelChainRecordParams.h
//   HyxWobMeasureHome                     the folder for tables of what loads and saves cost: HyxWobMeasure.h
//   HyxQelScaleValue, HyxQelBigScaleOn    the scale of the session: HyxQelSessionTolerances.h, HyxTolerance.h
//   HyxRuntimeView                        where message catalogs and other files are found: HyxFile.h
//   HyxDevelopmentStage                   TRUE in a development run: HyxGetEnv.h
//   HyxGeoClean, HyxQelNickNaming, HyxQelObjectToOperator, QelTest_HyxQelReplayPlug
//                                         libraries that are loaded only if these are set; each has a header
//   GMPersistencySets, MonSite            statistics of what stays persistent: HyxQelPersistencySets.h
//   QelTest_NoCheck                       not 0: replays compare no topology
//   TraskOS_Runtime                       the operating system, which steps of a replay may exclude: HyxReplaySteps.h
//   HyxVd_PotDeVinOldBehavior             leaves the test harness without the manager of anomalies
//   _NT_SYMBOL_PATH                       a test case that a checkup ends prints where it was
//   Ybo_..., Zud_...                      the test harness: HyxMathDebug.h

// clang-format off
// Each row gives the variable, its kind and its default. Above it stands what the setting does when it is on, or not 0.
// Some are only kept "for other libraries" of the kernel, which ask this one for them.
#define HYX_SETTINGS(setting)                                                                                         \
  /* ---- Objects and containers */                                                                                   \
  /* Containers keep a list of their persistent objects. */                                                           \
  setting(StorePersistentAndDynObject, DebugSwitch, {})                                                               \
  /* Tells each tag that an object gets. */                                                                           \
  setting(dump_maxtag, DebugText, {})                                                                                 \
  /* A factory that begins at the very last tag doesn't look for free ones. */                                        \
  setting(disable_maxtag, DebugText, {})                                                                              \
  /* New factories take their tags from blocks of free ones, as if the tags were running out. */                      \
  setting(force_maxtag, DebugText, {})                                                                                \
  /* An error while a factory is emptied goes on to the caller. */                                                    \
  setting(HyxQelChkPure, DebugSwitch, {})                                                                             \
  /* The number of the factory whose start and end call hyxvdfactory, a place for a breakpoint. */                    \
  setting(HyxVd_FACTORY, DebugNumber, 0)                                                                              \
  /* With 1, each save is loaded again and compared. 2 also shows what is equal. */                                   \
  setting(HyxVd_CHECK_STREAM, DebugNumber, 0)                                                                         \
  /* New factories have the status HyxQelFactoryPropagateHiddenSeam, which topology reads. */                         \
  setting(HyxTopHiddenSeamCell, Switch, {})                                                                           \
  /* For other libraries. */                                                                                          \
  setting(HyxQel_WYSIWYG, DebugNumber, 0)                                                                             \
  /* With 2, a purge tells how much it has removed; with 3, each object too. */                                       \
  setting(FEATURE_UPDATE_CPU, Number, 0)                                                                              \
  /* With 1, a purge also frees large equations. */                                                                   \
  setting(HyxQelFeaturePurgeEquations, Number, 0)                                                                     \
  /* Debug actions at the events of containers: HyxJorEvtAction.h. */                                                 \
  setting(HyxJorEvt, DebugText, {})                                                                                   \
                                                                                                                      \
  /* ---- Streams */                                                                                                  \
  /* Containers tell when they are made, emptied and closed. */                                                       \
  setting(ActivateQelStreamTraces, Switch, {})                                                                        \
  /* Incremental saves tell what they choose and write. */                                                            \
  setting(ActiveIncrementalStreamTrace, Switch, {})                                                                   \
  /* For tests of incremental saves after each operator: 1 for a single one, 2 for several. */                        \
  setting(TestOperatorMode, Number, 0)                                                                                \
  /* Incremental saves write nothing, without an error. */                                                            \
  setting(HyxIncrementalSilentError_Stream, DebugNumber, 0)                                                           \
  /* Loads of incremental saves read nothing, without an error. */                                                    \
  setting(HyxIncrementalSilentError_Unstream, DebugNumber, 0)                                                         \
  /* Loads of incremental saves name each object that they read or drop. */                                           \
  setting(HyxIncrementalStreamTrace, DebugNumber, 0)                                                                  \
  /* The check of incremental saves writes times and sizes into a status file. */                                     \
  setting(HyxIncrementalStreamMeasure, Switch, {})                                                                    \
  /* The check of incremental saves notes for the test harness that it had nothing to check. */                       \
  setting(HyxIncrementalStreamEmpty, Switch, {})                                                                      \
  /* The folder of the test harness, which the status file of HyxIncrementalStreamMeasure names. */                   \
  setting(Zud_Ybo_OUT, DebugText, {})                                                                                 \
  /* The folder for streams that HyxQelStreamDebug stores. */                                                         \
  setting(QelStreamDebugSavePath, Text, {})                                                                           \
  /* With 1, saves leave out all objects but topology. */                                                             \
  setting(HyxVdStreamOnlyTopology, DebugNumber, 0)                                                                    \
  /* The beginning of the label of an unofficial stream version. */                                                   \
  setting(QelVersionUnofficialAuthorized, DebugText, {})                                                              \
  /* Which version gets an unofficial label, if QelVersionUnofficialAuthorized is HyxBackYbo. */                      \
  setting(HyxQelVersion, DebugText, {})                                                                               \
  /* The check of incremental saves loads and saves both models once more before it compares them. */                 \
  setting(RestreamForUndoObjects, DebugSwitch, {})                                                                    \
  /* Loads convert exact bodies into polyhedral ones. The number chooses how. */                                      \
  setting(QelDebugConvertToPoly, Text, {})                                                                            \
  /* A loaded model of a smaller infinite value gets the usual one. */                                                \
  setting(HyxQelBigScaleRattrap, Switch, {})                                                                          \
  /* Saves and loads tell the checksum of a record, and where it stands. */                                           \
  setting(QelDebugInfoTestTrace, DebugSwitch, {})                                                                     \
  /* While utility bits are checked, they are also taken out of the bytes that were read. */                          \
  setting(CheckStreamContainer, Switch, {})                                                                           \
  /* HyxQelStreamIncrementalOpen has the utility bits of geometry checked by a library. */                            \
  setting(GeomUtil, Switch, {})                                                                                       \
  /* How many new objects QelIncrementalStreamChecker waits for. */                                                   \
  setting(NbIntervalObjects, Number, 0)                                                                               \
  /* The library of that name checks the utility bits, if it is there. */                                             \
  setting(QelGeometryUtilitiesDbg, Switch, {})                                                                        \
  /* The rest of a partly loaded factory isn't loaded by itself. */                                                   \
  setting(NoTagDualLoad, DebugNumber, 0)                                                                              \
                                                                                                                      \
  /* ---- Attributes */                                                                                               \
  /* It is fatal to need the library of an attribute's class. */                                                      \
  setting(UnStreamAttibute_NoDefinitionTest, DebugText, {})                                                           \
  /* All factories work with imprint attributes. */                                                                   \
  setting(HyxTopForceImprintActivation, Switch, {})                                                                   \
  /* No factory begins to work with imprint attributes. */                                                            \
  setting(HyxTopForceOldImprintInactivation, Switch, {})                                                              \
  /* With NULL, an object may carry several attributes of any class. */                                               \
  setting(HyxQelSingleOwnershipSingleAttribute, Text, {})                                                             \
  /* What becomes of attributes that spoil a model: HyxAttributeLastChance.h. */                                      \
  setting(HyxQelStreamAttributeLastChance, Text, {})                                                                  \
  /* With 0, black boxes don't tell in which version their data was written. */                                       \
  setting(HyxQelAttributeGreyBox, Text, {})                                                                           \
                                                                                                                      \
  /* ---- Geometry and its factory */                                                                                 \
  /* An error about the length of a curve names it in English, whatever the catalog says. */                          \
  setting(HyxGeometryQel_CheckCurveLength_OldBehaviour, Text, {})                                                     \
  /* Bisectors ignore the constraints at their ends. */                                                               \
  setting(HyxDisableBisectorDeformation, DebugSwitch, {})                                                             \
  /* A plane through three points on one line raises an error. By default it is null. */                              \
  setting(HyxGeoFactoryProtected_CreatePlaneWithoutThrow, DebugNumber, 0)                                             \
  /* Locks are recorded with their holders: HyxLockGeometry.h. */                                                     \
  setting(QelDebugRefForLock, DebugNumber, 0)                                                                         \
  /* For geometry of other libraries: whether equations stay after use (HyxQelEquationsDelete.h). */                  \
  setting(HyxQelEquationsDeleteMode, Number, 1)                                                                       \
  /* With 1, the parameters of a multi-surface begin where those of its first patch do, and not at 0. */              \
  setting(MS_ModifyOrigin, DebugNumber, 0)                                                                            \
  /* With 1, a mapping between points that is too steep either way has no function, at every level. */                \
  setting(Qel_TrivialMapxCompose, DebugNumber, 0)                                                                     \
  /* A mapping between points that isn't monotonous leaks a block, so that a leak checker reports it. */              \
  setting(QelLeakWhenInvalidMapX, DebugNumber, 0)                                                                     \
  /* The gap of a trivial mapping may be of any size. */                                                              \
  setting(Xuv_Xej_TMAPX, DebugSwitch, {})                                                                             \
  /* The gap of an identity mapping may be of any size. */                                                            \
  setting(Xuv_Xej_IMAPX, DebugSwitch, {})                                                                             \
  /* The gap of a mapping between points may be of any size, and is measured all along the curve. */                  \
  setting(Xuv_Xej_SMAPX, DebugSwitch, {})                                                                             \
  /* The same as Xuv_Xej_TMAPX, Xuv_Xej_IMAPX and Xuv_Xej_SMAPX together. */                                          \
  setting(Xuv_Xej_FIXES, DebugSwitch, {})                                                                             \
  /* Tags, such as "12,40". Each change of the limits of these objects is told. */                                    \
  setting(HyxQelLimTag, DebugText, {})                                                                                \
  /* With 0, HyxGeoTemporary::Create adds no reference for the caller. */                                             \
  setting(NEW_TEMPORARYGEO, DebugNumber, 1)                                                                           \
                                                                                                                      \
  /* ---- NURBS and their optimisers */                                                                               \
  /* A higher largest number of knots, up to 32767. */                                                                \
  setting(HyxMAXKnotsCount, DebugNumber, 0)                                                                           \
  /* Reports Bezier arcs that were left on [0, 1] in a scaled model: 1 to 5, as HyxKnotVector.cpp says. */            \
  setting(QelKnotDomainCheck, DebugNumber, 0)                                                                         \
  /* The least mode of HyxFrFNurbsMultiForm::OptimiseContinuities, and that of the bipar. */                          \
  setting(HyxNewOptimise, Number, 0)                                                                                  \
  /* A surface that a global optimiser thins in place keeps the first derivatives at its borders. */                  \
  setting(optimiseC1, Number, 0)                                                                                      \
  /* What the removal of a knot costs a rational curve is seen from the centroid of its points. */                    \
  setting(HyxOptimise_NewCP0, Number, 0)                                                                              \
  /* With 2, knots that a bipar gets coincide by the oldest rule. */                                                  \
  setting(Qel_NurbsMultiForm_PerfoMemmove, DebugNumber, 0)                                                            \
  /* Has no effect. */                                                                                                \
  setting(Qel_NurbsMultiForm_PerfoMemmove_step1_NO, DebugNumber, 0)                                                   \
  /* Has no effect. */                                                                                                \
  setting(Qel_NurbsMultiForm_PerfoExtendedKnotOFF, DebugNumber, 0)                                                    \
  /* Up to this size, HyxNurbsInternalContinuity takes a second derivative for small. */                              \
  setting(firstC2Epsilon, Text, {})                                                                                   \
  /* By how much second derivatives may differ for HyxNurbsInternalContinuity, relative to their size. */             \
  setting(secondC2Epsilon, Text, {})                                                                                  \
  /* HyxNurbsMaxMinDistance measures only the first form of several. */                                               \
  setting(HyxNurbsDistance_OnlyFirstForm, Number, 0)                                                                  \
  /* The global optimiser raises the degree of a surface without trying the present one first. */                     \
  setting(minimumDegreSurf, DebugNumber, 0)                                                                           \
  /* With 0, the sliding optimiser goes up to the degree that it is given, and not up to 5. */                        \
  setting(HyxOptimise_ModifPerfo, Number, 1)                                                                          \
  /* Without a configuration, the global optimiser leaves p-curves alone that have a corner at each knot. */          \
  setting(HyxOptimise_CheckAllC0, Number, 0)                                                                          \
  /* Makes the general optimiser choose knots by the rules of older configurations: below 0 by the oldest ones, and   \
     above it by those since the level OptimizeContinuity_LocalEstimator. */                                          \
  setting(HyxOptimise_Level, Number, 0)                                                                               \
  /* With 0, the general optimiser chooses knots as if a rational form had no weights. */                             \
  setting(HyxOptimise_Rational, Number, 1)                                                                            \
  /* The general optimiser measures surfaces more coarsely. */                                                        \
  setting(HyxQel_Optimise_TestWithInitialCtrlPoints, DebugNumber, 0)                                                  \
  /* Another way to thin surfaces: HyxOptimiseContinuityImpl_Sliding.cpp. */                                          \
  setting(OptimiseContinuity_BiparSlidingMode, DebugNumber, 0)                                                        \
  /* Descriptions of recorded optimisers leave control points out. With 1, replays hide their geometry. */            \
  setting(OptimiseContinuity_SimpleDump, DebugNumber, 0)                                                              \
  /* Replays of optimisers also show the smooth pieces of each form. */                                               \
  setting(OptimiseContinuity_MultiGeometry, DebugNumber, 0)                                                           \
  /* How finely optimisers measure, whatever they are told; and only where knots have gone. */                        \
  setting(OptimiseContinuity_LocalRefinement, DebugNumber, 0)                                                         \
  /* Replays of optimisers keep the segmentation. */                                                                  \
  setting(keepSegmentation, DebugNumber, 0)                                                                           \
                                                                                                                      \
  /* ---- Operators and replay */                                                                                     \
  /* Only outermost runs check their inputs. */                                                                       \
  setting(HyxQelOperator_UnifiedExactPolyAPI_OnlyFirstTopLevel, Text, {})                                             \
  /* Has no effect. */                                                                                                \
  setting(HyxMonitoredObject, Text, {})                                                                               \
  /* The mode in which HyxQelOperator_Timer_Start begins at once. */                                                  \
  setting(HyxQelOperator_TraceTimer, DebugNumber, 0)                                                                  \
  /* Names each operator that runs. 2 and 3 number the runs too. */                                                   \
  setting(HyxQelOperator_TraceRun, DebugNumber, 0)                                                                    \
  /* How many runs are expected. Each percent of them draws a bar. */                                                 \
  setting(HyxQelOperator_ProgressTarget, DebugNumber, 0)                                                              \
  /* The warning mode of all operators: 0 or Off, 1 or On, 2 or Advanced. */                                          \
  setting(HyxQel_WarningMode, DebugText, {})                                                                          \
  /* Turns the warnings of all operators on, unless HyxQel_WarningMode says otherwise. */                             \
  setting(HyxQel_Warning_ForceError_All, DebugNumber, 0)                                                              \
  /* The same as HyxQel_Warning_ForceError_All. */                                                                    \
  setting(HyxQel_Warning_ForceError, DebugNumber, 0)                                                                  \
  /* The same as HyxQel_Warning_ForceError_All. */                                                                    \
  setting(HyxQel_Warning_ForceOn, DebugNumber, 0)                                                                     \
  /* Tells which extensions outside all runs are left at the end. 2 tells of each, 3 with call stacks. */             \
  setting(HyxQelOperator_Level1Debug, DebugNumber, 0)                                                                 \
  /* From which level on configurations are traced; -1 for none. */                                                   \
  setting(HyxExtGeoOperatorMinQelLevelTraces, DebugNumber, 0)                                                         \
  /* HyxQelLastVersionOnly goes by the recorded levels alone. */                                                      \
  setting(HyxExtQelReplay_IsQelReplayToFilter_Old, Text, {})                                                          \
  /* Replays treat each record as one with exact and polyhedral inputs. */                                            \
  setting(HyxQelReplay_ForceQelComponentUse, DebugText, {})                                                           \
  /* For other libraries. */                                                                                          \
  setting(HyxQelReplayNoJournaling, DebugSwitch, {})                                                                  \
  /* Of nested runs, only the outermost geometric one is recorded. */                                                 \
  setting(HyxQelReplay_FirstGeo, DebugNumber, 0)                                                                      \
  /* Of nested runs, only the outermost topological one is recorded. */                                               \
  setting(HyxQelReplay_FirstTopo, DebugNumber, 0)                                                                     \
  /* For other libraries. */                                                                                          \
  setting(HyxQelReplayForceJournaling, DebugNumber, 0)                                                                \
  /* For other libraries. */                                                                                          \
  setting(HyxQelDisableJournalingByDefault, DebugNumber, 0)                                                           \
  /* The end of a recorded run is fatal, and says that its journal is invalid. */                                     \
  setting(HyxQelReplay_EmptyJournal, DebugNumber, 0)                                                                  \
  /* The layout of the headers in new records, from 1 up to the newest. */                                            \
  setting(HyxQelReplayStreamHeader, DebugNumber, 0)                                                                   \
  /* Steps of a replay to leave out, with commas between them: HyxReplaySteps.h. */                                   \
  setting(HyxQelReplay_filtering, Text, {})                                                                           \
  /* A replay goes on without results when those of the record are damaged. */                                        \
  setting(HyxQelReplayAllowBadRefence, Switch, {})                                                                    \
  /* Replays leave out records of older levels. */                                                                    \
  setting(HyxQelLastVersionOnly, Switch, {})                                                                          \
  /* Operators of applications aren't recorded. */                                                                    \
  setting(HyxQelNoOperatorModeler, Switch, {})                                                                        \
  /* The records of a session may be files beside its archive. */                                                     \
  setting(HyxQelZipZip, Switch, {})                                                                                   \
  /* Names of stream factories that are loaded for a measure of coverage. */                                          \
  setting(HyxQelCovAvailOpe, Text, {})                                                                                \
  /* Allows chains of runs to be recorded in a development run, as HyxQelChain does. */                               \
  setting(HyxQelChainIsActive, DebugText, {})                                                                         \
  /* The same as HyxQelChainIsActive. */                                                                              \
  setting(HyxQelChainAuthorized, DebugText, {})                                                                       \
                                                                                                                      \
  /* ---- Journals */                                                                                                 \
  /* Has no effect. */                                                                                                \
  setting(HyxQelJournal_OldGetGraphNode, Text, {})                                                                    \
  /* Compacting follows objects that were created again, at every level. */                                           \
  setting(HyxQelJournalTass_A_B_Cr_A_Cr_C, DebugSwitch, {})                                                           \
  /* Shows a journal before and after it is compacted. */                                                             \
  setting(HyxQelJournalTassTraces, DebugSwitch, {})                                                                   \
  /* Configurations are open in journals that are loaded. */                                                          \
  setting(HyxQelJournalList_Unstream_ForceOpenConfig, DebugNumber, 0)                                                 \
  /* Dumps of journals show internal journals too. */                                                                 \
  setting(HyxQelJournalList_DumpInternalJournal, DebugText, {})                                                       \
  /* Tells each report and each compaction. */                                                                        \
  setting(HyxQelJournalTraces, DebugSwitch, {})                                                                       \
  /* Shows the graph of each compaction. */                                                                           \
  setting(HyxQelJournalGraphTraces, DebugSwitch, {})                                                                  \
                                                                                                                      \
  /* ---- Copies and moves */                                                                                         \
  /* For other libraries: HyxTransfoManagerFixed. */                                                                  \
  setting(QelSimilitudeIsoUnitON, DebugNumber, 0)                                                                     \
                                                                                                                      \
  /* ---- Checkup and cleaner */                                                                                      \
  /* Under the test harness, each factory reports how often its bodies were activated. */                             \
  setting(QelActivate_AllClosure, Text, {})                                                                           \
  /* Under the test harness, each factory reports what it has left behind. */                                         \
  setting(QelOLK_AllClosure, Text, {})                                                                                \
  /* Checks what operators complete: 1 raises severe errors. NULL forbids checks. */                                  \
  setting(HyxVd_CHECKUP, Text, {})                                                                                    \
  /* The test harness is asked how to judge, even while checks raise. */                                              \
  setting(HyxVd_CHECKUP_PotDeVin_NoCheck_BehaviorThrow, Text, {})                                                     \
  /* Has no effect. */                                                                                                \
  setting(HyxVd_CHECKUP_UNDERPURIFY, Switch, {})                                                                      \
  /* Checkups tolerate no error. HyxTraces::CheckPotDeVin can change that later. */                                   \
  setting(CheckPotDeVin, Switch, {})                                                                                  \
  /* Under the test harness, files don't authorise defects. */                                                        \
  setting(HyxQelNonAuthorizedMecanism, Switch, {})                                                                    \
  /* Saves the inputs of operators that went wrong: HyxVd_NQel.h. */                                                  \
  setting(HyxVd_NQel, Text, {})                                                                                       \
  /* Anomalies of fillets may be explained by their tolerance for smooth edges. */                                    \
  setting(HyxVd_SetOfAnomalies_DynamicFiltering_Sharpness, DebugNumber, 0)                                            \
  /* Under the test harness, anomalies go into files that all processes share. */                                     \
  setting(HyxVd_SetOfAnomalyManagerDump, Switch, {})                                                                  \
  /* Under the test harness, anomalies go into a file of this process. */                                             \
  setting(HyxVd_SetOfAnomalyManagerLocalDump, Switch, {})                                                             \
  /* Geometry must be C1 in factories with the status HyxQelFactoryC1. */                                             \
  setting(HyxQelC1Modeler, Switch, {})                                                                                \
  /* While HyxVd_CHECKUP is on, the cleaner runs by itself on completed bodies. */                                    \
  setting(HyxOjuDataCheck, Switch, {})                                                                                \
  /* Above 0, an error of the cleaner reaches the caller of a check. */                                               \
  setting(HyxQelCleaner, Number, 0)                                                                                   \
  /* For other libraries. */                                                                                          \
  setting(HyxQelCleanerQelRuleStats, DebugSwitch, {})                                                                 \
  /* For other libraries. */                                                                                          \
  setting(HyxQelCleanerCheckUpStats, Switch, {})                                                                      \
  /* For other libraries. */                                                                                          \
  setting(HyxQelCleanerPerfTest, Number, 0)                                                                           \
  /* Has no effect: edge curves are always analysed. */                                                               \
  setting(HyxQelCleanerFatEdge, Switch, {})                                                                           \
  /* Where a plane meets a canonic surface, an edge keeps no curve on the latter. */                                  \
  setting(HyxQelCleanerFatEdgeCanonic, DebugSwitch, {})                                                               \
  /* For other libraries. */                                                                                          \
  setting(HyxQelCleanerFatEdgeCompleted, DebugNumber, 0)                                                              \
  /* For other libraries. */                                                                                          \
  setting(HyxQelCleanerFatEdgeInWire, DebugSwitch, {})                                                                \
  /* For other libraries. */                                                                                          \
  setting(HyxQelCleanerFatEdgeLyingOn, DebugSwitch, {})                                                               \
  /* For other libraries. */                                                                                          \
  setting(HyxQelCleanerFatEdgeNoBorder, DebugSwitch, {})                                                              \
  /* For other libraries. */                                                                                          \
  setting(HyxQelCleanerFatEdgeNoCleanCP, DebugSwitch, {})                                                             \
  /* For other libraries. */                                                                                          \
  setting(HyxQelCleanerFatEdgeOKInOther, DebugSwitch, {})                                                             \
  /* For other libraries. */                                                                                          \
  setting(HyxQelPurgeUndo, DebugSwitch, {})                                                                           \
  /* For other libraries. */                                                                                          \
  setting(HyxQelQueryManagerFollowTag, DebugNumber, 0)                                                                \
  /* The reference curve of an edge is needed only if nothing else is. */                                             \
  setting(HyxQelFatAbleIsFatNoRefCurve, DebugSwitch, {})                                                              \
  /* The analysis of fat geometry ignores which supports are needed. */                                               \
  setting(HyxQelFatWithoutUsefullSupport, DebugSwitch, {})
// clang-format on

// The value of each setting, under the name of its variable.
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
  // The global optimiser measures surfaces more coarsely. This setting is not in the table, because the name of its
  // variable ends with a blank in place of the underscore.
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
