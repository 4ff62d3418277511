/*
 * Lets an optimiser run as an operator in two settings. For a recording, RunAsOperator wraps the
 * caller's optimiser for the length of one run, and the results stay the caller's. In a replay
 * _replayed owns the optimiser, its forms and its results, and input and result are shown in the
 * factory if there is one. The methods that serve both settings tell them apart by whether
 * _replayed is set.
 */
#include "HyxOptimiseContinuityOperator.h"
#include "../Optimisers/HyxOptimiserInput.h"
#include "../Optimisers/HyxOptimiserRecording.h"
#include "HyxGeoBasicStreamFactory.h"
#include "HyxGuards.h"
#include "HyxOptimiseContinuityOutputData.h"
#include "HyxOptimiserDisplay.h"
#include "HyxOptimiserDumps.h"
#include "HyxOptimiserValidation.h"
#include "HyxQelReplayRecord.h"

namespace {

int RunAsOperator(HyxOptimiseContinuityRoot& optimiser) {
  const char*& prefix = HyxQelReplayRecord::_PrefixOfThread;
  const std::string& name = optimiser.GetName();
  // An optimiser without a name leaves the prefix of the thread as it is.
  const HyxScopedValue nameOfRecord(prefix, name.empty() ? prefix : name.c_str());

  HyxOptimiseContinuityOperator op(optimiser);
  op.Dump(HyxQelOutput::GetOut());
  const int status = op.Run();
  op.DumpOutput(HyxQelOutput::GetOut());
  return status;
}

// Takes over a result, which an earlier run may have given already.
template <class Form> void Keep(Form* result, std::unique_ptr<Form>& kept) {
  // Resetting to the pointer that is already held would delete the result and keep a dangling
  // pointer to it.
  if (result != kept.get()) kept.reset(result);
}

}

void HyxOptimiseContinuityOperator::Register() {
  HyxOptimiserRecording::Install(HyxQelReplayRecord::GetKeepName, RunAsOperator);
}

HyxOptimiseContinuityOperator::HyxOptimiseContinuityOperator(HyxReplayedOptimiser&& replayed, HyxGeoFactory* factory)
    : HyxQelOperator(factory), _replayed(std::move(replayed)), _optimiser(*_replayed->optimiser) {
  // _replayed is declared before _optimiser, so it has been filled by the time the reference is
  // bound to the optimiser inside it. Swapping the two members would break this.
  const HyxOptimiserInput input = _optimiser.GetInput();
  if (factory) _replayed->shownInput = HyxShowForms(*factory, input.curves, input.support, input.surface);
}

const HyxString* HyxOptimiseContinuityOperator::GetOperatorId() {
  bool isMatching;
  const char* const name = _optimiser.GetReplayName(HyxQelReplayRecord::GetKeepName(), isMatching);
  if (!(_identifier == name)) _identifier = name;   // whoever has asked before still holds the text
  return &_identifier;
}

HyxSoftwareConfiguration* HyxOptimiseContinuityOperator::GetSoftwareConfiguration() const {
  return _optimiser.GetInput().configuration;
}

HyxExtQelReplay* HyxOptimiseContinuityOperator::IsRecordable(short& version, short& subVersion) {
  version = 1;
  // The layout of the record goes by subVersion: WriteInput writes the newest, and the loaders
  // pass subVersion on to Load while they ignore version.
  subVersion = Newest;
  return new HyxGeoBasicStreamFactory;
}

int HyxOptimiseContinuityOperator::RunOperator() {
  const int status = _optimiser.RunOptimisation();
  if (!_replayed) return status;
  // The results are taken over before they are shown, because the display below reads them from
  // _replayed.
  Keep(_optimiser.GetResultMultiForm(), _replayed->resultCurves);
  Keep(_optimiser.GetResultBipar(), _replayed->resultSurface);
  if (GetFactory()) {
    const HyxOptimiserInput input = _optimiser.GetInput();
    _replayed->shownResult =
        HyxShowForms(*GetFactory(), _replayed->resultCurves.get(), input.support, _replayed->resultSurface.get());
  }
  return status;
}

// The results

HyxOptimiseContinuityOutputData HyxOptimiseContinuityOperator::GetOutput() const {
  HyxOptimiseContinuityOutputData output;
  output.deformation = _optimiser.GetDeformation();
  output.ratio = _optimiser.GetDeformationRatio();
  output.curves = _optimiser.GetResultMultiForm();
  output.surface = _optimiser.GetResultBipar();
  return output;
}

HyxFormContext HyxOptimiseContinuityOperator::OutputContext() const {
  // Outside a replay the record has the scale of the run, so the ratio is 1.
  return {_replayed ? _replayed->ratio : 1, nullptr, *_optimiser.GetInput().model};
}

void HyxOptimiseContinuityOperator::WriteOutput(HyxQelStream& stream) { GetOutput().Write(stream); }

bool HyxOptimiseContinuityOperator::ValidateOutput(HyxQelStream& recorded, HyxQelOutput& output, int) {
  const HyxFormContext context = OutputContext();
  // The recorded output is read with the ratio of the scales, while the output of this run is
  // already in the scale of the run.
  return ValidateOutputData(output, context.tolerance, HyxRecordedOptimiserOutput(context, recorded), GetOutput());
}

HyxQelOperator::HyxCheckDiagnostic HyxOptimiseContinuityOperator::CheckOutput(HyxQelOutput&) {
  // This only tells about the knots and never fails the replay; the comparison with the record is
  // up to ValidateOutput.
  if (_replayed) DumpResultKnots(_replayed->shownInput, _replayed->shownResult);
  return CheckOK;
}

// Telling

void HyxOptimiseContinuityOperator::Dump(HyxQelOutput& output) {
  // Version 0 says that the input comes from no record.
  DumpInput(_optimiser.GetInput(), _replayed ? _replayed->recordVersion : 0, output);
}

void HyxOptimiseContinuityOperator::DumpOutput(HyxQelOutput& output) {
  GetOutput().Dump(output, _optimiser.GetInput().model->Scale());
}

void HyxOptimiseContinuityOperator::DumpOutput(HyxQelStream& recorded, HyxQelOutput& output, int) {
  const HyxFormContext context = OutputContext();
  HyxRecordedOptimiserOutput(context, recorded).Dump(output, context.tolerance.Scale());
}
