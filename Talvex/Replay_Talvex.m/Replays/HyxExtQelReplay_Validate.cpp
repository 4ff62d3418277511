// Judges the inputs and outputs of a replay, and compares what came out of its run with the record.
#include "../Records/HyxRecordFrames.h"
#include "HyxGetEnv.h"
#include "HyxQelDb_Common.h"
#include "HyxQelError.h"
#include "HyxQelnull.h"
#include "HyxReadableText.h"
#include "HyxReplayFrames.h"
#include "HyxStepStatus.h"

namespace {

typedef HyxQelOperator::HyxCheckDiagnostic Diagnostic;

const char* TextOf(Diagnostic diagnostic) {
  if (diagnostic == HyxQelOperator::CheckOK) return "..Okay";
  return diagnostic == HyxQelOperator::CheckWarning ? "?? Warning" : "<** KO";
}

const char* TextOf(bool isSame) { return isSame ? "Okay" : "*Failed*"; }

}

// The operator's own check comes first, and CheckInputBeforeRun is asked only when that gave
// CheckOK. A warning from the first check is therefore the final answer.
Diagnostic HyxExtQelReplay::CheckInput(HyxQelOutput& output) {
  HyxStepStatus status(GetFeedbackSteps(), HyxQelDb_Common::CheckInput_Global());
  // Remains the answer when there is no operator: the lambda then returns early, which still
  // counts as done.
  Diagnostic diagnostic = HyxQelOperator::CheckError;
  const bool isDone = HyxWithOperatorAtWork(*this, "CheckInput()", output, [&] {
    if (!_operator) {
      output << "<** CheckInput() failed due to undefined operator.\n";
      return;
    }
    diagnostic = CheckInputOperator(_operator.get(), output);
    if (diagnostic == HyxQelOperator::CheckOK) diagnostic = CheckInputBeforeRun(_operator.get(), output);
    if (diagnostic == HyxQelOperator::CheckOK) status.Pass();
    else status.Fail(CheckInput_Global(output));
    output << TextOf(diagnostic) << "for CheckInput()\n";
  });
  if (isDone) return diagnostic;
  // An error raised by the check itself counts as a failure without asking CheckInput_Global.
  status.Fail();
  return HyxQelOperator::CheckError;
}

Diagnostic HyxExtQelReplay::CheckOutput(HyxQelOutput& output) {
  HyxStepStatus status(GetFeedbackSteps(), HyxQelDb_Common::CheckOutput_Global());
  Diagnostic diagnostic = HyxQelOperator::CheckError;
  const bool isDone = HyxWithOperatorAtWork(*this, "CheckOutput()", output, [&] {
    if (!_operator) {
      output << "<** CheckOutput() failed due to undefined operator.\n";
      return;
    }
    const bool isOld = _recorded.headerLevel < HyxRecordHeader::WithErrorInfo;
    // A run that ended in an error has no outputs to check, so the answer is CheckError while the
    // step is neither passed nor failed. For old records the flag of the recorded run decides, for
    // newer ones the error info of the operator.
    if (isOld ? _recorded.isError : _operator->GetExtensible(true)->GetResErrorInfo() != nullptr) {
      output << "No Check Output : The only output is an error\n";
      return;
    }
    diagnostic = CheckOutputOperator(_operator.get(), output);
    if (diagnostic == HyxQelOperator::CheckOK) diagnostic = CheckOutputAfterRun(_operator.get(), output);
    if (diagnostic == HyxQelOperator::CheckOK) status.Pass();
    else status.Fail(CheckOutput_Global(output));
    output << TextOf(diagnostic) << "for CheckOutput()\n";
  });
  return isDone ? diagnostic : HyxQelOperator::CheckError;
}

namespace {

// Tells whether the identifier is that of an interrupt. Older versions misspelt it.
bool IsInterrupt(const std::string& errorId) {
  // The texts are compared exactly, so the spelling with a space at its end needs an entry of its
  // own.
  return errorId == "MathInterruptedOperator_ERR_110" || errorId == "MathInteruptedOperator_ERR_110" ||
         errorId == "MathInteruptedOperator_ERR_110 ";
}

bool LeavesOutTopology() {
  // Both values are static: the setting is read at the first call, and later changes have no
  // effect. "1" leaves the topology out; "0", a text without a leading number or no setting at all
  // keeps it in.
  static const char* const setting = HyxGetEnv("QelTest_NoCheck");
  static const bool leavesOut = setting && std::atoi(setting) != 0;
  return leavesOut;
}

// One comparison of a run with its record.
class Validation {
public:
  Validation(HyxExtQelReplay& replay, HyxQelOutput& output)
      : _replay(replay), _operator(replay.GetQelOperator()), _recorded(replay.GetRecordedRun()), _output(output),
        _recordedError(HyxRecordedErrorOf(replay)) {
    const HyxExtGeoOperator* const extension = _operator ? _operator->GetExtensible(false) : nullptr;
    _error = extension ? extension->GetResErrorInfo() : nullptr;
  }

