/*
 * Holds what the optimisers share: it checks and stores the client's options, owns the measure of
 * the deformation and starts the run. Setters come before Run, which tests the knot vectors and
 * then calls RunOptimisation of the derived class, directly or through the recording. The derived
 * class takes a copy of the input and a gate from here and hands its form back through SetResult.
 * The measure exists from construction on, so measure points can be added at once; a reference
 * calls for a new one.
 */
#include "HyxOptimiseContinuityRoot.h"
#include "../FormAnalysis/HyxFormSamples.h"
#include "../Forms/HyxRefuseInput.h"
#include "HyxMathConstants.h"
#include "HyxMathFunctionXY.h"
#include "HyxOptimiserRecording.h"
#include "HyxSettings.h"
#include <algorithm>
#include <string_view>

namespace {

using Equation = std::shared_ptr<HyxMathFunctionXY>;

// Answers of SetSupportEquations, where 0 means success.
constexpr int refused = 666, alreadySet = 2;

// How finely results are measured, unless a client says otherwise.
constexpr int factorForCurves = 5, factorForSurfaces = 2;
// Two samples for each control point let rational surfaces move farther than they tell.
constexpr int factorForRationalSurfaces = 3;

}

// A negative tolerance counts as its opposite.
HyxOptimiseContinuityRoot::HyxOptimiseContinuityRoot(HyxFrFNurbsMultiForm& curves, double tolerance)
    : _InputMultiForm(&curves) {
  _Options.tolerance = std::abs(tolerance);
  _Options.discretizationFactor = factorForCurves;
  CreateMaxDistance(nullptr);
}

HyxOptimiseContinuityRoot::HyxOptimiseContinuityRoot(HyxFrFNurbsBipar& surface, double tolerance)
    : _InputBipar(&surface) {
  _Options.tolerance = std::abs(tolerance);
  // The test of the rules asks the surface for its configuration, which works here because
  // _InputBipar is already set.
  _Options.discretizationFactor =
      surface.IsRational() && !FollowsOldRules() ? factorForRationalSurfaces : factorForSurfaces;
  CreateMaxDistance(nullptr);
}

void HyxOptimiseContinuityRoot::ActivateG1BoundaryCheck(double angle) {
  constexpr double quarterOfADegree = 0.25 * HyxDegreeToRadian;
  _Options.checksG1 = true;
  // A negative angle asks for the default, about 0.00436 radians. An angle of 0 is taken as it is.
  _Options.g1Tolerance = angle < 0 ? quarterOfADegree : angle;
}

void HyxOptimiseContinuityRoot::SetDiscretization(int factor, unsigned char deformedArcsOnly) {
  const int forcedFactor = HyxSettings::Get().OptimiseContinuity_LocalRefinement;
  // A setting other than 0 beats every caller: at 4 the factor is 4, and only deformed arcs are
  // measured, whatever was asked.
  _Options.discretizationFactor = forcedFactor != 0 ? forcedFactor : factor;
  _Options.measuresDeformedArcsOnly = forcedFactor != 0 || deformedArcsOnly != 0;
}

void HyxOptimiseContinuityRoot::SetKnotsToKeep(int count, const int* knots, int direction) {
  // A count of 0 may come without an array and empties the list. A direction other than 0 or 1 is
  // passed over without an error.
  if (count < 0 || (count > 0 && !knots)) HyxRefuseUnsuited("HyxOptimiseContinuity");
  if (direction == 0 || direction == 1) _Options.knotsToKeep[direction].assign(knots, knots + count);
}

void HyxOptimiseContinuityRoot::SetImposedBoundaryContinuity(int left, int right, int direction) {
  // Orders from 0 to 2 can be imposed, in direction 0 or 1. Even 0 and 0 count as imposed, which
  // differs from never calling this.
  if (direction < 0 || direction > 1 || std::min(left, right) < 0 || std::max(left, right) > 2)
    HyxRefuseUnsuited("HyxOptimiseContinuity");
  _Options.ends[direction] = {true, left, right};
}

void HyxOptimiseContinuityRoot::SetSupport(HyxFrFNurbsBipar* support) {
  _Options.support = support;
  if (!support || _InputBipar) return;
  // SetSupportEquations stores pointers that own nothing. On success they are replaced by the
  // owning ones, or the functions would be gone when this method returns. If it refuses, the new
  // functions are dropped and earlier equations stay.
  const auto owned = HyxCoordinatesOf(*support);
  if (SetSupportEquations(owned[0].get(), owned[1].get(), owned[2].get()) == 0) _Options.supportEquations = owned;
}

