/*
 * Keeps the version constants in one list, a macro that applies another macro to each of its rows.
 * The list is expanded here into integer constants, and again in GetCurLevel into comparisons by
 * name, so an added row reaches both without further changes. GetNuvQelLevel stands apart from the
 * list: an open HyxSoftwareConfiguration starts at its level, so it must not fall below the
 * highest row, now 6810, or new configurations would miss the newest behaviour. Configurations can
 * also carry older levels, so renumbering an existing row changes which rules those levels select.
 */
#pragma once

// Behaviour that changed between releases is chosen by `level >= constant`. The row FatEdgeFixed gives the constant
// HyxQelVersionLevel_FatEdgeFixed. The numbers grow with the releases, fit into 16 bits and stay clear of 32000, from
// where on projections use the general solver only.
// clang-format off
#define HYX_VERSION_LEVELS(level) \
  level(Sweep_DeploySoftwareConfigurationV7, 5100) \
  level(OffsetRevolProfile_EvalUpToSecondDeriv, 5110) \
  level(OffsetRevolProfile_EvalUpToSecondDeriv_2, 5111) \
  level(OffsetRevolProfile_NotProfilPlanAxe_2ndDeriv, 5112) \
  level(SpecBissectorSampler_KeepInitialOrientation, 5120) \
  level(SpecBissectorSampler_TwistDetection, 5121) \
  level(SpecBissectorSampler_Derivatives, 5122) \
  level(SpecBissectorSampler_Derivatives_2, 5123) \
  level(SpecBissectorSampler_Derivatives_3, 5124) \
  level(HyxSpecBissectorSurfaceDef_CorrectionInstabilite, 5130) \
  level(HyxMathVectorialFunctionX_CorrectionInstabilite, 5131) \
  level(HyxSpecBissectorSurfaceDef_ExtraDepth, 5132) \
  level(BissectorSurfaceOptim, 5133) \
  level(Mirrored_BissectorSurface_Extrapolation, 5134) \
  level(PCurvesOffset_BestQuality, 5140) \
  level(HyxOffsetTabProfileEquationX_ChebyshevConfidence, 5141) \
  level(Sweep_XScaleEra52, 5200) \
  level(NurbsMultiForm_UseBiparConfig, 5210) \
  level(NurbsMultiForm_InsertionViaMatrix, 5211) \
  level(NurbsMultiForm_RemovalViaMatrix, 5212) \
  level(NurbsMultiForm_IncreaseDegreeViaBezierPatches, 5213) \
  level(NurbsMultiForm_UpdateFromFirstKnot, 5214) \
  level(HyxMathNurbsMultiForm_ActiveSplitSymmetry, 5215) \
  level(ChangeKnots_FastProjectionL2, 5216) \
  level(MultiForm_ReparamForC1, 5217) \
  level(Nurbs_ParametricExtendV2, 5220) \
  level(Nurbs_ParametricExtend_WorksForRational, 5221) \
  level(Sweep_XScaleEra53, 5300) \
  level(HyxNurbsMaxDistance_AllowExtraKnotsAndDeg, 5310) \
  level(HyxNurbs_MinorChanges, 5311) \
  level(NurbsMaxMinDistance_UseDomain, 5312) \
  level(Sweep_XScaleEra54, 5400) \
  level(OptimizeContinuity_LocalEstimator, 5410) \
  level(OptimizeContinuity_RationalComputation, 5411) \
  level(OptimizeContinuity_CheckAllC0, 5412) \
  level(OptimiseContinuity_PreSmoothBipar, 5413) \
  level(OptimiseContinuity_PreSmoothMF, 5414) \
  level(OptimiseContinuity_ReduceNotChange, 5415) \
  level(Sweep_XScaleEra55, 5500) \
  level(ComputeUVTolerance_NewRun, 5510) \
  level(ComputeUVTolerance_Cylinder, 5511) \
  level(ComputeUVTolerance_Cylinder_MaxTol, 5512) \
  level(HomgenizeCuttings_BoundingBoxPerf, 5513) \
  level(GeoFilterUtils_IsIntersectionPossible, 5514) \
  level(Sweep_XScaleEra56, 5600) \
  level(Sweep_DeploySoftwareConfigurationV12, 5610) \
  level(Sweep_DeploySoftwareConfigurationV13, 5611) \
  level(XScale_Geometry_Era57, 5700) \
  level(CompareGeometry_IgnoreCurrentLimits, 5710) \
  level(CompareGeometry_CircleMaxLimits, 5711) \
  level(CompareGeometry_MaximumLimits, 5712) \
  level(Sweep_Security_Era58, 5800) \
  level(SurLimits_StabiliseGetParam, 5810) \
  level(EdgeCrvSimplify_NotComposeWithTrivial, 5811) \
  level(SetOfPointsMapX_Reconverge_Precision, 5820) \
  level(SetOfPointMapX_ReconvergeStepCheck, 5821) \
  level(SetOfPointsMapX_Reconverge_KeepBestResult, 5822) \
  level(Sweep_XScaleEra59, 5900) \
  level(HyxProjectCrvSurMapX_XScaleTol, 5910) \
  level(HyxProjectCrvSurMapX_ToleranceRHA, 5911) \
  level(HyxProjectCrvSurMapX_TestArret, 5912) \
  level(MapXReconv_TPrev, 5913) \
  level(ProjectCrvSurMapX_BestReconverge, 5914) \
  level(ProjectCrvSurMapX_Filter, 5915) \
  level(Sweep_XScaleEra60, 6000) \
  level(HyxProjectCrvSurMapX_BestReconvergeWithMathFunction, 6010) \
  level(HyxProjectCrvSurMapX_SimpleNewton_V1, 6011) \
  level(Sweep_XScaleEra61, 6100) \
  level(Transfo_OffsetSurface, 6110) \
  level(Transfo_IsoSimilitudeFixed, 6111) \
  level(Simplify_BreakSurfaceToCurveDependancy, 6112) \
  level(FatEdgeFixed, 6120) \
  level(Sweep_XScaleEra62, 6200) \
  level(InternalJournalList, 6210) \
  level(QelJournal_FindFirstLast, 6211) \
  level(QelJournalHTab64bits, 6212) \
  level(QelJournal_Tass_A_Creation_A, 6213) \
  level(QelJournal_Tass_KEEP_Creation_A, 6214) \
  level(QelJournal_Tass_A_B_Cr_A_and_A_Cr_C, 6215) \
  level(JournalList_DefaultConfiguration, 6220) \
  level(QelEra63, 6300) \
  level(QelEra64, 6400) \
  level(ProjectionCrvSur_ReconvergeEquivalentPoint_KeepMappingProgress, 6500) \
  level(OptimiseContinuity_FindFarPlaces, 6510) \
  level(SpecBissectorSampler_FindAllPositions, 6610) \
  level(OptimiseContinuity_KeepBorders, 6620) \
  level(BissectorSurface_KnowRightAngles, 6710) \
  level(BissectorSurface_CopiesFollowOperator, 6810)
