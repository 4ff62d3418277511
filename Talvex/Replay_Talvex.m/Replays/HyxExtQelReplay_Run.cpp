// Runs the operator of a replay.
#include "../Records/HyxRecordFrames.h"
#include "HyxQelDb_Common.h"
#include "HyxQelReplayPlug.h"
#include "HyxReplayFrames.h"
#include "HyxStepStatus.h"
#include "HyxWobMeasure.h"

namespace {

// Makes the run or runs of one replay and writes their outcome to the caller's result. It holds
// references to the replay's operator and to the caller's output and result, so it may not outlive
// them; RunReplay uses it as a temporary.
class Runner {
public:
  Runner(HyxExtQelReplay& replay, HyxQelOutput& output, HyxExtQelReplayRunMeasure* measure, int& result)
      : _operator(*replay.GetQelOperator()), _extension(*_operator.GetExtensible(true)),
        _version(static_cast<short>(replay.GetVersionOfStream())), _output(output), _measure(measure), _result(result) {
  }

  // The number of variations is read before the first run. With 2 variations and isSingle false
  // the operator is run three times: once here, then for i = 1 and i = 2. With isSingle true the
  // next parameters are only asked for, to warn about dummy ones, and no further run is made. The
  // result keeps the value of the last run made.
  void Run(bool isSingle) {
    const unsigned variations = _extension.GetNumberOfRemaingMultipleRun();
    RunOnce();
    if (isSingle) {
      if (variations != 0 && !_extension.NextRemaingMultipleRun(_version))
        _output << "**WARNING** Extended Run() expected with dummy parameters.\n";
    } else {
      for (unsigned i = 1; i <= variations; ++i) RunVariation(i);
    }
    if (variations == 0) _output << "Run() is Okay with " << _result << " as returned value.\n";
    else _output << " " << variations << " EXTENDED Run()  is Okay with " << _result << " as last returned value.\n";
  }

private:
  // The parameters have to be moved on before the run. When that fails the variation is skipped
  // with a warning, and the loop in Run goes on with the next number.
  void RunVariation(unsigned number) {
    if (_extension.NextRemaingMultipleRun(_version)) return RunOnce();
    _output << "**WARNING** Extended " << number << " ! Run() due to dummy parameters.\n";
  }

  // The measure encloses a single call of the operator, so each variation is started and stopped
  // by itself.
  void RunOnce() {
    if (!_measure) return CallOperator();
    _measure->Start(_output);
    HyxDoThenAlways([this] { CallOperator(); }, [this] { _measure->Stop(_output); });
  }

  void CallOperator() {
    HyxQelReplayPlug* const plug = HyxQelReplayPlug::GetInstalled();
    _result = plug ? plug->RunOperator(&_operator, _output) : _operator.Run();
  }

  HyxQelOperator& _operator;
  HyxExtGeoOperator& _extension;
  const short _version;
  HyxQelOutput& _output;
  HyxExtQelReplayRunMeasure* const _measure;
  int& _result;
};

}

HRESULT HyxExtQelReplay::Run(HyxQelOutput& output, int& result, unsigned* errorNumber, unsigned char singleRun) {
  return RunReplay(output, singleRun, nullptr, result, errorNumber);
}

