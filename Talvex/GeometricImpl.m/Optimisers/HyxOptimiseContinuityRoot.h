#pragma once
#include "HyxDeformationGate.h"
#include "HyxOptimiseContinuity.h"
#include "HyxOptimiserInput.h"
#include <string>

// What all optimisers have in common: their options, and the measure of the deformation. A derived class does the work
// in RunOptimisation.
class HyxOptimiseContinuityRoot : public HyxOptimiseContinuity {
public:
  // The optimisers, as records number them.
  enum Type : int { General = 1, Forced = 2, Global = 3 };

  void ActivateG1BoundaryCheck(double angle) override;
  void SetKeepSegmentation(int flag) override { _Options.keepsSegmentation = flag != 0; }
  void SetObjectiveContinuity(int order) override { _Options.objectiveContinuity = order; }
  void SetDiscretization(int factor, unsigned char deformedArcsOnly) override;
  void SetKnotsToKeep(int count, const int* knots, int direction) override;
  void SetImposedBoundaryContinuity(int left, int right, int direction) override;
  void SetSlidingMode(int mode) override { _Options.slidingMode = mode; }
  int GetSlidingMode() override { return _Options.slidingMode; }
  void SetSupport(HyxFrFNurbsBipar*) override;
  void SetDebugSupport(HyxFrFNurbsBipar* support) override { _Options.debugSupport = support; }
  int SetSupportEquations(HyxMathFunctionXY* x, HyxMathFunctionXY* y, HyxMathFunctionXY* z) override;
  int AddMeasurePoints(const HyxMathSetOfPointsND* parameters, const HyxMathPoint** places,
                       const HyxMathVector** normals, const double* tolerances, const double* angles) override;
  void SetDiscreetMeasureMode(int mode) override;
  void SetReferenceMultiForm(HyxFrFNurbsMultiForm* reference) override {
    if (_InputMultiForm) _Options.reference = reference;
  }
  void SetMultiFormFunctionMode(int mode) override { _Options.multiFormFunctionMode = mode; }
  void SetName(const char*) override;
  int Run() override;
  HyxFrFNurbsBipar* GetResultBipar() override { return _ResultBipar; }
  HyxFrFNurbsMultiForm* GetResultMultiForm() override { return _ResultMultiForm; }
  double GetDeformation() override { return _Deformation; }
  double GetDeformationRatio() override { return _Deformation == 0 ? 0 : _Deformation / _Options.tolerance; }

  // The run itself, which Run may record. Answers 0 once it has called SetResult.
  virtual int RunOptimisation() = 0;

  virtual Type GetType() const = 0;
  // Tells what the run starts from.
  virtual HyxOptimiserInput GetInput() const;
  const std::string& GetName() const { return _Name; }
  // Answers the name under which runs are recorded when only operators of that name are, and whether this is one of
  // them: all optimisers have one name, each type has one, and so have those of the first and second nesting level.
  const char* GetReplayName(const char* keepName, bool& isMatching) const;
  // Runs with these options inside another optimiser. The knots to keep are those of the other's original: here they
  // are found again by value, since this one may start from a later form.
  int RunInside(const HyxOptimiseContinuityRoot& outer, HyxOptimiserOptions);

protected:
  HyxOptimiseContinuityRoot(HyxFrFNurbsMultiForm&, double tolerance);
  HyxOptimiseContinuityRoot(HyxFrFNurbsBipar&, double tolerance);

  bool HasSupportEquations() const { return _Options.supportEquations[0] != nullptr; }
  // A copy of the original.
  HyxWorkForm CopyOfInput() const;
  HyxSoftwareConfiguration* GetSoftwareConfiguration() const;
  // Whether knots are chosen by the rules of older configurations (HyxBatchThinning): below the level
  // OptimiseContinuity_FindFarPlaces, and with the setting HyxOptimise_Level.
  bool FollowsOldRules() const;
  const HyxKnotVector& InputKnotsAlong(int direction) const {
    return HyxKnotsAlong(_InputMultiForm, _InputBipar, direction);
  }
  void SetResult(HyxWorkForm&&);

  // Makes a measure of the distance to these curves, or to the original.
  void CreateMaxDistance(HyxFrFNurbsMultiForm*);
  // Makes the gate to the measure, with these options.
  HyxDeformationGate MakeGate();

  HyxFrFNurbsMultiForm* const _InputMultiForm = nullptr;
  HyxFrFNurbsBipar* const _InputBipar = nullptr;   // one of the two is there
  HyxOptimiserOptions _Options;
  std::optional<HyxNurbsMaxDistance> _Measure;
  double _Deformation = 0;

private:
  // Whether the distance to these curves, or to the original, is measured by samples.
  bool IsSampled(const HyxFrFNurbsMultiForm* reference) const;

  int _NestingLevel = 1;
  std::string _Name;
  HyxFrFNurbsMultiForm* _ResultMultiForm = nullptr;   // the results belong to the client
  HyxFrFNurbsBipar* _ResultBipar = nullptr;
};
