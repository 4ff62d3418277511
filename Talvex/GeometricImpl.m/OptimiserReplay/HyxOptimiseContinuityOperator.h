#pragma once
#include "../Optimisers/HyxOptimiseContinuityRoot.h"
#include "HyxGeoFactory.h"
#include "HyxMathFunctionXY.h"
#include "HyxQelOperator.h"
#include "HyxRecordedForms.h"
#include "HyxString.h"

struct HyxOptimiseContinuityOutputData;

// An optimiser that was made from a record, with all that was made for it.
struct HyxReplayedOptimiser {
  const HyxTolerance* tolerance = &HyxGetDefaultTolerance();
  double ratio = 1;   // of the scale of the replay to that of the record
  HyxKept<HyxSoftwareConfiguration> configuration;
  std::unique_ptr<HyxFrFNurbsMultiForm> curves, reference;
  std::unique_ptr<HyxFrFNurbsBipar> surface, support;
  std::array<std::unique_ptr<HyxMathFunctionXY>, 3> supportEquations;
  std::unique_ptr<HyxOptimiseContinuityRoot> optimiser;
  int recordVersion = 0;

  std::unique_ptr<HyxFrFNurbsMultiForm> resultCurves;
  std::unique_ptr<HyxFrFNurbsBipar> resultSurface;
  HyxGeometry *shownInput = nullptr, *shownResult = nullptr;   // they belong to the factory
};

// Lets an optimiser run as an operator, so that its run is recorded, and can be replayed from there.
class HyxOptimiseContinuityOperator : public HyxQelOperator {
public:
  // The versions of records, by what each has added.
  enum RecordVersion : short {
    First = 1,
    WithSupportEquations = 2,
    WithConfiguration = 3,
    WithNeededVersion = 4,
    WithMultiFormFunction = 5,
    WithDeformedArcsOnly = 6,
    Newest = WithDeformedArcsOnly
  };

  // Tells the optimisers how to record their runs.
  static void Register();

  // The optimiser stays the caller's, with its results.
  explicit HyxOptimiseContinuityOperator(HyxOptimiseContinuityRoot& optimiser) : _optimiser(optimiser) {}
  explicit HyxOptimiseContinuityOperator(HyxReplayedOptimiser&&, HyxGeoFactory*);
  // Answers null for a record that asks for a newer version, or has no form or no optimiser.
  static std::unique_ptr<HyxOptimiseContinuityOperator> Load(HyxQelStream&, short version);

  // The name that chooses this run among those to be recorded.
  const HyxString* GetOperatorId() override;
  HyxSoftwareConfiguration* GetSoftwareConfiguration() const override;

  void Dump(HyxQelOutput&) override;
  void WriteInput(HyxQelStream&) override;
  void DumpOutput(HyxQelStream& recorded, HyxQelOutput&, int) override;
  void DumpOutput(HyxQelOutput&) override;
  HyxCheckDiagnostic CheckOutput(HyxQelOutput&) override;
  void WriteOutput(HyxQelStream&) override;
  bool ValidateOutput(HyxQelStream& recorded, HyxQelOutput&, int) override;

protected:
  HyxExtQelReplay* IsRecordable(short& version, short& subVersion) override;
  int RunOperator() override;

private:
  HyxFormContext OutputContext() const;
  HyxOptimiseContinuityOutputData GetOutput() const;

  std::optional<HyxReplayedOptimiser> _replayed;   // only in a replay
  HyxOptimiseContinuityRoot& _optimiser;
  HyxString _identifier;
};