HRESULT HyxExtQelReplay::RunReplay(HyxQelOutput& output, unsigned char singleRun, HyxExtQelReplayRunMeasure* measure,
                                   int& result, unsigned* errorNumber) {
  // Without an operator neither result nor *errorNumber is written.
  if (!_operator) return E_FAIL;
  const char* const identifier = GetOperatorString(_operator.get());
  const HyxWobMeasureNode node(HyxWobMeasureDomain_Command, identifier ? identifier : "HyxQelOperator",
                               _operator.get());
  HyxStepStatus status(GetFeedbackSteps(), HyxQelDb_Common::RunOkay());
  HyxExtGeoOperator& extension = *_operator->GetExtensible(true);
  if (const short runs = extension.GetNumberOfReplay()) output << "**WARNING** Already Run() " << runs << " times.\n";

  // These fields are filled only when an error is raised. Without the reset a successful run would
  // hand the error number of an earlier one to the caller, and ValidateOutput would compare with
  // old texts.
  extension._resultError.reset();   // of an earlier run
  _replayed.errorNumber = 0;
  _replayed.errorCatalog.clear();
  _replayed.errorId.clear();
  const bool mayBeInterrupted = extension.HasTrigger();
  extension.SetQelReplayIsPlaying(true, _recorded.liveAttributes);
  // Stays in force until the function returns, so the handling of an error below still takes place
  // while the replay counts as playing.
  const HyxAtScopeEnd endPlaying([&] { extension.SetQelReplayIsPlaying(false, LiveAttrNo); });
  // The transaction lives inside the lambda and has ended before the error is looked at.
  HyxError* error = HyxErrorRaisedBy([&] {
    const HyxQelTransaction transaction(HyxQelTransaction::ReplayedRun);
    Runner(*this, output, measure, result).Run(singleRun);
  });

  HRESULT answer = S_OK;
  if (error) {
    extension.CreateErrorInfo(error, true);
    answer = HyxQelReplay_Run_Throw(mayBeInterrupted, error, output);
    // Comes last, because both calls above still read the error.
    HyxError::Flush(error);
  } else {
    status.Pass();
  }
  if (errorNumber) *errorNumber = _replayed.errorNumber;
  return answer;
}

// Decides whether an error of the run is a failure of the replay. An error that the record holds
// too gives S_OK; an unexpected one gives its own return code.
HRESULT HyxExtQelReplay::HyxQelReplay_Run_Throw(unsigned char mayBeInterrupted, HyxError* error, HyxQelOutput& output) {
  if (!error) return E_FAIL;
  HyxQelOperator& op = HyxRequired(_operator.get());
  // Only the low 16 bits of the number are kept: 65537 would become 1.
  _replayed.errorNumber = static_cast<unsigned short>(error->GetId());
  const bool isOld = _recorded.headerLevel < HyxRecordHeader::WithErrorInfo;
  // Records older than WithErrorInfo have just a flag for the error, so HyxRecordedErrorOf can't
  // be asked about them.
  const bool isExpected = isOld ? _recorded.isError : HyxRecordedErrorOf(*this) != nullptr;
  HRESULT answer = S_OK;
  if (isExpected) {
    output << "Run() is KO and saved as KO\n";
    // A string must not be made from a null pointer. The texts are copied because CompareOldErrors
    // needs them after the error has been flushed.
    const auto orEmpty = [](const char* text) { return text ? text : ""; };
    _replayed.errorCatalog = orEmpty(error->GetMsgCatalog());
    _replayed.errorId = orEmpty(error->GetMsgId());
    if (isOld)
      output << "Result = Error :\n--------------  \nMsgCatalog \t= " << _replayed.errorCatalog
             << "\nErrorMsgId \t= " << _replayed.errorId << "\nErrorNLSMsg \t= " << error->GetNLSRequest() << "\n\t\t"
             << error->GetNLSDiagnostic() << "\n\t\t" << error->GetNLSAdvice() << "\n\n";
  } else {
    DumpError("Run()", error, output);
    answer = error->GetReturnCode();
    // An unexpected error may not be answered as a success, even when its own code is S_OK.
    if (answer == S_OK) answer = E_FAIL;
  }
  if (mayBeInterrupted) output << "  <* BE CAREFULL (StochasticInterrupt) Unknown RC, see HyxQelInterruptProgress  \n";

  const HyxUnicodeString step = "Run.Throw";
  // A filtered error changes only what is logged. The answer has been settled above.
  const bool isFiltered = !_Asynchronous_Add(step, &op, output);
  const char* const errorId = error->GetMsgId();
  LogStep(step, op, isFiltered || isExpected, errorId ? errorId : "");
  return answer;
}
