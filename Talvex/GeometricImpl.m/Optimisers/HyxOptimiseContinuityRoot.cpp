#include "HyxOptimiseContinuityRoot.h"
#include "HyxMathConstants.h"
#include "HyxMathFunctionXY.h"
#include "HyxOptimiserInput.h"
#include "HyxOptimiserRecording.h"
#include "HyxSettings.h"
#include "HyxTalvexError.h"
#include <algorithm>
#include <string_view>

namespace {

constexpr int refused = 666, alreadySet = 2;

// How finely results are measured, unless a client says otherwise.
constexpr int factorForCurves = 5, factorForSurfaces = 2;

[[noreturn]] void Refuse(const char* file = __builtin_FILE(), int line = __builtin_LINE()) {
  HyxTalvexInternalError::Raise({HyxTalvexInternalError::ObjectCreationFailed, nullptr, file, line},
                                "HyxOptimiseContinuity");
}

}

HyxOptimiseContinuityRoot::HyxOptimiseContinuityRoot(HyxFrFNurbsMultiForm& curves)
    : _InputMultiForm(&curves), _DiscretizationFactor(factorForCurves) {
  CreateMaxDistance(nullptr);
}

HyxOptimiseContinuityRoot::HyxOptimiseContinuityRoot(HyxFrFNurbsBipar& surface)
    : _InputBipar(&surface), _DiscretizationFactor(factorForSurfaces) {
  CreateMaxDistance(nullptr);
}

void HyxOptimiseContinuityRoot::ActivateG1BoundaryCheck(double angle) {
  constexpr double quarterOfADegree = 0.25 * HyxDegreeToRadian;
  _G1Check = true;
  _G1Tolerance = angle < 0 ? quarterOfADegree : angle;
}

void HyxOptimiseContinuityRoot::SetDiscretization(int factor, unsigned char deformedArcsOnly) {
  const int forcedFactor = HyxSettings::Get().OptimiseContinuity_LocalRefinement;
  _DiscretizationFactor = forcedFactor != 0 ? forcedFactor : factor;
  _LocalDiscretization = forcedFactor != 0 || deformedArcsOnly != 0;
}

void HyxOptimiseContinuityRoot::SetKnotsToKeep(int count, const int* knots, int direction) {
  if (count < 0 || (count > 0 && !knots)) Refuse();
  if (direction == 0 || direction == 1) _KnotsToKeep[direction].assign(knots, knots + count);
}

void HyxOptimiseContinuityRoot::SetImposedBoundaryContinuity(int left, int right, int direction) {
  if (direction < 0 || direction > 1 || std::min(left, right) < 0 || std::max(left, right) > 2) Refuse();
  _EndOrders[direction] = {true, left, right};
}

void HyxOptimiseContinuityRoot::SetSupport(HyxFrFNurbsBipar* support) {
  _Support = support;
  if (!support || _InputBipar) return;
  HyxMathFunctionXY *x, *y, *z;
  support->GetGlobalEquation(x, y, z);
  const SupportEquations owned = {Equation(x), Equation(y), Equation(z)};
  if (SetSupportEquations(x, y, z) == 0) _SupportEquations = owned;
}

int HyxOptimiseContinuityRoot::SetSupportEquations(HyxMathFunctionXY* x, HyxMathFunctionXY* y, HyxMathFunctionXY* z) {
  if (_SupportEquations[0]) return alreadySet;
  if (_InputBipar || !x || !y || !z) return refused;
  const std::shared_ptr<const void> owner;   // these share nothing, so they delete nothing
  _SupportEquations = {Equation(owner, x), Equation(owner, y), Equation(owner, z)};
  return 0;
}

int HyxOptimiseContinuityRoot::AddMeasurePoints(const HyxMathSetOfPointsND* parameters, const HyxMathPoint** places,
                                                const HyxMathVector** normals, const double* tolerances,
                                                const double* angles) {
  _HasMeasurePoints = true;
  return _Measure->AddMeasurePoints(parameters, places, normals, tolerances, angles);
}

void HyxOptimiseContinuityRoot::SetDiscreetMeasureMode(int mode) {
  _DiscreetMeasureMode = mode;
  _Measure->SetDiscreetMeasureMode(mode);
}