  // Chooses the comparison. A record without outputs fails at once, since _isSame starts as false.
  // An old record of an error is compared by its texts. Otherwise the topology comes first, then
  // the outputs or the recorded error, and last the question whether both runs have failed.
  void Compare() {
    if (!_recorded.hasOutputs) {
      _output << "ValidateOutput = *Failed*\nThe record holds no results to compare with\n";
    } else if (_recorded.headerLevel < HyxRecordHeader::WithErrorInfo && _recorded.isError) {
      CompareOldErrors();
    } else {
      // Without a recorded topology there is nothing to differ, so it counts as the same.
      const bool isTopologySame = !_recorded.topOutput || CompareTopology();
      if (!_recordedError) CompareOutputs(isTopologySame);
      else if (_recorded.topOutput) _isSame = isTopologySame;
      else _isSame = _error && _recordedError->MapErrorInfo(_error, _output) == 0;
      // Has to follow the comparisons above, because it takes back their _isSame when just one of
      // the two runs has raised an error.
      CompareErrors();
    }
  }

  // To be called last. An error has ended the comparison unless it is done.
  HRESULT Finish(bool isDone) {
    if (!isDone) {
      _whole.Fail();
      return E_FAIL;
    }
    // Stricter than the answer below. The steps start from what the report already held, and
    // HasFailed is true for tolerated steps too, so the whole can be marked as failed while this
    // comparison returns S_OK.
    const bool hasPassed = _isSame && !_topology.HasFailed() && !_outputs.HasFailed() && !_errors.HasFailed();
    if (hasPassed) _whole.Pass();
    else _whole.Fail(_replay.ValidateOutput_Global(_output));
    return _isSame ? S_OK : E_FAIL;
  }

  HyxExtQelReplay_ValidateOutputDiagType GetReason() const { return _reason; }

private:
  // The records of an older header keep only two texts of an error, which many errors don't have.
  void CompareOldErrors() {
    // The record is known to hold an error here, so a run without one differs from it.
    if (!_error) return TellThatOnlyOneHasFailed();
    const HyxReplayedRun& replayed = _replay.GetReplayedRun();
    const std::string &catalog = _recorded.errorCatalog, &otherCatalog = replayed.errorCatalog;
    const std::string &id = _recorded.errorId, &otherId = replayed.errorId;
    // An error that had no message of its own when it was recorded may have got one since.
    const bool hadNoMessage = catalog.empty() && id.empty() && !IsInterrupt(otherId);
    if (catalog == otherCatalog || hadNoMessage) {
      // With equal catalogs, the ids "A" and "B" differ, while two spellings of the interrupt
      // agree. A record with both texts empty agrees with any error but an interrupt.
      _isSame = hadNoMessage || id == otherId || (IsInterrupt(id) && IsInterrupt(otherId));
      if (_isSame) _output << "ValidateOutput = Okay\nResult error = Reference error\n";
    } else {
      // Different catalogs are accepted only if both errors have an id and at least one of them is
      // an interrupt.
      _isSame = !id.empty() && !otherId.empty() && (IsInterrupt(id) || IsInterrupt(otherId));
      if (!_isSame)
        _output << "ValidateOutput = *Failed*\nResult error DIFFERENT FROM Reference error\nREFERENCE ERROR:   "
                << HyxReadableText(catalog) << "\nRESULT ERROR:   " << HyxReadableText(otherCatalog) << "\n\n";
    }
    JudgeErrors();
  }

  bool CompareTopology() {
    HyxQelOperator& op = HyxRequired(_operator);
    // Answers that the topology is the same without marking its step.
    if (LeavesOutTopology()) return true;
    if (HyxExtQelReplay::ValidateTopOutputOperator(&op, _recorded.topOutput.get(), _output)) {
      _topology.Pass();
      return true;
    }
    // _ValidateOutput_ValidateTopOutput only decides how the step is reported. The topology counts
    // as different either way.
    _topology.Fail(_replay._ValidateOutput_ValidateTopOutput(_output));
    _reason = HyxValidationOfTopologyFailed;
    return false;
  }