int HyxOptimiseContinuityRoot::SetSupportEquations(HyxMathFunctionXY* x, HyxMathFunctionXY* y, HyxMathFunctionXY* z) {
  // The first equations stay; later ones are not compared with them. Surfaces can't have any, and
  // curves need all three.
  if (HasSupportEquations()) return alreadySet;
  if (_InputBipar || !x || !y || !z) return refused;
  const std::shared_ptr<const void> owner;   // these share nothing, so they delete nothing
  // Each pointer has an address but no owner, so the caller must keep the functions alive until
  // the run is over.
  _Options.supportEquations = {Equation(owner, x), Equation(owner, y), Equation(owner, z)};
  return 0;
}

int HyxOptimiseContinuityRoot::AddMeasurePoints(const HyxMathSetOfPointsND* parameters, const HyxMathPoint** places,
                                                const HyxMathVector** normals, const double* tolerances,
                                                const double* angles) {
  _Options.hasMeasurePoints = true;
  return _Measure->AddMeasurePoints(parameters, places, normals, tolerances, angles);
}

void HyxOptimiseContinuityRoot::SetDiscreetMeasureMode(int mode) {
  // The option is kept as well, because IsSampled reads it when a measure is made anew for a
  // reference.
  _Options.chosenMeasureMode = mode;
  _Measure->SetDiscreetMeasureMode(mode);
}

int HyxOptimiseContinuityRoot::RunInside(const HyxOptimiseContinuityRoot& outer, HyxOptimiserOptions options) {
  // An optimiser by itself has level 1, so one that runs inside it gets 1 + 1 = 2.
  _NestingLevel += outer._NestingLevel;
  // Must happen before the options are moved, while the list still holds the outer ranks.
  for (int d = 0; d < (_InputBipar ? 2 : 1); ++d)
    options.knotsToKeep[d] = HyxFollowKnots(options.knotsToKeep[d], outer.InputKnotsAlong(d), InputKnotsAlong(d));
  // Takes the equations out, since SetSupportEquations would otherwise find them set and answer 2.
  // The local copies also keep owned functions alive until Run returns. If there are none, the
  // refusal is ignored.
  const auto [x, y, z] = std::exchange(options.supportEquations, {});
  _Options = std::move(options);
  SetDiscretization(_Options.discretizationFactor, 0);
  SetSupportEquations(x.get(), y.get(), z.get());
  return Run();
}

void HyxOptimiseContinuityRoot::SetName(const char* name) {
  _Name = name ? name : "";
  std::ranges::replace(_Name, ' ', '_');
}

const char* HyxOptimiseContinuityRoot::GetReplayName(const char* keepName, bool& isMatching) const {
  constexpr const char* anyOptimiser = "HyxOptimiseContinuity";
  constexpr const char* ofType[] = {"HyxOptimiseContinuityImpl", "HyxOptimiseContinuityForceImpl",
                                    "HyxOptimiseContinuityVd11"};
  constexpr const char* ofLevel[] = {"HyxOptimiseContinuityLevel1", "HyxOptimiseContinuityLevel2"};
  // The second name follows the order of Type, whose first value is 1. Levels above 2 have no name
  // of their own.
  std::vector<const char*> names = {anyOptimiser, ofType[GetType() - General]};
  if (_NestingLevel <= std::ssize(ofLevel)) names.push_back(ofLevel[_NestingLevel - 1]);

  const std::string_view wanted = keepName ? keepName : "";
  const auto found = std::ranges::find(names, wanted);
  isMatching = found != names.end();
  // The answer points to one of the literals above and never to keepName, so it stays valid.
  return isMatching ? *found : anyOptimiser;
}

int HyxOptimiseContinuityRoot::Run() {
  const bool hasKnots = _InputBipar ? _InputBipar->GetKnotVectorU() && _InputBipar->GetKnotVectorV()
                                    : _InputMultiForm->GetKnotVector() != nullptr;
  // A surface needs both knot vectors. Without them nothing is run, and results and deformation
  // stay as they were.
  if (!hasKnots) return 1;
  const char* const keepName = HyxOptimiserRecording::GetKeepName();
  bool isRecorded = false;
  if (keepName) GetReplayName(keepName, isRecorded);
  return isRecorded ? HyxOptimiserRecording::Run(*this) : RunOptimisation();
}