void HyxOptimiseContinuityRoot::RunInside(const HyxOptimiseContinuityRoot& outer, int direction) {
  _NestingLevel += outer._NestingLevel;
  SetDiscretization(outer._DiscretizationFactor, 0);
  _SlidingMode = outer._SlidingMode;
  _Reference = outer._Reference;
  const auto& [x, y, z] = outer._SupportEquations;
  SetSupportEquations(x.get(), y.get(), z.get());
  for (int d = 0; d < (_InputBipar ? 2 : 1); ++d) {
    const std::vector<int>& toKeep = outer._KnotsToKeep[direction + d];
    _KnotsToKeep[d] = HyxFollowKnots(toKeep, outer.InputKnotsAlong(d), InputKnotsAlong(d));
    _EndOrders[d] = outer._EndOrders[direction + d];
  }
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
  std::vector<const char*> names = {anyOptimiser, ofType[GetType() - General]};
  if (_NestingLevel <= std::ssize(ofLevel)) names.push_back(ofLevel[_NestingLevel - 1]);

  const std::string_view wanted = keepName ? keepName : "";
  const auto found = std::ranges::find(names, wanted);
  isMatching = found != names.end();
  return isMatching ? *found : anyOptimiser;
}

int HyxOptimiseContinuityRoot::Run() {
  const bool hasKnots = _InputBipar ? _InputBipar->GetKnotVectorU() && _InputBipar->GetKnotVectorV()
                                    : _InputMultiForm->GetKnotVector() != nullptr;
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
  HyxOptimiserInput input;
  input.type = GetType();
  if (model) input.model = model;
  input.scale = input.model->Scale();
  input.kind = _InputBipar ? HyxOptimiserInput::OfSurface : HyxOptimiserInput::OfCurves;
  input.isOnSupport = HasSupportEquations();
  input.slidingMode = _SlidingMode;
  input.discreetMeasureMode = IsSampled(GetType() == General ? _Reference : nullptr);
  input.keepsSegmentation = _KeepSegmentation;
  input.discretizationFactor = _DiscretizationFactor;
  input.measuresDeformedArcsOnly = _LocalDiscretization;
  input.objectiveContinuity = _ObjectiveContinuity;
  input.ends = _EndOrders;
  input.checksG1 = _G1Check;
  input.g1Tolerance = _G1Tolerance;
  input.knotsToKeep = _KnotsToKeep;
  input.multiFormFunctionMode = _MultiFormFunctionMode;
  input.hasMeasurePoints = _HasMeasurePoints;
  input.configuration = GetSoftwareConfiguration();
  input.curves = _InputMultiForm;
  input.surface = _InputBipar;
  input.reference = _Reference;
  input.support = _Support;
  input.debugSupport = _DebugSupport;
  for (int i = 0; i < 3; ++i) input.supportEquations[i] = _SupportEquations[i].get();
  return input;
}

HyxWorkForm HyxOptimiseContinuityRoot::CopyOfInput() const {
  return _InputBipar ? HyxWorkForm(*_InputBipar) : HyxWorkForm(*_InputMultiForm);
}

HyxSoftwareConfiguration* HyxOptimiseContinuityRoot::GetSoftwareConfiguration() const {
  return _InputBipar ? _InputBipar->GetSoftwareConfiguration() : _InputMultiForm->GetSoftwareConfiguration();
}

void HyxOptimiseContinuityRoot::SetResult(HyxWorkForm&& result) {
  _ResultMultiForm = result.ReleaseCurves();
  _ResultBipar = result.ReleaseSurface();
}

// Sampling suits forms with weights, whose control points tell less about distances. It can also compare two degrees.
bool HyxOptimiseContinuityRoot::IsSampled(const HyxFrFNurbsMultiForm* reference) const {
  if (_DiscreetMeasureMode) return *_DiscreetMeasureMode != 0;
  if (_InputBipar) return _InputBipar->IsRational();
  if (!reference) return _InputMultiForm->IsRational();
  return reference->IsRational() || HyxKnotsAlong(reference, nullptr, 0).GetDegree() != InputKnotsAlong(0).GetDegree();
}

void HyxOptimiseContinuityRoot::CreateMaxDistance(HyxFrFNurbsMultiForm* reference) {
  const bool insertsKnots = !IsSampled(reference);
  if (_InputBipar) _Measure.emplace(_InputBipar, insertsKnots);
  else _Measure.emplace(reference ? reference : _InputMultiForm, insertsKnots);
}

void HyxOptimiseContinuityRoot::SetMaxDistanceOptions() {
  if (_SlidingMode != 0) _Measure->SetSlidingConvergenceMode(_SlidingMode);
  const auto& [x, y, z] = _SupportEquations;
  if (x) _Measure->SetSupportEquations(x.get(), y.get(), z.get());
}

int HyxOptimiseContinuityRoot::RunMaxDistance(HyxWorkForm& form) {
  const auto choose = [&](auto* deformed) {
    _Measure->SetIsoparametricalMaxDistanceComputation(deformed, _DiscretizationFactor, _LocalDiscretization,
                                                       _Reference != nullptr);
  };
  if (_InputBipar) choose(form.Surface());
  else choose(form.Curves());
  if (_G1Check) _Measure->ActivateG1BoundaryCheck();
  return _Measure->Run();
}
