/*
 * Passes the progress of an operator to a progress bar and stops the operator when an interrupt
 * function asks for it. The function is the one set on the extension's own bar or else that of the
 * innermost transaction that runs operators. GetProgressBar makes a bar only when a function or a
 * trigger needs one; SetProgress uses a temporary bar otherwise.
 */
#include "HyxExtGeoOperator.h"
#include "HyxQelError.h"
#include "HyxQelnull.h"
#include <memory>

namespace {

// The function of the innermost open transaction that runs operators; null when there is none.
HyxQelProgressBar::InterruptFunction FunctionOfTransaction() {
  const HyxQelTransaction* const transaction = HyxQelTransaction::TrueSearch(HyxQelTransaction::OperatorRun);
  return transaction ? transaction->GetInterruptFunction() : nullptr;
}

}

// A function already set on the bar wins over that of the transaction. The result is null when
// there is neither a bar, a function nor a trigger.
HyxQelProgressBar* HyxExtGeoOperator::GetProgressBar() {
  if (_progressBar && _progressBar->HasInterruptFunction()) return _progressBar.get();
  const auto function = FunctionOfTransaction();
  if (!_progressBar && (function || HasTrigger())) _progressBar.reset(new HyxQelProgressBar);
  if (function) _progressBar->SetInterruptFunction(function);
  return _progressBar.get();
}

bool HyxExtGeoOperator::SetProgress(double done, double total, bool interrupts, const char* what) {
  if (HyxQelProgressBar* const bar = GetProgressBar()) return bar->SetProgress(done, total, interrupts, what);
  HyxQelProgressBar silent;
  return silent.SetProgress(done, total, interrupts, what);
}

void HyxExtGeoOperator::MustInterruptExecution(int done, int total) { SetProgress(done, total, true, nullptr); }

// Uses no member, so a function set on the extension's own bar isn't asked.
void HyxExtGeoOperator::S_MustInterruptExecution(int done, int total) {
  const auto function = FunctionOfTransaction();
  if (function && function(done, total))
    HyxQelInterruptCreation()->Throw("Talvex/HyxTalvex_Run.m/src/HyxExtGeoOperator", 1230);
}

// Has to come before anything else makes a bar.
void HyxExtGeoOperator::SetParentProgressBar(HyxQelProgressBar* parent, double start, double end) {
  if (_progressBar) HyxQelnull();
  _progressBar.reset(new HyxQelProgressBar(parent, start, end));
}

// A null function is handed to an existing bar but doesn't make a new one.
void HyxExtGeoOperator::SetProgressBarFunction(HyxQelProgressBar::InterruptFunction function) {
  if (!_progressBar && function) _progressBar.reset(new HyxQelProgressBar);
  if (_progressBar) _progressBar->SetInterruptFunction(function);
}

void HyxExtGeoOperator::ActivateTrigger(int count, const char* label, bool takesOwnership) {
  // An owned label has to come from new[], as it is freed by delete[] when the method ends, after
  // _triggerLabel was set from it.
  const std::unique_ptr<const char[]> owned(takesOwnership ? label : nullptr);
  _triggerCount = count;
  _triggerLabel = label;
}

int HyxExtGeoOperator::GetTrigger(const char* label) const { return _triggerLabel == label ? _triggerCount : 0; }

void HyxExtGeoOperator::ResetTrigger() {
  _triggerCount = 0;
  _triggerLabel = nullptr;
}