  // Makes all three comparisons even when one has failed, so that the output can tell the result
  // of each.
  void CompareOutputs(bool isTopologySame) {
    const bool isModelSame = _replay.ValidateReference(_operator, _output);
    // Stays false unless the operator's comparison is reached and agrees.
    bool isOutputSame = false;
    HyxQelStream copy;
    if (_replay.GetCopyOfOuput(copy) != S_OK) HyxQelnull();
    HyxReadInHeader(copy, [&] {
      isOutputSame = HyxExtQelReplay::ValidateOutputOperator(_operator, copy, _output, _recorded.version);
    });
    if (!isOutputSame) _outputs.Fail(_replay._ValidateOutput_ValidateOutput(_output));
    _isSame = isTopologySame && isModelSame && isOutputSame;

    // A missing warning is only mentioned on the output; it doesn't change _isSame.
    if (_recorded.hasWarning && !HasWarned())
      _output << " <** No expected Warning result (HyxTopOpInError* HyxTopOperator->GetWarning()) \n";
    _output << "ValidateOutput = ";
    if (_recorded.topOutput) _output << " Topological.Validation(Mappings)=" << TextOf(isTopologySame);
    _output << " Ybo.Validation=" << TextOf(isModelSame) << " SpecificOperator.Validation=" << TextOf(isOutputSame)
            << "\n";
    // Pass only raises a value that is below Passed. A step not reported yet goes from -2 to 0,
    // whereas one that failed above stays at 1.
    _topology.Pass();
    _outputs.Pass();
  }

  // Answers true when the warning mode is on and the warning can be fetched without raising an
  // error. HyxKept holds both the warning and a raised error, so neither has to be flushed here.
  bool HasWarned() const {
    HyxExtGeoOperator* const extension = _operator ? _operator->GetExtensible(false) : nullptr;
    if (!extension || _operator->GetWarningMode() != HyxQelWarningOn) return false;
    const HyxKept<HyxError> error(
        HyxErrorRaisedBy([&] { const HyxKept<HyxError> warning(extension->GetHyxQelWarning()); }));
    return !error;
  }

  void CompareErrors() {
    // When neither run has failed, the step for errors is left unreported.
    if (!_recordedError && !_error) return;
    if (!_recordedError || !_error) return TellThatOnlyOneHasFailed();
    // Both runs have failed, and Compare has already settled _isSame.
    _output << "ValidateOutput = " << TextOf(_isSame) << "\nResult Error " << (_isSame ? "=" : "!=")
            << " Reference Error\n";
    JudgeErrors();
  }

  void TellThatOnlyOneHasFailed() {
    // Overrides what the outputs or the topology gave, including a reason set by CompareTopology.
    _isSame = false;
    _reason = HyxValidationOfErrorFailed;
    _output << "ValidateOutput = *Failed*\nRun is ok and saved as ko -> Reference != Result\n";
    JudgeErrors();
  }

  void JudgeErrors() {
    if (_isSame) _errors.Pass();
    else _errors.Fail(_replay._ValidateOutput_ErrorReferential(_output));
  }

  HyxExtQelReplay& _replay;
  HyxQelOperator* const _operator;
  const HyxRecordedRun& _recorded;
  HyxQelOutput& _output;
  HyxGMErrorInfo* const _recordedError;   // null when that run has succeeded
  HyxGMErrorInfo* _error;                 // that of the replayed run; null likewise
  bool _isSame = false;
  HyxExtQelReplay_ValidateOutputDiagType _reason = HyxValidationAsOperatorSays;

  // The order of declaration matters: _report is initialised through _replay, and the steps below
  // through _report. Moving one of them up would make it use a member that isn't set yet.
  HyxechAttribute* const _report = _replay.GetFeedbackSteps();
  HyxStepStatus _topology{_report, HyxQelDb_Common::ValidateOutput_ValidateTopOutput()};
  HyxStepStatus _outputs{_report, HyxQelDb_Common::ValidateOutput_ValidateOutput()};
  HyxStepStatus _errors{_report, HyxQelDb_Common::ValidateOutput_ErrorReferential()};
  HyxStepStatus _whole{_report, HyxQelDb_Common::ValidateOutput_Global()};
};

}

HRESULT HyxExtQelReplay::ValidateOutput(HyxQelOutput& output, HyxExtQelReplay_ValidateOutputDiagType* reason) {
  Validation validation(*this, output);
  const bool isDone = HyxWithOperatorAtWork(*this, "ValidateOutput()", output, [&] { validation.Compare(); });
  if (reason) *reason = validation.GetReason();
  // Finish runs before validation is destroyed, and only that destruction writes the steps to the
  // report. It is also called after a raised error, to mark the whole as failed.
  return validation.Finish(isDone);
}