HyxOptimiserInput HyxOptimiseContinuityRoot::GetInput() const {
  const HyxTolerance* model = nullptr;
  if (_InputBipar) _InputBipar->GetTolerance(model);
  else _InputMultiForm->GetTolerance(model);
  HyxOptimiserInput input{_Options};
  input.type = GetType();
  if (model) input.model = model;
  input.scale = input.model->Scale();
  input.kind = _InputBipar ? HyxOptimiserInput::OfSurface : HyxOptimiserInput::OfCurves;
  input.isOnSupport = HasSupportEquations();
  // The reference counts for the general optimiser only, as its run is the one that makes a new
  // measure for it.
  input.discreetMeasureMode = IsSampled(GetType() == General ? _Options.reference : nullptr);
  input.configuration = GetSoftwareConfiguration();
  input.curves = _InputMultiForm;
  input.surface = _InputBipar;
  return input;
}

HyxWorkForm HyxOptimiseContinuityRoot::CopyOfInput() const {
  return _InputBipar ? HyxWorkForm(*_InputBipar) : HyxWorkForm(*_InputMultiForm);
}

HyxSoftwareConfiguration* HyxOptimiseContinuityRoot::GetSoftwareConfiguration() const {
  return _InputBipar ? _InputBipar->GetSoftwareConfiguration() : _InputMultiForm->GetSoftwareConfiguration();
}

bool HyxOptimiseContinuityRoot::FollowsOldRules() const {
  // Either condition is enough: a setting other than 0 brings the old rules back at the newest
  // level too.
  return GetQelLevel(GetSoftwareConfiguration(), "") < HyxQelVersionLevel_OptimiseContinuity_FindFarPlaces ||
         HyxSettings::Get().HyxOptimise_Level != 0;
}

void HyxOptimiseContinuityRoot::SetResult(HyxWorkForm&& result) {
  _ResultMultiForm = result.ReleaseCurves();
  _ResultBipar = result.ReleaseSurface();
}

// Sampling suits forms with weights, whose control points tell less about distances. It can also compare two degrees.
bool HyxOptimiseContinuityRoot::IsSampled(const HyxFrFNurbsMultiForm* reference) const {
  // A chosen mode beats everything else, even for forms with weights. Otherwise weights ask for
  // samples, and so does a reference of another degree, say 3 against 5.
  if (_Options.chosenMeasureMode) return *_Options.chosenMeasureMode != 0;
  if (_InputBipar) return _InputBipar->IsRational();
  if (!reference) return _InputMultiForm->IsRational();
  return reference->IsRational() || HyxKnotsAlong(reference, nullptr, 0).GetDegree() != InputKnotsAlong(0).GetDegree();
}

void HyxOptimiseContinuityRoot::CreateMaxDistance(HyxFrFNurbsMultiForm* reference) {
  // The two ways of measuring exclude each other: knots are inserted just when no samples are
  // taken. A surface is measured against itself, whatever the reference.
  const bool insertsKnots = !IsSampled(reference);
  if (_InputBipar) _Measure.emplace(_InputBipar, insertsKnots);
  else _Measure.emplace(reference ? reference : _InputMultiForm, insertsKnots);
}

// The gate works on *_Measure, so the measure must not be made anew while the gate is in use.
// Sliding mode and equations are passed on here and not in their setters, so they also reach a
// measure made for a reference.
HyxDeformationGate HyxOptimiseContinuityRoot::MakeGate() {
  if (_Options.slidingMode != 0) _Measure->SetSlidingConvergenceMode(_Options.slidingMode);
  const auto& [x, y, z] = _Options.supportEquations;
  if (x) _Measure->SetSupportEquations(x.get(), y.get(), z.get());
  HyxDeformationGate::Rules rules{.tolerance = _Options.tolerance,
                                  .factor = _Options.discretizationFactor,
                                  .deformedArcsOnly = _Options.measuresDeformedArcsOnly != 0,
                                  .resetsInitial = _Options.reference != nullptr,
                                  .findsFarPlaces = _Options.slidingMode == 0 && !FollowsOldRules()};
  // Without the check the rule keeps its initial value, and no angle is handed over.
  if (_Options.checksG1) rules.borderTurn = _Options.g1Tolerance;
  return HyxDeformationGate(*_Measure, rules);
}