// clang-format on
#define HYX_VERSION_LEVEL_CONSTANT(name, number) constexpr int HyxQelVersionLevel_##name = number;
// The row FatEdgeFixed, 6120 becomes `constexpr int HyxQelVersionLevel_FatEdgeFixed = 6120;`. A
// configuration at level 6112 then fails `level >= HyxQelVersionLevel_FatEdgeFixed` and keeps the
// older behaviour, while one at 6120 or 6900 passes. The constants have internal linkage, so
// several source files can include this header without clashing definitions. Two rows with the
// same name don't compile, but two with the same number do, and no level could then switch on one
// of them without the other.
HYX_VERSION_LEVELS(HYX_VERSION_LEVEL_CONSTANT)
#undef HYX_VERSION_LEVEL_CONSTANT

constexpr int GetNuvQelLevel() { return 6900; }   // the newest level of this build, above every constant

// Holds no state: the answer depends on the given name alone, not on the level of a configuration.
// "FatEdgeFixed" and "HyxQelVersionLevel_FatEdgeFixed" both give 6120; the match is exact,
// including upper and lower case. The lowest row is 5100, so 0 can't be mistaken for a constant. A
// caller has to test for 0 before it compares, because `level >= 0` holds for each level that a
// configuration can be closed at, and an unknown name would look like a behaviour that is switched
// on.
class HyxQelImplTableOfVersionning {
public:
  // The number of the constant of that name, with or without "HyxQelVersionLevel_" in front; 0 when there is none.
  static int GetCurLevel(const char* name);
};
