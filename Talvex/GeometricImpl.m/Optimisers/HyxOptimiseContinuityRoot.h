#pragma once
#include "HyxKept.h"
#include "HyxNurbsMaxDistance.h"
#include "HyxOptimiseContinuity.h"
#include "HyxWorkForm.h"
#include <array>
#include <optional>
#include <string>

class HyxMathFunctionXY;
struct HyxOptimiserInput;

// What all optimisers have in common: their settings, and the measure of the deformation. A derived class does the work
// in RunOptimisation.
class HyxOptimiseContinuityRoot : public HyxOptimiseContinuity {
public:
  // The optimisers, as records number them.
  enum Type : int { General = 1, Forced = 2, Global = 3 };

  void ActivateG1BoundaryCheck(double angle) override;
  void SetKeepSegmentation(int flag) override { _KeepSegmentation = flag != 0; }
  void SetObjectiveContinuity(int order) override { _ObjectiveContinuity = order; }
  void SetDiscretization(int factor, unsigned char deformedArcsOnly) override;
  void SetKnotsToKeep(int count, const int* knots, int direction) override;
  void SetImposedBoundaryContinuity(int left, int right, int direction) override;
  void SetSlidingMode(int mode) override { _SlidingMode = mode; }
  int GetSlidingMode() override { return _SlidingMode; }
  void SetSupport(HyxFrFNurbsBipar*) override;
  void SetDebugSupport(HyxFrFNurbsBipar* support) override { _DebugSupport = support; }
  int SetSupportEquations(HyxMathFunctionXY* x, HyxMathFunctionXY* y, HyxMathFunctionXY* z) override;
  int AddMeasurePoints(const HyxMathSetOfPointsND* parameters, const HyxMathPoint** places,
                       const HyxMathVector** normals, const double* tolerances, const double* angles) override;
  void SetDiscreetMeasureMode(int mode) override;
  void SetReferenceMultiForm(HyxFrFNurbsMultiForm* reference) override {
    if (_InputMultiForm) _Reference = reference;
  }
  void SetMultiFormFunctionMode(int mode) override { _MultiFormFunctionMode = mode; }
  void SetName(const char*) override;
  int Run() override;
  HyxFrFNurbsBipar* GetResultBipar() override { return _ResultBipar; }
  HyxFrFNurbsMultiForm* GetResultMultiForm() override { return _ResultMultiForm; }
  double GetDeformation() override { return _Deformation; }

  // The run itself, which Run may record. Answers 0 once it has called SetResult.
  virtual int RunOptimisation() = 0;

  virtual Type GetType() const = 0;
  // Tells what the run starts from.
  virtual HyxOptimiserInput GetInput() const;
  const std::string& GetName() const { return _Name; }
  // Answers the name under which runs are recorded when only operators of that name are, and whether this is one of
  // them: all optimisers have one name, each type has one, and so have those of the first and second nesting level.
  const char* GetReplayName(const char* keepName, bool& isMatching) const;
  // Takes the options of the optimiser that runs this one inside itself, but for the objective, the segmentation and
  // the check of the border, which depend on the run. The knots to keep are found again by value, since this one may
  // start from a later form. `direction` is 0, unless the outer one works on the curves of a surface: then it is the
  // direction in which they run, and only its options count.
  void RunInside(const HyxOptimiseContinuityRoot& outer, int direction);

protected:
  explicit HyxOptimiseContinuityRoot(HyxFrFNurbsMultiForm&);
  explicit HyxOptimiseContinuityRoot(HyxFrFNurbsBipar&);

  bool HasSupportEquations() const { return _SupportEquations[0] != nullptr; }
  // A copy of the original.
  HyxWorkForm CopyOfInput() const;
  HyxSoftwareConfiguration* GetSoftwareConfiguration() const;
  const HyxKnotVector& InputKnotsAlong(int direction) const {
    return HyxKnotsAlong(_InputMultiForm, _InputBipar, direction);
  }
  void SetResult(HyxWorkForm&&);

  // Makes a measure of the distance to these curves, or to the original.
  void CreateMaxDistance(HyxFrFNurbsMultiForm*);
  // Hands the sliding mode and the support to the measure.
  void SetMaxDistanceOptions();
  // Measures a form, which the measure then holds until the next run. Answers 0 if that could be done.
  int RunMaxDistance(HyxWorkForm&);

  HyxFrFNurbsMultiForm* const _InputMultiForm = nullptr;
  HyxFrFNurbsBipar* const _InputBipar = nullptr;   // one of the two is there
  HyxFrFNurbsMultiForm* _Reference = nullptr;

  std::optional<int> _MultiFormFunctionMode;
  int _SlidingMode = 0;
  bool _KeepSegmentation = false;
  int _ObjectiveContinuity = -1;
  int _DiscretizationFactor;
  bool _LocalDiscretization = false;
  bool _G1Check = false;
  double _G1Tolerance = -1;
  std::array<std::vector<int>, 2> _KnotsToKeep;   // for each direction
  std::array<HyxEndOrders, 2> _EndOrders;
  std::optional<int> _DiscreetMeasureMode;   // what a client has chosen
  std::optional<HyxNurbsMaxDistance> _Measure;
  double _Deformation = 0;

private:
  using Equation = std::shared_ptr<HyxMathFunctionXY>;   // not owned if a client gave it
  using SupportEquations = std::array<Equation, 3>;

  // Whether the distance to these curves, or to the original, is measured by samples.
  bool IsSampled(const HyxFrFNurbsMultiForm* reference) const;

  int _NestingLevel = 1;
  std::string _Name;
  HyxFrFNurbsBipar *_Support = nullptr, *_DebugSupport = nullptr;
  SupportEquations _SupportEquations;
  bool _HasMeasurePoints = false;
  HyxFrFNurbsMultiForm* _ResultMultiForm = nullptr;   // the results belong to the client
  HyxFrFNurbsBipar* _ResultBipar = nullptr;
};
